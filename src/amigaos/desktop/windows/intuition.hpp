// What the program calls of intuition: screens, windows and what the user does there, menus,
// requesters.
//
// A window's borders belong to the host, so that their widths are 0 here: positions inside the
// window are those of its RastPort. What was painted stays there (smart refresh).
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "beep.hpp"
#include "exec.hpp"
#include "graphics.hpp"

// --- screens ---

struct Window;

struct Screen {
    std::int32_t Width = 0;
    std::int32_t Height = 0;
    std::int32_t BarHeight = 0;  // less one row
    const TextAttr* Font = nullptr;
    ::ViewPort ViewPort;
    ::RastPort RastPort;
    Screen* NextScreen = nullptr;  // both only in the list of all screens
    Window* FirstWindow = nullptr;
};

// As the Workbench's is, in front only when `ScreenToFront` brings it there: SA_LikeWorkbench,
// SA_SharePens, SA_SysFont, SA_ShowTitle, SA_Behind. Null, and the reason, when there is none.
struct ScreenTags {
    std::string SA_Title;
    std::uint32_t* SA_ErrorCode = nullptr;
};
Screen* OpenScreenTagList(const ScreenTags& tags);
// False while a window is open on it.
bool CloseScreen(Screen* screen);
void ScreenToFront(Screen* screen);

// Null asks for the default public screen, the Workbench's. Null when there is no display.
Screen* LockPubScreen(const char* name);
void UnlockPubScreen(const char* name, Screen* screen);

// The system has more of them, in this order.
enum draw_info_pen { SHINEPEN = 3, SHADOWPEN = 4, draw_info_pens };
struct DrawInfo {
    std::int32_t dri_NumPens = draw_info_pens;
    std::array<std::int32_t, draw_info_pens> dri_Pens{};
};
DrawInfo* GetScreenDrawInfo(Screen* screen);
void FreeScreenDrawInfo(Screen* screen, DrawInfo* info);

// --- what a window tells ---

// Each is a class of messages that a window can ask for.
//
// Of two quick clicks at one place, or two quick Returns, no window is told the second one when a window has opened or
// closed in between: it was meant for what the user saw before.
inline constexpr std::uint32_t IDCMP_NEWSIZE = 0x2;  // one for a burst of them, and one REFRESHWINDOW
inline constexpr std::uint32_t IDCMP_REFRESHWINDOW = 0x4;
inline constexpr std::uint32_t IDCMP_MOUSEBUTTONS = 0x8;
inline constexpr std::uint32_t IDCMP_MOUSEMOVE = 0x10;     // only the last of several
inline constexpr std::uint32_t IDCMP_MENUPICK = 0x100;     // the code is for `ItemAddress`
inline constexpr std::uint32_t IDCMP_CLOSEWINDOW = 0x200;  // code 0 the close gadget, 1 the iconify gadget
inline constexpr std::uint32_t IDCMP_RAWKEY = 0x400;
inline constexpr std::uint32_t IDCMP_MENUVERIFY = 0x800;
inline constexpr std::uint32_t IDCMP_ACTIVEWINDOW = 0x1000;
inline constexpr std::uint32_t IDCMP_VANILLAKEY = 0x200000;
inline constexpr std::uint32_t IDCMP_INTUITICKS = 0x400000;  // ten a second while the window is active
inline constexpr std::uint32_t IDCMP_EXTENDEDMOUSE = 0x8000000;

// Codes of MOUSEBUTTONS. The right one's come only while WFLG_RMBTRAP is set; else it is the
// menu button.
enum button_code : std::uint16_t { SELECTDOWN = 1, SELECTUP, MENUDOWN, MENUUP };

// Codes of VANILLAKEY are characters of the display charset, and these, whatever is held.
enum vanilla_code : std::uint16_t {
    vanilla_backspace = 8,
    vanilla_tab = 9,
    vanilla_enter = 10,  // on the keypad, with some keymaps
    vanilla_return = 13,
    vanilla_escape = 27,
    vanilla_delete = 127,
};
// Codes of RAWKEY, told when the key goes down. All other keys are VANILLAKEYs where a window has
// asked for both.
enum raw_code : std::uint16_t {
    raw_escape = 0x45,
    raw_up = 0x4C,
    raw_down = 0x4D,
    raw_right = 0x4E,
    raw_left = 0x4F,
    raw_f1 = 0x50,
    raw_f10 = 0x59,
    raw_wheel_up = 0x7A,
    raw_wheel_down = 0x7B,
};

