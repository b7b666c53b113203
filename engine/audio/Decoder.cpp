/*
 * Decodes sound with FFmpeg into interleaved 16-bit samples, from bytes in memory or from a file
 * or address. Both ways of opening meet in Begin, which picks the sound stream, sets up codec and
 * converter and measures the length. Read then pulls packets through DecodeMore and Convert into
 * `ready` until enough samples wait. Seek either drops samples and decodes on, or jumps in the
 * file and clears what was decoded; `begin` and `decodedTo` let Convert cut the first samples to
 * the wished time.
 */
#include "engine/audio/Decoder.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>

#include "engine/audio/MediaInput.h"

namespace engine {

namespace {
constexpr int highestRate = 768000;
/// More than that writes beyond the converter's tables.
constexpr int mostChannels = 16;
}  // namespace

struct Decoder::State {
    /// Null for what isn't in memory.
    std::shared_ptr<const std::vector<uint8_t>> file;
    // The next byte that ReadFile gives out; SeekFile keeps it between 0 and the file's size.
    size_t place = 0;
    // Set only for files in memory. The destructor tells by it who has to close the input.
    AVIOContext* io = nullptr;
    AVFormatContext* format = nullptr;
    AVCodecContext* codec = nullptr;
    SwrContext* converter = nullptr;
    AVPacket* packet = av_packet_alloc();
    AVFrame* frame = av_frame_alloc();
    int stream = -1;
    /// What the converter was made for; packets that hold something else are left out.
    int storedChannels = 0;
    int storedFormat = 0;
    int channels = 1;
    int rate = 48000;
    double length = 0;
    // Interleaved, so its size is a multiple of `channels`.
    std::vector<int16_t> ready;
    bool ended = false;
    /// What time counts from, in the file's own: a film's first picture.
    double origin = 0;
    bool hasPictures = false;
    /// Files are entered at the packet before the wished time: what lies before it is left out.
    double begin = 0;
    /// Samples of silence before those in `ready`: a film's sound may begin later than its pictures.
    size_t silent = 0;
    /// Of the last sample in `ready`, if the file tells.
    std::optional<double> decodedTo;

    ~State() {
        av_packet_free(&packet);
        av_frame_free(&frame);
        swr_free(&converter);
        avcodec_free_context(&codec);
        // Input from OpenMedia is closed together with its own reader. The reader for memory is
        // ours, and the format doesn't free it.
        if (!io) {
            CloseMedia(format);
            return;
        }
        avformat_close_input(&format);
        // FFmpeg may have replaced the buffer since it was allocated, so the one the reader holds
        // now is freed, and before the reader that points to it.
        av_freep(static_cast<void*>(&io->buffer));
        avio_context_free(&io);
    }

    static int ReadFile(void* self, uint8_t* to, int size) {
        auto& state = *static_cast<State*>(self);
        size_t count = std::min(size_t(size), state.file->size() - state.place);
        // The end has its own code; FFmpeg doesn't take 0 bytes for it.
        if (count == 0) return AVERROR_EOF;
        std::memcpy(to, state.file->data() + state.place, count);
        state.place += count;
        return int(count);
    }
    static int64_t SeekFile(void* self, int64_t offset, int from) {
        auto& state = *static_cast<State*>(self);
        auto size = int64_t(state.file->size());
        // FFmpeg asks for the size this way; the place must not move.
        if (from == AVSEEK_SIZE) return size;
        int64_t base = from == SEEK_CUR ? int64_t(state.place) : from == SEEK_END ? size : 0;
        if (base + offset < 0 || base + offset > size) return AVERROR(EINVAL);
        state.place = size_t(base + offset);
        return int64_t(state.place);
    }

