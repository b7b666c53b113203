/*
 * Leads the user out of a world or a party: puts back what the visit has changed, then opens home
 * or another destination. Both controllers start the same routine as soon as they are created and
 * hand it three things: the steps that put things back, the home link and the call that tells the
 * shell. The steps for a world also turn the phone upright and undo a preview, those for a party
 * restore the avatar's deformations. A failing step is logged and doesn't keep the user here.
 */
#include "module/app/entry/UnloadControllers.h"

#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/QUVELO.Common/content/ObjectPool.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/application/EntryFeatures.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/avatar/QuveloDeformHelper.h"
#include "module/app/bridge/NativeProxyScenes.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/links/QuveloURLSchemeHandler.h"
#include "module/app/master-data/Loader.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/lobby/AppSetting.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-network/lobby/PartyConnector.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-network/local-server/LocalWorldServer.h"

ENGINE_COMPONENT(QuveloWorld::WorldUnloadController, "QuveloWorld.WorldUnloadController")
ENGINE_COMPONENT(QuveloParty::GameUnloadController, "QuveloParty.GameUnloadController")

using engine::Orientation;
using engine::Routine;
using VezeZurozu::Net::AppSetting;
using VezeZurozu::Net::Static;
using VezeZurozu::Net::World::LocalWorldServer;

Routine TurnUpright() {
    QuveloScreen::SetOrientation(Orientation::Portrait);
    co_await engine::Seconds(0.2);
    // Set a second time after 0.2 seconds, as WorldLoadController::TurnScreen does too; the canvas
    // is changed only after the frame that follows.
    QuveloScreen::SetOrientation(Orientation::Portrait);
    co_await engine::EndOfFrame{};
    const auto& shared = QuveloApplication::Instance()->sharedCanvas;
    auto* canvas = shared ? shared->Get<engine::Canvas>() : nullptr;
    if (!canvas) co_return;
    // FitCanvases has fitted this shared canvas to the world's orientation. Without these values
    // popups elsewhere would keep that layout.
    canvas->design = {750, 1334};
    canvas->match = 0;
}

void TellOnceHome(void (*tellShell)()) {
    auto* application = QuveloApplication::Instance();
    if (!application) return;
    // Tied to engine::Always() and not to the controller, whose scene is left before the next one
    // has loaded.
    application->afterSceneLoaded.Add(engine::Always(), [tellShell](const std::string& scene) {
        if (engine::Text::Equal(scene, "home", engine::LetterCase::Any)) tellShell();
    });
}

Routine LeadHome(Routine putBack, std::string (*home)(), void (*tellShell)()) {
    try {
        co_await std::move(putBack);
    } catch (const std::exception& error) {
        // The steps after the one that threw are skipped, but the way home below is still taken.
        engine::Log::Error(std::string("leaving: ") + error.what());
    }
    // Asked once, and only now: for a world the call also resets exitToMain, so a second call
    // could give another link.
    std::string link = home();
    if (auto* marker = engine::Scenes::First<QuveloIgnoreURLSchemes>()) Destroy(marker->Object());
    // Registered before the scene is left, so that the handler is there when home has loaded.
    TellOnceHome(tellShell);
    // The home link counts only when LeaveArea has not already led somewhere else.
    if (!SceneChange::LeaveArea()) Links::OpenWithUrl(link, true);
}

namespace {

void LeavePreview(WorldLobby::Connector& connector) {
    const engine::Key& key = VezeZurozu::Net::World::StringKey::SERVER_SETTING;
    Static<LocalWorldServer>::Dispose();
    connector.isSingleMode = false;
    // PreparePreview saved the real server's setting under this key before it put the local
    // address in its place. It is read back here, and the key is deleted so that it can't be
    // applied again later.
    connector.serverSetting->Parse(engine::Preferences::Text(key));
    engine::Preferences::Delete(key);
}

Routine PutBackAfterWorld() {
    // Avatars and effects of the room are of no use elsewhere.
    ObjectPool::ForceCleanup();
    MasterData::Loader::Unstash();
    AssetAddressing::Terminate();
    VezeZurozu::Net::BlockUserRegistry::Reset();
    VezeZurozu::Net::VELNAR::Reset();
    // With the pictures gone, the next way in photographs the avatar as it looks by then.
    QuveloWorld::WorldLoadingController::ClearCaches();
    co_await TurnUpright();
    AppSetting::ApplyCurrent();
    WorldLobby::Connector& connector = WorldLobby::TheConnector();
    // Comes before ConnectWorld, so that the lobby doesn't connect while the setting still names
    // the preview's local server.
    if (connector.isSingleMode) LeavePreview(connector);
    WorldLobby::Instance().ConnectWorld(WorldLobby::Flags());
    connector.prevMapCode.clear();
}

Routine PutBackAfterParty() {
    // What its games have borrowed is of no use elsewhere.
    ObjectPool::ForceCleanup();
    MasterData::Loader::Unstash();
    AppSetting::ApplyCurrent();
    AssetAddressing::Terminate();
    VezeZurozu::Net::BlockUserRegistry::Reset();
    VezeZurozu::Net::LiveConfig::Clear(QuveloRuntimeSettings::Active().partyAPIHost);
    // Restoring comes before Clear and is waited for. Without a main avatar there is nothing to
    // restore, and Clear runs all the same.
    if (Quvelo::QuveloContext* avatar = MainAvatar::MainContext()) {
        co_await VezeZurozu::Net::QuveloDeformHelper(*avatar).RestoreDeform(true);
    }
    VezeZurozu::Net::QuveloDeformHelper::Clear();
    // The timer belongs to the lobby and isn't waited for, so leaving this scene doesn't depend on
    // it.
    engine::After(WorldLobby::Instance(), 0.2,
                  [] { WorldLobby::Instance().ConnectWorld({.clearConfig = true}); });
    WorldLobby::TheConnector().SetOnlineState("");
}

}  // namespace

void QuveloWorld::WorldUnloadController::OnCreate() {
    auto home = [] {
        // True after a refusal on the way in. Taking the flag resets it, so the next exit leads to
        // the world menu again.
        bool toMain = std::exchange(EntryFeatures::Now().exitToMain, false);
        return std::string(toMain ? "QUVELO://HOME/MENU/MAIN" : "QUVELO://HOME/MENU/WORLD");
    };
    // The lambdas capture nothing, because LeadHome takes plain function pointers.
    Start(LeadHome(PutBackAfterWorld(), home, [] {
        NativeProxyWorld::ReturnFromWorld(WorldLobby::Connector::NeedShowRegistrationPopup());
    }));
}

void QuveloParty::GameUnloadController::OnCreate() {
    auto home = [] { return std::string(QuveloURLSchemes::Home); };
    Start(LeadHome(PutBackAfterParty(), home, [] {
        NativeProxyParty::ReturnFromParty(
            VezeZurozu::Net::Party::Connector::NeedShowRegistrationPopup());
    }));
}
