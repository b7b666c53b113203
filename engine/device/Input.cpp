#include "engine/device/Input.h"

#include <algorithm>

#include "engine/base/Attention.h"
#include "engine/base/Ref.h"
#include "engine/device/Keyboard.h"

namespace engine {

namespace {

struct State {
    std::vector<Touch> touches;
    Wheel wheel;
    Vector2 steering;
    bool back = false;
    /// What happened since the frame began, in order.
    std::vector<Touch> coming;
    Wheel wheelComing;
    Vector2 steeringComing;
    bool backComing = false;
    /// It went down in the last frame, whoever has taken it.
    bool hadBack = false;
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

/// Who taps faster than frames follow each other isn't heard later and later: of the taps that wait only the last one
/// counts.
void KeepLastTaps(std::vector<Touch>& waiting) {
    for (size_t i = 0; i < waiting.size(); ++i) {
        int finger = waiting[i].finger;
        auto is = [finger](TouchPhase phase) {
            return [=](const Touch& each) { return each.finger == finger && each.phase == phase; };
        };
        if (waiting[i].phase != TouchPhase::Began) continue;
        auto next =
            std::find_if(waiting.begin() + long(i) + 1, waiting.end(), is(TouchPhase::Began));
        if (next == waiting.end()) continue;
        auto rest = std::remove_if(waiting.begin() + long(i), next,
                                   [finger](const Touch& each) { return each.finger == finger; });
        waiting.erase(rest, next);
        --i;
    }
}

}  // namespace

const std::vector<Touch>& Input::Touches() { return input->touches; }
const Wheel& Input::Wheel() { return input->wheel; }
Vector2 Input::Steering() {
    return Keyboard::Now() == Keyboard::State::Visible ? Vector2() : input->steering;
}
bool Input::BackKey() { return input->back; }
bool Input::TakeBackKey() { return std::exchange(input->back, false); }

void Input::Press(int finger, Vector2 position) {
    input->coming.push_back({finger, TouchPhase::Began, position, {}});
}
void Input::Move(int finger, Vector2 position) {
    input->coming.push_back({finger, TouchPhase::Moved, position, {}});
}
void Input::Release(int finger) { input->coming.push_back({finger, TouchPhase::Ended, {}, {}}); }
void Input::PressBack() {
    // The phone closes its keyboard first, and tells nobody else of the key.
    if (Keyboard::Now() == Keyboard::State::Visible)
        return Keyboard::End(Keyboard::State::Cancelled);
    input->backComing = true;
}
void Input::TurnWheel(Vector2 position, Vector2 notches) {
    input->wheelComing = {position, input->wheelComing.turned + notches};
}
void Input::Steer(Vector2 way) {
    float length = glm::length(way);
    input->steeringComing = length > 1 ? way / length : way;
}

void Input::Apply() {
    input->steering = input->steeringComing;
    // Who watches the key hears of changes only, so a frame without it stands between two presses.
    input->back = !input->hadBack && std::exchange(input->backComing, false);
    input->hadBack = input->back;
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
    KeepLastTaps(later);
    input->coming = std::move(later);
    bool isUsed = !input->touches.empty() || input->back || input->wheel.turned != Vector2() ||
                  input->steering != Vector2();
    if (isUsed) Attention::Called();
}

}  // namespace engine
