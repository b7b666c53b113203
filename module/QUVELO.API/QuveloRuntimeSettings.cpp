#include "module/QUVELO.API/QuveloRuntimeSettings.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_ENUM(SystemLanguage, English, Korean, Japanese, ChineseSimplified, ChineseTraditional, Thai,
            Vietnamese, Indonesian, French, German, Spanish, Portuguese, Russian, Arabic, Turkish,
            Italian, Unknown)
ENGINE_ENUM(QuveloRuntimeSettings::RuntimeServiceMode, REAL, RC, INHOUSE, REAL_DEBUG)
ENGINE_ENUM(QuveloRuntimeSettings::ServiceRegion, Global, China)
ENGINE_COMPONENT(QuveloRuntimeSettings, "QuveloRuntimeSettings", runtimeMode, region, debugMode,
                 urlScheme, logServiceKey, logServiceHost, DefaultLanguage)

namespace {
engine::Global<engine::Shared<QuveloRuntimeSettings>> active;
}

QuveloRuntimeSettings& QuveloRuntimeSettings::Active() {
    if (!*active) *active = engine::Resources::Load<QuveloRuntimeSettings>("settings/runtime");
    if (!*active) *active = engine::Make<QuveloRuntimeSettings>();
    return **active;
}
