/*
 * Leads the world's camera behind, into the eyes of or before a target. The user's choice lives in
 * yaw_, pitch_, zoom_ and mode_; on each late frame FindWish lays the values of the CameraViews
 * over it, and Place glides from the present state towards the result. As views don't write into
 * the user's values, their end brings these back. Place also decides whether the own avatar is
 * hidden, which OnBeforeDraw carries out by changing layers and OnAfterDraw undoes. Shaking and
 * objects that turn with the camera build on the same instance.
 */
#include "module/app/world/camera/ThirdPersonCamera.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/graphics/Model.h"
#include "engine/graphics/Particles.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/app/room-common/AvatarBody.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/avatar/AvatarScale.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::ThirdPersonCamera, "QuveloWorld.ThirdPersonCamera")
ENGINE_COMPONENT(QuveloWorld::CameraView, "QuveloWorld.CameraView", target, mode, distance, height,
                 rightOffset, aside, rotateX, rotateY, smooth, rides, nearLimit)
ENGINE_COMPONENT(QuveloWorld::CameraShake, "QuveloWorld.CameraShake", powerX, powerY, interval)
ENGINE_COMPONENT(QuveloWorld::RotationSyncWithCamera, "QuveloWorld.RotationSyncWithCamera",
                 freezeAxis)
ENGINE_ENUM(QuveloWorld::VIEW_MODE, TPS, FPS, SELF)

