/*
 * Opening starts a routine that asks the base class for the front-face mode; the hook for the
 * finished change then enables the mask and shows the preview.
 */
#include "module/app/camera/screen/SimpleCamera.h"

#include "engine/base/Record.h"
#include "module/KIVRA/ACConfig.h"

ENGINE_COMPONENT(SimpleCamera, "SimpleCamera", preview)
ENGINE_CALLS(SimpleCamera, Cancel)

void SimpleCamera::OnOpened() {
    BasePopupPresenter::OnOpened();
    StartWork(Begin());
}

engine::Routine SimpleCamera::Begin() {
    co_await ChangeSticker(UiMode::OnCameraFrontFace, {}, false);
}

void SimpleCamera::OnChangedSticker() {
    KIVRA::ACConfig::Now().IsArMojiEnabled = true;
    preview->Show();
}
