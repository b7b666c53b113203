/*
 * Turns scene objects into JSON by recursion: WriteObject writes one object, hands its components
 * to WriteComponent and calls itself for the children. Both entry functions make one Defaults and
 * pass it through their whole walk, so a bare component of a type is asked for once per walk and
 * is the measure for each component of that type.
 */
#include "engine/scene/Tree.h"

#include <map>

#include "engine/base/Record.h"
#include "engine/scene/Life.h"

namespace engine {

using detail::Life;

namespace {

/// What a new one of each type has.
class Defaults {
public:
    ~Defaults() { Life::End(shelf_); }
    const Json& Of(const std::type_info& type, std::string_view name) {
        // The entry is there before the component is made, so a type for which AddBare gives
        // nothing isn't tried again in this walk.
        auto [entry, isNew] = of_.try_emplace(&type);
        if (!isNew) return entry->second;
        if (const Component* made = Life::AddBare(shelf_, name)) {
            entry->second = Fields(*made);
        }
        return entry->second;
    }
    static Json Fields(const Component& component) {
        // The cast to void gives the start of the whole object, which fits the dynamic type from
        // typeid; `&component` alone may point into its middle.
        return WriteFields(typeid(component), dynamic_cast<const void*>(&component),
                           JsonStyle::Plain);
    }

private:
    SceneObject& shelf_ = Life::MakeOnShelf("", nullptr);
    std::map<const std::type_info*, Json> of_;
};

Json WriteComponent(const Component& component, Defaults& defaults) {
    const Type* type = Type::Find(typeid(component));
    Json json = Json::Object();
    json.Set("type", type ? type->ShortName() : "");
    if (!component.Enabled()) json.Set("enabled", false);
    if (!type) return json;
    const Json& usual = defaults.Of(typeid(component), type->Name());
    for (auto [name, value] : Defaults::Fields(component).Members()) {
        // Values are compared by their written text. Missing and empty ones are left out whatever
        // a new component has.
        if (value.Missing() || value.Empty() || value.Write() == usual[name].Write()) continue;
        json.Set(name, value);
    }
    return json;
}

Json WriteObject(const SceneObject& object, Defaults& defaults) {
    Json json = Json::Object();
    json.Set("path", object.Path());
    if (!object.Active()) json.Set("active", false);
    if (!object.tag.empty()) json.Set("tag", object.tag);
    json.Set("stands", ToJson(object.Position()));
    Json components = Json::List();
    for (const Component* component : object.Components()) {
        components.Add(WriteComponent(*component, defaults));
    }
    if (components.Size() > 0) json.Set("components", components);
    Json children = Json::List();
    for (size_t i = 0; i < object.ChildCount(); ++i) {
        children.Add(WriteObject(object.Child(i), defaults));
    }
    if (children.Size() > 0) json.Set("children", children);
    return json;
}

}  // namespace

Json WriteTree(const SceneObject& root) {
    Defaults defaults;
    return WriteObject(root, defaults);
}

Json WriteScenes() {
    Defaults defaults;
    Json scenes = Json::Object();
    for (uint32_t id : Life::SceneIds()) {
        const detail::SceneRecord* scene = Life::FindScene(id);
        // The shelf is where Defaults has its bare components made, so it is left out of the
        // answer.
        if (!scene || id == Life::ShelfScene()) continue;
        Json roots = Json::List();
        for (const SceneObject* root : scene->roots) roots.Add(WriteObject(*root, defaults));
        scenes.Set(scene->name, roots);
    }
    return scenes;
}

}  // namespace engine
