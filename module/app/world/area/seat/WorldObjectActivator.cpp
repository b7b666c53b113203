/*
 * Turns touches between a player's object and tagged shapes of the map into effects. Each overlap
 * looks up the shape's tag in one table, whose row holds the function for the begin and, where
 * there is one, for the end. Rows meant for the user are skipped on the objects of other players,
 * so that only the user's own avatar gets up or changes its action. The functions for the user
 * find out anew at each touch where the user sits, through the ActionObjects feature.
 */
#include "module/app/world/area/seat/WorldObjectActivator.h"

#include <algorithm>
#include <string_view>

#include "engine/audio/SoundSource.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Particles.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/area/seat/ActionObjects.h"
#include "module/app/world/area/seat/WorldActionObjectArea.h"
#include "module/app/world/movement/QuveloStateController.h"

ENGINE_COMPONENT(QuveloWorld::WorldObjectActivator, "QuveloWorld.WorldObjectActivator")

namespace QuveloWorld {

using engine::Collider;

namespace {

// --- For everybody ---------------------------------------------------------------------------------

void PlaySound(Collider& zone) {
    auto* source = zone.Object().Get<engine::SoundSource>();
    if (source && source->clip) return source->PlayOnce(source->clip);
    engine::Log::Error("SoundOneShot: AudioSource or AudioClip not exist.");
}

void PlayParticles(Collider& zone) {
    auto* effect = zone.Object().Get<engine::Particles>();
    if (!effect) return engine::Log::Error("ParticlePlay: ParticleSystem not exist");
    // Drops the particles of an earlier touch, so that the effect starts afresh.
    effect->Clear();
    effect->Play();
}

// --- For the user who sits -------------------------------------------------------------------------

struct Sitting {
    // Each member is made from the one before, so their order counts. A place implies a feature
    // and a shape implies a place; any of them is null when the chain breaks off earlier.
    ActionObjects* feature = VezeZurozu::Net::RoomController::Find<ActionObjects>();
    ActionPlace* place =
        feature ? ActionObjects::FindPlace(feature->PlaceOf(VezeZurozu::Net::Account::id()))
                : nullptr;
    Collider* shape = place && place->Place() ? place->Place()->Get<Collider>() : nullptr;
};

void Exit(Collider& zone) {
    Sitting user;
    auto* exit = zone.Object().Get<WorldActionObjectAreaExit>();
    // A zone without the component makes the user get up from any place, one with it just from its
    // own.
    if (user.place && (!exit || exit->HasArea(user.shape))) user.feature->Use("");
    // The places stay switched off until the overlap ends and ArmExit switches them on.
    if (exit) exit->ActivateArea(false);
}
void ArmExit(Collider& zone) {
    if (auto* exit = zone.Object().Get<WorldActionObjectAreaExit>()) exit->ActivateArea(true);
}

void Act(const std::string& action) {
    auto* avatar = WorldPlayerRegistry::Local<QuveloStateController>();
    if (avatar && !action.empty()) avatar->UpdateActionState(action);
}
void ChangeAnimation(Collider& zone) {
    auto* change = zone.Object().Get<WorldActionObjectChangeAnimation>();
    if (change && change->HasArea(Sitting().shape)) Act(change->Pick());
}
void RestoreAnimation(Collider& zone) {
    Sitting user;
    auto* change = zone.Object().Get<WorldActionObjectChangeAnimation>();
    if (change && change->HasArea(user.shape)) {
        // HasArea is false for a null shape, so place can't be null here.
        Act(user.place->GetActionState(VezeZurozu::Net::Account::id()));
    }
}

struct Tag {
    std::string_view name;
    bool isForUser;
    void (*begin)(Collider& zone);
    void (*end)(Collider& zone) = nullptr;
};
constexpr Tag tags[] = {
    {"SoundOneShot", false, PlaySound},
    {"ParticlePlay", false, PlayParticles},
    {"ActionObjectExit", true, Exit, ArmExit},
    {"ActionObjectChangeAnimation", true, ChangeAnimation, RestoreAnimation},
};

const Tag* TagFor(const Collider& zone, const engine::SceneObject& player) {
    if (zone.Object().tag.empty()) return nullptr;
    const Tag* tag = std::ranges::find(tags, zone.Object().tag, &Tag::name);
    bool isKnown = tag != std::end(tags);
    // The name of the player's object tells whether it is the user's own.
    return isKnown && (!tag->isForUser || VezeZurozu::Net::Account::IsMe(player.name)) ? tag
                                                                                       : nullptr;
}

}  // namespace

void WorldObjectActivator::OnOverlapBegin(Collider& other) {
    const Tag* tag = TagFor(other, Object());
    if (tag) tag->begin(other);
}
void WorldObjectActivator::OnOverlapEnd(Collider& other) {
    const Tag* tag = TagFor(other, Object());
    if (tag && tag->end) tag->end(other);
}

}  // namespace QuveloWorld
