/*
 * Tries out the shared screen on a small one built in code, with a cover and two parts that belong
 * to modes. The fixture opens it and lets time pass, since presses are refused before that; the
 * tests then call its methods and move time on with world.Run. The waits are chosen to outlast the
 * press lock of 0.3 seconds or the fade of the cover.
 */
#include "module/app/camera/screen/BasePopupPresenter.h"

#include "engine/base/Record.h"
#include "engine/ui/Picture.h"
#include "module/KIVRA/session/ACApp.h"
#include "module/app/camera/screen/AnalyticsContainer.h"
#include "module/app/camera/testing/CameraTest.h"
#include "module/app/popup/MessageBox.h"

namespace {

using UiMode = BasePopupPresenter::UiMode;

class Screen : public BasePopupPresenter {
public:
    // Counts the sessions that arrived, so a test can tell one load from several.
    void OnChangedSticker() override { ++sessions; }
    int sessions = 0;
};

class BasePopupPresenterTest : public CameraTest {
protected:
    /// With a cover, and a part that each of two modes shows.
    BasePopupPresenterTest() {
        auto& object =
            engine::SceneObject::Create("Screen", *QuveloApplication::Instance()->sharedCanvas);
        // Lets a closed screen vanish, which a test below checks by its empty reference.
        object.Add<QuveloDissolveAnimation>(
            [](auto& animation) { animation.destroyWhenHide = true; });
        screen = object.Add<Screen>([&](Screen& made) {
            made.fadeImage = engine::SceneObject::Create("Cover", object).Add<engine::Picture>();
            for (UiMode mode : {UiMode::OnCameraRoom, UiMode::OnTrashVisible}) {
                auto& part = engine::SceneObject::Create(engine::EnumName(mode), object);
                // Hidden at first, because Toggle touches only the objects of the two modes it is
                // given.
                part.SetActive(false);
                made.toggleUI.push_back({mode, {part}, {}});
            }
        });
        screen->Open();
        world.Run(0.5);
    }
    // Names stand in the order of toggleUI, without a gap; "" means that neither part is shown.
    std::string Shown() const {
        std::string names;
        for (const auto& group : screen->toggleUI) {
            if (group.on[0]->Active()) names += group.on[0]->name;
        }
        return names;
    }
    engine::Ref<Screen> screen;
};

// An empty `done` means still loading, which a plain bool couldn't tell from a failure. It is
// written through the pointer at the end, so it must outlive the routine.
engine::Routine Change(Screen* screen, UiMode mode, std::optional<bool>* done) {
    *done = co_await screen->ChangeSticker(mode);
}

TEST_F(BasePopupPresenterTest, AModeShowsItsPartsAndTheLastCoreOneComesBack) {
    screen->SetMode(UiMode::OnCameraRoom);
    EXPECT_EQ(Shown(), "OnCameraRoom");
    screen->SetMode(UiMode::OnRecording);
    // Neither mode has an entry in toggleUI, so the room's part is hidden and nothing takes its
    // place.
    screen->SetMode(UiMode::OnTextInput);
    EXPECT_EQ(Shown(), "");
    screen->BackToPrevMode();
    EXPECT_EQ(screen->CurrentMode(), UiMode::OnCameraRoom);
    EXPECT_EQ(Shown(), "OnCameraRoom");
    EXPECT_TRUE(BasePopupPresenter::IsCamera(UiMode::None)) << "it has all bits";
}

TEST_F(BasePopupPresenterTest, APressCountsOnceAndNotBelowAPopup) {
    EXPECT_FALSE(screen->CheckExistButtonEvent());
    EXPECT_TRUE(screen->CheckExistButtonEvent());
    world.Run(0.4);
    auto* box = MessageBox::ShowMessageBox("?", "");
    box->Open();
    screen->AddPopup(*box);
    // The lock of the first press is over by now, so it is the popup that refuses this one.
    EXPECT_TRUE(screen->CheckExistButtonEvent());
    box->Close();
    world.Run(0.4);
    EXPECT_FALSE(screen->CheckExistButtonEvent());
}

TEST_F(BasePopupPresenterTest, TheFrameworkLastsAsLongAsTheScreen) {
    std::optional<bool> done;
    screen->Start(Change(screen.Get(), UiMode::OnCameraFrontFace, &done));
    // The picture is covered before the session is there.
    EXPECT_EQ(screen->fadeImage->color.a, 1);
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return done.has_value();
    }));
    EXPECT_TRUE(*done);
    EXPECT_EQ(screen->sessions, 1);
    EXPECT_TRUE(screen->Gestures().camera);
    world.Run(1.1);
    EXPECT_EQ(screen->fadeImage->color.a, 0);
    EXPECT_FALSE(Avatar().IsVisible());
    screen->Close();
    // Gone right after Close, while the screen itself still needs time to vanish.
    EXPECT_FALSE(KIVRA::ACApp::Instance());
    world.Run(0.5);
    EXPECT_FALSE(screen);
    EXPECT_TRUE(Avatar().IsVisible());
}

