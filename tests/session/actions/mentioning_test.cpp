/*
 * Offers people for a mention while a name is typed, and puts in the word for the one who is
 * picked. The candidates come from session->mentions.people, to which a search among the members
 * can add. A pick refers by its place to the lines offered last, so offering has to come first.
 * Picks without a username are kept in mentions.named, since the word alone doesn't tell who is
 * meant.
 */
#include "tg_mentioning.hpp"

#include "acting_fixture.hpp"

namespace {

class mentioning : public acting {
protected:
    std::string offered(std::string_view typed)
    {
        std::array<tg_display_text<56>, 20> lines;
        std::string all;
        const std::size_t count = tg_gui_session_mention_candidates(*session, typed, lines);
        for (std::size_t i = 0; i < count; ++i)
            all += std::string(lines[i]) + '|';
        return all;
    }
    // Notes a person as if just seen in the chat, without asking the service.
    void know(std::uint64_t id, std::string_view name, std::string_view username = "")
    {
        tg_peer_cache_entry person;
        person.peer = {tg_peer_kind::user, id};
        person.access_hash = id * 10;
        person.title = name;
        person.username = username;
        session->mentions.people.note(person);
    }
};

}  // namespace

TEST_F(mentioning, offers_the_people_of_a_group)
{
    open();
    go_to(evening);
    // He has never written there.
    EXPECT_EQ("Otto Brandt @ottobrandt|", offered("ot"));
    EXPECT_EQ("Jonas|", offered("jo"));
    // The text is Latin-1: \xFC is a small ü and \xDC a capital one, so case is ignored beyond
    // ASCII, too.
    EXPECT_EQ("Mira \xDCnsal @miraunsal|", offered("\xFCN"));
    EXPECT_EQ("Mira \xDCnsal @miraunsal|", offered("MIRAU"));
    // "ira" occurs only inside "Mira" and "miraunsal", and a match has to begin at the start of a
    // word.
    EXPECT_EQ("", offered("ira"));
    EXPECT_EQ("", offered("xyz"));
    world.calls();
    // Nobody was found for "xyz", so nobody can be found for a longer word that begins with it,
    // and no search is sent.
    EXPECT_EQ("", offered("xyzz"));
    EXPECT_EQ("", calls_of("channels.getParticipants"));

    // In a basic group those who wrote there are known.
    go_to(garden);
    EXPECT_NE("", offered("otto"));
    EXPECT_EQ("", calls_of("channels.getParticipants"));
    go_to(mira);
    EXPECT_EQ("", offered(""));
}

TEST_F(mentioning, offers_who_was_just_found_also_when_many_are_known)
{
    open();
    go_to(garden);
    session->mentions.people = {};
    // Marked as read, so that the people noted here aren't joined by the real members.
    session->mentions.are_members_read = true;
    know(1, "Zoe, who wrote last");
    // With the first one these are 96 people, and twelve more follow. The one noted first must
    // still be offered, ahead of the twelve: 13 lines in all.
    for (std::uint64_t id = 2; id <= 96; ++id)
        know(id, "Ann");
    std::string all = "Zoe, who wrote last|";
    for (std::uint64_t id = 100; id < 112; ++id) {
        const std::string name = "Zoe" + std::to_string(id);
        know(id, name);
        all += name + '|';
    }
    EXPECT_EQ(all, offered("zoe"));
}

TEST_F(mentioning, puts_a_name_where_there_is_no_username)
{
    open();
    go_to(garden);
    session->mentions.people = {};
    session->mentions.are_members_read = true;
    know(1, "  Ann   Lee ");
    know(2, "\U0001F600");
    know(3, "Bo", "bobo");
    for (std::uint64_t id = 4; id <= 6; ++id)
        know(id, "Cid" + std::to_string(id));
    EXPECT_EQ("Ann Lee||Bo @bobo|Cid4|Cid5|Cid6|", offered(""));
    for (const char* const word : {"Ann", "User", "@bobo", "Cid4", "Cid5", "Cid6"}) {
        // Being static, it keeps its value from one word to the next and counts the places 0 to 5.
        static std::size_t place = 0;
        EXPECT_EQ(word, tg_gui_session_mention_pick(*session, place++).view());
    }
    EXPECT_EQ("", tg_gui_session_mention_pick(*session, 6).view());
    // Six were picked, but "@bobo" says by itself who is meant, so five are left to remember.
    ASSERT_EQ(5U, session->mentions.named.size());
    EXPECT_EQ("Ann", session->mentions.named.front().word.view());
    tg_gui_session_mentions_forget(*session);
    EXPECT_EQ(0U, session->mentions.named.size());
}
