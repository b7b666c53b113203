#pragma once

#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/lists/StockCells.h"

/// A title on one line, on its label's object. One that is wider than the box around it runs through, letter by letter.
class MarqueeView : public engine::Component,
                    public Quvelo::UI::ICollectionViewDelegate,
                    public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    engine::Ref<Quvelo::UI::CollectionView> collectionView;
    engine::Ref<ButtonCellView> cellTemplate;
    /// Steps a second.
    int fps = 30;

    void SetTitle(const std::string& title);
    /// An empty title stays hidden.
    void SetVisible(bool isVisible);

    void OnStart() override;
    void OnFrame() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

private:
    engine::Label& Title() const { return *Object().Get<engine::Label>(); }

    /// Empty while the title fits.
    std::vector<std::string> letters_;
    std::vector<float> widths_;
    float sinceStep_ = 0;
};
