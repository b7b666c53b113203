#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/graphics/Image.h"
#include "engine/shell/Shell.h"

namespace Quvelo::VideoRecorder {

/// The phone's own recorder, which its shell has: it needs less of the battery than ours.
class EncoderForAndroid {
public:
    /// Null where the shell has none.
    static std::shared_ptr<EncoderForAndroid> Create();
    /// Of a recording that nobody has stopped no file stays.
    ~EncoderForAndroid();

    struct Recording {
        std::string path;
        int width = 0;
        int height = 0;
        int audioChannels = 0;
        int audioFreq = 0;
        int orientation = 0;
        int bitRate = 0;
        /// No picture comes later, however long one takes; below 0: any.
        double seconds = -1;
    };
    /// False: it can't film now, or not into that file.
    bool OnStartRecording(const Recording& recording);
    /// Its colours are made ready by a worker; the shell gets it in a later frame.
    void OnReceiveVideoData(engine::Image frame);
    /// Any thread. Of more channels than it films with, the first one is heard.
    void OnReceiveAudioData(std::span<const float> block, int channels);
    /// Once a frame: hands over what is ready.
    void ProcessRecording();
    /// The same without pictures: they show from when they come.
    void SendSound();
    void OnStopRecording();

    /// Full rows of light, then a quarter of each colour, the top row first. Not in planes, the two colours alternate.
    static std::vector<uint8_t> ToYUV420(const engine::Image& frame, bool inPlanes);

private:
    explicit EncoderForAndroid(std::shared_ptr<engine::ShellTarget> encoder);
    template <typename... Values>
    engine::ShellValue Call(const char* method, Values&&... values) const;

    std::shared_ptr<engine::ShellTarget> encoder_;
    Recording recording_;
    bool isRecording_ = false;
    double began_ = 0;
    bool takesPlanes_ = true;
    std::deque<engine::Answer<std::vector<uint8_t>>> frames_;
    std::mutex lock_;
    std::vector<float> sound_;
};

}  // namespace Quvelo::VideoRecorder
