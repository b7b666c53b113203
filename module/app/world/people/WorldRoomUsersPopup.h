#pragma once

#include "engine/ui/Button.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/OneCall.h"
#include "module/app/user/FollowToggle.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// Who plays and who watches in this room. The user stands first, and can change sides as long as there is a place.
class WorldRoomUsersPopup : public WorldBasePopup {
public:
    engine::Ref<WorldList> list;
    engine::Ref<engine::Toggle> players, observers;
    engine::Ref<engine::Label> playerCount, observerCount;
    engine::Ref<engine::SceneObject> changePlayType;
    engine::Ref<engine::Label> textChangePlayType;

    /// Opens it, or closes the open one.
    static void Toggle();
    /// To the side that is shown.
    void ChangePlayType();
    void OnStart() override;

private:
    IRoomUsers::PlayType Page() const;
    bool CanChange(const IRoomUsers& users) const;
    void Refresh();

    VezeZurozu::Net::OneCall call_;
};

class WorldRoomUserCellView : public Quvelo::UI::CollectionViewCellOf<WorldRoomUser> {
public:
    engine::Ref<PersonView> person;
    engine::Ref<engine::Graphic> badge;
    engine::Ref<engine::SceneObject> ownerMark, block;
    engine::Ref<engine::SceneObject> observe;
    engine::Ref<FollowToggle> follow;

    /// Shows who it is.
    void OnClickInfo();
    void OnClickObserve();
    void OnCreate() override;
    void RefreshCellView() override;
};

}  // namespace QuveloWorld
