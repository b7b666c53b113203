/*
 * Exercises what players do with one another: lists, cards, reports, nicknames, private talks and
 * invitations. Most tests add the features they need to the scene, call Begin, let players in with
 * Come, and then push events as the room would or reply to calls the features have made. World
 * time only passes through Step, Run and RunUntil, so waits and timeouts are under each test's
 * control. The checks read open popups, recorded calls, HTTP requests and compared pictures.
 */
#include "engine/audio/SoundSource.h"
#include "engine/device/Keyboard.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloOfficialAccounts.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/Followings.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/TouchArea.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarMode.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/camera/WorldCamera.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/hud/WorldHud.h"
#include "module/app/world/item/Items.h"
#include "module/app/world/item/WorldInventoryPopup.h"
#include "module/app/world/people/BadgeRegistry.h"
#include "module/app/world/people/Invitations.h"
#include "module/app/world/people/LookAt.h"
#include "module/app/world/people/Nicknames.h"
#include "module/app/world/people/OneToOne.h"
#include "module/app/world/people/Profiles.h"
#include "module/app/world/people/Reports.h"
#include "module/app/world/people/RoomUsers.h"
#include "module/app/world/people/WorldBlockUserManagePopup.h"
#include "module/app/world/people/WorldFollowsPopup.h"
#include "module/app/world/people/WorldRoomUsersPopup.h"
#include "module/app/world/people/WorldSelectInviteUsersPopupController.h"
#include "module/app/world/people/WorldUserProfilePopup.h"
#include "module/app/world/people/WorldUserReportPopup.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/room/PortraitMode.h"
#include "module/app/world/room/WorldSounds.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/ReadyMap.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

constexpr auto player = qwcommonpb::RoomPlayType_Enum_Player;
constexpr auto spectator = qwcommonpb::RoomPlayType_Enum_Spectator;
using Ids = std::vector<std::string>;

TEST_F(WorldTest, RoomUsersAreKnownByWhatTheRoomTellsOfThem) {
    auto& users = scene.Add<RoomUsers>();
    Begin();
    Come("me");
    for (const char* user : {"bob", "carl", "dora"}) Come(user);
    EXPECT_EQ(users.Users(player), (Ids{"bob", "carl", "dora"}));
    // The count includes the user, while the list above leaves them out: three names, but four
    // players.
    EXPECT_EQ(users.Count(player), 4);
    // A known one who is told of again isn't there twice.
    Come("bob");
    EXPECT_EQ(users.Count(player), 4);

    qwpb::DivisionEvent room;
    room.set_eventtype(qwpb::ET_RoomInfo);
    room.mutable_room()->set_id("room");
    // Written in capitals on purpose: the owner has to be found although the player came in as
    // "carl".
    room.mutable_room()->set_owner("CARL");
    room.mutable_room()->set_maxusercount(4);
    room.mutable_room()->set_maxspectatorcount(1);
    Push(room);
    EXPECT_TRUE(users.GetRoomUser("carl")->isOwner);
    EXPECT_FALSE(users.GetRoomUser("bob")->isOwner);
    // Four players of at most four make the room full. Nobody watches yet, so the one place for
    // spectators is free.
    EXPECT_TRUE(users.IsMax(player));
    EXPECT_FALSE(users.IsMax(spectator));

    Leave("carl");
    EXPECT_EQ(users.Count(player), 3);
    // Somebody who has left no longer counts, but what is known of them can still be looked up.
    // Only an id that was never told gives null.
    ASSERT_NE(users.GetRoomUser("carl"), nullptr);
    EXPECT_EQ(users.GetRoomUser("nobody"), nullptr);
}

class FakeFollowings : public WorldFeature, public IFollowings {
public:
    // A single friend, whose id is also one of FakeUsers, so that the list has a friend among
    // strangers to show.
    bool IsFollowing(std::string_view user) const override { return user == "은지"; }
    std::string NameOf(std::string_view) const override { return {}; }
    void SetFollowing(const std::string&, bool) override {}
};

/// A room full of people.
class FakeUsers : public WorldFeature, public IRoomUsers {
public:
    // Makes twelve people: three with special traits and nine plain guests. Mina owns the room,
    // Benedicta has an official account with a badge, and the third has a nickname; long and
    // Korean names are there for the pictures.
    FakeUsers() {
        Add("Mina", "Captain");
        Add("Benedicta…", "");
        Add("은지", "친구");
        for (int i = 0; i < 9; ++i) Add("Guest " + std::to_string(i), "");
        users_["Mina"].isOwner = true;
        users_["Benedicta…"].isOfficialAccount = true;
        users_["Benedicta…"].badge = QuveloOfficialAccount::DefaultBadge;
    }
    const WorldRoomUser* GetRoomUser(std::string_view user) const override {
        auto found = users_.find(user);
        return found == users_.end() ? nullptr : &found->second;
    }
    const Ids& Users(PlayerInfo::PlayType mode) const override {
        // Everybody plays. Any other mode gets the empty list, which is what the spectators' tab
        // shows.
        return mode == player ? ids_ : none_;
    }
    int Count(PlayerInfo::PlayType mode) const override { return int(Users(mode).size()); }
    int Most(PlayerInfo::PlayType /*mode*/) const override { return 100; }
    engine::SceneObject* Figure(const std::string& /*user*/) const override { return nullptr; }
    engine::Event<>& Changed() override { return changed_; }

private:
    // The name also serves as the id. It is added to ids_ before the code is built from the size,
    // so the first one gets "@1likes.the.sea".
    void Add(const std::string& name, const std::string& nickName) {
        ids_.push_back(name);
        users_[name] = {.userId = name,
                        .userName = name,
                        .displayUserName = name,
                        .nickName = nickName,
                        .profile = "I like the sea, long walks and everybody who says hello first.",
                        .quveloCode = "@" + std::to_string(ids_.size()) + "likes.the.sea"};
    }
    // The transparent comparison lets GetRoomUser look up a string_view without making a string of
    // it.
    std::map<std::string, WorldRoomUser, std::less<>> users_;
    Ids ids_, none_;
    engine::Event<> changed_;
};

