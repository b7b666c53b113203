/*
 * Follows the purchase of another user's face from `FaceOffer::Load` through `FaceSaving::Save` to
 * what is paid, worn and reported. The fixture plays the shell, the API and the two questions to
 * the user with canned answers, so a test changes one of them and checks the `End` that comes
 * back. A save that goes well passes the day's uses, the balance and the user's consent, may
 * publish the present face, pays, has the shell store the look and then reports the use. Balances,
 * avatar and user id are global state, which the constructor prepares.
 */
#include <gtest/gtest.h>

#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/orders/testing/Till.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeFormat.h"
#include "module/app/regional-ugc-facecode/facecode/FaceOffer.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"
#include "module/app/shell/Module.h"
#include "module/app/studio/preview/QuveloExtension.h"

namespace QuveloHesparo {

namespace {

using Quvelo::QuveloMetadata;
using End = FaceSaving::End;
using enum QuveloPropertyFlag;

/// Another user's face with a hat for 100 coins, glasses for 3 vokks and hair that costs nothing.
class FaceOfferTest : public RegionalTest {
protected:
    FaceOfferTest() : RegionalTest(ModuleOptions()) {
        EXPECT_TRUE(world.RunUntil([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        }));
        // Both settings get the same host, so that requests built from either find the answers
        // registered below.
        QuveloRuntimeSettings::Active().APIHost = QuveloService::hosts().API = "https://api";
        world.http.Answer("https://api/", "{}");
        QuveloUserInfo::Instance().coin = 500;
        QuveloUserInfo::Instance().vokk = 5;
        // The shell's catalogue sets the prices: 100 coins for the hat, 3 vokks for the glasses.
        // The hair has no price and so is free.
        world.shell.Answer("findContentJson", [](std::span<const engine::ShellValue> values) {
            std::string id = values[0].To<std::string>();
            if (id == "HAT_00") return R"({"id":"HAT_00","property":42,"price":100})";
            if (id == "GLS_00") return R"({"id":"GLS_00","property":18,"price":3,"isVokk":true})";
            return id == "HAR_05" ? R"({"id":"HAR_05","property":17})" : "";
        });
        StoreAnswers(true);
        // There is no `user` in this answer, so asking the account leaves the balances that a test
        // has set.
        world.http.Answer("https://api/AccountUser_v5", R"({"isSuccess": true})");
        // The new balance is fixed, not computed: 500 - 100 = 400 coins and 5 - 3 = 2 vokks, as
        // for the whole offer.
        world.http.Answer("https://api/PaymentRequest_v3",
                          R"({"isSuccess": true, "coin": 400, "vokk": 2})");
        QuveloMetadata face = QuveloMetadata::CreateDefault();
        face.Set(Hair, "@HAR_05");
        face.Set(AccessoryHeadwear, "@HAT_00");
        face.Set(ClothesGlasses, "@GLS_00");
        // The publisher is whoever `hashCode` names at that moment. Leo has to publish before the
        // id changes, or the face would turn up among the user's own.
        QuveloUserInfo::Instance().hashCode = "leo-code";
        code = *Wait(DovServiceManager::PostFacePublishRequest("Leo", " ", 2, face, {}));
        QuveloUserInfo::Instance().hashCode = "me-code";
        // `consent` and `goesOn` are read when a save asks, so a test can change them between
        // saves.
        saving.ask = [this] { return Consent(); };
        saving.askToGoOn = [this] { return GoOn(); };
    }

    void StoreAnswers(bool isStored) {
        // The shell's answer comes through the handler, the last argument, before the call itself
        // returns. `isStored` is captured by copy because the lambda outlives this method.
        world.shell.Answer("saveMetadata", [=](std::span<const engine::ShellValue> values) {
            values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onSaveMetadata",
                                                                                 {isStored});
            return engine::ShellValue();
        });
    }
    engine::RoutineOf<FaceSaving::Consent> Consent() { co_return consent; }
    engine::RoutineOf<bool> GoOn() {
        ++questions;
        co_return goesOn;
    }
    // Dereferences the result, so it is for codes that load. Tests of a failure call
    // `FaceOffer::Load` themselves.
    FaceOffer Offer() { return *Wait(FaceOffer::Load(code)); }
    std::string Worn(QuveloPropertyFlag flag) {
        return MainAvatar::MainContext()->Metadata.Get(flag);
    }
    // Counts from the start of the test, by a part of the address. Tests that repeat a step
    // compare with an earlier count.
    size_t Asked(const std::string& route) const {
        return size_t(std::ranges::count_if(world.http.Requests(), [&](const auto& request) {
            return request.url.contains(route);
        }));
    }

