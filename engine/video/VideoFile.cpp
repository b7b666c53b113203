/*
 * Decodes the video stream of a file or address with FFmpeg and hands out its pictures one by one,
 * as RGBA with the lowest row first, each with its time in seconds. `Open` picks the stream and
 * the decoder; `Next` moves on by one decoded frame and converts it. `Seek` decodes nothing
 * itself: it notes the wanted time and, where that pays, moves the read position, and the
 * following `Next` decodes up to that time. Both rely on two frames in the state, the current one
 * and the one looked ahead at.
 */
#include "engine/video/VideoFile.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libswscale/swscale.h>
}

#include <libyuv/convert_argb.h>
#include <libyuv/rotate.h>
#include <libyuv/scale.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <vector>

#include "engine/audio/MediaInput.h"
#include "engine/graphics/Resize.h"

namespace engine {

namespace {

/// Light, and for two by two pixels blue and red, the upper row first.
struct Planes {
    int width = 0;
    int height = 0;
    std::array<std::vector<uint8_t>, 3> bytes;

    void Resize(int wide, int high) {
        width = wide;
        height = high;
        for (size_t i = 0; i < 3; ++i) bytes[i].resize(size_t(Stride(i)) * size_t(Half(high, i)));
    }
    int Stride(size_t plane) const { return Half(width, plane); }

private:
    // Colour planes round up, so an odd side keeps its last column or row: a side of 5 gives 3.
    static int Half(int side, size_t plane) { return plane == 0 ? side : (side + 1) / 2; }
};

}  // namespace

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
    /// Kept for their memory.
    std::vector<uint8_t> topDown;
    Planes smaller;
    Planes turned;
    /// The picture that shows at this moment is wanted, and it is later than this one.
    std::optional<double> sought;
    // Time of the picture that was held when `Seek` jumped forward, else -1. A search that runs
    // out of patience doesn't stop at or before it, so a forward search shows no earlier picture
    // than the last one.
    double shown = -1;
    /// The file has been asked for its key pictures.
    bool knowsKeys = false;

    // `Open` can give up halfway with some of these still null, which FFmpeg's free functions
    // accept. The stream belongs to `format` and isn't freed on its own.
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
    // Needs a filled `next`, so `LookAhead` has to succeed first. The old frame is released
    // beforehand because a move doesn't release what it overwrites. Afterwards `next` is empty,
    // and the following `LookAhead` decodes again.
    void GoOn() {
        av_frame_unref(frame);
        av_frame_move_ref(frame, next);
    }
    /// Whether a search brings it nearer than decoding on from where it is.
    bool HasKeyBefore(int64_t stamp) const;
    // A decoded frame refers to a buffer, an unreferenced or moved one doesn't: the first buffer
    // tells full from empty.
    static bool Holds(const AVFrame* frame) { return frame->buf[0] != nullptr; }
    // Seconds since the stream's start, which needn't be 0: with a time base of 1/12800, stamp
    // 13312 and start 512 give 12800 / 12800 = 1. A picture without a stamp counts as time 0.
    double TimeOf(const AVFrame& of) const {
        int64_t stamp = of.best_effort_timestamp;
        int64_t first = stream->start_time == AV_NOPTS_VALUE ? 0 : stream->start_time;
        return stamp == AV_NOPTS_VALUE ? 0 : double(stamp - first) * av_q2d(stream->time_base);
    }
    Image Convert(const AVFrame& from);
    Image ConvertPlanes(const AVFrame& from, int quarters);
    Frame Take(bool upright);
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
    // Checked before a picture is allocated from these sizes. A size that isn't known is 0 and
    // fails too.
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide) {
        return Error{"the video's size doesn't fit"};
    }
    return std::unique_ptr<VideoFile>(new VideoFile(std::move(state)));
}

// Changes the size that pictures are converted to, not the decoding: 1920 x 1080 limited to 720
// becomes 1280 x 720. Smaller videos are left as they are.
void VideoFile::LimitShorterSide(int pixels) {
    int& width = state_->width;
    int& height = state_->height;
    // A copy, because `width` and `height` refer to the state and the first assignment below
    // changes one of them before the second is computed.
    const int shorter = std::min(width, height);
    if (shorter <= pixels) return;
    width = std::max(int(int64_t(width) * pixels / shorter), 1);
    height = std::max(int(int64_t(height) * pixels / shorter), 1);
}

int VideoFile::Width() const { return state_->width; }
int VideoFile::Height() const { return state_->height; }
int VideoFile::Turn() const { return state_->Turn(); }

int VideoFile::State::Turn() const {
    auto* matrix = reinterpret_cast<const int32_t*>(
        av_stream_get_side_data(stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr));
    if (!matrix) return 0;
    // FFmpeg tells the angle counterclockwise, hence the minus; rounding goes to the nearest
    // quarter turn. A matrix of 90 counterclockwise gives -90 here.
    int degrees = int(std::lround(-av_display_rotation_get(matrix) / 90)) * 90;
    // The remainder of a negative number is negative in C++: -90 becomes 270, while 360 becomes 0.
    return ((degrees % 360) + 360) % 360;
}

