// The people and chats that are there from the beginning.
#include "pictures.hpp"
#include "world.hpp"

namespace {

// 6 January 2025, 9:00 UTC. The world's story is the same on every day, so that tests can
// know its dates.
constexpr std::int32_t story_begin = 1736154000;
// In seconds. The clock moves before each post, so the first one is written at 9:07 and not at
// 9:00.
constexpr std::int32_t between_posts = 7 * 60;
constexpr std::int32_t a_day_before = story_begin - 86400;

// Writes posts with a clock of its own, which moves on by the same step for each post in whatever
// chat. The order of the calls therefore decides the dates, and a call put in between shifts all
// later ones of the same storyteller.
class storyteller {
public:
    storyteller(world& all, std::int32_t begin) : all_(all), time_(begin) {}

    void tell(chat& where, std::string_view first_name, std::string_view text, int thread = 0)
    {
        write(where, {.from = all_.find_person(first_name), .text = std::string(text), .thread = thread});
    }

    // A forum's first topic is "General", which begins with the forum.
    int open_topic(chat& forum, std::string_view first_name, const std::string& title)
    {
        // The topic's id is foretold as the number that the message written next will get, so
        // nothing may be written to the forum between the two. For the first topic that message
        // announces the forum itself: in "Workshop" it carries that title, while the topic is
        // called "General".
        person* const maker = all_.find_person(first_name);
        const bool is_first = !forum.is_forum();
        const char* const action = is_first ? "messageActionChannelCreate" : "messageActionTopicCreate";
        const std::string& made_title = is_first ? forum.title : title;
        topic& made = forum.topics.emplace_back(topic{forum.log.last_id + 1, title, maker});
        made.date = write(forum, {.from = maker, .action = tl::object(action, {{"title", made_title}})}).date;
        return made.id;
    }

private:
    const post& write(chat& where, post next)
    {
        // Raised first and then used, so time_ is always the date of the last post.
        next.date = time_ += between_posts;
        const post& written = all_.write(where, std::move(next));
        // It's too long ago to be news.
        for (logbook* const log : where.logs())
            ++log->pts;
        // A post in a channel with a linked chat can also appear there for discussion. That copy
        // has to be counted in the other chat's log as well.
        if (written.discussion != nullptr)
            ++where.linked->log.pts;
        return written;
    }

    world& all_;
    std::int32_t time_;
};

}  // namespace

