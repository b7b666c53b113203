/*
 * Plays the end of a shooting game: a bar fills from the total before the game to the total with
 * it, one reward step at a time. SetData fills both groups of widgets, picks the one to show and
 * starts PlayScore. That asks StepAfter for the step ahead, moves towards it and waits in
 * ShowReward when it is reached.
 */
#include "module/app/world/activity/shooting/WorldShootingResultPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(QuveloWorld::WorldShootingResultPopup,
                 "QuveloWorld.Shooting.WorldShootingResultPopup", reward, imgRewardItem, textReward,
                 groupBasic, go_new_record, text_score, text_total_score, text_reward_score, slider,
                 image_reward, groupFinish, go_new_record_finish, text_score_finish,
                 text_total_score_finish)
ENGINE_CALLS(QuveloWorld::WorldShootingResultPopup, OnClickCloseRewardPopup)

namespace QuveloWorld {

using VezeZurozu::Net::Debug;

using Popup = WorldShootingResultPopup;
using Table = MasterData::ShootingScoreReward;

namespace {

std::string Points(int64_t points) { return engine::Format("{0:#,0}", points); }

/// The next step beyond so many points, and where its way begins.
struct Step {
    std::optional<MasterData::ShootingScoreRewardRow> next;
    int64_t base = 0;
};
// Relies on rows in ascending order of score. With steps at 100 and 300, 100 points give 300 as
// next and 100 as base, because a step reached exactly counts as passed; 300 points give no next.
Step StepAfter(int64_t points) {
    Step step;
    for (const auto& row : Table::All()) {
        if (row->score > points) {
            step.next = *row;
            break;
        }
        step.base = row->score;
    }
    return step;
}

engine::Answer<Reward::View> Describe(const MasterData::ShootingScoreRewardRow& row) {
    constexpr std::string_view text = "QW_Sc_Pindlewick_Reward";
    return Reward{.id = row.reward, .won = row.cnt}.Describe({text, text, text, text});
}

}  // namespace

Popup* Popup::Create(const Data& data) {
    auto* popup = WorldBasePopup::Create<Popup>(LAYER::MENU);
    if (popup) popup->SetData(data);
    return popup;
}

void Popup::SetData(const Data& data) {
    for (const auto& text : {text_score, text_score_finish}) text->text = Points(data.score);
    for (const auto& mark : {go_new_record, go_new_record_finish})
        mark->SetActive(data.isNewRecord);
    reward->SetActive(false);
    // The total already contains this game: 350 with a score of 120 starts the bar at 230.
    int64_t begin = data.total_score - data.score;
    text_total_score_finish->text = Points(data.total_score);
    // Chosen by the total before the game, so a game that passes the last step still begins in the
    // basic group.
    SetGroup(StepAfter(begin).next.has_value());
    engine::Dispatcher::Start(PlayScore(begin, data.total_score), *this);
}

void Popup::SetGroup(bool isBasic) const {
    groupBasic->SetActive(isBasic);
    groupFinish->SetActive(!isBasic);
}

void Popup::SetSlider(int64_t score, int64_t base, int64_t end) const {
    text_total_score->text = Points(score);
    // An empty span counts as full and avoids a division by zero. Between 100 and 300, a score of
    // 150 fills a quarter.
    slider->filled = end > base ? float(score - base) / float(end - base) : 1;
}

void Popup::SetReward(const Row& row) {
    text_reward_score->text = engine::Format("/{0:#,0}", row.score);
    Describe(row).Then(*this, [this](const engine::Result<Reward::View>& view) {
        if (view) image_reward->Show(*view);
    });
}

// Each round handles one step. From 80 to 350 with steps at 100 and 300 it goes to 100, shows that
// reward, goes to 300, shows the next, then finds no step ahead and switches to the finish group.
engine::Routine Popup::PlayScore(int64_t begin, int64_t end) {
    constexpr double part = 0.4;
    int64_t current = begin;
    while (true) {
        auto [next, base] = StepAfter(current);
        if (!next) co_return SetGroup(false);
        int64_t target = std::min(int64_t(next->score), end);
        SetReward(*next);
        SetSlider(current, base, next->score);
        co_await engine::Seconds(part);
        double began = engine::Time::Now();
        for (double share = 0; share < 1; share = (engine::Time::Now() - began) / part) {
            SetSlider(current + int64_t(double(target - current) * share), base, next->score);
            co_await engine::NextFrame();
        }
        // The loop ends without drawing a share of 1, so the exact target is set here.
        current = target;
        SetSlider(current, base, next->score);
        // Short of the step, the points are used up and no reward is due.
        if (current != next->score) co_return;
        co_await ShowReward(*next);
        if (current >= end) co_return;
    }
}

/// Until the user has seen it.
engine::Routine Popup::ShowReward(Row row) {
    auto view = co_await Describe(row);
    if (!view) {
        Debug::LogError("해당하는 Content가 없습니다. " + row.reward);
        co_return;
    }
    imgRewardItem->Show(*view);
    textReward->text = MasterData::WorldLocalization::Get("QW_Sc_Pindlewick_Reward");
    reward->SetActive(true);
    // OnClickCloseRewardPopup ends the wait by hiding the reward; so does the object's
    // disappearance.
    co_await engine::While([this] { return reward && reward->Active(); });
}

}  // namespace QuveloWorld
