#pragma once

#include <string>

#include "engine/ui/Label.h"

/// Where those wait who were invited and have no avatar yet (`QuveloURLSchemeDefinitions::BehindGate`). As soon as they
/// have one, it goes on by itself; the back key leads home, and another link elsewhere.
class GateController : public engine::Component {
public:
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Label> buttonText;

    /// Asks to sign up. Who is signed up takes the figure that stands here.
    void OnEnter();

    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    static bool IsSignedUp();
    void Go();
    engine::Routine TakeFigure();

    bool wantsIn_ = false;
    engine::RoutineHandle taking_;
};