    // Lets a test act while a save is waiting: `end` stays empty until `Save` returns. `saving`
    // and `end` are references and must outlive the routine, which owns its copy of the offer.
    static engine::Routine Save(FaceSaving& saving, FaceOffer offer, std::optional<End>& end) {
        end = co_await saving.Save(std::move(offer));
    }

    std::string code;
    FaceSaving saving;
    FaceSaving::Consent consent{.agrees = true};
    bool goesOn = false;
    int questions = 0;
};

TEST_F(FaceOfferTest, WhatIsntTickedIsNeitherWornNorBought) {
    FaceOffer offer = Offer();
    // The free hair belongs to the face but doesn't count as something to buy.
    EXPECT_EQ(offer.BuyCount(), 2);
    EXPECT_EQ(offer.Price(), (Credits{100, 3}));
    offer.ticked.erase("HAT_00");
    EXPECT_EQ(offer.Price(), (Credits{0, 3}));
    using Sticker = Quvelo::QuveloStickerImage;
    // A sticker's picture shows the face it was made with, so a saved face has to clear it.
    Sticker::SaveToCache(*MainAvatar::MainContext(), "wink",
                         *engine::Make<engine::Texture>(engine::Image(2, 2)));
    EXPECT_EQ(Wait(saving.Save(offer)), End::Saved);

    EXPECT_FALSE(Sticker::HasCache(*MainAvatar::MainContext(), "wink")) << "it has the old face";
    EXPECT_EQ(Worn(Hair), "@HAR_05");
    EXPECT_EQ(Worn(AccessoryHeadwear), "");
    // `character` is a second copy of the look beside the avatar's own, and the face has to reach
    // both.
    ASSERT_TRUE(QuveloUserInfo::Instance().character);
    EXPECT_EQ(QuveloUserInfo::Instance().character->Get(Hair), "@HAR_05")
        << "the next room would undo it";
    auto payment = std::ranges::find_if(world.http.Requests(), [](const auto& request) {
        return request.url.contains("PaymentRequest");
    });
    ASSERT_NE(payment, world.http.Requests().end());
    auto order = engine::Json::Parse(payment->body).ValueOr({});
    // The order lists what is ticked, the free hair included. The hat is left out.
    EXPECT_EQ(order["itemOrders"].Write(),
              R"([{"itemCode":"HAR_05","category":"Hair","qty":1},)"
              R"({"itemCode":"GLS_00","category":"ClothesGlasses","qty":1}])");
    // The balance from the answer is taken over as it is, even though the hat's 100 coins weren't
    // due here.
    EXPECT_EQ(Credits::Now(), (Credits{400, 2}));
    EXPECT_EQ(service.usesLeft, 2);
    // It is the user's now.
    EXPECT_EQ(Offer().Price(), (Credits{100, 0}));
}

TEST_F(FaceOfferTest, NothingIsPaidOrWornUntilAllAgree) {
    struct Case {
        const char* name;
        std::function<void()> prepare;
        End end;
    };
    // The cases run in order on one shared state, and each starts from what the earlier ones have
    // left. Moving or removing one changes what the next ones test.
    const Case cases[] = {
        {"the day's uses are over", [&] { service.usesLeft = 0; }, End::UsedUp},
        {"nobody answers",
         [&] {
             // Undoes the case before, so that the lost answer is what stops the save.
             service.usesLeft = 3;
             service.Cut("getUseNums");
         },
         End::Unanswered},
        {"too few vokks",
         [&] {
             service.Allow("getUseNums");
             // 2 vokks are one short of 3, while 500 coins are plenty. In the next case 99 coins
             // are short as well, and then the coins are named.
             QuveloUserInfo::Instance().vokk = 2;
         },
         End::NoVokks},
        {"too few of both", [] { QuveloUserInfo::Instance().coin = 99; }, End::NoCoins},
        {"the user says no",
         [&] {
             // Exactly the price, 100 coins and 3 vokks, is enough to get as far as the question.
             QuveloUserInfo::Instance().coin = 100;
             QuveloUserInfo::Instance().vokk = 3;
             consent.agrees = false;
         },
         End::Cancelled},
        {"the present face can't be kept",
         [&] {
             // The publish fails, so `askToGoOn` is called. `goesOn` is still false, which ends
             // the save before the payment.
             consent = {.agrees = true, .keepsOldFace = true};
             service.Refuse("publish");
         },
         End::Cancelled},
        {"the payment fails",
         [&] {
             // The publish is still refused, so the question comes again, and this time the user
             // goes on to the payment.
             goesOn = true;
             world.Expect(" - ");
             world.http.Answer("https://api/PaymentRequest_v3",
                               R"({"isSuccess": false, "errorCode": "33206"})");
         },
         End::Failed}};
    std::string before = Worn(Hair);
    FaceOffer offer = Offer();
    for (const Case& each : cases) {
        each.prepare();
        EXPECT_EQ(Wait(saving.Save(offer)), each.end) << each.name;
        EXPECT_EQ(Worn(Hair), before) << each.name;
    }
    // One question from each of the last two cases. The five before them never try to publish.
    EXPECT_EQ(questions, 2);
    EXPECT_EQ(Asked("PaymentRequest"), 1);
    EXPECT_EQ(Asked("addUseNums"), 0);
}

TEST_F(FaceOfferTest, WhatWasPaidIsWornHoweverAnswersGetLost) {
    Till till(world, "https://api/");
    const FaceOffer offer = Offer();
    // Runs a whole save and tells whether it ended well. `Save` gets a copy of the offer, so a
    // repeat starts with the same ticks.
    auto save = [&] {
        std::optional<End> end;
        engine::Dispatcher::Start(Save(saving, offer, end));
        return till.Until([&] { return end.has_value(); }) && end == End::Saved;
    };
    // The second function puts back what a completed save has changed: the things owned, the 500
    // coins, the 3 uses and the local account. Otherwise a further run would find the things owned
    // already.
    till.ExpectOnePayment(save, [&] {
        till.owned.clear();
        till.coins = 500;
        service.usesLeft = 3;
        QuveloAccountUser::Apply(R"({"hasItems": [], "user": {"coin": 500, "vokk": 5}})");
    });
    EXPECT_NE(Worn(AccessoryHeadwear), "");
    EXPECT_EQ(Offer().BuyCount(), 0);
}

TEST_F(FaceOfferTest, NobodyIsSentForMoneyBeforeTheAccountWasAsked) {
    const FaceOffer offer = Offer();
    // Too little for the hat's 100, yet the account holds 500. The local balance may be stale, so
    // the save has to ask before it ends with `NoCoins`.
    QuveloUserInfo::Instance().coin = 5;
    world.http.Answer("https://api/AccountUser_v5",
                      R"({"isSuccess": true, "hasItems": [], "user": {"coin": 500, "vokk": 5}})");
    EXPECT_EQ(Wait(saving.Save(offer)), End::Saved);
}

TEST_F(FaceOfferTest, ThePresentFaceIsKeptBeforeTheNewOneIsWorn) {
    consent.keepsOldFace = true;
    // If the present face were published after the new one is worn, the kept code would lead to
    // the new face instead of this text.
    std::string before = FaceCodeFormat::GetFaceJson(MainAvatar::MainContext()->Metadata);
    EXPECT_EQ(Wait(saving.Save(Offer())), End::Saved);
    auto mine = *Wait(DovServiceManager::GetFaceMyListRequest());
    ASSERT_EQ(mine.records.size(), 1);
    EXPECT_EQ(Wait(FaceOffer::Load(mine.records[0].faceCode))->face.json, before);
}

TEST_F(FaceOfferTest, WhoGoesBackWhileThePresentFaceIsKeptPaysNothingAndKeepsIt) {
    consent.keepsOldFace = true;
    // With nothing ticked there is no payment between the publish and the wearing, so going back
    // must stop that path too.
    for (bool isFree : {false, true}) {
        FaceOffer offer = Offer();
        if (isFree) offer.ticked.clear();
        // Keeps the second round from taking the first round's publish for its own.
        const size_t published = Asked("publish");
        std::optional<End> end;
        engine::Dispatcher::Start(Save(saving, std::move(offer), end));
        ASSERT_TRUE(world.RunUntil([&] { return Asked("publish") > published; }, 20));
        // The back key does so.
        Loading::HideAllLoading();
        ASSERT_TRUE(world.RunUntil([&] { return world.Settle(), end.has_value(); }, 20));
        EXPECT_EQ(end, End::Cancelled) << isFree;
    }
    EXPECT_EQ(Asked("PaymentRequest"), 0);
}

TEST_F(FaceOfferTest, AFaceThatTheShellRefusesIsPaidButNeitherWornNorReported) {
    StoreAnswers(false);
    const std::string before = Worn(Hair);
    // The payment went through, so the end isn't `Failed`: 100 coins and 3 vokks are gone, but
    // none of the day's uses is.
    EXPECT_EQ(Wait(saving.Save(Offer())), End::OnlyBought);
    EXPECT_EQ(Worn(Hair), before);
    EXPECT_EQ(Credits::Now(), (Credits{400, 2}));
    EXPECT_EQ(Asked("addUseNums"), 0);
}

TEST_F(FaceOfferTest, WhatTheUserHasChangedMeanwhileStaysWhenTheShellRefuses) {
    world.shell.Answer("saveMetadata", [](std::span<const engine::ShellValue> values) {
        // Changes the live look while the shell has the request. Putting back a whole copy made
        // before the call would wipe out this 50.
        MainAvatar::MainContext()->Metadata.BlendShapes.at(0).value = 50;
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onSaveMetadata",
                                                                             {false});
        return engine::ShellValue();
    });
    EXPECT_EQ(Wait(saving.Save(Offer())), End::OnlyBought);
    EXPECT_EQ(MainAvatar::MainContext()->Metadata.BlendShapes.at(0).value, 50);
}

