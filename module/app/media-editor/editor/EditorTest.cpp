/*
 * Drives the editors from opening to saving, posting or leaving, with a simulated shell and web,
 * and checks what a user would see or keep. Tests on EditTest work with a bare stage and compare
 * what is saved with it; those on EditorTest open whole editors through the real opening calls.
 * Time passes in steps of the test world, so a step has to run before watches, animations and
 * loading show their effect. Answers of the shell and the web are set before the action that asks
 * for them.
 */
#include "engine/assets/Resources.h"
#include "engine/base/DiskRoom.h"
#include "engine/device/Keyboard.h"
#include "engine/graphics/Light.h"
#include "engine/video/VideoFile.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/photo/QuveloBooth.h"
#include "module/app/camera/ar/ARBoothContent.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/HeldClock.h"
#include "module/app/media-editor/decoration/PlacedAvatars.h"
#include "module/app/media-editor/decoration/Stickers.h"
#include "module/app/media-editor/editor/EditPresenter.h"
#include "module/app/media-editor/editor/EditSaver.h"
#include "module/app/media-editor/editor/ProfileEditPresenter.h"
#include "module/app/media-editor/music/DecoMusicItem.h"
#include "module/app/media-editor/panels/DecoBackgroundPresenter.h"
#include "module/app/media-editor/panels/DecoBorderPresenter.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/panels/DecoVolumePresenter.h"
#include "module/app/media-editor/testing/EditTest.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/world-network/lobby/WorldLobby.h"

