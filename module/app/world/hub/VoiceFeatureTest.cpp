/*
 * Checks the microphone button, the muting of speakers and what statistics learn of both. Press()
 * raises the button as the screen would and returns whether the microphone runs afterwards. The
 * room's side is read from the calls the test server received, the statistics from a string that a
 * listener of the test's own writes to. Most checks go through settings and answers of the phone
 * that are in place before the button is pressed.
 */
#include "engine/assets/Resources.h"
#include "engine/audio/Microphone.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world-network/voice/VoiceComms.h"
#include "module/app/world-network/voice/VoiceMute.h"
#include "module/app/world/hub/Voice.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/room/WorldAmplitudeSender.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using VezeZurozu::Net::VoiceMute;
using World::WorldSetting;

class VoiceFeatureTest : public WorldTest {
protected:
    VoiceFeatureTest() {
        WorldSetting::SetVoiceListenEnabled(true);
        world.shell.Answer("checkPermission", "allowed");
    }
    // The setting isn't part of the fixture's world, so a test that switched it off would pass
    // that on to the next.
    ~VoiceFeatureTest() override { WorldSetting::SetVoiceListenEnabled(true); }
    static bool Press() {
        WorldButtonBind::Pressed("Microphone").Raise();
        return engine::Microphone::Running();
    }

    Voice& voice = scene.Add<Voice>();
};

// The third press comes with the microphone off and listening switched off, so it has to stay off.
TEST_F(VoiceFeatureTest, TheMicrophoneIsOnFromOnePressToTheNextUnlessNobodyIsHeard) {
    Begin();
    EXPECT_FALSE(engine::Microphone::Running());
    EXPECT_TRUE(Press());
    EXPECT_TRUE(server.Last(QCommon::VoiceMode).set());
    EXPECT_FALSE(Press());
    EXPECT_FALSE(server.Last(QCommon::VoiceMode).set());
    WorldSetting::SetVoiceListenEnabled(false);
    EXPECT_FALSE(Press());
    EXPECT_FALSE(voice.IsSpeakingEnabled());
}

TEST_F(VoiceFeatureTest, ARoomThatIsEnteredAgainHearsWhetherTheMicrophoneIsOn) {
    Begin();
    auto tellsAnew = [this] {
        // Empties the list of calls, so that the count below covers this entry alone.
        server.Names();
        qwpb::DivisionEvent mine;
        // The event that gives the user his voice number stands for entering again behind a broken
        // line. With the microphone off no VoiceMode may follow, with it on exactly one.
        mine.set_eventtype(qwpb::ET_Mine);
        mine.mutable_myinfo()->set_voiceid(2);
        Push(mine);
        return std::ranges::count(server.Names(), "VoiceMode") == 1;
    };
    EXPECT_FALSE(tellsAnew());
    EXPECT_TRUE(Press());
    EXPECT_TRUE(tellsAnew());
    EXPECT_TRUE(server.Last(QCommon::VoiceMode).set());
}

TEST_F(VoiceFeatureTest, WhoseVoiceThePhoneKeepsIsToldSo) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    // Takes the place of the "allowed" from the constructor.
    world.shell.Answer("checkPermission", "denied");
    Begin();
    EXPECT_FALSE(Press());
    EXPECT_FALSE(voice.IsSpeakingEnabled());
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldSystemPopup>());
}

TEST_F(VoiceFeatureTest, OnlyTheBlockedAreSilentWhileVoicesAreOn) {
    Begin();
    auto speaker = [&](const char* account) -> VoiceMute& {
        auto& object = engine::SceneObject::Create(account, scene);
        object.Add<engine::SoundSource>();
        // The name is set before VoiceMute is added, which has to know whose voice it is about to
        // judge.
        object.Add<VezeZurozu::Net::VoicePlayback>().playerName = account;
        return object.Add<VoiceMute>();
    };
    VoiceMute& ann = speaker("ann");
    VoiceMute& bob = speaker("bob");
    // Turns mute around to heard, Ann first: (true, false) means that Bob alone is silent.
    auto heard = [&] { return std::pair(!ann.mute(), !bob.mute()); };
    EXPECT_EQ(heard(), std::pair(true, true));
    BlockUserRegistry::Add({.userId = "bob"});
    EXPECT_EQ(heard(), std::pair(true, false));
    // Silences Ann as well, though she isn't blocked. Switching back on and unblocking Bob has to
    // bring both back.
    WorldSetting::SetVoiceListenEnabled(false);
    EXPECT_EQ(heard(), std::pair(false, false));
    WorldSetting::SetVoiceListenEnabled(true);
    BlockUserRegistry::Remove("bob");
    EXPECT_EQ(heard(), std::pair(true, true));
}

