/*
 * Tests how photos and avatars get from the service into cache files and from there to the window.
 * A test sends a photo into the open chat, requests it for the transcript, the viewer or saving,
 * and steps the session until nothing is pending. The outcome is then read from the cache path for
 * that photo and use, from the row's ready mark or from the calls the service has seen. Refusals
 * are scripted, to see that a photo comes another way, comes later or leaves no half file.
 */
#include "tg_photos.hpp"

#include "session_fixture.hpp"
#include "tg_avatars.hpp"
#include "tg_image_jpeg.hpp"

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {

// The fixture is its own watcher, but only once a test has set driver->pictures to it. Each photo
// path or avatar id is then added to told as one line.
class photos : public session_fixture, public tg_picture_watcher {
protected:
    photos() { state->options.inline_photos.value = 1; }

    void on_photo_file(const char* path) override { told += std::string(path) + '\n'; }
    void on_avatar(const tg_peer& peer) override { told += std::to_string(peer.id) + '\n'; }

    // What Mira sends is a photo of this size at a data centre: "2 1200 900". Gives its id.
    std::uint64_t send(const std::string& photo)
    {
        // The tick lets the session take in the message before its last row is read. The chat with
        // Mira has to be open, as the id comes from the rows shown.
        world.command("picture mira nora " + photo);
        tick();
        return last_picture();
    }
    std::uint64_t last_picture() const
    {
        // There must be a row, since back() has no meaning on an empty list; 0 stands for a row
        // without a picture.
        const auto& picture = state->messages.rows().back().extras.picture;
        return picture ? picture->id : 0;
    }
    int fetch_all()
    {
        // Counts the steps that made a photo ready, not all steps. The limit of 100 keeps a photo
        // that stays pending from hanging the test.
        int ready = 0;
        for (int steps = 0; tg_gui_session_photo_pending(*session) && steps < 100; ++steps)
            ready += tg_gui_session_photo_step(*session) ? 1 : 0;
        return ready;
    }

    static bool can_be_decoded(const std::string& path)
    {
        const std::string file = read_file(path);
        // Room for 64 by 48 pixels of three bytes each, 9216 bytes in all.
        std::vector<std::uint8_t> rgb(std::size_t{3} * 64 * 48);
        return tg_image_decode_jpeg_scaled(tg_bytes_of(file), {rgb, {64, 48}}, {.largest_side = 4096});
    }
    static std::string jpeg(std::uint64_t id, tg_photo_use use)
    {
        return std::string(tg_gui_session_photo_cache_path(id, use));
    }

    std::string told;
};

}  // namespace

TEST_F(photos, arrive_from_wherever_they_lie)
{
    open();
    driver->pictures = this;
    go_to(mira);
    for (const std::string lies_at : {"2", "4"}) {
        const std::uint64_t id = send(lies_at + " 1200 900");
        ASSERT_NE(0U, id);
        // The request gives the thumbnail at once and leaves the photo itself to the steps, so the
        // row isn't ready before fetch_all.
        EXPECT_EQ(tg_photo_there::thumbnail, tg_gui_session_request_inline_photo(*session, id));
        EXPECT_TRUE(can_be_decoded(std::string(tg_gui_session_photo_thumb_cache_path(id))));
        EXPECT_TRUE(tg_gui_session_photo_fetch_progress(*session, id, tg_photo_use::transcript));
        EXPECT_FALSE(state->messages.rows().back().extras.picture->ready);
        EXPECT_EQ(1, fetch_all());
        EXPECT_EQ(tg_photo_there::photo, tg_gui_session_request_inline_photo(*session, id));
        EXPECT_TRUE(state->messages.rows().back().extras.picture->ready);
        EXPECT_TRUE(can_be_decoded(jpeg(id, tg_photo_use::transcript)));
        EXPECT_NE(std::string::npos, told.find(jpeg(id, tg_photo_use::transcript)));

        // It's still there when the chat opens again, and nobody asks for it once more.
        go_to(otto);
        go_to(mira);
        EXPECT_TRUE(state->messages.rows().back().extras.picture->ready);
        EXPECT_FALSE(tg_gui_session_photo_pending(*session));
    }
    tg_gui_session_set_inline_photos(*session, false);
    EXPECT_EQ(tg_photo_there::nothing, tg_gui_session_request_inline_photo(*session, last_picture()));
}

TEST_F(photos, arrive_without_an_address_of_their_own)
{
    for (const std::string refusal :
         {"transport -404; close", "error 401 AUTH_KEY_UNREGISTERED", "gone", "close", "error 500 NO_LUCK"}) {
        world.command("media " + refusal);
        start();
        state->options.inline_photos.value = 1;
        open();
        go_to(mira);
        for (const std::string lies_at : {"2", "4"})
            tg_gui_session_request_inline_photo(*session, send(lies_at + " 1200 900"));
        // Both must come, the one at 2 and the one at 4, and even a refused login at that address
        // mustn't close the session.
        EXPECT_EQ(2, fetch_all()) << refusal;
        EXPECT_EQ("", tg_gui_session_closed_reason()) << refusal;
    }
}

