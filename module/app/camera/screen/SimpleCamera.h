#pragma once

#include "module/app/camera/screen/BasePopupPresenter.h"
#include "module/app/camera/screen/CameraWidgets.h"

/// The front camera with a mask on the user's face, and nothing else.
class SimpleCamera : public BasePopupPresenter {
public:
    engine::Ref<CameraPreview> preview;

    void Cancel() { Close(); }

protected:
    void OnOpened() override;
    void OnChangedSticker() override;

private:
    engine::Routine Begin();
};
