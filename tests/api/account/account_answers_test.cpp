/*
 * Checks how two kinds of answers are read: the list of devices that are logged in, and a fetched
 * part of a file. Each answer is written as text, which test_answer makes into a result for the
 * parser.
 */
#include "test_answer.hpp"
#include "tg_devices.hpp"
#include "tg_file_answer.hpp"
#include "tg_service_config.hpp"

using status = tg_mtproto_tl_status;

TEST(devices, are_counted_also_when_there_is_no_room_for_all)
{
    const std::string first =
        R"(authorization(current: true, hash: 5, device_model: "Amiga\n1", platform: "AmigaOS", system_version: "4.1", app_name: "Sorvane", date_active: 9, country: "Germany"))";
    std::array<tg_device_entry, 2> devices;
    const test_answer answer("account.authorizations(authorizations: [" + first +
                             ", authorization(hash: 6), authorization(hash: 7)])");
    // The return value counts the devices in the answer, not those stored, so it may exceed the
    // size of the array.
    EXPECT_EQ(3U, tg_mtproto_parse_authorizations(answer, devices));
    EXPECT_TRUE(devices[0].current);
    EXPECT_EQ(5U, devices[0].hash);
    EXPECT_EQ(9U, devices[0].date_active);
    EXPECT_EQ("Sorvane", devices[0].app);
    // The line break in the model becomes a space, which keeps the name on one line.
    EXPECT_EQ("Amiga 1", devices[0].device);
    EXPECT_EQ("AmigaOS 4.1", devices[0].system);
    EXPECT_EQ("Germany", devices[0].country);
    EXPECT_EQ(6U, devices[1].hash);
    EXPECT_EQ(std::nullopt, tg_mtproto_parse_authorizations(test_answer("updates.state()"), devices));

    std::string many = "account.authorizations(authorizations: [authorization()";
    // One entry is there already, so the loop brings the list to 1001, which is refused as a
    // whole.
    for (int i = 1; i < 1001; ++i)
        many += ", authorization()";
    EXPECT_EQ(std::nullopt, tg_mtproto_parse_authorizations(test_answer(many + "])"), devices));
}

TEST(fetched_part, is_in_the_answer_or_elsewhere)
{
    tg_fetched_part part;
    const test_answer here(R"(upload.file(type: storage.fileJpeg(), mtime: 5, bytes: "data"))");
    EXPECT_EQ(status::ok, tg_mtproto_parse_upload_file(here, part));
    EXPECT_EQ("data", tg_text_of(part.bytes));
    EXPECT_EQ(status::ok, tg_mtproto_parse_upload_file(test_answer("upload.fileCdnRedirect(dc_id: 3)"), part));
    // The same part is used again, so the bytes of the answer before must be gone.
    EXPECT_TRUE(part.is_elsewhere && part.bytes.empty());
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_upload_file(test_answer("updates.state()"), part));
}
