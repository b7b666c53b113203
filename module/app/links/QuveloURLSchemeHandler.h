#pragma once

#include <string>

#include "engine/scene/Component.h"

/// The object "!URLSchemeHandler", which takes links by name; for shells that know no other way.
class QuveloURLSchemeHandler : public engine::Component {
public:
    static void OnInitializeURLScheme();
    /// Web links go to the browser, all others to the router.
    static void OpenWithUrl(const std::string& url);

    void OnOpenWithUrl(std::string url);
};

/// Marks what a loading scene removes when it turns the user away.
class QuveloIgnoreURLSchemes : public engine::Component {};
