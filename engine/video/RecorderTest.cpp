/*
 * Films short clips of known content, reads the files back and compares times, picture numbers,
 * loudness and what is left in the folder. A picture's number is its brightness in tens, which
 * `Pictures` turns back into text. Tests that film by the clock step the world between pictures
 * and settle it, so that packing keeps up; others give each picture its moment. `Wait` drives the
 * world until an answer is there. The file size limit of the process and the recorder's static
 * reserve outlive a test, so whoever changes them puts them back.
 */
#include "engine/video/Recorder.h"

#include <gtest/gtest.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <sys/resource.h>

#include <cmath>
#include <csignal>
#include <sstream>

#include "engine/audio/Decoder.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/graphics/Draw.h"
#include "engine/testing/TestWorld.h"
#include "engine/video/VideoFile.h"

namespace engine {
namespace {

class RecorderTest : public testing::Test {
protected:
    std::filesystem::path File(const std::string& name) { return world.Folder() / name; }
    std::shared_ptr<Recorder> Open(Recorder::Options options) {
        options.file = world.Folder() / options.file;
        auto recorder = Recorder::Open(std::move(options));
        // `ASSERT_TRUE` can't be used in a function that returns a value, so the test goes on
        // after a failure here.
        EXPECT_TRUE(recorder) << recorder.Error().text;
        return *recorder;
    }
    /// Its pictures grow brighter: 10, 20, 30, …
    static Image Gray(int width, int height, int number) {
        Image image(width, height);
        for (size_t i = 0; i < image.pixels.size(); ++i) {
            // Each fourth byte is the alpha and stays opaque. The brightness has to fit a byte, so
            // numbers go up to 25; 26 would give 260 and be stored as 4.
            image.pixels[i] = i % 4 == 3 ? 255 : uint8_t(number * 10);
        }
        return image;
    }
    Result<std::filesystem::path> Wait(const Answer<std::filesystem::path>& answer) {
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return answer.Ready();
        }));
        return answer.Get();
    }
    /// When each picture shows, and its number: "0:1 0.5:3 ".
    static std::string Pictures(const std::filesystem::path& file) {
        auto video = VideoFile::Open(file);
        if (!video) return video.Error().text;
        std::ostringstream list;
        while (auto frame = (*video)->Next(true)) {
            // The first byte of the pixel in the centre, at four bytes a pixel. For 34 by 18 it is
            // 1224, where row 9 begins, plus 68, which is 17 pixels further.
            size_t middle = frame->image.pixels.size() / 2 + size_t(frame->image.width) * 2;
            // Rounding takes up what lossy packing changes: a grey of 148 still counts as picture
            // 15.
            list << std::round(frame->time * 1000) / 1000 << ":"
                 << std::lround(frame->image.pixels[middle] / 10.0) << " ";
        }
        return list.str();
    }
    static double SoundLength(const std::filesystem::path& file) {
        auto bytes = std::make_shared<const std::vector<uint8_t>>(*Files::Read(file));
        auto sound = Decoder::Open(bytes);
        return sound ? (*sound)->Length() : 0;
    }
    /// A copy whose sound begins so many seconds later than its pictures.
    static void DelaySound(const std::filesystem::path& from, const std::filesystem::path& to,
                           double seconds) {
        AVFormatContext* in = nullptr;
        ASSERT_EQ(avformat_open_input(&in, from.c_str(), nullptr, nullptr), 0);
        avformat_find_stream_info(in, nullptr);
        AVFormatContext* out = nullptr;
        avformat_alloc_output_context2(&out, nullptr, nullptr, to.c_str());
        for (unsigned i = 0; i < in->nb_streams; ++i) {
            AVStream* stream = avformat_new_stream(out, nullptr);
            avcodec_parameters_copy(stream->codecpar, in->streams[i]->codecpar);
        }
        ASSERT_GE(avio_open(&out->pb, to.c_str(), AVIO_FLAG_WRITE), 0);
        ASSERT_GE(avformat_write_header(out, nullptr), 0);
        AVPacket* packet = av_packet_alloc();
        while (av_read_frame(in, packet) == 0) {
            const AVStream& source = *in->streams[packet->stream_index];
            bool isSound = source.codecpar->codec_type == AVMEDIA_TYPE_AUDIO;
            // In ticks of the source's time base, so it is added before the times are rescaled for
            // the new file. At 1/48000 of a second a tick, one second is 48000.
            auto later = int64_t(isSound ? seconds / av_q2d(source.time_base) : 0);
            packet->pts += later;
            packet->dts += later;
            av_packet_rescale_ts(packet, source.time_base,
                                 out->streams[packet->stream_index]->time_base);
            // Takes over the packet's data and leaves the packet blank, so the loop needn't free
            // it before the next read.
            av_interleaved_write_frame(out, packet);
        }
        av_write_trailer(out);
        av_packet_free(&packet);
        avio_closep(&out->pb);
        avformat_free_context(out);
        avformat_close_input(&in);
    }
    static double Loudness(const std::vector<float>& heard) {
        double sum = 0;
        for (float sample : heard) sum += double(sample) * double(sample);
        // The root of the mean square, which for a square wave of 0.3 is 0.3 itself. No samples at
        // all give 0 / 0, which isn't a number and so can't pass for silence.
        return std::sqrt(sum / double(heard.size()));
    }
    size_t FileCount() {
        auto files = std::filesystem::directory_iterator(world.Folder());
        return size_t(std::distance(begin(files), end(files)));
    }

    TestWorld world;
};

