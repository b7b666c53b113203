/*
 * Drives popups in a simulated world and checks how they stack, close, ask about unsaved work and
 * look. Draft plays a popup whose work may be unsaved, while the fixture sets up the canvas and
 * the English texts and offers helpers that open a box, note how it ended and check it on phone
 * sizes. A test opens something, lets time pass with world.Run, acts by touch, back key or direct
 * call, and lets time pass again, because opening and closing are animated. Popups that are gone
 * by then are held as engine::Ref, which turns false.
 */
#include "module/app/popup/Popup.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Image.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/TextField.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/FitDesign.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/popup/ActionSheet.h"
#include "module/app/popup/DictionarySelector.h"
#include "module/app/popup/InputBox.h"
#include "module/app/popup/InviteToast.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ProgressBox.h"

namespace {

// The flag is public so that a test can save the work while the question about it is still open.
class Draft : public PopupBase<bool> {
public:
    bool isChanged = false;
    bool HasUnsavedWork() const override { return isChanged; }
};

class PopupTest : public testing::Test {
protected:
    PopupTest() {
        canvas.Add<engine::Canvas>();
        // Has to be set before a box is made, as boxes are placed on this canvas. Tests rely on
        // that when they count its children to see that nothing is left.
        TemplateFactory::templateCanvas() = canvas;
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
    }
    void PaintGround() {
        auto& ground = world.Create("Ground");
        // The order of -1 puts this canvas behind the popups, which gives the compared pictures an
        // even ground.
        ground.Add<engine::Canvas>().order = -1;
        ground.Add<engine::Picture>().color = {0.90F, 0.93F, 0.98F, 1};
    }
    void ExpectFits(const std::string& name) {
        engine::ExpectFitsEveryPhone(world, name, [this](bool isUpright) {
            // The order matters: first the orientation, then a step, and only then the size is
            // read from the screen and the canvas fitted to it. The last 0.1 seconds let the
            // layout follow.
            QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                                   : engine::Orientation::LandscapeLeft);
            world.Step();
            QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
            FitDesign(*canvas.Get<engine::Canvas>(), isUpright);
            world.Run(0.1);
        });
    }
    MessageBox& Ask() {
        MessageBox& box = *MessageBox::ShowMessageBox("Leave?", "Are you sure?", "Yes", "No");
        box.Open();
        // Waits until the opening is over. The returned reference holds only until the box has
        // closed, so later reads go through Listen.
        world.Run(0.4);
        return box;
    }
    /// Reads the flags when it has closed.
    void Listen(MessageBox& box) {
        // Copies the values into the fixture, because the box can't be asked once it is gone. The
        // count adds up over the boxes listened to, while the other two fields keep only the
        // latest answer.
        box.OnPopupClosed()->Add(box, [this, &box] {
            ++closed;
            isCanceled = box.isCanceled;
            result = box.Result;
        });
    }

    // Must stay above the canvas: members are initialized in this order, and the canvas is created
    // from the world.
    engine::TestWorld world;
    engine::SceneObject& canvas = world.Create("Canvas");
    int closed = 0;
    bool isCanceled = false;
    bool result = false;
};

