#pragma once

#include <memory>

#include "module/app/world-network/events/Channel.h"

// Things in a world's room that members use or change. Everybody hears of a change, whoever made it too.

namespace VezeZurozu::Net::World {

/// An account, and the object whose state it changed; null when the server named none.
class SetSharedObjectEvent
    : public StreamEventHandler<const std::string&, const qwcommonpb::SharedObject*> {
public:
    /// With a next state the object takes it when the time has come, by the server's clock.
    static Sent<qwpb::ResSetSharedObject> Send(const std::string& objectId,
                                               const std::string& state,
                                               const std::string& nextState, float expireTime);

    CHANNEL;
    bool TakesEmpty() const override { return true; }
};

/// An account, and the object that it wears; "" for none.
class SetAttachObjectEvent : public StreamEventHandler<const std::string&, const std::string&> {
public:
    static Sent<qwpb::ResAttachObject> Send(const std::string& objectId);

    CHANNEL;
};
/// An account, and the object that it acts on; "" for none.
class SetActionObjectEvent : public StreamEventHandler<const std::string&, const std::string&> {
public:
    static Sent<qwpb::ResActionObject> Send(const std::string& objectId);

    CHANNEL;
};
/// An account, and the mannequin that it has taken; "" for none.
class MannequinObjectEvent : public StreamEventHandler<const std::string&, const std::string&> {
public:
    static Sent<qwpb::ResOccupyMannequin> Send(const std::string& objectId);

    CHANNEL;
};

enum class DecorationChange : uint8_t { PutOn, TakenOff, Frozen };
/// An account, its decoration (may be null), and what became of it.
class DecorationObjectEvent
    : public StreamEventHandler<const std::string&, const qwpb::Decoration*, DecorationChange> {
public:
    static Sent<qwpb::ResDecorate> SendDecorate(const std::string& category,
                                                const std::string& objectId, bool equip);
    static Sent<qwpb::ResFreezeDeco> SendFreeze(const std::string& category);
    static Sent<qwpb::ResDecorateAndFreeze> SendDecorateAndFreeze(const std::string& category,
                                                                  const std::string& objectId);

    CHANNEL;
    bool TakesEmpty() const override { return true; }
};

/// An account, the box that it dug up, and what was in it.
class DigTreasureEvent
    : public StreamEventHandler<const std::string&, int32_t, const qwpb::StackableItem&> {
public:
    static Sent<qwpb::ResDigTreasure> Send(int32_t index);

    CHANNEL;
};
/// The sender, and the treasure boxes that lie in the room from now on; null when the server named none.
class SpawnTreasureEvent
    : public StreamEventHandler<const std::string&, const qwcommonpb::TreasureBoxes*> {
public:
    /// The last ones. Whoever digs one up removes it here.
    std::shared_ptr<qwcommonpb::TreasureBoxes> treasures;

    CHANNEL;
    bool TakesEmpty() const override { return true; }
};

/// The group of coins that lies out from now on. Only `handler` is told.
class RefreshCoinSpawnEvent : public StreamEventHandler<const std::string&> {
    CHANNEL;
};

struct ItemUse {
    std::string item;
    /// The account that uses it.
    std::string user;
    /// Begins; else it ends.
    bool isActive = false;
};
/// The account on which an item is used, whose listeners are told, and the use.
class ItemEvent : public StreamEventHandler<const std::string&, const ItemUse&> {
    CHANNEL;
};

}  // namespace VezeZurozu::Net::World
