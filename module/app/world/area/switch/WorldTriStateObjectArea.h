#pragma once

#include <string>
#include <vector>

#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// Lets the user choose between two looks of a place. Nobody else sees the change.
class WorldTriStateObjectArea : public WorldObjectArea {
public:
    enum class TriState : int32_t { None, A, B };

    std::vector<engine::Ref<engine::SceneObject>> showOnDefault;
    std::vector<engine::Ref<engine::SceneObject>> showOnA;
    std::vector<engine::Ref<engine::SceneObject>> showOnB;
    // Keys of texts.
    std::string systemAlertTitleKey;
    std::string systemAlertMessageKey;
    std::string systemAlertAKey;
    std::string systemAlertBKey;

    void SetState(TriState state);
    ICON_TYPE Icon() const override { return ICON_TYPE::ACTION; }
    void OnClick() override;
    void OnCreate() override;

private:
    engine::Routine Choose();
    void ShowState() const;

    TriState state_ = TriState::None;
    engine::RoutineHandle choice_;
};

}  // namespace QuveloWorld
