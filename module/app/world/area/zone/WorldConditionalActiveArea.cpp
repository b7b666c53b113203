/*
 * Switches zones on and off from outside and tells who walks into them. A zone joins the registry
 * when it is created and hides its effects at once, since it starts inactive. Features then find
 * it by a test, usually on its conditions, and SetActive shows or hides the effects. Entering is
 * told whatever the state is, so a listener that cares has to ask IsActivated itself.
 */
#include "module/app/world/area/zone/WorldConditionalActiveArea.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldConditionalActiveArea, "QuveloWorld.WorldConditionalActiveArea",
                 conditions, activeEffects)

namespace QuveloWorld {

engine::Event<WorldConditionalActiveArea&, PlayerInfo&>& WorldConditionalActiveArea::Entered() {
    static engine::Global<engine::Event<WorldConditionalActiveArea&, PlayerInfo&>> entered;
    return *entered;
}

std::string WorldConditionalActiveArea::At(size_t index) const {
    return index < conditions.size() ? conditions[index] : "";
}

void WorldConditionalActiveArea::OnCreate() {
    WorldTriggerArea::OnCreate();
    WorldConditionalActiveAreaRegistry::Add(std::to_string(Object().Id()), *this);
    ShowEffects();
}

void WorldConditionalActiveArea::SetActive(bool active) {
    // The effects are touched only when the state really changes; asking for the same state twice
    // leaves them alone.
    if (std::exchange(isActivated_, active) != active) ShowEffects();
}

void WorldConditionalActiveArea::ShowEffects() const {
    for (const auto& effect : activeEffects) {
        if (effect) effect->SetActive(isActivated_);
    }
}

void WorldConditionalActiveArea::OnTriggerAreaEnter(engine::Collider& /*other*/,
                                                    PlayerInfo* player) {
    if (player) Entered().Raise(*this, *player);
}

WorldConditionalActiveArea* WorldConditionalActiveAreaRegistry::Get(const Test& test) {
    // Kept in a local, because the iterator that is found points into it.
    auto all = All();
    auto found = std::ranges::find_if(all, [&](const auto* area) { return test(*area); });
    return found == all.end() ? nullptr : *found;
}

WorldConditionalActiveArea* WorldConditionalActiveAreaRegistry::GetActive(const Test& test) {
    return Get([&](const auto& area) { return area.IsActivated() && test(area); });
}

void WorldConditionalActiveAreaRegistry::SetActive(bool isActive, const Test& test) {
    for (WorldConditionalActiveArea* area : All()) {
        if (test(*area)) area->SetActive(isActive);
    }
}

}  // namespace QuveloWorld
