#pragma once

#include <functional>
#include <string>
#include <vector>

#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld {

/// A zone that a feature switches on and off by its own rules, such as the save points of a course.
class WorldConditionalActiveArea : public WorldTriggerArea {
public:
    /// What the map says of it; the feature knows what it means.
    std::vector<std::string> conditions;
    /// Seen only while it is active.
    std::vector<engine::Ref<engine::SceneObject>> activeEffects;

    /// Somebody has come into one of them, active or not.
    static engine::Event<WorldConditionalActiveArea&, PlayerInfo&>& Entered();

    /// "" behind the last.
    std::string At(size_t index) const;
    bool IsActivated() const { return isActivated_; }
    void SetActive(bool active);

    void OnCreate() override;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;

private:
    void ShowEffects() const;

    bool isActivated_ = false;
};

class WorldConditionalActiveAreaRegistry : public WorldObjectRegistry<WorldConditionalActiveArea> {
public:
    using Test = std::function<bool(const WorldConditionalActiveArea&)>;

    /// The first one that was there; null without any.
    static WorldConditionalActiveArea* Get(const Test& test);
    static WorldConditionalActiveArea* GetActive(const Test& test);
    static void SetActive(bool isActive, const Test& test);
};

}  // namespace QuveloWorld
