#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "module/app/world/script/ActionSystemCommon.h"

namespace QuveloWorld {

/// Lets buttons of the HUD do something else in this map, or something more.
class DoButtonOverrides : public engine::Component {
public:
    enum class Buttons : int32_t {
        NONE,
        ROOM_USER,
        ROOM_OBSEREVER,
        ROOM_NOTICE,
        ROOM_LINK,
        EVENT_QUEST_REWARD,
        JUMP_MASTER_SHOP,
        PINDLEWICK_COLLECTION,
        SHOP,
        COLLECTION,
        QUEST,
        FRIENDS,
        SETTING,
        EXIT_MENU,
        CHAT,
        DETACH,
        TO_PORTRAIT,
        TO_LANDSCAPE,
        INVENTORY,
        GESTURES,
        CAMERA,
        INVITE_FRIEND,
        JUMP_QUEST,
        ACHIEVEMENT,
        ANIMAL_RESCUE_MANAGE,
        ANIMAL_RESCUE_ACHIVEMENT,
    };
    struct OverrideAction {
        Buttons type = Buttons::NONE;
        /// The button's own action doesn't run.
        bool blockDefaultAction = false;
        /// Seconds in which the button then does nothing.
        float buttonLockTime = 0.6F;
        ActionSystemCommon::Actions actions;
        /// What the actions are about; without it this object.
        engine::Ref<engine::SceneObject> parameter;
    };
    /// Of several for one button the first one counts that came.
    std::vector<OverrideAction> settings;

    void OnCreate() override;
    void OnDestroy() override;

private:
    struct Found {
        DoButtonOverrides* in = nullptr;
        const OverrideAction* action = nullptr;
    };
    static Found Find(Buttons button);
    /// Whether the button's own action must not run.
    static bool Press(std::string_view hudButton);
    ActionRun RunOf(const OverrideAction& action) const;
};

}  // namespace QuveloWorld