namespace {

// The sticker begins at half of the two seconds, so at 1 s. The trim starts at 0.5 s, which puts
// frame 10 at 0.83 s, before the sticker, and frame 20 at 1.17 s, when it is there.
TEST_F(EditTest, AStickerIsSavedWhenItIsShown) {
    EditStage& stage = OpenVideo(2);
    DecoModel sticker = Sticker({0, 0});
    sticker.TrimBegin = 0.5F;
    ASSERT_TRUE(Finish(stage.Show({.trim = {0.5, 1.5}, .items = {sticker}})));
    // A moment that is neither end of the trim, so that finding the clock there again proves the
    // save has put it back.
    KivraAdapter::Get<IVideoController>()->ShowAt(0.7);
    auto saved = Finish(EditSaver::Save(stage));
    ASSERT_TRUE(saved) << saved.Error().text;
    EXPECT_NEAR(KivraAdapter::Get<IVideoController>()->Time(), 0.7, 1e-6);

    auto film = engine::VideoFile::Open(saved->file.string());
    ASSERT_TRUE(film);
    std::vector<bool> isRed;
    while (auto frame = (*film)->Next(true)) {
        engine::Color32 middle = At(frame->image, 36, 48);
        // Limits instead of an exact red, because compressing a film shifts its colours a little.
        isRed.push_back(middle.r > 200 && middle.g < 60);
    }
    // One second of trim at 30 frames a second.
    ASSERT_EQ(isRed.size(), 30U);
    EXPECT_FALSE(isRed[10]);
    EXPECT_TRUE(isRed[20]);
}

/// Mean difference of their colours, of 255.
double Difference(const engine::Image& one, const engine::Image& other) {
    // Pictures of different sizes have no pixels in common and count as the greatest difference
    // there is.
    if (one.pixels.size() != other.pixels.size()) return 255;
    double sum = 0;
    for (size_t i = 0; i < one.pixels.size(); ++i) {
        // The fourth byte of a pixel is alpha and doesn't count as colour.
        if (i % 4 != 3) sum += std::abs(int(one.pixels[i]) - int(other.pixels[i]));
    }
    // The size includes alpha, so the mean is brought back to three colours: a single pixel that
    // is off by 30 in each gives 90 / 4 * 4 / 3 = 30.
    return sum / double(one.pixels.size()) * 4 / 3;
}

// Ten seconds of sound in one channel, 80000 samples at 8000 a second: longer than the film it is
// saved with.
engine::Shared<engine::SoundClip> Tone() {
    std::vector<float> samples(80000);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = 0.5F * std::sin(float(i) * 0.3F);
    return engine::Make<engine::SoundClip>(std::move(samples), 1, 8000);
}

// Takes pictures of the stage at three moments and compares them with the same frames of the saved
// film. Words in four scripts, a filter, a frame, an avatar and music take part, so anything drawn
// differently while saving shows up.
TEST_F(EditTest, WhatIsSavedIsWhatWasShown) {
    EditStage& stage = OpenVideo(4);
    stage.shorterSide = 360;
    std::vector<DecoModel> items{Sticker({-300, 0})};
    const std::pair<const char*, engine::Vector2> words[] = {{"Sunday", {-200, 560}},
                                                             {"일요일", {200, 560}},
                                                             {"الأحد", {-330, -560}},
                                                             {"воскресенье", {130, -560}}};
    for (const auto& [text, place] : words) {
        items.push_back(Text(text));
        items.back().position = {place.x, place.y, 0};
    }
    // Half of four seconds puts the sticker's start at 2 s. Of the three moments compared, it is
    // to be seen in the last one alone.
    items[0].TrimBegin = 0.5F;
    auto noir = engine::Resources::Load<engine::Texture>("editor/filters/NOIR");
    ASSERT_TRUE(Finish(stage.Show({.filter = {"LUT_NOIR", noir},
                                   .frame = {"Ratio1To1", -20, "COLOR_ff8800ff"},
                                   .trim = {0.5, 3.5},
                                   .items = items})));
    auto booth = Finish(ContentsUtils::FindBoothContent("VIDEOBOOTH_DANCE"));
    auto avatar = Finish(PlacedAvatars::Put(
        {.BoothContent = *booth,
         .SelectedCharacters = {{.userId = "me", .characterId = "mina", .name = "Mina"}}}));
    ASSERT_TRUE(avatar);
    PlacedAvatars::Notify(*avatar);
    DecoMusicItem::Apply(QuveloContent::Default("BGM_TONE", {}), "Tone", Tone());
    Wait();
    std::map<int, engine::Image> shown;
    for (int frame : {3, 40, 85}) {
        // Frame n lies n / 30 s after the begin of the trim: frame 40 is at 0.5 + 1.33 = 1.83 s,
        // frame 85 at 3.33 s.
        stage.ShowAt(0.5 + frame / 30.0);
        Wait();
        shown[frame] = Picture();
    }
    auto saved = Finish(EditSaver::Save(stage));
    ASSERT_TRUE(saved) << saved.Error().text;

    auto film = engine::VideoFile::Open(saved->file.string());
    ASSERT_TRUE(film);
    int count = 0;
    while (auto frame = (*film)->Next(true)) {
        // A mean difference below 4 of 255 is put down to compression; a thing missing or out of
        // place should give more.
        if (shown.contains(count)) EXPECT_LT(Difference(shown[count], frame->image), 4) << count;
        ++count;
    }
    // Three seconds from 0.5 to 3.5, at 30 frames each.
    EXPECT_EQ(count, 90);
    engine::ExpectPicture(shown[85], "module/app/media-editor/editor/pictures/Film.png");
    auto sound = engine::SoundClip::Open(*engine::Files::Read(saved->file));
    ASSERT_TRUE(sound);
    // The tone would go on for ten seconds, so its length shows that the sound was cut together
    // with the pictures.
    EXPECT_NEAR((*sound)->Length(), 3, 0.2);
}

class EditorTest : public EditTest {
protected:
    EditorTest() { hold.reset(); }
    // A photo of 300 by 400 whose colours change across and down, so that a shifted or turned one
    // would look different. The values stay within a byte: red runs from 90 to 189, green from 120
    // to 219.
    std::string SavePhoto() {
        engine::Image photo(300, 400);
        for (int y = 0; y < photo.height; ++y) {
            for (int x = 0; x < photo.width; ++x) {
                uint8_t* pixel = &photo.pixels[size_t(y * photo.width + x) * 4];
                pixel[0] = uint8_t(90 + x / 3);
                pixel[1] = uint8_t(120 + y / 4);
                pixel[2] = 210;
                pixel[3] = 255;
            }
        }
        auto file = world.Folder() / "photo.png";
        (void)engine::Files::Write(file, engine::EncodePng(photo));
        return file.string();
    }
    /// A photo from the gallery, in its editor.
    EditPresenter& OpenEditor(bool tellsShell = false) {
        // A readable photo is handed back within the call of OpenGallery, so the pointer is set
        // before it is used below.
        EditPresenter* editor = nullptr;
        EditPresenter::OpenGallery(
            SavePhoto(), "", [&](Popup* made) { editor = dynamic_cast<EditPresenter*>(made); });
        // The shell hears of the back key only in tests that want to count that.
        editor->NativeProxyBackKeyDownDisable = !tellsShell;
        return Show(*editor);
    }
    /// Until its picture can be seen.
    EditPresenter& Show(EditPresenter& editor) {
        editor.Open();
        // The preview becomes active in ShowPreview, which for a booth comes after loading; that
        // makes it the sign to wait for.
        Until([&] { return editor.previewImage->Object().Active(); });
        // Lets the screen finish appearing, because tools don't open before that.
        world.Run(1.5);
        Loaded();
        return editor;
    }
    /// Where the preview shows a thing.
    static engine::Vector2 OnScreen(const EditPresenter& editor, const engine::SceneObject& thing) {
        const engine::Camera& eye = KivraAdapter::Get<IRenderController>()->ArCamera();
        // The camera gives a share from 0 to 1. Less a half it counts from the picture's middle,
        // as the preview's own places do: in a picture 600 wide, a share of 0.75 lies 150 to the
        // right.
        engine::Vector2 share(eye.ToViewport(thing.Position()));
        const engine::UiRect& shown = editor.previewImage->Rect();
        engine::Vector2 place = (share - 0.5F) * shown.Size();
        return engine::Vector2(editor.previewImage->Object().PointToWorld({place, 0}));
    }
    EditPresenter& OpenBooth(const std::string& id) {
        auto found = Finish(ContentsUtils::FindBoothContent(id));
        return Show(*EditPresenter::OpenBooth(
            *found, {{.userId = "me", .characterId = "mina", .name = "Mina"}}, "party"));
    }
};

// Goes the whole way of a photo: two things are placed, one is dragged and one thrown away, then
// the rest is saved to the album and the shell is handed the file.
TEST_F(EditorTest, APhotoIsDecoratedAndSaved) {
    world.http.Answer("https://api/ActionRequest_v3", R"({"isSuccess":true})");
    world.shell.Answer("java.io.File.toString", world.Folder().string());
    EditPresenter& editor = OpenEditor();
    auto asset = Finish([]() -> engine::RoutineOf<QuveloAssetRequest::RequestResult> {
        co_return *co_await QuveloAssetRequest::Create("editor/stickers/SMILE");
    }());
    engine::SceneObject& sticker = Stickers::Create({}, asset);
    DecoObjects::Place(sticker);
    // Zero seconds mark a sticker that stands still, so GiveTimeFor leaves the photo without a
    // duration and the save makes a picture, not a film.
    sticker.Add<DecoItemObserver>().Notify(DecoModel::DecoType::ImageSticker, "", 0);
    engine::SceneObject& text =
        Stickers::CreateText({1, 1, 1, 1}, {1, 0.4F, 0.5F, 1}, "Sunday 일요일");
    DecoObjects::Place(text);
    text.Add<DecoItemObserver>().Notify(DecoModel::DecoType::TextSticker, "Sunday");
    world.Run(0.5);
    EXPECT_TRUE(editor.AskConfirmBack);
    ExpectLook("module/app/media-editor/editor", "Editor");

    // The loop ends upright again, so the rest of the test goes on with the usual layout.
    for (auto side : {engine::Orientation::LandscapeLeft, engine::Orientation::Portrait}) {
        QuveloScreen::SetOrientation(side);
        Wait();
        // Asked anew for each side, because turning the phone moves and resizes the preview.
        const engine::Vector2 from = OnScreen(editor, text);
        const engine::Vector2 way(60, -90);
        world.Drag(from, from + way);
        // The text has to stay under the finger at whatever scale the preview has; six pixels of
        // leeway are allowed.
        EXPECT_LT(glm::distance(OnScreen(editor, text), from + way), 6) << "below the finger";
        EXPECT_EQ(editor.Gestures().Selected(), text.Get<ContentTransformBase>());
    }

    const auto* trash = editor.Object().Child("Safe/Room/TrashBar/Trash");
    // Dropping the sticker on the trash has to remove it from the manager's list too, which leaves
    // the text as the one item.
    world.Drag(OnScreen(editor, sticker), engine::Vector2(trash->Position()));
    ASSERT_EQ(DecoItemManager::DecoItems().size(), 1U);

    editor.OnSave();
    // The flag falls once the changes are kept. The file is waited for separately below.
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return !editor.AskConfirmBack;
    }));
    EXPECT_EQ(editor.CurrentMode(), BasePopupPresenter::UiMode::OnGalleryEditor);
    std::filesystem::path saved;
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        // The album may not exist yet. With an error code the iterator comes out empty then,
        // instead of throwing, and the wait goes on.
        std::error_code missing;
        for (const auto& file : std::filesystem::directory_iterator(
                 NativeCameraRoll::CameraRollPath("QUVELO"), missing))
            saved = file.path();
        return !saved.empty();
    }));
    auto picture = engine::DecodeImage(*engine::Files::Read(saved));
    // The shape is compared, not the size: 300 by 400 is 3 to 4, however large the saved picture
    // is.
    EXPECT_EQ(picture->width * 4, picture->height * 3);
    auto isShared = [&](const std::string& call) {
        return call == "java.io.File.new(\"" + saved.string() + "\")";
    };
    std::vector<std::string> calls;
    Until([&] {
        // Calls are gathered over the rounds, so the one looked for counts whichever round it came
        // in.
        std::ranges::move(world.shell.Calls(), std::back_inserter(calls));
        return std::ranges::any_of(calls, isShared);
    });
    editor.Close();
    world.Run(1);
}

