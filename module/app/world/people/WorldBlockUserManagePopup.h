#pragma once

#include "engine/ui/Label.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// Whom the user blocks. Who is unblocked here stays in the list until it closes, and can be blocked again.
class WorldBlockUserManagePopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> blockUserCountText;
    engine::Ref<WorldList> list;

    static void Show();
    void OnStart() override;

private:
    void Refresh();
};

class BlockUserCellView : public Quvelo::UI::CollectionViewCellOf<VezeZurozu::Net::BlockedUser> {
public:
    engine::Ref<PersonView> person;
    engine::Ref<engine::Graphic> officialAccount;
    engine::Ref<engine::Label> toggleText;

    void OnClickBlockToggle();
    void RefreshCellView() override;
};

}  // namespace QuveloWorld
