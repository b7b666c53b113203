/*
 * Runs a RoomServer in the same process and drives it through Visitors, clients that log in, enter
 * and collect the events they hear. Heard(n) waits for n events and gives them as "Type account",
 * taking them off the list, so a test has to read what earlier steps caused before it checks the
 * next. A bare Heard(5) skips the five events of one's own entry. Most tests play one story among
 * two or three members; the last ones order failures and send spoilt messages to show that the
 * others go on.
 */
#include "servers/room/RoomServer.h"

#include <google/protobuf/message.h>
#include <gtest/gtest.h>

#include <limits>

#include "servers/room/RoomVisitors.h"

namespace {

using Events = std::vector<std::string>;

/// Puts the worst into every field.
void Spoil(google::protobuf::Message& message, int depth = 0) {
    // Walks the fields by reflection, so a field added to the protocol later is spoilt as well, as
    // long as its type is handled below.
    const auto& reflection = *message.GetReflection();
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
        const auto* field = message.GetDescriptor()->field(i);
        using Field = google::protobuf::FieldDescriptor;
        // Takes both the setter and the adder for a type and uses the one that fits: a repeated
        // field gets one bad element, a single one is overwritten.
        auto put = [&](auto set, auto add, auto value) {
            field->is_repeated() ? (reflection.*add)(&message, field, value)
                                 : (reflection.*set)(&message, field, value);
        };
        using Reflection = google::protobuf::Reflection;
        switch (field->cpp_type()) {
            case Field::CPPTYPE_INT32:
                // The smallest int32 has no positive counterpart, so it catches negating as well
                // as negative counts and indices.
                put(&Reflection::SetInt32, &Reflection::AddInt32,
                    std::numeric_limits<int32_t>::min());
                break;
            case Field::CPPTYPE_FLOAT:
                // Comparisons with NaN are false, so it slips through a check that merely asks
                // whether a value is too large.
                put(&Reflection::SetFloat, &Reflection::AddFloat, std::nanf(""));
                break;
            case Field::CPPTYPE_DOUBLE:
                put(&Reflection::SetDouble, &Reflection::AddDouble,
                    std::numeric_limits<double>::infinity());
                break;
            case Field::CPPTYPE_BOOL: put(&Reflection::SetBool, &Reflection::AddBool, true); break;
            case Field::CPPTYPE_ENUM:
                // SetEnumValue takes a bare number instead of a descriptor, so a value without a
                // name can be put in.
                put(&Reflection::SetEnumValue, &Reflection::AddEnumValue, -77);
                break;
            case Field::CPPTYPE_STRING:
                // The caller itself, where an account belongs.
                put(&Reflection::SetString, &Reflection::AddString, std::string("eve"));
                break;
            case Field::CPPTYPE_MESSAGE:
                // Messages may contain themselves, so this needs an end. The outermost has depth
                // 0; one at depth 4 still gets its plain fields but no messages of its own.
                if (depth > 3) break;
                Spoil(*(field->is_repeated() ? reflection.AddMessage(&message, field)
                                             : reflection.MutableMessage(&message, field)),
                      depth + 1);
                break;
            // 64-bit and unsigned integers stay as they are.
            default: break;
        }
    }
}

// The request is the default instance of its type. It lives as long as the program, so the
// reference stays good, and it serves as a pattern from which New() makes empty messages.
struct AnyCall {
    const char* path;
    const google::protobuf::Message& request;
};
// The list of services is included with CALL defined to make one element of an entry: CALL(S, N,
// Q, R) becomes the path "/qwpb.S/N" with the default instance of qwpb::Q. Streams are taken like
// plain calls. An entry added to that list is tested without a change here.
std::vector<AnyCall> AllCalls() {
    return {
#define CALL(service, name, request, response) \
    {"/qwpb." #service "/" #name, qwpb::request::default_instance()},
#define STREAM CALL
#include "module/app/world-protocol/Services.inc"
#undef CALL
#undef STREAM
    };
}

}  // namespace

