/*
 * Raises protobuf events on channels and compares what their listeners are told, written as text,
 * and checks which calls the channels' static senders make on a fake server. Hear parses an event,
 * Record puts two listeners on a fresh channel, and Told turns each value they get into a string,
 * so whole lists of lines can be compared. Tests that depend on what a channel keeps between
 * events raise them by hand on one channel. Each test sets up its TestWorld before it makes a
 * channel or sends anything.
 */
#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/events/GameStateEvents.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-network/events/PortalEvent.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-network/testing/FakeGameServer.h"

// Told falls back on ToJson for plain classes, which writes the fields listed here in this order,
// as in {"writerId":"i","writerName":"n","text":"m"}. Reordering a list breaks the expected texts
// below.
ENGINE_RECORD(VezeZurozu::Net::RoomNotice, writerId, writerName, text)
ENGINE_RECORD(VezeZurozu::Net::World::ItemUse, item, user, isActive)
ENGINE_RECORD(VezeZurozu::Net::World::PlayTypeChange, position, sender)
ENGINE_RECORD(VezeZurozu::Net::World::PortalTarget, serverAddress, roomId, mapCode)

namespace VezeZurozu::Net {
namespace {

using Lines = std::vector<std::string>;

/// What a listener was told, as text.
template <typename T>
std::string Told(const T& value) {
    // The order of the branches matters: messages and strings are classes too, so they must be
    // caught before the general class branch hands them to ToJson.
    if constexpr (std::is_pointer_v<T>) {
        // A missing payload arrives as a null pointer and reads "null"; otherwise the pointee goes
        // through Told again and picks its own branch.
        return value ? Told(*value) : "null";
    } else if constexpr (std::derived_from<T, google::protobuf::Message>) {
        return Wire::LogText(value);
    } else if constexpr (std::is_enum_v<T>) {
        // Enums are compared by number: EO_Timeout shows as 2 and BR_Kick as 40 in the cases
        // below.
        return std::to_string(static_cast<int>(value));
    } else if constexpr (std::same_as<T, std::string>) {
        return value;
    } else if constexpr (std::same_as<T, engine::Vector3>) {
        return engine::Format("{0},{1},{2}", value.x, value.y, value.z);
    } else if constexpr (std::is_class_v<T>) {
        return engine::ToJson(value).Write();
    } else {
        return engine::Text::Of(value);
    }
}

/// Writes down what the channel tells; what only bob's listeners hear in brackets.
template <typename... Args>
void Record(Lines& lines, StreamEventHandler<Args...>& channel) {
    // The listener holds lines by reference, so the list must outlive the channel's listeners;
    // begin and end are copied because the strings passed in are temporaries.
    auto note = [&lines](const std::string& begin, const std::string& end) {
        return [&lines, begin, end](const auto&... values) {
            lines.push_back(begin + engine::Text::Join({Told(values)...}, " ") + end);
        };
    };
    channel.handler.Add(engine::Always(), note("", ""));
    // A keyed listener hears only what is told under its key, the first argument of Tell. A chat
    // from bob therefore gives "bob hi" and then "[bob hi]", one from ann a single line.
    channel["bob"].Add(engine::Always(), note("[", "]"));
}

/// One event, from the text form of its message.
template <typename Channel>
Lines Hear(const std::string& text) {
    qwpb::DivisionEvent event;
    EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(text, &event)) << text;
    Lines lines;
    auto channel = engine::Make<Channel>();
    Record(lines, *channel);
    // Raise answers whether the channel takes this kind of event, not whether somebody was told:
    // an invitation without InviteInfo passes here and still leaves no line.
    EXPECT_TRUE(channel->Raise(event)) << text;
    return lines;
}

// The key need not be the sender: an ItemEvent from ann with the target bob is told under bob,
// hence its bracketed line, while RefreshCoinSpawnEvent from bob gives none. DecorationObjectEvent
// serves three kinds, told apart by its last value 0, 1 or 2.
TEST(Channels, TellWhatTheirEventCarries) {
    engine::TestWorld world;
    struct {
        Lines (*hear)(const std::string&);
        const char* event;
        Lines expected;
    } const cases[] = {
        {Hear<World::InviteEvent>,
         "Sender: 'bob' EventType: ET_Invited InviteInfo { Sender: 'ann' MaxUserCount: 4 }",
         {R"({"Sender":"ann","MaxUserCount":4})", R"([{"Sender":"ann","MaxUserCount":4}])"}},
        {Hear<World::AnswerMakeNickNameEvent>,
         "EventType: ET_AnswerMakeNickName AnswerMakeNickName { Sender: 'ann' NickName: 'n' "
         "Accept: "
         "EO_Timeout }",
         {"ann 2 n"}},
        {Hear<World::CancelOneToOneEvent>, "Sender: 'ann' EventType: ET_CancelOneToOne", {"ann 0"}},
        {Hear<World::ChangePlayTypeEvent>,
         "Sender: 'bob' EventType: ET_ChangePlayType ChangePlayType { AccountId: 'ann' PlayType: "
         "Spectator SpawnPos { X: 1 } }",
         {R"(ann {"position":{"x":1,"y":0,"z":0},"sender":"bob"})"}},
        {Hear<Party::ChatEvent>,
         "Sender: 'bob' EventType: ET_Chat Chat: 'hi'",
         {"bob hi", "[bob hi]"}},
        // Without what it should carry: nobody is told, or there is no payload.
        {Hear<World::InviteEvent>, "EventType: ET_Invited", {}},
        {Hear<World::ShootingEvent>, "Sender: 'ann' EventType: ET_Shot", {"ann null"}},
        {Hear<World::CancelFishingEvent>,
         "Sender: 'ann' EventType: ET_CancelSetFishing CancelFishing {}",
         {"ann {}"}},
        {Hear<World::DecorationObjectEvent>,
         "Sender: 'ann' EventType: ET_Decorate Decoration { Item: 'hat' }",
         {R"(ann {"Item":"hat"} 0)"}},
        {Hear<World::DecorationObjectEvent>,
         "Sender: 'ann' EventType: ET_RemoveDecoration",
         {"ann null 1"}},
        {Hear<World::DecorationObjectEvent>,
         "Sender: 'ann' EventType: ET_FreezeDeco",
         {"ann null 2"}},
        {Hear<World::ItemEvent>,
         "Sender: 'ann' EventType: ET_ActivateItem ItemActivated { Item: 'cake' Target: 'bob' }",
         {R"(bob {"item":"cake","user":"ann","isActive":true})",
          R"([bob {"item":"cake","user":"ann","isActive":true}])"}},
        {Hear<World::ItemEvent>,
         "Sender: 'bob' EventType: ET_DeactivateItem ItemActivated { Item: 'cake' Target: 'ann' }",
         {R"(ann {"item":"cake","user":"bob","isActive":false})"}},
        {Hear<World::RefreshCoinSpawnEvent>,
         "Sender: 'bob' EventType: ET_RefreshCoinSpawn CoinSpawnGroup { CoinSpawnGroup: 'b' }",
         {"b"}},
        {Hear<World::JumpGameRankEvent>, "Sender: 'ann' EventType: ET_TowerOfHellRank", {"ann 0"}},
        {Hear<Party::GameState_RoundResultEvent>,
         "Sender: 'bob' TS: 1.5 EventType: ET_PartyGameEndOfInGameRound",
         {"121 null 1.5", "[121 null 1.5]"}},
        {Hear<Party::GameState_SelectToReplayEvent>,
         "Sender: 'ann' EventType: ET_ReplayPartyGamePlayer",
         {"ann 117"}},
        {Hear<World::ExitEvent>,
         "Sender: 'bob' EventType: ET_Self_Exit BanishReason: BR_Kick",
         {"bob 40", "[bob 40]"}},
        {Hear<Party::ExitEvent>, "Sender: 'ann' EventType: ET_Exit", {"ann 0"}},
        {Hear<ChangeNoticeEvent>,
         "Sender: 'ann' EventType: ET_ChangeNotice ChangeNotice { id: 'i' name: 'n' message: 'm' }",
         {R"(ann {"writerId":"i","writerName":"n","text":"m"})"}},
        {Hear<World::PortalEvent>,
         "Sender: 'ann' EventType: ET_Portal Portal { ServerAddress: 's' DivisionId: 'd' MapCode: "
         "'m' ScreenMode: Portrait_Mode }",
         {R"(ann {"serverAddress":"s","roomId":"d","mapCode":"m"})"}},
    };
    // Hear makes a new channel for each row, so no row depends on what an earlier one left behind.
    for (const auto& [hear, event, expected] : cases) EXPECT_EQ(hear(event), expected) << event;
}

/// Whatever a room member or a broken server sends: every channel of the content takes it.
TEST(Channels, NoEventWithoutItsPayloadDoesHarm) {
    engine::TestWorld world;
    int channels = 0;
    // Walks the engine's registered types instead of a written list, so a newly registered channel
    // is covered without touching this test.
    for (const engine::Type* type : engine::Type::All()) {
        if (!type->Name().starts_with("VezeZurozu.Net.")) continue;
        std::unique_ptr<engine::Tracked> made(type->MakeNew());
        auto* channel = dynamic_cast<StreamEvent*>(made.get());
        // The name prefix also fits types that are no channels, such as the component
        // DurationCalculator; the cast gives null for them.
        if (!channel) continue;
        ++channels;
        // EventType_ARRAYSIZE is one more than the highest enum value, so the loop covers that
        // value too. The events carry nothing but their kind.
        for (int kind = 0; kind < qwpb::EventType_ARRAYSIZE; ++kind) {
            qwpb::DivisionEvent event;
            event.set_eventtype(static_cast<qwpb::EventType>(kind));
            bool takes = std::ranges::count(channel->Types(), event.eventtype()) > 0;
            // Who comes and goes is everybody's business.
            bool shares = type->Name().ends_with(".MoveEvent") &&
                          (kind == qwpb::ET_Enter || kind == qwpb::ET_Exit);
            // For MoveEvent, Raise has to answer false on these two kinds even where Types() lists
            // them.
            takes = takes && !shares;
            EXPECT_EQ(channel->Raise(event), takes) << type->Name() << " " << kind;
        }
        channel->Close();
    }
    // Without this floor, a changed name prefix would match nothing and the test would pass with
    // no channel checked.
    EXPECT_GT(channels, 70);
}

TEST(Channels, AskTheServerForWhatTheyTell) {
    engine::TestWorld world;
    FakeGameServer server;
    // Sent before either manager exists, so it must neither throw nor reach the server: the only
    // "Chat" among the names below is the party's.
    EXPECT_NO_THROW(World::ChatEvent::Send("nobody is connected"));
    Static<World::RpcManager>::Create(std::make_shared<World::RpcManager>());
    Static<Party::RpcManager>::Create(std::make_shared<Party::RpcManager>());

    World::InviteEvent::Send("bob");
    World::InviteEvent::Send("bob", qwcommonpb::RoomPlayType_Enum_Spectator);
    EXPECT_EQ(server.Last(QWorld::Invite).playtype(), qwcommonpb::RoomPlayType_Enum_Spectator);
    Party::ChatEvent::Send("hi");
    // The names of the calls run crosswise to those of the channels: SetFishingObjectEvent::Send
    // makes the call ReadyFishing, and ReadyFishingEvent::Send makes SetFishing, which is why rod
    // and bait are looked up there.
    World::SetFishingObjectEvent::Send("pond");
    World::ReadyFishingEvent::Send("rod", "worm");
    EXPECT_EQ(Wire::LogText(server.Last(QWorld::SetFishing)), R"({"Bait":"worm","Rod":"rod"})");
    World::ShowFishingResultEvent::Send(true);
    World::HideFishingResultEvent::Send();
    World::StartSkiJumpEvent::Send(3);
    World::GameEvent::SendPlay(37);
    EXPECT_EQ(Wire::LogText(server.Last(QWorld::PlayGame)),
              R"({"GamePlayData":{"Key":"totalTouch","NValue":37}})");
    World::PortalEvent::SendEnterArea(true);
    World::PortalEvent::SendReady();
    // World and party calls land in one list in the order of sending. SendEnterArea shows up as
    // "PortalReady" and SendReady as "PortalArrive".
    EXPECT_EQ(server.Names(), (Lines{"Invite", "Invite", "Chat", "ReadyFishing", "SetFishing",
                                     "EndFishingGame", "EndFishingShow", "SkiJumpToJumping",
                                     "PlayGame", "PortalReady", "PortalArrive"}));

    std::string label;
    // The fake refuses this call, so the failure callback must run with the call's name and the
    // error's detail; the success callback fails the test.
    server.Answer(QWorld::AskOneToOne, [](const auto&) { return engine::Error{"10010", 2}; });
    World::AskOneToOneEvent::Send("bob").Then(
        engine::Always(), [](const auto&) { FAIL(); },
        [&](const engine::RpcStatus& status, const std::string& call) {
            label = call + " " + status.detail;
        });
    world.Run(0.1);
    EXPECT_EQ(label, "AskOneToOne 10010");
}

TEST(SpawnTreasureEvent, KeepsTheLastBoxes) {
    engine::TestWorld world;
    auto channel = engine::Make<World::SpawnTreasureEvent>();
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_SpawnTreasure);
    event.mutable_treasurespawn()->set_timeexpire(5);
    channel->Raise(event);
    // An event without boxes must not wipe those kept before, and unlike the room of RoomInfoEvent
    // they also have to survive Close.
    event.clear_treasurespawn();
    channel->Raise(event);
    channel->Close();
    ASSERT_TRUE(channel->treasures);
    EXPECT_EQ(channel->treasures->timeexpire(), 5);
}

