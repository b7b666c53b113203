#pragma once

#include <string>

/// Links lead into the application and out of it. In `links/QuveloURLSchemeDefinitions.cpp`.
class Links {
public:
    /// The entry for every link. Any thread.
    static void OpenWithUrl(const std::string& url, bool useInAppBrowser);
};
