/*
 * Turns the touches of each call into the state of one gesture. Follow brings the list of fingers
 * up to date and lets Measure add their movement, scale and turn to the totals; then FollowBrief
 * decides on a tap, long press or swipe, and FollowMovement on a drag, pinch or rotation. Both
 * report through Tell, which raises the event. Fingers that ended stay listed until then, so
 * listeners can still read them.
 */
#include "engine/ui/Gesture.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Describe.h"
#include "engine/ui/Pointer.h"

ENGINE_ENUM(engine::Gesture::Kind, Tap, LongPress, Swipe, Drag, Pinch, Rotate)
ENGINE_COMPONENT(engine::Gesture, "engine.Gesture", kind, everywhere, threshold, seconds, fewest,
                 most, changed)

namespace engine {

namespace {

constexpr float swipeDistance = 80;

/// From the first finger to the second.
Vector2 Span(const std::vector<Touch>& fingers) {
    return fingers.size() < 2 ? Vector2() : fingers[1].position - fingers[0].position;
}

}  // namespace

Vector2 Gesture::Middle() const {
    Vector2 sum;
    for (const Touch& finger : fingers_) sum += finger.position;
    return fingers_.empty() ? sum : sum / float(fingers_.size());
}

void Gesture::Reset() {
    fingers_.clear();
    state_ = State::Waiting;
}

void Gesture::BeginAnew() {
    moved_ = {};
    scale_ = 1;
    turned_ = 0;
}

// Only a touch that has just come down can join, so after a Reset the fingers still on the screen
// stay out. The limit `most` holds for drags alone.
bool Gesture::Takes(const Touch& touch) const {
    if (touch.phase != TouchPhase::Began) return false;
    if (kind == Kind::Drag && int(fingers_.size()) >= most) return false;
    if (everywhere) return true;
    std::vector<Graphic*> hits = Pointer::HitAll({touch.position});
    return !hits.empty() && hits.front()->Object().IsUnder(Object());
}

void Gesture::Follow(const std::vector<Touch>& touches) {
    for (const Touch& touch : touches) {
        auto known = std::ranges::find(fingers_, touch.finger, &Touch::finger);
        if (known != fingers_.end()) {
            *known = touch;
        } else if (Takes(touch)) {
            fingers_.push_back(touch);
            if (fingers_.size() > 1) continue;
            pressTime_ = Time::Real();
            BeginAnew();
            state_ = State::Waiting;
            if (kind == Kind::LongPress) Tell(State::Began);
        }
    }
    if (fingers_.empty()) return;
    Measure();
    auto leaves = [](const Touch& finger) { return finger.phase == TouchPhase::Ended; };
    auto leaving = int(std::ranges::count_if(fingers_, leaves));
    // Relies on the order of Kind: the three brief ones stand before Drag.
    if (kind < Kind::Drag) {
        FollowBrief(leaving > 0);
    } else {
        FollowMovement(int(fingers_.size()) - leaving);
    }
    std::erase_if(fingers_, leaves);
}

void Gesture::Measure() {
    // The average: two fingers that both move 10 pixels to the right add 10, not 20.
    for (const Touch& finger : fingers_) moved_ += finger.moved / float(fingers_.size());
    Vector2 span = Span(fingers_);
    if (span == Vector2()) return;
    // The span before this step, from the movements alone: a span of 100 whose fingers parted by
    // 20 was 80, so the scale is multiplied by 1.25. A zero span on either side has no ratio or
    // angle and is skipped.
    Vector2 before = span - (fingers_[1].moved - fingers_[0].moved);
    if (before == Vector2()) return;
    scale_ *= glm::length(span) / glm::length(before);
    float cross = before.x * span.y - before.y * span.x;
    turned_ += glm::degrees(std::atan2(cross, glm::dot(before, span)));
}

void Gesture::FollowBrief(bool leaves) {
    if (state_ != State::Waiting && state_ != State::Began) return;
    bool isLate = Time::Real() - pressTime_ >= seconds;
    bool isOff = fingers_.size() > 1 || (kind != Kind::Swipe && glm::length(moved_) > threshold);
    if (kind == Kind::LongPress) {
        // In a slow frame nobody knows when the finger left: that is a tap.
        bool hasRested = isLate && !isOff && !leaves;
        if (isOff || isLate || leaves) Tell(hasRested ? State::Ended : State::Failed);
    } else if (isOff || isLate || leaves) {
        bool isFar = kind == Kind::Tap || glm::length(moved_) >= swipeDistance;
        Tell(!isOff && !isLate && isFar ? State::Ended : State::Failed);
    }
}

// Compares pixels for each kind. A span of 120 at scale 1.2 began at 100, so the pinch has gone
// 20; a turn counts as the arc at half the span, where 6 degrees of a span of 200 make about 10.5.
bool Gesture::HasStarted() const {
    float span = glm::length(Span(fingers_));
    if (kind == Kind::Pinch) return std::abs(span - span / scale_) >= threshold;
    if (kind == Kind::Rotate) return std::abs(glm::radians(turned_)) * span / 2 >= threshold;
    return glm::length(moved_) >= threshold;
}

void Gesture::FollowMovement(int count) {
    bool isEnough = count >= (kind == Kind::Drag ? fewest : 2);
    if (state_ == State::Began || state_ == State::Moving) {
        bool moves = std::ranges::any_of(fingers_,
                                         [](const Touch& each) { return each.moved != Vector2(); });
        if (!isEnough) {
            Tell(State::Ended);
        } else if (moves) {
            Tell(State::Moving);
        }
    } else if (!isEnough) {
        // Nothing adds up while fingers are missing. After an end, a movement can begin again once
        // enough are down, even if one of them never left.
        BeginAnew();
    } else if (HasStarted()) {
        // In slow frames the first step is long: only what made it a drag is lost.
        float way = glm::length(moved_);
        // With a threshold of 10, a first step of 30 keeps 20 in the same direction.
        Vector2 rest = way > threshold ? moved_ * (1 - threshold / way) : Vector2();
        BeginAnew();
        if (kind == Kind::Drag) moved_ = rest;
        Tell(State::Began);
    }
}

// The state is set first, so listeners already see the new one. Their exceptions stop here, and
// Follow goes on to drop the fingers that left.
void Gesture::Tell(State state) {
    state_ = state;
    try {
        changed.Raise();
    } catch (...) {
        Log::Error(detail::Describe(this) +
                   " failed at a touch: " + detail::Describe(std::current_exception()));
    }
}

}  // namespace engine
