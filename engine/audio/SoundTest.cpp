/*
 * Checks playing sources, the mix and film tracks with clips whose samples can be worked out
 * beforehand. Tests of sources build a world, run it for a stated time and judge what a SoundTap
 * was handed in the meantime. Tests of tracks and of the decoder need no source and look at the
 * returned blocks themselves. Levels are compared with room to spare, mostly after a first stretch
 * of sound has been thrown away, so that what was mixed before a change does not count.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <mutex>
#include <thread>

#include "engine/assets/AssetFormat.h"
#include "engine/audio/Decoder.h"
#include "engine/audio/SoundContent.h"
#include "engine/audio/SoundSource.h"
#include "engine/audio/Tracks.h"
#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "engine/testing/TestWorld.h"
#include "engine/world/World.h"

namespace engine {
namespace {

// A sine with a peak of 0.5 that moves on 0.05 radians a sample whatever the rate, so the pitch
// follows the rate: about 175 Hz at 22050.
std::vector<float> Tone(double seconds, int rate) {
    std::vector<float> samples;
    for (int i = 0; i < int(seconds * rate); ++i)
        samples.push_back(0.5F * std::sin(float(i) * 0.05F));
    return samples;
}

/// The loudest sample of either side since the last question.
class Ears {
public:
    // Asking also resets the peak, so tests call it and ignore the result to forget what was heard
    // so far.
    Vector2 Loudest() {
        std::scoped_lock lock(mutex_);
        return std::exchange(loudest_, {});
    }
    size_t heard = 0;

private:
    // The mix may call the tap from a thread of its own. The tap is declared last, so that it is
    // made after the lock and the peak that it uses and is gone before them.
    std::mutex mutex_;
    Vector2 loudest_;
    SoundTap tap_{[this](std::span<const float> block) {
        std::scoped_lock lock(mutex_);
        // Blocks hold left and right by turns, so this counts pairs, and even places go to x, odd
        // ones to y.
        heard += block.size() / 2;
        for (size_t i = 0; i < block.size(); ++i) {
            float& side = loudest_[int(i % 2)];
            side = std::max(side, std::abs(block[i]));
        }
    }};
};

TEST(Sound, TheMixHoldsWhatPlaysWhileTimePasses) {
    TestWorld world;
    Ears ears;
    auto& source = world.Create("Radio").Add<SoundSource>();
    source.clip = Make<SoundClip>(Tone(1, 22050), 1, 22050);
    world.Run(1);
    // The mix goes on while nothing plays: one second gives 48000 pairs of silence.
    EXPECT_EQ(ears.heard, 48000U);
    EXPECT_EQ(ears.Loudest(), Vector2(0, 0));
    source.Play();
    world.Run(0.5);
    EXPECT_GT(ears.Loudest().x, 0.25F);
    EXPECT_NEAR(source.Position(), 0.5, 0.03);
    // The way through seconds and back must give the very same sample, which takes rounding, as a
    // division may end slightly below the whole number.
    for (int64_t sample : {12345, 777, 15001}) {
        source.SetPosition(double(sample) / 22050);
        EXPECT_EQ(source.Sample(), sample);
    }
    source.SetPosition(0.5);
    // The tone's peak of 0.5 becomes at most 0.05, well below the limit of 0.1.
    source.volume = 0.1F;
    world.Run(0.1);
    ears.Loudest();
    world.Run(0.1);
    EXPECT_LT(ears.Loudest().x, 0.1F);
    // From 0.5 on, 0.8 seconds have passed by now, which is more than the rest of the clip.
    world.Run(0.6);
    EXPECT_FALSE(source.Playing());
}

/// Both sides grow by 0.025 a second, so that a block tells its place in the file.
Shared<SoundClip> LongRamp(double seconds) {
    std::vector<float> samples;
    // Second 16 has the value 0.4, second 40 would have 1, so a ramp must not be longer than that
    // to stay within full level.
    for (int i = 0; i < int(seconds * 8000); ++i)
        samples.insert(samples.end(), 2, float(i) / 8000 * 0.025F);
    SoundClip ramp(std::move(samples), 2, 8000);
    return *SoundClip::Open(AssetFormat::Find("x.wav")->write(ramp));
}

/// Films are mixed from clips that nobody hears, block after block.
TEST(Sound, TracksAreMixedAsTheirTimesSay) {
    TestWorld world;
    // Four pairs at 10 a second: each lasts 0.1 seconds, and its value names its place.
    auto clip =
        Make<SoundClip>(std::vector<float>{0.1F, 0.1F, 0.2F, 0.2F, 0.3F, 0.3F, 0.4F, 0.4F}, 2, 10);
    auto open = [&](SoundTrack track, int rate) {
        // The same track twice, so that the sum is tested as well: 0.1 is heard as 0.2, which the
        // factor 5 below turns into the digit 1.
        auto opened = TrackMix::Open(std::array{track, track}, rate);
        world.Settle();
        return opened.Get();
    };
    auto mix = [&](SoundTrack track) {
        track.clip = clip;
        auto both = *open(track, 10);
        std::string heard;
        // Ten frames in uneven blocks, so that tracks begin and end inside of blocks as well as at
        // their borders.
        for (size_t frames : {3, 5, 2}) {
            std::vector<float> block = both->Next(frames);
            for (size_t i = 0; i < block.size(); i += 2) {
                EXPECT_EQ(block[i], block[i + 1]);
                heard += std::to_string(std::lround(block[i] * 5));
            }
        }
        return heard;
    };
    EXPECT_EQ(mix({}), "1234000000");
    EXPECT_EQ(mix({.on = 0.3}), "0001234000");
    // Heard in the frames 2 to 6, beginning with the clip's second frame: 2, 3, 4, then 1 and 2
    // from the next round.
    EXPECT_EQ(mix({.on = 0.2, .off = 0.7, .start = 0.1, .loops = true}), "0023412000");
    EXPECT_EQ(mix({.on = 0.4, .volume = 2}), "0000246800");
    // 1.1 seconds into a clip of 0.4 are two whole rounds and 0.3, thus the fourth frame.
    EXPECT_EQ(mix({.start = 1.1, .loops = true}), "4123412341") << "round and round";
    // A live clip can't be read from a beginning, so opening it must give an error.
    EXPECT_FALSE(open({.clip = SoundClip::Live(10)}, 10));
}

// The places 4000 and 4001 are both sides of frame 2000. One channel goes to each side in full,
// not shared out between them.
TEST(Sound, OneChannelIsAsLoudOnBothSides) {
    TestWorld world;
    const SoundTrack track{.clip = Make<SoundClip>(std::vector<float>(8000, 0.25F), 1, 8000)};
    auto opened = TrackMix::Open({&track, 1}, 8000);
    world.Settle();
    std::vector<float> block = (*opened.Get())->Next(4000);
    EXPECT_NEAR(block[4000], 0.25F, 0.001F);
    EXPECT_NEAR(block[4001], 0.25F, 0.001F);
}

/// A part of a long film is as loud and as late as in the film, at whatever rate, and takes no more memory than a short one.
/// Films say what is said in the middle one of six channels.
TEST(Sound, WhatIsSaidInAFilmStaysAsLoud) {
    TestWorld world;
    constexpr int rate = 48000;
    constexpr uint32_t channels = 6;
    std::vector<float> samples(size_t(rate) * channels);
    // The third channel alone has sound. Half of its power on each side means 0.8 times the root
    // of 0.5, about 0.566.
    for (size_t i = 2; i < samples.size(); i += channels) samples[i] = 0.8F;
    // The size given here is far larger than the file, and the decoder has to open it all the
    // same.
    std::string wave = "RIFF\xFF\xFF\xFF\x7FWAVE";
    // Writes the bytes as they lie in memory, so the casts below decide how wide each field is,
    // and the machine must be little-endian as the format is.
    auto add = [&wave](auto value) {
        wave.append(reinterpret_cast<const char*>(&value), sizeof(value));
    };
    const auto size = uint32_t(samples.size() * sizeof(float));
    wave += "fmt ";
    // The 40 bytes are all fields up to "data": 16 of the plain format, 2 for the size of the
    // extension and the 22 of the extension itself.
    add(uint32_t(40));
    add(uint16_t(0xFFFE));
    add(uint16_t(channels));
    add(uint32_t(rate));
    add(uint32_t(rate) * channels * 4);
    add(uint16_t(channels * 4));
    add(uint16_t(32));
    add(uint16_t(22));
    add(uint16_t(32));
    // The mask names six speakers in the order of the channels; the third is the front centre.
    add(uint32_t(0x3F));
    // Floats.
    wave += std::string("\x03\0\0\0\0\0\x10\0\x80\0\0\xAA\0\x38\x9B\x71", 16);
    wave += "data";
    add(size);
    wave.append(reinterpret_cast<const char*>(samples.data()), size);
    auto decoder =
        Decoder::Open(std::make_shared<const std::vector<uint8_t>>(wave.begin(), wave.end()));
    ASSERT_TRUE(decoder) << decoder.Error().text;
    // Half of its power on each side.
    for (float heard : (*decoder)->ReadFloats(100)) EXPECT_NEAR(heard, 0.566F, 0.01F);
}

TEST(Sound, ATrackIsReadFromWhereItBegins) {
    TestWorld world;
    auto file = world.Folder() / "ramp.wav";
    ASSERT_TRUE(Files::Write(file, AssetFormat::Find("x.wav")->write(*LongRamp(40))));
    auto clip = SoundClip::Open(file);
    world.Settle();
    ASSERT_TRUE(clip.Get());
    // The clip holds no samples, so what follows has to come from the file.
    EXPECT_TRUE((*clip.Get())->Inside()->samples.empty());
    const SoundTrack track{.clip = *clip.Get(), .start = 30};
    auto opened = TrackMix::Open({&track, 1}, 16000);
    world.Settle();
    ASSERT_TRUE(opened.Get());
    for (int second = 30; second < 40; ++second) {
        // Place 16000 is the left side of frame 8000, the middle of the second: for second 30 that
        // is 30.5 times 0.025, or 0.7625. The film runs at twice the clip's rate, so a mistake in
        // resampling would show as drift.
        std::vector<float> block = (*opened.Get())->Next(16000);
        EXPECT_NEAR(block[16000], (float(second) + 0.5F) * 0.025F, 0.001F) << second;
    }
    EXPECT_EQ((*opened.Get())->Next(16000).back(), 0) << "it is over";
    Files::Delete(file);
    // The clip is still held, but a new mix opens the file again and must report that it is gone.
    auto missing = TrackMix::Open({&track, 1}, 16000);
    world.Settle();
    EXPECT_FALSE(missing.Get());
}

/// Outside of tests the mix has a thread of its own, and may have speakers.
TEST(Sound, ASongPlaysInRealTimeAlsoWithoutASoundCard) {
    detail::Clocks::Restart();
    World world({.draws = false});
    Mix::OpenSpeakers();
    Ears ears;
    auto& source = SceneObject::Create("Radio").Add<SoundSource>();
    source.clip = LongRamp(20.1);
    // At second 16 the ramp has reached 0.4, above the 0.3 asked for at the end.
    source.SetPosition(16);
    source.Play();
    // At least 0.3 seconds of real time. The bounds below leave room for a late start and for a
    // slow machine.
    for (int i = 0; i < 30; ++i) {
        world.Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_GT(source.Position(), 16.1);
    EXPECT_LT(source.Position(), 17);
    DestroyNow(source.Object());
    EXPECT_GT(ears.Loudest().x, 0.3F);
}

TEST(Sound, SomethingAtTheRightIsHeardAtTheRightAndFarOffNotAtAll) {
    TestWorld world;
    Ears ears;
    world.Create("Head").Add<SoundListener>();
    auto& bird = world.Create("Bird");
    bird.SetPosition({3, 0, 0});
    // Set before the source starts, since playsAtOnce stands in for a call of Play.
    auto& source = bird.Add<SoundSource>([](SoundSource& each) {
        each.clip = Make<SoundClip>(Tone(1, 48000), 1, 48000);
        each.loops = true;
        each.spatial = 1;
        each.farthest = 20;
        each.playsAtOnce = true;
    });
    world.Run(0.3);
    Vector2 near = ears.Loudest();
    // The right side must be clearly louder, yet the left one must still get at least a fifth of
    // it.
    EXPECT_GT(near.y, near.x * 1.5F);
    EXPECT_GT(near.x, near.y * 0.2F) << "in one ear alone";
    // 30 is beyond the farthest distance of 20. The first 0.2 seconds after the move are not
    // judged.
    bird.SetPosition({30, 0, 0});
    world.Run(0.2);
    ears.Loudest();
    world.Run(0.2);
    EXPECT_LT(ears.Loudest().y, 0.01F);
    bird.SetActive(false);
    EXPECT_FALSE(source.Playing());
}

TEST(Sound, ALongFileIsReadWhileItPlays) {
    TestWorld world;
    Ears ears;
    auto song = Make<SoundClip>(Tone(20, 8000), 1, 8000);
    std::vector<uint8_t> file = AssetFormat::Find("x.wav")->write(*song);
    auto opened = SoundClip::Open(file);
    ASSERT_TRUE(opened);
    EXPECT_NEAR((*opened)->Length(), 20, 0.01);
    // Writing a clip that was opened from a file must give the same bytes again.
    EXPECT_EQ(AssetFormat::Find("x.wav")->write(**opened), file);
    auto& source = world.Create("Radio").Add<SoundSource>();
    source.clip = *opened;
    source.Play();
    world.Run(3);
    EXPECT_NEAR(source.Position(), 3, 0.1);
    // One second later it is at 19 and still plays; two more lead past the end at 20.
    source.SetPosition(18);
    world.Run(1);
    EXPECT_GT(ears.Loudest().x, 0.25F);
    EXPECT_TRUE(source.Playing());
    world.Run(2);
    EXPECT_FALSE(source.Playing());
    EXPECT_FALSE(SoundClip::Open(std::vector<uint8_t>(1000, 7)));
    file[22] = 200;  // channels
    EXPECT_FALSE(SoundClip::Open(file));
}

TEST(Sound, ALongFileIsHeardWhereItIsSaidToPlay) {
    TestWorld world;
    Ears ears;
    auto& source = world.Create("Radio").Add<SoundSource>();
    source.clip = LongRamp(20.1);
    source.loops = true;
    source.SetPosition(18.123);
    EXPECT_NEAR(source.Position(), 18.123, 0.001);
    source.Play();
    // Where it is, and how long until the next look; the end of the file lies between.
    const std::pair<double, double> places[] = {
        {18.123, 1.377}, {19.5, 1.3}, {0.7, 5.2}, {5.9, 0.2}};
    // Each round runs for exactly its wait: 19.5 and 1.3 make 20.8, which is 0.7 in the next round
    // of a clip of 20.1 seconds.
    for (auto [at, wait] : places) {
        SCOPED_TRACE(at);
        EXPECT_NEAR(source.Position(), at, 0.03);
        world.Run(0.1);
        ears.Loudest();
        world.Run(0.1);
        // The ramp rises, so the loudest sample is the latest one and tells the place that is
        // really heard. The tolerance of 0.002 is 0.08 seconds.
        EXPECT_NEAR(ears.Loudest().x, source.Position() * 0.025, 0.002);
        world.Run(wait - 0.2);
    }
    source.SetPosition(NAN);
    EXPECT_NEAR(source.Position(), 0, 0.001);
    // Too late a position is held a hundredth of a second before the end and does not wrap, even
    // though the source loops.
    source.SetPosition(99);
    EXPECT_NEAR(source.Position(), 20.09, 0.001);
}

TEST(Sound, WhatPlaysOnceFollowsItsSourceAndEndsWithIt) {
    TestWorld world;
    Ears ears;
    auto& radio = world.Create("Radio");
    auto& source = radio.Add<SoundSource>();
    auto tone = Make<SoundClip>(Tone(5, 48000), 1, 48000);
    // The five calls take one second in all, so silence can't come from the tone's end at 5
    // seconds.
    auto heard = [&] {
        world.Run(0.1);
        ears.Loudest();
        world.Run(0.1);
        return ears.Loudest().x > 0.1F;
    };
    source.PlayOnce(tone);
    EXPECT_TRUE(heard());
    // Muting silences what plays once without ending it: it is heard again afterwards.
    source.muted = true;
    EXPECT_FALSE(heard());
    source.muted = false;
    EXPECT_TRUE(heard());
    radio.SetActive(false);
    EXPECT_FALSE(heard());
    // Belongs to no source, so it outlives the radio. Without a listener, sounds are heard from
    // the middle of the world, which is where it plays.
    SoundSource::PlayAt(tone, {});
    DestroyNow(radio);
    EXPECT_TRUE(heard());
}

TEST(Sound, TheRateChangesWhileSomethingPlays) {
    TestWorld world;
    Ears ears;
    auto& source = world.Create("Radio").Add<SoundSource>();
    source.clip = Make<SoundClip>(Tone(5, 22050), 1, 22050);
    source.Play();
    world.Run(1);
    // The pairs per second change, but the position must go on in seconds, from 1 to 2. A refused
    // rate leaves the present one in force.
    Mix::SetRate(44100);
    ears.heard = 0;
    ears.Loudest();
    world.Run(1);
    EXPECT_NEAR(double(ears.heard), 44100, 2);
    EXPECT_GT(ears.Loudest().x, 0.25F);
    EXPECT_NEAR(source.Position(), 2, 0.05);
    EXPECT_THROW(Mix::SetRate(1), std::invalid_argument);
    EXPECT_EQ(Mix::Rate(), 44100);
}

TEST(Sound, ALiveOneSoundsAsItIsFed) {
    TestWorld world;
    Ears ears;
    auto& voice = world.Create("Voice").Add<SoundSource>();
    voice.clip = SoundClip::Live(16000);
    voice.Play();
    world.Run(0.2);
    EXPECT_EQ(ears.Loudest().x, 0);
    std::vector<float> word = Tone(0.1, 16000);
    for (int round = 0; round < 3; ++round) {
        // 320 samples at 16000 are 20 milliseconds, just what the next run uses up, so the word is
        // fed as fast as it is heard.
        for (size_t at = 0; at < word.size(); at += 320) {
            voice.clip->Feed(std::span(word).subspan(at, 320));
            world.Run(0.02);
        }
        EXPECT_GT(ears.Loudest().x, 0.25F) << round;
        // What is still buffered may sound on for a moment; after that there must be full silence,
        // and the next round has to start again from it.
        world.Run(0.2);
        ears.Loudest();
        world.Run(0.2);
        EXPECT_EQ(ears.Loudest().x, 0) << round;
    }
    EXPECT_TRUE(voice.Playing());
}

TEST(Sound, ALiveOneThatRunsDryDoesNotClick) {
    TestWorld world;
    float before = 0;
    float jump = 0;
    float loudest = 0;
    SoundTap tap([&](std::span<const float> block) {
        for (size_t i = 0; i < block.size(); i += Mix::channels) {
            // The last sample is kept outside of the function, so a jump between two blocks counts
            // too. The left side is enough here.
            jump = std::max(jump, std::abs(block[i] - std::exchange(before, block[i])));
            loudest = std::max(loudest, std::abs(block[i]));
        }
    });
    auto& voice = world.Create("Voice").Add<SoundSource>();
    voice.clip = SoundClip::Live(16000);
    voice.Play();
    // A low voice, of which each fifth piece comes too late for a slow device.
    std::vector<float> piece(320);
    int spoken = 0;
    // Four rounds bring 60 milliseconds of sound for 50 of time, the fifth brings none: 240 for
    // 250, so it runs dry again and again.
    for (int round = 0; round < 40; ++round) {
        for (int i = 0; i < (round % 5 == 4 ? 0 : 3); ++i) {
            // The cosine begins at its peak, so an unsoftened start would jump by 0.5. The voice
            // itself moves less than 0.01 a sample at 48000.
            for (float& sample : piece) sample = 0.5F * std::cos(float(spoken++) * 0.05F);
            voice.clip->Feed(piece);
        }
        world.Run(0.05);
    }
    EXPECT_GT(loudest, 0.25F);
    EXPECT_LT(jump, 0.02F);
}

}  // namespace
}  // namespace engine
