/*
 * Shows the rewards of a map's event as cells along a slider of coins and lets the user claim
 * those he has reached. `Init` reads the event and its rewards from the tables, `ShowSteps` builds
 * the cells, and each cell then loads its own picture. A click goes from the cell up to the popup,
 * which asks the server through `Request`; the answer marks the cell and opens the receive popup.
 * Coins and received steps live in the `WorldQuestManager`, so the popup builds its cells anew
 * whenever that reports a daily load.
 */
#include "module/app/world/quest/WorldEventQuestRewardPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/item/RewardStrip.h"
#include "module/app/world/quest/WorldQuestManager.h"

ENGINE_COMPONENT(QuveloWorld::WorldEventQuestRewardCellView,
                 "QuveloWorld.WorldEventQuestRewardCellView", imageReward, getMarkObject, barObject,
                 coinText, countText, getColor, nextColor, effectName, effectRoot)
ENGINE_CALLS(QuveloWorld::WorldEventQuestRewardCellView, OnClick)
ENGINE_COMPONENT(QuveloWorld::WorldEventQuestRewardPopup, "QuveloWorld.WorldEventQuestRewardPopup",
                 widthPhase, cellTemplate, parentCells, slider, scroll, coinText, titleText,
                 guideText, iconImage)
ENGINE_COMPONENT(QuveloWorld::WorldEventQuestRewardReceivePopup,
                 "QuveloWorld.WorldEventQuestRewardReceivePopup", imgRewardItem, textReward)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Debug;
using VezeZurozu::Net::Extensions;

namespace {

WorldQuestManager* Quests() { return RoomController::Find<WorldQuestManager>(); }

// `status` holds the coins that a reward takes and serves as its key within the event. The first
// row wins if two take the same; null when none does.
MasterData::EventReward::Found RewardOf(const std::string& eventId, int32_t coin) {
    auto rows = MasterData::EventReward::GetList(eventId);
    auto row = std::ranges::find(rows, coin, [](const auto& each) { return each->status; });
    return row == rows.end() ? nullptr : *row;
}

}  // namespace

// --- A reward --------------------------------------------------------------------------------------

void WorldEventQuestRewardCellView::Init(int32_t coin, State state, bool isLast) {
    coin_ = coin;
    coinText->text = engine::Format("{0:#,0}", coin);
    barObject->SetActive(!isLast);
    SetState(state);
}

void WorldEventQuestRewardCellView::SetState(State state) {
    state_ = state;
    getMarkObject->SetActive(state == State::Received);
    coinText->color = state == State::Received ? getColor : nextColor;
    // Both other states take the effect back, so a cell loses it as soon as its reward is
    // received.
    if (state != State::Reached) return effect_.Clear();
    effect_.Show(effectName, effectRoot ? *effectRoot : Object());
}

void WorldEventQuestRewardCellView::ShowContent(const std::string& id) {
    // Hidden until the content is found. An unknown id leaves a gap in the strip, while the other
    // cells keep their places.
    Object().SetActive(false);
    engine::Dispatcher::Start(LoadContent(id), *this);
}

engine::Routine WorldEventQuestRewardCellView::LoadContent(std::string id) {
    auto content = co_await QuveloContentsExtention::FindContentAsync(id);
    if (!content) co_return Debug::LogWarning("Event Quest Reward. Content is null. " + id);
    Object().SetActive(true);
    TextureDownloaderExtensions::SetTextureFromUrl(*imageReward, content->thumbnail,
                                                   engine::Color32{});
}

void WorldEventQuestRewardCellView::ShowIcon(const std::string& key, int32_t count) {
    Extensions::LoadTexture(*imageReward, key);
    if (countText) countText->text = std::to_string(count);
}

void WorldEventQuestRewardCellView::OnClick() {
    auto* popup = Object().GetAbove<WorldEventQuestRewardPopup>();
    // Cells that are still ahead or already received ignore the click.
    if (popup && state_ == State::Reached) popup->OnClick(coin_);
}

// --- All of them -----------------------------------------------------------------------------------

