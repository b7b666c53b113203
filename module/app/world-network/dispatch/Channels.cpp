/*
 * Builds the default channel lists of the world and party dispatchers. Each call makes new channel
 * objects, so two dispatchers that take their lists from here share none. The position in the list
 * is the order in which channels get an event, which is why movement is put in front after the
 * rest has been made.
 */
#include "module/app/world-network/dispatch/Channels.h"

#include "module/app/world-network/events/ActionEvents.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/events/BroadcastEvent.h"
#include "module/app/world-network/events/GameStateEvents.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-network/events/PortalEvent.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/events/VehicleEvents.h"
#include "module/app/world-network/events/VoiceEvent.h"

namespace VezeZurozu::Net {

namespace {

// The braces evaluate the expanded pack from left to right, so the order of the type arguments is
// the order in the vector. Moving a type in the lists below therefore changes who gets an event
// first.
template <typename... Events>
Channels Make() {
    return {engine::Make<Events>()...};
}

}  // namespace

Channels WorldChannels() {
    // What belongs to a player's movement is handed out in order with it.
    auto moves = engine::Make<World::MoveEvent>();
    auto actions = engine::Make<World::ActionEvent>();
    auto items = engine::Make<World::ItemEvent>();
    // The movement channel refers to the same two objects that go into the list below. They must
    // not be named among the types for Make as well, because that would add second instances which
    // the movement channel does not know.
    moves->moveStreamEvents = {actions, items};
    Channels channels =
        Make<World::RoomInfoEvent, World::PlayerEvent, World::LocalPlayerEvent, World::EnterEvent,
             World::ExitEvent, World::ChangeOwnerEvent, World::ChangeStatusEvent, World::PauseEvent,
             ChangeProfileEvent, ChangeNickNameEvent, ChangeNoticeEvent, World::BroadcastEvent,
             World::InviteEvent, World::AcceptInviteEvent, World::ChatEvent, TakePictureEvent,
             World::AskOneToOneEvent, World::AnswerOneToOneEvent, World::QuitOneToOneEvent,
             World::CancelOneToOneEvent, World::MakeNickNameEvent, World::CancelMakeNickNameEvent,
             World::AnswerMakeNickNameEvent, World::DeleteNickNameEvent, World::ChangePlayTypeEvent,
             World::LookAtEvent, World::VoiceEvent, World::CreateVehicleEvent,
             World::GetOnVehicleEvent, World::GetOffVehicleEvent, World::HeadlightEvent,
             World::HonkEvent, World::VehicleActionEvent, World::PortalEvent,
             World::SetSharedObjectEvent, World::SetAttachObjectEvent, World::SetActionObjectEvent,
             World::MannequinObjectEvent, World::DecorationObjectEvent, World::DigTreasureEvent,
             World::SpawnTreasureEvent, World::RefreshCoinSpawnEvent, World::SetFishingObjectEvent,
             World::ReadyFishingEvent, World::StartFishingEvent, World::ShowFishingResultEvent,
             World::HideFishingResultEvent, World::EndFishingEvent, World::CancelFishingEvent,
             World::SetSkiJumpObjectEvent, World::StartSkiJumpEvent, World::ShowSkiJumpResultEvent,
             World::EndSkiJumpEvent, World::SetShootingObjectEvent, World::ShootingEvent,
             World::EndShootingEvent, World::GameEvent, World::JumpGameEnterEvent,
             World::JumpGameRankEvent, World::JumpGameChangeItemEvent,
             World::JumpGamePracticeChangeMapEvent, World::JumpGamePracticeWorldRecordEvent,
             World::JumpGamePracticeQuestRecieveEvent, World::JumpGamePracticeQuestChangeEvent,
             World::AnimalRescueChangeEquipEvent, World::AnimalRescueLevelupEvent>();
    // One insertion of all three keeps their order, so the list begins with movement, actions,
    // items and then the room's information. Three single insertions at the beginning would turn
    // them round.
    channels.insert(channels.begin(), {moves, actions, items});
    return channels;
}

// A party's movement channel is not given further channels to hand out with it, so it needs no
// setup beyond its place.
Channels PartyChannels() {
    Channels channels =
        Make<Party::RoomInfoEvent, Party::PlayerEvent, Party::LocalPlayerEvent, Party::EnterEvent,
             Party::ExitEvent, Party::ChangeOwnerEvent, Party::ChangeStatusEvent, Party::PauseEvent,
             Party::BroadcastEvent, Party::InviteEvent, Party::AcceptInviteEvent, Party::ChatEvent,
             Party::VoiceEvent, Party::GameState_SearchPlayerEvent,
             Party::GameState_StartCountDownEvent, Party::GameState_StopCountDownEvent,
             Party::GameState_ReadyToStartEvent, Party::GameState_StartEvent,
             Party::GameState_SyncPartyGameInfoEvent, Party::GameState_RoundResultEvent,
             Party::GameState_PlayerResultEvent, Party::GameState_GameResultEvent,
             Party::GameState_WaitToReplayEvent, Party::GameState_SelectToReplayEvent>();
    // Goes in front of the room's information, so movement is first here too.
    channels.insert(channels.begin(), engine::Make<Party::MoveEvent>());
    return channels;
}

}  // namespace VezeZurozu::Net
