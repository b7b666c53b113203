/*
 * Puts a loaded piece of clothing, hair or headwear on an avatar and keeps it in step with the
 * body. Creating it places the content in the scene, sorts its materials by what colours them and
 * ties its bones and shapes to those of the body. After that, ApplyModifier() hands its
 * expressions, joints, shapes and mask to a modifier context, and ApplyBakedModifier() sets pinned
 * bones on the body's corners. Lists read from the content are checked while it is set up, because
 * later steps index with them directly.
 */
#include "module/QUVELO/wardrobe/QuveloWearable.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "module/QUVELO/body/SwingBone.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"
#include "module/QUVELO/wardrobe/QuveloCloth.h"
#include "module/QUVELO/wardrobe/QuveloGlasses.h"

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
    // A flag without an attribute doesn't count as on the head, unless it is the glasses.
    return flag == QuveloPropertyFlag::ClothesGlasses ||
           (attribute && attribute->customizer == QuveloCustomizerFlag::Headwear);
}

bool HasPlayerBelow(const SceneObject& object) {
    return object.GetBelow<engine::MotionPlayer>(true) || object.GetBelow<engine::ClipPlayer>(true);
}

/// Removes the copies of the body's bones that nothing uses any more. Whether all of the object went.
bool Prune(SceneObject& object, const std::set<const SceneObject*>& used) {
    bool isUsed = used.contains(&object) || !object.Components().empty();
    // The child is pruned before the result is merged, so all branches are visited even after a
    // used one was found. One used child keeps everything above it.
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
    // Glasses are on the head as well, so they must be asked for before the last branch takes the
    // rest.
    if (flag == QuveloPropertyFlag::ClothesGlasses) {
        made = std::make_unique<QuveloGlasses>(context, flag, std::move(asset));
    } else if (!IsOnHead(flag)) {
        made = std::make_unique<QuveloCloth>(context, flag, std::move(asset));
    } else {
        made.reset(new QuveloWearable(context, flag, std::move(asset)));
    }
    // Runs on the finished object, when the derived class's own members exist. If it throws, the
    // wearable is destroyed along with what it had put in the scene.
    made->Initialize();
    return made;
}

// Just stores things; the scene isn't touched before Initialize(). The context must outlive the
// wearable.
QuveloWearable::QuveloWearable(QuveloContext& context, QuveloPropertyFlag flag,
                               QuveloAssetRequest::RequestResult asset)
    : context_(context), flag_(flag), asset_(std::move(asset)) {}

QuveloWearable::~QuveloWearable() {
    // These hang below the avatar's own bones, so they don't go with the owner. The references may
    // be empty if the avatar's bones went first.
    for (const auto& bone : extraBones_) {
        if (bone) engine::DestroyNow(*bone);
    }
    if (owner_) engine::DestroyNow(*owner_);
}

void QuveloWearable::Initialize() {
    auto content = asset_.Get<engine::Template>();
    if (!content) throw std::invalid_argument("it is nothing to wear");
    SceneObject& body = context_.Animator()->Object();
    // Headwear hangs on the head bone and follows it; without such a bone it falls back to the
    // body.
    SceneObject* head = IsOnHead(flag_) ? context_.Bone("head") : nullptr;
    SceneObject& owner = engine::Instantiate(*content, head ? head : &body);
    owner_ = owner;
    // Whatever place the content was saved with is replaced by the default pose below its parent.
    LocalPose().Put(owner);
    owner.SetLayers(context_.Object().Layer());
    owner.SetActive(true);
    for (SkinnedModel* model : owner.GetAllBelow<SkinnedModel>(true)) InitializeMaterials(*model);
    // The colours reach the materials through the lists that InitializeMaterials() has just
    // filled.
    ChangeColor(context_.Metadata.GetColor(flag_));
    ChangeHairColor(context_.Metadata.GetColor(QuveloPropertyFlag::Hair));
    // All models got their materials above, but bones, shapes and extra values are taken from this
    // one alone.
    renderer_ = engine::Ref<SkinnedModel>(owner.GetBelow<SkinnedModel>(true));
    if (!renderer_ || !renderer_->mesh) return;
    InitializeExtraValues();
    if (std::ranges::any_of(renderer_->bones, [](const auto& bone) { return bool(bone); })) {
        // Must come before InitializeBones(), which swaps the model's root for the body's and
        // removes the objects that the moves are read from.
        InitializeMoves();
        InitializeBones();
    } else if (!IsOnHead(flag_)) {
        RigLikeBody();
    }
    InitializeShapes();
}

