/*
 * Fills a grid with faces and passes taps on to the screen's controller. SetData turns the faces
 * into shared entries, with a null entry for the place where a new face is made, and reloads the
 * view. The view then asks back through GetNumberOfCells and GetCellView, which gives a cell its
 * entry to draw. On a click the cell reads that entry again to decide between making a face and
 * previewing one.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceCodeCard.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/lists/FitColumns.h"
#include "module/QUVELO.GUI/lists/ScrollViews.h"
#include "module/QUVELO.GUI/widgets/SwipeablePage.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"

ENGINE_COMPONENT(QuveloHesparo::FaceCodeCardCell, "QuveloHesparo.FaceCodeCardCell", cellIdentifier,
                 isMyRole, saveContent, faceContent, faceImage, nickName, moreButton, redPoint,
                 status0, status1, status4)
ENGINE_CALLS(QuveloHesparo::FaceCodeCardCell, MyRoleCardMoreBtnClick)
ENGINE_COMPONENT(QuveloHesparo::FaceCodeCardCollectionView,
                 "QuveloHesparo.FaceCodeCardCollectionView", cellTemplate)

namespace QuveloHesparo {

// --- A face ----------------------------------------------------------------------------------------

void FaceCodeCardCell::RefreshCellView() {
    const FaceMetaData* face = Data().get();
    saveContent->SetActive(!face);
    faceContent->SetActive(face != nullptr);
    // Without a face there is nothing more to fill in, and the lines below read from it.
    if (!face) return;
    nickName->text =
        isMyRole && face->faceName.empty() ? Localization::Get("FACECODE_MY_FACE") : face->faceName;
    TextureDownloaderExtensions::SetTextureFromUrl(
        *faceImage, DovServiceManager::ResourcesPath() + face->image);
    moreButton->SetActive(isMyRole);
    redPoint->SetActive(face->redNew);
    const auto* faces = FaceCodeController::Instance();
    // -1 matches none of the badges, so they stay hidden for faces of others, for users who aren't
    // creators and where no controller is found. An approved face, status 2, shows none either.
    int status = isMyRole && faces && faces->IsCreator ? face->status : -1;
    status0->SetActive(status == 0);
    status1->SetActive(status == 1);
    status4->SetActive(status == 4);
}

void FaceCodeCardCell::OnClick(const engine::PointerEvent&) {
    auto* faces = FaceCodeController::Instance();
    if (!faces) return;
    // The null entry has to be handled first, since the next line reads the face's code from it.
    if (!Data()) return faces->Create();
    faces->Preview(Data()->faceCode, {}, isMyRole ? "my" : faces->CurrentTag);
}

void FaceCodeCardCell::MyRoleCardMoreBtnClick() {
    if (auto* faces = FaceCodeController::Instance()) faces->ShowMore(*Data());
}

// --- The grid --------------------------------------------------------------------------------------

Quvelo::UI::CollectionView& FaceCodeCardCollectionView::View() const {
    return *Object().Get<Quvelo::UI::CollectionView>();
}

void FaceCodeCardCollectionView::OnCreate() {
    View().SetDelegate(this);
    auto& scroll = *Object().Get<DirectionScrollView>();
    scroll.moved.Add(*this, [this](engine::Vector2) {
        constexpr float margin = 24;
        FitColumns(View(), margin);
    });
}

void FaceCodeCardCollectionView::OnStart() {
    // Without a pager above it the grid sets no handlers and keeps its drags to itself.
    auto* pager = Object().GetAbove<SwipeablePageBase>();
    if (!pager) return;
    auto& scroll = *Object().Get<DirectionScrollView>();
    scroll.nextBeginDragHandler = [pager](const auto& event) { pager->OnDragBegin(event); };
    scroll.nextDragHandler = [pager](const auto& event) { pager->OnDrag(event); };
    scroll.nextEndDragHandler = [pager](const auto& event) { pager->OnDragEnd(event); };
}

void FaceCodeCardCollectionView::SetData(const std::vector<FaceMetaData>& faces,
                                         bool hasPlaceholder) {
    data_.clear();
    // The placeholder shifts the faces by one: with two faces there are three entries, and the
    // first face is at index 1.
    if (hasPlaceholder) data_.push_back(nullptr);
    for (const FaceMetaData& face : faces)
        data_.push_back(std::make_shared<const FaceMetaData>(face));
    // Comes last, because the view asks for the number of entries and for the entries themselves
    // out of data_.
    View().ReloadData();
}

int FaceCodeCardCollectionView::GetNumberOfCells(Quvelo::UI::CollectionViewBase&) {
    return int(data_.size());
}
Quvelo::UI::CollectionViewCell* FaceCodeCardCollectionView::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    cell->SetData(data_[size_t(dataIndex)]);
    return cell;
}

}  // namespace QuveloHesparo
