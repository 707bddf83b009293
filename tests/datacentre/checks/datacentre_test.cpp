// The data centre as a client meets it. The program's own tests meet it with other code.
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <set>

#include "crypto.hpp"
#include "key_exchange.hpp"
#include "password.hpp"
#include "pictures.hpp"
#include "test_datacentre.hpp"
#include "tg_avatar.hpp"
#include "tg_jpeg.hpp"
#include "tg_mtproto_service.hpp"
#include "tl_codec.hpp"
#include "wire_client.hpp"
#include "world.hpp"

namespace {

using texts = std::vector<std::string>;

// Each test gets a data centre of its own, since the fixture is made anew for it. A test acts on
// it from two sides: as a client over a real connection, with wire_client, and through
// centre.command, which lets other people act or changes the world. Most helpers here turn what
// came back into short texts that can be compared at a glance.
class datacentre : public testing::Test {
protected:
    // With a key of somebody's, without a key exchange.
    wire_client connected(std::string_view person = "nora")
    {
        // The key is made inside the data centre and already belongs to the person. The client
        // takes over its salt too, as its first message would otherwise be refused for a wrong
        // one.
        const test_authorization key = centre.authorize(2, person);
        wire_client client(test_datacentre::host(2), centre.port());
        client.use_key({key.auth_key.begin(), key.auth_key.end()}, key.server_salt);
        return client;
    }

    // What came, by the names of the objects.
    static texts names(const std::vector<message>& messages)
    {
        texts result;
        for (const message& one : messages)
            result.push_back(tl::telegram().find(constructor_of(one.body))->name);
        return result;
    }

    // The next packet, as the table of steps tells it.
    static std::string description_of(wire_client& client)
    {
        // Takes exactly one packet and says what is remarkable about it: its objects in order,
        // whether a result is packed or an error, and whether the session is another one than the
        // client's. Several calls in a row thus show how the objects were spread over packets.
        const std::string packet = client.receive_packet();
        message whole;
        try {
            // A packet that the client's key can't open, or that fails another check there, counts
            // as garbled and doesn't end the test.
            whole = unseal(client.auth_key(), sender::server, packet);
        } catch (const violation&) {
            return "garbled";
        }
        // Less than four bytes can't hold a constructor, so their number is all there is to tell.
        if (whole.body.size() < 4)
            return std::to_string(whole.body.size()) + " bytes";
        const bool is_container = constructor_of(whole.body) == container_id;
        std::string text;
        for (const message& one : is_container ? unpack_container(whole.body) : std::vector<message>{whole}) {
            text += (text.empty() ? "" : " ") + names({one})[0];
            // The constructor of what was answered stands behind 12 bytes: four for rpc_result
            // itself and eight for the id of the message that it answers. For other objects 0
            // stands here, which adds no word.
            const std::uint32_t result =
                constructor_of(one.body) == rpc_result_id ? constructor_of(one.body.substr(12)) : 0;
            text += result == gzip_id ? " packed" : result == 0x2144ca19 ? " error" : "";
        }
        return text + (whole.session_id == client.next.session_id ? "" : " foreign");
    }

    test_datacentre centre;
};

}  // namespace

TEST_F(datacentre, makes_a_key_and_answers_a_ping)
{
    wire_client client(test_datacentre::host(2), centre.port());
    // The other tests get their key from authorize; here the whole exchange runs over the
    // connection, as a new client does it.
    client.make_key(2);
    const std::uint64_t id = client.call("ping(ping_id: 77)");
    // One packet holds both.
    const std::vector<message> messages = client.receive_all();
    ASSERT_EQ((texts{"new_session_created", "pong"}), names(messages));
    EXPECT_EQ("pong(msg_id: " + std::to_string(id) + ", ping_id: 77)", tl::print(tl::decode(messages[1].body)));
    // The key exchange takes three requests, and the ping is the fourth.
    EXPECT_EQ(4U, centre.calls().size());
}

TEST_F(datacentre, rehearsal_program_trusts_its_key)
{
    // The same key lies in two places, in the file that the data centre uses and in the program's
    // own table. If they differ, the program can't talk to this data centre, and each of its tests
    // against it would fail for a reason that is hard to see. This compares the parts as numbers,
    // so that the way they are written down doesn't matter.
    const crypto::rsa_key key = crypto::read_rsa_key(SERVER_KEY_FILE);
    const auto keys = tg_mtproto_builtin_public_keys();
    ASSERT_EQ(1U, keys.size());
    const auto text = [](const auto& bytes) { return std::string(bytes.begin(), bytes.end()); };
    EXPECT_EQ(key.fingerprint(), keys[0].fingerprint);
    EXPECT_EQ(key.modulus, crypto::number(text(keys[0].modulus)));
    EXPECT_EQ(key.exponent, crypto::number(text(keys[0].exponent)));
    // The prime of the key exchange is known to the program as well, and has to be the one that is
    // offered here.
    EXPECT_EQ(dh_prime(), crypto::number(text(tg_known_dh_prime)));
}

TEST_F(datacentre, refuses_wrong_numbers_as_the_service_does)
{
    // Each case changes one number of a ping that is otherwise right. A code of 0 means that the
    // ping is answered all the same, and violation is how the report about it begins, or null if
    // there is none. A wrong salt is refused but not reported, as it happens to clients that do
    // nothing wrong; a jumping seqno is reported but not refused.
    struct {
        const char* what;
        std::int64_t id_off;
        std::uint32_t seqno;
        std::uint64_t salt_off;
        int code;
        const char* violation;
    } const cases[] = {
        {"salt", 0, 1, 1, 48, nullptr},
        {"low bits", 2, 1, 0, 18, "message id"},
        {"early", -400LL << 32, 1, 0, 16, "message id"},
        {"late", 40LL << 32, 1, 0, 17, "message id"},
        {"even seqno", 0, 2, 0, 35, "seqno 2 of a message that needs an acknowledgement"},
        {"jumping seqno", 0, 3, 0, 0, "seqno 3 in place of 1"},
    };
    for (const auto& c : cases) {
        // A new session for each case, so that 1 is the seqno expected and nothing is left over
        // from the case before.
        wire_client client = connected();
        message wrong = client.next;
        // The seconds stand in the high word, so -400LL << 32 makes the message 400 seconds old
        // and 40LL << 32 puts it 40 seconds ahead. An offset of 2 spoils the two lowest bits,
        // which have to be 0 in a client's id.
        wrong.id = (static_cast<std::uint64_t>(std::time(nullptr)) << 32) + static_cast<std::uint64_t>(c.id_off);
        wrong.seqno = c.seqno;
        wrong.salt += c.salt_off;
        wrong.body = tl::encode(tl::parse("ping(ping_id: 1)"));
        client.send(wrong);
        // The last message is the one that matters, as news of the new session can come before it.
        // A pong has no error_code, and that reads as 0.
        const tl::value answer = tl::decode(client.receive_all().back().body);
        EXPECT_EQ(c.code, answer["error_code"].number()) << c.what;

        const texts violations = centre.take_violations();
        ASSERT_EQ(c.violation != nullptr ? 1U : 0U, violations.size()) << c.what;
        // The comparison comes after the check for emptiness, since violation is null where no
        // report is expected.
        EXPECT_TRUE(violations.empty() || violations[0].starts_with(c.violation)) << violations[0];
    }
}

