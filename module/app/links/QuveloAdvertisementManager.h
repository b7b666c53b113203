#pragma once

#include <functional>
#include <string>

#include "module/app/bridge/NativeProxyRequests.h"

/// Adverts that the user watches for a reward.
class QuveloAdvertisementManager {
public:
    static bool IsShowing() { return NativeProxyAdvertisement::IsShowing(); }
    /// The callback always comes, but perhaps long after the screen is free again.
    static void ShowAds(const std::string& adsKey, std::function<void(ShowResult)> callback);
    /// The screen is covered until the last one ends, for two minutes at most.
    static bool IsAwaited();
};
