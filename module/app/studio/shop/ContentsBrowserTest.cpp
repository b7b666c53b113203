/*
 * Checks the browser on its own, with a hand-built page of ten cells, and then the whole shop
 * around it: trying on, undoing, paying, saving and outfits. The tests play the service and the
 * shell by giving answers in advance, act by calling what a button would call, and let time pass
 * with Run or Until before they look at the result. Most of the shop's tests read the avatar's
 * Metadata, since that is where taps, undo steps and shell calls meet. Answers have to be set
 * before the step that asks for them, and a later answer for an address takes the place of an
 * earlier one.
 */
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/orders/Orders.h"
#include "module/app/orders/testing/Till.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/studio/shop/ColorPickerPurchaseController.h"
#include "module/app/studio/shop/ContentLockPopupController.h"
#include "module/app/studio/shop/ContentsBrowser.h"
#include "module/app/studio/shop/ShopCategories.h"
#include "module/app/studio/shop/ShopController.h"
#include "module/app/studio/testing/AvatarTest.h"
#include "module/app/world/testing/Catalogue.h"

namespace {

using enum QuveloPropertyFlag;

class ContentsBrowserTest : public AvatarTest {
protected:
    // Builds a browser with one template page. Each cell gets a mark as its selection, because
    // without one IsSelected would be false for every cell and a second tap could never take
    // anything back.
    ContentsBrowserTest() {
        // The account can't be fetched unless a test gives another answer for this address.
        world.http.Answer("https://api/AccountUser_v5", {.status = 503});
        auto& canvas = *QuveloApplication::Instance()->sharedCanvas;
        auto& object = engine::SceneObject::Create("Browser", canvas);
        auto& page = engine::SceneObject::Create("Page", object).Add<ContentsBrowserPage>();
        custom = engine::SceneObject::Create("Custom", page.Object());
        page.customCell = custom;
        for (int i = 0; i < 10; ++i) {
            auto& cell = engine::SceneObject::Create("Cell", page.Object());
            engine::UiRect::Of(cell);
            auto& mark = engine::SceneObject::Create("Mark", cell);
            page.cells.emplace_back(
                cell.Add<ContentsBrowserCell>([&](auto& made) { made.selection = mark; }));
        }
        // Page, browser and cells point at each other. The links are set inside the initialiser,
        // so the browser has its template from the start.
        browser = object.Add<ContentsBrowser>([&](ContentsBrowser& made) {
            made.swipePageViewTemplate = page;
            page.contentBrowser = made;
            for (auto& cell : page.cells) cell->contentsBrowser = made;
        });
        engine::UiRect::Of(object).Fill();
        world.Run(0.1);
    }
    // The things are parts of the face on purpose: for those the browser's own choice decides what
    // is selected, and the avatar needn't wear them.
    static ContentsBrowser::List Things(int count) {
        ContentsBrowser::List list;
        for (int i = 0; i < count; ++i) {
            auto thing = std::make_shared<QuveloContent>();
            thing->id = "FACE_" + std::to_string(i);
            thing->property = Face;
            list.push_back(thing);
        }
        return list;
    }
    // How many contents each page holds; the custom cell isn't counted.
    std::vector<size_t> Pages() {
        std::vector<size_t> counts;
        for (int i = 0; i < browser->PageCount(); ++i) counts.push_back(browser->OnPage(i).size());
        return counts;
    }
    // Needs an active page, so contents have to be set first.
    ContentsBrowserPage& Page() {
        return *dynamic_cast<ContentsBrowserPage*>(browser->ActivePage());
    }
    engine::Ref<ContentsBrowser> browser;
    engine::Ref<engine::SceneObject> custom;
};

TEST_F(ContentsBrowserTest, TheFirstPageMayBeginWithSomethingElse) {
    browser->SetContents(Things(25));
    EXPECT_EQ(Pages(), (std::vector<size_t>{10, 10, 5}));
    // The flag alone changes nothing; the pages are counted anew by the next SetContents. 26 cells
    // still make three pages, but the first one has room for only 9 contents and the last gets 6.
    browser->useCustom = true;
    browser->SetContents(Things(25));
    EXPECT_EQ(Pages(), (std::vector<size_t>{9, 10, 6}));
    browser->SetContents({});
    browser->useCustom = false;
    browser->SetContents({});
    EXPECT_EQ(browser->PageCount(), 0);
}

TEST_F(ContentsBrowserTest, ATapChoosesAndASecondOneTakesItBack) {
    std::string told;
    auto name = [](const ContentsBrowser::Content& content) {
        return content ? content->id : "none";
    };
    browser->selectedContentChanged.Add(*browser, [&](const auto& before, const auto& now) {
        told += name(before) + " > " + name(now) + ", ";
    });
    browser->SetContents(Things(3));
    Page().cells[1]->OnClick();
    EXPECT_TRUE(Page().cells[1]->selection->Active());
    Page().cells[1]->OnClick();
    Page().cells[2]->OnClick();
    // The second tap tells of none but leaves the browser's SelectedContent in place, which is why
    // the third one still names FACE_1 as the former thing.
    EXPECT_EQ(told, "none > FACE_1, FACE_1 > none, FACE_1 > FACE_2, ");
}

TEST_F(ContentsBrowserTest, ANoticeAnswersEachTapUntilItsTimeIsOver) {
    auto notice = std::make_shared<MessageBoxContent>();
    notice->title = "For members";
    // Would silence the notice after the first tap if the cell showed it as it is. The loop taps
    // twice to see that the cell's copy doesn't keep to it.
    notice->showOncePerSession = true;
    auto thing = std::make_shared<QuveloContent>(*Things(1)[0]);
    thing->Popup = notice;
    browser->SetContents({thing});
    for (int tap = 0; tap < 2; ++tap) {
        Page().cells[0]->OnClick();
        world.Run(0.5);
        ASSERT_TRUE(dynamic_cast<MessageBox*>(Popup::ActivePopup()));
        Popup::ActivePopup()->Close();
        world.Run(0.5);
    }
    EXPECT_FALSE(browser->SelectedContent());
    // The content holds this same object, so the change reaches it without another SetContents.
    // With a date long past the notice is no longer valid, and the tap chooses the thing.
    notice->endDate = 1;
    Page().cells[0]->OnClick();
    EXPECT_EQ(browser->SelectedContent(), thing);
}

TEST_F(ContentsBrowserTest, MarksTellWhatIsNewEndsSoonOrIsWishedFor) {
    // A moment that many hours from now, in milliseconds as text for the catalogue; negative hours
    // lie in the past.
    auto in = [](int hours) {
        return std::to_string(engine::Time::UtcMs() + int64_t(hours) * 60 * 60 * 1000);
    };
    // Three entries must not show up: one expired, one that starts only in 90 hours, and one that
    // isn't visible. The last is a top that started an hour ago, so it would also add a mark of
    // its own if it were counted. HAR_01 ends in 100 hours, which is four whole days.
    QuveloWorld::ShowCatalogue(world, R"({"contents":[
        {"id":"HAR_00","thumbnail":"clothes/HAR_00","keywords":["hair"],"price":20,"startDate":)" +
                                          in(-20) + R"(},
        {"id":"HAR_01","thumbnail":"clothes/HAR_01","keywords":["hair"],"price":35,"endDate":)" +
                                          in(100) + R"(},
        {"id":"HAR_02","thumbnail":"clothes/HAR_02","keywords":["hair"],"price":40,"isWish":true},
        {"id":"HAR_03","thumbnail":"clothes/HAR_03","keywords":["hair"]},
        {"id":"SOLD_OUT","keywords":["hair"],"price":9,"isExpired":true},
        {"id":"NEXT_WEEK","keywords":["hair"],"startDate":)" +
                                          in(90) + R"(},
        {"id":"HIDDEN","keywords":["top"],"isVisible":false,"startDate":)" +
                                          in(-1) + R"(},
        {"id":"SHO_01","thumbnail":"clothes/SHO_01","keywords":["shoes"],"startDate":)" +
                                          in(-90) + "}]}");
    // Names of all that is marked as new, each followed by a space: a category first, then its
    // parts.
    auto news = [](const ShopController& shop) {
        std::string names;
        for (const auto& category : shop.shop->categories) {
            if (category.hasNew) names += category.name + " ";
            for (const auto& part : category.subCategories)
                if (part.hasNew) names += part.keyword + " ";
        }
        return names;
    };
    auto& shop = Open<ShopController>();
    Until([&] { return news(shop) == "clothes shoes "; });
    Dressed(Avatar());
    Avatar().Animator()->Play("idle");
    ExpectLook("module/app/studio/shop", "Marks");
    EXPECT_EQ(shop.browser->OnPage(0).size(), 4U) << "the others aren't to be had";
    // Once seen it is known, also the next time.
    shop.categories->SetSelectedCategory(&shop.shop->categories.at(1));
    EXPECT_EQ(news(shop), "clothes shoes ");
    shop.subCategories->SetSelectedSubCategory(&shop.shop->categories.at(1).subCategories.at(3));
    Until([&] { return news(shop).empty(); });
    shop.Close();
    world.Run(0.5);
    auto& again = Open<ShopController>();
    // Gives marks time to appear; right after opening, an empty result would prove nothing.
    world.Settle();
    world.Run(0.5);
    EXPECT_EQ(news(again), "");
}

TEST_F(ContentsBrowserTest, TheAvatarTriesThingsOnStepByStep) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    auto& shop = Open<ShopController>();
    // The catalogue arrives later than the shop opens, and before that there is no page with cells
    // to tap.
    Until([&] { return shop.browser->PageCount() > 0; });
    auto& description = Avatar().Metadata;
    std::string before = description.Get(Hair);
    auto* page = dynamic_cast<ContentsBrowserPage*>(shop.browser->ActivePage());
    page->cells[2]->OnClick();
    EXPECT_EQ(description.Get(Hair), "@" + page->cells[2]->content()->id);
    // The thing is worn by now, so this tap takes the way of a selected cell, and the hair has to
    // stay on all the same.
    page->cells[2]->OnClick();
    EXPECT_EQ(description.Get(Hair), "@" + page->cells[2]->content()->id)
        << "nobody wants to be bald";
    for (const char* color : {"#E88AA8", "#7C8BE0"})
        shop.colors->SetSelectedColor(*engine::Color::Parse(color));
    std::string after = description.ToJSON();
    Dressed(Avatar());
    Avatar().Animator()->Play("idle");
    ExpectLook("module/app/studio/shop", "Shop");
    // Two steps hold the hair and both colours. After the first undo the last colour is gone;
    // after the second the former hair is back and nothing is left to undo.
    shop.Undo();
    EXPECT_NE(description.GetProperty(Hair).color, "7C8BE0FF");
    shop.Undo();
    EXPECT_EQ(description.Get(Hair), before);
    EXPECT_FALSE(shop.undoButton->interactable);
    // The shell's calls lead to the same description.
    auto apply = [&](const std::string& method, const std::string& value) {
        // The property goes over as its number, the way the shell names it.
        world.shell.CallModule("character.NativeProxyCharacterHandler." + method, int32_t(Hair),
                               value, world.shell.Callback("c"));
    };
    apply("applyMetadata", "@" + page->cells[2]->content()->id);
    apply("applyMetadataColor", "7C8BE0FF");
    // Starts from the undone state, so equal JSON means that two shell calls reach what the taps
    // reached. The two redos then have to end there as well.
    EXPECT_EQ(description.ToJSON(), after);
    shop.Redo();
    shop.Redo();
    EXPECT_EQ(description.ToJSON(), after);
    shop.Close();
    world.Run(0.5);
    // Nothing was saved, so closing gives back the hair from before the shop.
    EXPECT_EQ(description.Get(Hair), before);
}

