#pragma once

#include <map>
#include <vector>

#include "module/QUVELO.GUI/lists/CollectionView.h"

namespace Quvelo::UI {

/// One list in columns beside each other, for items of different heights. A last, empty cell makes them equally long.
class MultiCollectionView : public engine::Component,
                            public ICollectionViewDelegate,
                            public ICollectionViewCellViewSizeDelegate {
public:
    std::vector<engine::Ref<CollectionView>> collectionViews;
    /// Copied for the last cell.
    engine::Ref<CollectionViewCell> space;
    /// Items go to the columns in turn; else each one to the column that is shortest so far.
    bool inTurn = false;

    /// Asked for the count with the first column as its view, and for cells and heights with the item's.
    template <typename T>
    void SetDelegate(T* source) {
        items_ = source;
        heights_ = source;
        Initialize();
        ExcuteAllCollectionView([this](CollectionView& column) {
            column.SetDelegate(this);
            column.SetCellViewSizeDelegate(this);
        });
    }
    /// Deals the items anew.
    void Initialize();
    void ExcuteAllCollectionView(const std::function<void(CollectionView&)>& action);

    int GetNumberOfCells(CollectionViewBase& scroller) override;
    CollectionViewCell* GetCellView(CollectionViewBase& scroller, int dataIndex,
                                    int cellIndex) override;
    float GetCellViewSize(CollectionViewBase& scroller, int dataIndex) override;

    void OnStart() override;

private:
    struct Column {
        std::vector<int> items;
        float height = 0;
    };
    const Column* Find(const CollectionViewBase& view) const;

    CollectionViewSource<ICollectionViewDelegate> items_;
    CollectionViewSource<ICollectionViewCellViewSizeDelegate> heights_;
    std::map<const CollectionViewBase*, Column> columns_;
    float longest_ = 0;
};

}  // namespace Quvelo::UI
