#pragma once

#include <functional>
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

protected:
    void OnComplete() override;
    void OnReverseComplete() override;

private:
    engine::Routine CountDown();

    engine::RoutineHandle countdown_;
};

}  // namespace QuveloParty
