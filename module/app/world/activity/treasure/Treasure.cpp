/*
 * Looks after the treasure chests of a room: where they stand, how long they last and who digs
 * them up. Events from the room keep boxes_ up to date, and once the map is loaded Spawn turns
 * that list into visible chests, an announcement and a timer. A click sends a request to dig,
 * while the room reports each find as an event of its own; digging_, found_ and doubtful_ bring
 * the two together so that a find of one's own is taken once. A round ends in EndSpawn, when the
 * time is up, the last chest is gone or a new round begins.
 */
#include "module/app/world/activity/treasure/Treasure.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/master-data/Backgrounds.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world/activity/treasure/WorldTreasureObjectArea.h"
#include "module/app/world/item/WorldGetItemPopup.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Treasure, "QuveloWorld.Treasure", isTreasureSpawn, treasureCount)

namespace QuveloWorld {

using MasterData::WorldLocalization;

namespace {

/// The last seconds, in which chests tell that they will be gone.
constexpr double warning = 10;

void AddLine(std::string text) {
    // Without a chat log in the room the line is dropped.
    if (auto* log = RoomController::Find<IChatLog>()) {
        log->AddMessage({.type = ChatLogLine::Type::System,
                         .colorType = ChatLogLine::MessageColor::Treasure,
                         .message = std::move(text)});
    }
}

}  // namespace

std::string Treasure::treasureBoxName() {
    auto* map = RoomController::Find<IWorldMap>();
    const auto* loader = map ? map->mapLoader() : nullptr;
    // Without a map or its loader the name is empty; if no group comes back, the default name is
    // used.
    std::string group = MasterData::Background::GetTreasureGroup(loader ? loader->mapName() : "");
    return WorldLocalization::Get(group.empty() ? "QW_TreasureBoxName_Default" : group);
}

void Treasure::AddToLog(const std::string& user, const std::string& item, int64_t count) {
    AddLine(WorldLocalization::Get("QW_ChattingLog_GetItem_TreasureChest", GetUserName(user), item,
                                   count, treasureBoxName()));
}

void Treasure::Init() {
    if (!Dispatcher()) return;
    // The list is only stored here. OnMapLoaded or the next spawn event puts the chests in place.
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (room) boxes_ = room->treasurespawn();
    });
    Channel<World::SpawnTreasureEvent>()->handler.Add(
        *this, [this](const std::string&, const qwcommonpb::TreasureBoxes* boxes) {
            if (boxes) boxes_ = *boxes;
            // Before the map is there the list just waits in boxes_, and OnMapLoaded makes up for
            // it.
            if (boxes && hasMap_) Spawn();
        });
    Channel<World::DigTreasureEvent>()->handler.Add(
        *this, [this](const std::string& user, int32_t index, const qwpb::StackableItem& item) {
            OnDigTreasure(user, index, item);
        });
}

void Treasure::OnMapLoaded() {
    hasMap_ = true;
    Spawn();
}

// --- They turn up, and vanish ----------------------------------------------------------------------

void Treasure::Spawn() {
    // The timer of the round before has to stop first, or it would clear away the new chests.
    // EndSpawn doesn't stop it.
    timeout_.Stop();
    EndSpawn();
    // Comes before the check of the time, so that an empty or expired list still clears the places
    // of the last round.
    PlaceBoxes();
    double remaining = boxes_.timeexpire() - Misc::ServerTime();
    if (boxes_.boxes().empty() || remaining <= 0) return;
    // The room tells of the same ones again to who comes back after an outage.
    if (std::exchange(announced_, boxes_.timeexpire()) != boxes_.timeexpire()) {
        std::string text =
            WorldLocalization::Get("QW_System_GetItem_TreasureChest", treasureBoxName());
        AddLine(text);
        announcement_ = Start(Announce(text));
    }
    if (isTreasureSpawn) isTreasureSpawn->SetValue(true);
    if (treasureCount) treasureCount->SetValue(std::to_string(boxes_.boxes_size()));
    timeout_ = Start(TimeoutTreasure(remaining));
}

engine::Routine Treasure::Announce(std::string text) {
    // The steps wait for each other: first the notice, then the popup once the notice is gone and
    // the screen is quiet. EndSpawn can stop the routine at any of these waits, and it also takes
    // care of the popup.
    co_await engine::Until(FreeScreen::IsQuiet);
    WorldNotice::Show(std::move(text));
    popup_ = WorldTreasurePopup::Create(treasureBoxName());
    if (!popup_) co_return;
    auto* icon = popup_->Object().GetBelow<TreasureBoxIconSetter>(true);
    // The result is ignored on purpose, as the popup is shown even if its icon fails to load.
    if (icon) std::ignore = co_await icon->Load();
    // They stand in the same place.
    co_await engine::While([] { return WorldBasePopup::FindActive<WorldNotice>() != nullptr; });
    co_await engine::Until(FreeScreen::IsQuiet);
    // The popup may have been destroyed during the waits, so it is checked anew after them.
    if (popup_) popup_->Open(5);
    // Whoever begins something meanwhile needs the place.
    co_await engine::While([this] { return popup_ && !FreeScreen::IsTaken(&popup_->Object()); });
    if (popup_) popup_->Close();
}

