/*
 * Lays a list of catalogue contents out on swipeable pages of cells and keeps which one is chosen.
 * SetContents counts the pages and reloads them; a page then asks OnPage for its slice and hands
 * it out to its cells. A tap goes the other way, from the cell to the browser, which raises
 * selectedContentChanged and then lets the active page redraw its marks. What a mark shows comes
 * from the browser's own choice for parts of the face and from the main avatar for other things,
 * so listeners have to act before the marks are redrawn. Locked things pass through an unlocking
 * routine first and are then chosen like others.
 */
#include "module/app/studio/shop/ContentsBrowser.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/catalogue/QuveloContentExtensions.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ResultOf.h"
#include "module/app/studio/shop/ContentLockPopupController.h"

ENGINE_COMPONENT(ContentsBrowser, "ContentsBrowser", swipePageViewTemplate, direction,
                 autoPagingDuration, padding, loop, clampScroll, scroll, useCustom,
                 canMultipleClick)
ENGINE_COMPONENT(ContentsBrowserPage, "ContentsBrowserPage", contentBrowser, customCell, cells)
ENGINE_COMPONENT(ContentsBrowserCell, "ContentsBrowserCell", contentsBrowser, thumbnailImage, badge,
                 dayLimit, lockPanel, wishImage, titleText, categoryText, selection, priceBox,
                 hasItemIcon, canDeselect, showDayLimit, showOriginBadge, showPriceAlways, isGift,
                 renderableThumbnail)
ENGINE_CALLS(ContentsBrowserCell, OnClick, OnLockItemClick)

using Content = ContentsBrowser::Content;

namespace {
void SetShown(const engine::Ref<engine::SceneObject>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}
bool IsSame(const Content& one, const Content& other) {
    return one && other && one->id == other->id;
}
}  // namespace

// --- Pages -----------------------------------------------------------------------------------------

int ContentsBrowser::CellsPerPage() const {
    constexpr int usual = 10;
    // The count comes from the template, not from a live page, so it is known before a page
    // exists. It is never zero, since PageCount and OnPage divide or multiply by it.
    auto* page = dynamic_cast<ContentsBrowserPage*>(swipePageViewTemplate.Get());
    return page && !page->cells.empty() ? int(page->cells.size()) : usual;
}

void ContentsBrowser::SetContents(List contents) {
    contents_ = std::move(contents);
    int cells = int(contents_.size()) + (useCustom ? 1 : 0);
    // Rounds up: 25 contents and a custom cell make 26 cells, and (26 + 9) / 10 gives 3 pages.
    // Nothing at all gives 0, a custom cell alone gives 1.
    pageCount_ = (cells + CellsPerPage() - 1) / CellsPerPage();
    SetCurrentPageIndex(0);
    ForceReloadData();
    ReloadData();
    ShowPlace();
}

// The custom cell moves everything after it back by one. With 25 contents and ten cells, page 0
// gets 0 to 9 (end excluded), page 1 gets 9 to 19 and page 2 gets 19 to 25. The clamps also make a
// page out of range empty. The span looks into contents_, so it must not be kept beyond the next
// SetContents.
std::span<const Content> ContentsBrowser::OnPage(int page) const {
    int cells = CellsPerPage();
    int custom = useCustom ? 1 : 0;
    int count = int(contents_.size());
    int begin = std::clamp(page * cells - custom, 0, count);
    int end = std::clamp((page + 1) * cells - custom, begin, count);
    return std::span(contents_).subspan(size_t(begin), size_t(end - begin));
}

void ContentsBrowser::OnActivePageChanged() {
    SwipeablePage::OnActivePageChanged();
    ShowPlace();
    UpdateSelection();
}

// The filled part is as wide as one page's share, but at least a tenth. On the second of 4 pages
// size is 0.25 and place 1/3, so it reaches from 0.25 to 0.5; on the last page it ends at 1.
void ContentsBrowser::ShowPlace() {
    if (!scroll) return;
    constexpr float least = 0.1F;
    float size = std::max(least, 1 / float(std::max(pageCount_, 1)));
    float place = pageCount_ > 1 ? float(CurrentPageIndex()) / float(pageCount_ - 1) : 0;
    float begin = place * (1 - size);
    scroll->SetAnchors({begin, 0}, {begin + size, 1});
}

