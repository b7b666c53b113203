/*
 * Drives an extractor that lives in the phone's shell, by calling its methods by name. One call
 * starts the work, later calls ask for its state and progress, and another cancels it. Only the
 * handle is kept here, so each answer is the shell's at that moment. Create catches a ShellError,
 * while the other methods leave it to their callers.
 */
#include "module/KIVRA/recorder/AudioExtractorAndroid.h"

#include <array>

namespace Quvelo::AudioExtractor {

using engine::ShellKind;
using engine::ShellValue;

std::shared_ptr<AudioExtractorAndroid> AudioExtractorAndroid::Create() {
    try {
        std::shared_ptr<AudioExtractorAndroid> made(new AudioExtractorAndroid(
            engine::Shell::Create("com.tarnel.kivra.androidrecorder.AudioExtractor")));
        bool answers = made->audioExtractor_->Call("getExtractState", {}).Kind() == ShellKind::Long;
        return answers ? made : nullptr;
    } catch (const engine::ShellError&) {
        return nullptr;
    }
}

void AudioExtractorAndroid::ExtractAudioAAC(const std::string& videoPath,
                                            const std::string& audioPath, float trimBeginSec,
                                            float trimEndSec) const {
    const std::array<ShellValue, 4> values{videoPath, audioPath, trimBeginSec, trimEndSec};
    audioExtractor_->Call("extractAudioAAC", values);
}

int64_t AudioExtractorAndroid::GetState() const {
    return audioExtractor_->Call("getExtractState", {}).To<int64_t>();
}

float AudioExtractorAndroid::GetProgress() const {
    return audioExtractor_->Call("getProgress", {}).To<float>();
}

bool AudioExtractorAndroid::IsExtracting() const {
    int64_t state = GetState();
    // Relies on the order of the numbers: 10 to 12 count as running, so 13, 14 and 90 end a wait.
    return state >= State_Ready && state <= State_Exporting;
}

void AudioExtractorAndroid::Cancel() const { audioExtractor_->Call("cancelProgress", {}); }

}  // namespace Quvelo::AudioExtractor