/// What doesn't fit the mesh and the body is left out.
void QuveloWearable::InitializeExtraValues() {
    QuveloExtraValue extra;
    auto read = extra.LoadFromSpriteHolder(owner_->Get<QuveloSpriteHolder>());
    if (!read) engine::Log::Warning(owner_->name + ": " + read.Error().text);
    extra_ = std::move(extra.Value);

    size_t count = renderer_->mesh->Read().positions.size();
    size_t bodyCount = context_.BaseModel()->mesh->Read().positions.size();
    auto& sources = extra_.SecondIntValues;
    auto isOutside = [bodyCount](int32_t corner) {
        return corner < 0 || size_t(corner) >= bodyCount;
    };
    // The list names one corner of the body for each corner of the mesh. One entry too few, or a
    // single corner outside the body, drops the whole list, and with it both Morph() and
    // RigLikeBody().
    if (sources.size() < count) sources.clear();
    if (std::ranges::any_of(sources, isOutside)) {
        engine::Log::Warning(owner_->name + " lies on corners that the body doesn't have");
        sources.clear();
    }
    auto isOffset = [](Vector3 offset) { return offset.x != 0 && offset.y != 0 && offset.z != 0; };
    bool hasHead = std::ranges::any_of(
        renderer_->bones, [](const auto& bone) { return bone && bone->name == "head"; });
    // Morph() reads both lists without checks and relies on this: sources that aren't empty are
    // long enough and in range by now, and the offsets are counted here.
    isMorphed_ = !IsOnHead(flag_) && !hasHead && !sources.empty() &&
                 extra_.Vector3Values.size() >= count &&
                 std::ranges::any_of(extra_.Vector3Values, isOffset);
}

engine::Mesh& QuveloWearable::OwnMesh() {
    // The mesh may be shared with others who wear the same content, so it is copied before the
    // first write. Later calls return that same copy.
    if (!std::exchange(hasOwnMesh_, true)) renderer_->mesh = renderer_->mesh->Copy();
    return *renderer_->mesh;
}

void QuveloWearable::InitializeMaterials(SkinnedModel& model) {
    for (size_t part = 0; part < model.materials.size(); ++part) {
        if (!model.materials[part]) continue;
        std::string name = Text::Lower(model.materials[part]->name);
        if (name == "skin") {
            // The body's own material, so that bare skin in the content looks like the skin around
            // it and changes with it.
            model.materials[part] = context_.Renderer()->materials.at(0);
            if (!context_.useBodyMaskTexture) continue;
            // The body mask would also black out the skin that belongs to the clothes. A separate
            // material doesn't follow the body's any more, so it is remembered for
            // ChangeSkinColor().
            model.Own(part).SetTexture("_MaskTex", nullptr);
            skin_.push_back(model.materials[part]);
        } else if (name == "hair") {
            // Any wearable may have such a part, a hat with locks for example, and it takes the
            // hair colour instead of its own.
            model.Own(part);
            hair_.push_back(model.materials[part]);
        } else if (flag_ == QuveloPropertyFlag::Hair && !name.contains("nocolor")) {
            model.Own(part);
            changeable_.push_back(model.materials[part]);
        }
    }
}

/// What the content says by the names and places of objects: how it moves the body's bones.
void QuveloWearable::InitializeMoves() {
    const SceneObject* root =
        renderer_->root ? renderer_->root.Get() : renderer_->Object().Parent();
    auto each = [&](const char* group, const std::function<void(SceneObject&, std::string)>& take) {
        SceneObject* objects = root ? root->Child(group) : nullptr;
        if (!objects) return;
        for (const auto& object : objects->Children()) {
            // "_hips" is handed on as "hips"; objects without the underscore are passed over.
            if (object->name.starts_with('_')) take(*object, object->name.substr(1));
        }
    };
    each("expressions", [this](SceneObject& object, const std::string& name) {
        // "root" stands for the animator's object. A name that the body has no bone for is left
        // out.
        SceneObject* bone = name == "root" ? &context_.Animator()->Object() : context_.Bone(name);
        if (bone) expressions_.push_back({Ref(*bone), LocalPose::Of(object)});
    });
    each("deformations", [this](SceneObject& object, const std::string& name) {
        Vector3 position = object.LocalPosition();
        Vector3 angles = object.LocalAngles();
        Vector3 scale = object.LocalScale();
        // Names aren't looked up here; "root" just becomes "@".
        deformations_.push_back({name == "root" ? "@" : name, position.x, position.y, position.z,
                                 angles.x, angles.y, angles.z, scale.x, scale.y, scale.z});
    });
}

