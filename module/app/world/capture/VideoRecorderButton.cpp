#include "module/app/world/capture/VideoRecorderButton.h"

#include <algorithm>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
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
    int most = 2048;
    while (most >= memoryMb) most /= 2;
    return std::min(most, engine::Screen::Width() < engine::Screen::Height() ? upright : wide);
}

}  // namespace

void VideoRecorderButton::Toggle() {
    if (IsRecording()) {
        End();
    } else {
        preparing_ = Start(Begin());
    }
}

bool VideoRecorderButton::End() {
    if (recording_ && recording_->Seconds() >= MINIMUM_RECORDING_TIME) finishing_ = Start(Finish());
    return !finishing_.Done();
}

void VideoRecorderButton::Cancel() {
    preparing_.Stop();
    if (recording_) DestroyNow(*recording_);
}

engine::Routine VideoRecorderButton::Begin() {
    bool hearsUser = co_await AskForMicrophone();
    auto* voice = VezeZurozu::Net::RoomController::Find<VezeZurozu::Net::RoomVoice>();
    if (voice && !voice->IsSpeakingEnabled()) hearsUser = false;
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
    MessageBoxContent content;
    content.description = Localization::Get("ALERT_AUTH_CHECK_MIC");
    content.okButton = Localization::Get("COMMON_CONFIRM_OK");
    content.dontShowAgainKey = "MICROPHONE_PERMISSION";
    if (auto* box = MessageBox::ShowMessageBox(content)) co_await box->Open();
    co_return false;
}

engine::Routine VideoRecorderButton::Finish() {
    auto overlay = Loading::Create();
    engine::Ref<WorldRecording> film = std::exchange(recording_, nullptr);
    auto file = co_await film->Finish();
    DestroyNow(*film);
    if (!file) engine::Log::Error("the film can't be kept: " + file.Error().text);
    OnRecordingCompleteEvent.Raise(file ? file->string() : "");
}

void VideoRecorderButton::OnFrame() {
    float share = recording_ ? float(recording_->Seconds()) / maxRecordingTime : 0;
    if (Progress) Progress->fillAmount = std::min(share, 1.0F);
    if (share >= 1) End();
}

}  // namespace QuveloWorld
