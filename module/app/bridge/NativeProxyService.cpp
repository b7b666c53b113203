/*
 * Holds the application's end of the shell's service module. Calls from the shell arrive at the
 * handlers of the bridge constant, which change runtime settings, session, preferences and caches
 * or raise one of the events in a shared State. Other code subscribes to those events through
 * NativeProxyService and uses its remaining methods to tell or ask the shell something over the
 * same bridge. Two tables carry the repetitive parts: one maps names of device properties to
 * readers, the other maps host methods to setters.
 */
#include "module/app/bridge/NativeProxyService.h"

#include <algorithm>
#include <variant>

#include "engine/assets/BundleCache.h"
#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Preferences.h"
#include "engine/device/Device.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/UserSession.h"
#include "module/app/popup/Popup.h"
#include "module/host-bridge/NativeEngineFramework.h"
#include "module/host-bridge/NativeProxy.h"

namespace {

using engine::Device;
using Settings = QuveloRuntimeSettings;

// Events that the handlers below raise and the accessors of NativeProxyService hand out by
// reference, so both sides work on the same object.
struct State {
    engine::Event<> login;
    engine::Event<> logout;
    engine::Event<> cacheClear;
    engine::Event<> closeAll;
};
engine::Global<State> state;
// Slot for the callback of the latest profile upload; AnswerLast in ProfileChanged fills it, so a
// new upload displaces the callback of an earlier one.
engine::OfUser<std::function<void(bool)>> onProfileUploadCallback;

// --- What the shell asks about the phone

using Property = std::variant<int32_t, bool, std::string>;
// The reader returns a variant, so the kind of a property is known only from the value it gives,
// and a row needs no separate field for it.
struct NamedProperty {
    std::string_view name;
    Property (*read)(const Device& device);
};
constexpr NamedProperty properties[] = {
    {"systemMemorySize", [](const Device& device) -> Property { return device.memoryMb; }},
    {"graphicsMemorySize", [](const Device& device) -> Property { return device.graphicsMb; }},
    {"processorCount", [](const Device& device) -> Property { return device.processors; }},
    {"processorFrequency", [](const Device& device) -> Property { return device.processorMhz; }},
    {"deviceModel", [](const Device& device) -> Property { return device.model; }},
    {"operatingSystem", [](const Device& device) -> Property { return device.system; }},
};

/// The other value when there is none of that name and kind.
template <typename T>
T DeviceProperty(std::string_view name, T other) {
    // Both name and kind must fit. Asking for "processorCount" as text finds the row, but get_if
    // gives null for the number in it, the search runs on and the caller gets its fallback.
    for (const NamedProperty& property : properties) {
        if (property.name != name) continue;
        Property value = property.read(Device::Now());
        if (T* found = std::get_if<T>(&value)) return *found;
    }
    return other;
}

// --- What it sets

/// Where the host goes: into the settings, and to whoever sends requests.
using HostSetter = void (*)(Settings& settings, const std::string& host);
// A plain function pointer is enough because the setters capture nothing, and it lets the whole
// table be constexpr.
struct HostMethod {
    const char* name;
    HostSetter set;
};
constexpr HostMethod hostMethods[] = {
    {"setCoreHost", [](Settings& now, const std::string& host) { now.APIHost = host; }},
    {"setFrontGatewayProxyHost",
     [](Settings& now, const std::string& host) { now.SetFrontGateway(host); }},
    {"setWebHost",
     [](Settings& now, const std::string& host) {
         // The chained assignment writes the host to the service's table first and then to the
         // settings, so both hold the same value after the call. The CDN and asset hosts below
         // work the same way.
         now.webHost = QuveloService::hosts().Web = host;
     }},
    {"setCDNHost",
     [](Settings& now, const std::string& host) {
         now.CDNHost = QuveloService::hosts().CDN = host;
     }},
    {"setAssetHost",
     [](Settings& now, const std::string& host) {
         now.AssetHost = QuveloService::hosts().Asset = host;
     }},
    {"setMultiplayHost",
     [](Settings& now, const std::string& address) {
         // Takes a full address and splits it. Scheme "ws" with port 7000 sets the port to 7000
         // and marks the connection insecure; any other scheme, "wss" included, leaves the mark
         // false. An address that doesn't parse resets all three to "", 0 and false, so no part of
         // the former server remains.
         const auto url = engine::Url::Parse(address);
         now.qMultiplayHost = url ? url->Host() : "";
         now.qMultiplayPort = url ? url->Port() : 0;
         now.qMultiplayInSecure = url && url->Scheme() == "ws";
     }},
    {"setWorldApiHost", [](Settings& now, const std::string& host) { now.worldAPIHost = host; }},
    {"setWorldWebHost", [](Settings& now, const std::string& host) { now.worldWebHost = host; }},
};

/// Exact names, or the number of one; anything else changes nothing.
template <typename T>
void SetByName(T& selector, const std::string& name) {
    auto value = engine::ReadEnum<T>(name);
    // The first test guards the dereference. The second keeps out a value that was read but isn't
    // among the listed ones, such as a number that no enumerator has.
    if (value && std::ranges::count(engine::EnumValues<T>(), *value) > 0) selector = *value;
}

/// What the user chooses on the shell's own screens. The others are the phone's, whoever uses it.
engine::Key KeyOfSetting(const std::string& name) {
    // The shell sends the plain text of the key, which serves only for matching here. The key
    // returned for these three is the one that PhoneUser::Key derives, so reading or writing under
    // the plain name would miss the stored value.
    for (const auto& setting :
         {PreferenceUtils::SettingsWatermark(), PreferenceUtils::SettingsHighQualityBoothContent(),
          PreferenceUtils::SettingsAlwaysOnTutorial()}) {
        if (setting.Key().Text() == name) return PhoneUser::Key(setting.Key());
    }
    if (NativeEngineFramework::OrientationKey.Text() == name)
        return NativeEngineFramework::OrientationKey;
    // An unknown name is an error and not a silent default, so the shell can't create arbitrary
    // preferences through this bridge.
    throw std::invalid_argument("the shell has no setting " + name);
}

// The type selects the operation: 0 adds a dependency, 1 removes one, 2 clears them; other numbers
// do nothing. Nor does any of them while there is no main avatar dependency.
void MainContextDependency(int32_t type) {
    DependencyActivator::Dependency* avatar = MainAvatar::MainContextDependency();
    if (!avatar) return;
    if (type == 0) avatar->Add();
    if (type == 1) avatar->Remove();
    if (type == 2) avatar->Clear();
}

void CacheClear() {
    QuveloAssetRequest::ClearAllCacheFiles();
    engine::BundleCache::ClearEverything();
    // Raised last, so that listeners run when the files and bundles have already been cleared and
    // don't reload something that is about to go.
    state->cacheClear.Raise();
}

const Plugins::NativeRenderer::NativeProxy bridge(
    "service.NativeProxyService", [](engine::ShellHandler& handler) {
        // The login event is raised from inside UserSession::Hear, so the session decides when
        // listeners run; the logout event below goes out directly.
        handler.On("login", [] { UserSession::Hear([] { state->login.Raise(); }); });
        handler.On("logout", [] { state->logout.Raise(); });
        handler.On("setNotices", [](std::string json) { QuveloNotices::SetNotices(json); });
        handler.On("setRegion",
                   [](std::string name) { SetByName(Settings::serviceRegion(), name); });
        handler.On("setRuntimeServiceMode",
                   [](std::string name) { SetByName(Settings::runtimeServiceMode(), name); });
        handler.On("setAuthToken", [](std::string token) { UserSession::SetToken(token); });
        handler.On("setAccountUser", [](std::string json) { UserSession::SetAccount(json); });
        handler.On("setUserAgent", [](std::string agent) { QuveloService::UserAgent() = agent; });
        handler.On("setVersion", [](std::string version) { QuveloService::SetVersion(version); });
        handler.On("setTestMode", [](bool isOn) { Settings::Active().testMode = isOn; });
        for (const HostMethod& method : hostMethods) {
            // Capturing a reference to the row is sound because hostMethods has static storage and
            // so outlives the handler.
            handler.On(method.name,
                       [&method](std::string host) { method.set(Settings::Active(), host); });
        }
        handler.On("mainContextDependency", MainContextDependency);
        handler.On("setPreference", [](std::string name, int32_t value) {
            // Checks the name at once and drops the key, so an unknown name throws during the
            // shell's own call and not later inside the callback.
            std::ignore = KeyOfSetting(name);
            // The key is worked out again when the callback runs, so that it belongs to the user
            // of that moment and not to the one at the time of the call.
            UserSession::Hear(
                [name, value] { engine::Preferences::SetInt(KeyOfSetting(name), value); });
        });
        handler.On("getPreference",
                   [](std::string name) { return engine::Preferences::Int(KeyOfSetting(name)); });
        handler.On("cacheClear", CacheClear);
        // The closure shares ownership of the shell's target, which keeps it alive until the
        // popups have closed and it can be told.
        handler.On("popupCloseAll", [](std::shared_ptr<engine::ShellTarget> callback) {
            NativeProxyService::PopupCloseAll(
                [callback] { engine::Shell::Tell(callback, "onPopupCloseAll"); });
        });
        handler.On("getSystemGrade", [] { return engine::EnumName(QuveloSystemInfo::Grade()); });
        handler.On("getSystemInfoIntProperty",
                   [](std::string name) { return DeviceProperty<int32_t>(name, 0); });
        handler.On("getSystemInfoBoolProperty",
                   [](std::string name) { return DeviceProperty(name, false); });
        // None of what is known is a fraction.
        handler.On("getSystemInfoFloatProperty", [](std::string) { return -1.0F; });
        handler.On("getSystemInfoStringProperty", [](std::string name) -> engine::ShellValue {
            // Empty text stands for an unknown name or a property that isn't text; the shell then
            // gets an empty value in place of an empty string.
            auto text = DeviceProperty(name, std::string());
            return text.empty() ? engine::ShellValue() : engine::ShellValue(text);
        });
    });

}  // namespace

