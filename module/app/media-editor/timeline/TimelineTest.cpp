/*
 * Runs the editor on generated films and checks the timeline by touches: cuts, scrolling, rows of
 * stickers, texts and sounds, and the tutorial. The fixture answers the question about the film's
 * properties, opens the editor and waits for the medium's row; its destructor closes the editor
 * again. Tests act through Pull, world.Touch or the handles' events, let what they set off settle,
 * then compare the clock's trim, the items or the popups. Expected seconds come from the row: ten
 * seconds spread over about 700 units.
 */
#include "engine/device/Input.h"
#include "engine/video/VideoFile.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/media-editor/editor/EditPresenter.h"
#include "module/app/media-editor/music/DecoMusicItem.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/testing/EditTest.h"
#include "module/app/media-editor/timeline/EditTutorials.h"

namespace {

using DecoType = DecoModel::DecoType;

/// A film, in its editor.
class TimelineTest : public EditTest {
protected:
    explicit TimelineTest(int seconds = 10, int rate = 10) {
        hold.reset();
        // Marked as seen, or the tutorials would open over the tools that the tests touch.
        NativePreference::SetInt(VideoEditTutorialPresenter::Key, 1);
        NativePreference::SetInt(MusicEditTutorialPresenter::Key, 1);
        // The duration is answered in milliseconds: 10 seconds give 10000.
        world.shell.Answer("getVideoProperty", [seconds](auto) -> engine::ShellValue {
            // As phones store upright films.
            return R"({"width":72,"height":96,"rotation":90,"duration":)" +
                   std::to_string(seconds * 1000) + "}";
        });
        auto file = MakeFilm(seconds, rate);
        // The editor is caught here and must be set before Open below, so the callback has to come
        // within the call.
        EditPresenter::OpenGallery(file.string(), "", [this](Popup* made) {
            editor = dynamic_cast<EditPresenter*>(made);
        });
        QuveloScreen::SetOrientation(engine::Orientation::Portrait);
        editor->Open();
        // Nothing on the row can be touched before it stands in the scene.
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return Medium().Object().InScene();
        }));
        world.Run(1.5);
        Wait();
    }
    ~TimelineTest() override {
        // The second lets the closing run out while the world still stands.
        editor->Close();
        world.Run(1);
    }
    VideoThumbnailPresenter& Medium() const { return *editor->timeline->videoThumbnailPresenter; }
    static IVideoController& Clock() { return *KivraAdapter::Get<IVideoController>(); }
    /// Where a part of the row lies on the screen.
    static engine::Vector2 At(const engine::Component& part) {
        auto& rect = *engine::UiRect::Find(part.Object());
        engine::Rect local = rect.Local();
        return engine::Vector2(
            part.Object().PointToWorld({local.x + local.width / 2, local.y + local.height / 2, 0}));
    }
    void Pull(const engine::Component& part, float way) {
        engine::Vector2 from = At(part);
        world.Drag(from, from + engine::Vector2(way, 0));
        Wait();
    }

    /// A silent one of ten seconds.
    void OpenTrack() {
        // One channel of 80000 samples at 8000 a second: ten seconds.
        auto clip = engine::Make<engine::SoundClip>(std::vector<float>(80000), 1, 8000);
        DecoMusicItem::Apply(QuveloContent::Default("BGM_TONE", {}), "Tone", clip);
        editor->OnMusic();
        Wait();
    }

    engine::Ref<EditPresenter> editor;
};