void Treasure::PlaceBoxes() const {
    // All places are cleared first, so a chest that is missing from the new list doesn't stay
    // behind.
    for (auto* place : WorldTreasureObjectArea::All()) place->SetActive(false);
    if (boxes_.timeexpire() <= Misc::ServerTime()) return;
    for (const qwcommonpb::BoxPos& box : boxes_.boxes()) {
        auto* place = WorldTreasureObjectArea::Get(box.pos());
        // A position that has no place on this map is skipped.
        if (!place) continue;
        place->SetActive(true, box.box());
        place->PlayParticle("FX_TreasureBox_SpawnIn");
    }
}

engine::Routine Treasure::TimeoutTreasure(double remaining) {
    // With 60 seconds left the warning comes after 50 and the chests vanish 10 later.
    co_await engine::RealSeconds(remaining - warning);
    for (auto* place : WorldTreasureObjectArea::All()) {
        // Chests that were dug up in the meantime are no longer active and get no effect.
        if (place->isActivated()) place->PlayParticle("FX_TreasureBox_SpawnOut_10s");
    }
    // Who comes in these last seconds has fewer.
    co_await engine::RealSeconds(std::min(remaining, warning));
    for (auto* place : WorldTreasureObjectArea::All()) {
        if (!place->isActivated()) continue;
        place->SetActive(false);
        place->PlayParticle("FX_TreasureBox_SpawnOut");
    }
    // EndSpawn leaves timeout_ alone, so this routine doesn't stop itself.
    EndSpawn();
}

void Treasure::EndSpawn() {
    if (isTreasureSpawn) isTreasureSpawn->SetValue(false);
    announcement_.Stop();
    if (popup_ && popup_->isClosed()) {
        // It was still to come.
        Destroy(popup_->Object());
    } else if (popup_) {
        popup_->Close();
    }
    // Cleared so that a second call, as when the timer runs out after the last chest was found,
    // finds nothing to close.
    popup_ = nullptr;
}

// --- Somebody has found one ------------------------------------------------------------------------

void Treasure::OnClickTreasure(int index) {
    // A new attempt ends the doubt about an earlier one; while a request is still running, the
    // doubt is kept.
    if (!digging_.Running()) doubtful_ = -1;
    digging_.Ask([index] { return World::DigTreasureEvent::Send(index); },
                 [this](const qwpb::ResDigTreasure& told) { Take(Reward::Of(told.item())); },
                 [this, index](const engine::RpcStatus& status, const std::string& label) {
                     // The room has already reported this find as one's own while the request ran,
                     // so it counts although the request failed.
                     if (found_) return Take(*found_);
                     // OnDigTreasure removes a chest from the list as soon as somebody has dug it
                     // up, so a missing index means that it is gone.
                     bool isTaken = std::ranges::none_of(
                         boxes_.boxes(), [index](const auto& box) { return box.pos() == index; });
                     // A lost request may still have reached the server. The index is remembered,
                     // so that a later event for this chest can bring the reward.
                     if (IsLost(status)) doubtful_ = index;
                     if (IsLost(status) || !isTaken) return OnRpcException()(status, label);
                     WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Treasure_Taken");
                 });
}

void Treasure::Take(const Reward& found) {
    // Has to come before the reset, since `found` may refer to the very value in found_.
    found.Take();
    found_.reset();
    doubtful_ = -1;
    CheckQuests("opentreasurebox");
}

void Treasure::OnDigTreasure(const std::string& user, int index, const qwpb::StackableItem& item) {
    auto& boxes = *boxes_.mutable_boxes();
    auto found = std::ranges::find(boxes, index, &qwcommonpb::BoxPos::pos);
    // Done even without a map, so that a chest already dug up isn't placed when the map loads
    // later.
    if (found != boxes.end()) boxes.erase(found);
    if (!hasMap_) return;
    if (auto* place = WorldTreasureObjectArea::Get(index)) {
        place->SetActive(false);
        place->PlayParticle("FX_TreasureBox_SpawnOut");
    }
    qwpb::InventoryItem content;
    *content.mutable_changed() = item;
    Reward reward = Reward::Of(content);
    if (Account::IsMe(user)) {
        // While the request runs the find is only put aside: its answer takes the reward and
        // clears found_, or its failure falls back on found_. Once it has been answered, doubtful_
        // is -1 and the event gives nothing more, so the reward isn't taken twice.
        if (digging_.Running()) {
            found_ = reward;
        } else if (doubtful_ == index) {
            Take(reward);
        }
    }
    // The description arrives later, so user and count are copied for it. Everybody's finds go to
    // the chat log, but the popup is for one's own. If it fails, there is neither, just a warning.
    reward.Describe(texts).Then(
        *this, [user, count = item.count()](const engine::Result<Reward::View>& view) {
            if (!view) return Debug::LogWarning(view.Error().text);
            if (Account::IsMe(user)) WorldGetItemPopup::Show(*view);
            AddToLog(user, view->name, count);
        });
    // Counts the places still active after this one was cleared: of 3 chests 2 are left. At 0 the
    // round ends before its time.
    auto left = std::ranges::count_if(WorldTreasureObjectArea::All(),
                                      &WorldTreasureObjectArea::isActivated);
    if (treasureCount) treasureCount->SetValue(std::to_string(left));
    if (left == 0) EndSpawn();
}

}  // namespace QuveloWorld
