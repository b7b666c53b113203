#pragma once

#include <functional>
#include <string>

#include "engine/base/Event.h"

/// The shell's service module: device id, log-out, links and the start-up's progress.
class NativeProxyService {
public:
    /// Raised when the shell has logged the user in or out.
    static engine::Event<>& OnLoginEvent();
    static engine::Event<>& OnLogoutEvent();

    static void OnQuveloApplicationInitializeProcess(const std::string& name, float duration,
                                                     float current, float total);
    static void GetDUID(std::function<void(std::string)> callback);
    /// Asks the shell to log the user out.
    static void OnLogoutRequest();
    /// Gives the shell a link that isn't for this module.
    static void OnOpenWithUrl(const std::string& url, bool useInAppBrowser);
};
