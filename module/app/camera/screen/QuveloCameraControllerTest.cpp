/*
 * Drives the camera screen on a simulated phone, from the shell's call that opens it to the moment
 * it is gone, and checks its modes, avatars, pictures and what it hands to the editor. Shared
 * helpers open the camera and wait until mode, avatar and loading agree; a test then changes what
 * the phone sees (faces, floor), presses buttons and lets simulated time pass before it looks.
 * Fake controllers and a replaced editor function cut off the real recorder and the next screen
 * where only the camera's own decisions matter. Such globals must be set before the step that uses
 * them.
 */
#include "module/app/camera/screen/QuveloCameraController.h"

#include "engine/device/Sight.h"
#include "engine/ui/Label.h"
#include "engine/video/VideoFile.h"
#include "module/KIVRA/session/ACApp.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/photo/QuveloBooth.h"
#include "module/app/application/SceneChange.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/camera/ar/ARBoothContent.h"
#include "module/app/camera/ar/FaceMasks.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/camera/screen/SimpleCamera.h"
#include "module/app/camera/testing/CameraTest.h"
#include "module/app/camera/testing/FakeControllers.h"
#include "module/app/popup/MessageBox.h"

namespace {

using UiMode = BasePopupPresenter::UiMode;
using CameraMode = BasePopupPresenter::CameraMode;

class QuveloCameraControllerTest : public CameraTest {
protected:
    // Null unless the active popup is this camera. An editor or a question above it makes the cast
    // fail, so conditions that are polled check the pointer first.
    static QuveloCameraController* Camera() {
        return dynamic_cast<QuveloCameraController*>(Popup::ActivePopup());
    }
    /// As the shell does it.
    QuveloCameraController& OpenIn(CameraMode mode, UiMode expected) {
        // Opening goes on while time runs, so the camera is dereferenced only after the wait.
        NativeProxyARCamera::OpenCamera(int32_t(mode), false, "home", "");
        WaitFor(expected);
        return *Camera();
    }
    void WaitFor(UiMode mode) {
        // The mode alone isn't enough: it may be set while an avatar or a session still loads.
        // Face modes have no avatar to wait for; in the others one must have been placed, so this
        // can't be used where nobody is expected.
        EXPECT_TRUE(world.RunUntil(
            [this, mode] {
                world.Settle();
                bool hasAvatar = BasePopupPresenter::UsesFace(mode) ||
                                 (Camera() && Camera()->LastCreatedCharacter);
                return hasAvatar && Camera() && Camera()->CurrentMode() == mode &&
                       !Loading::HasLoading();
            },
            10));
        // Times that a test counts afterwards therefore don't begin at the very moment the mode
        // changed.
        world.Run(1.5);
    }
    static void HoldStill() {
        // Puts each booth at the same moment of its motion, so that a picture doesn't depend on
        // how long the test has run. Content without a booth is passed over.
        for (const auto& content : KivraAdapter::Get<IPlacementController>()->ArObjectsOnPlane()) {
            if (content->Booth()) content->Booth()->ShowAt(0.4);
        }
    }
    void Look(const std::string& name) {
        HoldStill();
        ExpectLook("module/app/camera/screen", name);
    }
};

TEST_F(QuveloCameraControllerTest, TheAvatarStandsInItsRoomAndThenActsLikeTheUser) {
    // With `none` the caller leaves the mode open. Here that gives the room; the same call at the
    // end gives the action mode, because that was used last.
    auto& screen = OpenIn(CameraMode::none, UiMode::OnCameraRoom);
    Look("Room");
    screen.selectCenterCellScrollView->SetCurrentIndex(0);
    WaitFor(UiMode::OnCameraAction);
    HoldStill();
    world.Run(0.1);
    screen.OnZoomButton(true);
    Look("Action");
    auto* placement = KivraAdapter::Get<IPlacementController>();
    // The change of mode has to replace the avatar from the room, not add a second one.
    EXPECT_EQ(placement->ArObjectsOnPlane().size(), 1);

    // A press on the same mode changes nothing, a stored one opens next time.
    screen.Close();
    world.Run(0.5);
    EXPECT_FALSE(KIVRA::ACApp::Instance());
    OpenIn(CameraMode::none, UiMode::OnCameraAction);
}

/// Remembers for whom another motion was wanted.
struct AvatarPopups : IDecorationPopups {
    // Null stands for a new avatar, anything else for the avatar whose motion is to change.
    std::vector<engine::SceneObject*> chosen;
    Popup* OpenCharacter(engine::SceneObject* avatar) override {
        chosen.push_back(avatar);
        // Without a popup the camera stays the active one, so the test can go on pressing its
        // buttons.
        return nullptr;
    }
    Popup* OpenSticker() override { return nullptr; }
    Popup* OpenBackground() override { return nullptr; }
    Popup* OpenFilter() override { return nullptr; }
    Popup* OpenMusic() override { return nullptr; }
    Popup* OpenText() override { return nullptr; }
    engine::RoutineOf<bool> PlayMusic(std::shared_ptr<const QuveloContent>) override {
        co_return false;
    }
};

TEST_F(QuveloCameraControllerTest, AvatarsAreAddedExceptToTheOneThatActs) {
    FakeControllers fakes;
    AvatarPopups popups;
    *IDecorationPopups::Installed = &popups;
    auto& screen = OpenIn(CameraMode::room, UiMode::OnCameraRoom);
    EXPECT_TRUE(screen.characterButton->Object().Active());
    EXPECT_TRUE(screen.Gestures().UseTrash);
    screen.OnCharacter();
    screen.selectCenterCellScrollView->SetCurrentIndex(0);
    WaitFor(UiMode::OnCameraAction);
    EXPECT_TRUE(screen.gestureButton->Active());
    EXPECT_FALSE(screen.Gestures().UseTrash) << "nobody would be left";
    screen.OnCharacter();
    ASSERT_EQ(popups.chosen.size(), 2);
    // In the room the button adds somebody, so no avatar is passed. In the action mode the acting
    // avatar itself is passed.
    EXPECT_FALSE(popups.chosen[0]);
    EXPECT_EQ(popups.chosen[1], screen.LastCreatedCharacter.Get());
}

TEST_F(QuveloCameraControllerTest, BesideASheetOnlyThePictureIsSeen) {
    engine::Screen::SetSize(750, 1000);
    Turn(false);
    auto& screen = OpenIn(CameraMode::room, UiMode::OnCameraRoom);
    screen.OnFilter();
    world.Run(1);
    ASSERT_NE(Popup::ActivePopup(), &screen);
    const engine::Image seen = world.Picture();
    auto colour = [&seen](int x, int y) {
        // Four bytes a pixel, row after row; the fourth, alpha, is left out of the comparison.
        const uint8_t* pixel = &seen.pixels[size_t(y * seen.width + x) * 4];
        return std::vector(pixel, pixel + 3);
    };
    // Both points are at the same height, 164. If the shutter were still drawn, its edge at 434
    // would differ from the picture at 100.
    EXPECT_EQ(colour(434, 164), colour(100, 164)) << "the shutter's edge";
}

TEST_F(QuveloCameraControllerTest, ATapOnAModeBringsItIntoTheMiddle) {
    FakeControllers fakes;
    auto& screen = OpenIn(CameraMode::room, UiMode::OnCameraRoom);
    auto& row = *screen.selectCenterCellScrollView->Object().Get<Quvelo::UI::CollectionView>();
    // Where to tap, the mode that follows and where the row then rests. Cells are 150 apart with
    // the middle at 375, so 225 is the left neighbour and 525 the right one. From the room (150)
    // the taps lead to 0, back to 150 and on to 300.
    for (auto [place, mode, position] : {std::tuple(225, UiMode::OnCameraAction, 0),
                                         {525, UiMode::OnCameraRoom, 150},
                                         {525, UiMode::OnCameraFrontFace, 300}}) {
        world.Touch({place, 45});
        WaitFor(mode);
        EXPECT_EQ(row.ScrollPosition(), position);
    }
    // Right after another button it is refused.
    EXPECT_FALSE(screen.CheckExistButtonEvent());
    world.Touch({525, 45});
    world.Run(1);
    EXPECT_EQ(screen.CurrentMode(), UiMode::OnCameraFrontFace);
    EXPECT_EQ(row.ScrollPosition(), 300);
}

TEST_F(QuveloCameraControllerTest, ASmileReachesTheAvatar) {
    auto& screen = OpenIn(CameraMode::action, UiMode::OnCameraAction);
    auto* avatar = screen.LastCreatedCharacter->Get<ARBoothContent>()->Booth()->Avatar(0);
    auto smile = [avatar] { return avatar->FacialExpression().size(); };
    EXPECT_EQ(smile(), 0);
    // One face with a single shape at full strength, so exactly one shape must arrive at the
    // avatar.
    engine::Sight::Faces() = {{.shapes = {{"mouthSmile_L", 1}}}};
    world.Run(0.3);
    EXPECT_EQ(smile(), 1);
    screen.Close();
    world.Run(0.5);
    // This is the fixture's own avatar, not the one in the booth. It must be visible once the
    // camera is gone.
    EXPECT_TRUE(Avatar().IsVisible());
}

/// As the list of gestures does it.
engine::Routine Place(ARContent wish) {
    (void)co_await KivraAdapter::Get<IPlacementController>()->AddObjectOnPlane(std::move(wish));
}

TEST_F(QuveloCameraControllerTest, WhoeverIsChosenWhenNobodyIsThereActsLikeTheUser) {
    auto& screen = OpenIn(CameraMode::action, UiMode::OnCameraAction);
    KivraAdapter::Get<IPlacementController>()->RemoveObjectOnPlane(*screen.LastCreatedCharacter);
    world.Step();
    ASSERT_FALSE(screen.LastCreatedCharacter);
    ARContent wish{.Mode = ARContent::ContentMode::Action};
    // The booth for one from the fixture's catalogue, with the user's own character.
    wish.BoothContent.id = "VIDEOBOOTH_DANCE";
    wish.SelectedCharacters = {{.userId = "me", .characterId = "mina"}};
    screen.Start(Place(std::move(wish)));
    // The avatar came through the placement controller, not through the camera's own loading. The
    // camera still has to give it the component that makes it act like the user.
    Until([&screen] {
        const auto& avatar = screen.LastCreatedCharacter;
        return avatar && avatar->Get<ActionMaskPresenter>();
    });
}

TEST_F(QuveloCameraControllerTest, TheUserIsToldHowItBeginsAndWhenTheFaceIsLost) {
    const auto& hint = *OpenIn(CameraMode::action, UiMode::OnCameraAction).actionModeToast;
    // Gives "start", "lost", both joined, or nothing, so one comparison also proves that the other
    // hint is hidden.
    auto shown = [&hint] {
        std::string names = hint.startActionMode->Active() ? "start" : "";
        return names + (hint.errorActionMode->Active() ? "lost" : "");
    };
    world.Run(6);
    EXPECT_EQ(shown(), "lost");
    engine::Sight::Faces() = {{}};
    world.Run(0.3);
    EXPECT_EQ(shown(), "start");
    world.Run(6);
    EXPECT_EQ(shown(), "") << "nothing is in the way any more";
    // What counts is how long the face is away. Six seconds without one brought the hint at the
    // beginning; 0.3 seconds here must not.
    engine::Sight::Faces().clear();
    world.Run(0.3);
    EXPECT_EQ(shown(), "") << "a face is missed now and then";
}

TEST_F(QuveloCameraControllerTest, FacesWearMasksAndAvatarsStandOnTheFloor) {
    engine::Sight::Faces() = {{}};
    auto& screen = OpenIn(CameraMode::normal, UiMode::OnCameraFrontFace);
    Look("Face");
    screen.OnSwapCamera();
    WaitFor(UiMode::OnCameraRearFace);
    // The floor has to be there before the mode is chosen: without it no avatar comes, and the
    // wait below would fail.
    engine::Sight::Floor() = engine::Sight::Ground{.angles = {20, 0, 0}};
    screen.selectCenterCellScrollView->SetCurrentIndex(3);
    WaitFor(UiMode::OnCameraRearSlam);
    Look("Floor");
}

/// Also when the user films or takes a photo before that.
TEST_F(QuveloCameraControllerTest, OneAvatarComesOnceTheFloorIsFound) {
    // Unlike WaitFor this asks for no avatar, since nobody can stand there before the floor is
    // found.
    auto isSearching = [] {
        return Camera() && Camera()->CurrentMode() == UiMode::OnCameraRearSlam &&
               KIVRA::ACConfig::Now().Has(KIVRA::ACConfig::Slam) && !Loading::HasLoading();
    };
    for (bool isFilm : {true, false}) {
        SCOPED_TRACE(isFilm);
        // The round before has left a floor behind.
        engine::Sight::Floor().reset();
        NativeProxyARCamera::OpenCamera(int32_t(CameraMode::ar), false, "", "");
        Until(isSearching);
        world.Run(0.5);
        if (isFilm) {
            Camera()->StartRecord();
            world.Run(0.5);
            ASSERT_EQ(Camera()->CurrentMode(), UiMode::OnRecording);
            // Ends a film of half a second, which is too short to be kept, so the camera stays and
            // no editor opens.
            world.Back();
        } else {
            // A photo does lead to the editor. The camera is active again only after that has been
            // closed with "Back".
            Camera()->Capture();
            Until([] { return !Camera(); });
            world.Run(1);
            dynamic_cast<BasePopupPresenter&>(*Popup::ActivePopup()).Close("Back");
            world.Run(0.5);
        }
        Until(isSearching);
        engine::Sight::Floor() = engine::Sight::Ground{.angles = {20, 0, 0}};
        WaitFor(UiMode::OnCameraRearSlam);
        // Neither the film nor the way through the editor may leave a second load behind that also
        // places an avatar.
        EXPECT_EQ(KivraAdapter::Get<IPlacementController>()->ArObjectsOnPlane().size(), 1);
        Camera()->Close();
        world.Run(0.5);
    }
}

TEST_F(QuveloCameraControllerTest, AnAvatarKeepsThePoseThatTheCameraWasGiven) {
    const engine::Quaternion turn = engine::AngleAxis(40, {0, 0, 1});
    auto& pose = world.Create("hips");
    pose.SetLocalRotation(turn);
    *QuveloCameraController::PoseObject = pose;
    auto& screen = Open<QuveloCameraController>();
    // Set before the wait lets time run, so that it is known when the first avatar is placed.
    screen.PreConditionFromScheme.useBoneInfo = true;
    WaitFor(UiMode::OnCameraRoom);
    auto placed = KivraAdapter::Get<IPlacementController>()->ArObjectsOnPlane();
    ASSERT_EQ(placed.size(), 1);
    const auto& hips = *placed[0]->Booth()->Avatar(0)->Bone("hips");
    // A quaternion and its negative are the same rotation, hence the absolute value. Equal
    // rotations give 1; 0.999 allows about five degrees between them.
    EXPECT_GT(std::abs(glm::dot(hips.LocalRotation(), turn)), 0.999F);
}

TEST_F(QuveloCameraControllerTest, TheSimpleCameraOnlyHasAMask) {
    engine::Sight::Faces() = {{}};
    auto& screen = Open<SimpleCamera>();
    // WaitFor would never succeed here, because Camera() is null for a SimpleCamera.
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return screen.CurrentMode() == UiMode::OnCameraFrontFace && !Loading::HasLoading();
    }));
    world.Run(1.5);
    Look("Simple");
}

