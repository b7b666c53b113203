/*
 * Shows the user and a partner, or a figure of the map, on a small stage by moving only their
 * avatars and the camera. OnStart hides what would disturb, blocks movement, picks one of two
 * arrangements by the camera's mode and switches the usual camera control off. OnLateFrame then
 * puts the avatars and the camera in place again each frame, and OnDestroy returns them to what
 * was saved. An empty actors_ means that the arrangement never came about, and then the camera is
 * left alone.
 */
#include "module/app/world/people/OneToOneStage.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/avatar/PausedModes.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/IMoveInput.h"
#include "module/app/world/room/WorldPlayerRegistry.h"
#include "module/app/world/room/WorldSounds.h"

ENGINE_COMPONENT(QuveloWorld::OneToOneStage, "QuveloWorld.OneToOneStage")

namespace QuveloWorld {

using engine::Vector3;
using VezeZurozu::Net::Account;
using VezeZurozu::Net::Hovering;
using VezeZurozu::Net::HoverKind;
using VezeZurozu::Net::RoomController;

namespace {

/// Taps on the partner hit it: the player's own shape stays where the room has it.
void AddShape(engine::SceneObject& stage, const std::string& partner, Vector3 place) {
    // The object is named after the partner's id and lies in the "Room" layer. The capsule is a
    // trigger, so it can be hit without pushing anything.
    engine::SceneObject& shape = engine::SceneObject::Create(partner, stage);
    shape.SetLayer(engine::Layer::Number("Room"));
    shape.SetPosition(place);
    shape.Add<engine::Collider>([](engine::Collider& body) {
        body.kind = engine::Collider::Kind::Capsule;
        body.center = {0, 0.6F, 0};
        body.height = 1.2F;
        body.radius = 0.25F;
        body.trigger = true;
    });
}

/// Narrow pictures are taken from farther away, so that both have room for their arms.
float Distance(const engine::Camera& camera) {
    // The slope is half the picture's width at distance 1. With an angle of 60 degrees and a
    // square picture it is about 0.58, so 1.3 / 0.58 gives 2.25. At an aspect of 4:3 it is about
    // 0.77, which gives 1.69, and the usual 1.9 wins.
    constexpr float usual = 1.9F, halfWidth = 1.3F;
    float slope = std::tan(glm::radians(camera.angle / 2)) * camera.Aspect();
    return std::max(usual, halfWidth / slope);
}

}  // namespace

// --- An avatar -------------------------------------------------------------------------------------

void OneToOneStage::Actor::Stand() {
    auto* container = WorldPlayerRegistry::Get<VezeZurozu::Net::AvatarContainer>(user);
    engine::SceneObject* present = figure      ? figure.Get()
                                   : container ? container->quvelo()
                                               : nullptr;
    if (!present) return;
    // It may have been built anew.
    if (model.Get() != present) {
        // Gives the former model its own place back before the new one's is saved, since there is
        // only one set of saved values. Saving happens only when the model changes; otherwise the
        // stage's own placement would be taken for the usual one.
        GoBack();
        model = present;
        usualPlace = present->LocalPosition();
        usualTurn = present->LocalRotation();
        usualLayer = present->Layer();
        present->SetLayers(layer);
    }
    // A driver's is in the seat.
    present->SetPosition(place + Vector3(0, figure ? usualPlace.y : 0, 0));
    // The target is raised or lowered to the avatar's own height, so that it turns without
    // tilting.
    present->LookAt({lookAt.x, present->Position().y, lookAt.z});
}

void OneToOneStage::Actor::GoBack() {
    if (!model) return;
    model->SetLocalPosition(usualPlace);
    model->SetLocalRotation(usualTurn);
    model->SetLayers(usualLayer);
    // Marks the actor as returned. A second call does nothing, and a later Stand would save the
    // values afresh.
    model = nullptr;
}

// --- The stage -------------------------------------------------------------------------------------

void OneToOneStage::OnStart() {
    for (HoverKind kind : {HoverKind::Name, HoverKind::State, HoverKind::Object, HoverKind::Record,
                           HoverKind::Loss, HoverKind::Bubble}) {
        Hovering::HideAll(kind, *this);
    }
    // Players show each other theirs.
    if (figure) Hovering::HideAll(HoverKind::FunAction, *this);
    if (auto* input = RoomController::Find<IMoveInput>()) input->Block(*this);
    auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
    if (character && character->JumpState() == JUMP_STATE::PARACHUTE)
        character->CancelParachuteAction();
    Object().Add<Silence>([](Silence& silence) { silence.isOfMap = true; });

    PlayerInfo* user = WorldPlayerRegistry::Local();
    PlayerInfo* player = WorldPlayerRegistry::Get(partner);
    engine::SceneObject* other = figure ? figure.Get() : player ? player->object.Get() : nullptr;
    auto* camera = ThirdPersonCamera::instance();
    // Leaves actors_ empty, which tells OnLateFrame and OnDestroy that the camera was never taken
    // over.
    if (!user || !other || !camera) return;
    Vector3 way = other->Position() - user->object->Position();
    way.y = 0;
    // Two who stand on nearly the same spot have no direction between them, and normalizing a zero
    // vector gives no usable numbers. Below 0.01 the z axis is taken instead.
    way = glm::length(way) > 0.01F ? glm::normalize(way) : Vector3(0, 0, 1);
    // Saved before the first-person case takes a layer out, so that OnDestroy can restore the full
    // mask.
    cameraLayers_ = camera->Camera().layers;
    if (camera->cameraMode() == VIEW_MODE::FPS) {
        PlaceBetween(user->object->Position(), way);
        // The user's own avatar isn't an actor in this view, so it is kept out of the picture by
        // its layer. The partner's is put in "Room" and stays visible.
        camera->Camera().layers &= ~engine::Layer::Mask({"Default"});
    } else {
        PlaceBehind(user->object->Position(), way);
    }
    for (const Actor& actor : actors_) {
        // Modes such as riding would go on moving a player's avatar. A figure of the map has no
        // player behind it, so there is nothing to pause.
        if (!actor.figure)
            Object().Add<PausedModes>([&](PausedModes& paused) { paused.user = actor.user; });
    }
    // The partner is the last actor in both arrangements, and the shape belongs where their avatar
    // stands. PlaceBehind and PlaceBetween have to keep that order.
    AddShape(Object(), partner, actors_.back().place);
    camera->SetEnabled(false);
}

/// Seen from the side: the partner at the left, the user at the right, both turned to the camera.
void OneToOneStage::PlaceBehind(Vector3 user, Vector3 toPartner) {
    constexpr float apart = 1.7F, height = 0.65F;
    // The partner is set at a fixed distance, wherever they really are. With the user at the
    // origin and the partner along x, they stand at 1.7, the middle is 0.85, and the camera looks
    // at that middle from the side at height 0.65.
    Vector3 place = user + toPartner * apart;
    Vector3 middle = (user + place) / 2.0F;
    Vector3 side = engine::FromAngles({0, 270, 0}) * toPartner;
    actors_ = {{.user = Account::id(),
                .place = user,
                .lookAt = middle + side,
                .layer = engine::Layer::Number("Default")},
               {.user = partner,
                .figure = figure,
                .place = place,
                .lookAt = middle + side,
                .layer = engine::Layer::Number("Room")}};
    lookAt_ = middle + Vector3(0, height, 0);
    eye_ = lookAt_ + side * Distance(ThirdPersonCamera::instance()->Camera());
}

/// Through the user's eyes.
void OneToOneStage::PlaceBetween(Vector3 user, Vector3 toPartner) {
    constexpr float apart = 0.85F, beside = 0.3F, height = 0.9F;
    // Only the partner is moved, to 0.85 before the user. The camera keeps its position and looks
    // 0.3 beside the partner at height 0.9, so they stand off the centre of the picture.
    Vector3 place = user + toPartner * apart;
    actors_ = {{.user = partner,
                .figure = figure,
                .place = place,
                .lookAt = user,
                .layer = engine::Layer::Number("Room")}};
    lookAt_ = place + engine::FromAngles({0, 90, 0}) * toPartner * beside + Vector3(0, height, 0);
    eye_ = ThirdPersonCamera::instance()->Object().Position();
}

void OneToOneStage::OnLateFrame() {
    // Repeated each frame, because the avatar may have been moved or built anew since the last
    // one.
    for (Actor& actor : actors_) actor.Stand();
    auto* camera = ThirdPersonCamera::instance();
    if (!camera || actors_.empty()) return;
    camera->Object().SetPosition(eye_);
    camera->Object().LookAt(lookAt_);
}

void OneToOneStage::OnDestroy() {
    // Comes before the camera is checked, so the avatars are returned even when the camera is
    // already gone.
    for (Actor& actor : actors_) actor.GoBack();
    auto* camera = ThirdPersonCamera::instance();
    if (!camera || actors_.empty()) return;
    camera->Camera().layers = cameraLayers_;
    camera->SetEnabled(true);
    camera->ForceUpdate();
}

}  // namespace QuveloWorld
