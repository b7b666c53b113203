/*
 * Loads a small file from an `HttpListener` in this process and checks what ends up on the disk.
 * Tests put a ".part" file there first, as a killed download would leave it, then set the fields
 * by which the fixture's server answers, and call `Load`. The server writes down the headers it
 * got, so a test can see whether the download went on or began anew. A test of `Form` bodies
 * stands at the end.
 */
#include "engine/net/Download.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/net/Form.h"
#include "engine/net/HttpListener.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

class DownloadTest : public testing::Test {
protected:
    DownloadTest() { world.http.UseNetwork(); }

    // Fills in the address and the place itself, so tests give only what they are about, and keeps
    // the world running until the answer is there.
    Result<std::filesystem::path> Load(DownloadRequest request) {
        request.url = server.Address() + "/file";
        request.file = file;
        Answer<std::filesystem::path> answer = Download::Start(request);
        world.RunUntil([&] { return answer.Ready(); }, 100);
        return answer.Get();
    }

    TestWorld world;
    std::filesystem::path file = world.Folder() / "in" / "file";
    std::filesystem::path part = file.string() + ".part";
    bool allowsRanges = true;
    std::string content = "0123456789";
    int failure = 0;
    std::string range;
    std::string version;
    std::string encodings;
    // Declared last, so it is destroyed first: the handler uses the fields above as long as it can
    // be called.
    HttpListener server{[this](const HttpListener::Request& request,
                               const HttpListener::Respond& respond) {
        HttpResponse response;
        response.body = content;
        encodings = request.headers.Get("Accept-Encoding");
        if (failure) {
            response.status = failure;
            return respond(response);
        }
        range = request.headers.Get("Range");
        if (!version.empty()) response.headers.Set("ETag", version);
        std::string wanted = request.headers.Get("If-Range");
        // As with a real `If-Range`: when the version differs the range is ignored, and the whole
        // file goes out with the usual status.
        if (allowsRanges && !range.empty() && (wanted.empty() || wanted == version)) {
            // Skips "bytes=", and the number ends at the dash: "bytes=4-" gives 4.
            size_t from = size_t(std::stoi(range.substr(6)));
            response.status = from < content.size() ? 206 : 416;
            if (response.status == 416)
                response.headers.Set("Content-Range", "bytes */" + std::to_string(content.size()));
            response.body = from < content.size() ? content.substr(from) : "beyond";
        }
        respond(response);
    }};
};

TEST_F(DownloadTest, GoesOnWhereAKilledOneStopped) {
    ASSERT_TRUE(Files::Write(part, "0123"));
    EXPECT_TRUE(Load({.size = 10, .crc32 = 0xA684C7C6}));
    EXPECT_EQ(range, "bytes=4-");
    EXPECT_EQ(*Files::ReadText(file), "0123456789");
    EXPECT_FALSE(Files::Exists(part));

    // The range is asked for but ignored, so the answer is the whole file, and "xxxx" must be
    // replaced instead of continued.
    allowsRanges = false;
    ASSERT_TRUE(Files::Write(part, "xxxx"));
    EXPECT_TRUE(Load({.size = 10}));
    EXPECT_EQ(*Files::ReadText(file), "0123456789");
}

TEST_F(DownloadTest, AWrongFileIsNotKept) {
    ASSERT_TRUE(Files::Write(part, "abcd"));
    // "abcd" and the loaded "456789" make ten bytes, so the size fits and only the checksum tells.
    // The part is deleted with it, which lets the next load start from nothing.
    EXPECT_FALSE(Load({.size = 10, .crc32 = 0xA684C7C6}));
    EXPECT_FALSE(Files::Exists(file));
    EXPECT_TRUE(Load({.size = 10, .crc32 = 0xA684C7C6}));
    // One that was whole when the process was killed.
    std::filesystem::rename(file, part);
    // Asks from byte 10, gets 416, and the part passes because its size is the expected one. The
    // body "beyond" must not be added to it.
    EXPECT_TRUE(Load({.size = 10}));
}