TEST_F(datacentre, reports_what_the_schema_does_not_allow_and_goes_on)
{
    wire_client client = connected();
    // Sends a body as it stands, which no call in text form could produce. Messages that need an
    // acknowledgement have the seqnos 1, 3, 5 and so on, so the next one is moved on by two here;
    // otherwise the following call would be reported as well.
    const auto send_body = [&](const std::string& body) {
        message wrong = client.next;
        client.next.seqno += 2;
        wrong.body = body;
        return client.send(wrong);
    };
    // The constructor goes over the wire with its lowest byte first, so 78 56 34 12 is reported as
    // 0x12345678.
    const tl::value error = client.answer_to(send_body(tl::from_hex("78563412")), "");
    EXPECT_EQ("rpc_error(error_code: 400, error_message: \"INPUT_METHOD_INVALID\")", tl::print(error));
    // The four letters of "more" are left when the call has been read. It is answered
    // nevertheless, and the next call shows that the connection still works.
    client.answer_to(send_body(tl::encode(tl::parse("help.getConfig()")) + "more"), "");
    EXPECT_EQ("config", client.ask("help.getConfig()").name());
    EXPECT_EQ((texts{"unknown constructor 0x12345678", "4 bytes are left over behind help.getConfig()"}),
              centre.take_violations());

    client.send_bytes(std::string("\x81", 1));
    // An empty packet means that the connection has ended: after a byte like this nobody could
    // tell where the next packet begins.
    EXPECT_EQ("", client.receive_packet());
    EXPECT_EQ((texts{"a packet that begins with 81"}), centre.take_violations());
}

TEST_F(datacentre, does_the_steps_of_a_script)
{
    // In the steps, a semicolon parts what is sent one after the other, and a plus joins objects
    // within one packet. So "answer true + updatesTooLong(); pong()" makes two packets, the first
    // with two objects. Each entry of packets is compared with one result of description_of.
    struct {
        const char* steps;
        texts packets;  // their objects' names, and what else there is to see
    } const cases[] = {
        {"answer", {"rpc_result"}},
        {"ack; wait 5; packed answer", {"msgs_ack", "rpc_result packed"}},
        {"error 420 FLOOD_WAIT_3", {"rpc_result error"}},
        {"answer true + updatesTooLong(); pong()", {"rpc_result updatesTooLong", "pong"}},
        {"whole answer + updatesTooLong()", {"gzip_packed"}},
        {"foreign answer", {"rpc_result foreign"}},
        {"garbled answer", {"garbled"}},
        {"body x\"0102\"", {"2 bytes"}},
        {"bad_salt", {"bad_server_salt"}},
        {"bad_msg 33", {"bad_msg_notification"}},
    };
    for (const auto& c : cases) {
        // A connection for each case: some of these steps leave a session behind that the next
        // case couldn't use without surprises.
        wire_client client = connected();
        centre.script("help.getConfig", c.steps);
        client.call("help.getConfig()");
        for (const std::string& wanted : c.packets)
            EXPECT_EQ(wanted, description_of(client)) << c.steps;
    }

    wire_client client = connected();
    // The first ping stays without an answer until the second comes, and then both pongs arrive
    // together.
    centre.script("ping", "hold");
    client.call("ping(ping_id: 1)");
    client.call("ping(ping_id: 2)");
    EXPECT_EQ((texts{"new_session_created", "pong", "pong"}), names(client.receive_all()));
    // No whole packet comes before the connection ends, so the client gets the empty one.
    centre.script("ping", "announce 200000; close");
    client.call("ping(ping_id: 3)");
    EXPECT_EQ("", client.receive_packet());
    // The schema's ping has no argument of this name. A script is checked when it is set, so a
    // mistake in it shows at its own line and not as a strange answer later.
    EXPECT_THROW(centre.script("ping", "answer ping(pong: 1)"), std::runtime_error);
}

TEST_F(datacentre, keeps_count_of_acknowledgements)
{
    wire_client client = connected();
    client.call("ping(ping_id: 1)");
    const std::vector<message> messages = client.receive_all();
    // Both messages wait for an acknowledgement until the client sends one; having received them
    // isn't enough.
    EXPECT_EQ((texts{"new_session_created", "pong"}), centre.unacknowledged());

    // An acknowledgement needs none itself, so it has an even seqno, one below that of the next
    // call: after a single ping that is 2, with 3 still to come. client.next stays as it is,
    // because such a message doesn't use up a number.
    const auto acknowledge = [&](std::uint64_t id) {
        message ack = client.next;
        ack.seqno -= 1;
        ack.body = tl::encode(tl::object("msgs_ack", {{"msg_ids", tl::list{id}}}));
        client.send(ack);
    };
    acknowledge(messages[1].id);
    EXPECT_EQ((texts{"new_session_created"}), centre.unacknowledged());
    // No message of the data centre had the id 8 in this session, so it confirms nothing and is
    // reported.
    acknowledge(8);
    EXPECT_EQ((texts{"msgs_ack for 0x0000000000000008, which this session never got"}), centre.take_violations());
}

TEST_F(datacentre, moves_its_clock)
{
    wire_client client = connected();
    // The client goes on making its ids from the machine's clock, which is now an hour behind, so
    // its ping counts as too old and is refused with 16.
    centre.set_clock(3600);
    client.call("ping(ping_id: 1)");
    const message refused = client.receive();
    EXPECT_EQ(16, tl::decode(refused.body)["error_code"].number());
    // The refusal's own id carries the data centre's time in its high word. From that a client can
    // learn how far off its clock is. The 60 leave room for a slow machine.
    EXPECT_NEAR(3600, static_cast<double>(refused.id >> 32) - static_cast<double>(std::time(nullptr)), 60);
}

