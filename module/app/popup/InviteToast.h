#pragma once

#include <string>

#include "engine/ui/Gesture.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

/// Somebody invites the user, who has so long to answer. Whoever shows it asks afterwards how it ended.
class InviteToast : public Toast {
public:
    static InviteToast* ShowInvite(const std::string& userId, const std::string& message,
                                   float duration);

    engine::Ref<engine::Picture> timeGauge;
    engine::Ref<RoundedRectangle> profileImage;
    engine::Ref<engine::Picture> officialAccountImage;
    /// Its end says no.
    engine::Ref<engine::Gesture> gesture;
    /// What is left of the time.
    float timeLimit = -1;
    bool isOpen = true;

    void SetTimeLimit(float time);
    /// Shows that user's picture, and the badge of an official account.
    void GetProfile(const std::string& userId);
    /// By force: the invitation doesn't hold any more.
    void HideToast(bool forceHide = false);

    bool IsTimeouted() const { return timeLimit <= 0; }
    bool IsCanceled() const { return isCanceled_; }
    bool IsForceHide() const { return isForceHide_; }

    void OnCancel() { Answer(false); }
    void OnConfirm() { Answer(true); }
    void GestureStateUpdated();

    void OnFrame() override;
    void OnToastShown() override;

private:
    engine::Routine UpdateProfile(std::string userId);
    engine::Routine HideInTime();
    void Answer(bool accepts);

    std::string profileURL_;
    engine::RoutineHandle hiding_;
    bool isCanceled_ = false;
    bool isForceHide_ = false;
};
