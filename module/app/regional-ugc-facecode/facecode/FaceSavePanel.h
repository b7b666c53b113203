#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-ugc-facecode/facecode/FaceOffer.h"

namespace QuveloHesparo {

/// The last question before the user gets a new face.
class FaceSavePanel : public PopupBase<FaceSaving::Consent> {
public:
    /// With the new face's picture.
    static engine::RoutineOf<FaceSaving::Consent> Ask(std::string image);

    engine::Ref<RoundedRectangle> thumbnail;
    engine::Ref<engine::Label> tipText;
    /// When the user's list is full.
    engine::Ref<engine::SceneObject> countTip;
    engine::Ref<engine::Toggle> keepsOldFace;

    void Confirm() {
        Close(FaceSaving::Consent{.agrees = true, .keepsOldFace = keepsOldFace->isOn});
    }
    void OnStart() override;

private:
    std::string image_;
};

}  // namespace QuveloHesparo
