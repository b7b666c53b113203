/*
 * Puts short messages on the top canvas in two forms. Show makes a toast from a template, sets its
 * text and dresses it by type; once it is fully shown, OnToastShown starts the wait that ends in
 * the animation's Hide. ShowDebugToast builds a bare strip in code and has it destroyed after a
 * given time. One global Counts serves both: toasts are counted while enabled, strips until their
 * time is over.
 */
#include "module/QUVELO.GUI/screen/Toast.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/base/Notices.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"

ENGINE_COMPONENT(Toast, "Toast", duration, iconImage, iconRightPadding, messageText, infoColor,
                 infoIcon, successColor, successIcon, warningColor, warningIcon, errorColor,
                 errorIcon)
ENGINE_CALLS(Toast, OnToastShown)

using engine::SceneObject;

namespace {

struct Counts {
    int toasts = 0;
    int strips = 0;
};
engine::Global<Counts> counts;

// The initialiser is what matters: it puts the two handlers into Notices, so that errors reported
// there become Error toasts and debug messages become strips. The value itself is never read.
const bool isInstalled = [] {
    Notices::error = [](const std::string& message) { Toast::Show(Toast::Type::Error, message); };
    Notices::debug = [](const std::string& message) { Toast::ShowDebugToast(message); };
    return true;
}();

}  // namespace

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
    const Look looks[] = {{infoColor, infoIcon},
                          {successColor, successIcon},
                          {warningColor, warningIcon},
                          {errorColor, errorIcon}};
    if (iconImage) iconImage->Object().SetActive(type > Type::Info);
    // The looks follow the order of Type without None: Info gives 0, Error gives 3. None gives 0 -
    // 1, which wraps to the largest size_t and leaves at the check below.
    auto index = size_t(type) - 1;
    if (index >= std::size(looks)) return;
    if (iconImage) {
        iconImage->texture = looks[index].icon;
        iconImage->color = looks[index].color;
    }
    if (type == Type::Error) messageText->color = errorColor;
    // Without an icon the text stands in the middle.
    if (iconRightPadding) iconRightPadding->Object().SetActive(type > Type::Info);
}

bool Toast::IsAnyToastShowing() { return counts->toasts > 0; }
QuveloUIAnimation* Toast::Animation() const { return Object().Get<QuveloUIAnimation>(); }

void Toast::OnEnable() { ++counts->toasts; }
void Toast::OnDisable() { --counts->toasts; }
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
    // The count so far sets the height: with two strips standing, the third gets y = 80.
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
    // Bound to Always and not to the strip, because the strip is destroyed after the same time.
    engine::After(engine::Always(), duration, [] { --counts->strips; });
}