TEST(RoomServer, MembersHearEachOther) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    qwcommonpb::RoomOption option;
    // Two places and no title, so the same option leads bob into ann's room.
    option.set_maxusercount(2);
    ann.Enter(Requests::EnterRandom({.avatar = "A"}, option));
    // What everyone hears on entering, in this order. Events that concern no account have nothing
    // after the blank.
    EXPECT_EQ(ann.Heard(5), (Events{"Entered ann", "RoomInfo ", "Players ", "Mine ", "Enter ann"}));
    bob.Enter(Requests::EnterRandom({}, option));
    EXPECT_EQ(bob.Heard(5).size(), 5u);
    EXPECT_EQ(ann.Heard(1), Events{"Enter bob"});
    // Where bob will stand is known at once.
    EXPECT_GT(ann.Last().newplayer().spawnpos().x(), 0);
    EXPECT_EQ(ann.Last().newplayer().spawnpos().x(),
              bob.Call(QWorld::GetSpawnPoint, {})->spawnpos().x());

    EXPECT_TRUE(ann.Call(QCommon::Chat, *Requests::Chat("hi")));
    EXPECT_EQ(ann.Heard(1), Events{"Chat ann"});
    EXPECT_EQ(bob.Heard(1), Events{"Chat ann"});
    EXPECT_EQ(bob.Last().chat(), "hi");

    auto moves = bob.client.Open(QCommon::Move, {}, bob.headers);
    // Both go over one stream, so ann hears them in the order in which they were written.
    moves.Write(Requests::Move({.angle = 90}));
    moves.Write(Requests::Act("IDLE"));
    EXPECT_EQ(ann.Heard(2), (Events{"Move bob", "Action bob"}));
    moves.Write(Requests::SwitchItem("item_giant", "ann", true));
    // Using an item is told to its user, too. That this is the next thing bob hears also shows
    // that his own Move and Action did not come back to him.
    for (Visitor* visitor : {&ann, &bob}) EXPECT_EQ(visitor->Heard(1), Events{"ActivateItem bob"});
    ann.stream.Write(Requests::Ping());
    // The answer to a ping goes to the one who sent it and names no account.
    EXPECT_EQ(ann.Heard(1), Events{"HeartBeat "});

    EXPECT_TRUE(bob.Call(QCommon::Exit, {}));
    // The same departure has two names: Self_Exit for the one who goes, Exit for those who stay.
    EXPECT_EQ(bob.Heard(1), Events{"Self_Exit bob"});
    EXPECT_EQ(ann.Heard(1), Events{"Exit bob"});
    // Who makes a room is alone there, though the former one has a place.
    option.set_title("Bob's");
    // A second visitor with the same account, as if bob came back on a new line with a new token.
    Visitor again(world, server, "bob");
    again.Enter(Requests::EnterRandom({}, option));
    again.Heard(5);
    EXPECT_TRUE(again.Call(QCommon::Chat, *Requests::Chat("hello?")));
    EXPECT_EQ(again.Heard(1), Events{"Chat bob"});
    EXPECT_TRUE(Until(world, [&] { return bob.left; }));
    server.Remove("ann", qwcommonpb::BR_Kick);
    // Had bob's "hello?" reached the former room, ann would have heard a Chat before this.
    EXPECT_EQ(ann.Heard(1), Events{"Self_Exit ann"});
    EXPECT_EQ(ann.Last().banishreason(), qwcommonpb::BR_Kick);
}

TEST(RoomServer, TurnsStrangersAway) {
    engine::TestWorld world;
    RoomServer server;
    Visitor eve(world, server, "eve");
    // Replaces the token from her login by one that the server never gave out.
    eve.headers = {{"token", "guessed"}};
    EXPECT_EQ(eve.Call(QCommon::Chat, {}).Error().code, engine::RpcStatus::Unauthenticated);
    // The stream is turned away as soon as it opens, before a request on it is read, so it doesn't
    // matter that this is just a ping.
    eve.Enter(Requests::Ping());
    EXPECT_TRUE(Until(world, [&] { return eve.left; }));
}

