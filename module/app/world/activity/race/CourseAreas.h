#pragma once

#include <string>
#include <vector>

#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

// What belongs to a course of the map that is run against the clock.

/// Its tap starts the time.
class WorldStartStopwatchArea : public WorldObjectArea {
public:
    /// Shown on the screen at the start; "" for none.
    std::string uiEffect;
    WorldBasePopup::LAYER targetLayer = WorldBasePopup::LAYER::MENU;
    engine::Vector2 offset;
    /// Nobody walks meanwhile.
    bool blockVirtualPad = false;

    ICON_TYPE Icon() const override { return ICON_TYPE::STOPWATCH; }
    void OnClick() override;
};

/// A map's script starts the time.
class ActionStopwatchStart : public ActionBase {
public:
    void Do(const ActionRun& run) override;
};

/// Tells the statistics that the user begins a course.
class WorldSendAnalyticsObjectArea : public WorldTriggerArea {
protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

/// The finish.
class WorldFinishStopwatchArea : public WorldTriggerArea {
public:
    /// Which ranking counts: that of jump maps or of the underwater cave.
    enum class RAKING : int32_t { STADUIM, MERMAID };
    RAKING ranking = RAKING::STADUIM;
    /// What the user has to have stood on since the clock began; without it the clock runs on.
    std::vector<engine::Ref<engine::SceneObject>> course;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

/// Who has been here can come back to it. The last one counts.
class WorldSaveObjectArea : public WorldTriggerArea {
public:
    /// Where one comes back to; unless set, the area itself.
    engine::Ref<engine::SceneObject> point;
    /// Seen while it counts.
    engine::Ref<engine::SceneObject> activeEffect;

    /// Null while none counts.
    static WorldSaveObjectArea* GetActivated();
    static void Deactivate();

    bool IsActivated() const { return isActivated_; }
    void SetActive(bool active);
    engine::SceneObject& Place() const { return point ? *point : Object(); }

    void OnStart() override { SetActive(false); }

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;

private:
    bool isActivated_ = false;
};

}  // namespace QuveloWorld
