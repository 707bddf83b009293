// What the program calls of rexxsyslib, and the public ports that go with it: other programs
// of the same user send their lines there.
#pragma once

#include <cstdint>
#include <string_view>

#include "exec.hpp"

// --- public ports (exec) ---

// The port of that name. "REXX" runs the scripts that are sent there. Any other is one that some
// program of this user has, and takes lines for it (RXCOMM). A name whose owner has died counts as
// free.
MsgPort* FindPort(const char* name);
// The port has its name already. False when somebody took the name since `FindPort` looked.
bool AddPort(MsgPort* port);
void RemPort(MsgPort* port);

// --- messages ---

// The action: its highest byte says what is asked for, the lowest one how many arguments follow
// the first.
inline constexpr std::uint32_t RXCOMM = 0x01000000;       // a line for the program
inline constexpr std::uint32_t RXFUNC = 0x02000000;       // a script to run, with arguments
inline constexpr std::uint32_t RXFF_RESULT = 0x00020000;  // a text is wanted as result

inline constexpr std::uint16_t full_rexx_message = 128;

struct RexxMsg : Message {
    RexxMsg() { mn_Length = full_rexx_message; }

    std::uint32_t rm_Action = 0;
    char* rm_Args[2] = {nullptr, nullptr};
    const char* rm_FileExt = "";    // of a script whose name lacks it
    const char* rm_CommAddr = "";   // the port that a script's lines go to
    std::int32_t rm_Result1 = 0;    // the return code
    std::int32_t rm_Result2 = 0;    // the error, when the code isn't 0
    char* rm_ResultText = nullptr;  // an argument string; who asked for it frees it
};

// The extension that a script's name may lack, and the port that its commands go to.
RexxMsg* CreateRexxMsg(MsgPort* reply_port, const char* extension, const char* host);
void DeleteRexxMsg(RexxMsg* message);
// Frees the first arguments.
void ClearRexxMsg(RexxMsg* message, std::uint32_t count);

char* CreateArgstring(std::string_view text);
void DeleteArgstring(char* text);
