#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Json.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class FieldReader;

/// A tree of objects from a ".template" or ".scene" file. It gets no hooks and can be searched; copies of
/// it live.
class Template : public Asset {
public:
    explicit Template(SceneObject& root) : root_(root) {}
    ~Template() override;

    SceneObject& Root() const { return *root_; }

    /// Reads the file's text; the error tells every mistake with its path.
    static Result<Shared<Template>> Read(std::string_view text, class AssetSource& source);

private:
    Ref<SceneObject> root_;
};

SceneObject& Instantiate(const Template& original, SceneObject* parent = nullptr,
                         Keep keep = Keep::Local,
                         const std::function<void(SceneObject&)>& setup = nullptr);

/// A key of objects in templates that belongs to a higher folder, like "rect". Before `main`, as a
/// static variable.
struct TemplateKey {
    using Read = void (*)(SceneObject& object, const Json& value, FieldReader& reader);
    TemplateKey(std::string_view key, Read read);
};

}  // namespace engine