TEST_F(FaceOfferTest, WhatTheUserHasPutOnSinceThePageHasLoadedStays) {
    // The question comes after the offer has loaded, so this top is newer than the avatar inside
    // the offer. The save has to put the face on the present look, not wear that avatar.
    saving.ask = []() -> engine::RoutineOf<FaceSaving::Consent> {
        MainAvatar::MainContext()->Metadata.Set(ClothesTop, "@TOP_03");
        co_return FaceSaving::Consent{.agrees = true};
    };
    EXPECT_EQ(Wait(saving.Save(Offer())), End::Saved);
    EXPECT_EQ(Worn(ClothesTop), "@TOP_03");
    EXPECT_EQ(Worn(Hair), "@HAR_05");
}

TEST_F(FaceOfferTest, WhatIsOnlyTriedOnIsNotSavedWithTheFace) {
    auto& worn = MainAvatar::MainContext()->Metadata;
    // `character` is the saved look and `worn` the live one. The shell must get the face on top of
    // the saved look, while both looks receive the face and keep their own tops.
    QuveloUserInfo::Instance().character = worn.Clone();
    const std::string top = Worn(ClothesTop);
    std::string sent;
    world.shell.Answer("saveMetadata", [&](std::span<const engine::ShellValue> values) {
        sent = values[0].To<std::string>();
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onSaveMetadata",
                                                                             {true});
        return engine::ShellValue();
    });
    // As rooms do.
    worn.Set(ClothesTop, "@TOP_03");
    EXPECT_EQ(Wait(saving.Save(Offer())), End::Saved);
    const auto saved = QuveloMetadata::Parse(sent);
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->Get(ClothesTop), top);
    EXPECT_EQ(saved->Get(Hair), "@HAR_05");
    EXPECT_EQ(QuveloUserInfo::Instance().character->Get(ClothesTop), top);
    EXPECT_EQ(Worn(ClothesTop), "@TOP_03");
    EXPECT_EQ(Worn(Hair), "@HAR_05");
}

