/*
 * Turns a class name and an optional hint into a new copy of a template under a canvas. Make
 * builds the lower-case key, settles the canvas and asks Find. Find fills two maps on first use:
 * templates ready to copy, and paths of those in the folders, which are loaded when first asked
 * for and then kept in the first map.
 */
#include "module/QUVELO.Common/content/TemplateFactory.h"

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"

ENGINE_RECORD(TemplateFactory::Entry, key, template_)
ENGINE_COMPONENT(TemplateFactory, "TemplateFactory", templates, folders)

namespace {
struct State {
    engine::Shared<TemplateFactory> instance;
    engine::Ref<engine::SceneObject> canvas;
    engine::Ref<engine::SceneObject> topCanvas;
};
engine::Global<State> state;
}  // namespace

engine::Ref<engine::SceneObject>& TemplateFactory::templateCanvas() { return state->canvas; }
engine::Ref<engine::SceneObject>& TemplateFactory::templateTopCanvas() { return state->topCanvas; }

TemplateFactory& TemplateFactory::Instance() {
    if (!state->instance) {
        state->instance = engine::Resources::Load<TemplateFactory>("TemplateFactory");
        if (!state->instance) state->instance = engine::Make<TemplateFactory>();
    }
    return *state->instance;
}

engine::Template* TemplateFactory::Find(const std::string& key) {
    // Built once something is registered, so later changes to templates or folders go unnoticed.
    // Keys are lowered here because Make lowers what it looks for.
    if (templateMap_.empty() && paths_.empty()) {
        for (const Entry& entry : templates) {
            if (entry.key.empty() || !entry.template_) continue;
            std::string lower = engine::Text::Lower(entry.key);
            if (!templateMap_.emplace(lower, entry.template_).second) {
                engine::Log::Warning("[TemplateFactory] - " + lower + " is already registered.");
            }
        }
        for (const std::string& folder : folders) {
            for (const std::string& path :
                 engine::Resources::List(folder, typeid(engine::Template))) {
                // Cuts the folder and its slash: "UI/Cards.small" in "UI" becomes "cards.small".
                // emplace keeps the first path for a key, which gives earlier folders precedence.
                paths_.emplace(engine::Text::Lower(path.substr(folder.size() + 1)), path);
            }
        }
    }
    auto found = templateMap_.find(key);
    return found == templateMap_.end() ? FindInFolders(key) : found->second.Get();
}

engine::Template* TemplateFactory::FindInFolders(std::string_view key) {
    // "game.ui.cards::small" becomes "cards.small". Without a dot rfind gives npos, and adding 1
    // wraps to 0, so the whole name stays.
    size_t hint = key.find("::");
    std::string_view type = key.substr(0, hint);
    std::string file(type.substr(type.rfind('.') + 1));
    if (hint != std::string_view::npos) file.append(".").append(key.substr(hint + 2));
    auto path = paths_.find(file);
    if (path == paths_.end()) return nullptr;
    // Kept under the full key, so the next Find skips this search. An empty result is kept too and
    // isn't loaded again.
    auto& loaded = templateMap_[std::string(key)];
    loaded = engine::Resources::Load<engine::Template>(path->second);
    return loaded.Get();
}

engine::SceneObject* TemplateFactory::Make(std::string key, std::string_view hint,
                                           engine::SceneObject* canvas) {
    if (!hint.empty()) key.append("::").append(hint);
    key = engine::Text::Lower(key);
    if (!canvas) canvas = state->canvas.Get();
    if (!canvas) {
        auto* any = engine::Scenes::First<engine::Canvas>();
        canvas = any ? &any->Object() : nullptr;
    }
    if (!canvas) {
        engine::Log::Warning("can't find target template canvas");
        return nullptr;
    }
    engine::Template* original = Instance().Find(key);
    if (!original) {
        engine::Log::Warning("can't found " + key);
        return nullptr;
    }
    return &engine::Instantiate(*original, canvas);
}
