/*
 * Drives the camera, its result screen and shared pictures through a simulated world in which time
 * advances only as a test runs it. CaptureScreens compares looks and checks where buttons lie;
 * CaptureTest adds a room, a server whose answers the tests give by hand, and a camera that is
 * already open when a test begins. Many tests depend on that order: the request that opened the
 * camera is still unanswered, so the first Reply or Refuse goes to it. Films are counted as files
 * in their folder, so tests that film in rounds must drop what they kept.
 */
#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/room-common/RoomVoice.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/camera/FrozenView.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/capture/PictureMode.h"
#include "module/app/world/capture/WorldCameraPopup.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/chat/NameTags.h"
#include "module/app/world/hud/Settings.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSimpleFeedButtonPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/ReadyMap.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {

namespace {

/// Half a landscape.
engine::Shared<engine::Texture> Landscape(int width, int height) {
    engine::Image image(width, height, engine::PixelFormat::Rgb24);
    for (size_t i = 0; i < image.pixels.size(); ++i) {
        bool isSky = i > image.pixels.size() / 2;
        // The pixels are single bytes, three to a pixel, so i % 3 is the channel. The second half
        // of the bytes becomes 200, 225, 250 and the first half 90, 130, 170.
        image.pixels[i] = uint8_t(isSky ? 200 + i % 3 * 25 : 90 + i % 3 * 40);
    }
    return engine::Make<engine::Texture>(std::move(image));
}

class CaptureScreens : public ScreenTest {
protected:
    CaptureScreens() {
        auto& scene = world.Create("World");
        scene.Add<PictureMode>();
        scene.Add<Capture>();
        scene.Add<WorldController>();
        world.Step();
    }
};

TEST_F(CaptureScreens, TheCameraLooksAsItShould) {
    WorldButtonBind::Pressed("Camera").Raise();
    // Gives the popup time to finish opening, so that it isn't compared halfway.
    world.Run(0.4);
    ExpectLook("module/app/world/capture", "Camera");
}

TEST_F(CaptureScreens, APictureLooksAsItShould) {
    RoomController::Find<ICapture>()->ShowResult(Landscape(750, 1334),
                                                 ICapture::ContentType::Camera);
    world.Run(0.4);
    ExpectLook("module/app/world/capture", "Result");
}

/// Who taps the shutter once more would send the picture to others unasked.
TEST_F(CaptureScreens, NoButtonComesWhereTheShutterWas) {
    for (bool isUpright : {true, false}) {
        Turn(isUpright);
        WorldButtonBind::Pressed("Camera").Raise();
        world.Run(0.4);
        auto* camera = WorldBasePopup::FindActive<WorldCameraPopup>();
        ASSERT_TRUE(camera);
        // Measured anew for each way of holding the phone, because the layout moves the shutter.
        engine::Rect shutter = engine::UiRect::Of(camera->videoRecorder->Object()).Box();
        // Of a photo there are more than of a film, or of what an activity shows.
        for (auto type : {ICapture::ContentType::Camera, ICapture::ContentType::Fishing}) {
            RoomController::Find<ICapture>()->ShowResult(Landscape(1334, 750), type);
            world.Run(1);
            auto* result = WorldBasePopup::FindActive<WorldCaptureResultController>();
            ASSERT_TRUE(result);
            std::string touched;
            // Each button below the result notes its name when it is clicked, so a failure says
            // which one lies there. "Picture" is left out: it may cover that place.
            for (auto* button : result->Object().GetAllBelow<engine::Button>()) {
                std::string name = button->Object().name;
                if (name != "Picture")
                    button->clicked.Add(*result, [&touched, name] { touched += name + " "; });
            }
            // Nine touches spread over the shutter. For one that starts at x 100 and is 200 wide
            // they land at 120, 200 and 280, so a button that overlaps only an edge is likely to
            // be hit as well.
            for (float x : {0.1F, 0.5F, 0.9F}) {
                for (float y : {0.1F, 0.5F, 0.9F})
                    world.Touch({shutter.x + shutter.width * x, shutter.y + shutter.height * y});
            }
            EXPECT_EQ(touched, "") << "upright: " << isUpright;
            // The result goes before the next type is shown, or its buttons would be found instead
            // of the new ones.
            result->Close();
            world.Run(0.4);
        }
        camera->OnClickCameraClose();
        world.Run(0.4);
    }
}

/// Nobody is told that the user speaks.
class OwnVoice : public RoomVoice {
    bool IsListening() const override { return true; }
    void TellThatSpeaking(bool) override {}
};

/// A room with a screen and a camera, in which the user may use all that the phone has.
class CaptureTest : public WorldTest {
protected:
    CaptureTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        auto& eye = world.Create("Eye");
        eye.tag = "MainCamera";
        eye.Add<engine::Camera>();
        eye.Add<ThirdPersonCamera>();
        // Grants each permission from within the call itself, through the handler that comes as
        // the third value. The camera therefore never waits for an answer about permissions.
        world.shell.Answer("requestPermission", [](std::span<const engine::ShellValue> values) {
            auto heard = values[2].To<std::shared_ptr<engine::ShellHandler>>();
            heard->FromShell("onPermission", {"ALLOWED"});
            return engine::ShellValue();
        });
        scene.Add<PictureMode>();
        scene.Add<Capture>();
        voice = scene.Add<OwnVoice>();
        map = scene.Add<ReadyMap>();
        Begin();
        Come("me");
        // Reading the names also clears them, so what a test reads next starts with the request
        // that the camera sends below.
        server.Names();
        WorldButtonBind::Pressed("Camera").Raise();
        world.Run(0.4);
    }
    engine::Ref<ReadyMap> map;
    engine::Ref<OwnVoice> voice;

