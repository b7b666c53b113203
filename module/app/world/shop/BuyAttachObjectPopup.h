#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/world/screen/BuyConfirmPopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// Asks whether to buy something for the hand, with pictures of what one may get.
class BuyAttachObjectPopup : public BuyConfirmPopup {
public:
    engine::Ref<WorldList> list;

    /// Names of pictures of items. Null without a screen.
    static BuyAttachObjectPopup* Create(const std::vector<std::string>& icons,
                                        const QuveloContent& content);
};

class WorldAttachPaidItemCellView : public Quvelo::UI::CollectionViewCellOf<std::string> {
public:
    engine::Ref<engine::Picture> thumbnail;

    void RefreshCellView() override;
};

}  // namespace QuveloWorld
