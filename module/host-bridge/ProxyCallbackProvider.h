#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Ref.h"

/// Callbacks that the other side names by a number, each called at most once. Code outside of the module calls it.
template <typename T>
class ProxyCallbackProvider {
public:
    /// The number to hand out; never used twice in a run.
    static int Add(std::function<void(T)> callback) {
        int key = ++callbacks_->last;
        callbacks_->byKey.emplace(key, std::move(callback));
        return key;
    }
    static void Invoke(int key, T value) {
        auto found = callbacks_->byKey.extract(key);
        if (found.empty()) {
            engine::Log::Info("ProxyCallbackProvider : Not Found " + std::to_string(key) +
                              " Callback. refCount : " + std::to_string(callbacks_->byKey.size()));
            return;
        }
        found.mapped()(std::move(value));
    }

private:
    struct Callbacks {
        std::unordered_map<int, std::function<void(T)>> byKey;
        int last = 0;
    };
    static inline engine::Global<Callbacks> callbacks_;
};