TEST_F(ScreenTest, TheListTellsWhoIsHere) {
    BadgeRegistry::Load();
    // One of the guests is blocked, and still has a row among the twelve counted below.
    BlockUserRegistry::Set({{.userId = "Guest 0"}});
    auto& scene = world.Create("World");
    scene.Add<FakeUsers>();
    scene.Add<FakeFollowings>();
    scene.Add<WorldController>();
    world.Step();
    WorldRoomUsersPopup::Toggle();
    world.Run(0.5);
    ExpectLook("module/app/world/people", "RoomUsers");
    auto* popup = WorldBasePopup::FindActive<WorldRoomUsersPopup>();
    EXPECT_EQ(popup->list->Count(), 12);
    // The other tab asks for spectators, of whom FakeUsers has none, so the same list has to empty
    // itself.
    Tap(popup->observers->Object());
    world.Step();
    EXPECT_EQ(popup->list->Count(), 0);
    ExpectLook("module/app/world/people", "NobodyWatches");
}

TEST_F(ScreenTest, CardsTellWhoSomebodyIs) {
    BlockUserRegistry::Set({{.userId = "Guest 0"}});
    // The same id as one of FakeUsers. It makes Mina's card the user's own and the other one a
    // stranger's, so both kinds are seen.
    Account::SetId("Mina");
    QuveloUserInfo& me = QuveloUserInfo::Instance();
    me.name = "Mina";
    me.quveloId = "mina.k";
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    world.http.Answer("https://api.test", R"({"isSuccess":true,"users":[]})");
    auto& scene = world.Create("World");
    scene.Add<FakeUsers>();
    scene.Add<WorldController>();
    world.Step();
    struct Case {
        const char* user;
        const char* picture;
    };
    for (const Case& each : {Case{"Mina", "OwnCard"}, Case{"은지", "Card"}}) {
        WorldUserProfilePopup::Show(each.user);
        world.Run(0.5);
        ExpectLook("module/app/world/people", each.picture);
    }
    // With all that a card can have.
    auto* card = WorldBasePopup::FindActive<WorldUserProfilePopup>();
    // These parts are switched on by hand, whatever would show them in a room, so that the layout
    // is tried with the most it can hold.
    for (const auto& button : {card->nickname, card->chat, card->coordi})
        button->Object().SetActive(true);
    card->more->SetActive(true);
    card->things->SetActive(true);
    card->description->text =
        "I collect every hat that was ever sold here, and I walk round the pond each evening. "
        "Ask me about fishing, and I won't stop before you do.";
    engine::ExpectFitsEveryPhone(world, "FullCard", [this](bool isUpright) { Turn(isUpright); });
}

TEST_F(ScreenTest, TheListOfBlockedPeopleKeepsWhoIsUnblockedInIt) {
    std::vector<BlockedUser> users = {
        {.userId = "mina", .name = "Mina"},
        {.userId = "ben", .name = "Ben with a rather long name that goes on"},
        {.userId = "eunji", .name = "은지"}};
    for (int i = 0; i < 9; ++i)
        users.push_back({.userId = "g" + std::to_string(i), .name = "Somebody"});
    BlockUserRegistry::Set(users);
    WorldBlockUserManagePopup::Show();
    world.Run(0.5);
    // Removed while the popup is open. The row stays, so all 12 are still listed, while the number
    // above the list already says 11.
    BlockUserRegistry::Remove("mina");
    auto* popup = WorldBasePopup::FindActive<WorldBlockUserManagePopup>();
    EXPECT_EQ(popup->list->Count(), 12);
    EXPECT_EQ(popup->blockUserCountText->text, "11/1000");
    ExpectLook("module/app/world/people", "Blocked");
}

