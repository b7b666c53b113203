/*
 * Toasts are copied from templates onto the top canvas and filled in at once. When the template
 * reports the end of its show through OnToastShown, a timer starts, and at its end the hide
 * animation plays. A progress toast goes the same way, but only a positive duration starts a run
 * of its own; otherwise its caller moves the gauge and calls Hide. Debug strips need no template:
 * they are built in place and destroyed after their time. Two global counts are shared, one for
 * the enabled toasts and one to stack the strips.
 */
#include "module/QUVELO.GUI/Toast.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/TemplateFactory.h"

ENGINE_COMPONENT(Toast, "Toast", duration, iconImage, iconRightPadding, messageText, infoColor,
                 infoIcon, successColor, successIcon, warningColor, warningIcon, errorColor,
                 errorIcon)
ENGINE_CALLS(Toast, OnToastShown)
ENGINE_COMPONENT(ProgressToast, "ProgressToast", timeGauge, profileImage, icon)
ENGINE_CALLS(ProgressToast, Hide)

using engine::SceneObject;

namespace {

struct Counts {
    // Progress toasts are in it, since they inherit OnEnable and OnDisable; debug strips are not.
    int toasts = 0;
    int strips = 0;
};
engine::Global<Counts> counts;

template <typename T>
T* Make(std::string_view hint) {
    SceneObject* canvas = TemplateFactory::templateTopCanvas().Get();
    return TemplateFactory::Instantiate<T>(hint, canvas);
}

}  // namespace

// --- Messages --------------------------------------------------------------------------------------

Toast* Toast::Show(Type type, const std::string& message) {
    auto* toast = Make<Toast>("system");
    if (!toast) return nullptr;
    toast->messageText->text = message;
    toast->Dress(type);
    return toast;
}

void Toast::Dress(Type type) {
    struct Look {
        const engine::Color& color;
        const engine::Shared<engine::Texture>& icon;
    };
    // In the order of Type from Info on, so the index is the type less one.
    const Look looks[] = {{infoColor, infoIcon},
                          {successColor, successIcon},
                          {warningColor, warningIcon},
                          {errorColor, errorIcon}};
    if (iconImage) iconImage->Object().SetActive(type > Type::Info);
    // None is 0 and wraps to the largest size_t, which the bound below turns away; Error is 4 and
    // takes entry 3.
    auto index = size_t(type) - 1;
    if (index >= std::size(looks)) return;
    if (iconImage) {
        iconImage->texture = looks[index].icon;
        iconImage->color = looks[index].color;
    }
    if (type == Type::Error) messageText->color = errorColor;
    if (iconRightPadding) iconRightPadding->SetWidth(type == Type::Info ? 6 : 16);
}

bool Toast::IsAnyToastShowing() { return counts->toasts > 0; }
QuveloUIAnimation* Toast::Animation() const { return Object().Get<QuveloUIAnimation>(); }

void Toast::OnEnable() { ++counts->toasts; }
void Toast::OnDisable() { --counts->toasts; }
// The delay begins here and not in Show, so the show animation doesn't shorten it.
void Toast::OnToastShown() { Start(HideAfterDelay(duration)); }

engine::Routine Toast::HideAfterDelay(float seconds) {
    co_await engine::Seconds(seconds);
    if (Animation()) Animation()->Hide();
}

void Toast::ShowDebugToast(const std::string& message, float duration) {
    SceneObject* canvas = TemplateFactory::templateTopCanvas().Get();
    if (!canvas) return;
    auto& strip = SceneObject::Create("Debug", *canvas);
    auto& ground = strip.Add<engine::Picture>();
    ground.color = {0, 0, 0, 0.7F};
    ground.touchable = false;
    constexpr float height = 40;
    // With two strips alive the third stands at 80. The place is set once and doesn't sink when a
    // lower strip goes.
    engine::UiRect::Of(strip).SetForm(
        {{0, 0}, {1, 0}, {0.5F, 0}, {0, height * float(counts->strips)}, {0, height}});
    auto& text = SceneObject::Create("Text", strip).Add<engine::Label>();
    text.text = message;
    text.size = 24;
    text.align = engine::Label::Align::Center;
    text.touchable = false;
    text.Rect().Fill();
    ++counts->strips;
    engine::Destroy(strip, duration);
    // The strip has no component that could count it down, so a timer of the same length does.
    engine::After(engine::Always(), duration, [] { --counts->strips; });
}

// --- Progress --------------------------------------------------------------------------------------

ProgressToast* ProgressToast::Show(engine::Shared<engine::Texture> thumb,
                                   const std::string& message, float duration) {
    auto* toast = Make<ProgressToast>("progress");
    if (!toast) return nullptr;
    toast->message_ = message;
    toast->messageText->text = message;
    // 3 becomes 2.9, while the default 0 becomes -0.1, with which OnToastShown starts no run.
    toast->duration = duration - 0.1F;
    if (toast->timeGauge) toast->timeGauge->filled = 0;
    if (toast->profileImage && thumb) toast->profileImage->texture = std::move(thumb);
    return toast;
}

ProgressToast* ProgressToast::Show(engine::Shared<engine::Texture> icon, engine::Color iconColor,
                                   const std::string& message, float duration) {
    ProgressToast* toast = Show(nullptr, message, duration);
    if (!toast) return nullptr;
    if (toast->profileImage) toast->profileImage->SetEnabled(false);
    if (toast->icon) {
        toast->icon->SetEnabled(true);
        toast->icon->texture = std::move(icon);
        toast->icon->color = iconColor;
    }
    return toast;
}

void ProgressToast::Tell(float gauge, float percentage) {
    if (timeGauge) timeGauge->filled = engine::Clamp01(gauge);
    // The label's text is replaced as a whole, so the bare message is kept in message_.
    messageText->text = engine::Format("{0} {1:00}%", message_, percentage);
}

void ProgressToast::ForceUpdateProgress(float progress) { Tell(progress, progress * 100); }
void ProgressToast::UpdateProgress(float progress) {
    if (timeGauge) timeGauge->filled = engine::Clamp01(progress);
    messageText->text = engine::Format("{0} {1}%", message_, int(std::min(progress * 100, 100.0F)));
}
void ProgressToast::UpdateProgressWithDuration(float time) {
    float share = engine::Clamp01(time / duration);
    Tell(share, share * 100);
}

void ProgressToast::Hide() {
    isOpen = false;
    if (Animation()) Animation()->Hide();
}

void ProgressToast::OnToastShown() {
    if (duration > 0) Start(RunProgress());
}

engine::Routine ProgressToast::RunProgress() {
    for (float time = 0; time < duration;) {
        // Added before it is shown, so the last round reaches the duration and leaves a full gauge
        // for a frame before Hide.
        time += engine::Time::Delta();
        UpdateProgressWithDuration(time);
        co_await engine::NextFrame{};
    }
    Hide();
}