TEST(RoomServer, NobodyIsLedFromAWorldIntoALobbyOrAParty) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::EnterRandom({}, Requests::Lobby()));
    ann.Heard(5);
    // Looking for a game is meant to bring a party into being, so that there is a lobby and a
    // party for bob to be kept out of.
    EXPECT_TRUE(ann.Call(QParty::SearchGameRoom, {}));
    Visitor bob(world, server, "bob");
    bob.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    bob.Heard(5);
    // Without a map the server looks for any open Normal room but the one bob is in. His beach is
    // the only one of that kind, so the call succeeds with an empty answer.
    auto found = bob.Call(QWorld::QuickEnterRoom, {});
    ASSERT_TRUE(found);
    EXPECT_EQ(found->divisionid(), "");
}

TEST(RoomServer, WhoComesLaterIsToldHowThingsStand) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    ann.Heard(5);
    qwpb::ReqAttachObject balloon;
    balloon.set_objectid("balloon");
    EXPECT_TRUE(ann.Call(QWorld::AttachObject, balloon));
    qwpb::ReqSetShareObject door;
    door.set_objectid("door:1");
    door.set_objectstate("open");
    EXPECT_TRUE(ann.Call(QWorld::SetSharedObject, door));
    qwpb::ReqPictureMode picture;
    picture.set_mode(qwpb::Selfie);
    EXPECT_TRUE(ann.Call(QWorld::PictureMode, picture));
    // A move has no answer of its own. The end of the stream tells that the server has read it;
    // without waiting for that, bob might come before ann has moved.
    bool hasMoved = false;
    auto moves = ann.client.Open(QCommon::Move, {.ended = [&](const auto&) { hasMoved = true; }},
                                 ann.headers);
    moves.Write(Requests::Move({.world = {3, 0, 0}}));
    moves.CloseWrites();
    EXPECT_TRUE(Until(world, [&] { return hasMoved; }));
    EXPECT_TRUE(ann.Call(QCommon::SetProfile, {}));
    // Her own move is missing here, since the mover doesn't hear it.
    EXPECT_EQ(ann.Heard(4), (Events{"SetAttachObject ann", "SharedObject ann", "ChangeStatus ann",
                                    "ChangeProfile ann"}));

    Visitor bob(world, server, "bob");
    bob.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    bob.Heard(5);
    // The list holds those who were there before, so bob isn't in it himself.
    ASSERT_EQ(bob.before.players_size(), 1);
    EXPECT_EQ(bob.before.players(0).attachobject(), "balloon");
    EXPECT_EQ(bob.before.players(0).busystatus(), qwpb::RoomPlayer_Busy_B_Selfie);
    EXPECT_EQ(bob.before.players(0).pos().x(), 3);
    EXPECT_EQ(bob.room.sharedobject(0).objectstate(), "open");

    qwpb::ReqChangeRoomPlayType watch;
    watch.set_changeplaytype(qwcommonpb::RoomPlayType_Enum_Spectator);
    EXPECT_TRUE(ann.Call(QWorld::ChangeRoomPlayType, watch));
    // Becoming a watcher ends the selfie first, hence the change of status before the change of
    // play type.
    EXPECT_EQ(bob.Heard(2), (Events{"ChangeStatus ann", "ChangePlayType ann"}));
    EXPECT_TRUE(ann.Call(QCommon::Exit, {}));
    // Ann came first and owned the room; when she goes, the room passes to bob.
    EXPECT_EQ(bob.Heard(2), (Events{"Exit ann", "ChangeOwner bob"}));
}