TEST_F(datacentre, logs_in_with_a_code_and_a_password)
{
    wire_client client(test_datacentre::host(2), centre.port());
    client.make_key(2);
    const auto error = [&](const std::string& call) { return client.ask(call)["error_message"].text(); };
    // A key from the exchange belongs to nobody yet, so calls that need a login are refused.
    EXPECT_EQ("AUTH_KEY_UNREGISTERED", error("updates.getState()"));
    const std::string rest = "\", api_id: 1, api_hash: \"h\", settings: codeSettings())";
    // The digit behind 99966 is the number's data centre. Both of these belong to 4, while the
    // client is connected to 2, and so they are sent away. The number used below has a 2 there and
    // can log in here.
    EXPECT_EQ("PHONE_MIGRATE_4", error("auth.sendCode(phone_number: \"9996640004" + rest));
    EXPECT_EQ("NETWORK_MIGRATE_4", error("auth.sendCode(phone_number: \"9996640099" + rest));
    const tl::value sent = client.ask("auth.sendCode(phone_number: \"9996620002" + rest);

    // The hash ties the sign-in to the code that was sent. A wrong code doesn't spoil it, as the
    // same hash works again in the next try.
    const std::string sign_in = "auth.signIn(phone_number: \"9996620002\", phone_code_hash: \"" +
                                sent["phone_code_hash"].text() + "\", phone_code: \"";
    EXPECT_EQ("PHONE_CODE_INVALID", error(sign_in + "12345\")"));
    // The right code isn't enough for Otto, who has a password: the key stays without a login
    // until that has been checked. A wrong password can be followed by another try as well.
    EXPECT_EQ("SESSION_PASSWORD_NEEDED", error(sign_in + "22222\")"));
    EXPECT_EQ("PASSWORD_HASH_INVALID", client.check_password("open barley")["error_message"].text());
    EXPECT_EQ("Otto", client.check_password("open sesame")["user"]["first_name"].text());
    EXPECT_EQ("updates.state", client.ask("updates.getState()").name());
    EXPECT_EQ("auth.loggedOut", client.ask("auth.logOut()").name());
    // Logging out takes the login away from the key, but the connection and the key go on working,
    // so the answer is the same as at the beginning.
    EXPECT_EQ("AUTH_KEY_UNREGISTERED", error("updates.getState()"));
}

TEST_F(datacentre, lets_people_write_to_each_other)
{
    wire_client nora = connected("nora");
    wire_client mira = connected("mira");
    const tl::value dialogs = nora.ask("messages.getDialogs(offset_peer: inputPeerEmpty(), limit: 2)");
    EXPECT_EQ("messages.dialogsSlice", dialogs.name());
    EXPECT_EQ("Mind the hedgehog behind the shed!", dialogs["messages"].items().at(0)["message"].text());
    // The data centre learns of a session by its first message. Without this call Mira would be
    // connected, but there would be nowhere to send her the news.
    mira.ask("updates.getState()");

    const std::string garden = "(peer: inputPeerChat(chat_id: 2001), ";
    const std::string send = "messages.sendMessage" + garden + "message: \"Too late.\", random_id: 9)";
    const tl::value sent = nora.ask(send);
    EXPECT_EQ("updateShortSentMessage", sent.name());
    // The same random_id again is the same message, sent once more because an answer may have been
    // lost. The first answer is repeated, and nothing is written a second time; the count of 5 at
    // the end would be 6 otherwise.
    EXPECT_EQ(tl::print(sent), tl::print(nora.ask(send)));
    const tl::value news = tl::decode(mira.receive().body);
    EXPECT_EQ("Too late.", news["message"].text());
    // Each account counts for itself.
    EXPECT_NE(sent["id"].number(), news["id"].number());

    // The second page of two messages, and what Mira wrote meanwhile.
    centre.command("say mira garden Poor thing!");
    EXPECT_EQ("Poor thing!", tl::decode(nora.receive().body)["message"].text());
    // Pages go from the newest to the oldest. The offset of 2 skips "Poor thing!" and "Too late.",
    // so this page begins with the hedgehog, and the key under the pot is its second message.
    const tl::value page = nora.ask("messages.getHistory" + garden + "add_offset: 2, limit: 2)");
    ASSERT_EQ(2U, page["messages"].items().size());
    EXPECT_EQ("I do. The key is under the third pot.", page["messages"].items()[1]["message"].text());
    // Three messages were there before, and two were written here. The count is that of the whole
    // chat and not of the page.
    EXPECT_EQ(5, page["count"].number());
}

TEST_F(datacentre, refuses_messages_that_can_not_stand_in_their_chat)
{
    wire_client nora = connected();
    int id = 0;
    // Every call has a new random_id, as a used one could bring back the answer to an earlier
    // message in place of the error.
    const auto send = [&](const std::string& rest) {
        return nora.ask("messages.sendMessage(peer: inputPeerChat(chat_id: 2001), random_id: " + std::to_string(++id) +
                        ", " + rest + ")");
    };
    // Places are counted in UTF-16 units: the wave takes two, the space one and "sea" three, six
    // in all. A length of 3 from offset 3 ends exactly there, and 4 would end at 7. Without a
    // length the entity is empty, which is refused too.
    const auto bold = [](const char* place) {
        return "message: \"🌊 sea\", entities: [messageEntityBold(" + std::string(place) + ")]";
    };
    struct {
        std::string rest;
        const char* error;
    } const cases[] = {
        {"message: \"\"", "MESSAGE_EMPTY"},
        {"message: \"" + std::string(4097, 'a') + '"', "MESSAGE_TOO_LONG"},
        {bold("offset: 3, length: 3"), ""},
        {bold("offset: 3, length: 4"), "ENTITY_BOUNDS_INVALID"},
        {bold("offset: 3"), "ENTITY_BOUNDS_INVALID"},
        {"message: \"a\", reply_to: inputReplyToMessage(reply_to_msg_id: 999)", "REPLY_MESSAGE_ID_INVALID"},
    };
    // A message that was accepted has no error_message, which reads as an empty text.
    for (const auto& c : cases)
        EXPECT_EQ(c.error, send(c.rest)["error_message"].text()) << c.rest.substr(0, 100);

    // The file is stored first, so that nothing but the length of the caption is wrong. Captions
    // may have 1024 characters, far less than the 4096 of a message.
    nora.ask("upload.saveFilePart(file_id: 7, bytes: \"a\")");
    const std::string media =
        "messages.sendMedia(peer: inputPeerSelf(), random_id: 1, media: inputMediaUploadedDocument(mime_type: "
        "\"text/plain\", file: inputFile(id: 7, parts: 1, name: \"a.txt\")), message: \"";
    EXPECT_EQ("MEDIA_CAPTION_TOO_LONG", nora.ask(media + std::string(1025, 'a') + "\")")["error_message"].text());
}