TEST_F(DownloadTest, WhatLiesThereFromBeforeNeverStandsForTheFile) {
    // As long as the file, shorter and longer. With no size, checksum or version known, no range
    // is asked for and the part is written anew.
    for (const char* old : {"0123456789", "old", "an older and longer one"}) {
        ASSERT_TRUE(Files::Write(part, old));
        EXPECT_TRUE(Load({}));
        EXPECT_EQ(*Files::ReadText(file), "0123456789");
    }

    // An empty body brings no chunk, yet the old part has to be emptied before it gets the file's
    // name.
    content = "";
    allowsRanges = false;
    ASSERT_TRUE(Files::Write(part, "old"));
    EXPECT_TRUE(Load({}));
    EXPECT_EQ(*Files::ReadText(file), "");
}

TEST_F(DownloadTest, NeverJoinsTwoVersionsOfAFile) {
    std::filesystem::path kept = part.string() + ".version";
    ASSERT_TRUE(Files::Write(part, "0123"));
    ASSERT_TRUE(Files::Write(kept, "\"first\""));
    version = "\"first\"";
    // The kept version goes out as `If-Range` and matches, so only the last six bytes are loaded.
    // The version file goes once the download is whole.
    EXPECT_TRUE(Load({}));
    EXPECT_EQ(range, "bytes=4-");
    EXPECT_FALSE(Files::Exists(kept));

    ASSERT_TRUE(Files::Write(part, "old "));
    ASSERT_TRUE(Files::Write(kept, "\"first\""));
    // Now it doesn't match: the server sends everything, and "old " must not stay at the front.
    version = "\"second\"";
    EXPECT_TRUE(Load({}));
    EXPECT_EQ(*Files::ReadText(file), "0123456789");
}

TEST_F(DownloadTest, ARefusalKeepsItsStatusAndWhatWasLoaded) {
    ASSERT_TRUE(Files::Write(part, "0123"));
    failure = 503;
    // The body of a refusal is swallowed without being written, so a later download can still go
    // on from the four bytes.
    EXPECT_EQ(Load({}).Error().text, "HTTP status 503");
    EXPECT_EQ(*Files::ReadText(part), "0123");
    // Places in a packed body are not places in the file.
    EXPECT_EQ(encodings, "identity");
}

TEST_F(DownloadTest, TwoOfTheSameFileDontMeet) {
    // Large enough to come in several chunks. The first download holds the ".part" name from its
    // start, so the second writes to ".part2".
    content = std::string(300'000, 'x');
    auto first = Download::Start({.url = server.Address() + "/file", .file = file});
    EXPECT_TRUE(Load({}));
    world.RunUntil([&] { return first.Ready(); }, 100);
    EXPECT_TRUE(first.Get());
    EXPECT_EQ(*Files::ReadText(file), content);
}

TEST(Form, IsMultipartOnlyWithFiles) {
    TestWorld world;
    HttpRequest request;
    Form form;
    form.Add("a", "1 2").Add("empty", "");
    form.WriteTo(request);
    EXPECT_EQ(request.body, "a=1%202&empty=");
    form.AddFile("photo", {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'})
        .AddFile("b", {'x'}, "q\".bin");
    // Written into the same request again: the type and the body of the first form are replaced.
    form.WriteTo(request);
    // "multipart/form-data; boundary=" has 30 characters. In the body two more dashes stand before
    // each boundary.
    std::string boundary = "--" + request.headers.Get("Content-Type").substr(30);
    EXPECT_EQ(request.body,
              boundary + "\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n1 2\r\n" +
                  boundary + "\r\nContent-Disposition: form-data; name=\"empty\"\r\n\r\n\r\n" +
                  boundary +
                  "\r\nContent-Disposition: form-data; name=\"photo\"; filename=\"photo.png\"\r\n"
                  "Content-Type: image/png\r\n\r\n\x89PNG\r\n\x1A\n\r\n" +
                  boundary +
                  "\r\nContent-Disposition: form-data; name=\"b\"; filename=\"q%22.bin\"\r\n"
                  "Content-Type: application/octet-stream\r\n\r\nx\r\n" +
                  boundary + "--\r\n");
}

}  // namespace
}  // namespace engine
