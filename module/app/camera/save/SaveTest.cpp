/*
 * Runs saving, sharing and posting against a test world whose shell answers as each test wants.
 * The fixture sets up a canvas and an answer to the permission question, Wait drives a routine to
 * its result, and Film writes a video whose red tells the time. With these the tests look at the
 * files left behind, the JSON the shell receives, and the toasts and popups on the screen. Errors
 * that the code logs on purpose are announced with world.Expect beforehand.
 */
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/video/VideoFile.h"
#include "engine/video/VideoWriter.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/camera/save/QuveloNativeFeed.h"
#include "module/app/popup/Popup.h"

namespace {

using Path = std::filesystem::path;
using Values = std::span<const engine::ShellValue>;

class SaveTest : public testing::Test {
protected:
    SaveTest() {
        TemplateFactory::templateCanvas() = canvas;
        canvas.Add<engine::Canvas>();
        world.shell.Answer("requestPermission", [this](Values values) {
            auto heard = values[2].To<std::shared_ptr<engine::ShellHandler>>();
            // The flag is read when the question comes, so a test can take the permission away
            // halfway through.
            heard->FromShell("onPermission", {mayUseGallery ? "ALLOWED" : "DENIED_TEMPORARY"});
            return engine::ShellValue();
        });
    }
    template <typename T>
    T Wait(engine::RoutineOf<T> asked) {
        std::optional<T> answer;
        // The routine and the place for its answer are parameters, not captures: the lambda is a
        // temporary and is gone after this statement, while parameters live on in the coroutine.
        // `answer` is a reference to this function's variable, which is why the world runs until
        // it is filled.
        engine::Dispatcher::Start([](auto routine, auto& to) -> engine::Routine {
            to = co_await std::move(routine);
        }(std::move(asked), answer));
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return answer.has_value();
        }));
        return std::move(*answer);
    }
    /// Its red grows with time.
    Path Film(double seconds, int turn = 0) {
        Path file = world.Folder() / "film.mp4";
        auto writer = *engine::VideoWriter::Open(
            {.file = file, .width = 128, .height = 64, .frameRate = 10, .turn = turn});
        for (int i = 0; i < int(seconds * 10); ++i) {
            engine::Image picture(128, 64);
            for (size_t at = 0; at < picture.pixels.size(); at += 4) {
                // A film of 2 seconds has 20 pictures, each 12.5 redder than the one before,
                // rounded down: the one at 0.5 seconds is number 5 and has a red of 62. The bytes
                // come in fours, with the opacity last.
                picture.pixels[at] = uint8_t(i * 250 / int(seconds * 10));
                picture.pixels[at + 3] = 255;
            }
            writer->Add(picture, i / 10.0);
        }
        return *writer->Finish();
    }
    static size_t Count(const Path& folder, std::string_view name) {
        size_t count = 0;
        // A folder that doesn't exist counts as 0 instead of throwing. An empty name counts every
        // entry.
        std::error_code missing;
        for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
            count += entry.path().filename().string().starts_with(name) ? 1 : 0;
        }
        return count;
    }

    static Path Album() { return engine::Files::In(engine::Folder::Pictures) / "QUVELO"; }

    // Must stand before `canvas`, which is created out of it: members are initialised in the order
    // they are declared.
    engine::TestWorld world;
    engine::SceneObject& canvas = world.Create("Canvas");
    bool mayUseGallery = true;
};

TEST_F(SaveTest, WhatWasSavedIsSharedFromTheAlbum) {
    auto saved = Wait(QuveloShareController::SaveToCameraRoll({.picture = engine::Image(3, 2)}));
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->parent_path(), Album());
    EXPECT_EQ(engine::DecodeImage(*engine::Files::Read(*saved))->width, 3);

    EXPECT_TRUE(Wait(QuveloShareController::ShareToOther({.file = *saved}, "Look")));
    Path own = KIVRA::TempFolder();
    // The file was already in the album, so no temporary copy was made of it.
    EXPECT_EQ(Count(own, "QUVELO_CAPTURE_"), 0U);
    // The second round deletes the copy of the first, which leaves one.
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(
            Wait(QuveloShareController::ShareToOther({.picture = engine::Image(3, 2)}, "")));
    }
    EXPECT_EQ(Count(own, "QUVELO_CAPTURE_"), 1U);
    // Just a first value, as the folder may hold other files too; the loop looks for the copy
    // itself.
    Path former = std::filesystem::directory_iterator(own)->path();
    for (const auto& entry : std::filesystem::directory_iterator(own)) {
        if (entry.path().filename().string().starts_with("QUVELO_CAPTURE_")) former = entry.path();
    }
    // The source is the very file that the clean-up would otherwise delete before it is copied.
    EXPECT_TRUE(Wait(QuveloShareController::ShareToOther({.file = former}, "")))
        << "what was shared can be shared again";
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(SaveTest, WhatCantBeSavedEndsToo) {
    world.Expect("not saved");
    world.Expect("not saved");
    // A medium with neither file nor picture fails in SaveToFile. The one below names a file that
    // isn't there; each of them logs "not saved" once.
    EXPECT_FALSE(Wait(QuveloShareController::SaveToCameraRoll({})));
    EXPECT_FALSE(Wait(QuveloShareController::ShareToOther({.file = "missing.mp4"}, "")));
    EXPECT_FALSE(Loading::HasLoading());

    mayUseGallery = false;
    std::optional<bool> answer;
    // Wait would not do here: the routine goes on only after the popup is closed, and the test has
    // to do that in between.
    engine::Dispatcher::Start([](auto& to) -> engine::Routine {
        to = bool(
            co_await QuveloShareController::SaveToCameraRoll({.picture = engine::Image(3, 2)}));
    }(answer));
    world.Run(1);
    ASSERT_TRUE(Popup::ActivePopup()) << "tells what is missing";
    Popup::ActivePopup()->Close();
    world.Run(1);
    // The optional now holds false, so the routine has ended; an empty one would not be equal to
    // it.
    EXPECT_EQ(answer, false);
    EXPECT_EQ(Count(Album(), ""), 0U);
}

