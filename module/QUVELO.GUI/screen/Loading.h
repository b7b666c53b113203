#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Component.h"

/// The overlay that keeps the screen while something is waited for: it shows as long as a key is held.
class Loading : public engine::Component {
public:
    /// Holds a key until its end. Two scopes of one key: the first end removes it.
    class LoadingScope {
    public:
        /// Without a name, one of its own.
        explicit LoadingScope(std::string name = {}, bool empty = false);
        LoadingScope(LoadingScope&& other) noexcept;
        LoadingScope& operator=(LoadingScope other) noexcept;
        ~LoadingScope() { Dispose(); }
        void Dispose();
        /// False once it or all covers were taken away: the user has ended the wait.
        bool IsThere() const;

    private:
        std::string name_;
        bool empty_;
    };

    [[nodiscard]] static LoadingScope Create(std::string key = {}) {
        return LoadingScope(std::move(key));
    }
    /// Without the spinner: it only keeps touches away.
    [[nodiscard]] static LoadingScope CreateEmpty(std::string key = {}) {
        return LoadingScope(std::move(key), true);
    }
    /// As long as the target's object lives.
    static void Create(const Component& target);

    static void ShowLoading(const std::string& key, bool empty = false);
    static void HideLoading(const std::string& key, bool empty = false);
    static void HideAllLoading();
    static bool HasLoading();

    // --- On the overlay's own object

    engine::Ref<engine::SceneObject> spinner;
    void OnCreate() override;
};