    static auto* Camera() { return WorldBasePopup::FindActive<WorldCameraPopup>(); }
    static auto* Result() { return WorldBasePopup::FindActive<WorldCaptureResultController>(); }
    static std::filesystem::path FilmFolder() { return UnkeptFilms::NewFile().parent_path(); }
    // Counts whatever lies in the folder, finished or not. The folder must exist, or the iterator
    // throws.
    static size_t Films() {
        return size_t(std::distance(std::filesystem::directory_iterator(FilmFolder()), {}));
    }
    /// With time for the workers to pack what is filmed.
    void Film(double seconds) {
        // Goes by the engine's clock in steps of a tenth of a second; Film(2.2) takes about 22 of
        // them.
        for (double until = engine::Time::Now() + seconds; engine::Time::Now() < until;) {
            world.Run(0.1);
            world.Settle();
        }
    }
    // Besides the click, half a second passes. When this starts a film, that time is already part
    // of its length.
    void Press() {
        Camera()->OnCaptureButtonClick();
        world.Run(0.5);
    }
};

TEST_F(CaptureTest, TheCameraGoesWhenTheRoomRefusesIt) {
    // The camera is open although its request has no answer yet: it doesn't wait for the room, and
    // a refusal has to take it away again.
    EXPECT_EQ(server.Names(), std::vector<std::string>{"PictureMode"});
    ASSERT_TRUE(Camera());
    EXPECT_FALSE(WorldFlags::Is(isCameraOff));
    Refuse("1");
    world.Run(0.4);
    EXPECT_FALSE(Camera());
    EXPECT_TRUE(WorldFlags::Is(isCameraOff));
}

TEST_F(CaptureTest, WhoeverClosesTheCameraTheUsualButtonsComeBack) {
    server.Names();
    // The stream that holds the user in the room ends first, then all popups are closed, as
    // happens when the line breaks. The flag must come back although nobody pressed the camera's
    // own close button.
    server.Stream(QCommon::Enter).End({engine::RpcStatus::Unavailable, "", {}});
    world.Step();
    WorldPopupUIController::Instance()->CloseAll();
    world.Run(0.4);
    EXPECT_FALSE(Camera());
    EXPECT_TRUE(WorldFlags::Is(isCameraOff));
    // Nobody would hear it.
    EXPECT_TRUE(server.Names().empty());
}