TEST_F(ScreenTest, FriendsWhoAreHereComeFirst) {
    BadgeRegistry::Load();
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    QuveloRuntimeSettings::Active().worldWebHost = "https://worlds.test";
    // Five friends in an order that isn't the one wanted, with one favourite, one official account
    // and one long name. The second answer gives a state for only three of them.
    world.http.Answer("https://api.test", R"({"isSuccess":true,
        "followingUsers":[{"userId":"ben","name":"Ben with a rather long name that goes on"},
            {"userId":"eunji","name":"은지"},{"userId":"omar","name":"Omar","isOfficialAccount":true},
            {"userId":"zoe","name":"Zoë"},{"userId":"old","name":"Somebody who blocks me"}],
        "followingBookmarkUsers":[{"userId":"zoe","name":"Zoë"}],
        "followerUsers":[]})");
    world.http.Answer("https://worlds.test", R"({"isSuccess":true,"infos":[
        {"userId":"eunji","onlineStatus":"busy","isValidVersion":true},{"userId":"omar","onlineStatus":"on","isValidVersion":true},
        {"userId":"old","onlineStatus":"off","pos":4}]})");
    WorldFollowsPopup::Toggle();
    world.Run(1);
    auto* popup = WorldBasePopup::FindActive<WorldFollowsPopup>();
    EXPECT_EQ(popup->list->Count(), 5);
    ExpectLook("module/app/world/people", "Friends");
    // Nobody moves because of an invitation.
    auto& friends = FriendsInfoRegistry::Instance();
    // Sorts anew on each call, so a change in the registry would show at once. Omar leads as the
    // only one who is "on"; Eunji is busy.
    auto first = [&friends] { return WorldFollowsPopup::RowsOf(friends.Followings())[0].userId; };
    EXPECT_EQ(first(), "omar");
    friends.AddInviteTime("zoe");
    EXPECT_EQ(first(), "omar");

    // Whoever comes meanwhile is seen, if the service wants so.
    VezeZurozu::Net::ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(R"({"json":{"periodicOnlineCheck":{"real":true}}})");
    };
    world.http.Answer("https://worlds.test", R"({"isSuccess":true,"infos":[
        {"userId":"eunji","onlineStatus":"on","isValidVersion":true},
        {"userId":"old","onlineStatus":"on","pos":4}]})");
    // Six seconds give the repeated check time to ask again and take in the new states.
    world.Run(6);
    EXPECT_EQ(FriendsInfoRegistry::Instance().State("eunji"),
              FriendsInfoRegistry::OnlineState::Online);
    // Both are reported as "on", but this entry lacks isValidVersion and has a pos of 4, and it
    // has to stay offline. Eunji's entry is valid and turns online.
    EXPECT_EQ(FriendsInfoRegistry::Instance().State("old"),
              FriendsInfoRegistry::OnlineState::Offline);
    Tap(popup->followerModeToggle->Object());
    world.Run(0.2);
    EXPECT_EQ(popup->list->Count(), 0);
    ExpectLook("module/app/world/people", "NoFollowers");
    popup->Close();

    auto* picker = WorldBasePopup::Create<WorldSelectInviteUsersPopupController>();
    picker->Show({}, 2);
    // Started before anything is chosen, as its answer only comes with OnConfirm. It is taken at
    // the end of the test.
    auto choice = picker->Ask();
    world.Run(1);
    picker->OnSelection("eunji");
    picker->OnSelection("ben");
    world.Run(0.6);
    for (const char* user : {"omar", "ben"}) picker->OnSelection(user);
    ExpectLook("module/app/world/people", "Invite");
    // Whoever is chosen is seen beside the other tab's friends, too, and can be taken out there.
    Tap(picker->toggleFavorite->Object());
    EXPECT_EQ(picker->names->Count(), 2);
    // Takes one of the two chosen people out again, which leaves Eunji alone in the answer below.
    Tap(picker->names->Object());
    picker->OnConfirm();
    world.Run(0.5);
    ASSERT_EQ(choice.Take()->size(), 1U);
    EXPECT_EQ(choice.Take()->front().userId, "eunji");
}

TEST_F(ScreenTest, AReportStaysOpenUntilBothServicesHaveIt) {
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    QuveloRuntimeSettings::Active().worldWebHost = "https://worlds.test";
    world.http.Answer("https://api.test", R"({"isSuccess":true})");
    // The two services answer differently, so the report is only half delivered after the first
    // try.
    world.http.Answer("https://worlds.test", R"({"isSuccess":false})");
    auto& scene = world.Create("World");
    auto& reports = scene.Add<Reports>();
    scene.Add<WorldController>();
    world.Step();
    std::string told;
    reports.Report({.suspect = {"ben", "Ben with a rather long name that goes on"},
                    .contents = "Something that one doesn't say to anybody, 그리고 다른 말도"},
                   [&told](bool blocked) { told += blocked ? "blocked" : "reported"; });
    world.Run(0.5);
    ExpectLook("module/app/world/people", "Report");
    auto* popup = WorldBasePopup::FindActive<WorldUserReportPopup>();
    popup->OnClickReport();
    // A second tap while the first report is still on its way. It mustn't send anything: two
    // requests are counted below, one for each service.
    popup->OnClickReport();
    world.Run(0.5);
    EXPECT_EQ(world.http.Requests().size(), 2U);
    // The callback stays silent as long as one service is missing, so the caller can't take the
    // report for done.
    EXPECT_EQ(told, "");
    // Nobody is led out of the room for that.
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldSystemPopup>());
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldToast>());
    // Only what is missing goes out again.
    world.http.Answer("https://worlds.test", R"({"isSuccess":true})");
    popup->OnClickReport();
    world.Run(0.5);
    // Two requests before and one now: the service that already has the report isn't asked again.
    EXPECT_EQ(world.http.Requests().size(), 3U);
    EXPECT_EQ(told, "reported");

    // What the service refuses once it refuses always, and the worlds hear it all the same.
    world.http.Answer("https://api.test", R"({"isSuccess":false})");
    told.clear();
    reports.Report({.suspect = {"ben", "Ben"}}, [&told](bool) { told += "reported"; });
    world.Run(0.5);
    WorldBasePopup::FindActive<WorldUserReportPopup>()->OnClickReport();
    world.Run(0.5);
    EXPECT_EQ(told, "reported");

    // Who is blocked already needs no more than the report.
    VezeZurozu::Net::BlockUserRegistry::Add({.userId = "ben"});
    reports.Report({.suspect = {"ben", "Ben"}}, [&told](bool) { told += ", again"; });
    world.Run(0.5);
    // The button that also blocks, used on somebody who is blocked already. The report has to come
    // to its end all the same and call back.
    WorldBasePopup::FindActive<WorldUserReportPopup>()->OnClickReportAndBlock();
    world.Run(0.5);
    EXPECT_EQ(told, "reported, again");
}

