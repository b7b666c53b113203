/*
 * Carries out the shell's calls that place the avatar and the camera, choose the motion and fill
 * the room. `ListenOnStage` ties the shell's names to small templates and lambdas, which look up
 * the main avatar or its room at the time of the call and mostly throw if there is none. Clips
 * arrive some time after they were asked for, so `SetAnimationClip` and `LoadAnimatorController`
 * share two counters that decide which request may still change the motion.
 */
#include <stdexcept>

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/bridge/NativeProxyCharacter.h"

using engine::Quaternion;
using engine::SceneObject;
using engine::Vector3;
using Quvelo::QuveloContext;
using Quvelo::QuveloRoomRenderer;

namespace {

// The graph in which `SetAnimationClip` plays a lone clip; its own clips are all overridden by
// that one.
constexpr const char* singleClip = "FaceShopAnimatorController";

QuveloContext& Avatar() {
    QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar) throw std::logic_error("there is no avatar yet");
    return *avatar;
}
SceneObject& Figure() { return Avatar().Object(); }

QuveloRoomRenderer& Room() {
    QuveloRoomRenderer* room = MainAvatar::MainRoomRenderer();
    if (!room) throw std::logic_error("there is no avatar yet");
    return *room;
}
SceneObject& Eye() { return Room().Object(); }

// --- Placement

template <SceneObject& (*Whose)(), void (SceneObject::*Set)(Vector3)>
void Put(float x, float y, float z) {
    (Whose().*Set)({x, y, z});
}
// Gives x, y, z in the order `Put` takes them, so the shell can send back what it has read.
template <SceneObject& (*Whose)(), Vector3 (SceneObject::*Get)() const>
std::vector<float> Tell() {
    Vector3 value = (Whose().*Get)();
    return {value.x, value.y, value.z};
}
// The shell sends w last, but the constructor takes it first: no rotation arrives as 0, 0, 0, 1
// and becomes `Quaternion(1, 0, 0, 0)`.
template <void (SceneObject::*Set)(Quaternion)>
void Turn(float x, float y, float z, float w) {
    (Figure().*Set)(Quaternion(w, x, y, z));
}
// Puts w last again, to match what `Turn` expects.
template <Quaternion (SceneObject::*Get)() const>
std::vector<float> TellTurn() {
    Quaternion value = (Figure().*Get)();
    return {value.x, value.y, value.z, value.w};
}

// --- The room

using Request = QuveloAssetRequest;
/// Only the last one asked for is shown.
engine::Global<engine::Latest<Request::RequestResult>> placeholder;

void SetRoomPlaceHolder(const std::string& path) {
    // The texture comes later, when the room may be gone, so the callback tests this reference
    // before using it.
    engine::Ref<QuveloRoomRenderer> room(Room());
    placeholder->Ask(Request::Create(path, Request::AssetType::Texture),
                     [room](const engine::Result<Request::RequestResult>& result) {
                         if (!room || !result || !*result) return;
                         room->SetPlaceholder(result->Get<engine::Texture>());
                     });
}
void ClearRoomPlaceHolder() {
    // The request goes first, so that a texture still on its way doesn't fill the room again after
    // it was cleared.
    placeholder->Clear();
    Room().ClearPlaceholder();
}

// --- Its motion

/// Clips take their time to come: one that was asked for earlier doesn't replace what was asked for later.
struct Wishes {
    // Number of the newest request; clips and graphs are counted together.
    int last = 0;
    // Number of the request whose motion is in place. A clip with a lower number comes too late.
    int shown = 0;
};
engine::Global<Wishes> wishes;

// Booleans and integers arrive here as floats too, true as 1 and false as 0; integers beyond 2^24
// may be rounded. Without an animator or a key nothing happens, but without an avatar `Avatar()`
// throws.
void SetParameter(const std::string& key, float value) {
    engine::MotionPlayer* animator = Avatar().Animator();
    if (animator && !key.empty()) animator->SetNumber(key, value);
}

}  // namespace

