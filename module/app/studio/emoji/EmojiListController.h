/*
 * Declares the sticker list and its cell. The list is the view's delegate: it hands out cells for
 * items_, and a cell reaches back to the list above it to open the menu. Work that waits for the
 * service or the user is done in routines, which get the sticker and the menu as arguments rather
 * than reading them from the list.
 */
#pragma once

#include "module/QUVELO.API/catalogue/QuveloStickers.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/popup/ActionSheet.h"

/// A sticker with the user's avatar in it. A tap shares it.
class EmojiCollectionViewCell
    : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<const QuveloStickerModel>> {
public:
    engine::Ref<Quvelo::QuveloStickerImage> stickerImage;
    /// Of the user's own stickers.
    engine::Ref<engine::SceneObject> moreButton;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
    void ShowMore();

private:
    static engine::Routine SendEmoji(std::shared_ptr<const QuveloStickerModel> sticker);
};

/// The user's stickers, then those that everybody has.
class EmojiListController : public PopupBase<bool>, public Quvelo::UI::ICollectionViewDelegate {
public:
    using Sticker = std::shared_ptr<const QuveloStickerModel>;
    using Stickers = std::vector<Sticker>;

    engine::Ref<Quvelo::UI::CollectionView> collectionView;
    engine::Ref<EmojiCollectionViewCell> cellTemplate;

    // --- Its controls

    void CreateSticker();
    void ShowMoreMenu(const Sticker& sticker);
    void DownloadAllStickers();

    /// The user's and the default ones.
    static engine::RoutineOf<Stickers> FindStickers();
    /// Draws what isn't kept yet; the paths of the pictures.
    static engine::RoutineOf<std::vector<std::string>> OnPrepareStickers(Stickers stickers);

    void OnStart() override;
    // Counts what the last load has found; 0 until then.
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase&) override { return int(items_.size()); }
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

protected:
    void OnOpening() override;
    void OnOpened() override;
    void OnClosing() override;
    void OnBackKeyDown() override;

private:
    void Reload();
    engine::Routine OnLoadStickers();
    using Menu = engine::Ref<ActionSheet>;
    // The menu may be gone by the time the service answers, so these three check it before they
    // close it.
    engine::Routine DuplicateSticker(Sticker sticker, Menu menu);
    engine::Routine EditSticker(Sticker sticker, Menu menu);
    engine::Routine DeleteSticker(Sticker sticker, Menu menu);
    engine::Routine OpenMaker(std::optional<Quvelo::QuveloSticker> sticker);
    engine::Routine SaveAll();

    // Shared pointers, so that menus and running routines keep their sticker when a load replaces
    // the list.
    Stickers items_;
    // True from the start of a load until items_ holds its result; Reload looks at it.
    bool isLoading_ = false;
    std::optional<MainAvatar::MainContextHold> awake_;
};
