/*
 * Lets a player lie where he fell for a second and then sends the local user back to the course.
 * Begin adds the component, its start runs Lie, and its end takes the hit pose away again. Only
 * the local user's fall holds a back_ function, so that also marks the steps meant for him alone:
 * blocked input, sounds, frozen view and return.
 */
#include "module/app/world/activity/CourseFall.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/camera/FrozenView.h"
#include "module/app/world/movement/IMoveInput.h"

ENGINE_TYPE(QuveloWorld::CourseFall, "QuveloWorld.CourseFall")
ENGINE_COMPONENT(QuveloWorld::Game::WorldGameRespawnedArea,
                 "QuveloWorld.Game.WorldGameRespawnedArea")

namespace QuveloWorld {

namespace {

void PlaySound(std::string_view key) { VezeZurozu::Audio::SoundManager::instance().Play(key); }

}  // namespace

void CourseFall::Begin(const std::string& user, Back back) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    // A fall that is under way wins: a second one is dropped together with its `back`.
    if (!player || !player->Plays() || !player->object || player->Get<CourseFall>()) return;
    player->object->Add<CourseFall>([&](CourseFall& fall) {
        // Set while the component is being added, because Lie starts with OnEnable and asks for
        // back_ right away.
        if (player->IsLocal()) fall.back_ = std::move(back);
    });
}

void CourseFall::TakeBack(CharacterMovementController& user) {
    engine::SceneObject* place = WorldLocalSpawnPoint::Find("");
    place ? user.Teleport(place->Position(), place->Angles()) : user.Respawn();
}

engine::Routine CourseFall::Lie() {
    ShowHit(true);
    CharacterMovementBase::ShowEffect("FX_GC_Hit_C", Object().Position(), Object().Rotation());
    if (back_) {
        // The block names this component as its owner; no line here lifts it by hand.
        if (auto* input = RoomController::Find<IMoveInput>()) input->Block(*this);
        PlaySound("Jump/game_jumpmaster_death");
    }
    co_await engine::Seconds(1);
    if (back_) {
        FrozenView::Show(1);
        // The view is frozen a frame before the user is moved, so keep this order.
        co_await engine::NextFrame{};
        // Looked up after the wait. Without a controller nobody is moved, but the fall still ends
        // below.
        if (auto* user = Object().Get<CharacterMovementController>()) back_(*user);
        PlaySound("Jump/game_jumpmaster_respawn");
    }
    // Has to stay last, as the members are gone after it.
    DestroyNow(*this);
}

void CourseFall::ShowHit(bool isHit) const {
    if (auto* motions = Object().Get<AvatarMotions>()) motions->SetNumber("Hited", isHit ? 1 : 0);
}

namespace Game {

engine::Event<WorldGameRespawnedArea&, PlayerInfo&>& WorldGameRespawnedArea::Entered() {
    // One event shared by all areas, so a listener needs no list of them and learns from the first
    // argument which one was entered.
    static engine::Global<engine::Event<WorldGameRespawnedArea&, PlayerInfo&>> entered;
    return *entered;
}

void WorldGameRespawnedArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    // Whatever enters without being a player is ignored.
    if (player) Entered().Raise(*this, *player);
}

}  // namespace Game
}  // namespace QuveloWorld
