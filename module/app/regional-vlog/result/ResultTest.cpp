/*
 * Plays through the editor as a user would, against a service and a phone shell that answer from
 * the test. Open and Make build an editor from a template of that service; the tests then press
 * the panels' buttons, let the world run until something has happened, and look at the film, the
 * panels, the calls to the shell and the events sent. Much of the work goes on over several
 * frames, so a test has to wait between an action and the check of its outcome. Pictures are
 * compared only at chosen moments, with the film paused or sought to a known time where it would
 * otherwise move on.
 */
#include "engine/base/Record.h"
#include "engine/testing/EveryPhone.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/TextField.h"
#include "engine/video/VideoFile.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/QUVELO.GUI/screen/FitDesign.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/camera/booth/BoothMemberSelectController.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/panels/VLogCharacterPresenter.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-vlog/film/FilmItems.h"
#include "module/app/regional-vlog/film/VlogUIBoothEdit.h"
#include "module/app/regional-vlog/result/ClipPanel.h"
#include "module/app/regional-vlog/result/PhotoPanel.h"
#include "module/app/regional-vlog/result/SavePanel.h"
#include "module/app/regional-vlog/result/TextPanel.h"
#include "module/app/regional-vlog/result/VlogResultController.h"
#include "module/app/regional-vlog/service/VLogServer.h"
#include "module/app/regional-vlog/testing/Choice.h"
#include "module/app/regional-vlog/testing/RegionalScreenTest.h"
#include "module/app/world/testing/Catalogue.h"