// A shot counts as unsaved though nothing was changed on it. Back still drops it at once, also
// after a post that the user called off.
TEST_F(EditorTest, OnlyTheArrowDropsWhatWasJustTakenWithoutAQuestion) {
    world.shell.Answer("isRestriction", false);
    world.shell.Answer("canPlay", true);
    bool isBack = false;
    world.shell.Answer("onUpload", [&isBack](Values values) {
        // The last value is the handler through which the shell answers, and false says that
        // nothing was posted.
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onUploadCallback",
                                                                             {false});
        isBack = true;
        return engine::ShellValue();
    });
    EditPresenter& editor = OpenEditor();
    EXPECT_FALSE(editor.HasUnsavedWork()) << "it lies in the gallery";
    // Only the place differs from the check before: a gallery photo is kept already, one from the
    // camera isn't.
    editor.Place = "camera";
    EXPECT_TRUE(editor.HasUnsavedWork());
    // Who thinks better of posting it has changed nothing.
    editor.OnPosting();
    // The shell has to have answered first, or Back would come in the middle of the posting.
    Until([&] { return isBack; });
    world.Run(0.5);
    editor.Back();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(EditorTest, ANewPhotoThatFoundNoRoomIsntDroppedWithoutAQuestion) {
    world.shell.Answer("java.io.File.toString", world.Folder().string());
    EditPresenter& editor = OpenEditor();
    editor.Place = "camera";
    const std::filesystem::path album = NativeCameraRoll::CameraRollPath("QUVELO");
    // A plain file under the album's name keeps the folder from being made, which lets the save
    // fail without a full disk.
    ASSERT_TRUE(engine::Files::Write(album, std::string_view("no folder")));
    world.Expect("not saved");
    editor.OnSave();
    Until([] { return Toast::IsAnyToastShowing(); });
    world.Run(0.5);
    // The failed save has left the photo unsaved, so the key brings up the question instead of
    // closing.
    world.Back();
    world.Run(1);
    auto* question = dynamic_cast<MessageBox*>(Popup::ActivePopup());
    ASSERT_TRUE(question);
    // Cancel keeps the editor. With the obstacle gone, a second save has to succeed in the same
    // editor, and after it nothing is asked any more.
    question->OnCancel();
    world.Run(1);
    engine::Files::Delete(album);
    editor.OnSave();
    Until([&] { return !editor.HasUnsavedWork(); });
    Loaded();
    editor.Back();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

// A post that fails for want of room is no change of mind: Back asks here, while it drops the shot
// unasked after a post the user called off.
TEST_F(EditorTest, NorIsOneThatFoundNoRoomToBePosted) {
    world.shell.Answer("isRestriction", false);
    world.shell.Answer("canPlay", true);
    EditPresenter& editor = OpenEditor();
    editor.Place = "camera";
    // All that can be loaded again has gone already.
    engine::DiskRoom::Make(uint64_t(1) << 62);
    // With no room left, the file for the post can't be written, and a toast tells so.
    engine::detail::SetDiskRoom(0);
    editor.OnPosting();
    Until([] { return Toast::IsAnyToastShowing(); });
    // Taken back as soon as the failure was told, so the pretended shortage doesn't reach what
    // follows.
    engine::detail::SetDiskRoom(-1);
    world.Run(0.5);
    editor.Back();
    world.Run(1);
    EXPECT_TRUE(dynamic_cast<MessageBox*>(Popup::ActivePopup()));
}

// Follows a video booth through what is different there: dragging moves the booth's own camera,
// the avatar can't be deleted, and closing the music tool leads to another hint.
TEST_F(EditorTest, ABoothIsMovedByItsAvatar) {
    EditPresenter& editor = OpenBooth("VIDEOBOOTH_DANCE");
    auto* video = KivraAdapter::Get<IVideoController>();
    // The length comes with the booth; nothing was added that could have given it time.
    EXPECT_GE(video->Duration(), 5);
    EXPECT_EQ(editor.Object().Get<EditStage>()->Frame().ratio, "Ratio3To4");
    KivraAdapter::Get<IBgController>()->SetBackground(Backdrop::Of({1, 0.8F, 0.85F, 1}));
    editor.Object().Get<EditStage>()->ShowAt(1);
    CameraTest::ExpectLook("module/app/media-editor/editor", "Booth");

    auto placed = KivraAdapter::Get<IPlacementController>()->ArObjectsOnPlane();
    const engine::Camera& eye = *placed[0]->Booth()->MainCamera();
    world.Drag({375, 800}, {375, 900});
    // A drag of 100 shifts the booth's camera by about a tenth the other way, which moves the
    // picture along with the finger.
    EXPECT_NEAR(eye.shift.y, -0.1F, 0.03F);
    EXPECT_TRUE(editor.AskConfirmBack);
    world.Touch({375, 900});
    world.Run(0.1);
    // The avatar belongs to the booth's own space, so it can be selected while the delete button
    // stays hidden.
    EXPECT_TRUE(editor.Gestures().Selected());
    EXPECT_FALSE(editor.deleteButton->Active()) << "nothing would be left";
    {
        // The block's end releases the clock, and with it the booth's camera has to be switched on
        // again.
        HeldClock saving(*editor.Object().Get<EditStage>());
        saving.ShowAt(1);
        EXPECT_FALSE(eye.Enabled()) << "whoever saves draws it";
    }
    EXPECT_TRUE(eye.Enabled());

    // With music in the edit, closing its tool makes ConnectGuides show the hint about volumes,
    // because this is a booth; a photo would get the one about decorating.
    DecoMusicItem::Apply(QuveloContent::Default("BGM_TONE", {}), "Tone", Tone());
    editor.timeline->OpenTool(DecoModel::DecoType::Music);
    editor.timeline->CloseTool();
    EXPECT_TRUE(editor.Object().Child("Guides/CC_TUTORIAL_EDIT_VOLUME"));
    editor.Close();
    world.Run(1);
}

// The tool is pressed right after Open, with no step of time between, so the screen is still
// appearing. No popup comes of it, and OnBackground returns before it touches the timeline.
TEST_F(EditorTest, AToolThatIsStillAppearingDoesntOpen) {
    EditPresenter* editor = nullptr;
    EditPresenter::OpenGallery(SavePhoto(), "",
                               [&](Popup* made) { editor = dynamic_cast<EditPresenter*>(made); });
    editor->Open();
    editor->OnBackground();
    EXPECT_FALSE(editor->CurrentPopup());
}

// Choosing other members has to renew the small pictures in the timeline too, not the preview
// alone.
TEST_F(EditorTest, TheFilmsStripShowsWhoTakesPartNow) {
    EditPresenter& editor = OpenBooth("VIDEOBOOTH_DANCE");
    const auto& strip = *editor.timeline->videoThumbnailPresenter;
    Until([&strip] { return !strip.Thumbnails().empty(); });
    // Kept by value, to be compared with what the strip holds later.
    const auto before = strip.Thumbnails().front();
    // Stands for the user's choice in the shell's selector, and has to be in place before
    // OnMembers asks for it.
    Tell("openCharacterSelector", "onOpenCharacterSelectorCallback", [](auto) {
        return std::string(R"({"characters":[{"userId":"kim","characterId":"kim","name":"Kim"}]})");
    });
    editor.Object().Get<BoothLoading>()->OnMembers();
    Until([&] { return strip.Thumbnails().front() != before; });
    // Emptiness is asked first, so nothing is read from an empty list.
    EXPECT_FALSE(editor.Members.empty() || editor.Members[0].userId != "kim");
    editor.Close();
    world.Run(1);
}

// Back is pressed twice in the middle of loading, once for a film and once for a booth. Both times
// the editor has to go without a message, though its loading was broken off.
TEST_F(EditorTest, WhoeverCameByMistakeLeavesBeforeAllIsThere) {
    // What the shell says about the film: 4000 milliseconds fit the four seconds that MakeFilm
    // makes.
    world.shell.Answer("getVideoProperty", [](auto) -> engine::ShellValue {
        return R"({"width":72,"height":96,"duration":4000})";
    });
    auto booth = Finish(ContentsUtils::FindBoothContent("VIDEOBOOTH_DANCE"));
    EditPresenter::OpenGallery(MakeFilm(4).string(), "", [](Popup* film) { film->TryOpen(); });
    ASSERT_TRUE(world.RunUntil([] { return Loading::HasLoading(); }));
    world.Back();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0) << "nor is anything told";

    EditPresenter& editor = *EditPresenter::OpenBooth(
        *booth, {{.userId = "me", .characterId = "mina", .name = "Mina"}}, "");
    editor.Open();
    // Here the press comes later than for the film: the stage exists already, but the booth is
    // still loading, so a half-built editor has to close as well.
    ASSERT_TRUE(world.RunUntil([&] { return editor.Object().Get<EditStage>() != nullptr; }));
    ASSERT_TRUE(Loading::HasLoading());
    world.Back();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

// Ten seconds of duration make a film of a photo booth. Its avatars mustn't start to move with the
// clock, so half a second later the picture has to be nearly the same.
TEST_F(EditorTest, APhotoBoothKeepsItsPoseInAFilm) {
    EditStage& stage = *OpenBooth("PHOTOBOOTH_FRIENDS").Object().Get<EditStage>();
    KivraAdapter::Get<IVideoController>()->SetDuration(10);
    stage.ShowAt(0);
    const engine::Image before = Picture();
    stage.ShowAt(0.5);
    EXPECT_LT(Difference(before, Picture()), 0.1);
}

// The booth knows its notice by id alone. The notice arrives after the booth was fetched, yet has
// to be found by the time the editor shows it.
TEST_F(EditorTest, ABoothShowsANoticeThatCameAfterIt) {
    QuveloBoothContent booth = *Finish(ContentsUtils::FindBoothContent("PHOTOBOOTH_01"));
    booth.content->popup = "night";
    QuveloNotices::SetNotices(R"({"popups":[{"id":"night","title":"Best at night"}]})");
    Show(*EditPresenter::OpenBooth(booth, {{.userId = "me", .characterId = "mina", .name = "Mina"}},
                                   ""));
    Until([] { return dynamic_cast<MessageBox*>(Popup::ActivePopup()) != nullptr; });
    EXPECT_EQ(dynamic_cast<MessageBox&>(*Popup::ActivePopup()).titleTextUI->text, "Best at night");
}

TEST_F(EditorTest, TheHintAboutDecorationsGoesWithTheFirstOne) {
    constexpr const char* hint = "CC_TUTORIAL_EDIT_DECORATE";
    for (const char* tool : {"Stickers", "Words", "Avatars"}) {
        // Zero makes the hint count as unseen. Otherwise the first round would use it up, and the
        // later ones would have nothing to close.
        NativePreference::SetInt(hint, 0);
        EditPresenter& editor = OpenEditor();
        EXPECT_TRUE(editor.guideBox->Object().Child(hint)) << tool;
        const auto* button = editor.timeline->toolRow->Object().Child(tool);
        // A real touch on the row's button, so the way from the button to the tool is tried as
        // well.
        world.Touch(engine::Vector2(button->Position()));
        world.Run(0.1);
        EXPECT_FALSE(editor.guideBox->Object().Child(hint)) << tool;
        editor.Close();
        world.Run(1);
    }
}

// The shot brings along where a face was found: 0.35 to 0.65 across and 0.5 to 0.8 in height, as
// shares of the picture. OpenShot passes that on, and an avatar added later has to keep clear of
// it.
TEST_F(EditorTest, NobodyIsAddedInFrontOfWhoeverThePhotoShows) {
    const engine::Rect seen{0.35F, 0.5F, 0.3F, 0.3F};
    QuveloCameraController::Shot shot{.media = engine::Make<engine::Texture>(300, 400),
                                      .place = "camera"};
    shot.former.faces = {seen};
    Show(dynamic_cast<EditPresenter&>(*EditPresenter::OpenShot(shot)));
    auto booth = Finish(ContentsUtils::FindBoothContent("PHOTOBOOTH_01"));
    auto added = Finish(PlacedAvatars::Put(
        {.BoothContent = *booth, .SelectedCharacters = {{.userId = "me", .characterId = "mina"}}}));
    // The head is measured, and by two rules: outside the face, yet inside the picture. Without
    // the second one, an avatar pushed out of sight would pass.
    const auto* head = added->Booth()->Avatar(0)->Bone("head");
    const engine::Camera& eye = KivraAdapter::Get<IRenderController>()->ArCamera();
    const engine::Vector2 place(eye.ToViewport(head->Position()));
    EXPECT_FALSE(seen.Contains(place)) << place.x;
    EXPECT_TRUE(engine::Rect(0, 0, 1, 1).Contains(place));
}

// The picture of a photo booth can't be drawn once and kept. Light that changes after loading has
// to show in its pixels one step later.
TEST_F(EditorTest, ABoothsPhotoShowsALightThatComesLater) {
    OpenBooth("PHOTOBOOTH_01");
    auto placed = KivraAdapter::Get<IPlacementController>()->ArObjectsOnPlane();
    // Reads the booth's own picture, not the preview, so the change can't come from anything
    // around it.
    auto seen = [&] { return placed[0]->BaseGo->Get<ARBoothContent>()->Picture()->Read().pixels; };
    const auto before = seen();
    engine::Light::SetAmbient({1, 0, 0, 1});
    world.Step();
    EXPECT_TRUE(seen() != before);
}

TEST_F(EditorTest, WhatAPopupHasAppliedIsAChange) {
    EditPresenter& editor = OpenEditor();
    engine::SceneObject& text = Stickers::CreateText({1, 1, 1, 1}, {}, "Sunday");
    DecoObjects::Place(text);
    text.Add<DecoItemObserver>().Notify(DecoModel::DecoType::TextSticker, "Sunday");
    world.Run(0.5);
    // As after a save.
    editor.AskConfirmBack = false;
    // Placing the text has selected it, so this first touch is already one on the chosen thing,
    // which is what ChangeTapped wants before it opens the popup.
    world.Touch(OnScreen(editor, text));
    world.Run(1);
    auto* words = dynamic_cast<DecoSubtitlesPresenter*>(editor.CurrentPopup());
    ASSERT_TRUE(words) << "a tap on the chosen text";
    words->subtitlesInputField->SetText("Monday");
    // Saving gives the popup a result, and the listener from AddPopup raises the flag as it
    // closes. Cancelled, it would have none.
    words->Save();
    EXPECT_TRUE(editor.AskConfirmBack);

    DecoMusicItem::Apply(QuveloContent::Default("BGM_TONE", {}), "Tone", Tone());
    world.Run(1);
    Wait();
    editor.AskConfirmBack = false;
    // A volume changes nothing that can be seen, so the flag has to come from the popup's result
    // and not from the picture.
    editor.OnVolume();
    world.Run(1);
    auto* volume = dynamic_cast<DecoVolumePresenter*>(editor.CurrentPopup());
    ASSERT_TRUE(volume);
    volume->musicSlider->SetValue(0.3F);
    volume->Save();
    EXPECT_TRUE(editor.AskConfirmBack);
    editor.Close();
    world.Run(1);
}

// A profile editor keeps one shape and hands its file to the shell.
TEST_F(EditorTest, AProfilePictureIsSquareAndGoesToTheShell) {
    auto found = Finish(ContentsUtils::FindBoothContent("PHOTOBOOTH_01"));
    EditPresenter& editor = Show(*ProfileEditPresenter::OpenBooth(*found));
    CameraTest::ExpectLook("module/app/media-editor/editor", "Profile");
    editor.OnBorder();
    world.Run(1);
    auto* frame = dynamic_cast<DecoBorderPresenter*>(editor.CurrentPopup());
    ASSERT_TRUE(frame);
    auto isOffered = [](const auto& shape) { return shape->Object().Active(); };
    // Shapes that aren't offered are inactive but still in the list, so the active ones are
    // counted.
    EXPECT_EQ(std::ranges::count_if(frame->ratios, isOffered), 1);
    frame->Cancel();
    world.Run(1);
    std::string file;
    // The first value is the path of the saved file; the wait below ends when it has come.
    world.shell.Answer("onSave", [&file](Values values) {
        file = values[0].To<std::string>();
        return engine::ShellValue();
    });
    editor.OnSave();
    Until([&] { return !file.empty(); });
    auto picture = engine::DecodeImage(*engine::Files::Read(file));
    EXPECT_EQ(picture->width, picture->height);
    // The side is fixed, whatever size the preview has on the screen.
    EXPECT_EQ(picture->width, 1024);
    // A pixel by the corner that isn't see-through shows that the ground reaches to the edge.
    EXPECT_EQ(At(*picture, 2, 2).a, 255);
    world.Run(1);
    // Saving is the end here: the editor closes by itself.
    EXPECT_EQ(Popup::PopupCount(), 0);
}

// Tries a photo before and after it becomes a film: taps lead into full screen and back, then a
// moving sticker brings a duration, and at last the editor is closed in the middle of a save.
TEST_F(EditorTest, APhotoIsAFilmOnceSomethingMovesOnIt) {
    EditPresenter& editor = OpenEditor();
    // This touch lands outside the area that the gestures get from PreviewOnScreen, so it isn't a
    // tap on nothing and the mode stays.
    world.Touch({375, 1500});
    Wait();
    EXPECT_EQ(editor.CurrentMode(), BasePopupPresenter::UiMode::OnGalleryEditor)
        << "beside the picture";
    for (auto mode :
         {BasePopupPresenter::UiMode::OnFullScreen, BasePopupPresenter::UiMode::OnGalleryEditor}) {
        // The same tap is made twice: the first leads into full screen, the second out again.
        world.Touch({375, 900});
        Wait();
        EXPECT_EQ(editor.CurrentMode(), mode);
    }
    auto& beating = engine::SceneObject::Create("BEATING");
    beating.Add<engine::Picture>();
    DecoObjects::Place(beating);
    // The 2 stands for two seconds of movement, which makes GiveTimeFor act: the photo gets 60
    // seconds, of which 60 * 0.33 = 19.8 are used.
    beating.Add<DecoItemObserver>().Notify(DecoModel::DecoType::ImageSticker, "", 2);
    Wait();
    EXPECT_EQ(editor.Gestures().Selected(), beating.Get<ContentTransformBase>());
    const DecoItem& item = *DecoItemManager::Find(beating);
    // Three rounds of two seconds are 6 of 60 seconds, so the item's line ends at a tenth.
    EXPECT_EQ(item.LoopCount, 3);
    EXPECT_FLOAT_EQ(item.TrimEnd, 0.1F);
    auto* video = KivraAdapter::Get<IVideoController>();
    EXPECT_EQ(video->Duration(), 60);
    EXPECT_NEAR(video->trim.end, 19.8, 0.1);
    // Closed while it is saved, it leaves nothing that tells how far it is.
    video->trim = {0, 2};
    editor.OnSave();
    auto progress = [] { return engine::Scenes::All<ProgressToast>().size(); };
    // The save has to be under way before the editor is closed, or there would be no progress to
    // clear away.
    EXPECT_TRUE(world.RunUntil([&] { return progress() > 0; }));
    editor.Close();
    world.Run(1);
    EXPECT_EQ(progress(), 0);
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(EditorTest, PopupsStandBesideThePicture) {
    EditPresenter& editor = OpenEditor();
    editor.OnBorder();
    world.Run(1);
    auto* popup = dynamic_cast<DecoBorderPresenter*>(editor.CurrentPopup());
    ASSERT_TRUE(popup);
    // Picks another shape, so that Cancel has something to take back and the look shows a frame
    // that isn't the original one.
    popup->ratios[4]->SetOn(true);
    ExpectLook("module/app/media-editor/editor", "Frame");
    popup->Cancel();
    world.Run(1);
    EXPECT_EQ(editor.Object().Get<EditStage>()->Frame().ratio, "Original");
    EXPECT_FALSE(editor.AskConfirmBack) << "nothing has changed";
    editor.Close();
    world.Run(1);
}

TEST_F(EditorTest, OnALyingTabletThePictureIsAsLargeAsThereIsRoom) {
    // A screen of 3 to 4, much wider for its height than a phone.
    engine::Screen::SetSize(750, 1000);
    Turn(false);
    EditPresenter& editor = OpenEditor();
    auto share = [&editor] {
        engine::SceneObject& picture = editor.previewImage->Object();
        const float half = editor.previewImage->Rect().Height() / 2;
        // Top and bottom edge are measured as places on the screen, which takes in the canvas's
        // scale; the result is the picture's share of the screen's height.
        const float pixels =
            picture.PointToWorld({0, half, 0}).y - picture.PointToWorld({0, -half, 0}).y;
        return pixels / float(engine::Screen::Height());
    };
    EXPECT_GT(share(), 0.6F);
    editor.OnBorder();
    world.Run(1);
    // RoomMargins weighs the room above the sheet against that beside it. Here it has to find the
    // larger one, or the open popup would squeeze the picture.
    EXPECT_GT(share(), 0.6F) << "the popup is as large as the editor expects";
    editor.Close();
    world.Run(1);
}

// Opens the tools one after the other in the same editor and leaves each by the back key. Whatever
// one of them left behind would show in the comparison at the end.
TEST_F(EditorTest, EveryToolOpensItsPopupAndTheBackKeyLeavesItsChangesOut) {
    // Empty lists are enough for the popups to open; their contents play no part here.
    for (const char* name : {"STICKER", "FILTER", "BACKGROUND", "BGM", "BGM_TAB"}) {
        world.http.Answer(std::string("/properties/") + name + "_PROPERTIES", "{}");
    }
    Tell("onFindKeywordContentsJson", "onFindContentsJson",
         [](auto) { return std::string(R"({"contents":[]})"); });
    EditPresenter& editor = OpenEditor();
    // The whole edit is kept for comparison, not single fields, so a change in any part of it is
    // noticed.
    const Edit before = editor.Object().Get<EditStage>()->Now();
    using Tool = void (EditPresenter::*)();
    // Pairs a method with the name of the object it has to open, so a wrong popup is told apart
    // from the right one.
    const std::pair<const char*, Tool> tools[] = {
        {"DecoStickerPresenter", &EditPresenter::OnSticker},
        {"DecoSubtitlesPresenter", &EditPresenter::OnText},
        {"DecoMusicPresenter", &EditPresenter::OnMusic},
        {"DecoCharacterPresenter", &EditPresenter::OnCharacter},
        {"DecoFilterPresenter", &EditPresenter::OnFilter},
        {"DecoBackgroundPresenter", &EditPresenter::OnBackground},
        {"DecoBorderPresenter", &EditPresenter::OnBorder},
        {"DecoVolumePresenter", &EditPresenter::OnVolume},
    };
    for (const auto& [popup, open] : tools) {
        (editor.*open)();
        world.Run(0.5);
        Wait();
        ASSERT_TRUE(editor.CurrentPopup()) << popup;
        EXPECT_EQ(editor.CurrentPopup()->Object().name, popup);
        // The first one only closes the keyboard.
        if (engine::Keyboard::Now() == engine::Keyboard::State::Visible) world.Back();
        world.Back();
        world.Run(0.5);
        EXPECT_FALSE(editor.CurrentPopup()) << popup;
    }
    EXPECT_EQ(editor.Object().Get<EditStage>()->Now(), before);
    // Looking into the tools without applying anything mustn't make leaving ask.
    EXPECT_FALSE(editor.AskConfirmBack);
    editor.Close();
    world.Run(1);
}

// Tries a black frame over a transparent and over a blue background, cancelled and saved, and then
// takes the colour away again.
TEST_F(EditorTest, AFramesColourTakesTheBackgroundsPlace) {
    EditPresenter& editor = OpenBooth("VIDEOBOOTH_DANCE");
    // A pixel by the corner lies outside the booth's figures, where the frame or the background
    // shows.
    auto corner = [] { return At(Picture(), 2, 2); };
    auto* behind = KivraAdapter::Get<IBgController>();
    const Backdrop clear = behind->Background();
    auto choose = [&](const char* cell) {
        editor.OnBorder();
        world.Run(0.5);
        Wait();
        auto& popup = dynamic_cast<DecoBorderPresenter&>(*editor.CurrentPopup());
        auto* color = engine::Scenes::Find(cell);
        EXPECT_TRUE(color) << cell;
        // Checked by hand, because an ASSERT can't be used in a function that returns a value; a
        // missing cell is reported and the test goes on.
        if (color) popup.OnSelectedColor(*color->Get<CameraColorCollectionViewCell>());
        return engine::Ref(popup);
    };
    // Over either background black has to win, and Cancel has to bring back the exact colour from
    // before.
    for (const Backdrop& former : {clear, Backdrop::Of({0, 0, 1, 1})}) {
        behind->SetBackground(former);
        const engine::Color32 before = corner();
        auto popup = choose("COLOR_000000ff");
        EXPECT_EQ(corner(), engine::Color32(0, 0, 0, 255));
        popup->Cancel();
        world.Run(0.5);
        EXPECT_EQ(corner(), before);
    }
    choose("COLOR_000000ff")->Save();
    world.Run(0.5);
    EXPECT_TRUE(editor.AskConfirmBack);
    // Black was saved just before, so this shows that choosing transparent really removes a colour
    // and doesn't merely keep what was there.
    choose("COLOR_00000000")->Save();
    world.Run(0.5);
    EXPECT_NE(corner(), engine::Color32(0, 0, 0, 255)) << "transparent again";
    editor.Close();
    world.Run(1);
}

// Follows the frame's scale from 0 to -20 and back while backgrounds are tried, cancelled and
// saved.
TEST_F(EditorTest, TheFirstBackgroundMakesThePictureSmaller) {
    world.http.Answer("/properties/BACKGROUND_PROPERTIES", "{}");
    EditPresenter& editor = OpenEditor();
    EditStage& stage = *editor.Object().Get<EditStage>();
    const float before = stage.Frame().scale;
    auto choose = [&] {
        editor.OnBackground();
        world.Run(0.5);
        Wait();
        KivraAdapter::Get<IBgController>()->SetBackground(Backdrop::Of({1, 0, 0, 1}));
        // The room is made by a watch on the background and not by SetBackground itself, so a step
        // has to run before the scale can be checked.
        world.Run(0.1);
        EXPECT_EQ(stage.Frame().scale, before - 20);
        return engine::Ref(dynamic_cast<DecoBackgroundPresenter&>(*editor.CurrentPopup()));
    };
    // Cancel brings the old background back, and the watch the old scale. The second try depends
    // on that, since a frame that is already scaled would be left alone.
    choose()->Cancel();
    world.Run(0.5);
    EXPECT_EQ(stage.Frame().scale, before);
    EXPECT_FALSE(editor.HasUnsavedWork()) << "it was only tried";
    choose()->Save();
    world.Run(0.5);
    // Saved, the smaller scale stays after the popup and its watch have gone.
    EXPECT_EQ(stage.Frame().scale, before - 20);
    editor.Close();
    world.Run(1);
}

// Picker, popup and editor lie on each other, and each press of the key takes away just the top
// one. The shell hears of the key when the editor itself is left, and not before.
TEST_F(EditorTest, TheBackKeyLeadsOutOfTheColourPickerFirst) {
    EditPresenter& editor = OpenEditor(true);
    // Counts how often the shell was told of the key.
    auto told = [this] {
        return std::ranges::count(world.shell.Calls(),
                                  "arcamera.NativeProxyARCamera.onBackKeyDown()");
    };
    editor.OnBorder();
    world.Run(0.5);
    Wait();
    auto* popup = dynamic_cast<DecoBorderPresenter*>(editor.CurrentPopup());
    ASSERT_TRUE(popup);
    const std::string before = editor.Object().Get<EditStage>()->Frame().colorId;
    auto* picker = engine::Scenes::Find(DecoPopupColorTabPresenter::ColorPicker);
    ASSERT_TRUE(picker);
    // The picker is one of the cells among the colours; choosing it opens the picker instead of
    // setting a colour.
    popup->OnSelectedColor(*picker->Get<CameraColorCollectionViewCell>());
    world.Run(0.5);
    // Stands for a finger choosing red in the picker. The frame shows it at once, so the next key
    // press has something to undo.
    popup->shopColorController->SelectedColorChanged.Raise({1, 0, 0, 1});
    EXPECT_NE(editor.Object().Get<EditStage>()->Frame().colorId, before);
    world.Back();
    world.Run(0.5);
    EXPECT_FALSE(popup->shopColorController->Active());
    EXPECT_EQ(editor.CurrentPopup(), popup);
    // Leaving the picker takes back its red at once, while the popup stays open.
    EXPECT_EQ(editor.Object().Get<EditStage>()->Frame().colorId, before);
    world.Back();
    world.Run(0.5);
    EXPECT_FALSE(editor.CurrentPopup());
    EXPECT_EQ(told(), 0);
    EXPECT_FALSE(editor.HasUnsavedWork()) << "it was only tried";
    // Raised by hand, because the colours that were tried have left no change and the editor would
    // close unasked.
    editor.AskConfirmBack = true;
    world.Back();
    world.Run(0.5);
    auto* question = dynamic_cast<MessageBox*>(Popup::ActivePopup());
    ASSERT_TRUE(question);
    // The question alone isn't leaving yet; the shell is told after OK.
    EXPECT_EQ(told(), 0);
    question->OnOk();
    world.Run(1);
    EXPECT_EQ(told(), 1);
}

// Posts the same photo twice: first by onUpload, then, with shareTo set, by closing the editor
// with the file as its result.
TEST_F(EditorTest, APictureIsPostedOrGoesToTheChatThatAskedForIt) {
    world.shell.Answer("isRestriction", false);
    world.shell.Answer("canPlay", true);
    engine::Json posted;
    world.shell.Answer("onUpload", [&posted](Values values) {
        // What can't be read becomes an empty value, so the wait for a size above 0 goes on.
        posted = engine::Json::Parse(values[0].To<std::string>()).ValueOr({});
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onUploadCallback",
                                                                             {false});
        return engine::ShellValue();
    });
    EditPresenter& editor = OpenEditor();
    editor.OnPosting();
    Until([&] { return posted.Size() > 0; });
    world.Run(0.5);
    const engine::Json& post = posted[0];
    EXPECT_EQ(post["mediaType"].Text(), "PHOTO");
    EXPECT_EQ(post["place"].Text(), "gallery");
    EXPECT_EQ(post["sourceType"].AsInt(), 41);
    EXPECT_TRUE(post["contentPath"].AsText().ends_with(".jpg"));
    auto picture = engine::DecodeImage(*engine::Files::Read(post["contentPath"].AsText()));
    // The photo is 300 wide and isn't enlarged for the post; the width told to the shell has to
    // fit the file.
    EXPECT_EQ(picture->width, 300);
    EXPECT_EQ(post["contentWidth"].AsInt(), 300);
    // The shell answered false, so the editor has to stay open.
    EXPECT_TRUE(editor.IsTop()) << "what wasn't posted can be edited again";
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    EXPECT_EQ(WorldLobby::TheConnector().GetOnlineState(), "quvelo_camera");

    // Emptied, so that a size of 0 at the end proves that nothing went to onUpload the second
    // time.
    posted = {};
    editor.PreConditionFromScheme.shareTo = "chat";
    std::string sent;
    // The result is taken while the editor closes, as the editor itself may be gone when the wait
    // ends.
    editor.OnPopupClosed()->Add(editor, [&] { sent = editor.Result; });
    editor.OnPosting();
    Until([&] { return !sent.empty(); });
    EXPECT_TRUE(engine::Files::Exists(sent));
    EXPECT_EQ(posted.Size(), 0U);
    world.Run(1);
}

// Follows what counts as unsaved through a save, a double tap, two posts that come to nothing and
// one that succeeds.
TEST_F(EditorTest, ChangesAreUnsavedUntilTheyAreKept) {
    world.shell.Answer("java.io.File.toString", world.Folder().string());
    world.shell.Answer("isRestriction", false);
    world.shell.Answer("canPlay", true);
    int posts = 0;
    // The answer below reads this at each call, so setting it later changes what the shell says
    // without a new answer.
    bool isPosted = false;
    world.shell.Answer("onUpload", [&](Values values) {
        ++posts;
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onUploadCallback",
                                                                             {isPosted});
        return engine::ShellValue();
    });
    EditPresenter& editor = OpenEditor();
    editor.OnSave();
    // Stops in the middle of the save, when the file isn't in the gallery yet.
    ASSERT_TRUE(world.RunUntil([] { return Loading::HasLoading(); }));
    EXPECT_TRUE(editor.HasUnsavedWork()) << "it is still on its way to the gallery";
    Until([&] { return !editor.HasUnsavedWork(); });

    editor.OnPosting();
    // Comes while the first post is still under way and has to be ignored.
    editor.OnPosting();
    Until([&] { return posts > 0; });
    world.Run(0.5);
    EXPECT_EQ(posts, 1) << "of two quick taps";

    editor.AskConfirmBack = true;
    editor.OnPosting();
    Until([&] { return posts == 2; });
    world.Run(0.5);
    // Two things are told apart here: the changes have gone into the post, so the flag is down,
    // but the post wasn't made, so the work is still unsaved.
    EXPECT_FALSE(editor.AskConfirmBack);
    EXPECT_TRUE(editor.HasUnsavedWork()) << "the user came back from the post";
    // The same post is accepted this time, which is what ends the unsaved state.
    isPosted = true;
    editor.OnPosting();
    Until([&] { return !editor.HasUnsavedWork(); });
    editor.Close();
    world.Run(1);
}

