/*
 * Declares the screen with the two tabs; the state of dailyToggle alone decides which one counts
 * as chosen.
 */
#pragma once

#include "engine/ui/Button.h"
#include "module/app/popup/Popup.h"

/// The day's quests and the games of chance, as two tabs.
class PlayController : public PopupBase<bool> {
public:
    engine::Ref<engine::Toggle> dailyToggle;
    engine::Ref<engine::Toggle> luckyChanceToggle;
    engine::Ref<engine::SceneObject> dailyBadge;
    engine::Ref<engine::SceneObject> luckyChanceBadge;
    engine::Ref<engine::SceneObject> attendanceBadge;
    engine::Ref<engine::SceneObject> questView;
    engine::Ref<engine::SceneObject> luckyChanceView;

    bool DailyQuestMode() const { return dailyToggle->isOn; }
    // Sets both toggles and the views, and the first call also asks for the day's bonus.
    void SetDailyQuestMode(bool value);
    void OpenAttenance();

    void OnCreate() override;
    void OnStart() override;

protected:
    void OnOpened() override;
    void OnBackKeyDown() override;

private:
    engine::Routine ShowLuckyChances(bool isShown);
    void ReportEntry(const std::string& place) const;

    // Set as soon as the bonus is asked for, not when the answer comes, and never set back.
    bool isDailyBonusAsked_ = false;
};
