/*
 * Puts a vehicle's model on a player, holds the avatar in its seat and shows the player's movement
 * on both. Model and avatar load independently, so OnLoaded and OnAvatarBound both try SeatAvatar,
 * which does nothing until the two are there. Worn vehicles hang on a bone instead and wait for
 * the avatar. Steer passes the thumb to Driving, OnMoved takes velocity and heading, and OnFrame
 * smooths the steering and places the model. What needs the model asks controller(), which is null
 * until it has come.
 */
#include "module/app/world/vehicle/DrivenVehicle.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO/body/StateStores.h"
#include "module/app/room-common/AvatarBody.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/area/zone/MovementAreas.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::DrivenVehicle, "QuveloWorld.DrivenVehicle")

namespace QuveloWorld {

using engine::SceneObject;
using engine::Vector3;
using VezeZurozu::Net::AvatarBody;
using VezeZurozu::Net::AvatarContainer;

namespace {

/// At which the animations of vehicles run as they are.
constexpr float usualSpeed = 4.5F * 1.5F;

/// How far to go that way from something that is nearer to the middle; none while there is no room for that.
std::optional<float> WayBack(const engine::Body* own, Vector3 middle, Vector3 way, float reach) {
    int walls =
        CharacterMovementBase::EnvironmentMask() | engine::Layer::Mask({"Character", "Default"});
    auto nearest = [&](Vector3 direction, float distance) -> std::optional<float> {
        for (const auto& hit : engine::Physics::RayAll({middle, direction}, distance, walls)) {
            if (hit.collider->Body() != own && !hit.collider->trigger) return hit.distance;
        }
        return {};
    };
    auto hit = nearest(way, reach);
    // The step back uses up room on the other side, so that side must be free for the reach plus
    // the step. With a reach of 1 and a wall at 0.8, the other way needs 1.2 free, and the result
    // is 0.2.
    if (!hit || nearest(-way, 2 * reach - *hit)) return {};
    return reach - *hit;
}

Vector3 Ahead(float heading) { return engine::FromAngles({0, heading, 0}) * Vector3(0, 0, 1); }

}  // namespace

// --- It comes and goes -----------------------------------------------------------------------------

void DrivenVehicle::OnEnable() {
    // Starting from the present heading keeps the first OnMoved from seeing a turn that never took
    // place.
    heading_ = Object().Angles().y;
    if (!IsWorn()) Load(Object());
    auto* container = Object().Get<AvatarContainer>();
    if (container && container->IsLoaded()) OnAvatarBound(*container);
}

void DrivenVehicle::OnDisable() {
    if (auto* container = Object().Get<AvatarContainer>()) OnAvatarUnbound(*container);
    if (auto* vehicle = controller()) vehicle->Dispose();
    model_.Clear();
}

void DrivenVehicle::Load(SceneObject& parent) {
    model_.Show("Vehicle_" + setting->assetKey, parent,
                [this](SceneObject& model) { OnLoaded(model); });
}

void DrivenVehicle::OnLoaded(SceneObject& model) {
    model.SetLocalPosition({});
    model.SetLocalRotation({});
    auto* vehicle = controller();
    if (!vehicle) return;
    if (IsWorn()) {
        model.SetLayers(model.Parent()->Layer());
    } else {
        // People stand on it, and walls stop it.
        int zones = engine::Layer::Number("IgnoreRaycast");
        int solid = engine::Layer::Number("Environment");
        model.Walk([=](SceneObject& part) {
            if (part.Layer() != zones) part.SetLayer(solid);
        });
        SeatAvatar();
        if (VezeZurozu::Net::Account::IsMe(Object().name)) KeepOutOfWalls(*vehicle);
    }
    // Raised last, so that listeners find the model in place and the avatar, if it is there, in
    // its seat.
    loaded.Raise(*vehicle);
}

void DrivenVehicle::KeepOutOfWalls(const VehicleStateController& vehicle) {
    if (!vehicle.boundCollider) return;
    constexpr float gap = 0.02F;
    engine::Bounds bounds = vehicle.boundCollider->Bounds();
    // The longer horizontal extent counts as half the length and the shorter as half the width,
    // whichever axis they lie on.
    auto [narrow, wide] = std::minmax(bounds.extents.x, bounds.extents.z);
    Vector3 ahead = Object().Forward();
    Vector3 right = Object().Right();
    const std::pair<Vector3, float> sides[] = {
        {ahead, wide}, {-ahead, wide}, {right, narrow}, {-right, narrow}};
    for (const auto& [way, half] : sides) {
        auto back = WayBack(Object().Get<engine::Body>(), bounds.center, way, half + gap);
        if (back) return Object().SetPosition(Object().Position() - way * *back);
    }
}

VehicleStateController* DrivenVehicle::controller() const {
    SceneObject* model = model_.Get();
    return model ? model->Get<VehicleStateController>() : nullptr;
}

void DrivenVehicle::OnAvatarBound(AvatarContainer& container) {
    SceneObject* bone = IsWorn() ? container.GetBoneTransform(setting->targetBone) : nullptr;
    if (bone) Load(*bone);
    SeatAvatar();
    things_.resize(attaches.size());
    for (size_t i = 0; i < attaches.size(); ++i) attaches[i]->Show(things_[i], container);
}

void DrivenVehicle::OnAvatarUnbound(AvatarContainer& container) {
    things_.clear();
    if (IsWorn()) model_.Clear();
    if (seat_) DestroyNow(*seat_);
    if (container.quvelo()) Quvelo::LocalPose().Put(*container.quvelo());
    // SeatAvatar moved the collider's centre to the seat; without the seat it belongs back in the
    // middle.
    if (auto* shape = Object().Get<engine::Collider>()) shape->center.x = shape->center.z = 0;
}

void DrivenVehicle::SeatAvatar() {
    auto* container = Object().Get<AvatarContainer>();
    auto* vehicle = controller();
    if (!container || !container->quvelo() || !vehicle || IsWorn()) return;
    // A seat may be left from an earlier call, and two constraints would both pull at the avatar.
    if (seat_) DestroyNow(*seat_);
    seat_ = container->quvelo()->Add<engine::Constraint>([vehicle](engine::Constraint& seat) {
        seat.sources = {{vehicle->Seat(), 1}};
        seat.turns = true;
    });
    // The driver stands where the vehicle does.
    Vector3 place = Object().PointToLocal(vehicle->Seat().Position());
    if (auto* shape = Object().Get<engine::Collider>()) {
        shape->center.x = place.x;
        shape->center.z = place.z;
    }
}

void DrivenVehicle::PlaceWorn(SceneObject& model) const {
    const auto* body = Object().Get<AvatarBody>();
    if (!body) return;
    model.SetLocalRotation(engine::FromAngles({0, -body->FootAngle(), 0}));
    // Starting from zero each time keeps the drops below from adding up over the frames. They are
    // in world units, hence the scale on the shoe height.
    model.SetLocalPosition({});
    model.SetPosition(model.Position() -
                      Vector3(0, body->ShoesHeight() * Object().LocalScale().y, 0));
}

// --- It moves --------------------------------------------------------------------------------------

Way DrivenVehicle::Steer(engine::Vector2 thumb, const Way& onFoot) {
    // A centred thumb adds no speed, so a vehicle that is steered by the thumb does not set off
    // before its model is there. One that follows the way on foot ignores the thumb and moves all
    // the same.
    if (model_.IsComing()) thumb = {};
    return driving_.Steer(*setting, thumb, onFoot, Object().Angles().y);
}

bool DrivenVehicle::TryBoost() {
    if (IsBoosting()) return false;
    driving_.Boost();
    return true;
}

void DrivenVehicle::OnMoved(Vector3 velocity, float heading) {
    constexpr float standing = 0.1F;
    constexpr float straight = 0.001F;
    Vector3 before = std::exchange(velocity_, {velocity.x, 0, velocity.z});
    // The remainder takes the short way round: from 350 to 10 degrees the difference is -340,
    // which becomes a turn of 20.
    float turn = std::remainder(heading - std::exchange(heading_, heading), 360.0F);
    bool moves = glm::length(velocity_) >= standing;
    steered_ = !moves || std::abs(turn) < straight ? 0 : std::copysign(1.0F, turn);

    Vector3 ahead = Ahead(heading);
    bool slows = glm::dot(before, ahead) >
                 glm::dot(velocity_, ahead) + setting->decreaseSpeedPerFrame * 0.5F;
    auto* motions = Object().Get<VezeZurozu::Net::AvatarMotions>();
    if (motions) motions->SetNumber("VehicleAccelerator", moves && !slows ? 1 : 0);
    auto* vehicle = controller();
    const auto* driver = Object().Get<CharacterMovementBase>();
    if (vehicle && driver) {
        float pace = driver->Parameters().acceleration * driver->Modifier().speed;
        vehicle->UpdateState(FindDrivingState(*setting, pace, before, velocity_, ahead));
        // 1 at 6.75 metres per second, 0.5 at 3.375, and below 0 backwards.
        vehicle->UpdateSpeed(glm::dot(velocity_, ahead) / usualSpeed);
    }
}

void DrivenVehicle::OnFrame() {
    constexpr float rate = 10;
    // At 60 frames a second this closes a sixth of the gap per frame; the cap at 1 keeps a frame
    // longer than 0.1 seconds from overshooting.
    blend_ = glm::mix(blend_, steered_, std::min(rate * float(engine::Time::Delta()), 1.0F));
    auto* motions = Object().Get<VezeZurozu::Net::AvatarMotions>();
    if (motions) motions->SetNumber("VehicleHandle", blend_);
    auto* vehicle = controller();
    if (!vehicle) return;
    vehicle->UpdateBlend(blend_);
    if (IsWorn()) return PlaceWorn(vehicle->Object());
    if (setting->category == CATEGORY::Water) Float(*vehicle);
    if (tilts) Tilt(*vehicle);
    const auto* body = Object().Get<AvatarBody>();
    if (seat_ && body) seat_->offset = {0, -body->ShoesHeight() * Object().LocalScale().y, 0};
}

void DrivenVehicle::Float(const VehicleStateController& vehicle) const {
    const auto* water = engine::Scenes::First<FloatingArea>();
    if (vehicle.bound.empty() || !water) return;
    SceneObject& model = vehicle.Object();
    float size = Object().LocalScale().y;
    // Taking the present lift out again keeps the result from creeping from frame to frame. At
    // size 2, with the water at 0 and the point at -0.5, the lift is 0.25; in the next frame the
    // point is at 0, and 0 - 0.25 * 2 is -0.5 again.
    float keel = vehicle.bound.front()->Position().y - model.LocalPosition().y * size;
    float lift = size > 1 ? (water->waterSurfaceHeight - keel) / size : 0;
    model.SetLocalPosition({0, lift, 0});
}

void DrivenVehicle::Tilt(const VehicleStateController& vehicle) const {
    constexpr float reach = 1;
    constexpr float share = 0.2F;
    Vector3 ahead(0, 0, 0);
    for (const auto& point : vehicle.bound) {
        auto ground = engine::Physics::Ray({point->Position(), {0, -1, 0}}, reach,
                                           CharacterMovementBase::EnvironmentMask());
        // The right side crossed with the ground's normal points ahead along the slope. Summing
        // over the points that find ground averages their slopes, as only the direction of the sum
        // is used.
        if (ground) ahead += glm::cross(Object().Right(), ground->normal);
    }
    // With no ground within reach there is no direction to look in, so the last rotation stays.
    if (glm::length(ahead) < 0.01F) return;
    SceneObject& model = vehicle.Object();
    model.SetRotation(glm::slerp(model.Rotation(), engine::LookRotation(ahead), share));
}

float DrivenVehicle::Pitch() const {
    SceneObject* model = model_.Get();
    // An angle of 350 becomes -10, so that VehicleCameraController can add it to its own angle
    // without a jump.
    return model && !IsWorn() ? std::remainder(model->LocalAngles().x, 360.0F) : 0;
}

std::string DrivenVehicle::LandingEffect() const {
    auto* vehicle = controller();
    return vehicle ? vehicle->GetLandingFxKey() : "";
}

}  // namespace QuveloWorld
