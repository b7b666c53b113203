#pragma once

#include "module/app/room-common/IRoomUsers.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Opens people's cards, and closes them when the user turns to something else.
class Profiles : public WorldFeature, public IProfiles {
public:
    void OpenUser(const std::string& user) override;
    void OpenNPC(const std::string& user, const std::string& npcKey, const std::string& description,
                 const std::string& disabledButtonMessage) override;
    void Init() override;
};

}  // namespace QuveloWorld
