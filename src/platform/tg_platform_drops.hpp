// Files dropped on a console window.
#pragma once

// For the console window that an icon start opened. How it went shows in
// tg_platform_console_drop_diag.
void tg_os4_drop_arm_console();
