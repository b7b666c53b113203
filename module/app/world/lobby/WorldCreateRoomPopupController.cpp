#include "module/app/world/lobby/WorldCreateRoomPopupController.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/world-network/lobby/LiveConfig.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldCreateRoomPopupController,
                 "QuveloWorld.WorldCreateRoomPopupController", choices, mapText)
ENGINE_CALLS(QuveloWorld::WorldCreateRoomPopupController, PickMap, CreatePublicRoom,
             CreateSecretRoom)

namespace QuveloWorld {

using World::RoomCreateSetting;

void WorldCreateRoomPopupController::Show(const std::string& presentMap) {
    setting_ = RoomCreateSetting::Get();
    mapSelectType_ = setting_.IsOfficial ? MapSelectType::Official : MapSelectType::Custom;
    choices->subject = setting_.SubjectIndex;
    choices->keywords = setting_.KeywordIndex;
    choices->capacity = setting_.MaxUserIndex;
    const auto& maps = MapInfoRegistry::Instance();
    SetMap(maps.GetMapInfo(setting_.MapCode) ? setting_.MapCode : presentMap);
}

void WorldCreateRoomPopupController::SetMap(const std::string& code) {
    setting_.MapCode = code;
    Map map = MapInfoRegistry::Instance().GetMapInfo(code);
    mapText->text = map ? map->Name() : "–";
    choices->SetMapCode(code);
    bool canBeWatched = !map || !map->IsDisableSpectator();
    choices->observation->interactable = canBeWatched;
    choices->observation->SetOn(canBeWatched &&
                                setting_.ObservationIndex == RoomCreateSetting::ALLOW_OBSERVER);
}

engine::Routine WorldCreateRoomPopupController::AskMap() {
    auto* popup = Create<WorldSelectMapPopupController>();
    if (!popup) co_return;
    popup->Show({mapSelectType_, {setting_.MapCode}}, false);
    auto choice = co_await popup->Ask();
    if (!choice || choice->codes.empty()) co_return;
    mapSelectType_ = choice->type;
    SetMap(choice->codes.front());
}

void WorldCreateRoomPopupController::Finish(WorldMapInfo::ENTER_ROOM_TYPE type) {
    Map map = MapInfoRegistry::Instance().GetMapInfo(setting_.MapCode);
    bool canBeWatched = choices->observation->isOn;
    bool isSecret = type == WorldMapInfo::ENTER_ROOM_TYPE::CREATE_SECRET_ROOM;
    if (isSecret && canBeWatched &&
        !LiveConfig::current(QuveloRuntimeSettings::Active().worldAPIHost).IsPowerUser()) {
        WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT", .text = "QW_Popup_Private_Rejection"});
        return;
    }
    setting_.IsOfficial = !map || map->IsOfficial();
    setting_.SubjectIndex = choices->subject;
    setting_.KeywordIndex = choices->keywords;
    setting_.MaxUserIndex = choices->capacity;
    setting_.ObservationIndex =
        canBeWatched ? RoomCreateSetting::ALLOW_OBSERVER : RoomCreateSetting::DISALLOW_OBSERVER;
    Choose({.room = {.type = type,
                     .maxUserCount = choices->MaxUserCount(),
                     .roomTitle = choices->Title(),
                     .tags = engine::Text::Join(choices->Tags(), " "),
                     .mapType = setting_.IsOfficial ? qwcommonpb::MapType_Enum_Official
                                                    : qwcommonpb::MapType_Enum_Custom,
                     .mapCode = setting_.MapCode,
                     .customMapId = map ? map->About().mapId : "",
                     .enableSpectator = canBeWatched,
                     .playType = qwcommonpb::RoomPlayType_Enum_Player},
            .setting = setting_,
            .isRecently = mapSelectType_ == MapSelectType::RecentlyVisit});
}

}  // namespace QuveloWorld
