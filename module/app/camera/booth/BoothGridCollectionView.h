#pragma once

#include <functional>

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/camera/booth/ContentsUtils.h"

/// A booth's picture. Without a booth it is a place that a larger neighbour covers.
class BoothGridCollectionViewCell : public Quvelo::UI::CollectionViewCellOf<ContentsUtils::Booth> {
public:
    engine::Ref<RoundedRectangle> thumbnailImage;
    /// Of one without a picture.
    engine::Ref<engine::Label> nameText;
    engine::Ref<engine::SceneObject> videoBadge;
    engine::Ref<engine::SceneObject> randomBadge;
    /// Around the chosen one.
    engine::Ref<engine::SceneObject> selection;

    /// How far its picture goes on to the right and down.
    void SetStretch(engine::Vector2 stretch);
    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;

protected:
    void OnIsSelectedChanged(bool value) override;
};

/// Somewhere above the booths that it lists.
class IBoothList {
public:
    virtual ~IBoothList() = default;
    /// A tap.
    virtual void StartBooth(BoothGridCollectionViewCell& cell) = 0;
};

/// Booths in three columns, two of twelve in double size. Stands on a list's object.
class BoothGridCollectionView : public engine::Component,
                                public IBoothList,
                                public Quvelo::UI::ICollectionViewDelegate {
public:
    using Booth = ContentsUtils::Booth;
    using CellClick = std::function<void(engine::SceneObject& cell, const Booth& booth)>;

    engine::Ref<BoothGridCollectionViewCell> cellTemplate;
    /// In place of choosing members and opening the editor.
    CellClick cellClick;
    std::string HashTag;
    std::string Place;

    void SetContents(std::vector<Booth> contents);
    /// Asks who takes part, then opens the editor.
    void StartBooth(BoothGridCollectionViewCell& cell) override;
    static void OpenBooth(const Booth& booth, const std::string& hashTag);

    void OnCreate() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    std::vector<Booth> contents_;
    /// What the list has been made longer by.
    float below_ = 0;
};
