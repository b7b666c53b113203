/*
 * Lets a purchase button react only after the tag, the button and the goods have looked the same
 * for half a second. Every late frame hashes what they show: a change, an empty label, a payment
 * or any loading key restarts the time. Decide writes the result into the button's Fade, and
 * touches check again in between. A click starts the reading time anew.
 */
#include "module/QUVELO.GUI/screen/PriceTag.h"

#include <string>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/screen/Loading.h"

ENGINE_COMPONENT(PriceTag, "PriceTag", button, goods)

namespace {

engine::Global<engine::Event<>> shown;

// Depends on the order of the values, and the added 1 lets a zero count too: from 0, mixing in 0
// gives 1.
void Mix(size_t& sum, size_t value) { sum = sum * 1'099'511'628'211U + value + 1; }

/// `withPictures`: they may be a currency's; elsewhere they come when they are loaded.
void Read(const engine::SceneObject& object, bool withPictures, size_t& sum) {
    // Mixed in before the return, so hiding an object changes the sum while changes inside a
    // hidden one don't.
    Mix(sum, size_t(object.Active()));
    if (!object.Active()) return;
    if (auto* label = object.Get<engine::Label>()) Mix(sum, std::hash<std::string>()(label->text));
    auto* picture = withPictures ? object.Get<engine::Picture>() : nullptr;
    if (picture) Mix(sum, std::hash<const void*>()(picture->texture.Get()));
    for (size_t i = 0; i < object.ChildCount(); ++i) Read(object.Child(i), withPictures, sum);
}

}  // namespace

engine::Event<>& PriceTag::Shown() { return *shown; }

size_t PriceTag::Said() const {
    size_t sum = 0;
    Read(Object(), true, sum);
    if (button) Read(button->Object(), false, sum);
    if (goods) Read(*goods, false, sum);
    return sum;
}

bool PriceTag::Decide(bool isSame) const {
    constexpr double reading = 0.5;
    // Real time is used, and without a start time nothing counts as read.
    const bool isRead = isSame && seenAt_ && engine::Time::Real() - *seenAt_ >= reading;
    if (button) button->Object().GetOrAdd<engine::Fade>().interactable = isRead;
    return isRead;
}

// Compares without storing the new sum, so the next late frame still finds the change and restarts
// the time.
void PriceTag::OnTouched() {
    // An answer may have changed it since the last frame.
    const bool isRead = Decide(Said() == said_);
    // Who taps on and on hasn't looked again since the tap that counted.
    if (!isRead && wasPressed_) seenAt_.reset();
}

void PriceTag::ReadAnew() {
    seenAt_.reset();
    Decide(false);
}

void PriceTag::OnEnable() {
    // Time on view before the object was disabled doesn't count.
    ReadAnew();
    touches_ = engine::Pointer::Touched().Add(*this, [this](const auto&, bool) { OnTouched(); });
    if (button) {
        clicks_ = button->clicked.Add(*this, [this] {
            ReadAnew();
            wasPressed_ = true;
        });
    }
    shown->Raise();
}

void PriceTag::OnDisable() {
    touches_.End();
    clicks_.End();
    SetPale(false);
    // The button may be used without this tag, so no lock is left behind.
    if (button) button->Object().GetOrAdd<engine::Fade>().interactable = true;
}

void PriceTag::OnLateFrame() {
    SetPale(isPaying && isPaying());
    const size_t said = Said();
    // The exchange stores the new sum and returns that of the last frame.
    const bool isSame = said == std::exchange(said_, said);
    const auto* label = Object().Get<engine::Label>();
    const bool isAwaited = label && label->text.empty();
    if (!isSame || isAwaited || isPale_ || Loading::HasLoading()) {
        seenAt_.reset();
    } else if (!seenAt_) {
        // Touches of this frame were made on the picture before.
        seenAt_ = engine::Time::Real();
    }
    // True is enough here, because a change has already reset seenAt_ above.
    if (Decide(true)) wasPressed_ = false;
}

void PriceTag::SetPale(bool isPale) {
    // Writes to the button on a change alone, so other code's setting isn't overwritten in every
    // frame.
    if (std::exchange(isPale_, isPale) == isPale || !button) return;
    button->interactable = !isPale;
}
