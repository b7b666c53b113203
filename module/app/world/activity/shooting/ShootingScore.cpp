/*
 * Counts one game locally. A shot is taken off first, and a perfect one inside the chain limit
 * gives it back. Miss and Hit return their figures at once, and Correct later puts the server's in
 * their place. Hit and MovingChance read the setting, which a default-made score lacks.
 */
#include "module/app/world/activity/shooting/ShootingScore.h"

#include <algorithm>
#include <cmath>

#include "module/QUVELO.Common/base/Debug.h"

namespace QuveloWorld {

using VezeZurozu::Net::Debug;

ShootingScore::ShootingScore(const WorldShootingObjectSetting& setting, const ShootingBonus& bonus)
    : setting_(&setting) {
    mostShots_ = shotsLeft_ = setting.shot_cnt + bonus.wholeShots;
}

ShootingScore::Shot ShootingScore::Miss() {
    --shotsLeft_;
    return {};
}

ShootingScore::Shot ShootingScore::Hit(float distance, float width) {
    --shotsLeft_;
    ++hits_;
    int most = setting_->perfectShot_point;
    int points = 0;
    // Points fall evenly to 0 at half the width: with 100 at most, 0.2 off the middle of a width
    // of 1 gives 60. A width of 0 gives none.
    if (width > 0)
        points = std::clamp(most - int(std::floor(distance / width * 2 * float(most))), 0, most);
    Shot shot{.score = points, .points = points};
    if (points < setting_->perfect_judgemnet_point) {
        chain_ = 0;
        bool isNice = points >= setting_->nice_judgement_point;
        if (points > 0) shot.judgement = isNice ? Judgement::Nice : Judgement::NotBad;
    } else {
        constexpr int step = 100;
        constexpr int whole = 2000;
        shot.judgement = Judgement::Perfect;
        shot.isChain = chain_ > 0;
        // With a limit of 5, four perfect shots of 100 points are free and score 100, 200, 300 and
        // 400; the fifth costs a shot, brings 2000 and starts the count anew.
        shot.isFree = chain_ + 1 < setting_->max_chain_cnt;
        shot.score = shot.isFree ? points + chain_ * step : whole;
        chain_ = shot.isFree ? chain_ + 1 : 0;
        shot.chain = chain_;
        shotsLeft_ += shot.isFree ? 1 : 0;
    }
    total_ += shot.score;
    return shot;
}

void ShootingScore::Correct(int64_t score, int shotsLeft) {
    if (score >= 0 && score != total_) {
        Debug::LogErrorFormat("점수 정산이 다릅니다. Local:{0}  Server:{1}", total_, score);
        total_ = score;
    }
    if (shotsLeft != shotsLeft_) {
        Debug::LogErrorFormat("남은 횟수가 다릅니다. Local:{0}  Server:{1}", shotsLeft_, shotsLeft);
        shotsLeft_ = shotsLeft;
    }
}

int ShootingScore::MovingChance() const {
    constexpr float certain = 100;
    float chance = std::floor(setting_->event_coefficient * float(hits_) * float(hits_));
    return int(std::clamp(chance, 0.0F, certain));
}

}  // namespace QuveloWorld
