/*
 * Puts a question on the screen and turns the way it closes into one of four ends. AskOther tells
 * the room first and shows its popup after the reply, while AskUser shows one for somebody else's
 * question; both wait in Show and pass a refusal on through Refuse. TakeBack can come during any
 * of these waits, so number_ goes up with each one, and a routine that finds another number than
 * it began with knows that its question is over.
 */
#include "module/app/world/people/PeerQuestion.h"

#include "module/app/room-common/IRoomErrors.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/people/BadgeRegistry.h"

namespace QuveloWorld {

using VezeZurozu::Net::BlockUserRegistry;

namespace {
engine::Global<engine::Event<>> refused;

/// That somebody else shows the room.
WorldCaptureResultController* OthersPicture() {
    auto* shown = WorldBasePopup::FindActive<WorldCaptureResultController>();
    using Mode = WorldCaptureResultController::Mode;
    return shown && shown->mode() == Mode::OtherShare ? shown : nullptr;
}
}  // namespace

engine::Event<>& PeerQuestion::Refused() { return *refused; }

engine::RoutineOf<PeerQuestion::End> PeerQuestion::AskOther(Asked asked,
                                                            WorldMiniPopup::Content content) {
    // The server would refuse it, and the first one would stay open without anybody who can call it off.
    if (IsAsking()) co_return End::TakenBack;
    // Lives in this routine's frame, while asks_ only watches it. IsAsking therefore stays true
    // until the routine ends by whatever path, including the wait for the room to hear of a
    // cancel, and needs no resetting.
    const auto asks = std::make_shared<bool>();
    asks_ = asks;
    const int number = number_;
    auto told = co_await asked.ask();
    // The answer may have come before the room's reply to the question. Then TakeBack has raised
    // number_, and no popup may open any more.
    if (number != number_ || !told) co_return End::TakenBack;
    if (!told->isHeard) {
        VezeZurozu::Net::OnRpcException(asked.user)(told->failure, told->label);
        co_return End::TakenBack;
    }
    End end = co_await Show(std::move(content));
    if (end == End::Refused) end = co_await Refuse(asked.takeBack, asked.user);
    co_return end;
}

engine::RoutineOf<PeerQuestion::End> PeerQuestion::AskUser(Asker asker,
                                                           WorldMiniPopup::Content content) {
    auto isBlocked = [user = asker.user] { return BlockUserRegistry::IsBlocked(user); };
    TakeBack();
    // Set after TakeBack, which clears it.
    asker_ = asker.user;
    engine::Scope open;
    // The subscription ends with `open` when the routine does. Closing the popup here lets Show
    // return, and the check below then decides the end.
    BlockUserRegistry::Changed().Add(open, [this, isBlocked](const std::string&, bool) {
        if (isBlocked() && popup_) popup_->Close();
    });
    End end = co_await Show(std::move(content));
    // Checked before the end is looked at, so even a yes counts for nothing once the asker is
    // blocked. The refusal is sent without waiting for its reply.
    if (isBlocked()) {
        if (asker.refuse) std::ignore = asker.refuse();
        co_return End::TakenBack;
    }
    if (end == End::Refused && asker.refuse) end = co_await Refuse(asker.refuse, asker.user);
    co_return end;
}

engine::RoutineOf<PeerQuestion::End> PeerQuestion::Refuse(Call call, std::string user) {
    auto told = co_await call();
    if (told && told->isHeard) {
        // Raised only when the room has heard the refusal, so listeners can count on the server
        // knowing it. A failed call reports its error and ends as TakenBack instead.
        refused->Raise();
        co_return End::Refused;
    }
    if (told) VezeZurozu::Net::OnRpcException(user)(told->failure, told->label);
    co_return End::TakenBack;
}

engine::RoutineOf<PeerQuestion::End> PeerQuestion::Show(WorldMiniPopup::Content content) {
    int number = number_;
    content.timeout = 9.5F;
    // Nobody taps on it while the user is to say yes or no.
    engine::Ref picture = content.confirm.empty() ? nullptr : OthersPicture();
    auto* popup = WorldMiniPopup::Create(std::move(content));
    if (!popup) co_return End::TakenBack;
    popup_ = popup;
    if (picture) picture->SetInteractable(false);
    co_await popup->Open();
    // However its popup has closed. The next question may be open.
    bool isTakenBack = number != number_;
    // If A's question was replaced by B's, popup_ is already B's when A resumes here, and the
    // picture has to stay locked for B. In every other case it is freed.
    if (picture) picture->SetInteractable(!isTakenBack || !popup_);
    if (isTakenBack) co_return End::TakenBack;
    // A popup that has vanished without TakeBack counts as timed out, not as refused, so no answer
    // is sent for it. One that was closed without a yes and before its time counts as refused.
    bool isTimeouted = !popup_ || popup_->isTimeouted();
    bool isConfirmed = popup_ && popup_->isConfirmed();
    popup_ = nullptr;
    asker_.clear();
    if (picture && isConfirmed) picture->Close();
    if (isConfirmed) co_return End::Agreed;
    co_return isTimeouted ? End::TimedOut : End::Refused;
}

void PeerQuestion::ShowFace(const QuveloSimpleUserInfo& user) {
    if (!popup_) return;
    popup_->ShowFace(user.profilePic);
    auto official = user.OfficialAccountInfo();
    BadgeRegistry::Show(*popup_->badge, official ? official->Badge() : "");
}

void PeerQuestion::TakeBack() {
    // Raised before the popup closes, so that Show sees its question as taken back no matter how
    // soon it resumes.
    ++number_;
    if (popup_) popup_->Close();
    popup_ = nullptr;
    asker_.clear();
}

}  // namespace QuveloWorld