    const char* OpenFile();
    const char* Begin();
    void LeaveOthers();
    void FindOrigin();
    double Measure();
    size_t Waiting() const { return silent + ready.size(); }
    void Drop(size_t count);
    void Convert();
    bool DecodeMore();
};

/// What is wrong with the file, or null.
const char* Decoder::State::OpenFile() {
    constexpr int block = 32768;
    // The reader keeps the address of this State, which therefore has to stay where it is: it
    // lives on the heap and only its unique_ptr is moved.
    io = avio_alloc_context(static_cast<uint8_t*>(av_malloc(block)), block, 0, this, ReadFile,
                            nullptr, SeekFile);
    format = NewMediaInput();
    format->pb = io;
    if (avformat_open_input(&format, nullptr, nullptr, nullptr) < 0) return "no sound file";
    return avformat_find_stream_info(format, nullptr) < 0 ? "the sound can't be read" : nullptr;
}

const char* Decoder::State::Begin() {
    const AVCodec* decoder = nullptr;
    stream = av_find_best_stream(format, AVMEDIA_TYPE_AUDIO, -1, -1, &decoder, 0);
    if (stream < 0 || !decoder) return NoSound;
    FindOrigin();
    LeaveOthers();
    codec = avcodec_alloc_context3(decoder);
    avcodec_parameters_to_context(codec, format->streams[stream]->codecpar);
    if (avcodec_open2(codec, decoder, nullptr) < 0) return "the sound's kind isn't known";
    rate = codec->sample_rate;
    // One channel stays one, two stay two, and more are mixed down: six channels in the file give
    // two here, while storedChannels remains 6.
    channels = std::min(codec->ch_layout.nb_channels, 2);
    storedChannels = codec->ch_layout.nb_channels;
    storedFormat = codec->sample_fmt;
    if (rate <= 0 || rate > highestRate || channels <= 0 || storedChannels > mostChannels)
        return "the sound has no usable rate or channels";
    AVChannelLayout layout;
    av_channel_layout_default(&layout, channels);
    swr_alloc_set_opts2(&converter, &layout, AV_SAMPLE_FMT_S16, rate, &codec->ch_layout,
                        codec->sample_fmt, rate, 0, nullptr);
    // Else all of it gets so quiet that its loudest moment would fit in, and nobody is understood.
    constexpr double asItIs = 1000;
    // Has to be set before swr_init, which works out the mixing from it.
    av_opt_set_double(converter, "rematrix_maxval", asItIs, 0);
    return swr_init(converter) < 0 ? "the sound can't be converted" : nullptr;
}

/// A film's pictures are left where they are.
void Decoder::State::LeaveOthers() {
    for (unsigned i = 0; i < format->nb_streams; ++i)
        if (int(i) != stream) format->streams[i]->discard = AVDISCARD_ALL;
}

void Decoder::State::FindOrigin() {
    int pictures = av_find_best_stream(format, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    // The cover of a music file counts as a video stream too, but it is no film, and time must not
    // be counted from it.
    hasPictures =
        pictures >= 0 && !(format->streams[pictures]->disposition & AV_DISPOSITION_ATTACHED_PIC);
    const AVStream& first = *format->streams[hasPictures ? pictures : stream];
    // Stream times are in units of the stream's time base: a start of 126000 at 1/90000 is 1.4
    // seconds.
    if (first.start_time != AV_NOPTS_VALUE)
        origin = double(first.start_time) * av_q2d(first.time_base);
}

/// Bare streams don't say how long they are, and what follows from their size is far off.
double Decoder::State::Measure() {
    // Counting reads the whole file, which would mean fetching all of it from a server; there the
    // estimate has to do.
    bool isQuick = file || !IsRemoteMedia(format->url);
    if (format->duration_estimation_method != AVFMT_DURATION_FROM_BITRATE || !isQuick)
        return format->duration > 0 ? double(format->duration) / AV_TIME_BASE : 0;
    int64_t length = 0;
    // Adds up the packets' durations without decoding: 1000 packets of 1152 at a time base of
    // 1/48000 make 24 seconds. Afterwards the file is set back to its start for the first Read.
    while (av_read_frame(format, packet) >= 0) {
        if (packet->stream_index == stream) length += packet->duration;
        av_packet_unref(packet);
    }
    av_seek_frame(format, -1, 0, AVSEEK_FLAG_BACKWARD);
    return double(length) * av_q2d(format->streams[stream]->time_base);
}

void Decoder::State::Convert() {
    // The converter reads the frame's planes as the layout and format it was set up with, so a
    // frame of another kind must not reach it.
    if (frame->ch_layout.nb_channels != storedChannels || frame->format != storedFormat) return;
    size_t before = ready.size();
    // An upper bound that includes what the converter still holds back. The samples are written
    // straight into `ready`, which then shrinks to what was really made.
    int room = swr_get_out_samples(converter, frame->nb_samples);
    ready.resize(before + size_t(room) * size_t(channels));
    auto* to = reinterpret_cast<uint8_t*>(ready.data() + before);
    int made = swr_convert(converter, &to, room, const_cast<const uint8_t**>(frame->extended_data),
                           frame->nb_samples);
    ready.resize(before + size_t(std::max(made, 0)) * size_t(channels));
    // Without a time the samples are kept whole; there is nothing to measure them against.
    if (frame->best_effort_timestamp == AV_NOPTS_VALUE) return;
    const AVStream& source = *format->streams[stream];
    double at = double(frame->best_effort_timestamp) * av_q2d(source.time_base) - origin;
    // Only for the first timed frame after opening or a jump, when decodedTo is empty. Sound that
    // begins 0.5 seconds after the pictures gets 24000 silent samples per channel at 48000, thus
    // 48000 for two channels. The length limits it, so that an odd time can't ask for endless
    // silence.
    if (hasPictures && !decodedTo)
        silent = size_t(std::max(std::min(at, length) - begin, 0.0) * rate) * size_t(channels);
    // Entered at 1.99 for a wished 2.0, the frame loses 480 samples per channel at 48000. A frame
    // wholly before the wished time loses everything, and one after it nothing.
    double early = std::clamp(std::round((begin - at) * rate), 0.0, double(std::max(made, 0)));
    auto from = ready.begin() + ptrdiff_t(before);
    ready.erase(from, from + ptrdiff_t(early) * channels);
    decodedTo = at + double(std::max(made, 0)) / rate;
}

// Takes one frame from the codec, feeding it packets until it has one. True doesn't promise new
// samples, since Convert may leave the frame out, so Read keeps asking. False means the sound is
// over or can't be decoded further.
bool Decoder::State::DecodeMore() {
    while (true) {
        int got = avcodec_receive_frame(codec, frame);
        if (got == 0) {
            Convert();
            return true;
        }
        if (got != AVERROR(EAGAIN)) return false;
        int read = av_read_frame(format, packet);
        if (read < 0) {
            // The empty packet makes the codec give out the frames it still holds; only after
            // those does it report its end.
            avcodec_send_packet(codec, nullptr);
            continue;
        }
        // A broken packet is left out, the sound goes on.
        if (packet->stream_index == stream) avcodec_send_packet(codec, packet);
        av_packet_unref(packet);
    }
}

Decoder::Decoder(std::unique_ptr<State> state) : state_(std::move(state)) {}
Decoder::~Decoder() = default;

Result<std::unique_ptr<Decoder>> Decoder::Open(std::shared_ptr<const std::vector<uint8_t>> file) {
    auto state = std::make_unique<State>();
    state->file = std::move(file);
    if (const char* fault = state->OpenFile()) return Error{fault};
    return Begin(std::move(state));
}

Result<std::unique_ptr<Decoder>> Decoder::Open(const std::string& url) {
    auto state = std::make_unique<State>();
    state->format = OpenMedia(url);
    if (!state->format) return Error{"the sound can't be opened"};
    return Begin(std::move(state));
}

Result<std::unique_ptr<Decoder>> Decoder::Begin(std::unique_ptr<State> state) {
    if (const char* fault = state->Begin()) return Error{fault};
    state->length = state->Measure();
    return std::unique_ptr<Decoder>(new Decoder(std::move(state)));
}

int Decoder::Channels() const { return state_->channels; }
int Decoder::Rate() const { return state_->rate; }
double Decoder::Length() const { return state_->length; }

/// The next ones.
void Decoder::State::Drop(size_t count) {
    // Silence comes before `ready`, so it is used up first: of 100 with 30 silent, 70 are erased
    // from `ready`.
    size_t quiet = std::min(count, silent);
    silent -= quiet;
    ready.erase(ready.begin(), ready.begin() + ptrdiff_t(count - quiet));
}

std::vector<int16_t> Decoder::Read(size_t count) {
    State& state = *state_;
    while (state.Waiting() < count && !state.ended) state.ended = !state.DecodeMore();
    count = std::min(count, state.Waiting());
    // New elements are zero, which is the silence; the rest follows from `ready`.
    std::vector<int16_t> samples(std::min(count, state.silent));
    samples.insert(samples.end(), state.ready.begin(),
                   state.ready.begin() + ptrdiff_t(count - samples.size()));
    state.Drop(count);
    return samples;
}

std::vector<float> Decoder::ReadFloats(size_t count) {
    std::vector<int16_t> samples = Read(count);
    std::vector<float> floats(samples.size());
    std::ranges::transform(samples, floats.begin(),
                           [](int16_t sample) { return float(sample) / 32768; });
    return floats;
}

void Decoder::Seek(double seconds) {
    /// To decode so much costs less than to look for the place, most of all on a server.
    constexpr double near = 2;
    State& state = *state_;
    // Set for both ways, since Convert cuts by it whether decoding goes on or starts anew.
    state.begin = seconds;
    if (state.decodedTo) {
        const double waiting = double(state.Waiting()) / state.channels / state.rate;
        // The time of the next sample to be read is decodedTo less what waits. With decodedTo at
        // 10 and half a second waiting, a wish for 10.2 is 0.7 ahead: the waiting half is dropped
        // here, and Convert leaves out the other 0.2.
        const double early = seconds - (*state.decodedTo - waiting);
        // Where the server can't send parts, any way forward is decoded, however far, as there is
        // no jumping.
        if (early >= 0 && (early < near || !SendsParts(*state.format))) {
            // Rounded per channel and only then multiplied, so that left and right never change
            // places.
            state.Drop(size_t(std::min(early, waiting) * state.rate + 0.5) *
                       size_t(state.channels));
            return;
        }
    }
    const double place = seconds + (state.hasPictures ? state.origin : 0);
    if (BeginsAgain(state.format)) {
        // The newly opened input has forgotten which streams to leave out.
        state.LeaveOthers();
    } else {
        av_seek_frame(state.format, -1, int64_t(place * AV_TIME_BASE), AVSEEK_FLAG_BACKWARD);
    }
    // Otherwise frames from the old place would come out first, and a codec that was emptied at
    // the end would take no more packets.
    avcodec_flush_buffers(state.codec);
    state.ready.clear();
    state.silent = 0;
    // Tells Convert that its next timed frame is the first one again.
    state.decodedTo.reset();
    state.ended = false;
}

}  // namespace engine
