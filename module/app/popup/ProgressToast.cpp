/*
 * Shows a toast whose gauge either runs by itself or is moved by its owner. Show fills in the
 * message and picture; once the toast has appeared, OnToastShown starts RunProgress if there is a
 * duration, and that routine moves the gauge each frame and hides the toast at the end.
 */
#include "module/app/popup/ProgressToast.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"

ENGINE_COMPONENT(ProgressToast, "ProgressToast", timeGauge, profileImage, icon)
ENGINE_CALLS(ProgressToast, Hide)

ProgressToast* ProgressToast::Show(engine::Shared<engine::Texture> thumb,
                                   const std::string& message, float duration) {
    auto* toast = Make<ProgressToast>("progress");
    if (!toast) return nullptr;
    toast->message_ = message;
    toast->messageText->text = message;
    // Ends the gauge a little early: 1.1 seconds become 1.0. The default of 0 becomes negative,
    // which OnToastShown takes as having no timer.
    toast->duration = duration - 0.1F;
    toast->timeGauge->filled = 0;
    if (thumb) {
        toast->profileImage->texture = std::move(thumb);
    } else {
        ObservableUIExtension::ObserveImageFromURL(
            *toast->profileImage, [] { return QuveloUserInfo::Instance().profilePic; });
        // Whoever has no picture would see an empty frame.
        engine::Watch(
            *toast,
            [toast] {
                return toast->icon->Enabled() || !QuveloUserInfo::Instance().profilePic.empty();
            },
            [toast](bool isSeen) { toast->profileImage->Object().Parent()->SetActive(isSeen); });
    }
    return toast;
}

ProgressToast* ProgressToast::Show(engine::Shared<engine::Texture> icon, engine::Color iconColor,
                                   const std::string& message, float duration) {
    ProgressToast* toast = Show(nullptr, message, duration);
    if (!toast) return nullptr;
    toast->profileImage->SetEnabled(false);
    // An enabled icon also keeps the watcher set up by the other Show from hiding the frame when
    // the user has no picture.
    toast->icon->SetEnabled(true);
    toast->icon->texture = std::move(icon);
    toast->icon->color = iconColor;
    return toast;
}

void ProgressToast::ForceUpdateProgress(float progress) {
    timeGauge->filled = engine::Clamp01(progress);
    // Only the gauge is clamped here, while the text shows the progress as given. UpdateProgress
    // caps its text at 100.
    messageText->text = engine::Format("{0} {1:00}%", message_, progress * 100);
}
void ProgressToast::UpdateProgress(float progress) {
    timeGauge->filled = engine::Clamp01(progress);
    messageText->text = engine::Format("{0} {1}%", message_, int(std::min(progress * 100, 100.0F)));
}
void ProgressToast::UpdateProgressWithDuration(float time) {
    ForceUpdateProgress(engine::Clamp01(time / duration));
}

void ProgressToast::Hide() {
    isOpen = false;
    if (Animation()) Animation()->Hide();
}

void ProgressToast::OnToastShown() {
    if (duration > 0) Start(RunProgress());
}

engine::Routine ProgressToast::RunProgress() {
    // The gauge itself is the condition, so setting it to full from outside ends the run early,
    // too.
    for (float time = 0; timeGauge->filled < 1;) {
        time += engine::Time::Delta();
        UpdateProgressWithDuration(time);
        co_await engine::NextFrame{};
    }
    UpdateProgressWithDuration(duration);
    Hide();
}