engine::Event<>& NativeProxyService::OnLoginEvent() { return state->login; }
engine::Event<>& NativeProxyService::OnLogoutEvent() { return state->logout; }

void NativeProxyService::OnQuveloApplicationInitializeProcess(const std::string& name,
                                                              float duration, float current,
                                                              float total) {
    bridge.Call("onQuveloApplicationInitializeProcess", name, duration, current, total);
}

void NativeProxyService::GetDUID(std::function<void(std::string)> callback) {
    // The callback travels with this one call as its own answer, so it needs no slot in this file,
    // unlike the one in ProfileChanged.
    bridge.Call("getDUID", bridge.Answer("onGetDUID", std::move(callback)));
}

void NativeProxyService::OnLogoutRequest() { bridge.Call("onLogoutRequest"); }

void NativeProxyService::OnOpenWithUrl(const std::string& url, bool useInAppBrowser) {
    auto parsed = engine::Url::Parse(url);
    // The query is left out of the log because it can carry personal data, while the shell gets
    // the link whole. A link that doesn't parse is logged as empty text and still passed on.
    engine::Log::Info("Native Url Scheme Call " +
                      (parsed ? parsed->WithoutQuery() : std::string()));
    bridge.Call("onOpenWithUrl", url, useInAppBrowser);
}

