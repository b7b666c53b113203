/*
 * Draws heights as marks on a bar: `Measure` takes the heights of start and goal from the map,
 * `Ratio` turns a height into a share of the way, and `Place` turns the share into a position.
 * Dots follow the players in each frame, while coins are placed on enabling and go when the tower
 * reports their step. Players come in both by the registry's event and on enabling, so adding one
 * has to bear repeats.
 */
#include "module/app/world/activity/jump-tower/JumpGameProgressUI.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpTower.h"
#include "module/app/world/area/TrackingObject.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGameProgressUI, "QuveloWorld.Game.JumpGameProgressUI",
                 normalBg, practiceBg, thumb, myDot, goalEffect, goalOthersEffect, dotSample,
                 coinSample, coinEffect)

namespace QuveloWorld::Game {

void JumpGameProgressUI::OnCreate() {
    WorldPlayerRegistry::OnAddPlayer().Add(*this,
                                           [this](PlayerInfo& player) { AddPlayer(player); });
    WorldPlayerRegistry::OnRemovePlayer().Add(
        *this, [this](PlayerInfo& player) { Remove(dots_, player.userId); });
    if (auto* game = RoomController::Find<JumpGame>()) {
        // Replaces heights that were measured before the map was there.
        game->OnMap.Add(*this, [this] { Measure(); });
    }
    if (auto* tower = RoomController::Find<JumpTower>()) {
        tower->OnStep.Add(*this, [this](int32_t step) { TakeCoin(step); });
    }
    ObservableUIExtension::ObserveImageFromURL(
        *thumb, [] { return QuveloUserInfo::Instance().profilePic; });
}

void JumpGameProgressUI::OnEnable() {
    bool isPractice = WorldFlags::Is(isJumpGamePractice);
    normalBg->SetActive(!isPractice);
    // Set before any mark is placed: `Place` and `AddCoins` tell the kind of map by whether this
    // background is active.
    practiceBg->SetActive(isPractice);
    coinEffect->SetActive(false);
    Measure();
    for (const std::string& user : WorldPlayerRegistry::Ids()) {
        AddPlayer(*WorldPlayerRegistry::Get(user));
    }
    AddCoins();
}

void JumpGameProgressUI::Measure() {
    auto* start = TrackingObject::First("start");
    auto* finish = TrackingObject::First("finish");
    constexpr float usualStart = -49.615F;
    // Both marks are needed. If either is missing, the bar runs from the usual start to -1.
    start_ = start && finish ? start->Object().Position().y : usualStart;
    goal_ = start && finish ? finish->Object().Position().y : -1;
}

float JumpGameProgressUI::Ratio(float height) const {
    // Equal heights would divide by zero. From a start at -50 to a goal at 50, a height of 0 gives
    // 0.5, -60 gives 0 and 70 gives 1.
    return goal_ == start_ ? 0 : std::clamp((height - start_) / (goal_ - start_), 0.0F, 1.0F);
}

void JumpGameProgressUI::Place(engine::UiRect& mark, float ratio, float rise) const {
    bool isPractice = practiceBg->Active();
    // The rise lifts only the lower end, so every mark reaches the same top. On the tower's bar a
    // rise of 2 gives -311 at ratio 0, -157 at 0.5 and -3 at 1.
    float low = (isPractice ? PRACTICE_DOT_MIN : NORMAL_DOT_MIN) + rise;
    float high = isPractice ? PRACTICE_DOT_MAX : NORMAL_DOT_MAX;
    mark.SetPosition({mark.Position().x, low + (high - low) * ratio});
}

void JumpGameProgressUI::OnFrame() {
    bool isOtherThere = false;
    for (auto& [user, dot] : dots_) {
        PlayerInfo* player = WorldPlayerRegistry::Get(user);
        // A player without an object keeps the dot where it was and doesn't count as being at the
        // goal.
        if (!dot || !player || !player->object) continue;
        float ratio = Ratio(player->object->Position().y);
        Place(*dot, ratio);
        // The exact comparison works because `Ratio` clamps to 1 at the goal and beyond.
        isOtherThere = isOtherThere || ratio == 1;
    }
    PlayerInfo* user = WorldPlayerRegistry::Local();
    float mine = user && user->object ? Ratio(user->object->Position().y) : 0;
    Place(*myDot, mine, MY_DOT_RISE);
    goalEffect->SetActive(mine == 1);
    goalOthersEffect->SetActive(isOtherThere);
}

// --- The others ------------------------------------------------------------------------------------

void JumpGameProgressUI::AddPlayer(const PlayerInfo& player) {
    // Who has played may only watch from now on.
    if (!player.Plays()) return Remove(dots_, player.userId);
    // The user has `myDot` instead. Whoever has a dot already keeps it, and with it its place
    // sideways.
    if (player.IsLocal() || dots_.contains(player.userId)) return;
    engine::SceneObject& dot =
        engine::Instantiate(dotSample->Object(), dotSample->Object().Parent());
    dot.SetActive(true);
    auto& place = engine::UiRect::Of(dot);
    constexpr float aside = 7;
    // Up to 7 units to either side, so that players at one height needn't cover each other.
    // `Place` later changes only the height.
    place.SetPosition({engine::Random::Range(-aside, aside), 0});
    dots_.emplace(player.userId, place);
}

void JumpGameProgressUI::Remove(Marks& marks, const std::string& name) {
    // The extracted node keeps its key alive to the end of the call. That matters because callers
    // pass `name` as a reference to the key inside this very map.
    auto mark = marks.extract(name);
    if (mark && mark.mapped()) Destroy(mark.mapped()->Object());
}

// --- Coins -----------------------------------------------------------------------------------------

void JumpGameProgressUI::AddCoins() {
    while (!coins_.empty()) Remove(coins_, coins_.begin()->first);
    auto* tower = RoomController::Find<JumpTower>();
    // Comes after the clearing, so a practice course also loses the coins of an earlier showing.
    if (!tower || practiceBg->Active()) return;
    for (const auto& [step, height] : tower->Coins()) {
        engine::SceneObject& coin =
            engine::Instantiate(coinSample->Object(), coinSample->Object().Parent());
        coin.SetActive(true);
        auto& place = engine::UiRect::Of(coin);
        Place(place, Ratio(height));
        coins_.emplace(std::to_string(step), place);
    }
}

void JumpGameProgressUI::TakeCoin(int32_t step) {
    auto coin = coins_.find(std::to_string(step));
    if (coin == coins_.end() || !coin->second) return;
    auto& effect = engine::UiRect::Of(*coinEffect);
    // Takes the coin's height while the coin is still there, but keeps the effect's own place
    // sideways.
    effect.SetPosition({effect.Position().x, coin->second->Position().y});
    // Off and on again, so that an effect still showing from the coin before starts over.
    coinEffect->SetActive(false);
    coinEffect->SetActive(true);
    Remove(coins_, coin->first);
}

}  // namespace QuveloWorld::Game