// --- What is chosen --------------------------------------------------------------------------------

void ContentsBrowser::UpdateSelection() {
    if (auto* page = dynamic_cast<ContentsBrowserPage*>(ActivePage())) page->UpdateSelection();
}

// Listeners come first: they may dress the avatar, and the cells' marks are read from what it
// wears.
void ContentsBrowser::InvokeSelectedContentChanged(const Content& before, const Content& now) {
    selectedContentChanged.Raise(before, now);
    UpdateSelection();
}

void ContentsBrowser::SetSelectedContent(const Content& content) {
    // Compares pointers, not ids: a fresh copy of the same content counts as a new choice.
    if (content == selectedContent_ && !canMultipleClick) return;
    Content before = std::exchange(selectedContent_, content);
    InvokeSelectedContentChanged(before, content);
}

// Leaves nothing chosen, whatever content is passed. If that content belongs to another property
// than the chosen one, listeners are told of it instead, so that they know which property to
// clear.
void ContentsBrowser::DeselectContent(const Content& content) {
    if (!selectedContent_ && !canMultipleClick) return;
    Content before = std::exchange(selectedContent_, nullptr);
    bool isOther = content && before && content->property != before->property;
    InvokeSelectedContentChanged(isOther ? content : before, nullptr);
}

void ContentsBrowserPage::RefreshView() {
    if (!Data() || !contentBrowser) return;
    // The custom cell is an object of its own beside the cells. On page 0 it takes the room of one
    // content, so with ten cells the last of them stays hidden.
    SetShown(customCell, contentBrowser->useCustom && *Data() == 0);
    std::span<const Content> contents = contentBrowser->OnPage(*Data());
    for (size_t i = 0; i < cells.size(); ++i) {
        bool isUsed = i < contents.size();
        cells[i]->Object().SetActive(isUsed);
        if (isUsed) cells[i]->SetContent(contents[i]);
    }
}

void ContentsBrowserPage::UpdateSelection() {
    for (const auto& cell : cells) cell->UpdateSelection();
}

// --- A cell ----------------------------------------------------------------------------------------

void ContentsBrowserCell::SetContent(const Content& content) {
    // The same pointer only needs its mark looked at again, which spares loading the thumbnail
    // anew.
    if (content == content_) return UpdateSelection();
    content_ = content;
    if (content_) ReloadContent();
}

void ContentsBrowserCell::ReloadContent() {
    if (thumbnailImage && renderableThumbnail) {
        RenderableTextureDownloaderExtensions::SetRenderableTextureFromUrl(
            *thumbnailImage, {.asset = content_->thumbnail, .look = AvatarThumbnail::CloseUp});
    } else if (thumbnailImage) {
        TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, content_->thumbnail);
    }
    if (titleText) titleText->text = content_->title;
    if (categoryText) {
        bool hasCategory = !content_->keywords.empty();
        categoryText->Object().SetActive(hasCategory);
        if (hasCategory) categoryText->text = QuveloKeywords::Get(content_->keywords.front());
    }
    ShowPrice();
    ShowBadge();
    UpdateSelection();
    bool isLocked = content_->isLock && !content_->unlock;
    SetShown(lockPanel, isLocked);
    SetShown(wishImage, !isLocked && content_->CanPurchase() && content_->isWish);
}

void ContentsBrowserCell::ShowPrice() {
    // Owning a thing ends its sale, except for a gift. What costs nothing isn't on sale either and
    // so gets hasItemIcon, owned or not.
    bool isOnSale = content_->price > 0 && (isGift || !content_->hasItem());
    if (priceBox) {
        priceBox->SetPrice(content_->price, content_->isVokk);
        priceBox->Object().SetActive(showPriceAlways || isOnSale);
    }
    SetShown(hasItemIcon, !isOnSale);
}

void ContentsBrowserCell::ShowBadge() {
    // What people own stays theirs.
    bool isEnding = showDayLimit && dayLimit && content_->endDate != 0 && !content_->hasItem();
    SetShown(dayLimit, isEnding);
    if (isEnding) {
        constexpr int64_t day = 24LL * 60 * 60 * 1000;
        // Whole days, rounded down: 100 hours give D-4, less than 24 hours give D-0, and a date
        // that has passed stays at D-0 too.
        int64_t left = std::max<int64_t>(content_->endDate - engine::Time::UtcMs(), 0) / day;
        dayLimit->GetBelow<engine::Label>(true)->text = engine::Format("D-{0}", left);
    }
    if (badge) badge->Show(isEnding ? "" : showOriginBadge ? content_->badge : content_->Badge());
}

