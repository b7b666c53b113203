/*
 * Defines which kind of event each party game channel takes and what it tells its listeners: a key
 * first, then the kind and, where there is one, a payload or a time.
 */
#include "module/app/world-network/events/GameStateEvents.h"

#include "module/app/world-network/events/ChannelRow.h"

// A protobuf getter returns a default message for an unset field, so presence is checked to give
// null instead. The pointer leads into the event and must not be kept after it.
#define PAYLOAD(NAME) (event.has_##NAME() ? &event.NAME() : nullptr)

PARTY_CHANNEL(GameState_SearchPlayerEvent, qwpb::ET_WaitingForPartyGamePlayer) {
    Tell(event.sender(), event.eventtype());
}
PARTY_CHANNEL(GameState_StartCountDownEvent, qwpb::ET_PartyGameStartCountdown) {
    Tell(event.sender(), event.eventtype());
}
PARTY_CHANNEL(GameState_StopCountDownEvent, qwpb::ET_PartyGameStopCountdown) {
    Tell(event.sender(), event.eventtype());
}
PARTY_CHANNEL(GameState_ReadyToStartEvent, qwpb::ET_WaitingForPartyGameStart) {
    Tell(event.sender(), event.eventtype(), PAYLOAD(partygameinfo));
}
PARTY_CHANNEL(GameState_StartEvent, qwpb::ET_StartPartyGame) {
    Tell(event.sender(), event.eventtype(), event.ts());
}
PARTY_CHANNEL(GameState_SyncPartyGameInfoEvent, qwpb::ET_SyncPartyGameInfo) {
    // The sender appears twice on purpose: first as the key that picks keyed listeners, then as
    // the account they are told.
    Tell(event.sender(), event.sender(), event.eventtype(), PAYLOAD(playerpartygameinfo));
}
PARTY_CHANNEL(GameState_RoundResultEvent, qwpb::ET_PartyGameEndOfInGameRound) {
    Tell(event.sender(), event.eventtype(), PAYLOAD(partygameingameroundinfo), event.ts());
}
PARTY_CHANNEL(GameState_PlayerResultEvent, qwpb::ET_PartyGameEndPlayer) {
    Tell(event.sender(), event.sender(), event.eventtype(), PAYLOAD(playerpartygameinfo));
}
PARTY_CHANNEL(GameState_GameResultEvent, qwpb::ET_PartyGameResult) {
    Tell(event.sender(), event.eventtype(), PAYLOAD(partygameresult));
}
PARTY_CHANNEL(GameState_WaitToReplayEvent, qwpb::ET_WaitingForReplayPartyGame) {
    Tell(event.sender(), event.eventtype());
}
PARTY_CHANNEL(GameState_SelectToReplayEvent, qwpb::ET_ReplayPartyGamePlayer) {
    // A replay wish from ann is told as "ann 117", the account and the kind's number.
    Tell(event.sender(), event.sender(), event.eventtype());
}
