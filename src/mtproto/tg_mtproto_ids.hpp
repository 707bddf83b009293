// The constructor ids that the wire protocol needs, each once, under its published name.
#pragma once

#include <cstdint>

namespace tg_id {

// --- the key exchange ---

inline constexpr std::uint32_t resPQ = 0x05162463;
inline constexpr std::uint32_t p_q_inner_data_dc = 0xa9f55f95;
// tg_mtproto_parse_server_dh_params_ok takes this constructor alone; with any other the result is
// nothing.
inline constexpr std::uint32_t server_DH_params_ok = 0xd0e8075c;
inline constexpr std::uint32_t server_DH_inner_data = 0xb5890dba;
inline constexpr std::uint32_t client_DH_inner_data = 0x6643b654;
// tg_mtproto_parse_set_client_dh_answer accepts this one and the next two, which share one layout.
// Its caller has to tell them apart by the constructor.
inline constexpr std::uint32_t dh_gen_ok = 0x3bcbf734;
inline constexpr std::uint32_t dh_gen_retry = 0x46dc1fb9;
inline constexpr std::uint32_t dh_gen_fail = 0xa69dae02;
inline constexpr std::uint32_t req_pq_multi = 0xbe7e8ef1;
inline constexpr std::uint32_t req_DH_params = 0xd712e4be;
inline constexpr std::uint32_t set_client_DH_params = 0xf5045f1f;

// --- messages of a session ---

inline constexpr std::uint32_t rpc_result = 0xf35c6d01;
inline constexpr std::uint32_t rpc_error = 0x2144ca19;
// Ids are loaded with the lowest byte first, so this one arrives as A1 CF 72 30. It is looked for
// at the start of an object and in the result_constructor of an answer.
inline constexpr std::uint32_t gzip_packed = 0x3072cfa1;
inline constexpr std::uint32_t msg_container = 0x73f1f8dc;
inline constexpr std::uint32_t msgs_ack = 0x62d6b459;
inline constexpr std::uint32_t bad_msg_notification = 0xa7eff811;
// Brings the salt that later messages need in their header; the message it complains of has to be
// sent again.
inline constexpr std::uint32_t bad_server_salt = 0xedab447b;
inline constexpr std::uint32_t new_session_created = 0x9ec20908;
inline constexpr std::uint32_t msg_detailed_info = 0x276d3ec6;
inline constexpr std::uint32_t msg_new_detailed_info = 0x809db6df;
inline constexpr std::uint32_t msgs_state_info = 0x04deb57d;
inline constexpr std::uint32_t msgs_state_req = 0xda69fb52;
inline constexpr std::uint32_t msgs_all_info = 0x8cc0d131;
inline constexpr std::uint32_t msg_resend_req = 0x7d861a08;
inline constexpr std::uint32_t pong = 0x347773c5;
inline constexpr std::uint32_t ping = 0x7abe77ec;

// --- what stands around a request ---

inline constexpr std::uint32_t invokeWithoutUpdates = 0xbf9459b7;
// A wrapper stands in front of the request that it carries, so the outermost id is the first in
// the bytes.
inline constexpr std::uint32_t invokeWithLayer = 0xda9b0d0d;
inline constexpr std::uint32_t initConnection = 0xc1cd5ea9;

// --- updates, which come without having been asked for ---

inline constexpr std::uint32_t updates = 0x74ae4240;
inline constexpr std::uint32_t updatesCombined = 0x725b04c3;
inline constexpr std::uint32_t updateShort = 0x78d4dec1;
inline constexpr std::uint32_t updateShortMessage = 0x313bc7f8;
inline constexpr std::uint32_t updateShortChatMessage = 0x4d6deea5;
inline constexpr std::uint32_t updateShortSentMessage = 0x9015e101;
inline constexpr std::uint32_t updatesTooLong = 0xe317af7e;

// As older layers of the interface have them.
inline constexpr std::uint32_t updateShortMessage_older = 0x914fbf11;
// An id is a checksum of the declaration, so other fields mean another id. Who reads both forms
// has to choose the layout by the id.
inline constexpr std::uint32_t updateShortChatMessage_older = 0x16812688;

}  // namespace tg_id
