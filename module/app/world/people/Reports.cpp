/*
 * Shows the report form and, if the user also chose to block, hands the suspect to the room's
 * IBlocks. The caller's done gets true only through the callback given to Block, and false when no
 * new block is requested.
 */
#include "module/app/world/people/Reports.h"

#include "engine/base/Record.h"
#include "module/app/world/people/WorldUserReportPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Reports, "QuveloWorld.Reports", isParty)

namespace QuveloWorld {

using VezeZurozu::Net::BlockUserRegistry;
using VezeZurozu::Net::IBlocks;

void Reports::Report(VezeZurozu::Net::UserReportData report, std::function<void(bool)> done) {
    auto* popup = WorldBasePopup::Create<WorldUserReportPopup>();
    if (!popup) return;
    // Copied out before report is moved into Show, because the callback needs the id and name
    // later.
    BlockedUser suspect = {.userId = report.suspect.id, .name = report.suspect.name};
    popup->Show(std::move(report), isParty, [suspect, done = std::move(done)](bool blocks) {
        auto* blocker = blocks ? VezeZurozu::Net::RoomController::Find<IBlocks>() : nullptr;
        // With blocks true but the suspect already blocked, this branch still runs and done gets
        // false.
        if (!blocker || BlockUserRegistry::IsBlocked(suspect.userId)) {
            WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_ReportSucess");
            if (done) done(false);
            return;
        }
        auto tell = [done] {
            if (done) done(true);
        };
        blocker->Block(suspect, IBlocks::Asks::No, tell, "QW_Toast_ReportAndBanSucess");
    });
    popup->Open();
}

}  // namespace QuveloWorld