/// With the screen of a room, in English.
class PeopleInRoomTest : public WorldTest {
protected:
    // The texts are loaded because some tests read them, such as the toast about a nickname. The
    // template brings the room's screen.
    PeopleInRoomTest() {
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        QuveloUserInfo::Instance().isRegistered = true;
    }
    // Only the envelope of an event, with its type and sender. Tests add the part that belongs to
    // the type, which often names the sender once more.
    static qwpb::DivisionEvent Told(qwpb::EventType type, const std::string& sender) {
        qwpb::DivisionEvent event;
        event.set_eventtype(type);
        event.set_sender(sender);
        return event;
    }
    /// By Bob, for a private talk.
    void BeAsked() {
        scene.Add<OneToOne>();
        Begin();
        Come("me");
        Come("bob", {1, 0, 0});
        auto ask = Told(qwpb::ET_OneToOne, "bob");
        ask.mutable_onetoone()->set_sender("bob");
        Push(ask);
        world.Run(0.5);
        // A fatal check in a helper leaves only the helper, so a test that calls it goes on to its
        // next line even if this fails.
        ASSERT_NE(Question(), nullptr);
    }
    // Finds the small popup that is open, whether the user asks or is asked, since PeerQuestion
    // uses the same kind for both.
    static WorldMiniPopup* Question() { return WorldBasePopup::FindActive<WorldMiniPopup>(); }
};

TEST_F(PeopleInRoomTest, TwoWhoAgreeTalkInPrivateUntilOneEndsIt) {
    auto& talks = scene.Add<OneToOne>();
    auto& look = scene.Add<LookAt>();
    auto& box = world.Create("MusicBox");
    auto& music = box.Add<engine::SoundSource>();
    // The music box counts as part of the map, because the stage silences only the map's sounds.
    scene.Add<ReadyMap>().things = {box};
    scene.Add<WorldSounds>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    talks.Request("bob");
    EXPECT_EQ(server.Names().back(), "AskOneToOne");
    // The question is shown only after the room has replied to the call, so without this there
    // would be no popup to find.
    Reply(qwpb::ResAskOneToOne());
    world.Run(0.5);
    ASSERT_NE(Question(), nullptr);
    // Turned to Bob beforehand, so that the empty target further down proves that the beginning
    // talk has reset it.
    look.LookAtSelectedUser("bob");

    auto answer = Told(qwpb::ET_AnswerOneToOne, "bob");
    // No answer is filled in. The default that is left there is the one OnAnswer takes for a yes,
    // as the partner below shows.
    answer.mutable_answeronetoone()->set_sender("bob");
    Push(answer);
    EXPECT_EQ(talks.Partner(), "bob");
    EXPECT_TRUE(WorldFlags::Is(isOneToOne));
    // On the stage both look at the user.
    EXPECT_EQ(server.Last(QWorld::LookAt).target(), "");
    EXPECT_TRUE(music.muted);
    Push(Told(qwpb::ET_QuitOneToOne, "bob"));
    // Checked right after the event without a step, so the stage has to be gone at once and its
    // silence with it.
    EXPECT_FALSE(music.muted);
    EXPECT_EQ(talks.Partner(), "");
    EXPECT_FALSE(WorldFlags::Is(isOneToOne));
}

TEST_F(PeopleInRoomTest, InAPrivateTalkATapOnThePartnerShowsTheCard) {
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    auto& camera = eye.Add<engine::Camera>();
    // A fixed tablet shape, so that the distance the stage picks and the points below don't depend
    // on the screen the test runs with.
    camera.forcedAspect = 4.0F / 3;
    eye.Add<ThirdPersonCamera>();
    auto& touches = world.Create("Touches").Add<VezeZurozu::Net::TouchArea>();
    scene.Add<OneToOne>();
    scene.Add<Profiles>();
    scene.Add<WorldCamera>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    auto answer = Told(qwpb::ET_AnswerOneToOne, "bob");
    answer.mutable_answeronetoone()->set_sender("bob");
    Push(answer);
    world.Run(0.5);
    // Not cut off on a tablet.
    engine::Vector3 elbow = camera.ToViewport({2.1F, 0.6F, 0});
    EXPECT_GT(elbow.x, 0);
    engine::PointerEvent tap;
    // On the stage, which has more room between the two than the world.
    engine::Vector3 seen = camera.ToScreen({1.7F, 0.6F, 0});
    tap.position.at = tap.pressPosition.at = {seen.x, seen.y};
    touches.OnClick(tap);
    auto* card = WorldBasePopup::FindActive<WorldUserProfilePopup>();
    ASSERT_TRUE(card);
    EXPECT_EQ(card->targetUserId(), "bob");
}

TEST_F(PeopleInRoomTest, WhoDrivesStandsOnTheGroundInAPrivateTalk) {
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>();
    eye.Add<ThirdPersonCamera>();
    scene.Add<OneToOne>();
    UseContainer<QuveloLoadingContainer, VezeZurozu::Net::AvatarMotions>();
    Begin();
    Come("me");
    auto& avatar = *Come("bob", {1, 0, 0}).Get<VezeZurozu::Net::AvatarContainer>();
    // The avatar is built over some frames, and its place can only be changed once it is there.
    ASSERT_TRUE(world.RunUntil([&] { return avatar.quvelo() != nullptr; }, 10));
    auto& ride = world.Create("Ride").Add<AvatarMode>([](AvatarMode& mode) { mode.user = "bob"; });
    // Raised as if it sat in a seat. On the stage the height has to be 0, and afterwards 0.4
    // again, which shows that the local place was saved and given back.
    avatar.quvelo()->SetLocalPosition({0, 0.4F, 0});
    auto answer = Told(qwpb::ET_AnswerOneToOne, "bob");
    answer.mutable_answeronetoone()->set_sender("bob");
    Push(answer);
    // The riding mode would keep putting the avatar back in the seat, so the stage has to pause it
    // for as long as the talk lasts.
    EXPECT_FALSE(ride.Enabled());
    EXPECT_NEAR(avatar.quvelo()->Position().y, 0, 0.01);
    Push(Told(qwpb::ET_QuitOneToOne, "bob"));
    EXPECT_TRUE(ride.Enabled());
    EXPECT_NEAR(avatar.quvelo()->Position().y, 0.4, 0.01);
}

