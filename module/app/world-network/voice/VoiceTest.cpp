/*
 * Runs the voice components in a test world against a fake game server. The fixture raises room
 * events on the dispatcher's channels; VoiceCommsNetwork and VoiceComms react, and a test then
 * looks at the packets written to the voice stream, at the speaking signals gathered in told, or
 * at the sound that comes out. Tests let time pass with world.Step() and world.Run(). Those of
 * muting and of speech duration set up components of their own.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/assets/Resources.h"
#include "engine/audio/Microphone.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/testing/FakeGameServer.h"
#include "module/app/world-network/voice/VoiceClient.h"
#include "module/app/world-network/voice/VoiceCommsNetwork.h"
#include "module/app/world-network/voice/VoiceDurationCalculator.h"
#include "module/app/world-network/voice/VoiceMute.h"
#include "module/app/world-network/voice/VoicePlayer.h"

namespace VezeZurozu::Net {
namespace {

using Lines = std::vector<std::string>;

std::vector<float> Tone(size_t samples) {
    std::vector<float> tone(samples);
    for (size_t i = 0; i < samples; ++i) tone[i] = 0.5F * std::sin(static_cast<float>(i) * 0.2F);
    return tone;
}

// A member's claim to a voice number. The name in the packet stands apart from the sender that
// Hear() gives, so a test can let the two differ.
std::string Introduction(const std::string& name, uint16_t id) {
    return VoiceWriter(VoicePacketType::ClientState, VoiceClient::session)
        .Number16(id)
        .Bytes(name)
        .Take();
}
std::string Sound(uint16_t id) {
    return VoiceWriter(VoicePacketType::Voice, VoiceClient::session)
        .Number16(id)
        .Bytes(VoiceCodec::Encode(Tone(320)))
        .Take();
}

/// A room in which the user is "me".
class VoiceTest : public testing::Test {
protected:
    // The channels are open and in the dispatcher before the network component is given it. The
    // step at the end lets the components start before a test raises its first event.
    VoiceTest() {
        Account::SetId("me");
        Static<World::RpcManager>::Create(std::make_shared<World::RpcManager>());
        dispatcher->events = {enter, exit, voice, mine};
        for (const auto& channel : dispatcher->events) channel->Open();
        world.Create("Network").Add<VoiceCommsNetwork>([this](VoiceCommsNetwork& network) {
            network.dispatcher = dispatcher;
            network.privateChatTarget = partner;
        });
        comms.playerStartedSpeaking.Add(engine::Always(), [this](const std::string& name) {
            told.push_back(name + " speaks");
        });
        comms.playerStoppedSpeaking.Add(
            engine::Always(), [this](const std::string& name) { told.push_back(name + " stops"); });
        world.Step();
    }
    void Raise(StreamEvent& channel, qwpb::EventType type, const std::string& sender,
               const std::function<void(qwpb::DivisionEvent&)>& fill = {}) {
        qwpb::DivisionEvent event;
        event.set_eventtype(type);
        event.set_sender(sender);
        if (fill) fill(event);
        channel.Raise(event);
    }
    // Gives the user a voice number. NoVoice gives none, and a later call with another number
    // replaces the first.
    void Accept(uint32_t id) {
        Raise(*mine, qwpb::ET_Mine, "me",
              [id](auto& event) { event.mutable_myinfo()->set_voiceid(id); });
    }
    // Merely touching mutable_newplayer() makes the empty message present, so the event carries
    // the member of its kind.
    void Enter(const std::string& name) {
        Raise(*enter, qwpb::ET_Enter, name, [](auto& event) { event.mutable_newplayer(); });
    }
    void Hear(const std::string& sender, const std::string& packet) {
        Raise(*voice, qwpb::ET_Voice, sender, [&](auto& event) { event.set_voice(packet); });
    }
    /// What was sent since the last time: for whom, the kind of packet, and "reliable".
    Lines Sent() {
        // Each request becomes one line such as "to bob 1 reliable", where 1 is the number of
        // ClientState and 2 that of Voice. Of several recipients just the first is named.
        Lines lines;
        for (const auto& request : server.Stream(QCommon::Voice).Written<qwpb::ReqVoice>()) {
            std::string line = request.tt() == qwpb::TT_To ? "to " + request.to(0)
                                                           : "all but " + request.except(0);
            line += " " + std::to_string(int(*VoiceReader(request.voice()).Type()));
            lines.push_back(line + (request.control() ? " reliable" : ""));
        }
        // Cleared so that a test can also call Sent() alone, to put aside the introductions that
        // Accept() has caused.
        server.Stream(QCommon::Voice).written.clear();
        return lines;
    }

    // The order of these members counts: comms further down is made within world, which must exist
    // by then and is destroyed after the rest.
    engine::TestWorld world;
    FakeGameServer server;
    engine::Shared<World::EnterEvent> enter = engine::Make<World::EnterEvent>();
    engine::Shared<World::ExitEvent> exit = engine::Make<World::ExitEvent>();
    engine::Shared<World::VoiceEvent> voice = engine::Make<World::VoiceEvent>();
    engine::Shared<World::LocalPlayerEvent> mine = engine::Make<World::LocalPlayerEvent>();
    engine::Shared<World::StreamDispatcher> dispatcher = engine::Make<World::StreamDispatcher>();
    engine::Shared<StringVariable> partner = engine::Make<StringVariable>();
    VoiceComms& comms = world.Create("Comms").Add<VoiceComms>();
    Lines told;
};

// An introduction that comes before the user has a number is kept: early is found under 5 once
// Accept(7) has connected the user. NoVoice leaves the user unconnected, and nothing is sent.
TEST_F(VoiceTest, MembersAreIntroducedToEachOther) {
    Enter("bob");
    Enter("me");
    Hear("early", Introduction("early", 5));
    Accept(LocalPlayerEventBase::NoVoice);
    world.Step();
    EXPECT_FALSE(comms.IsConnected());
    EXPECT_EQ(Sent(), Lines());
    Accept(7);
    world.Step();
    EXPECT_TRUE(comms.IsConnected());
    // First the room as a whole, then bob, who entered before the user had a number. The user's
    // own Enter brings no line "to me".
    EXPECT_EQ(Sent(), (Lines{"all but me 1 reliable", "to bob 1 reliable"}));

    Hear("bob", Introduction("bob", 9));
    EXPECT_EQ(comms.FindClient("bob"), 9);
    EXPECT_EQ(comms.FindClient("early"), 5);
    Raise(*exit, qwpb::ET_Exit, "bob");
    EXPECT_FALSE(comms.FindClient("bob"));
}

// Both claim 9, so a removal that went by the number alone would take bob's entry when zed exits.
TEST_F(VoiceTest, WhoLeavesTakesNobodyAlongWhoseNumberHeClaimed) {
    Accept(7);
    Hear("bob", Introduction("bob", 9));
    Hear("zed", Introduction("zed", 9));
    Raise(*exit, qwpb::ET_Exit, "zed");
    EXPECT_EQ(comms.FindClient("bob"), 9);
    EXPECT_FALSE(comms.FindClient("zed"));
}

// The partner counts at the moment of each Speak(): the room, then bob alone, then the room again.
// The new number 8 is announced to the room although bob is the partner just then. No time passes,
// so told holds one start and no stop.
TEST_F(VoiceTest, AVoiceGoesToTheRoomOrToThePartnerAlone) {
    Accept(7);
    Hear("bob", Introduction("bob", 9));
    Sent();
    comms.Speak(Tone(320));
    partner->SetValue("bob");
    comms.Speak(Tone(320));
    Accept(8);
    partner->SetValue("");
    comms.Speak(Tone(320));
    EXPECT_EQ(Sent(), (Lines{"all but me 2", "to bob 2", "all but me 1 reliable", "all but me 2"}));
    EXPECT_EQ(told, Lines{"me speaks"});
}

TEST_F(VoiceTest, OnlyRelayedPacketsLeaveUnreliably) {
    Accept(7);
    Sent();
    VoiceClient client(comms, {.voiceEvent = *voice});
    auto relay = [](VoicePacketType outer, VoicePacketType inner) {
        return VoiceWriter(outer, 1)
            .Number16(1)
            .Number16(9)
            .Bytes(VoiceWriter(inner, 1).Take())
            .Take();
    };
    // One of these four leaves: the last, a relay with a Voice packet inside. An inner handshake,
    // an outer kind that is no relay, and junk are dropped. The 2 in the expected line is the
    // inner kind, and it goes out unreliably though its wrapper says RelayReliable.
    client.SendUnreliable(relay(VoicePacketType::RelayUnreliable, VoicePacketType::PeerHandshake));
    client.SendUnreliable(relay(VoicePacketType::Voice, VoicePacketType::Voice));
    client.SendUnreliable("junk");
    client.SendUnreliable(relay(VoicePacketType::RelayReliable, VoicePacketType::Voice));
    client.SendReliableP2P({"a", "b"}, Introduction("me", 7));
    client.SendReliableP2P({}, Introduction("me", 7));
    EXPECT_EQ(Sent(), (Lines{"all but me 2", "to a 1 reliable"}));
}

TEST_F(VoiceTest, NobodyPlaysTheServerOrSomebodyElse) {
    Accept(7);
    Hear("bob", Introduction("bob", 9));
    Sent();
    std::string removal =
        VoiceWriter(VoicePacketType::RemoveClient, VoiceClient::session).Number16(9).Take();
    std::string handshake = VoiceWriter(VoicePacketType::Handshake, VoiceClient::session)
                                .Number16(1)
                                .Number16(1)
                                .Number16(2)
                                .Bytes("ghost")
                                .Take();
    // Removal and handshake have no effect when a member sends them. Nor can eve give bob the
    // number 66 or speak under his 9: the name and number in a packet have to fit its sender.
    Hear("eve", removal);
    Hear("eve", handshake);
    Hear("eve", Introduction("bob", 66));
    Hear("eve", Sound(9));
    Hear("", removal);
    // Cuts each packet short at every length up to 16, then in growing steps: 18, 20 and so on to
    // 32, then 35. The length stays below the size, so the whole packet is never sent.
    for (const std::string& whole : {Introduction("eve", 5), Sound(9), handshake}) {
        for (size_t length = 0; length < whole.size(); length += 1 + length / 16) {
            Hear("bob", whole.substr(0, length));
        }
    }
    EXPECT_EQ(comms.FindClient("bob"), 9);
    EXPECT_FALSE(comms.FindClient("ghost"));
    EXPECT_EQ(Sent(), Lines());
    EXPECT_EQ(told, Lines());
}

TEST_F(VoiceTest, WhatIsSaidIsHeardFromThePlayersPlace) {
    float loudest = 0;
    engine::SoundTap tap([&](std::span<const float> block) {
        for (float sample : block) loudest = std::max(loudest, std::abs(sample));
    });
    auto speaking = engine::Make<LocalEvent>();
    speaking->handler.Add(engine::Always(),
                          [this](const std::string& data) { told.push_back(data); });
    auto& bob = world.Create("bob");
    bob.SetPosition({1, 0, 0});
    bob.Add<VoicePlayer>([&](VoicePlayer& player) { player.remotePlayerSpeakingEvent = speaking; });
    world.Step();
    Accept(7);
    Hear("bob", Introduction("bob", 9));
    for (int i = 0; i < 10; ++i) {
        Hear("bob", Sound(9));
        world.Run(0.02);
    }
    EXPECT_GT(loudest, 0.1F);
    auto* playback = engine::Scenes::First<VoicePlayback>();
    ASSERT_TRUE(playback);
    EXPECT_EQ(playback->Object().Position(), engine::Vector3(1, 0, 0));
    // Half a second without packets ends the speech. Each change shows twice in told: first from
    // comms, to which the fixture subscribed earlier, then from the event that bob's VoicePlayer
    // raises.
    world.Run(0.5);
    EXPECT_EQ(told, (Lines{"bob speaks", "bob|True", "bob stops", "bob|False"}));
}

TEST_F(VoiceTest, WhoIsFarOffIsHeardInPartiesAndPrivateChatsOnly) {
    float loudest = 0;
    engine::SoundTap tap([&](std::span<const float> block) {
        for (float sample : block) loudest = std::max(loudest, std::abs(sample));
    });
    struct Case {
        const char* name;
        const char* speaker;
        const char* partner;
        bool isHeard;
    };
    // All three are equally deep; the template and the partner make the difference. With the same
    // template bob is too far away to be heard, while eve, as the partner, is not.
    const Case cases[] = {{"ann", "party/Speaker", "", true},
                          {"bob", "world/voice/Speaker", "", false},
                          {"eve", "world/voice/Speaker", "eve", true}};
    Accept(7);
    uint16_t id = 9;
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        comms.playbackTemplate = engine::Resources::Load<engine::Template>(each.speaker);
        // This variable is the one loaded from the resources, not the fixture's partner, which
        // here went to the network component alone.
        engine::Resources::Load<StringVariable>("world/voice/privateChatTarget")
            ->SetValue(each.partner);
        auto& player = world.Create(each.name);
        // As deep as a party's lobby.
        player.SetPosition({0, -2000, 0});
        player.Add<VoicePlayer>();
        world.Run(0.5);
        // What is left of the speaker before must not count for this one.
        loudest = 0;
        Hear(each.name, Introduction(each.name, ++id));
        for (int i = 0; i < 10; ++i) {
            Hear(each.name, Sound(id));
            world.Run(0.02);
        }
        EXPECT_EQ(loudest > 0.1F, each.isHeard);
    }
}

TEST_F(VoiceTest, TheMicrophoneIsOnWhileTheUserMaySpeak) {
    Accept(7);
    Hear("bob", Introduction("bob", 9));
    Sent();
    auto speaking = engine::Make<BoolVariable>();
    // The microphone belongs to the room, not to the player.
    auto& microphone = world.Create("Room");
    microphone.Add<VoiceBroadcastTrigger>();
    auto& me = world.Create("me");
    me.Add<VoicePlayer>([&](VoicePlayer& player) { player.localPlayerSpeaking = speaking; });
    world.Step();
    engine::Microphone::Hear(std::vector<float>(1600));
    world.Step();
    EXPECT_EQ(Sent(), Lines());
    engine::Microphone::Hear(Tone(1600));
    world.Step();
    // 1600 samples make five packets of 320.
    EXPECT_EQ(Sent().size(), 5U);
    EXPECT_TRUE(speaking->value());
    world.Run(1);
    EXPECT_FALSE(speaking->value());
    engine::Microphone::Hear(Tone(1600));
    world.Step();
    EXPECT_TRUE(speaking->value());
    // OnDisable() of VoicePlayer clears the variable at once, without a step of the world or a
    // wait for silence.
    me.SetActive(false);
    EXPECT_FALSE(speaking->value());
    microphone.SetActive(false);
    EXPECT_FALSE(engine::Microphone::Running());
}

// --- Who is heard ----------------------------------------------------------------------------------

TEST_F(VoiceTest, APrivateChatSilencesTheOthersUntilItsEnd) {
    // Has to be set before the speakers are made, as it decides how each of them starts.
    VoiceMute::InitialMuteState() = [](const std::string& name) { return name == "blocked"; };
    auto enabling = engine::Make<LocalEvent>();
    auto make = [&](const std::string& name) -> VoiceMute& {
        auto& object = world.Create(name);
        object.Add<engine::SoundSource>();
        object.Add<VoicePlayback>().playerName = name;
        return object.Add<VoiceMute>([&](VoiceMute& mute) {
            mute.dispatcher = dispatcher;
            mute.voiceEnableEvent = enabling;
            mute.privateChatTarget = partner;
        });
    };
    VoiceMute* speakers[] = {&make("ann"), &make("bob"), &make("eve"), &make("blocked")};
    auto heard = [&] {
        std::string names;
        for (VoiceMute* speaker : speakers) {
            if (!speaker->mute()) names += speaker->Object().name + " ";
        }
        return names;
    };
    EXPECT_EQ(heard(), "ann bob eve ");
    auto told = server.Last(QCommon::EnableListen).listentolist(0);
    EXPECT_EQ(told.accountid(), "blocked");
    EXPECT_FALSE(told.listen());

    partner->SetValue("ann");
    EXPECT_EQ(heard(), "ann ");
    // From one partner straight to the next, without an end between them: ann is muted again and
    // bob is heard.
    partner->SetValue("bob");
    EXPECT_EQ(heard(), "bob ");
    // Whoever appears during the chat starts muted. This one isn't in speakers, so heard() leaves
    // it out.
    EXPECT_TRUE(make("late").mute());
    // The end brings back each speaker's own state, so blocked stays muted.
    partner->SetValue("");
    EXPECT_EQ(heard(), "ann bob eve ");

    enabling->Raise("eve|False");
    // Without a second part this says nothing about ann, who is still heard.
    enabling->Raise("ann");
    EXPECT_EQ(heard(), "ann bob ");
}

TEST_F(VoiceTest, WhomTheUserHearsIsToldAlsoWhileTheStreamIsBroken) {
    server.Stream(QCommon::Voice).End();
    voice->SendVoiceState("ann", true);
    EXPECT_TRUE(server.Last(QCommon::EnableListen).listentolist(0).listen());
    // Reading the names also empties them, so the check below sees just what came after Close().
    server.Names();
    voice->Close();
    voice->SendVoiceState("ann", false);
    EXPECT_EQ(server.Names(), Lines());
}

// --- How long the user speaks ----------------------------------------------------------------------

class Recorder : public IQuveloAnalytics {
public:
    explicit Recorder(Lines& lines) : lines_(lines) {}
    void CustomEvent(const std::string& name, const engine::Json& data, AnalyticsType) override {
        // Map type and place run together at the end: "Customm" is Custom and m, and before any
        // room is known both are empty.
        lines_.push_back(name + " " + data["chatmode"].AsText() + " " + data["ms"].AsText() + " " +
                         data["maptype"].AsText() + data["place"].AsText());
    }

private:
    Lines& lines_;
};

TEST(VoiceDurationCalculator, BooksSpeechToTheRoomAndToThePartner) {
    engine::TestWorld world;
    Lines lines;
    QuveloAnalytics::Add(std::make_unique<Recorder>(lines));
    auto speaks = engine::Make<BoolVariable>();
    auto isPrivate = engine::Make<BoolVariable>();
    auto rooms = engine::Make<World::RoomInfoEvent>();
    auto dispatcher = engine::Make<World::StreamDispatcher>();
    dispatcher->events = {rooms};
    auto& meter = world.Create("Meter").Add<VoiceDurationCalculator>([&](auto& made) {
        made.area = "voice";
        made.localPlayerSpeaking = speaks;
        made.isPrivateChat = isPrivate;
        made.worldDispatcher = dispatcher;
    });
    speaks->SetValue(true);
    // The extra half millisecond keeps rounding errors from costing a whole one when the time is
    // cut to milliseconds: 2.5005 seconds give 2500.
    world.Run(2.5005);
    // A switch in the middle of speech splits it: what came before is booked to the room, what
    // follows to the partner.
    isPrivate->SetValue(true);
    world.Run(1.0005);
    meter.SendDuration();
    EXPECT_EQ(lines, (Lines{"voice voice_normal 2500 ", "voice voice_1on1 1000 "}));

    lines.clear();
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_RoomInfo);
    event.mutable_room()->set_maptype(qwcommonpb::MapType_Enum_Custom);
    event.mutable_room()->set_mapcode("m");
    rooms->Raise(event);
    world.Run(0.5005);
    // The 500 ms up to the pause are booked once, and the 60 seconds of the pause not at all,
    // though speaks is still true.
    meter.OnPause(true);
    world.Run(60);
    meter.SendDuration();
    meter.OnPause(false);
    world.Run(0.2505);
    // Destroying the meter sends what it still holds, here 250 ms.
    engine::DestroyNow(meter.Object());
    EXPECT_EQ(lines, (Lines{"voice voice_1on1 500 Customm", "voice voice_1on1 250 Customm"}));
}

}  // namespace
}  // namespace VezeZurozu::Net
