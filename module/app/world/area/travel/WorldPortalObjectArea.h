#pragma once

#include <string>

#include "module/app/world/area/WorldConditionObjectArea.h"
#include "module/app/world/area/travel/PortalOffer.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// A thing of the map that leads into another one.
class WorldPortalObjectArea : public WorldConditionObjectArea, public PortalOffer {
public:
    // Keys of texts; "" for none.
    std::string invalidPasswordMsg;
    std::string invalidAttachMsg;
    /// Seconds to stay before one without an icon leads away.
    float minStayTime = 0;
    /// Once the user is on the way.
    ActionSystemCommon::Actions actions;
    /// What the actions are about.
    engine::Ref<engine::SceneObject> parameter;

    ICON_TYPE Icon() const override { return ICON_TYPE::ACTION; }
    bool IsSeenByDrivers() const override { return true; }
    void OnActive(bool active) override;

protected:
    /// Where somebody is asked, that is the driver.
    bool TakesPassengers() const override { return runMode == RunMode::SILENT; }
    engine::Routine Operate() override;

private:
    engine::Connection staying_;
};

/// The same for scripts.
class ActionPortal : public ActionBase, public PortalOffer {
public:
    void Do(const ActionRun& run) override;

private:
    engine::Routine Travel(std::string portal);
};

}  // namespace QuveloWorld
