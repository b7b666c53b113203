/*
 * Runs the module against local room, service and zombie servers and checks that a user who signs
 * in after another isn't taken for them or led by what they began. The room server writes arrivals
 * and departures into the shared `visits`, while Phone signs users in, opens links and waits for
 * the result. The tests compare those visits with a fresh phone's, answer an invitation after its
 * receiver has left, and log out at different moments of following a link.
 */
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/media-editor/music/MyMusic.h"
#include "module/app/minigame/net/Settings.h"
#include "module/app/shell/Module.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "servers/room/RoomVisitors.h"
#include "servers/room/Rooms.h"
#include "servers/service/Service.h"
#include "servers/zombie/Content.h"
#include "servers/zombie/ZombieServer.h"

namespace {

using Lines = std::vector<std::string>;
using VezeZurozu::Net::World::Connector;
using VezeZurozu::Net::World::StringKey;

/// Who has come into rooms and left them, and as whom.
struct Visits {
    // Guards `told`: the methods below hold it for their whole length, so a visit can't be added
    // while the list is being read or emptied.
    std::mutex lock;
    Lines told;

    void Add(std::string visit) {
        std::lock_guard guard(lock);
        told.push_back(std::move(visit));
    }
    Lines Take() {
        std::lock_guard guard(lock);
        // Leaves the list empty, so the next Take() gives just what came after this one.
        return std::exchange(told, {});
    }
    // Compares beginnings and removes nothing. "enter ann" would also match a visit of "anna", so
    // the ids in these tests must not begin with one another.
    bool Has(const std::string& beginning) {
        std::lock_guard guard(lock);
        return std::ranges::any_of(
            told, [&](const std::string& visit) { return visit.starts_with(beginning); });
    }
} visits;

const ServerFeature record([](Rooms& rooms) {
    rooms.describe = [](qwcommonpb::RoomInfo& room) {
        room.set_mapcode("map/Game_JumpTraining");
        room.set_maptype(qwcommonpb::MapType_Enum_Official);
        room.set_maxusercount(9);
    };
    rooms.OnEntered([&rooms](const Rooms::Member& member) {
        // The lobby has no avatars.
        if (rooms.Of(member).info.type() == qwcommonpb::Lobby) return;
        qwpb::RoomPlayer player = member.player;
        // Position and voice id may differ between two visits of the same user, and the test
        // compares these lines as text.
        player.clear_pos();
        player.clear_voiceid();
        visits.Add("enter " + member.account + " " + player.ShortDebugString());
    });
    rooms.OnReset([](const Rooms::Member& member) { visits.Add("leave " + member.account); });
});

/// The whole module, with the servers that it needs to leave the home.
class Phone {
public:
    Phone() {
        world.http.UseNetwork();
        world.shell.Answer("canPlay", true);
        world.shell.Answer("canAttendance", false);
        world.shell.Answer("isRestriction", false);
        engine::Preferences::SetInt("NativePermission.Microphone", 0);
        Until([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        });
        // One local service plays all four hosts.
        for (const char* host :
             {"setCoreHost", "setFrontGatewayProxyHost", "setWorldWebHost", "setCDNHost"})
            Tell(host, service.Address());
        Tell("setWorldApiHost", "worlds");
    }
    void SignIn(const std::string& id) {
        Tell("setAuthToken", id);
        Tell("setAccountUser", R"({"user":{"isRegistered":true,"hashCode":")" + id +
                                   R"(","userId":")" + id + R"(","characterId":")" + id +
                                   R"(","name":")" + id + "\"}}");
        // The shell's calls may take effect later, so the sign-in counts as done when the module
        // itself reports the new id.
        Until([&id] { return QuveloUserInfo::Instance().userId == id; });
    }
    /// Signs in, goes there, and into the room.
    void Visit(const std::string& id, const std::string& link) {
        SignIn(id);
        world.shell.CallModule("scene.NativeProxySchemeSceneHandler.open", link);
        // An older "enter" line of the same user would end this wait at once, so MeetIn takes the
        // visits away after each logout.
        Until([&id] { return visits.Has("enter " + id); });
        world.Run(1);
    }
    void LogOut() {
        world.shell.CallModule("service.NativeProxyServiceHandler.logout");
        // All three must hold: home is shown, no other scene is waiting, and the user is gone.
        Until([] {
            return engine::Scenes::Active().Name() == "home" && SceneChange::Next().empty() &&
                   QuveloUserInfo::Instance().userId.empty();
        });
    }
    std::string Room() const {
        return "quvelo://worldload/invite?r=test&d=park&s=" + rooms.Address();
    }

