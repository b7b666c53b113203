/*
 * Matches each kind of room event with the member of Data that it carries. The list kinds is
 * turned at compile time into the table payloads, indexed by the number of the kind, where
 * whatever isn't listed stays 0. Payload() looks there, and IsWhole() compares the answer with the
 * member that an event really has; IsTransient() does without the table. The table is constant, so
 * threads can read it without a lock.
 */
#include "module/app/world-protocol/EventKinds.h"

#include "module/app/world-protocol/qw.pb.h"

namespace {

using Event = qwpb::DivisionEvent;

// The payload is one of the case constants that protobuf generates for the oneof Data. Such a
// constant equals the member's field number, so it can be compared with Data_case() and looked up
// in the descriptor. Kinds may share a member, as those for getting on and off a vehicle do.
struct Kind {
    qwpb::EventType kind;
    int payload;
};
// Kinds that are not listed carry nothing.
constexpr Kind kinds[] = {
    {qwpb::ET_Players, Event::kRoomPlayerList},
    {qwpb::ET_Move, Event::kMoveData},
    {qwpb::ET_Action, Event::kActionData},
    {qwpb::ET_Broadcast, Event::kBroadcastData},
    {qwpb::ET_Enter, Event::kNewPlayer},
    {qwpb::ET_Exit, Event::kBanishReason},
    {qwpb::ET_Self_Exit, Event::kBanishReason},
    {qwpb::ET_Voice, Event::kVoice},
    {qwpb::ET_Chat, Event::kChat},
    {qwpb::ET_Invited, Event::kInviteInfo},
    {qwpb::ET_InviteReply, Event::kInviteReply},
    {qwpb::ET_OneToOne, Event::kOneToOne},
    {qwpb::ET_AnswerOneToOne, Event::kAnswerOneToOne},
    {qwpb::ET_ChangeStatus, Event::kBusyStatus},
    {qwpb::ET_RoomInfo, Event::kRoom},
    {qwpb::ET_Pause, Event::kPauseMessage},
    {qwpb::ET_CancelOneToOne, Event::kReasonCancelOneToOne},
    {qwpb::ET_Entered, Event::kEntered},
    {qwpb::ET_LookAt, Event::kLookAt},
    {qwpb::ET_MakeNickName, Event::kMakeNickName},
    {qwpb::ET_CancelMakeNickName, Event::kReasonCancelMakeNickName},
    {qwpb::ET_AnswerMakeNickName, Event::kAnswerMakeNickName},
    {qwpb::ET_ChangeNickName, Event::kChangedNickName},
    {qwpb::ET_SetAttachObject, Event::kAttachObjectId},
    {qwpb::ET_SetActionObject, Event::kActionObjectId},
    {qwpb::ET_PlayGame, Event::kPlayGame},
    {qwpb::ET_Mine, Event::kMyInfo},
    {qwpb::ET_SpawnTreasure, Event::kTreasureSpawn},
    {qwpb::ET_DigTreasure, Event::kTreasureDig},
    {qwpb::ET_ChangeProfile, Event::kProfileMessage},
    {qwpb::ET_ChangeNotice, Event::kChangeNotice},
    {qwpb::ET_ActivateItem, Event::kItemActivated},
    {qwpb::ET_DeactivateItem, Event::kItemActivated},
    {qwpb::ET_ChangeOwner, Event::kOwner},
    {qwpb::ET_Teleport, Event::kMoveData},
    {qwpb::ET_EnterSpectator, Event::kNewSpectator},
    {qwpb::ET_ChangePlayType, Event::kChangePlayType},
    {qwpb::ET_Mannequin, Event::kMannequin},
    {qwpb::ET_GetOnVehicle, Event::kVehicle},
    {qwpb::ET_GetOffVehicle, Event::kVehicle},
    {qwpb::ET_CreateVehicle, Event::kVehicleCreate},
    {qwpb::ET_DestroyVehicle, Event::kVehicleDestroy},
    {qwpb::ET_Portal, Event::kPortal},
    {qwpb::ET_PortalLeave, Event::kPortalLeaved},
    {qwpb::ET_PortalIncoming, Event::kVehicleCreate},
    {qwpb::ET_PortalArrived, Event::kVehicleCreate},
    {qwpb::ET_PortalIncomingBroken, Event::kPortalIncoming},
    {qwpb::ET_Headlight, Event::kHeadlight},
    {qwpb::ET_VehicleAction, Event::kVehicleAction},
    {qwpb::ET_WaitingForPartyGameStart, Event::kPartyGameInfo},
    {qwpb::ET_PartyGameEndPlayer, Event::kPlayerPartyGameInfo},
    {qwpb::ET_PartyGameResult, Event::kPartyGameResult},
    {qwpb::ET_SyncPartyGameInfo, Event::kPlayerPartyGameInfo},
    {qwpb::ET_PartyGameAbnormalExitPenalty, Event::kPartyGameAbnormalExitPenaltyPoint},
    {qwpb::ET_PartyGameEndOfInGameRound, Event::kPartyGameInGameRoundInfo},
    {qwpb::ET_ReadyFishing, Event::kReadyFishing},
    {qwpb::ET_SettingFishing, Event::kSetFishing},
    {qwpb::ET_StartFishingMiniGame, Event::kStartMiniGame},
    {qwpb::ET_EndFishingMiniGame, Event::kEndMiniGame},
    {qwpb::ET_EndFishingShow, Event::kEndFishingShow},
    {qwpb::ET_EndFishing, Event::kEndFishing},
    {qwpb::ET_CancelSetFishing, Event::kCancelFishing},
    {qwpb::ET_Decorate, Event::kDecoration},
    {qwpb::ET_RemoveDecoration, Event::kDecoration},
    {qwpb::ET_FreezeDeco, Event::kDecoration},
    {qwpb::ET_StartSkiJump, Event::kStartSkiJump},
    {qwpb::ET_SkiJumpToJump, Event::kSkiJumpToJump},
    {qwpb::ET_SkiJumpToLanding, Event::kSkiJumpToLanding},
    {qwpb::ET_EndSkiJump, Event::kEndSkiJump},
    {qwpb::ET_SetShootingRange, Event::kSetShootingRange},
    {qwpb::ET_Shot, Event::kShooting},
    {qwpb::ET_ExitShootingRange, Event::kExitShooting},
    {qwpb::ET_SharedObject, Event::kSharedObject},
    {qwpb::ET_TowerOfHell, Event::kTowerOfHell},
    {qwpb::ET_TowerOfHellRank, Event::kTowerOfHellClearRank},
    {qwpb::ET_TowerOFHellChangeItem, Event::kTowerOfHellChangeItem},
    {qwpb::ET_RefreshCoinSpawn, Event::kCoinSpawnGroup},
    {qwpb::ET_JumpPracticeMap, Event::kJumpPractice},
    {qwpb::ET_JumpPracticeWorldRecord, Event::kJumpWorldRecord},
    {qwpb::ET_ChangeAnimalRescueEquip, Event::kEquipAnimal},
    {qwpb::ET_NewJumpPracticeQuest, Event::kNoticeNewJumpQuest},
    {qwpb::ET_ChangeJumpPracticeQuestStatus, Event::kChangeJumpQuestStatus},
    {qwpb::ET_LevelUpAnimalRescueAnimal, Event::kLevelUpEquipAnimal},
};

// Evaluated by the compiler, so a kind whose number lies outside the table stops the build. A kind
// listed twice would take its last row without complaint.
constexpr auto payloads = [] {
    std::array<short, qwpb::EventType_ARRAYSIZE> table{};
    // Field numbers are narrowed to short and so must stay below 32,768.
    for (const Kind& kind : kinds) table[kind.kind] = static_cast<short>(kind.payload);
    return table;
}();

}  // namespace

