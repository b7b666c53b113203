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
    keywords_.insert(keywords_.begin(), Localization::Get("COMMON_TEXT_ALL"));
    keywordCollectionView->SelectedIndexChanged.Add(*this, [this] { ShowKeyword(); });
    keywordCollectionView->SetKeywords(keywords_);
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
    int chosen = keywordCollectionView->SelectedIndex();
    if (chosen < 0) return boothGridCollectionView->SetContents({});
    boothGridCollectionView->SetContents(
        chosen == 0 ? QuveloBoothContents::AllContetns(here)
                    : QuveloBoothContents::Search(keywords_[size_t(chosen)], here));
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
    // The popup is gone when it has closed.
    std::optional<BoothSearch> search;
    bool isAll = false;
    page->OnPopupClosed()->Add(*this, [&] {
        search = page->Result;
        isAll = page->isAll;
    });
    co_await page->Wait();
    if (isAll) {
        ShowList();
        keywordCollectionView->SetSelectedIndex(1);
    }
    if (search) ShowSearch(std::move(*search));
}

void BoothController::ShowList() {
    searchResultPanel->SetActive(false);
    listPanel->SetActive(true);
}

void BoothController::Back() {
    if (!searchResultPanel->Active() || searchParams) return Close();
    ShowList();
}

void BoothController::OnBackKeyDown() {
    if (IsActive() && engine::Input::TakeBackKey()) Back();
}
