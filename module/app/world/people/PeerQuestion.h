#pragma once

#include "engine/base/Event.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/app/world-network/events/Channel.h"
#include "module/app/world/screen/WorldMiniPopup.h"

namespace QuveloWorld {

/// A small question that somebody in the room asks or answers, and that may be over before it is answered. One at a time.
/// A member of the feature whose routines ask. Who is blocked while he asks hears "no".
class PeerQuestion {
public:
    enum class End : uint8_t { Agreed, Refused, TimedOut, TakenBack };

    /// Tells the room something; `Telling` makes one of what a channel sends.
    struct Heard {
        bool isHeard = false;
        engine::RpcStatus failure;
        std::string label;
    };
    using Call = std::function<engine::Answer<Heard>()>;
    template <typename Send>
    static Call Telling(Send send) {
        return [send] {
            engine::Promise<Heard> heard;
            send().Then(
                engine::Always(), [heard](const auto&) { heard.Give(Heard{.isHeard = true}); },
                [heard](const engine::RpcStatus& status, const std::string& label) {
                    heard.Give(Heard{false, status, label});
                });
            return heard.Answer();
        };
    }

    struct Asked {
        std::string user;
        Call ask;
        Call takeBack;
    };
    /// The user asks somebody. Their answer ends it by `TakeBack`, also when it comes before the room's own. Refused means
    /// that the user asks no more. While one is open, another one does nothing.
    engine::RoutineOf<End> AskOther(Asked asked, WorldMiniPopup::Content content);

    struct Asker {
        std::string user;
        /// Empty where the room takes no answer.
        Call refuse;
    };
    /// Somebody asks the user. It takes the place of one before.
    engine::RoutineOf<End> AskUser(Asker asker, WorldMiniPopup::Content content);

    void TakeBack();
    /// Who asks the user now; "" for nobody.
    const std::string& asker() const { return asker_; }
    /// The user asks somebody, who hasn't answered yet.
    bool IsAsking() const { return !asks_.expired(); }
    /// It is on the screen.
    bool IsOpen() const { return bool(popup_); }
    /// As the user has said elsewhere.
    void Agree() {
        if (popup_) popup_->OnConfirm();
    }
    /// The server knows that the user has refused somebody, or asks no more.
    static engine::Event<>& Refused();
    /// Of who asks.
    void ShowFace(const QuveloSimpleUserInfo& user);

private:
    /// For 9.5 seconds; the server waits no longer.
    engine::RoutineOf<End> Show(WorldMiniPopup::Content content);
    /// Once the room knows it; else the user hears why it doesn't.
    static engine::RoutineOf<End> Refuse(Call call, std::string user);

    engine::Ref<WorldMiniPopup> popup_;
    std::string asker_;
    /// There as long as the user asks.
    std::weak_ptr<bool> asks_;
    int number_ = 0;
};

}  // namespace QuveloWorld
