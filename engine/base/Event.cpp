/*
 * Keeps listeners in a shared list that is copied only when someone is walking it. A raise holds a
 * second reference to the list, and an addition sees this in the use count and then works on a
 * copy. Ended listeners are skipped at once but leave the list only during a later addition. The
 * broker keeps one such list for each subscribed type.
 */
#include "engine/base/Event.h"

#include <algorithm>
#include <unordered_map>

namespace engine {

namespace detail {

std::shared_ptr<Listener> Listeners::Add(const Tracked& owner,
                                         std::function<void(void*)> function) {
    auto list = std::make_shared<std::vector<std::shared_ptr<Listener>>>();
    // A count of one means no raise is under way, so the list can grow in place; otherwise growing
    // it would break the iterators of that raise.
    if (list_ && list_.use_count() == 1)
        list = std::move(list_);
    else if (list_)
        *list = *list_;
    // Only when it would grow, else thousands of listeners take seconds to add.
    if (list->size() == list->capacity()) {
        std::erase_if(*list, [](const auto& listener) { return !listener->Listens(); });
    }
    list->push_back(std::make_shared<Listener>(owner.Place(), std::move(function)));
    list_ = std::move(list);
    return list_->back();
}

void Listeners::Raise(void* values) const {
    if (!list_) return;
    auto list = list_;  // the event may die or change while it is raised
    for (const auto& listener : *list) {
        // Asked just before the call, since an earlier listener may have ended this one. Copies of
        // the list share the listeners, so an end reaches a raise already under way.
        if (listener->Listens()) listener->function(values);
    }
}

bool Listeners::Empty() const {
    return !list_ ||
           std::ranges::none_of(*list_, [](const auto& listener) { return listener->Listens(); });
}

}  // namespace detail

namespace {
Global<std::unordered_map<std::type_index, detail::Listeners>> subscribers;
}

Connection Broker::Subscribe(std::type_index type, const Tracked& owner,
                             std::function<void(void*)> listener) {
    return (*subscribers)[type].Add(owner, std::move(listener));
}

void Broker::Publish(std::type_index type, void* record) {
    if (!subscribers) return;
    // A lookup with `[]` would add an empty list for a type nobody subscribed.
    auto found = subscribers->find(type);
    if (found != subscribers->end()) found->second.Raise(record);
}

}  // namespace engine