TEST_F(QuveloCameraControllerTest, WhatWasTakenGoesToTheEditor) {
    FakeControllers fakes;
    fakes.record.photo = engine::Make<engine::Texture>(4, 8);
    auto& screen = OpenIn(CameraMode::room, UiMode::OnCameraRoom);
    std::string told;
    *QuveloCameraController::Editor = [&told](const QuveloCameraController::Shot& shot) {
        bool isFilm = std::holds_alternative<std::filesystem::path>(shot.media);
        told += (isFilm ? "film " : "photo ") + shot.place + " " + shot.members.at(0).name + "\n";
        // Without an editor the camera stays open and can take the next shot.
        return nullptr;
    };
    screen.Capture();
    // Falls into the rest after the first press, so only one photo is told below.
    screen.Capture();
    world.Run(0.5);
    screen.StartRecord();
    EXPECT_EQ(told, "photo camera Mina\n");
    EXPECT_FALSE(fakes.record.isRecording) << "the shutter rests for three seconds";

    struct Way {
        double seconds;
        bool isBack;
    };
    // Two long films and a short one, ended by the back key or the button. Only the length may
    // decide: 2.5 seconds are kept, 0.5 are not.
    for (auto [seconds, isBack] : {Way{2.5, true}, {0.5, true}, {2.5, false}}) {
        const std::filesystem::path file = UnkeptFilms::NewFile();
        ASSERT_TRUE(engine::Files::Write(file, "film"));
        fakes.record.film = file;
        // Just over the three seconds for which the shutter rests.
        world.Run(3.1);
        screen.StartRecord();
        world.Run(0.1);
        ASSERT_EQ(screen.CurrentMode(), UiMode::OnRecording);
        EXPECT_TRUE(screen.HasUnsavedWork());
        // A question lies over the first half of the film. When it closes, the buttons at the top
        // must not come back while filming goes on.
        auto* question = MessageBox::ShowMessageBox("", "?", "OK");
        question->Open();
        world.Run(seconds / 2);
        question->OnOk();
        world.Run(seconds / 2);
        EXPECT_FALSE(screen.topNavigation.at(0)->Active()) << "a tap there would lose the film";
        isBack ? world.Back() : screen.StopRecord();
        world.Run(0.1);
        EXPECT_EQ(screen.CurrentMode(), UiMode::OnCameraRoom);
        EXPECT_EQ(engine::Files::Exists(file), seconds > 2) << "whoever ends it";
    }
    EXPECT_EQ(told, "photo camera Mina\nfilm camera Mina\nfilm camera Mina\n");

    told.clear();
    // The recorder now fails. After 0.1 seconds the user reads that it doesn't work, after 2.5
    // that the film couldn't be saved.
    fakes.record.film = engine::Error{"no encoder is left"};
    for (auto [seconds, text] :
         {std::pair(0.1, "This doesn't work right now."), {2.5, "That couldn't be saved."}}) {
        world.Run(4);
        screen.StartRecord();
        world.Run(seconds);
        screen.StopRecord();
        world.Run(0.1);
        const auto* toast = engine::Scenes::First<Toast>();
        ASSERT_TRUE(toast);
        EXPECT_TRUE(std::string(toast->messageText->text).starts_with(text));
    }
    EXPECT_EQ(told, "") << "no editor without a film";
}

