/*
 * Shoots short films in a test world and reads the files back to check their pictures, sound and
 * length. A test describes a film; the fixture starts it as a routine, steps the world until the
 * routine has stored its result, and decodes the number that was drawn into each picture. Later
 * tests answer the calls to the Android recorder themselves, so they see what would be sent to the
 * phone. Others check what is left on disk after a failure, a stop, a full disk or a day.
 */
#include "module/KIVRA/recorder/Film.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <sstream>

#include "engine/audio/Decoder.h"
#include "engine/audio/Microphone.h"
#include "engine/base/Files.h"
#include "engine/device/Device.h"
#include "engine/device/StayOn.h"
#include "engine/graphics/Draw.h"
#include "engine/testing/TestWorld.h"
#include "engine/video/Recorder.h"
#include "engine/video/VideoFile.h"
#include "module/KIVRA/recorder/EncoderForAndroid.h"
#include "module/KIVRA/recorder/OldFiles.h"

namespace KIVRA {
namespace {

using Path = std::filesystem::path;

// Holds one film at a time: result and routine belong to the film begun last. Wait is for films
// that end by themselves; a test that steps the time or stops the film itself uses Begin.
class FilmTest : public testing::Test {
protected:
    /// White, but for the square in its middle, which is brighter with each number.
    engine::RenderTarget* Show(int number) {
        // The target is twice as wide as the film of 64 by 64, so only the middle columns 32 to 95
        // should be filmed.
        engine::Image image(128, 64);
        for (size_t i = 0; i < image.pixels.size(); ++i) {
            // Four bytes make a pixel: byte 520 belongs to pixel 130, which is column 2 of the
            // second row.
            size_t column = i / 4 % 128;
            bool isMiddle = column >= 32 && column < 96 && i % 4 != 3;
            // The number times ten must fit a byte, so 25 is the highest that can be told apart; 0
            // gives a black square. Alpha stays 255 everywhere.
            image.pixels[i] = isMiddle ? uint8_t(number * 10) : 255;
        }
        engine::Texture texture(std::move(image));
        engine::Draw::Blit(texture, picture);
        return &picture;
    }
    void Begin(Film film) {
        // Tests give a name relative to the world's folder, which keeps their files apart from
        // others.
        film.file = world.Folder() / film.file;
        film.width = film.height = 64;
        film.frameRate = 10;
        // Must come before the start: a result left by the former film would end the next wait at
        // once.
        result.reset();
        routine = engine::Dispatcher::Start(Run(std::move(film)));
    }
    engine::Result<Path> Wait(Film film) {
        Begin(std::move(film));
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return result.has_value();
        }));
        return *result;
    }
    // The result goes into the fixture, not into a local of Begin, because the routine goes on
    // long after Begin has returned.
    engine::Routine Run(Film film) { result = co_await Shoot(std::move(film)); }

    /// When each picture shows, and its number at the left edge.
    static std::string Pictures(const Path& file) {
        auto video = engine::VideoFile::Open(file);
        if (!video) return video.Error().text;
        std::ostringstream list;
        while (auto frame = (*video)->Next(true)) {
            // In a picture of 64 by 64 this is byte 8192 + 8, the third pixel of row 32. If the
            // wide picture were squeezed instead of cropped, white would be there and the number
            // would read 26.
            size_t at = frame->image.pixels.size() / 2 + 8;
            // Rounding to hundredths of a second and to whole tens of brightness absorbs what
            // encoding changes: 0.0999 becomes 0.1, and a brightness of 33 still reads as 3.
            list << std::round(frame->time * 100) / 100 << ":"
                 << std::lround(frame->image.pixels[at] / 10.0) << " ";
        }
        return list.str();
    }

    // Declared first, so it is built before the render target and the routine and destroyed after
    // them.
    engine::TestWorld world;
    engine::RenderTarget picture{128, 64};
    std::optional<engine::Result<Path>> result;
    engine::RoutineHandle routine;
};

