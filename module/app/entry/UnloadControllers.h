#pragma once

#include <string>

#include "engine/scene/Routine.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"

// The ways out: they put back what the ways in have changed, and lead home.

/// Tells the shell that the user has returned, once he is at home. Who goes elsewhere doesn't return: the shell would lay
/// its own screens over that place.
void TellOnceHome(void (*tellShell)());
/// Whatever can't be put back, the user comes home, or to where he wanted to go when he left.
engine::Routine LeadHome(engine::Routine putBack, std::string (*home)(), void (*tellShell)());
/// The phone and the canvas of popups.
engine::Routine TurnUpright();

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
