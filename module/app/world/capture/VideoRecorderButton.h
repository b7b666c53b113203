#pragma once

#include <string>

#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/world/capture/WorldRecording.h"

namespace QuveloWorld {

/// Films the world until it is pressed again. A ring shows how much of the longest time has passed.
class VideoRecorderButton : public engine::Component {
public:
    /// A film lasts that long at least.
    static constexpr float MINIMUM_RECORDING_TIME = 2;

    engine::Ref<RoundedRectangle> Progress;
    int32_t videoBitrate = 5909760;
    float maxRecordingTime = 60;
    /// Films have the user's voice while the room hears it, else the world's sounds.
    bool useMicrophone = true;

    bool IsRecording() const { return recording_ || !preparing_.Done(); }
    /// Begins, or ends the film.
    void Toggle();
    /// The film is what was taken until now. False while that is too short.
    bool End();
    /// No file stays, and nobody is told of one.
    void Cancel();

    engine::Event<> OnRecordingStartEvent;
    /// The whole film; "" when there is none.
    engine::Event<const std::string&> OnRecordingCompleteEvent;

    void OnFrame() override;
    void OnDisable() override { Cancel(); }

private:
    engine::Routine Begin();
    engine::RoutineOf<bool> AskForMicrophone();
    engine::Routine Finish();

    engine::RoutineHandle preparing_;
    engine::RoutineHandle finishing_;
    engine::Ref<WorldRecording> recording_;
};

}  // namespace QuveloWorld
