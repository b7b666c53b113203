/*
 * Lays booths out in blocks of eighteen places, three to a row, where twelve booths stand and two
 * of them spread over four places each. SetContents makes the list reload; the list then asks back
 * for the number of cells and for each cell, and a covered place gets a cell without a booth. A
 * tap goes from the cell up to the IBoothList above it, whose StartBooth calls cellClick or else
 * OpenBooth.
 */
#include "module/app/camera/booth/BoothGridCollectionView.h"

#include <array>
#include <utility>

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/bridge/NativeProxyScreens.h"

using Quvelo::UI::CollectionView;
using Quvelo::UI::CollectionViewBase;

ENGINE_COMPONENT(BoothGridCollectionViewCell, "BoothGridCollectionViewCell", thumbnailImage,
                 nameText, videoBadge, randomBadge, selection)
ENGINE_COMPONENT(BoothGridCollectionView, "BoothGridCollectionView", cellTemplate)

namespace {

/// Which booth of a block stands in each of its cells; -1 where a double one covers it.
constexpr std::array<int, 18> blockCells = {0, -1, 1,  -1, -1, 2,  3, 4,  5,
                                            6, 7,  -1, 8,  -1, -1, 9, 10, 11};
constexpr int blockBooths = 12;

// Takes a place in the block, not a booth: places 0 and 10 hold booths 0 and 7.
bool IsDouble(int cell) { return cell == 0 || cell == 10; }

// Adds the covered places: six for each full block, then 3 for up to seven booths, 4 for eight or
// nine, 6 for more. Twenty booths are a block and eight, so 20 + 6 + 4 = 30 cells.
int CellsOf(int booths) {
    const int rest = booths % blockBooths;
    const int covered = rest == 0 ? 0 : rest < 8 ? 3 : rest < 10 ? 4 : 6;
    return booths + booths / blockBooths * 6 + covered;
}

/// With a double one in the last row, which needs one more below it.
bool EndsDouble(int booths) { return booths % blockBooths == 8; }

}  // namespace

// --- A cell ----------------------------------------------------------------------------------------

void BoothGridCollectionViewCell::SetStretch(engine::Vector2 stretch) {
    // Negative insets push the right and lower edges out over the neighbours; zero keeps the
    // picture inside its cell.
    thumbnailImage->Rect().Fill({0, -stretch.y, -stretch.x, 0});
}

void BoothGridCollectionViewCell::RefreshCellView() {
    const ContentsUtils::Booth& booth = Data();
    clickable = booth != nullptr;
    thumbnailImage->Object().SetActive(clickable);
    if (!booth) return;
    using Type = QuveloBoothConstants::BoothType;
    videoBadge->SetActive(booth->BoothType() == Type::VIDEO);
    randomBadge->SetActive(booth->BoothType() == Type::RANDOM);
    std::string picture = booth->content ? booth->content->thumbnail : "";
    nameText->text = picture.empty() ? booth->title : "";
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, picture,
                                                   engine::Color32{0xF3, 0xF0, 0xFF, 0xFF});
}

void BoothGridCollectionViewCell::OnClick(const engine::PointerEvent& event) {
    CollectionViewCellOf::OnClick(event);
    auto* list = clickable ? Object().GetAbove<IBoothList>() : nullptr;
    if (list) list->StartBooth(*this);
}

void BoothGridCollectionViewCell::OnIsSelectedChanged(bool value) {
    CollectionViewCellOf::OnIsSelectedChanged(value);
    if (selection) selection->SetActive(value);
}

// --- The grid --------------------------------------------------------------------------------------

void BoothGridCollectionView::OnCreate() {
    cellTemplate->Object().SetActive(false);
    Object().Get<CollectionView>()->SetDelegate(this);
}

void BoothGridCollectionView::SetContents(std::vector<Booth> contents) {
    if (contents == contents_) return;
    contents_ = std::move(contents);
    auto& list = *Object().Get<CollectionView>();
    const float below = EndsDouble(int(contents_.size())) ? list.cellSize.y + list.spacing.y : 0;
    // Only the change is added, so padding from elsewhere stays and calls do not add up: going
    // from 0 to 110 adds 110, and 110 again adds nothing.
    list.padding.y += below - std::exchange(below_, below);
    list.ReloadData();
}

int BoothGridCollectionView::GetNumberOfCells(CollectionViewBase& /*scroller*/) {
    return CellsOf(int(contents_.size()));
}

Quvelo::UI::CollectionViewCell* BoothGridCollectionView::GetCellView(CollectionViewBase& scroller,
                                                                     int dataIndex,
                                                                     int /*cellIndex*/) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    const int place = dataIndex % int(blockCells.size());
    const int inBlock = blockCells[size_t(place)];
    // Cell 28 is place 10 of the second block, where booth 7 of a block stands, so 12 + 7 = 19.
    const size_t booth = size_t(dataIndex / int(blockCells.size()) * blockBooths + inBlock);
    const auto& list = static_cast<CollectionView&>(scroller);
    // The sign is checked first, because a covered place of the second block gives 12 - 1 = 11,
    // which is a real booth.
    cell->SetData(inBlock < 0 || booth >= contents_.size() ? Booth() : contents_[booth]);
    // Set on single cells too, as a cell may have been a double one before.
    cell->SetStretch(IsDouble(place) ? list.cellSize + list.spacing : engine::Vector2());
    return cell;
}

void BoothGridCollectionView::StartBooth(BoothGridCollectionViewCell& cell) {
    const Booth& booth = cell.Data();
    auto data = engine::Json::Object().Set("boothId", booth->content ? booth->content->id : "");
    if (cellClick) {
        cellClick(cell.Object(), booth);
    } else {
        OpenBooth(booth, HashTag);
    }
    QuveloAnalytics::CustomEvent("booth_select", data.Set("place", Place));
}

void BoothGridCollectionView::OpenBooth(const Booth& booth, const std::string& hashTag) {
    // The answer can come later, so the lambda keeps copies of its own.
    NativeProxyMemberSelector::OpenCharacterSelector(
        *booth, MemberSelectorUI::None, "", [booth, hashTag](const std::string& answer) {
            if (answer.empty() || !*NativeProxyBoothEditor::Editor) return;
            auto chosen = engine::FromJson<QuveloPhotoBoothCharacters>(
                engine::Json::Parse(answer).ValueOr({}));
            Popup* editor = (*NativeProxyBoothEditor::Editor)({*booth, chosen.characters, hashTag});
            if (editor) editor->TryOpen();
        });
}