TEST_F(TimelineTest, AFilmIsCutByItsBars) {
    EXPECT_TRUE(Clock().IsPlaying());
    EXPECT_FALSE(KivraAdapter::Get<IRenderController>()->HasRenderDirty) << "it goes on as it is";
    editor->OnTrimming();
    Wait();
    EXPECT_FALSE(Clock().IsPlaying());
    EXPECT_FALSE(editor->AskConfirmBack);
    // 140 of about 700 units are a fifth of the row, or 2 of 10 seconds.
    Pull(*Medium().leftTrimmingBar, 140);
    EXPECT_NEAR(Clock().trim.begin, 2, 0.2);
    // The picture is that of the new beginning.
    EXPECT_NEAR(Clock().Time(), Clock().trim.begin, 1e-3);
    // 210 units to the left take 3 seconds off the end: 10 becomes 7.
    Pull(*Medium().rightTrimmingBar, -210);
    EXPECT_NEAR(Clock().trim.end, 7, 0.2);
    EXPECT_TRUE(editor->AskConfirmBack);
    EXPECT_TRUE(editor->UseTrim);

    editor->timeline->OnDone();
    // Just before the end, so the loop comes round soon; a time near the beginning then proves the
    // jump.
    Clock().ShowAt(Clock().trim.end - 0.1);
    Clock().Play();
    // Round and round inside.
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return Clock().Time() < Clock().trim.begin + 1;
    }));
    EXPECT_GE(Clock().Time(), Clock().trim.begin - 0.1);
}

TEST_F(TimelineTest, AFilmThatMustBeMadeSmallerIsNoChangeOfTheUsers) {
    EXPECT_FALSE(editor->HasUnsavedWork());
    editor->OnSave();
    std::string kept;
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        for (const std::string& call : world.shell.Calls())
            if (call.contains("saveToCameraRoll")) kept = call;
        return !kept.empty();
    }));
    // From the first slash up to and including .mp4, which is four characters long.
    kept = kept.substr(kept.find('/'));
    auto film = engine::VideoFile::Open(kept.substr(0, kept.find(".mp4") + 4));
    ASSERT_TRUE(film) << kept;
    // More than the 72 that the shell reported for the source.
    EXPECT_GT((*film)->Width(), 72) << "it is drawn for the save";
}

TEST_F(TimelineTest, WhatIsDraggedPastTheEndAndBackIsAsLongAsBefore) {
    OpenTrack();
    auto& row =
        dynamic_cast<ToggleTimelineCellView&>(*editor->timeline->timelineView->ActiveCells().at(0));
    const DecoItem& item = *row.Data();
    auto length = [&item] { return item.TrimEnd - item.TrimBegin; };
    const float before = length();
    // Called directly, so the test needs no finger held down.
    row.OnLongPressTimeline();
    // The first move sets the grip at 100; the second asks for 500 units more, past the row's end,
    // which cuts the length.
    for (float touch : {100.0F, 600.0F}) row.body->moved.Raise(touch);
    EXPECT_LT(length(), before);
    // Back at the grip's first place, the window has the width remembered there.
    row.body->moved.Raise(100.0F);
    EXPECT_NEAR(length(), before, 1e-3F);
}

TEST_F(TimelineTest, ADoubleTapOnDoneOpensNoTool) {
    editor->OnTrimming();
    Wait();
    const auto& bar = *std::ranges::find_if(
        editor->timeline->toolbars, [](const auto& each) { return each->Object().Active(); });
    auto buttons = bar->Object().GetAllBelow<engine::Button>();
    auto done = std::ranges::find(buttons, "Done", [](auto* each) { return each->Object().name; });
    // Taken once: the same spot is touched again after the button has made way for a tool.
    engine::Vector2 place = At(**done);
    world.Touch(place);
    // Comes without a pause and must open nothing; after half a second the same touch counts.
    world.Touch(place);
    EXPECT_FALSE(editor->timeline->HasTool());
    EXPECT_FALSE(editor->CurrentPopup());
    world.Run(0.5);
    world.Touch(place);
    EXPECT_TRUE(editor->CurrentPopup()) << "of the tool that stands there";
}

/// Of which a minute lies below the row.
class LongFilmTest : public TimelineTest {
protected:
    // A line and a half: 60 seconds lie below the row and 30 are left to scroll.
    LongFilmTest() : TimelineTest(90, 1) {}
};