void WorldEventQuestRewardPopup::Init(const std::string& eventKey) {
    eventKey_ = eventKey;
    // Without a row for the event, the texts and `eventRewardType_` stay as they were, which is
    // "daily" at first.
    if (auto event = MasterData::BackgroundEvent::GetByEventId(eventKey)) {
        Extensions::LoadItem(*iconImage, event->icon);
        titleText->text = WorldLocalization::Get(event->localize_title);
        guideText->text = WorldLocalization::Get(event->localize_guide);
        eventRewardType_ = event->reward_type;
    }
    auto rows = MasterData::EventReward::GetList(eventKey);
    std::vector<Step> steps;
    for (const auto& row : rows) steps.push_back({row->status, IsRecievedEventStep(row->status)});
    const auto& cells = ShowSteps(steps, GetEventCoin());
    // `ShowSteps` makes one cell per step in the given order, so `cells[i]` belongs to `rows[i]`.
    // This has to come after it, because `ShowSteps` switches each cell on and would undo the
    // hiding in `ShowContent`.
    for (size_t i = 0; i < cells.size(); ++i) cells[i]->ShowContent(rows[i]->reward);
}

const std::vector<engine::Ref<WorldEventQuestRewardCellView>>&
WorldEventQuestRewardPopup::ShowSteps(const std::vector<Step>& steps, int32_t coins) {
    using State = WorldEventQuestRewardCellView::State;
    // Each daily load comes through here again, so the cells of the last time have to go first.
    for (const auto& cell : cells_) engine::Destroy(cell->Object());
    cells_.clear();
    cellTemplate->Object().SetActive(false);
    RewardStrip strip{.step = widthPhase};
    std::vector<int32_t> needs;
    for (const Step& step : steps) {
        auto& object = engine::Instantiate(cellTemplate->Object(), parentCells.Get());
        // `needs` grows at the end of each round, so its size is the index of this cell: 0 for the
        // first, 1 for the second.
        engine::UiRect::Of(object).SetPosition({strip.At(needs.size()), 0});
        auto* cell = object.Get<WorldEventQuestRewardCellView>();
        // Received wins over the coins. With 120 coins, an open step of 100 is Reached and one of
        // 200 is Ahead. The last step is told by its address, which works only while the loop
        // takes the steps by reference.
        cell->Init(step.coin,
                   step.isReceived      ? State::Received
                   : coins >= step.coin ? State::Reached
                                        : State::Ahead,
                   &step == &steps.back());
        object.SetActive(true);
        cells_.emplace_back(*cell);
        needs.push_back(step.coin);
    }
    coinText->text = engine::Format("{0:#,0}", coins);
    scroll->content->SetWidth(strip.Width(steps.size()));
    slider->SetValue(RewardStrip::Progress(needs, coins));
    // Comes after the slider is set, since `Scroll` reads its value.
    Scroll();
    return cells_;
}

void WorldEventQuestRewardPopup::OnStart() {
    WorldBasePopup::OnStart();
    // Its width differs between both ways of holding the phone.
    engine::Watch(
        *this, [this] { return engine::UiRect::Of(scroll->Object()).Width(); },
        [this](float) { Scroll(); });
    WorldQuestManager* quests = Quests();
    if (eventKey_.empty() || !quests) return;
    // The coins come with the day's quests, whose answer may be late or lost.
    quests->OnRefresh.Add(*this, [this](const std::string& what, const std::string&) {
        if (what == "dailyload") Init(eventKey_);
    });
    // If the day is loaded already, `Init` has seen the coins. Otherwise the answer raises
    // "dailyload" and the cells are built again; a load under way isn't doubled.
    if (!quests->IsDailyLoaded()) quests->LoadDaily();
}

void WorldEventQuestRewardPopup::Scroll() const {
    float window = engine::UiRect::Of(scroll->Object()).Width();
    RewardStrip strip{.step = widthPhase, .middle = window / 2, .window = window};
    // The part of the strip that doesn't fit the window. With a strip of 1000 and a window of 400
    // it is 600; a `ScrollX` of -300 then gives the position 0.5.
    float hidden = strip.Width(cells_.size()) - window;
    // A strip that fits needs no scrolling, and this keeps the division below from a zero.
    if (hidden <= 0) return;
    scroll->SetPosition(
        {std::clamp(-strip.ScrollX(cells_.size(), slider->value) / hidden, 0.0F, 1.0F), 0});
}

