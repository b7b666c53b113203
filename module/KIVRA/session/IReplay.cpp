/*
 * Decides who may move a clock. While `holds_` is empty, wishes go straight to the medium;
 * otherwise they are only noted in `wish_`. The first hold stops the clock and notes its state,
 * and when the last one goes, GoOn carries out what was noted.
 */
#include "module/KIVRA/session/IReplay.h"

#include <algorithm>
#include <utility>

namespace KIVRA {

void IReplay::Play() {
    if (holds_.empty()) return SetPlaying(true);
    wish_.plays = true;
    wish_.shown.reset();
}

void IReplay::Pause() {
    if (holds_.empty()) return SetPlaying(false);
    wish_.plays = false;
}

engine::Answer<> IReplay::ShowAt(double seconds) {
    if (holds_.empty()) return GoTo(seconds);
    wish_ = {.time = seconds, .shown = engine::Promise<>()};
    return wish_.shown->Answer();
}

void IReplay::GoOn() {
    auto wish = std::exchange(wish_, {});
    // Held at 4 and moved to 7 by its holder, the clock goes back to 4; one that is already there
    // isn't sought again.
    if (wish.shown || wish.time != heldAt_) {
        GoTo(wish.time).Then(engine::Always(), [shown = wish.shown](const engine::Result<>& made) {
            if (shown) shown->Give(made);
        });
    }
    if (wish.plays) SetPlaying(true);
}

IReplay::Hold::Hold(IReplay& clock, By by) : clock_(clock), by_(by) {
    auto& holds = clock.holds_;
    if (holds.empty()) {
        clock.heldAt_ = clock.Time();
        clock.wish_ = {.time = clock.heldAt_, .plays = clock.IsPlaying(), .shown = {}};
        clock.SetPlaying(false);
    } else if (by == By::Finger) {
        return;
    } else if (holds.front()->by_ == By::Finger) {
        // `wish_` stays as it was, so the state from before the finger still counts.
        holds.clear();
    }
    holds.push_back(this);
}

IReplay::Hold::~Hold() {
    // A hold that isn't listed erases nothing, so its end can't start a clock that work still
    // holds.
    if (clock_ && std::erase(clock_->holds_, this) > 0 && clock_->holds_.empty()) clock_->GoOn();
}

bool IReplay::Hold::HasClock() const {
    return clock_ && !clock_->holds_.empty() && clock_->holds_.front() == this;
}

bool IReplay::Hold::Waiting() const {
    return clock_ && !HasClock() && std::ranges::count(clock_->holds_, this) > 0;
}

engine::Answer<> IReplay::Hold::ShowAt(double seconds) {
    if (by_ == By::Finger && clock_ && !clock_->holds_.empty()) clock_->wish_.time = seconds;
    if (!HasClock()) return engine::Result<>(engine::Error::Cancelled());
    clock_->heldAt_ = seconds;
    return clock_->GoTo(seconds);
}

}  // namespace KIVRA
