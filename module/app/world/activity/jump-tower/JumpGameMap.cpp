/*
 * Keeps one of the map's levels active, locks it by moving its objects to another layer, and hangs
 * coins at the steps still to be cleared. Levels are found by name, so `FindLevels` comes before
 * `Show`, and `Show` before `Close`, which works on the level last shown. The former layers are
 * kept while it is closed; `Open` puts them back and empties the list.
 */
#include "module/app/world/activity/jump-tower/JumpGameMap.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Layer.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/world/area/TrackingObject.h"

namespace QuveloWorld {

using engine::SceneObject;

namespace {

/// Of the steps below the top that aren't cleared yet.
std::map<int32_t, SceneObject*> CoinPlaces(const std::set<int32_t>& cleared) {
    std::map<int32_t, SceneObject*> places;
    int32_t top = MasterData::TowerOfHellPlayReward::TotalRewardStep();
    // Steps count from 1 and the top is left out: with a top of 5, places are looked up for 1 to
    // 4.
    for (int32_t step = 1; step < top; ++step) {
        auto* place = TrackingObject::First(engine::Format("step_reward_coin_{0}", step));
        if (place && !cleared.contains(step)) places[step] = &place->Object();
    }
    return places;
}

}  // namespace

void JumpGameMap::FindLevels() {
    auto named = ObjectsNamed([](const std::string& name) { return name.starts_with("Level ("); });
    levels_.clear();
    // Stops at the first gap, so that an index in `levels_` is also the number in the name: of 0,
    // 1 and 3 only 0 and 1 are kept.
    while (true) {
        auto next = named.find(engine::Format("Level ({0})", levels_.size()));
        if (next == named.end()) return;
        levels_.push_back(next->second);
    }
}

int JumpGameMap::ValidLevel(int level) const {
    if (levels_.empty()) return -1;
    // With 3 levels, 2 stays 2, while 3 and -1 become 0.
    return level >= 0 && size_t(level) < levels_.size() ? level : 0;
}

void JumpGameMap::Show(int level) {
    // Must come first: `layers_` still belongs to the level shown before. Left filled, it would
    // make the next `Close` skip the new level.
    Open();
    shown_ = ValidLevel(level);
    for (size_t i = 0; i < levels_.size(); ++i) {
        if (levels_[i]) levels_[i]->SetActive(int(i) == shown_);
    }
}

void JumpGameMap::ShowLift(bool isThere) const {
    auto* lift = TrackingObject::First("elevator");
    if (lift && lift->Object().ChildCount() > 0) lift->Object().Child(0).SetActive(isThere);
}

void JumpGameMap::Close() {
    ShowLift(false);
    // Closing twice would record the closed layer as the former one, and `Open` could no longer
    // restore the real one.
    if (shown_ < 0 || !levels_[size_t(shown_)] || !layers_.empty()) return;
    SceneObject& level = *levels_[size_t(shown_)];
    int closed = engine::Layer::Number("Game_transition");
    level.Walk([&](SceneObject& object) {
        layers_.emplace_back(object, object.Layer());
        object.SetLayer(closed);
    });
}

void JumpGameMap::Open() {
    ShowLift(true);
    // Parents come first: what was put there meanwhile takes the layer of its place.
    for (auto& [object, layer] : layers_) {
        if (object) object->SetLayers(layer);
    }
    layers_.clear();
}

void JumpGameMap::PlaceCoins(const std::set<int32_t>& cleared) {
    coins_.clear();
    for (const auto& [step, place] : CoinPlaces(cleared)) {
        coins_[step].Show("Jump/JM_Coin_01", *place, [point = place](SceneObject& coin) {
            coin.SetLayers(point->Layer());
            if (auto* motion = coin.GetBelow<engine::ClipPlayer>()) motion->Play();
        });
    }
}

std::map<int32_t, float> JumpGameMap::Coins(const std::set<int32_t>& cleared) const {
    std::map<int32_t, float> heights;
    for (const auto& [step, place] : CoinPlaces(cleared)) heights[step] = place->Position().y;
    return heights;
}

// Does nothing for a step without a coin. The entry stays in `coins_` until coins are placed anew.
void JumpGameMap::TakeCoin(int32_t step) {
    auto found = coins_.find(step);
    SceneObject* coin = found == coins_.end() ? nullptr : found->second.Get();
    auto* motion = coin ? coin->GetBelow<engine::ClipPlayer>() : nullptr;
    if (motion) motion->Play("die");
}

}  // namespace QuveloWorld
