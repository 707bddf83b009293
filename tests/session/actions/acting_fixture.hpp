// What Nora does in a chat, and what the others see of it.
//
//   hear("mira");
//   EXPECT_EQ(tg_outcome::answered, tg_gui_session_delete(*session, id));
//   EXPECT_TRUE(has(heard_by("mira"), "updateDeleteMessages"));
#pragma once

#include "session_fixture.hpp"

class acting : public session_fixture {
protected:
    static bool has(std::string_view text, std::string_view piece) { return text.find(piece) != text.npos; }

    // From now on.
    void hear(const std::string& person)
    {
        const std::string place = world.command("as " + person + " updates.getState()").front();
        from_ = "pts: " + number_behind(place, "pts: ") + ", date: " + number_behind(place, "date: ");
    }
    // The updates that his own program gets.
    std::string heard_by(const std::string& person)
    {
        return world.command("as " + person + " updates.getDifference(" + from_ + ", qts: 0)").front();
    }

    // The newest message there, as somebody sees it: "1003 Nora: Hello".
    std::string newest(const std::string& person_and_chat)
    {
        return world.command("history " + person_and_chat + " 1").back();
    }
    // Its number for Nora.
    std::uint32_t newest_in(const std::string& chat)
    {
        return static_cast<std::uint32_t>(std::stoul(newest("nora " + chat)));
    }

private:
    static std::string number_behind(const std::string& text, std::string_view name)
    {
        const std::size_t begin = text.find(name) + name.size();
        return text.substr(begin, text.find_first_of(",)", begin) - begin);
    }

    std::string from_;
};
