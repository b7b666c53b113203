/*
 * These tests drive the booth result screen through a simulated world: they open it for one
 * character, then save, post or change members and look at what comes out. Show() opens the screen
 * and waits for its booth, and Saved() counts the files in the album. The network and the phone's
 * shell are answered by canned replies, which have to be set before the step that asks for them.
 * Much of the work ends some frames later, so the tests wait with RunUntil() and settle the world
 * inside the condition.
 */
#include "engine/graphics/Light.h"
#include "engine/video/VideoFile.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/camera/booth/BoothResultController.h"
#include "module/app/camera/testing/CameraTest.h"
#include "module/app/popup/ActionSheet.h"

namespace {

class BoothResultTest : public CameraTest {
protected:
    BoothResultTest() {
        world.http.Answer("https://api/ActionRequest", R"({"isSuccess":true})");
        world.shell.Answer("isRestriction", false);
        QuveloUserInfo::Instance().hashCode = "A1B2C3";
    }
    // Opens the screen with one character of user "me" and returns once its booth stands. A null
    // screen throws, because a reference has to be returned and an EXPECT would let the test run
    // on with nothing behind it. The short run at the end gives the screen some frames after the
    // booth has appeared.
    BoothResultController& Show(const std::string& id, const std::string& type) {
        QuveloBoothContent booth;
        booth.id = booth.title = id;
        booth.type = type;
        booth.maxUserCount = 1;
        booth.content = QuveloContent::Default(id, {});
        booth.content->path = "booths/" + id;
        auto* screen = BoothResultController::ShowBoothResult(
            booth, {{.userId = "me", .characterId = "mina"}}, "#tag");
        if (!screen) throw std::logic_error("the screen doesn't open");
        EXPECT_TRUE(world.RunUntil(
            [&] {
                world.Settle();
                return screen->Booth() != nullptr;
            },
            60));
        world.Run(0.3);
        return *screen;
    }
    size_t Saved(const std::string& ending) {
        size_t count = 0;
        auto album = engine::Files::In(engine::Folder::Pictures) / "QUVELO";
        std::error_code missing;
        // With the error code given, a missing album yields an empty range instead of an
        // exception, so the count is 0 before anything was saved. The ending is compared with its
        // dot, as in ".png".
        for (const auto& file : std::filesystem::directory_iterator(album, missing)) {
            count += file.path().extension() == ending ? 1 : 0;
        }
        return count;
    }
};

TEST_F(BoothResultTest, APhotoIsMovedAndSaved) {
    auto& screen = Show("PHOTOBOOTH_01", "photo");
    ExpectLook("module/app/camera/booth", "Photo");
    auto& camera = *screen.Booth()->MainCamera();
    float angle = camera.angle;
    auto handler = BoothTransformHandler::For(QuveloBoothConstants::BoothType::PHOTO);
    handler->Begin(camera);
    handler->Move(camera, {0.25F, 0}, 2, 90);
    // Doubling the size halves the tangent of half the angle, not the angle itself. From 60
    // degrees, tan 30 is 0.577, half of it is 0.289, and the new angle is about 32.2 degrees.
    EXPECT_NEAR(std::tan(glm::radians(camera.angle) / 2), std::tan(glm::radians(angle) / 2) / 2,
                1e-4);
    EXPECT_NEAR(camera.shift.x, -0.25F, 1e-4);

    // What a finger holds goes with it.
    handler->Move(camera, {}, 1, 0);
    const auto& head = *screen.Booth()->Avatar(0)->Bone("head");
    auto seen = [&] { return engine::Vector2(camera.ToViewport(head.Position())); };
    // Taken before the drag, since seen() works out the head's place anew at each call. Both
    // coordinates have to grow, so a drag that follows one axis alone fails.
    const engine::Vector2 before = seen();
    const engine::Vector2 middle = {engine::Screen::Width() / 2, engine::Screen::Height() / 2};
    world.Drag(middle, middle + engine::Vector2(80, 80));
    EXPECT_GT(seen().x, before.x + 0.03F);
    EXPECT_GT(seen().y, before.y + 0.03F);

    screen.Save();
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return Saved(".png") == 1;
    }));
    screen.Close();
    world.Run(1);
    EXPECT_FALSE(engine::Scenes::Find("BOOTH_BASE"));
}

TEST_F(BoothResultTest, OthersStandWhereFingersHaveMovedTheFormerOnes) {
    auto& screen = Show("PHOTOBOOTH_01", "photo");
    engine::Ref former(*screen.Booth());
    former->MainCamera()->shift = {0.2F, 0.1F};
    former->MainCamera()->angle = 12;
    Tell("openCharacterSelector", "onOpenCharacterSelectorCallback",
         [](auto) { return R"({"characters":[{"userId":"me","characterId":"mina"}]})"; });
    screen.ChangeMembers();
    // The booth is replaced some time after ChangeMembers(), so the test waits until the screen
    // holds another one than before. The shift and angle set by hand above must then be found on
    // the new booth's camera.
    Until([&] { return screen.Booth() != former.Get(); });
    EXPECT_EQ(screen.Booth()->MainCamera()->shift, engine::Vector2(0.2F, 0.1F));
    EXPECT_EQ(screen.Booth()->MainCamera()->angle, 12);
    EXPECT_EQ(screen.Booth()->Object().GetAllBelow<engine::Light>().size(), 1)
        << "the former one's light has gone with it";
}

