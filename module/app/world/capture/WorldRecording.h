#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "engine/audio/Microphone.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Component.h"
#include "engine/video/Recorder.h"

namespace QuveloWorld {

/// Films what the world's camera sees, with the user's voice or the world's sounds, as long as this is there. Ended
/// without `Finish`, no file stays.
class WorldRecording : public engine::Component {
public:
    /// After the camera has moved.
    static constexpr int Order = 300;

    /// The shape is the screen's.
    int width = 720;
    float frameRate = 30;
    int bitRate = 0;
    bool hearsUser = false;

    /// Since it began.
    double Seconds() const;
    engine::Recorder::State Status() const;
    /// By itself: nothing more comes into the film.
    bool HasEnded() const { return film_ || Status() != engine::Recorder::State::Films; }
    engine::Answer<std::filesystem::path> Finish();

    void OnEnable() override;
    void OnLateFrame() override;
    void OnPause(bool paused) override;
    void OnDisable() override;

private:
    std::shared_ptr<engine::Recorder> recorder_;
    std::optional<engine::Answer<std::filesystem::path>> film_;
    engine::Shared<engine::RenderTarget> picture_;
    std::unique_ptr<engine::SoundTap> sound_;
    std::optional<engine::MicrophoneListener> voice_;
};

}  // namespace QuveloWorld
