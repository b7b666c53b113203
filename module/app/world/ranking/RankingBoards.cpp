/*
 * Fills the ranking boards of a map and keeps them up to date. Loading a map finds the places,
 * asks the games for their rankings and puts a board up for each that is ranked in the room.
 * Answers arrive through callbacks, which mark a board as told; a timer asks again for those not
 * yet told and then lets the next game with results be seen. `turn_` is an index into `room_`, so
 * the two have to be reset together.
 */
#include "module/app/world/ranking/RankingBoards.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/ranking/WorldRankingObjectArea.h"
#include "module/app/world/ranking/WorldRankingRewardController.h"

ENGINE_COMPONENT(QuveloWorld::RankingBoards, "QuveloWorld.RankingBoards")

namespace QuveloWorld {

namespace {

/// None where nobody else is: then there are no seasons either.
std::vector<WorldRankingObjectArea*> Areas() {
    // An empty list also means that no season's reward is asked for.
    if (WorldFlags::Is(isSingleMode)) return {};
    return engine::Scenes::All<WorldRankingObjectArea>();
}

}  // namespace

void RankingBoards::Init() {
    // Two who talk in private are on a stage of their own.
    engine::Watch(
        *this, [] { return WorldFlags::Is(isOneToOne); },
        [this](bool /*hides*/) { ShowThoseSeen(); });
    constexpr double turn = 8;
    // Asking comes before the turn, so a game that answers at once can already be chosen in the
    // same round.
    engine::Every(*this, turn, [this](double) {
        AskAgain();
        TakeTurn();
    });
}

void RankingBoards::OnMapLoaded() {
    // Boards of an earlier map have to go first, or `world_` would still be set and the new place
    // be passed over.
    Term();
    for (engine::Scene scene : engine::Scenes::Loaded()) {
        for (const auto& root : scene.Roots()) {
            root->Walk([this](engine::SceneObject& object) {
                if (object.tag != "RankingBoard" || !object.InScene()) return;
                if (!object.name.contains("WORLD")) {
                    // With several places for the room the last one found counts, but for the
                    // world the first.
                    roomPlace_ = object;
                } else if (!world_) {
                    world_ = Place(object, "QW_Ranking_World", true);
                }
            });
        }
    }
    // The places must be known by now, because both refreshes return at once without them.
    for (IRankings* game : Room().All<IRankings>()) RefreshRoomRanking(*game);
    // If no game is ranked here, a board without a game fills the place. Made before the loop, it
    // would be first in `room_` and so be seen first.
    if (roomPlace_ && room_.empty()) BoardOf(nullptr);
    RefreshWorldRanking();
    for (const auto* area : Areas()) {
        area->RequestReward(*this, &WorldRankingRewardController::ShowSeason);
    }
}

void RankingBoards::Term() {
    for (const RoomBoard& each : room_) {
        if (each.board) DestroyNow(each.board->Object());
    }
    room_.clear();
    turn_ = 0;
    roomPlace_ = nullptr;
    if (world_) DestroyNow(world_->Object());
    world_ = {};
    isWorldTold_ = false;
}

RankingBoards::Board RankingBoards::Place(const engine::SceneObject& place, std::string_view title,
                                          bool hidesEmpty) {
    auto content = engine::Resources::Load<engine::Template>("world/ranking/Board");
    Board board(*engine::Instantiate(*content).Get<WorldRankingBoardController>());
    board->title->text = MasterData::WorldLocalization::Get(title);
    // Must be set before Show, which reads it to decide whether to say that there is nobody.
    board->rows->hidesEmpty = hidesEmpty;
    board->Show(SCORE_TYPE::SCORE, {}, {});
    board->StandAt(place);
    return board;
}

// --- This room's -----------------------------------------------------------------------------------

void RankingBoards::RefreshRoomRanking(IRankings& game) {
    if (!roomPlace_) return;
    // A game may answer inside this very call. ShowRoom then makes the board itself and the line
    // below finds it; otherwise that line puts up an empty one to wait for the answer.
    bool isPlayedHere = game.AskRoomRanking([self = engine::Ref(*this), &game, place = roomPlace_](
                                                SCORE_TYPE type, const Ranks& ranks) {
        if (self && place) self->ShowRoom(game, type, ranks);
    });
    if (isPlayedHere) BoardOf(&game);
}

// Finds the board by its game, or makes it. The reference holds only until another board is added,
// since `room_` may then move its elements.
RankingBoards::RoomBoard& RankingBoards::BoardOf(IRankings* game) {
    auto found = std::ranges::find(room_, game, &RoomBoard::game);
    if (found != room_.end()) return *found;
    std::string title = game ? game->RoomTitle() : "QW_Ranking_Room";
    // One sees how many places are still free.
    room_.push_back({game, Place(*roomPlace_, title, false)});
    ShowThoseSeen();
    return room_.back();
}

void RankingBoards::ShowRoom(IRankings& game, SCORE_TYPE type, const Ranks& ranks) {
    RoomBoard& shown = BoardOf(&game);
    if (!shown.board) return;
    shown.board->Show(type, ranks, {});
    shown.hasResults = !ranks.empty();
    shown.isTold = true;
    // A board without results gives way at once, while one with results keeps its time.
    if (!room_[turn_].hasResults) TakeTurn();
}

void RankingBoards::TakeTurn() {
    // Starts with the next board and ends with the present one, so a sole game with results stays.
    // With three boards and `turn_` 2 the order is 0, 1, 2. If none has results, `turn_` stays as
    // it is.
    for (size_t i = 1; i <= room_.size(); ++i) {
        size_t next = (turn_ + i) % room_.size();
        if (!room_[next].hasResults) continue;
        turn_ = next;
        break;
    }
    ShowThoseSeen();
}

void RankingBoards::ShowThoseSeen() const {
    bool areSeen = !WorldFlags::Is(isOneToOne);
    if (world_) world_->Object().SetActive(areSeen);
    for (size_t i = 0; i < room_.size(); ++i) {
        if (room_[i].board) room_[i].board->Object().SetActive(areSeen && i == turn_);
    }
}

void RankingBoards::AskAgain() {
    for (size_t i = 0; i < room_.size(); ++i) {
        // An empty ranking is an answer too, so a game nobody has played isn't asked again and
        // again.
        if (room_[i].game && !room_[i].isTold) RefreshRoomRanking(*room_[i].game);
    }
    if (!isWorldTold_) RefreshWorldRanking();
}

// --- Everybody's -----------------------------------------------------------------------------------

void RankingBoards::RefreshWorldRanking() {
    if (!world_) return;
    auto show = [this](RankingBoardLook look) -> IRankings::Show {
        // The board is kept as it was when asked, so a late answer can't land on the board of a
        // later map.
        return [self = engine::Ref(*this), board = world_, look = std::move(look)](
                   SCORE_TYPE type, const Ranks& ranks) {
            if (!self || !board) return;
            board->Show(type, ranks, look);
            self->isWorldTold_ = true;
        };
    };
    for (IRankings* game : Room().All<IRankings>()) {
        // The first game that has a world ranking takes the board. Only if there is none does last
        // season's ranking of the first area go up.
        if (game->AskWorldRanking(show(game->WorldBoard()))) return;
    }
    auto areas = Areas();
    if (!areas.empty())
        areas.front()->UpdatePrevRanking(show({areas.front()->guideTextureKey, ""}));
}

}  // namespace QuveloWorld
