/*
 * Averages how far the device's clock is ahead of the server's timestamps over the first 20
 * samples, and then keeps that figure.
 */
#include "module/app/world-network/connection/ServerTime.h"

#include <cmath>

#include "engine/base/Time.h"

namespace VezeZurozu::Net {

double ServerTime::LocalNow() { return static_cast<double>(engine::Time::UtcMs()) / 1000; }

void ServerTime::SetCurrentTime(double timestamp) {
    if (count_ >= AVERAGE_COUNT || !std::isfinite(timestamp)) return;
    std::lock_guard guard(lock_);
    // Asked again under the lock: another thread may have added the last sample meanwhile.
    if (count_ >= AVERAGE_COUNT) return;
    sum_ += LocalNow() - timestamp;
    // Differences of 0.2 and 0.4 seconds give 0.3.
    latency_ = sum_ / ++count_;
}

}  // namespace VezeZurozu::Net
