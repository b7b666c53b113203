#pragma once

#include "module/QUVELO.API/catalogue/QuveloCharacterCoordi.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

/// A saved outfit.
class CoordiCollectionViewCell
    : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<const QuveloCharacterCoordiModel>> {
public:
    engine::Ref<engine::Graphic> image;
    void RefreshCellView() override;
    void ShowMore();
};

/// The user's outfits, beside a list; its first cell is something else.
class CoordiCollectionView : public engine::Component, public Quvelo::UI::ICollectionViewDelegate {
public:
    engine::Ref<Quvelo::UI::CollectionViewCell> customCell;
    engine::Ref<CoordiCollectionViewCell> cellTemplate;
    /// Something else than putting it on is wanted with the outfit of that id.
    engine::Event<std::string> more;

    const QuveloCharacterCoordi& Coordi() const { return coordi_; }
    void SetCoordi(QuveloCharacterCoordi coordi);
    Quvelo::UI::CollectionView& View() const { return *Object().Get<Quvelo::UI::CollectionView>(); }

    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    QuveloCharacterCoordi coordi_;
};
