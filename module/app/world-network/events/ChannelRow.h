#pragma once

// For the .cpp files of channels only.

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/events/Channel.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"

/// The kinds of events that a channel takes, then how it reads them: CHANNEL_ROW(ChatEvent, qwpb::ET_Chat)
/// { … }
#define CHANNEL_ROW(CLASS, ...)                                   \
    std::span<const qwpb::EventType> CLASS::Types() const {       \
        static constexpr qwpb::EventType types[] = {__VA_ARGS__}; \
        return types;                                             \
    }                                                             \
    void CLASS::Take([[maybe_unused]] const qwpb::DivisionEvent& event)

/// The same for a channel of a world or a party that dispatchers list by its name. Outside every namespace.
#define WORLD_CHANNEL(CLASS, ...)                                                   \
    ENGINE_COMPONENT(VezeZurozu::Net::World::CLASS, "VezeZurozu.Net.World." #CLASS) \
    CHANNEL_ROW(VezeZurozu::Net::World::CLASS, __VA_ARGS__)
#define PARTY_CHANNEL(CLASS, ...)                                                   \
    ENGINE_COMPONENT(VezeZurozu::Net::Party::CLASS, "VezeZurozu.Net.Party." #CLASS) \
    CHANNEL_ROW(VezeZurozu::Net::Party::CLASS, __VA_ARGS__)
/// Names both channels of a kind that worlds and parties share.
#define CHANNEL_OF_BOTH(CLASS)                                                      \
    ENGINE_COMPONENT(VezeZurozu::Net::World::CLASS, "VezeZurozu.Net.World." #CLASS) \
    ENGINE_COMPONENT(VezeZurozu::Net::Party::CLASS, "VezeZurozu.Net.Party." #CLASS)

namespace VezeZurozu::Net {

/// Makes the call, when there is a connection of its kind: `Ask(&RpcManager::Chat, message)`.
template <typename Manager, typename Response, typename... Parameters>
Sent<Response> Ask(UnaryResult<Response> (Manager::*call)(Parameters...),
                   std::type_identity_t<Parameters>... parameters) {
    if (auto* manager = Static<Manager>::instance()) return (manager->*call)(parameters...);
    return {};
}

}  // namespace VezeZurozu::Net
