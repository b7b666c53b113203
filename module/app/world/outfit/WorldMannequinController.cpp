/*
 * Shows the clothes of one mannequin and selects them all as soon as they have come. Show
 * remembers the area, draws its present state and then follows its HowFar, drawing again at each
 * change, so a retry from the empty list ends up here too. Purchases go to the quests, wishes back
 * to the area, and both of them rest on the area_ and name_ that Show has set.
 */
#include "module/app/world/outfit/WorldMannequinController.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/master-data/Items.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/outfit/WorldMannequinContentDetail.h"
#include "module/app/world/room/QuestCheck.h"

ENGINE_COMPONENT(QuveloWorld::WorldMannequinController, "QuveloWorld.WorldMannequinController")

namespace QuveloWorld {

void WorldMannequinController::Show(WorldMannequinObjectArea& area) {
    area_ = area;
    package_ = area.mannequinObjectSetting->package();
    name_ = area.Object().name;
    ShowClothes(area);
    // The first value is skipped because ShowClothes has just drawn it. The area is held by Ref
    // and tested each time, as it may go while the popup is still open.
    engine::Watch(
        *this, [shown = engine::Ref(area)] { return shown ? shown->HowFar() : Arrival::HasFailed; },
        [this, shown = engine::Ref(area)](Arrival) {
            if (shown) ShowClothes(*shown);
        },
        engine::First::Skip);
}

void WorldMannequinController::ShowClothes(WorldMannequinObjectArea& area) {
    list->empty->Get<WhyEmpty>()->Tell(area.HowFar(), "QW_Gesture_Empty",
                                       [shown = engine::Ref(area)] {
                                           if (shown) shown->AskAgain();
                                       });
    ShowContents(area.GetContentList());
    // While waiting or after a failure only the list and its reason are drawn. Selection,
    // statistics and the quest need the clothes to be there.
    if (area.HowFar() != Arrival::HasCome) return;
    for (const QuveloContent& content : area.GetContentList()) SetSelected(content.id, true);
    Tell("tryon", IdsOf(Contents()));
    CheckQuests("mannequinetry", name_);
}

std::string WorldMannequinController::DetailOf(const std::string& id) const {
    // A content without a row, or a row without a detail picture, gives "", and so does a key that
    // AddressOf doesn't know.
    auto row = MasterData::MannequinPackage::Find(&MasterData::MannequinPackageRow::content, id);
    return row && !row->detail_img.empty() ? WorldMannequinContentDetail::AddressOf(row->detail_img)
                                           : "";
}

void WorldMannequinController::OnBought(bool wears) {
    CheckQuests("mannequinebuy", name_);
    ClothesPopup::OnBought(wears);
}

void WorldMannequinController::OnWished(const QuveloContent& content) {
    // The area keeps its own copy of the contents and fills the list from it at the next Show, so
    // the wish has to be noted there as well.
    if (area_) area_->SetWish(content.id, content.isWish);
}

void WorldMannequinController::Tell(const std::string& step, const std::string& ids) const {
    std::vector<QuveloContent> owned = Contents();
    // The owned pieces are named only in the "tryon" step. Other steps send "" for them.
    std::erase_if(owned, [](const QuveloContent& content) { return !content.hasItem(); });
    SendMapStatistics("quveloworld.Mannequin.buy",
                      engine::Json::Object()
                          .Set("step", step)
                          .Set("package", package_)
                          .Set("ownitem", step == "tryon" ? IdsOf(owned) : "")
                          .Set("item", ids));
}

}  // namespace QuveloWorld
