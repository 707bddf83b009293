// The ways into the console chat. Who has no login yet is taken through one first.
#pragma once

#include <cstdio>
#include <string_view>

#include "tg_app_login.hpp"
#include "tg_config.hpp"

// What happens on the way. Each step talks to the user and gives an exit status.
struct tg_app_chat_steps {
    tg_app_login_dialogue log_in;
    int (*chat)(std::string_view host, std::string_view port, const char* api_file, const char* auth_file,
                std::string_view dc_id, const char* peer_cache_file, std::FILE* out);
};

// Each serves the mode of its name: one on the data centre that the user gives, the other on
// the one that the login belongs to.
int tg_app_mtproto_chat_file(const tg_config& config, const tg_app_chat_steps& steps);
int tg_app_mtproto_start(const tg_config& config, const tg_app_chat_steps& steps);
