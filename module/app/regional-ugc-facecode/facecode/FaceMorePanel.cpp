/*
 * Deletes or submits one of the user's faces by giving it a new status at the service. Both
 * buttons share working_, so while one of them is at work neither starts anything more.
 * FaceUpdateStatus makes the request for both, and the panel closes once it has succeeded.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceMorePanel.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"

ENGINE_COMPONENT(QuveloHesparo::FaceMorePanel, "QuveloHesparo.FaceMorePanel", submitButton)
ENGINE_CALLS(QuveloHesparo::FaceMorePanel, MyRole_MoreDeleteBtnClick, MyRole_MoreSubmitBtnClick)

namespace QuveloHesparo {

namespace {
// The service takes these numbers as they are, 0 to 3 in this order, and face.status holds them
// too.
enum Status : int32_t { Kept, Submitted, Approved, Deleted };
}

void FaceMorePanel::OnStart() {
    PopupBase::OnStart();
    const auto* faces = FaceCodeController::Instance();
    submitButton->SetActive(faces && faces->IsCreator && face.status == Kept);
}

void FaceMorePanel::MyRole_MoreDeleteBtnClick() {
    if (face.status == Approved) {
        Toast::Show(Toast::Type::Error, Localization::Get("FACECODE_NO_DELETE"));
    } else if (working_.Done()) {
        working_ = Start(Delete());
    }
}
void FaceMorePanel::MyRole_MoreSubmitBtnClick() {
    if (working_.Done()) working_ = Start(Submit());
}

engine::Routine FaceMorePanel::Delete() {
    if (!co_await MessageBox::Ask(Localization::Get("ALERT_WAIT"),
                                  Localization::Get("FACECODE_DELETE_ASK"),
                                  Localization::Get("FACECODE_DELETE"), Localization::Cancel()))
        co_return;
    if (!co_await FaceUpdateStatus(Deleted)) co_return;
    // Only once the service has the new status, so a failed request leaves the face where it is.
    if (auto* faces = FaceCodeController::Instance()) faces->Forget(face.faceId);
    FaceCodeController::Tell("facecode.my.delete", face.faceCode);
    Close();
}

engine::Routine FaceMorePanel::Submit() {
    auto loading = Loading::Create();
    auto found = co_await DovServiceManager::GetFaceCodeInfoRequest(face.faceCode);
    if (!found) {
        // Other errors end it without a message, and the panel stays open.
        if (found.Error().code == 0) FaceCodeController::ShowNetworkError();
        co_return;
    }
    // What is checked is the item list just fetched for the code; a face that doesn't pass closes
    // the panel.
    if (!co_await FaceCodeController::CheckCanPublish(found->itemList)) co_return Close();
    if (!co_await FaceUpdateStatus(Submitted)) co_return;
    FaceCodeController::TellSubmitted("my");
    Close();
}

engine::RoutineOf<bool> FaceMorePanel::FaceUpdateStatus(int32_t status) {
    auto loading = Loading::Create();
    auto done = co_await DovServiceManager::PostFaceUpdateStatusRequest(face.faceId, status);
    if (!done) {
        FaceCodeController::ShowNetworkError();
        co_return false;
    }
    if (auto* faces = FaceCodeController::Instance()) faces->RefreshMyRole();
    co_return true;
}

}  // namespace QuveloHesparo