// The order matters: people come before chats, whose members point to them, and chats before the
// posts. The numbers of messages start at the last three digits of the person's id times 1000, so
// Nora's follow 1000 and Otto's 2000; they stay apart while nobody has more than a thousand.
void world::tell_story()
{
    // The sixth digit of a phone number is the data centre, as in Telegram's test numbers: 2 for
    // most, 4 for Jonas, whose portrait lies there too. The contacts aren't all mutual: Nora has
    // Otto and Mira, but Jonas only Mira.
    people_ = {
        {.id = 1001,
         .first_name = "Nora",
         .last_name = "Falk",
         .username = "norafalk",
         .phone = "9996620001",
         .contacts = {1002, 1003}},
        {.id = 1002,
         .first_name = "Otto",
         .last_name = "Brandt",
         .username = "ottobrandt",
         .phone = "9996620002",
         .password = "open sesame",
         .email = "otto@example.org",
         .contacts = {1001}},
        {.id = 1003,
         .first_name = "Mira",
         .last_name = "Ünsal",
         .username = "miraunsal",
         .phone = "9996620003",
         .contacts = {1001, 1004}},
        {.id = 1004, .first_name = "Jonas", .phone = "9996640004", .contacts = {1003}},
        {.id = 1005, .first_name = "Ferries", .username = "ferrybot", .is_bot = true},
    };
    // No account calls a message by the same number as another one does.
    for (person& one : people_)
        one.log.last_id = static_cast<int>(one.id % 1000) * 1000;
    // These pointers go into the chats below, so people_ must not be filled anew after this.
    person* const nora = find_person("nora");
    person* const otto = find_person("otto");
    person* const mira = find_person("mira");
    person* const jonas = find_person("jonas");
    using kind = chat::kind;
    chats_ = {
        {.what = kind::group, .id = 2001, .title = "Garden club", .members = {otto, nora, mira}},
        {.what = kind::supergroup,
         .id = 3001,
         .title = "Amiga evening",
         .username = "amigaevening",
         .members = {mira, nora, otto, jonas}},
        {.what = kind::channel,
         .id = 3002,
         .title = "Harbour news",
         .username = "harbournews",
         .members = {jonas, nora}},
        {.what = kind::channel,
         .id = 3003,
         .title = "Sorvane releases",
         .username = "sorvanereleases",
         .members = {jonas}},
        {.what = kind::supergroup, .id = 3004, .title = "Workshop", .members = {mira, nora, otto}},
        {.what = kind::supergroup, .id = 3005, .title = "Talk of the harbour", .members = {jonas, otto}},
    };

    // Most have no picture of themselves. Jonas lives elsewhere, and so does his.
    const auto portrait = [&](int dc_id, int number) {
        // The number chooses the colours and the place of the sun, so each portrait differs. It is
        // painted as a square because profile_sizes would stretch anything else.
        return &files_.add({.dc_id = dc_id, .is_photo = true, .pictures = profile_sizes(paint(number, 640, 640))});
    };
    mira->photo = portrait(2, 1);
    jonas->photo = portrait(4, 2);
    find_chat("garden")->photo = portrait(2, 3);
    add_stickers(*this);

    chat& workshop = *find_chat("workshop");
    // Starts a day earlier than the storyteller below, so these seven posts, from 9:07 to 9:49,
    // are older than all of its posts.
    storyteller before(*this, a_day_before);
    before.open_topic(workshop, "mira", "General");
    before.tell(workshop, "mira", "Please keep to the topics.");
    // The ids are kept because tell needs them to put a post into its topic. Posts without one,
    // like the one above, have thread 0.
    const int soldering = before.open_topic(workshop, "mira", "Soldering");
    const int disks = before.open_topic(workshop, "nora", "Old disks");
    before.tell(workshop, "otto", "Which tip for the small pads?", soldering);
    before.tell(workshop, "nora", "Three of ten can still be read.", disks);
    before.tell(*find_chat("talk"), "jonas", "Here is room for what you think of the news.");

    storyteller story(*this, story_begin);
    chat& garden = *find_chat("garden");
    garden.reactions = {"👍", "🌻"};
    chat& evening = *find_chat("amigaevening");
    chat& harbour = *find_chat("harbournews");
    chat& talk = *find_chat("talk");
    // Both directions are set before the first post in the channel, so that it can reach the
    // linked chat. The greeting in that chat was written earlier, while it stood alone.
    harbour.linked = &talk;
    talk.linked = &harbour;
    story.tell(harbour, "jonas", "The ferry runs every half hour again.");
    story.tell(garden, "otto", "Who waters the tomatoes this week?");
    story.tell(garden, "nora", "I do. The key is under the third pot.");
    story.tell(evening, "mira", "Thursday at eight? Bring a monitor, mine died.");
    story.tell(evening, "jonas", "I have two: one of them even has colours.");
    story.tell(dialogue(*nora, *otto), "otto", "Did you find the manual?");
    story.tell(dialogue(*nora, *otto), "nora", "Yes, in the box with the joysticks.");
    story.tell(dialogue(*nora, *mira), "mira", "Grüße aus İzmir 🌊");
    // A dialogue of one person with herself, which holds her own notes.
    story.tell(dialogue(*nora, *nora), "nora", "Shopping list: bread, solder, cat food");
    story.tell(garden, "mira", "Mind the hedgehog behind the shed!");
    story.tell(*find_chat("sorvanereleases"), "jonas", "New versions of Sorvane will be found here.");
    // The last message in the linked chat at this moment is the copy of the post about the ferry,
    // as nothing else was written there since; so this becomes a comment on it. A new post to that
    // chat in between would change the thread. It is the twelfth post, at 9:00 plus 12 * 7
    // minutes, or 10:24.
    story.tell(talk, "jonas", "Also at night.", talk.log.last_id);
}
