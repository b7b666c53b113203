#pragma once

#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/decoration/DecoItem.h"

/// Avatars among the things on the picture: a booth that stands there and moves with the clock. Those of a photo booth
/// keep their pose, so that a photo stays one.
class PlacedAvatars : public engine::Component, public IAnimationContent, public IStoredContent {
public:
    /// In place of the former ones, if there are some. Null: they can't be had, or the user declined.
    static engine::RoutineOf<IPlacementController::Content> Put(
        ARContent wish, IPlacementController::Content former = {});
    /// They are new, or others: whoever edits the picture hears it.
    static void Notify(const ARContent& content);

    void SeekTo(float seekProgress) override;
    void Resume() override;
    void Pause() override;
    void Store(DecoModel& model) const override;

private:
    static bool IsStill(const ARContent& content);
    Quvelo::QuveloBooth* Booth() const;

    bool isPlaying_ = false;
};
