/*
 * Tests the reading of video files, the player and the device camera with small videos made on the
 * spot. `WriteVideo` codes the number of a picture in its brightness, so a pixel tells which one
 * is showing; other tests write pictures through `VideoWriter` to check rows, size and turn. Each
 * test builds its own `TestWorld`, which supplies the folder for the files, and those that need a
 * clock step it by hand. Servers that never answer, or that send only whole files, are played by
 * an `HttpListener`.
 */
#include <gtest/gtest.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
}

#include <chrono>
#include <cmath>
#include <optional>
#include <thread>

#include "engine/base/Files.h"
#include "engine/graphics/Resize.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/HttpListener.h"
#include "engine/testing/TestWorld.h"
#include "engine/video/DeviceCamera.h"
#include "engine/video/VideoFile.h"
#include "engine/video/VideoPlayer.h"
#include "engine/video/VideoWriter.h"

namespace engine {
namespace {

/// A video of 64 x 32 whose pictures grow brighter from one to the next: 20 of them, ten a second.
void WriteVideo(const std::string& path, int fromKeyToKey = 5) {
    AVFormatContext* format = nullptr;
    avformat_alloc_output_context2(&format, nullptr, nullptr, path.c_str());
    const AVCodec* encoder = avcodec_find_encoder(AV_CODEC_ID_MPEG4);
    AVStream* stream = avformat_new_stream(format, encoder);
    AVCodecContext* codec = avcodec_alloc_context3(encoder);
    codec->width = 64;
    codec->height = 32;
    codec->pix_fmt = AV_PIX_FMT_YUV420P;
    codec->time_base = {1, 10};
    codec->framerate = {10, 1};
    // The distance between key pictures decides how far a search can jump: 5 puts one at every
    // half second, 100 leaves only the first.
    codec->gop_size = fromKeyToKey;
    // Not where the picture changes much.
    av_opt_set_int(codec, "sc_threshold", 1'000'000'000, AV_OPT_SEARCH_CHILDREN);
    codec->bit_rate = 4'000'000;
    // The codec's header goes into its parameters instead of the pictures, as MP4 and Matroska
    // store it apart.
    codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    ASSERT_EQ(avcodec_open2(codec, encoder, nullptr), 0);
    avcodec_parameters_from_context(stream->codecpar, codec);
    avio_open(&format->pb, path.c_str(), AVIO_FLAG_WRITE);
    ASSERT_GE(avformat_write_header(format, nullptr), 0);
    AVFrame* frame = av_frame_alloc();
    frame->format = codec->pix_fmt;
    frame->width = 64;
    frame->height = 32;
    av_frame_get_buffer(frame, 0);
    AVPacket* packet = av_packet_alloc();
    // One round more than there are pictures: the last one sends null, which makes the encoder
    // give out what it still holds.
    for (int i = 0; i <= 20; ++i) {
        for (int plane = 0; plane < 3; ++plane) {
            // Gray, since 128 is no colour. Light runs from 20 to 210 in steps of 10, so picture
            // 13 has 150. The colour planes have half the rows.
            std::fill_n(frame->data[plane], frame->linesize[plane] * (plane ? 16 : 32),
                        uint8_t(plane ? 128 : 20 + i * 10));
        }
        frame->pts = i;
        avcodec_send_frame(codec, i < 20 ? frame : nullptr);
        while (avcodec_receive_packet(codec, packet) == 0) {
            // The container may choose its own time base when the header is written, so the stamps
            // in tenths of a second are converted to it.
            av_packet_rescale_ts(packet, codec->time_base, stream->time_base);
            // Gives the last picture a length too, as no later one ends it: the video lasts 2 s.
            packet->duration = av_rescale_q(1, codec->time_base, stream->time_base);
            av_interleaved_write_frame(format, packet);
        }
    }
    av_write_trailer(format);
    avio_closep(&format->pb);
    av_frame_free(&frame);
    av_packet_free(&packet);
    avcodec_free_context(&codec);
    avformat_free_context(format);
}

// Events are noted as letters, p for prepared, e for ended and s for sought, so one string checks
// their number and their order.
TEST(VideoPlayer, FollowsTheClockAndLoops) {
    TestWorld world;
    WriteVideo(world.Folder() / "a.mp4");
    auto& player = world.Create("Screen").Add<VideoPlayer>([&](VideoPlayer& each) {
        each.url = world.Folder() / "a.mp4";
        each.loops = true;
    });
    std::string told;
    player.prepared.Add(Always(), [&](const std::string& error) { told += "p" + error; });
    player.ended.Add(Always(), [&] { told += "e"; });
    player.sought.Add(Always(), [&] { told += "s"; });
    auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            world.Settle();
            world.Step(0.1);
        }
    };
    player.Play();
    run(3);
    // The p comes with no error behind it, and the s because the first picture is treated like a
    // search.
    EXPECT_EQ(told, "ps");
    int64_t before = player.Frame();
    run(10);
    EXPECT_NEAR(double(player.Frame() - before), 10, 1);
    int shown = player.Picture()->Pixels()[0];
    // Light is stored from 16 to 235 and shown from 0 to 255: picture 13 has 150, which becomes
    // (150 - 16) * 255 / 219 = 156. The tolerance of 12 is a little more than one picture's step.
    EXPECT_NEAR(shown, (20 + int(player.Frame()) * 10 - 16) * 255 / 219, 12);
    run(10);
    // Passing 2 s raises the end, then the search back to the start raises one more s.
    EXPECT_EQ(told, "pses");
    player.Pause();
    // At ten a second this is 1.3 s. A paused player still shows the picture and tells of it.
    player.Seek(13 / player.FrameRate());
    run(2);
    EXPECT_EQ(player.Frame(), 13);
    EXPECT_EQ(told, "psess");

