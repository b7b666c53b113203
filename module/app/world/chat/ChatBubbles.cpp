#include "module/app/world/chat/ChatBubbles.h"

#include "engine/base/Record.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/dispatch/BlockUserRegistry.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world/chat/NameTags.h"
#include "module/app/world/movement/PlayerListeners.h"

ENGINE_COMPONENT(QuveloWorld::ChatBubbles, "QuveloWorld.ChatBubbles")

namespace QuveloWorld {

namespace {
bool TalksInPrivate(const PlayerInfo& player) {
    auto* status = player.Get<ChangeStatusListener>();
    return status && status->currStatus() == qwpb::RoomPlayer_Busy_B_OneToOne;
}
}  // namespace

void ChatBubbles::Init() {
    auto apply = [this] {
        Hovering::HideAll(HoverKind::Bubble, *this, !World::WorldSetting::ChatBubbleEnabled());
    };
    apply();
    World::WorldSetting::Changed().Add(*this, apply);
    if (!Dispatcher()) return;
    Channel<World::ChatEvent>()->handler.Add(
        *this,
        [this](const std::string& user, const std::string& message) { OnChat(user, message); });
}

void ChatBubbles::OnChat(const std::string& user, const std::string& message) {
    auto shown = bubbles_.find(user);
    if (BlockUserRegistry::IsBlocked(user)) {
        if (shown != bubbles_.end() && shown->second) shown->second->Hush();
        return;
    }
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    bool isLocal = player && player->IsLocal();
    // Private talks come to everybody; their screen shows them to those who talk.
    if (isLocal ? WorldFlags::Is(isOneToOne) : player && TalksInPrivate(*player)) return;
    if (auto* log = Find<IChatLog>()) log->AddChat(user, message);
    if (!player || !player->Plays() || !player->object) return;
    engine::Ref<ChatBubble>& bubble = bubbles_[user];
    if (!bubble) {
        bubble = Hovering::Add<ChatBubble>("world/over/Bubble", *player->object, HoverKind::Bubble,
                                           {0, 0.15F, 0});
    }
    if (!bubble) return;
    auto* names = Find<NameTags>();
    bubble->tag = names ? names->Get(user) : nullptr;
    bubble->Say(message);
}

void ChatBubbles::OnPlayerReset(PlayerInfo& player) {
    auto found = bubbles_.extract(player.userId);
    if (found && found.mapped()) Destroy(found.mapped()->Object());
}

}  // namespace QuveloWorld
