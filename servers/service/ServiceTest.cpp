#include "servers/service/Service.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/testing/TestWorld.h"

namespace {

class ServiceTest : public testing::Test {
protected:
    ServiceTest() { world.http.UseNetwork(); }
    std::string Load(engine::HttpRequest request) {
        if (request.url.starts_with("/")) request.url = service.Address() + request.url;
        auto answer = engine::Http::Send(std::move(request));
        EXPECT_TRUE(world.RunUntil([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            return answer.Ready();
        }));
        return answer.Get()->body;
    }
    engine::Json Ask(engine::HttpRequest request) {
        return engine::Json::Parse(Load(std::move(request))).ValueOr({});
    }
    engine::Json Post(const std::string& call, const char* user, std::string body = "{}") {
        return Ask({.url = "/" + call,
                    .method = "POST",
                    .headers = {{"X-Authorization-User", user}},
                    .body = std::move(body)});
    }
    /// Ann does, in her phone's store.
    void Buy(const std::string& package) {
        Ask({.url = "/purses",
             .method = "POST",
             .body = R"({"ann": {"product": ")" + package + "\"}}"});
    }
    engine::TestWorld world;
    Service service;
};

TEST_F(ServiceTest, SpeaksTheLanguageThatItIsAskedFor) {
    for (const auto& [language, word] : {std::pair{"English", "Tops"},
                                         {"Korean", "상의"},
                                         {"ChineseSimplified", "上衣"},
                                         {"Japanese", "Tops"}}) {
        const std::string url = std::string("/properties/CONTENTS_KEYWORD?language=") + language;
        EXPECT_EQ(Ask({.url = url})["json"]["top"].Text(), word) << language;
    }
}

TEST_F(ServiceTest, FacesAreSeenOnPhonesThatKnowAnotherService) {
    const std::string face = "\x89PNG\r\n\x1A\nface IEND1234";
    const std::string whole = "\x89PNG\r\n\x1A\nwhole IEND1234";
    std::string form;
    for (const auto& [name, value] : {std::pair<std::string, std::string>{"image", face},
                                      {"characterImage", whole},
                                      {"characterRequest", "{}"}}) {
        form +=
            "--x\r\nContent-Disposition: form-data; name=\"" + name + "\"\r\n\r\n" + value + "\r\n";
    }
    const std::string saved = Post("SaveCharacterRequest", "ann", form)["profilePic"].AsText();
    EXPECT_EQ(Load({.url = saved}), face);
    const Service other;
    const auto at = engine::Url::Parse(saved);
    ASSERT_TRUE(at);
    const std::string there = std::to_string(at->Port()) + at->Path();
    EXPECT_EQ(Load({.url = other.Address() + "/faces/" + there,
                    .redirectHosts = {engine::HttpRequest::AnyHost}}),
              face);

    const engine::Json list = Post("FollowingListRequest", "ann")["followingUsers"];
    ASSERT_GT(list.Size(), 0U);
    for (const engine::Json& user : list)
        EXPECT_TRUE(Load({.url = user["profilePic"].AsText()}).starts_with("\x89PNG"))
            << user.Write();
}

TEST_F(ServiceTest, WhoDeletesAnOutfitHasItNoMoreWhereverItCameFrom) {
    const auto outfitsOf = [this](const char* user) {
        std::string ids;
        const engine::Json told = Post("CharacterCoordiListRequest", user);
        for (const engine::Json& outfit : told["coordiList"]) ids += outfit["coordiSlotId"].Text();
        return ids;
    };
    ASSERT_EQ(outfitsOf("ann"), "123");
    Post("DeleteCharacterCoordiRequest", "ann", R"({"coordiSlotId": "2"})");
    EXPECT_EQ(outfitsOf("ann"), "13");
    EXPECT_EQ(outfitsOf("bob"), "123");
}