// --- Members ---------------------------------------------------------------------------------------

template <>
std::string Told(const RoomMember& member) {
    // This specialization must be declared before Told is first used with a RoomMember, or the
    // general template would pass the class to ToJson.
    return engine::Format("{0} mode {1} at {2} facing {3}", member.id,
                          static_cast<int>(member.mode), Told(member.position),
                          Told(member.rotation));
}

TEST(MemberEvents, AWorldsListTellsEachMemberThenItsEnd) {
    constexpr const char* event = R"(
        Sender: 'ann' TS: 9 EventType: ET_Players
        RoomPlayerList {
            Players { AccountId: 'bob' Angle: 90 Pos { X: 1 Y: 2 Z: 3 } }
            Players { AccountId: 'eve' }
            Spectators { AccountId: 'joe' }
        })";
    engine::TestWorld world;
    // A line holds the account, the member beginning with its own id, the time and the end flag.
    // Angle 90 becomes 0,90,0, a turn about y. Members without Pos stand at -99999 on each axis,
    // and mode 2 marks the spectator joe. Three members, bob's second line and the end make five.
    EXPECT_EQ(Hear<World::PlayerEvent>(event),
              (Lines{
                  "bob bob mode 1 at 1,2,3 facing 0,90,0 9 False",
                  "[bob bob mode 1 at 1,2,3 facing 0,90,0 9 False]",
                  "eve eve mode 1 at -99999,-99999,-99999 facing 0,0,0 9 False",
                  "joe joe mode 2 at -99999,-99999,-99999 facing 0,0,0 9 False",
                  "ann null 9 True",
              }));
    // A party's list tells neither spectators nor an end: two lines for bob and one for eve.
    EXPECT_EQ(Hear<Party::PlayerEvent>(event).size(), 3U);
    EXPECT_EQ(Hear<World::PlayerEvent>("Sender: 'ann' EventType: ET_Players"),
              Lines{"ann null 0 True"});
}

