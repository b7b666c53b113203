/*
 * Marks an area as not free while a seat uses it, and frees it when the last such seat goes.
 */
#include "module/app/world/area/seat/TakenPlace.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"

ENGINE_COMPONENT(QuveloWorld::TakenPlace, "QuveloWorld.TakenPlace", area)

namespace QuveloWorld {

void TakenPlace::OnEnable() {
    CharacterSeat::OnEnable();
    if (area) area->SetFree(false);
}

void TakenPlace::OnDisable() {
    CharacterSeat::OnDisable();
    // Another seat may already have taken the area before this one is disabled.
    bool isTaken = std::ranges::any_of(
        engine::Scenes::All<TakenPlace>(),
        [this](const TakenPlace* other) { return other != this && other->area == area; });
    if (area && !isTaken) area->SetFree(true);
}

}  // namespace QuveloWorld
