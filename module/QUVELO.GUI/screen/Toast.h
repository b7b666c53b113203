#pragma once

#include <string>

#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

namespace engine {
class Label;
class Picture;
}  // namespace engine

/// A short message over everything that goes away by itself. Each is its own; they may overlap.
class Toast : public engine::Component {
public:
    enum class Type : int32_t { None, Info, Success, Warning, Error };

    /// Null, with a warning, without its template or canvas.
    static Toast* Show(Type type, const std::string& message);
    /// A plain strip at the bottom edge; several stand on each other.
    static void ShowDebugToast(const std::string& message, float duration = 2);
    static bool IsAnyToastShowing();

    /// Seconds from when it is fully shown.
    float duration = 2;
    engine::Ref<engine::Picture> iconImage;
    engine::Ref<engine::UiRect> iconRightPadding;
    engine::Ref<engine::Label> messageText;
    engine::Color infoColor{1, 1, 1, 1};
    engine::Shared<engine::Texture> infoIcon;
    engine::Color successColor{1, 1, 1, 1};
    engine::Shared<engine::Texture> successIcon;
    engine::Color warningColor{1, 1, 1, 1};
    engine::Shared<engine::Texture> warningIcon;
    engine::Color errorColor{1, 1, 1, 1};
    engine::Shared<engine::Texture> errorIcon;

    QuveloUIAnimation* Animation() const;
    /// Its template calls this at the end of the show.
    virtual void OnToastShown();

    void OnEnable() override;
    void OnDisable() override;

protected:
    /// A new one on the toasts' canvas. Null, with a warning, without its template or canvas.
    template <typename T>
    static T* Make(std::string_view hint) {
        return TemplateFactory::Instantiate<T>(hint, TemplateFactory::templateTopCanvas().Get());
    }
    engine::Routine HideAfterDelay(float seconds);

    /// In that type's colour and with its icon.
    void Dress(Type type);
};