void QuveloWearable::InitializeBones() {
    SceneObject& owner = *owner_;
    SkinnedModel& model = *renderer_;
    // Pairs the content's own bones with the body's, so it has to run while the model's root is
    // still the content's.
    InitializeJoints();
    Vector3 size = model.root ? model.root->LocalScale() : Vector3(1);
    constexpr float little = 1e-4F;
    bool isResized = glm::length(Vector3(1) - size) > little;
    std::vector<Matrix4> bindPoses = model.mesh->Read().bindPoses;
    bool isAnimated = HasPlayerBelow(owner);
    std::set<const SceneObject*> used;
    for (size_t i = 0; i < model.bones.size(); ++i) {
        auto& bone = model.bones[i];
        // The owner itself can be listed as a bone; it must be neither moved nor swapped.
        if (!bone || &*bone == &owner) continue;
        if (SceneObject* own = context_.Bone(bone->name)) {
            if (isResized && i < bindPoses.size()) {
                // Goes from the mesh, scaled by its root, through the world into the space of the
                // body's bone. The mesh thus stays where it lies now, although the bone it hangs
                // on has another scale.
                bindPoses[i] = own->ToLocal() * owner.ToWorld() * glm::scale(Matrix4(1), size);
            }
            bone = *own;
            continue;
        }
        SceneObject* above = bone->Parent() ? context_.Bone(bone->Parent()->name) : nullptr;
        // A bone the body lacks moves over to the body's bone that has its parent's name, keeping
        // its local place. Animated content is left whole, since its player moves the objects
        // where they are.
        if (!isAnimated && above) {
            bone->SetParent(above, engine::Keep::Local);
            extraBones_.push_back(bone);
        }
        TakePin(*bone);
        if (bone->name.contains(SwingBone::Mark)) {
            bone->Add<SwingBone>([this](SwingBone& made) { made.context = context_; });
        }
        // Prune() spares it and all that is above it.
        used.insert(&*bone);
    }
    // Written once, after all bones are through, and on a copy, as the fit depends on this avatar.
    if (isResized) OwnMesh().Write(&engine::Geometry::bindPoses, std::move(bindPoses));
    SceneObject* root = model.root ? context_.Bone(model.root->name) : nullptr;
    if (root) model.root = *root;
    if (!isAnimated) Prune(owner, used);
}

/// "strap_vertex_120" stays on that corner of the body.
void QuveloWearable::TakePin(SceneObject& bone) {
    constexpr std::string_view mark = "_vertex_";
    size_t at = bone.name.find(mark);
    if (at == 0 || at == std::string::npos) return;
    // In "strap_vertex_120" the mark begins at 5 and is 8 long, so the number is read from 13. Its
    // upper limit is checked in ApplyBakedModifier(), where the corners are at hand.
    auto corner = Text::Read<int32_t>(std::string_view(bone.name).substr(at + mark.size()));
    if (corner && *corner >= 0) pins_.push_back({size_t(*corner), Ref(bone)});
}

/// Content that moves by itself keeps its bones; they stand as the body's do.
void QuveloWearable::InitializeJoints() {
    // Only a player on the owner itself counts here, while HasPlayerBelow() searches the objects
    // below too.
    bool moves = owner_->Get<engine::MotionPlayer>() || owner_->Get<engine::ClipPlayer>();
    if (!moves || !renderer_->root) return;
    renderer_->root->Walk([this](SceneObject& object) {
        SceneObject* bone = context_.Bone(object.name);
        if (bone) joints_.push_back({Ref(*bone), Ref(object)});
    });
}

/// Content without bones moves with the corners of the body that it lies on.
void QuveloWearable::RigLikeBody() {
    if (extra_.SecondIntValues.empty()) return;
    const SkinnedModel& body = *context_.Renderer();
    const engine::Geometry& skin = context_.BaseModel()->mesh->Read();
    engine::Geometry rigged = renderer_->mesh->Read();
    // Weights refer to bones by their place in the list, so bind poses, weights and bones have to
    // be taken from the body together.
    rigged.bindPoses = skin.bindPoses;
    rigged.weights.clear();
    for (size_t i = 0; i < rigged.positions.size(); ++i) {
        // If corner 7 lies on the body's corner 1200, it gets the weights of that one.
        // InitializeExtraValues() has made sure that the list is long enough and within the body.
        rigged.weights.push_back(skin.weights[size_t(extra_.SecondIntValues[i])]);
    }
    OwnMesh().Write(std::move(rigged));
    renderer_->bones = body.bones;
    renderer_->root = body.root;
}

