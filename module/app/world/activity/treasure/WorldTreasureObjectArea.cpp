/*
 * Keeps the numbered list of places where chests can stand and switches each between empty and
 * filled. On start a place takes the next number, hides its looks and settles on the ground.
 * SetActive() then shows one of its own looks or a box from the pool, and a tap goes to the room's
 * Treasure with that number. The numbers must agree with the server's, so the order in which
 * places start matters.
 */
#include "module/app/world/activity/treasure/WorldTreasureObjectArea.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/graphics/Drawable.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/activity/treasure/Treasure.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_RECORD(QuveloWorld::WorldTreasureObjectArea::Resource, levelKey, resource)
ENGINE_COMPONENT(QuveloWorld::WorldTreasureObjectArea, "QuveloWorld.WorldTreasureObjectArea", level)

namespace QuveloWorld {

namespace {

/// In the map's order. Whoever is gone leaves a gap, since the others keep their numbers.
engine::Global<std::vector<engine::Ref<WorldTreasureObjectArea>>> places;

// Switches what is drawn and what can be hit, and leaves the objects active. A look may be the
// place's own object, and the place has to go on working while its chest is hidden.
void Show(const engine::SceneObject& look, bool isShown) {
    for (engine::Component* component : look.GetAllBelow<engine::Component>(true)) {
        bool isSeen = dynamic_cast<engine::Drawable*>(component) != nullptr;
        if (isSeen || dynamic_cast<engine::Collider*>(component)) component->SetEnabled(isShown);
    }
}

}  // namespace

WorldTreasureObjectArea* WorldTreasureObjectArea::Get(int index) {
    bool isPlace = index >= 0 && size_t(index) < places->size();
    return isPlace ? (*places)[size_t(index)].Get() : nullptr;
}

// Leaves out the gaps, so a position in the result is not a place's number. If 1 of 0, 1 and 2 is
// gone, the second entry is number 2. Use Get() for numbers from the server.
std::vector<WorldTreasureObjectArea*> WorldTreasureObjectArea::All() {
    std::vector<WorldTreasureObjectArea*> all;
    for (const auto& place : *places) {
        if (place) all.push_back(place.Get());
    }
    return all;
}

void WorldTreasureObjectArea::OnStart() {
    // Another map counts anew.
    if (All().empty()) places->clear();
    index_ = int(places->size());
    places->emplace_back(*this);
    // A bare marker shows the chest that the server names.
    if (level.empty() && Object().GetBelow<engine::Drawable>(true)) level.push_back({"", Object()});
    for (const Resource& look : level) {
        if (look.resource) Show(*look.resource, false);
    }
    SetActive(false);
    // Maps may have it a little below the ground.
    engine::Vector3 above = Object().Position() + engine::Vector3(0, 0.4F, 0);
    auto ground = CharacterMovementBase::GroundBelow(above);
    if (ground) Object().SetPosition(*ground);
}

// An empty key picks at random. An unknown key falls back only to a sole look without a key, which
// stands for every kind. With looks "A" and "B", the key "C" gives null, and SetActive() turns to
// the pool.
const WorldTreasureObjectArea::Resource* WorldTreasureObjectArea::FindResource(
    const std::string& levelKey) const {
    if (level.empty()) return nullptr;
    if (levelKey.empty()) return &level[size_t(engine::Random::Range(0, int(level.size())))];
    auto found = std::ranges::find(level, levelKey, &Resource::levelKey);
    if (found != level.end()) return &*found;
    return level.size() == 1 && level.front().levelKey.empty() ? &level.front() : nullptr;
}

void WorldTreasureObjectArea::SetActive(bool active, const std::string& levelKey) {
    isActivated_ = active;
    box_.Clear();
    for (const Resource& look : level) {
        if (look.resource && !active) Show(*look.resource, false);
    }
    for (auto* shape : Object().GetAll<engine::Collider>()) shape->SetEnabled(active);
    // Who stood there forgets it, and notices the next one.
    SetEnabled(active);
    if (!active) return;
    const Resource* look = FindResource(levelKey);
    if (look && look->resource) return Show(*look->resource, true);
    // Without a look or a key there is nothing to draw, yet the place counts as activated and can
    // be reached.
    if (levelKey.empty()) return;
    box_.Show(levelKey, Object(),
              [this](engine::SceneObject& box) { box.SetLayers(Object().Layer()); });
}

void WorldTreasureObjectArea::PlayParticle(std::string_view effect) const {
    CharacterMovementBase::ShowEffect(effect, Object().Position(), Object().Rotation());
}

void WorldTreasureObjectArea::OnClick() {
    auto* treasure = RoomController::Find<Treasure>();
    // The number is -1 until OnStart() has run, and no chest has that number.
    if (treasure && index_ >= 0) treasure->OnClickTreasure(index_);
}

}  // namespace QuveloWorld
