#pragma once

#include <map>
#include <utility>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Log.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Routine.h"

/// Runs one routine for all who ask for the same thing meanwhile. Each has an answer of its own, so that one who
/// cancels leaves the others theirs.
template <typename Key, typename T>
class Joined {
public:
    template <typename Begin>
    engine::Answer<T> Ask(const Key& key, Begin begin) {
        engine::Promise<T> promise;
        auto [place, isFirst] = waiting_.try_emplace(key);
        place->second.push_back(promise);
        if (isFirst) engine::Dispatcher::Start(Run(this, key, begin()));
        return promise.Answer();
    }

private:
    static engine::Routine Run(Joined* self, Key key, engine::RoutineOf<engine::Result<T>> load) {
        engine::Result<T> result = engine::Error::Cancelled();
        try {
            result = co_await std::move(load);
        } catch (...) {
            result = engine::Error{engine::detail::Describe(std::current_exception())};
        }
        std::vector<engine::Promise<T>> all = std::move(self->waiting_.extract(key).mapped());
        for (const auto& promise : all) promise.Give(result);
    }

    std::map<Key, std::vector<engine::Promise<T>>> waiting_;
};