TEST_F(ContentsBrowserTest, AColourThatWasTakenBackCanBeChosenAgain) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    auto& shop = Open<ShopController>();
    Until([&] { return shop.browser->PageCount() > 0; });
    world.Run(0.1);
    auto& swatches = *shop.colors->presets->Object().Get<Quvelo::UI::CollectionView>();
    auto color = [this] { return Avatar().Metadata.GetColor(Hair); };
    const engine::Color before = color();
    // The second round is the one that matters: the swatch was tapped before and its colour was
    // undone, yet the same tap has to work again and make a step again.
    for (int i = 0; i < 2; ++i) {
        // Goes through the cell like a real tap, so a swatch that still took itself for selected
        // would be noticed.
        swatches.ActiveCells()[4]->OnClick({});
        EXPECT_EQ(color(), *engine::Color::Parse("#F1D9A0"));
        shop.Undo();
        EXPECT_EQ(color(), before);
        EXPECT_FALSE(shop.undoButton->interactable);
    }
}

TEST_F(ContentsBrowserTest, AnyColourIsOnlyTriedUntilAPassIsPaidFor) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    // Takes the place of the constructor's failing answer: buying asks for the account before it
    // pays.
    world.http.Answer("https://api/AccountUser_v5", R"({"isSuccess": true})");
    world.http.Answer("https://api/PaymentRequest",
                      R"({"isSuccess": true, "coin": 5, "vokk": 41})");
    QuveloUserInfo::Instance().vokk = 50;
    QuveloUserInfo::Instance().isRegistered = true;
    auto& shop = Open<ShopController>();
    Until([&] { return shop.browser->PageCount() > 0; });
    auto color = [this] { return Avatar().Metadata.GetColor(Hair); };
    engine::Color before = color();
    // Opens the picker and moves HPicker, which puts another colour on the avatar without a pass.
    auto choose = [&] {
        shop.colors->OpenColorPicker();
        Loaded();
        world.Run(0.2);
        shop.colors->colorPickerController->colorPicker->HPicker->SetValue({0.5F, 0});
        world.Run(0.1);
    };
    choose();
    EXPECT_NE(color(), before);
    Dressed(Avatar());
    Avatar().Animator()->Play("idle");
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/studio/shop/pictures/Passes.png");
    // Leaving the picker without a pass takes the tried colour back.
    shop.colors->CloseColorPanels();
    EXPECT_EQ(color(), before);

    // The shop closes before the service has answered: the pass is paid for.
    choose();
    shop.colors->passes->PurchaseColorPicker7();
    Until([] { return dynamic_cast<MessageBox*>(Popup::ActivePopup()); });
    // Held before the purchase is confirmed, so that the shop can be closed while the request is
    // still without an answer.
    world.http.Hold();
    dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
    world.Run(0.5);
    shop.Close();
    world.Run(0.5);
    EXPECT_EQ(color(), before);
    // The order is still on its way, so nothing may be handed over yet.
    EXPECT_FALSE(QuveloAccountUser::HasItem("COLOR_7"));
    // What there was before, then the payment.
    for (int answer = 0; answer < 2; ++answer) {
        // Always the latest request. The payment is sent only after the account's answer, so the
        // number has to be read anew in each round, and time must pass between the two.
        world.http.Release(world.http.Requests().size() - 1);
        world.Run(0.5);
    }
    EXPECT_TRUE(QuveloAccountUser::HasItem("COLOR_7"));
    // The balance is the one the payment's answer names, not one worked out from the 50 before.
    EXPECT_EQ(QuveloUserInfo::Instance().vokk, 41);
}

