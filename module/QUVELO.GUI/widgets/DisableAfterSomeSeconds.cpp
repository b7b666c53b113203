/*
 * Starts a countdown at each enabling that switches off the whole object, not just this component,
 * once `seconds` have passed.
 */
#include "module/QUVELO.GUI/widgets/DisableAfterSomeSeconds.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(DisableAfterSomeSeconds, "DisableAfterSomeSeconds", seconds)

void DisableAfterSomeSeconds::OnEnable() {
    timer_ = engine::After(*this, double(seconds), [this] { Object().SetActive(false); });
}
