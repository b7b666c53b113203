#pragma once

#include "module/app/world/ranking/WorldRankingBoardController.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Puts rankings on the boards of a map: of what is played here, in this room and everywhere. Objects with the tag
/// "RankingBoard" are places for them; "WORLD" in a name means everywhere. Once for each map it asks for the reward that
/// the last season has brought.
class RankingBoards : public WorldFeature, public IRankingBoards {
public:
    void Init() override;
    void OnMapLoaded() override;
    void Term() override;

    void RefreshRoomRanking() override;
    void RefreshWorldRanking() override;
    void ShowRoomRanking(IRankings& activity) override;

private:
    using Board = engine::Ref<WorldRankingBoardController>;
    using Ask = bool (IRankings::*)(IRankings::Show);
    void PlaceAt(const engine::SceneObject& place, Board& board, std::string_view title);
    /// False when nothing of this map is ranked so.
    bool Fill(const Board& board, Ask ask) const;
    static bool FillWith(const Board& board, IRankings& activity, Ask ask);

    Board room_;
    Board world_;
};

}  // namespace QuveloWorld
