#include "module/app/world/script/NamedActions.h"

#include "engine/base/Record.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_RECORD(QuveloWorld::NamedActions::Named, action, button)
ENGINE_COMPONENT(QuveloWorld::NamedActions, "QuveloWorld.NamedActions", actions)

namespace QuveloWorld {

void NamedActions::Init() {
    for (const Named& named : actions) {
        if (!named.action) continue;
        named.action->SetAction(
            *this, [button = named.button] { WorldButtonBind::Pressed(button).Raise(); });
    }
}

}  // namespace QuveloWorld
