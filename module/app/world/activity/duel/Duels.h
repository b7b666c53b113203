#pragma once

#include <map>
#include <string>

#include "module/app/world/activity/Activity.h"
#include "module/app/world/activity/duel/DuelStay.h"
#include "module/app/world/activity/duel/GamePanels.h"
#include "module/app/world/activity/duel/WorldGame.h"

namespace QuveloWorld {

/// Two players tap against each other at a place of the map, as arm wrestlers do. The server brings them together and
/// says who has won.
class Duels : public Activity {
public:
    /// Asks the user, then the server.
    void OnClickGameObject(const std::string& gameId, const std::string& place);
    /// So many of the user until now.
    void ReportTaps(int total, bool ended);
    /// What hovers over somebody who has won or lost, and the effects.
    void Celebrate(const DuelStay& stay, const DuelStay::Result& result);
    /// Somebody has stood up.
    void OnLeft(const DuelStay& stay);

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnAvatar(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

protected:
    void SendLeave() override;
    void OnFailed(const engine::RpcStatus& status, const std::string& label) override;

private:
    using Warming = DuelStay::Warming;

    engine::Routine Join(std::string gameId, std::string place);

    void OnGameEvent(const std::string& sender, const qwpb::DEGame& told);
    void Count(const std::string& sender, const qwpb::GamePlayer& told);
    void Show(const qwpb::GamePlayer& told, Warming warming);
    /// At the place from now on, unless the player has been there already.
    DuelStay& Come(const qwpb::GamePlayer& told);
    void ShowStart(const qwpb::GamePlayer& told, Warming warming);
    void ShowPlay(const qwpb::GamePlayer& told);
    void ShowEnd(const qwpb::GamePlayer& told);
    /// Nobody else can come while two are at it.
    void RefreshIcon(const std::string& place, const DuelStay* leaving = nullptr) const;

    /// By place.
    std::map<std::string, WorldGame> games_;
    GamePanels panels_;
    engine::RoutineHandle joining_;
    /// What the user is told when he can't join.
    std::string enterFailText_;
};

}  // namespace QuveloWorld