namespace QuveloWorld {

using engine::Quaternion;
using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

namespace {

/// Part of the way that is left, whatever the frame's length.
float Share(float rate, float seconds) { return 1 - std::exp(-rate * seconds); }

/// The corners of what the camera sees first must be free, too.
constexpr float margin = 0.25F;

// Triggers don't count, as they stop nobody.
bool IsAtWall(Vector3 place, float reach = margin) {
    auto near = engine::Physics::Overlaps(place, reach, CharacterMovementBase::EnvironmentMask());
    return std::ranges::any_of(near, [](const auto& shape) { return !shape->trigger; });
}

/// From nearer one would see the own avatar from within.
constexpr float nearestToUser = 0.4F;

/// The back of the bench on which the user sits would hold the camera within the avatar. A wall beside it does.
bool IsOwnBackrest(const engine::CastHit& hit, Vector3 pivot) {
    constexpr float highest = 0.5F;
    // For a pivot at 1.4, a backrest that ends at 1.5 passes, while a shape that reaches above 1.9
    // is a wall even if it belongs to the bench. A hit from 0.4 on doesn't need the exception, as
    // the avatar can still be seen from there.
    if (hit.distance >= nearestToUser || hit.collider->Bounds().Max().y > pivot.y + highest)
        return false;
    PlayerInfo* user = WorldPlayerRegistry::Local();
    const CharacterSeat* seat = user ? CharacterSeat::Of(user->userId) : nullptr;
    const SceneObject* bench = seat && seat->place ? seat->place->Parent() : nullptr;
    return bench && hit.collider->Object().IsUnder(*bench);
}

/// One that passes behind the user would throw the view into his face.
bool IsVehicleOfOthers(const engine::CastHit& hit) {
    const auto* carrier = hit.collider->Object().GetAbove<CharacterMovementBase>();
    return carrier && carrier != WorldPlayerRegistry::Local<CharacterMovementBase>();
}

// Gives -180 to 180: 190 becomes -170. Without it the limits of the pitch would cut 350 to the
// steepest look down instead of taking it as -10.
float Wrapped(float degrees) { return std::remainder(degrees, 360.0F); }

constexpr float usualHeight = 1.4F;

/// Of a player whom an item has made large or small, also on a vehicle; what is seen follows within a moment.
float SizeOf(const SceneObject& target) {
    const auto* player = target.GetAbove<AvatarScale>();
    return player ? player->Object().LocalScale().y : 1;
}

/// Of the newest view that has it.
std::optional<float> Wished(std::optional<float> CameraView::* value) {
    std::optional<float> wished;
    for (const CameraView* view : engine::Scenes::All<CameraView>()) {
        if (view->*value) wished = view->*value;
    }
    return wished;
}

}  // namespace

ThirdPersonCamera* ThirdPersonCamera::instance() {
    return engine::Scenes::First<ThirdPersonCamera>();
}

void ThirdPersonCamera::OnCreate() { properties_ = WorldCameraProperties::Load(); }

const CameraViews& ThirdPersonCamera::Views() const {
    return WorldFlags::Is(isPortraitMode) ? properties_.portrait : properties_.landscape;
}

void ThirdPersonCamera::MeasureHeights(Quvelo::QuveloContext& avatar) {
    // Heights are taken above the avatar's own position, for both screen formats at once, so that
    // turning the device needs no new measuring. A missing bone leaves its entry empty, and Height
    // then falls back to the usual 1.4.
    Quvelo::QuveloDeformationSnapshot snapshot(avatar);
    float ground = avatar.Object().Position().y;
    auto measure = [&](const CameraViews& views) {
        Heights heights;
        for (VIEW_MODE mode : {VIEW_MODE::TPS, VIEW_MODE::FPS, VIEW_MODE::SELF}) {
            auto* bone = snapshot.GetTransform(engine::HumanBone(views.Of(mode).heightBone));
            if (bone) heights[size_t(mode)] = bone->Position().y - ground;
        }
        return heights;
    };
    wide_ = measure(properties_.landscape);
    upright_ = measure(properties_.portrait);
    size_ = snapshot.GetHeight() / VezeZurozu::Net::AvatarBody::DefaultHeight;
}

float ThirdPersonCamera::Height(VIEW_MODE mode) const {
    const Heights& heights = WorldFlags::Is(isPortraitMode) ? upright_ : wide_;
    return heights[size_t(mode)].value_or(usualHeight);
}

float ThirdPersonCamera::MaxDistance() const {
    // Only selfies depend on the avatar's own height. With a farthest of 2 m, a size of 0.57 gives
    // 1.14 and thus 1.1 m, while a size of 0.2 would give 0.4 and gets the least, 0.6.
    if (mode_ != VIEW_MODE::SELF) return Views().maxDistance;
    float farthest = Views().maxDistanceSelfie;
    if (size_ >= 1) return farthest;
    // As long as short arms are, in steps of 10 cm.
    constexpr float nearest = 0.6F;
    return std::max(std::floor(farthest * size_ * 10) / 10, nearest);
}

// --- What the user does ----------------------------------------------------------------------------

void ThirdPersonCamera::ChangeCameraMode(VIEW_MODE mode) {
    // Asking for the present mode again keeps zoom and angles.
    if (mode == mode_) return;
    // Only TPS angles are remembered; the other modes aim anew from the character's heading. This
    // must come before Aim, which overwrites yaw_ and pitch_.
    if (mode_ == VIEW_MODE::TPS) behind_ = {yaw_, pitch_};
    mode_ = mode;
    // A zoom belongs to the mode in which it was made; the new one starts at its default distance.
    // mode_ is already changed here, as Aim chooses by it and takes its pitch limits.
    zoom_.reset();
    Aim();
}

void ThirdPersonCamera::Aim() {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    // Without a character the present direction is kept.
    float heading = user && user->object ? user->object->Angles().y : yaw_;
    // It turns round the avatar to look into its face.
    constexpr float toTheFace = 230;
    switch (mode_) {
        case VIEW_MODE::TPS: return SetCameraRotation(behind_.x, behind_.y);
        case VIEW_MODE::FPS: return SetCameraRotation(heading, 0);
        // 180 would look straight into the face; 50 more looks at it from the side.
        case VIEW_MODE::SELF: return SetCameraRotation(heading + toTheFace, 15);
    }
}

void ThirdPersonCamera::Greet(const SceneObject& user) {
    // Looks from the front at first. It is stored even in another mode, so that the first change
    // to TPS shows the face, too.
    behind_ = {user.Angles().y + 180, 0};
    zoom_ = mode_ == VIEW_MODE::TPS ? std::optional(2.5F) : std::nullopt;
    Aim();
    // Jumps there, as a glide from the former place would make no sense.
    ForceUpdate();
}

void ThirdPersonCamera::ToggleCameraMode() {
    // A selfie isn't ended by the toggle.
    if (mode_ == VIEW_MODE::SELF) return;
    ChangeCameraMode(mode_ == VIEW_MODE::TPS ? VIEW_MODE::FPS : VIEW_MODE::TPS);
}

void ThirdPersonCamera::RotateCamera(float x, float y) {
    const CameraValues& values = Views().Of(mode_);
    auto sensitivity = Wished(&CameraView::sensitivity);
    // TurnAfterRunner waits for a while after this, so that it doesn't pull against the user's
    // finger.
    turnedAt_ = engine::Time::Real();
    // A view's sensitivity replaces both axes. Pitch counts downwards, so a positive y raises the
    // look.
    SetCameraRotation(yaw_ + sensitivity.value_or(values.xMouseSensitivity) * x,
                      pitch_ - sensitivity.value_or(values.yMouseSensitivity) * y);
}

void ThirdPersonCamera::SetCameraRotation(float x, float y) {
    yaw_ = Wrapped(x);
    pitch_ = Pitch(y, mode_, {Wished(&CameraView::steepest), Wished(&CameraView::steepestUp)});
}

float ThirdPersonCamera::Pitch(float degrees, VIEW_MODE mode, const Steepest& steepest) const {
    const CameraValues& values = Views().Of(mode);
    // Both limits on looking up are turned round: steepestUp is a positive number of degrees, so
    // 30 means not below -30, while yAngleMinLimit is used as it stands after two changes of sign.
    // The lower limit must not exceed the upper one, as std::clamp requires.
    return std::clamp(Wrapped(degrees), -steepest.up.value_or(-values.yAngleMinLimit),
                      steepest.down.value_or(values.yAngleMaxLimit));
}

void ThirdPersonCamera::Zoom(float metres) {
    // The mode that is shown counts, not the user's own, since a view may change it.
    VIEW_MODE shown = viewMode();
    // Through the eyes there is nothing to come nearer to; gestures are seen from outside.
    if (shown == VIEW_MODE::FPS) return;
    PlayerInfo* user = WorldPlayerRegistry::Local();
    float size = user && user->object ? SizeOf(*user->object) : 1;
    // Nearer, one would be within the avatar.
    float nearest = mode_ == VIEW_MODE::SELF ? 0.5F : std::max(0.5F, 0.401F / size);
    float now = zoom_.value_or(Views().Of(shown).defaultDistance);
    // At a size of 2, one metre changes zoom_ by 0.5 and so the camera by 1. The inner max keeps
    // the upper bound from falling below the lower one.
    zoom_ = std::clamp(now + metres / size, nearest, std::max(MaxDistance(), nearest));
}

void ThirdPersonCamera::SetReviewerMode() {
    // Both formats are widened, as the device may be turned later. Selfies keep their limits.
    for (CameraViews* views : {&properties_.landscape, &properties_.portrait}) {
        views->third.yAngleMaxLimit = 90;
        views->maxDistance = 100;
    }
}

void ThirdPersonCamera::BeginIntro() {
    if (mode_ != VIEW_MODE::TPS) return;
    // Where it is now, including what is left of a former intro.
    float away = distance_ + intro_.x;
    Vector3 angles = engine::ToAngles(turn_);
    zoom_.reset();
    SetCameraRotation(angles.y, Views().initialAngleY);
    // Where a map holds it, it stays.
    Wish wish = FindWish();
    distance_ = wish.distance;
    // The difference goes into intro_, so the sum doesn't change and nothing jumps: from 5.5 away
    // with a wish of 2.5, distance_ is 2.5 and intro_.x is 3. Place then lets intro_ fade to
    // nothing.
    intro_ = {away - distance_, Wrapped(angles.x) - wish.pitch};
}

// --- Where it looks --------------------------------------------------------------------------------

ThirdPersonCamera::Wish ThirdPersonCamera::FindWish() const {
    // Starts from the user's own values. A wish without a target is possible, and the callers must
    // then leave the camera alone.
    PlayerInfo* user = WorldPlayerRegistry::Local();
    Wish wish{
        .target = user ? user->object.Get() : nullptr, .mode = mode_, .yaw = yaw_, .pitch = pitch_};
    std::optional<float> distance = zoom_;
    std::optional<float> height;
    float heightRatio = 1;
    float size = 1;
    std::optional<float> rightOffset;
    std::optional<float> smoothFollow;
    std::optional<float> pitch;
    Steepest steepest;
    // The oldest first: newer ones write over it.
    for (CameraView* view : engine::Scenes::All<CameraView>()) {
        // targetSize counts only together with a target.
        if (view->target) {
            wish.target = view->target.Get();
            size = view->targetSize;
        }
        wish.mode = view->mode.value_or(wish.mode);
        wish.yaw = view->rotateX.value_or(wish.yaw);
        wish.smooth = view->smooth.value_or(wish.smooth);
        if (view->smoothFollow) smoothFollow = view->smoothFollow;
        wish.passesWalls |= view->passesWalls;
        if (view->rides) {
            wish.rides = true;
            wish.mode = VIEW_MODE::FPS;
        }
        if (view->rotateY) pitch = view->rotateY;
        if (view->steepest) steepest.down = view->steepest;
        if (view->steepestUp) steepest.up = view->steepestUp;
        if (view->distance) distance = view->distance;
        // Height and ratio displace each other: a newer ratio drops an older height, and a height,
        // once set, wins over the ratio below. In one view that has both, the height counts.
        if (view->heightRatio) {
            heightRatio = *view->heightRatio;
            height.reset();
        }
        if (view->height) height = view->height;
        if (view->rightOffset) rightOffset = view->rightOffset;
        wish.aside = view->aside.value_or(wish.aside);
    }
    const CameraViews& views = Views();
    wish.values = &views.Of(wish.mode);
    // Also the user's own, after a view that led further.
    wish.pitch = Pitch(pitch.value_or(wish.pitch), wish.mode, steepest);
    // Both sizes count: how large the view calls its target, and how an item has scaled the player
    // it belongs to.
    if (wish.target) size *= SizeOf(*wish.target);
    float more =
        wish.mode == VIEW_MODE::SELF ? views.additionalDistanceSelfie : views.additionalDistance;
    // Size scales the distance but not the additional part: 2.5 at a size of 2 gives 5 plus
    // `more`.
    wish.distance = wish.mode == VIEW_MODE::FPS
                        ? 0
                        : distance.value_or(wish.values->defaultDistance) * size + more;
    wish.height = height.value_or(Height(wish.mode) * heightRatio) * size;
    wish.rightOffset = rightOffset.value_or(wish.values->rightOffset);
    wish.smoothFollow = smoothFollow.value_or(wish.values->smoothFollow);
    return wish;
}

float ThirdPersonCamera::FreeDistance(Vector3 pivot, Vector3 direction, float distance) const {
    // Also ends it for the eyes' distance of 0, where there is no way to sweep.
    if (distance <= margin) return distance;
    // A ball that begins within a wall doesn't see it. As wide as players are, it never does.
    constexpr float narrow = 0.08F;
    auto hits = engine::Physics::Sphere({pivot, direction}, IsAtWall(pivot) ? narrow : margin,
                                        distance, CharacterMovementBase::EnvironmentMask());
    // Taken out one by one and not by ending the search, so that a wall behind the bench or the
    // vehicle still stops the camera.
    std::erase_if(hits, [pivot](const engine::CastHit& hit) {
        return IsOwnBackrest(hit, pivot) || IsVehicleOfOthers(hit);
    });
    // Relies on the hits being in order of distance.
    return hits.empty() ? distance : std::min(distance, hits.front().distance);
}

void ThirdPersonCamera::OnLateFrame() {
    auto seconds = float(engine::Time::Delta());
    // Before FindWish, which reads the yaw_ that this changes.
    TurnAfterRunner(seconds);
    Wish wish = FindWish();
    if (wish.target) Place(wish, seconds);
}

void ThirdPersonCamera::TurnAfterRunner(float seconds) {
    constexpr double pause = 1.5;
    const auto* user = WorldPlayerRegistry::Local<CharacterMovementBase>();
    if (!WorldFlags::HasCourse() || !user || mode_ != VIEW_MODE::TPS) return;
    // Leaves the user's own turn alone for a moment after the last drag.
    if (engine::Time::Real() < turnedAt_ + pause) return;
    Vector3 way = user->Velocity();
    constexpr float running = 1;
    // Only the speed over the ground counts, so falling or jumping on the spot doesn't turn the
    // camera.
    if (glm::length(Vector2(way.x, way.z)) < running) return;
    // Degrees a second. Who comes towards it doesn't turn it.
    constexpr float fastest = 60;
    // The sine sets the pace: 60 degrees a second when the character runs crosswise, 30 when it is
    // 30 degrees off, and none when it faces the camera.
    float off = glm::radians(Wrapped(user->Object().Angles().y - yaw_));
    yaw_ = Wrapped(yaw_ + fastest * std::sin(off) * seconds);
}

void ThirdPersonCamera::ForceUpdate() {
    // With so much time each share becomes 1, so all gliding ends in one call. intro_ is dropped
    // first, as nothing shall be left of it.
    constexpr float longEnough = 1000;
    intro_ = {};
    Wish wish = FindWish();
    if (wish.target) Place(wish, longEnough);
}

void ThirdPersonCamera::Place(const Wish& wish, float seconds) {
    // Found by the number of the mode, so their order has to follow that of VIEW_MODE.
    constexpr float angles[] = {45, 60, 30};
    Camera().angle = angles[size_t(wish.mode)];
    if (wish.rides) return Ride(wish, seconds);
    // The next ride starts from the angles the user has then.
    rideFrom_.reset();

    constexpr float introRate = 1.5F;
    intro_ *= 1 - Share(introRate, seconds);
    distance_ = glm::mix(distance_, wish.distance, Share(wish.smoothFollow, seconds));
    aside_ = glm::mix(aside_, wish.aside, Share(wish.smoothFollow, seconds));
    // Shake and intro are added only here and not to yaw_ and pitch_, so they leave the user's
    // angles as they are.
    Quaternion turn =
        engine::FromAngles({wish.pitch + shake_.y + intro_.y, wish.yaw + shake_.x, 0});
    turn_ = glm::slerp(turn_, turn, Share(wish.smooth, seconds));

    Vector3 ahead = turn_ * Vector3(0, 0, 1);
    Vector3 right = turn_ * Vector3(1, 0, 0);
    Vector3 pivot = wish.target->Position() + Vector3(0, wish.height, 0);
    // Sideways way for each metre back. An `aside` of 1 is half the screen's height, which at one
    // metre is tan(angle / 2): 0.414 for 45 degrees. The camera goes right, so the target moves
    // left.
    float rightOffset = wish.rightOffset + aside_ * std::tan(glm::radians(Camera().angle / 2));
    Vector3 direction = glm::normalize(right * rightOffset - ahead);
    float wanted = distance_ + intro_.x;
    float reach = wish.passesWalls ? wanted : FreeDistance(pivot, direction, wanted);
    // In front of a wall at once; back from it slowly.
    constexpr float backRate = 4;
    // Starts at what was used last, but not beyond what is wanted now, so that zooming in isn't
    // held up by the slow way back.
    float now = std::min(free_.value_or(reach), wanted);
    free_ = reach < now ? reach : glm::mix(now, reach, Share(backRate, seconds));
    Object().SetPosition(pivot + direction * *free_);
    Object().SetRotation(turn_);
    // Sets hidesUser_, which the near plane below depends on.
    ShowOwnAvatar(wish, *free_);
    // With a wall behind, hair and nose would reach before what it sees first.
    constexpr float usual = 0.3F;
    constexpr float head = 0.3F;
    constexpr float nearest = 0.05F;
    // A bit less than the margin: a camera that the usual ball has stopped 0.25 before a wall
    // isn't tight, one stopped by the narrow ball is.
    bool isTight = IsAtWall(Object().Position(), 0.9F * margin);
    // Seen from 0.4 the near plane is at 0.1, and from 0.6 on at the usual 0.3, so it doesn't cut
    // into the head.
    Camera().near = isTight      ? nearest
                    : hidesUser_ ? usual
                                 : std::clamp(*free_ - head, nearest, usual);
}

void ThirdPersonCamera::Ride(const Wish& wish, float seconds) {
    // Remembers the user's angles at the start. Only what is turned since then counts, so a ride
    // begins with a look straight ahead, whatever the angles were.
    if (!rideFrom_) {
        rideFrom_ = {wish.yaw, wish.pitch};
        ride_ = {};
    }
    Quaternion turn = engine::FromAngles(
        {wish.pitch + shake_.y - rideFrom_->y, wish.yaw + shake_.x - rideFrom_->x, 0});
    // Only the user's part is smoothed. The carrier's turn is taken whole below, or the view would
    // lag behind the ride.
    ride_ = glm::slerp(ride_, turn, Share(wish.smooth, seconds));
    Quaternion carried = wish.target->Rotation();
    Object().SetPosition(wish.target->Position() + carried * Vector3(0, wish.height, 0));
    // From here it glides back.
    turn_ = carried * ride_;
    // When the ride ends, Place starts from the eyes and moves out.
    distance_ = 0;
    Object().SetRotation(turn_);
    ShowOwnAvatar(wish, 0);
}

void ThirdPersonCamera::ShowOwnAvatar(const Wish& wish, float distance) {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!user) return;
    // A target that neither is the user nor hangs below the character leaves the avatar visible at
    // any distance. Both callers need a target, as it is used here without a check.
    bool isOthers =
        user->object && wish.target != user->object.Get() && !wish.target->IsUnder(*user->object);
    // The distance is the one that walls leave, so the avatar also vanishes when a wall pushes the
    // camera into it.
    bool isSeen = isOthers || wish.mode == VIEW_MODE::SELF ||
                  (wish.mode == VIEW_MODE::TPS && distance >= nearestToUser);
    hidesUser_ = !isSeen;
}

