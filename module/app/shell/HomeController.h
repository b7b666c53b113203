#pragma once

#include "module/app/shell/QuveloUrlSchemeSceneHandler.h"

/// The home scene's controller.
class HomeController : public QuveloSceneBehaviour {
public:
    std::string_view UrlSchemeHost() const override { return "home"; }
};
