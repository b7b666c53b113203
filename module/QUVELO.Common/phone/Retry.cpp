/*
 * Asked again and again until it says false, it makes pauses of 2, 4, 8, 16 and from then on 20.
 * Short pauses come back only with a new `Retry`.
 */
#include "module/QUVELO.Common/phone/Retry.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/device/Device.h"

bool Retry::Waiting() {
    constexpr double longest = 20;
    double now = engine::Time::Real();
    if (!until_) {
        until_ = now + pause_;
        pause_ = std::min(pause_ * 2, longest);
        wasOffline_ = false;
    }
    bool isOnline = engine::Device::Now().network != engine::Network::None;
    // Remembered throughout the pause: being online ends it early only after an offline moment was
    // seen.
    wasOffline_ |= !isOnline;
    bool isBack = wasOffline_ && isOnline;
    if (now < *until_ && !isBack) return true;
    until_.reset();
    return false;
}
