#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/UiRect.h"
#include "module/app/party/screen/GameBaseView.h"

namespace QuveloParty {

/// Asks for ten seconds whether to play again, and shows who wants to.
class PartyReplayView : public GameActivateView {
public:
    static constexpr float REPLAY_TIMEOUT = 10;

    /// By slot.
    std::vector<engine::Ref<engine::SceneObject>> readyIcons;
    engine::Ref<engine::Button> replayButton;
    /// What there is to choose.
    engine::Ref<engine::SceneObject> selectArea;
    /// As wide as time is left of its parent.
    engine::Ref<engine::UiRect> guage;
    /// The time is over; called once.
    std::function<void()> onTimeout;

    void EnableReplayButton(bool enabled) const;
    /// The time stops with it.
    void ShowSelectArea(bool show);
    void ShowReady(int slot, bool ready) const;

    void OnCreate() override;

protected:
    void OnComplete() override;
    void OnReverseComplete() override;

private:
    engine::Routine CountDown();
    /// Stays above what comes from below; 0 without that.
    void RaiseSelectArea(float covered);

    engine::RoutineHandle countdown_;
    std::optional<engine::Vector2> place_;
};

}  // namespace QuveloParty
