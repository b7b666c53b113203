#include "module/QUVELO.API/QuveloServiceRequest.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "module/QUVELO.API/CatalogueRequest.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/RecordingService.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace {
struct Answered {
    int32_t coin = 1;
    std::vector<std::string> names;
};
}  // namespace
ENGINE_RECORD(Answered, coin, names)

namespace {

using namespace Quvelo::Services;
using Lines = std::vector<std::string>;

TEST_F(RecordingService, RequestsReachTheirHostsWithTheirParameters) {
    const std::vector<uint8_t> bytes = {1, 2};
    auto send = [](QuveloRequestInfo info) {
        return [info = std::move(info)] { return SendRequest(info); };
    };
    Expect({
        {send({.request = "X"}), "POST /api/X {}"},
        {send({.request = "X",
               .parameters = {{"null", nullptr},
                              {"int", 7},
                              {"long", (int64_t(1) << 53) + 1},
                              {"float", 0.1F},
                              {"text", "a\"b"},
                              {"yes", true},
                              {"list", std::vector<RequestParameters>(1, {{"a", 1}})}}}),
         R"(POST /api/X {"null":null,"int":7,"long":9007199254740992,"float":0.1,"text":"a\"b",)"
         R"("yes":true,"list":[{"a":1}]})"},
        {send({.request = "user/post/create", .host = ServiceHost::Social}),
         "POST /social/user/post/create {}"},
        {send({.request = "v3/booths", .host = ServiceHost::OAPI}),
         "POST /gateway/oapi/v3/booths {}"},
        {send({.request = "b/maps/hot/get", .host = ServiceHost::World}),
         "POST /world/b/maps/hot/get {}"},
        {send({.request = "x?c=1",
               .parameters = {{"a", "1 &"}, {"b", std::vector<std::string>{"x", "y"}}, {"A", "2"}},
               .host = ServiceHost::CAPI,
               .method = "GET"}),
         "GET /gateway/capi/x?c=1&a=1%20%26&a=2&b=x&b=y"},
        {send({.request = "F",
               .parameters = {{"picture", bytes}, {"id", "7"}, {"none", ""}},
               .isForm = true}),
         "POST /api/F picture=picture:image/png id=7"},
        {send({.request = "iu",
               .parameters = {{"v_1", RequestFile{bytes, "v_1.mp4", "video/mp4"}}},
               .host = ServiceHost::Upload,
               .isForm = true}),
         "POST /upload/iu v_1=v_1.mp4:video/mp4"},
        {send({.request = "a/b",
               .parameters = {{"to", "u 2"}, {"message", ""}},
               .host = ServiceHost::Service,
               .isForm = true}),
         "POST /service/a/b to=u%202&message="},
    });
    EXPECT_THROW(SendRequest({.request = "x", .parameters = {{"a", 1}}, .method = "GET"}),
                 std::invalid_argument);
    world.Expect("double IS NOT SUPPORTED YET.");
    EXPECT_EQ(RequestValue(0.5).json.Write(), "{}");

    QuveloRuntimeSettings::Active().runtimeMode =
        QuveloRuntimeSettings::RuntimeServiceMode::INHOUSE;
    NativePreference::SetString("WORLD_DEV_WEB_API_PORT", "10001");
    Expect({{send({.request = "b/x", .host = ServiceHost::World}), "POST /world/10001/b/x {}"}});
}

TEST_F(RecordingService, TheTokenOnlyTravelsSafely) {
    QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
    settings.APIHost = "http://api.test";
    EXPECT_FALSE(CreateWebRequest({.request = "X"}).headers.Has("Authorization"));
    settings.APIHost = "https://api.test";
    EXPECT_TRUE(CreateWebRequest({.request = "X"}).headers.Has("Authorization"));
    QuveloRuntimeSettings::SetAuthToken("");
    EXPECT_FALSE(CreateWebRequest({.request = "X"}).headers.Has("Authorization"));
    EXPECT_EQ(CreateWebRequest({.request = "X", .host = ServiceHost::Service})
                  .headers.Get("Authorization"),
              "Bearer \"\"");
}