TEST_F(datacentre, remembers_what_a_client_missed)
{
    wire_client nora = connected();
    // Asks for what came after a state, which can be the one from getState or one that an earlier
    // difference ended with. pts finds the messages in her own log, and the date finds what has no
    // pts.
    const auto ask_from = [&](const tl::value& state, const std::string& limit) {
        return nora.ask("updates.getDifference(pts: " + std::to_string(state["pts"].number()) +
                        ", date: " + std::to_string(state["date"].number()) + limit + ")");
    };
    const tl::value begin = nora.ask("updates.getState()");
    EXPECT_EQ("updates.differenceEmpty", ask_from(begin, "").name());
    for (const char* text : {"One", "Two", "Three"})
        centre.command("say mira nora " + std::string(text));
    centre.command("say mira amigaevening Four");

    // Three messages to her have a pts each, and the one in the channel has none in her log. The
    // limit of 2 cuts after "Two", and the state in between leads to "Three" and to the hint that
    // the channel has news.
    const tl::value first = ask_from(begin, ", pts_limit: 2");
    ASSERT_EQ("updates.differenceSlice", first.name());
    EXPECT_EQ("Two", first["new_messages"].items().at(1)["message"].text());
    const tl::value rest = ask_from(first["intermediate_state"], "");
    ASSERT_EQ("updates.difference", rest.name());
    EXPECT_EQ(1U, rest["new_messages"].items().size());
    EXPECT_EQ("updateChannelTooLong", rest["other_updates"].items().at(0).name());
    EXPECT_EQ("updates.differenceEmpty", ask_from(rest["state"], "").name());
    // Three messages are as many as a limit of 3 allows, so the hint about the channel doesn't
    // count. With 2 it would be too much, and she is told to start afresh.
    EXPECT_EQ("updates.difference", ask_from(begin, ", pts_total_limit: 3").name());
    EXPECT_EQ("updates.differenceTooLong", ask_from(begin, ", pts_total_limit: 2").name());

    // From here on an answer holds one event at most, even if the client sets no limit.
    centre.command("slice 1");
    EXPECT_EQ("updates.differenceSlice", ask_from(begin, "").name());
    centre.command("say mira amigaevening Five");
    // The channel has a log and a pts of its own. This goes by a command, whose answer comes as
    // printed text and is parsed again.
    const auto ask_channel = [&](int pts) {
        return tl::parse(centre.command(
            "as nora updates.getChannelDifference(filter: channelMessagesFilterEmpty(), channel: @amigaevening, pts: " +
            std::to_string(pts) + ")")[0]);
    };
    // "Four" brought the channel from 2 to 3 and "Five" to 4. From 2 she gets the first of them,
    // and final is missing since the other is still to come; from 4 there is nothing more.
    EXPECT_EQ("Four", ask_channel(2)["new_messages"].items().at(0)["message"].text());
    EXPECT_FALSE(ask_channel(2)["final"].truth());
    EXPECT_EQ("updates.channelDifferenceEmpty", ask_channel(4).name());
    // From 1 the answer holds a dialog, whose pts is where she can go on.
    EXPECT_EQ(4, ask_channel(1)["dialog"]["pts"].number());

    // The answer was lost that told her the message's id.
    nora.ask("messages.sendMessage(peer: inputPeerSelf(), message: \"Five\", random_id: 5)");
    const tl::value own = ask_from(rest["state"], "");
    // The message comes together with the pair of its id and her random_id. By that the client can
    // see that it is the one it has been trying to send, and doesn't show it twice.
    EXPECT_EQ(own["new_messages"].items().at(0)["id"].number(), own["other_updates"].items().at(0)["id"].number());
    EXPECT_EQ(5, own["other_updates"].items().at(0)["random_id"].number());
}

TEST_F(datacentre, brings_news_to_the_connection_that_was_used_last)
{
    const test_authorization key = centre.authorize(2);
    // All these connections use one key, that is one login, and differ by the session id. That has
    // to be set by hand so that they can't be taken for one session.
    const auto connect = [&](std::uint64_t session, const std::string& host = test_datacentre::host(2)) {
        wire_client client(host, centre.port());
        client.use_key({key.auth_key.begin(), key.auth_key.end()}, key.server_salt);
        client.next.session_id = session;
        return client;
    };
    wire_client older = connect(1);
    wire_client newer = connect(2);
    // The address for media is that of the data centre plus 10, so 12 belongs to data centre 2.
    wire_client for_files = connect(3, "127.0.0.12");
    older.ask("help.getConfig()");
    newer.ask("help.getConfig()");
    // The wrapper says that this connection wants no updates. It is used last of the three, and
    // still the news goes to the newer one.
    for_files.ask("invokeWithoutUpdates(query: help.getConfig())");
    centre.command("say mira nora One");
    EXPECT_EQ("One", tl::decode(newer.receive().body)["message"].text());
    // Any call makes a connection the one used last, so the news moves back to the older one.
    older.ask("help.getConfig()");
    centre.command("say mira nora Two");
    EXPECT_EQ("Two", tl::decode(older.receive().body)["message"].text());
    newer.call("ping(ping_id: 1)");
    // Nothing but the pong is waiting: "Two" went to the older connection and wasn't sent to both.
    EXPECT_EQ((texts{"pong"}), names(newer.receive_all()));
    for_files.call("ping(ping_id: 1)");
    EXPECT_EQ((texts{"pong"}), names(for_files.receive_all()));

    // The service doesn't like it: a login may have one connection, but for those to media addresses.
    // It was changed three times.
    texts violations;
    // take_violations empties the list, and a report may come a little later than the answer, so
    // they are gathered until three are there. The comparison afterwards also fails if there are
    // more.
    while (violations.size() < 3)
        for (const std::string& each : centre.take_violations())
            violations.push_back(each);
    EXPECT_EQ(texts(3, "one login over two connections"), violations);
}

TEST_F(datacentre, lets_people_answer_what_is_written_to_them)
{
    centre.command("answer mira Ahoy!");
    wire_client nora = connected();
    // To write to somebody else a client has to show the access hash that it was given for him.
    nora.ask("messages.sendMessage(peer: inputPeerUser(user_id: 1003, access_hash: " +
             std::to_string(access_hash_of(1003)) + "), message: \"Are you there?\", random_id: 1)");
    EXPECT_EQ("Ahoy!", tl::decode(nora.receive().body)["message"].text());
}

TEST_F(datacentre, shows_strangers_only_in_part)
{
    wire_client nora = connected();
    const std::string evening =
        "inputPeerChannel(channel_id: 3001, access_hash: " + std::to_string(access_hash_of(3001)) + ")";
    const tl::value page = nora.ask("messages.getHistory(limit: 1, peer: " + evening + ")");
    const tl::value& jonas = page["users"].items().at(0);
    EXPECT_EQ("Jonas", jonas["first_name"].text());
    // A stranger who is seen in a chat comes as min: enough to show his name, but with a hash that
    // isn't good for calls about him.
    EXPECT_TRUE(jonas["min"].truth());
    const std::string hash = std::to_string(jonas["access_hash"].number());
    EXPECT_EQ(
        "USER_ID_INVALID",
        nora.ask("users.getUsers(id: [inputUser(user_id: 1004, access_hash: " + hash + ")])")["error_message"].text());
    // The way to the whole person leads through the message where he was seen: its chat, its id
    // and his own id stand in for the hash. The answer then has the hash that works everywhere.
    const tl::value whole =
        nora.ask("users.getUsers(id: [inputUserFromMessage(peer: " + evening +
                 ", msg_id: " + std::to_string(page["messages"].items().at(0)["id"].number()) + ", user_id: 1004)])");
    EXPECT_FALSE(whole.items().at(0)["min"].truth());
    EXPECT_EQ(access_hash_of(1004), whole.items().at(0)["access_hash"].number());
}