namespace QuveloHesparo {

namespace {

using Layer = FilmStage::Layer;

// An editor needs a catalogue of the world, permissions and a token before it opens; the
// constructor sees to these for each test. The helpers below make the editor and look at what it
// shows or has recorded.
class ResultTest : public RegionalScreenTest {
protected:
    ResultTest() {
        auto catalogue = engine::Files::Read("host/catalogue.json");
        QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
        world.shell.Answer("checkPermission", "ALLOWED");
        AnswerLater("requestPermission", "onPermission", "ALLOWED");
        QuveloRuntimeSettings::SetAuthToken("token");
    }
    /// The service's template, with each slot filled by the user.
    VlogResultController& Open(const std::string& templateId) {
        // One default choice for each slot of the template, so no slot is left without somebody.
        auto detail = Detail(templateId);
        return Make(detail, std::vector(detail.videoInfo.size(), Choice()));
    }
    VLogContentDetail Detail(const std::string& templateId) {
        VLogContent content;
        // An id that the service doesn't have leaves the content empty.
        for (const engine::Json& each : service.templates)
            if (each["templateId"].Text() == templateId)
                content = engine::FromJson<VLogContent>(each);
        content.SetContent();
        return *RegionalTest::Wait(VLogServer::LoadContentData(content));
    }
    VlogResultController& Make(const VLogContentDetail& detail,
                               const std::vector<VlogChoice>& choices) {
        // The choices set the number of slots: a template with three of them and one choice gives
        // a film with one slot. There may be fewer choices than slots in the detail, but not more.
        std::vector<VlogResultController::Slot> slots;
        for (size_t i = 0; i < choices.size(); ++i)
            slots.push_back({detail.videoInfo[i], choices[i]});
        auto* editor = TemplateFactory::Instantiate<VlogResultController>();
        editor->Open();
        // True means only that the editor was made. Who is in the film may still be loading, or
        // fail to, which some tests below wait for.
        EXPECT_TRUE(RegionalTest::Wait(editor->Make(detail, slots)));
        return *editor;
    }
    /// On the screen now.
    static bool IsTold(const char* key) {
        return std::ranges::any_of(
            TemplateFactory::templateTopCanvas()->GetAllBelow<Toast>(),
            [&](const Toast* toast) { return toast->messageText->text == Localization::Get(key); });
    }
    /// Something brighter than the film's background, in its lower right corner.
    static bool HasWatermark(std::string_view film) {
        engine::Image picture = (*engine::VideoFile::Open(std::string(film)))->Next(true)->image;
        int brightest = 0;
        for (int y = 30; y < 60; ++y) {
            for (int x = 500; x < 600; ++x) {
                // Pixels lie row by row. In a picture 632 wide with four bytes to a pixel, x 500
                // and y 30 is pixel 30 * 632 + 500 = 19460, which begins at byte 77840.
                size_t pixel =
                    size_t(y * picture.width + x) * size_t(BytesPerPixel(picture.format));
                // One channel is enough to tell bright from dark, here the second byte of each
                // pixel.
                brightest = std::max<int>(brightest, picture.pixels[pixel + 1]);
            }
        }
        constexpr int background = 110;
        return brightest > background;
    }
    void ExpectLook(const std::string& name) {
        Wait();
        // Drawing is on for a single step, so that the picture is of this very moment, and off
        // again for the steps that follow.
        world.SetDraws(true);
        world.Step();
        engine::ExpectReadable(name);
        engine::ExpectPicture(world.Picture(),
                              "module/app/regional-vlog/result/pictures/" + name + ".png");
        world.SetDraws(false);
    }
};

// Follows one clip from the selection through a change of its member to the way back, and checks
// that the same booth returns.
TEST_F(ResultTest, WhatIsChangedCanBeTakenBack) {
    auto& editor = Open("1");
    auto& panel = static_cast<ClipPanel&>(*editor.clips);
    // The same clip object stays in the film through all changes; what changes is the booth it
    // holds.
    auto& clip = static_cast<VlogDataInfo&>(*editor.Film().Items(Layer::Clips)[0]);
    // Whatever comes into view is selected; only a tap goes there.
    EXPECT_TRUE(editor.Film().IsPlaying());
    // By then the second clip has come into view, and the strip has followed without stopping the
    // film.
    Until([&] { return editor.Film().Time() > 2.1; });
    EXPECT_EQ(panel.strip->SelectedIndex(), 1);
    EXPECT_TRUE(editor.Film().IsPlaying());
    panel.strip->SetSelectedIndex(0);
    // Selecting alone doesn't move the film. The tap pauses it and goes to the clip's beginning,
    // here 0.
    panel.OnTapped(clip);
    EXPECT_EQ(editor.Film().Time(), 0);
    EXPECT_FALSE(editor.Film().IsPlaying());
    editor.Film().Seek(1);
    ExpectLook("Clips");
    // The back key closes what lies on top alone.
    panel.OnChangeMember();
    Wait();
    ASSERT_TRUE(Top<BoothMemberSelectController>());
    world.Back();
    Wait();
    EXPECT_EQ(Top<VlogResultController>(), &editor);
    EXPECT_TRUE(panel.Object().Active());

    // Kept to compare by address: another pointer means another booth, and the same one later
    // means that the old booth was kept and not made anew.
    auto* before = clip.Booth();
    EXPECT_FALSE(panel.resetBtn->interactable);
    panel.OnChangeMember();
    auto* members = Top<BoothMemberSelectController>();
    ASSERT_TRUE(members);
    QuveloPhotoBoothCharacter me;
    me.userId = "ME";
    members->Close({me});
    // The new booth may be in place before the loading sign goes, so both are waited for.
    Until([&] { return clip.Booth() != before && !Loading::HasLoading(); });
    EXPECT_TRUE(editor.Film().IsPlaying());
    EXPECT_TRUE(panel.resetBtn->interactable);
    EXPECT_TRUE(panel.dressBtn->interactable);
    // A link would ask before it leads away.
    EXPECT_TRUE(editor.HasUnsavedWork());
    editor.OnCancel();
    Wait();
    ASSERT_TRUE(Top<MessageBox>());
    // Cancel in the question means to stay, and the edit has to survive it.
    Top<MessageBox>()->OnCancel();
    Wait();
    EXPECT_TRUE(clip.isOnEdit());
    editor.OnCancel();
    Wait();
    // Now the user agrees to lose the change, and the editor goes on to its save panel.
    Top<MessageBox>()->OnOk();
    Wait();
    EXPECT_EQ(clip.Booth(), before);
    EXPECT_FALSE(editor.HasUnsavedWork());
    EXPECT_TRUE(editor.save->Object().Active());
    editor.OnPlay();
    editor.Film().Seek(1);
    ExpectLook("Save");
}

// Another booth brings other people with it. The statistics have to name the booth as changed but
// not the members, since the user didn't choose those.
TEST_F(ResultTest, StatisticsTellWhatTheUserHasChosen) {
    struct Listener : IQuveloAnalytics {
        explicit Listener(engine::Json& told) : told(told) {}
        void CustomEvent(const std::string& name, const engine::Json& data,
                         AnalyticsType) override {
            if (name == "create_save") told = data;
        }
        engine::Json& told;
    };
    engine::Json told;
    QuveloAnalytics::Add(std::make_unique<Listener>(told));
    auto& editor = Open("1");
    // Times of items are in milliseconds, so the background now ends 0.2 seconds into the film.
    // The other test that records does the same before it saves.
    editor.Film().Items(Layer::Background)[0]->time.off = 200;
    auto& panel = static_cast<ClipPanel&>(*editor.clips);
    const auto& clip = static_cast<VlogDataInfo&>(*editor.Film().Items(Layer::Clips)[0]);
    // The first booth has to be there before it can be changed.
    Until([&] { return clip.Booth() != nullptr; });
    panel.strip->SetSelectedIndex(0);
    panel.OnChangeBooth();
    auto* page = Top<VLogCharacterPresenter>();
    ASSERT_TRUE(page);
    QuveloPhotoBoothCharacter me;
    me.userId = "me";
    // Others come with it, unasked.
    page->OnChosen.Raise(
        {.BoothContent = *Choice("VIDEOBOOTH_TOGETHER").booth, .SelectedCharacters = {me}});
    page->Close();
    // The flag tells that the choice was taken over, the missing loading sign that the new booth
    // is ready.
    Until([&] { return clip.Choice().changes.booth && !Loading::HasLoading(); });
    editor.OnConfirm();
    Wait();
    static_cast<SavePanel&>(*editor.save).OnSave();
    // Only "create_save" is ever written to told, so anything in it means that this event has
    // come.
    Until([&] { return told.Size() > 0; });
    EXPECT_EQ(told["booth"].Text(), "change");
    EXPECT_EQ(told["member"].Text(), "original");
}

// A slot whose booth can't be had costs a message but not the film, as long as somebody else is in
// it.
TEST_F(ResultTest, WhoCantComeLaterIsMissed) {
    auto detail = Detail("1");
    auto& editor = Make(detail, {Choice(), Choice("NOWHERE")});
    Until([] { return IsTold("COMMON_ERROR_NETWORK_OCCURED"); });
    EXPECT_FALSE(editor.IsClosing());
    // The user can fill that slot himself, and wouldn't like to lose it.
    auto& panel = static_cast<ClipPanel&>(*editor.clips);
    panel.strip->SetSelectedIndex(1);
    panel.OnChangeMember();
    ASSERT_TRUE(Top<BoothMemberSelectController>());
    // The unreachable booth is still known by its id, so the user can choose members for that
    // slot.
    EXPECT_EQ(Top<BoothMemberSelectController>()->content.id, "NOWHERE");
}

// If the only slot can't be filled, the message comes first and then the editor closes by itself.
TEST_F(ResultTest, AFilmWithoutAnybodyIsntShown) {
    auto detail = Detail("1");
    // The list is rebuilt from a copy of its own second slot, which is then the only one.
    detail.videoInfo = {detail.videoInfo[1]};
    detail.videoInfo[0].timeOn = 2001;
    // Held by a reference that turns empty with its object; a plain one couldn't tell that the
    // editor is gone.
    engine::Ref<VlogResultController> editor(Make(detail, {Choice("NOWHERE")}));
    Until([] { return IsTold("COMMON_ERROR_NETWORK_OCCURED"); });
    Until([&] { return !editor; });
    EXPECT_FALSE(Loading::HasLoading());
}

// The first half shows that moving a slider isn't yet a change and saving is. The second shows
// that moving a text with the fingers is one too.
TEST_F(ResultTest, NobodyLosesAChangeByATap) {
    auto& editor = Open("1");
    auto& panel = static_cast<ClipPanel&>(*editor.clips);
    // The clip can be cut only once it is loaded, and the button tells when.
    Until([&] { return panel.cutBtn->interactable; });
    panel.OnCut();
    Wait();
    auto* page = Top<VlogUIBoothEdit>();
    ASSERT_TRUE(page);
    page->boothSlider->SetPosition({1, 0});
    Wait();
    EXPECT_FALSE(editor.IsChanged());
    page->OnSave();
    Wait();
    EXPECT_TRUE(editor.IsChanged());

    // Cleared, so that the next mark can come only from the fingers. The texts have to be open for
    // this: only an open panel answers, and the clips' panel has its own answer to the same event.
    editor.SetChanged(false);
    editor.OnTexts();
    editor.Fingers().edited.Raise();
    EXPECT_TRUE(editor.IsChanged());
}

// The detail claims an upright film, yet the size is wide, 748 by 420: the background decides, not
// the flag.
TEST_F(ResultTest, AFilmHasTheShapeOfItsBackground) {
    auto detail = Detail("3");
    detail.data.portrait = true;
    EXPECT_EQ(Make(detail, {Choice()}).Film().Size(), engine::Vector2(748, 420));
}

TEST_F(ResultTest, HeldWideTheFilmStandsBesideItsTools) {
    auto& editor = Open("1");
    // Paused, so that the looks below don't depend on how long the layout took.
    editor.Film().Pause();
    engine::Screen::SetSize(1334, 750);
    // A new screen size alone doesn't lay out the canvas here; the design is fitted by hand after
    // it.
    FitDesign(*TemplateFactory::templateCanvas()->Get<engine::Canvas>(), false);
    ExpectLook("Wide");
    editor.OnTexts();
    static_cast<TextPanel&>(*editor.texts).OnModifyText();
    ExpectLook("WideSheet");
}

/// Also in the first moment, before the sheet is seen.
TEST_F(ResultTest, OnATabletASheetLeavesRoomForTheFilm) {
    auto& editor = Open("1");
    engine::Screen::SetSize(750, 1000);
    FitDesign(*TemplateFactory::templateCanvas()->Get<engine::Canvas>(), true);
    world.Run(0.5);
    static_cast<ClipPanel&>(*editor.clips).OnChangeBooth();
    // Each frame is measured before the step, so frame 0 is the one right after the sheet was
    // asked for. Looking only at the end would miss a film that is squeezed for a moment while the
    // sheet comes in.
    for (int i = 0; i < 30; ++i) {
        EXPECT_GT(engine::UiRect::Of(editor.picture->Object()).Width(), 200) << "frame " << i;
        world.Step();
    }
}

// Both touches fall on one spot. The first confirms the clips; the second meets the save panel
// that has just opened and must not press what stands there. After a wait the same spot works
// again.
TEST_F(ResultTest, ADoubleTapLeadsOnePanelOn) {
    auto& editor = Open("1");
    Wait();
    auto buttons = editor.clips->Object().GetAllBelow<engine::Button>();
    auto done = std::ranges::find(buttons, "Done", [](auto* each) { return each->Object().name; });
    const engine::SceneObject& object = (*done)->Object();
    engine::Rect rect = engine::UiRect::Find(object)->Local();
    // The middle is taken in the button's own space and then brought to the world's: a rect from x
    // -50 with a width of 100 has its middle at 0.
    engine::Vector3 middle(rect.x + rect.width / 2, rect.y + rect.height / 2, 0);
    engine::Vector2 place(object.PointToWorld(middle));
    world.Touch(place);
    world.Touch(place);
    EXPECT_TRUE(editor.save->Object().Active());
    Wait();
    world.Touch(place);
    EXPECT_TRUE(editor.clips->Object().Active()) << "by \"Change\", which stands there";
}

// Goes through the three answers to a text check: allowed, forbidden and none at all. Only an
// allowed text replaces the last confirmed one, and only the missing answer keeps the panel open.
TEST_F(ResultTest, TextsStayOnlyIfTheyMayBeSaid) {
    auto& editor = Open("1");
    editor.OnTexts();
    auto& panel = static_cast<TextPanel&>(*editor.texts);
    SubtitleInfo& info = static_cast<FilmText&>(*editor.Film().Items(Layer::Texts)[0]).Info();
    // Opening the texts has led the film to where the first one begins, half a second in.
    EXPECT_NEAR(editor.Film().Time(), 0.5, 0.001);
    panel.OnModifyText();
    auto* page = Top<DecoSubtitlesPresenter>();
    ASSERT_TRUE(page);
    Wait();
    page->subtitlesInputField->SetText("See you soon");
    page->Save();
    EXPECT_TRUE(editor.HasUnsavedWork());
    ExpectLook("Texts");
    editor.OnConfirm();
    Wait();
    EXPECT_EQ(info.Text, "See you soon");
    EXPECT_TRUE(editor.clips->Object().Active());
    editor.OnTexts();
    // Set directly, past the sheet, since only the check on confirming matters here.
    info.SetText("forbidden");
    editor.OnConfirm();
    Wait();
    // The refused text is gone and the last allowed one is back.
    EXPECT_EQ(info.Text, "See you soon");
    // Nobody has said no to these: they wait for another try.
    editor.OnTexts();
    info.SetText("unanswered");
    // The check now fails instead of saying no, so the text is neither taken nor thrown away.
    service.Refuse("textCheck");
    editor.OnConfirm();
    Wait();
    EXPECT_EQ(info.Text, "unanswered");
    EXPECT_TRUE(panel.Object().Active());
    info.SetText("Never mind");
    editor.OnCancel();
    // No wait is needed before this: the confirmed text is back as soon as cancel returns.
    EXPECT_EQ(info.Text, "See you soon");

    // Nobody loses a changed film by a tap.
    editor.OnConfirm();
    Wait();
    // The texts are confirmed and the save panel is open, so cancel now means leaving the whole
    // editor, which has to be asked.
    editor.OnCancel();
    Wait();
    ASSERT_TRUE(Top<MessageBox>());
    Top<MessageBox>()->OnCancel();
    Wait();
    EXPECT_TRUE(editor.save->Object().Active());
}

// A photo goes into its place, a missing file doesn't drive it out, and the finished film shows it
// without frame or tools.
TEST_F(ResultTest, PhotosGoIntoTheirPlaces) {
    std::string file = "servers/regional/store/sea.jpg";
    // The answer reads file each time it is called, so a new value of file below changes what the
    // next choice brings.
    world.shell.Answer("pickMedia", [&file](std::span<const engine::ShellValue> values) {
        // No photo is larger than the phone can show.
        EXPECT_EQ(values[2].To<int32_t>(), engine::Screen::Height());
        values[5].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onPicked",
                                                                         {true, false, file});
        return engine::ShellValue(true);
    });
    auto& editor = Open("2");
    auto& panel = static_cast<PhotoPanel&>(*editor.photos);
    // The photos come first in this template, and opening them taps the first place, which stops
    // the film there.
    EXPECT_FALSE(editor.Film().IsPlaying());
    // There is nothing to cut before a photo is in the place.
    EXPECT_FALSE(panel.mCurBtn->interactable);
    ExpectLook("Photos");
    panel.PIP_OnOpenPhoto();
    Wait();
    EXPECT_TRUE(panel.mCurBtn->interactable);
    auto& place = *editor.Film().Items(Layer::Photos)[0];
    auto photo = place.Object().Get<engine::Picture>()->texture;
    EXPECT_TRUE(photo);
    // This file doesn't exist. The choice itself succeeds, so it is the loading that has to
    // notice.
    file = "gone.jpg";
    panel.PIP_OnOpenPhoto();
    Wait();
    EXPECT_EQ(place.Object().Get<engine::Picture>()->texture, photo);
    editor.OnConfirm();
    Wait();
    editor.Film().Seek(1);
    ExpectLook("Photo");
}

// The film keeps its own size while the whole is what is played and looked at, on a clock of its
// own.
TEST_F(ResultTest, SomeFilmsAreShownNineTimes) {
    auto& editor = Open("3");
    EXPECT_EQ(editor.Film().Size().x, 748);
    editor.OnConfirm();
    Wait();
    editor.OnPlay();
    editor.Whole().Seek(1);
    ExpectLook("Grid");
    // At its end it begins anew, with its clock.
    editor.Whole().Seek(editor.Whole().Duration() - 0.1);
    editor.OnPlay();
    // It was started 0.1 seconds before its end, so a time below 1 can come only from a new
    // beginning.
    Until([&] { return editor.Whole().Time() < 1; });
}

// One recording has to serve saving, sharing and posting. The test counts the calls that reach the
// phone, then tries posting without an account and posting without an answer.
TEST_F(ResultTest, AFilmIsRecordedOnceThenSavedAndPosted) {
    engine::Json post;
    // While this is false, the upload is noted in post but its callback is never called, as if the
    // other side kept silent.
    bool answers = true;
    world.shell.Answer("onUpload", [&](std::span<const engine::ShellValue> values) {
        post = *engine::Json::Parse(values[0].To<std::string>());
        if (!answers) return engine::ShellValue();
        values[1].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onUploadCallback",
                                                                         {true});
        return engine::ShellValue();
    });
    int saved = 0;
    int shared = 0;
    auto count = [this](const char* method, int* times) {
        // The pointer is copied into the answer, because the answer is called long after count has
        // returned.
        world.shell.Answer(method, [times](auto) {
            ++*times;
            return engine::ShellValue();
        });
    };
    count("saveToCameraRoll", &saved);
    count("android.app.Activity.startActivity", &shared);
    PreferenceUtils::SettingsWatermark().SetValue(true);
    auto& editor = Open("1");
    editor.Film().Items(Layer::Background)[0]->time.off = 200;
    auto& panel = static_cast<SavePanel&>(*editor.save);
    editor.OnConfirm();
    Wait();
    panel.OnSave();
    // The second press comes while the first is still at work and must not save another film;
    // saved is 1 below.
    panel.OnSave();
    Until([&] { return shared > 0 && !Loading::HasLoading(); });
    EXPECT_EQ(saved, 1);
    panel.OnPostFeed();
    Until([&] { return post.Size() > 0; });
    EXPECT_EQ(post[0]["sourceType"].AsInt(), 22);
    EXPECT_EQ(post[0]["hashTag"].Text(), "stage");
    EXPECT_EQ(post[0]["contentWidth"].AsInt(), 632);
    // Posting takes the film that is already recorded, so nothing more is saved.
    EXPECT_EQ(saved, 1);
    EXPECT_TRUE(std::filesystem::exists(std::string(post[0]["contentPath"].Text())));
    EXPECT_TRUE(HasWatermark(post[0]["contentPath"].Text()));
    std::vector<std::string> told;
    for (const engine::Json& event : service.events)
        if (event["e"].Text() == "vlog.confirm.page1")
            told.push_back(event["args"]["button"].AsText() + event["args"]["hashtag"].AsText());
    EXPECT_EQ(told, (std::vector<std::string>{"save", "poststage"}));