/// Whatever else moves the clock meanwhile, a save films each moment; then it goes on as before.
TEST_F(EditorTest, ASaveTakesTheClockFromWhoeverDragsIt) {
    // The length reported fits the film of four seconds made below.
    world.shell.Answer("getVideoProperty", [](auto) -> engine::ShellValue {
        return R"({"width":72,"height":96,"duration":4000})";
    });
    EditPresenter* editor = nullptr;
    EditPresenter::OpenGallery(MakeFilm(4).string(), "",
                               [&](Popup* made) { editor = dynamic_cast<EditPresenter*>(made); });
    Show(*editor);
    engine::Ref<EditStage> stage(*editor->Object().Get<EditStage>());
    stage->shorterSide = width;
    stage->SetFrame({});
    auto* clock = KivraAdapter::Get<IVideoController>();
    // Two seconds from the middle of the film, so 60 frames, the first of which shows the film at
    // 1 s.
    clock->trim = {1, 3};
    clock->Play();
    world.Run(0.5);

    // Empty while the save runs. A save that has failed is filled in too, with its error, and so
    // ends the wait.
    std::optional<engine::Result<Medium>> saved;
    // Stage and result come in as parameters, because a coroutine keeps those in its own frame,
    // while captures live only as long as the lambda does.
    auto save = [](engine::Ref<EditStage> stage, auto* saved) -> engine::Routine {
        *saved = co_await EditSaver::Save(stage);
    };
    // The row still waits for its moment, and a finger pulls at it.
    editor->timeline->Rewind();
    KIVRA::IReplay::Hold finger(*clock, KIVRA::IReplay::Hold::By::Finger);
    engine::Dispatcher::Start(save(stage, &saved));
    ASSERT_TRUE(world.RunUntil([&] {
        // Each round the finger asks for 2.5 s and playback is started again, so a save that
        // doesn't hold the clock would film the wrong moments.
        finger.ShowAt(2.5);
        clock->Play();
        world.Settle();
        return saved.has_value();
    }));
    ASSERT_TRUE(*saved) << saved->Error().text;
    auto film = *engine::VideoFile::Open((*saved)->file.string());
    int count = 0;
    for (; auto frame = film->Next(true); ++count) {
        // The film's red grows in 40 steps of a tenth of a second: frame 15 is the moment 1.5 s,
        // step 15, so 15 / 39 * 255 = 98.
        const double moment = 1 + count / 30.0;
        // The small addend keeps a moment like 1.1 s from falling to step 10 by rounding. The
        // leeway of 14 is about two steps of 6.5; the finger's 2.5 s would give 163 where the
        // first frame wants 65.
        EXPECT_NEAR(At(frame->image, 36, 48).r, std::floor(moment * 10 + 1e-3) / 39 * 255, 14)
            << count;
    }
    EXPECT_EQ(count, 60);
    // The save has let go of the clock, and playback is on again.
    EXPECT_TRUE(clock->IsPlaying());
    editor->Close();
    world.Run(1);
}