// --- Who stands in the picture ---------------------------------------------------------------------

void ThirdPersonCamera::LeaveOut(const SceneObject& player) {
    // The vehicle stays, whose layer is that of the ground.
    static const int avatars =
        engine::Layer::Mask({"Default", "Game_default", "Character", "Game_character"});
    static const int unseen = engine::Layer::Number("LeftOut");
    auto leaveOut = [&](const auto& shown) {
        for (const auto* each : shown) {
            SceneObject& object = each->Object();
            // Also keeps an object with both a model and particles from being noted twice: after
            // the first time it is on "LeftOut", which would otherwise be written back as its
            // former layer.
            if (!(avatars >> object.Layer() & 1)) continue;
            leftOut_.emplace_back(object, object.Layer());
            object.SetLayer(unseen);
        }
    };
    leaveOut(player.GetAllBelow<engine::Model>());
    leaveOut(player.GetAllBelow<engine::Particles>());
}

void ThirdPersonCamera::OnBeforeDraw(engine::Camera& camera) {
    // Kept for OnAfterDraw, which must follow each call, or the avatars would stay on the hidden
    // layer.
    layers_ = camera.layers;
    camera.layers &= ~engine::Layer::Mask({"LeftOut"});
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (hidesUser_ && user && user->object) LeaveOut(*user->object);
    std::optional<float> limit;
    for (CameraView* view : engine::Scenes::All<CameraView>()) {
        if (view->nearLimit) limit = view->nearLimit;
    }
    if (!limit) return;
    for (const std::string& id : WorldPlayerRegistry::Ids()) {
        PlayerInfo* player = WorldPlayerRegistry::Get(id);
        // The user's own avatar was already decided by hidesUser_ above.
        if (!player->object || player->IsLocal()) continue;
        Vector3 way = player->object->Position() - Object().Position();
        if (glm::length(Vector2(way.x, way.z)) < *limit) LeaveOut(*player->object);
    }
}

