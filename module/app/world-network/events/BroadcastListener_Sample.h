#pragma once

#include "module/app/world-network/connection/StreamListener.h"
#include "module/app/world-network/events/BroadcastEvent.h"

namespace VezeZurozu::Net::World {

/// On a player's avatar: shows how a component hears of one key's broadcasts.
class BroadcastListener_Sample : public StreamListener<BroadcastEvent> {
public:
    static constexpr auto KEY = "sample";

    void Init(StreamDispatcherBase* dispatcher) override;
    static void OnReceive(const std::string& sender, DataBuilder& data, double sentTime);
};

}  // namespace VezeZurozu::Net::World