TEST_F(PeopleInRoomTest, TheUserLooksAtWhoseCardIsOpen) {
    scene.Add<LookAt>();
    Begin();
    for (const char* user : {"me", "ann", "bob"}) Come(user, {1, 0, 0});
    for (const char* user : {"ann", "bob"}) {
        // Bob's card opens while Ann's is still there, so the look has to move from one to the
        // other without a card being closed in between.
        WorldUserProfilePopup::Show(user);
        world.Run(0.5);
        EXPECT_EQ(server.Last(QWorld::LookAt).target(), user);
    }
    WorldBasePopup::CloseActive<WorldUserProfilePopup>();
    world.Run(0.5);
    // An empty target means that the user looks at nobody.
    EXPECT_EQ(server.Last(QWorld::LookAt).target(), "");
}

TEST_F(PeopleInRoomTest, FiguresOfOneAccountHaveACardEach) {
    Begin();
    Come("me");
    for (const char* name : {"Baker", "Smith"}) {
        // Both figures share the account's id and differ only in the character. A card that went
        // by the id alone would still show the first figure here.
        WorldUserProfilePopup::Show("owner", WorldUserProfilePopup::Character{name, name, ""});
        world.Run(0.5);
        auto* card = WorldBasePopup::FindActive<WorldUserProfilePopup>();
        ASSERT_TRUE(card);
        EXPECT_EQ(card->description->text, name);
    }
}

TEST_F(PeopleInRoomTest, WhoFollowsAtOnceIsntAskedBackByALateAnswer) {
    auto& followings = scene.Add<VezeZurozu::Net::Followings>();
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    world.http.Answer("https://api.test",
                      R"({"isSuccess":true,"users":[{"userId":"bob","following":false}]})");
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    world.Run(0.5);
    // Remembers how many requests were made before the card opens, so that the loop below releases
    // only the later ones.
    size_t before = world.http.Requests().size();
    // Holds the answers back. They still say that Bob isn't followed and have to arrive after the
    // user has followed him, which is the order that could undo the choice.
    world.http.Hold();
    WorldUserProfilePopup::Show("bob");
    world.Run(0.5);
    followings.SetFollowing("bob", true);
    while (before < world.http.Requests().size()) world.http.Release(before++);
    world.Run(0.5);
    EXPECT_TRUE(followings.IsFollowing("bob"));
}

TEST_F(PeopleInRoomTest, CardsLeadToTheInventoryOnlyWhereItsButtonDoes) {
    scene.Add<Items>();
    scene.Add<Profiles>();
    scene.Add<WorldHud>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    // These flags make the inventory available, so that isJumpGame is the only thing that differs
    // between the two rounds.
    for (WorldFlag flag : {isInventoryEnabled, isObservationNone, isCameraOff})
        WorldFlags::Set(flag, true);
    for (bool isClimbing : {false, true}) {
        WorldFlags::Set(isJumpGame, isClimbing);
        WorldUserProfilePopup::Show("bob");
        world.Run(0.5);
        auto* card = WorldBasePopup::FindActive<WorldUserProfilePopup>();
        ASSERT_TRUE(card);
        EXPECT_EQ(card->things->Active(), !isClimbing);
        // Closed before the next round, so that a fresh card reads the changed flag.
        card->Close();
        world.Run(0.5);
    }
}

TEST_F(PeopleInRoomTest, WhatIsMeantForSomebodyIsPutAwayWhenTheyLeave) {
    ShowCatalogue(world, R"({"contents":[]})");
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    WorldUserProfilePopup::Show("bob");
    world.Run(0.5);
    // Opened while Bob's card is there, so the inventory is meant for him and has to close when he
    // leaves.
    WorldInventoryPopup::Toggle();
    world.Run(0.5);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldInventoryPopup>());
    Leave("bob");
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldInventoryPopup>());
}

/// Keeps the call that failed.
class KeptError : public WorldFeature, public VezeZurozu::Net::IRoomErrors {
public:
    std::string call;
    void OnRpcException(const engine::RpcStatus&, const std::string& rpc,
                        const std::string&) override {
        // Only the name of the call is kept, which is enough to see that the error reached this
        // feature and which call it came from.
        call = rpc;
    }
};

TEST_F(PeopleInRoomTest, WhoMayNotChangeSidesIsTold) {
    auto& errors = scene.Add<KeptError>();
    Begin();
    Come("me");
    WorldRoomUsersPopup::Toggle();
    world.Run(0.5);
    WorldBasePopup::FindActive<WorldRoomUsersPopup>()->ChangePlayType();
    // Fails the call that ChangePlayType has just made. The error has to arrive with that call's
    // name.
    Refuse("10001");
    world.Run(0.1);
    EXPECT_EQ(errors.call, "ChangeRoomPlayType");
}

