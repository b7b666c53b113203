/*
 * Asks the server for rankings and season rewards, and hands the answers on in one common form.
 * Four constant tables hold the calls of the ranked games, and an area picks its table through
 * Calls(). A click, last season's ranks and last season's reward then go the same way whatever the
 * game: from the area to its table, through AskServer, and back through a callback that turns the
 * game's own message into ResRanking, Ranks or ResReward. That callback may never run, so nobody
 * who asks can count on it.
 */
#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/master-data/Rankings.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/ranking/WorldRankingController.h"
#include "module/app/world/ranking/WorldRankingObjectArea.h"
#include "module/app/world/room/IPortraitMode.h"

ENGINE_ENUM(QuveloWorld::SCORE_TYPE, SCORE, TIMER_MM_SS, TIMER_MM_SS_FF)
ENGINE_COMPONENT(QuveloWorld::WorldRankingObjectArea, "QuveloWorld.WorldRankingObjectArea",
                 guideTextureKey, rewardFerrowArea, myRankingLocalKey, scoreType)
ENGINE_COMPONENT(QuveloWorld::WorldMermaidRankingObjectArea,
                 "QuveloWorld.WorldMermaidRankingObjectArea")
ENGINE_COMPONENT(QuveloWorld::WorldShootingRankingObjectArea,
                 "QuveloWorld.WorldShootingRankingObjectArea")
ENGINE_COMPONENT(QuveloWorld::Game::JumpGameRankingObjectArea,
                 "QuveloWorld.Game.JumpGameRankingObjectArea")

