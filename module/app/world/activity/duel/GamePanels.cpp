/*
 * Shows panels above duellists: a ribbon with the wins in a row, or a sign that they are over.
 * GamePanels keeps one entry per user id in panels_, and new panels enter it through Replace,
 * which removes the former one. The Create functions only choose the template and place; text and
 * animation follow once the panel exists. ShowRecord leaves its panel standing, while ShowWin and
 * ShowLoss also see to its removal.
 */
#include "module/app/world/activity/duel/GamePanels.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Items.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_DERIVED(QuveloWorld::GamePanel, VezeZurozu::Net::Hovering, anim)
ENGINE_COMPONENT(QuveloWorld::GameRecordPanelView, "QuveloWorld.GameRecordPanelView", ribbonSprites,
                 frillSprites, frill, ribbon, numberText, descriptionText)
ENGINE_COMPONENT(QuveloWorld::GameLosePanelView, "QuveloWorld.GameLosePanelView")

namespace QuveloWorld {

namespace {

using MasterData::Constants;
using MasterData::WorldLocalization;

constexpr const char* highestGrade = "FieldgameWinstreakIconLv5";
/// Above the name.
constexpr engine::Vector3 overHead{0, 0.15F, 0};

// The middle text runs from two wins to one below the top grade's threshold: if that were 10, 9
// would still get it and 10 the last text.
const char* Caption(int winCount) {
    if (winCount <= 1) return "QW_Sc_ArmWrestling_VictoryCount_1";
    return winCount < Constants::GetInt(highestGrade) ? "QW_Sc_ArmWrestling_VictoryCount_2"
                                                      : "QW_Sc_ArmWrestling_VictoryCount_3";
}

void ShowOne(engine::Picture* picture, const std::vector<engine::Shared<engine::Texture>>& sprites,
             size_t number) {
    if (picture && number < sprites.size()) picture->texture = sprites[number];
}

}  // namespace

int GameRecordPanelView::Grade(int winCount) {
    constexpr const char* grades[] = {highestGrade, "FieldgameWinstreakIconLv4",
                                      "FieldgameWinstreakIconLv3", "FieldgameWinstreakIconLv2"};
    int grade = int(std::size(grades));
    // Goes from the highest threshold down and loses one grade for each that isn't reached: a
    // count that reaches Lv3 but not Lv4 misses two and ends at 4 - 2 = 2. Below all four it is 0.
    // This works only while the constants fall in the order of the list.
    for (const char* least : grades) {
        if (winCount >= Constants::GetInt(least)) break;
        --grade;
    }
    return grade;
}

GameRecordPanelView* GameRecordPanelView::Create(engine::SceneObject& player, int winCount) {
    // Grades count from 0, the templates from 1: grade 4 loads Game_Panel_WIN_05.
    std::string name = "Game/Game_Panel_WIN_0" + std::to_string(Grade(winCount) + 1);
    return Add<GameRecordPanelView>(name, player, HoverKind::Record, overHead);
}

void GameRecordPanelView::ShowRecord(bool isFirst, int winCount) {
    ShowOne(frill.Get(), frillSprites, isFirst ? 0 : 1);
    ShowOne(ribbon.Get(), ribbonSprites, isFirst ? 0 : 1);
    if (numberText) numberText->text = std::to_string(winCount);
    if (descriptionText) descriptionText->text = WorldLocalization::GetRaw(Caption(winCount));
}

GameLosePanelView* GameLosePanelView::Create(engine::SceneObject& player) {
    return Add<GameLosePanelView>("Game/Game_Panel_LOSE", player, HoverKind::Loss, overHead);
}

// --- Of all duellists ------------------------------------------------------------------------------

namespace {

engine::SceneObject* PlayerObject(const std::string& user) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    return player ? player->object.Get() : nullptr;
}

}  // namespace

GamePanel* GamePanels::Of(const std::string& user) const {
    auto panel = panels_.find(user);
    return panel == panels_.end() ? nullptr : panel->second.Get();
}

void GamePanels::Remove(const std::string& user, double after) {
    if (GamePanel* panel = Of(user)) Destroy(panel->Object(), after);
    // After a delayed removal the entry stays in the map, so a later Replace or Remove can still
    // reach the panel.
    if (after == 0) panels_.erase(user);
}

void GamePanels::Replace(const std::string& user, GamePanel* panel) {
    // What can't be shown leaves the former one.
    if (!panel) return;
    Remove(user);
    panels_[user] = panel;
}

void GamePanels::ShowRecord(const std::string& user, bool isFirst, int wins) {
    if (wins <= 0) return Remove(user);
    engine::SceneObject* player = PlayerObject(user);
    auto* panel = player ? GameRecordPanelView::Create(*player, wins) : nullptr;
    if (panel) panel->ShowRecord(isFirst, wins);
    Replace(user, panel);
}

void GamePanels::ShowWin(const std::string& user, bool isFirst, int before, int wins) {
    using Record = GameRecordPanelView;
    auto* record = dynamic_cast<Record*>(Of(user));
    // Zero wins have no panel, though their grade can equal that of the first win. So 0 counts as
    // a change of grade and leads to a new panel.
    bool isSameGrade = before != 0 && Record::Grade(before) == Record::Grade(wins);
    if (isSameGrade && record) {
        record->ShowRecord(isFirst, wins);
        record->PlayCountAnimation();
    } else if (!isSameGrade) {
        ShowRecord(user, isFirst, wins);
        record = dynamic_cast<Record*>(Of(user));
        if (record) record->PlayGradeAnimation();
    }
    Remove(user, seconds);
}

void GamePanels::ShowLoss(const std::string& user, int before) {
    auto* record = dynamic_cast<GameRecordPanelView*>(Of(user));
    // Without a streak or its panel there is nothing to turn grey, so whatever hangs there goes at
    // once.
    if (before < 1 || !record) return Remove(user);
    record->PlayGrayscaleAnimation();
    engine::After(*record, 0.5, [this, user] {
        // Looked up again, because the player may have gone during the half second. Replace then
        // keeps the grey panel, and the delayed Remove below takes that one away.
        engine::SceneObject* player = PlayerObject(user);
        auto* panel = player ? GameLosePanelView::Create(*player) : nullptr;
        Replace(user, panel);
        if (panel) panel->PlayLoseAnimation();
        Remove(user, 2.5);
    });
}

}  // namespace QuveloWorld
