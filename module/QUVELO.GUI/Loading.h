#pragma once

#include <string>
#include <string_view>

#include "engine/base/Event.h"

/// The global loading overlay: it shows while at least one key is held.
class Loading {
public:
    /// Holds a key until its end.
    class Scope {
    public:
        explicit Scope(std::string key) : key_(std::move(key)) {}
        Scope(Scope&& other) noexcept : key_(std::exchange(other.key_, {})) {}
        Scope& operator=(Scope other) noexcept {
            std::swap(key_, other.key_);
            return *this;
        }
        ~Scope() { Dispose(); }
        void Dispose();

    private:
        std::string key_;
    };

    /// Without a key it holds one of its own.
    [[nodiscard]] static Scope Create(std::string_view key = {});
    /// An empty overlay only keeps touches away.
    static void ShowLoading(std::string_view key, bool empty = false);
    static void HideLoading(std::string_view key);
    /// Forgets every key.
    static void HideAllLoading();
    static bool HasLoading();

    /// Raised when it should appear or disappear.
    static engine::Event<bool>& Changed();
};
