/*
 * Drives the face code pages inside the running application, by touches or direct calls on the
 * panels, and checks what the popups, `FaceCodeController` and the fake service then hold. The
 * fixture opens the screen by a link and waits until it has loaded; after a step, `Settle` lets
 * requests and animations finish before the checks. Failures come from refusing, cutting or
 * holding single routes, and lifting that shows whether the page recovers. The controller is a
 * single instance that loads when it opens, so tests that need a fresh load destroy it and open it
 * again.
 */
#include <gtest/gtest.h>

#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/avatar/AvatarPhotos.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeEntry.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodePages.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodePreviewController.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeUGC.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCreatePanel.h"
#include "module/app/regional-ugc-facecode/facecode/FaceMorePanel.h"
#include "module/app/regional-ugc-facecode/facecode/FaceSavePanel.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"
#include "module/app/shell/Module.h"

namespace QuveloHesparo {

namespace {

/// The application with the face codes' screen open.
class FacePagesTest : public RegionalTest {
protected:
    FacePagesTest() : RegionalTest(ModuleOptions()) {
        EXPECT_TRUE(world.RunUntil([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        }));
        auto pictures = [this](const engine::HttpRequest& request) {
            return service.Answer(request);
        };
        world.http.Answer(QuveloRuntimeSettings::Active().regionalStoreHost, pictures);
        Links::OpenWithUrl("quvelo://dovdov?module=FaceCode", true);
        EXPECT_TRUE(world.RunUntil([] {
            auto* controller = FaceCodeController::Instance();
            return controller && controller->IsLoaded();
        }));
        Settle();
    }
    void Settle() {
        // Time and pending work alternate because one can start the other: an answer may begin an
        // animation, and its end may send a request. Four rounds make 1.2 of simulated time.
        for (int i = 0; i < 4; ++i) {
            world.Run(0.3);
            world.Settle();
        }
    }
    void Tap(const engine::SceneObject& object) {
        // The local rect may start left of the origin: x = -50 with a width of 100 puts the middle
        // at 0. The touch goes to a point on the screen, not to the object's handler. The object
        // needs a `UiRect`.
        engine::Rect rect = engine::UiRect::Find(object)->Local();
        engine::Vector3 middle(rect.x + rect.width / 2, rect.y + rect.height / 2, 0);
        world.Touch(engine::Vector2(object.PointToWorld(middle)));
        Settle();
    }
    template <typename T>
    T* Top() {
        // Null when no popup or one of another kind is on top.
        return dynamic_cast<T*>(Popup::ActivePopup());
    }
    /// Both orientations.
    void ExpectLook(const std::string& name) {
        // "Library", for example, is compared with Library.png and then with LibraryWide.png.
        for (bool isUpright : {true, false}) {
            QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                                   : engine::Orientation::LandscapeLeft);
            Settle();
            // There "Save" is pale until the face has a name.
            if (name != "Create") engine::ExpectReadable(name);
            engine::ExpectPicture(world.Picture(),
                                  "module/app/regional-ugc-facecode/facecode/pictures/" + name +
                                      (isUpright ? ".png" : "Wide.png"));
        }
        // Leaves the screen upright, as the next steps of a test expect it.
        QuveloScreen::SetOrientation(engine::Orientation::Portrait);
        Settle();
    }
    /// Of the user, for everybody to see after a review.
    void Publish(const std::string& name, int status) {
        auto& avatar = *MainAvatar::MainContext();
        // This goes past the create panel, so the controller learns of the new face only by the
        // refresh below.
        EXPECT_TRUE(Wait(DovServiceManager::PostFacePublishRequest(
            name, " ", status, avatar.Metadata, AvatarPhotos::Profile(avatar, 220))));
        Faces().RefreshMyRole();
        Settle();
    }
    FaceCodeController& Faces() { return *FaceCodeController::Instance(); }
    MyFacesPage& Mine() {
        // Page 0 is the library. When the own faces are already shown, no tap is needed.
        if (Faces().pager->CurrentPageIndex() == 0) Tap(Faces().myRoleToggle->Object());
        return *Faces().pager->ActivePage()->Object().GetBelow<MyFacesPage>();
    }
    static FaceCodeCardCell& Card(const FaceCodeCardCollectionView& cards, size_t index) {
        // Among the own faces cell 0 is the card for a new face, so `MyList[0]` sits at index 1.
        // The cast throws for another kind of cell.
        auto& view = *cards.Object().Get<Quvelo::UI::CollectionView>();
        return dynamic_cast<FaceCodeCardCell&>(*view.ActiveCells().at(index));
    }
    std::vector<std::string> Told(const std::string& event) const {
        std::vector<std::string> places;
        for (const engine::Json& each : service.events)
            if (each["e"].Text() == event) places.push_back(each.Write());
        return places;
    }
};

TEST_F(FacePagesTest, TheLibraryShowsTheLastTag) {
    ExpectLook("Library");
    auto& library = *Faces().pager->ActivePage()->Object().GetBelow<FaceLibraryPage>();
    EXPECT_EQ(library.cards->Data().size(), 6);
    // Two choices without a pause: an answer for tag 1 must not replace that for tag 2, whose 3
    // faces differ from the 6 at the start.
    library.tagBar->SetSelectedIndex(1);
    library.tagBar->SetSelectedIndex(2);
    Settle();
    EXPECT_EQ(library.cards->Data().size(), 3);
    EXPECT_EQ(Faces().CurrentTag, "cool");
    service.Refuse("listByTag");
    library.tagBar->SetSelectedIndex(0);
    Settle();
    // The old faces have to go when the new ones can't be had, or the 3 cool ones would stand
    // under another tag.
    EXPECT_TRUE(library.cards->Data().empty());
    Tap(*library.why->again);
    EXPECT_TRUE(library.why->again->Active()) << "the service is still away";
    service.Allow("listByTag");
    Tap(*library.why->again);
    EXPECT_EQ(library.cards->Data().size(), 6);
    EXPECT_FALSE(library.why->Object().Active());
}

TEST_F(FacePagesTest, ALibraryThatDidNotComeIsThereOnceItsPageIsSeenAgain) {
    auto& library = *Faces().pager->ActivePage()->Object().GetBelow<FaceLibraryPage>();
    // Brings about by hand what a failed load leaves behind. The service itself would answer.
    Faces().TagList.clear();
    Faces().changed.Raise();
    EXPECT_TRUE(library.why->again->Active());
    Tap(Faces().myRoleToggle->Object());
    // Coming back to the page is what starts the load, without a tap on the retry button.
    Tap(Faces().roleToggle->Object());
    EXPECT_EQ(library.cards->Data().size(), 6);
}

TEST_F(FacePagesTest, OwnFacesThatDidNotComeCanBeAskedForAgain) {
    service.Refuse("myList");
    // The own faces are asked for when the screen opens, so it has to be built again while the
    // route is refused.
    DestroyNow(Faces().Object());
    PopupExtensions::OpenPopuphPage<FaceCodeController>();
    Settle();
    MyFacesPage& mine = Mine();
    EXPECT_TRUE(mine.why->again->InScene());
    EXPECT_FALSE(mine.countTip->Active()) << "nobody knows";
    service.Allow("myList");
    Tap(*mine.why->again);
    // The user has no faces yet. The one entry is the card for a new face.
    EXPECT_EQ(mine.cards->Data().size(), 1);
    EXPECT_FALSE(mine.why->Object().Active());
}

TEST_F(FacePagesTest, TheLibraryLoadsWhileTheUserSeesTheOwnFaces) {
    auto& library = *Faces().pager->ActivePage()->Object().GetBelow<FaceLibraryPage>();
    // `answered` is the index of the first request that is held back. The loop below reads the
    // size again at each turn, because a released answer can lead to another request.
    size_t answered = world.http.Requests().size();
    world.http.Hold();
    library.tagBar->SetSelectedIndex(2);
    Tap(Faces().myRoleToggle->Object());
    while (answered < world.http.Requests().size()) world.http.Release(answered++);
    Settle();
    Tap(Faces().roleToggle->Object());
    EXPECT_EQ(library.cards->Data().size(), 3);
}

TEST_F(FacePagesTest, TheLastOfTwoQuickTabsCounts) {
    // After 0.1 the pager may still be moving to the own faces, so the second choice has to win
    // over a page change under way.
    Faces().myRoleToggle->SetOn(true);
    world.Run(0.1);
    Faces().roleToggle->SetOn(true);
    Settle();
    EXPECT_EQ(Faces().pager->CurrentPageIndex(), 0);
    EXPECT_TRUE(Faces().roleToggle->isOn);
}

TEST_F(FacePagesTest, AFaceIsSubmittedThenDeletedOnlyWhenTheServiceAgrees) {
    Publish("Mine", 0);
    Publish("Approved", 2);
    MyFacesPage& mine = Mine();
    EXPECT_EQ(mine.title->text, "Mine (2/5)");
    ExpectLook("Mine");
    Card(*mine.cards, 1).MyRoleCardMoreBtnClick();
    Settle();
    service.Refuse("updateStatus");
    Top<FaceMorePanel>()->MyRole_MoreSubmitBtnClick();
    Settle();
    // A refused change leaves the panel open and the status at 0. The list follows what the
    // service has agreed to, not the click.
    ASSERT_TRUE(Top<FaceMorePanel>());
    EXPECT_EQ(Faces().MyList[0].status, 0);
    service.Allow("updateStatus");
    Tap(*Top<FaceMorePanel>()->submitButton);
    EXPECT_FALSE(Top<FaceMorePanel>());
    EXPECT_EQ(Faces().MyList[0].status, 1);

    // This face has status 2. Its delete button neither asks nor deletes, so the panel is still on
    // top and has to be closed.
    Card(*mine.cards, 2).MyRoleCardMoreBtnClick();
    Settle();
    Top<FaceMorePanel>()->MyRole_MoreDeleteBtnClick();
    Settle();
    EXPECT_EQ(Faces().MyList.size(), 2);
    Top<FaceMorePanel>()->Close();
    Settle();
    Card(*mine.cards, 1).MyRoleCardMoreBtnClick();
    Settle();
    service.Refuse("myList");  // it is gone all the same
    Top<FaceMorePanel>()->MyRole_MoreDeleteBtnClick();
    Settle();
    // The click only opens a question, and the face goes after its OK. With `myList` refused the
    // list can't be read anew, so the controller has to take the entry out itself.
    EXPECT_EQ(Faces().MyList.size(), 2);
    Top<MessageBox>()->OnOk();
    Settle();
    EXPECT_EQ(Faces().MyList.size(), 1);
    EXPECT_EQ(mine.title->text, "Mine (1/5)");
}

TEST_F(FacePagesTest, ATypedCodeLeadsToItsFace) {
    world.shell.Answer("findContentJson", [](std::span<const engine::ShellValue> values) {
        return values[0].To<std::string>() != "HAT_00" ? "" : R"({"id": "HAT_00", "title": "Hat",
            "property": 42, "price": 1200, "thumbnail": "clothes/HAT_00"})";
    });
    Faces().EnterCode();
    Settle();
    auto& entry = *Top<FaceCodeEntry>();
    // The first code is one digit short, 15 characters instead of 16. The second reaches 16 only
    // by its space, so the length counts after trimming. The third has the right length but
    // belongs to no face.
    for (const char* text : {"QUVELOFACE10001", "QUVELOFACE10001 ", "QUVELOFACE100019"}) {
        entry.inputField->SetText(text);
        Tap(entry.okButton->Object());
        EXPECT_TRUE(entry.errorText->Active()) << text;
    }
    entry.inputField->SetText(std::string(5000, 'x'));
    EXPECT_LT(entry.inputField->Text().size(), 50) << "a page that was pasted";
    // As keyboards leave it.
    entry.inputField->SetText("QUVELOFACE100014 ");
    // New text takes the old error away before OK is pressed.
    EXPECT_FALSE(entry.errorText->Active());
    Tap(entry.okButton->Object());
    auto* preview = Top<FaceCodePreviewController>();
    ASSERT_TRUE(preview);
    // The button becomes usable once the offer has loaded, so the checks below can look into it.
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return preview->buyButton->interactable;
    }));
    EXPECT_EQ(preview->Offer()->avatar.Get(QuveloPropertyFlag::AccessoryHeadwear), "@HAT_00");
    ExpectLook("Preview");
    // The page closes at once, while the question about the purchase is still on its way. That
    // question must not open over the screen below.
    preview->BuyBtnClick();
    preview->Close();
    Settle();
    EXPECT_EQ(Popup::ActivePopup(), &Faces()) << "asked about a face that was left";
}