inline constexpr std::uint16_t IEQUALIFIER_SHIFT = 0x0003;
inline constexpr std::uint16_t IEQUALIFIER_ALT = 0x0030;
// The host's Super key, and Ctrl.
inline constexpr std::uint16_t IEQUALIFIER_AMIGA = 0x00C0;
// The key is held, and comes once more. Keys that give a letter come without it.
inline constexpr std::uint16_t IEQUALIFIER_REPEAT = 0x0200;

// The code of EXTENDEDMOUSE for the wheel.
inline constexpr std::uint16_t IMSGCODE_INTUIWHEELDATA = 1;
struct IntuiWheelData {
    std::int16_t WheelY = 0;  // below 0 is up, away from the user
};

struct IntuiMessage : Message {
    std::uint32_t Class = 0;
    std::uint16_t Code = 0;
    std::uint16_t Qualifier = 0;
    std::int32_t MouseX = 0;
    std::int32_t MouseY = 0;
    std::uint32_t Seconds = 0;
    std::uint32_t Micros = 0;
    Window* IDCMPWindow = nullptr;
    // Of a VANILLAKEY, the character that was typed. Where the display charset lacks it, several codes may stand for
    // it, "EUR" for instance: it comes with the first, and 0 with the others. The code is 0 when none does.
    char32_t Letter = 0;
    IntuiWheelData wheel;
};

// Now, as messages tell the time.
void CurrentTime(std::uint32_t* seconds, std::uint32_t* micros);
// Whether two clicks, by their times, are one double click.
bool DoubleClick(std::uint32_t first_seconds, std::uint32_t first_micros, std::uint32_t second_seconds,
                 std::uint32_t second_micros);

// --- windows ---

inline constexpr std::uint32_t WFLG_WINDOWACTIVE = 1;
// The program changes this one by itself.
inline constexpr std::uint32_t WFLG_RMBTRAP = 2;

struct Menu;

struct Window {
    std::int32_t LeftEdge = 0;  // of the frame
    std::int32_t TopEdge = 0;
    std::int32_t Width = 0;
    std::int32_t Height = 0;
    std::int32_t BorderLeft = 0;
    std::int32_t BorderTop = 0;
    std::int32_t BorderRight = 0;
    std::int32_t BorderBottom = 0;
    std::int32_t MouseX = 0;
    std::int32_t MouseY = 0;
    std::uint32_t Flags = 0;
    std::uint32_t IDCMPFlags = 0;
    const char* Title = nullptr;
    Menu* MenuStrip = nullptr;
    Screen* WScreen = nullptr;
    ::RastPort* RPort = nullptr;
    MsgPort* UserPort = nullptr;  // null when the window asked for no messages
    Window* NextWindow = nullptr;
};

// To be given by name, in this order. Those marked "AmigaOS" change nothing here.
struct WindowTags {
    std::optional<std::int32_t> WA_Left;
    std::optional<std::int32_t> WA_Top;
    std::int32_t WA_Width = 0;  // the inner size counts where both are given
    std::int32_t WA_Height = 0;
    std::int32_t WA_InnerWidth = 0;
    std::int32_t WA_InnerHeight = 0;
    std::int32_t WA_MinWidth = 0;
    std::int32_t WA_MinHeight = 0;
    std::int32_t WA_MaxWidth = 65535;   // AmigaOS
    std::int32_t WA_MaxHeight = 65535;  // AmigaOS
    const char* WA_Title = nullptr;     // the text must last as long as the window shows it
    std::uint32_t WA_IDCMP = 0;
    Screen* WA_CustomScreen = nullptr;  // with neither of the two, the default public screen
    Screen* WA_PubScreen = nullptr;
    bool WA_Borderless = false;  // a pop-up: in front of all, and it never takes the keyboard
    bool WA_DragBar = false;
    bool WA_DepthGadget = false;  // AmigaOS
    bool WA_CloseGadget = false;  // a window without one never takes the keyboard
    bool WA_IconifyGadget = false;
    bool WA_SizeGadget = false;
    bool WA_RMBTrap = false;
    bool WA_ReportMouse = false;    // moves without a button held
    bool WA_AutoAdjust = false;     // moved and made smaller as the screen needs it
    bool WA_SmartRefresh = true;    // AmigaOS
    bool WA_NoCareRefresh = false;  // no REFRESHWINDOW
    bool WA_NewLookMenus = true;    // AmigaOS
};