TEST_F(QuveloCameraControllerTest, AfterAFilmTheShutterRestsAsLongAsAfterAPhoto) {
    FakeControllers fakes;
    fakes.record.photo = engine::Make<engine::Texture>(4, 8);
    auto& screen = OpenIn(CameraMode::room, UiMode::OnCameraRoom);
    int taken = 0;
    *QuveloCameraController::Editor = [&taken](const QuveloCameraController::Shot&) {
        ++taken;
        return nullptr;
    };
    screen.StartRecord();
    world.Run(2);
    world.Back();
    world.Run(2);
    // Two seconds after the film's end, but four after its start. The press is refused, so the
    // rest is counted from the end; 1.5 seconds later, at 3.5, it is accepted.
    screen.Capture();
    world.Run(1.5);
    EXPECT_EQ(taken, 0);
    screen.Capture();
    world.Run(0.1);
    EXPECT_EQ(taken, 1);
}

/// While it opens, while a session or an avatar loads, and while it films.
TEST_F(QuveloCameraControllerTest, ClosedInAnyMomentItLeavesNothing) {
    // Kept from before the camera opens, to be compared after each closing.
    const int rate = engine::Screen::FrameRate();
    auto expectNothing = [&] {
        world.Run(1);
        world.Settle();
        EXPECT_FALSE(KIVRA::ACApp::Instance());
        EXPECT_FALSE(Loading::HasLoading());
        EXPECT_EQ(Popup::PopupCount(), 0);
        EXPECT_TRUE(Avatar().IsVisible());
        EXPECT_EQ(engine::Screen::FrameRate(), rate);
    };
    // Single frames, so that closing falls into different stages of the opening.
    for (int frames : {1, 2, 3, 5, 8, 13, 30}) {
        SCOPED_TRACE(frames);
        NativeProxyARCamera::OpenCamera(int32_t(CameraMode::action), false, "", "");
        for (int i = 0; i < frames; ++i) world.Step();
        // The shutter may be pressed before there is anything to be seen.
        Camera()->Capture();
        Popup::ActivePopup()->Close();
        expectNothing();
    }
    // A film that is long enough is asked about when the camera opens next, unless the user let it go.
    struct Way {
        double seconds;
        bool isDropped;
        bool isKept;
    };
    for (auto [seconds, isDropped, isKept] :
         {Way{0.2, false, false}, {2.2, false, true}, {2.2, true, false}}) {
        SCOPED_TRACE(testing::Message() << seconds << isDropped);
        auto& screen = OpenIn(CameraMode::room, UiMode::OnCameraRoom);
        screen.StartRecord();
        world.Run(0.1);
        ASSERT_EQ(screen.CurrentMode(), UiMode::OnRecording);
        // A film leaves out what comes faster than it can be written.
        for (double filmed = 0; filmed < seconds; filmed += 0.1) {
            world.Run(0.1);
            world.Settle();
        }
        if (isDropped) {
            // Wanting another screen during a film brings up a question; OK agrees to lose the
            // film.
            SceneChange::Want(SceneChange::Wanted::Screen, [] {});
            world.Run(0.5);
            dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
        } else {
            Popup::CloseAll();
        }
        expectNothing();
        const auto film = UnkeptFilms::Last();
        ASSERT_EQ(film.has_value(), isKept);
        if (film) {
            // The file must open as a video and hold more than a second, so it was finished
            // properly although all was closed at once.
            EXPECT_GT((*engine::VideoFile::Open(film->string()))->Length(), 1);
            UnkeptFilms::Drop(*film);
        }
        // The folder into which new films go. Neither a dropped film nor a half-written one may
        // remain.
        EXPECT_TRUE(std::filesystem::is_empty(UnkeptFilms::NewFile().parent_path()));
    }
}

