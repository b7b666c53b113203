#include "engine/audio/Microphone.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world-network/voice/VoiceMute.h"
#include "module/app/world/hub/Voice.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using VezeZurozu::Net::VoiceMute;
using World::WorldSetting;

class VoiceFeatureTest : public WorldTest {
protected:
    VoiceFeatureTest() { WorldSetting::SetVoiceListenEnabled(true); }
    ~VoiceFeatureTest() override { WorldSetting::SetVoiceListenEnabled(true); }
    static bool Press() {
        WorldButtonBind::Pressed("Microphone").Raise();
        return engine::Microphone::Running();
    }

    Voice& voice = scene.Add<Voice>();
};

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

TEST_F(VoiceFeatureTest, OnlyTheBlockedAreSilentWhileVoicesAreOn) {
    Begin();
    auto speaker = [&](const char* account) -> VoiceMute& {
        auto& object = engine::SceneObject::Create(account, scene);
        object.Add<engine::SoundSource>();
        object.Add<VezeZurozu::Net::VoicePlayback>().playerName = account;
        return object.Add<VoiceMute>();
    };
    VoiceMute& ann = speaker("ann");
    VoiceMute& bob = speaker("bob");
    auto heard = [&] { return std::pair(!ann.mute(), !bob.mute()); };
    EXPECT_EQ(heard(), std::pair(true, true));
    BlockUserRegistry::Add({.userId = "bob"});
    EXPECT_EQ(heard(), std::pair(true, false));
    WorldSetting::SetVoiceListenEnabled(false);
    EXPECT_EQ(heard(), std::pair(false, false));
    WorldSetting::SetVoiceListenEnabled(true);
    BlockUserRegistry::Remove("bob");
    EXPECT_EQ(heard(), std::pair(true, true));
}

}  // namespace
}  // namespace QuveloWorld