// The stream's own length comes first, as other streams can make the file longer. An unknown
// duration is negative and fails both tests, which leaves 0.
double VideoFile::Length() const {
    if (state_->stream->duration > 0)
        return double(state_->stream->duration) * av_q2d(state_->stream->time_base);
    return state_->format->duration > 0 ? double(state_->format->duration) / AV_TIME_BASE : 0;
}

double VideoFile::FrameRate() const {
    double rate = av_q2d(state_->stream->avg_frame_rate);
    // A rate of 0/0 is not a number and fails the first test, one divided by 0 is infinite and
    // fails the second: both give 30.
    return rate > 0 && std::isfinite(rate) ? rate : 30;
}

// Asks the decoder for a picture before feeding it, since one packet needn't yield exactly one.
// Asking for more input keeps the loop going; the end or an error stops it.
bool VideoFile::State::Decode() {
    while (true) {
        int got = avcodec_receive_frame(codec, next);
        if (got == 0) return true;
        if (got != AVERROR(EAGAIN)) return false;
        if (av_read_frame(format, packet) < 0) {
            // An empty packet makes the decoder give out the pictures it still holds back. After
            // them it reports the end instead of asking for more, which ends the loop. A failed
            // read counts as the end.
            avcodec_send_packet(codec, nullptr);
            continue;
        }
        if (packet->stream_index == stream->index) avcodec_send_packet(codec, packet);
        // Packets of sound and other streams hold memory as well, so this runs for skipped ones
        // too.
        av_packet_unref(packet);
    }
}

// Converts the current frame without using it up, so a search that stays in place can give the
// same picture again. The common planar formats take the fast way through libyuv, the rest goes
// through swscale and is turned afterwards.
VideoFile::Frame VideoFile::State::Take(bool upright) {
    const int quarters = upright ? Turn() / 90 : 0;
    const bool isUsual =
        frame->format == AV_PIX_FMT_YUV420P || frame->format == AV_PIX_FMT_YUVJ420P;
    return {TimeOf(*frame),
            isUsual ? ConvertPlanes(*frame, quarters) : Turned(Convert(*frame), quarters)};
}

/// Scaled and turned before it takes its colours: by then it is three times as large.
Image VideoFile::State::ConvertPlanes(const AVFrame& from, int quarters) {
    std::array<const uint8_t*, 3> planes{from.data[0], from.data[1], from.data[2]};
    std::array<int, 3> strides{from.linesize[0], from.linesize[1], from.linesize[2]};
    // Points the next step at the result of the last one. Without scaling or turning, the
    // decoder's own planes are read directly, with no copy.
    auto goOnWith = [&](const Planes& made) {
        for (size_t i = 0; i < 3; ++i) {
            planes[i] = made.bytes[i].data();
            strides[i] = made.Stride(i);
        }
    };
    if (from.width != width || from.height != height) {
        smaller.Resize(width, height);
        libyuv::I420Scale(planes[0], strides[0], planes[1], strides[1], planes[2], strides[2],
                          from.width, from.height, smaller.bytes[0].data(), smaller.Stride(0),
                          smaller.bytes[1].data(), smaller.Stride(1), smaller.bytes[2].data(),
                          smaller.Stride(2), width, height, libyuv::kFilterBox);
        goOnWith(smaller);
    }
    // A quarter or three quarters of a turn swaps the sides: 64 x 32 becomes 32 x 64.
    Image image(quarters % 2 ? height : width, quarters % 2 ? width : height);
    if (quarters > 0) {
        turned.Resize(image.width, image.height);
        libyuv::I420Rotate(planes[0], strides[0], planes[1], strides[1], planes[2], strides[2],
                           turned.bytes[0].data(), turned.Stride(0), turned.bytes[1].data(),
                           turned.Stride(1), turned.bytes[2].data(), turned.Stride(2), width,
                           height, libyuv::RotationMode(quarters * 90));
        goOnWith(turned);
    }
    // The lowest row first.
    auto convert = from.format == AV_PIX_FMT_YUVJ420P ? libyuv::J420ToABGR : libyuv::I420ToABGR;
    // A negative height makes libyuv write the rows upside down. What it calls ABGR lies in memory
    // as red, green, blue, alpha.
    convert(planes[0], strides[0], planes[1], strides[1], planes[2], strides[2],
            image.pixels.data(), image.width * 4, image.width, -image.height);
    return image;
}

