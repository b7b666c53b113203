#pragma once

#include <optional>

#include "engine/ui/Label.h"

/// What a user has of both currencies.
struct Credits {
    int32_t coin = 0;
    int32_t vokk = 0;

    /// The signed-in user's.
    static Credits Now();
    bool operator==(const Credits&) const = default;
};

/// While it lives, every credit box shows this; the user's own numbers aren't touched. Of several the last one counts.
class CreditsHold {
public:
    explicit CreditsHold(Credits shown);
    ~CreditsHold();
    CreditsHold(const CreditsHold&) = delete;

private:
    int id_;
};

/// The user's balances. It follows them unless `isManual`.
class CreditBox : public engine::Component {
public:
    engine::Ref<engine::Label> coinText;
    engine::Ref<engine::Label> vokkText;
    /// Shown while a random box or the package of the first day waits.
    engine::Ref<engine::SceneObject> badge;
    bool isManual = false;

    /// Shows these until `UpdateCredit`, which can count up from them.
    void SetMenual(Credits from);
    void UpdateCredit(bool withAnimation, float duration = 1.5F);
    /// Ends with exactly `to`.
    void PlayCreditUpdateAnimation(Credits from, Credits to, float duration, float delay = 0);
    /// The shell's.
    void OpenInAppPurchasePage();

    void OnStart() override;

private:
    void Show(Credits credits);
    void WatchFreshUser();

    /// What it shows, or counts up to.
    std::optional<Credits> last_;
    /// A newer animation takes the place of the one before.
    int animation_ = 0;
    engine::Connection freshUser_;
};
