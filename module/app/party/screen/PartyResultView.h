#pragma once

#include <vector>

#include "engine/ui/Label.h"
#include "module/app/party/hub/PartyGamePlayerRegistry.h"
#include "module/app/party/screen/PartyHUDView.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-protocol/Forward.h"

namespace QuveloParty {

/// Points that count up or down to their value.
class PartyPoint : public engine::Component {
public:
    engine::Ref<engine::Label> text;

    void SetValue(int value) { goal_ = value; }
    /// At once: another party's points may still stand there.
    void BeginAt(int value) { shown_ = goal_ = value; }
    int Value() const { return goal_; }
    /// In place of the points, until there are some again.
    void ShowText(const std::string& words);
    void ShowPoints() { isCounting_ = true; }

    void OnFrame() override;

private:
    int shown_ = 0;
    int goal_ = 0;
    bool isCounting_ = true;
};

/// How a player stands after a game: above the player's place in the lobby, which rises with the points.
class PartyPlayerResultView : public engine::Component {
public:
    engine::Ref<PartyPoint> totalPoint;
    engine::Ref<engine::Label> roundPoint;
    engine::Ref<engine::Label> bonusPoint;

    /// In a party that goes on or, with ranks, at its end.
    void SetResult(const qwpb::PartyGameResult& result, bool isFinal);
    /// Nobody is there.
    void Clear();

private:
    void Gain(const engine::Ref<engine::Label>& text, int points, double delay);
    engine::Routine ShowRank(int rank, std::string user);

    VezeZurozu::Net::PoolSlot badge_;
    VezeZurozu::Net::PoolSlot crown_;
    /// Of what comes later.
    engine::Scope later_;
};

/// The party's board between its games, and at the end with ranks and coins.
class PartyResultView : public GameActivateView {
public:
    /// By slot.
    std::vector<engine::Ref<PartyPlayerResultView>> player;
    engine::Ref<GameRoundView> roundView;
    engine::Ref<engine::SceneObject> coinView;
    engine::Ref<engine::Label> coinText;
    /// "+ 12"
    engine::Ref<engine::Label> plusCoin;

    void UpdateRound(int round, int total) const;
    void SetResult(const qwpb::DEPartyGameResult& result, bool isFinal);
    /// Nobody has any points.
    void Clear() const;
    /// Who leaves while the board is seen is shown as gone.
    void ClearPlayer(int slot) const;

    /// Each stands over its player, and names stay below them.
    void OnLateFrame() override;
    void OnDisable() override;

private:
    engine::Routine ShowRewards(int coins);
    engine::Routine ShowFinale();
};

}  // namespace QuveloParty
