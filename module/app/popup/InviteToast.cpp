/*
 * Shows an invitation for a limited time and records whether it was refused. ShowInvite fills the
 * toast and asks for the inviter's profile, which arrives later and adds picture and badge. Two
 * clocks run: OnFrame empties the gauge, while HideInTime, started once the toast is shown, does
 * the hiding. Answers and the timer both end in HideToast.
 */
#include "module/app/popup/InviteToast.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"

ENGINE_COMPONENT(InviteToast, "InviteToast", timeGauge, profileImage, officialAccountImage, gesture)
ENGINE_CALLS(InviteToast, OnCancel, OnConfirm, GestureStateUpdated)

namespace QuveloServiceManager = Quvelo::Services::QuveloServiceManager;

InviteToast* InviteToast::ShowInvite(const std::string& userId, const std::string& message,
                                     float duration) {
    auto* toast = Make<InviteToast>("invite");
    if (!toast) return nullptr;
    toast->messageText->text = message;
    // Has to precede SetTimeLimit, which divides by it to fill the gauge.
    toast->duration = duration;
    toast->SetTimeLimit(duration);
    ObservableUIExtension::ObserveImageFromURL(*toast->profileImage,
                                               [toast] { return toast->profileURL_; });
    // Hidden until the profile shows an official account; a failed request leaves it so.
    toast->officialAccountImage->Object().SetActive(false);
    toast->GetProfile(userId);
    return toast;
}

// --- Its time --------------------------------------------------------------------------------------

void InviteToast::SetTimeLimit(float time) {
    timeLimit = time;
    // With a duration of 5 and 2 seconds left the gauge stands at 0.4. The last frame may take the
    // time below zero, which the clamp turns into an empty gauge.
    timeGauge->filled = duration > 0 ? engine::Clamp01(timeLimit / duration) : 0;
}

void InviteToast::OnFrame() {
    if (timeLimit > 0) SetTimeLimit(timeLimit - engine::Time::Delta());
}

void InviteToast::OnToastShown() {
    // A toast shown again gets its full time, not the rest of the former countdown.
    hiding_.Stop();
    hiding_ = Start(HideInTime());
}

engine::Routine InviteToast::HideInTime() {
    co_await engine::Seconds(duration);
    HideToast();
}

// --- How it ends -----------------------------------------------------------------------------------

void InviteToast::HideToast(bool forceHide) {
    isForceHide_ = forceHide;
    if (forceHide) timeLimit = 0;
    isOpen = false;
    hiding_.Stop();
    if (Animation()) Animation()->Hide();
}

void InviteToast::Answer(bool accepts) {
    // What is touched while it goes away is no answer.
    if (!isOpen) return;
    // A toast that runs out of time doesn't come through here and leaves isCanceled_ as it was.
    isCanceled_ = !accepts;
    HideToast();
}

void InviteToast::GestureStateUpdated() {
    if (gesture && gesture->Now() == engine::Gesture::State::Ended) OnCancel();
}

// --- Who invites -----------------------------------------------------------------------------------

void InviteToast::GetProfile(const std::string& userId) { Start(UpdateProfile(userId)); }

// Taken by value, since the routine goes on after GetProfile has returned and a reference could
// dangle by then.
engine::Routine InviteToast::UpdateProfile(std::string userId) {
    auto answer = co_await QuveloServiceManager::GetUsersInfo({userId});
    auto found = answer.isSuccess() ? answer.Value() : nullptr;
    // One id was asked for, so any other number of users counts as no answer.
    if (!found || found->users.size() != 1) co_return;
    const QuveloSimpleUserInfo& user = found->users[0];
    profileURL_ = user.profilePic;
    officialAccountImage->Object().SetActive(user.officialAccount);
    if (auto account = user.OfficialAccountInfo()) {
        TextureDownloaderExtensions::SetTextureFromUrl(*officialAccountImage, account->Badge(),
                                                       engine::Color32(0, 0, 0, 0));
    }
}
