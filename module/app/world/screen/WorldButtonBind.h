#pragma once

#include <string>

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace QuveloWorld {

/// A button of the screen. Features listen to it by its name.
class WorldButtonBind : public engine::Component {
public:
    /// Empty: its object's name.
    std::string button;

    static engine::Event<>& Pressed(std::string_view button);

    void Press() const;
    /// Some feature listens.
    bool IsHeard() const;
    void OnCreate() override;

private:
    const std::string& Name() const;
};

}  // namespace QuveloWorld