TEST(RoomServer, OnlyItsOwnerWritesTheNoticeAndSignsAsHimself) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    // The order matters: ann enters first and so becomes the owner.
    for (auto [visitor, name] : {std::pair(&ann, "Ann"), {&bob, "Bob"}}) {
        visitor->Enter(
            Requests::Enter({.name = name}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
        visitor->Heard(5);
    }
    // Takes bob's arrival off ann's list.
    ann.Heard(1);
    qwpb::ReqSetDivisionNotice notice;
    notice.set_message("hello");
    // A name of her own choosing, which the server must replace by the one she entered with.
    notice.set_name("Zoë");
    EXPECT_FALSE(bob.Call(QWorld::SetNotice, notice));
    EXPECT_TRUE(ann.Call(QWorld::SetNotice, notice));
    // Bob's refused attempt must not have sent anything, or it would stand here before ann's
    // notice.
    EXPECT_EQ(bob.Heard(1), Events{"ChangeNotice ann"});
    EXPECT_EQ(bob.Last().changenotice().name(), "Ann");
}

TEST(RoomServer, ThereAreAsManyPlacesToPlayAndToWatchAsTheRoomHas) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    qwcommonpb::RoomOption option;
    option.set_title("Ann's");
    option.set_maxusercount(1);
    option.set_enablespectator(true);
    ann.Enter(Requests::EnterRandom({}, option));
    ann.Heard(5);
    std::vector<std::unique_ptr<Visitor>> watchers;
    // Guests 0 to 4 may watch and guest 5 is turned away: there are five places for watchers,
    // although the room has one for players.
    for (int i = 0; i < 6; ++i) {
        // Kept until the end of the test, so that the places stay taken.
        auto& next = *watchers.emplace_back(
            std::make_unique<Visitor>(world, server, "guest" + std::to_string(i)));
        next.Enter(Requests::Enter({}, ann.room.id(), qwcommonpb::RoomPlayType_Enum_Spectator));
        // Waits for either outcome, so a wrong one fails in the next line and not by running out
        // of time.
        EXPECT_TRUE(Until(world, [&] { return next.left || next.room.id() == ann.room.id(); }));
        EXPECT_EQ(next.left, i == 5) << i;
    }
    qwpb::ReqChangeRoomPlayType play;
    play.set_changeplaytype(qwcommonpb::RoomPlayType_Enum_Player);
    // Ann has the only place to play, so a watcher can't change over.
    EXPECT_EQ(watchers[0]->Call(QWorld::ChangeRoomPlayType, play).Error().text, "10109");
}

TEST(RoomServer, NobodyFillsARoomUntilNobodyElseGetsIn) {
    engine::TestWorld world;
    RoomServer server;
    Visitor eve(world, server, "eve");
    eve.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    eve.Heard(5);
    qwpb::ReqSetShareObject thing;
    // 4 MiB for a single state is refused at once, whatever else the room holds.
    thing.set_objectstate(std::string(4 << 20, 's'));
    EXPECT_FALSE(eve.Call(QWorld::SetSharedObject, thing));
    // 60 KiB is fine for one object, so from here on it is the sum that has to hit a limit.
    thing.set_objectstate(std::string(60 << 10, 's'));
    int kept = 0;
    // Adds one for an object that was kept and nothing for the refusal that ends the loop, so
    // `kept` is the number the room holds. The bound of 1000 stops the test if there is no limit.
    for (bool isKept = true; isKept && kept < 1000; kept += isKept) {
        // A new id each time, since the same id would just replace the former state.
        thing.set_objectid("door:" + std::to_string(kept));
        isKept = bool(eve.Call(QWorld::SetSharedObject, thing));
    }
    EXPECT_LT(kept, 1000);
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    ann.Heard(5);
    // Even filled to the limit, the room can be described to a newcomer in full.
    EXPECT_EQ(ann.room.sharedobject_size(), kept);
    // Nor does the list of rooms grow with what one room says.
    qwpb::ReqSetDivisionNotice notice;
    notice.set_message(std::string(60 << 10, 'n'));
    EXPECT_TRUE(eve.Call(QWorld::SetNotice, notice));
    // First a title of 30 KiB with a short map code, then a map id and map code of that length. As
    // a map is given, the server makes a room for the wish instead of looking for any open one.
    for (const bool isCode : {false, true}) {
        qwpb::ReqQuickEnterRoom wish;
        const std::string word(30 << 10, 'w');
        (isCode ? wish.mutable_option()->mutable_mapid() : wish.mutable_option()->mutable_title())
            ->assign(word);
        wish.mutable_option()->set_mapcode(isCode ? word : "map/Garden");
        for (int i = 0; i < 50; ++i) wish.mutable_option()->add_tags("tag");
        EXPECT_TRUE(eve.Call(QWorld::QuickEnterRoom, wish));
    }
    auto list = ann.Call(QWorld::SearchRoom, {});
    ASSERT_TRUE(list);
    // The beach and the two rooms made by eve's wishes.
    EXPECT_EQ(list->rooms_size(), 3);
    // Any one of the long words has 30,720 bytes, so neither they nor the notice nor the shared
    // objects may be in the list.
    EXPECT_LT(list->ByteSizeLong(), 2000U);
}