TEST_F(PopupTest, TheTopOneTakesTheBackKey) {
    MessageBox& below = Ask();
    MessageBox& above = Ask();
    EXPECT_EQ(Popup::PopupCount(), 2);
    EXPECT_EQ(Popup::ActivePopup(), &above);
    EXPECT_FALSE(below.IsActive());
    Listen(above);
    world.Back();
    world.Run(0.4);
    EXPECT_EQ(closed, 1);
    EXPECT_TRUE(isCanceled);
    EXPECT_EQ(Popup::ActivePopup(), &below);
    int last = 0;
    // Added while one popup is still open, so the count of 1 below comes from the closing of that
    // last one.
    Popup::onLastPopupClosed().Add(engine::Always(), [&last] { ++last; });
    Listen(below);
    below.OnOk();
    world.Run(0.4);
    EXPECT_TRUE(result);
    EXPECT_FALSE(isCanceled);
    EXPECT_EQ(last, 1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(PopupTest, TheBackKeyReachesADialogThatFollowsAClosingOne) {
    // Something else stands on the canvas, too.
    engine::SceneObject::Create("Badge", canvas);
    Ask().OnOk();
    // Shorter than the hiding takes, so the next box opens while the first is still on its way
    // out. The back key must then reach the new one.
    world.Run(0.1);
    MessageBox& next = *MessageBox::ShowMessageBox("And now?", "", "Yes", "No");
    next.Open();
    world.Run(0.5);
    EXPECT_EQ(Popup::ActivePopup(), &next);
    Listen(next);
    world.Back();
    world.Run(0.4);
    EXPECT_EQ(closed, 1);
}

TEST_F(PopupTest, ADoubleTapChoosesOnce) {
    int chosen = 0;
    std::vector<ActionSheetItem> items(2);
    for (ActionSheetItem& item : items) {
        item.title = "Take a picture";
        item.callback = [&chosen](ActionSheet&) { ++chosen; };
    }
    ActionSheet& sheet = *ActionSheet::Show(items, true);
    sheet.Open();
    world.Run(0.5);
    // Child 1 is the second row. Its place is read before the first touch, and no time passes
    // between the two touches, so the second one meets a sheet that has already been answered.
    engine::Vector3 row = sheet.itemsPanel->Object().Child(1).Position();
    world.Touch({375, row.y - 20});
    world.Touch({375, row.y - 20});
    EXPECT_EQ(chosen, 1);
}

TEST_F(PopupTest, OnlyUnsavedWorkIsAskedFor) {
    auto open = [this](bool isChanged) {
        auto& object = engine::SceneObject::Create("Draft", canvas);
        // Destroys the object after hiding, so that the returned Ref tells by turning false
        // whether the draft has really closed.
        object.Add<QuveloDissolveAnimation>().destroyWhenHide = true;
        auto& draft = object.Add<Draft>();
        draft.isChanged = isChanged;
        draft.Open();
        world.Run(0.4);
        return engine::Ref(draft);
    };
    auto answer = [this](bool isSure) {
        // The cast to a reference throws if the popup on top is no message box, so an answer
        // without an open question fails the test. The 0.8 seconds leave time for the question to
        // hide and then for the draft behind it.
        auto& question = dynamic_cast<MessageBox&>(*Popup::ActivePopup());
        isSure ? question.OnOk() : question.OnCancel();
        world.Run(0.8);
    };
    auto saved = open(false);
    world.Back();
    world.Run(0.4);
    EXPECT_FALSE(saved);
    auto draft = open(true);
    world.Back();
    world.Run(0.4);
    answer(false);
    EXPECT_TRUE(draft);
    draft->Leave();
    // Leaving twice must not ask twice: the count of 2 is the draft and a single question.
    draft->Leave();
    world.Run(0.4);
    EXPECT_EQ(Popup::PopupCount(), 2);
    answer(true);
    EXPECT_FALSE(draft);
    // Whoever wants to go elsewhere is asked for all of them, and a no keeps all.
    auto below = open(true);
    auto above = open(true);
    // Stays empty until the routine has its answer, so that "not decided yet" differs from a no.
    std::optional<bool> mayClose;
    // The lambda has a name because its routine reads the captures from the lambda object itself,
    // which must therefore live until the routine has ended.
    auto ask = [&]() -> engine::Routine { mayClose = co_await Popup::MayCloseAll(); };
    engine::Dispatcher::Start(ask());
    world.Run(0.4);
    answer(true);
    // One draft was given up with a yes, yet this no decides for both: the answer is false and
    // neither draft has been closed.
    answer(false);
    EXPECT_EQ(mayClose, false);
    EXPECT_TRUE(below && above);
}

TEST_F(PopupTest, NobodyNeedsToAnswerForWhatIsSavedMeanwhile) {
    auto open = [this] {
        auto& object = engine::SceneObject::Create("Draft", canvas);
        object.Add<QuveloDissolveAnimation>();
        auto& draft = object.Add<Draft>();
        draft.isChanged = true;
        draft.Open();
        return engine::Ref(draft);
    };
    auto below = open();
    auto above = open();
    std::optional<bool> mayClose;
    auto ask = [&]() -> engine::Routine { mayClose = co_await Popup::MayCloseAll(); };
    engine::Dispatcher::Start(ask());
    world.Run(1);
    // Saving takes back the open question without an answer, and the other draft is asked about
    // next. The count of 3 is two drafts and one question.
    above->isChanged = false;
    world.Run(1);
    EXPECT_FALSE(mayClose) << "the other one isn't saved";
    EXPECT_EQ(Popup::PopupCount(), 3);
    below->isChanged = false;
    world.Run(1);
    EXPECT_EQ(mayClose, true);
    // Both drafts are still open, since MayCloseAll only finds out whether closing is allowed and
    // leaves the closing to its caller.
    EXPECT_EQ(Popup::PopupCount(), 2);
}

TEST_F(PopupTest, CloseAllWaitsForThoseThatAreClosing) {
    MessageBox& hiding = Ask();
    Ask();
    MessageBox& opening = *MessageBox::ShowMessageBox("", "", "Yes");
    opening.Open();
    hiding.OnOk();
    // After a single step the first box is still hiding and the third still opening, so CloseAll
    // meets popups in different states. Both callbacks have to wait until the canvas is empty.
    world.Step();
    int told = 0;
    Popup::CloseAll([&told] { ++told; });
    Popup::CloseAll([&told] { ++told; });
    EXPECT_EQ(told, 0);
    world.Run(0.5);
    EXPECT_EQ(told, 2);
    EXPECT_EQ(canvas.ChildCount(), 0U);
    // With nothing left to close, the callback runs within the call, before any time passes.
    Popup::CloseAll([&told] { ++told; });
    EXPECT_EQ(told, 3);
}

TEST_F(PopupTest, APageHidesItsCallerWhileItCoversIt) {
    auto& caller = world.Create("Caller");
    auto* page = PopupExtensions::OpenPopuphPage<MessageBox>(&caller);
    // The caller stays visible while the page is still coming in and is hidden only when the page
    // covers it. On closing it is back at once, so that it is seen behind the leaving page.
    EXPECT_TRUE(caller.Active());
    world.Run(0.4);
    EXPECT_FALSE(caller.Active());
    page->Close();
    EXPECT_TRUE(caller.Active());
    world.Run(0.4);
}

TEST_F(PopupTest, WhatIsCoveredIsNotSeenWhenAllClose) {
    auto* below = PopupExtensions::OpenPopuphPage<MessageBox>();
    world.Run(0.4);
    PopupExtensions::OpenPopuphPage<MessageBox>(&below->Object());
    world.Run(0.4);
    Popup::CloseAll();
    // Closing the upper page alone would show its caller again, as the test above expects. When
    // all close, the covered page must stay hidden, or it would flash up on its way out.
    EXPECT_FALSE(below->Object().Active());
    world.Run(0.4);
    EXPECT_EQ(canvas.ChildCount(), 0U);
}

TEST_F(PopupTest, ANoticeIsNotShownAgain) {
    MessageBoxContent notice;
    notice.title = "News";
    notice.okButton = "OK";
    notice.dontShowAgainKey = "news";
    auto* box = MessageBox::ShowMessageBox(notice);
    box->Open();
    world.Run(0.4);
    box->OnCloseWithDontShowAgain();
    world.Run(0.4);
    EXPECT_FALSE(MessageBox::GetCanShow("news"));
    // A box is still made for a notice that is no longer wanted, so callers needn't check for
    // null. Opening it gives nothing to wait for, and it is gone a step later.
    engine::Ref again(*MessageBox::ShowMessageBox(notice));
    EXPECT_FALSE(again->Open().Waiting());
    world.Step();
    EXPECT_FALSE(again);
}

TEST_F(PopupTest, LooksAsItShould) {
    PaintGround();
    MessageBoxContent content;
    content.title = "Delete this picture?";
    // The doubled backslash puts a backslash and an n into the text instead of a line break, so
    // the picture also covers how the box treats that pair.
    content.description = "It will be gone from all your devices.\\nThis can't be undone.";
    content.okButton = "Delete";
    content.cancelButton = "Keep it";
    content.linkButton = "What happens then?";
    MessageBox::ShowMessageBox(content)->Open();
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/MessageBox.png");
}

TEST_F(PopupTest, WhatIsTooLongForTheScreenScrolls) {
    engine::Screen::SetSize(750, 1334);
    PaintGround();
    std::string text;
    // The sentence has 43 characters with its space, so 90 of them make 3870, far more than a
    // screen of 750 x 1334 can hold.
    for (int i = 0; i < 90; ++i) text += "All that you should know of the new rules. ";
    MessageBox& box = *MessageBox::ShowMessageBox("The rules", text, "I agree", "Leave");
    box.Open();
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/LongMessage.png");
    box.OnOk();
    world.Run(0.5);

    std::vector<std::string> towns;
    for (int i = 1; i <= 25; ++i) towns.push_back("Town " + std::to_string(i));
    ActionSheet& sheet = *ActionSheet::Show(towns);
    sheet.Open();
    world.Run(0.5);
    // Looks up the place anew at each call, because scrolling moves the rows.
    auto row = [&sheet](size_t i) {
        return sheet.itemsPanel->Object().Child(i).GetBelow<engine::Label>()->Object().Position().y;
    };
    EXPECT_LT(row(0), 1334);
    world.Drag({375, 400}, {375, 1300}, 0.1);
    world.Drag({375, 400}, {375, 1300}, 0.1);
    world.Drag({375, 400}, {375, 1300}, 0.1);
    // Lets the scrolling come to rest, so that the last row, index 24 of 25, is measured where it
    // stays.
    world.Run(2);
    EXPECT_GT(row(24), 166);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/LongSheet.png");
}

TEST_F(PopupTest, ASheetGivesWhatWasChosen) {
    std::vector<ActionSheetItem> items(3);
    items[0].title = "Take a picture";
    items[1].title = "Choose one";
    items[1].isSelected = true;
    items[2].title = "Delete it";
    items[2].textColor = {1, 0.3F, 0.3F, 1};
    auto* sheet = ActionSheet::Show(items, true);
    auto wait = sheet->Open();
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/ActionSheet.png");
    std::string chosen;
    sheet->OnPopupClosed()->Add(*sheet, [&] {
        // The result is empty when nothing was chosen. It holds a std::any, and the cast throws
        // unless a string is inside, here the title of the chosen row.
        if (sheet->Result) chosen = std::any_cast<std::string>(sheet->Result->Value());
    });
    sheet->itemsPanel->Object().Child(1).Get<ActionSheetItemView>()->Choose();
    world.Run(0.5);
    EXPECT_FALSE(wait.Waiting());
    EXPECT_EQ(chosen, "Choose one");
}

TEST_F(PopupTest, AQuestionMayOutliveWhoAsked) {
    auto asking = engine::Dispatcher::Start([]() -> engine::Routine {
        std::ignore = co_await MessageBox::Ask("", "Shall they go?", "Yes", "No");
    }());
    world.Run(0.4);
    auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
    ASSERT_TRUE(box);
    // Ends the asking routine while its question is still open. The box then has nobody to answer
    // and must close all the same.
    asking.Stop();
    box->OnOk();
    world.Run(0.4);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(PopupTest, AnInputFitsAFilesName) {
    auto* box = TemplateFactory::Instantiate<InputBox>();
    box->InitValue("My song").Open();
    world.Run(0.4);
    box->inputText->limit = 10;
    box->inputText->SetText("a/b\\c");
    EXPECT_EQ(box->inputText->Text(), "abc");
    // 15 bytes, whole characters.
    box->inputText->SetText("가나다라마바");
    // Six characters are within the limit of 10, so it is the size that cuts: each takes 3 bytes
    // in UTF-8, and five of them fill the 15.
    EXPECT_EQ(box->inputText->Text(), "가나다라마");
    box->inputText->SetText("ab가나다👩‍👩‍👧");
    // The text before the family takes 2 + 9 = 11 bytes. Its first figure alone would fit with 4
    // more, but the joined figures count as one character of 18 bytes, which is dropped whole.
    EXPECT_EQ(box->inputText->Text(), "ab가나다");
    std::optional<std::string> result;
    box->OnPopupClosed()->Add(*box, [&] { result = box->Result; });
    // A blank text isn't accepted as a name, so the box gives back the value it was started with.
    box->inputText->SetText(" ");
    box->Okay();
    world.Run(0.4);
    EXPECT_EQ(result, "My song");
}

TEST_F(PopupTest, ProgressLooksAsItShould) {
    auto* box = TemplateFactory::Instantiate<ProgressBox>();
    box->InitValue("Taking the sound", "From your video", "Keep the application open").Open();
    // 5.6 percent is cut to 5, not rounded to 6, and filled up to two digits.
    box->UpdateProgress(0.056F);
    EXPECT_EQ(box->percentage->text, "05%");
    box->UpdateProgress(0.7F);
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/ProgressBox.png");
}

TEST_F(PopupTest, ABoxMayShowAPicture) {
    engine::Image sunset(300, 400);
    for (int y = 0; y < 400; ++y) {
        for (int x = 0; x < 300; ++x) {
            float far = glm::length(engine::Vector2(x - 150, y - 150));
            uint8_t* pixel = &sunset.pixels[size_t(y * 300 + x) * 4];
            pixel[0] = pixel[3] = 255;
            // Green rises from 90 in the first row to 90 + 399 / 3 = 223 in the last, so it stays
            // within a byte. Within 60 pixels of (150, 150) a lighter disc is drawn.
            pixel[1] = far < 60 ? 236 : uint8_t(90 + y / 3);
            pixel[2] = far < 60 ? 170 : 130;
        }
    }
    std::vector<uint8_t> file = engine::EncodePng(sunset);
    world.http.Answer("https://pictures.test/news", std::string(file.begin(), file.end()));
    MessageBoxContent news;
    news.title = "New looks are here";
    news.description = "Try the spring wardrobe with your friends.";
    news.images = {"https://pictures.test/news"};
    news.showCloseButton = true;
    news.dontShowAgainKey = "news";
    news.linkButton = "Show me";
    MessageBox::ShowMessageBox(news)->Open();
    world.Run(0.5);
    world.Settle();
    world.Run(0.1);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/News.png");
    // Closes the first box without choosing "don't show again", so the same key doesn't keep the
    // second one from opening.
    Popup::CloseAll();
    world.Run(0.5);
    news.isFullScreen = true;
    news.showCloseButton = true;
    news.okButton = "OK";
    MessageBox& box = *MessageBox::ShowMessageBox(news);
    box.Open();
    world.Run(0.5);
    world.Settle();
    world.Run(0.1);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/FullScreen.png");
    ExpectFits("FullScreenBox");
    Listen(box);
    // The point (682, 1484) is in the upper right corner, as y grows upwards. Closing there counts
    // as canceling.
    world.Touch({750 - 68, 1624 - 140});
    world.Run(0.5);
    EXPECT_TRUE(isCanceled);
}

TEST_F(PopupTest, WhoClosesANoticeDoesNotFollowIt) {
    MessageBoxContent notice;
    notice.title = "A new season";
    notice.okButton = "Go";
    notice.okButtonURL = "https://pages.test/season";
    notice.showCloseButton = true;
    std::vector<std::string> followed;
    auto show = [&](const std::function<void(MessageBox&)>& close) {
        auto series = engine::Dispatcher::Start(MessageBox::ShowNotices(
            {notice}, {}, [&](const std::string& url) { followed.push_back(url); }));
        world.Run(0.4);
        auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
        // A failed assertion leaves only this lambda, not the test, but it keeps the close
        // function from getting a null box.
        ASSERT_TRUE(box);
        close(*box);
        world.Run(0.4);
    };
    // Back key, cancel and CloseAll must not open the page, whether or not the notice has a close
    // button. Only the OK at the end may add the address.
    for (bool hasNo : {true, false}) {
        notice.showCloseButton = hasNo;
        show([&](MessageBox&) { world.Back(); });
        show([](MessageBox& box) { box.OnCancel(); });
        show([](MessageBox&) { Popup::CloseAll(); });
        EXPECT_TRUE(followed.empty()) << hasNo;
    }
    show([](MessageBox& box) { box.OnOk(); });
    EXPECT_EQ(followed, std::vector<std::string>{notice.okButtonURL});
}

TEST_F(PopupTest, ANoticeWithoutButtonsCanBeClosedByAFinger) {
    MessageBoxContent notice;
    notice.title = "A new season";
    engine::Dispatcher::Start(MessageBox::ShowNotices({notice}));
    world.Run(0.5);
    auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
    ASSERT_TRUE(box);
    // No button was asked for, yet the OK button is there, since a finger would otherwise have
    // nothing to close the notice with.
    EXPECT_TRUE(box->okButtonTextUI->Active());
    world.Touch(engine::Vector2(box->okButtonTextUI->Object().Position()));
    world.Run(0.5);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(PopupTest, AnInvitationFitsEveryPhone) {
    // Toasts stand on the top canvas. Using the same one for both lets ExpectFits, which fits only
    // this canvas, work for the toast as well.
    TemplateFactory::templateTopCanvas() = canvas;
    InviteToast::ShowInvite("u1", "Mina invites you to a party", 60);
    world.Run(0.5);
    ExpectFits("InviteToast");
}

TEST_F(PopupTest, OneOfSeveralTextsIsChosen) {
    auto& selector = *TemplateFactory::Instantiate<DictionarySelectorController>();
    selector.Title = "Pick a town";
    for (std::string town : {"Seoul", "Busan", "Tokyo", "Berlin", "Lagos", "Lima"}) {
        selector.Data[town] = "Rooms open now: " + std::to_string(town.size());
    }
    std::pair<std::string, std::string> result;
    selector.Open();
    selector.OnPopupClosed()->Add(selector, [&] { result = selector.Result; });
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/popup/pictures/DictionarySelector.png");
    ExpectFits("DictionarySelector");
    // The height comes to 1006, where the row of Busan lies. The first part of the result is the
    // key of the chosen entry.
    world.Touch({375, 812 + 490 - 116 - 180});
    world.Run(0.5);
    EXPECT_EQ(result.first, "Busan");
}

/// Screens needn't be listed one by one.
TEST_F(PopupTest, ScreensAreFoundByTheirClassInFoldersToo) {
    TemplateFactory& factory = TemplateFactory::Instance();
    // Without listed templates, only the search through the folders can find a screen. The folder
    // that doesn't exist must not stop it.
    factory.templates.clear();
    factory.folders = {"no/such", "popup"};
    auto* box = TemplateFactory::Instantiate<InputBox>();
    ASSERT_TRUE(box);
    EXPECT_TRUE(TemplateFactory::Instantiate("inputbox"));
    // An unknown variant gives null instead of falling back to the plain screen.
    EXPECT_FALSE(TemplateFactory::Instantiate<InputBox>("small"));
}

}  // namespace
