#pragma once

#include <map>
#include <string>

#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// Plays once over the screen, and is gone then.
class ScreenEffect : public engine::Component {
public:
    std::string effect;
    /// From the middle, in design units.
    engine::Vector2 offsetLandscape;
    engine::Vector2 offsetPortrait;
    /// Nobody walks meanwhile.
    bool blocksWalking = false;

    void OnEnable() override;

private:
    engine::Routine Play();
    void Place() const;

    VezeZurozu::Net::PoolSlot shown_;
};

/// One effect at a time for each script.
class ActionUIEffect : public ActionBase {
public:
    enum class LAYER : int32_t { CONTENTS, MENU, POPUP, TOPMOST };

    StringValue effect;
    LAYER targetLayer = LAYER::MENU;
    engine::Vector2 offsetLandscape;
    engine::Vector2 offsetPortrait;
    BoolValue blockVirtualPad;

    void Reset() override;
    void Terminate(engine::SceneObject& owner) override;
    void Do(const ActionRun& run) override;

private:
    void End(const engine::Ref<engine::SceneObject>& owner);

    std::map<engine::Ref<engine::SceneObject>, engine::Ref<ScreenEffect>> mapEffects_;
};

/// Asks the user first, since maps come from anybody.
class ActionOpenURL : public ActionBase {
public:
    StringValue url;
    bool useInAppBrowser = false;
    void Do(const ActionRun& run) override;

private:
    engine::Routine Open();
};

/// The joystick doesn't lead that way any more, or does again.
class ActionDisableInputDirection : public ActionBase {
public:
    /// Of an arrow key: 273 up, 274 down, 275 right, 276 left.
    int32_t direction = 0;
    bool disable = false;
    void Do(const ActionRun& run) override;
};

class ActionChangeOrientation : public ActionBase {
public:
    /// As the phone's system counts them: 1 and 2 are upright, all others wide.
    int32_t orientation = 3;
    void Do(const ActionRun& run) override;
};

/// Until the map is entered again.
class ActionDisableEventQuestRewardButton : public ActionBase {
public:
    void Do(const ActionRun& run) override;
};

}  // namespace QuveloWorld
