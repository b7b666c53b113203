/*
 * Tests CutTrack in a world whose shell can play the extractor. Extract sets what the shell
 * answers, with one state that never changes, and Cut runs the world until the answer is there or
 * the time is over. The tests look at the values that reach the shell, at the file that is left,
 * and at the engine's own way when no extractor was set.
 */
#include "module/KIVRA/recorder/CutTrack.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/testing/TestWorld.h"
#include "engine/video/VideoWriter.h"

namespace KIVRA {
namespace {

using Path = std::filesystem::path;
using Values = std::span<const engine::ShellValue>;

class CutTrackTest : public testing::Test {
protected:
    /// The shell's extractor writes something, and says at once how it went.
    void Extract(int64_t state, bool writes = true) {
        const std::string extractor = "com.tarnel.kivra.androidrecorder.AudioExtractor.";
        world.shell.Answer(extractor + "getExtractState", state);
        world.shell.Answer(extractor + "getProgress", 0.5F);
        world.shell.Answer(extractor + "extractAudioAAC", [writes](Values values) {
            // The second value is the path of the sound. CutTrack asks for the size of that file,
            // so success needs a few bytes in it.
            if (writes) std::ignore = engine::Files::Write(values[1].To<std::string>(), "sound");
            return engine::ShellValue();
        });
    }
    engine::Result<Path> Cut(double seconds = 1) {
        auto answer = CutTrack(Film(), Track(), 0.5, 1.5);
        world.RunUntil(
            [&] {
                world.Settle();
                return answer.Ready();
            },
            seconds);
        // Time that runs out gets a text of its own, which differs from the errors of CutTrack.
        return answer.Ready() ? answer.Get() : engine::Error{"it goes on"};
    }
    Path Film() const { return world.Folder() / "film.mp4"; }
    Path Track() const { return world.Folder() / "track.aac"; }

    engine::TestWorld world;
};

TEST_F(CutTrackTest, ThePhonesOwnExtractorMakesTheFile) {
    Extract(14);
    auto made = Cut();
    ASSERT_TRUE(made) << made.Error().text;
    EXPECT_EQ(*made, Track());
    bool isAsked = false;
    // The shell was also asked for its state, so other entries are passed over. `isAsked` keeps
    // the test from passing when the loop has compared nothing.
    for (const auto& entry : world.shell.Entries()) {
        if (entry.method != "extractAudioAAC") continue;
        isAsked = true;
        EXPECT_EQ(entry.values[0].To<std::string>(), Film().string());
        EXPECT_EQ(entry.values[2], engine::ShellValue(0.5F));
        EXPECT_EQ(entry.values[3], engine::ShellValue(1.5F));
    }
    EXPECT_TRUE(isAsked);
}

TEST_F(CutTrackTest, WhatFailsIsToldAndLeavesNoFile) {
    for (int64_t state : {13, 90, 91}) {
        Extract(state);
        EXPECT_FALSE(Cut()) << state;
        EXPECT_FALSE(engine::Files::Exists(Track())) << state;
    }
    // It says that it has finished, but there is no file.
    Extract(14, false);
    EXPECT_FALSE(Cut());
    // It never ends.
    Extract(12);
    // 20 seconds leave room for the 15 after which CutTrack gives up.
    EXPECT_EQ(Cut(20).Error().text, "the phone doesn't go on with the sound");
    EXPECT_FALSE(engine::Files::Exists(Track()));
}

TEST_F(CutTrackTest, WithoutOneTheFileIsMadeHere) {
    // 96000 values for each of two channels at 48000 are two seconds, so the part from 0.5 to 1.5
    // lies within them.
    auto film = engine::VideoWriter::Open({.file = Film(), .width = 64, .height = 64});
    ASSERT_TRUE(film);
    (*film)->AddSound(std::vector<float>(96000 * 2, 0.5F), 2, 48000);
    engine::Image picture(64, 64);
    (*film)->Add(picture, 0);
    ASSERT_TRUE((*film)->Finish());
    auto made = Cut();
    ASSERT_TRUE(made) << made.Error().text;
    EXPECT_GT(std::filesystem::file_size(Track()), 1000U);
}

}  // namespace
}  // namespace KIVRA
