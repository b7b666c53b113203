/*
 * Moves a light along a path of grid cells and turns the user's stay in it into repeated events.
 * Timing and path have to be set before elapsed time can move it, and only while it is shown.
 * Overlaps merely set a flag, which the frame update reads to count ticks.
 */
#include "module/app/party/game/spotlight/Spotlight.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/app/world-network/connection/Account.h"

ENGINE_COMPONENT(QuveloParty::Spotlight, "QuveloParty.Spotlight", coll, light)

namespace QuveloParty {

using engine::Vector2;

namespace {

/// From the stage's middle, in metres to the right and ahead. Row 0 is the farthest.
Vector2 PlaceOf(SpotlightPath::Cell cell) {
    // Half the last indices is the centre between the outer cells: with 5 columns it is 2, so
    // column 0 lies two sizes to the left.
    Vector2 middle(SpotlightSetting::COLUMN - 1, SpotlightSetting::ROW - 1);
    return (Vector2(float(cell.x), -float(cell.z)) - middle * Vector2(0.5F, -0.5F)) *
           SpotlightSetting::SIZE;
}

}  // namespace

void Spotlight::OnCreate() {
    SetIsEnable(false);
    SetIsShow(false);
}

void Spotlight::Init(float duration, float tick) {
    duration_ = duration;
    tick_ = tick;
}

void Spotlight::SetPath(const std::vector<SpotlightPath>& paths) {
    cells_.clear();
    for (const SpotlightPath& path : paths)
        cells_.insert(cells_.end(), path.cells.begin(), path.cells.end());
    auto repeated = std::ranges::unique(cells_);
    cells_.erase(repeated.begin(), repeated.end());
}

void Spotlight::UpdatePosition(float elapsed) {
    if (!isShow_) return;
    for (size_t i = 1; i < cells_.size(); ++i) {
        Vector2 from = PlaceOf(cells_[i - 1]);
        Vector2 to = PlaceOf(cells_[i]);
        // A straight run of two cells at 3 seconds each takes 6, so 4.5 seconds put the light
        // three quarters along it.
        float time = glm::length(to - from) / SpotlightSetting::SIZE * duration_;
        if (time > 0 && elapsed <= time) {
            Vector2 at = glm::mix(from, to, elapsed / time);
            Object().SetPosition({at.x, Object().Position().y, at.y});
            return;
        }
        elapsed -= time;
    }
}

void Spotlight::SetIsEnable(bool isEnable) {
    if (std::exchange(isEnable_, isEnable) == isEnable) return;
    if (coll) coll->SetEnabled(isEnable);
    // Ends the stay at once, without waiting for an overlap to end.
    if (!isEnable) isOnLight_ = false;
}

void Spotlight::SetIsShow(bool isShow) {
    if (std::exchange(isShow_, isShow) == isShow) return;
    if (light) light->SetActive(isShow);
    SetIsEnable(isShow);
}

void Spotlight::OnFrame() {
    if (!isOnLight_) {
        since_.reset();
        index_ = 0;
        return;
    }
    // Time away from the game is charged by the game.
    double now = engine::Time::Now();
    if (!since_) since_ = now;
    // Rounded up, so the first tick comes right after entry: with ticks of 0.5 seconds, 1.2
    // seconds make 3. The loop catches up on ticks that a slow frame skipped.
    auto due = int(std::ceil(float(now - *since_) / tick_));
    while (index_ < due) {
        ++index_;
        onSpotlight.Raise();
    }
}

void Spotlight::OnOverlapBegin(engine::Collider& other) {
    if (VezeZurozu::Net::Account::IsMe(other.Object().name)) isOnLight_ = isEnable_;
}
void Spotlight::OnOverlapEnd(engine::Collider& other) {
    if (VezeZurozu::Net::Account::IsMe(other.Object().name)) isOnLight_ = false;
}

}  // namespace QuveloParty
