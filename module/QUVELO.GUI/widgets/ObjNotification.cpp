/*
 * Puts a copy of `newIcon` under the label at start unless the preference stored under `key` is 1
 * or more. Close removes the copy and stores 1, so later starts show none.
 */
#include "module/QUVELO.GUI/widgets/ObjNotification.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

using engine::UiRect;

ENGINE_COMPONENT(ObjNotification, "ObjNotification", key, newIcon, iconOffset)
ENGINE_CALLS(ObjNotification, Close)

void ObjNotification::OnStart() {
    FitRectByTextSize::OnStart();
    if (!newIcon || NativePreference::GetInt(engine::Key(key)) >= 1) return;
    badge_ = engine::Instantiate(*newIcon, &Object());
    badge_->SetActive(true);
    UiRect::Of(*badge_).SetPosition(iconOffset);
}

void ObjNotification::Close() {
    if (badge_) engine::Destroy(*badge_);
    // Written even if no badge was made, so closing beforehand also keeps it from appearing.
    NativePreference::SetInt(engine::Key(key), 1);
}
