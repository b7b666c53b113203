#pragma once

#include <string>

#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/QuveloUIAnimation.h"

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
    engine::Routine HideAfterDelay(float seconds);

private:
    void Dress(Type type);
};

/// With a gauge and a percentage behind the message.
class ProgressToast : public Toast {
public:
    /// The gauge runs to its end within the duration; without one, whoever shows it moves and hides it.
    static ProgressToast* Show(const std::string& message, float duration) {
        return Show(nullptr, message, duration);
    }
    static ProgressToast* Show(engine::Shared<engine::Texture> thumb, const std::string& message,
                               float duration = 0);
    static ProgressToast* Show(engine::Shared<engine::Texture> icon, engine::Color iconColor,
                               const std::string& message, float duration = 0);

    engine::Ref<engine::Picture> timeGauge;
    engine::Ref<engine::Picture> profileImage;
    engine::Ref<engine::Picture> icon;
    bool isOpen = true;

    void ForceUpdateProgress(float progress);
    void UpdateProgress(float progress);
    void UpdateProgressWithDuration(float time);
    void Hide();
    void OnToastShown() override;

private:
    engine::Routine RunProgress();
    void Tell(float gauge, float percentage);

    std::string message_;
};
