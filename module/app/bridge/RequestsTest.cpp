/*
 * Drives the bridge from both sides. Ask and AskService call module methods the way the shell
 * does, while AnswerLater and world.shell.Answer decide what the shell replies when the module
 * calls out. Results are then read from the settings, the user info, the adverts and the
 * analytics. Replies that come through a ShellHandler are followed by world.Step() before their
 * effect is checked. Log lines that a test provokes on purpose are announced with world.Expect
 * beforehand.
 */
#include <gtest/gtest.h>

#include "engine/device/Device.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/bridge/NativeProxyGameSystem.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/links/QuveloAdvertisementManager.h"
#include "module/app/shell/Module.h"

namespace {

using engine::ShellValue;
using Values = std::span<const ShellValue>;
using Settings = QuveloRuntimeSettings;

/// The bridge modules in a shell that answers every question with what the test says.
class RequestsTest : public testing::Test {
protected:
    RequestsTest() { world.Step(); }
    /// Answers through the listener that comes last.
    void AnswerLater(const std::string& method, const std::string& listener, ShellValue answer) {
        // Fits only shell methods whose last argument is a ShellHandler, since the listener is
        // called on values.back(). The reply goes out while the shell call is still running,
        // before that call returns its own empty value. The lambda copies its captures because it
        // is kept after this method has returned.
        world.shell.Answer(method, [=](Values values) {
            values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(listener,
                                                                                 {answer});
            return ShellValue();
        });
    }
    ShellValue Ask(const std::string& method, std::vector<ShellValue> values = {}) {
        return world.shell.CallModuleWith(method, std::move(values));
    }
    ShellValue AskService(const std::string& method, std::vector<ShellValue> values = {}) {
        return Ask("service.NativeProxyServiceHandler." + method, std::move(values));
    }

