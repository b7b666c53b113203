#include "module/app/world/screen/WorldButtonBind.h"

#include <map>

#include "engine/base/Record.h"
#include "engine/base/Ref.h"
#include "engine/ui/Button.h"

ENGINE_COMPONENT(QuveloWorld::WorldButtonBind, "QuveloWorld.WorldButtonBind", button)

namespace QuveloWorld {

namespace {
engine::Global<std::map<std::string, engine::Event<>, std::less<>>> pressed;
}  // namespace

engine::Event<>& WorldButtonBind::Pressed(std::string_view button) {
    return (*pressed)[std::string(button)];
}

const std::string& WorldButtonBind::Name() const { return button.empty() ? Object().name : button; }
bool WorldButtonBind::IsHeard() const { return !Pressed(Name()).Empty(); }
void WorldButtonBind::Press() const { Pressed(Name()).Raise(); }

void WorldButtonBind::OnCreate() {
    if (auto* widget = Object().Get<engine::Button>()) {
        widget->clicked.Add(*this, [this] { Press(); });
    }
}

}  // namespace QuveloWorld
