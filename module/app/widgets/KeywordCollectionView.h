#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.GUI/lists/CollectionView.h"

namespace engine {
class Label;
}

/// A tab with the name of a keyword. A new one has a mark until it is chosen.
class KeywordCollectionViewCell : public Quvelo::UI::CollectionViewCellOf<std::string> {
public:
    engine::Ref<engine::Label> keywordText;
    engine::Ref<engine::SceneObject> newIcon;

    void RefreshCellView() override;

protected:
    void OnIsSelectedChanged(bool value) override;
};

/// A row of tabs, on a list's object: each as wide as its keyword's name in the catalogue.
class KeywordCollectionView : public engine::Component,
                              public Quvelo::UI::ICollectionViewDelegate,
                              public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    engine::Ref<KeywordCollectionViewCell> cell;
    /// Beside the name, both sides together.
    float margin = 60;
    /// Raised also when it is set by code.
    engine::Event<> SelectedIndexChanged;

    const std::vector<std::string>& Keywords() const { return keywords_; }
    /// `isNew` may be shorter.
    void SetKeywords(std::vector<std::string> keywords, std::vector<bool> isNew = {});
    /// -1: none.
    int SelectedIndex() const;
    void SetSelectedIndex(int index);
    /// "" for none.
    std::string SelectedKeyword() const;

    void OnCreate() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

private:
    Quvelo::UI::CollectionView& View() const;

    std::vector<std::string> keywords_;
    std::vector<bool> isNew_;
};
