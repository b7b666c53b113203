#pragma once

#include <utility>
#include <vector>

#include "engine/graphics/Material.h"

/// Materials that widgets with equal settings share. One ends with its last widget. `Settings` compares with ==
/// and writes itself into a material: `void Apply(engine::Material&) const`.
template <typename Settings>
class MaterialFactory {
public:
    static engine::Shared<engine::Material> Get(const Settings& settings, const char* shader) {
        std::erase_if(*list_, [](const auto& each) { return !each.second; });
        for (const auto& [known, material] : *list_) {
            if (known == settings) return engine::Shared<engine::Material>(material.Get());
        }
        auto material = engine::Make<engine::Material>(shader);
        settings.Apply(*material);
        list_->emplace_back(settings, *material);
        return material;
    }
    static size_t Count() {
        std::erase_if(*list_, [](const auto& each) { return !each.second; });
        return list_->size();
    }

private:
    using List = std::vector<std::pair<Settings, engine::Ref<engine::Material>>>;
    static inline engine::Global<List> list_;
};
