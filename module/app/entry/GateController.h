#pragma once

#include <string>

#include "engine/ui/Label.h"

/// Where those wait who were invited and have no avatar yet. As soon as they have one, it goes on by itself; another link
/// ends it.
class GateController : public engine::Component {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Label> buttonText;

    /// Where the user wants to go.
    static void Keep(std::string link);

    /// Asks to sign up. Who is signed up takes the figure that stands here.
    void OnEnter();

    void OnStart() override;
    void OnDestroy() override;

private:
    static bool IsSignedUp();
    void Go();
    engine::Routine TakeFigure();

    bool wantsIn_ = false;
    engine::RoutineHandle taking_;
};
