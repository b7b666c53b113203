/*
 * Dresses an avatar in one loaded item and keeps it in step with the body. Create builds the
 * object and then initializes it: the template is instantiated on the body or the head, its
 * materials are coloured, its bones are swapped for the body's and its shapes are matched by name.
 * Later the modifier context collects from it what has to follow the body, and the destructor
 * removes what was added to the figure. The body must be there first, since its animator and
 * renderer are used without a check.
 */
#include "module/QUVELO/QuveloWearable.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "module/QUVELO/QuveloContext.h"
#include "module/QUVELO/QuveloGlasses.h"

namespace Quvelo {

using engine::Matrix4;
using engine::Ref;
using engine::SceneObject;
using engine::SkinnedModel;
using engine::Text;
using engine::Vector3;

namespace {

bool IsOnHead(QuveloPropertyFlag flag) {
    const auto* attribute = QuveloPropertyFlags::Attribute(flag);
    return flag == QuveloPropertyFlag::ClothesGlasses ||
           (attribute && attribute->customizer == QuveloCustomizerFlag::Headwear);
}

bool HasPlayerBelow(const SceneObject& object) {
    return object.GetBelow<engine::MotionPlayer>(true) || object.GetBelow<engine::ClipPlayer>(true);
}

/// Removes the copies of the body's bones that nothing uses any more. Whether all of the object went.
bool Prune(SceneObject& object, const std::set<const SceneObject*>& used) {
    // An object stays if it is used, has components or has a child that stays. In a chain A, B, C
    // with just B used, C goes while A and B remain. The children are visited even when the answer
    // is known, so that unused branches below a used object go as well.
    bool isUsed = used.contains(&object) || !object.Components().empty();
    for (const auto& child : object.Children()) isUsed |= !Prune(*child, used);
    if (!isUsed) engine::DestroyNow(object);
    return !isUsed;
}

}  // namespace

// --- Making it -------------------------------------------------------------------------------------

std::unique_ptr<QuveloWearable> QuveloWearable::Create(QuveloContext& context,
                                                       QuveloPropertyFlag flag,
                                                       QuveloAssetRequest::RequestResult asset) {
    std::unique_ptr<QuveloWearable> made;
    if (flag == QuveloPropertyFlag::ClothesGlasses) {
        made = std::make_unique<QuveloGlasses>(context, flag, std::move(asset));
    } else {
        made.reset(new QuveloWearable(context, flag, std::move(asset)));
    }
    // Done after construction, so that for glasses the derived part exists already. If it throws,
    // the destructor still removes what has been put on the avatar.
    made->Initialize();
    return made;
}

QuveloWearable::QuveloWearable(QuveloContext& context, QuveloPropertyFlag flag,
                               QuveloAssetRequest::RequestResult asset)
    : context_(context), flag_(flag), asset_(std::move(asset)) {}

QuveloWearable::~QuveloWearable() {
    // These hang on the body's skeleton and wouldn't go with the owner. A bone may already be
    // gone, for example together with the body.
    for (const auto& bone : extraBones_) {
        if (bone) engine::DestroyNow(*bone);
    }
    if (owner_) engine::DestroyNow(*owner_);
}

void QuveloWearable::Initialize() {
    auto content = asset_.Get<engine::Template>();
    if (!content) throw std::invalid_argument("it is nothing to wear");
    SceneObject& body = context_.Animator()->Object();
    // Glasses and headwear hang on the head bone and move with it; without such a bone they hang
    // on the body like the rest.
    SceneObject* head = IsOnHead(flag_) ? context_.Bone("head") : nullptr;
    SceneObject& owner = engine::Instantiate(*content, head ? head : &body);
    owner_ = owner;
    // Replaces the placement that came with the template, so that the parent alone decides where
    // it is.
    LocalPose().Put(owner);
    owner.SetLayers(context_.Object().Layer());

    QuveloExtraValue extra;
    // Unreadable extras cost no more than a warning; the item is still worn.
    if (auto read = extra.LoadFromSpriteHolder(owner.Get<QuveloSpriteHolder>()); !read) {
        engine::Log::Warning(owner.name + ": " + read.Error().text);
    }
    extra_ = std::move(extra.Value);

    // Materials are set up for the models below the owner, but bones and shapes just for the one
    // that FindRenderer picks.
    for (SkinnedModel* model : owner.GetAllBelow<SkinnedModel>(true)) InitializeMaterials(*model);
    renderer_ = FindRenderer();
    if (!renderer_ || !renderer_->mesh) return;
    if (!renderer_->bones.empty()) InitializeBones();
    InitializeShapes();
}

SkinnedModel* QuveloWearable::FindRenderer() { return owner_->GetBelow<SkinnedModel>(true); }

void QuveloWearable::InitializeMaterials(SkinnedModel& model) {
    for (size_t part = 0; part < model.materials.size(); ++part) {
        if (!model.materials[part]) continue;
        std::string name = Text::Lower(model.materials[part]->name);
        if (name == "skin") {
            // Shares the body's first material, so bare skin on the item looks like the avatar's.
            // This throws if the body has no material.
            model.materials[part] = context_.Renderer()->materials.at(0);
        } else if (name == "hair") {
            // The handle is taken after Own, so that a colour goes to the material that belongs to
            // this model.
            model.Own(part);
            // For a hairstyle, names decide: "Hair" lands in this list, "Strands" among the
            // changeable ones, and "Hair_NoColor" in neither, as it isn't exactly "hair" and
            // contains "nocolor".
            hair_.push_back(model.materials[part]);
        } else if (flag_ == QuveloPropertyFlag::Hair && !name.contains("nocolor")) {
            model.Own(part);
            changeable_.push_back(model.materials[part]);
        }
    }
    ChangeColor(context_.Metadata.GetColor(flag_));
    ChangeHairColor(context_.Metadata.GetColor(QuveloPropertyFlag::Hair));
}

void QuveloWearable::InitializeBones() {
    SceneObject& owner = *owner_;
    SkinnedModel& model = *renderer_;
    bool isAnimated = HasPlayerBelow(owner);
    std::set<const SceneObject*> used;
    for (auto& bone : model.bones) {
        if (!bone || &*bone == &owner) continue;
        if (SceneObject* own = context_.Bone(bone->name)) {
            // Replaced in place, so the bone keeps its index in the model, which the mesh's
            // weights refer to.
            bone = *own;
            continue;
        }
        // A bone that the body lacks moves to the body's counterpart of its parent. In a copied
        // chain spine, tail1, tail2, where the body has just the spine, tail1 is moved and tail2
        // goes along below it. An item with a player below it keeps its bones under its own owner.
        SceneObject* above = bone->Parent() ? context_.Bone(bone->Parent()->name) : nullptr;
        if (!isAnimated && above) {
            bone->SetParent(above, engine::Keep::Local);
            extraBones_.push_back(bone);
        }
        used.insert(&*bone);
    }
    // Before pruning, which may destroy the copy that the root still points to.
    if (model.root && context_.Bone(model.root->name))
        model.root = *context_.Bone(model.root->name);
    // The owner survives this, since the renderer is a component on it or below it.
    if (!isAnimated) Prune(owner, used);
}

void QuveloWearable::InitializeShapes() {
    const engine::Mesh& mesh = *renderer_->mesh;
    for (size_t i = 0; i < mesh.ShapeCount(); ++i) {
        // A negative number means that the body has no shape of this name; the item's shape then
        // keeps its own weight.
        int bodyShape = context_.Renderer()->mesh->FindShape(mesh.ShapeAt(i).name);
        if (bodyShape >= 0) followers_.push_back({i, bodyShape});
    }
}

// --- Colours ---------------------------------------------------------------------------------------

void QuveloWearable::ChangeColor(engine::Color color) {
    for (const auto& material : changeable_) material->SetColor("_Color", color);
}
void QuveloWearable::ChangeHairColor(engine::Color color) {
    for (const auto& material : hair_) material->SetColor("_Color", color);
}

// --- Going along with the body ---------------------------------------------------------------------

void QuveloWearable::ApplyModifier(QuveloModifierContext& modifiers) {
    // Just hands over what to change; the bones are moved when the modifier context is executed.
    // Bones and joints are passed on even if there is no renderer, while shapes need one.
    for (const auto& [bone, expression] : expressions_) {
        if (bone) modifiers.AttachTransform(*bone, expression);
    }
    for (const auto& [bone, target] : joints_) {
        if (bone && target) modifiers.AttachJointMapping(*bone, *target);
    }
    if (!renderer_) return;
    for (const Follower& each : followers_) {
        modifiers.AttachBlendShape(*renderer_, each.shape, each.bodyShape);
    }
}

bool QuveloWearable::NeedBakedModifier() const {
    // Pins need the body's corners as they are now. A necklace answers no even if it has pins.
    return !pins_.empty() && flag_ != QuveloPropertyFlag::AccessoryNecklace;
}

void QuveloWearable::ApplyBakedModifier(QuveloModifierContext& modifiers) {
    const std::vector<Vector3>& corners = modifiers.BodyVertices();
    for (const Pin& pin : pins_) {
        // A pin whose bone is gone, or whose corner the body doesn't have, is passed over.
        if (pin.bone && pin.corner < corners.size()) pin.bone->SetPosition(corners[pin.corner]);
    }
}

}  // namespace Quvelo
