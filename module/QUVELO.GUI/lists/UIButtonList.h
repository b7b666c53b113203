#pragma once

#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/lists/StockCells.h"

/// A strip of toggles in a list, one of which is on. It is a part of its owner, which sets it up and calls `Initialize`.
class UIButtonList : public engine::Tracked,
                     public Quvelo::UI::ICollectionViewDelegate,
                     public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    engine::Ref<Quvelo::UI::CollectionView> collectionView;
    /// Beside the widest label. Above 0 all cells are equally wide and the strip fits the screen: with seven, or
    /// with the five of `partCells`.
    float marginForWidth = 0;
    std::vector<engine::Ref<ButtonCellView>> cells;
    std::vector<engine::Ref<ButtonCellView>> partCells;

    void Initialize();
    /// Counts the cells whose names don't begin with "Empty".
    void Select(int index);

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

private:
    struct Sizes {
        bool fits = false;
        float view = 0;
        float cell = 0;
    };
    Sizes GetSuitableSizes(int count) const;

    std::vector<engine::Ref<ButtonCellView>> active_;
    std::vector<std::string> cellNames_;
    engine::Ref<engine::ToggleGroup> group_;
};
