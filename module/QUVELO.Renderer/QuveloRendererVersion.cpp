/*
 * Names the build in one line, read from the content's data asset; where that is missing, an
 * instance with default values takes its place.
 */
#include "module/QUVELO.Renderer/QuveloRendererVersion.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_COMPONENT(Quvelo::QuveloRendererVersion, "QuveloRendererVersion", buildDate, sdk, renderer)

namespace Quvelo {

engine::Shared<QuveloRendererVersion> QuveloRendererVersion::Instance() {
    auto own = engine::Resources::Load<QuveloRendererVersion>("QuveloRendererVersion");
    return own ? own : engine::Make<QuveloRendererVersion>();
}

std::string QuveloRendererVersion::ToString() const {
    // Shortens long names; the default "unknown" has exactly seven letters.
    constexpr size_t shown = 7;
    return "SDK : " + sdk.substr(0, shown) + " / RENDERER : " + renderer.substr(0, shown);
}

}  // namespace Quvelo
