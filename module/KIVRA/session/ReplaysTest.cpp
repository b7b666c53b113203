/*
 * Checks the clocks with a real film, a still replay and competing holds. The film is recorded by
 * the test itself, so that each picture's time is known. Whatever the player does in its own time
 * is awaited through Comes, which runs the world until a condition is true; the still clock needs
 * only plain steps.
 */
#include "module/KIVRA/session/Replays.h"

#include <gtest/gtest.h>

#include <cmath>
#include <optional>

#include "engine/graphics/Draw.h"
#include "engine/testing/TestWorld.h"
#include "engine/video/Recorder.h"

namespace KIVRA {
namespace {

class ReplaysTest : public testing::Test {
protected:
    /// Ten pictures in a second, each brighter than the last.
    std::filesystem::path Film() {
        auto recorder = *engine::Recorder::Open(
            {.file = world.Folder() / "a.mp4", .width = 32, .height = 32, .frameRate = 10});
        for (int i = 0; i < 10; ++i) {
            engine::Image picture(32, 32);
            // The greys go from 20 to 200. This fills the alpha bytes too, which the next line
            // makes opaque.
            std::ranges::fill(picture.pixels, uint8_t(20 + i * 20));
            for (size_t k = 3; k < picture.pixels.size(); k += 4) picture.pixels[k] = 255;
            engine::Texture texture(std::move(picture));
            engine::RenderTarget target(32, 32);
            engine::Draw::Blit(texture, target);
            recorder->Add(target, i * 0.1);
        }
        auto made = recorder->Finish();
        EXPECT_TRUE(Comes([&] { return made.Ready(); }));
        return *made.Get();
    }
    bool Comes(const std::function<bool()>& test) {
        return world.RunUntil([&] {
            world.Settle();
            return test();
        });
    }
    engine::TestWorld world;
};

TEST_F(ReplaysTest, AVideoRunsInsideItsTrimAndShowsAnyMoment) {
    std::filesystem::path file = Film();
    auto& replay = world.Create("Replay").Add<VideoReplay>();
    // Before Open there is no prepared player, so GoTo answers with an error at once.
    EXPECT_FALSE(replay.ShowAt(0).Get());
    auto opened = replay.Open(file);
    ASSERT_TRUE(Comes([&] { return opened.Ready(); }));
    ASSERT_TRUE(opened.Get());
    EXPECT_NEAR(replay.Duration(), 1, 0.01);
    int loops = 0;
    replay.looped.Add(engine::Always(), [&] { ++loops; });
    replay.trim = {0.3, 0.6};
    replay.Play();
    for (int i = 0; i < 60; ++i) {
        world.Step();
        world.Settle();
        if (i > 3) EXPECT_GE(replay.Time(), 0.29);
        // The end is noticed once a frame and only after it has been reached, so the clock may be
        // a little past 0.6.
        EXPECT_LE(replay.Time(), 0.65);
    }
    EXPECT_GE(loops, 2);

    for (double moment : {0.8, 0.85, 0.1}) {
        auto shown = replay.ShowAt(moment);
        ASSERT_TRUE(Comes([&] { return shown.Ready(); }));
        // A picture lasts 0.1 seconds, and the clock stands at the beginning of the one shown:
        // 0.85 gives floor(8.5) / 10 = 0.8. The 1e-6 makes up for products that come out a hair
        // too small. All three moments lie outside the trim, which binds only playing.
        EXPECT_NEAR(replay.Time(), std::floor(moment * 10 + 1e-6) / 10, 0.001);
        EXPECT_FALSE(replay.IsPlaying());
    }
    // Who asks for another moment gets that one.
    auto first = replay.ShowAt(0.2);
    auto second = replay.ShowAt(0.5);
    ASSERT_TRUE(Comes([&] { return first.Ready() && second.Ready(); }));
    EXPECT_FALSE(first.Get());
    EXPECT_TRUE(second.Get());

    auto broken = replay.Open(world.Folder() / "none.mp4");
    ASSERT_TRUE(Comes([&] { return broken.Ready(); }));
    EXPECT_FALSE(broken.Get());
}

TEST_F(ReplaysTest, APhotoGetsTime) {
    auto& replay = world.Create("Replay").Add<StillReplay>();
    replay.duration = 2;
    replay.trim = {0.5, 1};
    double shown = -1;
    replay.shown.Add(engine::Always(), [&](double second) { shown = second; });
    replay.ShowAt(0.5);
    world.Run(0.2);
    EXPECT_EQ(shown, 0.5);
    replay.Play();
    world.Run(0.7);
    // 0.5 + 0.7 is 1.2, which is 0.2 past the end at 1, so the clock is at 0.5 + 0.2.
    EXPECT_NEAR(shown, 0.7, 0.02);
    // Its part has changed since.
    replay.ShowAt(0.1);
    replay.Play();
    world.Step();
    // 0.1 lies before the part, so the first step leads to its beginning.
    EXPECT_EQ(shown, 0.5);
}

TEST_F(ReplaysTest, OnlyWhoHoldsAClockMovesIt) {
    using Hold = IReplay::Hold;
    auto& clock = world.Create("Replay").Add<StillReplay>();
    clock.duration = 10;
    auto begin = [&](double at) {
        clock.ShowAt(at);
        clock.Play();
    };
    begin(4);
    {
        Hold work(clock);
        EXPECT_FALSE(work.Waiting());
        EXPECT_TRUE(work.ShowAt(7).Get());
        clock.Play();
        world.Run(0.5);
        EXPECT_EQ(clock.Time(), 7);
        Hold next(clock);
        EXPECT_TRUE(next.Waiting()) << "one after the other";
        EXPECT_FALSE(next.ShowAt(1).Get());
    }
    // `next` goes first and leaves `work` in the list; only the end of `work` brings the clock
    // back from 7 to 4.
    EXPECT_EQ(clock.Time(), 4) << "as before";
    EXPECT_TRUE(clock.IsPlaying());

    std::optional<engine::Answer<>> wished;
    {
        Hold work(clock);
        work.ShowAt(7);
        wished = clock.ShowAt(2);
        // The promise is kept in `wish_` and can't be answered before the hold ends.
        EXPECT_FALSE(wished->Ready());
    }
    world.Step();
    EXPECT_TRUE(wished->Ready() && wished->Get());
    EXPECT_EQ(clock.Time(), 2);
    EXPECT_FALSE(clock.IsPlaying()) << "as was wished";

    begin(4);
    std::optional<Hold> finger(std::in_place, clock, Hold::By::Finger);
    finger->ShowAt(5);
    {
        Hold work(clock);
        EXPECT_FALSE(work.Waiting()) << "a finger gives way";
        work.ShowAt(8);
        // The finger gets an error, but 6 is noted as the time to go to afterwards.
        EXPECT_FALSE(finger->ShowAt(6).Get());
        finger.reset();
        // The finger is no longer in the list, so its end doesn't move the clock.
        EXPECT_EQ(clock.Time(), 8);
    }
    EXPECT_EQ(clock.Time(), 6) << "where it was dragged";
    // It played before the finger came, and that was noted when the first hold began.
    EXPECT_TRUE(clock.IsPlaying());
}

}  // namespace
}  // namespace KIVRA