TEST_F(datacentre, turns_pages_between_chats_of_the_same_second)
{
    wire_client nora = connected();
    const std::size_t count = centre.command("chats nora").size() + 40;
    // Forty chats with messages of the same second: a page that went on by the date alone would
    // lose some of them or show them again.
    centre.command("crowd nora 40");
    // A pinned chat stands first without regard to its date, and must not come a second time where
    // its date would put it.
    centre.command("as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @mira))");
    std::string offset = "offset_peer: inputPeerEmpty()";
    std::set<std::string> found;
    std::size_t dialogs = 0;
    // Eight pages of 7 have room for 56 chats. The limit also ends the loop if an offset fails to
    // move on.
    for (int pages = 0; pages < 8; ++pages) {
        const tl::value page = nora.ask("messages.getDialogs(limit: 7, " + offset + ")");
        for (const tl::value& dialog : page["dialogs"].items())
            found.insert(tl::print(dialog["peer"]));
        dialogs += page["dialogs"].items().size();
        if (page["dialogs"].items().empty())
            break;
        // The next page starts behind the last dialog of this one, which takes the date and id of
        // its newest message and the chat itself. The last message of the page has to belong to
        // the last dialog for that.
        const tl::value& last = page["messages"].items().back();
        const tl::value& peer = page["dialogs"].items().back()["peer"];
        // Turns a peer into the input for the next call: "peerUser(user_id: 5)" becomes
        // "inputpeerUser(user_id: 5)", then "inputPeerUser(user_id: 5)", and the hash goes in
        // before the closing bracket.
        std::string input = "input" + tl::print(peer);
        input[5] = 'P';
        // A peer has one of these or neither, and what is missing counts as 0. So the sum is the
        // id of a person or channel, and 0 for a small group, which needs no hash.
        const std::int64_t id = peer["user_id"].number() + peer["channel_id"].number();
        if (id != 0)
            input.insert(input.size() - 1, ", access_hash: " + std::to_string(access_hash_of(id)));
        offset = "offset_date: " + std::to_string(last["date"].number()) +
                 ", offset_id: " + std::to_string(last["id"].number()) + ", offset_peer: " + input;
    }
    // Both are needed: the set shows that no chat was left out, and the plain count that none came
    // twice.
    EXPECT_EQ(count, found.size());
    EXPECT_EQ(count, dialogs);
}

TEST_F(datacentre, tells_a_person_what_happens_elsewhere)
{
    wire_client nora = connected();
    nora.ask("updates.getState()");
    // say gives the id of the new message as its writer counts it. The lines below use these ids
    // to edit and delete in the name of the same person.
    const std::string theirs = centre.command("say mira nora Hello").at(0);
    const std::string own = centre.command("say nora mira Hello yourself").at(0);
    const std::string in_group = centre.command("say otto amigaevening Ahoy @norafalk").at(0);
    // News comes in three forms: a list of updates, a single one in updateShort, or a short
    // message that is itself the news. This gives the update in the first two cases and the whole
    // object in the last.
    const auto next = [&] {
        const tl::value news = tl::decode(nora.receive().body);
        const tl::value& update = news.name() == "updates" ? news["updates"].items().at(0) : news["update"];
        return update.is_absent() ? news : update;
    };
    EXPECT_EQ("Hello", next()["message"].text());
    EXPECT_EQ("Hello yourself", next()["message"].text());
    EXPECT_TRUE(next()["message"]["mentioned"].truth());

    // The lines run in this order on one world, and each reads one piece of news. A line that
    // brought more would make the next one fail. Harbour news is archived and muted before Jonas
    // writes there at the end, so that his message doesn't fetch it out of the archive.
    struct {
        std::string line;
        const char* update;
    } const cases[] = {
        {"as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @mira))", "updateDialogPinned"},
        {"as nora messages.reorderPinnedDialogs(order: [inputDialogPeer(peer: @mira)])", "updatePinnedDialogs"},
        {"as nora messages.markDialogUnread(unread: true, peer: inputDialogPeer(peer: @otto))",
         "updateDialogUnreadMark"},
        {"as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @harbournews, folder_id: 1)])",
         "updateFolderPeers"},
        {"as nora account.updateNotifySettings(peer: inputNotifyPeer(peer: @harbournews), settings: "
         "inputPeerNotifySettings(mute_until: 2147483647))",
         "updateNotifySettings"},
        {"as nora messages.updateDialogFilter(id: 2, filter: dialogFilter(id: 2, title: textWithEntities(text: "
         "\"Friends\"), include_peers: [@mira, @otto]))",
         "updateDialogFilter"},
        {"draft nora otto Dear Otto,", "updateDraftMessage"},
        {"read nora garden", "updateReadHistoryInbox"},
        {"read nora amigaevening", "updateReadChannelInbox"},
        {"read mira nora", "updateReadHistoryOutbox"},
        {"type mira nora", "updateUserTyping"},
        {"type mira garden", "updateChatUserTyping"},
        {"type mira amigaevening", "updateChannelUserTyping"},
        {"online mira", "updateUserStatus"},
        {"edit mira nora " + theirs + " Hello you", "updateEditMessage"},
        {"delete mira nora " + theirs, "updateDeleteMessages"},
        {"edit otto amigaevening " + in_group + " Ahoy", "updateEditChannelMessage"},
        {"delete otto amigaevening " + in_group, "updateDeleteChannelMessages"},
        {"say jonas harbournews Storm!", "updateNewChannelMessage"},
    };
    for (const auto& c : cases) {
        centre.command(c.line);
        EXPECT_EQ(c.update, next().name()) << c.line;
    }

    // Several of the same second.
    texts chats = centre.command("chats nora");
    // The order of chats with the same second isn't what is tested here, so the list is sorted.
    std::ranges::sort(chats);
    EXPECT_EQ((texts{"Amiga evening", "Garden club", "Harbour news, 2 unread, archived, muted", "Mira, pinned", "Nora",
                     "Otto, marked, draft: Dear Otto,", "Workshop, 4 unread"}),
              chats);
    // The deleted message is gone from the chat, and the newest is Nora's own. Mira has the same
    // text under another id, as private messages are counted by each account.
    EXPECT_EQ((texts{own + " Nora: Hello yourself"}), centre.command("history nora mira 1"));
    EXPECT_NE(own + " Nora: Hello yourself", centre.command("history mira nora 1").at(0));
    const tl::value list = nora.ask("messages.getDialogs(offset_peer: inputPeerEmpty(), limit: 100)");
    // The archived chat is put together into a folder, which stands before all others. The pinned
    // chat comes next.
    EXPECT_EQ("dialogFolder", list["dialogs"].items().at(0).name());
    EXPECT_TRUE(list["dialogs"].items().at(1)["pinned"].truth());
}

