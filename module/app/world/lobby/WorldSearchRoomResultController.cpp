/*
 * Lists the rooms that match a search and lets the user take one. Each load empties the list, asks
 * for the rooms, adds their maps, shows them, and only then asks for the owners that aren't known
 * yet. Owners are kept in owners_ across refreshes; the cells look them up through the popup above
 * them, so a refresh of the list is enough to make late names appear.
 */
#include "module/app/world/lobby/WorldSearchRoomResultController.h"

#include <set>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.API/WorldRoutes.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/people/BadgeRegistry.h"

ENGINE_COMPONENT(QuveloWorld::WorldSearchRoomResultController,
                 "QuveloWorld.WorldSearchRoomResultController", list)
ENGINE_CALLS(QuveloWorld::WorldSearchRoomResultController, OnClickRefresh)
ENGINE_COMPONENT(QuveloWorld::WorldRoomCellView, "QuveloWorld.WorldRoomCellView", mapThumb,
                 roomTitleLabel, tagsLabel, playerNumLabel, observerRoot, observerCount, ownerThumb,
                 ownerName, iconOfficial)

namespace QuveloWorld {

using World::TempDivisionInfos;

namespace {

/// Where the user has been: of both kinds.
constexpr int32_t mapTypes[] = {qwcommonpb::MapType_Enum_Official, qwcommonpb::MapType_Enum_Custom,
                                qwcommonpb::MapType_Enum_NoneType};

}  // namespace

void WorldSearchRoomResultController::Show(RoomSearch search) {
    search_ = std::move(search);
    OnClickRefresh();
}

void WorldSearchRoomResultController::OnClickRefresh() {
    // A former load may still be waiting for its answer; left running, it could put its older
    // rooms over the new ones.
    loading_.Stop();
    loading_ = engine::Dispatcher::Start(Load(), *this);
}

engine::Routine WorldSearchRoomResultController::Load() {
    using Quvelo::Services::QuveloServiceManager::SearchRoom;
    Tell(Arrival::Waits);
    list->Show(std::vector<WorldRoomMapInfo>());
    // The map type picks its entry from mapTypes, whose order therefore has to be that of
    // MapSelectType.
    auto answer = co_await SearchRoom<TempDivisionInfos>(
        NativePreference::GetString(World::StringKey::CURRENT_ROOM_ID), search_.maxUserCount,
        mapTypes[size_t(search_.maps.type)],
        int32_t(search_.watches ? qwcommonpb::RoomPlayType_Enum_Spectator
                                : qwcommonpb::RoomPlayType_Enum_Player),
        search_.maps.codes, search_.tags, search_.title);
    auto found = answer.isSuccess() ? answer.Value() : nullptr;
    // A failed request goes on with no rooms, so both cases take the same path; only found tells
    // them apart for the message below. No rooms in a good answer is HasCome, not HasFailed.
    auto rooms = found ? found->rooms : std::vector<TempDivisionInfo>();
    auto shown = co_await MapInfoRegistry::Instance().LoadRoomMapInfo(std::move(rooms));
    Tell(found ? Arrival::HasCome : Arrival::HasFailed);
    // A set, as one owner may have several rooms: three rooms of two unknown owners ask for two
    // ids. It has to be filled before shown is moved into the list.
    std::set<std::string> owners;
    for (const auto& [room, map] : shown) {
        if (!room.owner.empty() && !Owner(room.owner)) owners.insert(room.owner);
    }
    list->Show(std::move(shown));
    if (!owners.empty()) co_await AskForOwners({owners.begin(), owners.end()});
}

engine::Routine WorldSearchRoomResultController::AskForOwners(std::vector<std::string> userIds) {
    auto answer = co_await Quvelo::Services::QuveloServiceManager::GetUsersInfo(std::move(userIds));
    auto found = answer.isSuccess() ? answer.Value() : nullptr;
    // The rooms stay in the list without owners. Their ids are still missing from owners_, so the
    // next load asks for them again.
    if (!found) co_return;
    // The cast alone moves nothing, so userId is still whole when it serves as the key; the user
    // is moved by the assignment after that.
    for (QuveloSimpleUserInfo& user : found->users) owners_[user.userId] = std::move(user);
    list->Refresh();
}

const QuveloSimpleUserInfo* WorldSearchRoomResultController::Owner(
    const std::string& userId) const {
    auto found = owners_.find(userId);
    return found == owners_.end() ? nullptr : &found->second;
}

void WorldSearchRoomResultController::Tell(Arrival arrival) {
    list->empty->Get<WhyEmpty>()->Tell(arrival, "QW_Lobby_Filter_NoResult",
                                       [this] { OnClickRefresh(); });
}

// --- A room ----------------------------------------------------------------------------------------

std::string WorldRoomCellView::GetTagString(const std::vector<std::string>& tags) {
    std::string text;
    for (const std::string& tag : tags) {
        // Tags "a", "" and "b" give " # a # b". The leading space lets the text follow a map's
        // name directly; no tags give "".
        if (!tag.empty()) text += " # " + tag;
    }
    return text;
}

void WorldRoomCellView::RefreshCellView() {
    const TempDivisionInfo& room = Data().roomInfo;
    const Map& map = Data().mapInfo;
    roomTitleLabel->text = room.title;
    tagsLabel->text = (map ? map->Name() : "") + GetTagString(room.tags);
    playerNumLabel->text = engine::Format("{0}/{1}", room.playerCount, room.maxUserCount);
    playerNumLabel->color = *engine::Color::Parse(room.IsFull() ? "#C92A51" : "#2A2D3E");
    ShowThumbnail(*mapThumb, map);
    observerRoot->SetActive(room.enableSpectator);
    observerCount->text = std::to_string(room.spectatorCount);
    // Without the popup above, or before the owner is known, ShowOwner gets null; the list's
    // refresh after AskForOwners brings the cell here again.
    auto* popup = Object().GetAbove<WorldSearchRoomResultController>();
    ShowOwner(popup ? popup->Owner(room.owner) : nullptr);
}

void WorldRoomCellView::ShowOwner(const QuveloSimpleUserInfo* owner) const {
    // Each widget is set without an owner, too, so that a cell filled again for another room shows
    // nothing of the former owner.
    ownerThumb->Object().SetActive(owner != nullptr);
    ownerName->text = owner ? owner->name : "";
    VezeZurozu::Net::Extensions::ShowPictureOf(*ownerThumb, owner ? owner->profilePic : "");
    auto account = owner ? owner->OfficialAccountInfo() : std::nullopt;
    BadgeRegistry::Show(*iconOfficial, account ? account->Badge() : "");
}

void WorldRoomCellView::OnClick(const engine::PointerEvent&) {
    if (auto* popup = Object().GetAbove<WorldSearchRoomResultController>()) {
        popup->Take(Data().roomInfo);
    }
}

}  // namespace QuveloWorld
