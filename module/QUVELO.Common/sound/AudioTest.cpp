/*
 * Runs the music and sound singletons against a bundle of three generated silent clips. The
 * fixture registers the clips before the test world begins; each test then lets the world run
 * until something plays or is loaded, and checks volume, position, history and load counts. Waits
 * are needed because loading and fading take frames.
 */
#include "engine/device/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/content/ContentTest.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/sound/SoundBankData.h"

namespace {

using namespace VezeZurozu::Audio;

/// Ten seconds of silence, as a file.
std::vector<uint8_t> Wave() {
    constexpr uint32_t rate = 8000;
    // One channel of one byte a sample, so ten seconds are 80,000 bytes.
    constexpr uint32_t size = rate * 10;
    std::vector<uint8_t> file;
    auto text = [&file](const char* letters) { file.insert(file.end(), letters, letters + 4); };
    auto number = [&file](uint32_t value, int bytes) {
        // Lowest byte first, as RIFF wants: 8000 is written as 40 1F 00 00 in hexadecimal.
        for (int i = 0; i < bytes; ++i) file.push_back(uint8_t(value >> (8 * i)));
    };
    text("RIFF");
    // Counts the bytes after this field: 36 of headers and the samples, 80,036 in all.
    number(36 + size, 4);
    text("WAVE");
    text("fmt ");
    number(16, 4);
    number(1, 2);
    number(1, 2);
    number(rate, 4);
    number(rate, 4);
    number(1, 2);
    number(8, 2);
    text("data");
    number(size, 4);
    // Samples of eight bits are unsigned, so 128 is the middle and therefore silence.
    file.insert(file.end(), size, 128);
    return file;
}

class AudioTest : public ContentTest {
protected:
    AudioTest() {
        engine::BundleWriter sounds;
        for (std::string name : {"a", "b", "c"}) sounds.Add(name + ".wav", Wave());
        Add("sounds", sounds, "a.wav", "a", "");
        AddKey("sounds", "b.wav", "b", "");
        AddKey("sounds", "c.wav", "c", "");
        Begin();
    }
    bool Plays(const std::string& key) {
        return world.RunUntil([&key] {
            MusicManager& music = MusicManager::instance();
            // With an empty key it is enough that no music is named; nothing has to sound.
            return music.playingMusic() == key && (key.empty() || music.isPlaying());
        });
    }
};

TEST_F(AudioTest, MusicGoesOnWhereItWasInterrupted) {
    MusicManager& music = MusicManager::instance();
    music.SetVolume(0.8F);
    EXPECT_FALSE(music.Resume());
    music.Play("a");
    ASSERT_TRUE(Plays("a"));
    world.Run(3);
    music.Play("b", false, 0.5F);
    ASSERT_TRUE(Plays("b"));
    // Longer than the half second of fading in, so the volume is back at its full 0.8 below.
    world.Run(1);
    EXPECT_EQ(music.Object().Get<engine::SoundSource>()->volume, 0.8F);
    // The position is taken before the fade-out, so that half second isn't counted.
    EXPECT_NEAR(music.HistoryPeek()->trackTime, 3, 0.5);
    EXPECT_TRUE(music.Resume());
    ASSERT_TRUE(Plays("a"));
    EXPECT_NEAR(music.Object().Get<engine::SoundSource>()->Position(), 3, 0.5);
    // What doesn't loop isn't remembered.
    EXPECT_FALSE(music.HistoryPeek());
}

TEST_F(AudioTest, TheLastWishCounts) {
    MusicManager& music = MusicManager::instance();
    music.SetVolume(0.8F);
    music.Play("a", true, 1);
    ASSERT_TRUE(Plays("a"));
    world.Run(0.2);
    music.Stop(1);
    music.Stop(1);
    music.Play("b", true, 1);
    world.Run(0.1);
    // The fade-out of the first music lasts a second and is still under way, so this wish can
    // displace the one for "b" before it is heard.
    music.Play("c", true, 1);
    ASSERT_TRUE(Plays("c"));
    world.Run(2);
    EXPECT_EQ(music.playingMusic(), "c");
    EXPECT_EQ(music.Object().Get<engine::SoundSource>()->volume, 0.8F);
    music.Play("b");
    // "c" still plays, so this call only outdates the loading of "b", whose answer is then
    // ignored.
    music.Play("c");
    world.Run(1);
    EXPECT_EQ(music.playingMusic(), "c");
    music.Play("a");
    // Has to cancel the loading of "a" as well as end "c"; the extra half second below would show
    // a late start.
    music.Stop();
    EXPECT_TRUE(Plays(""));
    world.Run(0.5);
    EXPECT_EQ(music.playingMusic(), "");
}

TEST_F(AudioTest, BanksShareTheirSounds) {
    auto open = [this](std::vector<std::string> names) -> engine::SceneObject& {
        auto bank = engine::Make<SoundBankData>();
        bank->soundNames = std::move(names);
        auto& object = world.Create("Initializer");
        object.Add<AudioInitializer>([&bank](AudioInitializer& made) { made.data = bank; });
        return object;
    };
    SoundManager& sounds = SoundManager::instance();
    auto& first = open({"a", "b"});
    EXPECT_TRUE(world.RunUntil([&sounds] { return sounds.IsLoaded("a") && sounds.IsLoaded("b"); }));
    // By the default release option the sounds are only stashed here, which is why "a" is still
    // loaded until the next bank comes.
    DestroyNow(first);
    EXPECT_TRUE(sounds.IsLoaded("a"));
    open({"b", "c"});
    EXPECT_TRUE(world.RunUntil([&sounds] { return sounds.IsLoaded("c"); }));
    EXPECT_TRUE(sounds.IsLoaded("b"));
    EXPECT_FALSE(sounds.IsLoaded("a"));

    std::vector<std::string> failed;
    sounds.Load(std::vector<std::string>{"a", "none"},
                [&failed](const std::vector<std::string>& keys) { failed = keys; });
    EXPECT_TRUE(world.RunUntil([&failed] { return !failed.empty(); }));
    // "a" was released above and loads anew, so only the unknown key is reported.
    EXPECT_EQ(failed, std::vector<std::string>{"none"});
    EXPECT_FALSE(sounds.IsLoaded("none"));
}

}  // namespace