TEST_F(CaptureTest, WhoWatchesFromNowOnSharesNoPictureAnyMore) {
    // Three answers are needed, in this order: to the camera's entry, to the leave that Share
    // sends before anything else, and to the picture itself.
    Reply(qwpb::ResPictureMode());
    auto& capture = *scene.Get<Capture>();
    bool isShared = false;
    capture.Share("picture", [&](bool worked) { isShared = worked; });
    Reply(qwpb::ResPictureMode());
    Reply(qwpb::ResSharePicture());
    EXPECT_TRUE(isShared && capture.IsSharing());
    qwpb::DivisionEvent event;
    // The event makes the user a spectator. No answer to a stop request is given here, so the
    // sharing must end through the event alone.
    event.set_eventtype(qwpb::ET_ChangePlayType);
    event.set_sender("me");
    event.mutable_changeplaytype()->set_accountid("me");
    event.mutable_changeplaytype()->set_playtype(qwcommonpb::RoomPlayType_Enum_Spectator);
    Push(event);
    EXPECT_FALSE(capture.IsSharing());
}

TEST_F(CaptureTest, WhoStopsShowingAPictureStaysWhereHeIs) {
    Reply(qwpb::ResPictureMode());
    auto& capture = *scene.Get<Capture>();
    capture.Share("picture", [](bool) {});
    Reply(qwpb::ResPictureMode());
    Reply(qwpb::ResSharePicture());
    // At a table, for somebody to play with.
    engine::Ref waits(WorldModeMenuPopup::Create("Waiting", "Leave", [] {}));
    waits->Open();
    world.Run(0.5);
    capture.StopSharing();
    // Stopping is answered with the same message type as sharing.
    Reply(qwpb::ResSharePicture());
    world.Run(0.5);
    ASSERT_TRUE(waits && waits->IsOpen());
    waits->Close();
    // With the strip of the table closed none may be left, which shows that the one for the
    // picture went before.
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldModeMenuPopup>());
}

TEST_F(CaptureTest, TheUsersFaceIsSeenUntilTheCameraGoes) {
    auto& camera = *ThirdPersonCamera::instance();
    Camera()->OnToggleView();
    EXPECT_EQ(camera.cameraMode(), VIEW_MODE::SELF);
    // The key counts as handled, and the view is back at once, with no frame run in between.
    EXPECT_TRUE(Camera()->OnBackKeyDown());
    EXPECT_EQ(camera.cameraMode(), VIEW_MODE::TPS);
}

TEST_F(CaptureTest, TheViewFadesOverAsTheCameraOpens) {
    // The fixture has already run 0.4 seconds since the camera was pressed, so the fade must last
    // longer than that and be over by 0.7.
    EXPECT_TRUE(engine::Scenes::First<FrozenView>());
    world.Run(0.3);
    EXPECT_FALSE(engine::Scenes::First<FrozenView>());
}

TEST_F(CaptureTest, ThePicturesNamesAreSwitchedWhateverIsSetForTheWorld) {
    // The fixture's camera is closed first, so that the test sees the names before, during and
    // after a camera that opens with the world's names switched off.
    Camera()->OnClickCameraClose();
    World::WorldSetting::SetNameEnabled(false);
    auto& names = scene.Add<NameTags>();
    names.Init();
    names.Begin();
    names.OnPlayer(*WorldPlayerRegistry::Local());
    // In the picture's middle.
    names.Get("me")->offset = {0, 1, 0};
    // Runs a little before it looks, since a tag follows a changed switch only when the world goes
    // on.
    auto areSeen = [&] {
        world.Run(0.1);
        return names.Get("me")->Object().Get<engine::Canvas>()->Enabled();
    };
    EXPECT_FALSE(areSeen());
    WorldButtonBind::Pressed("Camera").Raise();
    EXPECT_FALSE(areSeen());
    Camera()->nameToggleButton->SetOn(true);
    EXPECT_TRUE(areSeen());
    Camera()->OnClickCameraClose();
    EXPECT_FALSE(areSeen());
}