TEST_F(SaveTest, WhatThePhoneCantDoIsTold) {
    TemplateFactory::templateTopCanvas() = canvas;
    using Answerer = engine::ShellRecord::Answerer;
    // One method after the other is broken, each at another step of sharing. "requestPermission"
    // comes last, since the fixture's own answer to it is replaced for good.
    for (const std::string method : {"getFileUri", "createChooser",
                                     "android.app.Activity.startActivity", "requestPermission"}) {
        world.shell.Answer(method, [](Values) -> engine::ShellValue {
            throw engine::ShellError("the phone is broken");
        });
        EXPECT_FALSE(
            Wait(QuveloShareController::ShareToOther({.picture = engine::Image(3, 2)}, "Look")));
        world.Run(0.5);
        EXPECT_TRUE(Toast::IsAnyToastShowing()) << method;
        EXPECT_FALSE(Popup::ActivePopup()) << "nobody has refused anything";
        // Long enough for the toast to go, so that the next round can't take it for its own.
        world.Run(5);
        // Takes the broken answer back, so that one method at a time fails.
        world.shell.Answer(method, Answerer());
    }
}

TEST(Saving, OthersLearnWhatAFileIs) {
    // The endings in capitals only match because they are lowered first. A name without an ending
    // has no type.
    for (auto [file, type] : {std::pair("a.JPEG", "image/jpeg"), std::pair("a.png", "image/png"),
                              std::pair("a.gif", "image/gif"), std::pair("a.mp4", "video/mp4"),
                              std::pair("a.MOV", "video/quicktime"), std::pair("a", "")}) {
        EXPECT_EQ(QuveloShareController::GetMimeType(file), type) << file;
    }
}

TEST_F(SaveTest, AVideoIsPostedWithItsPictures) {
    engine::Json post;
    // Keeps the JSON for the checks below and calls back with true at once, which ends the wait in
    // Upload.
    world.shell.Answer("onUpload", [&post](Values values) {
        post = *engine::Json::Parse(values[0].To<std::string>());
        values[1].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onUploadCallback",
                                                                         {true});
        return engine::ShellValue();
    });
    // It lies on its side.
    Path film = Film(0.6, 90);
    ASSERT_TRUE(Wait(QuveloNativeFeed::Upload({.mediaType = Medium::MediaType::VIDEO,
                                               .contentPath = film.string(),
                                               .members = {{.name = "a\"b\\"}, {.name = ""}},
                                               .contentWidth = 128,
                                               .contentHeight = 64,
                                               .contentRotation = 90})));
    const engine::Json& data = post[0];
    EXPECT_EQ(data["mediaType"].Text(), "VIDEO");
    EXPECT_EQ(data["members"][0]["name"].Text(), "a\"b\\");
    auto thumb = engine::DecodeImage(*engine::Files::Read(std::string(data["thumbPath"].Text())));
    ASSERT_TRUE(thumb);
    // No thumb size was given, so it starts as the content's 128x64. The upright picture is higher
    // than wide, so the sides are swapped and it fits without scaling.
    EXPECT_EQ(thumb->width, 64);
    EXPECT_EQ(thumb->height, 128);
    auto gif = engine::VideoFile::Open(std::string(data["gifPath"].Text()));
    ASSERT_TRUE(gif);
    // The shorter side of 64 is brought to 340, and the longer one grows with it to 680.
    EXPECT_EQ((*gif)->Width(), 340);
    EXPECT_EQ((*gif)->Height(), 680);
    int pictures = 0;
    while ((*gif)->Next(true)) ++pictures;
    // Taken at 0, 0.125, 0.25, 0.375 and 0.5 seconds; 0.625 is past the end of the 0.6.
    EXPECT_EQ(pictures, 5);

    world.Expect("QuveloNativeFeed.Upload");
    EXPECT_FALSE(Wait(QuveloNativeFeed::Upload(
        {.mediaType = Medium::MediaType::VIDEO, .contentPath = "missing.mp4"})));
    world.shell.Answer("onUpload", [](Values) -> engine::ShellValue {
        throw engine::ShellError("there is no feed");
    });
    // A photo gets no previews, so its file is never opened and needn't exist. What fails here is
    // the shell.
    EXPECT_FALSE(Wait(QuveloNativeFeed::Upload({.contentPath = "photo.jpg"})));
}

TEST_F(SaveTest, ARowOfPicturesGoesThroughTheVideo) {
    std::vector<engine::Image> thumbs;
    auto take = [&](engine::Image thumb, size_t all) {
        EXPECT_EQ(all, 4U);
        thumbs.push_back(std::move(thumb));
    };
    EXPECT_TRUE(Wait(QuveloNativeFeed::GetVideoThumbs(Film(2), 4, {20, 40}, take)));
    ASSERT_EQ(thumbs.size(), 4U);
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_EQ(thumbs[i].width, 20);
        // Four pictures of 2 seconds are half a second apart, and red grows by 125 a second, hence
        // 62.5 from one to the next. The tolerance of 12 is far below that, so a neighbour can't
        // pass for the right one.
        EXPECT_NEAR(thumbs[i].pixels[0], double(i) * 62.5, 12) << i;
    }
    world.Expect("QuveloNativeFeed");
    EXPECT_FALSE(Wait(QuveloNativeFeed::GetVideoThumbs("missing.mp4", 4, {20, 40}, take)));
}

}  // namespace
