/*
 * Chooses the text for a list without items: while waiting or after a failure its own key replaces
 * the caller's.
 */
#include "module/app/world/screen/WhyEmpty.h"

#include "module/QUVELO.Common/text/WorldLocalization.h"

namespace QuveloWorld {

std::string WhyEmpty(Arrival arrival, std::string_view nothingKey) {
    if (arrival == Arrival::Waits) nothingKey = "QW_ALERT_WAIT";
    if (arrival == Arrival::HasFailed) nothingKey = "COMMON_ERROR_NETWORK";
    return MasterData::WorldLocalization::Get(nothingKey);
}

}  // namespace QuveloWorld
