#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace QuveloWorld {

/// Beside a `WorldButtonBind`.
class IButtonGate {
public:
    virtual ~IButtonGate() = default;
    /// False: the press does nothing, and the user has heard why.
    virtual bool LetsPress() = 0;
};

/// A button of the screen. Features listen to it by its name.
class WorldButtonBind : public engine::Component {
public:
    /// Empty: its object's name.
    std::string button;
    /// Acts as the finger comes down, not as it leaves.
    bool isAtOnce = false;

    static engine::Event<>& Pressed(std::string_view button);
    /// Asked before anybody else: whether nobody else is to hear of it. Maps install it.
    static std::function<bool(std::string_view button)>& overrides();

    void Press() const;
    /// Some feature listens.
    bool IsHeard() const;
    void OnCreate() override;

private:
    const std::string& Name() const;
};

}  // namespace QuveloWorld
