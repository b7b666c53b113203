/*
 * Shows one room with its players, watchers and owner, and answers with that room and the way into
 * it, to play or to watch. Show fills the labels at once from the data it is given, while the
 * owner's name and picture come later through a request of their own. A refresh asks the service
 * for the same room again and either runs Show with the new data or tells that the room is gone
 * and cancels the popup.
 */
#include "module/app/world/lobby/WorldJoinRoomPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/WorldRoutes.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/lobby/WorldSearchRoomResultController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldJoinRoomPopup, "QuveloWorld.WorldJoinRoomPopup",
                 subjectTitleLabel, keywordLabel, playerNumLabel, observerNumLabel, owner,
                 observationButton)
ENGINE_CALLS(QuveloWorld::WorldJoinRoomPopup, OnClickObserveRoom, OnClickRefresh)

namespace QuveloWorld {

using MasterData::WorldLocalization;

void WorldJoinRoomPopup::Show(const World::TempDivisionInfo& room) {
    room_ = room;
    Map map = MapInfoRegistry::Instance().GetMapInfo(room.mapCode);
    subjectTitleLabel->text = room.title;
    // The map can be null for this code; the tags then stand alone.
    keywordLabel->text = (map ? map->Name() : "") + WorldRoomCellView::GetTagString(room.tags);
    playerNumLabel->text =
        WorldLocalization::Get("QW_Lobby_RoomPopup_Players", room.playerCount, room.maxUserCount);
    bool canBeWatched = room.IsEnableObservation();
    observationButton->SetActive(canBeWatched);
    observerNumLabel->text =
        canBeWatched ? WorldLocalization::Get("QW_Alert_Observer_Count", room.spectatorCount) : "";
    bool hasPlace = room.spectatorCount < room.maxSpectatorCount;
    observerNumLabel->color = *engine::Color::Parse(hasPlace ? "#2A2D3E" : "#C92A51");
    // Hidden until the answer is there, so that after a refresh no former owner stands beside the
    // new data.
    owner->Object().SetActive(false);
    if (!room.owner.empty()) engine::Dispatcher::Start(SetRoomOwnerInfo(room.owner), *this);
}

void WorldJoinRoomPopup::OnClickRefresh() {
    if (std::exchange(isAsking_, true)) return;
    Quvelo::Services::QuveloServiceManager::SearchRoom<World::TempDivisionInfos>(room_.id).Then(
        *this, [this](const auto& answer) {
            // Cleared before any of the returns below, else one failed request would block the
            // button for good.
            isAsking_ = false;
            auto found = answer.isSuccess() ? answer.Value() : nullptr;
            if (!found) return WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_NETWORK");
            // The answer is a list, so the room is looked up by its id. A list without it means
            // that the room is gone, while a failed request above leaves the popup as it was.
            auto room = std::ranges::find(found->rooms, room_.id, &World::TempDivisionInfo::id);
            if (room == found->rooms.end()) {
                Start(TellThatItIsGone());
            } else {
                Show(*room);
            }
        });
}

engine::Routine WorldJoinRoomPopup::TellThatItIsGone() {
    co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT", .text = "QW_Lobby_RoomPopup_DisableAlert"});
    OnCancel();
}

engine::Routine WorldJoinRoomPopup::SetRoomOwnerInfo(std::string userId) {
    auto answer =
        co_await Quvelo::Services::QuveloServiceManager::GetUsersInfo(std::vector{userId});
    auto users = answer.isSuccess() ? answer.Value() : nullptr;
    // Anything but exactly one user leaves the owner hidden, as Show has left it.
    if (!users || users->users.size() != 1) co_return;
    const auto& user = users->users.front();
    owner->Object().SetActive(true);
    owner->Show(user.name, WorldLocalization::Get("QW_Lobby_RoomPopup_Owner"), user.profilePic);
}

}  // namespace QuveloWorld
