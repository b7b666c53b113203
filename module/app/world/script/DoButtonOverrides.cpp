/*
 * Answers presses of HUD buttons with the actions that a map has set for them. OnCreate puts each
 * component in a shared list and hands the static Press to WorldButtonBind; a press then goes by
 * name through the table to a button, past that button's lock, to the first matching setting,
 * whose actions run. The result tells the caller whether to hold back the button's own action. The
 * list and the locks are shared by all components, so the lock belongs to the button and not to
 * the component that set it.
 */
#include "module/app/world/script/DoButtonOverrides.h"

#include <algorithm>
#include <map>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/app/world/screen/WorldButtonBind.h"

using QuveloWorld::DoButtonOverrides;

// These names are also what a map's text holds, such as "SHOP" for a setting's type, so renaming
// one breaks the maps that use it.
ENGINE_ENUM(DoButtonOverrides::Buttons, NONE, ROOM_USER, ROOM_OBSEREVER, ROOM_NOTICE, ROOM_LINK,
            EVENT_QUEST_REWARD, JUMP_MASTER_SHOP, PINDLEWICK_COLLECTION, SHOP, COLLECTION, QUEST,
            FRIENDS, SETTING, EXIT_MENU, CHAT, DETACH, TO_PORTRAIT, TO_LANDSCAPE, INVENTORY,
            GESTURES, CAMERA, INVITE_FRIEND, JUMP_QUEST, ACHIEVEMENT, ANIMAL_RESCUE_MANAGE,
            ANIMAL_RESCUE_ACHIVEMENT)
ENGINE_RECORD(DoButtonOverrides::OverrideAction, type, blockDefaultAction, buttonLockTime, actions,
              parameter)
ENGINE_COMPONENT(DoButtonOverrides, "QuveloWorld.DoButtonOverrides", settings)

namespace QuveloWorld {

namespace {

using Buttons = DoButtonOverrides::Buttons;

/// What the HUD's buttons are called. Others have none here.
using HudButton = std::pair<std::string_view, Buttons>;
// NONE and INVITE_FRIEND have no row: a setting for them is kept, but no press can reach it.
constexpr HudButton hudButtons[] = {
    {"RoomUsers", Buttons::ROOM_USER},
    {"ObserveToggle", Buttons::ROOM_OBSEREVER},
    {"RoomTitle", Buttons::ROOM_NOTICE},
    {"RoomLink", Buttons::ROOM_LINK},
    {"EventReward", Buttons::EVENT_QUEST_REWARD},
    {"JumpShop", Buttons::JUMP_MASTER_SHOP},
    {"ShootingCollection", Buttons::PINDLEWICK_COLLECTION},
    {"Shop", Buttons::SHOP},
    {"Collection", Buttons::COLLECTION},
    {"Quest", Buttons::QUEST},
    {"Friends", Buttons::FRIENDS},
    {"Settings", Buttons::SETTING},
    {"Menu", Buttons::EXIT_MENU},
    {"ChatInput", Buttons::CHAT},
    {"Detach", Buttons::DETACH},
    {"Portrait", Buttons::TO_PORTRAIT},
    {"Landscape", Buttons::TO_LANDSCAPE},
    {"Inventory", Buttons::INVENTORY},
    {"Gestures", Buttons::GESTURES},
    {"Camera", Buttons::CAMERA},
    {"JumpPracticeQuest", Buttons::JUMP_QUEST},
    {"Achievement", Buttons::ACHIEVEMENT},
    {"RescueManage", Buttons::ANIMAL_RESCUE_MANAGE},
    {"RescueAchievement", Buttons::ANIMAL_RESCUE_ACHIVEMENT},
};

struct State {
    /// In the order in which they came.
    std::vector<engine::Ref<DoButtonOverrides>> all;
    // In the time of engine::Time::Now. A button without an entry reads as 0, which means that it
    // isn't locked.
    std::map<Buttons, double> lockedUntil;
};
engine::Global<State> state;

}  // namespace

ActionRun DoButtonOverrides::RunOf(const OverrideAction& action) const {
    return {Object(), action.parameter ? *action.parameter : Object()};
}

void DoButtonOverrides::OnCreate() {
    // Must come before the calls of Find below, which would otherwise miss this component's own
    // settings.
    state->all.emplace_back(*this);
    // Done before addresses are compared and actions set up, because erasing moves the elements. A
    // dropped setting doesn't block its button either; a later component may still take it.
    std::erase_if(settings, [this](const OverrideAction& action) {
        if (!action.actions.empty()) return false;
        ActionSystemCommon::LogWarning("DoButtonOverrides({0}) - {1} override has empty actions!",
                                       Object().name, engine::EnumName(action.type));
        return true;
    });
    for (const OverrideAction& action : settings) {
        if (!std::ranges::count(hudButtons, action.type, &HudButton::second)) {
            ActionSystemCommon::LogWarning("DoButtonOverrides({0}) - There is no {1} here",
                                           Object().name, engine::EnumName(action.type));
        }
        // Find gives the first setting for the button over all components, so any other address
        // means that this one is hidden. It still gets set up, since it takes over when the first
        // one's component ends.
        if (Find(action.type).action != &action) {
            ActionSystemCommon::LogWarning("DoButtonOverrides({0}) - Duplicated '{1} Override'",
                                           Object().name, engine::EnumName(action.type));
        }
        ActionSystemCommon::Initialize(action.actions, RunOf(action));
    }
    // Each component sets the same function, so repeating it changes nothing. It stays after the
    // last one ends; Press then finds no setting and answers false.
    WorldButtonBind::overrides() = Press;
}

void DoButtonOverrides::OnDestroy() {
    for (const OverrideAction& action : settings) {
        ActionSystemCommon::Terminate(action.actions, Object());
        // Press looks at the lock before it looks for a setting, so without this the button would
        // stay dead for the rest of the lock although its override has gone.
        state->lockedUntil.erase(action.type);
    }
}

// Goes by order of creation, then by order within the settings. Ended components stay in the list
// as empty references and are skipped. The result points into the component and holds only as long
// as that and its settings do.
DoButtonOverrides::Found DoButtonOverrides::Find(Buttons button) {
    for (const auto& overrides : state->all) {
        if (!overrides) continue;
        for (const OverrideAction& action : overrides->settings) {
            if (action.type == button) return {overrides.Get(), &action};
        }
    }
    return {};
}

bool DoButtonOverrides::Press(std::string_view hudButton) {
    const auto* row = std::ranges::find(hudButtons, hudButton, &HudButton::first);
    if (row == std::end(hudButtons)) return false;
    double now = engine::Time::Now();
    // True holds back the button's own action as well, even if the setting doesn't block it. With
    // a lock of 0.6 s, a press at 10.0 swallows those before 10.6.
    if (now < state->lockedUntil[row->second]) return true;
    Found found = Find(row->second);
    if (!found.action) return false;
    // Set before the actions run, so that one which presses the same button again meets the lock.
    state->lockedUntil[row->second] = now + found.action->buttonLockTime;
    bool blocks = found.action->blockDefaultAction;
    // They may end it.
    ActionSystemCommon::DoActions(found.action->actions, found.in->RunOf(*found.action),
                                  "DoButtonOverrides", found.in->Object().name);
    return blocks;
}

}  // namespace QuveloWorld
