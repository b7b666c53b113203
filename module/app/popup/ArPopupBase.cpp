/*
 * Keeps track of the one screen of the phone's that may lie above the popups, and runs their fades
 * and file choice. OpenNativePopup gives each such screen a number, and CloseNativePopup accepts
 * an answer while that number is the one showing. A screen whose answer fails to come is forgotten
 * after a wait, either by the timer of AwaitAnswer or when input is noticed. The popups share this
 * state, so a question asked by one blocks the others too.
 */
#include "module/app/popup/ArPopupBase.h"

#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/MediaChoice.h"

namespace {

// Numbers count up and aren't reused: the first opening gives 1, forgetting sets showing to 0, the
// next opening gives 2, and a late answer with 1 is refused.
struct NativePopup {
    int last = 0;
    /// 0: none.
    int showing = 0;
    /// In real time.
    double askedAt = 0;
};
engine::Global<NativePopup> nativePopup;
/// For an answer, in seconds.
constexpr double patience = 3;

/// The last step is told twice; whoever listens to the end hears it once.
void Tween(float duration, std::function<void(float)> step, std::function<void()> ended = {}) {
    QuveloTween::Tween(
        [step = std::move(step), ended = std::move(ended)](float progress) mutable {
            step(engine::Clamp01(progress));
            if (progress < 1 || !ended) return;
            // Emptied before it is called, so the second step at 1 finds nothing to call.
            std::exchange(ended, nullptr)();
        },
        duration, 0, EaseType::easeInOutQuad);
}

}  // namespace

bool ArPopup::IsOnNativePopup() {
    if (nativePopup->showing == 0) return false;
    // Nothing of the phone's lies above, then.
    const bool isHeard = !engine::Input::Touches().empty() || engine::Input::BackKey();
    // Asking can change the state: for a screen opened at 10 s, a touch at 12 s does nothing,
    // while one at 13.5 s forgets it and the result is false at once.
    if (isHeard && engine::Time::Real() - nativePopup->askedAt > patience) ForgetNativePopup();
    return nativePopup->showing != 0;
}

int ArPopup::OpenNativePopup() {
    nativePopup->askedAt = engine::Time::Real();
    return nativePopup->showing = ++nativePopup->last;
}

bool ArPopup::CloseNativePopup(int number) {
    if (nativePopup->showing != number) return false;
    ForgetNativePopup();
    return true;
}

bool ArPopup::IsOnNativePopup(int number) {
    return IsOnNativePopup() && nativePopup->showing == number;
}

void ArPopup::ForgetNativePopup() { nativePopup->showing = 0; }

void ArPopup::AwaitAnswer(const Popup& popup) {
    if (nativePopup->showing == 0) return;
    // Bound to the number showing now, so the timer can't close a screen opened in the meantime.
    engine::After(popup, patience, [asked = nativePopup->showing] { CloseNativePopup(asked); });
}

bool ArPopup::IsLoading() { return Loading::HasLoading(); }

bool ArPopup::IsTopOf(const Popup& popup) { return !IsOnNativePopup() && popup.IsActive(); }

void ArPopup::AllowTouch(engine::Graphic* background, bool isAllowed) {
    auto* button = background ? background->Object().Get<engine::Button>() : nullptr;
    if (button && !isAllowed) button->SetEnabled(false);
}

void ArPopup::DoFade(engine::Graphic& graphic, float to, float duration,
                     std::function<void()> callback) {
    if (duration <= 0) {
        graphic.color.a = to;
        if (callback) callback();
        return;
    }
    Tween(
        duration,
        [faded = engine::Ref<engine::Graphic>(graphic), from = graphic.color, to](float progress) {
            if (!faded) return;
            // Each step starts from the stored colour: going from 1 to 0.3, half way gives 0.65.
            // Colour changes made by others during the fade are overwritten.
            faded->color = from;
            faded->color.a = from.a + (to - from.a) * progress;
        },
        std::move(callback));
}

void ArPopup::GetTweeningPosition(float from, float to, float duration,
                                  std::function<void(engine::Vector2)> callback) {
    if (duration <= 0) return;
    Tween(duration, [=](float progress) { callback({from + (to - from) * progress, 0}); });
}

void ArPopup::OpenFileChooser(int maxSize, std::function<void(const std::string&, bool)> callback,
                              const std::string& title, bool image, bool video) {
    const int asked = OpenNativePopup();
    MediaChoice::SelectMedia(
        maxSize,
        [callback = std::move(callback), asked, asker = engine::Ref(Popup::ActivePopup())](
            const std::string& path, bool isSelected) {
            // Late means the number was forgotten or replaced. The file then still counts if the
            // popup that was active at the asking is active now; otherwise the caller hears an
            // empty path and false.
            const bool isLate = !CloseNativePopup(asked);
            const bool isWanted = !isLate || (asker && asker->IsActive());
            if (callback) callback(isWanted ? path : "", isWanted && isSelected);
        },
        title, image, video);
}
