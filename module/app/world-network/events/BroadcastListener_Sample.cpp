/*
 * Listens for one key on the channel in evt, if there is one, for as long as the component lives.
 */
#include "module/app/world-network/events/BroadcastListener_Sample.h"

#include "engine/scene/Component.h"

using VezeZurozu::Net::World::BroadcastListener_Sample;

ENGINE_COMPONENT(BroadcastListener_Sample, "VezeZurozu.Net.World.BroadcastListener_Sample")

void BroadcastListener_Sample::Init(StreamDispatcherBase* dispatcher) {
    StreamListener::Init(dispatcher);
    if (evt) evt->Key(KEY).Add(*this, OnReceive);
}

void BroadcastListener_Sample::OnReceive(const std::string& /*sender*/, DataBuilder& data,
                                         double /*sentTime*/) {
    // Empties the message for listeners told later, too.
    data.Reset(false);
}
