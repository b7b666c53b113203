#pragma once

#include <map>

#include "engine/scene/Routine.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomFeature.h"

namespace VezeZurozu::Net {

/// Asks the user and the service, one request for each person at a time.
class Blocks : public RoomFeature, public IBlocks {
public:
    void Block(BlockedUser user, Asks asks, Done done, std::string toast) override;
    void Unblock(const std::string& user, Asks asks, Done done) override;

private:
    struct Wish {
        BlockedUser user;
        bool blocks;
        std::string toast;
        Done done;
    };
    /// Goes on when the room is left: the service has been asked.
    static engine::Routine Carry(engine::Ref<Blocks> self, Wish wish);
    void Send(Wish wish);
    void GoOn(bool blocks, bool isDone, std::vector<Wish> meanwhile);
    void Ask(const std::string& text, std::function<void(Blocks&)> agreed);

    /// What is wished for each of them meanwhile.
    std::map<std::string, std::vector<Wish>> underWay_;
};

}  // namespace VezeZurozu::Net