TEST_F(FacePagesTest, AFaceNeedsANameAndKeepsWholeLetters) {
    AnswerLater("onFindBoothContentsJson", "onFindBoothContentsJson",
                R"({"contents": [{"id": "PHOTOBOOTH_01", "title": "Victory",
                    "content": {"id": "PHOTOBOOTH_01", "path": "booths/PHOTOBOOTH_01"}}]})");
    Tap(Card(*Mine().cards, 0).Object());
    auto* panel = Top<FaceCreatePanel>();
    ASSERT_TRUE(panel);
    // The booth's picture is opaque only after it has arrived, and the comparison below needs it.
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return panel->boothImage->color.a == 1;
    }));
    // The first entry opens the colour picker. The back key then closes the picker alone, and the
    // panel under it stays.
    panel->colors->SetSelectedIndex(0);
    Settle();
    world.Back();
    Settle();
    EXPECT_FALSE(panel->colorPicker->Active());
    ASSERT_EQ(Top<FaceCreatePanel>(), panel);
    panel->colors->SetSelectedIndex(3);
    ExpectLook("Create");
    // Spaces alone aren't a name, so submitting keeps no face.
    panel->nameField->SetText("   ");
    panel->nameField->ended.Raise("   ");
    panel->Submit();
    Settle();
    EXPECT_TRUE(Faces().MyList.empty());
    // The emoji takes two UTF-16 units: 39 + 2 = 41 is over the limit of 40, and half of it would
    // be a broken letter, so it is dropped whole. The name works alike: 9 + 2 = 11 is over 10,
    // which leaves 9.
    std::string words(39, 'x');
    panel->description->SetText(words + "😀");
    EXPECT_EQ(panel->description->Text(), words);
    panel->nameField->SetText("Ten units😀");
    EXPECT_EQ(panel->nameLength->text, "9/10");
    panel->nameField->SetText("Plain");
    service.Refuse("publish");
    panel->Submit();
    Settle();
    ASSERT_EQ(Top<FaceCreatePanel>(), panel) << "a server in trouble";
    service.Allow("publish");
    // From here on the service may have kept the face although the panel got no answer.
    service.Cut("publish");
    panel->Submit();
    Settle();
    // Nobody answered, so the same button sends it again, unless it is there.
    ASSERT_EQ(Top<FaceCreatePanel>(), panel);
    // The name changes between two tries, so the panel can't find a lost face by the present name
    // alone.
    panel->nameField->SetText("Simple");
    panel->Submit();
    Settle();
    service.Allow("publish");
    // Before publishing again the panel looks for the lost face, and it needs both of these calls.
    // When one fails it can't tell, so it sends nothing; a guess could keep the face twice.
    for (const char* lookUp : {"myList", "useCode"}) {
        const size_t before = service.faces.Size();
        service.Refuse(lookUp);
        panel->Submit();
        Settle();
        EXPECT_EQ(service.faces.Size(), before) << "without " << lookUp << " nobody knows";
        ASSERT_EQ(Top<FaceCreatePanel>(), panel);
        service.Allow(lookUp);
    }
    panel->Submit();
    Settle();
    // Several tries under two names have left a single face, with the last name.
    ASSERT_EQ(Faces().MyList.size(), 1);
    EXPECT_EQ(Faces().MyList[0].faceName, "Simple");
    EXPECT_EQ(Faces().MyList[0].content, words);
    EXPECT_TRUE(Told("facecode.post.finish").empty());
}

