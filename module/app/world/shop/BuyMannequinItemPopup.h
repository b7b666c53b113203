#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// Asks whether to buy several clothes, with what they cost together. Gives whether the user wants to wear them.
class BuyMannequinItemPopup : public WorldPopupOf<bool> {
public:
    engine::Ref<engine::Label> needVokkCountText, needCoinCountText;
    engine::Ref<engine::SceneObject> vokkGroup, coinGroup;
    /// Wear them at once? Only where that is asked.
    engine::Ref<engine::Toggle> option;
    engine::Ref<engine::SceneObject> optionRow;
    engine::Ref<WorldList> list;

    static Choice Ask(const std::vector<QuveloContent>& contents, bool asksToWear);
    void OnConfirm() override { Choose(option->isOn); }

private:
    void Show(const std::vector<QuveloContent>& contents);
};

/// A thing by its picture, which has this address.
class ThumbnailCellView : public Quvelo::UI::CollectionViewCellOf<std::string> {
public:
    engine::Ref<engine::Picture> thumbnail;

    void RefreshCellView() override;
};

}  // namespace QuveloWorld
