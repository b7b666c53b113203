/*
 * Tracks which mannequin point a player occupies and runs the local user's visit there. Use only
 * asks the room; the place changes when an event or a player's state reaches Set, which frees the
 * old point, seats the player at the new one and, for the local user, starts Visit. The panel's
 * choices go to the room through TryOn and Decorate, and the visit ends with TakeBack and Use("").
 * before_ holds what has to be restored.
 */
#include "module/app/world/outfit/Mannequins.h"

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarShadow.h"
#include "module/app/world/avatar/Decorations.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/outfit/Outfits.h"
#include "module/app/world/people/WorldUserProfilePopup.h"
#include "module/app/world/room/IPortraitMode.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloWorld::Mannequins, "QuveloWorld.Mannequins")

namespace QuveloWorld {

using World::DecorationObjectEvent;

void Mannequins::Use(const std::string& objectId) {
    auto* portrait = Find<IPortraitMode>();
    // Portrait mode bars going to a mannequin but not leaving one, since "" passes.
    if (!objectId.empty() && portrait && portrait->CheckPortrait()) return;
    // The call below reads wish_ when it is made, not when it was ordered: if the user has left
    // meanwhile, a repeated call sends "" and doesn't bring him back. Decorate does the same with
    // wishes_.
    wish_ = objectId;
    // A lost call is made once more when the user may have gone already.
    AskSurely(*this, [this] { return World::MannequinObjectEvent::Send(wish_); });
}

void Mannequins::Init() {
    WorldFlags::Set(isMannequinMode, false);
    if (!Dispatcher()) return;
    Channel<World::MannequinObjectEvent>()->handler.Add(
        *this, [this](const std::string& user, const std::string& id) { Set(user, id); });
}

void Mannequins::OnPlayer(PlayerInfo& player) {
    if (player.member.state) Set(player.userId, player.member.state->mannequin());
}
void Mannequins::OnPlayerReset(PlayerInfo& player) {
    // Set needs the old entry to free the point, so the entry is erased afterwards.
    Set(player.userId, "");
    places_.erase(player.userId);
    if (player.IsLocal()) wish_.clear();
}

void Mannequins::OnMannequin(const std::string& path) {
    for (const auto& [user, id] : std::map(places_)) {
        PlayerInfo* player = WorldPlayerRegistry::Get(user);
        // "/Mannequins/Picnic#0" is cut to "/Mannequins/Picnic" and compared with path. Set has
        // stored the place even without an area, so the player can be seated now.
        auto* area =
            id.substr(0, id.find('#')) == path ? WorldMannequinObjectArea::Find(id) : nullptr;
        if (player && area) Stand(*player, *area, id);
    }
}

// --- Where they stand ------------------------------------------------------------------------------

void Mannequins::Set(const std::string& user, const std::string& objectId) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    std::string& now = places_[user];
    // A repeated event ends here, so it neither seats the player again nor opens a second panel.
    if (!player || now == objectId) return;
    if (!now.empty()) {
        auto* former = WorldMannequinObjectArea::Find(now);
        if (former) former->SetToOccupy(now, false);
        Go(*player, former);
    }
    now = objectId;
    auto* area = WorldMannequinObjectArea::Find(objectId);
    if (area) Stand(*player, *area, objectId);
    if (!player->IsLocal()) return;
    WorldFlags::Set(isMannequinMode, !objectId.empty());
    WorldPopupUIController::ClosePanels();
    TakeBack();
    // Tells a Visit that is still waiting that it is over: its own panel no longer equals panel_,
    // so it neither keeps an outfit nor sends Use("").
    panel_ = nullptr;
    if (area) Start(Visit(*area));
}

