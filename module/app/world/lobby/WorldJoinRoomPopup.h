#pragma once

#include "module/app/master-data/TempDivisionInfo.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// How the user comes into a room.
enum class JoinWay : uint8_t { Play, Watch };

struct JoinChoice {
    JoinWay way{};
    /// As the service told of it last.
    World::TempDivisionInfo room;
};

/// One room: what it is about, whose it is, how many are there.
class WorldJoinRoomPopup : public WorldPopupOf<JoinChoice> {
public:
    engine::Ref<engine::Label> subjectTitleLabel;
    engine::Ref<engine::Label> keywordLabel;
    engine::Ref<engine::Label> playerNumLabel;
    engine::Ref<engine::Label> observerNumLabel;
    engine::Ref<PersonView> owner;
    engine::Ref<engine::SceneObject> observationButton;

    void Show(const World::TempDivisionInfo& room);
    void OnConfirm() override { Choose({JoinWay::Play, room_}); }
    void OnClickObserveRoom() { Choose({JoinWay::Watch, room_}); }
    void OnClickRefresh();

private:
    engine::Routine SetRoomOwnerInfo(std::string userId);
    engine::Routine TellThatItIsGone();

    World::TempDivisionInfo room_;
    bool isAsking_ = false;
};

}  // namespace QuveloWorld