// Without a selection object a cell never counts as selected, so each tap on it goes the way of
// choosing in OnClick.
bool ContentsBrowserCell::IsSelected() const {
    if (!selection || !contentsBrowser || !content_) return false;
    using enum QuveloPropertyFlag;
    constexpr QuveloPropertyFlag shapes[] = {None, Face, Eye, Nose, Mouth};
    // The avatar isn't asked about these; the browser's own choice decides. For other properties
    // it is what the avatar wears, compared by id because that may be another object than the
    // cell's.
    if (std::ranges::count(shapes, content_->property) > 0)
        return IsSame(contentsBrowser->SelectedContent(), content_);
    const Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    return avatar &&
           IsSame(QuveloContentExtensions::GetContent(avatar->Metadata, content_->property),
                  content_);
}

void ContentsBrowserCell::UpdateSelection() { SetShown(selection, IsSelected()); }

// A valid notice on a thing that isn't owned comes before everything else and keeps it from being
// chosen. A tap on a selected cell only tells listeners, with null if canDeselect; the browser's
// SelectedContent stays as it was.
void ContentsBrowserCell::OnClick() {
    if (!content_) return;
    if (content_->Popup && content_->Popup->IsValid() && !content_->hasItem()) {
        // A copy, since the notice belongs to the shared content and has to keep its own setting.
        MessageBoxContent notice = *content_->Popup;
        notice.showOncePerSession = false;  // or the next tap would do nothing
        engine::Dispatcher::Start(MessageBox::ShowNotices({std::move(notice)}));
        return;
    }
    if (!contentsBrowser) return;
    if (IsSelected()) {
        return contentsBrowser->InvokeSelectedContentChanged(content_,
                                                             canDeselect ? nullptr : content_);
    }
    // Has to be read before SetSelectedContent, after which it would always be true.
    bool wasChosen = contentsBrowser->SelectedContent() == content_;
    contentsBrowser->SetSelectedContent(content_);
    // The avatar may have taken it off meanwhile.
    if (wasChosen) contentsBrowser->InvokeSelectedContentChanged(content_, content_);
}

// --- Unlocking -------------------------------------------------------------------------------------

void ContentsBrowserCell::OnLockItemClick() {
    if (!content_ || !content_->isLock || isUnlocking_) return;
    // It may have been unlocked elsewhere.
    if (Content fresh = QuveloContents::FindContent(content_->id)) SetContent(fresh);
    // Asked anew because SetContent may just have replaced content_. What is open by now is
    // handled like a plain tap.
    if (!content_->isLock || content_->unlock) return OnClick();
    Start(TryUnlockItem());
}

engine::Routine ContentsBrowserCell::TryUnlockItem() {
    // Clears isUnlocking_ on each of the ways out below, so an unlocking that was given up can be
    // started again.
    struct Try {
        bool& isUnderWay;
        explicit Try(bool& flag) : isUnderWay(flag) { isUnderWay = true; }
        ~Try() { isUnderWay = false; }
        Try(const Try&) = delete;
    } unlocking(isUnlocking_);
    // Held for the whole routine: the cell may be given another content during the waits.
    Content asked = content_;
    if (!IsUnlockEarned(asked->id)) {
        // Over the screen: a hidden cell would end this.
        engine::Ref<ContentLockPopupController> popup(
            PopupExtensions::OpenPopuphPage<ContentLockPopupController>(*this, false));
        if (!popup) co_return;
        popup->content = asked;
        popup->renderableThumbnail = renderableThumbnail;
        if (!co_await ResultOf(popup.Get())) co_return;
    }
    if (!co_await UnlockByAdvert(asked->id)) co_return;
    // Contents are shared and const, so a changed copy takes the place of the old one. Being a new
    // pointer, it also makes SetContent redraw the whole cell, lock panel included, before OnClick
    // chooses it.
    auto unlocked = std::make_shared<QuveloContent>(*asked);
    unlocked->isLock = false;
    unlocked->unlock = true;
    SetContent(unlocked);
    OnClick();
}