void Mannequins::Stand(PlayerInfo& player, WorldMannequinObjectArea& area, const std::string& id) {
    if (!player.object) return;
    area.SetToOccupy(id, true);
    engine::SceneObject& point = area.PointOf(id);
    auto ground =
        area.initToGround ? CharacterMovementBase::GroundBelow(point.Position()) : std::nullopt;
    const auto& stand = player.object->Add<CharacterSeat>([&](CharacterSeat& seat) {
        seat.user = player.userId;
        seat.place = point;
        // With the point at height 1.5 and the ground at 1.2 the offset is -0.3.
        if (ground) seat.offset.y = ground->y - point.Position().y;
        seat.exits = area.exitPoints;
        seat.exitToGround = area.exitToGround;
        seat.ignoreShoesHeight = area.ignoreShoesHeight;
    });
    if (auto* shadow = player.Get<AvatarShadow>()) shadow->Hide(stand);
    const std::string& gesture = area.mannequinObjectSetting->quveloPreview;
    auto* avatar = player.Get<QuveloStateController>();
    if (avatar && !gesture.empty()) avatar->UpdateActionState("ACTION:" + gesture);
}

void Mannequins::Go(PlayerInfo& player, const WorldMannequinObjectArea* area) {
    if (auto* seat = player.Get<CharacterSeat>()) DestroyNow(*seat);
    auto* avatar = player.Get<QuveloStateController>();
    // Only the area's own gesture is stopped; another action begun since goes on.
    bool acts =
        avatar && area && avatar->currAction() == area->mannequinObjectSetting->quveloPreview;
    if (acts) avatar->UpdateActionState("IDLE");
}

void Mannequins::OnFrame() {
    if (!WorldFlags::Is(isMannequinMode)) return;
    auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
    bool wants = character && character->WantsToGetUp();
    // Acts on the change from false to true alone: held for many frames, the wish to get up sends
    // one Use("").
    if (std::exchange(isLeaving_, wants) != wants && wants) Use("");
}

// --- What the user tries on ------------------------------------------------------------------------

engine::Routine Mannequins::Visit(engine::Ref<WorldMannequinObjectArea> area) {
    auto* created = WorldBasePopup::Create<WorldMannequinController>(WorldBasePopup::LAYER::MENU);
    if (!created) co_return;
    const engine::Ref panel = panel_ = *created;
    panel->onUpdateDecoration = [this](QuveloPropertyFlag category, const std::string& content) {
        TryOn(category, content);
    };
    auto choice = panel->Ask();
    panel->Show(*area);
    std::optional<Outfit> outfit = co_await choice;
    // The room has ended the visit.
    if (panel_ != panel) co_return;
    auto* outfits = Find<Outfits>();
    if (outfit && outfits) {
        // Kept pieces leave before_, so TakeBack restores only the rest: with top and shoes tried
        // and the top kept, the shoes go back.
        for (const auto& [category, content] : outfit->pieces) before_.erase(category);
        outfits->Keep(*outfit, true);
    }
    TakeBack();
    Use("");
}

/// What isn't kept: the user tries on again what he did before.
void Mannequins::TakeBack() {
    // before_ is emptied first, so the call from Set after Visit's own finds nothing to send.
    for (const auto& [category, content] : std::exchange(before_, {})) Decorate(category, content);
}

void Mannequins::Decorate(QuveloPropertyFlag category, const std::string& content) {
    wishes_[category] = content;
    AskSurely(*this, [this, category, name = std::string(engine::EnumName(category))] {
        const std::string& wish = wishes_[category];
        return DecorationObjectEvent::SendDecorate(name, wish, !wish.empty());
    });
}

void Mannequins::TryOn(QuveloPropertyFlag category, const std::string& content) {
    // Only the first change in a category records what was there. With "A" on before the visit,
    // then "B" and "C", before_ still holds "A"; with nothing tried on it holds "", which takes
    // the piece off.
    auto [before, isNew] = before_.try_emplace(category);
    auto* decorations = isNew ? Find<Decorations>() : nullptr;
    if (decorations) {
        for (const auto& each : decorations->Of(Account::id())) {
            if (each.category == category && each.item != each.freeze) before->second = each.item;
        }
    }
    Decorate(category, content);
}

}  // namespace QuveloWorld
