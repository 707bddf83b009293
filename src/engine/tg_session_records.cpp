#include "tg_session_records.hpp"

const tg_mtproto_auth_context* tg_main_connection = nullptr;
tg_upload_batch tg_gui_batch;
tg_message_text_list tg_shared_message_texts;
bool tg_shared_message_texts_busy = false;
tg_last_messages_state tg_gui_last_state;
tg_plain_text<96> tg_gui_dl_dir;
void (*tg_session_forget_account)() = nullptr;
