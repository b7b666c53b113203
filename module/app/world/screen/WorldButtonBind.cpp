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

void WorldButtonBind::Press() const { Pressed(button.empty() ? Object().name : button).Raise(); }

void WorldButtonBind::OnCreate() {
    if (auto* widget = Object().Get<engine::Button>()) {
        widget->clicked.Add(*this, [this] { Press(); });
    }
}

}  // namespace QuveloWorld