TEST_F(CaptureTest, SettingsLeaveTheCameraOnTheUsersFace) {
    auto& settings = scene.Add<Settings>();
    settings.Init();
    auto& camera = *ThirdPersonCamera::instance();
    Camera()->OnToggleView();
    // Flips the setting instead of writing a fixed value, so it is a real change whatever was
    // stored before.
    World::WorldSetting::SetVoiceListenEnabled(!World::WorldSetting::VoiceListenEnabled());
    EXPECT_EQ(camera.cameraMode(), VIEW_MODE::SELF);
    // The player's arrival is the second occasion on which settings are applied, and it must leave
    // the view alone, too.
    settings.OnPlayer(*WorldPlayerRegistry::Local());
    EXPECT_EQ(camera.cameraMode(), VIEW_MODE::SELF);
}

TEST_F(CaptureTest, AnOpenCameraGoesAlongWithWhatIsWatched) {
    auto& mode = *scene.Get<PictureMode>();
    // Starts from the user's face, so the first step below also shows that watching somebody
    // returns the view to the one from behind.
    Camera()->OnToggleView();
    auto watch = [&](WorldFlag now, PictureMode::VIEW view) {
        // Exactly one of the three flags is set at a time; they exclude each other.
        for (WorldFlag each : {isObservationNone, isObservationPlayer, isObservationDrone})
            WorldFlags::Set(each, each == now);
        world.Run(0.1);
        EXPECT_EQ(mode.View(), view);
        EXPECT_EQ(ThirdPersonCamera::instance()->cameraMode(), VIEW_MODE::TPS);
    };
    watch(isObservationPlayer, PictureMode::VIEW::OBSERVER);
    watch(isObservationDrone, PictureMode::VIEW::DRONE);
    watch(isObservationNone, PictureMode::VIEW::NORMAL);
}

TEST_F(CaptureTest, WithoutSceneryAPictureIsTransparent) {
    engine::SceneObject& board = world.Create("Board");
    // The board stands for what belongs to the scenery. Its layer starts at 0, which the end of
    // the test compares with.
    map->things = {board};
    Press();
    ASSERT_TRUE(Result());
    // The fourth byte is the alpha of the first pixel: 255 where scenery is drawn, 0 where it is
    // left out.
    auto corner = [] { return Result()->resultPreviewImage->texture->Content().pixels[3]; };
    EXPECT_EQ(corner(), 255);
    Result()->Close();
    world.Run(0.4);
    // Noted before the background is switched off, because that changes what the camera draws
    // until it closes.
    int layers = ThirdPersonCamera::instance()->Camera().layers;
    Camera()->backgroundToggleButton->SetOn(false);
    Press();
    EXPECT_EQ(corner(), 0);
    // With the background off, the board lies on another layer. Closing the camera must put back
    // both this and the camera's layers.
    EXPECT_NE(board.Layer(), 0);
    Result()->Close();
    Camera()->OnClickCameraClose();
    world.Run(0.4);
    EXPECT_EQ(ThirdPersonCamera::instance()->Camera().layers, layers);
    EXPECT_EQ(board.Layer(), 0);
}

TEST_F(CaptureTest, AfterEachFlashTheWorldIsSeenAgain) {
    auto& flash = *Camera()->ShutterEffectAnimation->Object().Get<engine::Fade>();
    // The second round starts from whatever the first left behind, so a fade that works only once
    // fails here.
    for (int taken = 0; taken < 2; ++taken) {
        Camera()->OnCaptureButtonClick();
        EXPECT_TRUE(world.RunUntil([&flash] { return flash.alpha > 0; }));
        world.Run(0.5);
        EXPECT_EQ(flash.alpha, 0);
        ASSERT_TRUE(Result());
        Result()->Close();
        world.Run(0.4);
    }
}

