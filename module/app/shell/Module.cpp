#include "module/app/shell/Module.h"

#include "module/app/bridge/NativeProxyService.h"
#include "module/app/shell/QuveloApplication.h"
#include "module/app/shell/QuveloURLSchemeDefinitions.h"
#include "module/host-bridge/NativeEngineFramework.h"
#include "module/host-bridge/NativeProxy.h"
#include "module/host-bridge/NativeRenderer.h"

namespace {

void ConnectLogin() {
    NativeProxyService::OnLoginEvent().Add(engine::Always(), QuveloApplication::Login);
    NativeProxyService::OnLogoutEvent().Add(engine::Always(), QuveloApplication::Logout);
}

void InstallSteps() {
    QuveloApplication::Install({"NativeFramework", ConnectLogin, {}});
    QuveloApplication::Install({"UI", [] { QuveloApplication::Instance()->InitializeUI(); }, {}});
    QuveloApplication::Install(
        {"Character", {}, [] { return QuveloApplication::Instance()->InitializeSDK(); }});
    QuveloApplication::Install({"URL Schemes", QuveloURLSchemeDefinitions::Activate, {}});
}

}  // namespace

engine::WorldOptions ModuleOptions() {
    using engine::StartMoment;
    engine::WorldOptions options;
    options.startsScene = true;
    options.startHooks = {
        {StartMoment::BeforeSplash, Plugins::NativeRenderer::NativeProxy::RegisterAll},
        {StartMoment::BeforeSplash, NativeEngineFramework::InitializeBeforeSplashScreen},
        {StartMoment::BeforeFirstScene, InstallSteps},
        {StartMoment::BeforeFirstScene, NativeEngineFramework::InitializeBeforeSceneLoad},
        {StartMoment::AfterFirstScene, NativeEngineFramework::InitializeAfterSceneLoad},
        {StartMoment::AfterFirstScene, Plugins::NativeRenderer::NativeRenderer::Activate},
    };
    return options;
}
