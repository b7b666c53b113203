/*
 * Builds an avatar's body and keeps it in line with its description. OnCreate loads the shared
 * base model, and Build makes the figure from it; until then renderer_ and model_ are empty and
 * updates do nothing. In a frame, OnFrame first takes modifiers back, and OnLateFrame later asks
 * for the assets of changed properties. Once these are there, Follow dresses the figure, shapes it
 * and marks the description as shown. Expressions and modifiers are applied again at the end of
 * each update, unless they are set to manual.
 */
#include "module/QUVELO/context/QuveloContext.h"

#include <algorithm>
#include <exception>
#include <optional>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Component.h"
#include "engine/scene/Describe.h"
#include "module/QUVELO.Assets/QuveloEye.h"
#include "module/QUVELO/body/SwingBone.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"
#include "module/QUVELO/description/QuveloMetadataExtensions.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"

ENGINE_COMPONENT(Quvelo::QuveloContext, "Quvelo.QuveloContext", userId)

namespace Quvelo {

using engine::SceneObject;
using engine::SkinnedModel;
using AssetType = QuveloAssetRequest::AssetType;
using Flag = QuveloPropertyFlag;
using enum QuveloPropertyFlag;

namespace {

/// Runs one of several steps that don't need each other.
void Try(const std::string& what, const std::function<void()>& step) {
    // An exception ends only this step. It is logged with the given text in front, and the caller
    // goes on, so one broken garment doesn't keep the others off.
    try {
        step();
    } catch (...) {
        engine::Log::Error(what + ": " + engine::detail::Describe(std::current_exception()));
    }
}

}  // namespace

// --- The body --------------------------------------------------------------------------------------

QuveloContext& QuveloContext::Create(SceneObject* parent, QuveloMetadata description,
                                     TextureQuality quality) {
    auto& object = parent ? SceneObject::Create("QuveloContext", *parent)
                          : SceneObject::Create("QuveloContext");
    return object.Add<QuveloContext>([&](QuveloContext& made) {
        made.Metadata = std::move(description);
        made.textureQuality = quality;
    });
}

void QuveloContext::OnCreate() {
    // Nothing is shown yet, so the first update has to go through each property.
    Metadata.SetAllDirty();
    QuveloBaseModel::Load().Then(
        *this, [this](const engine::Result<const QuveloBaseModel*>& model) {
            if (model) return Build(**model);
            // model_ and renderer_ stay empty then: updates return at once, and IsContentLoading
            // stays true.
            engine::Log::Error("an avatar has no body: " + model.Error().text);
        });
}

void QuveloContext::Build(const QuveloBaseModel& model) {
    // Only a pointer is kept, so the base model has to outlive the avatar.
    model_ = &model;
    SceneObject& body = engine::Instantiate(*model.model, &Object());
    body.SetLayers(Object().Layer());
    renderer_ = *body.GetBelow<SkinnedModel>(true);
    renderer_->mesh = model.mesh;
    // Hidden until the first Follow is through, or a bare body would be seen while clothes load.
    renderer_->SetEnabled(false);
    for (const auto& bone : renderer_->bones) {
        if (bone) bones_.emplace(bone->name, bone);
    }
    animator_ = body.Add<engine::MotionPlayer>();
    clips_ = body.Add<engine::ClipPlayer>();
    // The quality is a divisor, so a higher number means a smaller texture: 2 gives an edge of
    // 1024, 4 gives 512.
    skin_ = std::make_unique<QuveloTextureCustomizer>(model, 2048 / int(textureQuality));
    renderer_->Own(0).SetTexture("_MainTex", skin_->MixedTexture());
    modifiers_ = std::make_unique<QuveloModifierContext>(*renderer_);
    // Looks in bones_, which therefore has to be filled before the expressions are built.
    auto bone = [this](const std::string& name) { return Bone(name); };
    modifiers_->expressions.Build(*renderer_, bone, model.shapeIndexes);
}

void QuveloContext::OnDestroy() {
    // Listeners are told first, while the wearables and requests still exist.
    destroying_.Raise(*this);
    requests_.reset();
    wearables_ = {};
}

SceneObject* QuveloContext::Bone(const std::string& name) const {
    auto found = bones_.find(name);
    return found == bones_.end() ? nullptr : found->second.Get();
}

engine::Material* QuveloContext::GetMaterial(MaterialType type) const {
    // The enum's value is the number of the material slot on the body. Before Build there is no
    // material to give.
    return renderer_ ? &renderer_->Own(size_t(type)) : nullptr;
}

void QuveloContext::SetMaterialColor(MaterialType type, engine::Color color) {
    if (engine::Material* material = GetMaterial(type)) material->SetColor("_Color", color);
}

std::vector<QuveloWearable*> QuveloContext::Wearables() const {
    std::vector<QuveloWearable*> all;
    for (const auto& worn : wearables_) {
        if (worn) all.push_back(worn.get());
    }
    return all;
}

// Needs the finished body: before Build both pointers are empty.
BoneStore QuveloContext::StoreBones() const { return {renderer_->bones, model_->restPose}; }
RootBoneStore QuveloContext::StoreRootBones() const {
    return {Object(), renderer_->bones, model_->restPose};
}

// --- How it is shown -------------------------------------------------------------------------------

void QuveloContext::SetVisible(bool isVisible) {
    // Keeps the wish even if the avatar isn't ready. Follow calls this again once it is, so an
    // early call isn't lost.
    isVisible_ = isVisible;
    for (SkinnedModel* model : Object().GetAllBelow<SkinnedModel>(true)) {
        model->SetEnabled(isVisible && isReady_);
    }
}

void QuveloContext::SetCombinedRenderer(SkinnedModel* merged) {
    combinedRenderer_ = engine::Ref<SkinnedModel>(merged);
    // The flags act on whichever renderer is shown, so a new one has to be given them again.
    SetLODFlags(lodFlags_);
}

void QuveloContext::SetLODFlags(QuveloLODFlags flags) {
    lodFlags_ = flags;
    if (SkinnedModel* shown = CombinedRenderer()) {
        shown->byOneBone = Has(flags, QuveloLODFlags::LightweightSkinning);
    }
    if (modifiers_) {
        modifiers_->followsExpressions = !Has(flags, QuveloLODFlags::DisableBlendShapes);
        // Passes the change on at once, as nothing else would until the next pose.
        OnPosed();
    }
}

void QuveloContext::ApplyFacialExpressions(
    const std::vector<QuveloMetadata::BlendShapeItem>& shapes) {
    // Before the body exists the call has no effect and isn't kept for later.
    if (!renderer_) return;
    Expression expression;
    for (const auto& item : shapes) {
        QuveloBlendShapes shape = QuveloBlendShapeNames::Parse(engine::Text::Lower(item.name));
        auto hasShape = [shape](const auto& range) { return range.Contains(shape); };
        int32_t index = model_->shapeIndexes[shape];
        bool isExpression = std::ranges::any_of(QuveloBlendShapeNames::AllExpressions, hasShape);
        // Leaves out shapes that the mesh lacks and those that aren't expressions, so that a call
        // from outside can't change the forms set by the description.
        if (index < 0 || !isExpression) continue;
        // Descriptions count from 0 to 1 and meshes to 100, so 0.5 becomes 50.
        expression.emplace_back(size_t(index), item.value * 100);
    }
    SetFacialExpression(std::move(expression));
}

void QuveloContext::SetFacialExpression(Expression expression) {
    expression_ = std::move(expression);
    // Sets the expressions to 0 first. Otherwise a shape that the new expression doesn't mention
    // would keep its former weight.
    for (const auto& range : QuveloBlendShapeNames::AllExpressions) {
        for (QuveloBlendShapes shape : range) {
            int32_t index = model_->shapeIndexes[shape];
            if (index >= 0) renderer_->SetShapeWeight(size_t(index), 0);
        }
    }
    ShowExpression();
}

void QuveloContext::ShowExpression() {
    for (const auto& [shape, weight] : expression_) {
        // Runs in each update and brings back weights that something else has changed in between,
        // but writes only where they differ.
        if (renderer_->ShapeWeight(shape) != weight) renderer_->SetShapeWeight(shape, weight);
    }
}

void QuveloContext::SetPose(const engine::HumanPose& pose) {
    // Taken back later, it would bring back some of the former pose.
    if (modifiers_) modifiers_->Restore();
    if (engine::Humanoid* human = QuveloCustomAvatarBuilder::Humanoid(*this)) human->SetPose(pose);
}

void QuveloContext::ResetSwingBones() {
    for (SwingBone* bone : Object().GetAllBelow<SwingBone>(true)) bone->Reset();
}

void QuveloContext::SetExpressionManualUpdate(bool isManual) {
    if (isExpressionManual_ == isManual) return;
    isExpressionManual_ = isManual;
    // Whichever way the mode changes, what the modifiers did last is taken back, so nothing of it
    // stays in the bones.
    if (modifiers_) modifiers_->Restore();
}

// --- Following the description ---------------------------------------------------------------------

bool QuveloContext::IsContentLoading() const {
    // hasDirty stays true until Follow calls Metadata.Update, so this turns false only when the
    // clothes are on and not already when they have arrived.
    return !model_ || IsAssetPreparing() || Metadata.hasDirty();
}

bool QuveloContext::IsUpToDate() const {
    // Stricter than IsContentLoading: forms and deformations must be shown as well, and no request
    // may have been left incomplete.
    return isReady_ && !IsContentLoading() && !Metadata.BlendShapeIsDirty() &&
           !Metadata.DeformationIsDirty && !(requests_ && requests_->IsIncomplete());
}

QuveloContext::ContentLoading QuveloContext::WaitApplyMetadata(const QuveloMetadata& description) {
    ApplyMetadata(description);
    return WaitContentLoading();
}

engine::Routine QuveloContext::WaitApplyMetadataWithCleanup(QuveloMetadata description) {
    // The avatar can be destroyed during the wait below, so it is reached through a reference that
    // can be checked. The description is taken by value for the same reason: the caller's may be
    // gone by then.
    engine::Ref<QuveloContext> self(*this);
    for (const auto& property : description.Properties) {
        Flag flag = property.Flag();
        // What is already worn with the same value comes off first, so that it is put on anew.
        // With "@HAR_00" both worn and asked for, Hair becomes empty, the wait lets that take
        // effect, and then it is set again.
        if (!property.value.empty() && Metadata.Get(flag) == property.value) Metadata.Set(flag, "");
    }
    co_await WaitContentLoading();
    if (self) co_await self->WaitApplyMetadata(description);
}

void QuveloContext::OnFrame() {
    // Comes before the animation of this frame. Otherwise modifiers would start from their own
    // result of the last frame.
    if (modifiers_ && !isExpressionManual_) modifiers_->Restore();
}
void QuveloContext::OnLateFrame() { UpdateContext(); }

namespace {

/// Dressing somebody for the first time takes a third of a frame: of many who come at once one appears after the other.
class Turn {
public:
    // True for the first to ask in a frame and false for the others. If two ask in frame 7, the
    // second gets its turn in frame 8 at the earliest.
    bool Take() {
        uint64_t now = engine::Time::Frame();
        return std::exchange(last_, now) != now;
    }
    void Free() { last_.reset(); }

private:
    // Empty until somebody asks, and after Free, so that the next one to ask gets the turn even in
    // the same frame.
    std::optional<uint64_t> last_;
};
engine::Global<Turn> turn;

}  // namespace

// Does the work of OnFrame and OnLateFrame in one call, even when expressions are manual. Freeing
// the turn lets a new avatar dress although another has done so in this frame. Assets that are
// still held back delay it all the same.
void QuveloContext::ForceUpdate() {
    if (modifiers_) modifiers_->Restore();
    turn->Free();
    UpdateContext();
}

bool QuveloContext::PrepareAssets() {
    // With only forms or deformations changed there is nothing to load, and Follow may go ahead.
    if (!Metadata.hasDirty()) return true;
    AssetPrepareOptions options{.disableProperties = disableProperties,
                                .textureQuality = textureQuality,
                                .anySource = editMode};
    // Whoever has no hair yet is nobody so far, and somebody waits to see him. Who tries things on may have chosen so.
    if ((!wearables_[Hair] || !isVisible_) && !(editMode && isReady_)) options.patience = 1;
    if (requests_) {
        // The requests are kept between updates and only get the current options, as quality or
        // edit mode may have changed.
        requests_->Prepare(options);
    } else {
        requests_ = std::make_unique<AssetPrepareRequests>(Metadata, *model_, options);
    }
    return !requests_->IsHolding();
}

// Make-up is mixed into one skin texture, so a change to one part needs the others loaded again,
// since they are released after mixing. This marks them as changed in two cases: when editing
// begins, and when a part has changed outside of it.
void QuveloContext::PrepareMakeup() {
    bool hasBegun = editMode && !wasEdited_;
    bool hasEnded = !editMode && wasEdited_;
    wasEdited_ = editMode;
    // If something is still waiting to be shown, Follow needs these assets and releases them
    // afterwards.
    if (hasEnded && !Metadata.hasDirty()) ReleaseMakeup();
    // The flag limits this to once per round. Follow clears it when the change is on the skin.
    bool isNeeded =
        !editMode && !isMakeupPrepared_ && QuveloMetadataExtensions::HasMakeupDirty(Metadata);
    if (!hasBegun && !isNeeded) return;
    isMakeupPrepared_ = true;
    QuveloMetadataExtensions::SetDirtyAllMakeupAssets(Metadata);
}

/// It is on the skin now.
void QuveloContext::ReleaseMakeup() {
    for (Flag flag : QuveloMetadataExtensions::MakeupProperties()) Metadata.loadedAssets[flag] = {};
}

void QuveloContext::UpdateContext() {
    if (!renderer_) return;
    // Has to come before the test for changes, as it may mark make-up as changed.
    PrepareMakeup();
    bool hasChanged = !isReady_ || Metadata.hasDirty() || Metadata.BlendShapeIsDirty() ||
                      Metadata.DeformationIsDirty;
    // The order counts. Take uses up the turn of this frame, so it is asked last, by an avatar
    // that is new, changed and has its assets. Thirty new ones with everything loaded thus need
    // thirty frames, while those already dressed don't queue.
    if (PrepareAssets() && hasChanged && (isReady_ || turn->Take())) Follow();
    // Also while Follow waits for assets, so that an avatar keeps its face and form during
    // loading.
    if (!isExpressionManual_) ApplyExpressions();
}

void QuveloContext::ApplyExpressions() {
    if (!renderer_) return;
    // Weights come first and modifiers second. OnPosed is last, since a merged figure takes over
    // the finished expressions there.
    ShowExpression();
    modifiers_->Execute();
    OnPosed();
}

void QuveloContext::Follow() {
    // Lets a merged avatar bring back its separate figures before they are changed.
    Try(Object().Path(), [this] { OnBeginContextUpdate(); });
    modifiers_->Restore();
    {
        // Clothes and modifiers are fitted to the rest pose, not to whatever the animation shows.
        // It lives just for this block.
        RootBoneStore atRest = StoreRootBones();
        Try(Object().Path(), [this] {
            ApplyShapes();
            // Read once, as it decides two steps. New forms alone don't dress the avatar again,
            // but they do need the modifiers.
            bool hasDirty = Metadata.hasDirty();
            if (hasDirty) UpdateCustomize();
            ApplyModifiers();
            // After the modifiers, because they hold the mask that the clothes ask for.
            if (hasDirty) MaskBody();
        });
    }
    // Something new has forbidden some of the make-up, and the rest of that isn't loaded.
    bool lacksMakeup = !IsMakeupLoaded() && QuveloMetadataExtensions::HasMakeupDirty(Metadata);
    // Also what failed counts as shown: it would fail again in each frame.
    Metadata.Update();
    // Read before Metadata.Update but acted on after it, or the update would clear the marks at
    // once. The next frames then load the missing make-up.
    if (lacksMakeup) QuveloMetadataExtensions::SetDirtyAllMakeupAssets(Metadata);
    isMakeupPrepared_ = false;
    if (!editMode) ReleaseMakeup();
    isReady_ = true;
    // Only after isReady_ is set, or it would keep the figures hidden. It also reaches clothes
    // that were created just now.
    SetVisible(isVisible_);
    // Last, so that a merge finds the figures dressed, shaped and visible.
    Try(Object().Path(), [this] { OnEndContextUpdate(); });
}

void QuveloContext::ApplyShapes() {
    for (const auto& item : Metadata.BlendShapes) {
        int32_t shape = model_->shapeIndexes[QuveloBlendShapeNames::Parse(item.name)];
        // Forms keep these weights from one Follow to the next; SetFacialExpression touches only
        // the expressions.
        if (shape >= 0) renderer_->SetShapeWeight(size_t(shape), item.value * 100);
    }
}

void QuveloContext::ApplyModifiers() {
    // Collects anew in a fixed order: deformations, the lap, then clothes. The first pass runs the
    // modifiers; a second follows only if a garment asks for the baked kind.
    modifiers_->Begin();
    AttachDeformations();
    // The shadow's.
    const int lap = renderer_->mesh->FindShape("lap");
    if (lap >= 0) modifiers_->AttachLap(*renderer_, size_t(lap));
    std::vector<QuveloWearable*> wearables = Wearables();
    bool needBaked = false;
    for (QuveloWearable* worn : wearables) {
        Try(worn->Owner()->name, [&] { worn->ApplyModifier(*modifiers_); });
        // Outside of Try, so a garment whose modifier failed is still asked.
        needBaked |= worn->NeedBakedModifier();
    }
    modifiers_->Execute(false);
    if (!needBaked) return;
    modifiers_->ClearBaked();
    for (QuveloWearable* worn : wearables) {
        Try(worn->Owner()->name, [&] { worn->ApplyBakedModifier(*modifiers_); });
    }
}

// The first garment with deformations of its own replaces those of the description as a whole.
// They aren't mixed, and those of further garments are passed over.
void QuveloContext::AttachDeformations() {
    const std::vector<QuveloMetadata::DeformationItem>* items = &Metadata.Deformations;
    for (QuveloWearable* worn : Wearables()) {
        if (worn->Deformations().empty()) continue;
        items = &worn->Deformations();
        break;
    }
    for (const auto& item : Metadata.ApplyIgnoreRootTransform(*items)) {
        // The avatar's own object is for others to move: a form turns and scales it, but leaves it in its place.
        const bool isRoot = item.IsRoot();
        SceneObject* bone = isRoot ? &animator_->Object() : Bone(item.name);
        // A description may name bones that this body doesn't have.
        if (!bone) continue;
        const engine::Vector3 moved(item.positionX, item.positionY, item.positionZ);
        modifiers_->AttachTransform(
            *bone, {isRoot ? engine::Vector3() : moved,
                    engine::FromAngles({item.rotationX, item.rotationY, item.rotationZ}),
                    {item.scaleX, item.scaleY, item.scaleZ}});
    }
}

namespace {

/// The triangles that have a corner outside of the mask.
std::vector<uint32_t> Outside(const std::vector<bool>& mask, const std::vector<uint32_t>& corners) {
    std::vector<uint32_t> kept;
    kept.reserve(corners.size());
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        // Goes only if its three corners are hidden. With corners 0 and 1 masked, triangle 0, 1, 2
        // stays, so no gap opens at the edge of a sleeve. The mask has to cover each corner number
        // used; MaskBody doesn't come here with an empty one.
        if (mask[corners[i]] && mask[corners[i + 1]] && mask[corners[i + 2]]) continue;
        kept.insert(kept.end(), &corners[i], &corners[i] + 3);
    }
    return kept;
}

/// Workers help: a frame waits for it.
engine::Geometry Outside(const std::vector<bool>& mask, const engine::Geometry& whole) {
    engine::Geometry rest;
    // The lists get their size before the jobs begin. Each job then writes only an element of its
    // own, and no lock is needed.
    rest.parts.resize(whole.parts.size());
    rest.coarser.resize(whole.coarser.size(), rest.parts);
    // One job for each part at each level, and one more that copies the corners. Two parts and one
    // coarser level make 4 lists: job 3 takes level 1, part 1, and job 4 copies.
    size_t lists = whole.parts.size() * (whole.coarser.size() + 1);
    engine::Jobs::Each(lists + 1, [&](size_t i) {
        if (i == lists) {
            // Corners are copied even if no triangle uses them any more, so their numbers stay
            // valid for the triangle lists and for the shapes.
            rest.positions = whole.positions;
            rest.normals = whole.normals;
            rest.tangents = whole.tangents;
            rest.uv = whole.uv;
            rest.colors = whole.colors;
            rest.weights = whole.weights;
            rest.bindPoses = whole.bindPoses;
            return;
        }
        size_t level = i / whole.parts.size();
        size_t part = i % whole.parts.size();
        auto& parts = level == 0 ? rest.parts : rest.coarser[level - 1];
        parts[part] = Outside(mask, whole.PartsAt(level)[part]);
    });
    return rest;
}

/// A body without what clothes hide. Whoever wears the same shares it.
engine::Shared<engine::Mesh> Masked(const engine::Mesh& body, const std::vector<bool>& mask) {
    using Key = std::pair<uint32_t, std::vector<bool>>;
    // The references don't keep a mesh alive: it goes with the last avatar that wears it, and its
    // entry then reads as empty.
    static engine::Global<std::map<Key, engine::Ref<engine::Mesh>>> all;
    engine::Ref<engine::Mesh>& known = (*all)[{body.Id(), mask}];
    if (known) return engine::Shared<engine::Mesh>(known.Get());
    // Clears out entries whose mesh is gone. The one just made is empty too but has to stay,
    // because known refers to it and is filled below. Erasing others from a map doesn't move it.
    std::erase_if(*all,
                  [&](const auto& entry) { return !entry.second && &entry.second != &known; });

    auto mesh = engine::Make<engine::Mesh>(Outside(mask, body.Read()));
    mesh->name = body.name;
    mesh->SetBox(body.Box());
    // Shapes can be shared with the whole body because the corners have kept their numbers.
    for (size_t i = 0; i < body.ShapeCount(); ++i) mesh->ShareShape(body, i);
    known = mesh.ToRef();
    return mesh;
}

}  // namespace

