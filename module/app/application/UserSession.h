#pragma once

#include "engine/base/Event.h"
#include "module/QUVELO.Common/settings/Preference.h"

/// Log-in, log-out, and what is kept about them.
class UserSession {
public:
    static void Login();
    /// Ignored while one is running.
    static void Logout();
    /// What must end with the user's session, in the order added.
    static engine::Event<>& LoggingOut();

    /// Whether a changed avatar also changes the profile's picture.
    static bool ProfileAutoUpdate();
    static void SetProfileAutoUpdate(bool value);
    static Preference<bool> IsLoginCompleted();
};
