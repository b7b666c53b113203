/*
 * Declares the two lists that lead through a shop's category tree: icons for the main categories,
 * and texts for the subcategories of the one chosen. Each view supplies a collection view with
 * cells as its delegate, keeps its current choice as a plain pointer and has an event for a new
 * one. A shop screen links them: a choice in the first list sets the category of the second, whose
 * choice decides what is searched for and coloured. Cells and choices point into the tree itself,
 * so the tree must stay alive and in place while it is shown.
 */
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/studio/shop/ShopCategories.h"

/// A main category as an icon.
class ShopCategoryCollectionViewCell
    : public Quvelo::UI::CollectionViewCellOf<const ShopCategories::Category*> {
public:
    engine::Color onColor{1, 1, 1, 1};
    engine::Color offColor{1, 1, 1, 1};
    engine::Ref<RoundedRectangle> icon;
    engine::Ref<engine::SceneObject> newBadge;

    void RefreshCellView() override;

protected:
    void OnIsSelectedChanged(bool value) override;
};

/// The main categories of a tree, beside a list. Exactly one is chosen.
class ShopCategoryCollectionView : public engine::Component,
                                   public Quvelo::UI::ICollectionViewDelegate {
public:
    using Category = ShopCategories::Category;

    engine::Ref<ShopCategoryCollectionViewCell> cellTemplate;
    /// In place of the cells' own.
    std::optional<engine::Color> onColor;
    std::optional<engine::Color> offColor;
    engine::Event<const Category&> SelectedCategoryChanged;

    const engine::Shared<ShopCategories>& Categories() const { return categories_; }
    void SetCategories(engine::Shared<ShopCategories> categories);
    const Category* SelectedCategory() const { return selectedCategory_; }
    /// None for one of another tree.
    void SetSelectedCategory(const Category* category);
    // Has to follow a change of hasNew in the tree: the flag is plain data there, and the cells
    // aren't told of it.
    void RefreshActiveCellViews() { View().RefreshActiveCellViews(); }

    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    // Looked up on the same object at each call and dereferenced at once, so a CollectionView must
    // sit beside this component.
    Quvelo::UI::CollectionView& View() const { return *Object().Get<Quvelo::UI::CollectionView>(); }
    void OnSelected();

    // Shared, so that selectedCategory_ and the pointers the cells hold stay valid as long as this
    // view has the tree.
    engine::Shared<ShopCategories> categories_;
    const Category* selectedCategory_ = nullptr;
};

/// What a category is divided into, as texts.
class ShopSubCategoryCollectionViewCell
    : public Quvelo::UI::CollectionViewCellOf<const ShopCategories::SubCategory*> {
public:
    engine::Ref<engine::Label> subCategoryText;
    engine::Ref<engine::SceneObject> newBadge;

    void RefreshCellView() override;
};

// Unlike the view of main categories, this is the list itself as well as its delegate, and it is
// also asked for the size of the cell at each index.
class ShopSubCategoryCollectionView : public Quvelo::UI::CollectionView,
                                      public Quvelo::UI::ICollectionViewDelegate,
                                      public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    using SubCategory = ShopCategories::SubCategory;

    engine::Ref<ShopSubCategoryCollectionViewCell> cellTemplate;
    /// Null: none is chosen.
    engine::Event<const SubCategory*> SelectedSubCategoryChanged;

    const ShopCategories::Category* Category() const { return category_; }
    void SetCategory(const ShopCategories::Category* category);
    const SubCategory* SelectedSubCategory() const { return selectedSubCategory_; }
    void SetSelectedSubCategory(const SubCategory* subCategory);

    void OnStart() override;
    int GetNumberOfCells(CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(CollectionViewBase& scroller, int dataIndex,
                                                int cellIndex) override;
    float GetCellViewSize(CollectionViewBase& scroller, int dataIndex) override;

private:
    void OnSelected();

    // Not owned, and no share of the tree is held here: whoever calls SetCategory keeps the tree
    // alive.
    const ShopCategories::Category* category_ = nullptr;
    // Null while nothing is chosen, as for a category without subcategories.
    const SubCategory* selectedSubCategory_ = nullptr;
};
