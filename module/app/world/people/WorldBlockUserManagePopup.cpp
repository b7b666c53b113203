/*
 * Shows whom the user blocks, with a count, and lets him block or unblock each in place. A press
 * on a row only calls the room's IBlocks; the registry's change event then brings the count and
 * the rows up to date.
 */
#include "module/app/world/people/WorldBlockUserManagePopup.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/people/BadgeRegistry.h"

ENGINE_COMPONENT(QuveloWorld::WorldBlockUserManagePopup, "QuveloWorld.WorldBlockUserManagePopup",
                 blockUserCountText, list)
ENGINE_COMPONENT(QuveloWorld::BlockUserCellView, "QuveloWorld.BlockUserCellView", person,
                 officialAccount, toggleText)
ENGINE_CALLS(QuveloWorld::BlockUserCellView, OnClickBlockToggle)

namespace QuveloWorld {

using VezeZurozu::Net::BlockUserRegistry;
using VezeZurozu::Net::IBlocks;

void WorldBlockUserManagePopup::Show() {
    if (auto* popup = Create<WorldBlockUserManagePopup>()) popup->Open();
}

void WorldBlockUserManagePopup::OnStart() {
    // The rows are filled only here. Refresh redraws them without taking the registry's list anew,
    // so somebody just unblocked keeps his row.
    list->Show(BlockUserRegistry::GetBlockUsers());
    BlockUserRegistry::Changed().Add(*this, [this](const std::string&, bool) { Refresh(); });
    Refresh();
}

void WorldBlockUserManagePopup::Refresh() {
    // Counted from the registry and not from the rows: with three rows, one of them unblocked, the
    // first number is 2.
    blockUserCountText->text =
        engine::Format("{0}/{1}", int(BlockUserRegistry::GetBlockUsers().size()),
                       int(BlockUserRegistry::MaxBlockCount));
    list->Refresh();
}

void BlockUserCellView::OnClickBlockToggle() {
    auto* blocks = VezeZurozu::Net::RoomController::Find<IBlocks>();
    if (!blocks) return;
    // The registry is asked at the press, and again when the row is drawn, since the row's own
    // data doesn't tell whether the block still stands.
    if (BlockUserRegistry::IsBlocked(Data().userId)) {
        blocks->Unblock(Data().userId, IBlocks::Asks::No);
    } else {
        blocks->Block(Data(), IBlocks::Asks::No);
    }
}

void BlockUserCellView::RefreshCellView() {
    person->Show(Data().name, "", Data().profilePic);
    BadgeRegistry::Show(*officialAccount, Data().badge);
    bool isBlocked = BlockUserRegistry::IsBlocked(Data().userId);
    toggleText->text =
        MasterData::WorldLocalization::Get(isBlocked ? "QW_Button_RemoveBan" : "QW_Button_Ban");
}

}  // namespace QuveloWorld