void NativeProxyCharacter::ListenOnStage(engine::ShellHandler& handler) {
    using std::string;
    handler.On("setLocalPosition", Put<Figure, &SceneObject::SetLocalPosition>);
    handler.On("getLocalPosition", Tell<Figure, &SceneObject::LocalPosition>);
    handler.On("setLocalEulerAngles", Put<Figure, &SceneObject::SetLocalAngles>);
    handler.On("getLocalEulerAngles", Tell<Figure, &SceneObject::LocalAngles>);
    handler.On("setRotation", Turn<&SceneObject::SetRotation>);
    handler.On("getRotation", TellTurn<&SceneObject::Rotation>);
    handler.On("setLocalRotation", Turn<&SceneObject::SetLocalRotation>);
    handler.On("getLocalRotation", TellTurn<&SceneObject::LocalRotation>);
    handler.On("setCameraPosition", Put<Eye, &SceneObject::SetPosition>);
    handler.On("getCameraPosition", Tell<Eye, &SceneObject::Position>);
    handler.On("setCameraLocalPosition", Put<Eye, &SceneObject::SetLocalPosition>);
    handler.On("getCameraLocalPosition", Tell<Eye, &SceneObject::LocalPosition>);

    handler.On("getBonePositionY", GetBonePositionY);
    handler.On("setAnimationClip", [](string path, std::shared_ptr<engine::ShellTarget> callback) {
        // The lambda keeps the shell's target until the clip has been tried. A clip that is late
        // or can't be loaded is reported as false.
        SetAnimationClip(path, [callback](bool isSuccess) {
            engine::Shell::Tell(callback, "onSetAnimationClip", isSuccess);
        });
    });
    handler.On("loadAnimatorController", LoadAnimatorController);
    handler.On("setAnimatorBool", [](string key, bool value) { SetParameter(key, value ? 1 : 0); });
    handler.On("setAnimatorFloat", SetParameter);
    handler.On("setAnimatorInteger",
               [](string key, int32_t value) { SetParameter(key, float(value)); });
    handler.On("setEditorMode", [](bool isEditing) { Avatar().editMode = isEditing; });
    // Doesn't go through `Avatar()`, so a missing avatar means false here, while the setter above
    // throws.
    handler.On("isEditorMode", [] {
        QuveloContext* avatar = MainAvatar::MainContext();
        return avatar && avatar->editMode;
    });

    handler.On("setRoomFill", [](float fill) { Room().SetFill(fill); });
    handler.On("getRoomFill", [] { return Room().fill; });
    handler.On("setRoomPlaceHolder", SetRoomPlaceHolder);
    handler.On("clearRoomPlaceHolder", ClearRoomPlaceHolder);
}

// Reads the bone's height through a snapshot made for this one call. The result is 0 for an
// unknown name, for `None` and what follows it in the enum, for an avatar that isn't initialized
// and for a bone it lacks, so 0 doesn't prove that a bone was found.
float NativeProxyCharacter::GetBonePositionY(const std::string& bone) {
    auto which = engine::ReadEnum<engine::HumanBone>(bone);
    if (!which || *which >= engine::HumanBone::None) return 0;
    QuveloContext& avatar = Avatar();
    // Comes before the test for initialization, and the avatar stays active afterwards, whatever
    // is returned.
    avatar.Object().SetActive(true);
    if (!avatar.IsInitialized()) return 0;
    Quvelo::QuveloDeformationSnapshot atRest(avatar);
    SceneObject* found = atRest.GetTransform(*which);
    return found ? found->Position().y : 0;
}

// Makes the graph show one clip whichever state it is in, by overriding the clips of plain states
// and of blends alike. Two plain states and a third that blends three clips give five pairs with
// the same target. The graph must not be null; `SetAnimationClip` checks that before it calls.
void NativeProxyCharacter::Play(engine::MotionPlayer& animator,
                                engine::Shared<engine::MotionGraph> graph,
                                const engine::Shared<engine::Clip>& clip) {
    animator.overrides.clear();
    for (const engine::MotionLayer& layer : graph->layers) {
        for (const engine::MotionState& state : layer.states) {
            if (state.clip) animator.overrides.push_back({state.clip, clip});
            for (const auto& blend : state.blends) animator.overrides.push_back({blend.clip, clip});
        }
    }
    // Moved last, because the loop above still reads the layers through this pointer.
    animator.graph = std::move(graph);
}

// Takes its number when asked and is judged when loaded. Say clip A gets 1 and clip B gets 2: if B
// comes first, `shown` becomes 2, and A is dropped since 1 < 2. If A comes first, it plays until B
// arrives. Should B fail, `shown` doesn't change, so A may still play.
void NativeProxyCharacter::SetAnimationClip(const std::string& path, const Completed& completed) {
    using Result = engine::Result<Request::RequestResult>;
    int wish = ++wishes->last;
    Request::Create(path, Request::AssetType::Animation)
        .Then(engine::Always(), [completed, wish](const Result& result) {
            auto clip = result ? result->Get<engine::Clip>() : nullptr;
            auto graph = engine::Resources::Load<engine::MotionGraph>(singleClip);
            // Looked up on arrival rather than when the clip was asked for, as the avatar may have
            // gone or changed meanwhile.
            QuveloContext* avatar = MainAvatar::MainContext();
            bool isLate = wish < wishes->shown;
            bool canPlay = clip && graph && avatar && avatar->Animator() && !isLate;
            if (canPlay) {
                wishes->shown = wish;
                Play(*avatar->Animator(), graph, clip);
            }
            if (completed) completed(canPlay);
        });
}

// An empty path takes the present graph away. A path that can't be loaded returns false before the
// motion or the counters are touched, so clips on their way still count.
bool NativeProxyCharacter::LoadAnimatorController(const std::string& path) {
    engine::Shared<engine::MotionGraph> graph;
    if (!path.empty()) {
        graph = engine::Resources::Load<engine::MotionGraph>(path);
        if (!graph) return false;
    }
    engine::MotionPlayer* animator = Avatar().Animator();
    if (!animator) throw std::logic_error("the avatar has no body yet");
    // A graph is in place at once, so its number is also the shown one. With clip 3 on its way,
    // both counters become 4, and the clip is dropped when it comes, since 3 < 4.
    wishes->shown = ++wishes->last;
    // A graph that is already playing is left alone, its overrides included.
    if (graph && animator->graph == graph) return true;
    animator->overrides.clear();
    animator->graph = graph;
    return true;
}
