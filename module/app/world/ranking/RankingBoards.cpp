#include "module/app/world/ranking/RankingBoards.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/ranking/WorldRankingObjectArea.h"
#include "module/app/world/ranking/WorldRankingRewardController.h"

ENGINE_COMPONENT(QuveloWorld::RankingBoards, "QuveloWorld.RankingBoards")

namespace QuveloWorld {

namespace {

/// None where nobody else is: then there are no seasons either.
std::vector<WorldRankingObjectArea*> Areas() {
    if (WorldFlags::Is(isSingleMode)) return {};
    return engine::Scenes::All<WorldRankingObjectArea>();
}

}  // namespace

void RankingBoards::Init() {
    // Two who talk in private are on a stage of their own.
    engine::Watch(
        *this, [] { return WorldFlags::Is(isOneToOne); },
        [this](bool hides) {
            for (const Board& board : {room_, world_}) {
                if (board) board->Object().SetActive(!hides);
            }
        });
}

void RankingBoards::OnMapLoaded() {
    Term();
    for (engine::Scene scene : engine::Scenes::Loaded()) {
        for (const auto& root : scene.Roots()) {
            root->Walk([this](engine::SceneObject& object) {
                if (object.tag != "RankingBoard" || !object.InScene()) return;
                if (object.name.contains("WORLD")) {
                    PlaceAt(object, world_, "QW_Ranking_World");
                } else {
                    PlaceAt(object, room_, "QW_Ranking_Room");
                }
            });
        }
    }
    RefreshRoomRanking();
    RefreshWorldRanking();
    for (const auto* area : Areas()) {
        area->RequestReward(*this, &WorldRankingRewardController::ShowSeason);
    }
}

void RankingBoards::Term() {
    for (Board* board : {&room_, &world_}) {
        if (*board) DestroyNow((*board)->Object());
        *board = {};
    }
}

void RankingBoards::PlaceAt(const engine::SceneObject& place, Board& board,
                            std::string_view title) {
    if (!board) {
        auto content = engine::Resources::Load<engine::Template>("world/ranking/Board");
        board = *engine::Instantiate(*content).Get<WorldRankingBoardController>();
        board->title->text = MasterData::WorldLocalization::Get(title);
        // In a room one sees how many places are still free.
        board->rows->hidesEmpty = &board == &world_;
        board->Show(SCORE_TYPE::SCORE, {}, {});
    }
    board->StandAt(place);
}

void RankingBoards::RefreshRoomRanking() { Fill(room_, &IRankings::AskRoomRanking); }
void RankingBoards::ShowRoomRanking(IRankings& activity) {
    if (room_) FillWith(room_, activity, &IRankings::AskRoomRanking);
}

void RankingBoards::RefreshWorldRanking() {
    if (!world_ || Fill(world_, &IRankings::AskWorldRanking)) return;
    auto areas = Areas();
    if (areas.empty()) return;
    RankingBoardLook look{areas.front()->guideTextureKey, ""};
    areas.front()->UpdatePrevRanking([board = world_, look](SCORE_TYPE type, const Ranks& ranks) {
        if (board) board->Show(type, ranks, look);
    });
}

bool RankingBoards::Fill(const Board& board, Ask ask) const {
    if (!board) return false;
    for (IRankings* activity : Room().All<IRankings>()) {
        if (FillWith(board, *activity, ask)) return true;
    }
    return false;
}

bool RankingBoards::FillWith(const Board& board, IRankings& activity, Ask ask) {
    auto show = [board, look = activity.WorldBoard()](SCORE_TYPE type, const Ranks& ranks) {
        if (board) board->Show(type, ranks, look);
    };
    return (activity.*ask)(show);
}

}  // namespace QuveloWorld
