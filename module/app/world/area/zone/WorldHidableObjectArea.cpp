/*
 * Sets its targets anew from who stands in the zone, at the start and whenever its users change.
 */
#include "module/app/world/area/zone/WorldHidableObjectArea.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldHidableObjectArea, "QuveloWorld.WorldHidableObjectArea", targets,
                 defaultOnOff)

namespace QuveloWorld {

void WorldHidableObjectArea::Refresh() const {
    // With defaultOnOff false, one user gives false != true, so the targets show; with true they
    // hide.
    bool isShown = defaultOnOff != !Users().empty();
    for (const auto& target : targets) {
        if (target) target->SetActive(isShown);
    }
}

}  // namespace QuveloWorld