TEST(RoomServer, ASharedPictureIsThereAgainWhenItsOwnerHasShopped) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    ann.Heard(5);
    qwpb::ReqSharePicture picture;
    picture.set_share(true);
    picture.set_picture("png");
    EXPECT_TRUE(ann.Call(QWorld::SharePicture, picture));
    qwpb::ReqShopBusy shop;
    shop.set_enter(true);
    EXPECT_TRUE(ann.Call(QWorld::ShopBusy, shop));
    // An empty request has enter unset and so means that she leaves the shop.
    EXPECT_TRUE(ann.Call(QWorld::ShopBusy, {}));
    EXPECT_EQ(ann.Heard(3).size(), 3u);
    // Going back to Idle would be wrong here: the picture was shared before the shop and still is.
    EXPECT_EQ(ann.Last().busystatus(), qwpb::RoomPlayer_Busy_B_SharePicture);
    // Now sharing itself ends, and nothing is left to go back to.
    EXPECT_TRUE(ann.Call(QWorld::SharePicture, {}));
    EXPECT_EQ(ann.Heard(1).size(), 1u);
    EXPECT_EQ(ann.Last().busystatus(), qwpb::RoomPlayer_Busy_B_Idle);
}

TEST(RoomServer, ATimedObjectGoesBackForEverybodyByItself) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    ann.Heard(5);
    qwpb::ReqSetShareObject lamp;
    lamp.set_objectid("lamp:1");
    lamp.set_objectstate("on");
    lamp.set_nextobjectstate("off");
    lamp.set_type(qwcommonpb::WO_TimeLimitObject);
    lamp.set_expiretime(0.3);
    EXPECT_TRUE(ann.Call(QWorld::SetSharedObject, lamp));
    // While the lamp is on, it can't be switched on again.
    EXPECT_EQ(ann.Call(QWorld::SetSharedObject, lamp).Error().text, "10330");
    // The second event comes when the time is up. It names no account, as nobody did it.
    EXPECT_EQ(ann.Heard(2), (Events{"SharedObject ann", "SharedObject "}));
    EXPECT_EQ(ann.Last().sharedobject().objectstate(), "off");
    // The refusal above lasted only as long as the lamp was on.
    EXPECT_TRUE(ann.Call(QWorld::SetSharedObject, lamp));
}

TEST(RoomServer, APrivateTalkIsAskedForAndEndsWithEitherSide) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    for (Visitor* visitor : {&ann, &bob}) {
        visitor->Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
        visitor->Heard(5);
    }
    // Bob's arrival, which ann heard after her own entry.
    ann.Heard(1);
    qwpb::ReqAskOneToOne ask;
    ask.set_receiver("ann");
    // Nobody can ask himself for a talk.
    EXPECT_EQ(ann.Call(QWorld::AskOneToOne, ask).Error().text, "10010");
    ask.set_receiver("bob");
    EXPECT_TRUE(ann.Call(QWorld::AskOneToOne, ask));
    EXPECT_EQ(bob.Heard(1), Events{"OneToOne ann"});
    qwpb::ReqAnswerOneToOne answer;
    answer.set_accept(true);
    EXPECT_TRUE(bob.Call(QWorld::AnswerOneToOne, answer));
    // The first answer used up the question, so there is none left to accept.
    EXPECT_EQ(bob.Call(QWorld::AnswerOneToOne, answer).Error().text, "10011");
    EXPECT_EQ(ann.Heard(3), (Events{"AnswerOneToOne bob", "ChangeStatus ann", "ChangeStatus bob"}));
    // The two changes of status, which bob hears like ann.
    bob.Heard(2);
    // Her camera, just opened, closes as the talk begins. To whom she seems free, her words are shown.
    qwpb::ReqPictureMode camera;
    // Both calls succeed but send no ChangeStatus while the talk lasts; the list ann reads at the
    // end would otherwise begin with it.
    for (auto mode : {qwpb::Selfie, qwpb::Off}) {
        camera.set_mode(mode);
        EXPECT_TRUE(ann.Call(QWorld::PictureMode, camera));
    }
    EXPECT_TRUE(bob.Call(QCommon::Exit, {}));
    // Leaving ends the talk first: the quit, then both are free again, and just then the exit.
    EXPECT_EQ(ann.Heard(4),
              (Events{"QuitOneToOne bob", "ChangeStatus bob", "ChangeStatus ann", "Exit bob"}));
}