TEST_F(CaptureTest, TheBackKeyAsksBeforeAPictureIsLost) {
    for (bool isSure : {false, true}) {
        // The first round answers with cancel and keeps its picture, which the second round then
        // uses; a new one is taken only if none is there.
        if (!Result()) Press();
        ASSERT_TRUE(Result());
        EXPECT_TRUE(Result()->OnBackKeyDown());
        world.Run(0.5);
        ASSERT_TRUE(Result());
        auto* question = dynamic_cast<MessageBox*>(Popup::ActivePopup());
        ASSERT_TRUE(question);
        isSure ? question->OnOk() : question->OnCancel();
        world.Run(0.5);
        EXPECT_EQ(Result() == nullptr, isSure);
    }
}

TEST_F(CaptureTest, TheButtonThatOffersAPictureIsNotOnIt) {
    auto& capture = *scene.Get<Capture>();
    // This flag makes fishing the occasion; without one, no button would be offered.
    WorldFlags::Set(isFishingResult, true);
    capture.ShowSimpleFeedButton(true);
    world.Run(0.5);
    engine::Ref offer = WorldBasePopup::FindActive<WorldSimpleFeedButtonPopup>();
    ASSERT_TRUE(offer);
    // The routine runs up to its first wait within this call, so the button must be gone before
    // another frame begins.
    capture.TakeOccasion();
    // The picture is taken at the end of this frame.
    EXPECT_FALSE(offer->button->Active());
    ASSERT_TRUE(world.RunUntil([] { return Result() != nullptr; }));
    Result()->Close();
    world.Run(0.5);
    // The popup itself has to survive the picture; only its button was hidden.
    ASSERT_TRUE(offer);
    EXPECT_TRUE(offer->button->Active());
}

TEST_F(CaptureTest, WithoutTheCameraApplicationItsPageOpensAndNothingIsSaved) {
    auto& settings = QuveloRuntimeSettings::Active();
    settings.cameraPage = "https://camera.test/get";
    settings.cameraPackage = "me.camera";
    std::string opened;
    engine::Scope scope;
    // The listener is tied to the scope and ends with the test.
    engine::Device::Opened().Add(scope, [&](const std::string& url) { opened = url; });
    auto count = [this](std::string_view what) {
        return std::ranges::count_if(
            world.shell.Calls(), [what](const std::string& call) { return call.contains(what); });
    };
    Press();
    ASSERT_TRUE(Result());
    Result()->SaveCaptureImageWithTarnel();
    world.Settle();
    // Without the application the picture must still count as unsaved, or the user could leave and
    // lose it without being asked.
    EXPECT_TRUE(Result()->HasUnsavedWork());
    EXPECT_EQ(count("onOpenWithUrl(\"https://camera.test/get\",true)"), 1);
    EXPECT_FALSE(std::filesystem::exists(NativeCameraRoll::CameraRollPath("QUVELO")));

    // Now the application is installed. The same call saves the picture, and its album is opened.
    engine::Device::Now().applications = {"me.camera"};
    Result()->SaveCaptureImageWithTarnel();
    world.Settle();
    world.Run(0.1);
    EXPECT_FALSE(Result()->HasUnsavedWork());
    EXPECT_EQ(opened, "tarnelme://album");
    EXPECT_EQ(count("saveToCameraRoll"), 1);
}

TEST_F(CaptureTest, APictureIsPostedAlsoWhenItsScreenIsLeft) {
    QuveloRuntimeSettings::Active().groupUDHost = "https://upload.test";
    QuveloRuntimeSettings::Active().groupApiHost = "https://feed.test";
    world.http.Answer("https://upload.test", R"({"status":0,"success":{"world_feed_image":"p1"}})");
    world.http.Answer("https://feed.test", R"({"isSuccess":true})");
    // Holds the answers back, so that the test can look at the state between the upload and the
    // post.
    world.http.Hold();
    Press();
    ASSERT_TRUE(Result());
    // Two taps post it once, and nobody has to wait for it.
    Result()->OnClickUploadFeed();
    Result()->OnClickUploadFeed();
    world.Settle();
    // One request despite two taps: the second must not begin another upload.
    ASSERT_TRUE(world.RunUntil([this] { return world.http.Requests().size() == 1; }));
    EXPECT_TRUE(Loading::HasLoading());
    Result()->Close();
    world.Run(0.5);
    // The loading sign goes with the result screen although the upload is still waiting for its
    // answer.
    EXPECT_FALSE(Loading::HasLoading());
    // Wherever he is by now, it was taken in the park.
    DestroyNow(*map);
    // Only the answer to the upload gives the image's name, p1, so the post can't be sent earlier.
    // The place must have been noted before, since the map is already destroyed.
    world.http.Release(0);
    ASSERT_TRUE(world.RunUntil([this] { return world.http.Requests().size() == 2; }));
    EXPECT_TRUE(world.http.Requests()[1].body.contains("p1"));
    EXPECT_TRUE(world.http.Requests()[1].body.contains("park"));
}

