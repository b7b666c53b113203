/*
 * Runs the phone classes against the shell of a `TestWorld`, which gives prepared answers and
 * records the calls made to it. A test sets an answer by method name, calls the class and then
 * compares the result or the recorded calls. Methods without a prepared answer are used as well,
 * to see what callers get when the phone has nothing to say. Each test makes its own world, but
 * the `Device` is changed through a reference and is put back by hand.
 */
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/device/Device.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/phone/NativeShare.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"

namespace {

using engine::ShellValue;

TEST(QuveloNative, KnowsThePhone) {
    engine::TestWorld world;
    engine::Device& device = engine::Device::Now();
    // Memory 3000 is above 2047 and gives A (4), unknown graphics give B (3), and 8 processors at
    // the assumed 1024 give 8192, an S (5). (4 + 3 + 5) / 3 is 4, an A.
    device = {
        .memoryMb = 3000, .graphicsMb = 0, .processors = 8, .processorMhz = 0, .country = "jp"};
    EXPECT_EQ(QuveloSystemInfo::Grade(), QuveloSystemGrade::A);
    EXPECT_EQ(QuveloSystemInfo::RecommendedFPS(), 60);
    // The dump shows the clock as the device states it, 0, though the grade was reckoned with
    // 1024.
    EXPECT_TRUE(QuveloSystemInfo::Dump().ends_with("S(0 * 8)"));
    // Memory and graphics at 300 pass no limit and give F (1), and 1000 * 1 passes only 511, a C
    // (2). 4 / 3 rounds down to 1, so the whole is F: 10 frames and the small resolution.
    device = {.memoryMb = 300, .graphicsMb = 300, .processors = 1, .processorMhz = 1000};
    EXPECT_EQ(QuveloSystemInfo::RecommendedFPS(), 10);
    EXPECT_EQ(QuveloSystemInfo::RecommendedResolution(), 375);

    device.country = "jp";
    EXPECT_EQ(QuveloNative::GetCountryCode(), "JP");
    // In small letters on purpose: the forced code must come back unchanged, where the phone's own
    // "jp" became "JP".
    QuveloNative::SetForceCountryCode("kr");
    QuveloNative::SetUsingForceCountryCode(true);
    EXPECT_EQ(QuveloNative::GetCountryCode(), "kr");
    EXPECT_EQ(QuveloNative::SimCountryCode(), "");
    world.shell.Answer("android.telephony.TelephonyManager.getSimCountryIso", "fr");
    EXPECT_EQ(QuveloNative::SimCountryCode(), "FR");
    world.shell.Answer("quvelo.application.QuveloSharedPreferences.getString", "{\"a\":1}");
    EXPECT_EQ(QuveloNative::PopPushPayloadJsonStr(), "{\"a\":1}");
    // `device` is a reference to what `Device::Now()` returns, so these values would otherwise
    // outlive the test.
    device = {};
}

TEST(NativePermission, TheUserIsAsked) {
    engine::TestWorld world;
    const std::string plugin = "me.quvelo.plugins.permission.NativePermission.";
    std::string answer = "ALLOWED";
    // The third value of the call is the handler, and it is told the answer before the call
    // returns. `answer` is captured by reference, so the loop below can change it without
    // preparing a new one.
    world.shell.Answer(plugin + "requestPermission", [&answer](std::span<const ShellValue> values) {
        values[2].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onPermission", {answer});
        return ShellValue();
    });
    using enum NativePermission::Result;
    struct Case {
        std::string answer;
        NativePermission::Result result;
        size_t calls;
    };
    // Small letters are understood too. An unknown word counts as DENIED after one call, while a
    // real DENIED leads to three calls.
    for (const Case& each : {Case{"allowed", ALLOWED, 1},
                             {"DENIED_TEMPORARY", DENIED_TEMPORARY, 1},
                             {"nonsense", DENIED, 1},
                             {"DENIED", DENIED, 3}}) {
        answer = each.answer;
        // Reading the calls also empties the record, so the count below belongs to this case
        // alone.
        world.shell.Calls();
        auto request = NativePermission::RequestPermission(NativePermission::Type::CAMERA);
        EXPECT_TRUE(world.RunUntil([&request] { return request.Ready(); }));
        EXPECT_EQ(*request.Get(), each.result);
        EXPECT_EQ(world.shell.Calls().size(), each.calls);
    }
    // Phones that had to end the question answer nothing. Whoever can touch something has none above.
    world.shell.Answer(plugin + "requestPermission", ShellValue());
    auto request = NativePermission::RequestPermission(NativePermission::Type::CAMERA);
    // The first touch comes too soon and leaves the request open. After `Run(4)` the second one
    // ends it, and the result then holds no value.
    for (bool isEnded : {false, true}) {
        world.Touch({1, 1});
        EXPECT_EQ(request.Ready(), isEnded);
        world.Run(4);
    }
    EXPECT_FALSE(request.Get());
    world.shell.Answer(plugin + "checkPermission", "allowed");
    EXPECT_EQ(*NativePermission::CheckPermission(NativePermission::Type::CAMERA),
              NativePermission::State::ALLOWED);
}

TEST(NativeCameraRoll, TheGalleryGivesAndTakes) {
    engine::TestWorld world;
    const std::string plugin = "me.quvelo.plugins.cameraroll.NativeCameraRoll.";
    // The first entry leaves out `isVideo` and `duration`, which must not keep it from being read.
    world.shell.Answer(
        plugin + "getRecentCameraRollMedias",
        R"({"results":[{"id":"a.jpg"},{"id":"b.mp4","isVideo":true,"duration":5}]})");
    auto medias = NativeCameraRoll::GetRecentCameraRollMedias(10, 0, true);
    ASSERT_EQ(medias->size(), 2U);
    EXPECT_TRUE(medias->at(1).isVideo);
    // Nothing is prepared for this call, so the result itself is a failure. `PickMedia` below
    // differs: its result is good, and the star reaches the empty choice inside.
    EXPECT_FALSE(NativeCameraRoll::GetImageProperty("a.jpg"));
    EXPECT_FALSE(*NativeCameraRoll::PickMedia("Pick", true, true, {}, 0));

    // A real picture, 3 wide and 2 high, so that the width shows it was decoded.
    std::string file = (world.Folder() / "a.png").string();
    (void)engine::Files::Write(file, engine::EncodePng(engine::Image(3, 2)));
    EXPECT_EQ(NativeCameraRoll::LoadImageAtPath(file)->Width(), 3);
    EXPECT_TRUE(NativeCameraRoll::SaveToCameraRoll({file}));
    // One missing file makes the whole call fail, even beside one that can be saved.
    EXPECT_FALSE(NativeCameraRoll::SaveToCameraRoll({file, "missing"}));
    // Without an answer from the phone there is still a path that ends in the album's name. Once
    // `toString` answers, its text comes before the name.
    EXPECT_TRUE(NativeCameraRoll::CameraRollPath("QUVELO").ends_with("/QUVELO"));
    world.shell.Answer("java.io.File.toString", "/sdcard");
    EXPECT_EQ(NativeCameraRoll::CameraRollPath("QUVELO"), "/sdcard/QUVELO");
}

TEST(Phone, WhereItFailsItsCallersHearWhy) {
    engine::TestWorld world;
    for (const char* method :
         {"checkPermission", "requestPermission", "pickMedia", "getRecentCameraRollMedias",
          "getCameraRollMedia", "saveToCameraRoll", "getImageProperty", "getVideoProperty",
          "getExternalStorageDirectory", "getFileUri"}) {
        // What the shell throws here must not reach the callers as an exception, but as the error
        // text of their results.
        world.shell.Answer(method, [](std::span<const ShellValue>) -> ShellValue {
            throw engine::ShellError("the phone is broken");
        });
    }
    std::string file = (world.Folder() / "a.png").string();
    (void)engine::Files::Write(file, "a");
    // Generic, because the results below hold different types and share only `Error()`.
    auto why = [](const auto& result) { return result.Error().text; };
    auto request = NativePermission::RequestPermission(NativePermission::Type::CAMERA);
    const std::string heard[] = {
        why(NativePermission::CheckPermission(NativePermission::Type::CAMERA)),
        why(request.Get()),
        why(NativeCameraRoll::PickMedia("Pick", true, false, {}, 0)),
        why(NativeCameraRoll::GetRecentCameraRollMedias(10, 0, true)),
        why(NativeCameraRoll::GetCameraRollMedia({.id = file}, 256)),
        why(NativeCameraRoll::SaveToCameraRoll({file})),
        why(NativeCameraRoll::GetImageProperty(file)),
        why(NativeShare::Share({.mimeType = "image/png", .url = file})),
    };
    for (const std::string& each : heard) EXPECT_EQ(each, "the phone is broken");
    // These two return plain values with no room for an error, so they fall back: a width of 0,
    // and a path that still ends in the album's name.
    EXPECT_EQ(NativeCameraRoll::GetVideoProperty(file).width, 0);
    EXPECT_TRUE(NativeCameraRoll::CameraRollPath("QUVELO").ends_with("/QUVELO"));
}

TEST(NativeShare, TheChosenReceiverMayReadTheOneFile) {
    engine::TestWorld world;
    // `url` is left empty, so "/a.png" moves into it. "/b.png" must not turn up in any call.
    EXPECT_TRUE(NativeShare::ShareMultiple(
        {.body = "Look", .subject = "Me", .mimeType = "image/png"}, {"/a.png", "/b.png"}));
    const std::string intent = "android.content.Intent.";
    // Compared as a whole, so the order counts too: both ways of giving the right come before
    // `startActivity`. The first `addFlags(1)` is for the intent with the file, the second for the
    // chooser around it.
    std::vector<std::string> expected = {
        intent + "new()",
        intent + R"(setAction("android.intent.action.SEND"))",
        intent + R"(setType("image/png"))",
        intent + R"(putExtra("android.intent.extra.SUBJECT","Me"))",
        intent + R"(putExtra("android.intent.extra.TEXT","Look"))",
        R"(java.io.File.new("/a.png"))",
        R"(me.quvelo.main.mediaurimanager.MediaUriManager.getFileUri("<android.app.Activity>","image/png","<java.io.File>"))",
        R"(android.app.Activity.grantUriPermission("com.tencent.mm","<android.net.Uri>",1))",
        intent + R"(putExtra("android.intent.extra.STREAM","<android.net.Uri>"))",
        intent + "addFlags(1)",
        intent + R"(createChooser("<android.content.Intent>","Select sharing app"))",
        intent + "addFlags(1)",
        R"(android.app.Activity.startActivity("<android.content.Intent>"))"};
    EXPECT_EQ(world.shell.Calls(), expected);
    EXPECT_TRUE(NativeShare::Share({.body = "Hello", .mimeType = "text/plain"}, false));
    // The comparison above emptied the record, so these calls come from the plain text alone.
    for (const std::string& call : world.shell.Calls())
        EXPECT_EQ(call.find("getFileUri"), call.npos);
}

}  // namespace
