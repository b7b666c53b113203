/*
 * Finds the application's build settings among the content's resources and keeps them, so that
 * later calls return the same object without loading.
 */
#include "module/QUVELO.API/QuveloPlayerBuildSettings.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_RECORD(QuveloPlayerBuildSettings::iOSSettings, appleDeveloperTeamID)
ENGINE_COMPONENT(QuveloPlayerBuildSettings, "QuveloPlayerBuildSettings", BundleIdentifier,
                 Environment, CompanyName, ProductName, DisplayName, Icon, iOS, Settings, guid)

namespace {
engine::Global<engine::Shared<QuveloPlayerBuildSettings>> active;
}

engine::Shared<QuveloPlayerBuildSettings> QuveloPlayerBuildSettings::Active() {
    // As long as none has been found, nothing is kept and the next call searches again.
    if (*active) return *active;
    // Files of other types are none.
    for (auto& settings : engine::Resources::LoadAll<QuveloPlayerBuildSettings>("settings")) {
        // Only the first is taken; the check keeps later ones from replacing it.
        if (!*active) *active = std::move(settings);
    }
    return *active;
}