TEST_F(CaptureTest, APostThatTheServiceRefusesIsNone) {
    QuveloRuntimeSettings::Active().groupUDHost = "https://upload.test";
    QuveloRuntimeSettings::Active().groupApiHost = "https://feed.test";
    world.http.Answer("https://upload.test", R"({"status":0,"success":{"world_feed_image":"p1"}})");
    // The upload succeeds and the post is answered, but with isSuccess false. Such an answer has
    // to count as a failure, and the phone's application must not hear of a post.
    world.http.Answer("https://feed.test", R"({"isSuccess":false,"errorCode":"37012"})");
    world.Expect("Feed http error: 37012");
    Press();
    ASSERT_TRUE(Result());
    Result()->OnClickUploadFeed();
    world.Settle();
    ASSERT_TRUE(world.RunUntil([this] { return world.http.Requests().size() == 2; }));
    world.Run(0.5);
    EXPECT_TRUE(std::ranges::none_of(world.shell.Calls(), [](const std::string& call) {
        return call.contains("onFeedUploaded");
    }));
}

TEST_F(CaptureTest, WhoIsSilentInTheRoomIsSoInFilms) {
    Camera()->OnToggleMode();
    for (bool speaks : {false, true}) {
        // Set before the film starts, as the recording is asked right after that whether it hears
        // the user.
        voice->EnableSpeaking(speaks);
        Press();
        auto* film = engine::Scenes::First<WorldRecording>();
        ASSERT_TRUE(film);
        EXPECT_EQ(film->hearsUser, speaks);
        // After about half a second the film is too short to be kept, so the back key ends it
        // without a result and the camera stays open for the second round.
        EXPECT_TRUE(Camera()->OnBackKeyDown());
        world.Run(0.5);
    }
}

TEST_F(CaptureTest, AFilmIsThereAsLongAsItIsSeen) {
    Camera()->OnToggleMode();
    Press();
    Film(1);
    // Too short yet.
    Camera()->OnCaptureButtonClick();
    // About 1.5 seconds are filmed by now: half from Press and one from Film. The click must not
    // end so short a film.
    ASSERT_TRUE(Camera()->videoRecorder->IsRecording());
    EXPECT_TRUE(Camera()->HasUnsavedWork());
    Film(1);
    Press();
    ASSERT_TRUE(world.RunUntil([] { return Result() != nullptr; }, 20));
    EXPECT_EQ(Films(), 1U);
    EXPECT_TRUE(Result()->HasUnsavedWork());
    ASSERT_TRUE(world.RunUntil([] { return Result()->resultPreviewVideo->Prepared(); }));
    auto& preview = *Result()->resultPreviewVideo;
    // Press, two times Film(1) and no more make about 2.5 seconds; the tolerance leaves room for
    // frames at both ends.
    EXPECT_NEAR(preview.Length(), 2.5, 0.4);
    ASSERT_TRUE(world.RunUntil([&preview] { return !preview.Playing(); }));
    Result()->ReplayVideo();
    Film(0.5);
    EXPECT_TRUE(preview.Playing());
    // The preview had played to its end. Half a second after the replay, a position below 1 shows
    // that it began from the start again.
    EXPECT_LT(preview.Position(), 1);
    Result()->Close();
    world.Run(0.4);
    EXPECT_EQ(Films(), 1U) << "nobody was asked";
}

