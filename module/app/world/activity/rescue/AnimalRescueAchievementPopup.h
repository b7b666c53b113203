#pragma once

#include "module/app/world/quest/WorldEventQuestRewardPopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld::Game {

/// What it brings to clear an area again and again: a way with rewards for each.
class AnimalRescueAchievementPopup : public WorldEventQuestRewardPopup {
public:
    /// The areas' names.
    engine::Ref<WorldList> taps;

    /// One at a time.
    static void Show();
    void Init(const std::string& areaKey) override;
    void OnClick(int32_t coin) override;

    void OnStart() override;

protected:
    void OnClosed() override;

private:
    void Refresh();

    std::vector<std::string> areas_;
    std::string currentArea_;
    /// As they are shown.
    int32_t clears_ = 0;
    bool isAsking_ = false;
};

}  // namespace QuveloWorld::Game
