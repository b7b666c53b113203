/*
 * Runs the panel that makes a room: its map, rows, watching toggle and invited friends. `Show`
 * loads the saved setting into `setting_`, after which a change of map goes through `SetMap`, so
 * that slots, rows and toggle follow together. `history_` feeds the slots; `LastMap` fills it and
 * `ShowSlots` cuts it to fit. `Finish` checks the wishes, writes the rows back into `setting_` and
 * bundles all in a `NewRoom`, which `Make` passes on once the lobby allows entry.
 */
#include "module/app/world/lobby/WorldCreateRoomPopupController.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/world-network/lobby/LiveConfig.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/lobby/Lobby.h"
#include "module/app/world/people/WorldSelectInviteUsersPopupController.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldCreateRoomPopupController,
                 "QuveloWorld.WorldCreateRoomPopupController", choices, mapSlots, inviteCountText,
                 thumbnails)
ENGINE_COMPONENT(QuveloWorld::WorldRoomCreateMapSlot, "QuveloWorld.WorldRoomCreateMapSlot",
                 thumbnail, name, selection)
ENGINE_CALLS(QuveloWorld::WorldRoomCreateMapSlot, OnClick)
ENGINE_CALLS(QuveloWorld::WorldCreateRoomPopupController, PickMap, PickFriends, CreatePublicRoom,
             CreateSecretRoom)