TEST_F(ContentsBrowserTest, APassIsPaidOnceHoweverAnswersGetLost) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    world.http.Answer("https://api/ActionRequest_v3", R"({"isSuccess": true})");
    Till till(world, "https://api/");
    QuveloUserInfo::Instance().isRegistered = true;
    auto& shop = Open<ShopController>();
    Until([&] { return shop.browser->PageCount() > 0; });
    // Buys the pass from beginning to end and tells whether it is owned. It is run more than once,
    // so it closes the panels first and starts from a fresh picker each time.
    auto buy = [&] {
        shop.colors->CloseColorPanels();
        shop.colors->OpenColorPicker();
        Loaded();
        shop.colors->passes->PurchaseColorPicker7();
        Until([] { return dynamic_cast<MessageBox*>(Popup::ActivePopup()); });
        dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
        world.Run(0.5);
        // Waits until the order is settled; as long as it may still be paid, asking who owns what
        // would be too early.
        EXPECT_TRUE(till.Until([] { return !Orders::MayBePaid("COLOR_7"); }));
        // Then the screen hears of it.
        world.Run(0.5);
        return QuveloAccountUser::HasItem("COLOR_7");
    };
    // The second function puts till and account back to 50 vokk and no pass, so that each run of
    // buy begins alike.
    till.ExpectOnePayment(buy, [&] {
        till.owned.clear();
        till.vokks = 50;
        QuveloAccountUser::Apply(R"({"hasItems":[],"user":{"vokk":50,"isRegistered":true}})");
    });
    EXPECT_GT(QuveloAccountUser::GetMyItem("COLOR_7")->expiringDate, engine::Time::UtcMs());

    // Nor two of them, while nobody knows of the first.
    till.owned.clear();
    QuveloAccountUser::Apply(R"({"hasItems":[],"user":{"vokk":50,"isRegistered":true}})");
    // Counts anew, so the number at the end is about this part alone.
    till.paid = 0;
    till.LoseLine(30);
    shop.colors->CloseColorPanels();
    shop.colors->OpenColorPicker();
    Loaded();
    shop.colors->passes->PurchaseColorPicker1();
    Until([] { return dynamic_cast<MessageBox*>(Popup::ActivePopup()); });
    dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
    // Shorter than the 30 for which the line is lost, so the first order is still open when the
    // second pass is asked for.
    world.Run(21);
    shop.colors->passes->PurchaseColorPicker7();
    world.Run(1);
    // Not even the question appears: a different pass mustn't be sold while the first one may have
    // been paid.
    EXPECT_FALSE(dynamic_cast<MessageBox*>(Popup::ActivePopup()));
    // Long enough for the line to come back and the first order to be finished: one payment, and
    // the pass that was asked for first.
    world.Run(60);
    EXPECT_EQ(till.paid, 1);
    EXPECT_TRUE(QuveloAccountUser::HasItem("COLOR_1"));
}

