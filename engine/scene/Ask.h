#pragma once

#include "engine/base/Answer.h"
#include "engine/scene/Routine.h"

namespace engine {

namespace detail {
template <typename T>
Routine Answering(RoutineOf<Result<T>> routine, Promise<T> promise) {
    promise.Give(co_await std::move(routine));
}
}  // namespace detail

/// Runs a routine for whoever waits for what it returns. It stops when the asker cancels and when the owner ends; then,
/// and when it throws, the answer is the error `Cancelled`.
template <typename T>
Answer<T> Ask(RoutineOf<Result<T>> routine, const Tracked& owner = Always()) {
    Promise<T> promise;
    Answer<T> answer = promise.Answer();
    auto handle = Dispatcher::Start(detail::Answering(std::move(routine), promise), owner);
    if (!handle.Done()) promise.OnCancel([handle]() mutable { handle.Stop(); });
    return answer;
}

}  // namespace engine
