#pragma once

#include <functional>
#include <type_traits>
#include <utility>

#include "engine/base/Answer.h"

namespace engine {

namespace detail {
template <typename T>
struct JobValue {
    using Type = T;
};
template <>
struct JobValue<void> {
    using Type = Nothing;
};
template <typename T>
struct JobValue<Result<T>> {
    using Type = T;
};
}  // namespace detail

/// Work on other threads: first in, first out, on one worker less than there are cores. Any thread. What
/// runs there gets copies, or buffers that stay put; never scene objects.
class Jobs {
public:
    /// Answers with what the function returns, which may be a `Result`; an exception becomes the error.
    template <typename Function, typename T = std::invoke_result_t<Function>>
    static auto Run(Function function) {
        using Value = detail::JobValue<T>::Type;
        Promise<Value> promise;
        Add(Telling<Value>(promise, std::move(function)));
        return promise.Answer();
    }
    /// The same for work that waits for others, like a server: on a thread of its own, so that it holds up nobody.
    template <typename Function, typename T = std::invoke_result_t<Function>>
    static auto RunApart(Function function) {
        using Value = detail::JobValue<T>::Type;
        Promise<Value> promise;
        AddApart(Telling<Value>(promise, std::move(function)));
        return promise.Answer();
    }

    /// Calls the function with 0 to count - 1, on this thread and whichever workers are free, and returns
    /// when all is done. The first exception is thrown here. Allocates nothing.
    static void Each(size_t count, const std::function<void(size_t)>& function);

    /// Whether nothing runs or waits.
    static bool Idle();

private:
    static void Add(std::function<void()> job);
    static void AddApart(std::function<void()> job);

    template <typename Value, typename Function>
    static auto Telling(const Promise<Value>& promise, Function function) {
        return [promise, function = std::move(function)]() mutable {
            promise.Give(Try<Value>(function));
        };
    }

    template <typename Value, typename Function>
    static Result<Value> Try(Function& function) {
        try {
            if constexpr (std::is_void_v<std::invoke_result_t<Function>>) {
                function();
                return Nothing();
            } else {
                return function();
            }
        } catch (const std::exception& error) {
            return Error{error.what()};
        }
    }
};

}  // namespace engine
