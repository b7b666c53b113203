/*
 * Pins down what the economy requests send and how their models read what comes back. The request
 * tests compare the method, path and JSON body of each call, or look at the state that an answer
 * leaves behind. The model tests read small JSON records and check enum names, countdowns, queues
 * of results, sale days and receipts. Tests that depend on time or the network create a simulated
 * world first and move its clock by hand.
 */
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/RecordingService.h"
#include "module/QUVELO.API/economy/PurchaseRequests.h"
#include "module/QUVELO.API/economy/RewardGameRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

namespace {

using namespace Quvelo::Services;
using namespace Quvelo::Services::QuveloServiceManager;

// The parsed value is used unchecked, so the text must be valid JSON.
template <typename T>
T Read(const char* json) {
    return engine::FromJson<T>(*engine::Json::Parse(json));
}

class Economy : public RecordingService {};

// Each row pairs a call with the line it must produce. Function and path may differ:
// QuestResetRequest posts to temp_reset_quest_v2, and GetScratchCard posts to
// ScratchListRequest_v3 for several codes but to ScratchRequest_v2 for one. Arguments left out are
// still sent with their defaults, such as "MAIN" for itemOrigin or false for isAutoOpen, and a
// missing relatedId is sent as null. In PaymentBundleRequest the origin is the second argument but
// the last field, because the body follows the declared fields.
TEST_F(Economy, AsksAsTheServiceExpectsIt) {
    using Goods = std::vector<RequestParameters>;
    // One order with two fields. The payment rows capture it by reference, so it has to live until
    // Expect returns.
    const Goods goods = {{{"itemCode", "hat"}, {"qty", 1}}};
    Expect({
        {[] { return QuestListRequest(); }, "POST /api/QuestListRequest_v2 {}"},
        {[] { return QuestStatusRequest(); }, "POST /api/QuestStatusRequest_v2 {}"},
        {[] { return WaitTimeQuestStartRequest("q"); },
         R"(POST /api/WaitTimeQuestStartRequest_v2 {"questId":"q"})"},
        {[] { return QuestAdvertisingQuestSkipRequest("q"); },
         R"(POST /api/AdvertisingQuestSkipRequest_v2 {"questId":"q"})"},
        {[] { return QuestRewardReceiveRequest("q"); },
         R"(POST /api/QuestRewardReceiveRequest_v2 {"questId":"q"})"},
        {[] { return QuestMiddleRewardReceiveRequest(); },
         "POST /api/QuestMiddleRewardReceiveRequest_v2 {}"},
        {[] { return QuestFinalRewardReceiveRequest(); },
         "POST /api/QuestFinalRewardReceiveRequest_v2 {}"},
        {[] { return QuestResetRequest(); }, "POST /api/temp_reset_quest_v2 {}"},
        {[] { return ActionRequest(Texts{"A_002"}); },
         R"(POST /api/ActionRequest_v3 {"actionCodes":["A_002"]})"},
        {[] { return AttendanceListRequest(); }, "POST /api/AttendanceListRequest {}"},
        {[] { return ReceiveAttendanceBonus(3); },
         R"(POST /api/ReceiveAttendanceBonus {"attendanceNum":3})"},

        {[] { return GetScratchCard(Texts{"a", "b"}); },
         R"(POST /api/ScratchListRequest_v3 {"scratchCodes":["a","b"]})"},
        {[] { return GetScratchCard("a"); }, R"(POST /api/ScratchRequest_v2 {"scratchCode":"a"})"},
        {[] { return ScratchOff("a"); },
         R"(POST /api/ScratchOffRequest_v2 {"isAutoOpen":false,"scratchCode":"a"})"},
        {[] { return ScratchOff("a", true); },
         R"(POST /api/ScratchOffRequest_v2 {"isAutoOpen":true,"scratchCode":"a"})"},
        {[] { return ScratchOnceMoreOffRequest("a"); },
         R"(POST /api/ScratchOnceMoreOffRequest_v2 {"scratchCode":"a"})"},
        {[] { return RefreshScratchPeriodRequest("a"); },
         R"(POST /api/RefreshScratchPeriodRequest_v2 {"scratchCode":"a"})"},
        {[] { return ScratchOnceMoreRequest("a"); },
         R"(POST /api/ScratchOnceMoreRequest_v2 {"scratchCode":"a"})"},
        {[] { return ReceiveFortuneRewardRequest(); }, "POST /api/ReceiveFortuneRewardRequest {}"},
        {[] { return BonusTimeRequest(); }, "POST /api/BonusTimeRequest {}"},
        {[] { return InitBonusTimeRequest(); }, "POST /api/InitBonusTimeRequest {}"},
        {[] { return AdsTokenIssueRequest(); }, "POST /api/AdsTokenIssueRequest {}"},
        {[] { return AdsTokenGetNextRequest("t"); },
         R"(POST /api/AdsTokenGetNextRequest {"adsToken":"t"})"},
        {[] { return AdsTokenRewardRequest("t"); },
         R"(POST /api/AdsTokenRewardRequest_v2 {"adsToken":"t"})"},

        {[&] { return PaymentRequest(goods); },
         R"(POST /api/PaymentRequest_v3 {"itemOrders":[{"itemCode":"hat","qty":1}],"itemOrigin":"MAIN",)"
         R"("place":"","shopCategory":"","modelId":""})"},
        {[&] { return PaymentRequest(goods, "WORLD", "world"); },
         R"(POST /api/PaymentRequest_v3 {"itemOrders":[{"itemCode":"hat","qty":1}],"itemOrigin":"WORLD",)"
         R"("place":"world","shopCategory":"","modelId":""})"},
        {[] { return PaymentBundleRequest("b", "MAIN", Texts{"hat"}); },
         R"(POST /api/PaymentBundleRequest_v2 {"bundleId":"b","itemIds":["hat"],"itemOrigin":"MAIN"})"},
        {[] { return InAppPurchaseRequest({"data", "signature"}); },
         R"(POST /api/InAppPurchaseRequest {"params":{"platform":"Android","signature":"signature",)"
         R"("signedData":"data"}})"},
        {[] { return InAppPurchaseRequestWithWecahtPay("p"); },
         R"(POST /api/InAppPurchaseRequest {"params":{"platform":"wechat","signature":"p"}})"},
        {[] { return InAppSubscriptionListRequest(); },
         "POST /api/InAppSubscriptionListRequest {}"},
        {[] { return FindUserCareProduct(); },
         R"(POST /api/FindUserCareProduct {"ignoreSilent":false})"},
        {[] { return FindDovTeenPurchaseAmountRequest(); },
         "POST /api/FindDovTeenPurchaseAmountRequest {}"},
        {[] { return ItemFindNextSlotRequest(); }, "POST /api/ItemFindNextSlotRequest {}"},
        {[] { return CookRandomBoxRequest(5, false); },
         R"(POST /api/CookRandomBoxRequest {"expire":5,"occurrenceType":"BEFORE_PURCHASE_CURRENCY_PACKAGE",)"
         R"("relatedId":null})"},
        {[] { return CookRandomBoxRequest(5, true, "r"); },
         R"(POST /api/CookRandomBoxRequest {"expire":5,"occurrenceType":"AFTER_PURCHASE_CURRENCY_PACKAGE",)"
         R"("relatedId":"r"})"},
        {[] { return OpenRandomBoxRequest("b"); },
         R"(POST /api/OpenRandomBoxRequest {"randomBoxOid":"b"})"},
    });
}

// The three answers build on each other, since they change the same user. The first stores 70; the
// second reports a failure with a bonus of 0 and the third is JSON cut off in the middle, and
// neither may overwrite the 70.
TEST_F(Economy, TheDailyBonusReachesTheUserUnlessItFailed) {
    auto answer = [&](const char* body) {
        // The status is 200 each time, so only the body tells success from failure.
        answers["/api/DailyBonusRefreshRequest"] = {.status = 200, .body = body};
        Wait(DailyBonusRefreshRequest());
        world.Step();
        return QuveloUserInfo::Instance().dailyBonus;
    };
    EXPECT_EQ(answer(R"({"isSuccess":true,"bonus":70})"), 70);
    EXPECT_EQ(answer(R"({"isSuccess":false,"bonus":0})"), 70);
    EXPECT_EQ(answer(R"({"isSuccess":true,"bonus":)"), 70);
}

// The codes go out as the names of their enumerators, so renaming one in the code changes what the
// service receives. This test has no recording fixture and therefore sets up its own world and
// host.
TEST(Actions, AreToldByTheirNames) {
    engine::TestWorld world;
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    world.http.Answer("https://api.test/ActionRequest_v3", R"({"isSuccess":true})");
    ActionRequestAsync({QuestCode::T_A_01_N, QuestCode::C_003});
    // The request is started without waiting for its answer; running the world for a second lets
    // it go out before the body is read.
    world.Run(1);
    EXPECT_EQ(world.http.Requests().at(0).body, R"({"actionCodes":["T_A_01_N","C_003"]})");
}

TEST(Quests, KnowTheirStateByItsName) {
    auto quest = Read<QuveloQuestModel>(
        R"({"questGroup":"t1","questType":"odd","questPhase":"Completed","rewardType":"vokk"})");
    // Names are matched in any letter case, so "t1" is T1 and "Completed" is COMPLETED. A name
    // that fits nothing, like "odd", becomes Unknown instead of an error.
    EXPECT_EQ(quest.QuestGroup(), QuestGroup::T1);
    EXPECT_EQ(quest.QuestType(), QuestType::Unknown);
    EXPECT_EQ(quest.RewardType(), RewardType::VOKK);
    EXPECT_EQ(quest.QuestState(), QuestStateType::COMPLETED);
    // Setting the state writes the enumerator's name back into the text field. Unknown has no name
    // to send and empties it.
    quest.SetQuestState(QuestStateType::STARTING);
    EXPECT_EQ(quest.questPhase, "STARTING");
    quest.SetQuestState(QuestStateType::Unknown);
    EXPECT_EQ(quest.questPhase, "");
}

// Reading the quest doesn't start its clock. Five seconds pass before the first look, yet it shows
// the full 90 seconds as 01:30. After 100 more the rest is 90 - 100 = -10 seconds, which is not
// cut off at zero.
TEST(Quests, CountDownFromTheFirstLook) {
    engine::TestWorld world;
    auto quest = Read<QuveloQuestModel>(R"({"waitTimeRemainedTime":90})");
    world.Run(5);
    EXPECT_EQ(quest.ReamingTime().Text("mm:ss"), "01:30");
    world.Run(100);
    EXPECT_LT(quest.ReamingTime().Ticks(), 0);
}

TEST(ScratchCards, HandOutTheirResultsOnce) {
    auto game = Read<ScratchGame>(
        R"({"resultCase":["Winner","bonus","LOSER","x"],"rewardCase":[{"id":"a","type":"bonus"}]})");
    using enum ScratchResultCase;
    // The names become a queue in their given order, and the unknown "x" keeps its place as
    // Unknown.
    EXPECT_EQ(game.ResultCase(), (ScratchGame::Results{Winner, Bonus, Loser, Unknown}));
    // ResultCase hands out the stored queue itself and fills it just once. The removed result
    // therefore stays removed: the next call sees 3 of the 4.
    game.ResultCase().pop_front();
    EXPECT_EQ(game.ResultCase().size(), 3U);
    EXPECT_EQ(game.RewardCase().front().ResultType(), Bonus);
    EXPECT_TRUE(ScratchGame().ResultCase().empty());

    QuveloScratchModel card;
    card.type = "zigzag4x3";
    EXPECT_EQ(card.ScratchType(), ScratchType::Zigzag4X3);
    // DailyBonus leaves the text empty, yet the card still reports it as its type, so an empty
    // text alone doesn't mean Unknown here.
    card.SetScratchType(ScratchType::DailyBonus);
    EXPECT_EQ(card.type, "");
    EXPECT_EQ(card.ScratchType(), ScratchType::DailyBonus);
}

// The end date of 1 is long past and still doesn't matter; only the weekdays count. On this Monday
// "MON" fits in spite of its capitals, no days at all means every day, and Saturday with Sunday
// doesn't fit.
TEST(Packages, AreSoldOnTheirDaysWhateverTheirDates) {
    engine::TestWorld world;  // a Monday
    auto sold = [](std::vector<std::string> days) {
        QuveloCurrencyPackageModel package;
        package.endDate = 1;
        package.days = std::move(days);
        return package.IsValid();
    };
    EXPECT_TRUE(sold({}));
    EXPECT_TRUE(sold({"sun", "MON"}));
    EXPECT_FALSE(sold({"SAT", "sun"}));
}

TEST(Receipts, GiveWhatTheStoreSignedAndReachNoLog) {
    engine::TestWorld world;
    // The receipt is JSON wrapped three deep: Payload is a text holding an object, whose "json" is
    // again a text. That innermost text must come out character for character, because the store's
    // signature covers exactly it.
    auto read = GoogleIAPData::Read(
        R"({"Store":"s","Payload":"{\"json\":\"{\\\"a\\\":1}\",\"signature\":\"xyz\"}"})");
    EXPECT_EQ(read.inAppPurchaseData, R"({"a":1})");
    EXPECT_EQ(read.inAppDataSignature, "xyz");

    // The listener appends every line to this text, so comparing the whole of it proves that one
    // warning was written and nothing of the receipt went with it.
    std::string log;
    engine::Scope scope;
    engine::Log::Listen(scope, [&](const engine::LogLine& line) { log += line.text; });
    EXPECT_EQ(GoogleIAPData::Read("secret-receipt").inAppPurchaseData, "");
    EXPECT_EQ(log, "Could not parse receipt");
}

}  // namespace
