#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/lists/UIButtonList.h"
#include "module/QUVELO.GUI/lists/VerticalListReorderHandler.h"
#include "module/QUVELO.GUI/shapes/MeshImage.h"
#include "module/QUVELO.GUI/widgets/SwipeablePage.h"

/// The scene "widgets": the whole toolkit on a few pages, for whoever works on it or judges it.
class WidgetShow : public engine::Component {
public:
    /// Dialogs and toasts of this scene when the application has no place for them.
    engine::Ref<engine::SceneObject> popups;
    /// As wide as the screen allows.
    std::vector<engine::Ref<engine::UiRect>> pages;
    /// A strip of buttons.
    UIButtonList strip;
    /// Gets a mesh in the shape of a star.
    engine::Ref<MeshImage> star;

    // --- What its buttons open

    void ShowMessage();
    void ShowNotice();
    void ShowChoices();
    void ShowInput();
    void ShowProgress();
    void ShowTowns();
    void ShowToasts();
    void ShowSaving();
    void ShowInvitation();
    void ShowLoading();

    void OnCreate() override;
    void OnStart() override;

private:
    void Fit();
};

/// Fills a list with numbered rows; each kind of cell gets what it can show.
class SampleList : public engine::Component,
                   public Quvelo::UI::ICollectionViewDelegate,
                   public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    engine::Ref<Quvelo::UI::CollectionViewBase> view;
    /// They take turns.
    std::vector<engine::Ref<Quvelo::UI::CollectionViewCell>> cells;
    std::vector<float> lengths;
    int count = 10'000;

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase&) override { return count; }
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;
    void OnStart() override;
};

class SamplePageView : public SwipeablePageView<int> {
public:
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Graphic> ground;
    void RefreshView() override;
};
class SamplePager : public SwipeablePage<int> {
public:
    int count = 5;

protected:
    int GetData(int index) override { return index; }
    bool IsValidIndex(int index) override { return index >= 0 && index < count; }
};
