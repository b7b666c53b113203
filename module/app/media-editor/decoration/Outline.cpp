/*
 * Draws the opaque parts of all models below its object once more, with a line material in place
 * of their own. Gathering fills a list of visible parts and hands out each part's index as the
 * item number; drawing looks the part up by that number. So the list has to stay as it is from
 * gathering to drawing.
 */
#include "module/app/media-editor/decoration/Outline.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO/photo/QuveloBooth.h"

ENGINE_COMPONENT(Outline, "Outline")

using engine::Model;

void Outline::Show(engine::SceneObject& object, bool isShown) {
    if (isShown) {
        object.GetOrAdd<Outline>().SetEnabled(true);
    } else if (auto* outline = object.Get<Outline>()) {
        outline->SetEnabled(false);
    }
}

/// Avatars are lent to a booth, and stay elsewhere in the scene.
std::vector<Model*> Outline::Models() const {
    std::vector<Model*> models = Object().GetAllBelow<Model>();
    const auto* booth = Object().GetBelow<Quvelo::QuveloBooth>();
    for (size_t i = 0; booth && i < booth->PlaceCount(); ++i) {
        const Quvelo::QuveloContext* avatar = booth->Avatar(i);
        if (!avatar) continue;
        std::ranges::copy(avatar->Object().GetAllBelow<Model>(), std::back_inserter(models));
    }
    return models;
}

void Outline::OnGather(const engine::View& view, engine::DrawList& list) {
    parts_.clear();
    for (Model* model : Models()) {
        bool isSeen = model->Enabled() && model->mesh &&
                      (view.layers >> model->Object().Layer() & 1) && view.Sees(model->Box());
        // Materials and mesh parts may differ in number; the smaller one keeps both indexes in
        // range.
        size_t count =
            isSeen ? std::min(model->materials.size(), model->mesh->Read().parts.size()) : 0;
        for (size_t i = 0; i < count; ++i) {
            const auto& material = model->materials[i];
            if (!material || material->Queue() >= engine::Queue::Transparent) continue;
            list.Add(*this, uint32_t(parts_.size()), line_->Queue(), model->Box().center);
            parts_.push_back({model, i});
        }
    }
}

void Outline::OnDraw(uint32_t item) {
    auto [model, part] = parts_[item];
    // The model draws with whatever its slot holds, so the line is lent for this one call and the
    // model's own material goes back after it.
    auto own = std::exchange(model->materials[part], line_);
    model->OnDraw(uint32_t(part));
    model->materials[part] = std::move(own);
}