TEST(MemberEvents, AvatarsThatWereReadAheadGoToTheirMembers) {
    engine::TestWorld world;
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Players);
    // Two members share one avatar text, so the store must serve it twice; the empty name goes
    // with a text that cannot be read.
    const char* names[] = {"Ann", "Twin", "Twin", ""};
    for (const char* name : names) {
        qwpb::RoomPlayer& player = *event.mutable_roomplayerlist()->add_players();
        player.set_quvelometa(*name ? engine::Format(R"({{"Name": "{0}"}})", name) : "{broken");
    }
    // The thread works on its own copy of the event, and join makes sure the store is filled
    // before the first Raise.
    std::thread(RoomMember::ReadAhead, event).join();
    // The first round takes the avatars out of the store, the second finds them gone and has the
    // texts read on the spot. Both must give the same names in list order.
    for (int time = 0; time < 2; ++time) {
        Lines told;
        auto channel = engine::Make<World::PlayerEvent>();
        channel->handler.Add(engine::Always(), [&](const auto&, const RoomMember* member, auto...) {
            if (member) told.push_back(member->metadata ? member->metadata->Name : "");
        });
        channel->Raise(event);
        EXPECT_EQ(told, Lines(std::begin(names), std::end(names)));
    }
}

TEST(MemberEvents, WhoComesInBringsTheirAvatarAndItems) {
    engine::TestWorld world;
    Quvelo::QuveloMetadata avatar;
    avatar.Name = "Ann";
    qwpb::DivisionEvent event = EnterEventBase::CreateEvent(avatar, "$thumb");
    // CreateEvent puts in the user's own account; the listener below is keyed to ann, so the
    // sender has to be replaced.
    event.set_sender("ann");
    auto& item = *event.mutable_newplayer()->mutable_itemsactivated()->add_items();
    item.set_item("cake");
    item.set_till(7);

    auto channel = engine::Make<World::EnterEvent>();
    std::optional<RoomMember> came;
    (*channel)["ann"].Add(engine::Always(),
                          [&](const RoomMember& member, double) { came = member; });
    channel->Raise(event);
    ASSERT_TRUE(came && came->metadata);
    EXPECT_EQ(came->metadata->Name, "Ann");
    EXPECT_EQ(came->thumbnail, "$thumb");
    EXPECT_EQ(came->itemActivated.at(0).id, "cake");
    EXPECT_EQ(came->itemActivated.at(0).till, 7);

    event.mutable_newplayer()->set_quvelometa("{broken");
    channel->Raise(event);
    // The earlier avatar would still be in came if the member had not been told again, so this
    // shows that a broken text costs only the avatar, not the telling.
    EXPECT_FALSE(came->metadata);
}

