#pragma once

#include <functional>
#include <string>

#include "engine/base/Event.h"

/// The shell's service module: it tells the settings that requests go out with, logs in and out and closes
/// popups, and hears of what concerns the whole application.
class NativeProxyService {
public:
    /// Raised when the shell has logged the user in or out.
    static engine::Event<>& OnLoginEvent();
    static engine::Event<>& OnLogoutEvent();
    static engine::Event<>& OnCacheClear();
    /// For features with popups of their own.
    static engine::Event<>& CloseAllEvent();
    /// Calls back when all have closed.
    static void PopupCloseAll(std::function<void()> callback);

    static void OnQuveloApplicationInitializeProcess(const std::string& name, float duration,
                                                     float current, float total);
    static void OnShowToast(int type, const std::string& message, float duration);
    static void GetDUID(std::function<void(std::string)> callback);
    /// Asks the shell to log the user out.
    static void OnLogoutRequest();
    /// Gives the shell a link that isn't for this module.
    static void OnOpenWithUrl(const std::string& url, bool useInAppBrowser);
    static void OnOrientationChanged(int orientation);
    static void OnErrorReport(const std::string& cause, const std::string& className,
                              const std::string& message);
    static void SaveMetadata(const std::string& metadata, std::function<void(bool)> callback);
    /// Has the new picture uploaded. The last caller hears every answer.
    static void ProfileChanged(bool immediatly, const std::string& path,
                               std::function<void(bool)> callback);
    /// The signed-in user's balances as the shell knows them.
    static void SyncCredit();
    /// The same as JSON.
    static void SyncCredit(std::function<void(std::string)> callback);
};
