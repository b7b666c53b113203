/*
 * Turns drags, pinches and rotations on a film's picture into changes of the selected item.
 * Recognise wraps each of the three handlers in the same checks, so that they run just while an
 * item is held and the film may be edited. A handler notes its starting point when its gesture
 * begins and works from there as the fingers move. Once they have changed something and a gesture
 * ends, edited is raised.
 */
#include "module/app/regional-vlog/film/FilmGestures.h"

#include <algorithm>
#include <utility>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(QuveloHesparo::FilmGestures, "QuveloHesparo.FilmGestures", maxRatio,
                 isLensOfScreen, alsoPlaying)

namespace QuveloHesparo {

using engine::Gesture;
using engine::Vector2;

void FilmGestures::OnCreate() {
    Recognise(Gesture::Kind::Drag, &FilmGestures::OnPan);
    Recognise(Gesture::Kind::Pinch, &FilmGestures::OnPinch);
    Recognise(Gesture::Kind::Rotate, &FilmGestures::OnRotate);
}

void FilmGestures::Recognise(Gesture::Kind kind, Handler handler) {
    Object().Add<Gesture>([&](Gesture& gesture) {
        gesture.kind = kind;
        gesture.threshold = 0;
        gesture.changed.Add(*this, [this, &gesture, handler] {
            // The item is fixed at the start. If the selection changes under the fingers, or the
            // film begins to play while that locks it, the gesture is reset and the new item isn't
            // touched.
            if (gesture.Now() == Gesture::State::Began) held_ = selected;
            bool isLocked = !film || (film->IsPlaying() && !alsoPlaying);
            if (!held_ || held_ != selected || isLocked) return gesture.Reset();
            (this->*handler)(gesture);
            if (gesture.Now() == Gesture::State::Moving) hasMoved_ = true;
            bool isOver = gesture.Now() == Gesture::State::Ended;
            // The three gestures share this flag, so a pinch and a rotation that end together
            // raise it once.
            if (isOver && std::exchange(hasMoved_, false)) edited.Raise();
        });
    });
}

void FilmGestures::OnPan(const Gesture& gesture) {
    if (gesture.Now() == Gesture::State::Began) {
        move_ = held_->MoveFromHere();
        return;
    }
    // The picture has another size on the screen.
    Vector2 shown = engine::UiRect::Of(Object()).Size();
    auto at = [this](Vector2 point) {
        return engine::Canvas::PointOn(Object(), {point}).value_or(Vector2());
    };
    // The difference of two points drops the canvas's offset. In a film 720 units wide, shown 360
    // wide, a finger that moves by 10 moves the item by 20.
    Vector2 units = (at(gesture.Moved()) - at({})) * film->Size() / shown;
    Vector2 screen{float(engine::Screen::Width()), float(engine::Screen::Height())};
    Vector2 item = engine::UiRect::Of(held_->Object()).Size();
    move_(units, isLensOfScreen ? gesture.Moved() / screen : units / item);
}

void FilmGestures::OnPinch(const Gesture& gesture) {
    constexpr float least = 0.3F;
    if (gesture.Now() == Gesture::State::Began) {
        scale_ = held_->ScaleFromHere();
    } else {
        // The ratio counts from the start of the pinch, and so do its limits.
        scale_(std::clamp(gesture.Scale(), least, maxRatio));
    }
}

void FilmGestures::OnRotate(const Gesture& gesture) {
    if (gesture.Now() == Gesture::State::Began) {
        turned_ = 0;
        return;
    }
    float turned = gesture.Turned();
    // The gesture gives the total angle, but Turn adds. Totals of 10 and then 25 turn it by 10 and
    // then by 15.
    held_->Turn(turned - std::exchange(turned_, turned));
}

}  // namespace QuveloHesparo
