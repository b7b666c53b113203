/*
 * Connects the quest buttons of a world with their popups, the WorldQuestManager and the map's
 * event. QuestScreens turns presses into popups, while the button components keep their icons,
 * dots and counts in step with the manager or with shared variables. In the other direction,
 * ActionSetAchievementData lets a map hand its achievement settings to the manager.
 */
#include "module/app/world/quest/QuestScreens.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/quest/WorldAchievementPopup.h"
#include "module/app/world/quest/WorldEventQuestRewardPopup.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/quest/WorldQuestPopup.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::QuestScreens, "QuveloWorld.QuestScreens")
ENGINE_COMPONENT(QuveloWorld::WorldQuestButton, "QuveloWorld.WorldQuestButton", questRedDot)
ENGINE_COMPONENT(QuveloWorld::WorldAchievementButton, "QuveloWorld.WorldAchievementButton", button,
                 buttonIcon, redDot, count, isAchieveQuestButtonShow, isAchieveQuestCountShow,
                 hasNewAchieveQuestReward, achieveQuestButtonIcon, achieveQuestCount)
ENGINE_COMPONENT(QuveloWorld::WorldEventQuestRewardButton,
                 "QuveloWorld.WorldEventQuestRewardButton", buttonIcon)
ENGINE_COMPONENT(QuveloWorld::ActionSetAchievementData, "QuveloWorld.ActionSetAchievementData",
                 category, activeGroupKeys, hiddenQuestKeys, titleKey, nextKey, completeAllKey,
                 noQuestKey, buttonIcon, showCount)