/// Leaves out what clothes hide.
void QuveloContext::MaskBody() {
    const std::vector<bool>& mask = modifiers_->BodyMask();
    // Most changes, such as a colour, leave the mask as it was, and then the mesh needn't be
    // touched.
    if (mask == bodyMask_) return;
    bodyMask_ = mask;
    if (useBodyMaskTexture) {
        // In this mode the mesh keeps its triangles, and the material gets the mask as a texture
        // instead.
        skin_->UpdateBodyMaskTexture(mask);
        renderer_->Own(0).SetTexture("_MaskTex", skin_->BodyMaskTexture());
        return;
    }
    renderer_->mesh = mask.empty() ? model_->mesh : Masked(*model_->mesh, mask);
}

// --- What it wears ---------------------------------------------------------------------------------

namespace {

/// Below a coat who sits or runs would show it.
void LeaveOutSkirt(const QuveloWearable& bottom, const QuveloWearable* top) {
    // Gives the garment's template if it has a child of this name, and otherwise null. Content
    // that isn't a template counts as unmarked.
    auto marked = [](const QuveloWearable& worn, const char* name) -> const engine::Template* {
        const auto* content = dynamic_cast<const engine::Template*>(worn.Content());
        return content && content->Root().Child(name) ? content : nullptr;
    };
    const engine::Template* skirt = marked(bottom, "IS_skirt");
    engine::SkinnedModel* figure = bottom.WearableRenderer();
    if (!skirt || !figure) return;
    // Starts from the template's materials each time, so that a skirt emptied below a coat comes
    // back when the coat is taken off.
    figure->materials = skirt->Root().GetBelow<engine::SkinnedModel>(true)->materials;
    // Parts without a material aren't drawn.
    if (top && marked(*top, "COVERS_skirt")) std::ranges::fill(figure->materials, nullptr);
}

}  // namespace

