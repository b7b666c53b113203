#pragma once

#include <functional>

#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/media-editor/decoration/EditStage.h"

/// What is on the stage becomes a picture, or a film when there is time: moment after moment, however long each one takes.
class EditSaver {
public:
    /// `progress` hears of 0 to 1 while a film is made. Clock and picture are as before in the end.
    static engine::RoutineOf<engine::Result<Medium>> Save(engine::Ref<EditStage> stage,
                                                          std::function<void(float)> progress = {});
};
