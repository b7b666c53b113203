#include "engine/world/World.h"
#include "module/app/camera/screen/QuveloCameraController.h"
#include "module/app/media-editor/editor/EditPresenter.h"

// What the camera has taken goes on in the editor.

namespace {

const engine::AtStart install([] {
    *QuveloCameraController::Editor =
        [](const QuveloCameraController::Shot& shot) -> PopupBase<std::string>* {
        auto* editor = TemplateFactory::Instantiate<EditPresenter>();
        if (!editor) return nullptr;
        editor->MediaFile = shot.media;
        editor->Members = shot.members;
        editor->Place = shot.place;
        editor->PreConditionFromScheme = shot.former;
        editor->PreConditionFromScheme.analytics = shot.analytics;
        return editor;
    };
});

}  // namespace
