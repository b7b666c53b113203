#pragma once

namespace VezeZurozu::Net {

/// Seconds since the current room was made, as `StreamDispatcherBase::roomElapsed`, but exact after days, too: for what
/// moves by it. NaN outside of rooms.
double RoomElapsed();

}  // namespace VezeZurozu::Net