TEST_F(RecorderTest, FilmsByAClockThatCanStandStill) {
    auto recorder = Open({.file = "a.mp4", .frameRate = 10});
    std::vector<float> second(44100);
    // Comes before any picture, so it also tests that early sound is kept until the writer is
    // open.
    recorder->AddSound(second, 1, 44100);
    for (int i = 1; i <= 20; ++i) {
        if (i == 5) recorder->SetPaused(true);
        if (i == 15) recorder->SetPaused(false);
        recorder->Add(Gray(33, 17, i));
        if (i == 10) recorder->AddSound(second, 1, 44100);  // nobody hears that
        world.Settle();
        world.Step(0.05);
    }
    auto file = Wait(recorder->Finish());
    ASSERT_TRUE(file) << file.Error().text;
    // Pictures come every 0.05 seconds but only each 0.1 is due, so 1 and 3 are taken and 2 and 4
    // are not. The pause begins at 0.2 with picture 5 and ends with picture 15, for which the
    // clock still says 0.2. Then 17 and 19 follow at 0.3 and 0.4.
    EXPECT_EQ(Pictures(*file), "0:1 0.1:3 0.2:15 0.3:17 0.4:19 ");
    EXPECT_NEAR(SoundLength(*file), 1, 0.05);
    auto video = VideoFile::Open(*file);
    EXPECT_EQ((*video)->Width(), 34);  // odd sides are filled up
    EXPECT_EQ((*video)->Height(), 18);
}

TEST_F(RecorderTest, PicturesKeepTheirMomentInAHitch) {
    auto recorder = Open({.file = "a.mp4", .frameRate = 10});
    for (double seconds : {0.1, 2.0, 0.1}) {
        recorder->Add(Gray(32, 32, int(seconds * 10)));
        world.Settle();
        world.Step(seconds);
    }
    auto file = Wait(recorder->Finish());
    ASSERT_TRUE(file) << file.Error().text;
    // The second picture is taken at 0.1 and the clock then jumps by 2 seconds. The third comes at
    // 2.1, and the gap is neither filled nor shortened.
    EXPECT_EQ(Pictures(*file), "0:1 0.1:20 2.1:1 ");
}

