#include <gtest/gtest.h>

#include <cmath>

#include "engine/assets/AssetFormat.h"
#include "engine/audio/SoundSource.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

std::vector<float> Tone(double seconds, int rate) {
    std::vector<float> samples;
    for (int i = 0; i < int(seconds * rate); ++i)
        samples.push_back(0.5F * std::sin(float(i) * 0.05F));
    return samples;
}

/// The loudest sample of either side since the last question.
class Ears {
public:
    Vector2 Loudest() { return std::exchange(loudest_, {}); }
    size_t heard = 0;

private:
    Vector2 loudest_;
    SoundTap tap_{[this](std::span<const float> block) {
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
    EXPECT_EQ(ears.heard, 48000U);
    EXPECT_EQ(ears.Loudest(), Vector2(0, 0));
    source.Play();
    world.Run(0.5);
    EXPECT_GT(ears.Loudest().x, 0.25F);
    EXPECT_NEAR(source.Position(), 0.5, 0.03);
    source.volume = 0.1F;
    world.Run(0.1);
    ears.Loudest();
    world.Run(0.1);
    EXPECT_LT(ears.Loudest().x, 0.1F);
    world.Run(0.6);
    EXPECT_FALSE(source.Playing());
}

TEST(Sound, SomethingAtTheRightIsHeardAtTheRightAndFarOffNotAtAll) {
    TestWorld world;
    Ears ears;
    world.Create("Head").Add<SoundListener>();
    auto& bird = world.Create("Bird");
    bird.SetPosition({3, 0, 0});
    auto& source = bird.Add<SoundSource>([](SoundSource& each) {
        each.clip = Make<SoundClip>(Tone(1, 48000), 1, 48000);
        each.loops = true;
        each.spatial = 1;
        each.farthest = 20;
        each.playsAtOnce = true;
    });
    world.Run(0.3);
    Vector2 near = ears.Loudest();
    EXPECT_GT(near.y, near.x * 1.5F);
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
    auto opened = SoundClip::Open(AssetFormat::Find("x.wav")->write(*song));
    ASSERT_TRUE(opened);
    EXPECT_NEAR((*opened)->Length(), 20, 0.01);
    auto& source = world.Create("Radio").Add<SoundSource>();
    source.clip = *opened;
    source.Play();
    world.Run(3);
    EXPECT_NEAR(source.Position(), 3, 0.1);
    source.SetPosition(18);
    world.Run(1);
    EXPECT_GT(ears.Loudest().x, 0.25F);
    EXPECT_TRUE(source.Playing());
    world.Run(2);
    EXPECT_FALSE(source.Playing());
    EXPECT_FALSE(SoundClip::Open(std::vector<uint8_t>(1000, 7)));
}

}  // namespace
}  // namespace engine
