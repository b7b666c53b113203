/*
 * Begins and ends the talk with a map's bot. A click leads to a question to the user, then to a
 * token from the server, and then to BeginTalk, which builds the stage and opens the screen. The
 * stage marks a talk as running: QuitViverAve does nothing without it, and otherwise undoes what
 * BeginTalk set up. The address is checked at the click and again when the token has come.
 */
#include "module/app/world/chat/bot/ViverAveController.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/chat/bot/ViverAveTalk.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/IPortraitMode.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::ViverAveController, "QuveloWorld.ViverAveController")

namespace QuveloWorld {

namespace {

/// Where the area's bot is asked; "" when that isn't one of our servers.
std::string ServiceOf(const WorldViverAveObjectArea& area) {
    // Without a setting the address is empty. Without a figure even a good address is refused,
    // since BeginTalk needs somebody to put on the stage.
    bool isChina = QuveloRuntimeSettings::Active().IsChina();
    std::string address = !area.setting ? ""
                          : isChina     ? area.setting->uri_dovdov
                                        : area.setting->uri;
    if (area.goTovira && BotService::MayAsk(address)) return address;
    engine::Log::Error("the bot's address isn't one of ours: " + address);
    return "";
}

}  // namespace

void ViverAveController::Tell(const char* what, const std::string& value, int sinks) {
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.viverave",
                                             {{what, value}, {"screenmode", "0"}}, sinks);
}

// QuitViverAve leaves the flag alone when there is no stage, so a fresh start clears it here.
void ViverAveController::Init() { WorldFlags::Set(isViverAve, false); }

void ViverAveController::OnClickViverAve(WorldViverAveObjectArea& area) {
    auto* portrait = Find<IPortraitMode>();
    if (portrait && portrait->CheckPortrait()) return;
    // Checked before the question, so that nobody agrees to a talk that can't begin.
    if (ServiceOf(area).empty())
        return WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_TEMPORAL");
    Start(Ask(area));
}

// Holds the area by a Ref, because the popup and the server both take time and the area may be
// gone by then.
engine::Routine ViverAveController::Ask(engine::Ref<WorldViverAveObjectArea> area) {
    bool isWanted = co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                                    .text = "QW_Popup_Gesture_Check",
                                                    .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    // Told before the way out below, so that refusals are counted too.
    Tell("chatclick", isWanted ? "start" : "cancel");
    auto* server = Static<World::RpcManager>::Instance();
    if (!isWanted || !server) co_return;
    server->GetJWTToken().Then(
        *this,
        [this, area](const qwpb::ResJwtViverAve& answer) {
            auto* map = Find<IWorldMap>();
            if (map && map->mapLoader()) Tell("place", map->mapLoader()->mapName());
            // It may have taken long: the user is elsewhere by now.
            bool isFree = !WorldFlags::IsBusy() && !WorldFlags::Is(isPortraitMode);
            // Otherwise the token is dropped without a word; nothing has been changed yet that
            // would need undoing.
            if (area && area->IsNear() && isFree) BeginTalk(*area, answer.token());
        },
        OnRpcException());
}

void ViverAveController::BeginTalk(WorldViverAveObjectArea& area, const std::string& token) {
    std::string address = ServiceOf(area);
    if (address.empty()) return;
    // Has to come before the talk's own screen is made, or it would be closed with the rest.
    if (auto* popups = WorldPopupUIController::Instance()) popups->CloseAll();
    area_ = area;
    area.Activated = true;
    WorldFlags::Set(isViverAve, true);
    if (auto* server = Static<World::RpcManager>::Instance()) server->GetViverAve(true);
    // The stage is kept before the screen is created, so that QuitViverAve has something to undo
    // if that fails.
    stage_ = engine::SceneObject::Create("Stage", Object())
                 .Add<OneToOneStage>([&](OneToOneStage& stage) { stage.figure = area.goTovira; });
    auto* talk = WorldBasePopup::Create<ViverAveTalk>(WorldBasePopup::LAYER::CONTENTS);
    if (!talk) return QuitViverAve();
    talk->SetBot(area, {address, token});
    talk->Open();
}

// May be called at any time, also from the screen's own Close, which this function sets off in
// turn by closing the screen. The stage goes first, as it is what marks the talk as running.
void ViverAveController::QuitViverAve() {
    if (!stage_) return;
    DestroyNow(stage_->Object());
    // The area may have gone with its map while the talk went on.
    if (area_) area_->Activated = false;
    area_ = nullptr;
    WorldBasePopup::CloseActive<ViverAveTalk>();
    WorldFlags::Set(isViverAve, false);
    // The counterpart of the call with true in BeginTalk.
    if (auto* server = Static<World::RpcManager>::Instance()) server->GetViverAve(false);
}

}  // namespace QuveloWorld