TEST_F(RecorderTest, SoundThatBeginsLaterThanItsPicturesIsHeardLater) {
    auto film = VideoWriter::Open({.file = File("film.mp4"), .width = 64, .height = 64});
    std::vector<float> tone(48000);
    for (size_t i = 0; i < tone.size(); ++i) tone[i] = i % 100 < 50 ? 0.3F : -0.3F;
    (*film)->AddSound(tone, 1, 48000);
    for (int i = 0; i < 20; ++i) {
        Image picture = Gray(64, 64, i);
        (*film)->Add(picture, i * 0.1);
    }
    ASSERT_TRUE((*film)->Finish());
    DelaySound(File("film.mp4"), File("late.mp4"), 1);

    auto sound = *Decoder::Open(File("late.mp4").string());
    const auto tenth = size_t(4800 * sound->Channels());
    // Half a tenth is skipped, so window `i` runs from 0.05 + 0.1 * `i`. Number 9, from 0.95 to
    // 1.05, is half silence and half tone and is left out below.
    sound->ReadFloats(tenth / 2);
    for (int i = 0; i < 18; ++i) {
        double loudness = Loudness(sound->ReadFloats(tenth));
        if (i != 9) EXPECT_NEAR(loudness, i < 9 ? 0 : 0.3, 0.05) << i;
    }
    // Jumps forwards and backwards over the second at which the sound begins: the silence before
    // it has to be there after a seek too, not only when reading from the start.
    for (double second : {0.2, 0.7, 1.5, 0.5, 1.2}) {
        sound->Seek(second);
        EXPECT_NEAR(Loudness(sound->ReadFloats(tenth)), second < 1 ? 0 : 0.3, 0.05) << second;
    }
}

TEST_F(RecorderTest, TakesPicturesOfATargetAtMomentsOfTheirOwn) {
    auto recorder = Open({.file = "a.mp4", .width = 64, .height = 64, .sound = false, .turn = 90});
    RenderTarget target(64, 32);
    int number = 0;
    for (double moment : {0.0, 0.5, 0.4, 0.51, 7.0}) {  // 0.4 isn't later
        Draw::Into into(target);
        // Gives a byte of ten times the number, as `Gray` does, so `Pictures` can read it: the
        // second picture is 20 / 255.
        float gray = float(++number) * 10 / 255;
        Draw::Clear(Color{gray, gray, gray, 1});
        recorder->Add(target, moment);
    }
    auto file = Wait(recorder->Finish());
    ASSERT_TRUE(file) << file.Error().text;
    // The third picture, at 0.4, is missing because 0.5 was written before it. The fourth is kept
    // although it comes only 0.01 later: the frame rate doesn't thin out pictures that bring their
    // own moment.
    EXPECT_EQ(Pictures(*file), "0:1 0.5:2 0.51:4 7:5 ");
    auto video = VideoFile::Open(*file);
    EXPECT_EQ((*video)->Turn(), 90);
    Image stored = (*video)->Next(false)->image;
    EXPECT_EQ(stored.width, 64);
    EXPECT_LT(stored.pixels[0], 3);  // fitted in, black above and below
    EXPECT_EQ(SoundLength(*file), 0);
}

TEST_F(RecorderTest, OnlyAFinishedFileStays) {
    size_t before = FileCount();
    {
        auto recorder = Open({.file = "a.mp4"});
        recorder->Add(Gray(32, 32, 1));
        world.Settle();
        // The one file more is the unfinished one, which exists from `Open` on. Leaving the block
        // without `Finish` has to remove it again.
        EXPECT_EQ(FileCount(), before + 1);
    }
    world.Settle();
    EXPECT_EQ(FileCount(), before);
    EXPECT_EQ(Wait(Open({.file = "b.mp4"})->Finish()).Error().text, "the video has no pictures");
    EXPECT_EQ(FileCount(), before);
    EXPECT_FALSE(Recorder::Open({.file = File("no/such/folder.mp4")}));
    EXPECT_FALSE(Recorder::Open({.file = File("a.txt")}));
    // Opening succeeds, as the size reaches the writer only with the first picture. The error is
    // kept and comes out of `Finish`.
    auto tooLarge = Open({.file = "c.mp4", .width = 100000, .height = 10});
    tooLarge->Add(Gray(32, 32, 1));
    EXPECT_FALSE(Wait(tooLarge->Finish()));
    EXPECT_EQ(FileCount(), before);
}