/// Only what has become a film is as small as one.
TEST_F(EditTest, APhotoKeepsItsPixels) {
    // One pixel white, the next black: nothing of it would be left in a smaller picture.
    constexpr int wide = 2000;
    constexpr int high = 1300;
    engine::Image photo(wide, high);
    for (size_t i = 0; i < photo.pixels.size(); i += 4) {
        // The pixel's column plus its row decides, so neighbours differ across and down like on a
        // chessboard.
        const bool isWhite = (i / 4 % wide + i / 4 / wide) % 2 == 0;
        std::fill_n(&photo.pixels[i], 3, uint8_t(isWhite ? 255 : 0));
        photo.pixels[i + 3] = 255;
    }
    EditStage& stage = OpenMedium(engine::Make<engine::Texture>(photo));
    ASSERT_TRUE(Finish(stage.Show({.items = {Sticker({-300, 0}), Text("Sunday")}})));
    auto saved = Finish(EditSaver::Save(stage));
    ASSERT_TRUE(saved);
    ASSERT_EQ(saved->picture.width, wide);
    ASSERT_EQ(saved->picture.height, high);
    // In row 50 the columns 10 and 900 are white, 11 and 1901 black. Any scaling would mix
    // neighbours to grey.
    for (int x : {10, 11, 900, 1901}) EXPECT_EQ(At(saved->picture, x, 50), At(photo, x, 50)) << x;
    // A place of 300 on the screen grows with the picture: 300 times its height over that of the
    // screen gives the distance from the middle in pixels.
    const int left = 300 * high / engine::Screen::Height();
    EXPECT_EQ(At(saved->picture, wide / 2 - left, high / 2), engine::Color32(255, 0, 0, 255));
    // The limit is for the longer side: 2000 by 1300 becomes 1000 by 650.
    EXPECT_EQ(stage.DrawLarge(1000).width, 1000) << "on a small phone";
    // Drawing large uses the same stage, so the size for the preview has to be back afterwards.
    EXPECT_EQ(Picture().height, width) << "what is seen stays as it was";
}

