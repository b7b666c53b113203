#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Label.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/area/WorldObjectArea.h"

// What stands in the maps of the animal rescue.

namespace QuveloWorld::Game {

/// A part of a course: who is there sees how far it still is.
class AnimalRescueSectionArea : public WorldTriggerArea {
public:
    std::string area;
    std::string section;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

/// Where a course ends: an animal waits in its cage, later a chest.
class AnimalRescueGoalArea : public WorldObjectArea {
public:
    std::string areaKey;
    /// Of cage and chest, then of the animal in it. Degrees.
    engine::Vector3 position, rotation;
    engine::Vector3 animalPosition, animalRotation;

    void Refresh();

    ICON_TYPE Icon() const override { return ICON_TYPE::REWARD; }
    void OnClick() override;
    void OnStart() override;

private:
    std::string shown_;
    VezeZurozu::Net::PoolSlot goal_;
    VezeZurozu::Net::PoolSlot animal_;
};

/// Bars the way into an area.
class AnimalRescueLockArea : public WorldObjectArea {
public:
    std::string key;
    /// "AreaLock_loop" while it is closed, "AreaLock" as it opens.
    engine::Ref<engine::ClipPlayer> ani;

    ICON_TYPE Icon() const override { return ICON_TYPE::REWARD; }
    void OnClick() override;
    void OnStart() override;

private:
    void Refresh();
    engine::Routine Open();

    bool isOpening_ = false;
};

/// Leads on to where the user was last in an area.
class AnimalRescueTeleportToSaveArea : public WorldObjectArea {
public:
    std::string key;

    ICON_TYPE Icon() const override { return ICON_TYPE::TELEPORT; }
    void OnClick() override;
};

/// What is won at a section, seen by who comes there soon.
class AnimalRescueRewardSpawnArea : public engine::Component {
public:
    std::string area;
    std::string section;
    /// In the common pool; it has the clips "idle" and "die".
    std::string resKey;
    engine::Vector3 pos, rot;

    void SetActive(bool active);
    void OnStart() override;

private:
    engine::Routine Vanish();
    engine::ClipPlayer* Motion() const;

    VezeZurozu::Net::PoolSlot shown_;
    engine::RoutineHandle vanishing_;
    bool isActivated_ = false;
};

/// Shows the ranking of who has rescued most.
class AnimalRescueRankingObjectArea : public WorldObjectArea {
public:
    ICON_TYPE Icon() const override { return ICON_TYPE::RANKING; }
    void OnClick() override;
};

/// A board that tells how far the user is in an area, or how often it was cleared.
class AnimalRescueSummaryBillboardArea : public engine::Component {
public:
    std::string area;
    void OnStart() override;

private:
    void Refresh() const;
    VezeZurozu::Net::PoolSlot board_;
};

/// A board with a text.
class AnimalRescueTooltipBillboardArea : public engine::Component {
public:
    /// Of the text.
    std::string key;
    float width = 1000;
    void OnStart() override;

private:
    VezeZurozu::Net::PoolSlot board_;
};

/// The writing on such boards.
class AnimalRescueSummaryBillboard : public engine::Component {
public:
    engine::Ref<engine::Label> textTite;
    engine::Ref<engine::Label> textSummary;
    /// Smaller, behind the summary.
    engine::Ref<engine::Label> textOf;

    void Set(const std::string& title, const std::string& summary, const std::string& of) const;
};

/// A figure that looks the same to everybody in the room, and different in each.
class AnimalRescueGiraffe : public engine::Component {
public:
    struct Look {
        engine::Ref<engine::SceneObject> root;
        /// In the common pool; one of them is chosen.
        std::vector<std::string> resKeys;
    };
    std::vector<Look> looks;

    /// The room's own chance.
    void Set(uint32_t seed);

private:
    std::vector<VezeZurozu::Net::PoolSlot> loaded_;
};

}  // namespace QuveloWorld::Game