TEST_F(ContentsBrowserTest, APassThatAnotherDeviceHasBoughtIsntSoldOnceMore) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    QuveloUserInfo::Instance().vokk = 50;
    QuveloUserInfo::Instance().isRegistered = true;
    auto& shop = Open<ShopController>();
    Until([&] { return shop.browser->PageCount() > 0; });
    shop.colors->OpenColorPicker();
    Loaded();
    // Set only once the picker is open, so the shop has offered its passes without knowing of this
    // one. Doubled braces stand for single ones in Format, and {0} becomes a time 1,000 seconds
    // ahead.
    world.http.Answer("https://api/AccountUser_v5",
                      engine::Format(R"({{"isSuccess":true,"hasItems":[
                          {{"id":"COLOR_30","qty":1,"expiringDate":{0}}}]}})",
                                     engine::Time::UtcMs() + 1'000'000));
    shop.colors->passes->PurchaseColorPicker7();
    Until([] { return dynamic_cast<MessageBox*>(Popup::ActivePopup()); });
    dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
    world.Run(0.5);
    // The purchase ends with a toast after the account's answer. No order is left open, and no
    // request for a payment has gone out.
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    EXPECT_FALSE(Orders::MayBePaid("COLOR_7"));
    for (const auto& sent : world.http.Requests()) EXPECT_FALSE(sent.url.contains("Payment"));
}

