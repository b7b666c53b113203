#pragma once

#include <string_view>

#include "engine/net/Url.h"
#include "engine/scene/Component.h"

class QuveloApplication;

/// The base of every scene controller that takes deep links; its methods are listed with
/// QuveloURLSchemeHost.
class QuveloUrlSchemeSceneHandler : public engine::Component {
public:
    /// Offers it the link that brought the user here.
    void OnStart() override;

    /// Asked before a method that needs a signed-in user; true means that the link is taken care of.
    virtual bool OnLoginRequired(const engine::Url& /*url*/, bool /*isSameScene*/) { return false; }
    /// The host that it answers; none equals the empty one.
    virtual std::string_view UrlSchemeHost() const { return {}; }
    /// Whether a method took the link, by its path.
    virtual bool OnOpenWithUrl(const engine::Url& url, bool isSameScene);
    virtual bool OnCanOpenWithUrl(const engine::Url& /*url*/, bool /*isSameScene*/) { return true; }
};

/// A scene controller that also hears the device's back key.
class QuveloSceneBehaviour : public QuveloUrlSchemeSceneHandler {
public:
    void OnStart() override;
    virtual void OnBackKeyDown();
    static QuveloApplication* Application();
};
