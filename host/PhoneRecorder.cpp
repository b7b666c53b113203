/*
 * Answers the shell calls of two classes of a phone: a video recorder and a tool that cuts the
 * sound out of a film. For the recorder, `startEncoding` opens a writer, the frame calls feed it,
 * and `stopEncoding` finishes it; without a writer frames are dropped. The cutting goes on in the
 * background, and its caller learns of its end by asking for the state. The answers hold `this`,
 * so the shell must not be called with these methods once the object is gone.
 */
#include "host/PhoneRecorder.h"

#include <utility>

#include "engine/audio/Decoder.h"
#include "engine/base/Time.h"
#include "engine/video/Recorder.h"

using engine::ShellValue;
using Values = std::span<const ShellValue>;

namespace {

template <typename T>
std::span<const T> At(Values values) {
    // The first value is an address, the second a length in bytes: 4096 bytes are 1024 floats.
    // Nothing is copied, so the memory has to stay valid during the call.
    auto address = reinterpret_cast<const T*>(intptr_t(values[0].To<int64_t>()));
    return {address, size_t(values[1].To<int32_t>()) / sizeof(T)};
}

}  // namespace

PhoneRecorder::PhoneRecorder(engine::ShellRecord& shell) {
    const std::string recorder = "com.tarnel.kivra.androidrecorder.VideoRecorder.";
    for (const char* often : {"tick", "sendVideoFrame", "sendAudioFrame"}) {
        // These come again and again while recording and would crowd out everything else in the
        // record.
        shell.unrecorded.insert(often);
    }
    shell.Answer(recorder + "supportsYUV420P", true);
    shell.Answer(recorder + "startEncoding", [this](Values values) {
        Begin(values);
        return ShellValue(writer_ != nullptr);
    });
    shell.Answer(recorder + "sendVideoFrame", [this](Values values) {
        // The first one is seen from the beginning, however late it comes.
        double second = std::exchange(hasPicture_, true) ? engine::Time::Real() - began_ : 0;
        // With a beginning at 10.0, a first picture at 10.4 is stamped 0 and a second one at 10.5
        // gets 0.5.
        if (writer_) writer_->AddPlanes(At<uint8_t>(values).data(), second);
        return ShellValue();
    });
    shell.Answer(recorder + "sendAudioFrame", [this](Values values) {
        if (writer_ && channels_ > 0) writer_->AddSound(At<float>(values), channels_, rate_);
        return ShellValue();
    });
    shell.Answer(recorder + "stopEncoding", [this](Values) {
        // Stopping without a writer does nothing. How the finishing went isn't passed on, as the
        // answer is empty either way.
        if (writer_) std::ignore = writer_->Finish();
        writer_.reset();
        return ShellValue();
    });
    AnswerExtractor(shell);
}

void PhoneRecorder::AnswerExtractor(engine::ShellRecord& shell) {
    enum State : int64_t {
        Ready = 10,
        Exporting = 12,
        Finished = 14,
        Unreadable = 90,
        Silent = 91
    };
    const std::string extractor = "com.tarnel.kivra.androidrecorder.AudioExtractor.";
    for (const char* often : {"getExtractState", "getProgress"}) shell.unrecorded.insert(often);
    // Video, sound, from when to when.
    shell.Answer(extractor + "extractAudioAAC", [this](Values values) {
        // Otherwise `getProgress` would tell the share of the cut before until the new one
        // reports.
        extractedShare_ = 0;
        extracted_ = engine::CutSound(
            {values[0].To<std::string>(), values[2].To<float>(), values[3].To<float>()},
            values[1].To<std::string>(), [this](float share) { extractedShare_ = share; });
        return ShellValue();
    });
    shell.Answer(extractor + "getExtractState", [this](Values) {
        // No cut was asked for yet.
        if (!extracted_) return ShellValue(int64_t(Ready));
        if (!extracted_->Ready()) return ShellValue(int64_t(Exporting));
        const auto& made = extracted_->Get();
        // A film without sound is told from one that can't be read by the text of the error, so
        // the comparison depends on the decoder's own constant.
        bool isSilent = !made && made.Error().text == engine::Decoder::NoSound;
        return ShellValue(int64_t(made ? Finished : isSilent ? Silent : Unreadable));
    });
    shell.Answer(extractor + "getProgress", [this](Values) { return ShellValue(extractedShare_); });
    shell.Answer(extractor + "cancelProgress", [this](Values) {
        // The answer is kept, so the state can still be asked for afterwards.
        if (extracted_) extracted_->Cancel();
        return ShellValue(true);
    });
}

/// Path, width, height, frame rate, channels, rate, turn, bit rate.
void PhoneRecorder::Begin(Values values) {
    auto number = [&values](size_t place) { return values[place].To<int32_t>(); };
    // With 0 channels the film gets no sound track, and `sendAudioFrame` drops what it is given.
    channels_ = number(4);
    rate_ = number(5);
    began_ = engine::Time::Real();
    hasPicture_ = false;
    auto opened = engine::VideoWriter::Open({.file = values[0].To<std::string>(),
                                             .width = number(1),
                                             .height = number(2),
                                             .frameRate = float(number(3)),
                                             .bitRate = number(7),
                                             .sound = channels_ > 0,
                                             .turn = number(6)});
    // Null makes `startEncoding` answer false.
    writer_ = opened ? std::move(*opened) : nullptr;
}
