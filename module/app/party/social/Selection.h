#pragma once

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/room-common/IRoomUsers.h"

namespace QuveloParty {

/// Shows the card of whom the user taps, in the lobby or in the list.
class Selection : public PartyFeature, public IProfiles {
public:
    void OpenUser(const std::string& user) override;

    void Init() override;

private:
    static void CloseAll();
};

}  // namespace QuveloParty
