/*
 * Draws the world's camera into a target of its own whenever the recorder wants a frame, and adds
 * either the microphone or the world's sound. OnEnable opens the recorder, OnLateFrame feeds it,
 * and Finish closes the film; it has to be called before OnDisable, which lets the recorder go.
 */
#include "module/app/world/capture/WorldRecording.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/world/camera/ThirdPersonCamera.h"

ENGINE_TYPE(QuveloWorld::WorldRecording, "QuveloWorld.WorldRecording")

namespace QuveloWorld {

void WorldRecording::OnEnable() {
    // Encoders like whole blocks.
    constexpr int block = 16;
    // Integer division rounds down to a multiple of 16: a screen 700 wide gives 43 * 16 = 688.
    int wide = std::min(width, engine::Screen::Width()) / block * block;
    float shape = float(engine::Screen::Height()) / float(engine::Screen::Width());
    // Rounded down to an even number. A screen of 1125 by 2436 at width 720 gives 1559, then 1558.
    int high = int(std::round(float(wide) * shape)) / 2 * 2;
    auto opened = engine::Recorder::Open({.file = UnkeptFilms::NewFile(),
                                          .width = wide,
                                          .height = high,
                                          .frameRate = frameRate,
                                          .bitRate = bitRate});
    // recorder_ stays null, so Status says Failed and HasEnded is true from the start.
    if (!opened) return engine::Log::Error("nothing can be filmed: " + opened.Error().text);
    recorder_ = *opened;
    picture_ = engine::Make<engine::RenderTarget>(wide, high);
    if (hearsUser) {
        voice_.emplace();
        return;
    }
    sound_ =
        std::make_unique<engine::SoundTap>([recorder = recorder_](std::span<const float> block) {
            recorder->AddSound(block, engine::Mix::channels, engine::Mix::Rate());
        });
}

double WorldRecording::Seconds() const { return recorder_ ? recorder_->Now() : 0; }

engine::Recorder::State WorldRecording::Status() const {
    return recorder_ ? recorder_->Status() : engine::Recorder::State::Failed;
}

/// The application may end in the background. What is no film yet goes on afterwards.
void WorldRecording::OnPause(bool paused) {
    // The answer can be ignored here, as film_ holds it for the next call of Finish.
    if (paused && Seconds() >= UnkeptFilms::shortest) (void)Finish();
    if (recorder_) recorder_->SetPaused(paused);
}

void WorldRecording::OnLateFrame() {
    if (!recorder_ || film_) return;
    // Before the IsDue check, so the voice is passed on even in frames that add no picture.
    if (voice_) recorder_->AddSound(voice_->Next(), 1, engine::Microphone::Rate());
    auto* world = ThirdPersonCamera::instance();
    if (!world || !recorder_->IsDue()) return;
    engine::Draw::Lease lease(world->Camera());
    world->Camera().target = picture_;
    world->Camera().DrawNow();
    recorder_->Add(*picture_);
}

engine::Answer<std::filesystem::path> WorldRecording::Finish() {
    sound_.reset();
    if (!recorder_)
        return engine::Result<std::filesystem::path>(engine::Error{"nothing was filmed"});
    // Finishes once; later calls get the same answer.
    if (!film_) film_ = recorder_->Finish();
    return *film_;
}

void WorldRecording::OnDisable() {
    // The tap holds its own share of the recorder, so resetting recorder_ alone wouldn't release
    // it.
    sound_.reset();
    recorder_.reset();
    voice_.reset();
}

}  // namespace QuveloWorld