/// As after some seconds in the background, from which a link has led back.
TEST_F(QuveloCameraControllerTest, AFilmThatEndsBelowAQuestionWaitsForItsAnswer) {
    int edited = 0;
    *QuveloCameraController::Editor = [&edited](const auto&) {
        ++edited;
        return nullptr;
    };
    for (bool isDropped : {false, true}) {
        auto& screen = OpenIn(CameraMode::room, UiMode::OnCameraRoom);
        screen.StartRecord();
        // 2.4 seconds in all, long enough for the film to be kept.
        for (int i = 0; i < 24; ++i) {
            world.Run(0.1);
            world.Settle();
        }
        SceneChange::Want(SceneChange::Wanted::Screen, [] {});
        world.Run(0.5);
        auto& question = dynamic_cast<MessageBox&>(*Popup::ActivePopup());
        screen.StopRecord();
        world.Run(0.5);
        world.Settle();
        // The film is already stored, but the editor has to wait: OK drops the film, Cancel hands
        // it over.
        EXPECT_TRUE(UnkeptFilms::Last());
        EXPECT_EQ(edited, 0);
        isDropped ? question.OnOk() : question.OnCancel();
        world.Run(1);
        // Reads the count and sets it back to 0 for the next round.
        EXPECT_EQ(std::exchange(edited, 0), isDropped ? 0 : 1);
        EXPECT_EQ(UnkeptFilms::Last().has_value(), !isDropped);
        // Otherwise the camera would ask about this film when it opens in the next round.
        if (!isDropped) UnkeptFilms::Drop(*UnkeptFilms::Last());
        Popup::CloseAll();
        world.Run(1);
    }
}

