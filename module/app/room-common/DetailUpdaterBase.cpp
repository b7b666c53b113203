/*
 * Creates and ends the players' objects and shares out avatar detail by distance from the user.
 * `CreateContainer` only adds a member; an avatar is asked for when `Refresh` has started `Run`,
 * which ranks the members with `Changed` and hands each difference to `Build`. A `Round` collects
 * the answers and then calls those who waited. `Run` goes on with further rounds until `Clear`
 * restarts the scope.
 */
#include "module/app/room-common/DetailUpdaterBase.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/StreamListener.h"

ENGINE_COMPONENT(VezeZurozu::Net::DetailUpdaterBase, "VezeZurozu.Net.DetailUpdaterBase",
                 localPlayerContainer, remotePlayerContainer, highCount, intermediateCount,
                 lowCount, checkPeriod)

namespace VezeZurozu::Net {

using engine::SceneObject;
using engine::Vector3;

namespace {
// Left squared, as it serves only for ordering and for comparing with another square.
float SquaredDistance(Vector3 a, Vector3 b) { return glm::dot(a - b, a - b); }
}  // namespace

// --- Players' objects ------------------------------------------------------------------------------

const DetailUpdaterBase::Member* DetailUpdaterBase::Find(std::string_view account) const {
    // The pointer leads into `members_` and holds only until that vector changes. A member whose
    // object is gone counts as unknown.
    auto found = std::ranges::find(members_, account, &Member::account);
    return found != members_.end() && found->object ? &*found : nullptr;
}

SceneObject* DetailUpdaterBase::CreateContainer(const Player& player,
                                                StreamDispatcherBase* dispatcher) {
    const auto& usual =
        Account::IsMe(player.account) ? localPlayerContainer : remotePlayerContainer;
    const auto& container = player.container ? player.container : usual;
    // Comes before `Unregister`, so without a template the account's former object stays.
    if (!container) {
        Debug::LogError("컨테이너가 생성되지 않았습니다.");
        return nullptr;
    }
    // Keeps it to one member for each account, which the lookups by account rely on.
    Unregister(player.account);
    auto place = [&player](SceneObject& object) {
        object.name = player.account;
        object.SetLocalPosition(player.position);
        object.SetLocalAngles(player.rotation);
    };
    SceneObject& object =
        engine::Instantiate(*container, player.parent, engine::Keep::Local, place);
    for (auto* listener : object.GetAll<StreamListenerBase>()) listener->Init(dispatcher);
    auto* creator = object.Get<IAvatarCreator>();
    if (creator) creator->Inject(player.metadata);
    // Members whose objects were destroyed elsewhere are cleared out here; until then the other
    // methods skip them.
    std::erase_if(members_, [](const Member& member) { return !member.object; });
    members_.push_back({player.account, object, creator});
    return &object;
}

void DetailUpdaterBase::Delete(const Member& member) {
    if (!member.object) return;
    // Where there is a creator, ending the object is left to it.
    if (member.creator) return member.creator->Delete();
    DestroyNow(*member.object);
}

void DetailUpdaterBase::Unregister(const std::string& account) {
    auto found = std::ranges::find(members_, account, &Member::account);
    if (found == members_.end()) return;
    // Taken out of the list before it is deleted, so whatever runs during the deletion no longer
    // finds it.
    Member member = std::move(*found);
    members_.erase(found);
    Delete(member);
}

void DetailUpdaterBase::Clear() {
    // Ends the running loop. `isRunning_` has to fall with it, or a later `Refresh` would start no
    // new one. Callbacks still in `waiting_` are dropped without a call.
    scope_.Restart();
    isRunning_ = false;
    waiting_.clear();
    auto members = std::exchange(members_, {});
    std::ranges::stable_partition(
        members, [](const Member& member) { return !Account::IsMe(member.account); });
    for (const Member& member : members) Delete(member);
}

// --- Who gets what ---------------------------------------------------------------------------------

/// Calls back when all that was asked for in it has been answered.
struct DetailUpdaterBase::Round {
    std::vector<std::function<void()>> onRefreshed;
    // The 1 is the share of `Run` itself. Without it, a first avatar answered at once would bring
    // the count to 0 and call back while others are still to be asked for.
    int left = 1;

