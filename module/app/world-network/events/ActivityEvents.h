#pragma once

#include <vector>

#include "module/app/world-network/events/Channel.h"

// Games that a member plays at a spot of the map while the others watch. Each step is asked of the server,
// which tells everybody of it, the player too.

namespace VezeZurozu::Net::World {

/// The player and what the server says of the step; null when it says nothing.
template <typename Payload>
class ActivityEvent : public StreamEventHandler<const std::string&, const Payload*> {
protected:
    bool TakesEmpty() const override { return true; }
};

// --- Fishing, in the order of its steps

class SetFishingObjectEvent : public ActivityEvent<qwpb::DEReadyFishing> {
public:
    /// Takes a spot.
    static Sent<qwpb::ResReadyFishing> Send(const std::string& objectId);

    CHANNEL;
};
class ReadyFishingEvent : public ActivityEvent<qwpb::DESetFishing> {
public:
    static Sent<qwpb::ResSetFishing> Send(const std::string& rodId, const std::string& baitId);

    CHANNEL;
};
class StartFishingEvent : public ActivityEvent<qwpb::DEStartFishingGame> {
public:
    static Sent<qwpb::ResStartFishingGame> Send();

    CHANNEL;
};
class ShowFishingResultEvent : public ActivityEvent<qwpb::DEEndFishingGame> {
public:
    static Sent<qwpb::ResEndFishingGame> Send(bool success);

    CHANNEL;
};
class HideFishingResultEvent : public ActivityEvent<qwpb::DEEndFishingShow> {
public:
    static Sent<qwpb::ResEndFishingShow> Send();

    CHANNEL;
};
class EndFishingEvent : public ActivityEvent<qwpb::DEEndFishing> {
public:
    static Sent<qwpb::ResEndFishing> Send();

    CHANNEL;
};
/// Rod and bait are taken back.
class CancelFishingEvent : public ActivityEvent<qwpb::DECancelSetFishing> {
public:
    static Sent<qwpb::ResCancelSetFishing> Send();

    CHANNEL;
};

// --- Ski jump

class SetSkiJumpObjectEvent : public ActivityEvent<qwpb::DEStartSkiJump> {
public:
    /// Takes a spot.
    static Sent<qwpb::ResStartSkiJump> Send(const std::string& objectId);

    CHANNEL;
};
class StartSkiJumpEvent : public ActivityEvent<qwpb::DESkiJumpToJump> {
public:
    static Sent<qwpb::ResSkiJumpToJump> Send(int32_t score);

    CHANNEL;
};
class ShowSkiJumpResultEvent : public ActivityEvent<qwpb::DESkiJumpToLanding> {
public:
    /// The result is the landing's name.
    static Sent<qwpb::ResSkiJumpToLanding> Send(int32_t score, const std::string& result);

    CHANNEL;
};
class EndSkiJumpEvent : public ActivityEvent<qwpb::DEEndSkiJump> {
public:
    static Sent<qwpb::ResEndSkiJump> Send();

    CHANNEL;
};

// --- Shooting range

class SetShootingObjectEvent : public ActivityEvent<qwpb::DESetShootingRange> {
public:
    /// Takes a range.
    static Sent<qwpb::ResSetShootingRange> Send(const std::string& objectId,
                                                const std::vector<std::string>& itemList);

    CHANNEL;
};
class ShootingEvent : public ActivityEvent<qwpb::DEShooting> {
public:
    static Sent<qwpb::ResShooting> Send(int64_t shotScore);

    CHANNEL;
};
class EndShootingEvent : public ActivityEvent<qwpb::DEExitShootingRange> {
public:
    static Sent<qwpb::ResExitShootingRange> Send();

    CHANNEL;
};

// --- Touching as often as one can

class GameEvent : public ActivityEvent<qwpb::DEGame> {
public:
    static Sent<qwpb::ResReadyGame> SendReady(const std::string& gameId,
                                              const std::string& gameObjectId);
    static Sent<qwpb::ResCancelGame> SendCancel(const std::string& gameId,
                                                const std::string& gameObjectId);
    /// How often, so far and at the end.
    static Sent<qwpb::ResPlayGame> SendPlay(int32_t count);
    static Sent<qwpb::ResEndGame> SendEnd(int32_t count);

    CHANNEL;
};

// --- Jump maps and animal rescue: these only listen

class JumpGameEnterEvent : public ActivityEvent<qwpb::DETowerOfHell> {
    CHANNEL;
};
/// The player and its rank.
class JumpGameRankEvent : public StreamEventHandler<const std::string&, int32_t> {
    CHANNEL;
};
/// The player and its item.
class JumpGameChangeItemEvent : public StreamEventHandler<const std::string&, const std::string&> {
    CHANNEL;
};
class JumpGamePracticeChangeMapEvent : public ActivityEvent<qwpb::DEUpdateJumpPracticeLevel> {
    CHANNEL;
};
class JumpGamePracticeWorldRecordEvent : public ActivityEvent<qwpb::DEJumpPracticeWorldRecord> {
    CHANNEL;
};
class JumpGamePracticeQuestRecieveEvent : public ActivityEvent<qwpb::DENoticeNewJumpQuest> {
    CHANNEL;
};
class JumpGamePracticeQuestChangeEvent : public ActivityEvent<qwpb::DEChangeJumpQuestStatus> {
    CHANNEL;
};
class AnimalRescueChangeEquipEvent : public ActivityEvent<qwpb::DEChangeAnimalRescueEquip> {
    CHANNEL;
};
class AnimalRescueLevelupEvent : public ActivityEvent<qwpb::DELevelUpAnimalRescue> {
    CHANNEL;
};

}  // namespace VezeZurozu::Net::World