/// Each picture takes as long as it takes; none is missing.
TEST_F(FilmTest, MomentsBecomeAFilmWithItsTracks) {
    // One second of a constant 0.5 in one channel. It starts at 0.2 in a film of half a second, so
    // its end is cut off.
    auto song = engine::Make<engine::SoundClip>(std::vector<float>(48000, 0.5F), 1, 48000);
    int now = 0;
    std::vector<float> told;
    auto film = Wait({.picture = [&] { return Show(now); },
                      .showAt =
                          [&](double second) {
                              // Second 0.3 gives the number 4. The picture reads it afterwards, so
                              // the expected list holds only if showAt runs before the picture of
                              // the same moment is taken.
                              now = int(std::lround(second * 10)) + 1;
                              world.Create("Slow");
                              return engine::Answer<>(engine::Nothing());
                          },
                      .tracks = {{.clip = song, .on = 0.2}},
                      .file = "a.mp4",
                      .seconds = 0.5,
                      .progress = [&](float share) { told.push_back(share); }});
    ASSERT_TRUE(film) << film.Error().text;
    // Half a second at ten pictures a second gives five, each with its own time and number.
    EXPECT_EQ(Pictures(*film), "0:1 0.1:2 0.2:3 0.3:4 0.4:5 ");
    EXPECT_EQ(told.back(), 1);
    auto bytes = std::make_shared<const std::vector<uint8_t>>(*engine::Files::Read(*film));
    auto sound = engine::Decoder::Open(bytes);
    ASSERT_TRUE(sound);
    // The decoded sound has 96000 floats a second, over all channels, so an index divided by 96000
    // is a time.
    auto heard = (*sound)->ReadFloats(96000);
    EXPECT_NEAR(double(heard.size()) / 96000, 0.5, 0.05);
    // Index 9600 is 0.1 seconds, before the track starts; 0.35 below is well inside it.
    EXPECT_LT(std::abs(heard[9600]), 0.05F);
    EXPECT_GT(heard[size_t(96000 * 0.35)], 0.2F);
}

TEST_F(FilmTest, WhatPlaysIsFilmedUntilItEnds) {
    int shown = 0;
    // The fifth call answers null, which ends a film that has no length of its own. The four
    // pictures before it are kept.
    auto film = Wait({.picture = [&] { return ++shown > 4 ? nullptr : Show(shown); },
                      .file = "a.mp4",
                      .sound = Film::Sound::Mix});
    ASSERT_TRUE(film) << film.Error().text;
    EXPECT_EQ(Pictures(*film), "0:1 0.1:2 0.2:3 0.3:4 ");
    film = Wait({.picture = [&] { return Show(7); }, .file = "b.gif", .seconds = 0.3});
    ASSERT_TRUE(film);
    // The extension of the file chooses the format, so the text is checked for the GIF signature
    // rather than the name.
    EXPECT_TRUE(engine::Files::ReadText(*film)->starts_with("GIF"));
}

TEST_F(FilmTest, WhatIsSaidKeepsItsMoment) {
    Begin({.picture = [&] { return Show(1); },
           .file = "said.mp4",
           .seconds = 1.5,
           .sound = Film::Sound::Microphone});
    world.Run(1);
    // The loud samples arrive after a second of filming; were they put at the start of the sound
    // track, they would be found near 0.
    engine::Microphone::Hear(std::vector<float>(9600, 0.5F));
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return result.has_value();
    }));
    ASSERT_TRUE(*result);
    auto bytes = std::make_shared<const std::vector<uint8_t>>(*engine::Files::Read(**result));
    auto heard = (*engine::Decoder::Open(bytes))->ReadFloats(96000 * 2);
    // If nothing is loud, this is the end of the sound, about 1.5 seconds, and the check below
    // fails as it should.
    auto first = std::ranges::find_if(heard, [](float sample) { return sample > 0.2F; });
    EXPECT_NEAR(double(first - heard.begin()) / 96000, 0.9, 0.2);
}

/// Also when the frame in which it ends comes late.
TEST_F(FilmTest, NoFilmIsLongerThanItMayBe) {
    Begin({.picture = [&] { return Show(1); },
           .file = "late.mp4",
           .seconds = 1,
           .sound = Film::Sound::Mix});
    world.Run(0.95);
    // Jumps from 0.95 to 1.75 seconds in a single frame, far past the end. Neither pictures nor
    // sound may fill the extra 0.75 seconds.
    world.Step(0.8);
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return result.has_value();
    }));
    ASSERT_TRUE(*result);
    // One picture lasts 0.1 seconds, so the film may be less than one picture too long.
    EXPECT_LT((*engine::VideoFile::Open(**result))->Length(), 1.1);
    auto bytes = std::make_shared<const std::vector<uint8_t>>(*engine::Files::Read(**result));
    auto heard = (*engine::Decoder::Open(bytes))->ReadFloats(96000 * 2);
    EXPECT_NEAR(double(heard.size()) / 96000, 1, 0.1);
}

