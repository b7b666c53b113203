#include "module/QUVELO.Script/ScriptScene.h"

#include <algorithm>
#include <string_view>

#include "engine/base/Type.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Edits.h"
#include "module/QUVELO.Script/QuveloScriptInstance.h"

namespace QUVELO::Script {

namespace {

/// Of the engine: nothing that hears all fingers or takes texts and sounds from the user.
constexpr std::string_view ofEngine[] = {
    "Body",        "Button",       "Camera",        "Canvas",     "ClipPlayer",  "Collider",
    "Constraint",  "EventLink",    "Fade",          "Fitter",     "GridLayout",  "Humanoid",
    "Label",       "Light",        "LayoutElement", "LineLayout", "Mask",        "Model",
    "MotionGraph", "MotionPlayer", "Particles",     "Picture",    "ScrollView",  "SkinnedModel",
    "Slider",      "SoundSource",  "StillThings",   "Toggle",     "ToggleGroup", "UiRect",
    "VideoPlayer", "Widget"};

}  // namespace

bool IsOfWorlds(const std::type_info& type) {
    // As the compiler writes namespaces.
    if (!std::string_view(type.name()).starts_with("N6engine")) return false;
    const engine::Type* known = engine::Type::Find(type);
    return known && std::ranges::count(ofEngine, known->ShortName()) > 0;
}

engine::Result<> CheckScene(engine::SceneObject& scene, int mostCameras) {
    int cameras = 0;
    std::string fault;
    scene.Walk([&](engine::SceneObject& object) {
        for (const engine::Component* component : object.Components()) {
            if (engine::Edits::IsNote(*component)) continue;
            const std::type_info& type = typeid(*component);
            const auto* camera = dynamic_cast<const engine::Camera*>(component);
            const bool isOneTooMany = camera && !camera->target && ++cameras > mostCameras;
            if (!isOneTooMany && (IsOfWorlds(type) || type == typeid(QuveloScriptInstance)))
                continue;
            fault = object.Path() + ": may not hold " + (isOneTooMany ? "another " : "a ") +
                    std::string(engine::Type::Find(type)->Name());
        }
    });
    if (!fault.empty()) return engine::Error{fault};
    return engine::Nothing();
}

}  // namespace QUVELO::Script
