#pragma once

#include "module/app/popup/Popup.h"
#include "module/app/regional-ugc-facecode/facecode/DovServiceManager.h"

namespace QuveloHesparo {

/// What can be done with one of the user's own faces.
class FaceMorePanel : public PopupBase<bool> {
public:
    /// Of creators, for a face that is only kept.
    engine::Ref<engine::SceneObject> submitButton;
    /// Set before it opens.
    FaceMetaData face;

    void MyRole_MoreDeleteBtnClick();
    void MyRole_MoreSubmitBtnClick();
    void OnStart() override;

private:
    engine::Routine Delete();
    engine::Routine Submit();
    /// True when the service has it.
    engine::RoutineOf<bool> FaceUpdateStatus(int32_t status);

    engine::RoutineHandle working_;
};

}  // namespace QuveloHesparo
