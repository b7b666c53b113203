#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <utility>

#include "engine/device/Device.h"
#include "engine/rpc/Rpc.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/app/application/SceneChange.h"
#include "module/app/world-network/connection/Account.h"

namespace VezeZurozu::Net {

/// The scene begins anew, and enters whatever is chosen by then.
inline void ReloadScene() { SceneChange::Onward(engine::Scenes::Active().Name()); }

/// The way into a room, until the user stands in it or has given up, and the way out, taken once, whoever asked for it and
/// whatever the server says. `Feature` is the base of the room's features, `IRoom` how others see the room.
template <typename Feature, typename IRoom>
class RoomLeaving : public Feature, public IRoom {
public:
    void ExitRoom(std::function<void()> next = {}) override {
        next_ = std::move(next);
        if (std::exchange(isLeaving_, true)) return;
        bool isOnline = engine::Device::Now().network != engine::Network::None;
        auto* dispatcher = this->Dispatcher();
        if (!isOnline || !dispatcher || !dispatcher->IsStreamOpen()) return Leave(next_);
        dispatcher->rpcManager().Exit().Then(*this, {},
                                             [this](const auto&, const auto&) { Leave(next_); });
        // Nobody waits for a server that says nothing.
        constexpr float patience = 5;
        engine::After(*this, patience, [this] { Leave(next_); });
    }
    /// At once, as if the server had let the user go.
    void Leave(std::function<void()> next = {}) {
        constexpr int byOwnWish = 0;
        isLeaving_ = true;
        next_ = std::move(next);
        OnExit(byOwnWish);
    }
    bool HasLeft() const { return hasLeft_; }

protected:
    // --- The way in

    /// The user wants to go there: `enter` begins it, and once more whenever he wants to try again. Until he stands in the
    /// room or goes home nobody else forgets where he wanted to go.
    void Pursue(std::function<void()> enter) {
        pursuit_.Stop();
        pursuit_ = this->Start(GoThere(std::move(enter)));
    }
    /// The same for who is in a room already and comes back into it: what goes wrong is told by the room's errors.
    void EnterAnew(std::function<void()> enter) {
        enter_ = std::move(enter);
        hasNewToken_ = false;
        enter_();
    }
    /// What an entry has come to, or later its stream. False when the user was in the room: somebody has to tell him.
    bool TakeStatus(const engine::RpcStatus& status) {
        if (status.code == engine::RpcStatus::Cancelled) return true;
        if (status.Success()) {
            opened_ = engine::Time::Real();
            return true;
        }
        // On the way out nobody needs the line.
        if (isLeaving_) return true;
        // A server that began anew knows nobody.
        if (status.code == engine::RpcStatus::Unauthenticated && enter_ &&
            !std::exchange(hasNewToken_, true)) {
            for (std::string_view kind : {"world", "party"}) Account::RemoveMetadata(kind);
            enter_();
            return true;
        }
        if (IsIn()) return false;
        failure_ = status;
        return true;
    }
    /// The room knows the user.
    virtual bool IsIn() const = 0;
    /// Tells what has gone wrong. True when he wants to try it again.
    virtual engine::RoutineOf<bool> AskAgain(engine::RpcStatus status) = 0;

    // --- The way out

    /// The user is out, as the server says.
    void OnExit(int reason) {
        if (std::exchange(hasLeft_, true)) return;
        EndRoom();
        if (next_) return next_();
        this->Start(HandleExitReason(reason));
    }
    /// Before the way on.
    virtual void EndRoom() {}
    /// Tells the user why, and leads home unless he wants back.
    virtual engine::Routine HandleExitReason(int reason) = 0;

    /// What has been asked of the server, or of the user.
    bool isLeaving_ = false;
    bool hasLeft_ = false;

private:
    engine::Routine GoThere(std::function<void()> enter) {
        // The dispatcher limits the way until the stream opens. Some servers let one in and then say nothing.
        constexpr double patience = 30;
        auto isSilent = [this] { return opened_ && engine::Time::Real() - *opened_ > patience; };
        while (!isLeaving_) {
            failure_.reset();
            opened_.reset();
            EnterAnew(enter);
            co_await engine::While([&] { return !IsIn() && !failure_ && !isSilent(); });
            if (IsIn()) co_return;
            engine::RpcStatus late{engine::RpcStatus::DeadlineExceeded, "", {}};
            bool goesOn = co_await AskAgain(failure_.value_or(late));
            if (IsIn()) co_return;
            if (!goesOn && !isLeaving_) Leave();
            if (!goesOn) co_return;
            // A dead line may still look well.
            if (auto* dispatcher = this->Dispatcher()) dispatcher->rpcManager().Replace();
        }
    }

    engine::RoutineHandle pursuit_;
    std::function<void()> enter_;
    std::optional<engine::RpcStatus> failure_;
    /// When the last stream began.
    std::optional<double> opened_;
    bool hasNewToken_ = false;
    /// After leaving, in place of the way home.
    std::function<void()> next_;
};

}  // namespace VezeZurozu::Net