TEST_F(PeopleInRoomTest, WhoProposesAnotherNicknameReadsWhoIsStillThinking) {
    auto& nicknames = scene.Add<Nicknames>();
    Begin();
    Come("me");
    // Both calls are answered by themselves, so each proposal goes as far as it can without a
    // Reply in the loop.
    server.Answer(QCommon::CheckProhibited, [](const auto&) { return qwpb::ResCheckProhibited(); });
    server.Answer(QWorld::MakeNickName, [](const auto&) { return qwpb::ResMakeNickName(); });
    for (const auto& [user, name] : {std::pair("bob", "Sun"), {"zoe", "Moon"}}) {
        Come(user, {1, 0, 0});
        // The first round leaves "Sun" waiting for Bob's decision. The second tries "Moon" for Zoe
        // while that is still open.
        nicknames.Propose(user);
        world.Step();
        engine::Keyboard::Type(name);
        engine::Keyboard::End(engine::Keyboard::State::Done);
        world.Run(0.5);
    }
    // The second name was never sent, so the last call is still the first one, and the toast tells
    // which name is being thought about.
    EXPECT_EQ(server.Last(QWorld::MakeNickName).nickname(), "Sun");
    auto* toast = WorldBasePopup::FindActive<WorldToast>(WorldBasePopup::LAYER::TOPMOST);
    ASSERT_TRUE(toast);
    EXPECT_TRUE(toast->message->text.contains("thinking about “Sun”")) << toast->message->text;
}

TEST_F(PeopleInRoomTest, WhoQuitsATalkIsFreeWhateverTheRoomSays) {
    auto& talks = scene.Add<OneToOne>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    auto answer = Told(qwpb::ET_AnswerOneToOne, "bob");
    answer.mutable_answeronetoone()->set_sender("bob");
    for (bool isHeard : {true, false}) {
        // Begins a new talk in each round. The second round also shows that the first one has left
        // nothing behind.
        Push(answer);
        ASSERT_EQ(talks.Partner(), "bob");
        talks.Quit();
        world.Step();
        // The room confirms the end in one round and refuses it in the other. Quit has to end the
        // talk in both, and no event from the room helps it here.
        isHeard ? Reply(qwpb::ResQuitOneToOne()) : Refuse("10001");
        world.Run(0.1);
        EXPECT_EQ(talks.Partner(), "");
        EXPECT_FALSE(WorldFlags::Is(isOneToOne));
    }
}

TEST_F(PeopleInRoomTest, AQuestionThatWasTakenBackIsNoYes) {
    BeAsked();
    auto cancel = Told(qwpb::ET_CancelOneToOne, "bob");
    cancel.set_reasoncancelonetoone(qwpb::CR_Cancel);
    // The cancel comes from Bob, who is the one asking, so OnCancel takes the incoming question
    // back.
    Push(cancel);
    world.Run(0.5);
    EXPECT_EQ(Question(), nullptr);
    EXPECT_FALSE(WorldFlags::Is(isOneToOne));
    // A question that was taken back gets neither a yes nor a no, so no answer may have gone to
    // the room.
    EXPECT_EQ(std::ranges::count(server.Names(), "AnswerOneToOne"), 0);
}

TEST_F(PeopleInRoomTest, NobodyIsAskedByWhoHasLeft) {
    BeAsked();
    // No cancel is pushed. The player's reset alone has to take the question back, through
    // OnPlayerReset.
    Leave("bob");
    world.Run(0.5);
    EXPECT_EQ(Question(), nullptr);
    EXPECT_EQ(std::ranges::count(server.Names(), "AnswerOneToOne"), 0);
}

TEST_F(PeopleInRoomTest, SomebodysPictureWaitsForTheAnswer) {
    auto* picture = WorldBasePopup::Create<WorldCaptureResultController>();
    // Shown as somebody else's picture, the only kind that a question locks.
    picture->ShowShared(nullptr, "zoe");
    picture->Open();
    world.Run(0.5);
    // Has to come after the picture is open, because the question looks for it once, when it is
    // shown.
    BeAsked();
    auto& touch = picture->Object().GetOrAdd<engine::Fade>();
    EXPECT_FALSE(touch.interactable);
    Question()->OnCancel();
    world.Run(0.5);
    // The room hasn't replied to the refusal yet. The picture is freed as soon as the popup closes
    // and doesn't wait for that.
    EXPECT_TRUE(touch.interactable);
}

TEST_F(PeopleInRoomTest, WhoAsksNoMoreIsFreeOnceTheRoomKnows) {
    auto& talks = scene.Add<OneToOne>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    talks.Request("bob");
    Reply(qwpb::ResAskOneToOne());
    world.Run(0.5);
    bool isFree = false;
    engine::Scope listens;
    // The event is shared by all questions, so the scope makes sure that this listener goes away
    // with the test.
    PeerQuestion::Refused().Add(listens, [&isFree] { isFree = true; });
    Question()->OnCancel();
    world.Run(0.5);
    ASSERT_EQ(server.Names().back(), "CancelOneToOne");
    // The cancel has been sent but not answered, and until then the server may still hold the
    // question as open.
    EXPECT_FALSE(isFree);
    Reply(qwpb::ResCancelOneToOne());
    world.Run(0.1);
    EXPECT_TRUE(isFree);
}

TEST_F(PeopleInRoomTest, AQuestionThatSomethingElseClosesIsNoYes) {
    BeAsked();
    // Closes the question with neither a tap nor a timeout. That counts as refused, so a no goes
    // to the room, and never a yes.
    WorldPopupUIController::Instance()->CloseAll();
    world.Run(0.5);
    EXPECT_FALSE(server.Last(QWorld::AnswerOneToOne).accept());
}

