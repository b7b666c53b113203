/*
 * Turns pictures and sound into an MP4, a GIF or a bare AAC stream with FFmpeg. Open builds the
 * State, whose Begin opens the encoders, then the file, then writes the header; pictures and
 * blocks of sound then pass through an encoder in Write and on to the muxer. Pictures are flipped,
 * scaled and converted in Draw, while sound is resampled and gathers in `waiting` until it fills a
 * packet. FFmpeg's first error stays in `fault` and decides in the end whether Finish succeeds.
 * Everything goes into a ".part" file, which Finish renames as its last act and the State's
 * destructor otherwise deletes.
 */
#include "engine/video/VideoWriter.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libavutil/imgutils.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <libyuv/convert.h>

#include <algorithm>
#include <cmath>
#include <system_error>

#include "engine/audio/Resampler.h"
#include "engine/graphics/Resize.h"
#include "engine/video/Palette.h"
#include "engine/video/Recorder.h"

namespace engine {

namespace {

constexpr int largestSide = 8192;
constexpr int soundRate = 48000;
/// MP4's and GIF's parts of a second.
constexpr int videoTicks = 90000;
constexpr int gifTicks = 100;

/// One kind of content on its way into the file.
struct Track {
    // Belongs to the format context and is freed with it, so the destructor leaves it alone.
    AVStream* stream = nullptr;
    AVCodecContext* codec = nullptr;
    AVFrame* frame = av_frame_alloc();

    Track() = default;
    // A copy would free the same frame and codec a second time.
    Track(const Track&) = delete;
    ~Track() {
        av_frame_free(&frame);
        avcodec_free_context(&codec);
    }
};

}  // namespace

struct VideoWriter::State {
    VideoWriterOptions options;
    /// Where it grows until it is whole.
    std::filesystem::path part;
    bool isGif = false;
    bool isSound = false;
    AVFormatContext* format = nullptr;
    Track pictures;
    Track sounds;
    AVPacket* packet = av_packet_alloc();
    SwsContext* scaler = nullptr;
    std::optional<Resampler> resampler;
    /// Samples of two channels that don't fill a packet yet.
    std::vector<float> waiting;
    int64_t lastPicture = -1;
    int64_t lastSound = 0;
    /// Nothing more can be done about it.
    bool isFull = false;
    /// What FFmpeg said first.
    int fault = 0;