TEST_F(LongFilmTest, WhoeverCancelsACutHasTheSamePartAgain) {
    EXPECT_NEAR(Clock().trim.end, 60, 0.1);
    editor->OnTrimming();
    Wait();
    // A third of a row is 20 of 60 seconds; the part moves along with the strip.
    Medium().thumbView->SetScrollPosition(TimelineWindow::RowWidth / 3);
    Wait();
    EXPECT_NEAR(Clock().trim.begin, 20, 0.1);
    editor->timeline->OnCancelCut();
    Wait();
    // The strip has to go back as well: with the line still at 20 seconds, a part from 0 would not
    // lie on it.
    EXPECT_NEAR(Clock().trim.begin, 0, 0.1);
    EXPECT_NEAR(Clock().trim.end, 60, 0.1);
}

TEST_F(TimelineTest, TheChosenThingHasItsFrameBesideItsRow) {
    ASSERT_TRUE(Finish(DecoItemManager::Restore(Sticker({0, 0}))));
    editor->OnSticker();
    Wait();
    // The touch goes to the picture's middle, where a sticker at {0, 0} is expected.
    world.Touch(At(*editor->previewImage));
    Wait();
    const DecoItem& item = *DecoItemManager::DecoItems().at(0);
    EXPECT_TRUE(item.IsSelected);
    EXPECT_TRUE(item.SceneObjectOnCanvas->Child("select")->Active());
}

TEST_F(TimelineTest, ATapOnTheChosenRowShowsWhichThingItIs) {
    ASSERT_TRUE(Finish(DecoItemManager::Restore(Sticker({0, 0}))));
    editor->OnSticker();
    Wait();
    const DecoItem& item = *DecoItemManager::DecoItems().at(0);
    const engine::SceneObject& frame = *item.SceneObjectOnCanvas->Child("select");
    // Checked first, so that the touch is what brings the frame.
    EXPECT_FALSE(frame.Active());
    world.Touch(At(*editor->timeline->timelineView->ActiveCells().at(0)));
    Wait();
    EXPECT_TRUE(item.IsSelected);
    EXPECT_TRUE(frame.Active());
}

TEST_F(TimelineTest, AThingIsThereAsLongAsItsRowSays) {
    ASSERT_TRUE(Finish(DecoItemManager::Restore(Sticker({0, 0}))));
    editor->OnSticker();
    Wait();
    auto* row =
        dynamic_cast<ToggleTimelineCellView*>(editor->timeline->timelineView->ActiveCells().at(0));
    DecoItem& item = *row->Data();
    EXPECT_TRUE(item.IsSelected);
    // Half of the row: the sticker comes at 5 of 10 seconds and is gone from the canvas before.
    Pull(*row->leftTrimmingBar, 350);
    EXPECT_NEAR(item.TrimBegin, 0.5F, 0.02F);
    EXPECT_FALSE(item.SceneObjectOnCanvas->Active());
    Clock().ShowAt(6);
    world.Run(0.2);
    EXPECT_TRUE(item.SceneObjectOnCanvas->Active());
    ExpectLook("module/app/media-editor/timeline", "Stickers");

    ASSERT_TRUE(Finish(DecoItemManager::Restore(Text("Good morning"))));
    editor->timeline->OnDone();
    Clock().ShowAt(6);
    ExpectLook("module/app/media-editor/timeline", "Film");
    editor->OnTrimming();
    Wait();
    ExpectLook("module/app/media-editor/timeline", "Cut");
    // Leaves the cut but not the editor, whose tools are back.
    world.Back();
    world.Run(1);
    EXPECT_TRUE(editor->IsActive());
    EXPECT_TRUE(editor->timeline->tools->Object().Active());
}

TEST_F(TimelineTest, ATextsRowSaysWhatTheTextSays) {
    ASSERT_TRUE(Finish(DecoItemManager::Restore(Text("Hello"))));
    editor->OnText();
    Wait();
    engine::SceneObject& text = *DecoItemManager::DecoItems().at(0)->SceneObjectOnCanvas;
    editor->Gestures().Select(&text);
    Wait();
    editor->Gestures().onTapped.Raise(text);
    Wait();
    // Throws if another popup opened.
    auto& popup = dynamic_cast<DecoSubtitlesPresenter&>(*Popup::ActivePopup());
    popup.subtitlesInputField->SetText("Bye");
    popup.Save();
    Wait();
    auto* row =
        dynamic_cast<ToggleTimelineCellView*>(editor->timeline->timelineView->ActiveCells().at(0));
    EXPECT_EQ(row->script->text, "Bye");
}

