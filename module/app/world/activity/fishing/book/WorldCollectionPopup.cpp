/*
 * Shows the fishing collection book page by page and claims its rewards. TurnTo first builds a
 * page from the tables with nothing caught, then asks the server, whose answer Take merges into
 * data_; the cells draw from that list. Claims for a grade or a whole page run through Claim,
 * which outlives the popup and shows the reward in it or, if it has gone, as a toast. page_
 * decides which answers still count, since the user may turn pages while a call is under way.
 */
#include "module/app/world/activity/fishing/book/WorldCollectionPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"
#include "module/app/master-data/Items.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/fishing/ShowPicture.h"
#include "module/app/world/activity/fishing/WorldFishingRewardView.h"
#include "module/app/world/item/Balance.h"

ENGINE_RECORD(QuveloWorld::WorldCollectionPopup::RewardUI, root, picture, textReward)
ENGINE_RECORD(QuveloWorld::WorldCollectionPopup::FishInfoUI, root, textTargetPlace, textTargetBait)
ENGINE_COMPONENT(QuveloWorld::WorldCollectionPopup, "QuveloWorld.WorldCollectionPopup",
                 textCoinCount, textVokkCount, progress, textProgress, textPageName, textPageCount,
                 imgPageThumbnail, prevButton, nextButton, pageReward, textRewardCount, checkReward,
                 pageRewardButton, pageRewardEffect, list, rewardUI, fishInfoUI)
ENGINE_CALLS(QuveloWorld::WorldCollectionPopup, OnPrev, OnNext, OnGetPageReward, OnCloseReward)
ENGINE_COMPONENT(QuveloWorld::WorldCollectionCellView, "QuveloWorld.WorldCollectionCellView",
                 thumbnail, reward, title, size, gradeGroup, gradeIcons, enabledTextColor,
                 disabledTextColor, enabledIconColor, disabledIconColor)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Debug;
using VezeZurozu::Net::Extensions;
using VezeZurozu::Net::OnRpcException;

namespace {

constexpr const char* section = "fishing";
/// In the order in which their rewards are claimed.
constexpr std::string_view grades[] = {"bronze", "silver", "gold"};

// Can be null, so each caller here tests it before a call.
auto* Server() { return VezeZurozu::Net::Static<VezeZurozu::Net::World::RpcManager>::Instance(); }

int PageCount() { return int(MasterData::CollectionPageReward::All().size()); }

bool Has(const std::vector<std::string>& list, std::string_view grade) {
    return std::ranges::count(list, grade) > 0;
}

// An empty list gives the text for "nothing" rather than a blank, which OnShowFishInfo uses too
// when it finds no navigation row. Two names give "A, B".
std::string Joined(const std::vector<std::string>& names) {
    if (names.empty()) return WorldLocalization::Get("QW_Collection_Fishing_FavoriteBiteNothing");
    std::string text;
    for (const std::string& name : names) text += (text.empty() ? "" : ", ") + name;
    return text;
}

std::string PlacesOf(const MasterData::CollectionNavigationRow& navigation, bool isFish) {
    // What is not a fish gets the text for all places, whatever its row lists.
    if (!isFish) return WorldLocalization::Get("QW_Tooltip_FishingMap_ALL");
    std::vector<std::string> names;
    for (const std::string& map : navigation.background) {
        auto found = VezeZurozu::Net::WorldContents::FindAny(engine::Text::Trim(map));
        // Unknown places are left out; if none is known, Joined gives its text for an empty list.
        if (found) names.push_back(found->displayName);
    }
    return Joined(names);
}

std::string BaitsOf(const MasterData::CollectionNavigationRow& navigation) {
    std::vector<std::string> names;
    for (const std::string& bait : navigation.prefer_bait) {
        auto found = MasterData::FishingItem::Get(engine::Text::Trim(bait));
        if (found) names.push_back(found->GetName());
    }
    return Joined(names);
}

// Coins are read from the balance, everything else from the item quantities. Claim compares two of
// these readings to learn an amount.
int64_t Owned(const std::string& thing) {
    return thing == Balance::Coin ? Balance::Of(thing) : QuveloAccountUser::GetItemQuantity(thing);
}

/// The user's from now on, whoever looks. Nothing when it can't be shown. `reason`: for statistics.
Reward Receive(const qwpb::CashItem& cash, const qwpb::InventoryItem& item,
               const std::string& reason) {
    // Cash of another kind, or coins of amount 0, fall through to the item.
    bool isCoin = cash.cashid() == Balance::Coin && cash.changedcash() > 0;
    Reward won = isCoin ? Reward::Of(cash) : Reward::Of(item);
    // Booked before the check below: an item missing from the table can't be shown, but the user
    // has it all the same.
    if (won) won.Take();
    if (!won || (!isCoin && !MasterData::Item::Get(won.id))) {
        Debug::LogErrorFormat(
            "[WorldCollectionController.RewardUI] 획득한 {0}에 해당되는 컨텐츠를 찾지 못했어요.",
            won ? "아이템" : "보상");
        return {};
    }
    QuveloAnalytics::CustomEvent("quveloworld.fishing.reward",
                                 engine::Json::Object()
                                     .Set("type", isCoin ? "coin" : "item")
                                     .Set("reason", reason)
                                     .Set("quantity", won.won),
                                 AnalyticsType::Ferrow);
    return won;
}

}  // namespace

