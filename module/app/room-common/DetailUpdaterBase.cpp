#include "module/app/room-common/DetailUpdaterBase.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/StreamListener.h"

ENGINE_COMPONENT(VezeZurozu::Net::DetailUpdaterBase, "VezeZurozu.Net.DetailUpdaterBase",
                 localPlayerContainer, remotePlayerContainer)

namespace VezeZurozu::Net {

engine::SceneObject* DetailUpdaterBase::CreateContainer(const Player& player,
                                                        StreamDispatcherBase* dispatcher) {
    const auto& original =
        Account::IsMe(player.account) ? localPlayerContainer : remotePlayerContainer;
    if (!original) return nullptr;
    Unregister(player.account);
    auto& object =
        Instantiate(*original, player.parent, engine::Keep::Local, [&](engine::SceneObject& made) {
            made.name = player.account;
            made.SetPosition(player.position);
            made.SetAngles(player.rotation);
        });
    for (auto* listener : object.GetAll<StreamListenerBase>()) listener->Init(dispatcher);
    if (auto* creator = object.Get<IAvatarCreator>()) creator->Inject(player.metadata);
    entries_.push_back({player.account, object});
    return &object;
}

void DetailUpdaterBase::Unregister(const std::string& account) {
    auto entry = std::ranges::find(entries_, account, &Entry::account);
    if (entry == entries_.end()) return;
    auto object = entry->object;
    entries_.erase(entry);
    if (!object) return;
    auto* creator = object->Get<IAvatarCreator>();
    creator ? creator->Delete() : DestroyNow(*object);
}

void DetailUpdaterBase::Clear() {
    while (!entries_.empty()) Unregister(std::string(entries_.back().account));
    onRefreshed_.clear();
}

void DetailUpdaterBase::Refresh(std::function<void()> onRefreshed) {
    if (onRefreshed) onRefreshed_.push_back(std::move(onRefreshed));
    if (!isBuilding_) BuildNext();
}

DetailUpdaterBase::Entry* DetailUpdaterBase::Next() {
    auto mine = std::ranges::find_if(
        entries_, [](const Entry& entry) { return Account::IsMe(entry.account); });
    Entry* next = nullptr;
    float least = std::numeric_limits<float>::max();
    for (Entry& entry : entries_) {
        if (entry.isBuilt || !entry.object) continue;
        bool isKnown = mine != entries_.end() && mine->object;
        float distance =
            isKnown ? glm::distance(entry.object->Position(), mine->object->Position()) : 0;
        if (distance >= least) continue;
        next = &entry;
        least = distance;
    }
    return next;
}

void DetailUpdaterBase::BuildNext() {
    Entry* next = Next();
    auto* creator = next ? next->object->Get<IAvatarCreator>() : nullptr;
    isBuilding_ = creator != nullptr;
    if (!creator) {
        for (const auto& refreshed : std::exchange(onRefreshed_, {})) refreshed();
        return;
    }
    next->isBuilt = true;
    creator->Create(
        [self = engine::Ref(this), object = next->object](engine::SceneObject* model) {
            if (!self) return;
            if (model && object) self->built.Raise(*object);
            // One avatar a frame.
            engine::Post([self] {
                if (self) self->BuildNext();
            });
        },
        DETAIL::HIGH);
}

}  // namespace VezeZurozu::Net
