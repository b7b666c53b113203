#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/catalogue/QuveloCardModel.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"

/// A banner in the lists of other screens.
class QuveloCardModelCollectionViewCell
    : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<const QuveloCardModelBase>> {
public:
    engine::Ref<engine::Graphic> thumbnailImage;
    engine::Ref<engine::Label> title;

    void RefreshCellView() override;
    /// Where it leads; outside of the application if its options say so.
    void OnButtonClick();
};