// The file has the name of a picture but can't be decoded, so OpenGallery finds the fault before
// there is an editor.
TEST_F(EditorTest, WhatCannotBeReadOpensNoEditor) {
    auto file = world.Folder() / "damaged.png";
    (void)engine::Files::Write(file, std::string_view("no picture"));
    // Tells apart that nothing was called yet, when it is empty, from a call with null.
    std::optional<Popup*> opened;
    EditPresenter::OpenGallery(file.string(), "", [&](Popup* made) { opened = made; });
    world.Run(0.5);
    ASSERT_FALSE(opened);
    // The callback waits for the message to be closed, and comes then, with null.
    Popup::ActivePopup()->Close();
    world.Run(0.5);
    EXPECT_EQ(opened, nullptr);
}

// The shell vouches for ten seconds of film, so opening goes well at first; that the file holds
// none comes out while the editor loads.
TEST_F(EditorTest, AFilmThatCannotBePlayedClosesItsEditor) {
    world.shell.Answer("getVideoProperty", [](auto) -> engine::ShellValue {
        return R"({"width":72,"height":96,"duration":10000})";
    });
    auto file = world.Folder() / "damaged.mp4";
    (void)engine::Files::Write(file, std::string_view("no film"));
    // A reference that turns empty when its object has gone, which is how the end is checked.
    engine::Ref<EditPresenter> editor;
    EditPresenter::OpenGallery(file.string(), "",
                               [&](Popup* made) { editor = dynamic_cast<EditPresenter*>(made); });
    editor->Open();
    // The editor and the message above it. Closing the message has to close the editor too.
    Until([&] { return Popup::PopupCount() == 2; });
    Popup::ActivePopup()->Close();
    world.Run(1);
    EXPECT_FALSE(editor);
}

TEST(MediaFileEditor, VideosForTheFeedAreAsWideAsWhatWeSave) {
    engine::TestWorld world;
    // Larger videos shrink to a shorter side of 720: 1080 by 1920 times two thirds is 720 by 1280.
    // A rotation of 90 swaps the sides, so the same size gives 1280 by 720, and what is 720 wide
    // already stays.
    struct {
        int width, height, rotation, toWidth, toHeight;
    } const cases[] = {{1080, 1920, 0, 720, 1280},
                       {1920, 1080, 0, 1280, 720},
                       {1080, 1920, 90, 1280, 720},
                       {720, 1280, 0, 720, 1280}};
    // Taken as a copy, because CheckVideoSize writes the new size into the values it is given.
    for (auto each : cases) {
        MediaFileEditor::CheckVideoSize(each.width, each.height, each.rotation);
        EXPECT_EQ(each.width, each.toWidth);
        EXPECT_EQ(each.height, each.toHeight);
    }
}

}  // namespace
