#pragma once

#include "engine/base/Event.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/app/world/screen/WorldMiniPopup.h"

namespace QuveloWorld {

/// A small question that somebody in the room asks or answers, and that may be over before it is answered. One at a time:
/// a new one takes the former one back. A member of the feature whose routines ask.
class PeerQuestion {
public:
    enum class End : uint8_t { Agreed, Refused, TimedOut, TakenBack };

    /// For 9.5 seconds; the server waits no longer.
    engine::RoutineOf<End> Ask(WorldMiniPopup::Content content);
    void TakeBack();
    /// As the user has said elsewhere.
    void Agree() {
        if (popup_) popup_->OnConfirm();
    }
    /// The server knows that the user has refused somebody, or asks no more.
    static engine::Event<>& Refused();
    /// Of who asks.
    void ShowFace(const QuveloSimpleUserInfo& user);

private:
    engine::Ref<WorldMiniPopup> popup_;
    int number_ = 0;
};

}  // namespace QuveloWorld