// Null when it doesn't open, as with a position that the screen refuses.
Window* OpenWindowTagList(const WindowTags& tags);
// Messages that wait in its port are gone with it.
void CloseWindow(Window* window);

// At once as far as WFLG_WINDOWACTIVE tells. A second later the flag is what the user really has
// in front.
void ActivateWindow(Window* window);
void WindowToFront(Window* window);
void MoveWindow(Window* window, std::int32_t to_the_right, std::int32_t down);
// Null leaves a title as it is. The text must last.
void SetWindowTitles(Window* window, const char* title, const char* screen_title);
void ModifyIDCMP(Window* window, std::uint32_t classes);
void RefreshWindowFrame(Window* window);

// Around what answers a REFRESHWINDOW.
void BeginRefresh(Window* window);
void EndRefresh(Window* window, bool complete);

// --- menus: made by gadtools.hpp ---

inline constexpr std::uint16_t MENUNULL = 0xFFFF;

inline constexpr std::uint16_t CHECKIT = 1;
inline constexpr std::uint16_t CHECKED = 2;
inline constexpr std::uint16_t ITEMENABLED = 4;

// Flags may be changed while the strip is off.
struct MenuItem {
    MenuItem* NextItem = nullptr;
    std::uint16_t Flags = ITEMENABLED;
    // The next one of several that were picked in one go.
    std::uint16_t NextSelect = MENUNULL;
};
struct Menu {
    Menu* NextMenu = nullptr;
    MenuItem* FirstItem = nullptr;
};

bool SetMenuStrip(Window* window, Menu* menus);
void ClearMenuStrip(Window* window);
// Null for MENUNULL.
MenuItem* ItemAddress(const Menu* menus, std::uint16_t code);

// --- requesters ---

// Buttons are parted by "|". The rightmost one answers 0, the others from 1 at the left. The
// texts are formats without arguments: "%%" is one "%".
struct EasyStruct {
    const char* es_Title;
    const char* es_TextFormat;
    const char* es_GadgetFormat;
};

// Waits for an answer. Tab marks a button, the last one first, and Return gives it. Escape is 0, and so is a requester
// that can't be shown. So is Ctrl-C, which goes on to whoever looks for it next.
std::int32_t EasyRequestArgs(Window* window, const EasyStruct* question);

// The same in steps, for one that also closes by what its IDCMP classes tell, except for Tab between several buttons.
struct SysRequest;
// Null when it can't be shown.
SysRequest* BuildEasyRequestArgs(Window* window, const EasyStruct* question, std::uint32_t classes);
inline constexpr std::int32_t requester_told = -1;   // one of the classes
inline constexpr std::int32_t requester_waits = -2;  // no answer yet
std::int32_t SysReqHandler(SysRequest* requester, bool wait);
void FreeSysRequest(SysRequest* requester);

// --- the Workbench's closing and opening ---

inline constexpr std::uint32_t workbench_opened = 4;
inline constexpr std::uint32_t workbench_closes = 8;  // as soon as this notice is replied

struct ScreenNotifyMessage : Message {
    std::uint32_t snm_Class = 0;
};

struct NotifyTags {
    std::uint32_t SNA_Notify = 0;  // which notices
    MsgPort* SNA_MsgPort = nullptr;
    std::int8_t SNA_Priority = 0;
};
struct ScreenNotify;
ScreenNotify* StartScreenNotifyTagList(const NotifyTags& tags);
// False while a notice isn't replied.
bool EndScreenNotify(ScreenNotify* notices);

// --- all screens and their windows ---

// To be looked at only while it is locked. Here it has no more than what another program shows, as far as one is
// played.
struct IntuitionBase_t {
    Screen* FirstScreen = nullptr;
};
extern IntuitionBase_t* const IntuitionBase;
std::uint32_t LockIBase(std::uint32_t number);
void UnlockIBase(std::uint32_t lock);
