#pragma once

#include "module/app/camera/booth/BoothGridCollectionView.h"
#include "module/app/camera/booth/BoothSearchController.h"
#include "module/app/popup/Popup.h"
#include "module/app/widgets/KeywordCollectionView.h"

/// The list of all booths, with a tab for each of the catalogue's keywords, or what a search found. A tap opens one.
class BoothController : public PopupBase<bool> {
public:
    engine::Ref<engine::SceneObject> listPanel;
    engine::Ref<KeywordCollectionView> keywordCollectionView;
    engine::Ref<BoothGridCollectionView> boothGridCollectionView;
    engine::Ref<engine::SceneObject> searchResultPanel;
    engine::Ref<KeywordCollectionView> searchKeywordCollectionView;
    engine::Ref<BoothGridCollectionView> searchResultGridCollectionView;

    // Set before it opens.

    /// Opens this booth at once.
    std::string initialContentId;
    /// Begins with what this finds.
    std::optional<engine::Url> searchParams;
    std::string HashTag;
    /// What a tap does instead of opening the editor.
    BoothGridCollectionView::CellClick onBoothGridCellClick;

    // Its buttons.
    void Search();
    void Back();

protected:
    void OnOpened() override;
    void OnBackKeyDown() override;

private:
    engine::Routine Load();
    engine::Routine AskForSearch();
    void ShowKeyword();
    void ShowSearch(BoothSearch search);
    void ShowList();

    std::vector<std::string> keywords_;
};