    // Who isn't signed in posts it right after signing up, or not at all.
    auto& prompt = RegistrationRecommendController::OpenDefault("", "", false);
    // Signs the user in or not before the prompt tells that it closes, since whoever waits for the
    // closing looks at that state.
    auto closePrompt = [&](bool isSignedIn) {
        QuveloUserInfo::Instance().isRegistered = isSignedIn;
        prompt.OnPopupClosing.Raise();
        Wait();
    };
    for (bool signsUp : {false, true}) {
        QuveloUserInfo::Instance().isRegistered = false;
        post = {};
        panel.OnPostFeed();
        Wait();
        closePrompt(signsUp);
        // A second closing, this time signed in. If the first was a refusal, the post must have
        // been given up then and must not go out now.
        closePrompt(true);
        EXPECT_EQ(post.Size() > 0, signsUp);
    }

    // A post without an answer keeps nobody from saving. Once the user is heard again, it can be posted again.
    answers = false;
    auto posts = [&] {
        post = {};
        panel.OnPostFeed();
        Wait();
        return post.Size() > 0;
    };
    EXPECT_TRUE(posts());
    // The post before it still has no answer, so another one is held back.
    EXPECT_FALSE(posts());
    shared = 0;
    panel.OnSave();
    Until([&] { return shared > 0; });
    // Time alone isn't all: the touch after it is the user being heard again, and only then is the
    // next post expected to go out.
    world.Run(3);
    world.Touch({1, 1});
    EXPECT_TRUE(posts());
}

}  // namespace

}  // namespace QuveloHesparo
