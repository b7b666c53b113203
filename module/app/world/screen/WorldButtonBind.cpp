/*
 * Turns a tap on a button widget into an event kept under the button's name, so that a listener
 * needs no reference to the widget. OnCreate hooks the widget up to Press, which asks the repeat
 * lock, then the gate, then the override, and raises the event only if none of them stops it.
 * Events, override and lock are shared by all binds.
 */
#include "module/app/world/screen/WorldButtonBind.h"

#include <algorithm>
#include <map>

#include "engine/base/Record.h"
#include "engine/base/Ref.h"
#include "engine/ui/Button.h"
#include "module/QUVELO.Common/base/Lock.h"

ENGINE_COMPONENT(QuveloWorld::WorldButtonBind, "QuveloWorld.WorldButtonBind", button, isAtOnce)

namespace QuveloWorld {

namespace {
engine::Global<std::map<std::string, engine::Event<>, std::less<>>> pressed;
engine::Global<std::function<bool(std::string_view)>> overriding;

/// After one of these they all rest for a moment: who taps twice has meant it once.
constexpr std::string_view toggles[] = {"Gestures", "Inventory", "Camera"};
engine::Global<VezeZurozu::Net::Lock> toggled;
}  // namespace

// A new name gets its event on first asking, so a listener may come before its button does. A
// std::map never moves its nodes, so the reference survives later insertions.
engine::Event<>& WorldButtonBind::Pressed(std::string_view button) {
    return (*pressed)[std::string(button)];
}

std::function<bool(std::string_view)>& WorldButtonBind::overrides() { return *overriding; }

const std::string& WorldButtonBind::Name() const { return button.empty() ? Object().name : button; }
bool WorldButtonBind::IsHeard() const { return !Pressed(Name()).Empty(); }
void WorldButtonBind::Press() const {
    const std::string name = Name();
    constexpr float rest = 0.5F;
    if (std::ranges::find(toggles, name) != std::end(toggles) && !toggled->Get(rest)) return;
    auto* gate = Object().Get<IButtonGate>();
    if (gate && !gate->LetsPress()) return;
    if (!*overriding || !(*overriding)(name)) Pressed(name).Raise();
}

void WorldButtonBind::OnCreate() {
    if (auto* widget = Object().Get<engine::Button>()) {
        (isAtOnce ? widget->pressed : widget->clicked).Add(*this, [this] { Press(); });
    }
}

}  // namespace QuveloWorld
