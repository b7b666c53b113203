#pragma once

#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "module/app/party/screen/GameBaseView.h"
#include "module/app/world/screen/PopupWidgets.h"

namespace QuveloParty {

/// "2/3"
class GameRoundView : public GameBaseView {
public:
    engine::Ref<engine::Label> roundText;

    void SetRound(int round, int total) const;
};

/// A player's face and score, and whether one hears the player.
class PartyPlayerSlotView : public engine::Component {
public:
    engine::Ref<QuveloWorld::PersonView> person;
    engine::Ref<engine::SceneObject> scoreArea;
    engine::Ref<engine::Label> scoreText;
    engine::Ref<engine::SceneObject> voice;
};

/// Everybody who plays, by slot, and which round it is.
class PartyHUDView : public GameActivateView {
public:
    std::vector<engine::Ref<PartyPlayerSlotView>> slotList;
    engine::Ref<GameRoundView> roundView;

    /// Those who are in the party now; scores stay.
    void ShowPlayers() const;
    void HidePlayer(int slot) const;
    void ClearScores() const;
    void ShowScoreArea(bool show) const;
    /// Nothing for a slot that isn't there.
    void UpdateScore(int slot, const std::string& score) const;
    void ShowVoice(int slot, bool speaks) const;
    void UpdateRound(int round, int total) const;

protected:
    void OnComplete() override;
    void OnReverseComplete() override;

private:
    PartyPlayerSlotView* Slot(int slot) const;
};

}  // namespace QuveloParty
