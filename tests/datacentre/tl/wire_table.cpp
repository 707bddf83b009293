// The wire protocol's own objects. Containers and the messages in them aren't here: their
// lengths make them a matter of message.cpp.
#include "tl_schema.hpp"

// Read by schema::add when telegram() is first called, so a mistake in a line shows only then.
// Each definition needs its own line, with single words for the fields and spaces around the
// equals sign. Objects stand before "---functions---" and methods behind it, as everything after
// that line is marked as a method. An id may not come again, here or in the other tables that go
// into the same schema. For example, the last line gives a method `ping` with the id 0x7abe77ec,
// one int64 field `ping_id` and the boxed result `Pong`. A field of type Object, as in rpc_result,
// takes any constructor.
const std::string_view tl::wire_table = R"(
// The key exchange.
resPQ#05162463 nonce:int128 server_nonce:int128 pq:bytes server_public_key_fingerprints:Vector<long> = ResPQ;
p_q_inner_data_dc#a9f55f95 pq:bytes p:bytes q:bytes nonce:int128 server_nonce:int128 new_nonce:int256 dc:int = P_Q_inner_data;
server_DH_params_ok#d0e8075c nonce:int128 server_nonce:int128 encrypted_answer:bytes = Server_DH_Params;
server_DH_inner_data#b5890dba nonce:int128 server_nonce:int128 g:int dh_prime:bytes g_a:bytes server_time:int = Server_DH_inner_data;
client_DH_inner_data#6643b654 nonce:int128 server_nonce:int128 retry_id:long g_b:bytes = Client_DH_Inner_Data;
dh_gen_ok#3bcbf734 nonce:int128 server_nonce:int128 new_nonce_hash1:int128 = Set_client_DH_params_answer;
dh_gen_retry#46dc1fb9 nonce:int128 server_nonce:int128 new_nonce_hash2:int128 = Set_client_DH_params_answer;
dh_gen_fail#a69dae02 nonce:int128 server_nonce:int128 new_nonce_hash3:int128 = Set_client_DH_params_answer;

// Service messages.
rpc_error#2144ca19 error_code:int error_message:string = RpcError;
pong#347773c5 msg_id:long ping_id:long = Pong;
new_session_created#9ec20908 first_msg_id:long unique_id:long server_salt:long = NewSession;
bad_msg_notification#a7eff811 bad_msg_id:long bad_msg_seqno:int error_code:int = BadMsgNotification;
bad_server_salt#edab447b bad_msg_id:long bad_msg_seqno:int error_code:int new_server_salt:long = BadMsgNotification;
msgs_ack#62d6b459 msg_ids:Vector<long> = MsgsAck;
gzip_packed#3072cfa1 packed_data:bytes = Object;
msg_detailed_info#276d3ec6 msg_id:long answer_msg_id:long bytes:int status:int = MsgDetailedInfo;
msg_new_detailed_info#809db6df answer_msg_id:long bytes:int status:int = MsgDetailedInfo;
msgs_state_info#04deb57d req_msg_id:long info:bytes = MsgsStateInfo;
msgs_state_req#da69fb52 msg_ids:Vector<long> = MsgsStateReq;
msgs_all_info#8cc0d131 msg_ids:Vector<long> info:bytes = MsgsAllInfo;
msg_resend_req#7d861a08 msg_ids:Vector<long> = MsgResendReq;
rpc_result#f35c6d01 req_msg_id:long result:Object = RpcResult;

---functions---
req_pq_multi#be7e8ef1 nonce:int128 = ResPQ;
req_DH_params#d712e4be nonce:int128 server_nonce:int128 p:bytes q:bytes public_key_fingerprint:long encrypted_data:bytes = Server_DH_Params;
set_client_DH_params#f5045f1f nonce:int128 server_nonce:int128 encrypted_data:bytes = Set_client_DH_params_answer;
ping#7abe77ec ping_id:long = Pong;
)";
