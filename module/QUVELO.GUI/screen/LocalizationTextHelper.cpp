/*
 * Fills the label on its own object from the localization table when created. A key that is empty
 * or blank leaves the label's text alone.
 */
#include "module/QUVELO.GUI/screen/LocalizationTextHelper.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_COMPONENT(LocalizationTextHelper, "LocalizationTextHelper", key)

void LocalizationTextHelper::OnCreate() {
    auto* label = Object().Get<engine::Label>();
    if (label && !engine::Text::Trim(key).empty()) label->text = Localization::Get(key);
}
