#pragma once

#include <string>
#include "engine/base/Ref.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.GUI/screen/FitRectByTextSize.h"

/// A badge for something new beside a label, until it was closed once on this device.
class ObjNotification : public FitRectByTextSize {
public:
    std::string key;
    engine::Ref<engine::SceneObject> newIcon;
    engine::Vector2 iconOffset{12, 12};

    void OnStart() override;
    void Close();

private:
    engine::Ref<engine::SceneObject> badge_;
};