TEST_F(QuveloCameraControllerTest, TheBackKeyLeadsOutAlsoWhileAnAvatarLoads) {
    for (double seconds : {0.4, 1.0}) {
        SCOPED_TRACE(seconds);
        NativeProxyARCamera::OpenCamera(int32_t(CameraMode::action), false, "", "");
        world.Run(seconds);
        // Throws away the calls made so far, so that only those after the back key are counted.
        world.shell.Calls();
        world.Back();
        world.Run(0.5);
        EXPECT_EQ(Popup::PopupCount(), 0);
        EXPECT_EQ(
            std::ranges::count(world.shell.Calls(), "arcamera.NativeProxyARCamera.onBackKeyDown()"),
            1);
    }
}

TEST_F(QuveloCameraControllerTest, FromTheEditorTheUserComesBackToTheCamera) {
    auto& screen = OpenIn(CameraMode::action, UiMode::OnCameraAction);
    screen.zoomButton->SetOn(false);
    screen.Capture();
    // WaitFor doesn't fit here, as Camera() is null as soon as the editor is on top.
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return Popup::ActivePopup() != &screen;
    }));
    world.Run(1);
    auto* editor = dynamic_cast<BasePopupPresenter*>(Popup::ActivePopup());
    ASSERT_TRUE(editor);
    EXPECT_EQ(editor->CurrentMode(), UiMode::OnCameraEditor);
    EXPECT_EQ(editor->Place, "camera");
    EXPECT_TRUE(editor->PreConditionFromScheme.existBg) << "a colour is one, too";
    editor->Close("Back");
    world.Run(0.5);
    WaitFor(UiMode::OnCameraAction);
    EXPECT_EQ(screen.fadeImage->color.a, 0);
    EXPECT_TRUE(KivraAdapter::Get<IBgController>()->Background().IsColor());
    // The zoom was switched off before the photo, and that choice has to survive the editor.
    EXPECT_FALSE(screen.zoomButton->isOn);
}

