#pragma once

#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomFeature.h"

namespace QuveloWorld {

/// Opens the form for reports, and blocks who was reported if the user likes. For worlds and parties.
class Reports : public VezeZurozu::Net::RoomFeature, public VezeZurozu::Net::IReports {
public:
    bool isParty = false;

    void Report(VezeZurozu::Net::UserReportData report, std::function<void(bool)> done) override;
};

}  // namespace QuveloWorld