    void Finish() {
        if (--left > 0) return;
        for (const auto& call : onRefreshed) call();
    }
};

void DetailUpdaterBase::Refresh(std::function<void()> onRefreshed) {
    if (onRefreshed) waiting_.push_back(std::move(onRefreshed));
    isAsked_ = true;
    // The loop is started once; later calls only set `isAsked_`, which cuts its wait short.
    if (!std::exchange(isRunning_, true)) engine::Dispatcher::Start(Run(), scope_);
}

engine::Routine DetailUpdaterBase::Run() {
    while (true) {
        // Cleared before the ranking, so a `Refresh` during the building is not lost: it leads to
        // another round right after this one, and its callback belongs to that round.
        isAsked_ = false;
        auto round = std::make_shared<Round>(std::exchange(waiting_, {}));
        for (const auto& [account, level] : Changed()) {
            Build(account, level, round);
            // Going down to `NONE` costs no frame. Members may come and go during the wait, which
            // is why the list holds copies of the accounts.
            if (level != DETAIL::NONE) co_await engine::NextFrame();
        }
        round->Finish();
        co_await engine::Until([this, next = engine::Time::Now() + checkPeriod] {
            return isAsked_ || engine::Time::Now() >= next;
        });
    }
}

std::vector<std::pair<std::string, DETAIL>> DetailUpdaterBase::Changed() const {
    struct Ranked {
        float distance;
        std::string_view account;
        const Member* member;
    };
    std::vector<Ranked> ranking;
    std::optional<Vector3> center = TryGetMyPosition();
    for (const Member& member : members_) {
        // Who is hidden gets an avatar later: hidden ones can't dress.
        if (!member.object || !member.creator || !member.object->InScene()) continue;
        // The user is the nearest, whoever stands in the same place. Before that all are equally far.
        float distance = Account::IsMe(member.account) ? -1 : 0;
        if (center && distance == 0) distance = SquaredDistance(member.object->Position(), *center);
        ranking.push_back({distance, member.account, &member});
    }
    // Equal distances are ordered by account, so that two players in the same place don't swap
    // levels from round to round.
    std::ranges::sort(ranking, {},
                      [](const Ranked& each) { return std::pair(each.distance, each.account); });

    // Upper ends of the ranks. With 8, 8 and 8 they are 8, 16 and 24: rank 7 gives index 0, rank 8
    // index 1, and rank 24 index 3, which is `NONE`. The enumerators of `DETAIL` must keep this
    // order.
    const int ends[] = {highCount, highCount + intermediateCount,
                        highCount + intermediateCount + lowCount};
    std::vector<std::pair<std::string, DETAIL>> changed;
    for (size_t rank = 0; rank < ranking.size(); ++rank) {
        const Member& member = *ranking[rank].member;
        auto level = DETAIL(std::ranges::upper_bound(ends, int(rank)) - ends);
        // A creator that has no level yet differs from every level, `NONE` included.
        if (member.creator->detail() != level) changed.emplace_back(member.account, level);
    }
    return changed;
}

void DetailUpdaterBase::Build(const std::string& account, DETAIL level,
                              const std::shared_ptr<Round>& round) {
    const Member* member = Find(account);
    // Meanwhile it may have left, or only watch.
    if (!member || !member->creator) return;
    // Counted before `Create`, which may answer at once.
    ++round->left;
    auto answered = [self = engine::Ref(this), object = member->object,
                     round](SceneObject* avatar) {
        // A missing avatar or a vanished object raises no event, but the round is finished all the
        // same, or its callers would wait forever.
        if (self && object && avatar) self->built.Raise(*object);
        round->Finish();
    };
    member->creator->Create(answered, level);
}

// --- Where they are --------------------------------------------------------------------------------

DETAIL DetailUpdaterBase::DetailOf(std::string_view account) const {
    const Member* member = Find(account);
    return member && member->creator ? member->creator->detail().value_or(DETAIL::NONE)
                                     : DETAIL::NONE;
}

std::optional<Vector3> DetailUpdaterBase::TryGetMyPosition() const {
    return TryGetTargetPosition(Account::id());
}

std::optional<Vector3> DetailUpdaterBase::TryGetTargetPosition(std::string_view account) const {
    const Member* member = Find(account);
    return member ? std::optional(member->object->Position()) : std::nullopt;
}

bool DetailUpdaterBase::IsEmptyPosition(Vector3 position, float distance,
                                        std::string_view besides) const {
    return std::ranges::none_of(members_, [&](const Member& member) {
        // Somebody at exactly this distance leaves the place empty.
        return member.object && member.creator && member.account != besides &&
               SquaredDistance(member.object->Position(), position) < distance * distance;
    });
}

}  // namespace VezeZurozu::Net
