/*
 * Turns the server's events about objects, decorations, treasures, coins and items into calls to
 * listeners, and sends the user's own requests. Each channel block names the event types it takes
 * and unpacks the matching part of the event. The Send methods are static and only pass their
 * arguments to a method of RpcManager through Ask; they change nothing here, so listeners hear of
 * a change when its event comes in. Only the treasure channel keeps something between events.
 */
#include "module/app/world-network/events/ObjectEvents.h"

#include "module/app/world-network/events/ChannelRow.h"

using namespace VezeZurozu::Net;
using namespace VezeZurozu::Net::World;

WORLD_CHANNEL(SetSharedObjectEvent, qwpb::ET_SharedObject) {
    // The first sender says whose listeners are told, the second is what they hear. An unset
    // protobuf message reads as a default one, so has_sharedobject is what tells none from an
    // empty one. The pointer leads into the event; a listener that wants to keep the object must
    // copy it.
    Tell(event.sender(), event.sender(),
         event.has_sharedobject() ? &event.sharedobject() : nullptr);
}
Sent<qwpb::ResSetSharedObject> SetSharedObjectEvent::Send(const std::string& objectId,
                                                          const std::string& state,
                                                          const std::string& nextState,
                                                          float expireTime) {
    return Ask(&RpcManager::SetSharedObject, objectId, state, nextState, expireTime);
}

WORLD_CHANNEL(SetAttachObjectEvent, qwpb::ET_SetAttachObject) {
    // An unset string reads as "", which listeners take as wearing nothing.
    Tell(event.sender(), event.sender(), event.attachobjectid());
}
Sent<qwpb::ResAttachObject> SetAttachObjectEvent::Send(const std::string& objectId) {
    return Ask(&RpcManager::AttachObject, objectId);
}

WORLD_CHANNEL(SetActionObjectEvent, qwpb::ET_SetActionObject) {
    Tell(event.sender(), event.sender(), event.actionobjectid());
}
Sent<qwpb::ResActionObject> SetActionObjectEvent::Send(const std::string& objectId) {
    return Ask(&RpcManager::ActionObject, objectId);
}

WORLD_CHANNEL(MannequinObjectEvent, qwpb::ET_Mannequin) {
    Tell(event.sender(), event.sender(), event.mannequin());
}
Sent<qwpb::ResOccupyMannequin> MannequinObjectEvent::Send(const std::string& objectId) {
    return Ask(&RpcManager::OccupyMannequin, objectId);
}

WORLD_CHANNEL(DecorationObjectEvent, qwpb::ET_Decorate, qwpb::ET_RemoveDecoration,
              qwpb::ET_FreezeDeco) {
    // Stays PutOn for ET_Decorate, the one type of the three that isn't checked below. A further
    // type in the list above would count as PutOn too.
    auto change = DecorationChange::PutOn;
    if (event.eventtype() == qwpb::ET_RemoveDecoration) change = DecorationChange::TakenOff;
    if (event.eventtype() == qwpb::ET_FreezeDeco) change = DecorationChange::Frozen;
    Tell(event.sender(), event.sender(), event.has_decoration() ? &event.decoration() : nullptr,
         change);
}
Sent<qwpb::ResDecorate> DecorationObjectEvent::SendDecorate(const std::string& category,
                                                            const std::string& objectId,
                                                            bool equip) {
    return Ask(&RpcManager::Decorate, category, objectId, equip);
}
Sent<qwpb::ResFreezeDeco> DecorationObjectEvent::SendFreeze(const std::string& category) {
    return Ask(&RpcManager::FreezeDecorate, category);
}
Sent<qwpb::ResDecorateAndFreeze> DecorationObjectEvent::SendDecorateAndFreeze(
    const std::string& category, const std::string& objectId) {
    return Ask(&RpcManager::DecorateAndFreeze, category, objectId);
}

WORLD_CHANNEL(DigTreasureEvent, qwpb::ET_DigTreasure) {
    // Both values come without a has check, so an event lacking them would read as box 0 with an
    // empty item.
    Tell(event.sender(), event.sender(), event.treasuredig().boxpos(), event.treasuredig().item());
}
Sent<qwpb::ResDigTreasure> DigTreasureEvent::Send(int32_t index) {
    return Ask(&RpcManager::DigTreasure, index);
}

WORLD_CHANNEL(SpawnTreasureEvent, qwpb::ET_SpawnTreasure) {
    const auto* boxes = event.has_treasurespawn() ? &event.treasurespawn() : nullptr;
    // A copy, since the event doesn't last and whoever digs up a box changes the list. It is
    // stored before the listeners are told, so they already find the new boxes in treasures. When
    // the server names none, they hear null but the former boxes stay.
    if (boxes) treasures = std::make_shared<qwcommonpb::TreasureBoxes>(*boxes);
    Tell(event.sender(), event.sender(), boxes);
}

WORLD_CHANNEL(RefreshCoinSpawnEvent, qwpb::ET_RefreshCoinSpawn) {
    // No account is involved, so the handler is raised directly instead of through Tell.
    handler.Raise(event.coinspawngroup().coinspawngroup());
}

WORLD_CHANNEL(ItemEvent, qwpb::ET_ActivateItem, qwpb::ET_DeactivateItem) {
    // The target comes first, not the sender: when bob uses a torch on ann, ann's listeners are
    // told, with bob as the user.
    const auto& item = event.itemactivated();
    Tell(item.target(), item.target(),
         {.item = item.item(),
          .user = event.sender(),
          .isActive = event.eventtype() == qwpb::ET_ActivateItem});
}
