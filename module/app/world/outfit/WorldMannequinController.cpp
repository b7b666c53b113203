#include "module/app/world/outfit/WorldMannequinController.h"

#include "engine/base/Record.h"
#include "module/app/master-data/Items.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/outfit/WorldMannequinContentDetail.h"
#include "module/app/world/room/QuestCheck.h"

ENGINE_COMPONENT(QuveloWorld::WorldMannequinController, "QuveloWorld.WorldMannequinController")

namespace QuveloWorld {

void WorldMannequinController::Show(const WorldMannequinObjectArea& area) {
    package_ = area.mannequinObjectSetting->package();
    name_ = area.Object().name;
    ShowContents(area.GetContentList());
    for (const QuveloContent& content : area.GetContentList()) SetSelected(content.id, true);
    Tell("tryon", IdsOf(Contents()));
    CheckQuests("mannequinetry", name_);
}

std::string WorldMannequinController::DetailOf(const std::string& id) const {
    auto row = MasterData::MannequinPackage::Find(&MasterData::MannequinPackageRow::content, id);
    return row && !row->detail_img.empty() ? WorldMannequinContentDetail::AddressOf(row->detail_img)
                                           : "";
}

void WorldMannequinController::OnBought(bool wears) {
    CheckQuests("mannequinebuy", name_);
    ClothesPopup::OnBought(wears);
}

void WorldMannequinController::Tell(const std::string& step, const std::string& ids) const {
    std::vector<QuveloContent> owned = Contents();
    std::erase_if(owned, [](const QuveloContent& content) { return !content.hasItem(); });
    SendMapStatistics("quveloworld.Mannequin.buy",
                      engine::Json::Object()
                          .Set("step", step)
                          .Set("package", package_)
                          .Set("ownitem", step == "tryon" ? IdsOf(owned) : "")
                          .Set("item", ids));
}

}  // namespace QuveloWorld
