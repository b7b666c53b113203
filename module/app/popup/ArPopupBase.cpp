#include "module/app/popup/ArPopupBase.h"

#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/MediaChoice.h"

namespace {

struct NativePopup {
    bool isOn = false;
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
            std::exchange(ended, nullptr)();
        },
        duration, 0, EaseType::easeInOutQuad);
}

}  // namespace

bool ArPopup::IsOnNativePopup() {
    if (!nativePopup->isOn) return false;
    // Nothing of the phone's lies above, then.
    const bool isHeard = !engine::Input::Touches().empty() || engine::Input::BackKey();
    if (isHeard && engine::Time::Real() - nativePopup->askedAt > patience) SetOnNativePopup(false);
    return nativePopup->isOn;
}

void ArPopup::SetOnNativePopup(bool isOn) { *nativePopup = {isOn, engine::Time::Real()}; }

void ArPopup::AwaitAnswer(const Popup& popup) {
    if (!nativePopup->isOn) return;
    engine::After(popup, patience, [asked = nativePopup->askedAt] {
        if (asked == nativePopup->askedAt) SetOnNativePopup(false);
    });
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
    SetOnNativePopup(true);
    MediaChoice::SelectMedia(
        maxSize,
        [callback = std::move(callback), asker = engine::Ref(Popup::ActivePopup())](
            const std::string& path, bool isSelected) {
            const bool isLate = !std::exchange(nativePopup->isOn, false);
            const bool isWanted = !isLate || (asker && asker->IsActive());
            if (callback) callback(isWanted ? path : "", isWanted && isSelected);
        },
        title, image, video);
}
