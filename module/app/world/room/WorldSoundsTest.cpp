/*
 * Sets up a world with three sounds, one of the map, one loose and one with a voice playback, and
 * checks which of them are muted as the user comes in, changes settings or meets a Silence. Most
 * checks compare a string that names what is heard. The fixture begins the world without the user,
 * so that each test calls Come itself.
 */
#include "module/app/world/room/WorldSounds.h"

#include "engine/audio/SoundSource.h"
#include "engine/video/VideoPlayer.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world-network/voice/VoiceComms.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/testing/ReadyMap.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using World::WorldSetting;

class WorldSoundsTest : public WorldTest {
protected:
    // The three sounds are declared further down, yet as members they are initialised before this
    // body runs, so it can use their objects.
    WorldSoundsTest() {
        scene.Add<WorldSounds>();
        // Only the music is given to the map. That is what sets it apart from the horn under a
        // Silence with isOfMap.
        scene.Add<ReadyMap>().things = {music.Object()};
        voice.Object().Add<VezeZurozu::Net::VoicePlayback>();
        Begin();
    }
    engine::SoundSource& Make(const char* name) {
        return world.Create(name).Add<engine::SoundSource>();
    }
    /// What is heard of music, horn and voice.
    std::string Heard() {
        // The flags are written in the late frame, so a step has to pass before they tell
        // anything.
        world.Step();
        return std::string(music.muted ? "" : "music ") + (horn.muted ? "" : "horn ") +
               (voice.muted ? "" : "voice");
    }

    engine::SoundSource& music = Make("Music");
    engine::SoundSource& horn = Make("Horn");
    engine::SoundSource& voice = Make("Voice");
};

TEST_F(WorldSoundsTest, TheWorldIsHeardByWhoStandsInItAndWantsTo) {
    // Nobody has come yet, so the registry has no local player and all but the voice is muted.
    EXPECT_EQ(Heard(), "voice");
    Come("me");
    EXPECT_EQ(Heard(), "music horn voice");
    WorldSetting::SetBgmListenEnabled(false);
    EXPECT_EQ(Heard(), "voice");
    // So is what comes later.
    auto& late = Make("Late");
    world.Step();
    EXPECT_TRUE(late.muted);
    WorldSetting::SetBgmListenEnabled(true);
    EXPECT_EQ(Heard(), "music horn voice");
}

TEST_F(WorldSoundsTest, FilmsOnPopupsAreNoneOfTheWorldsMusic) {
    Come("me");
    WorldSetting::SetBgmListenEnabled(false);
    auto& popup = world.Create("Popup");
    popup.Add<WorldBasePopup>();
    auto& film = engine::SceneObject::Create("Film", popup).Add<engine::VideoPlayer>();
    auto& cinema = world.Create("Cinema").Add<engine::VideoPlayer>();
    world.Step();
    // The film lies under the popup and keeps its flag, while the cinema stands in the world and
    // follows the setting.
    EXPECT_FALSE(film.muted);
    EXPECT_TRUE(cinema.muted);
}

TEST_F(WorldSoundsTest, AfterASilenceAllIsHeardThatWasSwitchedOffMeanwhile) {
    Come("me");
    auto& game = world.Create("Game");
    game.Add<Silence>();
    EXPECT_EQ(Heard(), "voice");
    // The music is switched off while muted and is still off when the silence ends. If flags were
    // reset only at that moment, it would come back mute.
    music.Object().SetActive(false);
    // Whatever else the user sets meanwhile.
    WorldSetting::SetVoiceListenEnabled(!WorldSetting::VoiceListenEnabled());
    EXPECT_EQ(Heard(), "voice");
    Destroy(game);
    world.Step();
    music.Object().SetActive(true);
    EXPECT_EQ(Heard(), "music horn voice");

    // In a private talk the partner's things are heard.
    world.Create("Talk").Add<Silence>([](Silence& silence) { silence.isOfMap = true; });
    EXPECT_EQ(Heard(), "horn voice");
}

}  // namespace
}  // namespace QuveloWorld
