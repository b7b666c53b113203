#pragma once

#include <optional>

#include "engine/base/Event.h"
#include "engine/graphics/Camera.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"

/// The home scene's controller.
class HomeController : public QuveloSceneBehaviour {
public:
    /// Sees the avatar, in front of its room.
    engine::Ref<engine::Camera> eye;

    std::string_view UrlSchemeHost() const override { return "home"; }
    void OnCreate() override;
    /// Blocked users are told so instead.
    bool OnCanOpenWithUrl(const engine::Url& url, bool isSameScene) override;
    /// Asks to sign up, then opens the link again.
    bool OnLoginRequired(const engine::Url& url, bool isSameScene) override;
    /// "home/studio?url=…&api=…&udid=…", which a tool for building worlds shows as a QR code.
    bool OnStudioLogin(const engine::Url& url, bool isSameScene);
    /// The avatar is at home here.
    void OnEnable() override;
    void OnDisable() override;

private:
    engine::Connection signUp_;
};

/// The base of what stands inside the home scene and needs its controller.
class HomeChildController : public engine::Component {
public:
    void OnStart() override { OnHandleUrl({}); }
    ::HomeController* HomeController();
    /// With the link that brought the user here, if any.
    virtual void OnHandleUrl(const std::optional<engine::Url>& /*url*/) {}

private:
    engine::Ref<::HomeController> homeController_;
};