void WorldCollectionPopup::Show() {
    // A second call while the book is active changes nothing.
    if (FindActive<WorldCollectionPopup>()) return;
    if (auto* popup = Create<WorldCollectionPopup>(LAYER::MENU)) popup->Open();
}

void WorldCollectionPopup::OnStart() {
    WorldBasePopup::OnStart();
    AccountSync::Refresh();
    ObservableUIExtension::ObserveText(
        *textCoinCount, [] { return Balance::Of(Balance::Coin); }, "{0:n0}");
    ObservableUIExtension::ObserveText(
        *textVokkCount, [] { return Balance::Of(Balance::Vokk); }, "{0:n0}");
    TurnTo(page_);
}

// --- A page ----------------------------------------------------------------------------------------

void WorldCollectionPopup::TurnTo(int page) {
    // Page 1 is allowed even when the table is empty; both arrows are then off, as 1 > 1 and 1 < 0
    // are false.
    if (page < 1 || page > std::max(PageCount(), 1)) return;
    page_ = page;
    textPageCount->text = std::to_string(page);
    prevButton->interactable = page > 1;
    nextButton->interactable = page < PageCount();
    // This order matters: Take fills entries that are already in data_ and skips the others, so
    // the list must stand before an answer comes.
    LoadPageMasterData();
    RefreshPageData();
}

void WorldCollectionPopup::LoadPageMasterData() {
    using Row = MasterData::ItemCollectionPageRow;
    data_.clear();
    for (const auto& row :
         MasterData::ItemCollectionPage::Where(&Row::section, section, &Row::page, page_)) {
        // Entries without a fish row are dropped, so they count neither in the total nor towards a
        // full page.
        if (auto fish = MasterData::Fish::Get(row->item)) data_.push_back({.info = fish});
    }
    list->Show(data_);
    // Nothing can be claimed until the server has told what is caught and what was taken.
    ShowPageReward(false, false);
    progress->SetValue(0);
    textProgress->text = engine::Format("{0}/{1}", 0, data_.size());
    using Reward = MasterData::CollectionPageRewardRow;
    auto row =
        MasterData::CollectionPageReward::Find(&Reward::section, section, &Reward::page, page_);
    // The list and the progress are already reset here; name, picture and reward keep their former
    // content.
    if (!row) {
        Debug::LogError(
            "[WorldCollectionController] 페이지 보상에 해당되는 컨텐츠를 찾지 못했어요.");
        return;
    }
    textPageName->text = WorldLocalization::Get(row->page_localize);
    if (!row->page_img.empty())
        Extensions::LoadTexture(*imgPageThumbnail, "Fishing/" + row->page_img);
    textRewardCount->text = engine::Format("{0:n0}", row->count);
    auto item = MasterData::Item::Get(row->reward);
    if (row->reward == "coin") {
        pageReward->Show({.icon = "coin"});
    } else if (item) {
        pageReward->ShowPicture("Item/" + item->thumb);
    } else {
        Debug::LogError(
            "[WorldCollectionController] 획득한 아이템에 해당되는 컨텐츠를 찾지 못했어요.");
    }
}

void WorldCollectionPopup::RefreshPageData() {
    if (!Server()) return;
    Server()
        ->GetCollection(section, page_)
        .Then(
            *this,
            [this, page = page_](const qwpb::ResGetCollection& told) {
                // An answer for page 1 that arrives after the user has turned to page 2 is
                // dropped, as it would otherwise set the wrong progress and reward.
                if (page == page_) Take(told);
            },
            OnRpcException());
}

