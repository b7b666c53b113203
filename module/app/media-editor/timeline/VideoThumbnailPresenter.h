#pragma once

#include "module/app/media-editor/timeline/MediaTimelineCellView.h"

/// What the editor shows below the picture: all tools, or one with its timeline.
enum class EditUiState : int32_t { Main, Sub };

/// The row of what is edited, with pictures of it.
class VideoThumbnailPresenter : public MediaTimelineCellView {
public:
    // Of the template.

    /// Around the strip.
    engine::Ref<engine::SceneObject> strip;
    /// Around the window, and around its bars.
    std::vector<engine::Ref<engine::SceneObject>> controllers;
    engine::Ref<engine::SceneObject> topMask;
    engine::Ref<engine::SceneObject> bottomMask;

    /// Takes the pictures; the clock is where it was in the end. Those of a film are seen as they come. False: there are
    /// none.
    engine::RoutineOf<bool> AddThumb(engine::Ref<EditStage> stage);
    /// `existItem`: rows are listed below it.
    void OnChangedUiSate(EditUiState state, DecoModel::DecoType decoType, bool existItem);

private:
    struct Layout;
    void SetUi(const Layout& layout);
    engine::Vector2 CellSize() const { return {thumbView->cellSize.x, 108}; }
};
