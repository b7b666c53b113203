#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/app/world/room/IActivity.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// A player is at an activity as long as this is there, on an object of its own. Timers, requests and listeners of the
/// game name it as their owner, effects and panels lie below its object: so all of it ends with the stay.
class ActivityStay : public engine::Component {
public:
    /// The account.
    std::string user;
    bool isMe = false;
    /// Its key, as the server knows it.
    std::string place;

    /// The step that is shown now; ends the one before.
    void Play(engine::Routine step);
    /// The user can't play without that screen: when it is gone, he leaves. A broken connection closes all popups, and may
    /// come back.
    void Needs(const engine::Component& screen);
    /// For a game that begins by itself: what the user has opened while waiting would lie over it.
    static void ClearScreen();

private:
    engine::RoutineHandle step_;
};

/// What players do at places of the map. What the server tells counts, never the reply to a request: a tap changes
/// nothing, and the message to everybody moves the stay, for the user as for the others.
class Activity : public PlayerFeature, public IActivity {
public:
    /// Seconds that a silent server is waited for.
    static constexpr double Patience = 5;

    /// What the user plays; null for nothing. One at a time.
    static Activity* Mine();
    /// Plays nothing, waits for no answer and holds the phone sideways; upright the user is asked to turn it.
    static bool MayBegin();

    /// Null when that player isn't at it.
    template <std::derived_from<ActivityStay> T = ActivityStay>
    T* StayOf(std::string_view user) const {
        return dynamic_cast<T*>(FindStay(user));
    }
    /// Here and now, whatever the server says later.
    void End(std::string_view user);
    /// Asks the server, and goes by itself after `Patience`.
    void Leave();
    void AskToLeave() override;
    bool HasUser() const override;

    void OnPlayerReset(PlayerInfo& player) override { End(player.userId); }
    void Term() override;

protected:
    /// A former stay ends first.
    template <std::derived_from<ActivityStay> T>
    T& BeginStay(const std::string& user, const std::string& place) {
        return MakeObject(user).template Add<T>([&](T& stay) {
            stay.user = user;
            stay.isMe = IsMe(user);
            stay.place = place;
            // Its hooks find it already.
            stays_.emplace_back(stay);
        });
    }
    /// First thing in whatever moves a player on: all that was asked is settled. Not for taps that are only counted.
    void Heard(std::string_view user);
    /// A step that the user can try again: another one before the answer is dropped. `send` makes the request.
    template <typename Send>
    void Ask(Send send) {
        if (asked_.number == 0) AskNow(Sender(std::move(send)), false, Patience);
    }
    /// A step without which the user couldn't go on: lost, it is sent once more; in vain, the user leaves.
    template <typename Send>
    void Insist(Send send, double patience = Patience) {
        AskNow(Sender(std::move(send)), true, patience);
    }
    /// By `Insist`.
    virtual void SendLeave() = 0;
    /// The text of the question.
    virtual const char* LeaveQuestion() const { return "QW_Popup_Activity_Exit"; }
    /// Shows why.
    virtual void OnFailed(const engine::RpcStatus& status, const std::string& label);

private:
    using SendWith = std::function<void(int number)>;
    struct Asked {
        /// 0: nothing is under way.
        int number = 0;
        SendWith send;
        bool insists = false;
        bool isRepeated = false;
        double patience = 0;
    };

    template <typename Send>
    SendWith Sender(Send send) {
        return [this, send = std::move(send)](int number) {
            send().Then(
                *this, [this, number](const auto&) { OnAgreed(number); },
                [this, number](const engine::RpcStatus& status, const std::string& label) {
                    OnError(number, status, label);
                });
        };
    }
    void AskNow(SendWith send, bool insists, double patience);
    void OnAgreed(int number);
    void OnError(int number, const engine::RpcStatus& status, const std::string& label);
    void GiveUp(const engine::RpcStatus& status, const std::string& label);
    void Settle();

    engine::Routine ConfirmLeave();
    static bool IsAnyAsked();
    static bool IsMe(std::string_view user);
    ActivityStay* FindStay(std::string_view user) const;
    engine::SceneObject& MakeObject(const std::string& user);

    std::vector<engine::Ref<ActivityStay>> stays_;
    Asked asked_;
    int count_ = 0;
    /// Which attempt to leave is under way; 0: none.
    int leaving_ = 0;
    engine::RoutineHandle question_;
};

}  // namespace QuveloWorld