TEST_F(BasePopupPresenterTest, APictureIsCoveredAgainWhileItStillAppears) {
    screen->FadeInUi();
    world.Run(0.5);
    EXPECT_LT(screen->fadeImage->color.a, 1);
    screen->FadeOutUi({0, 0, 0, 1}, 0);
    // Long enough for the rest of the first fade, whose steps must not touch the new cover.
    world.Run(1);
    EXPECT_EQ(screen->fadeImage->color, engine::Color(0, 0, 0, 1));
    screen->FadeInUi();
    world.Run(1.1);
    EXPECT_EQ(screen->fadeImage->color.a, 0);
    EXPECT_FALSE(screen->fadeImage->touchable);
}

TEST_F(BasePopupPresenterTest, MediaThatCantBeEditedAreRefused) {
    const std::string folder = world.Folder();
    ASSERT_TRUE(engine::Files::Write(folder + "/a.gif", "GIF"));
    // The capital ending must count as a film too. Its properties come from the shell's answer,
    // not from this text.
    ASSERT_TRUE(engine::Files::Write(folder + "/a.MOV", "film"));
    int duration = 1999;
    // Holds `duration` by reference, so that setting it to 2000 further down changes the answer.
    world.shell.Answer("getVideoProperty", [&duration](auto) -> engine::ShellValue {
        return R"({"width":4,"height":4,"duration":)" + std::to_string(duration) + "}";
    });
    auto check = BasePopupPresenter::CheckMediaValidation;
    EXPECT_EQ(check(folder + "/none.png"), "CC_ALERT_MEDIA_FILE_NOT_EXIST");
    EXPECT_EQ(check(folder + "/a.gif"), "CC_ALERT_MEDIA_FILE_NOT_SUPPORT");
    EXPECT_EQ(check(folder + "/a.MOV"), "CC_ALERT_MEDIA_FILE_DURATION_TOO_SHORT");
    duration = 2000;
    EXPECT_EQ(check(folder + "/a.MOV"), "");
    world.shell.Answer("getVideoProperty", [](auto) -> engine::ShellValue {
        throw engine::ShellError("the film is damaged");
    });
    // A failing shell has to end as an unsupported file, not as an exception.
    EXPECT_EQ(check(folder + "/a.MOV"), "CC_ALERT_MEDIA_FILE_NOT_SUPPORT");
}

TEST_F(BasePopupPresenterTest, TheStatisticsHearWhatTheCameraAndThenTheEditorDid) {
    using CameraMode = BasePopupPresenter::CameraMode;
    EXPECT_EQ(screen->GetAllAnalytics("camera", false, CameraMode::room).Write(),
              R"({"bg":"ar","useText":false,"trim":false,"useARmoji":false,"mediaType":"photo",)"
              R"("member":"original","mode":"room","musicSource":"quvelo","place":"camera"})");
    screen->AspectRatio = 0.5625F;
    screen->UseTrim = true;
    auto merged = screen->MergeAndGetAllAnalytics(
        "editor", true, R"({"boothId":"a","bg":"color","useText":true,"mode":"action"})");
    // The ratio's name is followed by the number with two digits: 0.5625 gives 0.56.
    EXPECT_EQ(merged["ratio"].Text(), "Original_0.56");
    // The camera's background outlasts the editor's own default, "ar".
    EXPECT_EQ(merged["bg"].Text(), "color");
    EXPECT_EQ(merged["mediaType"].Text(), "video");
    EXPECT_TRUE(merged["trim"].AsBool());
    screen->AnalyticsRatio = "Ratio9To16";
    EXPECT_EQ(screen->MergeAndGetAllAnalytics("editor", true, "")["ratio"].Text(), "9:16");
}

}  // namespace
