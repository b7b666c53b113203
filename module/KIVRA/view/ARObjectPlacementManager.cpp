/*
 * Puts things into the AR view and keeps a list of them for later calls. On a floor, each frame
 * casts a ray onto the recognised planes and keeps the hit as the aim, where the next thing will
 * stand; without a floor, things go to a fixed depth before the camera. AddObject sets the parent,
 * places the object, records it and calls LineUp, which lets FreePlace move and shrink those that
 * nobody has placed by hand. The list added_ is shared by adding, keeping, hiding and Reset.
 * Shadows follow a frame later in a routine of their own.
 */
#include "module/KIVRA/view/ARObjectPlacementManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/KIVRA/ACConfig.h"
#include "module/KIVRA/ACData.h"
#include "module/KIVRA/tracking/PlaneRaycaster.h"
#include "module/KIVRA/view/FlatShape.h"
#include "module/KIVRA/view/FreePlace.h"

ENGINE_COMPONENT(KIVRA::ARObjectPlacementManager, "KIVRA.Contents.ARObjectPlacementManager",
                 arCamera, slamParent, ui3DParent, aim, shadowReceiveMaterial)

namespace KIVRA {

using engine::Quaternion;
using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

namespace {

bool UseSlam() { return ACConfig::Now().Has(ACConfig::Slam); }

Vector2 ScreenSize() { return {engine::Screen::Width(), engine::Screen::Height()}; }

/// What stands there looks at the camera and stays upright.
Quaternion FaceCamera(Vector3 from, const engine::Camera& camera) {
    Vector3 way = camera.Object().Position() - from;
    way.y = 0;
    // Straight above or below the camera no level direction is left, and a rotation can't be made
    // from a zero vector, so the thing keeps the identity rotation.
    return glm::dot(way, way) > 1e-12F ? engine::LookRotation(way) : Quaternion();
}

/// Around all that is seen of it.
std::optional<engine::Bounds> BoxOf(const SceneObject& object) {
    std::optional<engine::Bounds> box;
    for (const engine::Model* model : object.GetAllBelow<engine::Model>(true)) {
        // The thing may be hidden as a whole; a booth's wall always is.
        const SceneObject& of = model->Object();
        if (&of != &object && !of.Active()) continue;
        engine::Bounds part = model->Box();
        // The first part starts the box. An empty box at the origin would stretch it to there.
        if (!box) box = part;
        box->Include(part.Min());
        box->Include(part.Max());
    }
    return box;
}

/// Of a lens before a film 24 mm high.
float FocalLength(const engine::Camera& camera) {
    // 12 is half the film's height: an angle of 60 degrees gives 12 / tan(30) = 20.8 mm.
    return 12 / std::tan(glm::radians(camera.angle) / 2);
}

}  // namespace

// --- Where the screen points to --------------------------------------------------------------------

bool ARObjectPlacementManager::Screen2ARPlane(Vector2 point, Vector3& position,
                                              Quaternion& rotation) const {
    if (!arCamera) return false;
    auto hit = Raycast(ACData::Now().planes, arCamera->ViewportRay(point / ScreenSize()));
    if (!hit) return false;
    position = hit->point;
    rotation = FaceCamera(position, *arCamera);
    return true;
}

void ARObjectPlacementManager::UpdateAimPosition() {
    // On a screen of 1000 by 2000 this is the point (500, 800). When the ray meets no plane only
    // the flag changes: position and rotation keep the last hit, and a thing added then still goes
    // there.
    isAimedPlain_ = Screen2ARPlane(ScreenSize() * Vector2(0.5F, 0.4F), aimPosition_, aimRotation_);
}

void ARObjectPlacementManager::OnFrame() {
    if (UseSlam()) UpdateAimPosition();
    if (!aim) return;
    bool isShown = IsDrawAim && isAimedPlain_;
    if (aim->Active() != isShown) aim->SetActive(isShown);
    if (!isShown) return;
    aim->SetPosition(aimPosition_);
    aim->SetRotation(aimRotation_);
    // Two metres away ScaleThere gives 0.6, so the aim gets 0.42.
    aim->SetLocalScale(Vector3(0.7F * ScaleThere()));
}

void ARObjectPlacementManager::SetTrackableTargetingPosition(bool useTargeting, Vector3 target) {
    target_ = useTargeting ? std::optional(target) : std::nullopt;
}

// --- What was added --------------------------------------------------------------------------------

bool ARObjectPlacementManager::AddObject(SceneObject& object, bool isBooth) {
    engine::Log::Info("AddObject " + object.name);
    bool isOnFloor = UseSlam();
    // A booth keeps its world pose because nothing below places it again. The others get theirs
    // from the placing that follows.
    object.SetParent(isOnFloor ? &*slamParent : &*ui3DParent,
                     isBooth ? engine::Keep::World : engine::Keep::Local);
    // Booths leave before the list is touched, so neither Reset, LineUp nor the hiding of lost
    // contents reaches them.
    if (isBooth) return isOnFloor;

    if (isOnFloor) {
        PlaceOnFloor(object);
    } else {
        PlaceBeforeCamera(object);
    }
    // Adding the same object again places it anew but keeps its one record and lines nobody up. If
    // it now stands elsewhere than recorded, the next LineUp takes it for moved and keeps it.
    auto known = std::ranges::find(added_, engine::Ref(object), &Added::object);
    if (known == added_.end()) {
        added_.push_back({.object = object,
                          .start = object.LocalPosition(),
                          .startScale = object.LocalScale(),
                          .scale = object.LocalScale()});
        LineUp(object);
    }
    // The floor is lost at the moment: it stays hidden with the others until SetActiveSlamContents
    // shows them all.
    if (isOnFloor && !areContentsSeen_) object.SetActive(false);
    return isOnFloor;
}

void ARObjectPlacementManager::PlaceOnFloor(SceneObject& object) {
    // The camera may have moved since the last frame's aim, so it is taken again.
    UpdateAimPosition();
    object.SetPosition(aimPosition_);
    object.SetRotation(aimRotation_);
    object.SetLocalScale(Vector3(ScaleThere()));
    // This needs position and scale to be set already, since it measures the box in the world
    // against the aim.
    FitBelowEdge(object);
    // The routine goes on in a later frame, when the object may be gone; hence the reference that
    // it can check.
    Start(AddShadow(engine::Ref(object)));
}

float ARObjectPlacementManager::ScaleThere() const {
    float distance = glm::distance(arCamera->Object().Position(), aimPosition_);
    // 2 m away this gives 0.6. Nearer than about 0.67 m the lower limit holds, so at 0.5 m it is
    // 0.2 and not 0.15.
    return std::max(0.3F * distance, 0.2F);
}

void ARObjectPlacementManager::FitBelowEdge(SceneObject& object) const {
    auto box = BoxOf(object);
    if (!box) return;
    // Where the sight along the upper edge passes over its feet.
    engine::Ray edge = arCamera->ViewportRay({0.5F, 0.9F});
    Vector2 way(aimPosition_.x - edge.origin.x, aimPosition_.z - edge.origin.z);
    float slope = edge.direction.y / glm::length(Vector2(edge.direction.x, edge.direction.z));
    // The height of the sight line above the feet, at their level distance from the camera. With
    // the camera 1.5 m above the floor, feet 2 m away and a slope of -0.1, 1.5 - 0.2 = 1.3 m are
    // free; something 1.7 m high is then scaled by 0.76.
    float free = edge.origin.y + glm::length(way) * slope - aimPosition_.y;
    float height = box->Max().y - aimPosition_.y;
    // It only ever shrinks. When the sight line meets the floor before the feet, free isn't
    // positive and no scale would help, so the size stays.
    if (free > 0 && height > free) object.SetLocalScale(object.LocalScale() * (free / height));
}

void ARObjectPlacementManager::PlaceBeforeCamera(SceneObject& object) const {
    float away = (arCamera->near + 0.05F) * 4;
    if (auto* own = object.GetBelow<engine::Camera>(true)) {
        float distance = glm::length(own->Object().LocalPosition());
        // An object with a camera of its own may need more room: 3 m of distance at a focal length
        // of 35 mm give a factor of 1.5. It never comes nearer than without one.
        away *= std::max(1.0F, distance * 17.5F / FocalLength(*own));
    }
    // Its parent counts in pixels of the screen, unless that would change what stands there as the phone is turned.
    float height = engine::UiRect::Of(*ui3DParent).Size().y;
    object.SetLocalPosition({0, -height, 0});
    // Height and side stay as the parent's units gave them; only the depth before the camera is
    // replaced.
    Vector3 place = arCamera->Object().PointToLocal(object.Position());
    object.SetPosition(arCamera->Object().PointToWorld({place.x, place.y, away}));
    object.SetLocalAngles({0, 180, 0});
    object.SetLocalScale(Vector3(2 * height));
}

/// Those whom nobody has moved make room, so that all are equally large. On a floor only those do that the phone has
/// pointed to since it is held as it is now: the others stand where the user wanted them.
void ARObjectPlacementManager::LineUp(const SceneObject& newcomer) {
    const SceneObject& eye = arCamera->Object();
    Vector3 up = eye.Up();
    // Floors of rooms and photos are mostly seen from above.
    constexpr float slope = 0.6F;
    const Vector3 feet = eye.PointToLocal(newcomer.Position());
    // A way back also leads down a little, but less than the sight does. For feet at y -0.5 and z
    // 2 it falls 0.15 per metre: one metre on they are seen at -0.65 / 3 = -0.22 instead of -0.25,
    // so those behind stand higher in the picture, as on a real floor.
    Vector3 ahead = eye.Forward() + up * (slope * feet.y / feet.z);
    if (UseSlam()) {
        up = {0, 1, 0};
        ahead = aimPosition_ - eye.Position();
        ahead.y = 0;
        constexpr float least = 1e-3F;
        // The camera is right above the aim: there is no direction to line up along, and all stay
        // as they are.
        if (glm::length(ahead) < least) return;
        ahead = glm::normalize(ahead);
    }
    FreePlace places(*arCamera, ahead, up, UseSlam(), covered, faces);
    std::vector<Added*> movable;
    std::vector<SceneObject*> objects;
    for (Added& each : added_) {
        // Records outlive objects destroyed elsewhere; their references are empty then.
        if (!each.object) continue;
        SceneObject& object = *each.object;
        if (&object != &newcomer) {
            const float apart = glm::distance(each.start, newcomer.LocalPosition());
            // For a newcomer with a scale of 0.6, whoever started more than 0.3 m from it belongs
            // to another spot.
            const bool isElsewhere = UseSlam() && apart > newcomer.Scale().y / 2;
            // Comparing exactly works because place and scale were read back from the object
            // itself at the end of the last run. Once kept, a thing stays kept.
            const bool isMoved =
                object.LocalPosition() != each.place || object.LocalScale() != each.scale;
            each.isKept = each.isKept || isElsewhere || isMoved;
        }
        if (each.isKept) {
            places.Add(object);
            continue;
        }
        if (UseSlam()) {
            // Back to where it stood alone, so that shifts and shrinking of earlier runs don't add
            // up.
            object.SetLocalPosition(each.start);
            object.SetLocalScale(each.startScale);
        } else {
            // The screen may have been turned since.
            const Quaternion turn = object.LocalRotation();
            // This also resets the rotation, hence the turn that is saved before and put back
            // after.
            PlaceBeforeCamera(object);
            object.SetLocalRotation(turn);
            each.startScale = object.LocalScale();
        }
        movable.push_back(&each);
        objects.push_back(&object);
    }
    // One way in the world for each of the objects, in their order, and one size for all of them.
    const auto [ways, size] = places.PlacesOf(objects);
    for (size_t i = 0; i < objects.size(); ++i) {
        if (ways[i] != Vector3()) objects[i]->SetPosition(objects[i]->Position() + ways[i]);
        objects[i]->SetLocalScale(movable[i]->startScale * size);
        movable[i]->place = objects[i]->LocalPosition();
        movable[i]->scale = objects[i]->LocalScale();
    }
}

void ARObjectPlacementManager::KeepPlace(const SceneObject& object) {
    for (Added& each : added_) each.isKept = each.isKept || each.object.Get() == &object;
}

void ARObjectPlacementManager::DeleteSceneObjectFromAddedList(const SceneObject& object) {
    // Only the record goes; the object itself lives on.
    std::erase_if(added_, [&object](const Added& added) { return added.object.Get() == &object; });
}

bool ARObjectPlacementManager::Reset() {
    // The list is empty before the first object is destroyed. Records whose object is already gone
    // still count as something for the result.
    auto added = std::exchange(added_, {});
    for (const Added& each : added) {
        if (each.object) engine::Destroy(*each.object);
    }
    return !added.empty();
}

void ARObjectPlacementManager::SetActiveSlamContents(bool isSlamTracking) {
    // Acts only on a change, so what others show or hide in between stays until the next one.
    // Without a floor the flag isn't even written.
    if (!UseSlam() || std::exchange(areContentsSeen_, isSlamTracking) == isSlamTracking) return;
    for (const Added& each : added_) {
        if (each.object) each.object->SetActive(isSlamTracking);
    }
}

// --- Their shade -----------------------------------------------------------------------------------

engine::Routine ARObjectPlacementManager::AddShadow(engine::Ref<SceneObject> object) {
    // By the next frame LineUp has given the object its final place and size, which the boxes
    // below are measured from.
    co_await engine::NextFrame{};
    if (!object) co_return;
    if (!shadowReceiveMaterial) {
        engine::Log::Error("cannnot find referenced material!!");
        co_return;
    }
    // Former squares must go at once, as the loop asks for a child of this name until there is
    // none.
    constexpr const char* name = "ShadowPlane";
    while (SceneObject* former = object->Child(name)) engine::DestroyNow(*former);
    // Each one of a group has their own.
    std::vector<engine::Bounds> boxes;
    for (const auto* figure : object->GetAllBelow<engine::SkinnedModel>(true)) {
        if (figure->Object().Active()) boxes.push_back(figure->Box());
    }
    // With one figure or none, a single box around all visible models is used, so that things
    // without a skeleton get a shadow too.
    if (boxes.size() < 2) {
        auto box = BoxOf(*object);
        if (!box) co_return;
        boxes = {*box};
    }
    for (const engine::Bounds& box : boxes) {
        SceneObject& shadow = SceneObject::Create(name);
        shadow.SetPosition(box.center);
        // The square is one unit wide, so extents of 0.3 and 0.2 give it a side of 0.9.
        shadow.SetLocalScale(Vector3(3 * std::max(box.extents.x, box.extents.z)));
        shadow.SetParent(&*object);
        // Those of several things don't flicker.
        Vector3 place = shadow.LocalPosition();
        // The box's centre is halfway up the body; this brings the square down to the object's own
        // origin.
        place.y = engine::Random::Range(-0.015F, 0.015F);
        shadow.SetLocalPosition(place);
        shadow.SetLayer(object->Layer());
        shadow.Add<FlatShape>([this](auto& shape) { shape.materials = {shadowReceiveMaterial}; });
    }
}

}  // namespace KIVRA
