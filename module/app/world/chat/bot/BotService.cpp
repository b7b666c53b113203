/*
 * Asks the bot's service over HTTP and hands back what it answers. Begin, Say and Forget build the
 * question, and each request goes out through Ask, which adds the token and the language and
 * judges success. Begin takes two requests, the menu and then its first entry sent as a message.
 * The routines read the address and the token through the object, so a BotService has to live
 * until they end.
 */
#include "module/app/world/chat/bot/BotService.h"

#include <utility>

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/world-network/connection/KnownServers.h"

namespace QuveloWorld {

namespace {

std::string Language() {
    if (QuveloRuntimeSettings::Active().IsChina()) return "zh";
    const std::string& language = engine::Device::Now().language;
    if (language.starts_with("Chinese")) return "zh";
    return language == "Korean" ? "ko" : language == "Japanese" ? "ja" : "en";
}

engine::Json User() {
    engine::Json user = engine::Json::Object();
    user.Set("quveloId", QuveloUserInfo::Instance().hashCode);
    return user;
}

}  // namespace

bool BotService::MayAsk(const std::string& address) {
    auto url = engine::Url::Parse(address);
    if (!url) return false;
    bool isHere = url->Host() == "127.0.0.1";
    return isHere ||
           (url->Scheme() == "https" && VezeZurozu::Net::KnownServers::Knows(url->Host()));
}

engine::RoutineOf<BotService::Reply> BotService::Ask(std::string method, std::string route,
                                                     engine::Json body) const {
    // The route is simply appended, so the address has to end in a slash.
    engine::HttpRequest request{.url = address_ + route, .method = std::move(method), .timeout = 5};
    request.headers.Set("Authorization", "Bearer " + token_);
    request.headers.Set("lang", Language());
    if (body.IsObject()) {
        request.headers.Set("Content-Type", "application/json");
        request.body = body.Write();
    }
    Reply reply;
    constexpr int attempts = 2;
    for (int i = 0; i < attempts; ++i) {
        auto response = co_await engine::Http::Send(request);
        // An unreadable body leaves the JSON empty, which counts as a failure without a code.
        reply.json = engine::Json::Parse(response->body).ValueOr({});
        reply.isSuccess = response->error.empty() && reply.json["message"].Text() == "success";
        // An answer with a code has reached the service, so asking again is left to failures
        // without one.
        if (response->error.empty() || !reply.Code().empty()) break;
        engine::Log::Warning("the bot can't be reached: " + response->error);
    }
    co_return reply;
}

engine::RoutineOf<BotService::Reply> BotService::Send(std::string type, engine::Json text,
                                                      engine::Json attributes) const {
    attributes.Set("이름", QuveloUserInfo::Instance().name);
    engine::Json body = User();
    // The text stays JSON because it may be a menu object, a string or a card's number.
    body.Set("type", type).Set("text", std::move(text)).Set("attributes", std::move(attributes));
    co_return co_await Ask("POST", "chatroom/send", std::move(body));
}

engine::RoutineOf<BotService::Reply> BotService::Say(engine::Json text,
                                                     engine::Json attributes) const {
    co_return co_await Send("text", std::move(text), std::move(attributes));
}

engine::RoutineOf<BotService::Reply> BotService::Begin(engine::Json attributes) const {
    Reply menu = co_await Ask("GET", "fixedmenu", {});
    // A failed menu goes back as it is, so that its code reaches whoever has to recover.
    if (!menu.isSuccess) co_return menu;
    const engine::Json& first = menu.json["fixedMenus"][0];
    if (first.Missing()) co_return Reply{};
    co_return co_await Send("fixed menu", first, std::move(attributes));
}

engine::RoutineOf<BotService::Reply> BotService::Forget() const {
    co_return co_await Ask("DELETE", "chatroom", User());
}

}  // namespace QuveloWorld
