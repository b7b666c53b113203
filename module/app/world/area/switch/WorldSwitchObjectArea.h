#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Particles.h"
#include "module/app/world/area/WorldConditionObjectArea.h"
#include "module/app/world/shared/SharedObjectRegistry.h"

namespace QuveloWorld {

/// Is on or off for the whole room, and shows and hides things of the map with it.
class WorldSwitchObjectArea : public WorldConditionObjectArea {
public:
    std::vector<engine::Ref<engine::SceneObject>> showOnActive;
    /// Only once `delay` is over.
    std::vector<engine::Ref<engine::SceneObject>> hideOnActive;
    /// Seconds until the room switches it off: first the delay, then the timeout. Both 0: it stays on.
    float delay = 0;
    float timeout = 0;

    // Keys of texts; "" for none.

    /// Who has switched it on, for everybody to read.
    bool showSystemAlert = false;
    std::string systemAlertKey;
    /// Somebody was quicker.
    std::string alreadySystemAlertKey;
    std::string invalidAttachMsg;
    std::string countDownSystemAlertKey;

    bool useCountdown = false;
    /// Shows one of its sixteen pictures for each second that is left.
    engine::Ref<engine::Particles> countDownParticle;

    bool IsOn() const { return isOn_; }

    void OnClick() override;
    void OnCreate() override;
    void OnStart() override;

protected:
    engine::Routine Operate() override;

private:
    engine::RoutineOf<bool> AskFirst();
    bool IsTimed() const { return timeout > 0 || delay > 0; }
    void Take(const SharedState& now);
    /// So many seconds before it goes off.
    void Show(bool isOn, float left, bool atOnce);
    void Announce(const SharedState& now, float left);
    engine::Routine ShowCountdown(float left);

    std::string id_;
    bool isOn_ = false;
    // A later state ends what an earlier one began.
    engine::Connection hiding_;
    engine::RoutineHandle countdown_;
};

}  // namespace QuveloWorld