void WorldCollectionPopup::Take(const qwpb::ResGetCollection& told) {
    int caught = 0;
    for (const qwpb::Collection& entry : told.col()) {
        auto fish =
            std::ranges::find(data_, entry.item(), [](const auto& each) { return each.info->key; });
        if (fish == data_.end()) continue;
        // A copy, because the answer is only lent to this call while the cells go on using the
        // entry.
        fish->collection = std::make_shared<const qwpb::Collection>(entry);
        // Take may run again on the same list, for example after a refused claim, so the old
        // grades must go first.
        fish->nextRewardGrade.clear();
        fish->currEarnedGrade.clear();
        for (const qwpb::CollectionGrade& grade : entry.grade()) {
            // "normal" counts as settled without a claim, since no reward is offered for it. With
            // silver claimed, and gold and bronze open, the earned list holds silver and the next
            // list gold and bronze.
            bool isSettled = grade.reward() || grade.grade() == "normal";
            (isSettled ? fish->currEarnedGrade : fish->nextRewardGrade).push_back(grade.grade());
        }
        // Sorted so that the front is the next grade to claim: gold and bronze become bronze,
        // gold. A grade not in the table gets index 3 and goes to the end.
        std::ranges::sort(fish->nextRewardGrade, {}, [](const std::string& grade) {
            return std::ranges::find(grades, grade) - std::begin(grades);
        });
        ++caught;
    }
    int all = int(data_.size());
    // 5 of 8 gives 0.625; an empty page gives 0 instead of dividing by zero.
    progress->SetValue(all > 0 ? float(caught) / float(all) : 0);
    textProgress->text = engine::Format("{0}/{1}", caught, all);
    // Due when every fish on the page is caught. An empty page is never complete.
    ShowPageReward(told.pagereward(), all > 0 && caught >= all);
    list->Show(data_, true);
}

// A taken reward overrides a due one: the check mark replaces the amount and the button stays off.
void WorldCollectionPopup::ShowPageReward(bool isTaken, bool isDue) {
    checkReward->SetActive(isTaken);
    textRewardCount->Object().SetActive(!isTaken);
    pageRewardButton->interactable = isDue && !isTaken;
    pageRewardEffect->SetActive(isDue && !isTaken);
}

// --- Rewards ---------------------------------------------------------------------------------------

namespace {

using Due = WorldCollectionPopup::Due;

// Carries the outcome from Hear to Claim, which reads it after the order has ended. A `won` that
// is set but holds an empty reward means the server did answer, yet nothing can be shown.
struct Claimed {
    /// Nothing when its answer was lost.
    std::optional<Reward> won;
    engine::RpcStatus refusal;
};

// Sorts an answer into three words: Yes with the reward already booked, Silence when the call was
// lost and the outcome is open, No when the server refused. The error is kept in both of the last
// cases.
template <typename Response>
Orders::Word Hear(const engine::Result<Response>& told, const char* reason, Claimed& claimed) {
    if (told) {
        claimed.won = Receive(told->cash(), told->item(), reason);
        return Orders::Word::Yes;
    }
    claimed.refusal = VezeZurozu::Net::CallFailure(told.Error());
    return VezeZurozu::Net::IsLost(claimed.refusal) ? Orders::Word::Silence : Orders::Word::No;
}

engine::RoutineOf<Orders::Word> AskFor(Due due, std::shared_ptr<Claimed> claimed) {
    if (!Server()) co_return Orders::Word::Unsent;
    // A Due without a fish stands for the page's own reward.
    if (due.fish.empty()) {
        auto told = co_await Server()->GetCollectionPageReward(section, due.page);
        co_return Hear(told, "complete", *claimed);
    }
    auto told = co_await Server()->GetCollectionGradeReward(due.fish, due.grade);
    co_return Hear(told, "collection", *claimed);
}

/// The page tells which ones were given.
engine::RoutineOf<Orders::Found> LookForReward(Due due) {
    if (!Server()) co_return Orders::Found();
    auto told = co_await Server()->GetCollection(section, due.page);
    // No answer leaves Found at its default. That differs from the Yes below with nothing in
    // `come`, which says that the page was read and the reward not given.
    if (!told) co_return Orders::Found();
    bool isGiven = due.fish.empty() && told->pagereward();
    for (const qwpb::Collection& entry : told->col()) {
        for (const qwpb::CollectionGrade& grade : entry.grade())
            isGiven |= entry.item() == due.fish && grade.grade() == due.grade && grade.reward();
    }
    Orders::Found found{.word = Orders::Word::Yes};
    if (isGiven) found.come = {due.fish};
    co_return found;
}

/// "" for what can't be shown.
std::string TextOf(const Reward& won) {
    auto row = MasterData::Item::Get(won.id);
    // Cash needs no item row, which is why a missing row matters for items alone.
    if (!won || (!won.isCash && !row)) return "";
    return won.isCash
               ? WorldLocalization::Get("QW_Quest_System_GetReward_Coin", won.won)
               : WorldLocalization::Get("QW_Quest_System_GetReward_Item", row->GetName(), won.won);
}

}  // namespace

