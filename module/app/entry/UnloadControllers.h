#pragma once

#include "engine/scene/Routine.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"

// The ways out: they put back what the ways in have changed, and lead home.

namespace QuveloWorld {
class WorldUnloadController : public QuveloUrlSchemeSceneHandler {
public:
    void OnCreate() override { Start(Unload()); }

private:
    static engine::Routine Unload();
};
}  // namespace QuveloWorld

namespace QuveloParty {
class GameUnloadController : public QuveloUrlSchemeSceneHandler {
public:
    void OnCreate() override { Start(Unload()); }

private:
    static engine::Routine Unload();
};
}  // namespace QuveloParty
