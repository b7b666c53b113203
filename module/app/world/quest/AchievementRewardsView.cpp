/*
 * Lays out a category's quests as a line of dots and reward cells, and runs a slider along it to
 * the last completed quest. Stops works out which quests are shown and where, Build makes the
 * cells from that, and Move animates the slider and builds again if the stops have changed
 * meanwhile. The view reads the achievements straight from the quest manager, so the manager has
 * to exist before Show or SetProgress is called. A cell takes its own reward when it is pressed.
 */
#include "module/app/world/quest/AchievementRewardsView.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/world/quest/WorldAchievementRewardPopup.h"
#include "module/app/world/quest/WorldQuestManager.h"

ENGINE_COMPONENT(QuveloWorld::AchievementRewardCellView, "QuveloWorld.AchievementRewardCellView",
                 icon, iconHidden, rewardEffect, getFrame, dotImage)
ENGINE_CALLS(QuveloWorld::AchievementRewardCellView, OnClick)
ENGINE_COMPONENT(QuveloWorld::AchievementRewardsView, "QuveloWorld.AchievementRewardsView",
                 cellsParent, dotCellTemplate, rewardCellTemplate, slider, scroll, spacing)

namespace QuveloWorld {

using engine::SceneObject;

namespace {

WorldQuestManager* Manager() { return RoomController::Find<WorldQuestManager>(); }

// Only x is set; y stays as in the template. The copy has to be switched on, because OnStart
// switches the templates off.
SceneObject& PlaceAt(const SceneObject& original, SceneObject& parent, float x) {
    SceneObject& cell = engine::Instantiate(original, &parent);
    cell.SetActive(true);
    engine::UiRect& rect = engine::UiRect::Of(cell);
    rect.SetPosition({x, rect.Position().y});
    return cell;
}

}  // namespace

// --- A reward --------------------------------------------------------------------------------------

void AchievementRewardCellView::Init(const MasterData::QuestRewardRow& reward, State state,
                                     bool isHiddenReward) {
    questId_ = reward.key;
    isHidden_ = isHiddenReward;
    icon->SetRewardIcon(reward);
    SetState(state);
}

void AchievementRewardCellView::SetState(State state) {
    // A hidden reward keeps its secret even when it is complete: it glows, but the icon shows only
    // after it was taken.
    bool isSecret = isHidden_ && state != State::Rewarded;
    icon->Object().SetActive(!isSecret);
    iconHidden->SetActive(isSecret);
    rewardEffect->SetActive(state == State::Complete);
    getFrame->SetActive(state == State::Rewarded);
    dotImage->color = *engine::Color::Parse(state == State::Rewarded ? "#FF5F7E" : "#FFFFFF");
}

void AchievementRewardCellView::OnClick() {
    WorldQuestManager* manager = Manager();
    // The cell keeps only the id and looks the quest up at each press, so it sees the newest
    // record.
    QuestPtr quest = manager ? manager->Achieved().GetAchieveQuest(questId_) : nullptr;
    bool isDue = quest && quest->HasReward() && quest->record.completed();
    // The order matters: isAsking_ is set only when the reward is due. Otherwise a press that came
    // too early would lock the cell for good.
    if (!isDue || std::exchange(isAsking_, true)) return;
    // Build may destroy this cell before the answer is there, so both callbacks hold a Ref and
    // test it first.
    engine::Ref self(this);
    manager->RequestReward(
        quest,
        [self](const qwpb::ResGetReward& told) {
            if (!self) return;
            self->isAsking_ = false;
            // An answer without a quest changes nothing on the cell, which can then be pressed
            // again.
            if (!told.quest().questid().empty()) self->Start(self->ShowTaken(told));
        },
        [self](const engine::RpcStatus& status, const std::string& label) {
            if (self) self->isAsking_ = false;
            OnRpcException()(status, label);
        });
}

// Takes the answer by value, because the routine goes on after the callback's reference has ended.
engine::Routine AchievementRewardCellView::ShowTaken(qwpb::ResGetReward told) {
    if (auto* popup = WorldAchievementRewardPopup::Show(told)) co_await popup->Open();
    SetState(State::Rewarded);
}

// --- The way ---------------------------------------------------------------------------------------

std::vector<AchievementRewardsView::Stop> AchievementRewardsView::Stops(
    const Achievements& achievements, float spacing) {
    std::vector<Stop> stops;
    float length = 0;
    // With a spacing of 35, a reward at the start gets 35 + 8 of extra room and then 35 + 48, so
    // it stands at 126. A dot after it brings the length to 169 and stands at 177. A reward after
    // that dot needs no extra room and stands at 252.
    bool needsGap = true;
    for (const auto& group : MasterData::AchievementGroup::Get(achievements.Category())) {
        auto quests =
            MasterData::QuestGroup::Where(&MasterData::QuestGroupRow::group, group.groupName);
        std::ranges::stable_sort(quests, {}, [](const auto& row) { return row->display; });
        for (const auto& row : quests) {
            // Skipped before the length changes, so a quest that isn't listed leaves no gap that
            // would give it away.
            if (!achievements.IsListed(row->quest_id)) continue;
            bool hasReward = MasterData::QuestReward::Get(row->quest_id) != nullptr;
            // Rewards beside each other, and the first one, need more room than dots.
            if (hasReward && needsGap) length += spacing + CELL_WIDTH;
            length += spacing + (hasReward ? REWARD_CELL_WITDH : CELL_WIDTH);
            stops.push_back({row->quest_id, hasReward, hasReward ? length : length + CELL_WIDTH});
            needsGap = hasReward;
        }
    }
    return stops;
}

void AchievementRewardsView::OnStart() {
    rewardCellTemplate->Object().SetActive(false);
    dotCellTemplate->SetActive(false);
    // From then on it stays where the user has put it.
    engine::WatchOnce(
        *this, [this] { return scroll->Dragging(); }, std::identity(),
        [this](bool) { userScroll_ = true; });
}

void AchievementRewardsView::Show() {
    Build();
    moving_.Stop();
    // With no time and no quest, Move jumps to its goal and lights no cell.
    moving_ = Start(Move(Reached(), 0, ""));
}

void AchievementRewardsView::Build() {
    for (const auto& cell : cells_) engine::Destroy(*cell);
    cells_.clear();
    rewards_.clear();
    const Achievements& achieved = Manager()->Achieved();
    stops_ = Stops(achieved, spacing);
    for (const Stop& stop : stops_) {
        if (!stop.hasReward) {
            cells_.emplace_back(PlaceAt(*dotCellTemplate, *cellsParent, stop.position));
            continue;
        }
        auto& object = PlaceAt(rewardCellTemplate->Object(), *cellsParent, stop.position);
        auto* cell = object.Get<AchievementRewardCellView>();
        QuestPtr quest = achieved.GetAchieveQuest(stop.quest);
        using State = AchievementRewardCellView::State;
        // The reward is asked for first, since a quest whose reward was taken may be completed as
        // well. A quest that the achievements don't hold counts as open.
        State state = !quest                      ? State::Open
                      : quest->record.reward()    ? State::Rewarded
                      : quest->record.completed() ? State::Complete
                                                  : State::Open;
        // The row is there: Stops set hasReward by the same lookup.
        cell->Init(*MasterData::QuestReward::Get(stop.quest), state, achieved.IsHidden(stop.quest));
        cells_.emplace_back(object);
        rewards_.emplace(stop.quest, *cell);
    }
    float length = stops_.empty() ? 0 : stops_.back().position;
    // So that the last one can be seen whole.
    constexpr float overhang = 40;
    // Never narrower than the window: a length of 378 gives 418, but 500 in a window of 500.
    scroll->content->SetWidth(std::max(length + overhang, WindowWidth()));
    // At least 1, so that the slider keeps a range even without stops.
    slider->most = std::max(length, 1.0F);
    // The slider is as wide as its range is long, so a stop's position serves directly as a slider
    // value.
    engine::UiRect::Of(slider->Object()).SetWidth(length);
}

float AchievementRewardsView::WindowWidth() const {
    return engine::UiRect::Of(scroll->Object()).Width();
}

// The last completed stop in order decides, not how many there are. With the first and third
// completed it is the third's position, and with none it is 0.
float AchievementRewardsView::Reached() const {
    float reached = 0;
    for (const Stop& stop : stops_) {
        QuestPtr quest = Manager()->Achieved().GetAchieveQuest(stop.quest);
        if (quest && quest->record.completed()) reached = stop.position;
    }
    return reached;
}

void AchievementRewardsView::SetProgress(const std::string& quest) {
    // Quests may be completed in any order: an earlier one doesn't take the way back.
    float reached = Reached();
    constexpr float seconds = 0.3F;
    moving_.Stop();
    // When the slider is already there, no time is spent and the cell lights up at once.
    moving_ = Start(Move(reached, reached == slider->value ? 0 : seconds, quest));
}

engine::Routine AchievementRewardsView::Move(float to, float seconds, std::string quest) {
    float from = slider->value;
    float scrolledFrom = scroll->Position().x;
    // Half of what doesn't fit into the window. With a way of 900 and a window of 300 it is 300:
    // the scroll stays at 0 up to 300, is at 0.5 for 450 and at 1 from 600 on. If everything fits,
    // nothing is scrolled.
    float edge = (slider->most - WindowWidth()) / 2;
    bool follows = edge > 0 && !userScroll_;
    float scrolledTo = std::clamp((to - edge) / WindowWidth(), 0.0F, 1.0F);
    double began = engine::Time::Now();
    for (float done = 0; done < 1;) {
        // Without a duration this is 1 at once, so the loop runs a single time and doesn't wait
        // for a frame.
        done = seconds > 0 ? std::min(float(engine::Time::Now() - began) / seconds, 1.0F) : 1;
        // Slow at both ends: 0.25 becomes 0.125, 0.5 stays, 0.75 becomes 0.875.
        float eased = done < 0.5F ? 2 * done * done : 1 - 2 * (1 - done) * (1 - done);
        slider->SetValue(std::lerp(from, to, eased));
        if (follows) scroll->SetPosition({std::lerp(scrolledFrom, scrolledTo, eased), 0});
        if (done < 1) co_await engine::NextFrame{};
    }
    // Reached only when the slider has arrived. A quest without a reward has no entry here, and
    // neither has the empty id from Show.
    auto reward = rewards_.find(quest);
    if (reward != rewards_.end() && reward->second) {
        reward->second->SetState(AchievementRewardCellView::State::Complete);
    }
    // What was hidden may have come to light.
    if (Stops(Manager()->Achieved(), spacing) == stops_) co_return;
    engine::Vector2 place = scroll->Position();
    // Not Show, which would stop moving_, the routine that is running here.
    Build();
    // New stops push later ones along, so the old slider value may no longer match the last
    // completed quest.
    slider->SetValue(Reached());
    if (userScroll_) scroll->SetPosition(place);
}

SceneObject* AchievementRewardsView::LastVisibleReward() const {
    // The window's right edge in the content's own measure: a window of 300 with the content at
    // -200 ends at 500.
    float end = WindowWidth() - scroll->content->Position().x;
    SceneObject* last = nullptr;
    for (const Stop& stop : stops_) {
        auto reward = rewards_.find(stop.quest);
        if (reward != rewards_.end() && reward->second && stop.position <= end) {
            last = &reward->second->Object();
        }
    }
    return last;
}

}  // namespace QuveloWorld
