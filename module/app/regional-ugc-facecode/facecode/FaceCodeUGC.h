/*
 * Declares the popup with a creator's published faces and the cell that shows one of them. The
 * popup is the delegate of its own list: it keeps the loaded records and hands one to each cell
 * the list asks for.
 */
#pragma once

#include <memory>

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-ugc-facecode/facecode/DovServiceManager.h"
#include "module/app/widgets/WhyEmpty.h"

namespace QuveloHesparo {

// Holds a shared pointer to its record rather than an index, so it can draw itself without asking
// the popup.
class FaceCodeUGCCell
    : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<const FaceCreatorCenterRoleData>> {
public:
    engine::Ref<RoundedRectangle> profileImage;
    engine::Ref<engine::Label> clickNumText;
    engine::Ref<engine::Label> saveNumText;
    engine::Ref<engine::Label> dateText;

    void RefreshCellView() override;
};

/// A creator's published faces, how often they were used and kept, and what can be won.
class FaceCodeUGC : public PopupBase<bool>, public Quvelo::UI::ICollectionViewDelegate {
public:
    engine::Ref<engine::Label> createRoleNum;
    engine::Ref<engine::Label> clickNum;
    engine::Ref<engine::Label> saveNum;
    engine::Ref<Quvelo::UI::CollectionView> publishDataView;
    engine::Ref<FaceCodeUGCCell> publishDataCell;
    /// In place of faces that couldn't be had.
    engine::Ref<WhyEmpty> why;
    engine::Ref<engine::SceneObject> bonusButton;
    engine::Ref<engine::Label> bonusText;

    void OpenBonus();

    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    // Fills data_ and the bonus, and is started again by the notice after a failure.
    engine::Routine Load();

    // The list takes its count and its cells from here, so it has to be reloaded whenever this
    // changes.
    std::vector<std::shared_ptr<const FaceCreatorCenterRoleData>> data_;
    // Set together with the bonus text, before the button is shown; OpenBonus opens it as it is.
    std::string bonusUrl_;
};

}  // namespace QuveloHesparo
