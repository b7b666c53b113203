#pragma once

#include <functional>
#include <utility>

#include "engine/device/Device.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/app/application/SceneChange.h"

namespace VezeZurozu::Net {

/// The scene begins anew, and enters whatever is chosen by then.
inline void ReloadScene() { SceneChange::Onward(engine::Scenes::Active().Name()); }

/// The way out of a room, taken once, whoever asked for it and whatever the server says. `Feature` is the base of the
/// room's features, `IRoom` how others see the room.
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
    /// After an entry that has failed, which was told. Whoever isn't in can't stay, also when that leads nowhere; `waits`
    /// as long as the user is asked.
    engine::Routine LeadOut(std::function<bool()> waits, std::function<bool()> isIn) {
        constexpr float toRead = 2;
        co_await engine::Seconds(toRead);
        co_await engine::While(std::move(waits));
        if (!isLeaving_ && !isIn()) Leave();
    }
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
    /// After leaving, in place of the way home.
    std::function<void()> next_;
};

}  // namespace VezeZurozu::Net