TEST_F(FacePagesTest, AFaceThatWasKeptBeforeIsntTakenForALostOne) {
    Publish("Plain", 0);
    Faces().Create();
    Settle();
    auto* panel = Top<FaceCreatePanel>();
    ASSERT_TRUE(panel);
    // The same name as the face kept before, so a search by name alone would find the wrong one.
    panel->nameField->SetText("Plain");
    const std::string address = DovServiceManager::Host() + "/pinch-face/api/face/publish";
    // The connection fails before the service sees the request, so this try keeps nothing that
    // could be found later.
    world.http.Answer(address, [](const engine::HttpRequest&) {
        return engine::HttpResponse{.failure = engine::HttpResponse::Failure::Connection};
    });
    panel->Submit();
    Settle();
    // Gives the route back to the service for the second try.
    world.http.Answer(
        address, [this](const engine::HttpRequest& request) { return service.Answer(request); });
    panel->nameField->SetText("Simple");
    panel->Submit();
    Settle();
    // Taking the older "Plain" for the lost face would have left one face here instead of two.
    ASSERT_EQ(Faces().MyList.size(), 2);
    EXPECT_EQ(Faces().MyList[0].faceName, "Plain");
    EXPECT_EQ(Faces().MyList[1].faceName, "Simple");
}

