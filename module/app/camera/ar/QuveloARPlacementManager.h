#pragma once

#include <vector>

#include "module/app/camera/ar/Controllers.h"

/// Puts booths into the session's picture, only so many as the phone can draw. On the session's own object.
class QuveloARPlacementManager : public engine::Component, public IPlacementController {
public:
    /// So many avatars may be there at once.
    static int AvailableCharacterSize();

    engine::SceneObject& Ui2DParent() const override;
    engine::SceneObject& Ui3DParent() const override;
    std::vector<Content> ArObjectsOnPlane() const override;
    engine::RoutineOf<Content> AddObjectOnPlane(ARContent wish, bool isActive) override;
    engine::RoutineOf<Content> ReplaceObjectOnPlane(Content former, ARContent wish) override;
    void RemoveObjectOnPlane(const engine::SceneObject& object) override;
    void SetDetectedPlaneDisplay(bool isActive) override;
    void Reset() override;

private:
    int Avatars(const ARContent* except) const;
    /// Room for so many more: false when the user won't let others go, or when it could never be enough.
    engine::RoutineOf<bool> MakeRoom(int avatars, Content except);
    void Place(const Content& content);

    /// The oldest first.
    std::vector<Content> contents_;
};