TEST_F(datacentre, divides_a_forum_into_topics)
{
    wire_client nora = connected();
    // Gives each topic with the number of its messages that Nora hasn't read, in the order of the
    // list.
    const auto topics = [&] {
        texts result;
        const tl::value list = tl::parse(centre.command("as nora channels.getForumTopics(channel: @workshop)").at(0));
        for (const tl::value& topic : list["topics"].items())
            result.push_back(topic["title"].text() + ' ' + std::to_string(topic["unread_count"].number()));
        return result;
    };
    EXPECT_EQ((texts{"Old disks 0", "Soldering 2", "General 2"}), topics());
    const tl::value made = tl::parse(
        centre.command("as mira channels.createForumTopic(channel: @workshop, title: \"Paint\", random_id: 4)").at(0));
    // The first update of the answer carries the id of the message that opened the topic, and that
    // is the id of the topic itself.
    const std::string id = std::to_string(made["updates"].items().at(0)["id"].number());
    // A message gets into a topic by answering the one that opened it.
    centre.command(
        "as otto messages.sendMessage(peer: @workshop, random_id: 5, message: \"Red!\", reply_to: "
        "inputReplyToMessage(reply_to_msg_id: " +
        id + "))");
    // The notice that the topic was made counts as unread, and so does "Red!", which makes 2.
    EXPECT_EQ((texts{"Paint 2", "Old disks 0", "Soldering 2", "General 2"}), topics());
    centre.command("as nora messages.readDiscussion(peer: @workshop, msg_id: " + id + ")");
    centre.command("as mira channels.editForumTopic(channel: @workshop, closed: true, topic_id: " + id + ")");
    // Reading brought it to 0, and the notice that the topic was closed makes it 1 again.
    EXPECT_EQ("Paint 1", topics().at(0));
    EXPECT_THROW(centre.command("as otto messages.sendMessage(peer: @workshop, random_id: 6, message: \"No!\", "
                                "reply_to: inputReplyToMessage(reply_to_msg_id: " +
                                id + "))"),
                 std::runtime_error);
    const tl::value replies =
        tl::parse(centre.command("as nora messages.getReplies(peer: @workshop, msg_id: " + id + ")").at(0));
    // The opening notice, "Red!" and the notice of the closing. What Otto tried to write
    // afterwards isn't among them.
    EXPECT_EQ(3, replies["count"].number());
    EXPECT_TRUE(replies["messages"].items().at(0)["reply_to"]["forum_topic"].truth());
    // The search is kept to the topic with the id 1, and capital letters make no difference to it.
    const tl::value found = tl::parse(centre
                                          .command("as nora messages.search(peer: @workshop, q: \"KEEP\", top_msg_id: "
                                                   "1, limit: 5, filter: inputMessagesFilterEmpty())")
                                          .at(0));
    EXPECT_EQ("Please keep to the topics.", found["messages"].items().at(0)["message"].text());
    centre.command("withhold topics");
    // The list now ends after two topics, though there are four, as a client may meet it with a
    // service that doesn't tell everything at once.
    EXPECT_EQ((texts{"Paint 1", "Old disks 0"}), topics());
}

TEST_F(datacentre, lets_people_share_pin_and_judge_messages)
{
    wire_client nora = connected();
    nora.ask("updates.getState()");
    const auto next = [&] {
        const tl::value news = tl::decode(nora.receive().body);
        return news.name() == "updates" ? news["updates"].items().at(0) : news;
    };
    // What one of them does, and how the other hears of it.
    const auto as_mira = [&](const std::string& call) { return tl::parse(centre.command("as mira " + call).at(0)); };
    // The newest message of a chat, by the id that this person has for it. A line of the history
    // begins with the id, up to the first blank. In a private chat Mira and Nora have different
    // ids for the same message, so each call has to use those of the person who makes it.
    const auto id_for = [&](const char* who, const char* where) {
        const std::string line = centre.command("history " + std::string(who) + ' ' + where + " 1").at(0);
        return line.substr(0, line.find(' '));
    };
    const std::string hedgehog = id_for("mira", "garden");
    as_mira("messages.forwardMessages(from_peer: @garden, id: [" + hedgehog + "], random_id: [7], to_peer: @nora)");
    const tl::value copy = next();
    EXPECT_EQ("Mind the hedgehog behind the shed!", copy["message"].text());
    // The copy names the one who wrote the original.
    EXPECT_EQ(1003, copy["fwd_from"]["from_id"]["user_id"].number());

    as_mira("messages.updatePinnedMessage(peer: @nora, id: " + id_for("mira", "nora") + ')');
    const tl::value pinned = next();
    EXPECT_EQ("updatePinnedMessages", pinned.name());
    // Mira pinned it by her id, and Nora is told hers. The message about the pin comes after that
    // as a second piece of news.
    EXPECT_EQ(copy["id"].number(), pinned["messages"].items().at(0).number());
    EXPECT_EQ("messageActionPinMessage", next()["message"]["action"].name());

    centre.command("say nora mira A wise word.");
    next();
    const std::string react = "messages.sendReaction(peer: @nora, msg_id: " + id_for("mira", "nora") +
                              ", reaction: [reactionEmoji(emoticon: \"👍\")])";
    EXPECT_EQ("updateMessageReactions", as_mira(react)["updates"].items().at(0).name());
    EXPECT_EQ("👍", next()["reactions"]["results"].items().at(0)["reaction"]["emoticon"].text());
    // The same reaction a second time changes nothing, and that is refused. A refused call makes
    // the command throw.
    EXPECT_THROW(as_mira(react), std::runtime_error);

    // The text serves as the option too, so the vote below can name its choice in plain words.
    const auto answer = [](const std::string& text) {
        return "pollAnswer(text: textWithEntities(text: \"" + text + "\"), option: \"" + text + "\")";
    };
    as_mira(
        "messages.sendMedia(peer: @nora, random_id: 8, media: inputMediaPoll(poll: poll(question: "
        "textWithEntities(text: \"When?\"), answers: [" +
        answer("now") + ", " + answer("later") + "])))");
    const tl::value poll = next()["message"]["media"]["poll"];
    EXPECT_EQ(2U, poll["answers"].items().size());
    const tl::value voted = tl::parse(centre.command(
        "as nora messages.sendVote(peer: @mira, msg_id: " + id_for("nora", "mira") + ", options: [\"later\"])")[0]);
    // "later" is the second answer, so its place in the results is 1.
    EXPECT_TRUE(voted["updates"].items().at(0)["results"]["results"].items().at(1)["chosen"].truth());
    // The command voted as Nora, but not over this connection, so she hears here of her own vote.
    EXPECT_EQ("updateMessagePoll", next().name());

    as_mira("contacts.block(id: @nora)");
    // Whoever is blocked can't write to the one who did it.
    EXPECT_THROW(centre.command("say nora mira Hello?"), std::runtime_error);
}