/// Whoever ends it: the user sees the film or hears why there is none, and can film again.
TEST_F(CaptureTest, HoweverAFilmEndsItIsKeptOrTold) {
    // The reserve is shared by the whole program. Two of the ways change it, so it is put back
    // after each round.
    const uintmax_t reserve = engine::Recorder::reserve;
    // The last three fields are what must hold afterwards: whether a result shows the film,
    // whether a toast tells of trouble, and whether the camera is still there.
    struct Way {
        const char* name;
        double seconds;
        std::function<void()> end;
        bool isSeen = true;
        bool isTold = false;
        bool isCameraOpen = true;
    };
    // No phone has that many bytes free, so the recorder takes the phone for full.
    auto fill = [] { engine::Recorder::reserve = UINTMAX_MAX; };
    const Way ways[] = {
        // While the line is alive: this room never says anything.
        {"refused by the room", 2.2,
         [this] {
             scene.Get<PictureMode>()->OnRoomReentered();
             world.Step();
             Refuse("1");
         },
         true, false, false},
        {"stop", 2.2, [] { Camera()->OnCaptureButtonClick(); }},
        {"its longest time", 2.2, [] { Camera()->videoRecorder->maxRecordingTime = 2.3F; }},
        {"back key", 2.2, [] { EXPECT_TRUE(Camera()->OnBackKeyDown()); }},
        {"background", 2.2, [this] { world.Away(1); }},
        {"back key at once", 0.5, [] { EXPECT_TRUE(Camera()->OnBackKeyDown()); }, false},
        {"full phone", 2.2, fill, true, true},
        {"full phone at once", 0.5, fill, false, true},
        {"broken line", 2.2, [] { WorldPopupUIController::Instance()->CloseAll(); }, true, false,
         false},
    };
    for (const Way& way : ways) {
        SCOPED_TRACE(way.name);
        // Some ways close the camera; the next round needs it open again.
        if (!Camera()) WorldButtonBind::Pressed("Camera").Raise();
        world.Run(0.5);
        ASSERT_TRUE(Camera());
        // Switched only when it isn't set to films yet, because a second toggle would lead back to
        // photos.
        if (!Camera()->videoMark->Active()) Camera()->OnToggleMode();
        // Undoes the way that shortens the limit. That one sets 2.3 seconds after 2.2 are filmed,
        // so the film ends by itself during the next half second.
        Camera()->videoRecorder->maxRecordingTime = 60;
        Camera()->OnCaptureButtonClick();
        Film(way.seconds);
        ASSERT_TRUE(Camera()->videoRecorder->IsRecording());
        way.end();
        Film(0.5);
        // Put back only now, since the recorder needs time to notice that the phone is full.
        engine::Recorder::reserve = reserve;
        EXPECT_EQ(Camera() != nullptr, way.isCameraOpen);
        if (Camera()) {
            EXPECT_FALSE(Camera()->videoRecorder->IsRecording());
            EXPECT_TRUE(Camera()->closeButton->Active());
        }
        EXPECT_EQ(WorldToast::IsActive(), way.isTold);
        ASSERT_EQ(Result() != nullptr, way.isSeen);
        // A film that is shown has its file, and one that came to nothing must leave none behind.
        EXPECT_EQ(Films(), way.isSeen ? 1U : 0U);
        if (Result()) {
            EXPECT_TRUE(Result()->HasUnsavedWork());
            EXPECT_GT(Result()->resultPreviewVideo->Length(), 1.9);
            // The file is dropped here so that the next round counts from zero.
            UnkeptFilms::Drop(*UnkeptFilms::Last());
            Result()->Close();
        }
        // Long enough for a toast to go, or the next round would take it for its own.
        world.Run(3);
    }
}

