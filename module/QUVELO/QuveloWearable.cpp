#include "module/QUVELO/QuveloWearable.h"

#include "engine/base/Text.h"

namespace Quvelo {

using engine::SceneObject;
using engine::SkinnedModel;

QuveloWearable::QuveloWearable(const engine::Template& content,
                               QuveloAssetRequest::RequestResult asset, std::string description,
                               SkinnedModel& body, const Bones& bones)
    : description_(std::move(description)), asset_(std::move(asset)) {
    SceneObject& owner = engine::Instantiate(content, body.Object().Parent());
    owner_ = owner;
    owner.SetLayers(body.Object().Layer());
    // What has bones of its own only, like glasses, sits on the head.
    bool isOnHead = true;
    for (SkinnedModel* model : owner.GetAllBelow<SkinnedModel>(true)) {
        for (const auto& bone : model->bones) isOnHead &= bone && !bones.contains(bone->name);
    }
    auto head = bones.find("head");
    if (isOnHead && head != bones.end()) owner.SetParent(head->second.Get(), engine::Keep::Local);
    for (SkinnedModel* model : owner.GetAllBelow<SkinnedModel>(true)) {
        if (!isOnHead) Bind(*model, body, bones);
    }
}

QuveloWearable::~QuveloWearable() {
    for (const auto& bone : extra_) {
        if (bone) engine::Destroy(*bone);
    }
    if (!owner_) return;
    owner_->SetActive(false);
    engine::Destroy(*owner_);
}

void QuveloWearable::Bind(SkinnedModel& model, const SkinnedModel& body, const Bones& bones) {
    for (auto& bone : model.bones) {
        if (!bone) continue;
        if (auto own = bones.find(bone->name); own != bones.end()) {
            bone = own->second;
        } else if (SceneObject* parent = bone->Parent()) {
            auto above = bones.find(parent->name);
            if (above == bones.end()) continue;
            bone->SetParent(above->second.Get(), engine::Keep::Local);
            extra_.push_back(bone);
        }
    }
    model.root = body.root;
    for (size_t i = 0; model.mesh && i < model.mesh->ShapeCount(); ++i) {
        int shape = body.mesh->FindShape(model.mesh->ShapeAt(i).name);
        if (shape >= 0) followers_.push_back({engine::Ref(model), i, size_t(shape)});
    }
}

void QuveloWearable::ChangeColor(engine::Color color) {
    if (!owner_) return;
    for (SkinnedModel* model : owner_->GetAllBelow<SkinnedModel>(true)) {
        for (size_t part = 0; part < model->materials.size(); ++part) {
            const auto& material = model->materials[part];
            if (!material || engine::Text::Lower(material->name).contains("nocolor")) continue;
            model->Own(part).SetColor("_Color", color);
        }
    }
}

void QuveloWearable::FollowShapes(const SkinnedModel& body) {
    for (const Follower& each : followers_) {
        if (each.model) each.model->SetShapeWeight(each.shape, body.ShapeWeight(each.bodyShape));
    }
}

}  // namespace Quvelo
