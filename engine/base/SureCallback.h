#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <tuple>
#include <type_traits>
#include <utility>

#include "engine/base/Answer.h"

namespace engine {

/// Somebody's callback that is called once in any case: with the values of the first call, or, when all copies of
/// this are dropped without one (an exception, a routine that ended half-way), with those given here, on the main
/// thread in a later frame.
template <typename... Args>
class SureCallback {
public:
    explicit SureCallback(std::function<void(Args...)> callback,
                          std::type_identity_t<std::decay_t<Args>>... whenDropped)
        : held_(
              std::make_shared<Held>(std::move(callback), std::tuple(std::move(whenDropped)...))) {}

    void operator()(Args... values) const {
        if (held_->called.exchange(true) || !held_->callback) return;
        std::exchange(held_->callback, {})(std::forward<Args>(values)...);
    }

private:
    struct Held {
        Held(std::function<void(Args...)> function, std::tuple<std::decay_t<Args>...> values)
            : callback(std::move(function)), whenDropped(std::move(values)) {}
        Held(const Held&) = delete;
        Held& operator=(const Held&) = delete;
        ~Held() {
            if (called || !callback) return;
            Post([callback = std::move(callback), values = std::move(whenDropped)]() mutable {
                std::apply(callback, values);
            });
        }

        std::function<void(Args...)> callback;
        std::tuple<std::decay_t<Args>...> whenDropped;
        std::atomic<bool> called = false;
    };

    std::shared_ptr<Held> held_;
};

}  // namespace engine