TEST_F(ContentsBrowserTest, ATriedColourGoesBackWhicheverWayThePickerIsLeft) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    world.http.Answer("https://api/AccountUser_v5", R"({"isSuccess": true})");
    world.http.Answer("https://api/PaymentRequest", R"({"isSuccess": true, "vokk": 41})");
    world.http.Answer("https://api/ActionRequest_v3", R"({"isSuccess": true})");
    QuveloUserInfo::Instance().vokk = 50;
    QuveloUserInfo::Instance().isRegistered = true;
    auto& shop = Open<ShopController>();
    Until([&] { return shop.browser->PageCount() > 0; });
    auto color = [this] { return Avatar().Metadata.GetColor(Hair); };
    const engine::Color before = color();
    // Tries a colour on without paying, and makes sure that it shows, or the checks for its going
    // back would pass by themselves.
    auto choose = [&] {
        shop.colors->OpenColorPicker();
        Loaded();
        world.Run(0.2);
        shop.colors->passes->colorPicker->HPicker->SetValue({0.5F, 0});
        world.Run(0.1);
        EXPECT_NE(color(), before);
    };
    choose();
    // A colour that is only tried makes no step.
    EXPECT_FALSE(shop.undoButton->interactable);
    shop.categories->SetSelectedCategory(&shop.shop->categories.at(1));
    EXPECT_EQ(color(), before);
    // Back to the category whose colours belong to the hair, which is what the test reads.
    shop.categories->SetSelectedCategory(&shop.shop->categories.at(0));
    // A colour that is free stays, and is the only step.
    choose();
    const engine::Color pink = *engine::Color::Parse("#E88AA8");
    shop.colors->presets->selectedColorChanged.Raise(pink);
    EXPECT_EQ(color(), pink);
    choose();
    // One undo does two things: it drops the tried colour and takes back the pink below it. The
    // redo then brings pink, not the colour that was only tried.
    shop.Undo();
    EXPECT_EQ(color(), before);
    shop.Redo();
    EXPECT_EQ(color(), pink);
    // Back to the beginning, so that the paid colour is the only step that the last undo has to
    // take back.
    shop.Undo();
    // So does one that was paid for.
    choose();
    const engine::Color tried = color();
    shop.colors->passes->PurchaseColorPicker7();
    Until([] { return dynamic_cast<MessageBox*>(Popup::ActivePopup()); });
    dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
    Until([] { return QuveloAccountUser::HasItem("COLOR_7"); });
    Loaded();
    // The same call takes an unpaid colour away; with the pass bought, the colour stays and
    // becomes a step.
    shop.colors->CloseColorPanels();
    EXPECT_EQ(color(), tried);
    shop.Undo();
    EXPECT_EQ(color(), before);
}

