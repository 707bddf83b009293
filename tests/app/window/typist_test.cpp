// Nora types words that are nowhere else. She goes about, answers, edits and writes on her phone, while answers get
// lost, the link breaks and the program ends when it likes. In the end she sends all that still stands there, and each
// word is in one message, in the chat that it was meant for.
//
// For longer, with other words and troubles each time:
//   for i in {1..500}; do build/tests/app_window_tests --gtest_filter='*typist*' --gtest_random_seed=$i || break; done
#include <algorithm>
#include <array>
#include <ctime>
#include <iomanip>
#include <map>
#include <random>
#include <set>
#include <sstream>

#include "own_desk.hpp"

namespace {

class restless_typist : public own_desk {
protected:
    struct place {
        const char* name;  // of its chat
        std::string way;
        bool is_part = false;        // a forum's topic, or the comments on a post
        bool is_edited = false;      // and its messages are short enough for that
        bool may_have_sent = false;  // nobody knows. Whoever types on means another message
        std::size_t length = 0;      // of what is typed, at most. There isn't room for all
        std::vector<int> typed = {};
        std::vector<int> aside = {};  // may stand before that when she comes back
    };

    restless_typist()
    {
        // They keep their rows.
        for (const char* const chat : {"workshop", "amigaevening", "garden", "otto", "mira"})
            datacentre.command(
                std::string("as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @") + chat +
                "))");
    }

    std::size_t below(std::size_t limit) { return random() % limit; }
    template <class list>
    const auto& any_of(const list& all)
    {
        return all[below(std::size(all))];
    }

    // --- what she does ---

    // Without a link there are no topics to choose from, and no comments.
    void go_to(place& wanted)
    {
        // From a forum's topics back to the chats.
        if (here->is_part)
            script << row(0);
        here = is_linked || !wanted.is_part ? &wanted : places.data();
        script << here->way;
    }

    std::string new_word()
    {
        meant_for[++words] = here;
        here->typed.push_back(words);
        return "word" + std::to_string(words);
    }

    // Of several messages.
    std::string long_text()
    {
        std::string text;
        for (int i = 0; i < 3; ++i)
            text += new_word() + ' ' + std::string(1400, '.') + ' ';
        return text;
    }

    void write(const std::string& text)
    {
        here->length += text.size() + 1;
        script << composer << (below(5) == 0 ? "key shift return\n" : "") << "type " << text << " \nwait " << below(30)
               << '\n';
    }

    void type()
    {
        constexpr std::size_t most = 9000;
        static const std::array<std::string, 5> before{"", "", "", "gr\u00FCn ", "**a** "};
        static const std::array<std::string, 5> behind{"", "", "", " `b`", " ||c||"};
        if (here->may_have_sent || here->length > most)
            send("");
        else
            write(below(20) == 0 && !here->is_edited ? long_text() : any_of(before) + new_word() + any_of(behind));
    }

    void send(const std::string& trouble)
    {
        if (!trouble.empty())
            script << "tell script messages.sendMessage " << trouble << '\n' << trouble_again();
        script << composer << "key return\nwait " << below(30) << "\ntell script\n";
        here->may_have_sent = !trouble.empty() || !is_linked;
        if (!here->may_have_sent)
            begin_anew();
    }

    // What has arrived leaves the composer, also from before what she types on.
    void type_behind(const std::string& trouble)
    {
        if (!is_linked)
            return;
        send(trouble);
        here->may_have_sent = false;
        // A draft from elsewhere ends with no blank, and would be continued in the middle of a word.
        script << "key shift return\n";
        type();
        script << "wait 100\n";
    }

    // What was typed meanwhile is a message of its own. The one before waits beside it where it didn't go out.
    void type_ahead(const std::string& trouble)
    {
        constexpr std::size_t longest_line = 4000;
        if (here->may_have_sent || here->length > longest_line || !is_linked)
            return;
        script << composer << "tell script messages.sendMessage wait 300; " << trouble << '\n';
        script << (trouble != "answer" ? trouble_again() : "") << "key return\n";
        if (trouble != "answer")
            here->aside.insert(here->aside.end(), here->typed.begin(), here->typed.end());
        begin_anew();
        script << "now type " << new_word() << " \nwait " << below(30) << "\ntell script\n";
    }