/// Goes on without the book: what the server has given is the user's.
engine::Routine WorldCollectionPopup::Claim(engine::Ref<WorldCollectionPopup> self, Due due,
                                            Reward usual) {
    // Read before the order is made; afterwards the reward could already be in it.
    const int64_t before = Owned(usual.id);
    auto claimed = std::make_shared<Claimed>();
    Orders::One order{.kind = Orders::Kind::Prize};
    // Page, fish and grade together keep the names of different claims apart.
    order.things.Set(engine::Format("fishing book {0} {1} {2}", due.page, due.fish, due.grade),
                     nullptr);
    // Both functions hold copies and no pointer to the popup, so they still work after it has
    // closed.
    order.make = [due, claimed](const auto&) { return AskFor(due, claimed); };
    order.look = [due](const auto&) { return LookForReward(due); };
    const Orders::End end = co_await Orders::Make(std::move(order));
    // The refusal is shown and the page read again, since what it offered did not match the
    // server.
    if (end == Orders::End::Refused) {
        OnRpcException()(claimed->refusal, "GetCollectionReward");
        if (self) self->RefreshPageData();
    }
    if (end != Orders::End::Come) co_return;
    // The order has come, but its answer was lost. After a fresh account state the difference
    // gives an amount that no table knows: 300 before and 350 now make 50. A page reward with a
    // count from its table keeps that count.
    if (!claimed->won) {
        co_await AccountSync::Ask();
        if (usual.won == 0) usual.won = Owned(usual.id) - before;
    }
    const Reward won = claimed->won.value_or(usual);
    // The popup may have closed during the waits, so it is tested again here.
    if (self) {
        self->ShowReward(won);
        self->ShowTaken(due);
    } else if (won) {
        Toast::Show(Toast::Type::Success, TextOf(won));
    }
}

void WorldCollectionPopup::OnGetGradeReward(const WorldCollectionData& fish) {
    if (fish.nextRewardGrade.empty()) return;
    const std::string& grade = fish.nextRewardGrade.front();
    // Other grades have no reward to ask for.
    if (std::ranges::count(grades, grade) == 0) return;
    // How many coins it is stands in no table.
    const Reward usual{.id = std::string(Balance::Coin), .isCash = true};
    // Started for the user and not for this popup, so that closing the book does not end the
    // claim.
    engine::Dispatcher::Start(Claim(*this, {page_, fish.info->key, grade}, usual),
                              engine::TheUser());
}

void WorldCollectionPopup::OnGetPageReward() {
    using Row = MasterData::CollectionPageRewardRow;
    auto row = MasterData::CollectionPageReward::Find(&Row::section, section, &Row::page, page_);
    if (!row) return;
    // Here the table knows kind and amount, so they can stand in if the answer is lost.
    const Reward usual{
        .id = row->reward, .won = row->count, .isCash = row->reward == Balance::Coin};
    engine::Dispatcher::Start(Claim(*this, {.page = page_}, usual), engine::TheUser());
}

// Updates the page in place without asking the server again. If the user has turned to another
// page, no key matches and the list is drawn unchanged.
void WorldCollectionPopup::ShowTaken(const Due& due) {
    if (due.fish.empty() && due.page == page_) return ShowPageReward(true, true);
    for (WorldCollectionData& each : data_) {
        // A grade moves to the earned list only if it was still open, so it can't be entered
        // twice.
        if (each.info->key != due.fish || std::erase(each.nextRewardGrade, due.grade) == 0)
            continue;
        each.currEarnedGrade.push_back(due.grade);
    }
    list->Show(data_, true);
}