namespace QuveloWorld {

using World::RoomCreateSetting;

namespace {
constexpr auto visited = MapInfoRegistry::DATA::VISITED;

/// Without a list of maps "map/Playground" is called "Playground".
std::string NameOf(const std::string& code) {
    Map map = MapInfoRegistry::Instance().GetMapInfo(code);
    // Without a slash `rfind` gives `npos`, and adding 1 wraps to 0, so the whole code is the
    // name.
    return map ? map->Name() : code.substr(code.rfind('/') + 1);
}

/// The service may tell later that it forbids that.
bool MayBeWatched(const std::string& code) {
    Map map = MapInfoRegistry::Instance().GetMapInfo(code);
    // An unknown map counts as watchable until the registry has it; `OnFrame` catches the change.
    return !map || !map->IsDisableSpectator();
}
}  // namespace

void WorldCreateRoomPopupController::Show(const std::string& presentMap, int32_t presentCapacity) {
    // Set before `SetMap`, because the rows fall back on this number when the map's options are
    // unknown.
    choices->usualCapacity = presentCapacity;
    setting_ = RoomCreateSetting::Get();
    mapSelectType_ = setting_.IsOfficial ? MapSelectType::Official : MapSelectType::Custom;
    choices->subject = setting_.SubjectIndex;
    choices->keywords = setting_.KeywordIndex;
    // Needs `setting_` loaded already, since the toggle is set from its `ObservationIndex`.
    SetMap(LastMap(presentMap));
    // Maps may have capacities of their own.
    choices->capacity = std::max(RoomCreateSetting::GetNewMaxUserIndex(setting_.MapCode), 0);
    choices->Refresh();
    // Where the user has been may come later. What he has chosen by then stays.
    MapInfoRegistry::Instance().LoadDatas({visited}).Then(*this, [this, presentMap](const auto&) {
        // Called even if the user has chosen, because it also refills `history_` with the visits
        // that have now arrived.
        std::string code = LastMap(presentMap);
        hasChosenMap_ || code == setting_.MapCode ? ShowSlots() : SetMap(code);
    });
}

// Prefers the map of the last saved setting if the registry knows it, then the first visited one,
// then the present map. Rebuilds `history_` on the way, so `ShowSlots` must follow.
std::string WorldCreateRoomPopupController::LastMap(const std::string& presentMap) {
    const auto& maps = MapInfoRegistry::Instance();
    history_.clear();
    for (const Map& map : maps.GetData(visited)) history_.push_back(map->MapCode);
    std::string made = RoomCreateSetting::Get().MapCode;
    if (maps.GetMapInfo(made)) return made;
    return history_.empty() ? presentMap : history_.front();
}

void WorldCreateRoomPopupController::ChooseMap(const std::string& code) {
    // Marks the choice as the user's, which keeps the late list of visits from replacing it.
    // `SetMap` alone leaves the mark unset.
    hasChosenMap_ = true;
    SetMap(code);
}

void WorldCreateRoomPopupController::SetMap(const std::string& code) {
    setting_.MapCode = code;
    ShowSlots();
    choices->SetMapCode(code);
    ShowWatching(MayBeWatched(code));
}

void WorldCreateRoomPopupController::ShowWatching(bool isAllowed) {
    isWatchingAllowed_ = isAllowed;
    choices->observation->interactable = isAllowed;
    // Starts from the saved setting, not from the toggle's last state, and is off wherever
    // watching is forbidden.
    choices->observation->SetOn(isAllowed &&
                                setting_.ObservationIndex == RoomCreateSetting::ALLOW_OBSERVER);
}

void WorldCreateRoomPopupController::ShowSlots() {
    const std::string& chosen = setting_.MapCode;
    // Cut first, then search: with three slots, visits A B C D and D chosen, the list becomes A B
    // C, then D A B C, and the slots show D A B. Searching first would find D and then cut it off.
    if (history_.size() > mapSlots.size()) history_.resize(mapSlots.size());
    if (std::ranges::find(history_, chosen) == history_.end())
        history_.insert(history_.begin(), chosen);
    for (size_t i = 0; i < mapSlots.size(); ++i) {
        mapSlots[i]->Object().SetActive(i < history_.size());
        if (i < history_.size()) mapSlots[i]->Show(history_[i], history_[i] == chosen);
    }
}

void WorldRoomCreateMapSlot::Show(const std::string& code, bool isSelected) {
    code_ = code;
    Map map = MapInfoRegistry::Instance().GetMapInfo(code);
    name->text = NameOf(code);
    ShowThumbnail(*thumbnail, map);
    selection->SetActive(isSelected);
}

void WorldRoomCreateMapSlot::OnClick() {
    // The slot has to lie beneath the popup in the scene, as the result is used unchecked.
    Object().GetAbove<WorldCreateRoomPopupController>()->ChooseMap(code_);
}

engine::Routine WorldCreateRoomPopupController::AskMap() {
    auto* popup = Create<WorldSelectMapPopupController>();
    if (!popup) co_return;
    popup->Show({mapSelectType_, {setting_.MapCode}}, false);
    auto choice = co_await popup->Ask();
    // A cancelled or empty answer leaves both the map and `mapSelectType_` as they were.
    if (!choice || choice->codes.empty()) co_return;
    mapSelectType_ = choice->type;
    ChooseMap(choice->codes.front());
}

engine::Routine WorldCreateRoomPopupController::AskFriends() {
    auto* popup = Create<WorldSelectInviteUsersPopupController>();
    if (!popup) co_return;
    popup->Show(invites_, InviteLimit());
    auto choice = co_await popup->Ask();
    // Cancelling keeps the friends invited so far.
    if (choice) invites_ = std::move(*choice);
    ShowFriends();
}

/// The capacity is the rows' to change.
void WorldCreateRoomPopupController::OnFrame() {
    bool isAllowed = MayBeWatched(setting_.MapCode);
    // Compared on each frame, because what the registry knows of the map can change without any
    // call to this panel.
    if (isAllowed != isWatchingAllowed_) ShowWatching(isAllowed);
    int limit = InviteLimit();
    // `exchange` stores the new limit and gives back the old, so the friends are redrawn only when
    // it changes.
    if (std::exchange(inviteLimit_, limit) != limit) ShowFriends();
}

void WorldCreateRoomPopupController::ShowFriends() {
    static const engine::Color usual = *engine::Color::Parse("#686C81");
    static const engine::Color tooMany = *engine::Color::Parse("#C92A51");
    int count = int(invites_.size());
    inviteCountText->text = engine::Format("{0}/{1}", count, InviteLimit());
    // A smaller capacity doesn't drop friends: the count turns to the other colour, and `Finish`
    // refuses until it fits.
    inviteCountText->color = count > InviteLimit() ? tooMany : usual;
    // There may be more friends than thumbnails; the rest appear only in the count.
    for (size_t i = 0; i < thumbnails.size(); ++i) {
        bool isInvited = i < invites_.size();
        thumbnails[i]->Object().SetActive(isInvited);
        if (isInvited) thumbnails[i]->Show("", "", invites_[i].profilePic);
    }
}

void WorldCreateRoomPopupController::Finish(WorldMapInfo::ENTER_ROOM_TYPE type) {
    Map map = MapInfoRegistry::Instance().GetMapInfo(setting_.MapCode);
    if (int(invites_.size()) > InviteLimit()) {
        WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT", .text = "QW_Lobby_Alert_InviteFriend"});
        return;
    }
    bool canBeWatched = choices->observation->isOn;
    bool isSecret = type == WorldMapInfo::ENTER_ROOM_TYPE::CREATE_SECRET_ROOM;
    // A secret room that others may watch is refused, except for power users.
    if (isSecret && canBeWatched &&
        !LiveConfig::current(QuveloRuntimeSettings::Active().worldAPIHost).IsPowerUser()) {
        WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT", .text = "QW_Popup_Private_Rejection"});
        return;
    }
    // A map the registry doesn't know is taken as official, and its `customMapId` stays empty.
    setting_.IsOfficial = !map || map->IsOfficial();
    setting_.SubjectIndex = choices->subject;
    setting_.KeywordIndex = choices->keywords;
    // The setting keeps the place among the map's capacities, while the room below gets the number
    // of people itself.
    setting_.MaxUserIndex = choices->capacity;
    setting_.ObservationIndex =
        canBeWatched ? RoomCreateSetting::ALLOW_OBSERVER : RoomCreateSetting::DISALLOW_OBSERVER;
    Start(Make({.room = {.type = type,
                         .maxUserCount = choices->MaxUserCount(),
                         // A room without a title is any that has a place, the present one say.
                         .roomTitle =
                             choices->Title().empty() ? NameOf(setting_.MapCode) : choices->Title(),
                         .tags = engine::Text::Join(choices->Tags(), " "),
                         .mapType = setting_.IsOfficial ? qwcommonpb::MapType_Enum_Official
                                                        : qwcommonpb::MapType_Enum_Custom,
                         .mapCode = setting_.MapCode,
                         .customMapId = map ? map->About().mapId : "",
                         .enableSpectator = canBeWatched,
                         .playType = qwcommonpb::RoomPlayType_Enum_Player},
                .setting = setting_,
                .isRecently = mapSelectType_ == MapSelectType::RecentlyVisit,
                .invites = invites_}));
}

// Takes the wish by value, since the routine may go on after `Finish` has returned and the panel's
// fields have changed.
engine::Routine WorldCreateRoomPopupController::Make(NewRoom wish) {
    // If entry is denied, nothing is chosen.
    if (co_await Lobby::CanEnter(wish.room.mapCode, wish.room.maxUserCount))
        Choose(std::move(wish));
}

}  // namespace QuveloWorld
