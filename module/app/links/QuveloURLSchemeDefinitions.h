#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/net/Url.h"

/// The router: decides whether a link goes to the shell, to another scene, or to the handlers of the scene
/// that shows. Before the start-up step "URL Schemes" has made it active, links are dropped.
class QuveloURLSchemeDefinitions {
public:
    static void Activate();

    /// The second scheme of the settings stands for our own.
    static std::string WithoutAlias(const std::string& url);
    static void OpenURL(const std::string& url, std::function<void()> refused = {});
    static void OnOpenWithUrl(const engine::Url& url, std::function<void()> refused = {});

    /// The pending link, until a handler of its scene takes it; scenes read it while they load.
    static std::optional<engine::Url>& activeURLScheme();
    /// The link that the user follows once he has an avatar; without one the gate is the home.
    static std::string& BehindGate();

private:
    static void LoadScene(const std::string& scene);
    static void OfferToScene(const engine::Url& url);
};