void WorldCollectionPopup::ShowReward(const Reward& won) {
    const std::string text = TextOf(won);
    // An empty text also covers an item without a row, which is why the row can be used below
    // without a test.
    if (text.empty()) return OnCloseReward();
    rewardUI.root->SetActive(true);
    rewardUI.textReward->text = text;
    won.isCash ? rewardUI.picture->Show({.icon = "coin"})
               : rewardUI.picture->ShowPicture("Item/" + MasterData::Item::Get(won.id)->thumb);
}

// --- Where to find it ------------------------------------------------------------------------------

void WorldCollectionPopup::OnShowFishInfo(const WorldCollectionData& fish,
                                          const engine::SceneObject& cell) {
    auto navigation = MasterData::CollectionNavigation::Find(
        &MasterData::CollectionNavigationRow::collection_list, fish.info->group);
    // Without a navigation row both texts fall back to the one for an empty list.
    fishInfoUI.textTargetPlace->text =
        navigation ? PlacesOf(*navigation, fish.IsFish()) : Joined({});
    fishInfoUI.textTargetBait->text = navigation ? BaitsOf(*navigation) : Joined({});
    fishInfoUI.root->SetActive(true);
    PlaceFishInfo(cell);
}

void WorldCollectionPopup::PlaceFishInfo(const engine::SceneObject& cell) {
    constexpr float aboveTheFinger = 60;
    // Cell and panel have different parents, so the cell's box is brought into the popup's own
    // coordinates first.
    const engine::Matrix4 toPopup = Object().ToLocal();
    engine::Vector2 middle = engine::UiRect::Find(cell)->Box(&toPopup).Center();
    engine::Rect screen = engine::UiRect::Of(Object()).Local();
    engine::Vector2 size = engine::UiRect::Of(*fishInfoUI.root).Size();
    // Treats x as the panel's middle and y as its lower edge. In a popup from -540 to 540 with a
    // panel 400 wide, x stays within -340 and 340, so a cell at 450 gets 340. The panel must not
    // be wider than the popup, or the limits of clamp would cross. Upwards, y stops where the
    // whole height still fits.
    float x = std::clamp(middle.x, screen.x + size.x / 2, screen.x + screen.width - size.x / 2);
    float y = std::min(middle.y + aboveTheFinger, screen.y + screen.height - size.y);
    fishInfoUI.root->SetLocalPosition({x, y, 0});
}

// --- A fish ----------------------------------------------------------------------------------------

void WorldCollectionCellView::RefreshCellView() {
    const WorldCollectionData& fish = Data();
    if (!fish.info) return;
    bool isCaught = fish.collection != nullptr;
    // A catch that is no fish shows its name but neither size nor grades.
    bool hasGrades = isCaught && fish.IsFish();
    title->text = isCaught ? WorldLocalization::Get(fish.info->localize) : "???";
    title->color = isCaught ? enabledTextColor : disabledTextColor;
    if (isCaught) size->text = WorldFishingRewardView::SizeText(fish.collection->size());
    size->Object().SetActive(hasGrades);
    gradeGroup->SetActive(hasGrades);
    // Marks a grade that waits to be claimed. Its icon below lights up after the claim, when
    // ShowTaken or Take moves it to the earned list.
    reward->SetActive(hasGrades && !fish.nextRewardGrade.empty());
    // The icons must follow the order of `grades` and be no more than three, as both share the
    // index.
    for (size_t i = 0; i < gradeIcons.size(); ++i) {
        gradeIcons[i]->SetActive(Has(fish.currEarnedGrade, grades[i]));
    }
    if (fish.info->thumb.empty()) return;
    // The tint is set once the picture has loaded. isCaught is copied into the function, so it
    // keeps the value from this refresh.
    ShowPicture(*this, *thumbnail, "Fishing/Fish/" + fish.info->thumb, [this, isCaught] {
        thumbnail->color = isCaught ? enabledIconColor : disabledIconColor;
    });
}

// Can be passed on for any cell, because OnGetGradeReward returns at once when no grade is open.
void WorldCollectionCellView::OnClick(const engine::PointerEvent&) {
    Popup()->OnGetGradeReward(Data());
}

}  // namespace QuveloWorld
