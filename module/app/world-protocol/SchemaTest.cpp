/*
 * Pins the compiled protobuf schema, so that an edit which moves, drops or renumbers something
 * fails here. The first tests read the descriptors and compare counts, positions and call names
 * with fixed numbers; a deliberate schema change has to update those numbers too. The last test
 * builds messages from text with `Make`, encodes them through `Wire` and compares the result with
 * known bytes, then decodes the same bytes and expects the message back. `Hex` and `Bytes`
 * translate between raw bytes and the notation of that table.
 */
#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include "module/app/world-protocol/Wire.h"
#include "module/app/world-protocol/qw.pb.h"

namespace {

using google::protobuf::Descriptor;
using google::protobuf::FileDescriptor;

// One message is enough to reach the whole file, since its descriptor knows the file that declares
// it. Generated descriptors live as long as the program, so the reference stays valid.
const FileDescriptor& Schema() { return *qwpb::DivisionEvent::descriptor()->file(); }

std::string Hex(std::string_view bytes) {
    std::string text;
    // The byte has to be unsigned: as a signed char, A2 would be negative and its shift would
    // index before the digits. Here it gives 10 and 2, written as "A2".
    for (unsigned char byte : bytes) {
        if (!text.empty()) text += ' ';
        text += "0123456789ABCDEF"[byte >> 4];
        text += "0123456789ABCDEF"[byte & 15];
    }
    return text;
}

// The reverse of `Hex`, for pairs of digits with exactly one character between them. The step of 3
// skips that character: "50 64" is read at 0 and 3 and gives two bytes. Empty text gives no bytes.
std::string Bytes(std::string_view hex) {
    std::string bytes;
    for (size_t i = 0; i < hex.size(); i += 3) {
        bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    }
    return bytes;
}

// Builds a message from its full type name, package included, and its fields in protobuf's text
// format. The type has to be one that is compiled into this program. Text that doesn't parse fails
// the test but doesn't stop it, so the message is returned even then.
std::unique_ptr<google::protobuf::Message> Make(const std::string& type,
                                                const std::string& fields) {
    const auto* descriptor =
        google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(type);
    auto* factory = google::protobuf::MessageFactory::generated_factory();
    // The prototype belongs to the factory and is shared and constant; `New` makes an empty
    // message of the same type that the caller owns.
    std::unique_ptr<google::protobuf::Message> message(factory->GetPrototype(descriptor)->New());
    EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(fields, message.get()))
        << type << fields;
    return message;
}

// Totals over one schema file, gathered by the constructor. `messages` and `withoutFields` count
// top-level messages alone, while `fields`, `tens` and `outOfOrder` take in nested types as well.
// `tens` counts the fields whose number is a multiple of ten.
struct Counts {
    int messages = 0, fields = 0, withoutFields = 0, tens = 0;
    std::vector<std::string> outOfOrder;

    void Add(const Descriptor& message, bool nested = false) {
        if (!nested) ++messages;
        if (!nested && message.field_count() == 0) ++withoutFields;
        bool ordered = true;
        for (int i = 0; i < message.field_count(); ++i) {
            ++fields;
            tens += message.field(i)->number() % 10 == 0;
            // Fields are visited as they are declared, so this finds a number lower than the one
            // just before it. Numbers 10, 30, 20 fail at 20. The first field has nothing before
            // it, hence the test of `i`.
            if (i && message.field(i)->number() < message.field(i - 1)->number()) ordered = false;
        }
        if (!ordered) outOfOrder.push_back(message.name());
        // Map fields land here too: protobuf gives each a nested entry type with a key numbered 1
        // and a value numbered 2, which adds two to `fields` and nothing to `tens`.
        for (int i = 0; i < message.nested_type_count(); ++i) Add(*message.nested_type(i), true);
    }
    explicit Counts(const FileDescriptor& file) {
        for (int i = 0; i < file.message_type_count(); ++i) Add(*file.message_type(i));
    }
};

}  // namespace

