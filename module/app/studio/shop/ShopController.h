#pragma once

#include <optional>

#include "module/app/studio/preview/QuveloContextStore.h"
#include "module/app/studio/shop/ContentsBrowser.h"
#include "module/app/studio/shop/CoordiCollectionView.h"
#include "module/app/studio/shop/ShopCategoryLists.h"
#include "module/app/studio/shop/ShopColorController.h"
#include "module/app/studio/shop/ShopControllerBase.h"

/// The user's avatar tries on what the catalogue has; each step can be taken back. True once the service has the new look, else
/// the old one is back when it has closed.
class ShopController : public ShopControllerBase {
public:
    engine::Shared<ShopCategories> shop;
    engine::Ref<ShopCategoryCollectionView> categories;
    engine::Ref<ShopSubCategoryCollectionView> subCategories;
    engine::Ref<ContentsBrowser> browser;
    engine::Ref<ShopColorController> colors;
    /// In the browser's place for what is the user's own. Its first cell saves what the avatar wears.
    engine::Ref<CoordiCollectionView> outfits;
    engine::Ref<engine::Widget> undoButton;
    engine::Ref<engine::Widget> redoButton;

    // --- Its buttons

    void Undo();
    void Redo();
    void Save();

    bool HasUnsavedWork() const override;
    void OnStart() override;

protected:
    void OnOpened() override;
    void OnClosing() override;

private:
    using Content = ContentsBrowser::Content;
    void ShowCategory(const ShopCategories::Category& category);
    void ShowSubCategory(const ShopCategories::SubCategory* subCategory);
    /// Tabs have a dot while something new waits behind them.
    void LookForNews();
    void TellNews(const ShopCategories::SubCategory& part, bool hasNew);
    void PutOn(const Content& before, const Content& now);
    void ChooseOutfit(const QuveloCharacterCoordiDetail& outfit);
    void PutOnOutfit(const std::vector<QuveloContent>& contents,
                     const QuveloCharacterCoordiDetail& outfit);
    engine::Routine LoadOutfits();
    engine::Routine SaveOutfit();
    engine::Routine DeleteOutfit(std::string id);
    void Recolour(engine::Color color);
    void TryColour(engine::Color color);
    /// Before each change that can be taken back.
    void BeginStep();
    engine::RoutineOf<bool> GiveBack();
    void Refresh();
    engine::Routine OnSave();

    std::optional<QuveloContextStore> store_;
    engine::Latest<std::vector<QuveloContent>> outfit_;
    /// What the last step coloured.
    const ShopCategories::SubCategory* recoloured_ = nullptr;
    bool isSaving_ = false;
};