void QuveloContext::UpdateCustomize() {
    // Before the dirty flags are read, as what is worn may rule out other properties.
    Metadata.UpdateExcludeProperties();
    bool hasMakeup = IsMakeupLoaded() && QuveloMetadataExtensions::HasMakeupDirty(Metadata);
    for (Flag flag : Metadata.GetDirtyFlags()) {
        // Tried one by one, so a property that fails is logged by name and the others still
        // change.
        Try(engine::EnumName(flag) + " " + Metadata.Get(flag), [this, flag] { Change(flag); });
    }
    // Only after the loop is it known whether a dress, a top or a bottom is really there.
    Cover(ClothesTop, model_->defaultTop);
    Cover(ClothesBottom, model_->defaultBottom);
    const auto& hat = wearables_[AccessoryHeadwear];
    // Done in each round and not only when the hat changes, since new hair has to fit under the
    // old hat as well. Without a hat the hair is told nullopt and shows in full.
    if (wearables_[Hair]) wearables_[Hair]->SetUnderHat(hat ? hat->CoversHairFrom() : std::nullopt);
    if (hat) hat->LieOn(wearables_[Hair].get());
    if (wearables_[ClothesBottom])
        LeaveOutSkirt(*wearables_[ClothesBottom], wearables_[ClothesTop].get());
    // Skipped while parts of the make-up are missing. The skin then keeps its former texture, and
    // Follow asks for the rest.
    if (hasMakeup) skin_->Update(Metadata);
    const engine::Color skin = Metadata.GetColor(Skin);
    GetMaterial(MaterialType::Body)->SetColor("_Skin", skin);
    // Goes to everything worn, as clothes put on in this round don't know the skin colour yet.
    for (QuveloWearable* worn : Wearables()) worn->ChangeSkinColor(skin);
    GetMaterial(MaterialType::Eyelash)
        ->SetColor("_Color", QuveloTextureCustomizer::SeenOn(skin, Metadata.GetColor(EyeLash)));
}

