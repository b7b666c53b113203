#include "module/app/world/chat/StateIcons.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/graphics/Texture.h"
#include "module/app/world-network/events/MemberEvents.h"

ENGINE_COMPONENT(QuveloWorld::StateIcon, "QuveloWorld.StateIcon", panel, icon)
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

void StateIcons::Init() {
    if (!Dispatcher()) return;
    Channel<World::ChangeStatusEvent>()->handler.Add(
        *this, [this](const std::string& user, qwpb::RoomPlayer_Busy busy) {
            if (auto* player = WorldPlayerRegistry::Get(user)) Show(*player, busy);
        });
}

void StateIcons::OnPlayer(PlayerInfo& player) {
    if (player.member.state) Show(player, player.member.state->busystatus());
}

void StateIcons::OnPlayerReset(PlayerInfo& player) {
    auto found = icons_.extract(player.userId);
    if (found && found.mapped()) Destroy(found.mapped()->Object());
}

void StateIcons::Show(const PlayerInfo& player, qwpb::RoomPlayer_Busy busy) {
    const char* picture = IconOf(busy);
    auto found = icons_.find(player.userId);
    bool isThere = found != icons_.end() && found->second;
    if (isThere) found->second->isShown = picture != nullptr;
    if (!picture || !player.Plays() || !player.object) return;
    engine::Ref<StateIcon>& icon = icons_[player.userId];
    if (!icon) {
        icon = Hovering::Add<StateIcon>("world/over/State", *player.object, HoverKind::State,
                                        {0, 0.15F, 0});
    }
    if (!icon) return;
    icon->icon->texture = engine::Resources::Load<engine::Texture>(picture);
    auto* names = Find<NameTags>();
    icon->tag = names ? names->Get(player.userId) : nullptr;
}

}  // namespace QuveloWorld