namespace QuveloWorld {

namespace {

// Null while there is no room or its info hasn't come, so callers must test the result.
MasterData::BackgroundEvent::Found MapEvent() {
    auto* room = RoomController::Find<IWorldRoom>();
    return room && room->roomInfo() ? MasterData::BackgroundEvent::Get(room->roomInfo()->mapcode())
                                    : nullptr;
}

}  // namespace

void QuestScreens::Init() {
    WorldButtonBind::Pressed("Quest").Add(*this, [this] { OnClickQuest(); });
    WorldButtonBind::Pressed("Achievement").Add(*this, WorldAchievementPopup::Show);
    WorldButtonBind::Pressed("EventReward").Add(*this, [this] { OnClickQuestReward(); });
}

void QuestScreens::OnClickQuest() const {
    // A second press closes the popup again.
    if (auto* open = WorldBasePopup::FindActive<WorldQuestPopup>()) return open->Close();
    auto* manager = Find<WorldQuestManager>();
    if (!manager) return;
    // The popup isn't opened when loading ends: the user sees the toast and has to press again.
    if (!manager->IsDailyLoaded()) {
        manager->LoadDaily();
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Quest_Error_NotFoundQuest");
    }
    auto* popup = WorldBasePopup::Create<WorldQuestPopup>(WorldBasePopup::LAYER::MENU);
    if (popup) popup->Open();
}

void QuestScreens::OnClickQuestReward() const {
    auto event = MapEvent();
    // Unlike the quest button, a second press leaves the open popup as it is.
    if (!event || WorldBasePopup::FindActive<WorldEventQuestRewardPopup>()) return;
    // The tower counts its event's coins itself.
    const char* name =
        event->key == "map/Game_Jump" ? "JumpGameEventRewardPopup" : "WorldEventQuestRewardPopup";
    // Creating by name needs the cast; the popup of either name must derive from
    // WorldEventQuestRewardPopup, or it gets neither its event nor the call to open.
    auto* popup = dynamic_cast<WorldEventQuestRewardPopup*>(
        WorldBasePopup::CreateByName(name, WorldBasePopup::LAYER::MENU));
    if (!popup) return;
    // The event has to be set before the popup opens.
    popup->Init(event->event_id);
    popup->Open();
}

// --- Buttons ---------------------------------------------------------------------------------------

void WorldQuestButton::OnStart() {
    // The manager may come later than the button, so it is looked up until found and then kept in
    // the lambda, which is why that is mutable. Until then there is no red dot.
    auto hasNew = [manager = engine::Ref<WorldQuestManager>()]() mutable {
        if (!manager) manager = RoomController::Find<WorldQuestManager>();
        return manager && manager->hasNew();
    };
    engine::Watch(*this, hasNew, [this](bool isNew) { questRedDot->SetActive(isNew); });
}

void WorldAchievementButton::OnStart() {
    // Listens for changes and also shows the present value at once, as a variable set before the
    // start may not change again.
    auto follow = [this](const auto& variable, auto show) {
        variable->OnChanged.Add(*this, show);
        show(variable->value());
    };
    follow(isAchieveQuestButtonShow, [this](bool /*isThere*/) { ShowButton(); });
    follow(achieveQuestButtonIcon, [this](const std::string& icon) { ChangeIcon(icon); });
    follow(hasNewAchieveQuestReward, [this](bool isNew) { redDot->SetActive(isNew); });
    // Serves a text and a flag alike, so it ignores what it is given and reads both variables. A
    // count "3/10" with the flag on is visible; with the flag off or an empty count the parent
    // object is hidden, too.
    auto showCount = [this](const auto& /*changed*/) {
        count->text = achieveQuestCount->value();
        // Nothing is known yet where the quests haven't come.
        count->Object().Parent()->SetActive(isAchieveQuestCountShow->value() &&
                                            !count->text.empty());
    };
    follow(achieveQuestCount, showCount);
    follow(isAchieveQuestCountShow, showCount);
}

void WorldAchievementButton::ChangeIcon(const std::string& newIcon) {
    // An empty name keeps the icon and the button as they are.
    if (newIcon.empty()) return;
    // Hides the button until the new picture is there, so the old one isn't seen under the new
    // setting.
    hasIcon_ = false;
    ShowButton();
    VezeZurozu::Net::Extensions::LoadItem(*buttonIcon, newIcon)
        .Then(*this, [this](const engine::Result<>& loaded) {
            // Another one is on its way.
            if (!loaded && loaded.Error().IsCancelled()) return;
            // Also reached when loading failed for a reason other than cancelling, so a missing
            // picture doesn't hide the button for good.
            hasIcon_ = true;
            ShowButton();
        });
}

void WorldAchievementButton::ShowButton() const {
    // The icon and the flag may come in either order; whichever is last makes the button appear.
    const bool show = hasIcon_ && isAchieveQuestButtonShow->value();
    button->SetActive(show);
    // Hiding the button alone would leave a gap, so this object is taken out of the layout as
    // well.
    Object().Get<engine::LayoutElement>()->ignored = !show;
}

void WorldEventQuestRewardButton::OnEnable() {
    // Runs whenever the button is enabled; without an event the icon isn't touched.
    if (auto event = MapEvent()) {
        VezeZurozu::Net::Extensions::LoadItem(*buttonIcon, event->button_icon);
    }
}

// --- Maps ------------------------------------------------------------------------------------------

void ActionSetAchievementData::Do(const ActionRun& /*run*/) {
    // Without a category or a manager a warning is logged and the earlier achievements stay in
    // force.
    if (category.empty()) {
        return ActionSystemCommon::LogWarning("SetAchievementData({0}): category is NULL!", name);
    }
    auto* manager = RoomController::Find<WorldQuestManager>();
    if (!manager) {
        return ActionSystemCommon::LogWarning("SetAchievementData({0}): WorldQuestManager is NULL!",
                                              name);
    }
    // The texts go by position: title, next, all completed, no quest. A changed order would
    // compile and show the wrong ones.
    manager->SetAchievements({.category = category,
                              .activeGroups = activeGroupKeys,
                              .hiddenQuests = hiddenQuestKeys,
                              .texts = {titleKey, nextKey, completeAllKey, noQuestKey},
                              .icon = buttonIcon,
                              .showsCount = showCount});
    ActionSystemCommon::Log("SetAchievementData({0}): OK ({1}, {2}, {3})", name, category,
                            engine::Text::Join(activeGroupKeys, "&"),
                            engine::Text::Join(hiddenQuestKeys, "&"));
}

}  // namespace QuveloWorld
