#include "tg_login_messages.hpp"

#include "tg_locale.hpp"

const char* tg_mtproto_sent_code_next_route(const tg_sent_code& code)
{
    switch (code.next_type.value_or(0)) {
        case tg_id::auth_codeTypeSms:
            return tg_str(1747, "by SMS");
        case tg_id::auth_codeTypeCall:
            return tg_str(1748, "by phone call");
        case tg_id::auth_codeTypeFlashCall:
            return tg_str(1749, "by a flash call");
        case tg_id::auth_codeTypeMissedCall:
            return tg_str(1750, "by a missed call");
        case tg_id::auth_codeTypeFragmentSms:
            return tg_str(1751, "via fragment.com");
        default:
            return "";
    }
}