TEST_F(photos, come_in_the_order_in_which_the_user_looks_at_them)
{
    open();
    go_to(mira);
    const std::uint64_t first = send("2 1200 900");
    const std::uint64_t second = send("2 1000 900");
    const std::uint64_t opened = send("2 1100 900");
    tg_gui_session_request_inline_photo(*session, first);
    tg_gui_session_request_inline_photo(*session, second);
    EXPECT_TRUE(tg_gui_session_request_viewer_photo(*session, opened).is_known);
    EXPECT_FALSE(tg_gui_session_request_viewer_photo(*session, 7).is_known);
    // A ready step is named after the first file found, which works because the files come in the
    // reverse order: with only the viewer's file there it adds "opened ", then "second ", and
    // "first " once that file is there too.
    std::string order;
    while (tg_gui_session_photo_pending(*session))
        if (tg_gui_session_photo_step(*session))
            order += fs::exists(jpeg(first, tg_photo_use::transcript))    ? "first "
                     : fs::exists(jpeg(second, tg_photo_use::transcript)) ? "second "
                                                                          : "opened ";
    EXPECT_EQ("opened second first ", order);
}

TEST_F(photos, take_one_login_for_all_that_lie_at_another_data_centre)
{
    open();
    go_to(mira);
    std::vector<std::uint64_t> ids;
    // Three lie at 4, two at 5 and one at 2, where the session itself is logged in. So six photos
    // need two imported logins, one each for 4 and 5.
    for (const std::string lies_at : {"4", "5", "2", "4", "5", "4"})
        ids.push_back(send(lies_at + " 1200 900"));
    for (const std::uint64_t id : ids)
        tg_gui_session_request_inline_photo(*session, id);
    world.calls();
    EXPECT_EQ(6, fetch_all());
    const std::vector<std::string> calls = world.calls();
    EXPECT_EQ(
        2, std::ranges::count_if(calls, [](const auto& call) { return call.starts_with("auth.importAuthorization"); }));
}

TEST_F(photos, come_smaller_when_a_size_cant_be_decoded)
{
    open();
    go_to(mira);
    const std::uint64_t id = send("2 1200 900");
    std::uintmax_t before = UINTMAX_MAX;
    int sizes = 0;
    tg_gui_session_request_inline_photo(*session, id);
    // Ends when no smaller size is left to fetch. If sizes kept coming, the count would stop at 9
    // and fail the check below.
    while (fetch_all() == 1 && ++sizes < 9) {
        const std::uintmax_t length = fs::file_size(jpeg(id, tg_photo_use::transcript));
        EXPECT_LT(length, before);
        before = length;
        tg_gui_session_photo_decode_failed(*session, id);
        EXPECT_FALSE(fs::exists(jpeg(id, tg_photo_use::transcript)));
        // Painting it asks again.
        tg_gui_session_request_inline_photo(*session, id);
    }
    EXPECT_GE(sizes, 2);
    EXPECT_LT(sizes, 9);
}

TEST_F(photos, can_be_saved_in_sizes_that_cant_be_shown)
{
    open();
    go_to(mira);
    // With full size asked for, the kind is saving from the start. Without it, the kind is viewer
    // until that use has failed to decode.
    tg_gui_session_set_photo_full_size(*session, true);
    const std::uint64_t id = send("2 1200 900 progressive");
    ASSERT_NE(0U, id);
    const tg_photo_use use = tg_gui_session_save_photo_kind(*session, id);
    EXPECT_EQ(tg_photo_use::saving, use);
    EXPECT_EQ(tg_photo_jpeg::coming, tg_gui_session_request_photo_jpeg(*session, id, use));
    fetch_all();
    EXPECT_EQ(tg_photo_jpeg::there, tg_gui_session_request_photo_jpeg(*session, id, use));

    // Also when the viewer has tried.
    tg_gui_session_set_photo_full_size(*session, false);
    const std::uint64_t other = send("2 1200 900 progressive");
    EXPECT_EQ(tg_photo_use::viewer, tg_gui_session_save_photo_kind(*session, other));
    tg_gui_session_request_viewer_photo(*session, other);
    fetch_all();
    tg_gui_session_photo_decode_failed(*session, other, tg_photo_use::viewer);
    EXPECT_EQ(tg_photo_use::saving, tg_gui_session_save_photo_kind(*session, other));
}

