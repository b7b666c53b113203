/*
 * Two linked kinds of list: the main categories of a shop, and the subcategories of one of them.
 * Each hands its cells pointers into the ShopCategories data, turns the view's selected index into
 * such a pointer and raises its own event with it. Selecting from code goes the other way, from
 * pointer to index. The data must therefore stay in place while a list shows it.
 */
#include "module/app/studio/shop/ShopCategoryLists.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"

ENGINE_COMPONENT(ShopCategoryCollectionViewCell, "ShopCategoryCollectionViewCell", onColor,
                 offColor, icon, newBadge)
ENGINE_COMPONENT(ShopCategoryCollectionView, "ShopCategoryCollectionView", cellTemplate, onColor,
                 offColor)
ENGINE_COMPONENT(ShopSubCategoryCollectionViewCell, "ShopSubCategoryCollectionViewCell",
                 subCategoryText, newBadge)
ENGINE_COMPONENT(ShopSubCategoryCollectionView, "ShopSubCategoryCollectionView", cellTemplate)

using Quvelo::UI::CollectionViewBase;
using Quvelo::UI::CollectionViewCell;

namespace {
/// -1 for one that isn't in the list.
template <typename T>
int PlaceOf(const std::vector<T>& list, const T* item) {
    // Goes by address, not by content: the address of the third element gives 2, while an equal
    // copy kept elsewhere gives -1. The empty check comes first because front() and back() need an
    // element.
    bool isIn = item && !list.empty() && item >= &list.front() && item <= &list.back();
    return isIn ? int(item - list.data()) : -1;
}
}  // namespace

// --- Main categories -------------------------------------------------------------------------------

void ShopCategoryCollectionViewCell::RefreshCellView() {
    // Needs no data, so it is set before the exit below; the icon's texture does need it.
    icon->color = isSelected() ? onColor : offColor;
    if (!Data()) return;
    icon->texture = isSelected() ? Data()->onIcon : Data()->offIcon;
    icon->fillAmount = 1;
    if (newBadge) newBadge->SetActive(Data()->hasNew);
}

void ShopCategoryCollectionViewCell::OnIsSelectedChanged(bool value) {
    CollectionViewCellOf::OnIsSelectedChanged(value);
    // Both colour and texture depend on the selection, so the cell is painted again.
    RefreshCellView();
}

void ShopCategoryCollectionView::OnStart() {
    View().SelectedIndexChanged.Add(*this, [this] { OnSelected(); });
    View().SetDelegate(this);
    cellTemplate->Object().SetActive(false);
    // Picks up an index that was selected before the handler was added.
    OnSelected();
}

void ShopCategoryCollectionView::OnSelected() {
    int index = View().SelectedIndex();
    // With no valid index the last selection stays and no event is raised, unlike in the
    // subcategory list, which reports null.
    if (!categories_ || index < 0 || size_t(index) >= categories_->categories.size()) return;
    selectedCategory_ = &categories_->categories[size_t(index)];
    SelectedCategoryChanged.Raise(*selectedCategory_);
}

void ShopCategoryCollectionView::SetCategories(engine::Shared<ShopCategories> categories) {
    categories_ = std::move(categories);
    // It pointed into the previous categories, which may be gone once their last owner lets go.
    selectedCategory_ = nullptr;
    View().ReloadData();
}

void ShopCategoryCollectionView::SetSelectedCategory(const Category* category) {
    if (!categories_) return;
    int place = PlaceOf(categories_->categories, category);
    // A category from elsewhere clears the selection: null here and -1 in the view.
    selectedCategory_ = place < 0 ? nullptr : category;
    View().SetSelectedIndex(place);
}

int ShopCategoryCollectionView::GetNumberOfCells(CollectionViewBase&) {
    return categories_ ? int(categories_->categories.size()) : 0;
}

CollectionViewCell* ShopCategoryCollectionView::GetCellView(CollectionViewBase& scroller,
                                                            int dataIndex, int) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    // RefreshCellView paints with these, so they are set ahead of the data. Without a colour of
    // the list's own, the cell keeps its template's.
    if (onColor) cell->onColor = *onColor;
    if (offColor) cell->offColor = *offColor;
    cell->SetData(&categories_->categories.at(size_t(dataIndex)));
    cell->Object().SetActive(true);
    return cell;
}

// --- Their parts -----------------------------------------------------------------------------------

void ShopSubCategoryCollectionViewCell::RefreshCellView() {
    if (!Data()) return;
    auto* list = dynamic_cast<ShopSubCategoryCollectionView*>(View());
    // Only the category knows when a subcategory stands for "all"; outside such a list the plain
    // keyword has to do.
    subCategoryText->text = list && list->Category() ? list->Category()->DisplayName(*Data())
                                                     : QuveloKeywords::Get(Data()->keyword);
    if (newBadge) newBadge->SetActive(Data()->hasNew);
}

void ShopSubCategoryCollectionView::OnStart() {
    // This list is itself the view, so the base has to start as well.
    CollectionView::OnStart();
    SelectedIndexChanged.Add(*this, [this] { OnSelected(); });
    SetDelegate(this);
    SetCellViewSizeDelegate(this);
    cellTemplate->Object().SetActive(false);
    OnSelected();
}

void ShopSubCategoryCollectionView::OnSelected() {
    if (!category_ || category_->subCategories.empty()) return;
    auto index = size_t(SelectedIndex());
    // An index of -1 turns into a huge size_t above, so the sign is tested on the original value.
    bool isChosen = SelectedIndex() >= 0 && index < category_->subCategories.size();
    selectedSubCategory_ = isChosen ? &category_->subCategories[index] : nullptr;
    // Listeners must accept null, which means that nothing is chosen.
    SelectedSubCategoryChanged.Raise(selectedSubCategory_);
}

void ShopSubCategoryCollectionView::SetCategory(const ShopCategories::Category* category) {
    // Setting the same category again keeps the selection and reloads nothing, even if its
    // contents have changed.
    if (category == category_) return;
    category_ = category;
    selectedSubCategory_ = nullptr;
    // The new category is already in place, so if this leads to OnSelected, it works on the new
    // list and reports null.
    SetSelectedIndex(-1);
    ReloadData();
}

void ShopSubCategoryCollectionView::SetSelectedSubCategory(const SubCategory* subCategory) {
    int place = category_ ? PlaceOf(category_->subCategories, subCategory) : -1;
    selectedSubCategory_ = place < 0 ? nullptr : subCategory;
    SetSelectedIndex(place);
}

int ShopSubCategoryCollectionView::GetNumberOfCells(CollectionViewBase&) {
    return category_ ? int(category_->subCategories.size()) : 0;
}

CollectionViewCell* ShopSubCategoryCollectionView::GetCellView(CollectionViewBase& scroller,
                                                               int dataIndex, int) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    // A pointer into category_, which this list doesn't own here: whoever sets it keeps it alive.
    cell->SetData(&category_->subCategories.at(size_t(dataIndex)));
    cell->Object().SetActive(true);
    return cell;
}

float ShopSubCategoryCollectionView::GetCellViewSize(CollectionViewBase&, int dataIndex) {
    constexpr float margins = 50;
    engine::Label& measure = *cellTemplate->subCategoryText;
    // The template's own label serves as the ruler, with the same wording the cell will show. A
    // text 80 wide gives a cell of 130.
    measure.text = category_->DisplayName(category_->subCategories.at(size_t(dataIndex)));
    return measure.PreferredSize().x + margins;
}