TEST_F(BoothResultTest, WhatIsNoVideoIsSavedAsAPhoto) {
    // The type "gallery" is neither "photo" nor "video". Saving must then write a PNG directly,
    // without a choice from a sheet.
    auto& screen = Show("PHOTOBOOTH_01", "gallery");
    screen.Save();
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return Saved(".png") == 1;
    }));
}

TEST_F(BoothResultTest, WhatFailsIsToldAndChangesNothing) {
    auto& screen = Show("PHOTOBOOTH_01", "photo");
    // Used for both failures below. It is satisfied by whatever toast is showing, so an earlier
    // one has to be gone before the next wait means anything.
    auto waitForToast = [&] {
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return Toast::IsAnyToastShowing();
        }));
    };
    // The album can't be made.
    ASSERT_TRUE(engine::Files::Write(engine::Files::In(engine::Folder::Pictures) / "QUVELO", ""));
    world.Expect("not saved");
    screen.Save();
    waitForToast();
    // Without this wait the toast of the failed save would still be up, and the second
    // waitForToast() would return before the change of members had failed.
    EXPECT_TRUE(world.RunUntil([] { return !Toast::IsAnyToastShowing(); }));

    // Nor can others take part.
    engine::Ref booth(*screen.Booth());
    // The selector names a new user, but the request for the characters fails. The screen has to
    // keep the same booth, its picture and the member "me".
    world.http.Answer("https://api/FindCharacters", R"({"isSuccess":false})");
    Tell("openCharacterSelector", "onOpenCharacterSelectorCallback",
         [](auto) { return R"({"characters":[{"userId":"you","characterId":"joon"}]})"; });
    screen.ChangeMembers();
    waitForToast();
    world.Run(0.2);
    EXPECT_EQ(booth.Get(), screen.Booth());
    EXPECT_TRUE(booth && screen.resultImage->texture);
    EXPECT_EQ(screen.characters.at(0).userId, "me");
}

TEST_F(BoothResultTest, AGuestPostsRightAfterSigningUpOrNotAtAll) {
    const std::string prompt = "registrationrecommend.NativeProxyRegistrationRecommend";
    // Answers a shell method with an empty value and counts its calls. The counter is held by
    // reference, so it has to outlive the calls.
    auto count = [this](const std::string& method, int& calls) {
        world.shell.Answer(method, [&calls](Values) {
            ++calls;
            return engine::ShellValue();
        });
    };
    int prompts = 0;
    int posts = 0;
    count(prompt + ".onOpen", prompts);
    count("onUpload", posts);
    auto& screen = Show("PHOTOBOOTH_01", "photo");
    // The refusal comes first: a user who is already registered posts without a prompt, as the
    // video test below does, so the other order would leave the second round waiting. After the
    // refusal 0 posts are expected and after signing up exactly 1, so the refused post must not be
    // sent later either.
    for (bool signsUp : {false, true}) {
        const int before = prompts;
        screen.Upload();
        ASSERT_TRUE(world.RunUntil([&] {
            world.Settle();
            return prompts > before;
        }));
        // Set before the prompt reports that it closes, so that the screen finds the new state
        // when it goes on.
        QuveloUserInfo::Instance().isRegistered = signsUp;
        world.shell.CallModule(prompt + "Handler.onClosing");
        Wait();
        EXPECT_EQ(posts, signsUp ? 1 : 0);
    }
}

TEST_F(BoothResultTest, AVideoIsPostedAsWholeRuns) {
    std::string post;
    world.shell.Answer("onUpload", [&post](Values values) {
        post = values[0].To<std::string>();
        return engine::ShellValue();
    });
    QuveloUserInfo::Instance().isRegistered = true;
    auto& screen = Show("VIDEOBOOTH_DANCE", "video");
    // The length of one run of the scene, read before the upload and compared with the film below.
    float run = screen.Booth()->Duration();
    screen.Upload();
    EXPECT_TRUE(world.RunUntil(
        [&] {
            world.Settle();
            return !post.empty();
        },
        60));
    auto data = engine::Json::Parse(post);
    ASSERT_TRUE(data);
    EXPECT_EQ((*data)[0]["hashTag"].Text(), "#tag");
    EXPECT_EQ((*data)[0]["booths"][0].Text(), "VIDEOBOOTH_DANCE");
    auto film = engine::VideoFile::Open(std::string((*data)[0]["contentPath"].Text()));
    ASSERT_TRUE(film);
    EXPECT_EQ((*film)->Width(), 720);
    // The remainder is the signed distance to the nearest whole multiple of the run, so a film
    // slightly too short passes as well as one slightly too long. With a run of 2, a film of 3.95
    // gives -0.05 and passes, while one of 5 gives a distance of 1 and fails.
    EXPECT_NEAR(std::remainder((*film)->Length(), run), 0, 0.1);
    EXPECT_GE((*film)->Length(), 3.4);

    // Saved, it may be a moving picture of one run.
    screen.Save();
    // For a video, saving first asks for the format. The cast gives null while no popup or another
    // kind is active, so the wait goes on until the sheet itself is there. Its entry at index 1
    // must lead to a GIF.
    ActionSheet* sheet = nullptr;
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        sheet = dynamic_cast<ActionSheet*>(Popup::ActivePopup());
        return sheet != nullptr;
    }));
    sheet->itemsPanel->Object().Child(1).Get<ActionSheetItemView>()->Choose();
    EXPECT_TRUE(world.RunUntil(
        [&] {
            world.Settle();
            return Saved(".gif") == 1;
        },
        60));
}

}  // namespace