int32_t WorldEventQuestRewardPopup::GetEventCoin() const {
    return Quests() ? Quests()->GetEventCoin(eventKey_) : 0;
}
bool WorldEventQuestRewardPopup::IsRecievedEventStep(int32_t coin) const {
    return Quests() && Quests()->IsReceivedEventStep(eventKey_, coin);
}

void WorldEventQuestRewardPopup::Request(int32_t coin, Received received, OnCallFailed failed) {
    // The caller has to make sure that the manager is there, as `OnClick` does.
    Quests()->RequestEventReward(eventRewardType_, eventKey_, coin, std::move(received),
                                 std::move(failed));
}

void WorldEventQuestRewardPopup::OnClick(int32_t coin) {
    auto row = RewardOf(eventKey_, coin);
    // The exchange stands last, so the flag is set only when row and manager are there. Standing
    // first, it would block all later clicks after one for an unknown step.
    if (!row || !Quests() || std::exchange(isAsking_, true)) return;
    engine::Ref self(this);
    Request(
        coin,
        [self, row](const Reward& told) {
            // After a lost answer the manager may only know that the reward was given, not what it
            // was. Then the table's row stands in, with at least one piece: a `cnt` of 0 counts as
            // 1.
            Reward promised{.id = row->reward, .won = std::max(row->cnt, 1)};
            (told ? told : promised).Take();
            // The popup may be gone when the answer comes. The reward is taken before this check,
            // so the user gets it all the same.
            if (!self) return;
            self->isAsking_ = false;
            self->OnReceived(*row);
        },
        [self](const engine::RpcStatus& status, const std::string& label) {
            if (self) self->isAsking_ = false;
            Debug::LogFormat("GetEventQuestReward failed: {0}", status.detail);
            OnRpcException()(status, label);
        });
}

void WorldEventQuestRewardPopup::MakeReceived(int32_t coin) const {
    auto cell = std::ranges::find(cells_, coin, [](const auto& each) { return each->Coin(); });
    if (cell != cells_.end()) (*cell)->MakeReceived();
}

void WorldEventQuestRewardPopup::OnReceived(const MasterData::EventRewardRow& row) {
    // When the answer was lost, a daily load has come in between and may have rebuilt the cells
    // with this one already received; marking it again does no harm.
    MakeReceived(row.status);
    WorldEventQuestRewardReceivePopup::Show(eventKey_, row.status);
    SendMapStatistics("quveloworld.event.reward",
                      engine::Json::Object()
                          .Set("eventid", eventKey_)
                          .Set("score", Quests()->GetEventCoin(eventKey_))
                          .Set("reward", row.reward));
}

engine::Routine WorldEventQuestRewardPopup::InitAndOpen(std::string json, float autoClose) {
    auto told = engine::Json::Parse(json);
    // Has to come before the base opens the popup and takes the string over. Without an "eventKey"
    // the popup opens with what an earlier `Init` has set.
    if (told && told->Has("eventKey")) Init((*told)["eventKey"].AsText());
    co_await WorldBasePopup::InitAndOpen(std::move(json), autoClose);
}

// --- Received --------------------------------------------------------------------------------------

void WorldEventQuestRewardReceivePopup::Show(const std::string& eventId, int32_t step) {
    auto row = RewardOf(eventId, step);
    // No popup is created for a step that the tables lack.
    auto* popup = row ? Create<WorldEventQuestRewardReceivePopup>() : nullptr;
    if (!popup) return;
    if (auto event = MasterData::BackgroundEvent::GetByEventId(eventId)) {
        popup->textReward->text = WorldLocalization::Get(event->localize_reward);
    }
    // The popup opens without waiting for the picture.
    engine::Dispatcher::Start(popup->LoadContent(row->reward), *popup);
    popup->Open();
}

engine::Routine WorldEventQuestRewardReceivePopup::LoadContent(std::string id) {
    auto content = co_await QuveloContentsExtention::FindContentAsync(id);
    if (!content) co_return Debug::LogWarning("해당하는 Content가 없습니다. " + id);
    TextureDownloaderExtensions::SetTextureFromUrl(*imgRewardItem, content->thumbnail,
                                                   engine::Color32{});
}

}  // namespace QuveloWorld