// The argument may be a number that the enum doesn't have, such as 999 or -1. What lies outside
// the table gives 0, just like a kind that carries nothing.
int EventKinds::Payload(qwpb::EventType kind) {
    return kind >= 0 && static_cast<size_t>(kind) < payloads.size() ? payloads[kind] : 0;
}

bool EventKinds::IsWhole(const Event& event) {
    int payload = Payload(event.eventtype());
    // A kind without a payload is whole whatever else the event brings along.
    if (payload == 0 || payload == event.Data_case()) return true;
    // A plain value that isn't sent is zero.
    const auto* member = Event::descriptor()->FindFieldByNumber(payload);
    // Reached when the member is absent or another one is set. For Move, whose member is a
    // message, the result is false. For Self_Exit it is true, and reading the plain value gives
    // its default. Strings and bytes count as plain too, so a Voice event without its voice
    // passes.
    return member->cpp_type() != google::protobuf::FieldDescriptor::CPPTYPE_MESSAGE;
}

// The kind alone decides. Answering or cancelling a OneToOne isn't among the three, so those kinds
// give false.
bool EventKinds::IsTransient(qwpb::EventType kind) {
    return kind == qwpb::ET_Voice || kind == qwpb::ET_Invited || kind == qwpb::ET_OneToOne;
}