TEST_F(RecordingService, ARowTakesItsValuesInTheirPlaces) {
    constexpr Request<void(Text, Maybe<Text>, Maybe<int64_t>)> count{
        "Count", {{"count", Value{3}, Or{"1"}}, {"code", Value{1}}, {"target", Value{2}}}};
    constexpr Request<Answered(Maybe<Text>)> given{"Given", {{"type", IfGiven{}}}};
    constexpr Request<void(Text)> from{
        "From",
        {{"from", Always{R"({"seq":0})"}}, "id", {"who", [] { return RequestValue("me"); }}}};
    constexpr OneOf allowed{Request<void(bool)>{"Allowed", {"allowed"}},
                            Request<void(Text)>{"Allowed", {"target"}}};
    constexpr Request<void(Picture, Text)> picture{AsForm{}, "Picture", {"image", "id"}};
    Expect({
        {[&] { return count("a", "b", 5); },
         R"(POST /api/Count {"count":5,"code":"a","target":"b"})"},
        {[&] { return count("a"); }, R"(POST /api/Count {"count":1,"code":"a","target":null})"},
        {[&] { return given(); }, "POST /api/Given {}"},
        {[&] { return given("x"); }, R"(POST /api/Given {"type":"x"})"},
        {[&] { return from("7"); }, R"(POST /api/From {"from":{"seq":0},"id":"7","who":"me"})"},
        {[&] { return allowed(true); }, R"(POST /api/Allowed {"allowed":true})"},
        {[&] { return allowed("ALL"); }, R"(POST /api/Allowed {"target":"ALL"})"},
        {[&] { return picture({1}, ""); }, "POST /api/Picture image=image:image/png"},
    });
}

TEST_F(RecordingService, OnlyAWholeAnswerThatSaysSoIsASuccess) {
    struct Case {
        int status;
        const char* body;
        bool isSuccess;
        const char* code;
        const char* value;
    };
    const Case cases[] = {
        {200, "{\"isSuccess\" :\n true,\"coin\":5}", true, "", "5"},
        {200, R"({"a":{"isSuccess":true}})", true, "", "1"},
        {200, R"({"isSuccess":false,"errorCode":"10401"})", false, "10401", "1"},
        {200, R"({"errorCode":10401,"coin":"x"})", false, "", "1"},
        {200, "", false, "", "none"},
        {200, R"({"isSuccess":true,)", true, "", "none"},
        {200, "[1]", false, "", "none"},
        {500, R"({"isSuccess":true,"errorCode":"7"})", false, "7", "1"},
    };
    for (const Case& expected : cases) {
        answers["/api/X"] = {.status = expected.status, .body = expected.body};
        auto request = Wait(Send<Answered>({.request = "X"}));
        EXPECT_EQ(request.isSuccess(), expected.isSuccess) << expected.body;
        EXPECT_EQ(request.ErrorCode(), expected.code);
        EXPECT_EQ(request.Value() ? std::to_string(request.Value()->coin) : "none", expected.value);
        EXPECT_EQ(request.Value(), request.Value());
        EXPECT_FALSE(request.isNetworkError());
    }
    answers["/api/X"] = {.status = 200, .body = R"({"error":{"name":3,"text":"x"}})"};
    EXPECT_EQ(Wait(Send({.request = "X"})).error(),
              (std::map<std::string, int32_t>{{"name", 3}, {"text", 0}}));
}

TEST_F(RecordingService, NoAnswerIsANetworkErrorAndNoSuccess) {
    QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
    settings.APIHost = "http://127.0.0.1:1";
    auto refused = Wait(Send<Answered>({.request = "X"}));
    EXPECT_TRUE(refused.isNetworkError());
    EXPECT_FALSE(refused.isSuccess());
    EXPECT_FALSE(refused.ErrorMessage().empty());
    EXPECT_EQ(refused.Value(), nullptr);

    settings.APIHost = "";
    auto unsent = Wait(Send({.request = "X"}));
    EXPECT_FALSE(unsent.WasSent());
    EXPECT_TRUE(unsent.isNetworkError());
}

