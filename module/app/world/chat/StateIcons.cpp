#include "module/app/world/chat/StateIcons.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Scenes.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/voice/VoiceComms.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/hub/LookAt.h"

ENGINE_COMPONENT(QuveloWorld::StateIcon, "QuveloWorld.StateIcon", panel, icon)
ENGINE_CALLS(QuveloWorld::StateIcon, OnClick)
ENGINE_COMPONENT(QuveloWorld::StateIcons, "QuveloWorld.StateIcons")

namespace QuveloWorld {

namespace {

/// Null for what needs no icon.
const char* IconOf(qwpb::RoomPlayer_Busy busy) {
    switch (busy) {
        case qwpb::RoomPlayer_Busy_B_OneToOne: return "icons/chat";
        case qwpb::RoomPlayer_Busy_B_PictureNormal:
        case qwpb::RoomPlayer_Busy_B_Selfie: return "icons/camera";
        case qwpb::RoomPlayer_Busy_B_SharePicture: return "icons/feed";
        case qwpb::RoomPlayer_Busy_B_Fishing: return "icons/fish";
        case qwpb::RoomPlayer_Busy_B_Viverave: return "icons/star";
        case qwpb::RoomPlayer_Busy_B_Shooting: return "icons/target";
        case qwpb::RoomPlayer_Busy_B_Portal: return "icons/link";
        case qwpb::RoomPlayer_Busy_B_Shop: return "icons/shop";
        default: return nullptr;
    }
}

}  // namespace

void StateIcon::OnClick() {
    auto* capture = leadsToPicture ? RoomController::Find<Capture>() : nullptr;
    if (capture) capture->ShowShared(user);
    auto* look = leadsToCamera ? RoomController::Find<LookAt>() : nullptr;
    if (look) look->LookAtSelectedUser(look->IsLookingIntoCamera() ? "" : user, true);
}

void StateIcons::Init() {
    if (auto* voice = engine::Scenes::First<VoiceComms>()) {
        voice->playerStartedSpeaking.Add(
            *this, [this](const std::string& user) { OnSpeaking(user, true); });
        voice->playerStoppedSpeaking.Add(
            *this, [this](const std::string& user) { OnSpeaking(user, false); });
    }
    if (!Dispatcher()) return;
    Channel<World::ChangeStatusEvent>()->handler.Add(
        *this, [this](const std::string& user, qwpb::RoomPlayer_Busy busy) {
            busy_[user] = busy;
            Show(user);
        });
}

void StateIcons::OnPlayer(PlayerInfo& player) {
    if (player.member.state) busy_[player.userId] = player.member.state->busystatus();
    Show(player.userId);
}

void StateIcons::OnSpeaking(const std::string& user, bool speaks) {
    if (speaks) speaking_.insert(user);
    if (!speaks) speaking_.erase(user);
    Show(user);
}

void StateIcons::OnPlayerReset(PlayerInfo& player) {
    busy_.erase(player.userId);
    speaking_.erase(player.userId);
    auto found = icons_.extract(player.userId);
    if (found && found.mapped()) Destroy(found.mapped()->Object());
}

void StateIcons::Show(const std::string& user) {
    auto busy = busy_.find(user);
    const char* picture = busy == busy_.end() ? nullptr : IconOf(busy->second);
    if (!picture && speaking_.contains(user)) picture = "icons/microphone";
    auto found = icons_.find(user);
    bool isThere = found != icons_.end() && found->second;
    if (isThere) found->second->isShown = picture != nullptr;
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!picture || !player || !player->Plays() || !player->object) return;
    engine::Ref<StateIcon>& icon = icons_[user];
    if (!icon) {
        icon = Hovering::Add<StateIcon>("world/over/State", *player->object, HoverKind::State,
                                        {0, 0.15F, 0});
    }
    if (!icon) return;
    icon->user = user;
    auto isBusyWith = [&](qwpb::RoomPlayer_Busy activity) {
        return busy != busy_.end() && busy->second == activity;
    };
    icon->leadsToPicture = isBusyWith(qwpb::RoomPlayer_Busy_B_SharePicture);
    icon->leadsToCamera = isBusyWith(qwpb::RoomPlayer_Busy_B_Selfie);
    icon->icon->texture = engine::Resources::Load<engine::Texture>(picture);
    auto* names = Find<NameTags>();
    icon->tag = names ? names->Get(user) : nullptr;
}

}  // namespace QuveloWorld
