#include "module/QUVELO.Common/base/Singleton.h"

#include <unordered_map>

namespace VezeZurozu::Net {

namespace {
engine::Global<std::unordered_map<std::string, engine::Ref<engine::Component>>> caches;
}

engine::SceneObject& SingletonObject() {
    if (engine::SceneObject* present = engine::Scenes::Find("Singleton")) return *present;
    auto& object = engine::SceneObject::Create("Singleton");
    object.Survive();
    return object;
}

engine::Component* FindObjects::Get(const std::string& name) {
    auto found = caches->find(name);
    return found == caches->end() ? nullptr : found->second.Get();
}

void FindObjects::Register(engine::Component& component) {
    // What it is, not what was asked for: callers by name know the scene's own class.
    const engine::Type* type = engine::Type::Find(typeid(component));
    if (type) (*caches)[std::string(type->ShortName())] = component;
}

}  // namespace VezeZurozu::Net
