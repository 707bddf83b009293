/*
 * Puts the parsed configuration into effect in the log, network, TLS and console modules. The
 * settings go in one after another, and the first bad word prints its complaint to stderr and ends
 * the work with false; whatever was set before it stays set. A word that is null counts as
 * accepted.
 */
#include "tg_app_settings.hpp"

#include <algorithm>
#include <cstdio>
#include <initializer_list>
#include <optional>

#include "tg_console_ui.hpp"
#include "tg_log.hpp"
#include "tg_net.hpp"
#include "tg_scan.hpp"
#include "tg_terminal.hpp"
#include "tg_tls.hpp"

namespace {

constexpr std::uint32_t longest_timeout = 3600;

bool apply_connect_timeout(const char* word)
{
    if (word == nullptr)
        return true;
    const std::optional<std::uint32_t> seconds = tg_parse_decimal_ulong(word);
    // The limit itself is allowed: 3600 passes and 3601 is refused, as is a word that gives no
    // number.
    if (!seconds || *seconds > longest_timeout) {
        std::fputs("connect timeout: invalid value\n", stderr);
        return false;
    }
    tg_net_set_connect_timeout_seconds(*seconds);
    return true;
}

template <class value>
struct choice {
    std::string_view word;
    value meaning;
};

template <class value>
bool apply_word(const char* word, std::initializer_list<choice<value>> choices, const char* complaint, auto apply)
{
    if (word == nullptr)
        return true;
    // The whole word has to match, letter case included: "on" is found, "On" is not.
    const auto* const chosen = std::ranges::find(choices, std::string_view(word), &choice<value>::word);
    if (chosen == choices.end()) {
        std::fputs(complaint, stderr);
        return false;
    }
    apply(chosen->meaning);
    return true;
}

bool apply_console_words(tg_config& config)
{
    using color = tg_console_color;
    using theme = tg_console_theme;
    using charset = tg_console_charset;
    // What the terminal can show counts only when the user named no charset; a word that is given
    // gets applied below instead.
    if (config.ui_charset == nullptr && tg_terminal_shows_utf8())
        tg_console_ui_set_charset(charset::utf8);
    // The chain keeps this order and stops at the first failure. With a good color and a bad
    // theme, the color is set and the last two words aren't looked at.
    return apply_word<color>(config.ui_color, {{"on", color::on}, {"off", color::off}, {"auto", color::automatic}},
                             "ui-color: use on, off or auto\n", tg_console_ui_set_color_mode) &&
           apply_word<theme>(config.ui_theme, {{"dark", theme::dark}, {"plain", theme::plain}},
                             "ui-theme: use dark or plain\n", tg_console_ui_set_theme) &&
           apply_word<bool>(config.ui_tui, {{"on", true}, {"off", false}}, "ui-tui: use on or off\n",
                            [&](bool on) { config.full_screen_chat = on; }) &&
           apply_word<charset>(config.ui_charset, {{"latin1", charset::latin1}, {"utf8", charset::utf8}},
                               "ui-charset: use latin1 or utf8\n", tg_console_ui_set_charset);
}

}  // namespace

bool tg_app_apply_settings(tg_config& config)
{
    tg_log_set_level(config.log_level);
    if (!apply_connect_timeout(config.connect_timeout))
        return false;
    tg_tls_set_certificate_validation(config.tls_verify, config.tls_ca_file, config.tls_ca_path);
    return apply_console_words(config);
}