    // A failed ASSERT returns from this function alone; the test that called it goes on to its
    // next line.
    void Until(const std::function<bool()>& test) { ASSERT_TRUE(::Until(world, test)); }

    engine::TestWorld world{ModuleOptions()};
    // Declared before `service`, whose initializer needs its address; members are made in the
    // order of their declaration.
    RoomServer rooms;
    Service service{rooms.Address()};

private:
    void Tell(const std::string& method, const std::string& value) {
        world.shell.CallModule("service.NativeProxyServiceHandler." + method, value);
    }
};

/// What the user has: music, and what was marked in worlds.
std::string Things() {
    // With Ann's things kept this gives "ANI_ann Song of ann"; with nothing kept it is empty.
    std::string things = NativePreference::GetString("FAVORITE_GESTURES_KEY");
    for (const auto& track : MyMusic::All()) things += " " + track->id;
    return things;
}

void Keep(const std::string& id) {
    NativePreference::SetString("FAVORITE_GESTURES_KEY", "ANI_" + id);
    auto sound = engine::Files::In(engine::Folder::Cache) / "sound";
    EXPECT_TRUE(engine::Files::Write(sound, std::string("la la")));
    EXPECT_TRUE(MyMusic::Keep("Song of " + id, sound, 10, engine::Image(8, 8)));
}

/// Logs in anew for a room and for a party, and out in each. As whom others meet this user.
Lines MeetIn(Phone& phone, const std::string& id) {
    Lines met;
    for (const std::string& link : {phone.Room(), std::string("quvelo://gameload")}) {
        phone.Visit(id, link);
        // Before the first visit is recorded the user must own nothing, and then gets things of
        // their own. In the second round nothing is added, so finding them again shows that they
        // outlast the user's logout.
        if (met.empty()) {
            EXPECT_EQ(Things(), "");
            Keep(id);
        }
        EXPECT_EQ(Things(), "ANI_" + id + " Song of " + id);
        phone.LogOut();
        // Taken after the logout, so that the departure is among them.
        std::ranges::move(visits.Take(), std::back_inserter(met));
    }
    return met;
}

TEST(NextVisitor, IsNobodyElse) {
    Lines expected;
    {
        // The block ends this phone before the next is made, so two modules don't run at once.
        Phone fresh;
        expected = MeetIn(fresh, "dora");
    }
    // Two links, with one arrival and one departure each.
    ASSERT_EQ(expected.size(), 4U) << "she comes and leaves twice";
    Phone phone;
    EXPECT_EQ(MeetIn(phone, "ann").size(), 4U);
    EXPECT_EQ(MeetIn(phone, "dora"), expected);
}

TEST(NextVisitor, IsntLedByTheLastOnesInvitation) {
    Phone phone;
    std::shared_ptr<engine::ShellHandler> question;
    phone.world.shell.Answer("onInvite", [&](std::span<const engine::ShellValue> values) {
        // The fifth value is the handler through which the shell answers. It is kept instead of
        // called, so that the answer can come after Ann has gone.
        question = values[4].To<std::shared_ptr<engine::ShellHandler>>();
        return engine::ShellValue();
    });
    phone.SignIn("ann");
    phone.world.shell.CallModule("world.NativeProxyWorldHandler.connection",
                                 phone.world.shell.Callback("lobby"));
    phone.Until([] { return WorldLobby::TheConnector().status() == Connector::Status::Connected; });
    Visitor bob(phone.world, phone.rooms, "bob");
    qwpb::ReqEnter park;
    park.mutable_enter()->set_divisionid("park");
    bob.Enter(park);
    bob.Heard(1);
    qwpb::ReqInvite invitation;
    invitation.set_invited("ann");
    EXPECT_TRUE(bob.Call(QWorld::Invite, invitation));
    // The invitation has to reach the shell while Ann is still signed in; without the handler
    // there would be nothing to answer later.
    phone.Until([&question] { return question != nullptr; });
    phone.LogOut();
    phone.SignIn("dora");
    // Drops what Ann caused, so that the list checked below holds just what happens from here on.
    visits.Take();
    constexpr int32_t accept = 0;
    // Ann's invitation is accepted while Dora is signed in. It must neither move Dora out of the
    // home nor leave invitation data behind.
    question->FromShell("onInviteAcceptCallback", {accept});
    phone.world.Run(3);
    EXPECT_EQ(engine::Scenes::Active().Name(), "home");
    EXPECT_EQ(visits.Take(), Lines());
    EXPECT_FALSE(Connector::GetInvitationData(false));
}

