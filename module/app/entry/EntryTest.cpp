/*
 * Follows links through the loading scenes into worlds and parties, and checks which scene the
 * user lands in and what he was asked on the way. The fixture plays the services: its listener
 * answers from a map of paths, so a test changes what the app meets by changing that map before it
 * opens a link. Follow goes the whole way and presses the boxes; tests that step in halfway open
 * the link themselves and wait with Until. A path named in `held` stays unanswered until the test
 * calls `release`, which stops the entry at a known point. Settings, preferences and the lobby are
 * global, so the order of steps within a test counts.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include <chrono>
#include <thread>

#include "engine/assets/Bundle.h"
#include "engine/assets/BundleCache.h"
#include "engine/base/DiskRoom.h"
#include "engine/base/Format.h"
#include "engine/base/Hash.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/net/HttpListener.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/EntryFeatures.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/entry/EntryController.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/entry/WorldGeoLocation.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-vlog/maker/VLogController.h"
#include "module/app/shell/Module.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/lobby/AppSetting.h"
#include "module/app/world-network/lobby/PartyConnector.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/lobby/WorldLobby.h"

namespace {

using Lines = std::vector<std::string>;

/// The module with a signed-in user. All services are one server on this machine, which has the configurations and
/// the content.
class EntryTest : public testing::Test {
protected:
    // The members are built before this body runs, so the server has its address by now. The
    // shell's answers are set before the first wait, because that wait already runs the
    // application.
    EntryTest() {
        world.http.UseNetwork();
        world.shell.Answer("isNullContent", false);
        world.shell.Answer("isRestriction", false);
        world.shell.Answer("findContentJson", R"({"id":"POSE"})");
        EXPECT_TRUE(Until([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        }));
        QuveloRuntimeSettings::SetAuthToken("token");
        QuveloUserInfo::Instance().userId = "me";
        QuveloUserInfo::Instance().characterId = "c1";
        QuveloService::hosts().API = server.Address() + "/service";
        // Hosts below this domain are accepted in invitations: room.quvelo.example is let in,
        // game.evil.example is not.
        QuveloRuntimeSettings::Active().gameServerDomains = {"quvelo.example"};
        QuveloRuntimeSettings::Active().worldAPIHost = "worlds";
        QuveloRuntimeSettings::Active().partyAPIHost = "parties";
        // Tests about the turning screen write 3 over this.
        NativePreference::SetInt("QuveloWorld.LastOrientation", 1);
        NativePreference::SetInt("NativePermission.Microphone", 0);
        answers["/service/v2/contents/version"] = "{}";
        PublishContent();
        Configure("");
    }

    // Runs the app until `test` holds and tells whether it did before the limit. The test is
    // looked at again and again, so it may also act, as Follow's does when it presses buttons. The
    // short sleep gives the real requests to the listener time to get on between two looks.
    bool Until(const std::function<bool()>& test) {
        return world.RunUntil(
            [&test] {
                std::this_thread::sleep_for(std::chrono::microseconds(100));
                return test();
            },
            60);
    }
    /// With further members, which count over the usual ones.
    void Configure(const std::string& more) {
        // `more` is put behind the last member, so it is either empty or begins with a comma:
        // `,"minVersion":"99.0"` ends up between the cdnUrl and the closing brace. Worlds and
        // parties get the same configuration.
        for (const char* name : {"worlds", "parties"}) {
            answers["/service/world/config/" + std::string(name)] =
                R"({"name":"live","cdnVersion":"7","gameServer":"game.quvelo.example:5,kr","cdnUrl":")" +
                server.Address() + "/cdn\"" + more + "}";
        }
    }
    static std::vector<uint8_t> Bytes(const std::string& text) {
        return {text.begin(), text.end()};
    }
    // Built from the range and not from a pointer, so zero bytes within a bundle survive in the
    // string.
    void Publish(const std::string& name, const std::vector<uint8_t>& file) {
        answers["/cdn/Android/" + name] = std::string(file.begin(), file.end());
    }
    /// Two bundles that worlds and parties need. They may claim to be larger than they are.
    void PublishContent(uint64_t size = 0) {
        // The bundles are written first, since the manifest holds the hash of each finished file
        // and the table its size and checksum. Calling this again replaces the files of the same
        // names, which also brings back a manifest that a test has erased.
        Lines bundles;
        Lines infos;
        for (const std::string name : {"first", "second"}) {
            engine::BundleWriter writer;
            writer.Add(name + ".txt", Bytes("a thing"));
            std::vector<uint8_t> file = writer.Write(name);
            Publish(name, file);
            bundles.push_back(engine::Format(R"({{"name":"{0}","hash":"{1}"}})", name,
                                             engine::Hash128::Of(file).Text()));
            // A size of 0 stands for the real one. Any other is claimed for each of the two
            // bundles, so the whole download seems to be twice `size`. The checksum is the real
            // one in either case.
            infos.push_back(engine::Format(
                R"({{"assetName":"{0}.txt","bundleName":"{0}","labels":"World,Party",)"
                R"("fileSize":{1},"crc":{2}}})",
                name, size ? size : file.size(), crc32(0, file.data(), uInt(file.size()))));
        }
        engine::BundleWriter manifest;
        manifest.Add("AssetBundleManifest.data",
                     Bytes(R"({"type":"AssetBundleManifest","bundles":[)" +
                           engine::Text::Join(bundles, ",") + "]}"));
        Publish("Android", manifest.Write("Android"));
        engine::BundleWriter table;
        table.Add("AssetAddressingData.data",
                  Bytes(R"({"type":"AssetAddressingData","assetKeys":["a","b"],"bundleInfos":[)" +
                        engine::Text::Join(infos, ",") + "]}"));
        Publish("assetaddressingdata", table.Write("assetaddressingdata"));
    }
    static std::string Scene() { return engine::Scenes::Active().Name(); }
    /// Follows a link to its loading scene and on to where that leads. Notes what the user is asked on the way.
    std::string Follow(const std::string& link, bool agrees = true) {
        // Waits for the loading scene before it waits for the next one. Without the first wait
        // `loading` would be the scene the user came from, and the result would be the loading
        // scene itself. The result is the first scene after loading, so a refused entry gives
        // "worldunload" although that leads on to "home".
        asked.clear();
        Links::OpenWithUrl(link, true);
        EXPECT_TRUE(Until([] { return Scene() == "worldload" || Scene() == "gameload"; }));
        std::string loading = Scene();
        // Answers on every look, so several boxes in a row get the same answer.
        EXPECT_TRUE(Until([&] {
            Answer(agrees);
            return Scene() != loading;
        })) << link;
        return Scene();
    }
    /// Presses a button of the open box, once it has its texts.
    void Answer(bool agrees) {
        // A box is only remembered at first sight and pressed at a later call, so a single call
        // never presses a new box. What it said is kept as "title|description", the form in which
        // the tests compare it.
        auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
        bool isNew = std::exchange(seen, box) != box;
        if (!box || isNew || box->IsClosing()) return;
        asked.push_back(box->titleTextUI->text + "|" + box->descriptionTextUI->text);
        agrees ? box->OnOk() : box->OnCancel();
    }

    engine::TestWorld world{ModuleOptions()};
    /// By path.
    std::map<std::string, std::string> answers;
    // Each path in the order it was asked for, with those that get a 404 and those that are held.
    Lines requests;
    /// A path that is answered by `release`.
    std::string held;
    // Empty until the held request has come in, so waiting for it tells that the entry has got
    // that far. Tests that hold a path twice empty it in between, or the second wait would end at
    // once.
    std::function<void()> release;
    Lines asked;
    // The box that Answer saw last. It is only compared and never followed, so it may point to a
    // box that is gone.
    MessageBox* seen = nullptr;
    // Declared last and so destroyed first, because its handler uses the members above.
    engine::HttpListener server{[this](const engine::HttpListener::Request& request,
                                       const engine::HttpListener::Respond& respond) {
        // The query is cut off, so answers are found by path alone.
        std::string path = request.target.substr(0, request.target.find('?'));
        requests.push_back(path);
        auto answer = answers.find(path);
        bool isKnown = answer != answers.end();
        // Holds copies of the body and of `respond`. A held request therefore gets the answer that
        // was there when it came in, even if the test has changed the map since.
        auto answers = [=, body = isKnown ? answer->second : ""] {
            respond({.status = isKnown ? 200 : 404, .body = body});
        };
        if (path != held) return answers();
        release = answers;
    }};
};

// The cases follow one another in the same app, each starting from where the last one ended. The
// room of the last link is looked at after the loop.
TEST_F(EntryTest, LeadsIntoTheWorldOrTellsWhyNot) {
    struct Case {
        const char* config;
        const char* link;
        const char* scene;
        Lines asked;
    };
    const Case cases[] = {
        {"", "quvelo://worldload", "world", {}},
        {R"(,"maintenance":true,"maintenanceMessage":"Back at ten")",
         "quvelo://worldload",
         "worldunload",
         {"Closed for maintenance|Back at ten"}},
        {R"(,"minVersion":"99.0")",
         "quvelo://worldload",
         "worldunload",
         {"Hold on|This world needs a newer version of the app."}},
        {"",
         "quvelo://worldload/invite?r=kr&s=game.quvelo.example:6",
         "worldunload",
         {"Hold on|This invitation doesn't work any more."}},
        {"",
         "quvelo://worldload/invite?r=kr&s=game.evil.example:6&d=1",
         "worldunload",
         {"Hold on|This invitation doesn't work any more."}},
        // The service's, though this phone has never been there.
        {"", "quvelo://worldload/invite?r=kr&s=rooms.example:6&d=1", "world", {}},
        {"", "quvelo://worldload/invite?r=kr&s=room.quvelo.example:6&d=1&p=SPECTATOR", "world", {}},
    };
    // Makes rooms.example a host of the service although it isn't among the configured domains.
    // The invitation names port 6 and this answer port 5, so it is the host that has to agree.
    VezeZurozu::Net::ServiceLayer::Now().getServer = [](auto&&...) {
        return engine::Answer<std::string>(std::string("rooms.example:5"));
    };
    for (const Case& test : cases) {
        Configure(test.config);
        EXPECT_EQ(Follow(test.link), test.scene) << test.link;
        EXPECT_EQ(asked, test.asked) << test.link;
    }
    // What the last link said: `s` became the address, `d` the division, and SPECTATOR in `p` the
    // play type 2.
    auto room = VezeZurozu::Net::World::Connector::selectedMapInfo();
    ASSERT_TRUE(room);
    EXPECT_EQ(room->address + " " + room->division, "room.quvelo.example:6 1");
    EXPECT_EQ(room->playType, 2);
    // The listener now answers this path with 404, so the entry has no configuration to go by and
    // says so with the code in the title.
    answers.erase("/service/world/config/worlds");
    EXPECT_EQ(Follow("quvelo://worldload"), "worldunload");
    EXPECT_EQ(asked, Lines{"Something went wrong (90001)|You can't enter the world right now."});
    // The lobby has asked for it already.
    EXPECT_EQ(Follow("quvelo://worldload/enter"), "world");
}

TEST_F(EntryTest, ForANewerVersionNothingButAStoreIsOpened) {
    VezeZurozu::Net::LiveConfig config;
    // Reading the calls also empties the list, so only those made from here on are compared.
    world.shell.Calls();
    // Only the two addresses that lead out of the app may reach the shell. The app's own link and
    // the empty address must have no effect at all.
    for (const char* address : {"market://details", "quvelo://gameload", "", "https://store"}) {
        config.aosAppUrl = address;
        config.OpenStore();
    }
    Lines opened = world.shell.Calls();
    std::erase_if(opened, [](const std::string& call) { return !call.contains("OpenWithUrl"); });
    EXPECT_EQ(opened,
              (Lines{R"(service.NativeProxyService.onOpenWithUrl("market://details",false))",
                     R"(service.NativeProxyService.onOpenWithUrl("https://store",false))"}));
    // Had the app followed its own link, a scene change would be waiting here.
    EXPECT_EQ(SceneChange::Next(), "");
}

TEST_F(EntryTest, WhoHasNoRoomForTheContentReadsThatThePhoneIsFull) {
    // All that can be loaded again has gone already.
    engine::DiskRoom::Make(uint64_t(1) << 62);
    engine::detail::SetDiskRoom(0);
    world.Expect("the preferences can't be saved");
    // The user declines, so the entry gives up and doesn't try again. That is why one box is
    // expected below and not several.
    EXPECT_EQ(Follow("quvelo://worldload", false), "worldunload");
    engine::detail::SetDiskRoom(-1);
    // Ends the test here if nothing was asked, since the next line reads the first entry.
    ASSERT_EQ(asked.size(), 1U);
    EXPECT_TRUE(asked[0].ends_with("|Your phone is full. Free up some space, then try again."))
        << asked[0];
}

TEST_F(EntryTest, TheBackKeyLeadsOutWhileAServiceIsSilent) {
    // The same for both ways in: the configuration is held, the user goes back, and he must pass
    // the unload scene and reach home without any answer.
    for (const std::string kind : {"world", "game"}) {
        held = "/service/world/config/" + std::string(kind == "world" ? "worlds" : "parties");
        // Emptied for the second round, whose wait would otherwise be met by the answer kept from
        // the first.
        release = {};
        Links::OpenWithUrl("quvelo://" + kind + "load", true);
        ASSERT_TRUE(Until([this] { return bool(release); }));
        world.Back();
        EXPECT_TRUE(Until([&] { return Scene() == kind + "unload"; }));
        EXPECT_TRUE(Until([] { return Scene() == "home"; }));
        // Only now is the request answered, when the scene that sent it is gone.
        release();
    }
}

TEST_F(EntryTest, OnlyUsersWithAnAvatarAndWithoutRestrictionsEnterWorlds) {
    world.shell.Answer("isRestriction", true);
    // Straight home and not through "worldunload".
    EXPECT_EQ(Follow("quvelo://worldload"), "home");
    EXPECT_EQ(Follow("quvelo://worldload/preview"), "home");
    // Else the lobby would look for its server on this phone.
    EXPECT_FALSE(VezeZurozu::Net::World::Connector::instance()->isSingleMode);
    // The restriction still stands, yet the user is led to the gate: an absent avatar counts
    // before it.
    QuveloUserInfo::Instance().characterId = "";
    EXPECT_EQ(Follow("quvelo://worldload"), "gate");
}

TEST_F(EntryTest, TheBackKeyLeadsHomeFromWhereverALinkLeads) {
    world.shell.Answer("canPlay", true);
    // Nobody has told where the game's tables are.
    world.Expect("Version.json");
    struct User {
        const char* id;
        const char* avatar;
    };
    // One with an avatar, one without, and one who isn't signed in, each led to seven places.
    // Every one of these ways has to end at home.
    for (const User& user : {User{"me", "c1"}, User{"me", ""}, User{"", ""}}) {
        for (const char* host :
             {"home", "gate", "worldload", "gameload", "minigameload", "dovdov", "gamesystem"}) {
            SCOPED_TRACE(std::string(host) + " for \"" + user.id + "\" with \"" + user.avatar +
                         '"');
            QuveloUserInfo::Instance().userId = user.id;
            QuveloUserInfo::Instance().characterId = user.avatar;
            Links::OpenWithUrl("quvelo://" + std::string(host), true);
            // Where it leads to, once nothing more happens there.
            std::string place;
            int still = 0;
            // Counts the looks in a row at which the scene is the same as at the look before and
            // no change is waiting. `place` starts empty, so the first look gives 0, and any
            // change on the way sets the count back to 0. The wait ends at 121.
            EXPECT_TRUE(Until([&] {
                still = std::exchange(place, Scene()) == Scene() && SceneChange::Next().empty()
                            ? still + 1
                            : 0;
                return still > 120;
            }));
            // Three presses have to do, as some places ask first or lie more than one step from
            // home. Whoever is home already presses nothing.
            for (int presses = 0; presses < 3 && Scene() != "home"; ++presses) {
                world.Back();
                world.Run(1);
                // Twice because of how Answer works: the first call notes a box that has just
                // opened, the second presses it. Without a box both do nothing.
                Answer(true);
                Answer(true);
                world.Run(2);
            }
            EXPECT_EQ(Scene(), "home");
        }
    }
}

// A popup that claims to have unsaved work for as long as it is open.
class Draft : public PopupBase<bool> {
public:
    bool HasUnsavedWork() const override { return true; }
};

TEST_F(EntryTest, WhoRatherKeepsWhatIsntSavedIsInTheLobbyAgain) {
    using Status = WorldLobby::Connector::Status;
    QuveloRuntimeSettings::Active().worldWebHost = "https://web.quvelo.example";
    auto& object = engine::SceneObject::Create("Draft", *TemplateFactory::templateCanvas());
    object.Add<QuveloDissolveAnimation>();
    object.Add<Draft>().Open();
    WorldLobby::TheConnector().MoveScene();
    // Declining keeps the draft and calls off the move. The lobby must then have a status again,
    // and the scene must not have changed to the loading one.
    EXPECT_TRUE(Until([this] {
        Answer(false);
        return WorldLobby::TheConnector().status() != Status::None;
    }));
    EXPECT_NE(Scene(), "worldload");
}

TEST_F(EntryTest, TheLobbyComesBackAfterAMapThatWasTriedAlone) {
    using Status = WorldLobby::Connector::Status;
    QuveloRuntimeSettings::Active().worldWebHost = "https://web.quvelo.example";
    EXPECT_EQ(Follow("quvelo://worldload"), "world");
    // Sets by hand what a map tried alone would have left behind. Being in the world, the lobby
    // has no connection, which the next line makes sure of before the way out is tested.
    WorldLobby::TheConnector().isSingleMode = true;
    EXPECT_EQ(WorldLobby::TheConnector().status(), Status::None);
    // Loads the unload scene directly, without a link. On the way out the lobby has to connect
    // again and the flag has to be cleared.
    engine::Scenes::Load("worldunload");
    EXPECT_TRUE(Until([] { return WorldLobby::TheConnector().status() != Status::None; }));
    EXPECT_FALSE(WorldLobby::TheConnector().isSingleMode);
}

TEST_F(EntryTest, AMapThatIsTriedAloneLeavesNoServerBehind) {
    constexpr const char* kept = "VezeZurozu.Net.World.RpcManager.settings";
    // The lobby was on another server than the configuration names.
    NativePreference::SetString(kept, "kr,lobby.quvelo.example,6");
    // The preview is entered without a server of the lobby, and the one remembered above must be
    // wiped on the way in.
    EXPECT_EQ(Follow("quvelo://worldload/preview"), "world");
    EXPECT_EQ(NativePreference::GetString(kept), "");
}

TEST_F(EntryTest, LeavingPutsTheScreenBack) {
    // With this value and an upright screen of 750 by 1624 the world is shown across, so its width
    // becomes 1624.
    NativePreference::SetInt("QuveloWorld.LastOrientation", 3);
    engine::Screen::SetSize(750, 1624);
    // Lets the app take in the new size before the values to return to are read.
    world.Step();
    const int rate = engine::Screen::FrameRate();
    const engine::Vector2 size = QuveloScreen::Size();
    EXPECT_EQ(Follow("quvelo://worldload"), "world");
    EXPECT_EQ(engine::Screen::Width(), 1624);
    EXPECT_EQ(QuveloScreen::Size().x, 1624);
    EXPECT_EQ(engine::Screen::FrameRate(), 30);
    // Drops what the shell heard on the way in, so the count below is about the way out alone.
    world.shell.Calls();
    engine::Scenes::Load("worldunload");
    ASSERT_TRUE(Until([] { return Scene() == "home"; }));
    // Gives the scene a moment for what it does after it has become the active one.
    world.Run(0.1);
    EXPECT_EQ(engine::Screen::Width(), 750);
    EXPECT_EQ(QuveloScreen::Size(), size);
    EXPECT_EQ(engine::Screen::FrameRate(), rate);
    // The shell must hear of the return exactly once, though two scenes are passed on the way.
    EXPECT_EQ(
        std::ranges::count(world.shell.Calls(), "world.NativeProxyWorld.onReturnFromWorld(true)"),
        1);
}

TEST_F(EntryTest, OnlyWhoComesHomeReturns) {
    using VezeZurozu::Net::BlockUserRegistry;
    struct Way {
        const char* link;
        const char* scene;
        /// Beside what else the shell hears.
        Lines returns;
    };
    // One journey: each way begins where the one before it ended. Only a step to "home" reports a
    // return, and it names just the place left last. World, game, world, dovdov, game and then
    // home therefore gives a single return, from the party.
    const Way ways[] = {
        {"worldload", "world", {}},
        {"gameload", "game", {}},
        {"worldload", "world", {}},
        {"dovdov?MODULE=VLOG", "dovdov", {}},
        {"gameload", "game", {}},
        {"home/x", "home", {"party.NativeProxyParty.onReturnFromParty"}},
        {"dovdov?MODULE=FACECODE", "dovdov", {}},
        {"home/x", "home", {"template.NativeProxyTemplate.onReturnFromTemplate"}},
        {"worldload", "world", {}},
        {"home/x", "home", {"world.NativeProxyWorld.onReturnFromWorld"}},
    };
    for (const Way& way : ways) {
        // Filled anew before each way, so the check at the end shows whether leaving this place
        // emptied it. Leaving the world or the game does, other places leave it alone.
        BlockUserRegistry::Set({{.userId = "u2"}});
        world.shell.Calls();
        const std::string from = Scene();
        Links::OpenWithUrl("quvelo://" + std::string(way.link), true);
        ASSERT_TRUE(Until([&way] { return Scene() == way.scene; })) << way.link;
        world.Run(0.1);
        Lines returns;
        // Keeps the name of the call without its arguments: `onReturnFromWorld(true)` is compared
        // as `onReturnFromWorld`.
        for (const std::string& call : world.shell.Calls())
            if (call.contains("onReturn")) returns.push_back(call.substr(0, call.find('(')));
        EXPECT_EQ(returns, way.returns) << from << " to " << way.link;
        // Whom they block is asked anew for the next room.
        EXPECT_EQ(BlockUserRegistry::Initialized(), from != "world" && from != "game") << from;
    }
}

TEST_F(EntryTest, WhomAnotherDeviceHasReplacedInTheLobbyStaysOutOfItAfterAParty) {
    auto& lobby = WorldLobby::TheConnector();
    // Brings the lobby into the state of having been replaced. The line below makes sure of that,
    // or the rest would prove nothing.
    lobby.SetNetworkError("90003");
    ASSERT_TRUE(lobby.IsReplaced());
    // Into the party and then home. Neither the loading of the party nor the return from it may
    // bring the user back into the lobby.
    for (const std::string place : {"game", "home"}) {
        Links::OpenWithUrl("quvelo://" + std::string(place == "game" ? "gameload" : "home"), true);
        ASSERT_TRUE(Until([&] { return Scene() == place; }));
        world.Run(1);
        EXPECT_TRUE(lobby.IsReplaced()) << place;
    }
}

TEST_F(EntryTest, AFilmThatFailedLeadsNobodyBackWhoIsLedElsewhere) {
    // The box is dismissed first and accepted second. The other way round, the accepted one would
    // already have led to "dovdov" and the dismissed one couldn't be told apart.
    for (bool isAccepted : {false, true}) {
        QuveloHesparo::VLogController::ShowErrorMsgBox();
        world.Run(1);
        auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
        ASSERT_TRUE(box);
        isAccepted ? box->OnOk() : Popup::CloseAll();
        world.Run(1);
        // Looks at the waiting change as well, because the scene may not have been switched yet.
        EXPECT_EQ(Scene() == "dovdov" || SceneChange::Next() == "dovdov", isAccepted);
    }
}

TEST_F(EntryTest, ThePhoneTurnsWhenThereIsALoadingScreen) {
    NativePreference::SetInt("QuveloWorld.LastOrientation", 3);
    engine::Screen::SetSize(750, 1624);
    world.Step();
    Links::OpenWithUrl("quvelo://worldload", true);
    ASSERT_TRUE(Until([] { return engine::Screen::Width() > engine::Screen::Height(); }));
    // Checked as soon as the width exceeds the height: the loading screen has to be there by then,
    // so nobody sees the old scene turn.
    EXPECT_TRUE(engine::Scenes::First<LoadingScreen>());
    EXPECT_TRUE(Until([] { return Scene() == "world"; }));
}

TEST_F(EntryTest, AnInvitationTappedTwiceLeadsOnce) {
    int loaded = 0;
    // Counts how often the loading scene becomes the active one. The end scene alone wouldn't tell
    // whether it was loaded twice.
    engine::Scenes::ActiveChanged().Add(engine::Always(), [&](engine::Scene, engine::Scene now) {
        if (now.Name() == "worldload") ++loaded;
    });
    const char* link = "quvelo://worldload/invite?r=kr&s=room.quvelo.example:6&d=1";
    Links::OpenWithUrl(link, true);
    // Lets one step pass, so the second tap meets an entry that is already under way.
    world.Step();
    Links::OpenWithUrl(link, true);
    ASSERT_TRUE(Until([] { return Scene() == "world"; }));
    EXPECT_EQ(loaded, 1);
    EXPECT_EQ(VezeZurozu::Net::World::Connector::selectedMapInfo()->division, "1");
}

TEST_F(EntryTest, AnotherInvitationCountsWhileAFaultIsExplained) {
    const std::string invitation = "quvelo://worldload/invite?r=kr&d=1&s=";
    const std::string next = "room.quvelo.example:7";
    answers.erase("/cdn/Android/Android");
    // Each round has its own fault. In the first the manifest is gone, so the content can't be
    // loaded. PublishContent then brings it back, and in the second round it is the foreign server
    // of the invitation that opens the box.
    for (const char* server : {"room.quvelo.example:6", "game.evil.example:6"}) {
        Links::OpenWithUrl(invitation + server, true);
        ASSERT_TRUE(Until([] { return Scene() == "worldload" && Popup::ActivePopup(); }));
        PublishContent();
        Links::OpenWithUrl(invitation + next, true);
        // Nobody presses the box here. The second link alone has to lead on, to its own room and
        // not to the one before.
        ASSERT_TRUE(Until([] { return Scene() != "worldload"; }));
        EXPECT_EQ(Scene(), "world") << server;
        EXPECT_EQ(VezeZurozu::Net::World::Connector::selectedMapInfo()->address, next);
    }
}

TEST_F(EntryTest, WhoeverLeavesByALinkHasHisScreenBack) {
    NativePreference::SetInt("QuveloWorld.LastOrientation", 3);
    engine::Screen::SetSize(750, 1624);
    world.Step();
    const int rate = engine::Screen::FrameRate();
    // Also reads the saved setting: the frame rate that the world uses for itself must not have
    // been stored as the user's. The screen has to be upright again in whatever scene is named,
    // which may be another loading scene.
    auto expectHome = [&](const char* scene) {
        ASSERT_TRUE(Until([scene] { return Scene() == scene; }));
        world.Run(0.1);
        EXPECT_EQ(engine::Screen::Width(), 750);
        VezeZurozu::Net::AppSetting saved;
        EXPECT_TRUE(saved.Load());
        EXPECT_EQ(saved.targetFrameRate, rate);
    };
    held = "/service/world/config/worlds";
    Links::OpenWithUrl("quvelo://worldload", true);
    // The configuration is still unanswered, but the screen has been turned already. So there is
    // something to put back although the world was never reached.
    ASSERT_TRUE(Until([this] { return release != nullptr; }));
    EXPECT_EQ(engine::Screen::Width(), 1624);
    Links::OpenWithUrl("quvelo://home/x", true);
    expectHome("home");
    EXPECT_EQ(engine::Screen::FrameRate(), rate);

    // No request has an empty path, so from here on everything is answered at once.
    held = "";
    EXPECT_EQ(Follow("quvelo://worldload"), "world");
    // From one room into the next.
    EXPECT_EQ(Follow("quvelo://worldload"), "world");
    // The second entry above began with the screen already turned and at the world's frame rate.
    // What it puts back here must still be what the user had before the first one.
    Links::OpenWithUrl("quvelo://gameload", true);
    expectHome("gameload");
}

TEST_F(EntryTest, OnlyOpenCountriesEnterWorlds) {
    // The first service knows no country, so the second has to be asked. It says "fr" in small
    // letters, which must fit "FR" in the rules.
    answers["/ip1"] = R"({"results":[]})";
    answers["/ip2"] = R"({"results":[{"country":"fr"}]})";
    const std::string settings = R"("settings":{"ipGeoUrls":[
        {"url":")" + server.Address() +
                                 R"(/ip1","field":"results:0/country"},
        {"url":")" + server.Address() +
                                 R"(/ip2","field":"results:0/country"}]})";
    // With type "ip" the services above decide. A country that is both allowed and blocked is
    // blocked. With an empty type they don't: US is blocked and the entry closed, although they
    // would say "fr". Rules without any list let everybody in.
    struct {
        const char* rules;
        bool isOpen;
    } const cases[] = {
        {R"("all":{"type":"ip"})", true},
        {R"("all":{"type":"ip","countries":["FR"]})", true},
        {R"("all":{"type":"ip","countries":["FR"],"blockedCountries":["FR"]})", false},
        {R"("all":{"type":"ip"},"Android":{"type":"gps","countries":["FR"]})", true},
        {R"("all":{"type":"","blockedCountries":["US"]})", false},
        {R"("all":{})", true},
    };
    for (const auto& test : cases) {
        answers["/service/properties/WORLD_GEOLOCATION"] =
            R"({"json":{"config":{)" + std::string(test.rules) + "}," + settings + "}}";
        // Forgets what was found out for the case before, so the new rules are read.
        WorldGeoLocation::Dispose();
        EXPECT_EQ(Follow("quvelo://worldload"), test.isOpen ? "world" : "worldunload")
            << test.rules;
        EXPECT_EQ(asked, test.isOpen ? Lines()
                                     : Lines{"Hold on|Worlds aren't available in your country."});
    }
}

TEST_F(EntryTest, WhoTurnsBackBeforeHisCountryIsKnownIsNotLetInNextTime) {
    held = "/service/properties/WORLD_GEOLOCATION";
    answers[held] = R"({"json":{"config":{"all":{"type":"","blockedCountries":["US"]}}}})";
    WorldGeoLocation::Dispose();
    Links::OpenWithUrl("quvelo://worldload", true);
    ASSERT_TRUE(Until([this] { return bool(release); }));
    // Leaves while the rules are still being asked for. This unfinished check must not count as
    // passed.
    world.Back();
    EXPECT_TRUE(Until([] { return Scene() == "home"; }));
    // Lets the next entry have its answer at once. The old request is answered only after the user
    // has gone home.
    held.clear();
    release();
    EXPECT_EQ(Follow("quvelo://worldload"), "worldunload");
}

TEST_F(EntryTest, LeadsIntoThePartyOrTellsWhyNot) {
    // The deformation is there to be lost and found again: it must be gone in the party and back
    // after it.
    Quvelo::QuveloContext& avatar = *MainAvatar::MainContext();
    avatar.Metadata.SetDeformations({{.name = "head", .scaleX = 2}});
    // The shell doesn't need the avatar any more, which has yet to change.
    world.shell.CallModule("service.NativeProxyServiceHandler.mainContextDependency", 2);
    avatar.Metadata.Set(QuveloPropertyFlag::Hair, "@HAR_01");
    struct Case {
        const char* config;
        const char* link;
        const char* scene;
        Lines asked;
    };
    const std::string nowhere = "Hold on|This invitation doesn't work any more.";
    // Unlike with worlds, an invitation that can't be followed still leads into the party, only
    // without a room. The configured region is "kr" and the link says "KR": regions are compared
    // letter by letter, so that counts as another one.
    const Case cases[] = {
        {"", "quvelo://gameload?place=home", "game", {}},
        {"", "quvelo://gameload/invite?r=kr&s=game.evil.example:6&d=1", "game", {nowhere}},
        {"",
         "quvelo://gameload/invite?r=KR&s=room.quvelo.example:6&d=1",
         "game",
         {"Hold on|This party is in another region."}},
        {R"(,"maintenance":true)",
         "quvelo://gameload",
         "gameunload",
         {"Closed for maintenance|The party is closed for maintenance."}},
    };
    for (const Case& test : cases) {
        Configure(test.config);
        EXPECT_EQ(Follow(test.link), test.scene) << test.link;
        EXPECT_EQ(asked, test.asked) << test.link;
        EXPECT_FALSE(VezeZurozu::Net::Party::Connector::reservedRoomInfo());
        // In the party the avatar must be without its deformations. The closed party never reaches
        // that scene, so it is left out here.
        EXPECT_TRUE(Scene() != "game" || avatar.Metadata.Deformations.empty());
    }
    // The way out puts them back and leads home.
    EXPECT_TRUE(Until([] { return Scene() == "home"; }));
    EXPECT_EQ(avatar.Metadata.Deformations.size(), 1U);

    Configure("");
    // Who wanted back into a party, and was led elsewhere on the way there, begins a new one.
    NativePreference::SetString("NET_CACHED_ROOM_gameunload", "room.quvelo.example:6|old");
    // GLOBAL fits the server's region "kr" and any other, in capitals or not.
    Links::OpenWithUrl("quvelo://gameload/invite?r=GLOBAL&s=room.quvelo.example:6&d=1", true);
    // The party takes the room as soon as its scene begins.
    std::string reserved;
    // Looks for the room at every step. By the time it is reserved, the cached one must have been
    // forgotten already.
    EXPECT_TRUE(Until([&] {
        auto room = VezeZurozu::Net::Party::Connector::reservedRoomInfo();
        if (room) {
            reserved = room->address;
            EXPECT_EQ(NativePreference::GetString("NET_CACHED_ROOM_gameunload"), "");
        }
        return Scene() == "game";
    }));
    EXPECT_EQ(reserved, "room.quvelo.example:6");
}

TEST_F(EntryTest, LargeDownloadsOverTheMobileNetworkNeedAYes) {
    constexpr uint64_t half = EntryController::mostUnasked / 2;
    const Lines question{"Download|This needs 100.00 MB. Download it now?"};
    // Each of the two bundles claims one byte more than half the limit, so together they lie just
    // above it and the user is asked. With exactly half each, further down, they don't exceed it
    // and he isn't.
    PublishContent(half + 1);
    engine::Device::Now().network = engine::Network::Mobile;
    EXPECT_EQ(Follow("quvelo://worldload", false), "worldunload");
    EXPECT_EQ(asked, question);
    // After the no, not even the first bundle may have been requested.
    EXPECT_EQ(std::ranges::count(requests, "/cdn/Android/first"), 0);
    // Drops the table read before, so the one with the new sizes is loaded.
    AssetAddressing::Terminate();
    PublishContent(half);
    // That isn't its real length, so it can't be used.
    EXPECT_EQ(Follow("quvelo://worldload", false), "worldunload");
    EXPECT_EQ(asked,
              Lines{"The download was interrupted|The worlds couldn't be loaded. Try again?"});
}

TEST_F(EntryTest, ShowsHowFarItIs) {
    engine::Screen::SetSize(750, 1624);
    // Stops the download at the first bundle, so the progress stands still while the picture is
    // taken.
    held = "/cdn/Android/first";
    struct {
        const char* link;
        const char* picture;
        const char* scene;
    } const cases[] = {
        {"quvelo://worldload", "module/app/entry/pictures/World.png", "world"},
        {"quvelo://gameload", "module/app/entry/pictures/Party.png", "game"},
    };
    for (const auto& test : cases) {
        Links::OpenWithUrl(test.link, true);
        ASSERT_TRUE(Until([this] { return release != nullptr; }));
        world.Run(0.5);
        auto* controller = engine::Scenes::First<EntryController>();
        // A fixed text, so the picture doesn't depend on which message was showing.
        controller->downloadMessage->text = "Wave at somebody: they may wave back.";
        // The avatar has pictures of its own.
        if (auto* screen = engine::Scenes::First<QuveloWorld::WorldLoadingController>()) {
            EXPECT_TRUE(screen->avatar->texture);
            screen->avatar->Object().SetActive(false);
        }
        engine::ExpectReadable(test.picture);
        engine::ExpectPicture(world.Picture(), test.picture);
        // Empties `release` as it calls it, so the next round waits for its own request.
        std::exchange(release, nullptr)();
        ASSERT_TRUE(Until([&] { return Scene() == test.scene; }));
        // Both worlds and parties need the first bundle. If it stayed in the cache, the second
        // round wouldn't ask for it and would wait in vain.
        engine::BundleCache::ClearEverything();
        AssetAddressing::Terminate();
    }
}

}  // namespace