TEST_F(datacentre, keeps_the_comments_of_a_channel_in_its_group)
{
    const auto as_nora = [&](const std::string& call) { return tl::parse(centre.command("as nora " + call).at(0)); };
    const tl::value post = as_nora("messages.getHistory(peer: @harbournews, limit: 1)")["messages"].items().at(0);
    EXPECT_TRUE(post["replies"]["comments"].truth());
    EXPECT_EQ(1, post["replies"]["replies"].number());
    const std::string of_post = "(peer: @harbournews, msg_id: " + std::to_string(post["id"].number()) + ")";
    // A post of the channel has a copy in the group that belongs to it, forwarded from channel
    // 3002. The comments answer this copy and not the post.
    const tl::value root = as_nora("messages.getDiscussionMessage" + of_post)["messages"].items().at(0);
    EXPECT_EQ(3002, root["fwd_from"]["from_id"]["channel_id"].number());
    as_nora(
        "messages.sendMessage(peer: @talk, random_id: 1, message: \"Good!\", reply_to: "
        "inputReplyToMessage(reply_to_msg_id: " +
        std::to_string(root["id"].number()) + "))");
    // The question names the post in the channel, and the answer comes from the group, with the
    // newest comment first.
    const tl::value comments = as_nora("messages.getReplies" + of_post);
    EXPECT_EQ("Good!", comments["messages"].items().at(0)["message"].text());
    EXPECT_EQ("Also at night.", comments["messages"].items().at(1)["message"].text());
    // The same person may comment there, but a message that answers nothing is refused.
    EXPECT_THROW(as_nora("messages.sendMessage(peer: @talk, random_id: 2, message: \"Hi all\")"), std::runtime_error);
}

TEST_F(datacentre, has_a_bot_with_buttons)
{
    wire_client nora = connected();
    nora.ask("updates.getState()");
    // Two pieces of news come for each message: Nora's own, as it was sent by a command and not
    // over this connection, and then the bot's answer, which is returned. Both have to be taken,
    // or the next call would read the wrong one.
    const auto say = [&](const std::string& text) {
        centre.command("say nora ferrybot " + text);
        nora.receive();
        return tl::decode(nora.receive().body)["updates"].items().at(0)["message"];
    };
    const tl::value menu = say("/start");
    const tl::value& button = menu["reply_markup"]["rows"].items().at(0)["buttons"].items().at(1);
    // The button's data can be any bytes, so they go into the command in hexadecimal form. They
    // must be sent back just as they came, because the bot knows the button by them.
    const tl::value answer = tl::parse(centre
                                           .command("as nora messages.getBotCallbackAnswer(peer: @ferrybot, msg_id: " +
                                                    std::to_string(menu["id"].number()) + ", data: x\"" +
                                                    tl::to_hex(button["data"].text()) + "\")")
                                           .at(0));
    EXPECT_TRUE(answer["alert"].truth());
    // She hears of the pin and of the message about it, and the bot has no answer to that.
    centre.command("as nora messages.updatePinnedMessage(peer: @ferrybot, id: " + std::to_string(menu["id"].number()) +
                   ')');
    nora.receive();
    nora.receive();
    EXPECT_EQ("replyKeyboardMarkup", say("/places")["reply_markup"].name());
    // Choosing a place takes the keyboard away again.
    EXPECT_EQ("replyKeyboardHide", say("Island")["reply_markup"].name());
}

TEST_F(datacentre, sends_scheduled_messages_when_they_are_due)
{
    wire_client nora = connected();
    // The time is asked from the data centre and not from the machine, since its clock is the one
    // by which the message becomes due.
    const std::int64_t due = std::stol(centre.command("time").at(0)) + 3600;
    const tl::value planned =
        nora.ask("messages.sendMessage(peer: inputPeerSelf(), message: \"Wake up\", random_id: 3, schedule_date: " +
                 std::to_string(due) + ')');
    EXPECT_EQ("updateNewScheduledMessage", planned["updates"].items().at(1).name());
    const auto waiting = [&] {
        return nora.ask("messages.getScheduledHistory(peer: inputPeerSelf())")["messages"].items().size();
    };
    EXPECT_EQ(1U, waiting());
    // Moves the clock to the very second, so the test doesn't have to wait an hour.
    centre.command("time " + std::to_string(due));
    // First comes the message itself, then the news that it is no longer among the waiting ones,
    // with the id that it has now. In this order a client can put the one in place of the other.
    EXPECT_EQ("Wake up", tl::decode(nora.receive().body)["updates"].items().at(0)["message"]["message"].text());
    const tl::value gone = tl::decode(nora.receive().body)["updates"].items().at(0);
    EXPECT_EQ("updateDeleteScheduledMessages", gone.name());
    EXPECT_EQ(1U, gone["sent_messages"].items().size());
}

TEST_F(datacentre, fetches_files_where_they_lie)
{
    wire_client nora = connected();
    // The file lies in data centre 4, while Nora is connected to 2.
    centre.command("send_long jonas harbournews 4 100000 timetable.pdf");
    // Looks for the document afresh each time and makes the call for its second half, as the file
    // reference in it doesn't last. The name is found in spite of the capital letters.
    const auto find = [&] {
        const tl::value page = nora.ask(
            "messages.search(q: \"TIMEtable\", limit: 5, filter: inputMessagesFilterDocument(), "
            "peer: inputPeerChannel(channel_id: 3002, access_hash: " +
            std::to_string(access_hash_of(3002)) + "))");
        const tl::value& document = page["messages"].items().at(0)["media"]["document"];
        EXPECT_EQ(100000, document["size"].number());
        return "upload.getFile(offset: 65536, limit: 65536, location: inputDocumentFileLocation(id: " +
               std::to_string(document["id"].number()) +
               ", access_hash: " + std::to_string(document["access_hash"].number()) + ", file_reference: \"" +
               document["file_reference"].text() + "\"))";
    };
    EXPECT_EQ("FILE_MIGRATE_4", nora.ask(find())["error_message"].text());

    wire_client elsewhere(test_datacentre::host(4), centre.port());
    elsewhere.make_key(4);
    // A key belongs to one data centre, so the login has to be carried over to the other one: 2
    // gives out some bytes, and 4 lets in whoever brings them.
    const tl::value exported = nora.ask("auth.exportAuthorization(dc_id: 4)");
    const std::string import =
        "auth.importAuthorization(id: 1001, bytes: x\"" + tl::to_hex(exported["bytes"].text()) + "\")";
    EXPECT_EQ("Nora", elsewhere.ask(import)["user"]["first_name"].text());
    // The bytes are good for one login and are refused the second time.
    EXPECT_EQ("AUTH_BYTES_INVALID", elsewhere.ask(import)["error_message"].text());
    const std::string get_end = find();
    // The call asks for 65536 bytes from 65536 on, but the file ends at 100000, so 34464 come.
    EXPECT_EQ(100000U - 65536, elsewhere.ask(get_end)["bytes"].text().size());
    centre.command("expire");
    // get_end still holds the reference from before. Finding the message again brings a new one,
    // and with that the same file can be fetched.
    EXPECT_EQ("FILE_REFERENCE_EXPIRED", elsewhere.ask(get_end)["error_message"].text());
    EXPECT_EQ("upload.file", elsewhere.ask(find()).name());
}

