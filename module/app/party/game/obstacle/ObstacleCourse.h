#pragma once

#include <algorithm>
#include <cstdint>

namespace QuveloParty {

// What happens on the course, in ticks: an obstacle, and what players do about it.

/// The one obstacle of the course, again and again. It lasts 13 ticks; with the 9th and 10th it is where the players
/// stand.
class ObstacleNote {
public:
    enum class TYPE : int32_t { JUMP, BEND };
    static constexpr int lifeCount = 13;
    static constexpr int hitMin = 9;
    static constexpr int hitMax = 10;
    /// When what one bends for breaks through the fence.
    static constexpr int stoneCrash = 4;

    /// `lifeCount`: there is none.
    int lifeIndex = lifeCount;
    /// It has caught the user already.
    bool isCrashed = false;
    TYPE type = TYPE::BEND;

    bool IsInProgress() const { return lifeIndex < lifeCount; }
    bool IsInHitSection() const { return !isCrashed && lifeIndex >= hitMin && lifeIndex <= hitMax; }
    void Start(TYPE next) {
        lifeIndex = 0;
        isCrashed = false;
        type = next;
    }
    void Do() { ++lifeIndex; }
};

/// A jump or a bend. It lasts six ticks, and protects in the first five.
class ObstacleAction {
public:
    static constexpr int lifeCount = 6;
    static constexpr int safeMin = 1;
    static constexpr int safeMax = 5;

    int lifeIndex = lifeCount;

    bool IsInProgress() const { return lifeIndex < lifeCount; }
    bool IsInSafetySection() const { return lifeIndex >= safeMin && lifeIndex <= safeMax; }
    void Start() { lifeIndex = 0; }
    void Do() { lifeIndex = std::min(lifeIndex + 1, lifeCount); }
};

/// How somebody stands.
class ObstaclePlayer {
public:
    int score = 0;
    int lifeCount = 5;

    bool HasLife() const { return lifeCount > 0; }
    void IncreaseScore() { score += HasLife() ? 1 : 0; }
    void DecreaseLifeCount() { lifeCount = std::max(lifeCount - 1, 0); }
};

/// The user.
class ObstacleLocalPlayer : public ObstaclePlayer {
public:
    ObstacleAction jump, bend;

    bool IsInAction() const { return jump.IsInProgress() || bend.IsInProgress(); }
    void Do() {
        jump.Do();
        bend.Do();
    }
    /// Whether the obstacle catches him in this tick; once each.
    bool IsCrashWith(ObstacleNote& note) const {
        const ObstacleAction& answer = note.type == ObstacleNote::TYPE::BEND ? bend : jump;
        if (!note.IsInHitSection() || answer.IsInSafetySection()) return false;
        note.isCrashed = true;
        return true;
    }
};

}  // namespace QuveloParty