TEST_F(photos, come_to_their_end_when_the_user_has_asked_for_them)
{
    open();
    go_to(mira);
    const std::uint64_t id = send("2 1200 900");
    tg_gui_session_request_viewer_photo(*session, id);
    tg_gui_session_request_inline_photo(*session, id);
    // Leaving the chat drops the request for the transcript but not the one for the viewer, so of
    // two requests one photo comes.
    go_to(otto);
    EXPECT_EQ(1, fetch_all());
    EXPECT_TRUE(fs::exists(jpeg(id, tg_photo_use::viewer)));
    EXPECT_FALSE(fs::exists(jpeg(id, tg_photo_use::transcript)));
}

TEST_F(photos, leave_nothing_behind_when_they_fail)
{
    open();
    go_to(mira);
    const std::uint64_t id = send("2 1200 900");
    // A global that outlives the call: a photo that fails must leave it as it was.
    tg_mtproto_query_fail = "what the user did";
    // times is how many answers are scripted to make the fetch give up. A closed connection is
    // tried again, so it takes three; after two, as at the end of this test, the photo still
    // comes.
    const struct {
        const char* steps;
        int times;
    } cases[] = {{"close", 3},
                 {"error 400 LOCATION_INVALID", 1},
                 {"error 303 FILE_MIGRATE_9", 1},
                 {"answer upload.file(type: storage.fileUnknown())", 1},
                 {"answer upload.file(type: storage.fileJpeg(), bytes: \"half\")", 1},
                 {"answer upload.fileCdnRedirect()", 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.steps);
        clock.pass(61s);  // What was refused isn't asked again at once.
        for (int i = 0; i < c.times; ++i)
            world.script("upload.getFile", c.steps);
        tg_gui_session_request_inline_photo(*session, id);
        EXPECT_EQ(0, fetch_all());
        EXPECT_EQ(1, std::distance(fs::directory_iterator("photos"), {}));  // the tiny one
    }
    EXPECT_EQ("what the user did", tg_mtproto_query_fail.view());
    clock.pass(61s);
    tg_gui_session_request_inline_photo(*session, id);
    world.script("upload.getFile", "close");
    world.script("upload.getFile", "close");
    EXPECT_EQ(1, fetch_all());
}

// What the program knows of a file is good for some hours only, and the window asks for it with each tick.
TEST_F(photos, come_also_when_what_is_known_of_them_has_expired)
{
    open();
    go_to(mira);
    const std::uint64_t id = send("2 1200 900");
    world.command("expire");
    world.calls();
    // Asks five times, as the window would. Only one upload.getFile may go out for them, and the
    // photo has to be there after a tick and five more.
    const auto look = [&] {
        for (int i = 0; i < 5; ++i) {
            tg_gui_session_request_inline_photo(*session, id);
            fetch_all();
        }
    };
    look();
    const std::vector<std::string> calls = world.calls();
    EXPECT_EQ(1, std::ranges::count_if(calls, [](const auto& call) { return call.starts_with("upload.getFile"); }));
    tick();
    look();
    EXPECT_TRUE(can_be_decoded(jpeg(id, tg_photo_use::transcript)));
}

TEST_F(photos, of_people_never_keep_the_user_from_his_chat)
{
    world.command("say jonas nora Ahoy");
    open();
    driver->pictures = this;
    const auto file_of = [](const tg_peer& peer) { return std::string(tg_avatar_path(peer.id)); };
    go_to(mira);
    EXPECT_TRUE(can_be_decoded(file_of(mira)));
    EXPECT_EQ("1003\n", told);

    // His picture lies where the program has never been, or not for so long that its key is forgotten.
    go_to(jonas);
    // There is no key for data centre 4 yet, so going to Jonas only notes the work and goes on;
    // the contact itself is left to run_deferred_contact.
    EXPECT_FALSE(fs::exists("data/telegram-auth-dc4.bin"));
    ASSERT_TRUE(tg_gui_session_deferred_contact(*session));
    write_file("data/telegram-auth-dc4.bin", test_datacentre().authorize(4).file_text);
    setenv("SORVANE_DC_PORT", world.port().c_str(), 1);
    // Back to 0 so that the next visit looks at data centre 4 again, now with a key file. That
    // visit mustn't replace the key: the file stays the same and the contact is put off once more.
    session->avatars.waiting_dc = 0;
    const std::string old_key = read_file("data/telegram-auth-dc4.bin");
    go_to(jonas);
    EXPECT_EQ(old_key, read_file("data/telegram-auth-dc4.bin"));
    ASSERT_TRUE(tg_gui_session_deferred_contact(*session));
    tg_gui_session_run_deferred_contact(*session);
    EXPECT_FALSE(tg_gui_session_deferred_contact(*session));
    EXPECT_TRUE(can_be_decoded(file_of(jonas)));

    // The others of the list, one at a time.
    EXPECT_TRUE(tg_gui_session_prefetch_list_avatar(*session, false));
    EXPECT_TRUE(can_be_decoded(file_of(garden)));
    EXPECT_FALSE(tg_gui_session_prefetch_list_avatar(*session, true));
}
