#pragma once

#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld::Game {

/// Where the room's owner chooses the course; the others may look at all of them.
class JumpGamePracticeKioskArea : public WorldObjectArea {
public:
    ICON_TYPE Icon() const override { return ICON_TYPE::STOPWATCH; }
    void OnClick() override;
};

/// One of the lines between which the time counts.
class JumpGamePracticeRecordArea : public WorldTriggerArea {
public:
    enum class TYPE : int32_t { START, END };
    TYPE kind = TYPE::START;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

/// A board in the map that names a course.
class JumpGameBillboardLevelArea : public engine::Component {
public:
    /// The course's.
    std::string key;

    void OnEnable() override;
    void OnDisable() override { board_.Clear(); }

private:
    VezeZurozu::Net::PoolSlot board_;
};

/// A board in the map with the season's best run of the course that stands there.
class JumpGamePracticeBillboardWorldRankArea : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override { board_.Clear(); }

private:
    VezeZurozu::Net::PoolSlot board_;
};

}  // namespace QuveloWorld::Game