TEST(RoomServer, FriendsAreInvitedTogetherAndAnswerEachForHimself) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    Visitor carl(world, server, "carl");
    // Three different rooms, so the invitations and replies have to cross from one into another.
    for (auto [visitor, room] : {std::pair(&ann, "beach"), {&bob, "park"}, {&carl, "garden"}}) {
        visitor->Enter(Requests::Enter({}, room, qwcommonpb::RoomPlayType_Enum_Player));
        visitor->Heard(5);
    }
    qwpb::ReqInvite invitation;
    for (const char* guest : {"bob", "carl"}) {
        invitation.set_invited(guest);
        EXPECT_TRUE(ann.Call(QWorld::Invite, invitation)) << guest;
    }
    invitation.set_invited("dora");
    // There is no dora on the server, so she can't be invited.
    EXPECT_EQ(ann.Call(QWorld::Invite, invitation).Error().text, "10015");
    EXPECT_EQ(bob.Heard(1), Events{"Invited ann"});
    EXPECT_EQ(carl.Heard(1), Events{"Invited ann"});
    qwpb::ReqAcceptInvite answer;
    answer.set_accept(qwcommonpb::Decline);
    // The answer doesn't say whose invitation it is for; the server has to know that itself.
    EXPECT_TRUE(carl.Call(QWorld::AcceptInvite, answer));
    answer.set_accept(qwcommonpb::Accept);
    EXPECT_TRUE(bob.Call(QWorld::AcceptInvite, answer));
    // Both replies arrive, as the second invitation didn't replace the first.
    EXPECT_EQ(ann.Heard(2), (Events{"InviteReply carl", "InviteReply bob"}));
    // Bob's phone refuses a later one unseen: ann's still holds when its host has left, and as long as ann is there.
    invitation.set_invited("bob");
    EXPECT_TRUE(carl.Call(QWorld::Invite, invitation));
    // Blocking turns down carl's invitation and leaves ann's, which is older, as it was.
    answer.set_accept(qwcommonpb::BlockOption);
    EXPECT_TRUE(bob.Call(QWorld::AcceptInvite, answer));
    EXPECT_TRUE(carl.Call(QCommon::Exit, {}));
    answer.set_accept(qwcommonpb::Accept);
    // Bob has accepted ann's invitation once already and can do so again while she is there.
    EXPECT_TRUE(bob.Call(QWorld::AcceptInvite, answer));
    EXPECT_TRUE(ann.Call(QCommon::Exit, {}));
    // With ann gone her invitation is void, and bob has no other.
    EXPECT_EQ(bob.Call(QWorld::AcceptInvite, answer).Error().text, "10011");
}