TEST_F(PeopleInRoomTest, ASecondRequestLeavesTheFirstOneOpen) {
    auto& talks = scene.Add<OneToOne>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    // Reading the names also empties the record, so each later check sees only the calls made
    // since the one before.
    server.Names();
    // Once while the first one is on its way, once while its question stands there.
    talks.Request("bob");
    talks.Request("bob");
    Reply(qwpb::ResAskOneToOne());
    world.Run(0.5);
    engine::Ref question = Question();
    ASSERT_TRUE(question);
    talks.Request("bob");
    world.Run(0.5);
    // The same popup as before the last request, not a new one in its place.
    EXPECT_EQ(Question(), question.Get());
    EXPECT_EQ(server.Names(), std::vector<std::string>{"AskOneToOne"});
    question->OnCancel();
    world.Run(0.5);
    EXPECT_EQ(server.Names(), std::vector<std::string>{"CancelOneToOne"});
    // Until the room has replied, the first question still counts as asked. Only after this may
    // the next request go out.
    Reply(qwpb::ResCancelOneToOne());
    world.Run(0.1);
    talks.Request("bob");
    EXPECT_EQ(server.Names(), std::vector<std::string>{"AskOneToOne"});
}

TEST_F(PeopleInRoomTest, AnAnswerThatIsFasterThanTheRoomLeavesNoQuestionBehind) {
    auto& talks = scene.Add<OneToOne>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    talks.Request("bob");
    auto answer = Told(qwpb::ET_AnswerOneToOne, "bob");
    answer.mutable_answeronetoone()->set_sender("bob");
    Push(answer);
    // The talk begins although the room hasn't yet replied to the question itself.
    EXPECT_EQ(talks.Partner(), "bob");
    // The late reply reaches AskOther after its question was taken back. It has to stop there,
    // without opening a popup over the talk.
    Reply(qwpb::ResAskOneToOne());
    world.Run(0.5);
    EXPECT_FALSE(Question());
}

/// Held upright until somebody turns it.
class UprightPhone : public WorldFeature, public IPortraitMode {
public:
    // Keeps the callback only while the phone is upright, and its return value stops the caller.
    // The test turns the phone by calling `turn` itself.
    bool CheckPortrait(std::function<void()> onTurned, std::function<bool()>) override {
        if (isUpright) turn = std::move(onTurned);
        return isUpright;
    }

    bool isUpright = true;
    std::function<void()> turn;
};

TEST_F(PeopleInRoomTest, WhoTurnsThePhoneForAPrivateTalkNeedsntAskAgain) {
    auto& talks = scene.Add<OneToOne>();
    auto& phone = scene.Add<UprightPhone>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    talks.Request("bob");
    auto asked = [this] { return std::ranges::count(server.Names(), "AskOneToOne"); };
    EXPECT_EQ(asked(), 0);
    // Has to change before `turn` is called: that runs Request again, which would otherwise be
    // stopped by the same check.
    phone.isUpright = false;
    phone.turn();
    EXPECT_EQ(asked(), 1);
}

TEST_F(PeopleInRoomTest, TheQuestionToTurnThePhoneEndsWithTheOneItBelongsTo) {
    // Higher than wide, so PortraitMode takes the phone for upright.
    engine::Screen::SetSize(750, 1334);
    world.Step();
    scene.Add<PortraitMode>();
    BeAsked();
    ASSERT_TRUE(WorldFlags::Is(isPortraitMode));
    Question()->OnConfirm();
    // The question was opened 0.5 seconds ago and lasts 9.5. After these 5 seconds it is still
    // open, and after the next 5 it is over at 10.5, and the request to turn the phone with it.
    world.Run(5);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldSystemPopup>());
    world.Run(5);
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldSystemPopup>());
    // It is too late.
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldToast>());
    // The phone was never turned, so it was the time limit that took the popup away.
    EXPECT_TRUE(WorldFlags::Is(isPortraitMode));
}

TEST_F(PeopleInRoomTest, OnlyThoseWhoMayInviteAreHeard) {
    scene.Add<Invitations>();
    Begin();
    Come("me");
    struct Case {
        World::WorldSetting::InviteMode mode;
        bool asks;
    };
    using enum World::WorldSetting::InviteMode;
    for (const Case& each : {Case{NO, false}, Case{FOLLOWING, false}, Case{ALL, true}}) {
        World::WorldSetting::SetInviteSetting(each.mode);
        auto invited = Told(qwpb::ET_Invited, "zoe");
        invited.mutable_inviteinfo()->set_sender("zoe");
        invited.mutable_inviteinfo()->set_quveloname("Zoë");
        Push(invited);
        world.Run(0.5);
        EXPECT_EQ(Question() != nullptr, each.asks);
    }
    // The first two modes answer for the user without a popup: nobody is invited under NO, and Zoe
    // isn't somebody the user follows under FOLLOWING. The third only asks and hasn't answered
    // yet.
    EXPECT_EQ(std::ranges::count(server.Names(), "AcceptInvite"), 2);
    // Nobody goes anywhere before the room has agreed.
    Question()->OnCancel();
    world.Run(0.5);
    // One more call, for the refusal just made, because the earlier two left the record when it
    // was read above.
    EXPECT_EQ(std::ranges::count(server.Names(), "AcceptInvite"), 1);
    EXPECT_FALSE(World::Connector::GetInvitationData(false));
}

