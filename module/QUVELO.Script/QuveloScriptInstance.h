#pragma once

#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/physics/Body.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/ScriptValue.h"
#include "module/QUVELO.Script/JavascriptAsset.h"

namespace QUVELO::Script {

/// What a scene sets on a script: a value, or things of the scene. The script's annotation says which kind.
struct QuveloScriptProperty {
    std::string name;
    engine::Json value;
    engine::Ref<engine::SceneObject> object;
    std::vector<engine::Ref<engine::SceneObject>> objects;
};

/// A script at work on its object. What its class has of these is called: `start()`, `update(seconds)` in each frame,
/// `enter(collider)` and `leave(collider)` when shapes pass into its object's, `end()`.
class QuveloScriptInstance : public engine::Component, public engine::OverlapListener {
public:
    engine::Shared<JavascriptAsset> script;
    std::vector<QuveloScriptProperty> properties;

    std::string Name() const;
    /// With the values of the properties that it mentions as "{name}"; "-" for one without.
    std::string Description() const;
    /// As the script sees it; empty for an unknown one.
    engine::ScriptValue Property(std::string_view name) const;

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnOverlapBegin(engine::Collider& other) override;
    void OnOverlapEnd(engine::Collider& other) override;

private:
    /// Null before its script has begun.
    class QuveloScriptContextComponent* Context() const;

    bool begun_ = false;
};

}  // namespace QUVELO::Script