TEST_F(FaceOfferTest, AFaceThatComesLateDisturbsNobodyInTheWardrobe) {
    const std::string before = Worn(Hair);
    saving.ask = []() -> engine::RoutineOf<FaceSaving::Consent> {
        // The wardrobe opens between consent and payment. The things are bought all the same, but
        // the look being edited is left alone.
        MainAvatar::MainContext()->editMode = true;
        co_return FaceSaving::Consent{.agrees = true};
    };
    EXPECT_EQ(Wait(saving.Save(Offer())), End::OnlyBought);
    EXPECT_EQ(Worn(Hair), before);
}

TEST_F(FaceOfferTest, NoOlderLookIsSentWhileTheShellStoresTheFace) {
    QuveloRuntimeSettings::SetAuthToken("token");
    // The 503 leaves the older save unfinished, so it could still try again later.
    world.http.Answer("https://api/SaveCharacterRequest", {.status = 503});
    auto save = [](QuveloMetadata look) -> engine::Routine {
        std::ignore = co_await QuveloExtension::SaveMetadata(std::move(look));
    };
    auto older = engine::Dispatcher::Start(save(MainAvatar::MainContext()->Metadata.Clone()));
    world.Run(1);
    // Keeping the handler without answering holds the shell's store open until the test answers by
    // hand.
    std::shared_ptr<engine::ShellHandler> storing;
    world.shell.Answer("saveMetadata", [&](std::span<const engine::ShellValue> values) {
        storing = values.back().To<std::shared_ptr<engine::ShellHandler>>();
        return engine::ShellValue();
    });
    std::optional<End> end;
    engine::Dispatcher::Start(Save(saving, Offer(), end));
    ASSERT_TRUE(world.RunUntil([&] { return world.Settle(), bool(storing); }, 20));
    const size_t before = Asked("SaveCharacterRequest");
    // A further attempt in this stretch would send a look without the new face.
    world.Run(20);
    EXPECT_EQ(Asked("SaveCharacterRequest"), before);
    storing->FromShell("onSaveMetadata", {true});
    // The older save has to end as well, without another request, because the newer look has taken
    // its place.
    ASSERT_TRUE(world.RunUntil([&] { return world.Settle(), end && older.Done(); }, 30));
    EXPECT_EQ(end, End::Saved);
    EXPECT_EQ(Asked("SaveCharacterRequest"), before);
}

