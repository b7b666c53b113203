#pragma once

#include "engine/ui/Picture.h"
#include "module/KIVRA/tracking/ARKitFaceTracker.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/popup/Popup.h"

/// The avatar does what the user's face does. What it shows in the end stays, unless he cancels.
class EmojiFacialCaptureController : public PopupBase<bool> {
public:
    engine::Ref<engine::Picture> previewImage;
    /// Set before it opens.
    engine::Ref<Quvelo::QuveloContext> avatar;

    void Cancel();
    void OnLateFrame() override;

protected:
    void OnOpened() override;
    void OnClosing() override;

private:
    Quvelo::QuveloContext::Expression Seen() const;

    engine::Ref<ARKitFaceTracker> faceTracker_;
    Quvelo::QuveloContext::Expression before_;
};
