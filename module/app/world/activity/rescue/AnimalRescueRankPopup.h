#pragma once

#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/ranking/WorldRankingRankerView.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld::Game {

/// Who has rescued most, and the user's own place.
class AnimalRescueRankPopup : public WorldBasePopup {
public:
    engine::Ref<RankingRows> rows;
    engine::Ref<WorldRankingRankerView> me;

    /// One at a time.
    static void Show(const qwpb::ResGetAnimalRescueWorldRanking& ranking);
};

}  // namespace QuveloWorld::Game