/// Also when the editor is left before it shows anything.
TEST_F(QuveloCameraControllerTest, WhoWasSentAwayIsntThereAgainAfterTheEditor) {
    auto& screen = OpenIn(CameraMode::room, UiMode::OnCameraRoom);
    auto* placement = KivraAdapter::Get<IPlacementController>();
    placement->RemoveObjectOnPlane(*screen.LastCreatedCharacter);
    // First the editor has time to show itself, then it is left in the moment it becomes active.
    for (double seconds : {1.5, 0.0}) {
        SCOPED_TRACE(seconds);
        world.Run(3.1);
        screen.Capture();
        Until([&] { return Popup::ActivePopup() != &screen; });
        world.Run(seconds);
        dynamic_cast<BasePopupPresenter&>(*Popup::ActivePopup()).Close("Back");
        world.Run(1);
        // WaitFor would look for an avatar, and here there must be none.
        Loaded();
        EXPECT_EQ(screen.CurrentMode(), UiMode::OnCameraRoom);
        // The same controller as before: coming back may not replace it and so bring the avatar
        // back.
        EXPECT_EQ(KivraAdapter::Get<IPlacementController>(), placement);
        EXPECT_TRUE(placement->ArObjectsOnPlane().empty());
        EXPECT_EQ(KivraAdapter::Get<IBgController>()->Background().id, "LOCAL_ROOM");
    }
}

