/*
 * Builds the tabs of a booth list: one with every booth for the places the subclass names, then
 * one for each keyword. Both kinds go through AddTab, which filters the booths by Takes and gives
 * the first tab a special role.
 */
#include "module/app/media-editor/panels/DecoBoothPresenter.h"

#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.Common/text/Localization.h"

bool DecoBoothPresenter::Takes(const QuveloBoothContent& booth) const {
    return !useActionMode || booth.maxUserCount == 1;
}

void DecoBoothPresenter::AddTab(Tabs& tabs, const std::string& keyword,
                                std::vector<Content> booths) const {
    std::erase_if(booths, [this](const Content& booth) { return !Takes(*booth); });
    // A keyword without booths gets no tab, but the first tab stays even when empty. Past this
    // line only that one can have no booths, so asking for tabs first also keeps front() below
    // from an empty list.
    if (booths.empty() && !tabs.empty()) return;
    bool isNew = !tabs.empty() && IsNew(decoType, keyword, StartOf(*booths.front()));
    tabs.push_back({keyword, keyword, std::move(booths), isNew});
}

engine::RoutineOf<std::vector<std::string>> DecoBoothPresenter::Keywords() {
    co_return QuveloBoothContents::Keywords();
}

engine::RoutineOf<DecoBoothPresenter::Tabs> DecoBoothPresenter::InitializeTabs() {
    if (!QuveloBoothContents::IsInitialized()) co_await QuveloBoothContents::Initialize();
    Tabs tabs;
    // Has to be added first: AddTab never marks the first tab as new.
    AddTab(tabs, Localization::Get("COMMON_TEXT_ALL"),
           co_await ContentsUtils::AllBoothContents(Places()));
    for (const std::string& keyword : co_await Keywords()) {
        AddTab(tabs, keyword, co_await ContentsUtils::FindBoothContents(keyword, Places()));
    }
    co_return tabs;
}
