#pragma once

#include <functional>
#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

/// A button for testers.
class HomeMainButton : public engine::Component {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Label> text;

    /// Another one like this, in a list.
    HomeMainButton& Copy(engine::SceneObject& list, const std::string& caption,
                         std::function<void()> onClick) const;
};