TEST_F(datacentre, has_pictures_that_the_program_can_show)
{
    const auto as_nora = [&](const std::string& call) { return tl::parse(centre.command("as nora " + call).at(0)); };
    // Runs the program's own decoder over a whole picture, so damage in the last block is noticed
    // as well. A stripped picture lacks its usual header and is first put together in room, which
    // therefore has to live as long as the decoder.
    const auto shows = [](const std::string& bytes, bool is_stripped) {
        const std::span file(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size());
        std::array<std::uint8_t, 900> room;
        tg_jpeg jpeg;
        if (jpeg.open(is_stripped ? tg_avatar_expand_stripped(file, room) : file) != tg_jpeg_status::ok)
            return false;
        jpeg.begin(0);
        tg_jpeg_block block;
        while (!jpeg.is_complete())
            if (jpeg.next_block(block) != tg_jpeg_status::ok)
                return false;
        return true;
    };
    // 16 bits for each colour: the left half is blue, and through the right one shines what lies behind it.
    const std::string png =
        "89504e470d0a1a0a0000000d49484452000000200000001010060000002790a11a0000004a494441545885edd0"
        "4111c0300cc4c038c80ccdd0cc2c85b17d9c0848a3ea9ed97def207667baab94ff2af15fc8001da0c9001da0c9"
        "001da0c9001da0c9001da0c9001da0c9001da0f900f3810820457156080000000049454e44ae426082";
    centre.command("as mira upload.saveFilePart(file_id: 9, bytes: x\"" + png + "\")");
    centre.command(
        "as mira messages.sendMedia(peer: @nora, random_id: 9, media: inputMediaUploadedPhoto(file: inputFile(id: 9, "
        "parts: 1, name: \"map.png\")))");
    centre.command("picture mira nora 2 1000 700");
    centre.command("picture mira nora 2 900 1200 progressive");
    // The newest comes first: the progressive picture, the one of 1000 by 700, and then the PNG.
    const tl::value page = as_nora("messages.getHistory(peer: @mira, limit: 3)");
    texts types;
    std::string last;  // in the end the PNG's, which is the oldest
    for (const tl::value& message : page["messages"].items()) {
        const tl::value& photo = message["media"]["photo"];
        const std::string location = "inputPhotoFileLocation(id: " + std::to_string(photo["id"].number()) +
                                     ", access_hash: " + std::to_string(photo["access_hash"].number()) +
                                     ", file_reference: " + tl::print(photo["file_reference"]) + ", thumb_size: \"";
        for (const tl::value& size : photo["sizes"].items()) {
            types.push_back(size["type"].text());
            // The smallest size carries its bytes with it and isn't fetched.
            const bool is_stripped = size.has("bytes");
            const tl::value file =
                is_stripped ? size
                            : as_nora("upload.getFile(limit: 1048576, location: " + location + types.back() + "\"))");
            // Stripped and progressive sizes have no single size, which reads as 0. For the others
            // it has to be exactly what the download gives.
            EXPECT_TRUE(size["size"].number() == 0 ||
                        size["size"].number() == static_cast<std::int64_t>(file["bytes"].text().size()));
            // The program leaves progressive ones alone.
            EXPECT_EQ(size.name() != "photoSizeProgressive", shows(file["bytes"].text(), is_stripped)) << types.back();
            last = file["bytes"].text();
        }
    }
    // Three groups, each beginning with "i". The small map has just one size beside that.
    EXPECT_EQ((texts{"i", "y", "i", "s", "m", "x", "y", "i", "s"}), types);

    const std::optional<image> map = read_jpeg(last);
    ASSERT_TRUE(map);
    // Three bytes for the colour of a pixel in row 8. Of the two columns, 8 lies in the left half
    // and 24 in the right one.
    const auto colour = [&](int x) { return map->pixels.substr(static_cast<std::size_t>(8 * map->width + x) * 3, 3); };
    // What shines through is laid on white, as a JPEG can't be transparent. It also changes
    // colours a little, so each may be off by 3.
    for (const auto& [x, expected] : {std::pair{8, "\x40\x80\xC0"}, std::pair{24, "\xFF\xFF\xFF"}})
        for (std::size_t i = 0; i < 3; ++i)
            EXPECT_NEAR(static_cast<std::uint8_t>(expected[i]), static_cast<std::uint8_t>(colour(x)[i]), 3) << x;

    // The picture of a person is tested in the same way, both the tiny one that comes with her and
    // the one to be fetched.
    const tl::value& mira = page["users"].items().at(0);
    EXPECT_TRUE(shows(mira["photo"]["stripped_thumb"].text(), true));
    const tl::value face = as_nora(
        "upload.getFile(limit: 1048576, location: inputPeerPhotoFileLocation(peer: @mira, "
        "photo_id: " +
        std::to_string(mira["photo"]["photo_id"].number()) + "))");
    EXPECT_TRUE(shows(face["bytes"].text(), false));
}

TEST_F(datacentre, takes_files_in_parts)
{
    wire_client nora = connected();
    // The number of parts is the random_id as well. 2 is refused at first and accepted later, so a
    // message that failed doesn't use up its random_id.
    const auto send = [&](int parts) {
        return nora.ask(
            "messages.sendMedia(peer: inputPeerSelf(), random_id: " + std::to_string(parts) +
            ", media: inputMediaUploadedDocument(mime_type: \"text/plain\", file: inputFile(id: 7, parts: " +
            std::to_string(parts) + ", name: \"a.txt\")))");
    };
    // The parts may come in any order; what is missing shows when the file is used in a message.
    nora.ask("upload.saveFilePart(file_id: 7, file_part: 1, bytes: \"end\")");
    EXPECT_EQ("FILE_PART_0_MISSING", send(2)["error_message"].text());
    nora.ask("upload.saveFilePart(file_id: 7, bytes: \"" + std::string(1024, 'a') + "\")");
    // Two parts are stored by now, and a message that speaks of one doesn't fit them.
    EXPECT_EQ("FILE_PART_SIZE_INVALID", send(1)["error_message"].text());
    const tl::value sent = send(2);
    ASSERT_EQ("updates", sent.name());
    const tl::value& document = sent["updates"].items().at(1)["message"]["media"]["document"];
    // 1024 bytes of the first part and the three of "end".
    EXPECT_EQ(1027, document["size"].number());
    EXPECT_EQ("a.txt", document["attributes"].items().at(0)["file_name"].text());

    // The bytes are the same both times, so it is the ending of the name that decides here.
    // Capital letters in it do no harm.
    const auto send_photo = [&](const std::string& name) {
        nora.ask("upload.saveFilePart(file_id: 8, bytes: x\"ffd8ffe0\")");
        return nora.ask(
            "messages.sendMedia(peer: inputPeerSelf(), random_id: 8, media: inputMediaUploadedPhoto(file: "
            "inputFile(id: 8, parts: 1, name: \"" +
            name + "\")))");
    };
    EXPECT_EQ("PHOTO_EXT_INVALID", send_photo("LAND.GIF")["error_message"].text());
    EXPECT_EQ("updates", send_photo("LAND.JPG").name());
}