/// Says the same to everybody and hangs up.
class RudeServer {
public:
    explicit RudeServer(std::string says) : says_(std::move(says)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof(address);
        auto* place = reinterpret_cast<sockaddr*>(&address);
        bind(socket_, place, size);
        listen(socket_, 1);
        getsockname(socket_, place, &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        thread_ = std::thread([this] { Serve(); });
    }
    RudeServer(const RudeServer&) = delete;
    ~RudeServer() {
        shutdown(socket_, SHUT_RDWR);
        thread_.join();
        close(socket_);
    }
    std::string url;

private:
    void Serve() {
        for (int caller; (caller = accept(socket_, nullptr, nullptr)) >= 0; close(caller)) {
            char request[4096];
            if (read(caller, request, sizeof(request)) > 0) {
                EXPECT_EQ(write(caller, says_.data(), says_.size()), ssize_t(says_.size()));
            }
        }
    }

    std::string says_;
    int socket_ = socket(AF_INET, SOCK_STREAM, 0);
    std::thread thread_;
};

TEST_F(RecordingService, ABrokenAnswerIsANetworkErrorAndIsToldOnce) {
    int told = 0;
    QuveloServiceRequestBase::RegisterResponseHandler(
        [&, main = std::this_thread::get_id()](const engine::HttpResponse&) {
            told += std::this_thread::get_id() == main ? 1 : 100;
        });
    const std::string body = R"({"isSuccess":true,"coin":5})";
    for (const std::string& says :
         {std::string(), "HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\n" + body,
          "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n1b\r\n" + body, body}) {
        RudeServer rude(says);
        QuveloRuntimeSettings::Active().APIHost = rude.url;
        told = 0;
        auto request = Wait(Send<Answered>({.request = "X"}));
        Wait(request);
        EXPECT_FALSE(request.isSuccess()) << says;
        EXPECT_TRUE(request.isNetworkError()) << says;
        EXPECT_FALSE(request.ErrorMessage().empty()) << says;
        EXPECT_EQ(told, 1) << says;
    }
}

TEST_F(RecordingService, AsksForOtherAvatarsWithoutTellingWhoAsks) {
    Wait(QuveloService::GetMetadataFromHash("a/../b", false));
    EXPECT_EQ(
        Line(requests[0]),
        "GET "
        "/service/user/a%2F..%2Fb?platform=Android&language=English&version=1.0.0&resolve=false");
    EXPECT_FALSE(requests[0].headers.Has("Authorization"));
    EXPECT_FALSE(requests[0].headers.Has("X-QUVELO-DUID"));
    EXPECT_EQ(requests[0].headers.Get("User-Agent"), "agent-1");
}

TEST_F(RecordingService, WhoWaitsHearsOnceAndA401AlwaysLogsOut) {
    Lines told;
    QuveloServiceRequestBase::RegisterResponseHandler([&](const engine::HttpResponse& response) {
        told.push_back("answer " + std::to_string(response.status));
        throw std::runtime_error("no balance");
    });
    QuveloService::NotAuthorized().Add(
        engine::Always(), [&](const auto& answer) { told.push_back("log out " + answer.text); });
    answers["/api/X"] = {.status = 401, .body = "{}"};
    auto unheard = Send({.request = "X"});
    world.RunUntil([this] { return !requests.empty(); }, 1000);
    world.Run(1);
    EXPECT_EQ(told, Lines());

    world.Expect("a response handler failed: no balance");
    auto request = Send({.request = "X"});
    request.Then(engine::Always(), [&](const auto&) { told.push_back("then"); });
    Wait(request);
    Wait(request);
    world.Run(0.1);
    EXPECT_EQ(told, (Lines{"answer 401", "log out {}", "then"}));
}

TEST_F(RecordingService, KeepsSuccessfulTextsInMemoryOnRequest) {
    const QuveloRequestInfo info{.request = "X", .cacheKey = "key"};
    answers["/api/X"] = {.status = 200, .body = R"({"isSuccess":false})"};
    Wait(Send(info));
    answers["/api/X"] = {.status = 200, .body = R"({"isSuccess":true,"coin":3})"};
    Wait(Send(info));
    EXPECT_EQ(Wait(Send<Answered>(info)).Value()->coin, 3);
    EXPECT_EQ(requests.size(), 2U);
    EXPECT_FALSE(QuveloServiceRequestBase::ClearCache(""));
    EXPECT_TRUE(QuveloServiceRequestBase::ClearCache("key"));
    Wait(Send(info));
    EXPECT_EQ(requests.size(), 3U);
}

TEST_F(RecordingService, AsksOnlyWhetherAKeptTextHasChanged) {
    std::string url = server.Address() + "/list";
    answers["/list"] = {.status = 200, .headers = {{"Etag", "e1"}}, .body = "old"};
    EXPECT_EQ(Wait(Fetch(url, true)).Text(), "old");
    EXPECT_FALSE(requests[0].headers.Has("If-None-Match"));
    answers["/list"] = {.status = 304};
    auto kept = Wait(Fetch(url, true));
    EXPECT_EQ(requests[1].headers.Get("If-None-Match"), "e1");
    EXPECT_EQ(kept.Text(), "old");
    EXPECT_TRUE(kept.isCached());
    EXPECT_FALSE(kept.isSuccess());
    answers["/list"] = {.status = 404, .body = "gone"};
    EXPECT_EQ(Wait(Fetch(url, true)).Text(), "");
}

TEST_F(RecordingService, AnswersFailOnceTheirUserHasLoggedOut) {
    answers["/list"] = {.status = 200, .body = "a list"};
    auto list = Fetch(server.Address() + "/list", true);
    engine::EndUser();
    EXPECT_EQ(Wait(list).Text(), "");
    EXPECT_NE(list.ErrorMessage(), "") << "no empty list";
}

TEST_F(RecordingService, LogsNoSecret) {
    QuveloRuntimeSettings::Active().debugMode = true;
    std::string log;
    engine::Log::Listen(engine::Always(), [&](const engine::LogLine& line) { log += line.text; });
    answers["/api/X"] = {.status = 200, .body = R"({"list":[{"authToken":"hidden"}],"a":"seen"})"};
    Wait(Send({.request = "X", .parameters = {{"password", "hidden"}, {"verifyCode", "hidden"}}}));
    EXPECT_NE(log.find("seen"), log.npos);
    EXPECT_NE(log.find("[SEND:POST]"), log.npos);
    EXPECT_EQ(log.find("hidden"), log.npos) << log;
    EXPECT_EQ(log.find("token-1"), log.npos);
}

TEST_F(RecordingService, TellsWhoThePhoneIs) {
    namespace Manager = QuveloServiceManager;
    engine::Device::Now() = {
        .system = "Android 14", .model = "Phone", .language = "Catalan", .country = "th"};
    EXPECT_EQ(Manager::getUserAgent(),
              "android.quvelo_global/1.0.0 (android; U; Android 14; es-TH; occ-TH; Phone)");
    EXPECT_EQ(Manager::GetContinent(), "EA");
    engine::Device::Now().country = "xx";
    EXPECT_EQ(Manager::GetContinent(), "NA");
    EXPECT_EQ(Manager::getLanguageCode(SystemLanguage::ChineseTraditional), "zh-CN");
    EXPECT_EQ(Manager::getLanguageCode(SystemLanguage::Unknown), "en");
    QuveloRuntimeSettings::Active().region = QuveloRuntimeSettings::ServiceRegion::China;
    EXPECT_EQ(Manager::getLanguageCode(SystemLanguage::Thai), "zh");
}

}  // namespace
