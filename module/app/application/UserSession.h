#pragma once

#include <functional>
#include <string>

#include "engine/base/OfUser.h"
#include "module/QUVELO.Common/settings/Preference.h"

/// Who uses the application. What belongs to a user stands in an `engine::OfUser`, or below his key and folder (`PhoneUser`),
/// and so ends or stays behind with him. In `shell/UserSession.cpp`.
class UserSession {
public:
    static void Login();
    /// The place is left, then all that is the user's ends, and the home stands there. Ignored while nobody else has signed
    /// in.
    static void Logout();
    /// For the user's requests. It may come before the last user's log-out.
    static void SetToken(const std::string& token);
    /// As the shell gives it. Another user's logs the present one out first; a guest who signs up stays.
    static void SetAccount(const std::string& json);
    /// What the shell says while a user is leaving waits in its order for the next one; what the module wants then is
    /// dropped. Else both count at once.
    static void Hear(std::function<void()> news);

    /// Whether a changed avatar also changes the profile's picture.
    static bool ProfileAutoUpdate();
    static void SetProfileAutoUpdate(bool value);
    static Preference<bool> IsLoginCompleted();
};
