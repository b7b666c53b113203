/*
 * Drives the editor's popups as a user would and checks what they leave in the edit, and for some
 * of them how they look. The fixture answers the requests for tab titles, and the tests add
 * further answers before they open what needs them. Apart from the film booths, a photo is opened
 * first, and its stage tells after each step what the edit now holds. Popups that need fields set,
 * or that are watched while they open, are instantiated and opened by hand; the others go through
 * Open. Waiting between steps matters, since lists, assets and closing take their time.
 */
#include "module/QUVELO.API/QuveloService.h"
#include "module/app/camera/ar/ContentTransformBase.h"
#include "module/app/media-editor/panels/DecoBackgroundPresenter.h"
#include "module/app/media-editor/panels/DecoBorderPresenter.h"
#include "module/app/media-editor/panels/DecoCharacterPresenter.h"
#include "module/app/media-editor/panels/DecoFilterPresenter.h"
#include "module/app/media-editor/panels/DecoStickerPresenter.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/panels/DecoVolumePresenter.h"
#include "module/app/media-editor/panels/VLogCharacterPresenter.h"
#include "module/app/media-editor/testing/EditTest.h"
#include "module/app/studio/shop/ContentLockPopupController.h"

namespace {

class PopupsTest : public EditTest {
protected:
    PopupsTest() {
        // Each property maps a keyword to the title of its tab. The order of the sticker keywords
        // is also the order of the tabs that TabsAreNewUntilTheyAreChosen goes through.
        world.http.Answer("/properties/FILTER_PROPERTIES",
                          R"({"json":{"LUT_NOIR":{"name":"Black & white"}}})");
        world.http.Answer("/properties/STICKER_PROPERTIES",
                          R"({"json":{"sticker":"Cute","LUT":"Colours","none":"Soon"}})");
        world.http.Answer("/properties/BACKGROUND_PROPERTIES",
                          R"({"json":{"BoothBackground":"All"}})");
    }
    /// By its object's name; none for what isn't seen.
    static Quvelo::UI::CollectionViewCell* Find(const Quvelo::UI::CollectionView& list,
                                                const std::string& id) {
        // Only cells that are active now are searched, so what is scrolled out of sight counts as
        // not there.
        for (auto* cell : list.ActiveCells()) {
            if (cell->Object().name == id) return cell;
        }
        return nullptr;
    }
    void ExpectLook(const std::string& name) {
        // The popup has to come to rest first, or the picture would show it on its way.
        Wait();
        engine::ExpectPicture(world.Picture(),
                              "module/app/media-editor/panels/pictures/" + name + ".png");
    }
    /// A tap on what is listed with that id.
    void Choose(DecoPopup& popup, const Quvelo::UI::CollectionView& list, const std::string& id) {
        // The id must belong to an active cell: otherwise Find gives null, and that is what would
        // be passed on.
        popup.OnSelectContent(Find(list, id));
        Wait();
    }
};

TEST_F(PopupsTest, AFilterIsSeenAtOnceAndGoesBackWhenCancelled) {
    EditStage& stage = OpenPhoto();
    // A reference to the controller's own flag, so the last check sees what the popup did to it.
    // It is cleared after the photo is opened, so that only the filter can set it.
    bool& isChanged = KivraAdapter::Get<IRenderController>()->HasRenderDirty;
    isChanged = false;
    auto& popup = Open<DecoFilterPresenter>();
    Wait();
    Choose(popup, *popup.collectionView, "LUT_NOIR");
    EXPECT_EQ(stage.Now().filter.id, "LUT_NOIR");
    engine::Color32 seen = At(Picture(), 36, 48);
    // Wide on purpose: red may lie between 70 and 190, enough to tell that the filter is on
    // without depending on exact rendering.
    EXPECT_NEAR(seen.r, 130, 60);
    ExpectLook("Filters");
    popup.Cancel();
    EXPECT_FALSE(popup.HasResult());
    EXPECT_EQ(stage.Now().filter, ColorFilter());
    EXPECT_FALSE(isChanged) << "as if it had never been";
}

TEST_F(PopupsTest, WhatIsOnThePictureIsTheChosenOne) {
    EditStage& stage = OpenPhoto();
    auto& popup = Open<DecoBackgroundPresenter>();
    Wait();
    Choose(popup, *popup.collectionView, "BG_SKY");
    // The index is kept because choosing a colour may move the selection, and cancelling the
    // colour has to bring it back.
    const int sky = popup.collectionView->SelectedIndex();
    auto& picker =
        dynamic_cast<CameraColorCollectionViewCell&>(*popup.colorCollectionView->ActiveCells()[0]);
    popup.OnSelectedColor(picker);
    EXPECT_EQ(stage.Now().background.id, "COLOR_ffffffff");
    // Only the choice of colour is cancelled. The popup stays open and returns to the background
    // chosen before, not to the one the photo had.
    popup.shopColorController->Cancel();
    EXPECT_EQ(stage.Now().background.id, "BG_SKY");
    EXPECT_EQ(popup.collectionView->SelectedIndex(), sky);
}

/// A finger may be quicker than the popup.
TEST_F(PopupsTest, WhatHasNotOpenedYetChangesNothing) {
    EditStage& stage = OpenPhoto();
    // The edit starts with values that differ from the defaults, so a popup that wrote its
    // defaults would be noticed.
    ASSERT_TRUE(Finish(stage.Show(
        {.background = Backdrop::Of({0, 0, 1, 1}), .frame = {.ratio = "Ratio3To4", .scale = 7}})));
    const Edit before = stage.Now();
    // One step after opening is too early for the popup to have loaded, and that is when the
    // button is pressed. The wait afterwards lets the rest of the opening run, which must not
    // change the edit either.
    auto press = [this](auto& popup, auto button) {
        popup.Open();
        world.Step();
        (popup.*button)();
        Wait();
    };
    // The border popup works on a controller that has to be set before it opens, so this makes a
    // fresh one for each press.
    auto border = [&stage]() -> DecoBorderPresenter& {
        auto& popup = *TemplateFactory::Instantiate<DecoBorderPresenter>();
        popup.controller = &stage;
        return popup;
    };
    press(*TemplateFactory::Instantiate<DecoFilterPresenter>(), &DecoFilterPresenter::Save);
    press(*TemplateFactory::Instantiate<DecoFilterPresenter>(), &DecoFilterPresenter::Cancel);
    press(*TemplateFactory::Instantiate<DecoBackgroundPresenter>(), &DecoBackgroundPresenter::Save);
    press(*TemplateFactory::Instantiate<DecoBackgroundPresenter>(),
          &DecoBackgroundPresenter::Cancel);
    press(border(), &DecoBorderPresenter::Save);
    press(border(), &DecoBorderPresenter::Cancel);
    EXPECT_EQ(stage.Now(), before);
}

TEST_F(PopupsTest, OtherPopupsLookLikeIt) {
    EditStage& stage = OpenPhoto();
    auto& stickers = Open<DecoStickerPresenter>();
    Wait();
    ExpectLook("Stickers");
    Choose(stickers, *stickers.collectionView, "STICKER_HEARTBEAT");
    ASSERT_EQ(stage.Now().items.size(), 1U);
    EXPECT_EQ(stage.Now().items[0].LoopCount, 4);
    Wait();

    auto& backgrounds = *TemplateFactory::Instantiate<DecoBackgroundPresenter>();
    // Both extra slots are set before opening, so that they are there when the list is filled.
    backgrounds.useTransparentSlot = backgrounds.useCameraBgSlot = true;
    backgrounds.Open();
    Wait();
    Choose(backgrounds, *backgrounds.collectionView, "BG_SKY");
    EXPECT_EQ(stage.Now().background.id, "BG_SKY");
    CameraTest::ExpectLook("module/app/media-editor/panels", "Backgrounds");
    backgrounds.Cancel();
    // Cancelling goes back to the empty backdrop, as the photo had none when this popup opened.
    EXPECT_EQ(stage.Now().background, Backdrop());
    Wait();

    auto& border = *TemplateFactory::Instantiate<DecoBorderPresenter>();
    border.controller = &stage;
    border.Open();
    Wait();
    border.screenScaler->SetValue(-30);
    // The fifth ratio is the square one, as the next check shows.
    border.ratios[4]->SetOn(true);
    EXPECT_EQ(stage.Frame().ratio, "Ratio1To1");
    ExpectLook("Border");
    border.Save();
    EXPECT_TRUE(border.HasResult());
    EXPECT_EQ(stage.Frame().scale, -30);
    Wait();

    auto& volume = Open<DecoVolumePresenter>();
    ExpectLook("Volume");
    volume.Save();
    // No slider was moved, so the percents are the same as on opening and Save closes without a
    // result.
    EXPECT_FALSE(volume.HasResult());
}

TEST_F(PopupsTest, WhatIsCancelledHasNeverBeen) {
    EditStage& stage = OpenPhoto();
    ASSERT_TRUE(Finish(stage.Show({.background = Backdrop::Of({0, 0, 1, 1}),
                                   .frame = {.ratio = "Ratio3To4",
                                             .scale = 7,
                                             .colorId = ColorId::ConvertToBgId({1, 0, 0, 1})},
                                   .videoVolume = 0.473F,
                                   .items = {Sticker({0, 0}), Text("Hello")}})));
    const Edit before = stage.Now();
    // Opens a popup, makes a change and goes back. The check in the middle proves that the change
    // reached the edit; without it, a change that did nothing would pass as well restored.
    auto cancel = [&](auto& popup, const std::function<void()>& change) {
        popup.Open();
        Wait();
        change();
        EXPECT_NE(stage.Now(), before) << popup.Object().name;
        world.Back();
        Wait();
        EXPECT_EQ(stage.Now(), before) << popup.Object().name;
    };
    auto& filters = *TemplateFactory::Instantiate<DecoFilterPresenter>();
    cancel(filters, [&] { Choose(filters, *filters.collectionView, "LUT_NOIR"); });
    auto& backgrounds = *TemplateFactory::Instantiate<DecoBackgroundPresenter>();
    cancel(backgrounds, [&] { Choose(backgrounds, *backgrounds.collectionView, "BG_SKY"); });
    auto& border = *TemplateFactory::Instantiate<DecoBorderPresenter>();
    border.controller = &stage;
    cancel(border, [&] {
        border.screenScaler->SetValue(20);
        border.ratios[2]->SetOn(true);
    });
    auto& volume = *TemplateFactory::Instantiate<DecoVolumePresenter>();
    // The volume is set past the slider, so the popup's percents don't know of it. It still has to
    // come back, because Cancel writes the old volume without asking whether anything changed.
    cancel(volume, [&] { KivraAdapter::Get<IVideoController>()->volume = 0.2F; });
}

TEST_F(PopupsTest, ALockedStickerIsUnlockedByAnAdvert) {
    // The sticker is reported as locked, the advert answers through its callback as soon as it is
    // shown, and the service then confirms the unlocking.
    world.shell.Answer("findContentJson",
                       R"({"id":"STICKER_STAR","path":"editor/stickers/STAR","isLock":true})");
    world.shell.Answer("onShow", [](Values values) {
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onShowCallback", {2});
        return engine::ShellValue();
    });
    world.http.Answer("https://api/AdvertisingUnlockItemRequest", R"({"isSuccess":true})");
    EditStage& stage = OpenPhoto();
    auto& popup = Open<DecoStickerPresenter>();
    Wait();
    // First the user declines and nothing is placed, then he agrees and the same tap gives one
    // sticker. In this order, the first pass also shows that declining unlocks nothing.
    for (bool wants : {false, true}) {
        popup.OnSelectContent(Find(*popup.collectionView, "STICKER_STAR"));
        world.Run(0.5);
        // The lock's popup must be the active one by now: the cast to a reference throws if
        // another one is.
        dynamic_cast<ContentLockPopupController&>(*Popup::ActivePopup()).Close(wants);
        Wait();
        EXPECT_EQ(stage.Now().items.size(), wants ? 1U : 0U);
    }
    // It is unlocked from now on.
    auto& again = Open<DecoStickerPresenter>();
    Wait();
    // This time no lock popup is answered, so a second sticker can appear only if the unlocking
    // was remembered.
    Choose(again, *again.collectionView, "STICKER_STAR");
    EXPECT_EQ(stage.Now().items.size(), 2U);
}

TEST_F(PopupsTest, TabsAreNewUntilTheyAreChosen) {
    OpenPhoto();
    auto& popup = Open<DecoStickerPresenter>();
    Wait();
    EXPECT_EQ(popup.keywordTab->Keywords(), (std::vector<std::string>{"Cute", "Colours", "Soon"}));
    popup.keywordTab->SetSelectedIndex(1);
    EXPECT_EQ(popup.Contents.front()->id, "LUT_PEACH");
    popup.keywordTab->SetSelectedIndex(2);
    // Its keyword finds no contents, and the tab is then empty instead of keeping those of the tab
    // before.
    EXPECT_TRUE(popup.Contents.empty());
}

TEST_F(PopupsTest, ATextCanBeChangedLater) {
    EditStage& stage = OpenPhoto();
    auto& popup = Open<DecoSubtitlesPresenter>();
    popup.subtitlesInputField->SetText("Hello 안녕");
    // From letters alone to a solid background. The colour is still the white it starts with, so
    // it now fills the background and the letters turn black, which is checked below.
    popup.OnNextType();
    ExpectLook("Text");
    popup.Save();
    Wait();
    ASSERT_EQ(stage.Now().items.size(), 1U);
    EXPECT_EQ(stage.Now().items[0].TextFontColor(), (engine::Color{0, 0, 0, 1}));

    auto& again = *TemplateFactory::Instantiate<DecoSubtitlesPresenter>();
    // Set before opening, because the text and its look are taken over just once, in OnOpened.
    again.editingInfo = DecoItemManager::DecoItems()[0]->SceneObjectOnCanvas->Get<SubtitleInfo>();
    again.Open();
    Wait();
    EXPECT_EQ(again.subtitlesInputField->Text(), "Hello 안녕");
    // The solid background read from the text becomes the half clear one, hence the alpha of 0.5
    // at the end. Had the type not been taken over, this step would lead to a solid background
    // instead.
    again.OnNextType();
    again.subtitlesInputField->SetText("Bye");
    again.Save();
    Edit edit = stage.Now();
    // Still one item: the text was changed where it lies and not placed a second time.
    ASSERT_EQ(edit.items.size(), 1U);
    EXPECT_EQ(edit.items[0].Thumbnail, "Bye");
    EXPECT_EQ(edit.items[0].textBgColor.back(), 0.5F);
}

// The same member as in the answers below, for comparing.
const QuveloPhotoBoothCharacter mina{.userId = "me", .characterId = "mina", .name = "Mina"};

TEST_F(PopupsTest, AvatarsStandOnThePictureAndCanBeChanged) {
    std::string members = R"({"characters":[{"userId":"me","characterId":"mina","name":"Mina"}]})";
    // Both questions get the same answer. The text is held by reference, so emptying it later
    // changes what the next question gets.
    for (const char* question : {"selectBoothContent", "openCharacterSelector"}) {
        Tell(question, "onOpenCharacterSelectorCallback", [&members](auto) { return members; });
    }
    EditStage& stage = OpenPhoto();
    auto& popup = Open<DecoCharacterPresenter>();
    Wait();
    ExpectLook("Avatars");
    popup.OnSelectContent(popup.collectionView->ActiveCells()[2]);
    // The avatar is placed only after it has loaded, which may take longer than a plain wait.
    Until([] { return !DecoItemManager::DecoItems().empty(); });
    ASSERT_EQ(stage.Now().items.size(), 1U);
    DecoModel dancer = stage.Now().items[0];
    EXPECT_EQ(dancer.ContentId, "VIDEOBOOTH_DANCE");
    EXPECT_EQ(dancer.members, std::vector{mina});
    EXPECT_GE(dancer.Duration, 5);
    stage.shorterSide = 360;
    stage.SetFrame({});
    // A fixed size and a fixed moment make the dancer stand the same way in each run, so that the
    // pictures can be compared.
    stage.ShowAt(1);
    engine::ExpectPicture(Picture(), "module/app/media-editor/panels/pictures/Placed.png");
    auto& chosen =
        *DecoItemManager::DecoItems()[0]->SceneObjectOnCanvas->GetBelow<ContentTransformBase>();
    chosen.SetMarked(true);
    world.Run(0.4);
    // Time has passed while the mark appeared, so the moment is set again before the picture is
    // taken.
    stage.ShowAt(1);
    engine::ExpectPicture(Picture(), "module/app/media-editor/panels/pictures/Marked.png");
    chosen.SetMarked(false);

    auto& again = *TemplateFactory::Instantiate<DecoCharacterPresenter>();
    // With a character given before opening, the popup changes that one and doesn't add another.
    again.selectedCharacter = DecoItemManager::DecoItems()[0]->SceneObjectOnCanvas;
    again.Open();
    Wait();
    EXPECT_EQ(again.collectionView->SelectedIndex(), 2);
    ExpectLook("AvatarsChosen");
    again.OnSelectContent(again.collectionView->ActiveCells()[0]);
    // The old content stays until the new one has loaded, so the item's id is what tells that the
    // change is done.
    Until([&] { return stage.Now().items[0].ContentId == "PHOTOBOOTH_01"; });
    EXPECT_EQ(stage.Now().items.size(), 1U);
    EXPECT_EQ(stage.Now().items[0].Duration, 0) << "a photo stays one";
    // An empty answer, as when no one was chosen, must leave the members as they are.
    members = "";
    again.OnChangeMember();
    Wait();
    EXPECT_EQ(stage.Now().items[0].members, std::vector{mina});

    Edit edit = stage.Now();
    // Showing the edit once more has to give equal items, so what is kept of an avatar is enough
    // to build it again.
    EXPECT_TRUE(Finish(stage.Show(edit)));
    EXPECT_EQ(stage.Now().items, edit.items);
}

TEST_F(PopupsTest, TheServiceChoosesTheTabsOfAvatars) {
    QuveloService::hosts().API = "https://api";
    world.http.Answer("https://api", "{}");
    world.http.Answer("https://api/properties/PHOTOBOOTH_KEYWORDS",
                      R"({"json":["Dance","Friends"]})");
    OpenPhoto();
    auto& popup = Open<DecoCharacterPresenter>();
    Wait();
    // The tab for all comes first, before those the service names, which keep their order.
    EXPECT_EQ(popup.keywordTab->Keywords(), (std::vector<std::string>{"All", "Dance", "Friends"}));
}

TEST_F(PopupsTest, ABoothForAFilmComesWithItsMembers) {
    // The answers of the app and the members that must come of them: those it names, or the user
    // alone if the list is empty or absent.
    struct {
        const char* answer;
        std::vector<QuveloPhotoBoothCharacter> members;
    } const cases[] = {
        {R"({"characters":[{"userId":"me","characterId":"mina"}]})", {mina}},
        {R"({"characters":[]})", {BoothMembers::Me()}},
        {"{}", {BoothMembers::Me()}},
    };
    for (const auto& [answer, members] : cases) {
        Tell("getDefaultSelectedMembers", "onDefaultSelectedMembersCallback",
             [answer](auto) { return std::string(answer); });
        auto& popup = *TemplateFactory::Instantiate<VLogCharacterPresenter>();
        popup.useActionMode = true;
        // New for each case, so a choice left from the case before can't pass for this one.
        std::optional<ARContent> choice;
        // Added before the popup opens, so no choice can be missed.
        popup.OnChosen.Add(popup, [&choice](const ARContent& chosen) { choice = chosen; });
        popup.Open();
        Wait();
        EXPECT_EQ(popup.Contents.size(), 5U) << "booths for one";
        popup.OnSelectContent(popup.collectionView->ActiveCells()[1]);
        Wait();
        ASSERT_TRUE(choice);
        EXPECT_EQ(choice->BoothContent.id, "VIDEOBOOTH_DANCE");
        EXPECT_EQ(choice->SelectedCharacters, members);
    }
}

}  // namespace