TEST_F(PeopleInRoomTest, AnInvitationIsOverWhenAnotherOneComes) {
    scene.Add<Invitations>();
    Begin();
    Come("me");
    World::WorldSetting::SetInviteSetting(World::WorldSetting::InviteMode::ALL);
    auto invite = [this](const std::string& user) {
        auto invited = Told(qwpb::ET_Invited, user);
        invited.mutable_inviteinfo()->set_sender(user);
        Push(invited);
        world.Run(0.5);
    };
    // Counts in the calls themselves, not through Names, which would lose them on reading.
    // RunUntil asks this again and again.
    auto answers = [this] {
        return std::ranges::count(server.calls, std::string(QWorld::AcceptInvite.path),
                                  &FakeGameServer::Call::path);
    };
    invite("ann");
    Question()->OnConfirm();
    ASSERT_TRUE(world.RunUntil([&] { return answers() == 1; }, 5));
    // There is only room to watch: would that do?
    Refuse("10062");
    world.Run(0.5);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldSystemPopup>());
    // A new invitation arrives while the user still has to decide about watching. The old decision
    // goes away and the new question takes its place.
    invite("zoe");
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldSystemPopup>());
    EXPECT_TRUE(Question());
    // Still only the answer to Ann: closing her second question must not send another one, nor
    // accept the place to watch.
    EXPECT_EQ(answers(), 1);
}

TEST_F(PeopleInRoomTest, WhoMayNotInviteTakesNoInvitationAway) {
    scene.Add<Invitations>();
    Begin();
    Come("me");
    using enum World::WorldSetting::InviteMode;
    // The first invitation opens a question; the second arrives after the setting has changed and
    // is turned down without one.
    for (auto [user, mode] : {std::pair("ann", ALL), std::pair("zoe", NO)}) {
        World::WorldSetting::SetInviteSetting(mode);
        auto invited = Told(qwpb::ET_Invited, user);
        invited.mutable_inviteinfo()->set_sender(user);
        Push(invited);
        world.Run(0.5);
    }
    EXPECT_EQ(server.Last(QWorld::AcceptInvite).accept(), qwcommonpb::BlockOption);
    // Ann's question has to be the one still open, and confirming it has to send a real acceptance
    // after the automatic refusal for Zoe.
    ASSERT_TRUE(Question());
    Question()->OnConfirm();
    auto isAccepted = [this] {
        return server.Last(QWorld::AcceptInvite).accept() == qwcommonpb::Accept;
    };
    EXPECT_TRUE(world.RunUntil(isAccepted, 5));
}

class WatchedRoom : public WorldFeature, public IWorldRoom {
public:
    const qwcommonpb::RoomInfo* roomInfo() const override { return &info; }
    void ExitRoom(std::function<void()> /*next*/) override {}

    // Open to the tests, which change the map between rounds while the feature stays the same.
    qwcommonpb::RoomInfo info;
};

TEST_F(PeopleInRoomTest, WhoIsInTheRoomIsntInvitedIntoIt) {
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    // The service writes the id in capitals and the room in small letters, so the two have to be
    // matched regardless of case.
    world.http.Answer("https://api.test", R"({"isSuccess":true,
        "followingUsers":[{"userId":"BOB","name":"Bob"}],"followerUsers":[]})");
    scene.Add<RoomUsers>();
    Begin();
    Come("me");
    Come("bob", {1, 0, 0});
    WorldFollowsPopup::Toggle();
    world.Run(1);
    // True only if there is exactly one row and its button can be seen, so an empty list doesn't
    // pass for a friend who may be invited.
    const auto mayBeInvited = [] {
        auto rows = engine::Scenes::All<WorldFollowCellView>();
        return rows.size() == 1 && rows[0]->inviteButton->Object().Active();
    };
    EXPECT_FALSE(mayBeInvited());
    // RoomUsers still knows people who have left, so being known to it isn't enough to hide the
    // button: Bob has to be present.
    Leave("bob");
    world.Run(1);
    EXPECT_TRUE(mayBeInvited());
}

TEST_F(PeopleInRoomTest, NobodyIsInvitedToWatchJumpGames) {
    auto& invitations = scene.Add<Invitations>();
    auto& room = scene.Add<WatchedRoom>();
    // Watching is allowed in both rounds, so only the map's code can make the difference.
    room.info.set_enablespectator(true);
    Begin();
    for (const char* map : {"map/Beach", "map/Game_JumpTraining"}) {
        room.info.set_mapcode(map);
        invitations.InviteUser({.userId = "bob", .name = "Bob"});
        world.Run(0.5);
        auto* popup = WorldBasePopup::FindActive<WorldInviteConfirmPopup>();
        ASSERT_NE(popup, nullptr);
        // The button stays in the popup but can't be pressed for the jump game.
        EXPECT_EQ(popup->buttonObserver->interactable, room.info.mapcode() == "map/Beach");
        popup->OnCancel();
        world.Run(0.5);
    }
}

TEST_F(PeopleInRoomTest, TheListOffersNobodyToWatchJumpGames) {
    scene.Add<FakeUsers>();
    auto& room = scene.Add<WatchedRoom>();
    room.info.set_enablespectator(true);
    Begin();
    for (const char* map : {"map/Beach", "map/Game_JumpTraining"}) {
        room.info.set_mapcode(map);
        WorldRoomUsersPopup::Toggle();
        world.Run(0.5);
        auto* popup = WorldBasePopup::FindActive<WorldRoomUsersPopup>();
        ASSERT_NE(popup, nullptr);
        // Here the whole tab is hidden, not just locked, so it is the parent of the toggle that is
        // checked.
        EXPECT_EQ(popup->observers->Object().Parent()->Active(),
                  room.info.mapcode() == "map/Beach");
        // Closed again, because Toggle in the next round has to open a new popup that reads the
        // changed map.
        popup->Close();
        world.Run(0.5);
    }
}

}  // namespace
}  // namespace QuveloWorld
