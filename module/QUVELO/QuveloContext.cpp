/*
 * Keeps an avatar looking as its Metadata says. OnCreate marks everything dirty and asks for the
 * base model, and Build makes the body from it. From then on OnLateFrame lets PrepareAssets load
 * what is missing and, once nothing is on its way, applies clothes, makeup, shapes and
 * deformations in one go, so a half-changed avatar isn't shown. The bone modifiers run at the end
 * of each late frame and are restored in the next OnFrame.
 */
#include "module/QUVELO/QuveloContext.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_COMPONENT(Quvelo::QuveloContext, "Quvelo.QuveloContext", userId)

namespace Quvelo {

using engine::SceneObject;
using engine::SkinnedModel;
using AssetType = QuveloAssetRequest::AssetType;
using Customizer = QuveloCustomizerFlag;
using Flag = QuveloPropertyFlag;
using State = QuveloMetadata::AssetPrepareState;
using enum QuveloPropertyFlag;

// --- The body --------------------------------------------------------------------------------------

QuveloContext& QuveloContext::Create(SceneObject* parent, QuveloMetadata description,
                                     TextureQuality quality) {
    auto& object = parent ? SceneObject::Create("QuveloContext", *parent)
                          : SceneObject::Create("QuveloContext");
    return object.Add<QuveloContext>([&](QuveloContext& made) {
        made.Metadata = std::move(description);
        made.quality_ = quality;
    });
}

void QuveloContext::OnCreate() {
    // With everything dirty, the first round goes through all properties and not just those
    // changed later.
    Metadata.SetAllDirty();
    QuveloBaseModel::Load().Then(
        *this, [this](const engine::Result<const QuveloBaseModel*>& model) {
            if (model) return Build(**model);
            engine::Log::Error("an avatar has no body: " + model.Error().text);
        });
}

// Until this has run renderer_ is null, which makes OnLateFrame and ApplyFacialExpressions return
// early.
void QuveloContext::Build(const QuveloBaseModel& model) {
    model_ = &model;
    SceneObject& body = engine::Instantiate(*model.model, &Object());
    // The avatar may have been moved to another layer while the model was loading.
    body.SetLayers(Object().Layer());
    animator_ = body.Add<engine::ClipPlayer>();
    renderer_ = *body.GetBelow<SkinnedModel>(true);
    // The template's mesh gives way to the model's copy, which has the blend shapes that
    // FindShape's indexes refer to.
    renderer_->mesh = model.mesh;
    // Hidden until OnLateFrame has dressed it for the first time.
    renderer_->SetEnabled(false);
    for (const auto& bone : renderer_->bones) {
        if (bone) bones_.emplace(bone->name, bone);
    }
    // The quality's number divides the size: 2 would give a texture of 1024.
    skin_ = std::make_unique<QuveloTextureCustomizer>(model, 2048 / int(quality_));
    renderer_->Own(0).SetTexture("_MainTex", skin_->MixedTexture());
}

void QuveloContext::SetVisible(bool isVisible) {
    // The wish is kept even if the avatar isn't ready. OnLateFrame calls this again after each
    // change, which also reaches the models of new clothes.
    isVisible_ = isVisible;
    for (SkinnedModel* model : Object().GetAllBelow<SkinnedModel>(true)) {
        model->SetEnabled(isVisible && isReady_);
    }
}

// Gives null for a name that the body doesn't have.
SceneObject* QuveloContext::Bone(const std::string& name) const {
    auto found = bones_.find(name);
    return found == bones_.end() ? nullptr : found->second.Get();
}

// --- What it needs ---------------------------------------------------------------------------------

bool QuveloContext::IsContentLoading() const {
    // Stays true until the model is there, the requests are answered and the changes have been
    // applied.
    return !model_ || loading_ > 0 || Metadata.hasDirty();
}

void QuveloContext::UseDefaultCloth(Flag flag) {
    // Needs model_, which Build has set before OnLateFrame gets as far as PrepareAssets.
    const auto& content = flag == ClothesTop ? model_->defaultTop : model_->defaultBottom;
    Metadata.loadedAssets[flag] = {.asset = content};
    Metadata.assetStates[flag] = State::Ready;
}

void QuveloContext::Request(Flag flag, const std::string& path) {
    const auto* attribute = QuveloPropertyFlags::Attribute(flag);
    if (!attribute) return;
    AssetType type = attribute->AssetType();
    // Just plain textures are made smaller, to half for Fast and to a quarter for VeryFast.
    if (type == AssetType::Texture && quality_ == TextureQuality::Fast)
        type = AssetType::HalfTexture;
    if (type == AssetType::Texture && quality_ == TextureQuality::VeryFast) {
        type = AssetType::QuadTexture;
    }
    // Raised before the request is made, so that the count is right even if the answer comes at
    // once.
    ++loading_;
    QuveloAssetRequest::Create(path, type).Then(*this, [this, flag, path](const Result& result) {
        // Counted down for outdated answers too, which Receive then drops; otherwise PrepareAssets
        // would wait for them without end.
        --loading_;
        Receive(flag, path, result);
    });
}

void QuveloContext::Receive(Flag flag, const std::string& path, const Result& result) {
    // Something else was chosen meanwhile.
    if (Metadata.Get(flag) != path || Metadata.assetStates[flag] != State::Progressing) return;
    // Set after a failure as well, so that the same path isn't asked for again and again.
    Metadata.assetStates[flag] = State::Ready;
    if (result && *result) {
        Metadata.loadedAssets[flag] = *result;
    } else if (flag == ClothesTop || flag == ClothesBottom) {
        UseDefaultCloth(flag);
    } else if (flag == ClothesDress) {
        // A dress covers both places, so a failed one is replaced by a top and a bottom.
        UseDefaultCloth(ClothesTop);
        UseDefaultCloth(ClothesBottom);
    }
}

// Tells whether everything is there. It is called each late frame and begins nothing new while
// requests are open, so a property changed meanwhile waits for the next round.
bool QuveloContext::PrepareAssets() {
    if (loading_ > 0) return false;
    if (!Metadata.hasDirty()) return true;
    bool hasDress = !Metadata.Get(ClothesDress).empty();
    for (Flag flag : Metadata.GetDirtyFlags()) {
        // Passes over what an earlier round has already asked for or finished.
        if (Metadata.assetStates[flag] != State::NotYet) continue;
        const std::string& usual = QuveloMetadata::Default().Get(flag);
        // An empty property takes the default description's value, if that has one.
        if (Metadata.Get(flag).empty() && !usual.empty()) Metadata.Set(flag, usual);
        std::string path = Metadata.Get(flag);
        if (!path.empty()) {
            // Must come before Request, since Receive drops answers for properties that aren't
            // Progressing.
            Metadata.assetStates[flag] = State::Progressing;
            Request(flag, path);
        } else if (!hasDress && (flag == ClothesTop || flag == ClothesBottom)) {
            UseDefaultCloth(flag);
        } else {
            // Nothing was chosen and there is no default, so there is nothing to wait for.
            Metadata.assetStates[flag] = State::Ready;
        }
    }
    // If no request was needed, or all were answered at once, the avatar can be dressed in this
    // same frame.
    return loading_ == 0;
}

// --- Following the description ---------------------------------------------------------------------

void QuveloContext::OnFrame() { modifiers_.Restore(); }

void QuveloContext::OnLateFrame() {
    if (!renderer_) return;
    bool hasChanged =
        Metadata.hasDirty() || Metadata.BlendShapeIsDirty() || Metadata.DeformationIsDirty;
    // Changed shapes and deformations wait for open requests too, so that they appear together
    // with the new clothes.
    if (PrepareAssets() && hasChanged) {
        if (Metadata.hasDirty()) Dress();
        ApplyShapes();
        ApplyDeformations();
        // Comes after Dress, which still goes through the dirty flags.
        Metadata.Update();
        isReady_ = true;
        SetVisible(isVisible_);
    }
    // Runs in unchanged frames too, because OnFrame restores the bones each time.
    modifiers_.Execute();
}

void QuveloContext::Dress() {
    Metadata.UpdateExcludeProperties();
    bool hasMakeup = false;
    for (Flag flag : Metadata.GetDirtyFlags()) {
        const auto* attribute = QuveloPropertyFlags::Attribute(flag);
        if (!attribute) continue;
        if (attribute->AssetType() == AssetType::ObjectTemplate) ChangeWearable(flag);
        hasMakeup |= attribute->group == QuveloPropertyGroupFlag::Makeup;
    }
    // Mixing covers all layers, so it is done once however many makeup properties have changed.
    if (hasMakeup) skin_->Update(Metadata);
}

void QuveloContext::ChangeWearable(Flag flag) {
    auto& worn = wearables_[flag];
    const auto& asset = Metadata.loadedAssets[flag];
    const std::string& value = Metadata.Get(flag);
    auto content = asset.Get<engine::Template>();
    // The same description means the same piece, which is kept and not built anew.
    bool isSame = worn && content && worn->Description() == value;
    // The old piece goes before its successor is made, and also when nothing replaces it.
    if (!isSame) worn.reset();
    if (!content) return;
    if (!isSame) {
        worn = std::make_unique<QuveloWearable>(*content, asset, value, *renderer_, bones_);
    }
    // Done for a kept piece as well, since the colour can change while the hair stays the same.
    if (flag == Hair) worn->ChangeColor(Metadata.GetColor(flag));
}

void QuveloContext::ApplyShapes() {
    for (const auto& item : Metadata.BlendShapes) {
        int shape = model_->FindShape(item.name);
        // The description counts from 0 to 1 and the renderer in percent: 0.25 becomes 25. Names
        // that the model doesn't know are passed over.
        if (shape >= 0) renderer_->SetShapeWeight(size_t(shape), item.value * 100);
    }
    for (const auto& worn : wearables_) {
        // The clothes take their weights from the body, so they come after it.
        if (worn) worn->FollowShapes(*renderer_);
    }
}

void QuveloContext::ApplyFacialExpressions(
    const std::vector<QuveloMetadata::BlendShapeItem>& shapes) {
    if (!renderer_) return;
    auto weigh = [this](const std::string& name, float weight) {
        int shape = model_->FindShape(name);
        if (shape >= 0) renderer_->SetShapeWeight(size_t(shape), weight);
    };
    // Sets the range from BrowDownLeft up to, but without, FaceLong to zero first, so that shapes
    // missing from the new expression don't keep their old weight. This relies on the order of the
    // enum.
    for (auto shape = int(QuveloBlendShapes::BrowDownLeft);
         shape < int(QuveloBlendShapes::FaceLong); ++shape) {
        weigh(engine::Text::Lower(engine::EnumName(QuveloBlendShapes(shape))), 0);
    }
    for (const auto& item : shapes) weigh(item.name, item.value * 100);
}

void QuveloContext::ApplyDeformations() {
    // The list is built anew each time; without this, earlier deformations would stay attached
    // beside the new ones.
    modifiers_.Clear();
    for (const auto& item : Metadata.ApplyIgnoreRootTransform(Metadata.Deformations)) {
        SceneObject* bone = item.IsRoot() ? &Object() : Bone(item.name);
        if (!bone || item.IsIdentity()) continue;
        QuveloModifierContext::Expression expression;
        // For the root just rotation and scale are used, so a description can't move the avatar
        // from its place.
        if (!item.IsRoot()) expression.position = {item.positionX, item.positionY, item.positionZ};
        expression.rotation = engine::FromAngles({item.rotationX, item.rotationY, item.rotationZ});
        expression.scale = {item.scaleX, item.scaleY, item.scaleZ};
        modifiers_.AttachTransform(*bone, expression);
    }
}

}  // namespace Quvelo
