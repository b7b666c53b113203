/*
 * Lets a held gun fire at intervals and stick effects to the players it hits. `OnGet` finds the
 * holder, shares the time the gun was taken and watches whether he may fire; the watch starts and
 * stops `Fire`, and `OnReturn` undoes it all. Every client shows the flash, but only the holder's
 * own looks for a target, picks a bone and passes the effect on through `Items`.
 */
#include "module/app/world/item/AttachObjectGun.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Waits.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/item/Items.h"
#include "module/app/world/movement/PlayerListeners.h"
#include "module/app/world/screen/WorldBasePopup.h"

ENGINE_ENUM(QuveloWorld::HIT_RAYS, SINGLE, CROSS)
ENGINE_RECORD(QuveloWorld::ActionEffectListener::BoneAndOffset, bone, offset)
ENGINE_COMPONENT(QuveloWorld::AttachObjectGun, "QuveloWorld.AttachObjectGun", fireStart,
                 fireInterval, fireDistance, fireParticle, hitEffectKey, hitBones, rays,
                 rayDistance, hitEffectGroup, maxHitEffectsPerGroup)
ENGINE_CALLS(QuveloWorld::AttachObjectGun, OnGet, OnReturn)

namespace QuveloWorld {

using engine::Vector3;
using VezeZurozu::Net::Account;
using VezeZurozu::Net::StreamDispatcherBase;

namespace {

/// When the user took the gun that he holds: it stays so while his avatar is built anew.
struct Taken {
    engine::Ref<engine::SceneObject> player;
    float at = 0;
};
// Kept outside the component, since the gun's own fields are cleared in `OnReturn`.
engine::Global<Taken> taken;

}  // namespace

// --- In a hand -------------------------------------------------------------------------------------

void AttachObjectGun::OnGet() {
    if (fireParticle) fireParticle->SetActive(false);
    auto* container = Object().GetAbove<VezeZurozu::Net::AvatarContainer>();
    // Without bones to hit or an avatar above it, the gun gets no holder and no watch, so it
    // doesn't fire.
    if (hitBones.empty() || !container) return;
    using Sync = VezeZurozu::Net::World::FloatSyncVariable;
    player_ = container->Object();
    // `IsMine` compares this name, so it must be set before the lines below ask.
    holder_ = player_->name;
    syncTime_ = std::make_unique<Sync>(
        holder_, IsMine() ? Sync::MODE::READ_AND_WRITE : Sync::MODE::READ_ONLY);
    if (IsMine()) {
        // The same player keeps his old time, so a rebuilt avatar doesn't begin with `fireStart`
        // again. Anyone else starts from now.
        if (taken->player.Get() != player_.Get())
            *taken = {player_, StreamDispatcherBase::roomElapsed()};
        syncTime_->SetValue(taken->at);
        // Only `Shoot` uses this list, and it runs for the user's own gun alone.
        randomBones_ = ShuffleBones();
    }
    busy_ = engine::Watch(
        *this, [this] { return CanFire(); },
        [this](bool canFire) {
            // The last routine ends before another starts, so two never fire side by side.
            firing_.Stop();
            // It may have stopped in the middle of a shot.
            if (fireParticle) fireParticle->SetActive(false);
            if (canFire) firing_ = engine::Dispatcher::Start(Fire(), *this);
        });
}

void AttachObjectGun::OnReturn() {
    // The watch ends first, or it could start `Fire` again. `Fire` reads `syncTime_`, so it is
    // stopped before that is reset.
    busy_.End();
    firing_.Stop();
    if (fireParticle) fireParticle->SetActive(false);
    syncTime_.reset();
    // Hands still hold it while the avatar is built anew. Who has put it away takes it anew.
    auto* hands = player_ && IsMine() ? player_->Get<AvatarHands>() : nullptr;
    // Emptying the record makes the next `OnGet` note a new time.
    if (hands && !hands->HasAttach(Object().name)) *taken = {};
    // Cleared last, because the lines above still need the player, and `IsMine` the name.
    player_ = nullptr;
    holder_.clear();
}

bool AttachObjectGun::IsMine() const { return Account::IsMe(holder_); }

/// Not while its holder talks in private or shops.
bool AttachObjectGun::CanFire() const {
    if (!Object().InScene() || !player_) return false;
    if (IsMine()) {
        // The user's own state is read from the flags and the open shop, that of others from the
        // status they carry.
        return !WorldFlags::Now().HasAny(isOneToOne | isViverAve) &&
               !WorldBasePopup::FindActive("WorldShopPopup");
    }
    auto* status = player_->Get<ChangeStatusListener>();
    // A player without a status counts as free.
    if (!status) return true;
    constexpr qwpb::RoomPlayer_Busy busy[] = {qwpb::RoomPlayer_Busy_B_OneToOne,
                                              qwpb::RoomPlayer_Busy_B_Viverave,
                                              qwpb::RoomPlayer_Busy_B_Shop};
    return std::ranges::find(busy, status->currStatus()) == std::end(busy);
}

// --- Shots -----------------------------------------------------------------------------------------

float AttachObjectGun::UntilShot(float elapsed) const {
    // A time that lies ahead of the clock gives a negative `elapsed`, which counts as zero. With a
    // `fireStart` of 1, both -2 and 0 wait 1, and 0.4 waits 0.6.
    if (elapsed < fireStart) return fireStart - std::max(elapsed, 0.0F);
    return elapsed < fireInterval ? fireInterval - elapsed : std::fmod(elapsed, fireInterval);
}

engine::Routine AttachObjectGun::Fire() {
    constexpr double flash = 0.15;
    // Until it is synced, the time taken can't be reckoned with.
    co_await engine::Until([this] { return syncTime_->synced(); });
    float wait = UntilShot(StreamDispatcherBase::roomElapsed() - syncTime_->value());
    co_await engine::RealSeconds(double(wait));
    while (true) {
        if (IsMine()) Shoot();
        if (fireParticle) fireParticle->SetActive(true);
        co_await engine::RealSeconds(flash);
        if (fireParticle) fireParticle->SetActive(false);
        // The flash is part of the interval: with 2 seconds it is 0.15 lit and 1.85 dark. An
        // interval shorter than the flash leaves no pause.
        co_await engine::RealSeconds(std::max(double(fireInterval) - flash, 0.0));
    }
}

void AttachObjectGun::Shoot() {
    ActionEffectListener* target = FindTarget();
    if (!target) return;
    int place = target->FindBone(hitEffectGroup, maxHitEffectsPerGroup, randomBones_,
                                 [this] { return ShuffleBones(); });
    // A negative place means that the target has no bone for this shot, and nothing is sent.
    if (place < 0) return;
    // Copied out first, because the next line takes it from the list.
    Target bone = randomBones_[size_t(place)];
    randomBones_.erase(randomBones_.begin() + place);
    if (randomBones_.empty()) randomBones_ = ShuffleBones();
    const ActionEffect effect{.target = target->Object().name,
                              .effect = hitEffectKey,
                              .group = hitEffectGroup,
                              .most = maxHitEffectsPerGroup,
                              .bone = bone.bone,
                              .offset = bone.offset};
    // Shown here at once, without waiting for an answer to what is sent.
    target->Attach(effect);
    if (auto* items = VezeZurozu::Net::RoomController::Find<Items>()) items->SendEffect(effect);
}

ActionEffectListener* AttachObjectGun::FindTarget() const {
    static const int mask = engine::Layer::Mask({"Environment", "Environment_ignore",
                                                 "Environment_light", "Environment_fixedrotation",
                                                 "Environment_fixedscale", "Character", "Default"});
    // Up and right are the player's, so the cross turns with him.
    const Vector3 up = player_->Rotation() * Vector3(0, 1, 0);
    const Vector3 right = player_->Right();
    // The first way is no shift at all, the middle ray, and `SINGLE` uses just that. With a
    // `rayDistance` of 0.1, `CROSS` adds rays that start 0.1 above, below, right and left of it.
    const Vector3 ways[] = {{}, up, -up, right, -right};
    size_t count = rays == HIT_RAYS::CROSS ? std::size(ways) : 1;
    for (size_t i = 0; i < count; ++i) {
        auto hit = engine::Physics::Ray(
            {Object().Position() + ways[i] * rayDistance, player_->Forward()}, fireDistance, mask);
        if (!hit) continue;
        // The collider's object name is the key to the registry, so a wall yields no target.
        auto* target = WorldPlayerRegistry::Get<ActionEffectListener>(hit->collider->Object().name);
        // What stands in the middle ray's way stops the others, too.
        if (target || i == 0) return target;
    }
    return nullptr;
}

std::vector<AttachObjectGun::Target> AttachObjectGun::ShuffleBones() const {
    // A copy is shuffled, and `hitBones` keeps its order.
    std::vector<Target> bones = hitBones;
    // From the end down, each place swaps with one drawn by `Range`. With three bones `i` is 3,
    // then 2; the one left needs no swap.
    for (size_t i = bones.size(); i > 1; --i)
        std::swap(bones[i - 1], bones[size_t(engine::Random::Range(0, int(i)))]);
    return bones;
}

}  // namespace QuveloWorld
