/*
 * Fills the card for a catch. TypeOf sorts the result into treasure, paid fish or plain fish, and
 * SetContent chooses the group and the details from that. OnOpened later adds the hint on closing.
 */
#include "module/app/world/activity/fishing/WorldFishingRewardView.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Fishing.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloWorld::WorldFishingRewardView, "QuveloWorld.WorldFishingRewardView",
                 nameText, groupFish, groupTreasure, size, cost, iconCoin, iconVokk, iconNew,
                 iconRecord, iconGrade, thumbnail, closeGuide)

namespace QuveloWorld {

// The order decides: a result with an item is a TREASURE even if it also brings money. Without an
// item, 50 in cash gives ITEM and 0 gives FISH.
WorldFishingRewardView::TYPE WorldFishingRewardView::TypeOf(const qwpb::FishingResult& result) {
    if (result.item().changed().count() > 0) return TYPE::TREASURE;
    return result.cash().changedcash() > 0 ? TYPE::ITEM : TYPE::FISH;
}

std::string WorldFishingRewardView::SizeClass(double length) {
    // Must stay sorted from large to small, because the first limit reached wins: 35 gives "L",
    // 34.9 gives "M", and 17.9 falls through to "S".
    constexpr std::pair<double, const char*> classes[] = {{60, "XL"}, {35, "L"}, {18, "M"}};
    for (auto [least, name] : classes) {
        if (length >= least) return name;
    }
    return "S";
}

std::string WorldFishingRewardView::SizeText(double length) {
    return engine::Format("{0}cm", engine::RoundEven(length, 1));
}

void WorldFishingRewardView::SetContent(const qwpb::FishingResult& result,
                                        const std::string& treasureBoxName) {
    TYPE type = TypeOf(result);
    groupFish->SetActive(type != TYPE::TREASURE);
    groupTreasure->SetActive(type == TYPE::TREASURE);
    // Hidden until OnOpened's delay has passed.
    closeGuide->SetActive(false);
    if (type == TYPE::TREASURE) {
        nameText->text = treasureBoxName;
    } else {
        ShowFish(result, type == TYPE::ITEM);
    }
}

void WorldFishingRewardView::ShowFish(const qwpb::FishingResult& result, bool isPaid) {
    const auto& species = result.species();
    // For a fish missing from the table, name and picture are left as they are; the rest is still
    // filled in.
    if (auto fish = MasterData::Fish::Get(species.species())) {
        nameText->text = MasterData::WorldLocalization::Get(fish->localize);
        VezeZurozu::Net::Extensions::LoadTexture(*thumbnail, "Fishing/Fish/" + fish->thumb);
    }
    const auto& cash = result.cash();
    // Price and size exclude each other, and the icons for new, record and grade go with the size.
    size->Object().SetActive(!isPaid);
    size->text = SizeText(species.size());
    cost->Object().SetActive(isPaid);
    cost->text = engine::Format("{0:n0}", cash.changedcash());
    iconCoin->SetActive(isPaid && cash.cashid() == "coin");
    iconVokk->SetActive(isPaid && cash.cashid() == "vokk");
    iconNew->SetActive(!isPaid && result.newfish());
    iconRecord->SetActive(!isPaid && result.updatesize());
    // Shares its index with iconGrade, which must keep this order and hold no more than three
    // icons.
    constexpr std::string_view grades[] = {"bronze", "silver", "gold"};
    for (size_t i = 0; i < iconGrade.size(); ++i) {
        iconGrade[i]->SetActive(!isPaid && result.newgrade() && species.grade() == grades[i]);
    }
}

void WorldFishingRewardView::OnOpened() {
    constexpr double patience = 5;
    engine::After(*this, patience, [this] { closeGuide->SetActive(true); });
}

}  // namespace QuveloWorld