TEST_F(QuveloCameraControllerTest, FromTheEditorTheUserLooksForTheFloorAgain) {
    engine::Sight::Floor() = engine::Sight::Ground{.angles = {20, 0, 0}};
    auto& screen = OpenIn(CameraMode::ar, UiMode::OnCameraRearSlam);
    screen.Capture();
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return Popup::ActivePopup() != &screen;
    }));
    world.Run(1);
    dynamic_cast<BasePopupPresenter&>(*Popup::ActivePopup()).Close("Back");
    // The floor is still simulated, yet the camera has to search again and show its guide before
    // the avatar returns.
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return screen.resetSlamGuide->Active();
    }));
    WaitFor(UiMode::OnCameraRearSlam);
    EXPECT_FALSE(screen.guideBox->Object().Child("CC_TUTORIAL_CAMERA_AVATARS"))
        << "the avatar has come back by itself";
}

/// As the shell does it when the user goes elsewhere.
TEST_F(QuveloCameraControllerTest, AllIsClosedAtOnceBelowTheEditorToo) {
    // The reference becomes empty when the screen is destroyed, so it can still be asked after
    // everything has closed.
    engine::Ref screen(OpenIn(CameraMode::room, UiMode::OnCameraRoom));
    screen->Capture();
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return dynamic_cast<BasePopupPresenter*>(Popup::ActivePopup()) != screen.Get();
    }));
    world.Run(1);
    Popup::CloseAll();
    world.Run(1);
    world.Settle();
    EXPECT_FALSE(screen);
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_FALSE(KIVRA::ACApp::Instance());
    EXPECT_FALSE(Loading::HasLoading());
    EXPECT_TRUE(Avatar().IsVisible());
}

TEST_F(QuveloCameraControllerTest, ItOpensWhereThePhoneKeepsItsPicturesToItself) {
    FakeControllers fakes;
    // The call for recent pictures throws. The camera must open all the same.
    world.shell.Answer("getRecentCameraRollMedias", [](auto) -> engine::ShellValue {
        throw engine::ShellError("SecurityException");
    });
    OpenIn(CameraMode::normal, UiMode::OnCameraFrontFace);
}

TEST_F(QuveloCameraControllerTest, WithoutTheCameraItTellsWhyAndCloses) {
    // Replaces the fixture's answer, which allows everything.
    Tell("requestPermission", "onPermission", [](auto) { return std::string("DENIED"); });
    NativeProxyARCamera::OpenCamera(-1, false, "", "");
    world.Run(1);
    auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
    ASSERT_TRUE(box);
    box->OnOk();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_TRUE(Avatar().IsVisible());
}

}  // namespace
