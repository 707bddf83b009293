// A text that came from Telegram, and that the user may change here. Display text lacks letters, so what he leaves as
// it is goes back as it came: only what stands between the unchanged beginning and end was typed.
//
//   const tg_original_text name(topic.title);
//   field = name.shown();
//   ...
//   if (field != name.shown())
//       rename(name.utf8_of(field));
#pragma once

#include <string>
#include <string_view>
#include <vector>

class tg_original_text {
public:
    // Without a text, all of it is typed.
    tg_original_text() = default;
    explicit tg_original_text(std::string_view utf8);

    // Display text, in which everything has its place: where a word can't be shown, a "?".
    const std::string& shown() const { return shown_; }
    const std::string& utf8() const { return utf8_; }
    // Nothing can be seen of it.
    bool empty() const { return shown_.empty(); }
    // What the changed display text stands for.
    std::string utf8_of(std::string_view typed) const;
    // It is the text from now on. After each change, all around that stays, too.
    void change(std::string_view typed);

private:
    // What can only be kept or replaced whole, in bytes of the two texts.
    struct letter {
        std::size_t length = 0;
        std::size_t shown = 0;
        bool is_unknown = false;
    };
    void add(std::string_view character);
    void replace(std::size_t first, std::size_t last, std::string_view typed);

    std::string utf8_;
    std::string shown_;
    std::vector<letter> letters_;
};
