/*
 * Shows creators how their published faces are doing and, if there is one, a link to a bonus. The
 * totals are taken at once from what FaceCodeController already knows, while the list of faces and
 * the bonus are loaded. The list is shown before the bonus is awaited, so a slow or failed bonus
 * doesn't hold it back.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceCodeUGC.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeFormat.h"
#include "module/app/regional-vlog/maker/VLogController.h"

ENGINE_COMPONENT(QuveloHesparo::FaceCodeUGCCell, "QuveloHesparo.FaceCodeUGCCell", cellIdentifier,
                 profileImage, clickNumText, saveNumText, dateText)
ENGINE_COMPONENT(QuveloHesparo::FaceCodeUGC, "QuveloHesparo.FaceCodeUGC", createRoleNum, clickNum,
                 saveNum, publishDataView, publishDataCell, why, bonusButton, bonusText)
ENGINE_CALLS(QuveloHesparo::FaceCodeUGC, OpenBonus)

namespace QuveloHesparo {

// The service gives the picture as a path, which needs the resources address in front of it.
void FaceCodeUGCCell::RefreshCellView() {
    TextureDownloaderExtensions::SetTextureFromUrl(
        *profileImage, DovServiceManager::ResourcesPath() + Data()->image);
    clickNumText->text = engine::Format("{0:###,###,##0}", {Data()->useNum});
    saveNumText->text = engine::Format("{0:###,###,##0}", {Data()->saveNum});
    dateText->text = Data()->publishTime;
}

void FaceCodeUGC::OnStart() {
    PopupBase::OnStart();
    // Hidden until Load has a bonus with a name, so it can't be tapped while there is no link
    // behind it.
    bonusButton->SetActive(false);
    publishDataView->SetDelegate(this);
    if (const auto* faces = FaceCodeController::Instance()) {
        createRoleNum->text = FaceCodeFormat::ConvertNum(faces->MyInfoData.createNum);
        clickNum->text = FaceCodeFormat::ConvertNum(faces->MyInfoData.useNum);
        saveNum->text = FaceCodeFormat::ConvertNum(faces->MyInfoData.saveNum);
    }
    Start(Load());
}

// Also serves as the retry action of the notice. A failed list adds no faces and shows the notice,
// so the next try fills a list that is still empty.
engine::Routine FaceCodeUGC::Load() {
    auto loading = Loading::Create();
    auto faces = DovServiceManager::GetFaceCreatorRoleListRequest();
    auto bonus = DovServiceManager::GetSaveFaceCodeBonusRequest();
    auto published = co_await faces;
    why->Object().SetActive(!published);
    why->Tell(Arrival::HasFailed, {}, [this] { Start(Load()); });
    for (FaceCreatorCenterRoleData& face : published.ValueOr({}))
        data_.push_back(std::make_shared<const FaceCreatorCenterRoleData>(std::move(face)));
    publishDataView->ReloadData();
    auto offered = co_await bonus;
    // A failed bonus is only logged; the page stays usable and the button stays hidden.
    if (!offered) co_return engine::Log::Warning("error " + offered.Error().text);
    bonusText->text = offered->name;
    bonusUrl_ = offered->url;
    // An answer with an empty name means that there is nothing to win now, so the button stays
    // away.
    bonusButton->SetActive(!offered->name.empty());
}

void FaceCodeUGC::OpenBonus() { VLogController::OpenLink(bonusUrl_); }

int FaceCodeUGC::GetNumberOfCells(Quvelo::UI::CollectionViewBase&) { return int(data_.size()); }
Quvelo::UI::CollectionViewCell* FaceCodeUGC::GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                         int dataIndex, int) {
    auto* cell = scroller.GetCellView(*publishDataCell);
    cell->SetData(data_[size_t(dataIndex)]);
    return cell;
}

}  // namespace QuveloHesparo
