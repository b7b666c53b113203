/*
 * Adds the map's scene on start, then turns three joysticks into flight in each late frame. One
 * moves the object, one turns and lifts it, and one tilts the camera below it.
 */
#include "module/app/world/hub/WorldBackgroundTestLoader.h"

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"

ENGINE_COMPONENT(QuveloWorld::WorldBackgroundTestLoader, "QuveloWorld.WorldBackgroundTestLoader",
                 scene, cam, moveJoystick, viewJoystick, dragJoystick)

namespace QuveloWorld {

void WorldBackgroundTestLoader::OnStart() {
    engine::Screen::SetFrameRate(30);
    moveJoystick->ChangeFixed(true);
    viewJoystick->ChangeFixed(true);
    dragJoystick->ChangeFixed(false);
    engine::Scenes::Load(scene, engine::Scenes::Mode::Add);
}

void WorldBackgroundTestLoader::OnLateFrame() {
    // In one frame.
    constexpr float metres = 0.5F;
    // Steps are per frame, not per second: at 30 frames a second, 3 degrees make 90 and 0.5 metres
    // make 15.
    constexpr float turn = 3;
    constexpr float tilt = 2;
    engine::Vector2 move = moveJoystick->Direction();
    engine::Vector2 view = viewJoystick->Direction();
    float up = tilt * dragJoystick->Direction().y;
    cam->SetLocalRotation(cam->LocalRotation() * engine::AngleAxis(-up, {1, 0, 0}));
    engine::SceneObject& self = Object();
    // Multiplied from the left, the turn is about the upright axis; the position below already
    // uses the new rotation.
    self.SetRotation(engine::AngleAxis(turn * view.x, {0, 1, 0}) * self.Rotation());
    self.SetPosition(self.Position() +
                     self.Rotation() * (metres * engine::Vector3(move.x, view.y, move.y)));
}

}  // namespace QuveloWorld
