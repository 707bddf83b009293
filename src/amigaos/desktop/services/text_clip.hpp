// Texts as AmigaOS programs hand them to each other: an IFF form "FTXT" with chunks "CHRS".
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace host {

std::string clip_of_text(std::string_view text);
// Nothing when it isn't such a form, or isn't whole.
std::optional<std::string> text_of_clip(std::string_view clip);

}  // namespace host