TEST_F(FilmTest, OnlyAWholeFilmLeavesAFile) {
    // Looks only at regular files directly in the world's folder; a directory there doesn't count.
    auto isEmpty = [&] {
        for (const auto& entry : std::filesystem::directory_iterator(world.Folder()))
            if (entry.is_regular_file()) return false;
        return true;
    };
    int moments = 0;
    auto fails = [&](double) {
        // The first two moments succeed and the third fails, so the film breaks off when pictures
        // have already been taken.
        return ++moments < 3 ? engine::Answer<>(engine::Nothing())
                             : engine::Answer<>(engine::Error{"the medium ended"});
    };
    auto film =
        Wait({.picture = [&] { return Show(1); }, .showAt = fails, .file = "a.mp4", .seconds = 1});
    EXPECT_EQ(film.Error().text, "the medium ended");
    EXPECT_TRUE(isEmpty());
    // The count of moments isn't reset, so here showAt would already fail at its first call.
    EXPECT_FALSE(Wait({.picture = [&] { return Show(1); }, .showAt = fails, .file = "a.mp4"}));
    EXPECT_FALSE(Wait({.picture = [&] { return Show(1); }, .file = "none/a.mp4", .seconds = 1}));

    // Stopped after one of its ten seconds, a film must remove its unfinished file and give up its
    // wish to keep the screen on.
    Begin({.picture = [&] { return Show(1); }, .file = "b.mp4", .seconds = 10});
    world.Run(1);
    EXPECT_TRUE(engine::StayOn::Wished());
    routine.Stop();
    world.Settle();
    EXPECT_TRUE(isEmpty());
    EXPECT_FALSE(engine::StayOn::Wished());
}

/// What plays is kept up to then; of what is drawn for a save nobody waits for the rest.
TEST_F(FilmTest, AFullPhoneEndsAFilmAtOnce) {
    // The reserve is shared by all recorders in the process, so it has to be put back for the
    // tests that follow.
    const uintmax_t reserve = engine::Recorder::reserve;
    int shown = 0;
    bool isTold = false;
    auto picture = [&] {
        // No disk has this much room, so from the fifth picture on it counts as full.
        if (++shown == 5) engine::Recorder::reserve = UINTMAX_MAX;
        return Show(1);
    };
    auto live = Wait({.picture = picture, .file = "live.mp4", .seconds = 10, .onFull = [&isTold] {
                          isTold = true;
                      }});
    ASSERT_TRUE(live) << live.Error().text;
    EXPECT_TRUE(isTold);
    // Five pictures at ten a second are about half a second, far from the ten that were asked for.
    EXPECT_NEAR((*engine::VideoFile::Open(*live))->Length(), 0.5, 0.2);

    engine::Recorder::reserve = reserve;
    // The same picture function serves again, so its count must start anew for the disk to fill at
    // the fifth picture.
    shown = 0;
    auto showAt = [](double) { return engine::Answer<>(engine::Nothing()); };
    EXPECT_FALSE(Wait({.picture = picture, .showAt = showAt, .file = "drawn.mp4", .seconds = 10}));
    // Ten seconds would need 100 pictures; a film that ends at once asks for only a few more than
    // five.
    EXPECT_LT(shown, 15);
    EXPECT_FALSE(engine::Files::Exists(world.Folder() / "drawn.mp4"));
    engine::Recorder::reserve = reserve;
}

TEST_F(FilmTest, APictureOnItsWayBecomesAFile) {
    auto made = Develop(engine::Image(4, 3), CreateTempFilePath(FileKind::JPG));
    world.Settle();
    ASSERT_TRUE(made.Get()) << made.Get().Error().text;
    EXPECT_EQ(made.Get()->extension(), ".jpg");
    auto photo = engine::DecodeImage(*engine::Files::Read(*made.Get()));
    EXPECT_EQ(photo->width, 4);
    // JPEG has no transparency, so pixels that were never painted must come out almost white.
    EXPECT_GT(photo->pixels[0], 250) << "nothing was there";
    auto nothing = Develop({}, CreateTempFilePath(FileKind::PNG));
    world.Settle();
    EXPECT_FALSE(nothing.Get());
}

