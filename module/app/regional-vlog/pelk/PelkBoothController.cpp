/*
 * Offers photo booths by keyword and passes a tapped booth on through the event chosen. A change
 * of the selected keyword drives it: the search that still runs is stopped and a new one started,
 * so a slow older answer can't replace a newer one in the grid.
 */
#include "module/app/regional-vlog/pelk/PelkBoothController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"

ENGINE_COMPONENT(QuveloHesparo::PelkBoothController, "QuveloHesparo.PelkBoothController",
                 keywordCollectionView, boothGridCollectionView)

namespace QuveloHesparo {

void PelkBoothController::OnStart() {
    boothGridCollectionView->cellClick = [this](engine::SceneObject& /*cell*/,
                                                const ContentsUtils::Booth& booth) {
        chosen.Raise(booth);
    };
    // Nothing else here starts ShowKeyword, so this handler has to be in place before the loading
    // routine selects index 0.
    keywordCollectionView->SelectedIndexChanged.Add(*this, [this] {
        showing_.Stop();
        showing_ = Start(ShowKeyword(keywordCollectionView->SelectedIndex()));
    });
    Start(LoadPhotoBoothContents());
}

engine::Routine PelkBoothController::LoadPhotoBoothContents() {
    auto loading = Loading::Create();
    if (!QuveloBoothContents::IsInitialized()) co_await QuveloBoothContents::Initialize();
    std::vector<std::string> keywords = QuveloBoothContents::Keywords();
    // The entry for all booths takes index 0, which ShowKeyword searches without a keyword; the
    // catalogue's own keywords follow from index 1.
    keywords.insert(keywords.begin(), Localization::Get("COMMON_TEXT_ALL"));
    keywordCollectionView->SetKeywords(std::move(keywords));
    keywordCollectionView->SetSelectedIndex(0);
}

engine::Routine PelkBoothController::ShowKeyword(int index) {
    constexpr auto places = QuveloBoothContentVisibility::Booth;
    std::vector<ContentsUtils::Booth> booths;
    // A negative index asks for nothing and leaves the list empty, which empties the grid.
    if (index == 0) {
        booths = co_await ContentsUtils::AllBoothContents(places);
    } else if (index > 0) {
        booths = co_await ContentsUtils::FindBoothContents(keywordCollectionView->SelectedKeyword(),
                                                           places);
    }
    std::erase_if(booths, [](const ContentsUtils::Booth& booth) {
        return booth->BoothType() != QuveloBoothConstants::BoothType::PHOTO;
    });
    boothGridCollectionView->SetContents(std::move(booths));
}

}  // namespace QuveloHesparo