TEST_F(RecorderTest, AFullDiskIsAnErrorAndLeavesNothing) {
    rlimit former{};
    getrlimit(RLIMIT_FSIZE, &former);
    // Writing beyond the limit raises this signal, which would end the process. Ignored, it lets
    // the write fail with an error, as on a full disk.
    auto* handler = std::signal(SIGXFSZ, SIG_IGN);
    size_t before = FileCount();
    SeededRandom random(1);
    // With 100 bytes hardly anything can be written; with 100,000 the failure comes in the middle
    // of the film.
    for (rlim_t room : {rlim_t(100), rlim_t(100'000)}) {
        auto recorder = Open({.file = "a.mp4", .frameRate = 10, .sound = false});
        // Only the soft limit is lowered. The hard one stays, so the process may raise the soft
        // one again afterwards.
        rlimit full{room, former.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        // The encoder keeps some pictures to itself.
        for (int i = 0; i < 80 && recorder->Status() == Recorder::State::Films; ++i) {
            Image noise(256, 256);
            // Noise can hardly be compressed, so the larger limit is reached within the 80
            // pictures too.
            for (uint8_t& value : noise.pixels) value = uint8_t(random.Range(0, 256));
            recorder->Add(std::move(noise));
            world.Settle();
            world.Step(0.1);
        }
        EXPECT_EQ(recorder->Status(), Recorder::State::Failed) << "before it is finished";
        EXPECT_EQ(Wait(recorder->Finish()).Error().text, "the video couldn't be written");
        setrlimit(RLIMIT_FSIZE, &former);
        EXPECT_EQ(FileCount(), before);
    }
    std::signal(SIGXFSZ, handler);
}

TEST_F(RecorderTest, AFilmEndsByItselfWhileItCanBeClosed) {
    const uintmax_t reserve = Recorder::reserve;
    auto recorder = Open({.file = "a.mp4", .frameRate = 10});
    for (int i = 1; i <= 10; ++i) {
        // No disk has more free than this, so the next check for room fails. Picture 5 is written
        // before that check and is the last in the film; 6 to 10 aren't due any more, as the state
        // is no longer `Films`.
        if (i == 5) Recorder::reserve = UINTMAX_MAX;
        recorder->Add(Gray(32, 32, i));
        world.Settle();
        EXPECT_EQ(recorder->Status(), i < 5 ? Recorder::State::Films : Recorder::State::Full);
        world.Step(0.1);
    }
    EXPECT_FALSE(Recorder::Open({.file = File("b.mp4")}));
    auto file = Wait(recorder->Finish());
    // Before the assertion, which would leave the test with the reserve still changed.
    Recorder::reserve = reserve;
    ASSERT_TRUE(file) << file.Error().text;
    EXPECT_EQ(Pictures(*file), "0:1 0.1:2 0.2:3 0.3:4 0.4:5 ");
}

TEST_F(RecorderTest, AGifKeepsColoursAndWhatIsTransparent) {
    auto recorder = Open({.file = "a.gif", .frameRate = 10});
    for (int i = 0; i < 3; ++i) {
        Image picture = Gray(40, 20, 5 * i);
        // The first half of the bytes is the lower half of the picture, where red becomes 200. A
        // row has 40 * 4 = 160 bytes, so `k % 160 == 0` is its leftmost pixel, which becomes
        // transparent.
        for (size_t k = 0; k < picture.pixels.size() / 2; k += 4) {
            picture.pixels[k] = 200;
            if (k % 160 == 0) picture.pixels[k + 3] = 0;
        }
        recorder->Add(picture);
        world.Settle();
        world.Step(0.1);
    }
    auto file = Wait(recorder->Finish());
    ASSERT_TRUE(file) << file.Error().text;
    AVFormatContext* format = nullptr;
    ASSERT_EQ(avformat_open_input(&format, file->c_str(), nullptr, nullptr), 0);
    avformat_find_stream_info(format, nullptr);
    const AVCodec* decoder = avcodec_find_decoder(AV_CODEC_ID_GIF);
    AVCodecContext* codec = avcodec_alloc_context3(decoder);
    avcodec_parameters_to_context(codec, format->streams[0]->codecpar);
    avcodec_open2(codec, decoder, nullptr);
    AVPacket* packet = av_packet_alloc();
    AVFrame* frame = av_frame_alloc();
    int count = 0;
    while (av_read_frame(format, packet) == 0) {
        avcodec_send_packet(codec, packet);
        av_packet_unref(packet);
        // The decoder may want more data before it gives a picture. Such a packet isn't counted,
        // and the count at the end shows whether one got lost.
        if (avcodec_receive_frame(codec, frame) != 0) continue;
        SCOPED_TRACE(count);
        auto pixel = [&](int x, int y) {  // blue, green, red, alpha from the top
            const uint8_t* at = frame->data[0] + y * frame->linesize[0] + ptrdiff_t(x) * 4;
            return std::vector<int>(at, at + 4);
        };
        int gray = 50 * count;
        // Exact, not just near: a picture has only two opaque colours, each gets a place of its
        // own in the palette, and the mean of equal pixels is their colour.
        EXPECT_EQ(pixel(9, 2), (std::vector{gray, gray, gray, 255}));
        EXPECT_EQ(pixel(9, 17), (std::vector{gray, gray, 200, 255}));
        EXPECT_EQ(pixel(0, 17)[3], 0);
        ++count;
    }
    EXPECT_EQ(count, 3);
    av_frame_free(&frame);
    av_packet_free(&packet);
    avcodec_free_context(&codec);
    avformat_close_input(&format);
}

TEST_F(RecorderTest, MusicIsHeardOverJoinedVideos) {
    auto write = [&](const char* name, int rate, float loudness) {
        auto file = VideoWriter::Open({.file = File(name), .width = 64, .height = 64});
        std::vector<float> sound(size_t(rate) / 2);
        for (size_t i = 0; i < sound.size(); ++i) sound[i] = i % 100 < 50 ? loudness : -loudness;
        // With a loudness of 0 the writer gets no sound at all, so the first video tests music
        // over a part without any.
        if (loudness > 0) (*file)->AddSound(sound, 1, rate);
        for (int i = 0; i < 10; ++i) {
            Image picture = Gray(64, 64, i);
            (*file)->Add(picture, i * 0.05);
        }
        ASSERT_TRUE((*file)->Finish());
    };
    write("quiet.mp4", 48000, 0);
    write("loud.mp4", 48000, 0.2F);
    write("music.mp4", 44100, 0.3F);
    auto joined =
        Wait(JoinVideos({{File("quiet.mp4")}, {File("loud.mp4")}, {File("loud.mp4")}},
                        {.file = File("all.mp4")}, {}, {File("music.mp4"), File("music.mp4")}));
    ASSERT_TRUE(joined) << joined.Error().text;
    auto sound = Decoder::Open(joined->string());
    ASSERT_TRUE(sound);
    // Alone, together with the second video, and no more over the third.
    for (auto [second, loudness] : {std::pair(0.2, 0.3), {0.7, 0.36}, {1.2, 0.2}}) {
        (*sound)->Seek(second);
        EXPECT_NEAR(Loudness((*sound)->ReadFloats(9600)), loudness, 0.05) << second;
    }
    EXPECT_FALSE(
        Wait(JoinVideos({{File("quiet.mp4")}}, {.file = File("d.mp4")}, {}, {File("none.mp3")})));
}

TEST_F(RecorderTest, PartsOfVideosBecomeOne) {
    for (const char* name : {"a.mp4", "b.mp4"}) {
        bool first = name[0] == 'a';
        // The first video is stored upright at 32 by 64 with a turn of 90, the second lies at 64
        // by 32 and is without sound, so joining has to deal with both differences.
        auto recorder =
            Open({.file = name, .frameRate = 10, .sound = first, .turn = first ? 90 : 0});
        recorder->AddSound(std::vector<float>(48000 * 2), 2, 48000);
        for (int i = 0; i < 10; ++i) {
            Image picture = first ? Gray(32, 64, i + 1) : Gray(64, 32, i + 11);
            recorder->Add(std::move(picture));
            world.Settle();
            world.Step(0.1);
        }
        ASSERT_TRUE(Wait(recorder->Finish()));
    }
    std::vector<float> heard;
    auto joined = Wait(JoinVideos({{File("a.mp4"), 0.25, 0.6}, {File("b.mp4"), 0.7}},
                                  {.file = File("c.mp4"), .frameRate = 20},
                                  [&](float share) { heard.push_back(share); }));
    ASSERT_TRUE(joined) << joined.Error().text;
    // The first part begins at 0.25, within picture 3, which therefore shows for only 0.05
    // seconds. Pictures 4, 5 and 6 follow, and the part ends at 0.6, after 0.35 seconds. There
    // picture 18 begins, the one at 0.7 in the second video. The rest of that adds 0.3, in all
    // 0.65.
    EXPECT_EQ(Pictures(*joined), "0:3 0.05:4 0.15:5 0.25:6 0.35:18 0.45:19 0.55:20 ");
    EXPECT_NEAR(SoundLength(*joined), 0.65, 0.05);
    // The first part's size once it is turned: 32 by 64 becomes 64 by 32.
    EXPECT_EQ((*VideoFile::Open(*joined))->Width(), 64);
    EXPECT_GT(heard.size(), 3U);
    EXPECT_TRUE(std::ranges::is_sorted(heard));

    // The first part is fine, so the error comes from the second, and even then no file may stay.
    EXPECT_FALSE(Wait(JoinVideos({{File("a.mp4")}, {File("none.mp4")}}, {.file = File("d.mp4")})));
    EXPECT_FALSE(std::filesystem::exists(File("d.mp4")));

    auto cut = Wait(CutSound({File("a.mp4"), 0.1, 0.5}, File("a.aac")));
    ASSERT_TRUE(cut) << cut.Error().text;
    EXPECT_NEAR(SoundLength(*cut), 0.4, 0.05);
    // The sound lasts one second, so nothing is left from 30 on, which is an error and not an
    // empty file.
    EXPECT_FALSE(Wait(CutSound({File("a.mp4"), 30}, File("f.aac"))));
    EXPECT_FALSE(std::filesystem::exists(File("f.aac")));
}

TEST_F(RecorderTest, ASeekFindsThePictureOfItsMomentWhereverTheFileStood) {
    auto recorder = Open({.file = "a.mp4", .frameRate = 5, .sound = false});
    RenderTarget target(32, 32);
    for (int i = 0; i < 25; ++i) {
        Draw::Into into(target);
        float gray = float(i) * 10 / 255;
        Draw::Clear(Color{gray, gray, gray, 1});
        recorder->Add(target, i * 0.2);
    }
    auto video = VideoFile::Open(*Wait(recorder->Finish()));
    // Near and far, forwards and backwards, on a picture's moment and between two, since each seek
    // starts from where the one before left the file.
    for (double moment :
         {0.1, 0.2, 0.35, 0.39, 0.41, 3.0, 3.05, 2.9, 2.99, 4.9, 4.7, 0.0, 0.9, 1.5}) {
        SCOPED_TRACE(moment);
        (*video)->Seek(moment);
        // The picture shown is the last one that began by then: 0.35 * 5 = 1.75 goes down to 1,
        // which is 0.2 seconds. The small addition keeps a product that falls just short of a
        // whole number from going down to the picture before.
        double shown = std::floor(moment * 5 + 1e-6) / 5;
        EXPECT_NEAR((*video)->Next(false)->time, shown, 0.001);
        // Reading on after a seek has to give the very next picture, without repeating or skipping
        // one.
        if (moment == 0.35) EXPECT_NEAR((*video)->Next(false)->time, 0.4, 0.001);
    }
}

}  // namespace
}  // namespace engine