TEST(RoomServer, WhoIsInvitedIntoAFullRoomMayWatchWhereThatIsPossible) {
    engine::TestWorld world;
    RoomServer server;
    Visitor bob(world, server, "bob");
    bob.Enter(Requests::Enter({}, "park", qwcommonpb::RoomPlayType_Enum_Player));
    bob.Heard(5);
    for (const bool canWatch : {true, false}) {
        // One who changes rooms would hear the end of the former one, too.
        Visitor ann(world, server, canWatch ? "ann" : "another ann");
        qwcommonpb::RoomOption option;
        option.set_title("Ann's");
        // Ann takes the only place herself, so the room is full before bob is invited.
        option.set_maxusercount(1);
        option.set_enablespectator(canWatch);
        ann.Enter(Requests::EnterRandom({}, option));
        ann.Heard(5);
        qwpb::ReqInvite invitation;
        invitation.set_invited("bob");
        invitation.set_playtype(qwcommonpb::RoomPlayType_Enum_Player);
        EXPECT_TRUE(ann.Call(QWorld::Invite, invitation));
        qwpb::ReqAcceptInvite answer;
        answer.set_accept(qwcommonpb::Accept);
        // The error tells bob's client whether to offer watching: one code where the room has
        // watchers, another where it hasn't.
        EXPECT_EQ(bob.Call(QWorld::AcceptInvite, answer).Error().text,
                  canWatch ? "10062" : "10115");
        EXPECT_EQ(ann.Heard(1), Events{"InviteReply bob"});
        // Bob said Accept, but ann is told why he doesn't come.
        EXPECT_EQ(ann.Last().invitereply().accept(), qwcommonpb::RoomIsFull);
        answer.set_playtype(qwcommonpb::RoomPlayType_Enum_Spectator);
        // The failed attempt has not used up the invitation, so he may answer it again, this time
        // as a watcher.
        EXPECT_EQ(bool(bob.Call(QWorld::AcceptInvite, answer)), canWatch);
    }
}

TEST(RoomServer, FailsAsItIsTold) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    for (Visitor* visitor : {&ann, &bob}) {
        visitor->Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
        visitor->Heard(5);
    }
    ann.Heard(1);
    // Gives back the pending answer instead of waiting for it as Visitor's Call does, because some
    // of these orders keep it from coming.
    auto says = [](Visitor& visitor, const char* text) {
        return visitor.client.Call(QCommon::Chat, *Requests::Chat(text), visitor.headers);
    };
    // One order and what follows from it when ann says something: whether bob hears it, whether
    // she gets an answer within half a second, and with which status.
    struct Case {
        const char* order;
        bool isHeard;
        /// The others still wait after half a second.
        bool isAnswered;
        int code;
    };
    // Loses the answer after the call was carried out, so bob hears it; "drop" below loses the
    // call itself. A status is given back as it is, while a code comes with status 2, gRPC's
    // Unknown.
    for (const Case& each : {Case{"lose Chat account=ann", true, false, 0},
                             {"drop account=ann", false, false, 0},
                             {"refuse Chat status=12", false, true, 12},
                             {"refuse Chat code=10062", false, true, 2},
                             {"twice Chat account=bob", true, true, 0},
                             {"delay Chat seconds=2", true, false, 0}}) {
        ASSERT_TRUE(server.Obey(each.order));
        auto answer = says(ann, each.order);
        auto began = std::chrono::steady_clock::now();
        Until(world, [&] {
            // Half a second of silence is enough proof where no answer is expected; the other
            // cases go on waiting for theirs.
            bool isLate = std::chrono::steady_clock::now() - began > std::chrono::milliseconds(500);
            return answer.Ready() || (isLate && !each.isAnswered);
        });
        EXPECT_EQ(answer.Ready(), each.isAnswered) << each.order;
        if (each.isAnswered) EXPECT_EQ(answer.Get().Error().code, each.code) << each.order;
        // The bool counts as 0 or 1, so this gives 2 for "twice", 1 for what is heard and 0 for
        // what is lost.
        size_t times = std::string_view(each.order).starts_with("twice") ? 2 : each.isHeard;
        EXPECT_EQ(bob.Heard(times), Events(times, "Chat ann")) << each.order;
        // Neither the others nor the next call wait for it.
        EXPECT_TRUE(bob.Call(QCommon::Chat, *Requests::Chat("fine")));
        // Ann is the one the orders were about. That this call works shows that an order is spent
        // after one use.
        EXPECT_TRUE(ann.Call(QCommon::Chat, *Requests::Chat("again")));
        bob.Heard(2);
        // The delayed answer does come in the end, and waiting for it keeps it out of the steps
        // that follow.
        if (each.order == std::string("delay Chat seconds=2"))
            EXPECT_TRUE(Until(world, [&] { return answer.Ready(); }));
    }
    // Ann has not read her events during the loop; this clears them for the checks below.
    ann.Heard(0);
    // A known order with a word that makes no sense is refused as a whole.
    EXPECT_FALSE(server.Obey("lose Chat often"));
    EXPECT_FALSE(server.Obey("explode"));

    // From here on ann is sent no events, though her line stays open.
    server.Obey("silence account=ann");
    EXPECT_TRUE(bob.Call(QCommon::Chat, *Requests::Chat("ann?")));
    ann.stream.Write(Requests::Ping());
    // Bob's words are missing, but the heartbeat came through: it has no event name that the
    // silence could hold back.
    EXPECT_EQ(ann.Heard(1), Events{"HeartBeat "});
    server.Obey("mend");
    bob.Heard(1);
    server.Obey("put ann 1 2 3 90");
    // She is made a watcher and then a player again, because a client takes the server's position
    // on coming back from watching.
    EXPECT_EQ(ann.Heard(2), (Events{"ChangePlayType ann", "ChangePlayType ann"}));
    EXPECT_EQ(ann.Last().changeplaytype().spawnpos().z(), 3);
    server.Obey("cut ann");
    EXPECT_TRUE(Until(world, [&] { return ann.left; }));
    // Bob heard both changes as well. The cut line then counts as leaving, and as ann was the
    // owner, the room becomes his.
    EXPECT_EQ(bob.Heard(4),
              (Events{"ChangePlayType ann", "ChangePlayType ann", "Exit ann", "ChangeOwner bob"}));
    // Who stayed would go on believing in doors that nobody else sees.
    server.Obey("forget");
    EXPECT_TRUE(Until(world, [&] { return bob.left; }));
}

