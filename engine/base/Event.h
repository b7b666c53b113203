#pragma once

#include <functional>
#include <memory>
#include <tuple>
#include <typeindex>
#include <vector>

#include "engine/base/Ref.h"

namespace engine {

namespace detail {

/// One listener; `values` is a tuple of references to what is raised.
struct Listener {
    Place owner;
    std::function<void(void* values)> function;
    bool ended = false;

    bool Listens() const { return !ended && owner.Find(); }
};

/// A list that a raise can walk while others change it: whoever changes it then does so on a copy.
class Listeners {
public:
    std::shared_ptr<Listener> Add(const Tracked& owner, std::function<void(void*)> function);
    void Raise(void* values) const;
    bool Empty() const;
    void Clear() { list_.reset(); }

private:
    std::shared_ptr<std::vector<std::shared_ptr<Listener>>> list_;
};

}  // namespace detail

/// One listener's place in an event. Dropping it changes nothing, `End` removes the listener.
class Connection {
public:
    Connection() = default;
    Connection(const std::shared_ptr<detail::Listener>& listener) : listener_(listener) {}

    void End() {
        if (auto listener = listener_.lock()) listener->ended = true;
    }

private:
    std::weak_ptr<detail::Listener> listener_;
};

/// Tells its listeners, in the order they were added. A listener ends with its owner. A raise calls
/// those who were there when it began and haven't ended since; `Clear` does not cut it short, and the
/// event may die meanwhile. A listener's exception leaves the raise.
template <typename... Args>
class Event {
public:
    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    Connection Add(const Tracked& owner, std::function<void(Args...)> listener) {
        return listeners_.Add(owner, [listener = std::move(listener)](void* values) {
            std::apply(listener, *static_cast<std::tuple<Args&...>*>(values));
        });
    }
    void Raise(Args... args) const {
        std::tuple<Args&...> values(args...);
        listeners_.Raise(&values);
    }
    bool Empty() const { return listeners_.Empty(); }
    void Clear() { listeners_.Clear(); }

private:
    detail::Listeners listeners_;
};

/// Carries records to whoever subscribed their type, inside the call. Nobody listening is normal.
class Broker {
public:
    template <typename T>
    static Connection Subscribe(const Tracked& owner, std::function<void(const T&)> listener) {
        return Subscribe(typeid(T), owner, [listener = std::move(listener)](void* record) {
            listener(*static_cast<const T*>(record));
        });
    }
    template <typename T>
    static void Publish(const T& record) {
        Publish(typeid(T), const_cast<T*>(&record));
    }

private:
    static Connection Subscribe(std::type_index type, const Tracked& owner,
                                std::function<void(void*)> listener);
    static void Publish(std::type_index type, void* record);
};

}  // namespace engine