/// The phone's application closes all without a question; links ask.
TEST_F(CaptureTest, AFilmOutlivesItsPlaceUnlessTheUserLetsItGo) {
    // Asks as a link does and destroys the camera only if the user agrees. The other round
    // destroys it directly, with no question.
    auto leave = []() -> engine::Routine {
        if (co_await UnsavedWork::MayLeavePlace()) engine::Destroy(Camera()->Object());
    };
    for (bool isAsked : {false, true}) {
        if (!Camera()) {
            // Destroying the popup in the round before didn't go through its close button, so
            // picture mode is left explicitly before the camera is opened again.
            scene.Get<PictureMode>()->Leave();
            WorldButtonBind::Pressed("Camera").Raise();
        }
        world.Run(0.5);
        ASSERT_TRUE(Camera());
        Camera()->OnToggleMode();
        Camera()->OnCaptureButtonClick();
        Film(2.2);
        if (isAsked) {
            engine::Dispatcher::Start(leave());
            world.Run(0.5);
            // The cast to a reference throws if the active popup is something else, so a missing
            // question can't pass unnoticed.
            dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
        } else {
            engine::Destroy(Camera()->Object());
        }
        Film(0.5);
        EXPECT_FALSE(Camera());
        // Without a question the film is kept for later; after the user has agreed to lose it,
        // there must be none.
        EXPECT_EQ(UnkeptFilms::Last().has_value(), !isAsked);
        if (!isAsked) UnkeptFilms::Drop(*UnkeptFilms::Last());
        EXPECT_EQ(Films(), 0U);
    }
}

TEST_F(CaptureTest, AFilmThatCantBeginIsToldAndTheNextOneWorks) {
    auto folder = FilmFolder();
    engine::Files::Delete(folder);
    // A plain file takes the folder's name, so no film can be created below it.
    ASSERT_TRUE(engine::Files::Write(folder, "in its place"));
    world.Expect("nothing can be filmed");
    Camera()->OnToggleMode();
    Press();
    EXPECT_TRUE(std::ranges::any_of(engine::Scenes::All<WorldToast>(), [](const auto* toast) {
        return toast->message->text == "COMMON_ERROR_TEMPORAL";
    }));
    EXPECT_FALSE(Camera()->videoRecorder->IsRecording());
    // Both buttons must be back, or the user would be stuck in a recording that never began.
    EXPECT_TRUE(Camera()->closeButton->Active() && Camera()->modeButton->Active());
    // With the obstacle gone, the same camera has to film without being reopened.
    engine::Files::Delete(folder);
    Press();
    Film(2.2);
    Press();
    EXPECT_TRUE(Result());
}

TEST_F(CaptureTest, AFinishedFilmIsSeenHoweverSoonTheCameraIsLeft) {
    Camera()->OnToggleMode();
    Press();
    Film(2.2);
    Camera()->OnCaptureButtonClick();
    // The back key comes in the same frame as the stop, while the film is still being finished.
    // The result must appear all the same, and the camera must be gone.
    EXPECT_TRUE(Camera()->OnBackKeyDown());
    EXPECT_TRUE(world.RunUntil([] { return Result() && !Camera(); }, 20));
}

TEST_F(CaptureTest, WhatIsTakenOutlivesABrokenLine) {
    Camera()->OnToggleMode();
    Press();
    Film(2.2);
    auto closeAll = [] { WorldPopupUIController::Instance()->CloseAll(); };
    // The first break closes the camera in the middle of a film, which ends it and brings its
    // result.
    closeAll();
    ASSERT_TRUE(world.RunUntil([] { return Result() && !Camera(); }, 20));
    // The line breaks again.
    closeAll();
    world.Run(0.5);
    // The second break finds a result that isn't saved yet, so it has to stay open with its file.
    ASSERT_TRUE(Result());
    EXPECT_EQ(Films(), 1U);
    Result()->SaveCaptureImage();
    ASSERT_TRUE(world.RunUntil([] { return !Result()->HasUnsavedWork(); }));
    // Once the film is saved nothing can be lost, and the third break closes the result like other
    // popups.
    closeAll();
    world.Run(0.5);
    EXPECT_FALSE(Result());
}

}  // namespace

}  // namespace QuveloWorld