    void begin_anew()
    {
        here->may_have_sent = false;
        here->length = 0;
        here->typed.clear();
    }

    // With another answered message, it would be another one.
    void answer()
    {
        if (!here->may_have_sent)
            script << "double-click 330 463\nwait 2\n";
    }

    void give_up()
    {
        for (const std::vector<int>& words_there : {here->typed, here->aside})
            given_up.insert(words_there.begin(), words_there.end());
    }

    void think_better_of_it()
    {
        script << composer << "key escape\nwait 2\n";
        give_up();
        begin_anew();
    }

    void look_at_an_old_line()
    {
        script << composer << "key up\nwait " << below(30) << '\n';
        go_to(here == places.data() ? places[1] : places[0]);
    }

    // She comes back to the news, wherever they are.
    void put_window_aside()
    {
        script << "iconify\nwait " << below(50) << "\nclick 10 10\nwait 5\n";
        go_to(*here);
    }

    // One of the two texts gives way to the other. Without a link the program doesn't hear how late the script makes
    // it, and would take what is typed from now on for the older one.
    void leave_draft_on_phone()
    {
        if (here->may_have_sent || here->is_part || !is_linked)
            return;
        const std::string word = new_word();
        script << "tell draft nora " << here->name << ' ' << word << "\nwait " << below(30) << '\n';
        give_up();
    }

    // The newest message gets another word.
    void edit()
    {
        if (!here->is_edited || here->may_have_sent || !is_linked)
            return;
        script << "right-click 700 463\nwait\ntry click Edit\nwait 3\n";
        // Another one's message has a menu without it, which the first click only closes.
        script << composer << composer << "type " << new_word();
        script << "\nkey return\nwait 3\n";
    }

    void write_on_phone()
    {
        if (here->is_part)
            return;
        script << "tell as nora messages.sendMessage(peer: @" << here->name << ", random_id: " << words + 1
               << ", message: \"";
        script << new_word() << "\")\n";
        here->typed.pop_back();
    }

    void change_link()
    {
        is_linked = below(2) == 0;
        script << "tell link " << (is_linked ? "works" : "lost") << "\nwait " << below(100) << '\n';
    }

    // Without an answer, a message goes out once more by itself.
    std::string trouble_again()
    {
        return below(4) == 0 ? "" : std::string("tell script messages.sendMessage ") + any_of(troubles) + '\n';
    }

    void do_something()
    {
        static constexpr std::array others{"messages.saveDraft close", "messages.saveDraft error 500 NO_LUCK",
                                           "messages.getAllDrafts close", "messages.getHistory close"};
        switch (below(28)) {
            case 0:
            case 1:
            case 2:
                go_to(places[below(places.size())]);
                break;
            case 3:
                send("");
                break;
            case 4:
                send(any_of(troubles));
                break;
            case 5:
                answer();
                break;
            case 6:
                edit();
                break;
            case 7:
                write_on_phone();
                break;
            case 8:
                change_link();
                break;
            case 9:
                script << "tell script " << any_of(others) << '\n';
                break;
            case 10:
                script << "tell say mira nora Ahoy\nwait " << below(100) << '\n';
                break;
            case 11:
                think_better_of_it();
                break;
            case 12:
            case 13:
                look_at_an_old_line();
                break;
            case 14:
                put_window_aside();
                break;
            case 15:
                leave_draft_on_phone();
                break;
            case 16:
                type_ahead("answer");
                break;
            case 17:
                type_ahead(any_of(troubles));
                break;
            case 18:
            case 19:
                type_behind(any_of(troubles));
                break;
            default:
                type();
        }
    }

    // Time goes on where it was when the program ended.
    void begin()
    {
        constexpr std::time_t minute = 60;
        const std::time_t next_minute = (std::stol(datacentre.command("time").front()) / minute + 1) * minute;
        datacentre.command("time " + std::to_string(next_minute));
        script << std::put_time(std::localtime(&next_minute), "clock %Y-%m-%d %H:%M\nwait 20\n");
    }