/// Something may have failed, or had to go because of something new.
void QuveloContext::Cover(Flag flag, const engine::Shared<engine::Template>& cloth) {
    auto covers = [this](Flag each) {
        // A garment without a renderer shows nothing and so doesn't count. A dress covers both top
        // and bottom.
        return wearables_[each] && wearables_[each]->WearableRenderer();
    };
    if (covers(ClothesDress) || covers(flag)) return;
    wearables_[flag] = QuveloWearable::Create(*this, flag, {.asset = cloth});
}

void QuveloContext::Change(Flag flag) {
    const auto* attribute = QuveloPropertyFlags::Attribute(flag);
    // Some flags have no attribute, hence the check. Those that are neither worn nor part of the
    // eyes have nothing to do here: their effect comes from the skin mix and the colours set after
    // the loop.
    bool isWorn = attribute && (attribute->customizer == QuveloCustomizerFlag::Clothes ||
                                attribute->customizer == QuveloCustomizerFlag::Headwear);
    if (isWorn) return ChangeWearable(flag);
    if (flag == EyeLash) ChangeEyeLash();
    if (flag == Eye || flag == EyeLens) ChangeEyeLens();
}

void QuveloContext::ChangeEyeLash() {
    engine::Material& lashes = *GetMaterial(MaterialType::Eyelash);
    auto texture = Metadata.loadedAssets[EyeLash].Get<engine::Texture>();
    // Without a texture of its own the property falls back to the base model's lashes, which also
    // undoes an earlier choice.
    lashes.SetTexture("_MainTex", texture ? texture : model_->lashes->Texture());
}