TEST(Schema, IsWhole) {
    Counts world(Schema());
    EXPECT_EQ(world.messages, 443);
    EXPECT_EQ(world.fields, 824);
    EXPECT_EQ(world.withoutFields, 138);
    EXPECT_EQ(world.tens, 748);
    EXPECT_EQ(world.outOfOrder,
              (std::vector<std::string>{"RoomPlayer", "DivisionEvent", "ReqGetReward"}));
    EXPECT_EQ(Schema().enum_type_count(), 16);
    EXPECT_EQ(qwpb::DivisionEvent::descriptor()->FindOneofByName("Data")->field_count(), 75);
    EXPECT_EQ(qwpb::EventType_descriptor()->value_count(), 97);

    // The list holds just the files imported with `import public`, and the index counts among
    // those.
    const FileDescriptor& common = *Schema().public_dependency(0);
    EXPECT_EQ(common.name(), "common.proto");
    Counts shared(common);
    EXPECT_EQ(shared.messages, 18);
    EXPECT_EQ(shared.fields, 85);
    EXPECT_EQ(common.enum_type_count(), 13);
}

// The index is a message's place in its file, counted from 0, so 442 is the last of the 443
// messages. A message inserted or removed shifts all that follow it, and the samples are spread
// out to show roughly where.
TEST(Schema, KeepsItsOrder) {
    const std::pair<int, std::string> places[] = {
        {0, "ReqGetDivisions"},  {30, "DivisionEvent"},       {84, "ListenTo"},
        {172, "ReqServerToken"}, {207, "DECancelSetFishing"}, {254, "ResStartSkiJump"},
        {299, "ShootingPlayer"}, {353, "ResGetEvenCoin"},     {402, "DEJumpPracticeWorldRecord"},
        {442, "ResGetAsset"},
    };
    for (const auto& [index, name] : places) EXPECT_EQ(Schema().message_type(index)->name(), name);
    EXPECT_EQ(qwcommonpb::RoomPlayType::descriptor()->index(), 12);
    EXPECT_EQ(qwcommonpb::RoomOption::descriptor()->index(), 17);
}

// The servers route by these names, which often differ from those of the messages.
TEST(Schema, ListsEveryCall) {
    // Asserted rather than expected, because the lines below index services up to 2 and must not
    // run with fewer.
    ASSERT_EQ(Schema().service_count(), 3);
    const auto& world = *Schema().FindServiceByName("QWorld");
    EXPECT_EQ(Schema().service(0)->method_count(), 20);
    EXPECT_EQ(world.method_count(), 136);
    EXPECT_EQ(Schema().service(2)->method_count(), 6);

    std::set<const Descriptor*> types;
    int renamed = 0;
    for (int i = 0; i < world.method_count(); ++i) {
        const auto& method = *world.method(i);
        // Each type has a single descriptor, so comparing pointers compares types. With 136 calls,
        // 272 distinct entries mean that no two calls share a message and none uses one type both
        // ways.
        types.insert({method.input_type(), method.output_type()});
        // Counts the calls whose request isn't named `Req` plus the method's name; the type of the
        // answer plays no part.
        renamed += method.input_type()->name() != "Req" + method.name();
    }
    EXPECT_EQ(types.size(), 272u);
    EXPECT_EQ(renamed, 18);
    EXPECT_EQ(world.FindMethodByName("SetSharedObject")->output_type()->name(),
              "ResSetSharedObject");
}