/// Whatever a stranger or a member sends, the others go on.
TEST(RoomServer, NobodyBreaksIt) {
    engine::TestWorld world;
    RoomServer server;
    Visitor eve(world, server, "eve");
    engine::RpcHeaders nobody;
    // The first round comes without a token and the others with eve's, so both the refusal of
    // strangers and the handlers themselves are put to the test.
    for (const engine::RpcHeaders* headers : {&nobody, &eve.headers, &eve.headers}) {
        std::vector<engine::Answer<engine::RpcReply>> answers;
        for (const AnyCall& call : AllCalls()) {
            std::string path = call.path;
            // Would take eve out of her room in the middle of a round, and the calls after it
            // would come from outside.
            if (path.ends_with("/Exit")) continue;
            // New() makes an empty message of the same type, which belongs to the caller.
            std::unique_ptr<google::protobuf::Message> spoilt(call.request.New());
            Spoil(*spoilt);
            // Three kinds of body: nothing, which is a valid message with all fields at their
            // defaults; bytes that are no message, since a number made of 0xFF has no end; and a
            // well-formed message full of bad values.
            for (const std::string& bytes :
                 {std::string(), std::string(100, '\xFF'), spoilt->SerializeAsString()}) {
                // Sent without waiting, so the whole round is under way at once.
                answers.push_back(eve.channel.Call(path, bytes, *headers, 2));
            }
        }
        // Being refused is fine here. What counts is that no call is left hanging.
        EXPECT_TRUE(Until(world, [&] {
            return std::ranges::all_of(answers, [](const auto& answer) { return answer.Ready(); });
        }));
        // The last round comes from inside of a room.
        qwcommonpb::RoomOption option;
        // The wish for a room is spoilt, too, with the smallest int32 where it has such a number.
        Spoil(option);
        eve.Enter(Requests::EnterRandom({}, option));
    }
    // A newcomer who did nothing wrong must still get in, be answered and hear the room.
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    ann.Heard(5);
    EXPECT_TRUE(ann.Call(QCommon::Chat, *Requests::Chat("still here")));
    EXPECT_EQ(ann.Heard(1), Events{"Chat ann"});
}
