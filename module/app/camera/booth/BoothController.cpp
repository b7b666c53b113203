/*
 * Runs the booth screen, which swaps between a tabbed grid and a panel of search results. OnOpened
 * passes the caller's settings to both grids, then Load fetches the catalogue, fills the tabs and
 * opens the booth or the search that was asked for beforehand. A chosen tab goes through
 * ShowKeyword, a search through AskForSearch and ShowSearch. keywords_ stands in the order of the
 * tabs, so that a tab's index finds its keyword.
 */
#include "module/app/camera/booth/BoothController.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/session/QuveloContentsVersion.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"

ENGINE_COMPONENT(BoothController, "BoothController", listPanel, keywordCollectionView,
                 boothGridCollectionView, searchResultPanel, searchKeywordCollectionView,
                 searchResultGridCollectionView)
ENGINE_CALLS(BoothController, Search, Back)

void BoothController::OnOpened() {
    PopupBase::OnOpened();
    for (auto* grid : {boothGridCollectionView.Get(), searchResultGridCollectionView.Get()}) {
        grid->HashTag = HashTag;
        grid->Place = Place;
        grid->cellClick = onBoothGridCellClick;
    }
    Start(Load());
    QuveloAnalytics::CustomEvent("booth_enter");
    QuveloAnalytics::AppendEventCount("booth_enter");
}

engine::Routine BoothController::Load() {
    auto loading = Loading::Create();
    QuveloContentsVersion::UpdateContentVersion(QuveloContentsVersion::BOOTH_KEY);
    if (!QuveloBoothContents::IsInitialized()) co_await QuveloBoothContents::Initialize();
    keywords_ = QuveloBoothContents::Keywords();
    // Becomes tab 0, which ShowKeyword takes as the whole list instead of a keyword.
    keywords_.insert(keywords_.begin(), Localization::Get("COMMON_TEXT_ALL"));
    keywordCollectionView->SelectedIndexChanged.Add(*this, [this] { ShowKeyword(); });
    keywordCollectionView->SetKeywords(keywords_);
    // Comes after the listener is added, so that choosing the first tab can fill the grid.
    keywordCollectionView->SetSelectedIndex(0);
    loading.Dispose();
    if (!initialContentId.empty()) {
        ContentsUtils::Booth booth = co_await ContentsUtils::FindBoothContent(initialContentId);
        if (booth) BoothGridCollectionView::OpenBooth(booth, HashTag);
    } else if (searchParams) {
        ShowSearch(BoothSearch::SearchContents(*searchParams));
    }
}

void BoothController::ShowKeyword() {
    constexpr auto here = QuveloBoothContentVisibility::Booth;
    auto chosen = size_t(keywordCollectionView->SelectedIndex());
    // An index of -1 has become a huge number here, so no choice empties the grid just like one
    // out of range.
    if (chosen >= keywords_.size()) return boothGridCollectionView->SetContents({});
    boothGridCollectionView->SetContents(
        chosen == 0 ? QuveloBoothContents::AllContetns(here)
                    : QuveloBoothContents::Search(keywords_[chosen], here));
    QuveloAnalytics::AppendEventCount("booth_keyword_change");
}

void BoothController::ShowSearch(BoothSearch search) {
    searchKeywordCollectionView->SetKeywords(std::move(search.activeKeywords));
    searchResultGridCollectionView->SetContents(std::move(search.booths));
    listPanel->SetActive(false);
    searchResultPanel->SetActive(true);
}

void BoothController::Search() { Start(AskForSearch()); }

engine::Routine BoothController::AskForSearch() {
    engine::Ref page(PopupExtensions::OpenPopuphPage<BoothSearchController>(*this, false));
    if (!page) co_return;
    // The popup is gone when it has closed, and may outlive this screen.
    struct Closed {
        std::optional<BoothSearch> search;
        bool isAll = false;
    };
    auto closed = std::make_shared<Closed>();
    // The answer is copied while the page still exists; after Wait only closed is read.
    page->OnPopupClosed()->Add(*page, [page, closed] {
        closed->search = page->Result;
        closed->isAll = page->isAll;
    });
    co_await page->Wait();
    if (closed->isAll) {
        ShowList();
        // Tab 1 is the first keyword of the catalogue; when it has none, only tab 0 is left.
        keywordCollectionView->SetSelectedIndex(keywords_.size() > 1 ? 1 : 0);
    }
    if (closed->search) ShowSearch(std::move(*closed->search));
}

void BoothController::ShowList() {
    searchResultPanel->SetActive(false);
    listPanel->SetActive(true);
}

void BoothController::Back() {
    // A screen that began with a search closes from its results instead of going back to a list.
    if (!searchResultPanel->Active() || searchParams) return Close();
    ShowList();
}

void BoothController::OnBackKeyDown() {
    // Asked in this order, so that an inactive screen does not take the key.
    if (IsActive() && engine::Input::TakeBackKey()) Back();
}
