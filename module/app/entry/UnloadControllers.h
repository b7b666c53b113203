#pragma once

#include "module/app/links/QuveloUrlSchemeSceneHandler.h"

// The ways out: they put back what the ways in have changed, and lead home.

namespace QuveloWorld {
class WorldUnloadController : public QuveloUrlSchemeSceneHandler {
public:
    void OnCreate() override;
};
}  // namespace QuveloWorld

namespace QuveloParty {
class GameUnloadController : public QuveloUrlSchemeSceneHandler {
public:
    void OnCreate() override;
};
}  // namespace QuveloParty