TEST(MemberEvents, TheRoomAndTheVoiceIdLastUntilTheRoomIsLeft) {
    engine::TestWorld world;
    auto room = engine::Make<World::RoomInfoEvent>();
    Lines lines;
    // Needed twice, because Close drops the listeners together with the room.
    auto listen = [&] { Record(lines, *room); };
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_RoomInfo);
    event.mutable_room()->set_id("beach");
    listen();
    room->Raise(event);
    event.clear_room();
    room->Raise(event);
    room->Close();
    listen();
    room->Raise(event);
    // Two tellings of the kept room, then one "null" after Close. Had the first listeners stayed,
    // "null" would appear twice.
    EXPECT_EQ(lines, (Lines{R"({"Id":"beach"})", R"({"Id":"beach"})", "null"}));
    EXPECT_EQ(NativePreference::GetString("WORLD_CURRENT_ROOM_ID"), "beach");

    auto mine = engine::Make<World::LocalPlayerEvent>();
    event.set_eventtype(qwpb::ET_Mine);
    event.mutable_myinfo()->set_voiceid(70000);
    mine->Raise(event);
    // voiceId has 16 bits, so 70000 wraps to 70000 - 65536 = 4464.
    EXPECT_EQ(mine->voiceId, 4464);
    mine->Close();
    EXPECT_EQ(mine->voiceId, 65535);
}

}  // namespace
}  // namespace VezeZurozu::Net
