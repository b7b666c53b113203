/*
 * Keeps a list of avatars and decides in the late part of a frame how much detail each may leave
 * out. Avatars enter and leave through static calls, so the list lives in shared state and not in
 * the manager. A frame hands the main camera to the policy first and then asks it about one avatar
 * after another, since the policy remembers the camera's direction in between.
 */
#include "module/QUVELO/context/QuveloContextLODManager.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(Quvelo::QuveloContextLODManager, "Quvelo.QuveloContextLODManager", mainCamera)

namespace Quvelo {

namespace {

struct State {
    engine::Ref<QuveloContextLODManager> instance;
    std::vector<QuveloLOD> lods;
    QuveloDistanceBasedLODPolicy distancePolicy;
    // Set when the current manager ends; nothing here sets it back, so Add and Remove do nothing
    // from then on.
    bool isDestroyed = false;
};
engine::Global<State> state;

}  // namespace

// --- By distance -----------------------------------------------------------------------------------

void QuveloDistanceBasedLODPolicy::Begin(const engine::Camera& camera) {
    cameraVector_ = camera.Object().Forward();
}

QuveloLODFlags QuveloDistanceBasedLODPolicy::GetLODFlag(const engine::Camera& camera,
                                                        const QuveloLOD& lod) {
    const engine::SceneObject& head = *lod.headTransform;
    // Rounding can push the product of two unit vectors to 1.0000001, for which acos gives NaN;
    // hence the clamp.
    float cosine = std::clamp(glm::dot(head.Rotation() * lod.faceAxis, cameraVector_), -1.0F, 1.0F);
    // A face turned straight at the camera looks against its view: cosine -1, 180 degrees, which
    // passes a limit of 90. Seen from behind it is 0 degrees and fails.
    bool isFacing = glm::degrees(std::acos(cosine)) >= cullingAngle;
    bool isNear = glm::distance(head.Position(), camera.Object().Position()) < cullingDistance;
    return isFacing && isNear ? QuveloLODFlags::None : QuveloLODFlags::All;
}

// --- The manager -----------------------------------------------------------------------------------

QuveloContextLODManager* QuveloContextLODManager::Instance() { return state->instance.Get(); }

void QuveloContextLODManager::Add(QuveloContext& context) {
    auto known = std::ranges::find(state->lods, engine::Ref(context), &QuveloLOD::context);
    if (state->isDestroyed || known != state->lods.end()) return;
    QuveloLOD lod{engine::Ref(context), context.Bone("head")};
    const auto& bones = context.Renderer()->bones;
    auto head = std::ranges::find(bones, lod.headTransform);
    if (head != bones.end()) {
        const auto& bindPoses = context.Renderer()->mesh->Read().bindPoses;
        // The third column is where the mesh's z axis lands in the head bone's own space. Without
        // a head among the bones the default axis stays.
        lod.faceAxis = glm::normalize(engine::Vector3(bindPoses[size_t(head - bones.begin())][2]));
    }
    state->lods.push_back(lod);
}
void QuveloContextLODManager::Remove(QuveloContext& context) {
    if (state->isDestroyed) return;
    auto removed = std::erase_if(state->lods, [&context](const QuveloLOD& lod) {
        return lod.context == engine::Ref(context);
    });
    // An avatar that wasn't listed keeps its flags.
    if (removed > 0) context.SetLODFlags(QuveloLODFlags::None);
}

IQuveloLODPolicy& QuveloContextLODManager::LODPolicy() { return state->distancePolicy; }

void QuveloContextLODManager::OnCreate() {
    if (state->instance) throw std::logic_error("LOD Manager is already created");
    state->instance = *this;
}
void QuveloContextLODManager::OnDestroy() {
    // A second manager, refused in OnCreate, must not end the first one's state.
    if (state->instance != engine::Ref(*this)) return;
    state->instance = {};
    state->isDestroyed = true;
}

void QuveloContextLODManager::OnLateFrame() {
    if (!mainCamera) return;
    IQuveloLODPolicy& policy = LODPolicy();
    policy.Begin(*mainCamera);
    for (const QuveloLOD& lod : state->lods) {
        if (!lod.context || !lod.headTransform) continue;
        QuveloLODFlags flags = policy.GetLODFlag(*mainCamera, lod);
        // Flags are handed over just when they differ from those the avatar has.
        if (flags != lod.context->LODFlags()) lod.context->SetLODFlags(flags);
    }
}

}  // namespace Quvelo
