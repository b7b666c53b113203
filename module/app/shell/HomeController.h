#pragma once

#include <optional>

#include "module/QUVELO/QuveloRoomRenderer.h"
#include "module/app/shell/QuveloUrlSchemeSceneHandler.h"

/// The home scene's controller.
class HomeController : public QuveloSceneBehaviour {
public:
    /// Behind the avatar.
    engine::Ref<Quvelo::QuveloRoomRenderer> room;

    std::string_view UrlSchemeHost() const override { return "home"; }
    void OnCreate() override;
    /// The avatar is at home here.
    void OnEnable() override;
    void OnDisable() override;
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