TEST_F(TimelineTest, ATrackRestsWhileItsRowMoves) {
    OpenTrack();
    // The clock has to run first, or its rest later would prove nothing.
    Clock().Play();
    world.Run(0.2);
    EXPECT_TRUE(Clock().IsPlaying());
    const auto& rows = editor->timeline->timelineView->ActiveCells();
    ASSERT_EQ(rows.size(), 1U);
    dynamic_cast<ToggleTimelineCellView&>(*rows[0]).OnLongPressTimeline();
    world.Run(0.2);
    EXPECT_FALSE(Clock().IsPlaying());
}

TEST_F(TimelineTest, AFingerThatStopsTheRowsLiftsNone) {
    ASSERT_TRUE(Finish(DecoItemManager::Restore(Sticker({0, 0}))));
    editor->OnSticker();
    Wait();
    auto* row =
        dynamic_cast<ToggleTimelineCellView*>(editor->timeline->timelineView->ActiveCells().at(0));
    auto isLifted = [&](float speed) {
        // Sets the list gliding before the press: a finger that merely stops it must not lift the
        // row.
        row->Object().GetAbove<engine::ScrollView>()->velocity = {0, speed};
        engine::Input::Press(0, At(*row->body));
        // Long enough for a long press, as the second call shows.
        world.Run(0.7);
        bool isMoving = row->IsMovingTimeline();
        engine::Input::Release(0);
        world.Step();
        EXPECT_FALSE(row->IsMovingTimeline());
        return isMoving;
    };
    EXPECT_FALSE(isLifted(500));
    EXPECT_TRUE(isLifted(0));
}

TEST_F(TimelineTest, TheHintAfterMusicGoesOnceStickersAreOpened) {
    ASSERT_TRUE(Finish(DecoItemManager::Restore(Sticker({0, 0}))));
    OpenTrack();
    editor->timeline->OnDone();
    world.Run(0.5);
    // Not yet seen after the music, so it is the touch on Stickers that marks it.
    EXPECT_FALSE(editor->guideBox->CheckEverSeen(MediaFileEditor::Decorating));
    world.Touch(At(*editor->timeline->toolRow->Object().Child("Stickers")->Get<engine::Button>()));
    Wait();
    EXPECT_TRUE(editor->guideBox->CheckEverSeen(MediaFileEditor::Decorating));
}

TEST_F(TimelineTest, WhatFingersCanDoIsShownOnce) {
    auto open = [&] {
        editor->OnTrimming();
        world.Run(1.5);
        return dynamic_cast<VideoEditTutorialPresenter*>(Popup::ActivePopup());
    };
    // The fixture has marked it as seen.
    EXPECT_EQ(open(), nullptr);
    Pull(*Medium().rightTrimmingBar, -210);
    editor->timeline->OnCancelCut();
    Wait();
    // Uncut, the end is negative or the film's length; both count as 10.
    EXPECT_NEAR(Clock().trim.end < 0 ? 10 : Clock().trim.end, 10, 0.1);

    NativePreference::SetInt(VideoEditTutorialPresenter::Key, 0);
    // A reference that turns empty with its popup, as checked below.
    engine::Ref tutorial = open();
    ASSERT_TRUE(tutorial);
    EXPECT_FALSE(Clock().IsPlaying());
    world.Run(3);
    ExpectPictures("module/app/media-editor/timeline", "Tutorial");
    world.Touch({375, 900});
    world.Run(4);
    // One touch leads on, the second closes.
    EXPECT_TRUE(tutorial->IsActive());
    world.Touch({375, 900});
    world.Run(2);
    EXPECT_FALSE(tutorial);
    EXPECT_TRUE(VideoEditTutorialPresenter::CheckEverSeen());
    EXPECT_TRUE(Clock().IsPlaying());
    // Equal to a fresh Trim: neither the cancelled cut nor the tutorial left a part behind.
    EXPECT_EQ(Clock().trim, KIVRA::Trim());
}

}  // namespace
