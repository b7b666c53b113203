/*
 * Pairs each Enter with one Leave, however many trigger events a player causes, by keeping the ids
 * of those served.
 */
#include "module/app/world/area/zone/PlayerArea.h"

namespace QuveloWorld {

void PlayerArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (player && served_.insert(player->userId).second) Enter(*player);
}

void PlayerArea::OnTriggerAreaExit(engine::Collider& /*other*/, PlayerInfo* player) {
    if (player && served_.erase(player->userId) > 0) Leave(*player);
}

void PlayerArea::OnUsersForgotten() {
    // Walks over a copy, because the loop erases from served_ itself.
    for (const std::string& user : std::set(served_)) {
        if (Users().contains(user)) continue;
        served_.erase(user);
        if (PlayerInfo* player = WorldPlayerRegistry::Get(user)) Leave(*player);
    }
}

}  // namespace QuveloWorld
