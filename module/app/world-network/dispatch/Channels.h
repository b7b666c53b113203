#pragma once

#include <vector>

#include "module/app/world-network/connection/StreamEvent.h"

namespace VezeZurozu::Net {

/// The channels of a dispatcher whose asset names none. Earlier ones get an event first.
using Channels = std::vector<engine::Shared<StreamEvent>>;
Channels WorldChannels();
Channels PartyChannels();

}  // namespace VezeZurozu::Net
