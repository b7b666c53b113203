#pragma once

#include <functional>
#include <string>

#include "module/app/world-network/lobby/WorldConnector.h"

/// The shell drives the world's lobby from its own screens, and shows what comes from there.
class NativeProxyWorld {
public:
    static void Invite(
        const VezeZurozu::Net::World::Connector::ILobbyHandlers::Invited& invitation);

    struct SystemPopup {
        std::string title;
        std::string text;
        std::string confirm;
        /// "" for a notice.
        std::string cancel;
        std::function<void()> confirmAction;
        std::function<void()> cancelAction;
    };
    /// Answered once.
    static void OpenSystemPopup(const SystemPopup& popup);

    static void ReturnFromWorld(bool showRegistration);
    static void SceneLoaded();
    static void CancelWorldJoin();
    static void HideKeyboard();
    static void FeedUploaded();
};