    // What was typed in the last two seconds may be lost with the program.
    void end()
    {
        constexpr const char* silence = "tell script messages.sendMessage foreign answer; silence\n";
        switch (below(4)) {
            case 0:
                script << "wait 30\ncrash\n";
                break;
            case 1:
                script << "wait 30\n" << (below(2) == 0 ? "tell script messages.sendMessage answer\n" : "");
                script << silence << composer << "key return\nnow crash\n";
                here->may_have_sent = true;
                break;
            default:
                script << "close\n";
        }
    }

    // Until the program ends, in one way or another.
    void live(int steps)
    {
        is_linked = true;
        begin();
        if (below(4) == 0) {
            datacentre.command("link lost");
            script << "wait 50\ntell link works\nwait 700\n";
        }
        go_to(places[below(places.size())]);
        while (steps-- > 0)
            do_something();
        end();
        play_on();
    }

    void send_all()
    {
        is_linked = true;
        begin();
        script << "wait 700\n";
        // What was refused may have waited until the end of another message was known.
        for (int round = 0; round < 2; ++round)
            for (place& each : places) {
                go_to(each);
                send("");
                script << "wait 20\n";
            }
        script << "close\n";
        play_on();
    }

    void play_on()
    {
        played += script.str();
        play(script.str());
        script.str("");
        datacentre.command("link works");
        datacentre.command("script");
    }

    // --- what came of it ---

    std::vector<std::string> history(const std::string& chat)
    {
        return datacentre.command("history nora " + chat + " 10000");
    }

    // The chats of all messages that have the word.
    std::map<int, std::vector<std::string_view>> sent_words()
    {
        std::map<int, std::vector<std::string_view>> found;
        for (const char* const chat : chats)
            for (const std::string& line : history(chat))
                for (std::size_t at = line.find("word"); at != line.npos; at = line.find("word", at + 4))
                    found[std::atoi(line.c_str() + at + 4)].emplace_back(chat);
        return found;
    }

    void expect_words(bool all_are_sent)
    {
        std::map<int, std::vector<std::string_view>> found = sent_words();
        for (const auto& [word, chat] : meant_for) {
            const std::vector<std::string_view>& in = found[word];
            EXPECT_EQ(std::ssize(in), std::ranges::count(in, chat->name))
                << "word" << word << " isn't in " << chat->name;
            const bool is_sent = !in.empty() || (all_are_sent && !given_up.contains(word));
            if (is_sent) {
                EXPECT_EQ(1U, in.size()) << "word" << word << " in " << chat->name;
            }
        }
    }

    void tell_story()
    {
        constexpr std::size_t most = 90;
        std::istringstream lines(played);
        for (std::string line; std::getline(lines, line);)
            std::printf("%s\n", line.substr(0, most).c_str());
        for (const char* const chat : chats)
            for (const std::string& line : history(chat))
                std::printf("%s: %s\n", chat, line.substr(0, most).c_str());
    }

    static constexpr std::array troubles{"foreign answer; close", "close", "error 400 PEER_FLOOD",
                                         "error 420 SLOWMODE_WAIT_9", "error 500 RANDOM_ID_DUPLICATE"};
    static constexpr const char* composer = "click 731 518\n";
    static constexpr std::array chats{"mira", "otto", "garden", "amigaevening", "workshop", "talk"};
    static std::string row(int number) { return "click 100 " + std::to_string(52 + 48 * number) + "\nwait 3\n"; }
    std::array<place, 7> places{{
        {chats[0], row(0)},
        {chats[1], row(1)},
        {chats[2], row(2)},
        {.name = chats[3], .way = row(3), .is_edited = true},
        {chats[4], row(4) + "try click General\nwait 3\n", true},
        {chats[4], row(4) + "try click Soldering\nwait 3\n", true},
        {chats[5], "click Harbour news\nwait 20\nright-click 450 480\ntry click Comments\nwait 3\n", true},
    }};
    place* here = places.data();
    std::map<int, const place*> meant_for;
    std::set<int> given_up;
    int words = 0;
    bool is_linked = true;
    std::mt19937 random;
    std::ostringstream script;
    std::string played;
};

}  // namespace

TEST_F(restless_typist, finds_each_word_where_it_was_meant_to_be)
{
    random.seed(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
    for (int lives = 0; lives < 2 && !HasFailure(); ++lives) {
        live(20);
        expect_words(false);
    }
    if (!HasFailure())
        send_all();
    expect_words(true);
    if (HasFailure())
        tell_story();
}
