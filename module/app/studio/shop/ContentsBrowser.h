#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/ui/Label.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.GUI/widgets/SwipeablePage.h"
#include "module/app/studio/shop/PriceBox.h"
#include "module/app/widgets/ContentBadge.h"

/// Things of the catalogue on pages, of which one can be chosen.
class ContentsBrowser : public SwipeablePage<int> {
public:
    using Content = std::shared_ptr<const QuveloContent>;
    using List = std::vector<Content>;

    /// The part of its track that it fills tells where the page lies; may be empty.
    engine::Ref<engine::UiRect> scroll;
    /// The first cell is something else than a content.
    bool useCustom = false;
    /// Choosing what is chosen is told again.
    bool canMultipleClick = false;
    /// The former one and the new one; null for none.
    engine::Event<const Content&, const Content&> selectedContentChanged;

    const List& Contents() const { return contents_; }
    void SetContents(List contents);
    int PageCount() const { return pageCount_; }

    const Content& SelectedContent() const { return selectedContent_; }
    void SetSelectedContent(const Content& content);
    void DeselectContent(const Content& content);
    void InvokeSelectedContentChanged(const Content& before, const Content& now);

    /// The things of a page, without the custom cell.
    std::span<const Content> OnPage(int page) const;

protected:
    int GetData(int index) override { return index; }
    bool IsValidIndex(int index) override { return index >= 0 && index < pageCount_; }
    void OnActivePageChanged() override;

private:
    int CellsPerPage() const;
    void UpdateSelection();
    void ShowPlace();

    List contents_;
    int pageCount_ = 0;
    Content selectedContent_;
};

class ContentsBrowserCell;

/// A grid of cells.
class ContentsBrowserPage : public SwipeablePageView<int> {
public:
    engine::Ref<ContentsBrowser> contentBrowser;
    engine::Ref<engine::SceneObject> customCell;
    std::vector<engine::Ref<ContentsBrowserCell>> cells;

    void RefreshView() override;
    void UpdateSelection();
};

/// One of the things. All its parts are optional.
class ContentsBrowserCell : public engine::Component {
public:
    using Content = ContentsBrowser::Content;

    engine::Ref<ContentsBrowser> contentsBrowser;
    engine::Ref<engine::Graphic> thumbnailImage;
    engine::Ref<ContentBadge> badge;
    /// With a text below it: how many days it is still sold.
    engine::Ref<engine::SceneObject> dayLimit;
    engine::Ref<engine::SceneObject> lockPanel;
    engine::Ref<engine::SceneObject> wishImage;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> categoryText;
    engine::Ref<engine::SceneObject> selection;
    engine::Ref<PriceBox> priceBox;
    engine::Ref<engine::SceneObject> hasItemIcon;
    bool canDeselect = true;
    /// In the badge's place, on what isn't sold for ever.
    bool showDayLimit = false;
    bool showOriginBadge = false;
    bool showPriceAlways = false;
    bool isGift = false;
    /// What it has as its picture is a pose.
    bool renderableThumbnail = false;

    const Content& content() const { return content_; }
    void SetContent(const Content& content);
    bool IsSelected() const;
    void UpdateSelection();

    // --- Its buttons

    void OnClick();
    void OnLockItemClick();

private:
    void ReloadContent();
    void ShowPrice();
    void ShowBadge();
    engine::Routine TryUnlockItem();

    Content content_;
    bool isUnlocking_ = false;
};
