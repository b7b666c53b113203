#pragma once

#include "engine/ui/Picture.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/app/master-data/RoomSetting.h"
#include "module/app/world-network/lobby/WorldEntry.h"
#include "module/app/world/lobby/RoomChoices.h"
#include "module/app/world/lobby/WorldSelectMapPopupController.h"
#include "module/app/world/screen/PopupWidgets.h"

namespace QuveloWorld {

/// A room to be made.
struct NewRoom {
    WorldMapInfo room;
    /// How it was made, to be kept when it is.
    World::RoomCreateSetting setting;
    bool isRecently = false;
    /// Who is asked to come, once the user is there.
    std::vector<QuveloFollowUser> invites;
};

/// A map that the user has been to lately.
class WorldRoomCreateMapSlot : public engine::Component {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::Label> name;
    engine::Ref<engine::SceneObject> selection;

    void Show(const std::string& code, bool isSelected);
    void OnClick();
    const std::string& Code() const { return code_; }

private:
    std::string code_;
};

class WorldCreateRoomPopupController : public WorldPopupOf<NewRoom> {
public:
    engine::Ref<RoomChoices> choices;
    std::vector<engine::Ref<WorldRoomCreateMapSlot>> mapSlots;
    /// So many of so many, and the first of them.
    engine::Ref<engine::Label> inviteCountText;
    std::vector<engine::Ref<PersonView>> thumbnails;

    /// As the last one was made. Without a map of that time it is where the user has been last, else the present
    /// room's, which has so many places.
    void Show(const std::string& presentMap, int32_t presentCapacity = 0);
    void ChooseMap(const std::string& code);
    void PickMap() { Start(AskMap()); }
    void PickFriends() { Start(AskFriends()); }
    void OnFrame() override;
    void CreatePublicRoom() { Finish(WorldMapInfo::ENTER_ROOM_TYPE::CREATE_PUBLIC_ROOM); }
    void CreateSecretRoom() { Finish(WorldMapInfo::ENTER_ROOM_TYPE::CREATE_SECRET_ROOM); }

private:
    /// The one to begin with. Also reads where the user has been.
    std::string LastMap(const std::string& presentMap);
    void SetMap(const std::string& code);
    void ShowWatching(bool isAllowed);
    void ShowSlots();
    engine::Routine AskMap();
    engine::Routine AskFriends();
    void ShowFriends();
    /// The user takes a place, too.
    int InviteLimit() const { return std::max(choices->MaxUserCount() - 1, 0); }
    void Finish(WorldMapInfo::ENTER_ROOM_TYPE type);
    /// Whoever minds something about it can still change it here.
    engine::Routine Make(NewRoom wish);

    World::RoomCreateSetting setting_;
    /// What the slots show, the newest first.
    std::vector<std::string> history_;
    std::vector<QuveloFollowUser> invites_;
    int inviteLimit_ = -1;
    bool hasChosenMap_ = false;
    bool isWatchingAllowed_ = true;
    MapSelectType mapSelectType_ = MapSelectType::Official;
};

}  // namespace QuveloWorld
