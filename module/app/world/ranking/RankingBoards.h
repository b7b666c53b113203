#pragma once

#include "module/app/world/ranking/WorldRankingBoardController.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Puts rankings on the boards of a map: of what is played here, in this room and everywhere. Objects with the tag
/// "RankingBoard" are places for them; "WORLD" in a name means everywhere. Games with results in this room take turns.
/// Once for each map it asks for the reward that the last season has brought.
class RankingBoards : public WorldFeature, public IRankingBoards {
public:
    void Init() override;
    void OnMapLoaded() override;
    void Term() override;

    void RefreshRoomRanking(IRankings& game) override;
    void RefreshWorldRanking() override;

private:
    using Board = engine::Ref<WorldRankingBoardController>;
    struct RoomBoard {
        IRankings* game;
        Board board;
        bool hasResults = false;
        bool isTold = false;
    };
    static Board Place(const engine::SceneObject& place, std::string_view title, bool hidesEmpty);
    /// Null: of none.
    RoomBoard& BoardOf(IRankings* game);
    void ShowRoom(IRankings& game, SCORE_TYPE type, const Ranks& ranks);
    void TakeTurn();
    void ShowThoseSeen() const;
    /// An answer that got lost would leave a board empty for the whole visit.
    void AskAgain();

    engine::Ref<engine::SceneObject> roomPlace_;
    /// One for each game, all in the same place, of which one is seen.
    std::vector<RoomBoard> room_;
    size_t turn_ = 0;
    Board world_;
    bool isWorldTold_ = false;
};

}  // namespace QuveloWorld
