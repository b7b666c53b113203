#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/ui/Picture.h"
#include "engine/ui/UiRect.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

namespace QuveloWorld::Game {

/// How high everybody is: a bar from the map's start to its goal, with a dot for each player, the user's picture, and
/// the coins on the way.
class JumpGameProgressUI : public engine::Component {
public:
    // The tower has a longer bar than the practice courses.
    static constexpr float NORMAL_DOT_MIN = -313;
    static constexpr float NORMAL_DOT_MAX = -3;
    static constexpr float PRACTICE_DOT_MIN = -291;
    static constexpr float PRACTICE_DOT_MAX = -33;
    /// How much higher up the user's own begins.
    static constexpr float MY_DOT_RISE = 2;

    engine::Ref<engine::SceneObject> normalBg;
    engine::Ref<engine::SceneObject> practiceBg;
    engine::Ref<engine::Graphic> thumb;
    engine::Ref<engine::UiRect> myDot;
    /// Somebody is at the goal: the user, another player.
    engine::Ref<engine::SceneObject> goalEffect;
    engine::Ref<engine::SceneObject> goalOthersEffect;
    /// Copied for each.
    engine::Ref<engine::UiRect> dotSample;
    engine::Ref<engine::UiRect> coinSample;
    engine::Ref<engine::SceneObject> coinEffect;

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;

private:
    using Marks = std::map<std::string, engine::Ref<engine::UiRect>, std::less<>>;

    void Measure();
    void AddPlayer(const PlayerInfo& player);
    void Remove(Marks& marks, const std::string& name);
    void AddCoins();
    void TakeCoin(int32_t step);
    /// 0 at the start, 1 at the goal.
    float Ratio(float height) const;
    void Place(engine::UiRect& mark, float ratio, float rise = 0) const;

    float start_ = 0;
    float goal_ = 0;
    Marks dots_;
    Marks coins_;
};

}  // namespace QuveloWorld::Game
