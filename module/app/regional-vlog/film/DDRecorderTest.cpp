/*
 * Tests DDRecorder against a screen that is all blue, so that one pixel tells whether the right
 * thing was filmed. Each test runs the world by hand until a time has passed or an answer is
 * ready, then opens the resulting file and checks its size, length or colour. The second test
 * feeds its own recording to the merging and resizing methods.
 */
#include "module/app/regional-vlog/film/DDRecorder.h"

#include "engine/base/Files.h"
#include "engine/ui/Picture.h"
#include "engine/video/VideoFile.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"

namespace QuveloHesparo {

namespace {

class DDRecorderTest : public RegionalTest {
protected:
    DDRecorderTest() {
        OpenScreen().Add<engine::Picture>().color = {0, 0, 1, 1};
        world.SetDraws(true);
    }
    // Runs frames until the answer is ready, as the recorder needs them to go on. A failed answer
    // becomes an empty path, which then shows up as a failed Open or Read in the test.
    std::string Settled(const engine::Answer<std::filesystem::path>& answer) {
        world.RunUntil([&] {
            world.Settle();
            return answer.Ready();
        });
        return answer.Get().ValueOr("").string();
    }
    // Looks at a single pixel: little in its first byte, much in its third. The limits 60 and 200
    // leave room for what video compression does to the colour.
    static bool IsBlue(const engine::Image& picture) {
        size_t middle = picture.pixels.size() / 2;
        return picture.pixels[middle] < 60 && picture.pixels[middle + 2] > 200;
    }

    DDRecorder& recorder = world.Create("Recorder").Add<DDRecorder>();
};

TEST_F(DDRecorderTest, TheScreenIsFilmedUntilItIsStopped) {
    // Stopping before any start has to give an error at once.
    EXPECT_FALSE(Wait(recorder.StopRecording()));
    recorder.StartRecording(-1, 64, 128);
    const double began = engine::Time::UnscaledNow();
    world.RunUntil([&] {
        world.Settle();
        return engine::Time::UnscaledNow() - began >= 0.5;
    });
    EXPECT_TRUE(recorder.IsRecording());
    recorder.StartRecording(-1, 640, 480);  // the first one goes on
    auto video = engine::VideoFile::Open(Settled(recorder.StopRecording()));
    ASSERT_TRUE(video) << video.Error().text;
    // 64 and not 640: the second start was ignored.
    EXPECT_EQ((*video)->Width(), 64);
    EXPECT_NEAR((*video)->Length(), 0.5, 0.1);
    EXPECT_TRUE(IsBlue((*video)->Next(true)->image));
}

TEST_F(DDRecorderTest, ARecordingEndsWithItsTime) {
    recorder.StartRecording(0.3F, 64, 128);
    world.RunUntil([&] {
        world.Settle();
        return !recorder.IsRecording();
    });
    EXPECT_EQ(recorder.Progress(), 1);
    auto video = engine::VideoFile::Open(Settled(recorder.StopRecording()));
    ASSERT_TRUE(video) << video.Error().text;
    EXPECT_NEAR((*video)->Length(), 0.3, 0.05);
    auto still = engine::DecodeImage(*engine::Files::Read(Settled(DDRecorder::Capture())));
    ASSERT_TRUE(still);
    EXPECT_TRUE(IsBlue(*still));

    // The recording ended by itself and was already asked for above; its file is still handed out.
    const std::filesystem::path film = Settled(recorder.StopRecording());
    auto twice = engine::VideoFile::Open(Settled(DDRecorder::MergeVideo({film, film}, {}, 32, 64)));
    ASSERT_TRUE(twice) << twice.Error().text;
    // Two times 0.3 seconds, with more tolerance as both parts may be off.
    EXPECT_NEAR((*twice)->Length(), 0.6, 0.1);
    auto small =
        engine::VideoFile::Open(Settled(DDRecorder::TranscodeVideoFile(film, 32, 64, 100'000)));
    ASSERT_TRUE(small) << small.Error().text;
    EXPECT_EQ((*small)->Width(), 32);
    EXPECT_NEAR((*small)->Length(), 0.3, 0.05);
}

}  // namespace

}  // namespace QuveloHesparo
