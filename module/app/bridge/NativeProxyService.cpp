#include "module/app/bridge/NativeProxyService.h"

#include "engine/base/Log.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/host-bridge/NativeProxy.h"

namespace {

struct Events {
    engine::Event<> login;
    engine::Event<> logout;
};
engine::Global<Events> events;

const Plugins::NativeRenderer::NativeProxy bridge(
    "service.NativeProxyService", [](engine::ShellHandler& handler) {
        handler.On("login", [] { events->login.Raise(); });
        handler.On("logout", [] { events->logout.Raise(); });
        handler.On("setNotices", [](std::string json) { QuveloNotices::SetNotices(json); });
    });

}  // namespace

engine::Event<>& NativeProxyService::OnLoginEvent() { return events->login; }
engine::Event<>& NativeProxyService::OnLogoutEvent() { return events->logout; }

void NativeProxyService::OnQuveloApplicationInitializeProcess(const std::string& name,
                                                              float duration, float current,
                                                              float total) {
    bridge.Call("onQuveloApplicationInitializeProcess", name, duration, current, total);
}

void NativeProxyService::GetDUID(std::function<void(std::string)> callback) {
    bridge.Call("getDUID", bridge.Answer("onGetDUID", std::move(callback)));
}

void NativeProxyService::OnLogoutRequest() { bridge.Call("onLogoutRequest"); }

void NativeProxyService::OnOpenWithUrl(const std::string& url, bool useInAppBrowser) {
    auto parsed = engine::Url::Parse(url);
    engine::Log::Info("Native Url Scheme Call " +
                      (parsed ? parsed->WithoutQuery() : std::string()));
    bridge.Call("onOpenWithUrl", url, useInAppBrowser);
}
