#include "engine/world/World.h"
#include "module/app/camera/screen/QuveloCameraController.h"
#include "module/app/media-editor/editor/EditPresenter.h"

// What the camera has taken goes on in the editor.

namespace {

const engine::AtStart install([] { *QuveloCameraController::Editor = EditPresenter::OpenShot; });

}  // namespace
