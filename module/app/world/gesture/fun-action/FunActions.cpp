/*
 * Plays small shows over players' heads and keeps the room in step. The user's own go from Play to
 * Add, which draws the number, shows the object and broadcasts name and value. Those of others
 * arrive in OnBroadcast, which filters and delays them before Add shows the same value. Both share
 * shows_, with one entry for each sender, and end in Tell, which writes the result into a chat.
 * Entering or leaving a private talk clears all shows.
 */
#include "module/app/world/gesture/fun-action/FunActions.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/BroadcastEvent.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/camera/CameraView.h"
#include "module/app/world/camera/SelfView.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/chat/PrivateChat.h"
#include "module/app/world/movement/PlayerListeners.h"
#include "module/app/world/room/IOneToOne.h"

ENGINE_ENUM(QuveloWorld::FUN_ACTION, SLOT1, SLOT2, SLOT3, COUNTBOMB3, COUNTBOMB5, COUNTBOMB10,
            COUNTBOMB60)
ENGINE_COMPONENT(QuveloWorld::FunActions, "QuveloWorld.FunActions")

namespace QuveloWorld {

using MasterData::WorldLocalization;

namespace {

constexpr const char* broadcastKey = "FUNACTION";
constexpr const char* slotLine = "QW_ChattingLog_Play_2_System";
constexpr const char* bombLine = "QW_ChattingLog_Play_3_System";
constexpr const char* slot = "Item/slot";
constexpr const char* bomb = "Item/countbomb";

using enum FUN_ACTION;
// The last number is the highest value for a slot and the seconds for a bomb. It is only used for
// the line in the chat; the rolling and counting go by the slots and totalCount of the object
// itself.
constexpr FunActions::Row rows[] = {
    {SLOT1, "FunAction/Slot_1", slot, "QW_FunAction_Slot_1", slotLine, 9},
    {SLOT2, "FunAction/Slot_2", slot, "QW_FunAction_Slot_2", slotLine, 99},
    {SLOT3, "FunAction/Slot_3", slot, "QW_FunAction_Slot_3", slotLine, 999},
    {COUNTBOMB3, "FunAction/CountBomb_3s", bomb, "QW_FunAction_Bomb_3", bombLine, 3},
    {COUNTBOMB5, "FunAction/CountBomb_5s", bomb, "QW_FunAction_Bomb_5", bombLine, 5},
    {COUNTBOMB10, "FunAction/CountBomb_10s", bomb, "QW_FunAction_Bomb_10", bombLine, 10},
    {COUNTBOMB60, "FunAction/CountBomb_60s", bomb, "QW_FunAction_Bomb_60", bombLine, 60}};

// The name has to match the enum's exactly, letter case included. Null for an unknown one, which
// can come from another player.
const FunActions::Row* Find(const std::string& name) {
    const auto* row = std::ranges::find(
        rows, name, [](const FunActions::Row& each) { return engine::EnumName(each.action); });
    return row == std::end(rows) ? nullptr : row;
}

}  // namespace

std::span<const FunActions::Row> FunActions::Rows() { return rows; }

bool FunActions::IsKnown(const std::string& key) { return QuveloWorld::Find(key) != nullptr; }

std::string FunActions::Picture(const std::string& key) {
    const Row* row = QuveloWorld::Find(key);
    return row ? row->picture : "";
}

void FunActions::Init() {
    // Runs when a talk begins and when it ends, as the shows of one side have no place on the
    // other.
    engine::Watch(
        *this, [] { return WorldFlags::Is(isOneToOne); }, [this](bool) { HideAll(); },
        engine::First::Skip);
    auto* room = Channel<World::BroadcastEvent>();
    if (!room) return;
    room->Key(broadcastKey)
        .Add(*this, [this](const std::string& sender, DataBuilder& data, double /*sent*/) {
            // Read in the order in which Add writes them: name, then value.
            std::string name = data.GetString();
            int value = data.GetInt();
            OnBroadcast(sender, name, value);
        });
}

void FunActions::OnPlayerReset(PlayerInfo& player) {
    auto show = shows_.extract(player.userId);
    if (show && show.mapped().object) engine::Destroy(show.mapped().object->Object());
}

void FunActions::HideAll() {
    // The map is emptied first and the loop works on the old entries, so nothing done on the way
    // can disturb it. Delayed shows are ended too, or they would appear after the change.
    for (auto& [sender, show] : std::exchange(shows_, {})) {
        show.next.End();
        if (show.object) engine::Destroy(show.object->Object());
    }
}

void FunActions::Play(const std::string& key) {
    auto* room = VezeZurozu::Net::RoomController::Find<FunActions>();
    const Row* row = QuveloWorld::Find(key);
    if (!room || !row) return;
    // Makes an empty entry for a user who hasn't played yet; its object is null and its began is
    // 0.
    const Show& present = room->shows_[Account::id()];
    // A bomb that ticks can't be put out.
    if (present.object && dynamic_cast<CountBomb*>(present.object.Get())) return;
    // -1 lets the object draw the number.
    room->Add(Account::id(), *row, -1);
}

void FunActions::OnBroadcast(const std::string& sender, const std::string& name, int value) {
    const Row* row = QuveloWorld::Find(name);
    // The user's own broadcasts are dropped because Play has shown them already. A negative value
    // is dropped as well, since Add would take it as a wish to draw one.
    if (!row || value < 0 || Account::IsMe(sender) || !IsSeen(sender)) return;
    // One a second; of several the last one counts, as for who sent them.
    constexpr double pause = 1;
    Show& show = shows_[sender];
    show.next.End();
    // With a show begun at 10.0 and the clock at 10.4, the next waits 0.6 seconds. A new entry has
    // began 0, so it waits only while the clock is below 1.
    double wait = show.began + pause - engine::Time::Real();
    if (wait <= 0) return Add(sender, *row, value);
    // Goes through OnBroadcast again rather than to Add, so that IsSeen is asked anew: a private
    // talk may have begun meanwhile.
    show.next = engine::After(*this, wait, [=, this] { OnBroadcast(sender, name, value); });
}

bool FunActions::IsSeen(const std::string& sender) const {
    if (WorldFlags::Is(isOneToOne)) {
        auto* talk = Find<IOneToOne>();
        // Ids are compared without regard to letter case.
        return talk && engine::Text::Equal(talk->Partner(), sender, engine::LetterCase::Any);
    }
    auto* status = WorldPlayerRegistry::Get<ChangeStatusListener>(sender);
    // A sender whose status isn't known is shown.
    return !status || status->currStatus() != qwpb::RoomPlayer_Busy_B_OneToOne;
}

namespace {

/// Of a show: over somebody's head.
struct Spot {
    engine::Ref<engine::SceneObject> over;
    engine::Vector3 offset;
};
constexpr engine::Vector3 above{0, 0.36F, 0};

/// In a private talk avatars stand elsewhere than their players. Through the user's eyes there is only the partner.
Spot OnStage(PlayerInfo& player) {
    auto* camera = ThirdPersonCamera::instance();
    auto* talk = VezeZurozu::Net::RoomController::Find<IOneToOne>();
    bool isMine = player.IsLocal();
    bool isFromEyes = camera && camera->cameraMode() == VIEW_MODE::FPS;
    // Looking through their own eyes, users can't see their own avatar, so their show goes over
    // the partner's.
    PlayerInfo* partner =
        isMine && isFromEyes && talk ? WorldPlayerRegistry::Get(talk->Partner()) : nullptr;
    PlayerInfo& seen = partner ? *partner : player;
    auto* avatar = seen.Get<VezeZurozu::Net::AvatarContainer>();
    // Until there is an avatar the show hangs over the player's object.
    if (!avatar || !avatar->quvelo()) return {seen.object, above};
    // The height above the object's own position. A hover point at 1.7 over an object at 0 gives
    // 1.7, and the show sits at 1.7 - 0.15 = 1.55.
    float head = avatar->HoverPoint().y - seen.object->Position().y;
    // Beside the head: over it the picture ends.
    constexpr float below = 0.15F;
    float aside = isFromEyes ? (isMine ? -0.75F : -0.4F) : (isMine ? 0.6F : -0.6F);
    return {*avatar->quvelo(), {aside, head - below, 0}};
}

/// Through one's own eyes it couldn't be seen; who looks into the own camera sees it.
void ShowFromOutside(engine::SceneObject& object) {
    auto& view = object.Add<CameraView>();
    engine::Watch(view, IsSelfView, [&view](bool isSelfie) {
        // In self view the object asks for no mode, so the camera keeps the one it has.
        view.mode = isSelfie ? std::nullopt : std::optional(VIEW_MODE::TPS);
    });
}

}  // namespace

void FunActions::Add(const std::string& sender, const Row& row, int value) {
    PlayerInfo* player = WorldPlayerRegistry::Get(sender);
    if (!player || !player->object) return;
    bool isOnStage = WorldFlags::Is(isOneToOne);
    Spot spot = isOnStage ? OnStage(*player) : Spot{player->object, above};
    // The new object comes before the old one goes, so if it can't be made, the present show
    // stays.
    auto* object =
        Hovering::Add<FunActionObject>(row.asset, *spot.over, HoverKind::FunAction, spot.offset);
    if (!object) return;
    // Through the user's eyes the stage's camera sees nothing else.
    if (isOnStage) object->Object().SetLayers(engine::Layer::Number("Room"));
    Show& show = shows_[sender];
    if (show.object) engine::Destroy(show.object->Object());
    // Sets the start from which OnBroadcast counts the pause.
    show = {*object, engine::Time::Real()};
    // Only now, as the range depends on the object's slots. A bomb doesn't override GetRandomValue
    // and gets 0.
    if (value < 0) value = object->GetRandomValue();
    if (player->IsLocal() && !isOnStage) ShowFromOutside(object->Object());
    // Only the user's own show is sent, with the drawn value, so others see the same number.
    // Sending those of others would echo them through the room.
    if (player->IsLocal()) {
        World::BroadcastEvent::Send(
            DataBuilder(broadcastKey).AddString(engine::EnumName(row.action)).AddInt(value));
    }
    // The row may be held by reference because it lies in the constant table. Sender and value are
    // copied, as the callback runs seconds later.
    object->ShowObject(value, [this, sender, &row, value] { Tell(sender, row, value); });
}

void FunActions::Tell(const std::string& sender, const Row& row, int value) const {
    std::string name = GetUserName(sender);
    // A slot's line takes the value and the highest possible one, such as 57 and 99; a bomb's
    // takes only its seconds.
    std::string line = std::string_view(row.line) == slotLine
                           ? WorldLocalization::Get(row.line, name, value, row.number)
                           : WorldLocalization::Get(row.line, name, row.number);
    // Asked when the show reaches its point. In a private talk the line stays there and the room's
    // log gets nothing, even if no PrivateChat is found.
    if (WorldFlags::Is(isOneToOne)) {
        if (auto* talk = Find<PrivateChat>()) talk->AddNews(line);
        return;
    }
    auto* log = Find<IChatLog>();
    if (!log) return;
    log->AddMessage({.type = WorldChatLog::Type::System,
                     .colorType = WorldChatLog::MessageColor::FollowingChat,
                     .message = line});
}

}  // namespace QuveloWorld
