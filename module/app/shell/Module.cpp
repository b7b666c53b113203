/*
 * Prepares the module's start: it gives the foundation its environment, warms up the network and
 * registers the named steps by which the application initializes. ModuleOptions ties these
 * functions to moments of the start, with the environment before the splash and the steps before
 * the first scene. Catalogue documents are requested together in the WorldLobby step, and the
 * steps installed after it read them one by one. Documents that arrive late are read by the same
 * initializers once more.
 */
#include "module/app/shell/Module.h"

#include <thread>

#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/graphics/Cover.h"
#include "engine/rpc/Channel.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"
#include "module/QUVELO.API/catalogue/QuveloOfficialAccounts.h"
#include "module/QUVELO.Common/base/Environment.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"
#include "module/app/master-data/Install.h"
#include "module/app/shell/AnalyticsSinks.h"
#include "module/app/shell/ServiceHook.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/WorldProperties.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-protocol/Wire.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/host-bridge/NativeEngineFramework.h"
#include "module/host-bridge/NativeProxy.h"
#include "module/host-bridge/NativeRenderer.h"

namespace {

/// What the foundation asks of the folders above it.
void InstallEnvironment() {
    using Settings = QuveloRuntimeSettings;
    // The fields take functions, not values: settings, region or user id are looked up when
    // somebody asks, so a change after the start is seen.
    auto& environment = VezeZurozu::Net::Environment::Now();
    environment.debugMode = [] { return Settings::Active().debugMode; };
    environment.region = [] { return engine::EnumName(Settings::Active().region); };
    environment.mode = [] { return engine::EnumName(Settings::Active().runtimeMode); };
    environment.countryCode = QuveloNative::GetCountryCode;
    environment.appVersion = QuveloService::Version;
    environment.requestLanguage = QuveloService::Language;
    environment.userId = VezeZurozu::Net::Account::id;
    environment.maxBreadcrumbs = [] {
        return VezeZurozu::Net::WorldProperties::Instance().maxBreadcrumbs;
    };
    environment.logServiceKey = [] { return Settings::Active().logServiceKey; };
    environment.logServiceHost = [] { return Settings::Active().logServiceHost; };
}

/// The first channel and message of all take long: a frame would wait for them.
struct Network {
    // A jthread joins when it is destroyed, so the end of the program waits for this work instead
    // of cutting it off.
    std::jthread loading{[] {
        // It connects to nobody until it is called.
        engine::Channel channel("127.0.0.1:1");
        // The encoded bytes are thrown away. What counts is that the slow first use happens on
        // this thread.
        Wire::Encode(qwpb::ReqServerToken());
    }};
};
engine::Global<Network> network;

void LoadNetwork() {
    // Where nothing is drawn, nobody sees a frame wait.
    if (engine::gpu::IsDriverComing()) *network;
}

void InitializeLocalizations() {
    auto& settings = QuveloRuntimeSettings::Active();
    Localization::Initialize(settings.DefaultLanguage(), settings.localizations);
}

/// What came too late for its step.
engine::Routine ReadCatalogue() {
    // One after the other: the next initializer starts when the one before has finished.
    co_await QuveloKeywords::Initialize();
    co_await QuveloOfficialAccounts::Initialize();
    co_await QuveloBoothContents::Initialize();
}

/// The steps wait for one document after the other, so all are asked for at once.
void AskForCatalogue() {
    using Versions = QuveloContentVersions;
    // These calls just send the requests; nothing here waits for an answer.
    for (auto* ask :
         {Versions::NoticesRequest, Versions::WorldRequest, Versions::WorldCameraRequest,
          Versions::WorldPopupEventsRequest, Versions::KeywordsRequest, Versions::OfficialAccounts,
          Versions::BoothsRequest})
        ask();
    // Late documents start the whole reading again, since the steps that would have read them may
    // be over.
    Versions::CameLate().Add(engine::Always(), [] { engine::Dispatcher::Start(ReadCatalogue()); });
}

void InstallSteps() {
    // A step has a name, a plain function and a routine that can be waited for; `{}` leaves one of
    // the two out. WorldLobby has both.
    QuveloContents::Install();
    QuveloApplication::Install(
        {"NativeFramework", QuveloApplication::InitializeNativeFramework, {}});
    // The application is looked up when the step runs, not while the steps are being installed.
    QuveloApplication::Install(
        {"Screen", [] { QuveloApplication::Instance()->InitializeScreen(); }, {}});
    QuveloApplication::Install({"UI", [] { QuveloApplication::Instance()->InitializeUI(); }, {}});
    QuveloApplication::Install(
        {"Character", {}, [] { return QuveloApplication::Instance()->InitializeSDK(); }});
    QuveloApplication::Install(
        {"Check System", [] { engine::Log::Info(QuveloSystemInfo::Dump()); }, {}});
    QuveloApplication::Install({"Localizations", InitializeLocalizations, {}});
    QuveloApplication::Install({"URL Schemes", QuveloURLSchemeDefinitions::Activate, {}});
    QuveloApplication::Install({"Analytics", AnalyticsSinks::Install, {}});
    QuveloApplication::Install({"Services", ServiceHook::Install, {}});
    // Stands before Keywords, OfficialAccount and Booth Contents because its function requests the
    // documents that those three read. Moved behind them, it would ask too late for them to gain
    // from it.
    QuveloApplication::Install({"WorldLobby", AskForCatalogue, WorldLobby::InitializeWorldLobby});
    QuveloApplication::Install({"Keywords", {}, QuveloKeywords::Initialize});
    QuveloApplication::Install({"OfficialAccount", {}, QuveloOfficialAccounts::Initialize});
    QuveloApplication::Install({"Booth Contents", {}, QuveloBoothContents::Initialize});
}

}  // namespace

engine::WorldOptions ModuleOptions() {
    using engine::StartMoment;
    engine::WorldOptions options;
    options.startsScene = true;
    // InstallEnvironment stands first, and InstallSteps belongs to a moment before the first
    // scene, so that the steps are known when the application starts to run them.
    options.startHooks = {
        {StartMoment::BeforeSplash, InstallEnvironment},
        {StartMoment::BeforeSplash, LoadNetwork},
        {StartMoment::BeforeSplash, Plugins::NativeRenderer::NativeProxy::RegisterAll},
        {StartMoment::BeforeSplash, NativeEngineFramework::InitializeBeforeSplashScreen},
        {StartMoment::BeforeFirstScene, InstallSteps},
        {StartMoment::BeforeFirstScene, MasterData::Install},
        {StartMoment::BeforeFirstScene, NativeEngineFramework::InitializeBeforeSceneLoad},
        {StartMoment::AfterFirstScene, NativeEngineFramework::InitializeAfterSceneLoad},
        {StartMoment::AfterFirstScene, Plugins::NativeRenderer::NativeRenderer::Activate},
    };
    return options;
}
