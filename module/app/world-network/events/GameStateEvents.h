#pragma once

#include "module/app/world-network/events/Channel.h"

// How a party's series of games goes on, in the order in which the server leads through it. All of them tell
// their own kind, so that one listener may serve several. Payloads are null when the server sent none.

namespace VezeZurozu::Net::Party {

template <typename... Args>
class GameStateEvent : public StreamEventHandler<qwpb::EventType, Args...> {
protected:
    bool TakesEmpty() const override { return true; }
};

/// What a player does: the account comes first.
template <typename... Args>
class GamePlayerEvent : public StreamEventHandler<const std::string&, qwpb::EventType, Args...> {
protected:
    bool TakesEmpty() const override { return true; }
};

/// Players are searched for.
class GameState_SearchPlayerEvent : public GameStateEvent<> {
    CHANNEL;
};
class GameState_StartCountDownEvent : public GameStateEvent<> {
    CHANNEL;
};
class GameState_StopCountDownEvent : public GameStateEvent<> {
    CHANNEL;
};
class GameState_ReadyToStartEvent : public GameStateEvent<const qwpb::DEPartyGameInfo*> {
    CHANNEL;
};
/// When, by the server's clock.
class GameState_StartEvent : public GameStateEvent<double> {
    CHANNEL;
};
/// How a player stands, many times during a game.
class GameState_SyncPartyGameInfoEvent : public GamePlayerEvent<const qwpb::PlayerPartyGameInfo*> {
    CHANNEL;
};
/// A round's results, and when it ended.
class GameState_RoundResultEvent
    : public GameStateEvent<const qwpb::DEPartyGameInGameRoundInfo*, double> {
    CHANNEL;
};
/// A player has finished.
class GameState_PlayerResultEvent : public GamePlayerEvent<const qwpb::PlayerPartyGameInfo*> {
    CHANNEL;
};
class GameState_GameResultEvent : public GameStateEvent<const qwpb::DEPartyGameResult*> {
    CHANNEL;
};
class GameState_WaitToReplayEvent : public GameStateEvent<> {
    CHANNEL;
};
/// The player who wants to play again.
class GameState_SelectToReplayEvent : public GamePlayerEvent<> {
    CHANNEL;
};

}  // namespace VezeZurozu::Net::Party
