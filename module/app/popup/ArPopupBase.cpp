#include "module/app/popup/ArPopupBase.h"

#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/MediaChoice.h"

namespace {

engine::Global<bool> isOnNativePopup;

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

bool& ArPopup::IsOnNativePopup() { return *isOnNativePopup; }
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
    IsOnNativePopup() = true;
    MediaChoice::SelectMedia(
        maxSize,
        [callback = std::move(callback)](const std::string& path, bool isSelected) {
            IsOnNativePopup() = false;
            if (callback) callback(path, isSelected);
        },
        title, image, video);
}