    ~State();
    const char* Begin();
    const char* AddPictures();
    const char* AddSounds();
    bool AddTrack(Track& track, const AVCodec* encoder);
    void Write(Track& track, AVFrame* frame);
    /// A new frame for a picture of that moment. False for one that isn't later than the last.
    bool BeginPicture(double seconds);
    void Draw(const Image& picture);
    void DrawGif(const Image& picture);
    void PackSound(size_t count);
    // Keeps the first negative result only, as later errors are often just its consequences.
    void Check(int result) {
        if (result < 0 && fault == 0) fault = result;
    }
};

VideoWriter::State::~State() {
    av_packet_free(&packet);
    sws_freeContext(scaler);
    // avformat_free_context doesn't close the file, so this comes first. After Finish `pb` is null
    // already and nothing happens here.
    if (format) avio_closep(&format->pb);
    avformat_free_context(format);
    std::error_code ignored;
    // After a successful Finish the part has been renamed and there is nothing to remove. After a
    // failure at any point this is what clears it away.
    std::filesystem::remove(part, ignored);
}

VideoWriter::VideoWriter(std::unique_ptr<State> state) : state_(std::move(state)) {}
VideoWriter::~VideoWriter() = default;

Result<std::unique_ptr<VideoWriter>> VideoWriter::Open(const VideoWriterOptions& options) {
    auto state = std::make_unique<State>();
    state->options = options;
    state->isGif = options.file.extension() == ".gif";
    state->isSound = options.file.extension() == ".aac";
    // Sound alone needs no size or rate. The rate's test is written as a negation so that NaN is
    // refused too.
    if (!state->isSound &&
        (options.width < 1 || options.height < 1 || options.width > largestSide ||
         options.height > largestSide || !(options.frameRate > 0))) {
        return Error{"a video can't have that size or rate"};
    }
    state->part = options.file;
    state->part += ".part";
    // Returning here destroys the State, which closes and deletes whatever Begin had opened.
    if (const char* fault = state->Begin()) return Error{fault};
    return std::unique_ptr<VideoWriter>(new VideoWriter(std::move(state)));
}

/// What is wrong, or null.
const char* VideoWriter::State::Begin() {
    // This level holds for FFmpeg in the whole process, not just for this writer.
    av_log_set_level(AV_LOG_FATAL);
    // The kind is named outright because FFmpeg would otherwise guess it from the ending, which is
    // ".part" here.
    const char* kind = isSound ? "adts" : isGif ? "gif" : "mp4";
    avformat_alloc_output_context2(&format, nullptr, kind, part.c_str());
    if (!format) return "no file of this kind can be written";
    const char* fault = isSound ? nullptr : AddPictures();
    if (!fault && !isGif && (options.sound || isSound)) fault = AddSounds();
    if (fault) return fault;
    if (avio_open(&format->pb, part.c_str(), AVIO_FLAG_WRITE) < 0) {
        return "the file can't be written";
    }
    AVDictionary* settings = nullptr;
    // Moves the index to the front when the trailer is written, so that a player can begin before
    // it has the whole file.
    if (!isGif && !isSound) av_dict_set(&settings, "movflags", "faststart", 0);
    int begun = avformat_write_header(format, &settings);
    // The call above leaves the settings it didn't use in a dictionary that is ours to free.
    av_dict_free(&settings);
    return begun < 0 ? "the file can't be written" : nullptr;
}

const char* VideoWriter::State::AddPictures() {
    const AVCodec* encoder = avcodec_find_encoder(isGif ? AV_CODEC_ID_GIF : AV_CODEC_ID_H264);
    if (!encoder) return "no video of this kind can be written";
    pictures.codec = avcodec_alloc_context3(encoder);
    AVCodecContext& codec = *pictures.codec;
    // Colours are stored for two by two pixels.
    codec.width = isGif ? options.width : (options.width + 1) / 2 * 2;
    codec.height = isGif ? options.height : (options.height + 1) / 2 * 2;
    codec.pix_fmt = isGif ? AV_PIX_FMT_PAL8 : AV_PIX_FMT_YUV420P;
    codec.time_base = {1, isGif ? gifTicks : videoTicks};
    codec.framerate = av_d2q(double(options.frameRate), 100000);
    // About one key picture a second: a rate of 29.97 gives 29. Rates below 1 would give 0, hence
    // the lower bound.
    codec.gop_size = std::max(int(options.frameRate), 1);  // so that seeks are quick
    codec.max_b_frames = 0;
    codec.thread_count = 2;
    if (!isGif) {
        // These two tell players how to turn the planes back into colours. They have to agree with
        // what libyuv and the scaler produce in Draw, or the film's colours shift.
        codec.color_range = AVCOL_RANGE_MPEG;
        codec.colorspace = AVCOL_SPC_SMPTE170M;
        codec.bit_rate = options.bitRate;
        av_opt_set(codec.priv_data, "preset", "veryfast", 0);
        // Without a bit rate the encoder aims at an even quality and spends as many bits as that
        // takes.
        if (options.bitRate <= 0) av_opt_set(codec.priv_data, "crf", "21", 0);
    }
    if (!AddTrack(pictures, encoder)) return "the video's encoder can't be opened";
    // The stream exists only once AddTrack has run, and the matrix must be there before Begin
    // writes the header. Full turns such as 0 or 720 need none.
    if (!isGif && options.turn % 360 != 0) {
        auto* matrix = reinterpret_cast<int32_t*>(av_stream_new_side_data(
            pictures.stream, AV_PKT_DATA_DISPLAYMATRIX, sizeof(int32_t) * 9));
        av_display_rotation_set(matrix, options.turn);
    }
    pictures.frame->format = codec.pix_fmt;
    pictures.frame->width = codec.width;
    pictures.frame->height = codec.height;

    return nullptr;
}

const char* VideoWriter::State::AddSounds() {
    const AVCodec* aac = avcodec_find_encoder(AV_CODEC_ID_AAC);
    sounds.codec = avcodec_alloc_context3(aac);
    sounds.codec->sample_fmt = AV_SAMPLE_FMT_FLTP;
    sounds.codec->sample_rate = soundRate;
    sounds.codec->bit_rate = 128000;
    av_channel_layout_default(&sounds.codec->ch_layout, 2);
    return AddTrack(sounds, aac) ? nullptr : "the sound's encoder can't be opened";
}

bool VideoWriter::State::AddTrack(Track& track, const AVCodec* encoder) {
    // Such formats keep the encoder's parameters in the file's header instead of in the packets.
    // The flag has to be set before the encoder is opened, as that is when it prepares them for
    // the copy made below.
    if (format->oformat->flags & AVFMT_GLOBALHEADER) {
        track.codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    }
    if (avcodec_open2(track.codec, encoder, nullptr) < 0) return false;
    track.stream = avformat_new_stream(format, nullptr);
    // Only a wish: writing the header may choose another base, which is why Write converts each
    // packet's times.
    track.stream->time_base = track.codec->time_base;
    return avcodec_parameters_from_context(track.stream->codecpar, track.codec) >= 0;
}

/// Null at the end.
void VideoWriter::State::Write(Track& track, AVFrame* frame) {
    // Asked in time, as what couldn't be written is lost.
    if (!isFull) isFull = !Recorder::HasRoom(options.file);
    // An encoder may hold frames back, so one frame can give no packet or several. The null frame
    // at the end makes it hand over what is left.
    Check(avcodec_send_frame(track.codec, frame));
    while (avcodec_receive_packet(track.codec, packet) == 0) {
        if (&track == &pictures) {
            // In the codec's ticks, so it must be set before the conversion below: at 30 pictures
            // a second an MP4 gets 90000 / 30 = 3000, a GIF 100 / 30, rounded to 3.
            packet->duration = std::lround(track.codec->time_base.den / options.frameRate);
        }
        av_packet_rescale_ts(packet, track.codec->time_base, track.stream->time_base);
        packet->stream_index = track.stream->index;
        // Takes over the packet's data and leaves the packet blank, so the same one serves for the
        // next round.
        Check(av_interleaved_write_frame(format, packet));
    }
}

bool VideoWriter::State::BeginPicture(double seconds) {
    if (!pictures.codec) return false;
    // Compared in ticks, not in seconds: in a GIF 0.333 and 0.334 both become 33, and the second
    // is left out. As `lastPicture` begins at -1, a picture at 0 is taken and one before it isn't.
    auto moment = int64_t(std::llround(seconds * pictures.codec->time_base.den));
    if (moment <= lastPicture) return false;
    AVFrame& frame = *pictures.frame;
    // The encoder may still hold the last picture's buffer, so each picture gets a new one. Unref
    // also clears format and size, which are therefore set again.
    av_frame_unref(&frame);
    frame.format = pictures.codec->pix_fmt;
    frame.width = pictures.codec->width;
    frame.height = pictures.codec->height;
    if (av_frame_get_buffer(&frame, 0) < 0) return false;
    // Set only once there is a buffer, so a failed allocation doesn't use up the moment.
    frame.pts = lastPicture = moment;
    return true;
}

void VideoWriter::Add(Image& picture, double seconds) {
    State& state = *state_;
    bool fits = picture.width > 0 && picture.height > 0 && picture.format == PixelFormat::Rgba32;
    if (!fits || !state.BeginPicture(seconds)) return;
    // Comes after BeginPicture, so that a picture that is left out keeps its colours.
    if (!state.isGif) PutOnGround(picture, 0);
    state.Draw(picture);
    state.Write(state.pictures, state.pictures.frame);
}

void VideoWriter::AddPlanes(const uint8_t* planes, double seconds) {
    State& state = *state_;
    if (state.isGif || !state.BeginPicture(seconds)) return;
    AVFrame& frame = *state.pictures.frame;
    for (int plane = 0; plane < 3; ++plane) {
        int part = plane == 0 ? 1 : 2;
        // The given planes have no gaps between rows, while the frame's rows may be padded to
        // `linesize`. For a frame of 102 by 50 this reads 5100 bytes of light, then twice 51 * 25
        // = 1275.
        av_image_copy_plane(frame.data[plane], frame.linesize[plane], planes, frame.width / part,
                            frame.width / part, frame.height / part);
        planes += ptrdiff_t(frame.width / part) * (frame.height / part);
    }
    state.Write(state.pictures, &frame);
}

/// As large as it fits, in the middle of black.
void VideoWriter::State::Draw(const Image& picture) {
    AVFrame& whole = *pictures.frame;
    if (!isGif && picture.width == whole.width && picture.height == whole.height) {
        // Its rows begin at the bottom.
        libyuv::ABGRToI420(picture.pixels.data(), picture.width * 4, whole.data[0],
                           whole.linesize[0], whole.data[1], whole.linesize[1], whole.data[2],
                           whole.linesize[2], picture.width, -picture.height);
        return;
    }
    int width = options.width;
    int height = options.height;
    // The smaller ratio lets the whole picture fit. A square of 1000 in a film of 1280 by 720
    // gives 0.72 and so 720 by 720.
    double scale = std::min(double(width) / picture.width, double(height) / picture.height);
    int fitted = int(std::lround(picture.width * scale));
    int fittedHigh = int(std::lround(picture.height * scale));
    // A pixel or two are rounding, not another shape.
    if (width - fitted > 2) width = fitted;
    if (height - fittedHigh > 2) height = fittedHigh;
    // Dividing by 4 and doubling halves the margin and keeps it even, so that it falls on a whole
    // pixel of the colour planes too: (1280 - 720) / 4 * 2 = 280.
    int x = (options.width - width) / 4 * 2;
    int y = (options.height - height) / 4 * 2;

    Image scaled;
    AVFrame& frame = *pictures.frame;
    const int stride = picture.width * 4;
    // Starting at the last row in memory with a negative stride turns the picture upright while it
    // is scaled.
    const uint8_t* top = picture.pixels.data() + ptrdiff_t(picture.height - 1) * stride;
    const uint8_t* const from[] = {top, nullptr, nullptr, nullptr};
    const int fromStrides[] = {-stride, 0, 0, 0};
    AVPixelFormat wanted = isGif ? AV_PIX_FMT_RGBA : AV_PIX_FMT_YUV420P;
    // Keeps the scaler while sizes and formats stay the same and replaces it otherwise, so
    // pictures of changing size are fine but slower.
    scaler = sws_getCachedContext(scaler, picture.width, picture.height, AV_PIX_FMT_RGBA, width,
                                  height, wanted, SWS_BICUBIC, nullptr, nullptr, nullptr);
    if (!scaler) return Check(AVERROR(EINVAL));
    if (isGif) {
        // Goes through a picture of the film's full size first, since the palette is chosen from
        // all of its colours, margins included.
        scaled = Image(options.width, options.height);
        uint8_t* const to[] = {&scaled.pixels[(size_t(y) * options.width + x) * 4], nullptr,
                               nullptr, nullptr};
        const int strides[] = {options.width * 4, 0, 0, 0};
        sws_scale(scaler, from, fromStrides, 0, picture.height, to, strides);
        return DrawGif(scaled);
    }
    for (int plane = 0; plane < 3; ++plane) {
        int rows = plane == 0 ? frame.height : frame.height / 2;
        // Black in this range of colours is 16 for light and 128 for both others. A new buffer's
        // content is undefined, so the margins need this.
        std::fill_n(frame.data[plane], ptrdiff_t(frame.linesize[plane]) * rows,
                    uint8_t(plane == 0 ? 16 : 128));
    }
    uint8_t* const to[] = {frame.data[0] + ptrdiff_t(y) * frame.linesize[0] + x,
                           frame.data[1] + ptrdiff_t(y / 2) * frame.linesize[1] + x / 2,
                           frame.data[2] + ptrdiff_t(y / 2) * frame.linesize[2] + x / 2, nullptr};
    sws_scale(scaler, from, fromStrides, 0, picture.height, to, frame.linesize);
    // An odd side's last line is doubled.
    if (frame.width > options.width && x + width == options.width) {
        for (int row = 0; row < frame.height; ++row) {
            uint8_t* end = frame.data[0] + ptrdiff_t(row) * frame.linesize[0] + options.width;
            *end = end[-1];
        }
    }
    if (frame.height > options.height && y + height == options.height) {
        uint8_t* last = frame.data[0] + ptrdiff_t(options.height) * frame.linesize[0];
        // Runs after the columns, so the copied row brings its doubled last pixel along.
        std::copy_n(last - frame.linesize[0], frame.width, last);
    }
}

/// The rows of this picture begin at the top.
void VideoWriter::State::DrawGif(const Image& picture) {
    Palette palette(picture);
    AVFrame& frame = *pictures.frame;
    // In this format the second plane is the table of colours and the first holds one byte for
    // each pixel, an index into it.
    std::ranges::copy(palette.colors, reinterpret_cast<uint32_t*>(frame.data[1]));
    for (int row = 0; row < picture.height; ++row) {
        uint8_t* to = frame.data[0] + ptrdiff_t(row) * frame.linesize[0];
        const uint8_t* from = &picture.pixels[size_t(row) * picture.width * 4];
        for (int column = 0; column < picture.width; ++column) {
            to[column] = palette.PlaceOf(from + ptrdiff_t(column) * 4);
        }
    }
}

void VideoWriter::AddSound(std::span<const float> block, int channels, int rate) {
    State& state = *state_;
    if (!state.sounds.codec || channels < 1 || channels > 8 || rate < 1) return;
    // A source that changes its channels or rate midway gets a new resampler; what already waits
    // is in the file's rate and stays.
    if (!state.resampler || !state.resampler->Takes(channels, rate))
        state.resampler.emplace(channels, rate, soundRate);
    state.resampler->Add(block, state.waiting);
    // `waiting` holds two floats for each moment. With a frame size of 1024, 5000 floats make two
    // packets and leave 904 for the next block.
    auto size = size_t(state.sounds.codec->frame_size);
    while (state.waiting.size() / 2 >= size) state.PackSound(size);
}

void VideoWriter::State::PackSound(size_t count) {
    AVFrame& frame = *sounds.frame;
    av_frame_unref(&frame);
    frame.format = sounds.codec->sample_fmt;
    frame.nb_samples = int(count);
    frame.sample_rate = soundRate;
    av_channel_layout_copy(&frame.ch_layout, &sounds.codec->ch_layout);
    if (av_frame_get_buffer(&frame, 0) < 0) return;
    for (size_t i = 0; i < count * 2; ++i) {
        // Takes left and right apart, as the encoder wants a plane for each: float 5 is sample 2
        // of channel 1.
        reinterpret_cast<float*>(frame.data[i % 2])[i / 2] = waiting[i];
    }
    waiting.erase(waiting.begin(), waiting.begin() + ptrdiff_t(count) * 2);
    // Time is counted in samples written, without gaps, so the second packet of 1024 starts at
    // 1024.
    frame.pts = lastSound;
    lastSound += int64_t(count);
    Write(sounds, &frame);
}

bool VideoWriter::HasFailed() const { return state_->fault < 0; }

Result<std::filesystem::path> VideoWriter::Finish() {
    State& state = *state_;
    if (!state.isSound && state.lastPicture < 0) return Error{"the video has no pictures"};
    // Fewer samples than a full packet are allowed only in the last one, so this must come before
    // the encoder is emptied.
    if (!state.waiting.empty()) state.PackSound(state.waiting.size() / 2);
    // Both encoders have to be emptied before the trailer, which describes all packets written.
    if (state.pictures.codec) state.Write(state.pictures, nullptr);
    if (state.sounds.codec) state.Write(state.sounds, nullptr);
    state.Check(av_write_trailer(state.format));
    // Closing writes what is still buffered, so an error can show up as late as here. It must
    // happen before the rename.
    state.Check(avio_closep(&state.format->pb));
    if (state.fault < 0) return Error{"the video couldn't be written"};
    std::error_code fault;
    std::filesystem::rename(state.part, state.options.file, fault);
    if (fault) return Error{"the video couldn't be written"};
    return state.options.file;
}

}  // namespace engine
