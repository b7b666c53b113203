/*
 * Turns the server's notices about fishing, ski jumps, shooting and other games into calls to
 * listeners, and sends the player's own steps. The two directions are separate: a Send makes a
 * call and gives its caller the response, while listeners hear from Take when a notice comes in.
 * Nothing here keeps state or checks the order of the steps, so that is up to the callers. Without
 * a connection a Send returns an empty Sent, whose callbacks are never called.
 */
#include "module/app/world-network/events/ActivityEvents.h"

#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-network/events/ChannelRow.h"

using namespace VezeZurozu::Net;
using namespace VezeZurozu::Net::World;

/// Its class, its kind, and the member of the event that it tells.
#define ACTIVITY(CLASS, KIND, PAYLOAD)                                                            \
    WORLD_CHANNEL(CLASS, qwpb::KIND) {                                                            \
        Tell(event.sender(), event.sender(), event.has_##PAYLOAD() ? &event.PAYLOAD() : nullptr); \
    }

// Class and kind aren't paired by name: ReadyFishingEvent takes ET_SettingFishing, while
// ET_ReadyFishing belongs to SetFishingObjectEvent. The payload pointer leads into the event being
// taken and lives no longer than that, so a listener must copy what it needs later.
ACTIVITY(SetFishingObjectEvent, ET_ReadyFishing, readyfishing)
ACTIVITY(ReadyFishingEvent, ET_SettingFishing, setfishing)
ACTIVITY(StartFishingEvent, ET_StartFishingMiniGame, startminigame)
ACTIVITY(ShowFishingResultEvent, ET_EndFishingMiniGame, endminigame)
ACTIVITY(HideFishingResultEvent, ET_EndFishingShow, endfishingshow)
ACTIVITY(EndFishingEvent, ET_EndFishing, endfishing)
ACTIVITY(CancelFishingEvent, ET_CancelSetFishing, cancelfishing)
ACTIVITY(SetSkiJumpObjectEvent, ET_StartSkiJump, startskijump)
ACTIVITY(StartSkiJumpEvent, ET_SkiJumpToJump, skijumptojump)
ACTIVITY(ShowSkiJumpResultEvent, ET_SkiJumpToLanding, skijumptolanding)
ACTIVITY(EndSkiJumpEvent, ET_EndSkiJump, endskijump)
ACTIVITY(SetShootingObjectEvent, ET_SetShootingRange, setshootingrange)
ACTIVITY(ShootingEvent, ET_Shot, shooting)
ACTIVITY(EndShootingEvent, ET_ExitShootingRange, exitshooting)
ACTIVITY(GameEvent, ET_PlayGame, playgame)
ACTIVITY(JumpGameEnterEvent, ET_TowerOfHell, towerofhell)
ACTIVITY(JumpGamePracticeChangeMapEvent, ET_JumpPracticeMap, jumppractice)
ACTIVITY(JumpGamePracticeWorldRecordEvent, ET_JumpPracticeWorldRecord, jumpworldrecord)
ACTIVITY(JumpGamePracticeQuestRecieveEvent, ET_NewJumpPracticeQuest, noticenewjumpquest)
ACTIVITY(JumpGamePracticeQuestChangeEvent, ET_ChangeJumpPracticeQuestStatus, changejumpqueststatus)
ACTIVITY(AnimalRescueChangeEquipEvent, ET_ChangeAnimalRescueEquip, equipanimal)
ACTIVITY(AnimalRescueLevelupEvent, ET_LevelUpAnimalRescueAnimal, levelupequipanimal)

WORLD_CHANNEL(JumpGameRankEvent, qwpb::ET_TowerOfHellRank) {
    // A plain number has no null to show that it's missing, unlike the pointers of the rows above.
    Tell(event.sender(), event.sender(), event.towerofhellclearrank());
}
WORLD_CHANNEL(JumpGameChangeItemEvent, qwpb::ET_TowerOFHellChangeItem) {
    Tell(event.sender(), event.sender(), event.towerofhellchangeitem());
}

// --- Sending ---------------------------------------------------------------------------------------

namespace {

/// The same, and tells the log.
template <typename Channel, typename... Parameters>
auto AskFor(Parameters&&... parameters) {
    // Logged before the call, so the line is written even when there is no connection and nothing
    // is sent. Callers have to name Channel, since no argument tells it.
    Debug::Log(std::string(engine::ShortNameOf<Channel>()) + ".Send");
    // Ask deduces its types from the method pointer alone; the other arguments only convert to
    // them.
    return Ask(std::forward<Parameters>(parameters)...);
}

// PlayGame and EndGame both take the count in this form: 12 touches become the key totalTouch with
// the nvalue 12.
qwpb::Variant TotalTouch(int32_t count) {
    qwpb::Variant data;
    data.set_key("totalTouch");
    data.set_nvalue(count);
    return data;
}

}  // namespace

Sent<qwpb::ResReadyFishing> SetFishingObjectEvent::Send(const std::string& objectId) {
    return AskFor<SetFishingObjectEvent>(&RpcManager::FishingObject, objectId);
}
Sent<qwpb::ResSetFishing> ReadyFishingEvent::Send(const std::string& rodId,
                                                  const std::string& baitId) {
    return AskFor<ReadyFishingEvent>(&RpcManager::ReadyFishing, rodId, baitId);
}
Sent<qwpb::ResStartFishingGame> StartFishingEvent::Send() {
    return AskFor<StartFishingEvent>(&RpcManager::StartFishing);
}
// Ends the mini game: the response is ResEndFishingGame, and listeners hear of it as
// ET_EndFishingMiniGame. Hiding the result is a step of its own.
Sent<qwpb::ResEndFishingGame> ShowFishingResultEvent::Send(bool success) {
    return AskFor<ShowFishingResultEvent>(&RpcManager::ShowFishingResult, success);
}
Sent<qwpb::ResEndFishingShow> HideFishingResultEvent::Send() {
    return AskFor<HideFishingResultEvent>(&RpcManager::HideFishingResult);
}
Sent<qwpb::ResEndFishing> EndFishingEvent::Send() {
    return AskFor<EndFishingEvent>(&RpcManager::EndFishing);
}
Sent<qwpb::ResCancelSetFishing> CancelFishingEvent::Send() {
    return AskFor<CancelFishingEvent>(&RpcManager::CancelFishing);
}

Sent<qwpb::ResStartSkiJump> SetSkiJumpObjectEvent::Send(const std::string& objectId) {
    return AskFor<SetSkiJumpObjectEvent>(&RpcManager::SkiJumpObject, objectId);
}
Sent<qwpb::ResSkiJumpToJump> StartSkiJumpEvent::Send(int32_t score) {
    return AskFor<StartSkiJumpEvent>(&RpcManager::StartSkiJump, score);
}
Sent<qwpb::ResSkiJumpToLanding> ShowSkiJumpResultEvent::Send(int32_t score,
                                                             const std::string& result) {
    return AskFor<ShowSkiJumpResultEvent>(&RpcManager::ShowSkiJumpResult, score, result);
}
Sent<qwpb::ResEndSkiJump> EndSkiJumpEvent::Send() {
    return AskFor<EndSkiJumpEvent>(&RpcManager::EndSkiJump);
}

Sent<qwpb::ResSetShootingRange> SetShootingObjectEvent::Send(
    const std::string& objectId, const std::vector<std::string>& itemList) {
    return AskFor<SetShootingObjectEvent>(&RpcManager::GetShootingObject, objectId, itemList);
}
// "Get" in the names of these calls doesn't mean a read: GetShooting carries the score to the
// server.
Sent<qwpb::ResShooting> ShootingEvent::Send(int64_t shotScore) {
    return AskFor<ShootingEvent>(&RpcManager::GetShooting, shotScore);
}
Sent<qwpb::ResExitShootingRange> EndShootingEvent::Send() {
    return AskFor<EndShootingEvent>(&RpcManager::GetExitShootingRange);
}

Sent<qwpb::ResReadyGame> GameEvent::SendReady(const std::string& gameId,
                                              const std::string& gameObjectId) {
    // Ask, not AskFor, so the steps of this game write no Send line to the log.
    return Ask(&RpcManager::ReadyGame, gameId, gameObjectId);
}
Sent<qwpb::ResCancelGame> GameEvent::SendCancel(const std::string& gameId,
                                                const std::string& gameObjectId) {
    return Ask(&RpcManager::CancelGame, gameId, gameObjectId);
}
Sent<qwpb::ResPlayGame> GameEvent::SendPlay(int32_t count) {
    return Ask(&RpcManager::PlayGame, TotalTouch(count));
}
// Like SendPlay, this wants the total and not the difference: after SendPlay(5) and three more
// touches it is 8.
Sent<qwpb::ResEndGame> GameEvent::SendEnd(int32_t count) {
    return Ask(&RpcManager::EndGame, TotalTouch(count));
}