    // A slow screen leaves pictures out.
    player.Seek(0);
    run(2);
    player.Play();
    // Five steps of 0.3 make 1.5 s. Showing the pictures one after another would get only to about
    // 0.5.
    for (int i = 0; i < 5; ++i) {
        world.Settle();
        world.Step(0.3);
    }
    EXPECT_GE(player.Position(), 1.1);

    // Only the last one that was asked for counts.
    player.Prepare();
    player.url = world.Folder() / "missing.mp4";
    player.Prepare();
    run(2);
    // The first `Prepare` is answered too, but its address is no longer the one being opened, so
    // only the error of the second is told.
    EXPECT_EQ(told, "psessspthe video can't be opened");
}

/// Pictures are written in blocks that don't end where rows do.
TEST(VideoFile, EachRowBeginsWithItsOwnPixels) {
    TestWorld world;
    // Not a multiple of 64, the block that rows are padded to when read through swscale.
    constexpr int width = 360;
    Image half(width, 20);
    // Black on the left and white on the right, opaque throughout. The end of a row spilling into
    // the start of another would show as white where black belongs.
    for (size_t i = 0; i < half.pixels.size(); ++i)
        half.pixels[i] = i % 4 == 3 || i / 4 % width >= width / 2 ? 255 : 0;
    auto file = world.Folder() / "half.mp4";
    auto writer = *VideoWriter::Open({.file = file, .width = width, .height = 20});
    writer->Add(half, 0);
    ASSERT_TRUE(writer->Finish());
    Image read = (*VideoFile::Open(file.string()))->Next(true)->image;
    for (int row = 0; row < 20; ++row) {
        const uint8_t* begin = &read.pixels[size_t(row) * width * 4];
        // Compression shifts the values a little, so the limits leave room on both sides.
        EXPECT_LT(begin[0], 30) << row;
        EXPECT_GT(begin[(width - 1) * 4], 225) << row;
    }
}

/// Downloaded films have a key picture in ten seconds: what was decoded on the way to a moment isn't decoded again.
TEST(VideoFile, ASearchGoesOnWhereTheLastOneStopped) {
    TestWorld world;
    WriteVideo(world.Folder() / "a.mp4", 100);
    auto file = *VideoFile::Open(world.Folder() / "a.mp4");
    EXPECT_EQ(file->Next(true)->time, 0);
    // Without patience each search gains one picture. Only the first is a key picture, so jumping
    // would mean starting from 0 again.
    for (double reached : {0.1, 0.2, 0.3}) {
        file->Seek(1.8);
        EXPECT_NEAR(file->Next(true, 0)->time, reached, 1e-6) << "no patience";
    }
    file->Seek(1.8);
    EXPECT_NEAR(file->Next(true)->time, 1.8, 1e-6);
    // Backwards there is no way but the key picture at 0 and decoding up to 0.4.
    file->Seek(0.4);
    EXPECT_NEAR(file->Next(true)->time, 0.4, 1e-6);
}

/// A clock that runs on behind the end gets the last picture, however often it asks.
TEST(VideoFile, ASearchBehindTheEndNeverGoesBack) {
    TestWorld world;
    for (const char* name : {"a.mp4", "a.mkv"}) {
        SCOPED_TRACE(name);
        // Key pictures lie at 0 and at 1 s.
        WriteVideo(world.Folder() / name, 10);
        auto file = *VideoFile::Open(world.Folder() / name);
        EXPECT_EQ(file->Next(true)->time, 0);
        // Files of some kinds tell where their key pictures are once one is searched.
        file->Seek(1.5);
        // The jump lands on the key picture at 1 s, and with no patience left that one is given.
        EXPECT_NEAR(file->Next(true, 0)->time, 1, 1e-6) << "not all that lies before it";
        double shown = 1;
        // From 1.0 to the last picture at 1.9 takes nine steps; the rest ask again at the end and
        // must get the same one.
        for (int i = 0; i < 12; ++i) {
            file->Seek(2.5);
            double time = file->Next(true, 0)->time;
            EXPECT_GE(time, shown);
            shown = time;
        }
        EXPECT_NEAR(shown, 1.9, 1e-6);
        // Without a search before it, `Next` gives nothing behind the last picture, though a
        // search there still gave one.
        EXPECT_FALSE(file->Next(true)) << "it has ended";
    }
}

/// The same whether it is made smaller, turned, or both.
TEST(VideoFile, LargePicturesBecomeSmallAndUpright) {
    TestWorld world;
    // Its lower left quarter is white.
    Image corner(80, 40);
    for (size_t i = 0; i < corner.pixels.size(); ++i) {
        // Rows are stored from the lowest up, so the first 20 are the lower half.
        bool isWhite = i / 4 % 80 < 40 && i / 4 / 80 < 20;
        corner.pixels[i] = i % 4 == 3 || isWhite ? 255 : 0;
    }
    for (int turn : {0, 90, 180, 270}) {
        const std::string path = world.Folder() / (std::to_string(turn) + ".mp4");
        auto writer = *VideoWriter::Open({.file = path, .width = 80, .height = 40, .turn = turn});
        Image drawn = corner;
        writer->Add(drawn, 0);
        ASSERT_TRUE(writer->Finish());
        // The larger limit changes nothing; the smaller one takes the 80 x 40 picture to 20 x 10.
        for (int side : {1000, 10}) {
            SCOPED_TRACE(std::to_string(turn) + " " + std::to_string(side));
            auto file = *VideoFile::Open(path);
            file->LimitShorterSide(side);
            Image read = file->Next(true)->image;
            const Image expected = Turned(corner, turn / 90);
            EXPECT_EQ(read.width, expected.width * std::min(side, 40) / 40);
            EXPECT_EQ(read.height, expected.height * std::min(side, 40) / 40);
            // Looks at the centre of a quarter, away from edges blurred by scaling: in 80 x 40 the
            // lower left one is column 20 of row 10.
            auto middle = [](const Image& image, int x, int y) {
                size_t pixel = size_t(image.height * (2 * y + 1) / 4 * image.width) +
                               size_t(image.width * (2 * x + 1) / 4);
                return image.pixels[pixel * 4] > 127;
            };
            for (int i = 0; i < 4; ++i)
                EXPECT_EQ(middle(read, i % 2, i / 2), middle(expected, i % 2, i / 2)) << i;
        }
    }
}

TEST(VideoPlayer, SilentServersHoldUpNobodyElse) {
    TestWorld world;
    // The answers are kept and never given, so each request that arrives goes on waiting.
    std::vector<HttpListener::Respond> asked;
    std::optional<HttpListener> server(
        [&](const auto&, auto respond) { asked.push_back(respond); });
    for (int i = 0; i < 20; ++i) {
        world.Create("Screen").Add<VideoPlayer>([&](VideoPlayer& player) {
            player.url = server->Address() + "/a.mp4";
            player.Prepare();
        });
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // An ordinary job must still find a free worker while the players wait. It gets about 2 s for
    // that.
    auto work = Jobs::Run([] { return 1; });
    for (int i = 0; i < 100 && !work.Ready(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        world.Step();
    }
    EXPECT_TRUE(work.Ready());
    EXPECT_FALSE(asked.empty());
    server.reset();
    world.Settle();
}

TEST(VideoFile, GoesBackAlsoWhereAServerSendsNoParts) {
    TestWorld world;
    const std::string path = world.Folder() / "a.mp4";
    auto writer = *VideoWriter::Open({.file = path, .width = 320, .height = 240, .frameRate = 10});
    // Too much to be kept by whoever reads it.
    uint32_t noise = 1;
    for (int i = 0; i < 20; ++i) {
        Image picture(320, 240);
        // The upper byte of each number, as the lower bits of such a generator repeat soon. Noise
        // hardly compresses, which keeps the file large.
        for (uint8_t& each : picture.pixels)
            each = uint8_t((noise = noise * 1664525 + 1013904223) >> 24);
        writer->Add(picture, i / 10.0);
    }
    ASSERT_TRUE(writer->Finish());
    const auto bytes = *Files::Read(path);
    const std::string content(bytes.begin(), bytes.end());
    // Whatever part is asked for, the whole file comes back with status 200.
    HttpListener server(
        [&](const auto&, auto respond) { respond({.status = 200, .body = content}); });
    // Reading blocks on the server, so it runs on a worker while the world keeps stepping below.
    auto work = Jobs::RunApart([address = server.Address() + "/a.mp4"] {
        std::vector<double> times;
        auto file = VideoFile::Open(address);
        if (!file) return times;
        // Read to the end first, so that the first search has to go back.
        while ((*file)->Next(false)) {
        }
        // Back to the start, forward, and back again. Times are rounded to tenths so that they can
        // be compared exactly; -1 stands for no picture.
        for (double place : {0.0, 1.5, 0.5}) {
            (*file)->Seek(place);
            auto frame = (*file)->Next(false);
            times.push_back(frame ? std::round(frame->time * 10) / 10 : -1);
        }
        return times;
    });
    ASSERT_TRUE(world.RunUntil([&] { return work.Ready(); }));
    EXPECT_EQ(*work.Get(), (std::vector<double>{0, 1.5, 0.5}));
}

TEST(VideoFile, OpensNoOtherFile) {
    TestWorld world;
    WriteVideo(world.Folder() / "secret.mp4");
    // Shows that the video itself can be opened, so the refusals below come from the scripts and
    // not from a broken file.
    EXPECT_TRUE(VideoFile::Open(world.Folder() / "secret.mp4"));
    // Two kinds of playlist that name the video next to them, saved as if they were videos. FFmpeg
    // goes by the content, so the name alone doesn't keep it from seeing a playlist.
    for (const char* script :
         {"ffconcat version 1.0\nfile secret.mp4\n",
          "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\nsecret.mp4\n#EXT-X-ENDLIST\n"}) {
        ASSERT_TRUE(Files::Write(world.Folder() / "script.mp4", script));
        EXPECT_FALSE(VideoFile::Open(world.Folder() / "script.mp4")) << script;
    }
}

TEST(DeviceCamera, SeesTheSceneLyingOnItsSide) {
    TestWorld world;
    Image scene(20, 40);
    // The upper half is white.
    std::fill(scene.pixels.begin() + ptrdiff_t(scene.pixels.size() / 2), scene.pixels.end(),
              uint8_t(255));
    DeviceCamera::Show(scene);
    world.Step();
    DeviceCamera camera("Camera 0", 40, 20, 10);
    camera.Start();
    EXPECT_TRUE(camera.HasNewPicture());
    EXPECT_EQ(camera.Width(), 40);
    // Turned clockwise by 90 degrees, its left end comes to the top.
    EXPECT_EQ(camera.Turn(), 90);
    // The scene's white upper half lies at the left end of the camera's picture, so the first
    // pixel of a row is white and the last, at 39, black.
    EXPECT_EQ(camera.Picture()->Pixels()[0], 255);
    EXPECT_EQ(camera.Picture()->Pixels()[39 * 4], 0);
    // Ten pictures a second are 0.1 s apart: nothing new after 0.05, but after 0.11 in all.
    world.Step(0.05);
    EXPECT_FALSE(camera.HasNewPicture());
    world.Step(0.06);
    EXPECT_TRUE(camera.HasNewPicture());
}

}  // namespace
}  // namespace engine
