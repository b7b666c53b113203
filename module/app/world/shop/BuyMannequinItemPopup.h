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
    /// Beside the price, when it is the same for all; else it stands on the things.
    engine::Ref<engine::Label> termText;
    /// Wear them at once? Only where that is asked.
    engine::Ref<engine::Toggle> option;
    engine::Ref<engine::SceneObject> optionRow;
    engine::Ref<WorldList> list;

    /// For how long one has it for its price: "7 days"; "" for ever.
    static std::string TermOf(const QuveloContent& content);

    static Choice Ask(const std::vector<QuveloContent>& contents, bool asksToWear);
    void OnConfirm() override { Choose(option->isOn); }

private:
    void Show(const std::vector<QuveloContent>& contents);
};

/// A thing to be bought.
struct ClothesToBuy {
    /// The address of its picture.
    std::string thumbnail;
    std::string term;
    bool operator==(const ClothesToBuy&) const = default;
};

class ThumbnailCellView : public Quvelo::UI::CollectionViewCellOf<ClothesToBuy> {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::Label> term;

    void RefreshCellView() override;
};

}  // namespace QuveloWorld