/// The way to the game with zombies.
struct Zombies {
    MiniGame::ZombieServer server{{.zombie = 1}};
    const Content tables{0};

    Zombies() {
        // Points the game at the local servers, so a Zombies object has to exist before a link to
        // the game is opened.
        auto settings = engine::Make<MiniGame::Settings>();
        const std::string address = server.Address();
        settings->GLOBAL_BETA_SERVER = settings->GLOBAL_REAL_SERVER = "127.0.0.1";
        settings->GLOBAL_PORT = std::stoi(address.substr(address.find(':') + 1));
        settings->GlobalConfigAPI = tables.Address() + "/assets/common/game4/";
        MiniGame::Settings::SetInstance(settings);
    }
};

/// A push has opened the application by an invitation, and the session has expired.
TEST(NextVisitor, IsntLedByALinkThatTheLastOneFollowed) {
    Phone phone;
    const Zombies zombies;
    for (const std::string& link :
         {phone.Room(), std::string("quvelo://gameload"), std::string("quvelo://minigameload:4")}) {
        // Logging out after 0, 1, 2 or 30 frames catches the link at different stages of being
        // followed. With three links that makes twelve rounds on the same phone.
        for (int frames : {0, 1, 2, 30}) {
            SCOPED_TRACE(link + ", " + std::to_string(frames) + " frames later");
            phone.SignIn("ann");
            phone.world.shell.CallModule("scene.NativeProxySchemeSceneHandler.open", link);
            for (int i = 0; i < frames; ++i) phone.world.Step();
            phone.LogOut();
            // Gives work that Ann left unfinished time to take effect, both before Dora signs in
            // and after.
            phone.world.Run(1);
            phone.SignIn("dora");
            phone.world.Run(1);
            EXPECT_EQ(engine::Scenes::Active().Name(), "home");
            EXPECT_EQ(SceneChange::Next(), "");
            // The visits aren't emptied between rounds, so an entry by Dora in an earlier round
            // would still fail here.
            EXPECT_FALSE(visits.Has("enter dora"));
            phone.LogOut();
        }
    }
}

TEST(NextVisitor, RunsFromZombiesUnderTheRightName) {
    Phone phone;
    Zombies game;
    MiniGame::ZombieServer& zombies = game.server;
    // Ann goes before she hears that there is a match.
    zombies.Obey("silence MatchRoom account=ann");
    for (const std::string id : {"ann", "dora"}) {
        phone.SignIn(id);
        phone.world.shell.CallModule("scene.NativeProxySchemeSceneHandler.open",
                                     "quvelo://minigameload:4");
        bool isThere = false;
        // Once the request for a match has been seen, `isThere` stays true, even if a later
        // Heard() doesn't list it.
        phone.Until(
            [&] { return isThere |= std::ranges::count(zombies.Heard(), "MatchRoom") > 0; });
        // Bob joins after the user's request has arrived, which is why the expected order is "ann
        // bob " and not the reverse.
        zombies.Join("bob");
        phone.Until([&zombies] {
            // The server's clock moves by hand, 0.02 for each check, until a match is being
            // played.
            zombies.Advance(0.02);
            return !zombies.Playing().empty();
        });
        std::string players;
        const auto playing = zombies.Playing();
        for (const auto& player : playing.back()) players += player.user + " ";
        EXPECT_EQ(players, id + " bob ");
        phone.LogOut();
        // The match has to be over before the next user comes, or the wait for a match would end
        // at once with Ann's.
        phone.Until([&zombies] {
            zombies.Advance(1);
            return zombies.Playing().empty();
        });
    }
}

}  // namespace