Image VideoFile::State::Convert(const AVFrame& from) {
    Image image(width, height);
    // Returns the same converter while sizes and format stay as they were, else frees it and makes
    // another, so the result has to be stored back.
    converter =
        sws_getCachedContext(converter, from.width, from.height, AVPixelFormat(from.format), width,
                             height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    // Rows are written in blocks of pixels: the last block of a row would end in the one above it.
    constexpr int block = 64;
    // Rounded up to whole blocks: a width of 100 becomes 128 pixels, or 512 bytes a row instead of
    // 400.
    int stride = (width + block - 1) / block * block * 4;
    topDown.resize(size_t(stride) * size_t(height));
    uint8_t* const rows[] = {topDown.data(), nullptr, nullptr, nullptr};
    const int strides[] = {stride, 0, 0, 0};
    if (converter) sws_scale(converter, from.data, from.linesize, 0, from.height, rows, strides);
    // Copies only the real pixels of each row, without the padding, and turns the order round: the
    // top row goes to the end.
    for (int row = 0; row < height; ++row) {
        std::copy_n(&topDown[size_t(row) * size_t(stride)], size_t(width) * 4,
                    &image.pixels[size_t(height - 1 - row) * size_t(width) * 4]);
    }
    return image;
}

std::optional<VideoFile::Frame> VideoFile::Next(bool upright, double patience) {
    using Clock = std::chrono::steady_clock;
    State& state = *state_;
    // Taken out at once, so one `Seek` steers one call and the following calls go on picture by
    // picture.
    if (auto sought = std::exchange(state.sought, std::nullopt)) {
        const auto began = Clock::now();
        auto isPatient = [&] {
            return std::chrono::duration<double>(Clock::now() - began).count() < patience;
        };
        // Moves on while the picture after this one still isn't too late, and so stops at the last
        // one that has begun. The small allowance catches times that rounding puts just above the
        // wanted one.
        while (state.LookAhead() && state.TimeOf(*state.next) <= *sought + 1e-6) {
            state.GoOn();
            // Asked after moving on, so even a patience of 0 gains a picture each time, and
            // repeated short searches reach their goal.
            if (!isPatient() && state.TimeOf(*state.frame) > state.shown) break;
        }
        // Also true when the loop didn't move. The frame is empty only after a jump that found no
        // picture early enough; then the first one after the jump is given below.
        if (State::Holds(state.frame)) return state.Take(upright);
    }
    if (!state.LookAhead()) return std::nullopt;
    state.GoOn();
    return state.Take(upright);
}

bool VideoFile::State::HasKeyBefore(int64_t stamp) const {
    if (!SendsParts(*format)) return false;
    // With no entries, or before the first jump with entries that end too early, the answer is
    // yes: the jump itself may fill the list.
    int count = avformat_index_get_entries_count(stream);
    const AVIndexEntry* last = count > 0 ? avformat_index_get_entry(stream, count - 1) : nullptr;
    // Some files tell their key pictures only when they are searched.
    if (!last || (!knowsKeys && last->timestamp < stamp)) return true;
    // A stamp behind the end is looked up as the last entry. With keys at 0 and 1 s, a search for
    // 2.5 s from 1.2 s finds the key at 1 s, which isn't ahead, so decoding goes on instead of
    // falling back.
    const AVIndexEntry* key = avformat_index_get_entry_from_timestamp(
        stream, std::min(stamp, last->timestamp), AVSEEK_FLAG_BACKWARD);
    return key && key->timestamp > frame->best_effort_timestamp;
}

void VideoFile::Seek(double seconds) {
    /// To decode so much costs less than to begin at a key picture.
    constexpr double near = 1;
    State& state = *state_;
    state.sought = std::max(seconds, 0.0);
    state.shown = -1;
    int64_t first = state.stream->start_time == AV_NOPTS_VALUE ? 0 : state.stream->start_time;
    auto stamp = first + int64_t(seconds / av_q2d(state.stream->time_base));
    // Going back always needs a jump. Going forward keeps the decoder where it is if the goal is
    // less than a second away or no later key picture helps.
    if (State::Holds(state.frame)) {
        double ahead = *state.sought - state.TimeOf(*state.frame);
        if (ahead >= 0 && (ahead < near || !state.HasKeyBefore(stamp))) return;
        if (ahead >= 0) state.shown = state.TimeOf(*state.frame);
    }
    state.knowsKeys = true;
    // Kept as a number, because starting again can leave other stream objects, and the pointer is
    // then looked up anew.
    const int index = state.stream->index;
    if (BeginsAgain(state.format)) {
        state.stream = state.format->streams[index];
    } else {
        // Backward, to a key picture at or before the goal: decoding has to begin at one, and
        // `Next` covers the rest.
        av_seek_frame(state.format, index, stamp, AVSEEK_FLAG_BACKWARD);
    }
    // Drops what the decoder held back from the old place, and lets it take packets again after it
    // has reached the end. Both frames are from the old place too and go with it.
    avcodec_flush_buffers(state.codec);
    av_frame_unref(state.frame);
    av_frame_unref(state.next);
}

}  // namespace engine
