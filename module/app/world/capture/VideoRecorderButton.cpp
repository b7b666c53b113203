/*
 * Films the world from one press to the next. Toggle starts Begin, which settles the question of
 * the microphone and then adds a WorldRecording; OnFrame fills the ring and calls End when the
 * time is up or the recording has ended by itself. End hands the result to the listeners, while
 * OnDisable finishes the film without raising an event.
 */
#include "module/app/world/capture/VideoRecorderButton.h"

#include <algorithm>
#include <utility>

#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/camera/screen/CameraConst.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/room-common/RoomVoice.h"

ENGINE_COMPONENT(QuveloWorld::VideoRecorderButton, "QuveloWorld.VideoRecorderButton", Progress,
                 videoBitrate, maxRecordingTime, useMicrophone)

namespace QuveloWorld {

namespace {

/// What the phone's memory has room for.
int WidestFilm(int memoryMb) {
    constexpr int upright = 750, wide = 1334;
    // Halved until it is below the memory, then limited by the screen: 1024 MB gives 512, while
    // 2048 MB gives 1024 on a wide screen and 750 on an upright one.
    int most = 2048;
    while (most >= memoryMb) most /= 2;
    return std::min(most, engine::Screen::Width() < engine::Screen::Height() ? upright : wide);
}

}  // namespace

void VideoRecorderButton::Toggle() {
    // A press does nothing while Begin still waits, as recording_ is null then, or while the film
    // is too short.
    if (!IsRecording()) {
        preparing_ = Start(Begin());
    } else if (recording_ && recording_->Seconds() >= MINIMUM_RECORDING_TIME) {
        End();
    }
}

void VideoRecorderButton::End() {
    if (!IsRecording()) return;
    preparing_.Stop();
    Film film;
    std::string_view fault;
    // Emptied before the event is raised, so listeners that ask IsRecording() hear false. If Begin
    // was still waiting, they get neither film nor fault.
    if (auto taken = std::exchange(recording_, nullptr)) {
        using State = engine::Recorder::State;
        bool isLong = taken->Seconds() >= MINIMUM_RECORDING_TIME;
        // One that couldn't begin had nothing to save.
        if (taken->Status() != State::Films)
            fault = isLong ? "QW_Toast_Capture_NotSaved" : "COMMON_ERROR_TEMPORAL";
        // A recording that stopped by itself without having failed is still finished, so a film
        // and a fault can come together.
        if (isLong && taken->Status() != State::Failed) film = taken->Finish();
        DestroyNow(*taken);
    }
    OnRecordingCompleteEvent.Raise(film, fault);
}

void VideoRecorderButton::OnDisable() {
    preparing_.Stop();
    if (!recording_) return;
    const bool isLong = recording_->Seconds() >= MINIMUM_RECORDING_TIME;
    if (isLong && !(isDropped && isDropped())) (void)recording_->Finish();
    DestroyNow(*recording_);
}

engine::Routine VideoRecorderButton::Begin() {
    bool hearsUser = co_await AskForMicrophone();
    auto* voice = VezeZurozu::Net::RoomController::Find<VezeZurozu::Net::RoomVoice>();
    if (voice && !voice->IsSpeakingEnabled()) hearsUser = false;
    // 2048 MB still counts as weak and gives 20 frames a second, 2049 MB gives 30.
    constexpr int weak = 2049;
    int memory = engine::Device::Now().memoryMb;
    recording_ = Object().Add<WorldRecording>([&](WorldRecording& film) {
        film.width = WidestFilm(memory);
        film.frameRate = memory < weak ? 20 : 30;
        film.bitRate = videoBitrate;
        film.hearsUser = hearsUser;
    });
    OnRecordingStartEvent.Raise();
}

engine::RoutineOf<bool> VideoRecorderButton::AskForMicrophone() {
    if (!useMicrophone) co_return false;
    auto answer = co_await NativePermission::RequestPermission(NativePermission::Type::MICROPHONE);
    if (answer && *answer == NativePermission::Result::ALLOWED) co_return true;
    // A refusal doesn't prevent the film: Begin goes on without the voice.
    MessageBoxContent content;
    content.description = Localization::Get("ALERT_AUTH_CHECK_MIC");
    content.okButton = Localization::Get("COMMON_CONFIRM_OK");
    content.dontShowAgainKey = "MICROPHONE_PERMISSION";
    if (auto* box = MessageBox::ShowMessageBox(content)) co_await box->Open();
    co_return false;
}

void VideoRecorderButton::OnFrame() {
    constexpr auto end = float(CameraConst::RecordEndSecs);
    // The ring is full `end` seconds before maxRecordingTime. Were `end` 2, then 29 of 60 seconds
    // would give 29 / 58 = 0.5.
    float share = recording_ ? float(recording_->Seconds()) / (maxRecordingTime - end) : 0;
    if (Progress) Progress->fillAmount = std::min(share, 1.0F);
    bool hasEnded = recording_ && recording_->HasEnded();
    if (hasEnded || share >= 1) End();
}

}  // namespace QuveloWorld