TEST(Schema, EncodesAsThePeersDo) {
    struct Case {
        // `fields` is text for `Make`, and `bytes` must be spaced and capitalised as `Hex` writes
        // it, since the two are compared as strings.
        std::string type, fields, bytes;
    };
    // A tag is the field number times 8 plus the wire type, in groups of seven bits, lowest first.
    // "50" is 80, field 10 as a varint; "A2 01" is 162, field 20 with a length. Fields come out by
    // number, whatever the order in the text: in `ReqGetReward`, Category is written first but is
    // field 100 and ends up last. A field set to zero or to an empty string still takes its bytes,
    // as "F0 01 00" shows.
    const Case cases[] = {
        {"qwpb.ReqEnter", "", ""},
        {"qwpb.ReqEnter", "Rt: RT_Ping", "50 64"},
        {"qwpb.ReqEnter", "Enter {}", "A2 01 00"},
        {"qwpb.Variant", "NValue: 0", "F0 01 00"},
        {"qwpb.Vector", "X: nan", "0D 00 00 C0 7F"},
        {"qwpb.DivisionEvent", "EventType: ET_HeartBeat TS: 1",
         "A0 01 15 F1 01 00 00 00 00 00 00 F0 3F"},
        {"qwpb.DivisionEvent", "TS: 1 RoomPlayerList {}", "F1 01 00 00 00 00 00 00 F0 3F C2 02 00"},
        {"qwpb.DivisionEvent", "EventType: ET_Self_Exit BanishReason: BR_SelfExit",
         "A0 01 08 F0 0B 00"},
        {"qwpb.DivisionEvent", "Mannequin: ''", "92 17 00"},
        {"qwpb.DivisionEvent", "PartyGameInfo {}", "92 3F 00"},
        {"qwpb.DivisionEvent", "PartyGameAbnormalExitPenaltyPoint: 0", "A8 3F 00"},
        {"qwpb.ReqChat", "Msg: 'hi'", "A2 01 02 68 69"},
        {"qwpb.ReqVoice", "TT: TT_Except Except: 'u1' Voice: '\\x01\\x02' Control: true",
         "28 14 7A 02 75 31 A2 01 02 01 02 F0 01 01"},
        {"qwpb.ReqSetOnlineStatus", "OnlineStatus: 'party'", "52 05 70 61 72 74 79"},
        {"qwpb.ReqBlock", "bUser {}", "52 00"},
        {"qwpb.ReqAcquire", "Key: 'k' Period: 1", "F2 01 01 6B C0 02 01"},
        {"qwpb.Acquired", "Till: 1", "A1 01 00 00 00 00 00 00 F0 3F"},
        {"qwpb.InviteReplyInfo", "Guest: 'abc' Accept: RoomIsFull", "52 03 61 62 63 A0 01 04"},
        {"qwpb.InviteInfo", "ToRegion: 'abc' MaxUserCount: 16", "8A 02 03 61 62 63 E0 03 10"},
        {"qwpb.ReqAskOneToOne", "Receiver: 'abc'", "A2 01 03 61 62 63"},
        {"qwpb.ReqAnswerOneToOne", "Accept: true", "A0 01 01"},
        {"qwpb.ReqCancelOneToOne", "Reason: CR_Distance", "50 0A"},
        {"qwpb.DEAnswerMakeNickName", "Sender: 'a' NickName: 'b' Accept: EO_Decline",
         "52 01 61 A2 01 01 62 F0 01 01"},
        {"qwpb.ReqAnswerMakeNickName", "Accept: true", "50 01"},
        {"qwpb.UserOption", "Key: 'WorldPush' Value { Selector: VS_I32 I32Value: 2 }",
         "52 09 57 6F 72 6C 64 50 75 73 68 A2 01 05 50 0A F0 01 02"},
        {"qwpb.FriendDetail", "Pos: FPOnline IsValidVersion: true", "A0 01 03 90 03 01"},
        {"qwpb.VehicleGet", "VehicleId: 'v' Seat { Seat: 'owner' UserId: 'u' }",
         "52 01 76 A2 01 0B 52 05 6F 77 6E 65 72 A2 01 01 75"},
        {"qwpb.VehicleCreate",
         "VehicleId: 'v' Seat { Seat: '1' UserId: 'a' } Seat { Seat: '2' UserId: 'b' }",
         "52 01 76 C2 02 07 52 01 31 A2 01 01 61 C2 02 07 52 01 32 A2 01 01 62"},
        {"qwpb.VehicleAction", "Action: 'horn'", "A2 01 04 68 6F 72 6E"},
        {"qwpb.ResPortal", "MapCode: 'm' ScreenMode: None_Mode", "F2 01 01 6D C0 02 02"},
        {"qwpb.PortalLeaved", "UserIds: 'a' UserIds: ''", "52 01 61 52 00"},
        {"qwpb.ResGetDivisionInfo", "MaxUserCount: 16", "90 08 10"},
        {"qwpb.ResGetDivisionInfo", "EnableSpectator: true", "B0 09 01"},
        {"qwpb.PopularMap", "Like: 1", "C0 02 01"},
        {"qwpb.MapSubInfo", "Hate: 1", "A8 01 01"},
        {"qwpb.FriendMapLikeInfo", "Type: HateMap", "A0 01 02"},
        {"qwpb.CustomMapTargetInfo", "MapId: ''", "A2 01 00"},
        {"qwpb.ResCustomMapInfo", "Infos: '' Infos: '\\x01'", "52 00 52 01 01"},
        {"qwpb.Decoration", "ItemTime: 2", "C9 01 00 00 00 00 00 00 00 40"},
        {"qwpb.ActivatedItem", "Till: 1.5", "F1 01 00 00 00 00 00 00 F8 3F"},
        {"qwpb.ReqPlayGame", "GamePlayData { Key: 'totalTouch' NValue: 37 }",
         "C2 02 0F 52 0A 74 6F 74 61 6C 54 6F 75 63 68 F0 01 25"},
        {"qwpb.GamePlayer", "PlayerId: 'u1' GameObjectId: 'g1' GE: GE_Ready FirstPlayer: true",
         "52 02 75 31 F2 01 02 67 31 E0 03 01 D0 05 01"},
        {"qwpb.ReqGetReward", "Category: 'd' QuestId: 'q' DUID: 'i'",
         "52 01 71 A2 01 01 69 A2 06 01 64"},
        {"qwpb.ResGetMermaidUnderwaterCaveWorldRanking",
         "MyRank: 7 MyScore: 63.25 WorldRank { Id: 'a' Name: 'b' score: 60 } SeasonClearTime: "
         "1.7e9",
         "50 07 59 00 00 00 00 00 A0 4F 40 F2 01 11 52 01 61 A2 01 01 62 F1 01 00 00 00 00 00 00 "
         "4E 40 "
         "C1 02 00 00 00 40 FC 54 D9 41"},
        {"qwpb.PlayerPartyGameInfo", "IsPlay: true SenseGameInfo { Round: 2 SelectedStick: 1 }",
         "60 01 C2 02 05 50 02 A0 01 01"},
        {"qwpb.PlayerPartyGameInfo", "UFOInfo { Location: -999 }",
         "A2 01 09 51 00 00 00 00 00 38 8F C0"},
        {"qwpb.DEPartyGameInGameRoundInfo", "GameResults { key: 'abc' value { IsPlay: true } }",
         "A2 01 09 0A 03 61 62 63 12 02 60 01"},
        {"qwpb.PartyGameResult", "GameRank: 1", "F8 01 01"},
        {"qwpb.ResVezeZurozuInfo", "RewardHistory: [true, false, true]", "F2 01 03 01 00 01"},
        {"qwpb.JumpPracticeUserInfo", "clearState: [JPClearStarBronze, JPClearStarGold]",
         "F2 01 02 03 05"},
        {"qwcommonpb.RoomOption", "Access: RA_H_Lobby", "50 1E"},
        {"qwcommonpb.RoomInfo", "DivisionNotice {}", "CA 07 00"},
        {"qwcommonpb.RoomInfo", "SharedObjectRandomSeed: -1",
         "88 0C FF FF FF FF FF FF FF FF FF 01"},
        {"qwcommonpb.Vehicle", "Headlight: true", "C0 02 01"},
        {"qwcommonpb.PortalIncoming", "UserIds: ''", "F2 01 00"},
        {"qwcommonpb.SharedObject", "ObjectState: 'on' type: WO_ChangeableObject",
         "F2 01 02 6F 6E 90 03 01"},
        {"qwcommonpb.SharedObject", "ExpireTIme: 1.5", "E1 03 00 00 00 00 00 00 F8 3F"},
        {"qwcommonpb.ItemUse", "Till: 1", "C0 02 01"},
        {"qwcommonpb.Event", "RewardGetStart: 1", "91 03 00 00 00 00 00 00 F0 3F"},
        {"qwcommonpb.TreasureBoxes", "TimeExpire: 1 Boxes { Pos: 3 }",
         "51 00 00 00 00 00 00 F0 3F A2 01 03 A0 01 03"},
    };
    for (const Case& one : cases) {
        auto message = Make(one.type, one.fields);
        EXPECT_EQ(Hex(Wire::Encode(*message)), one.bytes) << one.type << ' ' << one.fields;
        // An empty message of the same type, so that nothing in it can come from the one that was
        // encoded.
        std::unique_ptr<google::protobuf::Message> read(message->New());
        // Decodes the bytes of the table, not the output above, so reading is checked even where
        // writing has failed.
        EXPECT_TRUE(Wire::Decode(Bytes(one.bytes), *read));
        // The `X: nan` case needs `Wire::Equal` to take two NaNs as equal, which a plain
        // comparison of floats would not.
        EXPECT_TRUE(Wire::Equal(*read, *message)) << one.type << ' ' << one.fields;
    }
}