TEST_F(FilmTest, WhatIsOnItsWayStaysForADay) {
    const Path cache = engine::Files::In(engine::Folder::Cache);
    const std::vector folders{TempFolder(), cache / "shared", cache / "recordings"};
    // The time is set after writing, because writing would make the file new again.
    auto put = [](const Path& file, int hours) {
        ASSERT_TRUE(engine::Files::Write(file, "x"));
        auto now = std::filesystem::file_time_type::clock::now();
        std::filesystem::last_write_time(file, now - std::chrono::hours(hours));
    };
    for (const Path& folder : folders) {
        // The ages lie an hour on either side of the limit of 24 hours.
        put(folder / "old", 25);
        put(folder / "new", 23);
    }
    // Sweeps, then answers in how many folders the old file is still there, from 0 to 3. The new
    // files must survive every sweep.
    auto left = [this, folders] {
        DeleteOldFiles();
        world.Settle();
        int count = 0;
        for (const Path& folder : folders) {
            EXPECT_TRUE(engine::Files::Exists(folder / "new"));
            count += engine::Files::Exists(folder / "old");
        }
        return count;
    };
    EXPECT_EQ(left(), 0);
    // The sweep above has just run, so the next call does nothing and this file stays.
    put(TempFolder() / "old", 25);
    EXPECT_EQ(left(), 1) << "once a day";
    // Only the engine's clock moves on by a day. Files are dated by the file clock, so the new
    // ones remain 23 hours old and stay.
    world.Away(24 * 60 * 60);
    EXPECT_EQ(left(), 0);
}

TEST(EncoderForAndroid, ColoursComeAsThePhoneTakesThem) {
    // Red above, blue below.
    engine::Image frame(4, 4);
    // A row has 16 bytes, so bytes below 32 are the first two rows, which get blue. They are the
    // lower ones, since images start at the bottom.
    for (size_t i = 0; i < frame.pixels.size(); i += 4) frame.pixels[i + (i < 32 ? 2 : 0)] = 255;
    using Encoder = Quvelo::VideoRecorder::EncoderForAndroid;
    auto planes = Encoder::ToYUV420(frame, true);
    auto pairs = Encoder::ToYUV420(frame, false);
    // 16 bytes of brightness, one for each pixel, and 4 each for blue and red, one for each square
    // of two by two pixels.
    ASSERT_EQ(planes.size(), 24U);
    ASSERT_EQ(pairs.size(), 24U);
    // Red is brighter than blue, so the first byte belongs to the upper row: the conversion turns
    // the rows upside down.
    EXPECT_GT(planes[0], planes[15]);
    for (size_t i = 0; i < 4; ++i) {
        // Planes keep all blue values before all red ones; pairs alternate them. For i = 1, blue
        // is at 17 and 18, red at 21 and 19.
        EXPECT_EQ(planes[16 + i], pairs[16 + i * 2]) << "blue " << i;
        EXPECT_EQ(planes[20 + i], pairs[17 + i * 2]) << "red " << i;
    }
    EXPECT_GT(planes[18], planes[16]);
}

/// Pictures and sound cross by their addresses, and the shell writes the file.
TEST_F(FilmTest, ThePhonesOwnRecorderFilmsWhatPlays) {
    const std::string recorder = "com.tarnel.kivra.androidrecorder.VideoRecorder.";
    std::vector<uint8_t> light;
    std::string path;
    world.shell.Answer(recorder + "supportsYUV420P", true);
    world.shell.Answer(recorder + "startEncoding", [&path](auto values) {
        path = values[0].template To<std::string>();
        return engine::ShellValue(true);
    });
    world.shell.Answer(recorder + "sendVideoFrame", [&light](auto values) {
        // Full brightness and two quarter planes: 4096 + 1024 + 1024 = 6144 bytes.
        EXPECT_EQ(values[1].template To<int32_t>(), 64 * 64 * 3 / 2);
        auto* planes = reinterpret_cast<const uint8_t*>(values[0].template To<int64_t>());
        // Only an address has crossed, so the brightness is copied before the call returns.
        light = {planes, planes + 64 * 64};
        return engine::ShellValue();
    });
    world.shell.Answer(recorder + "stopEncoding", [&path](auto) {
        // No encoder runs here, so a single byte stands for the file that the phone would have
        // written.
        std::ignore = engine::Files::Write(path, std::vector<uint8_t>{1});
        return engine::ShellValue();
    });
    auto film = Wait({.picture = [&] { return Show(0); }, .file = "live.mp4", .seconds = 0.5});
    ASSERT_TRUE(film) << film.Error().text;
    ASSERT_EQ(light.size(), size_t(64 * 64));
    // Video brightness starts at 16 for black, not at 0, and Show(0) draws a black square.
    EXPECT_NEAR(light[0], 16, 2);
    // What nobody finished leaves no file.
    Begin({.picture = [&] { return Show(0); }, .file = "dropped.mp4"});
    world.Run(0.3);
    routine.Stop();
    routine = {};
    world.Step();
    EXPECT_FALSE(engine::Files::Exists(world.Folder() / "dropped.mp4"));

    // In the background no frame may come any more.
    Begin({.picture = [&] { return Show(0); }, .file = "away.mp4"});
    world.Run(0.3);
    EndFilms();
    // The file must be there before another step, since EndFilms can't rely on a later frame. The
    // routine takes its result only in the step that follows.
    EXPECT_TRUE(engine::Files::Exists(world.Folder() / "away.mp4"));
    world.Step();
    ASSERT_TRUE(result);
    EXPECT_TRUE(*result);

    // A phone that fails is an error, not a film without an end.
    world.shell.Answer(recorder + "tick", [](auto) -> engine::ShellValue {
        throw engine::ShellError("no encoder is left");
    });
    EXPECT_FALSE(Wait({.picture = [&] { return Show(0); }, .file = "fails.mp4"}));
    EXPECT_FALSE(engine::Files::Exists(world.Folder() / "fails.mp4"));
    // A recorder that refuses to start must fail the film too, rather than leave it waiting.
    world.shell.Answer(recorder + "startEncoding", false);
    EXPECT_FALSE(Wait({.picture = [&] { return Show(0); }, .file = "full.mp4"}));
}

