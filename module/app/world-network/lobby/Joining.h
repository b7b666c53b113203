#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/rpc/Rpc.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/world-protocol/common.pb.h"

namespace VezeZurozu::Net::World {

/// From the user's wish for a world until the way there begins. Whatever else ends it, the shell, which shows that the
/// user is coming, hears once that nothing comes of it.
class Joining {
public:
    Joining();
    ~Joining() { End(); }
    Joining(const Joining&) = delete;
    Joining& operator=(const Joining&) = delete;

    /// Whoever wants something else meanwhile stays with that.
    bool IsWanted() const;
    /// The user has said so once more.
    void WantAgain();
    /// From here on whoever leads the way tells how it ends. Gives whether the shell waits for that.
    bool GoOn() { return std::exchange(shellWaits_, false); }
    void End();

private:
    int wishes_ = 0;
    bool shellWaits_ = false;
};

/// Covers the screen while something is on its way that the user wants; not what he opens in its place.
class WishCover {
public:
    explicit WishCover(std::string name);
    WishCover(const WishCover&) = delete;
    WishCover& operator=(const WishCover&) = delete;

private:
    Loading::LoadingScope cover_;
    engine::Scope wish_;
};

/// An invitation that the user has agreed to.
struct Agreement {
    using Role = qwcommonpb::RoomPlayType_Enum;

    /// As invited.
    Role role{};
    /// The server would take an answer to a former one for one to the latest.
    std::function<bool()> isLatest;
    std::function<bool()> isWanted = [] { return true; };
    /// Whether the server can be reached.
    std::function<bool()> hasLine;
    /// Whether the user takes the other role.
    std::function<engine::RoutineOf<bool>(std::string question)> ask;

    // --- Why the user stays: one of them is called, unless he has said no or wants something else

    std::function<void()> isOver;
    std::function<void()> isFull;
    std::function<void(const engine::RpcStatus&)> failed;
};
/// Tells the server, once more when its answer got lost, and offers the other role where the room has no place for the one.
/// Gives the role in which the user comes; none when he stays, and knows why.
engine::RoutineOf<std::optional<Agreement::Role>> Agree(Agreement agreement);

}  // namespace VezeZurozu::Net::World