void ThirdPersonCamera::OnAfterDraw(engine::Camera& camera) {
    camera.layers = layers_;
    // Empties the list while going through it, so the next picture starts with none. Players may
    // have gone meanwhile, hence the check.
    for (const auto& [object, layer] : std::exchange(leftOut_, {})) {
        if (object) object->SetLayer(layer);
    }
}

// --- What goes with the camera ---------------------------------------------------------------------

void CameraShake::OnDisable() {
    // Otherwise the last jolt would stay as a lasting tilt.
    if (auto* camera = ThirdPersonCamera::instance()) camera->ShakeCamera(0, 0);
}

engine::Routine CameraShake::Shake() const {
    auto jolt = [](float power) {
        constexpr float least = 0.8F;
        // A power of 1 gives 0.8 to 1 degree to either side, so no jolt is too small to notice.
        float size = engine::Random::Range(least * power, power);
        return engine::Random::Range(0, 2) == 0 ? size : -size;
    };
    while (true) {
        // Looked up again for each jolt, so the shaking goes on when the camera comes later or is
        // another one.
        if (auto* camera = ThirdPersonCamera::instance()) {
            camera->ShakeCamera(jolt(powerX), jolt(powerY));
        }
        co_await engine::Seconds(interval);
    }
}

void RotationSyncWithCamera::OnLateFrame() {
    auto* ofWorld = ThirdPersonCamera::instance();
    // Where the world has no camera of its own, the main one leads.
    auto* camera = ofWorld ? &ofWorld->Camera() : engine::Camera::Main();
    if (!camera) return;
    constexpr int all = 7;
    // With all three bits set the rotation is taken whole, without the way through single angles.
    if (freezeAxis == all) return Object().SetRotation(camera->Object().Rotation());
    Vector3 angles = Object().Angles();
    Vector3 wanted = camera->Object().Angles();
    for (int axis = 0; axis < 3; ++axis) {
        // Bits 1, 2 and 4 stand for x, y and z, and a set bit takes that angle from the camera: 2
        // follows only its heading and keeps the object's own tilt.
        if (freezeAxis >> axis & 1) angles[axis] = wanted[axis];
    }
    Object().SetAngles(angles);
}

}  // namespace QuveloWorld
