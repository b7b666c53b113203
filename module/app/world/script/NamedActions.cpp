/*
 * Gives each listed action variable a function that raises the event of its button, so whatever
 * listens to the button runs without a tap.
 */
#include "module/app/world/script/NamedActions.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_RECORD(QuveloWorld::NamedActions::Named, action, button, needsButton)
ENGINE_COMPONENT(QuveloWorld::NamedActions, "QuveloWorld.NamedActions", actions)

namespace QuveloWorld {

namespace {

// Asks the first button of that name. No such button means no; a button without a gate means yes.
bool LetsPress(const std::string& button) {
    auto all = engine::Scenes::All<WorldButtonBind>();
    auto there = std::ranges::find(all, button, [](auto* each) { return each->Object().name; });
    if (there == all.end()) return false;
    auto* gate = (*there)->Object().Get<IButtonGate>();
    return !gate || gate->LetsPress();
}

}  // namespace

void NamedActions::Init() {
    for (const Named& named : actions) {
        if (!named.action) continue;
        // Copies the name and the flag, and asks about the button at each run, not now, since it
        // may come and go.
        named.action->SetAction(*this, [button = named.button, needsButton = named.needsButton] {
            if (!needsButton || LetsPress(button)) WorldButtonBind::Pressed(button).Raise();
        });
    }
}

}  // namespace QuveloWorld