TEST_F(ContentsBrowserTest, SavingAsksAndPutsBackWhatWasWornInPlaceOfThingsToBuy) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    auto& description = Avatar().Metadata;
    // Worn before the shop opens, so these two are what it has to go back to. The dress and shoes
    // below are put on only afterwards and count as tried.
    description.Set(ClothesTop, "@TOP_04");
    description.Set(ClothesBottom, "@BTM_02");
    auto& shop = Open<ShopController>();
    description.Set(ClothesDress, "@DRS_00");
    description.Set(ClothesShoes, "@SHO_03");
    // Saves and waits for the question about things that still have to be bought.
    auto save = [&] {
        shop.Save();
        Until([] { return dynamic_cast<MessageBox*>(Popup::ActivePopup()); });
        return dynamic_cast<MessageBox*>(Popup::ActivePopup());
    };
    auto* question = save();
    EXPECT_NE(question->descriptionTextUI->text.find("Summer dress"), std::string::npos);
    // Refusing leaves the look as it is, dress included, so that saving can be asked for again.
    question->OnCancel();
    world.Run(0.5);
    EXPECT_EQ(description.Get(ClothesDress), "@DRS_00");
    save()->OnOk();
    world.Run(0.5);
    // Only what had to be bought goes. Top and bottom come back in place of the dress, while the
    // shoes, put on in the shop as well, are kept.
    EXPECT_EQ(description.Get(ClothesDress), "");
    EXPECT_EQ(description.Get(ClothesTop), "@TOP_04");
    EXPECT_EQ(description.Get(ClothesBottom), "@BTM_02");
    EXPECT_EQ(description.Get(ClothesShoes), "@SHO_03");
}

TEST_F(ContentsBrowserTest, WhatPeopleWearFromTheStartIsTheirs) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    QuveloRuntimeSettings::SetAuthToken("token");
    world.http.Answer("https://api/SaveCharacterRequest", R"({"isSuccess":true})");
    world.http.Answer("https://api/ActionRequest_v3", R"({"isSuccess":true})");
    // Who signs up keeps the look of the guest he was.
    for (const char* account :
         {R"({"user":{"userId":"ann"}})", R"({"user":{"userId":"dora","isRegistered":true}})"}) {
        world.shell.CallModule("service.NativeProxyServiceHandler.setAccountUser", account);
        Dressed(Avatar());
        EXPECT_EQ(Avatar().Metadata.Get(ClothesBottom), "@BTM_05");
        // A Ref, since the shop closes by itself after saving and a plain reference would then
        // point at nothing.
        engine::Ref shop(Open<ShopController>());
        Avatar().Metadata.Set(Hair, "@HAR_01");
        shop->Save();
        // Ends in either case: the shop has gone, or something has opened above it. The next check
        // tells the two apart, as a question would still be the active popup.
        Until([&] { return !shop || Popup::ActivePopup() != shop.Get(); });
        EXPECT_EQ(Popup::ActivePopup(), nullptr) << "nothing was to be asked";
        EXPECT_EQ(Avatar().Metadata.Get(ClothesBottom), "@BTM_05");
    }
}

// The catalogue goes on calling HAR_02 locked, so saving has to go by the unlocking itself and
// neither ask nor take the hair off.
TEST_F(ContentsBrowserTest, WhatAnAdvertHasUnlockedCanBeSaved) {
    const auto catalogue = engine::Files::ReadText("host/catalogue.json");
    // Also afterwards: the shell hasn't heard of the advert.
    QuveloWorld::ShowCatalogue(world, engine::Text::Replace(*catalogue, R"("id": "HAR_02")",
                                                            R"("isLock": true, "id": "HAR_02")"));
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    QuveloRuntimeSettings::SetAuthToken("token");
    for (const char* request :
         {"AdvertisingUnlockItemRequest", "SaveCharacterRequest", "ActionRequest_v3"})
        world.http.Answer(std::string("https://api/") + request, R"({"isSuccess":true})");
    // The handler comes as the last value of the call. It is answered at once, so no advert has to
    // be shown.
    world.shell.Answer("onShow", [](std::span<const engine::ShellValue> values) {
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onShowCallback", {2});
        return engine::ShellValue();
    });
    world.shell.CallModule("service.NativeProxyServiceHandler.setAccountUser",
                           R"({"user":{"userId":"ann"}})");
    Dressed(Avatar());
    engine::Ref shop(Open<ShopController>());
    Until([&] { return shop->browser->PageCount() > 0; });
    auto* page = dynamic_cast<ContentsBrowserPage*>(shop->browser->ActivePage());
    page->cells[2]->OnLockItemClick();
    world.Run(0.5);
    dynamic_cast<ContentLockPopupController&>(*Popup::ActivePopup()).ShowAds();
    // No further tap is needed: once unlocked, the cell chooses its content itself, and the shop
    // puts it on.
    Until([&] { return Avatar().Metadata.Get(Hair) == "@HAR_02"; });
    Loaded();
    shop->Save();
    // Stops as well if a question opens above the shop, which the next check would then report.
    Until([&] { return !shop || Popup::ActivePopup() != shop.Get(); });
    EXPECT_EQ(Popup::ActivePopup(), nullptr) << "nothing was to be asked";
    EXPECT_EQ(Avatar().Metadata.Get(Hair), "@HAR_02");
}