namespace QuveloWorld {

using Area = WorldRankingObjectArea;

/// What a ranked game asks the server for.
struct RankingCalls {
    void (*season)(const engine::Tracked& owner, std::function<void(const Area::ResRanking&)> show);
    void (*lastSeason)(const engine::Tracked& owner, std::function<void(const Ranks&)> show);
    /// Null where it comes another way.
    void (*reward)(const engine::Tracked& owner, std::function<void(const Area::ResReward&)> show);
};

namespace {

// Copies the ranks out of the message, so that they don't depend on how long the response lives.
template <typename Repeated>
Ranks Listed(const Repeated& ranks) {
    return {ranks.begin(), ranks.end()};
}

// Keeps the order of the table. WorldRankingController::Lines counts each tier from the one
// before, so rows have to come with rising places: 3 and then 10 give "3" and "4~10".
template <typename Table>
std::vector<Area::Tier> Tiers() {
    std::vector<Area::Tier> tiers;
    for (const auto& row : Table::All()) tiers.push_back({row->ranking, row->reward, row->cnt});
    return tiers;
}

/// Coins before an item.
template <typename Response>
Reward Given(const Response& response) {
    Reward cash = Reward::Of(response.cash());
    // Cash that is empty or isn't a coin gives way to the item. That may turn out empty too, which
    // RequestReward checks for.
    return cash && IsCoin(response.cash()) ? cash : Reward::Of(response.item());
}

/// Without a connection nothing is asked. Only who has asked by a touch hears that it failed.
template <auto Call, typename Answered>
void AskServer(const engine::Tracked& owner, Answered answered, OnCallFailed failed = {}) {
    auto* server = Static<World::RpcManager>::Instance();
    // With no manager neither callback runs, so the asker isn't told. RankingBoards copes with
    // this by asking again for boards that have had no answer.
    if (server) (server->*Call)().Then(owner, std::move(answered), std::move(failed));
}

/// Why there is no reward is told, but not that nobody could be asked.
void OnNoReward(const engine::RpcStatus& status, const std::string& rpc) {
    using namespace VezeZurozu::Net;
    // A refusal goes on with the name of its call; a call that ended in another way is dropped
    // here.
    if (EndOf(CallFor::Wished, status, false) == CallEnd::Refusal) OnRpcException()(status, rpc);
}

// Lambdas turn into plain function pointers only when they capture nothing, so what differs
// between games comes in as template arguments. The responses have to share the field names that
// are read below.
template <typename Table, auto Season, auto LastSeason, auto GetReward>
constexpr RankingCalls callsOf{
    [](const engine::Tracked& owner, std::function<void(const Area::ResRanking&)> show) {
        auto tell = [show = std::move(show)](const auto& told) {
            // Filled by position: own rank, own score, end of the season, ranks, tiers. If the
            // fields of ResRanking change their order, this and the tower's table must follow.
            show({told.myrank(), told.myscore(), told.seasoncleartime(), Listed(told.worldrank()),
                  Tiers<Table>()});
        };
        AskServer<Season>(owner, std::move(tell), OnRpcException());
    },
    [](const engine::Tracked& owner, std::function<void(const Ranks&)> show) {
        // No failure handler is passed, since no touch of the user leads here.
        AskServer<LastSeason>(owner, [show = std::move(show)](const auto& told) {
            show(Listed(told.prevworldrank()));
        });
    },
    [](const engine::Tracked& owner, std::function<void(const Area::ResReward&)> show) {
        auto tell = [show = std::move(show)](const auto& told) {
            // The two empty fields belong to the area and not to the game. RequestReward fills
            // them in.
            show({told.premyrank(), Given(told), {}, {}});
        };
        AskServer<GetReward>(owner, std::move(tell), &OnNoReward);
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

/// The tower counts how often one has been at its top. Its reward comes with what the user has there.
constexpr RankingCalls tower{
    [](const engine::Tracked& owner, std::function<void(const Area::ResRanking&)> show) {
        auto tell = [show = std::move(show)](const auto& told) {
            // Braces don't let a whole number narrow to a double, hence the cast of the count.
            show({told.myrank(), double(told.myclearcount()), told.seasoncleartime(),
                  Listed(told.worldrank()), Tiers<MasterData::TowerOfHellRankingReward>()});
        };
        AskServer<&Server::GetJumpGameRank>(
            owner, std::move(tell), [](const engine::RpcStatus& status, const std::string&) {
                // The name is fixed here, whatever the call itself reports, so a failure is told
                // as "GetJumpGameRank".
                OnRpcException()(status, "GetJumpGameRank");
            });
    },
    [](const engine::Tracked& owner, std::function<void(const Ranks&)> show) {
        // The same call as for the running season, of which only the earlier season's ranks are
        // read here.
        AskServer<&Server::GetJumpGameRank>(owner, [show = std::move(show)](const auto& told) {
            show(Listed(told.prevworldrank()));
        });
    },
    nullptr};

}  // namespace

// A plain WorldRankingObjectArea is the ski jump's. The other areas differ here in nothing but the
// table they return.
const RankingCalls& WorldRankingObjectArea::Calls() const { return skiJump; }
const RankingCalls& WorldMermaidRankingObjectArea::Calls() const { return mermaidCave; }
const RankingCalls& WorldShootingRankingObjectArea::Calls() const { return shooting; }
const RankingCalls& Game::JumpGameRankingObjectArea::Calls() const { return tower; }

void WorldRankingObjectArea::OnClick() {
    auto* portrait = RoomController::Find<IPortraitMode>();
    // A true result of CheckPortrait ends the click before anything is asked. Without such a
    // feature in the room the click goes on.
    if (portrait && portrait->CheckPortrait()) return;
    // The score type is copied, so the answer doesn't have to read it from the area.
    Calls().season(*this, [type = scoreType](const ResRanking& ranking) {
        // The answer may come when the user has begun something else.
        if (!WorldFlags::IsBusy()) WorldRankingController::ShowWorldRanking(ranking, type);
    });
}

void WorldRankingObjectArea::RequestReward(
    const engine::Tracked& owner, std::function<void(const ResReward& reward)> show) const {
    // The tower has no such call, so for it `show` never runs.
    if (!Calls().reward) return;
    Calls().reward(owner, [ferrowArea = rewardFerrowArea, localKey = myRankingLocalKey,
                           show = std::move(show)](const ResReward& told) {
        // The user had no place if the rank is 0 or below, and then nothing is shown, nor when the
        // reward is empty. Rank 3 with some coins passes, and gets the keys that were copied from
        // the area when it asked.
        if (told.myRank > 0 && told.reward) show({told.myRank, told.reward, ferrowArea, localKey});
    });
}

void WorldRankingObjectArea::UpdatePrevRanking(IRankings::Show show) const {
    // The table's call brings ranks alone, so the area adds how their scores are to be written.
    Calls().lastSeason(*this, [type = scoreType, show = std::move(show)](const Ranks& ranks) {
        show(type, ranks);
    });
}

}  // namespace QuveloWorld
