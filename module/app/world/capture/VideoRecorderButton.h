#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string_view>

#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/world/capture/WorldRecording.h"

namespace QuveloWorld {

/// Films the world until it is pressed again. A ring shows how much of the longest time has passed.
class VideoRecorderButton : public engine::Component {
public:
    using Film = std::optional<engine::Answer<std::filesystem::path>>;

    /// A film lasts that long at least.
    static constexpr float MINIMUM_RECORDING_TIME = UnkeptFilms::shortest;

    engine::Ref<RoundedRectangle> Progress;
    int32_t videoBitrate = 5909760;
    float maxRecordingTime = 60;
    /// Films have the user's voice while the room hears it, else the world's sounds.
    bool useMicrophone = true;

    bool IsRecording() const { return recording_ || !preparing_.Done(); }
    /// Begins; or ends the film, once it is long enough.
    void Toggle();
    /// Whoever asks for it: what is long enough is a film.
    void End();

    engine::Event<> OnRecordingStartEvent;
    /// With the film on its way into its file, or none; and a text that says why it ended by itself, "" when it didn't.
    engine::Event<const Film&, std::string_view> OnRecordingCompleteEvent;

    std::function<bool()> isDropped;

    void OnFrame() override;
    /// With its place. The phone's camera asks about the film when it opens next, unless the user let it go.
    void OnDisable() override;

private:
    engine::Routine Begin();
    engine::RoutineOf<bool> AskForMicrophone();

    engine::RoutineHandle preparing_;
    engine::Ref<WorldRecording> recording_;
};

}  // namespace QuveloWorld
