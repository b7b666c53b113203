#pragma once

#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/camera/booth/BoothBanner.h"
#include "module/app/camera/booth/BoothMembers.h"
#include "module/app/media-editor/editor/MediaFileEditor.h"

/// A booth in its editor: brings it, lets the user change who takes part, and shows what belongs to it. Stands on the
/// editor's own object.
class BoothLoading : public engine::Component {
public:
    // Of the template: only for booths.

    engine::Ref<engine::SceneObject> memberButton;
    engine::Ref<RoundedRectangle> memberPhoto;
    engine::Ref<engine::Label> memberCount;
    engine::Ref<BoothBanner> banner;
    /// Only the booth itself, square, on white.
    bool isProfile = false;

    /// One that can't be had closes the editor, once the user knows. Calls back when it can be seen.
    void Begin(std::function<void()> shown);
    void OnMembers();

private:
    static engine::Routine Load(engine::Ref<BoothLoading> self, std::function<void()> shown);
    static engine::Routine ChangeMembers(engine::Ref<BoothLoading> self);
    engine::Routine ShowMore();
    void ForgetChanges() const;
    engine::RoutineOf<IPlacementController::Content> Place();
    MediaFileEditor& Editor() const { return *Object().Get<MediaFileEditor>(); }
    bool IsVideo() const;
    void Show();

    IPlacementController::Content booth_;
};
