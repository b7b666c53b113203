/*
 * Keeps the players' stays at an activity and the one request that the user may have open there.
 * AskNow sends it under a fresh number, and OnAgreed and OnError drop answers that carry another
 * number. A message from the server goes through Heard, which settles the request and an attempt
 * to leave alike. Leave takes its attempt number from the same counter, and End takes a stay off
 * the list and destroys it.
 */
#include "module/app/world/activity/Activity.h"

#include <algorithm>

#include "engine/scene/Waits.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/room/IPortraitMode.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"

namespace QuveloWorld {

void ActivityStay::Play(engine::Routine step) {
    step_.Stop();
    step_ = Start(std::move(step));
}

void ActivityStay::Needs(const engine::Component& screen) {
    engine::Watch(
        *this, [shown = engine::Ref(screen)] { return bool(shown); },
        [](bool isThere) {
            // Looked up when the screen goes, since the user may have stopped playing by then.
            Activity* mine = Activity::Mine();
            if (!isThere && mine) mine->Leave();
        });
}

void ActivityStay::ClearScreen() {
    auto* popups = WorldPopupUIController::Instance();
    if (!popups) return;
    for (WorldBasePopup* popup : popups->Open(WorldBasePopup::LAYER::MENU)) {
        // Notices stay.
        if (popup->isPanel || popup->dims) popup->Close();
    }
}

// --- Who is at it ----------------------------------------------------------------------------------

Activity* Activity::Mine() { return dynamic_cast<Activity*>(IActivity::OfUser()); }

bool Activity::HasUser() const { return FindStay(Account::id()) != nullptr; }

bool Activity::MayBegin() {
    if (Mine() || IsAnyAsked()) return false;
    // Comes last, so that a user who is busy anyway isn't asked to turn the phone. Without such a
    // feature in the room, its position is no obstacle.
    auto* portrait = RoomController::Find<IPortraitMode>();
    return !portrait || !portrait->CheckPortrait();
}

// One activity, whichever is found, leads to the room, and then all activities there are checked:
// a request open at one keeps the user from beginning at another.
bool Activity::IsAnyAsked() {
    auto* activity = RoomController::Find<Activity>();
    return activity && std::ranges::any_of(activity->Room().All<Activity>(),
                                           [](Activity* each) { return each->asked_.number != 0; });
}

bool Activity::IsMe(std::string_view user) { return Account::IsMe(user); }

ActivityStay* Activity::FindStay(std::string_view user) const {
    for (const auto& stay : stays_) {
        // An entry whose stay has been destroyed some other way is empty and gets passed over.
        if (stay && stay->user == user) return stay.Get();
    }
    return nullptr;
}

engine::SceneObject& Activity::MakeObject(const std::string& user) {
    End(user);
    return engine::SceneObject::Create(user, Object());
}

void Activity::End(std::string_view user) {
    // Also what was asked in order to begin.
    if (IsMe(user)) Settle();
    ActivityStay* stay = FindStay(user);
    if (!stay) return;
    // Its last hooks put back what it has changed: before anybody takes the place again.
    std::erase(stays_, engine::Ref(stay));
    // The stay is off the list by now, so a hook that looks for this user or calls End again finds
    // nothing to destroy twice.
    DestroyNow(stay->Object());
}

void Activity::Term() {
    // Each round takes one entry off, through End or as an empty one, so the loop comes to an end.
    // The name is copied because End destroys the stay that holds it.
    while (!stays_.empty()) {
        if (stays_.back()) {
            End(std::string(stays_.back()->user));
        } else {
            stays_.pop_back();
        }
    }
}

// --- What is asked of the server -------------------------------------------------------------------

void Activity::Settle() {
    // Numbers given out start at 1, so with 0 here late answers no longer match, and the timer set
    // in Leave finds its attempt gone.
    asked_ = {};
    leaving_ = 0;
}

void Activity::Heard(std::string_view user) {
    if (IsMe(user)) Settle();
}

void Activity::AskNow(SendWith send, bool insists, double patience) {
    asked_ = {
        .number = ++count_, .send = std::move(send), .insists = insists, .patience = patience};
    // Called through a copy: if an answer came during the call, clearing or replacing asked_ would
    // destroy the function while it runs.
    SendWith now = asked_.send;
    now(asked_.number);
}

void Activity::OnAgreed(int number) {
    if (number != asked_.number) return;
    // The request stays open after the reply, and further calls of Ask are dropped until the
    // server's message settles it. The number is compared again when time is up, as the request
    // may be settled or replaced by then.
    engine::After(*this, asked_.patience, [this, number] {
        if (number == asked_.number) GiveUp({engine::RpcStatus::DeadlineExceeded, "", {}}, "");
    });
}

void Activity::OnError(int number, const engine::RpcStatus& status, const std::string& label) {
    if (number != asked_.number) return;
    // The first time has counted, then: the room is about to tell of it.
    if (!IsLost(status) && asked_.isRepeated) return OnAgreed(number);
    // Past this line comes only the first loss of a step that insists. A plain step, a first
    // refusal or a second loss gives up.
    if (!IsLost(status) || !asked_.insists || asked_.isRepeated) return GiveUp(status, label);
    asked_.isRepeated = true;
    // The second try gets its own number, so a late answer to the first one is ignored.
    asked_.number = ++count_;
    SendWith again = asked_.send;
    again(asked_.number);
}

void Activity::GiveUp(const engine::RpcStatus& status, const std::string& label) {
    bool goes = asked_.insists;
    // Cleared before the calls below, because OnFailed or Leave may send a new request that must
    // not be wiped afterwards.
    asked_ = {};
    // While the user is leaving, a failure isn't shown. Leave then returns at once as well, and
    // its timer ends the stay.
    if (leaving_ == 0) OnFailed(status, label);
    if (goes) Leave();
}

void Activity::OnFailed(const engine::RpcStatus& status, const std::string& label) {
    // Some refusals name who is busy.
    OnRpcException(Account::id())(status, label);
}

void Activity::AskToLeave() {
    if (HasUser() && leaving_ == 0 && question_.Done()) question_ = Start(ConfirmLeave());
}

engine::Routine Activity::ConfirmLeave() {
    bool agrees = co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                                  .text = LeaveQuestion(),
                                                  .confirm = "QW_COMMON_CONFIRM_OK",
                                                  .cancel = "QW_COMMON_CONFIRM_CANCLE",
                                                  .isCurrent = [this] { return HasUser(); }});
    if (agrees) Leave();
}

void Activity::Leave() {
    ActivityStay* stay = FindStay(Account::id());
    if (!stay || leaving_ != 0) return;
    leaving_ = ++count_;
    // The timer belongs to the stay and goes with it. If the server moves the user on meanwhile,
    // Heard sets leaving_ to 0, the attempt no longer matches and the stay goes on.
    engine::After(*stay, Patience, [this, attempt = leaving_] {
        if (leaving_ == attempt) End(Account::id());
    });
    SendLeave();
}

}  // namespace QuveloWorld
