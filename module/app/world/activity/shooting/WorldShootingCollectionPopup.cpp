/*
 * Shows the shooting costumes as tiles, with the effects that the owned ones bring. Opening starts
 * Prepare, which clears the screen, waits for the catalogue and then fills list, count and effects
 * from that one answer. While it waits or after it has failed, TellWhyEmpty explains the empty
 * list, and its callback runs Prepare over again. The cells draw themselves from their own
 * ShootingCostume.
 */
#include "module/app/world/activity/shooting/WorldShootingCollectionPopup.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/activity/shooting/ShootingBonus.h"
#include "module/app/world/screen/TileView.h"

ENGINE_COMPONENT(QuveloWorld::WorldShootingCollectionPopup,
                 "QuveloWorld.Shooting.WorldShootingCollectionPopup", text_count, listEffect,
                 text_next_effect, text_next_info, collectionView)
ENGINE_COMPONENT(QuveloWorld::WorldShootingCollectionCellView,
                 "QuveloWorld.Shooting.WorldShootingCollectionCellView")

namespace QuveloWorld {

using Popup = WorldShootingCollectionPopup;

void Popup::Show() {
    if (auto* popup = Create<Popup>(LAYER::MENU)) popup->Open();
}

void Popup::OnStart() { Start(Prepare()); }

engine::Routine Popup::Prepare() {
    // As with no costumes, so that nothing from an earlier try stays while this one waits.
    ShowEffects(0);
    text_count->text = "";
    constexpr double patience = 30;
    TellWhyEmpty(Arrival::Waits);
    auto clothes = co_await FindShootingClothes(patience);
    TellWhyEmpty(clothes ? Arrival::HasCome : Arrival::HasFailed);
    // With a total of 0 there is no count to show, and the list stays empty although the clothes
    // have come.
    if (!clothes || ShootingBonus::All() == 0) co_return;
    std::vector<ShootingCostume> costumes;
    for (const QuveloContent& content : *clothes) costumes.push_back({content, content.hasItem()});
    collectionView->Show(costumes);
    auto owned = int(OwnedIds(*clothes).size());
    // What the user has stands out.
    std::string count = std::to_string(owned);
    text_count->text = engine::Format("{0}/{1}", count, ShootingBonus::All());
    // The lead is the length of the owned part: "3/12" has 1, "10/12" has 2.
    text_count->lead = int(count.size());
    ShowEffects(owned);
}

void Popup::TellWhyEmpty(Arrival arrival) {
    collectionView->empty->Get<WhyEmpty>()->Tell(arrival, "QW_Gesture_Empty",
                                                 [this] { Start(Prepare()); });
}

void Popup::ShowEffects(int owned) const {
    ShootingBonus bonus = ShootingBonus::Of(owned);
    const std::pair<const char*, float> effects[] = {
        {"addTime", bonus.time}, {"addAim", bonus.aim}, {"addShot", bonus.shots}};
    // Labels and effects are paired by position, so their order must match. Labels beyond the
    // third are left as they are.
    for (size_t i = 0; i < std::min(listEffect.size(), std::size(effects)); ++i) {
        listEffect[i]->text = ShootingBonus::Describe(effects[i].first, effects[i].second);
        listEffect[i]->Object().SetActive(!listEffect[i]->text.empty());
    }
    auto next = ShootingBonus::Next(owned);
    text_next_effect->text = next ? ShootingBonus::Describe(next->effect, next->increase) : "";
    // item_count is a total, not a difference: with the next step at 5 and 3 owned, 2 are missing.
    text_next_info->text =
        next ? MasterData::WorldLocalization::Get("QW_Sc_Pindlewick_CollectionEffect_Next_Count",
                                                  next->item_count - owned)
             : "";
    text_next_info->Object().SetActive(next.has_value());
}

void WorldShootingCollectionCellView::RefreshCellView() {
    auto& tile = *Object().Get<TileView>();
    const QuveloContent& content = Data().content;
    tile.title->text = content.title;
    tile.mark->SetActive(Data().isOwned);
    // The tile has a star as well, which costumes don't use.
    tile.star->SetActive(false);
    tile.badge->Show(content.Badge());
    tile.ShowPicture(content.thumbnail, [&] {
        return TextureDownloaderExtensions::SetTextureFromUrl(*tile.picture, content.thumbnail);
    });
}

}  // namespace QuveloWorld
