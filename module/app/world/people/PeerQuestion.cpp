#include "module/app/world/people/PeerQuestion.h"

namespace QuveloWorld {

namespace {
engine::Global<engine::Event<>> refused;
}  // namespace

engine::Event<>& PeerQuestion::Refused() { return *refused; }

engine::RoutineOf<PeerQuestion::End> PeerQuestion::Ask(WorldMiniPopup::Content content) {
    TakeBack();
    int number = number_;
    content.timeout = 9.5F;
    auto* popup = WorldMiniPopup::Create(std::move(content));
    if (!popup) co_return End::TakenBack;
    popup_ = popup;
    co_await popup->Open();
    // However its popup has closed.
    if (number != number_) co_return End::TakenBack;
    bool isTimeouted = !popup_ || popup_->isTimeouted();
    bool isConfirmed = popup_ && popup_->isConfirmed();
    popup_ = nullptr;
    if (isConfirmed) co_return End::Agreed;
    co_return isTimeouted ? End::TimedOut : End::Refused;
}

void PeerQuestion::TakeBack() {
    ++number_;
    if (popup_) popup_->Close();
    popup_ = nullptr;
}

}  // namespace QuveloWorld
