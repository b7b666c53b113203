/*
 * Turns the comings and goings of users into one event when a mirror comes into sight and one when
 * it is lost.
 */
#include "module/app/world/area/zone/MirrorRenderArea.h"

#include <algorithm>

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::MirrorRenderArea, "QuveloWorld.MirrorRenderArea")

namespace QuveloWorld {

void MirrorRenderArea::Update() {
    const PlayerInfo* user = WorldPlayerRegistry::Local();
    bool isSeen = user && std::ranges::any_of(Users(), [user](const std::string& account) {
                      return account == user->userId || user->IsObservingTarget(account);
                  });
    // Raises only on a change, and stores the new state before listeners run.
    if (std::exchange(isSeen_, isSeen) != isSeen) (isSeen ? OnEnter : OnExit).Raise();
}

}  // namespace QuveloWorld
