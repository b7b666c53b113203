/*
 * Checks the upload from the form's exact bytes to the way a draft's id is read. The first test
 * sends to a listener and compares the body it received; the others use the fixture's service,
 * which can lose an answer on demand. The tests share three parts, a JSON text, a template id and
 * a small file, and change them by index, so their order matters.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/base/Files.h"
#include "engine/net/HttpListener.h"
#include "module/app/regional-ugc-facecode/editor/UGCUpload.h"
#include "module/app/regional-vlog/service/VLogServer.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"

namespace QuveloHesparo {

namespace {

using engine::Files;

class UGCUploadTest : public RegionalTest {
protected:
    UGCUploadTest() {
        EXPECT_TRUE(Files::Write(video, "a film"));
        parts = {{"ugcTemplateReqStr", R"({"templateName": "Mine"})"},
                 {"templateId", "0"},
                 {"bgVideoFile", "", video}};
    }
    // Counts the bodies that uploads left in the cache folder, known by their extension. Zero
    // means that the temporary file went with its routine.
    size_t LeftFiles() const {
        size_t count = 0;
        for (const auto& file :
             std::filesystem::directory_iterator(Files::In(engine::Folder::Cache)))
            count += file.path().extension() == ".upload" ? 1 : 0;
        return count;
    }

    std::filesystem::path video = Files::In(engine::Folder::Persistent) / "film.mp4";
    std::vector<UGCUpload::Part> parts;
};

TEST_F(UGCUploadTest, TheBodyHasItsForm) {
    engine::HttpListener::Request sent;
    // The listener writes into the request declared above it, which therefore outlives it.
    engine::HttpListener listener([&](const auto& request, const auto& respond) {
        sent = request;
        respond({.status = 200, .body = "thanks"});
    });
    world.http.UseNetwork();
    QuveloRuntimeSettings::Active().regionalUserHost = listener.Address();
    auto answer = UGCUpload::Send("save", parts);
    ASSERT_TRUE(world.RunUntil([&] { return answer.Ready(); }, 100));
    EXPECT_EQ(answer.Get().ValueOr(""), "thanks");

    std::string type = sent.headers.Get("Content-Type");
    std::string boundary = type.substr(type.find('=') + 1);
    // The dashes are followed by the first hexadecimal digits of the present tick count.
    EXPECT_TRUE(boundary.starts_with(std::string(27, '-') + "8d"));
    const std::string line = "\r\n--" + boundary;
    const std::string field = line + "\r\nContent-Disposition: form-data; name=";
    // The user's code comes first though the test didn't pass it: Send adds it. The file's part
    // differs from the texts by its filename and its own Content-Type.
    EXPECT_EQ(sent.body, field + "\"uperDdid\"\r\n\r\nme-code" + field +
                             "\"ugcTemplateReqStr\"\r\n\r\n{\"templateName\": \"Mine\"}" + field +
                             "\"templateId\"\r\n\r\n0" + field + "\"bgVideoFile\"; filename=\"" +
                             video.string() +
                             "\"\r\nContent-Type: multipart/form-data\r\n\r\na film" + line +
                             "--\r\n");
    EXPECT_EQ(sent.headers.Get("Transfer-Encoding"), "chunked");
    EXPECT_EQ(LeftFiles(), 0);
}

TEST_F(UGCUploadTest, AfterACutTheUserSendsItAgain) {
    service.Cut("save");
    // Code 0 tells a lost answer from one with an error status, which would bring that status.
    EXPECT_EQ(Wait(UGCUpload::Send("save", parts)).Error().code, 0);
    // Leaves time for a repeated request to show itself before they are counted.
    world.Run(5);
    // The service kept it: sending it again unasked would make a second one.
    EXPECT_EQ(world.http.Requests().size(), 1);
    EXPECT_EQ(service.templates.Size(), 4);
    EXPECT_EQ(LeftFiles(), 0);
    service.Allow("save");
    EXPECT_TRUE(Wait(UGCUpload::Send("save", parts)));
}

TEST_F(UGCUploadTest, ADraftKeepsItsId) {
    auto first = UGCUpload::DraftId(*Wait(UGCUpload::Send("saveDraft", parts)));
    ASSERT_TRUE(first);
    // The second time the draft goes out under the id it was given instead of "0", so the service
    // replaces it and still has one.
    parts[1].text = *first;
    EXPECT_EQ(*UGCUpload::DraftId(*Wait(UGCUpload::Send("saveDraft", parts))), *first);
    EXPECT_EQ(service.drafts.Size(), 1);
    // No result, no JSON at all, and an id that is a number rather than a text.
    EXPECT_FALSE(UGCUpload::DraftId(R"({"result": null})"));
    EXPECT_FALSE(UGCUpload::DraftId("<html>"));
    EXPECT_EQ(*UGCUpload::DraftId(R"({"result": {"templateId": 12}})"), "12");
}

TEST_F(UGCUploadTest, AMissingFileSendsNothing) {
    parts[2].file = "nowhere.mp4";
    // Writing the form fails at the missing file, before a request is made.
    EXPECT_FALSE(Wait(UGCUpload::Send("save", parts)));
    EXPECT_TRUE(world.http.Requests().empty());
}

}  // namespace

}  // namespace QuveloHesparo