    engine::TestWorld world{ModuleOptions()};
};

TEST_F(RequestsTest, TheShellSaysWhereRequestsGoAndWhoAsks) {
    world.http.Answer("https://gate.test/", "{}");
    // Region names are matched with their case: "china" leaves the region Global, "China" further
    // down switches it. The service mode can be given as a number or as a name: "4" becomes
    // INHOUSE, and REAL_DEBUG also turns debugMode on.
    AskService("setRegion", {"china"});
    AskService("setRuntimeServiceMode", {"4"});
    EXPECT_EQ(Settings::Active().region, Settings::ServiceRegion::Global);
    EXPECT_EQ(Settings::runtimeServiceMode(), Settings::RuntimeServiceMode::INHOUSE);
    AskService("setRegion", {"China"});
    AskService("setRuntimeServiceMode", {"REAL_DEBUG"});
    EXPECT_EQ(Settings::Active().region, Settings::ServiceRegion::China);
    EXPECT_TRUE(Settings::Active().debugMode);
    AskService("setCDNHost", {"https://cdn.test"});
    // The API host is derived from this one by appending "/oapi", while the CDN and world hosts
    // are taken as they are.
    AskService("setFrontGatewayProxyHost", {"https://gate.test"});
    AskService("setWorldApiHost", {"https://world.test"});
    AskService("setVersion", {"9.8.7"});
    AskService("setAuthToken", {"secret"});
    // The account comes wrapped in a "user" object, and its fields end up in the shared
    // QuveloUserInfo.
    AskService("setAccountUser", {R"({"user": {"userId": "u1", "coin": 5}})"});
    EXPECT_EQ(QuveloService::hosts().CDN, "https://cdn.test");
    EXPECT_EQ(QuveloService::hosts().API, "https://gate.test/oapi");
    EXPECT_EQ(Settings::Active().worldAPIHost, "https://world.test");
    EXPECT_EQ(QuveloService::Version(), "9.8.7");
    EXPECT_EQ(Settings::AuthToken(), "secret");
    // A null token is valid input and clears the stored one to an empty string.
    AskService("setAuthToken", {nullptr});
    EXPECT_EQ(Settings::AuthToken(), "");
    EXPECT_EQ(QuveloUserInfo::Instance().userId, "u1");
    // The account above came with 5 coins, so 77 can only have arrived through onSyncCredit.
    AnswerLater("syncCredit", "onSyncCredit", R"({"coin": 77})");
    NativeProxyService::SyncCredit();
    world.Step();
    EXPECT_EQ(QuveloUserInfo::Instance().coin, 77);
}

TEST_F(RequestsTest, ThePhonesPropertiesAreAskedByNameAndKind) {
    engine::Device::Now().processors = 6;
    // What can't be answered has a different result in each getter: 0 for a text property asked as
    // an integer, an empty value for an unknown string property, and -1 for an integer property
    // asked as a float.
    EXPECT_EQ(AskService("getSystemInfoIntProperty", {"processorCount"}), ShellValue(6));
    EXPECT_EQ(AskService("getSystemInfoIntProperty", {"deviceModel"}), ShellValue(0));
    EXPECT_EQ(AskService("getSystemInfoStringProperty", {"deviceModel"}), ShellValue("Linux"));
    EXPECT_EQ(AskService("getSystemInfoStringProperty", {"?"}), ShellValue());
    EXPECT_EQ(AskService("getSystemInfoFloatProperty", {"processorCount"}), ShellValue(-1.0F));
    EXPECT_EQ(AskService("getSystemGrade"), ShellValue("S"));
}

TEST_F(RequestsTest, WithoutItsSceneTheGameSystemAnswersNothing) {
    const std::string handler = "NativeProxyGameSystemHandler.";
    world.Expect("OnGetRoomMemberDelegate is null!");
    world.Expect("OnConnectionCallbackDelegate is null!");
    // Without a delegate the answer is an empty text, which is not the same as an empty
    // ShellValue.
    EXPECT_EQ(Ask(handler + "getRoomMember"), ShellValue(""));
    Ask(handler + "onConnect");
    Ask(handler + "onExit");
    // Setting the delegate on the current instance is enough for the next call from the shell to
    // find it.
    NativeProxyGameSystem::Current().getRoomMaxMemberCount = [] { return 8; };
    EXPECT_EQ(Ask(handler + "getRoomMaxMemberCount"), ShellValue(8));
}

TEST_F(RequestsTest, AnObjectThatFailsOnTheRegionsAnswerHearsThatTheSwitchFailed) {
    struct Failing : engine::ShellTarget {
        std::vector<ShellValue> heard;
        // Records the value before it throws, so the failed first call is counted too; later calls
        // succeed.
        ShellValue Call(const std::string&, Values values) override {
            heard.push_back(values[0]);
            if (heard.size() == 1) throw engine::ShellError("not now");
            return {};
        }
    };
    AskService("setRegion", {"China"});
    auto callback = std::make_shared<Failing>();
    Ask("world.NativeProxyWorldHandler.changeRegion",
        {true, std::shared_ptr<engine::ShellTarget>(callback)});
    // Two entries mean that the callback was called again after its exception, and that the second
    // call said false as well.
    EXPECT_EQ(callback->heard, (std::vector<ShellValue>{false, false}));
}

TEST_F(RequestsTest, ThePromptToSignUpTellsItsStagesToAllWhoOpenedIt) {
    const std::string handler = "registrationrecommend.NativeProxyRegistrationRecommendHandler.";
    Ask(handler + "onClosing");  // before anybody opened it
    int closings = 0;
    for (int i = 0; i < 2; ++i) {
        RegistrationRecommendController::OpenDefault("quvelo://home", "booth", false)
            .OnPopupClosing.Add(engine::Always(), [&closings] { ++closings; });
    }
    Ask(handler + "onOpened");
    Ask(handler + "onClosing");
    // One onClosing reaches both handlers, 1 + 1 = 2; telling only the latest opener would give 1.
    // The earlier onClosing must pass without an error, although nobody listened yet.
    EXPECT_EQ(closings, 2);
}

TEST_F(RequestsTest, AnAdvertAlwaysEnds) {
    std::vector<ShowResult> results;
    auto watch = [&] {
        QuveloAdvertisementManager::ShowAds(
            "dailybonus", [&results](ShowResult result) { results.push_back(result); });
        world.Step();
    };
    std::string key;
    // The shell's code 2 stands for a finished advert, as the first entry of results shows.
    AnswerLater("onShow", "onShowCallback", 2);
    watch();
    // Here the call itself fails and no onShowCallback follows. The caller must still get a
    // result, and the cover must still go away.
    world.shell.Answer("onShow", [&key](Values values) -> ShellValue {
        key = values[0].To<std::string>();
        throw engine::ShellError("no adverts here");
    });
    world.Expect("no adverts here");
    world.Expect("The ad failed to be shown.");
    watch();
    EXPECT_EQ(results, (std::vector{ShowResult::Finished, ShowResult::Failed}));
    // The shell gets the placement with a prefix: "dailybonus" becomes "AOS_dailybonus".
    EXPECT_EQ(key, "AOS_dailybonus");
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(RequestsTest, TheEndOfAnAdvertLeavesTheNextOneAndOtherCoversAlone) {
    std::vector<std::shared_ptr<engine::ShellHandler>> asked;
    // Keeps the handlers instead of answering, so that the test can end each advert when it likes.
    // The handler is the second argument, after the key.
    world.shell.Answer("onShow", [&asked](Values values) {
        asked.push_back(values[1].To<std::shared_ptr<engine::ShellHandler>>());
        return ShellValue();
    });
    // Both adverts are asked for before either is answered, so their waiting times overlap.
    for (int i = 0; i < 2; ++i) QuveloAdvertisementManager::ShowAds("dailybonus", [](auto) {});
    world.Expect("The ad failed to be shown.");
    // Code 0 counts as a failure and ends the first advert only. The second is still awaited, so
    // the cover has to stay.
    asked[0]->FromShell("onShowCallback", {0});
    world.Step();
    EXPECT_TRUE(QuveloAdvertisementManager::IsAwaited());
    EXPECT_TRUE(Loading::HasLoading());
    // The back key does so.
    Loading::HideAllLoading();
    // Created after the adverts' covers were hidden. When the second advert ends it may take away
    // its own cover at most, not this one, which belongs to somebody else.
    auto other = Loading::Create();
    asked[1]->FromShell("onShowCallback", {2});
    world.Step();
    EXPECT_FALSE(QuveloAdvertisementManager::IsAwaited());
    EXPECT_TRUE(other.IsThere());
}

TEST_F(RequestsTest, EachServiceHearsOfItsOwnEvents) {
    // The end of the application tells something, too.
    auto told = std::make_shared<std::vector<std::string>>();
    // The list is shared with the lambda because the shell still calls it after the test body,
    // when a local vector would be gone. Each entry reads as name, payload or "null", and the
    // number of the service.
    world.shell.Answer("onCustomEvent", [told](Values values) {
        told->push_back(
            values[0].To<std::string>() + " " +
            (values[1].Kind() == engine::ShellKind::Text ? values[1].To<std::string>() : "null") +
            " " + std::to_string(values[2].To<int32_t>()));
        return ShellValue();
    });
    world.Run(0.5);  // the start-up reaches the services
    // Without a type the event goes to both services, which gives two entries; "one" names Ferrow
    // and reaches service 2 alone.
    QuveloAnalytics::CustomEvent("tap");
    QuveloAnalytics::CustomEvent("one", {}, AnalyticsType::Ferrow);
    // The untyped second counts for both services, the 2.5 for Amplitude only: service 1 gets 1 +
    // 2.5 = 3.5 and service 2 gets 1. Both take "map1" from behind the "|" as the mapcode, but
    // service 2 keeps the whole "lobby|map1" as the place.
    QuveloAnalytics::AppendDuration("lobby|map1", 1);
    QuveloAnalytics::AppendDuration("lobby|map1", 2.5F, AnalyticsType::Amplitude);
    QuveloAnalytics::SendAllDuration();
    QuveloAnalytics::AppendEventCount("adverts", 2);
    // Counts by name are summed for each name: "a" is 1 + 1 = 2, while "b" first appears in the
    // second call with 3.
    QuveloAnalytics::AppendEventCounts("rooms", {{"a", 1}});
    QuveloAnalytics::AppendEventCounts("rooms", {{"a", 1}, {"b", 3}});
    world.Expect("\"rooms\" is counted in two ways");
    // "rooms" already holds counts by name, so a plain count is refused with a log line and the
    // sums stay as they were.
    QuveloAnalytics::AppendEventCount("rooms");
    QuveloAnalytics::SendEventCount();
    // The first call emptied the counters, so this one sends nothing and content_count is listed
    // once.
    QuveloAnalytics::SendEventCount();
    EXPECT_EQ(*told, (std::vector<std::string>{
                         "tap null 1",
                         "tap null 2",
                         "one null 2",
                         R"(app_duration {"place":"lobby","ms":3.5,"mapcode":"map1"} 1)",
                         R"(qvl.duration {"place":"lobby|map1","ms":1,"mapcode":"map1"} 2)",
                         R"(content_count {"adverts":2,"rooms":{"a":2,"b":3}} 1)",
                     }));
}

}  // namespace