// --- What statistics learn of it -------------------------------------------------------------------

/// A secret room in which the user may talk to somebody alone.
class SecretRoom : public WorldFeature, public IWorldRoom, public IOneToOne {
public:
    // The secret type is what the statistics below show as "private".
    SecretRoom() { room_.set_type(qwcommonpb::Secret); }
    const qwcommonpb::RoomInfo* roomInfo() const override { return &room_; }
    void ExitRoom(std::function<void()> /*next*/) override {}
    // Takes the partner at once, without asking anybody, so a test can change between common and
    // private talk in one call.
    void Request(const std::string& user) override { partner_ = user; }
    const std::string& Partner() const override { return partner_; }
    void Quit() override { partner_.clear(); }

private:
    qwcommonpb::RoomInfo room_;
    std::string partner_;
};

struct Statistics : IQuveloAnalytics {
    explicit Statistics(std::string& told) : told(told) {}
    void CustomEvent(const std::string& name, const engine::Json& data, AnalyticsType) override {
        // One line for each event, its name followed directly by its data, so that a test can
        // compare the whole report at once.
        told += name + data.Write() + "\n";
    }
    std::string& told;
};

TEST_F(VoiceFeatureTest, StatisticsHearAtTheEndWhetherTheMicrophoneIsOn) {
    std::string told;
    QuveloAnalytics::Add(std::make_unique<Statistics>(told));
    Begin();
    EXPECT_TRUE(Press());
    WorldSetting::SetVoiceListenEnabled(false);
    // Drops the report of the press itself, so that what remains comes from the end.
    told.clear();
    // Ends the room and with it Voice, whose Term() reports. The status is still "on", since
    // switching off listening doesn't switch off the microphone.
    scene.Get<WorldController>()->Destroy();
    EXPECT_EQ(told,
              "quveloworld.voicechat.setting"
              "{\"finalstatus\":\"on\",\"allowtorecord\":\"ALLOWED\"}\n");
}

TEST_F(VoiceFeatureTest, StatisticsHearAtTheEndByWhichWaysTheUserMadeContactOnceEach) {
    std::string told;
    QuveloAnalytics::Add(std::make_unique<Statistics>(told));
    auto& comms = scene.Add<VoiceComms>();
    auto& room = scene.Add<SecretRoom>();
    auto& sender = scene.Add<WorldAmplitudeSender>();
    // Its report at the end would otherwise stand among the lines compared here.
    engine::DestroyNow(voice);
    Begin();
    // The user speaks twice outside of a private talk, which has to give one "normal" line.
    for (const char* user : {"bob", "me", "me"}) comms.playerStartedSpeaking.Raise(user);
    room.Request("bob");
    // With Bob as the partner the same signal counts as "1:1", and so does the chat below.
    comms.playerStartedSpeaking.Raise("me");
    sender.UserChats();
    room.Quit();
    for (const char* view : {"self", "self", "drone"}) sender.CameraShoot(view);
    // Contacts are collected and not sent one by one.
    EXPECT_EQ(told, "");
    scene.Get<WorldController>()->Destroy();
    // Sorted and without repeats: "self" was shot twice and stands once, and "drone" comes before
    // it though it was shot later.
    EXPECT_EQ(told,
              "qw_camera_shoot{\"mode\":\"drone\"}\n"
              "qw_camera_shoot{\"mode\":\"self\"}\n"
              "qw_chat_send{\"roomtype\":\"private\",\"chattype\":\"1:1\"}\n"
              "qw_voice{\"roomtype\":\"private\",\"chattype\":\"1:1\"}\n"
              "qw_voice{\"roomtype\":\"private\",\"chattype\":\"normal\"}\n");
}

}  // namespace
}  // namespace QuveloWorld
