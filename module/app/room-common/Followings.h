#pragma once

#include <map>

#include "engine/scene/Routine.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomFeature.h"

namespace VezeZurozu::Net {

/// Asks the service once whom the user follows, and keeps it up to date.
class Followings : public RoomFeature, public IFollowings {
public:
    bool IsFollowing(std::string_view user) const override;
    std::string NameOf(std::string_view user) const override;
    void SetFollowing(const std::string& user, bool follows) override;

    void Begin() override;

private:
    engine::Routine Load();

    /// Names by ids in small letters.
    std::map<std::string, std::string> users_;
};

}  // namespace VezeZurozu::Net
