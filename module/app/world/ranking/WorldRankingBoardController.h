#pragma once

#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"
#include "module/app/world/ranking/WorldRankingRankerView.h"

namespace QuveloWorld {

/// A board of the map with a ranking on it.
class WorldRankingBoardController : public engine::Component {
public:
    engine::Ref<engine::Label> title;
    engine::Ref<RankingRows> rows;
    /// Appear with the first ranking.
    engine::Ref<QuveloUIAnimation> appearance;
    /// Beside the board.
    engine::Ref<engine::Picture> guide;
    /// In place of rows, when there are none.
    engine::Ref<engine::SceneObject> nobody;

    /// In the place that the map has for it, and of its size.
    void StandAt(const engine::SceneObject& place);
    void Show(SCORE_TYPE type, const Ranks& ranks, const RankingBoardLook& look);

private:
    std::string guideKey_;
};

}  // namespace QuveloWorld
