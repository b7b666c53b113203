#pragma once

#include <string>

#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

/// With a picture, a gauge and a percentage behind the message.
class ProgressToast : public Toast {
public:
    /// The gauge runs to its end within the duration; without one, whoever shows it moves and hides it.
    static ProgressToast* Show(const std::string& message, float duration) {
        return Show(nullptr, message, duration);
    }
    /// Without a picture it shows the signed-in user's.
    static ProgressToast* Show(engine::Shared<engine::Texture> thumb, const std::string& message,
                               float duration = 0);
    static ProgressToast* Show(engine::Shared<engine::Texture> icon, engine::Color iconColor,
                               const std::string& message, float duration = 0);

    engine::Ref<engine::Picture> timeGauge;
    engine::Ref<RoundedRectangle> profileImage;
    engine::Ref<engine::Picture> icon;
    bool isOpen = true;

    void ForceUpdateProgress(float progress);
    void UpdateProgress(float progress);
    void UpdateProgressWithDuration(float time);
    void Hide();
    void OnToastShown() override;

private:
    engine::Routine RunProgress();

    std::string message_;
};

/// A progress toast for as long as it lives.
class ProgressScope {
public:
    explicit ProgressScope(const std::string& message, float duration = 0) {
        if (auto* shown = ProgressToast::Show(message, duration)) toast = *shown;
    }
    ~ProgressScope() {
        if (toast) toast->Hide();
    }
    ProgressScope(const ProgressScope&) = delete;

    engine::Ref<ProgressToast> toast;
};