TEST_F(ContentsBrowserTest, AnOutfitIsPutOnAsAWhole) {
    auto catalogue = engine::Files::Read("host/catalogue.json");
    QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    world.http.Answer("https://api/CharacterCoordiListRequest", R"({"isSuccess":true,"coordiList":[
        {"coordi":{"items":["DRS_00","HAR_01"],"colors":[{"property":"Hair","color":"D9A866"}]}}]})");
    auto& shop = Open<ShopController>();
    shop.categories->SetSelectedCategory(&shop.shop->categories.back());
    Until([&] { return !shop.outfits->Coordi().coordiList.empty(); });
    world.Run(0.1);
    // The first place is the "+", so the first outfit has index 1.
    shop.outfits->View().SetSelectedIndex(1);
    world.Run(0.1);
    auto& description = Avatar().Metadata;
    EXPECT_EQ(description.Get(ClothesDress), "@DRS_00");
    // The outfit names no shoes, and as a whole look it leaves none on.
    EXPECT_EQ(description.Get(ClothesShoes), "");
    EXPECT_EQ(description.GetProperty(Hair).color, "D9A866");
    Dressed(Avatar());
    Avatar().Animator()->Play("idle");
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/studio/shop/pictures/Outfits.png");
    // A tap on "+" keeps what is worn once, and so does the next one.
    world.http.Answer("https://api/SaveCharacterCoordiRequest", R"({"isSuccess":true})");
    // Counts the requests for saving an outfit so far.
    auto saved = [this] {
        return std::ranges::count_if(world.http.Requests(), [](const auto& request) {
            return request.url.contains("SaveCharacterCoordiRequest");
        });
    };
    for (int taps : {1, 2}) {
        shop.outfits->View().ActiveCells()[0]->SetSelected(true);
        Until([&] { return saved() >= taps; });
        // Leaves room for a surplus request, which the Until above would not notice as it is
        // content with enough of them.
        world.Run(0.2);
        EXPECT_EQ(saved(), taps);
    }
    // Also one that was put on before.
    shop.Undo();
    EXPECT_EQ(description.Get(ClothesDress), "");
    // The cell was chosen before and its outfit undone; tapping it again has to put it on again.
    shop.outfits->View().ActiveCells()[1]->OnClick({});
    world.Run(0.1);
    EXPECT_EQ(description.Get(ClothesDress), "@DRS_00");
    // What can't be looked up undresses nobody.
    world.shell.Answer("isNullContent", true);
    // The lookup is answered, but with an empty text, so the outfit's things stay unknown.
    world.shell.Answer("onFindContentsJson", [](std::span<const engine::ShellValue> values) {
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onFindContentsJson",
                                                                             {""});
        return engine::ShellValue();
    });
    shop.outfits->View().SetSelectedIndex(1);
    world.Settle();
    world.Run(0.5);
    EXPECT_EQ(description.Get(ClothesDress), "@DRS_00");
    // One undo takes the dress off, so the outfit that couldn't be looked up left no step behind.
    shop.Undo();
    EXPECT_EQ(description.Get(ClothesDress), "");
}