void QuveloContext::ChangeEyeLens() {
    engine::Material& eyes = *GetMaterial(MaterialType::Eye);
    auto lens = Metadata.loadedAssets[EyeLens].Get<QuveloEye>();
    // Takes over the whole set of values, so nothing of a former lens remains. Keywords and colour
    // depend on these values and are therefore set afterwards.
    eyes.TakeValues(lens ? *lens->MakeMaterial(*model_->eyes) : *model_->eyes);
    eyes.SetKeyword("USE_LENS", eyes.Number("_UseLens") >= 1);
    eyes.SetKeyword("ODD_EYE", eyes.Number("_Odd") >= 1);
    // A lens has colours of its own until one is chosen for it.
    engine::Color color = Metadata.GetColor(lens ? EyeLens : Eye);
    if (!lens || color != engine::Color{0, 0, 0, 0}) eyes.SetColor("_Color", color);
}

void QuveloContext::ChangeWearable(Flag flag) {
    auto& worn = wearables_[flag];
    const auto& asset = Metadata.loadedAssets[flag];
    // Compares the loaded content and not the text of the property. If only the colour has
    // changed, the garment stays and is just recoloured.
    bool isSame = worn && worn->Content() == asset.asset.Get();
    if (!isSame) {
        // The old garment leaves the body before its successor is made. If there is no template
        // the slot stays empty, and Cover fills it for top and bottom.
        worn.reset();
        if (asset.Get<engine::Template>()) worn = QuveloWearable::Create(*this, flag, asset);
    } else {
        worn->ChangeColor(Metadata.GetColor(flag));
    }
    if (flag != Hair) return;
    // Other garments may carry the hair's colour too, so a change to the hair is passed to
    // everything worn.
    for (QuveloWearable* each : Wearables()) each->ChangeHairColor(Metadata.GetColor(Hair));
}

}  // namespace Quvelo
