/*
 * Turns chat events into bubbles over players' heads and lines in the log. Init connects the
 * settings, the block list and the chat channel; a message then runs through the check for private
 * talks, the log and the map of bubbles, in that order. A player's bubble is kept for later
 * messages and goes when the player is reset, while the own one is placed anew every late frame.
 */
#include "module/app/world/chat/ChatBubbles.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/IHoverPoint.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world/camera/SelfView.h"
#include "module/app/world/movement/PlayerListeners.h"

ENGINE_COMPONENT(QuveloWorld::ChatBubbles, "QuveloWorld.ChatBubbles")

namespace QuveloWorld {

namespace {
const engine::Vector3 overHead(0, 0.15F, 0);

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
    BlockUserRegistry::Changed().Add(*this, [this](const std::string& user, bool isBlocked) {
        auto shown = bubbles_.find(user);
        // The entry can be there with an empty reference, when no bubble could be made.
        if (isBlocked && shown != bubbles_.end() && shown->second) shown->second->Hush();
    });
    if (!Dispatcher()) return;
    Channel<World::ChatEvent>()->handler.Add(
        *this,
        [this](const std::string& user, const std::string& message) { OnChat(user, message); });
}

/// In a selfie it stands below the face, and nearer than the avatar.
void ChatBubbles::PlaceOwn() const {
    auto own = bubbles_.find(Account::id());
    const engine::Camera* camera = engine::Camera::Main();
    if (own == bubbles_.end() || !own->second || !own->second->over) return;
    // Put back first, so that the normal place returns when the selfie view ends.
    own->second->offset = overHead;
    auto* head = own->second->over->Get<IHoverPoint>();
    if (!IsSelfView() || !camera || !head) return;
    constexpr float toChest = 0.41F;
    constexpr float nearer = 0.3F;
    engine::Vector3 top = head->HoverPoint();
    engine::Vector3 place =
        engine::Blend(top - engine::Vector3(0, toChest, 0), camera->Object().Position(), nearer);
    engine::Vector3 ahead = own->second->over->Forward();
    float heading = glm::degrees(std::atan2(ahead.x, ahead.z));
    // The difference is in the world's axes while the offset turns with the avatar, so the heading
    // is taken out: facing along +x, atan2(1, 0) gives 90 degrees and the difference is turned by
    // -90.
    own->second->offset = engine::AngleAxis(-heading, {0, 1, 0}) * (place - top);
}

void ChatBubbles::OnChat(const std::string& user, const std::string& message) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    // An unknown sender counts as neither local nor in private: the message still reaches the log,
    // but gets no bubble.
    bool isLocal = player && player->IsLocal();
    // Private talks come to everybody; their screen shows them to those who talk.
    if (isLocal ? WorldFlags::Is(isOneToOne) : player && TalksInPrivate(*player)) return;
    if (auto* log = Find<IChatLog>()) log->AddChat(user, message);
    if (!player || !player->Plays() || !player->object) return;
    engine::Ref<ChatBubble>& bubble = bubbles_[user];
    if (!bubble) {
        bubble = Hovering::Add<ChatBubble>("world/over/Bubble", *player->object, HoverKind::Bubble,
                                           overHead);
    }
    if (!bubble) return;
    bubble->Say(message);
}

void ChatBubbles::OnPlayerReset(PlayerInfo& player) {
    // Taken out of the map before its object goes; a player who never spoke gives an empty node.
    auto found = bubbles_.extract(player.userId);
    if (found && found.mapped()) DestroyNow(found.mapped()->Object());
}

}  // namespace QuveloWorld
