#include "engine/device/Input.h"

#include <algorithm>

#include "engine/base/Ref.h"

namespace engine {

namespace {

struct State {
    std::vector<Touch> touches;
    Wheel wheel;
    bool back = false;
    /// What happened since the frame began, in order.
    std::vector<Touch> coming;
    Wheel wheelComing;
    bool backComing = false;
};
Global<State> input;

Touch* Find(int finger) {
    auto found = std::ranges::find(input->touches, finger, &Touch::finger);
    return found == input->touches.end() ? nullptr : &*found;
}

/// A frame tells one thing of a finger: a tap shorter than a frame still begins in one and ends in the next.
bool Take(const Touch& next) {
    Touch* touch = Find(next.finger);
    if (!touch) {
        if (next.phase == TouchPhase::Began) input->touches.push_back(next);
        return true;
    }
    if (touch->phase == TouchPhase::Began || touch->phase == TouchPhase::Ended) return false;
    if (next.phase == TouchPhase::Began) return true;
    if (next.phase == TouchPhase::Moved) {
        touch->moved += next.position - touch->position;
        touch->position = next.position;
    }
    touch->phase = next.phase;
    return true;
}

}  // namespace

const std::vector<Touch>& Input::Touches() { return input->touches; }
const Wheel& Input::Wheel() { return input->wheel; }
bool Input::BackKey() { return input->back; }
bool Input::TakeBackKey() { return std::exchange(input->back, false); }

void Input::Press(int finger, Vector2 position) {
    input->coming.push_back({finger, TouchPhase::Began, position, {}});
}
void Input::Move(int finger, Vector2 position) {
    input->coming.push_back({finger, TouchPhase::Moved, position, {}});
}
void Input::Release(int finger) { input->coming.push_back({finger, TouchPhase::Ended, {}, {}}); }
void Input::PressBack() { input->backComing = true; }
void Input::TurnWheel(Vector2 position, Vector2 notches) {
    input->wheelComing = {position, input->wheelComing.turned + notches};
}

void Input::Apply() {
    input->back = std::exchange(input->backComing, false);
    input->wheel = std::exchange(input->wheelComing, {});
    std::erase_if(input->touches,
                  [](const Touch& touch) { return touch.phase == TouchPhase::Ended; });
    for (Touch& touch : input->touches) {
        touch.phase = TouchPhase::Still;
        touch.moved = {};
    }
    std::vector<Touch> later;
    for (const Touch& next : std::exchange(input->coming, {})) {
        // What can't be told yet waits, and all that follows of that finger with it.
        bool waits = std::ranges::find(later, next.finger, &Touch::finger) != later.end();
        if (waits || !Take(next)) later.push_back(next);
    }
    later.insert(later.end(), input->coming.begin(), input->coming.end());
    input->coming = std::move(later);
}

}  // namespace engine
