/*
 * Shows the reward steps in a row, with a bar for how far the user's points reach. Show lets one
 * popup be open at a time. Init sets up the bar and the scroll position from the whole table,
 * while AddCell makes each cell once its reward's description is there. Cells take their place
 * from their index, so the order in which they arrive doesn't matter.
 */
#include "module/app/world/activity/shooting/WorldShootingRewardPopup.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world/item/RewardStrip.h"

ENGINE_COMPONENT(QuveloWorld::WorldShootingRewardCell,
                 "QuveloWorld.Shooting.WorldShootingRewardCell", image_Reward, go_Get, go_Bar,
                 text_Score, getColor, nextColor)
ENGINE_COMPONENT(QuveloWorld::WorldShootingRewardPopup,
                 "QuveloWorld.Shooting.WorldShootingRewardPopup", width_phase, cell, parent_cells,
                 rect_content, slider, text_my_score)

namespace QuveloWorld {

using VezeZurozu::Net::Debug;

using Popup = WorldShootingRewardPopup;

void WorldShootingRewardCell::Init(const Reward::View& view, int32_t score, bool isReached,
                                   bool isLast) const {
    image_Reward->Show(view);
    go_Get->SetActive(isReached);
    go_Bar->SetActive(!isLast);
    text_Score->text = engine::Format("{0:#,0}", score);
    text_Score->color = isReached ? getColor : nextColor;
}

void Popup::Show(int64_t points) {
    // Somebody taps twice.
    auto* popup = FindActive<Popup>() ? nullptr : Create<Popup>(LAYER::MENU);
    // Either one is open already or none could be made.
    if (!popup) return;
    popup->Init(points);
    popup->Open();
}

void Popup::Init(int64_t points) {
    auto rows = MasterData::ShootingScoreReward::All();
    text_my_score->text = engine::Format("{0:#,0}", points);
    cell->SetActive(false);
    // Without steps only the points are shown; bar and content stay as they were.
    if (rows.empty()) return;
    constexpr float middle = 270;
    const RewardStrip strip{.step = float(width_phase), .left = 40, .right = 80, .middle = middle};
    std::vector<int32_t> needs;
    for (size_t i = 0; i < rows.size(); ++i) {
        needs.push_back(rows[i]->score);
        AddCell(i, *rows[i], points, i + 1 == rows.size());
    }
    // One share both fills the bar and sets the scroll position, so the two agree.
    float progress = RewardStrip::Progress(needs, points);
    slider->filled = progress;
    auto& content = engine::UiRect::Of(*rect_content);
    content.SetWidth(strip.Width(rows.size()));
    content.SetPosition({strip.ScrollX(rows.size(), progress), 0});
}

void Popup::AddCell(size_t place, const MasterData::ShootingScoreRewardRow& row, int64_t points,
                    bool isLast) {
    constexpr float left = 40;
    // The row and the points are captured by value, as the answer may come after Init has
    // returned.
    Reward{.id = row.reward, .won = row.cnt}.Describe({}).Then(
        *this, [this, place, row, points, isLast](const engine::Result<Reward::View>& view) {
            // A step without a description leaves a gap; the others keep their places.
            if (!view) {
                return Debug::LogError("ShootingScoreReward.reward. Content is null. " +
                                       row.reward);
            }
            engine::SceneObject& copy = engine::Instantiate(*cell, parent_cells.Get());
            // With a width_phase of 200 the cells stand at 240, 440 and so on. The 40 is also the
            // strip's left in Init; changing only one of them would move the cells against the
            // strip.
            copy.SetLocalPosition({float(width_phase) * float(place + 1) + left, 0, 0});
            copy.SetActive(true);
            copy.Get<WorldShootingRewardCell>()->Init(*view, row.score, points >= row.score,
                                                      isLast);
        });
}

}  // namespace QuveloWorld