TEST_F(FaceOfferTest, AFaceThatTheShellStoresLateIsTheUsersAllTheSame) {
    std::shared_ptr<engine::ShellHandler> storing;
    world.shell.Answer("saveMetadata", [&](std::span<const engine::ShellValue> values) {
        storing = values.back().To<std::shared_ptr<engine::ShellHandler>>();
        return engine::ShellValue();
    });
    const std::string before = Worn(Hair);
    // The shell stays silent, so the save stops waiting and reports the purchase alone.
    EXPECT_EQ(Wait(saving.Save(Offer())), End::OnlyBought);
    EXPECT_EQ(Worn(Hair), before);
    // This answer comes after `Save` has returned. Something must still be listening for it and
    // put the face on both the avatar and `character`.
    storing->FromShell("onSaveMetadata", {true});
    EXPECT_TRUE(world.RunUntil([&] { return world.Settle(), Worn(Hair) == "@HAR_05"; }, 5));
    EXPECT_EQ(QuveloUserInfo::Instance().character->Get(Hair), "@HAR_05");
}

TEST_F(FaceOfferTest, ItsPublisherDoesntDecideWhatIsPaidFor) {
    FaceCodeData face = Offer().face;
    // The price has to follow from the face's own metadata, not from the list sent along with it.
    face.itemList = "";
    EXPECT_EQ(Wait(FaceOffer::Load(code, face))->Price(), (Credits{100, 3}));
}

TEST_F(FaceOfferTest, WithoutAnAnswerAboutItsThingsThereIsNoOffer) {
    // The shell doesn't know the glasses, so loading depends on the `onFindContentsJson` answer
    // below.
    world.shell.Answer("isNullContent", [](std::span<const engine::ShellValue> values) {
        return values[0].To<std::string>() == "GLS_00";
    });
    std::string answer;
    // `answer` is captured by reference: it holds nothing at first and is filled further down
    // without replacing the handler.
    world.shell.Answer("onFindContentsJson", [&](std::span<const engine::ShellValue> values) {
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onFindContentsJson",
                                                                             {answer});
        return engine::ShellValue();
    });
    auto offer = Wait(FaceOffer::Load(code));
    ASSERT_FALSE(offer);
    EXPECT_EQ(offer.Error().code, 0) << "one may try again";
    // The service doesn't sell them any more.
    answer = R"({"contents":[]})";
    // The glasses' 3 vokks drop out and the hat's 100 coins stay.
    EXPECT_EQ(Offer().Price(), (Credits{100, 0}));
}

TEST_F(FaceOfferTest, WhatIsNoFaceIsNoOffer) {
    FaceCodeData face = Offer().face;
    // Text that isn't a face gives no offer, just as an unknown code does.
    face.json = "https://evil.example/face";
    EXPECT_FALSE(Wait(FaceOffer::Load("code", face)));
    EXPECT_FALSE(Wait(FaceOffer::Load("unknown")));
}

}  // namespace

}  // namespace QuveloHesparo