TEST_F(ContentsBrowserTest, AnOutfitIsKeptOnceAndCanBeDeleted) {
    QuveloWorld::ShowCatalogue(world, R"({"contents":[]})");
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    // Stands for what the service has stored. Saving adds to it, deleting empties it, and the list
    // is built from it.
    std::vector<std::string> kept;
    // The first answer is lost.
    world.http.Answer("https://api/SaveCharacterCoordiRequest", [&](const auto& request) {
        // Cuts the outfit's JSON out of the form that was sent: from its opening brace up to the
        // line break that ends the field.
        size_t begin = request.body.find("{\"items\"");
        kept.push_back(request.body.substr(begin, request.body.find("\r\n", begin) - begin));
        // The outfit is stored although the sender only sees a broken connection. That it was kept
        // can be learnt only from the list.
        return engine::HttpResponse{.failure = engine::HttpResponse::Failure::Connection,
                                    .error = "cut"};
    });
    world.http.Answer("https://api/DeleteCharacterCoordiRequest", [&](const auto& request) {
        EXPECT_TRUE(request.body.contains("\"slot0\""));
        kept.clear();
        return engine::HttpResponse{.status = 200, .body = R"({"isSuccess":true})"};
    });
    // Numbers the places in the order of saving, so the first outfit is slot0, the name that the
    // deletion has to send. There is room for just one.
    world.http.Answer("https://api/CharacterCoordiListRequest", [&](const auto&) {
        std::string list;
        for (size_t i = 0; i < kept.size(); ++i) {
            list += (i > 0 ? "," : "") + std::string(R"({"coordiSlotId":"slot)") +
                    std::to_string(i) + R"(","coordi":)" + kept[i] + "}";
        }
        return engine::HttpResponse{
            .status = 200,
            .body = R"({"isSuccess":true,"maxCoordiSlot":1,"coordiList":[)" + list + "]}"};
    });
    auto& shop = Open<ShopController>();
    shop.categories->SetSelectedCategory(&shop.shop->categories.back());
    // Waits for the service's number of places, without which the second try couldn't be refused
    // as one too many.
    Until([&] { return shop.outfits->Coordi().maxCoordiSlot == 1; });
    auto keep = [&] {
        world.Run(0.1);
        shop.outfits->View().ActiveCells()[0]->SetSelected(true);
        Until([&] { return shop.outfits->Coordi().coordiList.size() == 1; });
        Loaded();
        // One entry, both after the lost answer and after the try without a free place: neither
        // led to a second save.
        EXPECT_EQ(kept.size(), 1U);
    };
    keep();
    // All places are taken.
    keep();
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    // Place 0 is the "+", so the outfit sits at 1. ShowMore leads to a question, and its OK sends
    // the deletion.
    dynamic_cast<CoordiCollectionViewCell&>(*shop.outfits->View().ActiveCells()[1]).ShowMore();
    world.Run(0.5);
    dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
    Until([&] { return shop.outfits->Coordi().coordiList.empty(); });
}

TEST(ShopCategories, AreFoundByNameAndRememberWhatWasSeen) {
    engine::TestWorld world;
    auto shop = engine::Make<ShopCategories>();
    shop->categoryName = "closet";
    shop->categories = {
        {.name = "HAIR", .subCategories = {{.keyword = "long"}, {.keyword = "HAIR"}}}};
    // Upper and lower case don't matter, neither for the category nor for its part.
    auto found = shop->GetCategory("hair", "LONG");
    ASSERT_TRUE(found);
    EXPECT_EQ(found.subCategory, &shop->categories[0].subCategories[0]);
    // An unknown part still finds its category, only without a subCategory; an empty category name
    // finds nothing, even if the part exists.
    EXPECT_TRUE(shop->GetCategory("hair", "short"));
    EXPECT_FALSE(shop->GetCategory("hair", "short").subCategory);
    EXPECT_FALSE(shop->GetCategory("", "long"));
    EXPECT_EQ(shop->ContentsVersion(), 0);
    // More than 32 bits can hold, so a version cut down on its way would be noticed.
    shop->SetContentsVersion(5'000'000'000);
    EXPECT_EQ(shop->ContentsVersion(), 5'000'000'000);
    shop->categories[0].SetContentsCreatorsVersion("7");
    // An empty version doesn't wipe out the one that was remembered.
    shop->categories[0].SetContentsCreatorsVersion("");
    EXPECT_EQ(shop->categories[0].ContentsCreatorsVersion(), "7");
}

TEST(ShopControllerBase, HairCountsAsClothing) {
    auto flags = ShopControllerBase::ClothProperties();
    // Exactly once: a property that is listed twice fails just like a missing one.
    auto has = [&](QuveloPropertyFlag flag) { return std::ranges::count(flags, flag) == 1; };
    EXPECT_TRUE(has(Hair) && has(ClothesTop) && has(AccessoryBag));
    EXPECT_FALSE(has(Lips) || has(RoomFloor));
}

}  // namespace
