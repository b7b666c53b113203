#include "module/app/world/camera/ThirdPersonCamera.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/app/world/hub/WorldPlayerRegistry.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/state/WorldFlags.h"

ENGINE_COMPONENT(QuveloWorld::ThirdPersonCamera, "QuveloWorld.ThirdPersonCamera")
ENGINE_COMPONENT(QuveloWorld::CameraView, "QuveloWorld.CameraView", target, mode, distance, height,
                 rightOffset, rotateX, rotateY, smooth)
ENGINE_COMPONENT(QuveloWorld::RotationSyncWithCamera, "QuveloWorld.RotationSyncWithCamera")
ENGINE_ENUM(QuveloWorld::VIEW_MODE, TPS, FPS, SELF)

namespace QuveloWorld {

using engine::Quaternion;
using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

namespace {

/// Part of the way that is left, whatever the frame's length.
float Share(float rate, float seconds) { return 1 - std::exp(-rate * seconds); }

float Wrapped(float degrees) { return std::remainder(degrees, 360.0F); }

constexpr float usualHeight = 1.4F;

}  // namespace

ThirdPersonCamera* ThirdPersonCamera::instance() {
    return engine::Scenes::First<ThirdPersonCamera>();
}

void ThirdPersonCamera::OnCreate() { properties_ = WorldCameraProperties::Load(); }

const CameraViews& ThirdPersonCamera::Views() const {
    return WorldFlags::Is(isPortraitMode) ? properties_.portrait : properties_.landscape;
}

void ThirdPersonCamera::MeasureHeights(Quvelo::QuveloContext& avatar) {
    Quvelo::QuveloDeformationSnapshot snapshot(avatar);
    float ground = avatar.Object().Position().y;
    for (VIEW_MODE mode : {VIEW_MODE::TPS, VIEW_MODE::FPS, VIEW_MODE::SELF}) {
        auto* bone = snapshot.GetTransform(engine::HumanBone(Views().Of(mode).heightBone));
        heights_[size_t(mode)] = bone ? std::optional(bone->Position().y - ground) : std::nullopt;
    }
}

float ThirdPersonCamera::Height(VIEW_MODE mode) const {
    return heights_[size_t(mode)].value_or(usualHeight);
}

// --- What the user does ----------------------------------------------------------------------------

void ThirdPersonCamera::ChangeCameraMode(VIEW_MODE mode) {
    if (mode == mode_) return;
    if (mode_ == VIEW_MODE::TPS) behind_ = {yaw_, pitch_};
    PlayerInfo* user = WorldPlayerRegistry::Local();
    float heading = user && user->object ? user->object->Angles().y : yaw_;
    // It turns round the avatar to look into its face.
    constexpr float toTheFace = 230;
    mode_ = mode;
    zoom_.reset();
    switch (mode) {
        case VIEW_MODE::TPS: return SetCameraRotation(behind_.x, behind_.y);
        case VIEW_MODE::FPS: return SetCameraRotation(heading, 0);
        case VIEW_MODE::SELF: return SetCameraRotation(heading + toTheFace, 15);
    }
}

void ThirdPersonCamera::ToggleCameraMode() {
    if (mode_ == VIEW_MODE::SELF) return;
    ChangeCameraMode(mode_ == VIEW_MODE::TPS ? VIEW_MODE::FPS : VIEW_MODE::TPS);
}

void ThirdPersonCamera::RotateCamera(float x, float y) {
    const CameraValues& values = Views().Of(mode_);
    SetCameraRotation(yaw_ + values.xMouseSensitivity * x, pitch_ - values.yMouseSensitivity * y);
}

void ThirdPersonCamera::SetCameraRotation(float x, float y) {
    const CameraValues& values = Views().Of(mode_);
    yaw_ = Wrapped(x);
    pitch_ = std::clamp(Wrapped(y), values.yAngleMinLimit, values.yAngleMaxLimit);
}

void ThirdPersonCamera::Zoom(float metres) {
    bool isSelf = mode_ == VIEW_MODE::SELF;
    const CameraViews& views = Views();
    float farthest = isSelf ? views.maxDistanceSelfie : views.maxDistance;
    zoom_ = std::clamp(zoom_.value_or(views.Of(mode_).defaultDistance) + metres, 0.5F, farthest);
}

void ThirdPersonCamera::BeginIntro() {
    if (mode_ != VIEW_MODE::TPS) return;
    const CameraViews& views = Views();
    intro_ = {distance_ - views.third.defaultDistance, -views.initialAngleY};
    zoom_.reset();
    SetCameraRotation(engine::ToAngles(turn_).y, views.initialAngleY);
}

// --- Where it looks --------------------------------------------------------------------------------

ThirdPersonCamera::Wish ThirdPersonCamera::FindWish() const {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    Wish wish{
        .target = user ? user->object.Get() : nullptr, .mode = mode_, .yaw = yaw_, .pitch = pitch_};
    std::optional<float> distance = zoom_;
    std::optional<float> height;
    std::optional<float> rightOffset;
    // The oldest first: newer ones write over it.
    for (CameraView* view : engine::Scenes::All<CameraView>()) {
        if (view->target) wish.target = view->target.Get();
        wish.mode = view->mode.value_or(wish.mode);
        wish.yaw = view->rotateX.value_or(wish.yaw);
        wish.pitch = view->rotateY.value_or(wish.pitch);
        wish.smooth = view->smooth.value_or(wish.smooth);
        if (view->distance) distance = view->distance;
        if (view->height) height = view->height;
        if (view->rightOffset) rightOffset = view->rightOffset;
    }
    const CameraViews& views = Views();
    wish.values = &views.Of(wish.mode);
    float more =
        wish.mode == VIEW_MODE::SELF ? views.additionalDistanceSelfie : views.additionalDistance;
    wish.distance =
        wish.mode == VIEW_MODE::FPS ? 0 : distance.value_or(wish.values->defaultDistance) + more;
    wish.height = height.value_or(Height(wish.mode));
    wish.rightOffset = rightOffset.value_or(wish.values->rightOffset);
    return wish;
}

float ThirdPersonCamera::FreeDistance(Vector3 pivot, Vector3 direction, float distance) const {
    // The corners of what it sees first must be free, too.
    constexpr float margin = 0.25F;
    if (distance <= margin) return distance;
    auto hits = engine::Physics::Sphere({pivot, direction}, margin, distance,
                                        CharacterMovementBase::EnvironmentMask());
    return hits.empty() ? distance : std::min(distance, hits.front().distance);
}

void ThirdPersonCamera::OnLateFrame() {
    Wish wish = FindWish();
    if (wish.target) Place(wish, float(engine::Time::Delta()));
}

void ThirdPersonCamera::ForceUpdate() {
    constexpr float longEnough = 1000;
    intro_ = {};
    Wish wish = FindWish();
    if (wish.target) Place(wish, longEnough);
}

void ThirdPersonCamera::Place(const Wish& wish, float seconds) {
    constexpr float introRate = 1.5F;
    intro_ *= 1 - Share(introRate, seconds);
    distance_ = glm::mix(distance_, wish.distance, Share(wish.values->smoothFollow, seconds));
    Quaternion turn =
        engine::FromAngles({wish.pitch + shake_.y + intro_.y, wish.yaw + shake_.x, 0});
    turn_ = glm::slerp(turn_, turn, Share(wish.smooth, seconds));

    Vector3 ahead = turn_ * Vector3(0, 0, 1);
    Vector3 right = turn_ * Vector3(1, 0, 0);
    Vector3 pivot = wish.target->Position() + Vector3(0, wish.height, 0);
    Vector3 direction = glm::normalize(right * wish.rightOffset - ahead);
    float wanted = distance_ + intro_.x;
    float nearest = FreeDistance(pivot, direction, wanted);
    // In front of a wall at once; back from it slowly.
    constexpr float backRate = 4;
    float now = std::min(free_.value_or(nearest), wanted);
    free_ = nearest < now ? nearest : glm::mix(now, nearest, Share(backRate, seconds));
    Object().SetPosition(pivot + direction * *free_);
    Object().SetRotation(turn_);
    ShowOwnAvatar(wish, *free_);

    constexpr float angles[] = {45, 60, 30};
    Camera().angle = angles[size_t(wish.mode)];
}

void ThirdPersonCamera::ShowOwnAvatar(const Wish& wish, float distance) {
    // From within it one would see teeth.
    constexpr float nearest = 0.4F;
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!user || wish.target != user->object.Get()) return;
    bool isSeen =
        wish.mode == VIEW_MODE::SELF || (wish.mode == VIEW_MODE::TPS && distance >= nearest);
    int own = engine::Layer::Mask({"Default"});
    Camera().layers = isSeen ? Camera().layers | own : Camera().layers & ~own;
}

void RotationSyncWithCamera::OnLateFrame() {
    if (auto* camera = ThirdPersonCamera::instance()) {
        Object().SetRotation(camera->Object().Rotation());
    }
}

}  // namespace QuveloWorld
