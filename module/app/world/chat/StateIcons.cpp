/*
 * Remembers who is busy and who speaks, and shows it as one icon over each head that needs one.
 * Events of the room, the voice and the players change that memory and then call Show, which makes
 * an icon when there is first a picture for it. ShowPicture alone decides on the picture and
 * redraws an icon that exists. A press on an icon leads to the shared picture or the selfie
 * camera.
 */
#include "module/app/world/chat/StateIcons.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/voice/VoiceComms.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/people/LookAt.h"

ENGINE_COMPONENT(QuveloWorld::StateIcons, "QuveloWorld.StateIcons")

namespace QuveloWorld {

void StateIcons::Init() {
    engine::Watch(
        *this, [this] { return LookedInto(); },
        [this](const std::string&) {
            // All are drawn anew, because the one looked at before loses the eye and the callback
            // is told only of the new one.
            for (const auto& [user, icon] : icons_) ShowPicture(user);
        },
        engine::First::Skip);
    // Without voice nobody is ever marked as speaking, but the states still work.
    if (auto* voice = engine::Scenes::First<VoiceComms>()) {
        voice->playerStartedSpeaking.Add(
            *this, [this](const std::string& user) { OnSpeaking(user, true); });
        voice->playerStoppedSpeaking.Add(
            *this, [this](const std::string& user) { OnSpeaking(user, false); });
    }
    if (!Dispatcher()) return;
    Channel<World::ChangeStatusEvent>()->handler.Add(
        *this,
        [this](const std::string& user, qwpb::RoomPlayer_Busy busy) { OnStateChange(user, busy); });
}

void StateIcons::OnStateChange(const std::string& user, qwpb::RoomPlayer_Busy busy) {
    // Kept even when the player isn't here yet; OnPlayer shows it later.
    busy_[user] = busy;
    Show(user);
}

void StateIcons::OnPlayer(PlayerInfo& player) {
    // A player who comes without a state keeps what an earlier event has told.
    if (player.member.state) busy_[player.userId] = player.member.state->busystatus();
    Show(player.userId);
}

void StateIcons::OnSpeaking(const std::string& user, bool speaks) {
    // The user's own voice is no news.
    if (Account::IsMe(user)) return;
    if (speaks) speaking_.insert(user);
    if (!speaks) speaking_.erase(user);
    Show(user);
}

void StateIcons::OnPlayerReset(PlayerInfo& player) {
    busy_.erase(player.userId);
    speaking_.erase(player.userId);
    auto found = icons_.extract(player.userId);
    // The entry may be missing, or hold null when the icon couldn't be made.
    if (found && found.mapped()) DestroyNow(found.mapped()->Object());
}

qwpb::RoomPlayer_Busy StateIcons::BusyOf(const std::string& user) const {
    auto found = busy_.find(user);
    return found == busy_.end() ? qwpb::RoomPlayer_Busy_B_Idle : found->second;
}

std::string StateIcons::LookedInto() const {
    auto* look = Find<LookAt>();
    if (!look || !look->IsLookingIntoCamera()) return "";
    // Searches only those with an icon, so the result is "" for anybody else.
    auto isIt = [look](const auto& each) { return look->IsLookingIntoCamera(each.first); };
    auto found = std::ranges::find_if(icons_, isIt);
    return found == icons_.end() ? "" : found->first;
}

const char* StateIcons::ShowPicture(const std::string& user) const {
    qwpb::RoomPlayer_Busy busy = BusyOf(user);
    const char* picture = StateIcon::PictureOf(busy, speaking_.contains(user));
    // The eye goes over every other picture. isButton depends on the state alone, so during a
    // selfie the eye can still be pressed to look away.
    if (LookedInto() == user) picture = "icons/eye";
    bool isButton =
        busy == qwpb::RoomPlayer_Busy_B_SharePicture || busy == qwpb::RoomPlayer_Busy_B_Selfie;
    auto found = icons_.find(user);
    if (found != icons_.end() && found->second) found->second->Show(picture, isButton);
    return picture;
}

void StateIcons::Show(const std::string& user) {
    // Comes before the checks, so that an icon already there is redrawn even when there is no
    // picture any more.
    const char* picture = ShowPicture(user);
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!picture || !player || !player->Plays() || !player->object) return;
    engine::Ref<StateIcon>& icon = icons_[user];
    if (!icon) {
        icon = Hovering::Add<StateIcon>("world/over/State", *player->object, HoverKind::State,
                                        {0, 0.15F, 0});
        // The empty entry stays in icons_, and the next Show tries again.
        if (!icon) return;
        icon->pressed.Add(*this, [this, user] { OnPressed(user); });
        // The first call found no icon to draw on.
        ShowPicture(user);
    }
}

void StateIcons::OnPressed(const std::string& user) const {
    WorldFlagSet now = WorldFlags::Now();
    if (!now.HasAll(isObservationNone) || now.HasAny(isGameMode | isFishingMode | isSkiJumpMode))
        return;
    // Asked at the press, as the state may have changed since the icon was made.
    qwpb::RoomPlayer_Busy busy = BusyOf(user);
    auto* capture = Find<Capture>();
    if (capture && busy == qwpb::RoomPlayer_Busy_B_SharePicture) capture->ShowShared(user);
    auto* look = Find<LookAt>();
    if (look && busy == qwpb::RoomPlayer_Busy_B_Selfie) {
        // Works as a switch: whoever already looks into this camera passes "" and looks away.
        look->LookAtSelectedUser(look->IsLookingIntoCamera(user) ? "" : user, true);
    }
}

}  // namespace QuveloWorld
