#include "module/QUVELO/photo/QuveloPhotoBooth.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO/photo/AvatarPicture.h"

ENGINE_COMPONENT(Quvelo::QuveloPhotoBooth, "Quvelo.QuveloPhotoBooth")

namespace Quvelo {

using engine::Ref;
using engine::SceneObject;
using engine::SkinnedModel;

namespace {

/// Where the booth stands, out of everybody's sight. Goes with the routine.
struct Stage {
    Ref<SceneObject> base;
    bool stays = false;

    Stage() : base(SceneObject::Create("BOOTH_BASE")) {
        base->SetPosition({0, -1000, 0});
        base->Survive();
    }
    Stage(const Stage&) = delete;
    Stage& operator=(const Stage&) = delete;
    ~Stage() {
        if (base && !stays) engine::Destroy(*base);
    }
};

struct Slot {
    SceneObject* object;
    SkinnedModel* figure;
};

std::vector<Slot> SlotsOf(SceneObject& booth) {
    std::vector<Slot> slots;
    for (SkinnedModel* figure : booth.GetAllBelow<SkinnedModel>(true)) {
        SceneObject* slot = figure->Object().Parent();
        if (slot && slot->name.starts_with(QuveloBoothRenderer::SLOT_PREFIX)) {
            slots.push_back({slot, figure});
        }
    }
    return slots;
}

/// The avatar takes over the figure's place and pose.
void StandIn(QuveloContext& avatar, const Slot& slot) {
    SceneObject& object = avatar.Object();
    object.SetParent(slot.object->Parent(), engine::Keep::Local);
    LocalPose::Of(*slot.object).Put(object);
    avatar.ModifierContext()->Restore();
    std::string ending = "_" + slot.object->name.substr(QuveloBoothRenderer::SLOT_PREFIX.size());
    for (const auto& bone : slot.figure->bones) {
        if (!bone || !bone->name.ends_with(ending)) continue;
        SceneObject* own = avatar.Bone(bone->name.substr(0, bone->name.size() - ending.size()));
        if (own) LocalPose::Of(*bone).Put(*own);
    }
    slot.figure->SetEnabled(false);
    avatar.SetVisible(true);
    avatar.ResetSwingBones();
    avatar.ForceUpdate();
}

engine::Camera* MainCamera(SceneObject& booth) {
    std::vector<engine::Camera*> cameras = booth.GetAllBelow<engine::Camera>(true);
    auto isMain = [](const engine::Camera* camera) {
        return camera->Object().name == QuveloBoothRenderer::MAIN_CAMERA_NAME;
    };
    auto main = std::ranges::find_if(cameras, isMain);
    if (main != cameras.end()) return *main;
    return cameras.empty() ? nullptr : cameras[0];
}

}  // namespace

engine::RoutineOf<QuveloBoothRenderer::Picture> QuveloPhotoBooth::RenderContent(
    engine::Shared<engine::Template> content, RenderOptions options) {
    Stage stage;
    Ref<SceneObject> booth(engine::Instantiate(*content, stage.base.Get(), engine::Keep::Local,
                                               [](SceneObject& made) { made.SetActive(false); }));
    // Its cameras draw only when they are asked to.
    for (auto* camera : booth->GetAllBelow<engine::Camera>(true)) camera->SetEnabled(false);

    auto overrides = LoadOverrideMetadatas(options.metadataOverride);
    std::vector<Ref<QuveloContext>> avatars;
    size_t count = std::min(options.characters.size(), SlotsOf(*booth).size());
    for (size_t i = 0; i < count; ++i) {
        QuveloMetadata description = options.characters[i].Clone();
        if (i < overrides.size()) description.Apply(overrides[i]);
        description.SetAllDirty();
        avatars.emplace_back(QuveloContext::Create(stage.base.Get(), std::move(description)));
        avatars.back()->SetVisible(false);
    }
    for (size_t i = 0; i < count; ++i) {
        if (avatars[i]) co_await avatars[i]->WaitContentLoading();
        if (options.progress) options.progress(float(i + 1) / float(count));
    }
    if (!booth) co_return nullptr;
    booth->SetActive(true);
    // Its motion begins.
    co_await engine::NextFrame{};
    engine::Camera* camera = booth ? MainCamera(*booth) : nullptr;
    if (!camera) {
        engine::Log::Error("a booth has no camera");
        co_return nullptr;
    }
    std::vector<Slot> slots = SlotsOf(*booth);
    for (size_t i = 0; i < std::min(count, slots.size()); ++i) {
        if (avatars[i]) StandIn(*avatars[i], slots[i]);
    }
    AddSunIfDark(*camera);
    stage.base->SetLayers(StudioLayer);
    camera->layers = 1 << StudioLayer;
    camera->background = options.backgroundColor;
    int height = options.height > 0 ? options.height : options.size;
    camera->target =
        engine::RenderTarget::Borrow(options.size, height, engine::TargetOptions{.samples = 4});
    Picture picture = camera->target;
    camera->DrawNow();
    stage.stays = !options.destroyWhenCreated;
    co_return picture;
}

}  // namespace Quvelo
