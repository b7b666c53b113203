#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/master-data/Rankings.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/hub/IPortraitMode.h"
#include "module/app/world/ranking/WorldRankingController.h"
#include "module/app/world/ranking/WorldRankingObjectArea.h"

ENGINE_ENUM(QuveloWorld::SCORE_TYPE, SCORE, TIMER_MM_SS, TIMER_MM_SS_FF)
ENGINE_COMPONENT(QuveloWorld::WorldRankingObjectArea, "QuveloWorld.WorldRankingObjectArea",
                 guideTextureKey, rewardFerrowArea, myRankingLocalKey, scoreType)
ENGINE_COMPONENT(QuveloWorld::WorldMermaidRankingObjectArea,
                 "QuveloWorld.WorldMermaidRankingObjectArea")
ENGINE_COMPONENT(QuveloWorld::WorldShootingRankingObjectArea,
                 "QuveloWorld.WorldShootingRankingObjectArea")

namespace QuveloWorld {

using Area = WorldRankingObjectArea;

/// What a ranked game asks the server for.
struct RankingCalls {
    void (*season)(const engine::Tracked& owner, std::function<void(const Area::ResRanking&)> show);
    void (*lastSeason)(const engine::Tracked& owner, std::function<void(const Ranks&)> show);
    void (*reward)(const engine::Tracked& owner, std::function<void(const Area::ResReward&)> show);
};

namespace {

template <typename Repeated>
Ranks Listed(const Repeated& ranks) {
    return {ranks.begin(), ranks.end()};
}

/// Coins before an item.
template <typename Response>
Reward Given(const Response& response) {
    Reward cash = Reward::Of(response.cash());
    return cash && IsCoin(response.cash()) ? cash : Reward::Of(response.item());
}

/// Without a connection nothing is asked.
template <auto Call, typename Answered>
void AskServer(const engine::Tracked& owner, Answered answered) {
    auto* server = Static<World::RpcManager>::Instance();
    if (server) (server->*Call)().Then(owner, std::move(answered), OnRpcException());
}

template <typename Table, auto Season, auto LastSeason, auto GetReward>
constexpr RankingCalls callsOf{
    [](const engine::Tracked& owner, std::function<void(const Area::ResRanking&)> show) {
        AskServer<Season>(owner, [show = std::move(show)](const auto& told) {
            Area::ResRanking ranking{told.myrank(),
                                     told.myscore(),
                                     told.seasoncleartime(),
                                     Listed(told.worldrank()),
                                     {}};
            for (const auto& row : Table::All()) {
                ranking.rewards.push_back({row->ranking, row->reward, row->cnt});
            }
            show(ranking);
        });
    },
    [](const engine::Tracked& owner, std::function<void(const Ranks&)> show) {
        AskServer<LastSeason>(owner, [show = std::move(show)](const auto& told) {
            show(Listed(told.prevworldrank()));
        });
    },
    [](const engine::Tracked& owner, std::function<void(const Area::ResReward&)> show) {
        AskServer<GetReward>(owner, [show = std::move(show)](const auto& told) {
            show({told.premyrank(), Given(told), {}, {}});
        });
    }};

using Server = World::RpcManager;

// One for each ranked game.
constexpr const RankingCalls& skiJump =
    callsOf<MasterData::SkiJumpRankingReward, &Server::GetSkiJumpWorldRanking,
            &Server::GetSkiJumpWorldRankingPrev, &Server::GetSkiJumpReward>;
constexpr const RankingCalls& mermaidCave =
    callsOf<MasterData::MermaidRankingReward, &Server::GetMermaidWorldRanking,
            &Server::GetMermaidWorldRankingPrev, &Server::GetMermaidReward>;
constexpr const RankingCalls& shooting =
    callsOf<MasterData::ShootingRankingReward, &Server::GetShootingRangeWorldRanking,
            &Server::GetShootingWorldRankingPrev, &Server::GetShootingReward>;

}  // namespace

const RankingCalls& WorldRankingObjectArea::Calls() const { return skiJump; }
const RankingCalls& WorldMermaidRankingObjectArea::Calls() const { return mermaidCave; }
const RankingCalls& WorldShootingRankingObjectArea::Calls() const { return shooting; }

void WorldRankingObjectArea::OnClick() {
    auto* portrait = RoomController::Find<IPortraitMode>();
    if (portrait && portrait->CheckPortrait()) return;
    Calls().season(*this, [type = scoreType](const ResRanking& ranking) {
        WorldRankingController::ShowWorldRanking(ranking, type);
    });
}

void WorldRankingObjectArea::RequestReward(
    const engine::Tracked& owner, std::function<void(const ResReward& reward)> show) const {
    Calls().reward(owner, [ferrowArea = rewardFerrowArea, localKey = myRankingLocalKey,
                           show = std::move(show)](const ResReward& told) {
        if (told.myRank > 0 && told.reward) show({told.myRank, told.reward, ferrowArea, localKey});
    });
}

void WorldRankingObjectArea::UpdatePrevRanking(IRankings::Show show) const {
    Calls().lastSeason(*this, [type = scoreType, show = std::move(show)](const Ranks& ranks) {
        show(type, ranks);
    });
}

}  // namespace QuveloWorld