TEST_F(FacePagesTest, ThePresentFaceCanBeKeptUntilTheListIsKnownToBeFull) {
    auto canBeKept = [this] {
        // A creator's list never counts as full in `FaceSavePanel`, so the flag is cleared before
        // each question.
        Faces().IsCreator = false;
        auto* question = PopupExtensions::OpenPopuphPage<FaceSavePanel>();
        Settle();
        const bool isOffered = question->keepsOldFace->Object().InScene();
        // The hint and the choice exclude each other: one of them is shown.
        EXPECT_EQ(question->countTip->Active(), !isOffered);
        question->Close();
        Settle();
        return isOffered;
    };
    for (size_t kept = 1; kept <= 5; ++kept) {
        // Goes straight into the service. The limit is 5, so with 4 kept there is room for one
        // more and with 5 there is none.
        service.faces.Add(engine::Json::Object().Set("ddId", "me-code").Set("faceId", 100 + kept));
        Faces().RefreshMyRole();
        Settle();
        ASSERT_EQ(Faces().MyList.size(), kept);
        EXPECT_EQ(canBeKept(), kept < 5) << kept;
    }
    // Five faces are still kept, but without the schedule the limit isn't known, so keeping is
    // offered again.
    service.Refuse("getSchedule");
    DestroyNow(Faces().Object());
    PopupExtensions::OpenPopuphPage<FaceCodeController>();
    Settle();
    EXPECT_TRUE(canBeKept()) << "nobody knows how many there may be";
}

TEST_F(FacePagesTest, CreatorsSeeHowTheirFacesAreDoing) {
    // Makes the service's faces the user's own, so that the center has something to show.
    for (size_t i = 0; i < service.faces.Size(); ++i) service.faces.At(i).Set("ddId", "me-code");
    service.Refuse("getMyList");
    Faces().OpenCreatorCenter();
    Settle();
    ASSERT_TRUE(Top<FaceCodeUGC>());
    service.Allow("getMyList");
    // The center opens even without its list, and the retry fills it in place.
    Tap(*Top<FaceCodeUGC>()->why->again);
    EXPECT_EQ(Top<FaceCodeUGC>()->bonusText->text, "Creators' prize");
    ExpectLook("Center");
}

}  // namespace

}  // namespace QuveloHesparo
