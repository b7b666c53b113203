#include "engine/base/DiskRoom.h"
#include "engine/base/Preferences.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"

namespace {

engine::Global<bool> isTold;

/// Settings are saved all the time: one reads it once, unless whoever wanted them on the disk has just said it.
void Tell() {
    if (*isTold || Toast::IsAnyToastShowing()) return;
    Toast* toast = Toast::Show(Toast::Type::Warning, Localization::Get("COMMON_FULL_UNSAVED"));
    if (!toast) return;
    toast->duration = 4;
    *isTold = true;
}

const engine::AtStart install([] {
    engine::Preferences::Unsaved().Add(engine::Always(), [](const engine::Error& why) {
        if (engine::DiskRoom::IsMissing(why)) engine::After(engine::Always(), 1, Tell);
    });
});

}  // namespace
