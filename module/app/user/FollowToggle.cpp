/*
 * Turns a tap on the toggle into a request to follow or unfollow, and brings the toggle and the
 * user's records in line with the answer. Binding a user sets the toggle from the record; a tap
 * makes the two differ, and that difference is what starts a request. Each request carries its own
 * copy of the bound records, so it can finish after the toggle is gone or shows someone else. All
 * outcomes go through Settle; only a success goes on to the statistics and the events. A refusal
 * because of a block leads to a question, and a yes starts the request again.
 */
#include "module/app/user/FollowToggle.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(FollowToggle, "FollowToggle", Place, Type)

using engine::Dispatcher;
using engine::Ref;

namespace QuveloServiceManager = Quvelo::Services::QuveloServiceManager;

// --- Whom it shows ---------------------------------------------------------------------------------

void FollowToggle::SetUser(std::shared_ptr<QuveloUserInfo> info) {
    std::shared_ptr<QuveloFollowUser> user;
    if (info) {
        user = std::make_shared<QuveloFollowUser>();
        user->userId = info->userId;
        user->profilePic = info->profilePic;
        user->name = info->name;
        user->isFollowing = info->isFollowing;
        user->isOfficialAccount = info->isOfficialAccount;
    }
    // Set before the call below, which compares its id with the new user's and keeps it only if
    // they match.
    bound_.info = std::move(info);
    SetUser(std::move(user));
}

void FollowToggle::SetUser(std::shared_ptr<QuveloFollowUser> user) {
    // A record of somebody else must go, or a later answer would be stored in it too.
    if (bound_.info && (!user || user->userId != bound_.info->userId)) bound_.info = nullptr;
    bound_.user = std::move(user);
    // Until the service has answered, what the user has tapped counts.
    if (bound_.user && bound_.user->userId != asked_) SetOn(bound_.user->isFollowing);
}

// Makes a record of its own, so the caller has none that is kept up to date; User() gives access
// to it.
void FollowToggle::SetUser(const std::string& userId, bool isFollowing) {
    auto user = std::make_shared<QuveloFollowUser>();
    user->userId = userId;
    user->isFollowing = isFollowing;
    SetUser(std::move(user));
}

// Const because it writes through the pointers and leaves them as they are. A user must be bound;
// the info is optional.
void FollowToggle::Bound::Store(bool isFollowing) const {
    user->isFollowing = isFollowing;
    if (info) info->isFollowing = isFollowing;
}

// --- Following -------------------------------------------------------------------------------------

void FollowToggle::OnCreate() {
    changed.Add(*this, [this](bool value) {
        // Tells a tap from a change made by code: SetUser and Settle set the toggle to what the
        // record already says, so they end here without a request.
        if (bound_.user && bound_.user->isFollowing != value) {
            Dispatcher::Start(OnToggleFollow(*this, bound_, value, false));
        }
    });
}

// Takes its arguments by value, since the caller's may be gone once it waits for the answer. The
// toggle may be gone too and is tested before each use.
engine::Routine FollowToggle::OnToggleFollow(Ref<FollowToggle> toggle, Bound bound, bool value,
                                             bool ignoreBlock) {
    if (bound.user->isFollowing == value) co_return;
    auto loading = Loading::Create();
    const std::string userId = bound.user->userId;
    // From now on, binding the same user again leaves the toggle as the tap put it.
    if (toggle) toggle->asked_ = userId;
    auto answer = value ? QuveloServiceManager::AddFollow(userId, ignoreBlock)
                        : QuveloServiceManager::UnFollow(userId);
    co_await answer;
    // The service can also answer properly and still refuse, so both the success flag and the
    // error text count.
    if (!answer.isSuccess() || !answer.error().empty()) {
        // The record differed from the wanted value at the start, so the opposite is the state to
        // go back to.
        Settle(toggle, bound, !value);
        if (value && answer.ErrorCode() == "39103") {
            AskToUnblock(toggle, bound);
            co_return;
        }
        bool isRefused = value && answer.ErrorCode() == "31008";
        Toast::Show(Toast::Type::Error,
                    Localization::Get(isRefused ? "UNABLE_FOLLOW" : "COMMON_ERROR_NETWORK"));
        co_return;
    }
    // Not waited for: the follow is settled whatever comes of this.
    if (value) QuveloServiceManager::ActionRequestAsync({Quvelo::Services::QuestCode::A_007});
    Settle(toggle, bound, value);
    loading.Dispose();
    if (toggle) toggle->Tell(userId, value, ignoreBlock);
}

/// The records first: the toggle's own listener then finds nothing to do.
void FollowToggle::Settle(const Ref<FollowToggle>& toggle, const Bound& bound, bool value) {
    bound.Store(value);
    if (!toggle) return;
    toggle->asked_.clear();
    // A list may have bound it anew meanwhile.
    const Bound& now = toggle->bound_;
    // After a switch to another user only the request's own records are updated, and the toggle is
    // left alone.
    if (!now.user || now.user->userId != bound.user->userId) return;
    // The same user may have been bound again with new records, which the first Store did not
    // reach.
    now.Store(value);
    toggle->SetOn(value);
}

void FollowToggle::Tell(const std::string& userId, bool value, bool wasUnblocked) {
    if (!Place.empty() && !Type.empty()) {
        const char* event =
            value ? QuveloAnalyticsKey::EVENT_KEY_FOLLOW : QuveloAnalyticsKey::EVENT_KEY_UNFOLLOW;
        engine::Json data = engine::Json::Object();
        data.Set("place", Place).Set("type", Type).Set("id", userId);
        QuveloAnalytics::CustomEvent(event, data);
        QuveloAnalytics::AppendEventCount(event);
    }
    if (wasUnblocked) OnUserUnblockListener.Raise(userId);
    OnFollowListener.Raise(userId, value);
}

// --- A blocked user --------------------------------------------------------------------------------

void FollowToggle::AskToUnblock(Ref<FollowToggle> toggle, Bound bound) {
    auto* box =
        MessageBox::ShowMessageBox("", Localization::Get("QW_Popup_RemoveBanUser"),
                                   Localization::Get("COMMON_MSG_YES"), Localization::Cancel());
    if (!box) return;
    // The question is asked after the refusal was settled, so the record says "not following" and
    // the second request is not taken for a repetition.
    box->OnPopupClosing()->Add(*box, [box, toggle, bound] {
        if (box->isCanceled) return;
        // Both requests start without waiting for each other. The follow goes out with ignoreBlock
        // set, so it does not depend on the unblocking being done.
        Dispatcher::Start(OnToggleFollow(toggle, bound, true, true));
        Dispatcher::Start(OnUnBlockUser(bound.user->userId));
    });
    box->Open();
}

engine::Routine FollowToggle::OnUnBlockUser(std::string userId) {
    auto loading = Loading::Create();
    co_await QuveloServiceManager::UnBlockUserRequest(userId);
}
