/*
 * Makes short films, has the sound cut out of them, and checks the results with and without sound.
 * The cut is asked for through `KIVRA::CutTrack`, while a `PhoneRecorder` answers at the shell, so
 * the whole way between the two is tested.
 */
#include "host/PhoneRecorder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/base/Random.h"
#include "engine/world/World.h"
#include "module/KIVRA/recorder/CutTrack.h"

namespace {

using Path = std::filesystem::path;

/// Two seconds long.
Path MakeFilm(const Path& file, bool sounds) {
    auto film =
        engine::VideoWriter::Open({.file = file, .width = 64, .height = 64, .sound = sounds});
    engine::Image picture(64, 64);
    (*film)->Add(picture, 0);
    (*film)->Add(picture, 2);
    // 96000 samples for each of 2 channels at 48000 a second are two seconds, as long as the
    // pictures.
    if (sounds) (*film)->AddSound(std::vector<float>(96000 * 2, 0.5F), 2, 48000);
    return *(*film)->Finish();
}

TEST(PhoneRecorder, TakesTheSoundOutOfFilms) {
    engine::ShellRecord shell;
    PhoneRecorder phone(shell);
    engine::World world({.shell = &shell, .draws = false});
    // A folder of its own keeps runs at the same time apart.
    const Path folder = Path(testing::TempDir()) / engine::Random::Id();
    std::filesystem::create_directories(folder);
    auto cut = [&](const Path& film) {
        auto answer = KIVRA::CutTrack(film, folder / "track.aac", 0.5, 1.5);
        while (!answer.Ready()) {
            // The answer is awaited while frames go on, with a short sleep so that the loop
            // doesn't take a whole core.
            world.Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return answer.Get();
    };
    auto track = cut(MakeFilm(folder / "film.mp4", true));
    ASSERT_TRUE(track) << track.Error().text;
    EXPECT_GT(std::filesystem::file_size(*track), 1000U);
    // The record of the shell shows that the cut really went this way.
    EXPECT_TRUE(std::ranges::any_of(shell.Entries(), [](const auto& entry) {
        return entry.method == "extractAudioAAC";
    })) << "by the phone";
    EXPECT_EQ(cut(MakeFilm(folder / "silent.mp4", false)).Error().text, "there is no sound");
    std::filesystem::remove_all(folder);
}

}  // namespace
