/*
 * Plays a user at work in the template editor, with the phone's shell, the web and the service
 * answered by the test world. The fixture lays out canned answers first, then Open() brings up the
 * editor, and the tests reach its panels by their index, call the methods behind their buttons or
 * drag on the screen. Nothing goes on by itself: after a step that starts work, Settle or RunUntil
 * must let time pass before the result is looked at. One test follows a template from its
 * background through draft, upload and reopening, so its later parts build on the state that the
 * earlier ones left.
 */
#include "module/app/regional-ugc-facecode/editor/UGC.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "module/app/media-editor/panels/DecoBackgroundPresenter.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/panels/VLogCharacterPresenter.h"
#include "module/app/regional-ugc-facecode/editor/UGCBackgroundPanel.h"
#include "module/app/regional-ugc-facecode/editor/UGCHomePanel.h"
#include "module/app/regional-ugc-facecode/editor/UGCTemplateList.h"
#include "module/app/regional-ugc-facecode/editor/UGCTrackPanel.h"
#include "module/app/regional-ugc-facecode/editor/UGCUploader.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"
#include "module/app/studio/shop/QuveloContentCellView.h"

namespace QuveloHesparo {

namespace {

using Layer = FilmStage::Layer;

// Holds the world that the tests share. UGC::Instance() is what Panel() looks into, so Open() has
// to come before it.
class UGCTest : public RegionalTest {
protected:
    // Everything that the editor asks for has its answer here before a test opens it. An answer
    // given later for the same question takes the place of the first, which the end of
    // ATemplateIsMadeKeptAndOpenedAgain makes use of.
    UGCTest() {
        OpenScreen();
        world.http.Answer("/properties/BACKGROUND_PROPERTIES", "{}");
        Answer("onFindBoothContentsJson", "onFindBoothContentsJson",
               engine::Json::Object().Set("contents", Booths()).Write());
        Answer("onFindKeywordContentsJson", "onFindContentsJson", R"({"contents":[]})");
        Answer("getDefaultSelectedMembers", "onDefaultSelectedMembersCallback",
               R"({"characters":[]})");
        auto& me =
            QuveloUserInfo::Instance().character.emplace(Quvelo::QuveloMetadata::CreateDefault());
        me.Set(QuveloPropertyFlag::Hair, "@HAR_07");
        me.Set(QuveloPropertyFlag::ClothesShoes, "@SHO_00");
    }
    // The one booth on offer. The tests also build the chosen booth from it, so what is picked and
    // what the shell lists agree.
    static engine::Json Booths() {
        return engine::Json::List().Add(*engine::Json::Parse(
            R"({"id":"VIDEOBOOTH_DANCE","type":"video","title":"Dance","maxUserCount":1,)"
            R"("content":{"id":"VIDEOBOOTH_DANCE","path":"booths/VIDEOBOOTH_DANCE"}})"));
    }
    /// The shell, through the listener that comes last.
    void Answer(const std::string& question, const std::string& method, const std::string& answer) {
        // The listener is called from within the question itself, before the shell's own empty
        // result goes back.
        world.shell.Answer(question, [=](std::span<const engine::ShellValue> values) {
            values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(method, {answer});
            return engine::ShellValue();
        });
    }
    // Cuts the time into five, with 0.5 giving five runs of 0.1 s, and lets the world settle after
    // each. Work that begins when other work ends thus gets its turn within one call.
    void Settle(double seconds = 0.5) {
        for (int i = 0; i < 5; ++i) {
            world.Run(seconds / 5);
            world.Settle();
        }
    }
    // Returns a reference, so a page that didn't open ends the test here with an exception instead
    // of handing on null.
    UGC& Open() {
        auto* editor = PopupExtensions::OpenPopuphPage<UGC>();
        if (!editor) throw std::logic_error("there is no editor");
        Settle();
        return *editor;
    }
    // The enum's value is the index into the editor's panels. If another type sits there, the cast
    // to a reference throws, so a wrong pairing of T and panel can't go unnoticed.
    template <typename T>
    static T& Panel(UGC::Panel panel) {
        return dynamic_cast<T&>(*UGC::Instance()->panels[size_t(panel)]);
    }
    static engine::Shared<engine::Texture> Sea() {
        auto bytes = engine::Files::Read("servers/regional/store/sea.jpg");
        return engine::Make<engine::Texture>(*engine::DecodeImage(*bytes));
    }
    // The rectangle's centre is local to the object, hence the sum: it gives the middle wherever
    // in its rectangle the object's position lies.
    static engine::Vector2 Middle(engine::SceneObject& object) {
        return engine::Vector2(object.Position()) +
               engine::Vector2(engine::UiRect::Of(object).Local().Center());
    }
    // For work whose length isn't known, such as filming. It settles before it tests, and returns
    // false if the limit is reached first, so callers assert the result.
    bool RunUntil(const std::function<bool()>& test) {
        return world.RunUntil(
            [&] {
                world.Settle();
                return test();
            },
            120);
    }
    // Checks the screen twice: that it is readable, and that it looks like the stored picture of
    // that name.
    void See(const std::string& name) {
        engine::ExpectReadable(name);
        engine::ExpectPicture(world.Picture(),
                              "module/app/regional-ugc-facecode/editor/pictures/" + name + ".png");
    }
};

// The refusal has to stand before Open(), because the list is fetched as the page opens. Once the
// service allows it, the button of the empty notice must fetch again, and the notice goes away
// since there are templates to show.
TEST_F(UGCTest, OwnTemplatesThatDidNotComeCanBeAskedForAgain) {
    service.Refuse("getUgcList");
    Open();
    const WhyEmpty& why = *Panel<UGCTemplateList>(UGC::Panel::List).nothing;
    EXPECT_TRUE(why.again->InScene());
    service.Allow("getUgcList");
    world.Touch(Middle(*why.again));
    Settle();
    EXPECT_FALSE(why.Object().Active()) << "there are some";
}

// Follows the length of the background through adding, cancelling, trimming and removing. A new
// still part lasts 5000 ms, so the length tells how many there are.
TEST_F(UGCTest, ABackgroundIsMadeOfParts) {
    UGC& editor = Open();
    See("List");
    Panel<UGCTemplateList>(UGC::Panel::List).OpenEditPanel();
    world.Step();
    auto& panel = Panel<UGCBackgroundPanel>(UGC::Panel::Background);
    panel.SetBackground(Backdrop::Of({0.2F, 0.4F, 1, 1}));
    panel.SetBackground(Backdrop::Of({1, 0.5F, 0.3F, 1}));  // another choice in the same popup
    // Two choices but one part: the second took the place of the first, otherwise this would be
    // 10'000.
    EXPECT_EQ(editor.Background().Length(), 5000);
    panel.BG_OnOpenBgPresenter();
    Settle();
    std::string offered;
    // Takes the cells that are in the scene and have data, since a list may also hold some that
    // show nothing.
    for (auto* cell : Popup::ActivePopup()->Object().GetAllBelow<QuveloContentCellView>())
        if (cell->Object().InScene() && cell->Data()) offered += cell->Data()->id + " ";
    EXPECT_EQ(offered, "LOCAL_ALBUM ") << "films have no room";
    // While the picker is open its choice is already part of the film, 5000 + 5000. Going back
    // must take that part out again and leave the first one as it was.
    panel.SetBackground(Backdrop::Of({1, 1, 1, 1}));  // the free picker begins with it
    EXPECT_EQ(editor.Background().Length(), 10'000);
    world.Back();
    Settle();
    EXPECT_TRUE(panel.Active());
    EXPECT_EQ(editor.Background().Length(), 5000);
    panel.BG_OnOpenBgPresenter();
    Settle();
    panel.SetBackground({.id = "SEA", .picture = Sea()});
    // Saving, unlike going back, keeps the part that the picker added.
    dynamic_cast<DecoBackgroundPresenter&>(*Popup::ActivePopup()).Save();
    Settle();
    EXPECT_EQ(editor.Background().Length(), 10'000);
    EXPECT_TRUE(editor.IsPortrait());

    // Selecting the first part gives it the handles that the drags below take hold of.
    editor.Select(editor.Background().Items(Layer::Background)[0]);
    Settle();
    See("Background");
    // The bar's right end, two seconds to the left.
    auto& bar = *panel.Object().GetAllBelow<UGCTimelineItem>().back();
    engine::Vector2 end = Middle(bar.mRightBar->Object());
    world.Drag(end, end - engine::Vector2(100, 0));
    Settle();
    // At 50 units a second, 100 units are 2000 ms. The first part shrinks from 5000 to 3000, and
    // the second moves up to begin there: 3000 + 5000 = 8000.
    EXPECT_EQ(editor.Background().Length(), 8000);
    EXPECT_EQ(editor.Background().Items(Layer::Background)[1]->time.on, 3000);
    // Also those of a short part on which a finger has rested.
    auto pullEnd = [&](float way) {
        engine::Vector2 from = Middle(bar.mRightBar->Object());
        world.Drag(from, from + engine::Vector2(way, 0));
        Settle();
        return editor.Background().Length();
    };
    // Another 75 units take 1500 ms, which leaves the first part 1500 ms long and 75 units wide.
    // That is within the 90 units that UGCTimelineItem counts as short.
    EXPECT_EQ(pullEnd(-75), 6500);
    // A rest on such a bar could turn its ends into handles that move it. Here the end must go on
    // trimming, so pulling it back by 75 units restores the 1500 ms.
    engine::Input::Press(0, Middle(bar.middle->Object()));
    world.Run(0.7);
    engine::Input::Release(0);
    Settle();
    EXPECT_EQ(pullEnd(75), 8000);
    // The selected first part goes, with its 3000 ms, and the second remains with its 5000.
    panel.BG_OnRemove();
    EXPECT_EQ(editor.Background().Length(), 5000);

    // Only the very first one decides how the film is held.
    const Backdrop wide{.id = "WIDE",
                        .picture = engine::Make<engine::Texture>(engine::Image(8, 4))};
    // In the first round the wide picture joins a part that is there already, and the film stays
    // upright. The loop's last line then empties the background, so in the second round the
    // picture, 8 by 4, comes first and lays the film on its side.
    for (bool isFirst : {false, true}) {
        panel.BG_OnOpenBgPresenter();
        Settle();
        panel.SetBackground(wide);
        dynamic_cast<DecoBackgroundPresenter&>(*Popup::ActivePopup()).Save();
        Settle();
        EXPECT_EQ(editor.IsPortrait(), !isFirst);
        for (FilmItem* part : editor.Background().Items()) editor.Remove(*part);
    }
}

// One long story: background, clip and text are made, kept as a draft, uploaded under bad
// connections, opened again, changed, and at last opened while the booth can't be filmed.
TEST_F(UGCTest, ATemplateIsMadeKeptAndOpenedAgain) {
    UGC& editor = Open();
    Panel<UGCTemplateList>(UGC::Panel::List).OpenEditPanel();
    auto& background = Panel<UGCBackgroundPanel>(UGC::Panel::Background);
    background.SetBackground({.id = "SEA", .picture = Sea()});
    // Written straight into the part, 600 ms instead of 5000. The reopened template must have the
    // same length further down.
    editor.Background().Items(Layer::Background)[0]->time.off = 600;
    background.BG_OnConfirm();
    // Confirming starts the filming of the background, and the path is filled in once that is
    // done.
    ASSERT_TRUE(RunUntil([&] { return !editor.BgVideoFilePath.empty(); }));
    Settle(3);

    editor.OpenPanel(UGC::Panel::Track, Layer::Clips);
    auto& track = Panel<UGCTrackPanel>(UGC::Panel::Track);
    track.OnAdd();
    Settle();
    auto& booths = dynamic_cast<VLogCharacterPresenter&>(*Popup::ActivePopup());
    // Stands for a tap on a booth in the popup. The clip that comes of it becomes the selected
    // item when it is ready, which is what the wait looks for.
    booths.OnChosen.Raise({.BoothContent = engine::FromJson<QuveloBoothContent>(Booths()[0])});
    booths.Close();
    ASSERT_TRUE(RunUntil([&] { return editor.Selected() != nullptr; }));
    Settle();
    world.SetDraws(true);
    world.Step();
    world.SetDraws(false);
    See("Clips");

    FilmItem* clip = editor.Selected();
    editor.OpenPanel(UGC::Panel::Home);
    EXPECT_FALSE(editor.Selected());
    // Moves the clip to a time that the film isn't showing, and remembers the old one to put it
    // back after the check.
    const FilmTime whole = std::exchange(clip->time, {400, 600});
    editor.OpenPanel(UGC::Panel::Track, Layer::Clips);
    EXPECT_EQ(editor.Selected(), clip);
    // Its row shows it, though the film doesn't yet.
    EXPECT_FALSE(clip->Object().Active());
    // The panel takes the texture from the clip's picture, whether or not its object is active.
    EXPECT_TRUE(track.rows->GetBelow<UGCTimelineItem>()->mIcon->texture);
    clip->time = whole;
    editor.OpenPanel(UGC::Panel::Track, Layer::Texts);
    track.OnAdd();
    Settle();
    auto& words = dynamic_cast<DecoSubtitlesPresenter&>(*Popup::ActivePopup());
    words.subtitlesInputField->SetText("Hello");
    words.Save();
    Settle();
    engine::Vector2 place = engine::UiRect::Of(editor.Selected()->Object()).Position();
    engine::Vector2 film = Middle(editor.picture->Object());
    world.Drag(film, film + engine::Vector2(0, 100));
    Settle();
    // The finger goes 100 units down the screen, and the text must go further than that in its own
    // units.
    EXPECT_GT(engine::UiRect::Of(editor.Selected()->Object()).Position().y, place.y + 100);
    // While a finger moves its row, the rest steps back.
    auto& row = *track.rows->GetAllBelow<UGCTimelineItem>().back();
    bool isAlone = false;
    // Looks while the finger is still down, because letting go brings the tools and the icon back
    // before Drag returns.
    row.dragged.Add(editor, [&](const FilmTime&, FilmTime::Drag, int32_t) {
        isAlone = !track.tools->Active() && editor.mBoothIcon->color.a < 1;
    });
    engine::Vector2 bar = Middle(row.middle->Object());
    world.Drag(bar, bar + engine::Vector2(60, 0));
    EXPECT_TRUE(isAlone);
    EXPECT_TRUE(track.tools->Active());
    EXPECT_EQ(editor.mBoothIcon->color.a, 1);
    // With a text in the film, confirming first has the words checked by the service, so the panel
    // closes some time later.
    track.OnConfirm();
    Settle();

    auto& home = Panel<UGCHomePanel>(UGC::Panel::Home);
    // Saves, fails to save, and saves again. The failure in between must not make the editor
    // forget which draft is its own, or the third round would add a second one.
    for (bool isRefused : {false, true, false}) {
        isRefused ? service.Refuse("saveDraft") : service.Allow("saveDraft");
        home.DoUploadDraft();
        Settle(2);
    }
    // Always the same one.
    ASSERT_EQ(service.drafts.Size(), 1);
    EXPECT_EQ(service.drafts[0]["templateId"].AsText(), editor.mIsModifyDraftId);
    EXPECT_EQ(service.drafts[0]["textList"][0]["text"].Text(), "Hello");

    home.ConfirmEdit();
    ASSERT_TRUE(RunUntil([&] { return !editor.PreviewPath.empty(); }));
    Settle(3);
    auto& uploader = Panel<UGCUploader>(UGC::Panel::Upload);
    uploader.mTemplateName->SetText("At sea");
    Settle();
    See("Upload");
    const size_t before = service.templates.Size();
    // The template arrives but the answer is lost, so the count goes up by one while the editor
    // stays open, not knowing.
    service.Cut("save");
    uploader.DoUpload();
    Settle(3);
    ASSERT_TRUE(UGC::Instance());
    service.Allow("save");
    // Trying again must first find out whether the template had come, then change it. If either
    // the list or the change is refused, the uploader may not save anew, or there would be two,
    // and the editor has to stay open.
    for (const char* lookUp : {"getUgcList", "editUgc"}) {
        service.Refuse(lookUp);
        uploader.DoUpload();
        Settle(3);
        EXPECT_EQ(service.templates.Size(), before + 1) << "without " << lookUp << " nobody knows";
        ASSERT_TRUE(UGC::Instance());
        service.Allow(lookUp);
    }
    // Now that both calls work, the template that had come is changed to the new name instead of
    // being joined by another, and the editor closes.
    uploader.mTemplateName->SetText("On the sea");
    uploader.DoUpload();
    Settle(3);
    EXPECT_FALSE(UGC::Instance());
    EXPECT_EQ(service.templates.Size(), before + 1) << "the first one had come";
    const engine::Json kept = service.templates[service.templates.Size() - 1];
    EXPECT_EQ(kept["templateName"].Text(), "On the sea");
    // The field holds the booth's title, not the VIDEOBOOTH_DANCE that is its id.
    EXPECT_EQ(kept["boothList"][0]["boothId"].Text(), "Dance");
    EXPECT_EQ(kept["boothList"][0]["position"].Text(), "539,959");
    EXPECT_EQ(kept["textList"][0]["text"].Text(), "Hello");

    UGC& again = Open();
    auto& list = Panel<UGCTemplateList>(UGC::Panel::List);
    // Goes through JSON as the service kept it, so this also tests that what was written can be
    // read.
    list.Modify(engine::FromJson<UGCContent>(kept));
    ASSERT_TRUE(RunUntil([&] { return again.Film().Items(Layer::Clips).size() == 1; }));
    Settle();
    EXPECT_EQ(again.mIsModifyId, kept["templateId"].AsText());
    EXPECT_EQ(again.Background().Length(), 600);

    // The film is that of its parts, whichever way one leaves them.
    const auto file = again.BgVideoFilePath;
    EXPECT_FALSE(file.empty());
    world.Back();
    Settle();
    EXPECT_EQ(again.BgVideoFilePath, file);
    again.OpenPanel(UGC::Panel::Background);
    auto& parts = Panel<UGCBackgroundPanel>(UGC::Panel::Background);
    parts.SetBackground({});  // a popup that was only looked at
    EXPECT_EQ(again.BgVideoFilePath, file);
    // Nor does a video change them for which there is no room.
    Answer("requestPermission", "onPermission", "ALLOWED");
    // Answer() doesn't fit here: the listener is the sixth value, and the question itself must
    // return true.
    world.shell.Answer("pickMedia", [](std::span<const engine::ShellValue> values) {
        const std::string video = "servers/regional/store/sea.mp4";
        values[5].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onPicked",
                                                                         {true, true, video});
        return engine::ShellValue(true);
    });
    FilmTime& only = again.Background().Items(Layer::Background)[0]->time;
    // With 29'900 ms taken there is no room left for the video. Neither the parts nor the finished
    // film may change.
    const FilmTime usual = std::exchange(only, {0, 29'900});
    parts.BG_OnOpenPhoto();
    Settle(3);
    EXPECT_EQ(again.Background().Items().size(), 1);
    EXPECT_EQ(again.BgVideoFilePath, file);
    only = usual;
    // A real change, unlike those above: the old film no longer matches its parts, so its path is
    // emptied at once. Leaving the panel makes a new one, of 600 + 200 ms.
    parts.SetBackground(Backdrop::Of({1, 0.5F, 0.3F, 1}));
    FilmTime& added = again.Background().Items(Layer::Background)[1]->time;
    added.off = added.on + 200;
    EXPECT_TRUE(again.BgVideoFilePath.empty());
    world.Back();
    ASSERT_TRUE(RunUntil([&] { return !again.BgVideoFilePath.empty(); }));
    Settle(3);
    Panel<UGCHomePanel>(UGC::Panel::Home).DoUploadDraft();
    Settle(2);
    const engine::Json draft = service.drafts[service.drafts.Size() - 1];
    // The draft must refer to the film that was just made anew, and still have the clip.
    EXPECT_FALSE(draft["bgVideoUrl"].Text().empty());
    EXPECT_FALSE(draft["thumbNail"].Text().empty());
    EXPECT_EQ(draft["boothList"].Size(), 1);

    // Without parts there is no film of them.
    again.OpenPanel(UGC::Panel::Background);
    // Leaving with no parts must not wait for a film: the length is 0 and the tip to add something
    // returns.
    for (FilmItem* part : again.Background().Items()) again.Remove(*part);
    world.Back();
    Settle();
    EXPECT_EQ(again.Film().Length(), 0);
    EXPECT_TRUE(again.addTip->Active());

    // What can't be filmed just now isn't lost either.
    std::string broken = engine::Json::Object().Set("contents", Booths()).Write();
    // Replaces the 7 characters of "booths/", so the booth is still listed but its content can't
    // be found.
    broken.replace(broken.find("booths/"), 7, "nowhere/");
    Answer("onFindBoothContentsJson", "onFindBoothContentsJson", broken);
    again.Reset();
    Settle();
    list.Modify(engine::FromJson<UGCContent>(kept));
    ASSERT_TRUE(RunUntil([&] { return again.Background().Length() > 0; }));
    Settle(3);
    EXPECT_EQ(again.mIsModifyId, kept["templateId"].AsText());
    // The clip stays as a missing one and is still written out, so saving the template now
    // wouldn't drop its booth.
    ASSERT_EQ(again.Write().boothList.size(), 1U);
    EXPECT_TRUE(dynamic_cast<VlogDataInfo*>(again.Film().Items(Layer::Clips)[0])->IsMissing());
}

// After a failed save the editor can't know whether the draft arrived. An earlier draft made in
// the same way must not be taken for it.
TEST_F(UGCTest, ADraftThatWasKeptBeforeIsntTakenForALostOne) {
    UGC& editor = Open();
    auto& home = Panel<UGCHomePanel>(UGC::Panel::Home);
    for (bool isLost : {false, true}) {
        editor.Reset();
        Panel<UGCTemplateList>(UGC::Panel::List).OpenEditPanel();
        auto& background = Panel<UGCBackgroundPanel>(UGC::Panel::Background);
        background.SetBackground({.id = "SEA", .picture = Sea()});
        editor.Background().Items(Layer::Background)[0]->time.off = 60;
        background.BG_OnConfirm();
        ASSERT_TRUE(RunUntil([&] { return !editor.BgVideoFilePath.empty(); }));
        Settle(3);
        // Only the second round fails. The first has left a draft of the same picture and length,
        // the one that could be mixed up with it.
        if (isLost) service.Refuse("saveDraft");
        home.DoUploadDraft();
        Settle(2);
    }
    ASSERT_EQ(service.drafts.Size(), 1);
    service.Allow("saveDraft");
    home.DoUploadDraft();
    Settle(2);
    // Two, because the retry made a draft of its own. Had it taken the earlier one for its own,
    // there would still be one.
    EXPECT_EQ(service.drafts.Size(), 2);
}

}  // namespace

}  // namespace QuveloHesparo
