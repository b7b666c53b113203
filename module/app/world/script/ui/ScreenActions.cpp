/*
 * Map scripts reach the screen and the device through these actions, each of which starts its work
 * in Do. ActionUIEffect puts an object with a ScreenEffect into a popup layer and remembers it by
 * the script's object, so that a new run, Terminate or Reset can end it early; otherwise the
 * effect destroys itself and leaves an empty reference in the map. ActionOpenURL is the one that
 * waits for the user's answer. A controller or layer that isn't there ends the action at that
 * point.
 */
#include "module/app/world/script/ui/ScreenActions.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/net/Url.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/movement/WorldInputController.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/script/ui/OpenMapLink.h"

using namespace QuveloWorld;

// ScreenEffect is registered without fields, since ActionUIEffect fills it in code; the actions
// list those that map data can set.
ENGINE_ENUM(ActionUIEffect::LAYER, CONTENTS, MENU, POPUP, TOPMOST)
ENGINE_COMPONENT(ScreenEffect, "QuveloWorld.ScreenEffect")
ENGINE_COMPONENT(ActionUIEffect, "QuveloWorld.ActionUIEffect", effect, targetLayer, offsetLandscape,
                 offsetPortrait, blockVirtualPad)
ENGINE_COMPONENT(ActionOpenURL, "QuveloWorld.ActionOpenURL", url, useInAppBrowser)
ENGINE_COMPONENT(ActionDisableInputDirection, "QuveloWorld.ActionDisableInputDirection", direction,
                 disable)
ENGINE_COMPONENT(ActionChangeOrientation, "QuveloWorld.ActionChangeOrientation", orientation)
ENGINE_COMPONENT(ActionDisableEventQuestRewardButton,
                 "QuveloWorld.ActionDisableEventQuestRewardButton")

namespace QuveloWorld {

using Common = ActionSystemCommon;
using VezeZurozu::Net::RoomController;

// --- Effects ---------------------------------------------------------------------------------------

void ScreenEffect::OnEnable() {
    auto* input = RoomController::Find<IMoveInput>();
    if (input && blocksWalking) input->Block(*this);
    Place();
    // OnChanged tells only of later turns of the screen, hence the Place before it. The new value
    // isn't needed, as Place reads the flag itself.
    WorldFlags::Variable(isPortraitMode).OnChanged.Add(*this, [this](bool) { Place(); });
    Start(Play());
}

void ScreenEffect::Place() const {
    engine::UiRect::Find(Object())->SetPosition(WorldFlags::Is(isPortraitMode) ? offsetPortrait
                                                                               : offsetLandscape);
}

engine::Routine ScreenEffect::Play() {
    shown_.Show(effect, Object());
    auto isComing = [this] { return shown_.IsComing(); };
    co_await engine::While(isComing);
    float seconds = VezeZurozu::Net::Misc::GetParticleDuration(shown_.Get());
    if (shown_.Get()) co_await engine::Seconds(std::max(1.0F, seconds));
    Destroy(Object());
}

void ActionUIEffect::Do(const ActionRun& run) {
    if (effect.Get().empty()) return Common::LogWarning("UIEffect({0}): effect is empty!", name);
    // An earlier effect of this script goes first, even if the layer turns out to be missing. An
    // empty name returns before this and leaves it playing.
    End(run.owner);
    auto* screen = WorldPopupUIController::Instance();
    // The cast goes by number, so both enums have to keep the same order.
    auto* layer = screen ? screen->GetLayer(WorldBasePopup::LAYER(targetLayer)) : nullptr;
    if (!layer) return;
    // Effects that played to their end have left empty references; without this they would pile
    // up, one for each script that ran.
    std::erase_if(mapEffects_, [](const auto& each) { return !each.second; });
    auto& object = engine::SceneObject::Create("Effect", *layer);
    // Place looks for this rect as soon as the effect is enabled, so it has to be there before the
    // component.
    object.Add<engine::UiRect>();
    mapEffects_[run.owner] = object.Add<ScreenEffect>([this](ScreenEffect& added) {
        added.effect = effect.Get();
        added.offsetLandscape = offsetLandscape;
        added.offsetPortrait = offsetPortrait;
        added.blocksWalking = blockVirtualPad.Get();
    });
    Common::Log("UIEffect({0}): ({1}, {2}, {3}): OK", name, effect.Get(), int(targetLayer),
                blockVirtualPad.Get());
}

// Reset passes a key from inside the map: the extracted node keeps it alive until this returns.
// The entry is out before the object is destroyed, and an effect that has already ended only loses
// its entry.
void ActionUIEffect::End(const engine::Ref<engine::SceneObject>& owner) {
    auto shown = mapEffects_.extract(owner);
    if (shown && shown.mapped()) DestroyNow(shown.mapped()->Object());
}

void ActionUIEffect::Terminate(engine::SceneObject& owner) { End(owner); }

void ActionUIEffect::Reset() {
    ActionBase::Reset();
    while (!mapEffects_.empty()) End(mapEffects_.begin()->first);
}

// --- Ways out, and the phone -----------------------------------------------------------------------

void ActionOpenURL::Do(const ActionRun& run) {
    if (url.Get().empty()) return Common::LogWarning("OpenURL({0}): URL is empty!", name);
    // While the question is open, further runs are dropped rather than asking twice.
    if (!IsRunning()) Start(run, Open());
}

engine::Routine ActionOpenURL::Open() {
    // A copy, so that the link opened is the one the user was asked about, even if url changes
    // meanwhile.
    const std::string link = url.Get();
    auto parsed = engine::Url::Parse(link);
    // Covers http and https; only these questions name the host, such as quvelo.example.
    bool isPage = parsed && parsed->Scheme().starts_with("http");
    WorldSystemPopup::Content question{
        .text = isPage ? MasterData::WorldLocalization::Get("QW_Map_OpenPage", parsed->Host())
                       : "QW_Map_OpenScreen",
        .confirm = "COMMON_CONFIRM_OK",
        .cancel = "COMMON_CONFIRM_CANCLE"};
    bool agrees = co_await WorldSystemPopup::Ask(question);
    // OpenMapLink has the last word: it can refuse a link although the user agreed, and then
    // nothing is logged.
    if (!agrees || !OpenMapLink(link, useInAppBrowser)) co_return;
    Common::Log("OpenURL({0}): OK ({1}, {2})", name, link, useInAppBrowser);
}

void ActionDisableInputDirection::Do(const ActionRun& /*run*/) {
    auto* input = RoomController::Find<WorldInputController>();
    if (!input) {
        return Common::LogWarning("DisableInputDirection({0}): worldInputController is NULL!",
                                  name);
    }
    input->DisableDirection(direction, disable);
    Common::Log("DisableInputDirection({0}): OK ({1}, {2})", name, direction, disable);
}

void ActionChangeOrientation::Do(const ActionRun& /*run*/) {
    bool isUpright = orientation == 1 || orientation == 2;
    // Nothing is turned here: this raises the press of the HUD's button, and whoever listens to
    // that does the rest. The default of 3 gives "Landscape".
    WorldButtonBind::Pressed(isUpright ? "Portrait" : "Landscape").Raise();
    Common::Log("ChangeOrientation({0}): OK", orientation);
}

void ActionDisableEventQuestRewardButton::Do(const ActionRun& /*run*/) {
    if (auto* quests = RoomController::Find<WorldQuestManager>()) quests->EndMapEvent();
}

}  // namespace QuveloWorld