TEST_F(ServiceTest, StickersBelongToWhoMadeThem) {
    const auto stickersOf = [this](const char* user) {
        return Post("StickerListRequest", user)["stickers"];
    };
    Post("StickerSaveRequest", "ann", "name=\"sticker\"\r\n\r\n\x89PNG IEND1234");
    EXPECT_EQ(stickersOf("bob").Size(), 0U);
    const engine::Json made = stickersOf("ann")[0];
    Post("StickerDeleteRequest", "bob", "\"" + made["id"].AsText() + "\"");
    EXPECT_EQ(Load({.url = "/" + made["image"].AsText()}), "\x89PNG IEND1234");
}

TEST_F(ServiceTest, ARentalCostsWhatItSaysAndEnds) {
    auto hat = [this] {
        const engine::Json account = Post("AccountUser_v5", "ann");
        for (const engine::Json& item : account["hasItems"]) {
            if (item["id"].Text() == "HAT_02") return item["expiringDate"].AsInt();
        }
        return int64_t(-1);
    };
    constexpr const char* week =
        R"({"itemOrders":[{"itemCode":"HAT_02","qty":1,"fixedTerm":7,"listPrice":0}]})";
    EXPECT_EQ(Post("PaymentRequest_v3", "ann", week)["coin"].AsInt(), 495);
    EXPECT_GT(hat(), engine::Time::UtcMs() + 6 * 86'400'000);
    world.Away(7 * 86'400);
    EXPECT_EQ(hat(), -1);
    // For good.
    constexpr const char* bought = R"({"itemOrders":[{"itemCode":"HAT_02","qty":1}]})";
    EXPECT_EQ(Post("PaymentRequest_v3", "ann", bought)["coin"].AsInt(), 470);
    EXPECT_EQ(hat(), 0);
}

TEST_F(ServiceTest, TheWheelGivesItsBonusOnce) {
    EXPECT_EQ(Post("DailyBonusRefreshRequest", "ann")["bonus"].AsInt(), 150);
    EXPECT_EQ(Post("DailyBonusReceiveRequest", "ann")["coin"].AsInt(), 650);
    EXPECT_EQ(Post("DailyBonusRefreshRequest", "ann")["bonus"].AsInt(), 0);
    EXPECT_FALSE(Post("DailyBonusReceiveRequest", "ann")["isSuccess"].AsBool());
    EXPECT_EQ(Post("DailyBonusRefreshRequest", "bob")["bonus"].AsInt(), 150);
}

TEST_F(ServiceTest, ABoxIsThereOnceADayAndForEachPackage) {
    auto isThere = [this](const char* when) {
        const std::string asked = R"({"occurrenceType":")" + std::string(when) + "\"}";
        return Post("CookRandomBoxRequest", "ann", asked)["cooked"].AsBool();
    };
    EXPECT_TRUE(isThere("BEFORE_PURCHASE_CURRENCY_PACKAGE"));
    EXPECT_EQ(Post("OpenRandomBoxRequest", "ann")["coin"].AsInt(), 70);
    EXPECT_FALSE(isThere("BEFORE_PURCHASE_CURRENCY_PACKAGE"));
    EXPECT_FALSE(Post("OpenRandomBoxRequest", "ann")["isSuccess"].AsBool());
    EXPECT_FALSE(isThere("AFTER_PURCHASE_CURRENCY_PACKAGE"));
    Buy("day.1");
    EXPECT_TRUE(isThere("AFTER_PURCHASE_CURRENCY_PACKAGE"));
}

TEST_F(ServiceTest, WhatWasGivenIsRefusedTheNextTime) {
    struct Case {
        const char* call;
        const char* body;
        const char* code;
    };
    for (const auto& [call, body, code] :
         {Case{"QuestRewardReceiveRequest_v2", R"({"questId":"Q1"})", "35101"},
          Case{"QuestMiddleRewardReceiveRequest_v2", "{}", "35101"},
          Case{"ScratchOffRequest_v2", R"({"scratchCode":"g1"})", "31108"},
          Case{"ReceiveFortuneRewardRequest", "{}", "35102"}}) {
        EXPECT_TRUE(Post(call, "ann", body)["isSuccess"].AsBool()) << call;
        EXPECT_EQ(Post(call, "ann", body)["errorCode"].Text(), code) << call;
    }
    auto first = [this] {
        return Post("QuestListRequest_v2", "ann")["questViews"][0]["questPhase"].AsText();
    };
    EXPECT_EQ(first(), "REWARDED");
    // What the list says of each; and what was won with the cards.
    EXPECT_EQ(service.earn("ann", {}).coins, 500 + 50 + 60 + 30 + 300);
    Post("temp_reset_quest_v2", "ann");
    EXPECT_EQ(first(), "COMPLETED");
    Post("ScratchRequest_v2", "ann");
    EXPECT_TRUE(Post("ScratchOffRequest_v2", "ann")["isSuccess"].AsBool());
}

