#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Type.h"
#include "engine/scene/DataAsset.h"
#include "engine/scene/Template.h"

/// The templates of screens and dialogs, by the component that they carry and a hint.
class TemplateFactory : public engine::DataAsset {
public:
    struct Entry {
        std::string key;
        engine::Shared<engine::Template> template_;
    };
    std::vector<Entry> templates;
    /// Each template right inside these folders is found by its class, without namespace: "CardsController";
    /// "CardsController.small" has the hint "small". `templates` come first, then the folders in their order.
    std::vector<std::string> folders;

    /// From the content's "TemplateFactory"; without one it is empty.
    static TemplateFactory& Instance();
    /// Where new screens and new toasts go.
    static engine::Ref<engine::SceneObject>& templateCanvas();
    static engine::Ref<engine::SceneObject>& templateTopCanvas();

    /// A new one at the end of the canvas, or of the usual one. Null, with a warning, when there is no such
    /// template or no canvas.
    template <typename T>
    static T* Instantiate(std::string_view hint = {}, engine::SceneObject* canvas = nullptr) {
        engine::SceneObject* made = Make(std::string(engine::NameOf<T>()), hint, canvas);
        return made ? made->Get<T>() : nullptr;
    }

    /// The same by the class's name, for whoever must not know the class.
    static engine::SceneObject* Instantiate(std::string_view name,
                                            engine::SceneObject* canvas = nullptr) {
        return Make(std::string(name), {}, canvas);
    }

private:
    static engine::SceneObject* Make(std::string key, std::string_view hint,
                                     engine::SceneObject* canvas);
    engine::Template* Find(const std::string& key);
    engine::Template* FindInFolders(std::string_view key);

    std::map<std::string, engine::Shared<engine::Template>> templateMap_;
    std::map<std::string, std::string> paths_;  // of those in the folders, by key
};
