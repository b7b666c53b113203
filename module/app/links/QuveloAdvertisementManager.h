#pragma once

#include <functional>
#include <string>

#include "engine/scene/Routine.h"
#include "module/app/bridge/NativeProxyRequests.h"

/// Adverts that the user watches for a reward.
class QuveloAdvertisementManager {
public:
    static bool IsShowing() { return NativeProxyAdvertisement::IsShowing(); }
    static void ShowAds(const std::string& adsKey, std::function<void(ShowResult)> callback);
    /// True: it was seen to its end. It always ends.
    static engine::RoutineOf<bool> Watch(std::string adsKey);
};