TEST_F(ServiceTest, APackageOfThePhonesStoreIsAmongTheirThingsForADay) {
    Buy("day.1");
    auto things = [this] { return Post("AccountUser_v5", "ann")["hasItems"]; };
    EXPECT_EQ(things()[0]["id"].Text(), "day.1");
    EXPECT_NEAR(double(things()[0]["created"].AsInt()), double(engine::Time::UtcMs()), 60'000);
    world.Away(86'400);
    EXPECT_EQ(things().Size(), 0U);
}

TEST_F(ServiceTest, AQuestStaysAsFarAsItWasBrought) {
    auto quest = [this] { return Post("QuestListRequest_v2", "ann")["questViews"][1]; };
    auto phase = [&] { return quest()["questPhase"].AsText(); };
    constexpr const char* one = R"({"questId":"Q2"})";
    Post("WaitTimeQuestStartRequest_v2", "ann", one);
    EXPECT_EQ(phase(), "STARTING");
    world.Away(15);
    EXPECT_EQ(quest()["waitTimeRemainedTime"].AsInt(), 5);
    world.Away(5);
    EXPECT_EQ(phase(), "COMPLETED");
    Post("temp_reset_quest_v2", "ann");
    EXPECT_EQ(phase(), "ACTIVATED");
    Post("AdvertisingQuestSkipRequest_v2", "ann", one);
    EXPECT_EQ(phase(), "COMPLETED");
    Post("QuestRewardReceiveRequest_v2", "ann", one);
    EXPECT_EQ(phase(), "REWARDED");
}

TEST_F(ServiceTest, FailsAsItIsToldAndIsKnownElsewhereOnceTheyHaveMet) {
    const char* order = R"({"itemOrders": [{"itemCode": "COLOR_1", "qty": 1}]})";
    auto owned = [this] { return service.owned("ann")["COLOR_1"]; };
    EXPECT_FALSE(service.Obey("explode PaymentRequest_v3"));
    ASSERT_TRUE(service.Obey("late PaymentRequest_v3 seconds=1 account=ann"));
    EXPECT_FALSE(Post("PaymentRequest_v3", "ann", order)["isSuccess"].AsBool());
    EXPECT_EQ(owned(), 0);
    world.Run(1);
    EXPECT_EQ(owned(), 1);
    ASSERT_TRUE(service.Obey("empty PaymentRequest_v3"));
    EXPECT_TRUE(Post("PaymentRequest_v3", "ann", order).Missing());
    EXPECT_EQ(owned(), 2);
    EXPECT_TRUE(Post("PaymentRequest_v3", "ann", order)["isSuccess"].AsBool());
    const char* week = R"({"itemOrders": [{"itemCode": "HAT_02", "qty": 1, "fixedTerm": 7}]})";
    EXPECT_TRUE(Post("PaymentRequest_v3", "ann", week)["isSuccess"].AsBool());

    Service other;
    service.Meet(other.Address());
    EXPECT_TRUE(world.RunUntil([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return other.owned("ann")["COLOR_1"] == 3;
    }));
    world.Settle();
    EXPECT_EQ(owned(), 3);
    // What is rented, or lasts for some days, ends there, too.
    auto left = [&] {
        return Ask({.url = other.Address() + "/AccountUser_v5",
                    .method = "POST",
                    .headers = {{"X-Authorization-User", "ann"}}})["hasItems"]
            .Size();
    };
    EXPECT_EQ(left(), 2U);
    world.Away(6.5 * 86'400);
    EXPECT_EQ(left(), 1U);
    world.Away(86'400);
    EXPECT_EQ(left(), 0U);
}

}  // namespace
