#pragma once

#include <vector>

#include "engine/base/Event.h"
#include "engine/device/Input.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Recognises one kind of movement in what fingers do, besides the widgets that they touch. Several may go on
/// at once: moving, pinching and turning are three gestures of the same two fingers. Places are pixels of the
/// screen.
class Gesture : public Component {
public:
    enum class Kind : uint8_t {
        /// Ends when the finger leaves soon, where it came down.
        Tap,
        /// Begins with the finger and ends once it has rested for `seconds`; fails if it moves or leaves before.
        LongPress,
        /// Ends when the finger leaves soon, but far away.
        Swipe,
        Drag,
        /// These two take two fingers.
        Pinch,
        Rotate,
    };
    enum class State : uint8_t { Waiting, Began, Moving, Ended, Failed };

    Kind kind = Kind::Tap;
    /// Takes every finger, not only those that come down on its object's graphics and on those below.
    bool everywhere = false;
    /// From where on it is a movement.
    float threshold = 10;
    /// Until when it is soon.
    float seconds = 0.5F;
    /// How many fingers a drag takes.
    int fewest = 1;
    int most = 10;
    /// Each time the state changes, and in each frame of a movement.
    Event<> changed;

    State Now() const { return state_; }
    const std::vector<Touch>& Fingers() const { return fingers_; }
    Vector2 Middle() const;

    // --- Since it began; fingers that come or leave meanwhile cause no jump

    Vector2 Moved() const { return moved_; }
    /// Of the distance between the fingers.
    float Scale() const { return scale_; }
    /// Degrees, counter-clockwise.
    float Turned() const { return turned_; }

    /// Forgets the fingers until they come down anew, without telling.
    void Reset();
    void OnDisable() override { Reset(); }

    /// In the World's step for input, before the widgets hear of the touches.
    void Follow(const std::vector<Touch>& touches);

private:
    bool Takes(const Touch& touch) const;
    void Measure();
    void FollowBrief(bool leaves);
    void FollowMovement(int count);
    bool HasStarted() const;
    void BeginAnew();
    void Tell(State state);

    State state_ = State::Waiting;
    std::vector<Touch> fingers_;
    double pressTime_ = 0;
    Vector2 moved_;
    float scale_ = 1;
    float turned_ = 0;
};

}  // namespace engine
