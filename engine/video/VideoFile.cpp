#include "engine/video/VideoFile.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <chrono>
#include <cmath>
#include <vector>

#include "engine/audio/MediaInput.h"
#include "engine/graphics/Resize.h"

namespace engine {

struct VideoFile::State {
    AVFormatContext* format = nullptr;
    AVCodecContext* codec = nullptr;
    SwsContext* converter = nullptr;
    AVPacket* packet = av_packet_alloc();
    /// The last one that was given, or that a seek passed; and the one after it, once it was needed.
    AVFrame* frame = av_frame_alloc();
    AVFrame* next = av_frame_alloc();
    AVStream* stream = nullptr;
    /// The stream may change its size on the way: pictures keep the first one.
    int width = 0;
    int height = 0;
    /// The last picture, its upper row first; kept for its memory.
    std::vector<uint8_t> topDown;
    /// The picture that shows at this moment is wanted.
    std::optional<double> sought;

    ~State() {
        av_packet_free(&packet);
        av_frame_free(&frame);
        av_frame_free(&next);
        sws_freeContext(converter);
        avcodec_free_context(&codec);
        CloseMedia(format);
    }
    bool Decode();
    /// Whether there is a next one.
    bool LookAhead() { return Holds(next) || Decode(); }
    void GoOn() {
        av_frame_unref(frame);
        av_frame_move_ref(frame, next);
    }
    /// Whether a search brings it nearer than decoding on from where it is.
    bool HasKeyBefore(int64_t stamp) const;
    static bool Holds(const AVFrame* frame) { return frame->buf[0] != nullptr; }
    double TimeOf(const AVFrame& of) const {
        int64_t stamp = of.best_effort_timestamp;
        int64_t first = stream->start_time == AV_NOPTS_VALUE ? 0 : stream->start_time;
        return stamp == AV_NOPTS_VALUE ? 0 : double(stamp - first) * av_q2d(stream->time_base);
    }
    Frame Convert(const AVFrame& from, bool upright);
    int Turn() const;
};

namespace {

constexpr int largestSide = 8192;

}  // namespace

VideoFile::VideoFile(std::unique_ptr<State> state) : state_(std::move(state)) {}
VideoFile::~VideoFile() = default;

Result<std::unique_ptr<VideoFile>> VideoFile::Open(const std::string& url) {
    auto state = std::make_unique<State>();
    state->format = OpenMedia(url);
    if (!state->format) return Error{"the video can't be opened"};
    const AVCodec* decoder = nullptr;
    int index = av_find_best_stream(state->format, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
    if (index < 0 || !decoder) return Error{"the file has no pictures"};
    state->stream = state->format->streams[index];
    state->codec = avcodec_alloc_context3(decoder);
    avcodec_parameters_to_context(state->codec, state->stream->codecpar);
    // Threads for whole pictures can't be flushed safely in this version of the library.
    state->codec->thread_type = FF_THREAD_SLICE;
    if (avcodec_open2(state->codec, decoder, nullptr) < 0)
        return Error{"the video's kind isn't known"};
    int width = state->width = state->codec->width;
    int height = state->height = state->codec->height;
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide) {
        return Error{"the video's size doesn't fit"};
    }
    return std::unique_ptr<VideoFile>(new VideoFile(std::move(state)));
}

int VideoFile::Width() const { return state_->width; }
int VideoFile::Height() const { return state_->height; }
int VideoFile::Turn() const { return state_->Turn(); }

int VideoFile::State::Turn() const {
    auto* matrix = reinterpret_cast<const int32_t*>(
        av_stream_get_side_data(stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr));
    if (!matrix) return 0;
    int degrees = int(std::lround(-av_display_rotation_get(matrix) / 90)) * 90;
    return ((degrees % 360) + 360) % 360;
}

double VideoFile::Length() const {
    if (state_->stream->duration > 0)
        return double(state_->stream->duration) * av_q2d(state_->stream->time_base);
    return state_->format->duration > 0 ? double(state_->format->duration) / AV_TIME_BASE : 0;
}

double VideoFile::FrameRate() const {
    double rate = av_q2d(state_->stream->avg_frame_rate);
    return rate > 0 && std::isfinite(rate) ? rate : 30;
}

bool VideoFile::State::Decode() {
    while (true) {
        int got = avcodec_receive_frame(codec, next);
        if (got == 0) return true;
        if (got != AVERROR(EAGAIN)) return false;
        if (av_read_frame(format, packet) < 0) {
            avcodec_send_packet(codec, nullptr);
            continue;
        }
        if (packet->stream_index == stream->index) avcodec_send_packet(codec, packet);
        av_packet_unref(packet);
    }
}

VideoFile::Frame VideoFile::State::Convert(const AVFrame& from, bool upright) {
    Image image(width, height);
    converter =
        sws_getCachedContext(converter, from.width, from.height, AVPixelFormat(from.format), width,
                             height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    // Rows are written in blocks of pixels: the last block of a row would end in the one above it.
    constexpr int block = 64;
    int stride = (width + block - 1) / block * block * 4;
    topDown.resize(size_t(stride) * size_t(height));
    uint8_t* const rows[] = {topDown.data(), nullptr, nullptr, nullptr};
    const int strides[] = {stride, 0, 0, 0};
    if (converter) sws_scale(converter, from.data, from.linesize, 0, from.height, rows, strides);
    for (int row = 0; row < height; ++row) {
        std::copy_n(&topDown[size_t(row) * size_t(stride)], size_t(width) * 4,
                    &image.pixels[size_t(height - 1 - row) * size_t(width) * 4]);
    }
    return {TimeOf(from), upright ? Turned(image, Turn() / 90) : std::move(image)};
}

std::optional<VideoFile::Frame> VideoFile::Next(bool upright, double patience) {
    using Clock = std::chrono::steady_clock;
    State& state = *state_;
    if (auto sought = std::exchange(state.sought, std::nullopt)) {
        const auto began = Clock::now();
        auto isPatient = [&] {
            return std::chrono::duration<double>(Clock::now() - began).count() < patience;
        };
        while (state.LookAhead() && state.TimeOf(*state.next) <= *sought + 1e-6) {
            state.GoOn();
            if (!isPatient()) break;
        }
        if (State::Holds(state.frame)) return state.Convert(*state.frame, upright);
    }
    if (!state.LookAhead()) return std::nullopt;
    state.GoOn();
    return state.Convert(*state.frame, upright);
}

bool VideoFile::State::HasKeyBefore(int64_t stamp) const {
    int count = avformat_index_get_entries_count(stream);
    const AVIndexEntry* last = count > 0 ? avformat_index_get_entry(stream, count - 1) : nullptr;
    // Some files tell their key pictures only on the way.
    if (!last || last->timestamp < stamp) return true;
    const AVIndexEntry* key =
        avformat_index_get_entry_from_timestamp(stream, stamp, AVSEEK_FLAG_BACKWARD);
    return key && key->timestamp > frame->best_effort_timestamp;
}

void VideoFile::Seek(double seconds) {
    /// To decode so much costs less than to begin at a key picture.
    constexpr double near = 1;
    State& state = *state_;
    state.sought = std::max(seconds, 0.0);
    int64_t first = state.stream->start_time == AV_NOPTS_VALUE ? 0 : state.stream->start_time;
    auto stamp = first + int64_t(seconds / av_q2d(state.stream->time_base));
    if (State::Holds(state.frame)) {
        double ahead = *state.sought - state.TimeOf(*state.frame);
        if (ahead >= 0 && (ahead < near || !state.HasKeyBefore(stamp))) return;
    }
    av_seek_frame(state.format, state.stream->index, stamp, AVSEEK_FLAG_BACKWARD);
    avcodec_flush_buffers(state.codec);
    av_frame_unref(state.frame);
    av_frame_unref(state.next);
}

}  // namespace engine
