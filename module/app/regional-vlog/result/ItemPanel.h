#pragma once

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/regional-vlog/result/ResultPanel.h"

namespace QuveloHesparo {

/// Something that lies in the film, in a panel's strip.
class ItemCell : public Quvelo::UI::CollectionViewCellOf<engine::Ref<FilmItem>> {
public:
    engine::Ref<RoundedRectangle> icon;
    engine::Ref<engine::Label> text;

    /// Its panel fills it.
    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
    void OnClick(const engine::PointerEvent& event) override;
};

/// A strip with all that lies in one layer of the film. What comes into view is selected; a tap on a cell also goes to
/// where it is seen. Fingers on the film move the selected one.
class ItemPanel : public ResultPanel, public Quvelo::UI::ICollectionViewDelegate {
public:
    engine::Ref<Quvelo::UI::CollectionView> strip;
    engine::Ref<ItemCell> cell;

    virtual void Fill(ItemCell& cell, FilmItem& item) = 0;
    /// The film stands still where it begins.
    virtual void OnTapped(FilmItem& item);

    void OnOpen() override;
    void OnFilm() override;
    void OnCreate() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

protected:
    explicit ItemPanel(FilmStage::Layer layer) : layer_(layer) {}
    std::vector<FilmItem*> Items() const { return Film().Items(layer_); }
    /// Null for none.
    FilmItem* Selected() const;
    virtual void OnSelected() {}
    /// Fingers have moved it.
    virtual void OnEdited();

private:
    void Select();
    void Follow();

    FilmStage::Layer layer_;
    /// Which ones were in view when the film last moved.
    std::vector<bool> seen_;
};

}  // namespace QuveloHesparo
