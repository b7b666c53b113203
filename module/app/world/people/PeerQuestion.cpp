#include "module/app/world/people/PeerQuestion.h"

#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/people/BadgeRegistry.h"

namespace QuveloWorld {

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

engine::RoutineOf<PeerQuestion::End> PeerQuestion::Ask(WorldMiniPopup::Content content) {
    TakeBack();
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
    if (picture) picture->SetInteractable(!isTakenBack || !popup_);
    if (isTakenBack) co_return End::TakenBack;
    bool isTimeouted = !popup_ || popup_->isTimeouted();
    bool isConfirmed = popup_ && popup_->isConfirmed();
    popup_ = nullptr;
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
    ++number_;
    if (popup_) popup_->Close();
    popup_ = nullptr;
}

}  // namespace QuveloWorld