void QuveloWearable::InitializeShapes() {
    const engine::Mesh& mesh = *renderer_->mesh;
    for (size_t i = 0; i < mesh.ShapeCount(); ++i) {
        if (QuveloModifierContext::IsLap(mesh.ShapeAt(i))) laps_.push_back(i);
        auto shape = QuveloBlendShapeNames::ParseMeshShape(mesh.ShapeAt(i).name);
        if (!shape) continue;
        // Below zero the body has no such shape, and there is nothing to follow. A shape can be a
        // lap and a follower at once.
        int bodyShape = context_.BaseModel()->shapeIndexes[*shape];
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
void QuveloWearable::ChangeSkinColor(engine::Color color) {
    // These are the materials split off for the body mask; other skin parts share the body's
    // material and need no call.
    for (const auto& material : skin_) material->SetColor("_Skin", color);
}

const SceneObject* QuveloWearable::Mark(const char* name) const {
    // Read from the template and not from the worn copy, where Prune() may have removed an empty
    // mark.
    auto content = asset_.Get<engine::Template>();
    return content ? content->Root().Child(name) : nullptr;
}

std::optional<float> QuveloWearable::CoversHairFrom() const {
    const SceneObject* mark = Mark("COVERS_hair");
    return mark ? std::optional(mark->LocalPosition().y) : std::nullopt;
}
void QuveloWearable::SetUnderHat(std::optional<float> from) {
    // The alpha of hair's corners falls from 1 to 0 within 10 cm around where hats begin.
    const float least = from ? std::clamp(0.5F - *from / 0.10F, 0.01F, 1.0F) : 0;
    for (const auto* materials : {&hair_, &changeable_}) {
        for (const auto& material : *materials) material->SetNumber("_Hat", least);
    }
}

void QuveloWearable::LieOn(const QuveloWearable* hair) {
    const int shape = renderer_ ? renderer_->mesh->FindShape("close") : -1;
    if (shape < 0) return;
    const SceneObject* mark = hair ? hair->Mark("LIES_close") : nullptr;
    // The mark's height is the share: 0.6 gives a weight of 60. Without hair, or without a mark in
    // it, the shape goes back to 0.
    const float close = mark ? std::clamp(mark->LocalPosition().y, 0.0F, 1.0F) : 0;
    renderer_->SetShapeWeight(size_t(shape), 100 * close);
}

// --- Going along with the body ---------------------------------------------------------------------

void QuveloWearable::ApplyModifier(QuveloModifierContext& modifiers) {
    // Bones can be gone by now, so each reference is asked before it is used.
    for (const auto& [bone, by] : expressions_) {
        if (bone) modifiers.AttachTransform(*bone, by);
    }
    for (const auto& [bone, target] : joints_) {
        if (bone && target) modifiers.AttachJointMapping(*bone, *target);
    }
    // Expressions and joints work without a model; everything from here on needs one.
    if (!renderer_) return;
    for (const Follower& each : followers_) {
        modifiers.AttachBlendShape(*renderer_, each.shape, each.bodyShape);
    }
    for (size_t shape : laps_) modifiers.AttachLap(*renderer_, shape);
    // A mask that doesn't fit costs just the mask: the warning is logged and the morph below still
    // takes place.
    try {
        modifiers.AddBodyMask(extra_.IntValues);
    } catch (const std::out_of_range&) {
        engine::Log::Warning(owner_->name + " invalid mask range");
    }
    if (isMorphed_) Morph(modifiers);
}

void QuveloWearable::Morph(QuveloModifierContext& modifiers) {
    const std::vector<Vector3>& body = modifiers.BodyVertices();
    std::vector<Vector3> positions(renderer_->mesh->Read().positions.size());
    for (size_t i = 0; i < positions.size(); ++i) {
        // A body corner at {0, 1, 0.1} with an offset of {0, 0, 0.01} puts the mesh corner at {0,
        // 1, 0.11}, so the cloth keeps its distance as the body changes shape.
        positions[i] = body[size_t(extra_.SecondIntValues[i])] + extra_.Vector3Values[i];
    }
    // Without a change nothing is written, and a mesh that is still shared needn't be copied.
    if (positions == renderer_->mesh->Read().positions) return;
    OwnMesh().Write(&engine::Geometry::positions, std::move(positions));
}

bool QuveloWearable::NeedBakedModifier() const {
    // A necklace doesn't ask for the baked corners, even when it has pins.
    return !pins_.empty() && flag_ != QuveloPropertyFlag::AccessoryNecklace;
}

void QuveloWearable::ApplyBakedModifier(QuveloModifierContext& modifiers) {
    const std::vector<Vector3>& corners = modifiers.BodyVertices();
    for (const Pin& pin : pins_) {
        // The corner's number comes from a name in the content and may lie past the end of the
        // body; such a pin is passed over, as is one whose bone is gone.
        if (pin.bone && pin.corner < corners.size()) pin.bone->SetPosition(corners[pin.corner]);
    }
}

}  // namespace Quvelo
