#pragma once

#include <functional>
#include <string>

/// Links lead into the application and out of it. In `links/QuveloURLSchemeDefinitions.cpp`.
class Links {
public:
    /// The entry for every link. Any thread. `refused` hears when the user would rather stay where he is, or wants to go
    /// elsewhere by now.
    static void OpenWithUrl(const std::string& url, bool useInAppBrowser,
                            std::function<void()> refused = {});
    /// What links that the application makes begin with, before "://".
    static std::string Scheme();
};
