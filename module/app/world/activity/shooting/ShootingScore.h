#pragma once

#include <cstdint>

#include "module/app/world/activity/shooting/ShootingBonus.h"
#include "module/app/world/activity/shooting/WorldShootingObjectArea.h"

namespace QuveloWorld {

/// The points of one game at a booth.
class ShootingScore {
public:
    enum class Judgement : uint8_t { Miss, NotBad, Nice, Perfect };
    struct Shot {
        Judgement judgement = Judgement::Miss;
        int64_t score = 0;
        /// Without what the chain adds.
        int points = 0;
        /// Not the first perfect one in a row.
        bool isChain = false;
        /// Perfect ones in a row; 0 for others, and for the one that ends a full chain.
        int chain = 0;
        /// It costs none.
        bool isFree = false;
    };

    ShootingScore() = default;
    ShootingScore(const WorldShootingObjectSetting& setting, const ShootingBonus& bonus);

    /// So far from the middle of a target that is so wide.
    Shot Hit(float distance, float width);
    /// Nothing was hit. Leaves a chain as it is.
    Shot Miss();
    /// What the server says counts.
    void Correct(int64_t score, int shotsLeft);

    int64_t Total() const { return total_; }
    int ShotsLeft() const { return shotsLeft_; }
    int MostShots() const { return mostShots_; }
    /// How likely a target moves, in percent: the more was hit, the likelier.
    int MovingChance() const;

private:
    engine::Shared<const WorldShootingObjectSetting> setting_;
    int64_t total_ = 0;
    int shotsLeft_ = 0;
    int mostShots_ = 0;
    int hits_ = 0;
    int chain_ = 0;
};

}  // namespace QuveloWorld
