/*
 * Keeps track of where a character stands on its ground, so that devices can exchange a place that
 * stays right while the ground moves. StepOn stores the ground's path, axes, matrix and count of
 * moves. ToLocal and ToWorld convert with the first two and undo each other, while Carry uses the
 * last two to take an object along. Stepping on another ground replaces what was stored, so local
 * positions from before don't fit afterwards.
 */
#include "module/app/world/movement/Footing.h"

#include "engine/scene/Scenes.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/room/IMapLoader.h"

namespace QuveloWorld {

namespace {

using engine::SceneObject;
using engine::Vector3;

IMapLoader* Map() {
    auto* map = VezeZurozu::Net::RoomController::Find<IWorldMap>();
    return map ? map->mapLoader() : nullptr;
}

bool IsOfMap(const SceneObject& object) {
    IMapLoader* map = Map();
    // While no map is there, whatever one stands on counts as its part and gets a path.
    if (!map) return true;
    for (const auto& root : map->roots()) {
        if (root && (root.Get() == &object || object.IsUnder(*root))) return true;
    }
    return false;
}

/// The sizes from the root down, multiplied.
Vector3 SizeOf(const SceneObject& ground) {
    Vector3 size{1, 1, 1};
    for (const SceneObject* object = &ground; object; object = object->Parent()) {
        size *= object->LocalScale();
    }
    return size;
}

bool HasOwnPlace(const SceneObject& ground) {
    constexpr float equal = 0.0001F;
    IMapLoader* map = Map();
    // Here even a ground of size 1 is measured in metres along the world's axes.
    if (map && map->mapType() == qwcommonpb::MapType_Enum_Custom) return false;
    return glm::distance(SizeOf(ground), Vector3(1, 1, 1)) < equal;
}

}  // namespace

void Footing::StepOn(SceneObject* ground) {
    ground_ = ground;
    path_ = ground && IsOfMap(*ground) ? ground->Path() : std::string();
    axes_.reset();
    if (!ground) return;
    // At this moment turn times axes is no turn at all: for a ground turned by 90 degrees, a place
    // 2 m along the world's x is (2, 0, 0). Turned by 90 more, only these 90 count.
    if (!HasOwnPlace(*ground)) axes_ = glm::inverse(ground->Rotation());
    before_ = ground->ToWorld();
    moves_ = ground->Moves();
}

Vector3 Footing::ToLocal(Vector3 position) const {
    if (!HasPlace()) return position;
    if (!axes_) return ground_->PointToLocal(position);
    return glm::inverse(ground_->Rotation() * *axes_) * (position - ground_->Position());
}

Vector3 Footing::ToWorld(Vector3 local) const {
    if (!HasPlace()) return local;
    if (!axes_) return ground_->PointToWorld(local);
    return ground_->Position() + ground_->Rotation() * *axes_ * local;
}

void Footing::Carry(SceneObject& object) {
    if (!ground_ || ground_->Moves() == moves_) return;
    const engine::Matrix4& now = ground_->ToWorld();
    engine::Matrix4 way = now * glm::inverse(before_);
    object.SetPosition(Vector3(way * engine::Vector4(object.Position(), 1)));
    Vector3 ahead(way * engine::Vector4(object.Forward(), 0));
    // If the way has tipped the object's front nearly upright, no heading can be read from it, and
    // the former one stays.
    if (glm::length(Vector3(ahead.x, 0, ahead.z)) > 0.001F) {
        object.SetAngles({0, glm::degrees(std::atan2(ahead.x, ahead.z)), 0});
    }
    before_ = now;
    moves_ = ground_->Moves();
}

SceneObject* FindMapGround(const std::string& path) {
    SceneObject* found = path.empty() ? nullptr : engine::Scenes::Find(path);
    if (!found || !IsOfMap(*found)) return nullptr;
    // The shift binds before the &, so this tests the one bit of the object's layer.
    bool isGround = CharacterMovementBase::EnvironmentMask() >> found->Layer() & 1;
    return isGround ? found : nullptr;
}

}  // namespace QuveloWorld
