/*
 * Declares a developer page whose lobby connection reuses its log-in step.
 */
#pragma once

#include "engine/ui/TextField.h"
#include "module/app/samples/SamplePage.h"

/// Tries what the shell would ask for.
class SampleController : public SamplePage {
public:
    engine::Ref<engine::TextField> mapId;

protected:
    void AddButtons() override;

private:
    engine::Routine OnLogin();
    engine::Routine ConnectWorldLobby();
    void WorldCustomMap() const;

    // Set while buttons are added; hidden after a successful log-in.
    engine::Ref<HomeMainButton> loginButton_;
};