engine::Event<>& NativeProxyService::OnCacheClear() { return state->cacheClear; }
engine::Event<>& NativeProxyService::CloseAllEvent() { return state->closeAll; }

void NativeProxyService::PopupCloseAll(std::function<void()> callback) {
    // Comes before Popup::CloseAll, so features that manage their own popups are told before the
    // common ones start to close.
    state->closeAll.Raise();
    Popup::CloseAll(std::move(callback));
}

void NativeProxyService::OnShowToast(int type, const std::string& message, float duration) {
    bridge.Call("onShowToast", int32_t(type), message, duration);
}

void NativeProxyService::OnOrientationChanged(int orientation) {
    bridge.Call("onOrientationChanged", int32_t(orientation));
}

void NativeProxyService::OnErrorReport(const std::string& cause, const std::string& className,
                                       const std::string& message) {
    bridge.Call("onErrorReport", cause, className, message);
}

void NativeProxyService::SaveMetadata(const std::string& metadata,
                                      std::function<void(bool)> callback) {
    bridge.Call("saveMetadata", metadata, bridge.Answer("onSaveMetadata", std::move(callback)));
}

void NativeProxyService::ProfileChanged(bool immediatly, const std::string& path,
                                        std::function<void(bool)> callback) {
    bridge.Call(
        "onProfileChanged", immediatly, path,
        bridge.AnswerLast("onProfileUploadCallback", onProfileUploadCallback, std::move(callback)));
}

void NativeProxyService::SyncCredit(std::function<void(std::string)> callback) {
    bridge.Call("syncCredit", bridge.Answer("onSyncCredit", std::move(callback)));
}

// Picks the overload with a callback and lets QuveloUserInfo take in the shell's JSON, so the
// balances are updated without the caller handling them.
void NativeProxyService::SyncCredit() { SyncCredit(QuveloUserInfo::SyncCredit); }
