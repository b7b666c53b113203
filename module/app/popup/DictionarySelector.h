#pragma once

#include <map>
#include <string>

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/popup/Popup.h"

/// A row with a key and its value.
class DictionaryCollectionViewCell
    : public Quvelo::UI::CollectionViewCellOf<std::pair<std::string, std::string>> {
public:
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> subTitleText;
    void RefreshCellView() override;
    /// Its button's click.
    void Choose();
};

/// Lets the user pick one of several texts. Its result is the pair; two empty texts when it was closed without one.
class DictionarySelectorController : public PopupBase<std::pair<std::string, std::string>>,
                                     public Quvelo::UI::ICollectionViewDelegate {
public:
    /// Set before its first frame.
    std::map<std::string, std::string> Data;
    std::string Title;

    engine::Ref<engine::Label> titleText;
    engine::Ref<DictionaryCollectionViewCell> cellTemplete;
    engine::Ref<Quvelo::UI::CollectionView> collectionView;

    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase&) override {
        return int(keyValues_.size());
    }
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    std::vector<std::pair<std::string, std::string>> keyValues_;
};
