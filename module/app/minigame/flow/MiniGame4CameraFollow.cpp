/*
 * Places its object at the main player's position plus offset on each late frame, ignoring the
 * player's rotation. Without a player it stays put.
 */
#include "module/app/minigame/flow/MiniGame4CameraFollow.h"

#include "engine/base/Record.h"
#include "module/app/minigame/player/Players.h"

ENGINE_COMPONENT(MiniGame::MiniGame4CameraFollow, "MiniGame.MiniGame4CameraFollow", offset)

void MiniGame::MiniGame4CameraFollow::OnLateFrame() {
    const auto* players = VezeZurozu::Net::RoomController::Find<Players>();
    const auto* me = players ? players->GetMainPlayer() : nullptr;
    if (me) Object().SetPosition(me->Object().Position() + offset);
}