TEST_F(FilmTest, WeakPhonesFilmWithOneChannel) {
    engine::Device::Now().graphicsMb = 512;
    const std::string recorder = "com.tarnel.kivra.androidrecorder.VideoRecorder.";
    int32_t channels = 0;
    int32_t heard = 0;
    world.shell.Answer(recorder + "supportsYUV420P", true);
    world.shell.Answer(recorder + "startEncoding", [&](auto values) {
        channels = values[4].template To<int32_t>();
        return engine::ShellValue(true);
    });
    world.shell.Answer(recorder + "sendAudioFrame", [&](auto values) {
        // The size comes in bytes, so 4096 bytes count as 1024 samples.
        heard += values[1].template To<int32_t>() / int32_t(sizeof(float));
        return engine::ShellValue();
    });
    Begin({.picture = [&] { return Show(0); }, .file = "a.mp4", .sound = Film::Sound::Mix});
    world.Run(1);
    EXPECT_EQ(channels, 1);
    // One channel gives about as many samples in a second as the mix rate; two would give twice
    // that and fail.
    EXPECT_NEAR(heard, engine::Mix::Rate(), engine::Mix::Rate() / 10);
    routine.Stop();
}

/// What was said in a world has another rate; a pause isn't filmed.
TEST_F(FilmTest, ThePhoneHearsTheUserAtTheRightRateUntilTheApplicationIsPaused) {
    // Leaves the microphone with a rate of 16000 from an earlier use, which the film must not
    // wrongly pass on as its own.
    engine::Microphone::Start(1, 16000);
    engine::Microphone::Stop();
    const std::string recorder = "com.tarnel.kivra.androidrecorder.VideoRecorder.";
    std::string path;
    int32_t rate = 0;
    int32_t heard = 0;
    world.shell.Answer(recorder + "supportsYUV420P", true);
    world.shell.Answer(recorder + "startEncoding", [&](auto values) {
        path = values[0].template To<std::string>();
        rate = values[5].template To<int32_t>();
        return engine::ShellValue(true);
    });
    world.shell.Answer(recorder + "sendAudioFrame", [&](auto values) {
        heard += values[1].template To<int32_t>() / int32_t(sizeof(float));
        return engine::ShellValue();
    });
    world.shell.Answer(recorder + "stopEncoding", [&](auto) {
        std::ignore = engine::Files::Write(path, std::vector<uint8_t>{1});
        return engine::ShellValue();
    });
    Begin(
        {.picture = [&] { return Show(0); }, .file = "said.mp4", .sound = Film::Sound::Microphone});
    world.Run(1);
    // The rate told to the encoder must be the one the microphone really runs at, or speech would
    // play too fast or too slow.
    EXPECT_EQ(rate, engine::Microphone::Rate());
    EXPECT_NEAR(heard, rate, rate / 3);

    world.Away(600);
    world.Settle();
    ASSERT_TRUE(result);
    EXPECT_TRUE(*result);
    // Ten minutes away would have added 600 times the rate; less than twice the rate shows that
    // the pause was left out.
    EXPECT_LT(heard, 2 * rate);
    EXPECT_FALSE(engine::Microphone::Running());
}

}  // namespace
}  // namespace KIVRA
