/*
 * Gives tests a whole zombie game without network or real assets. ZombieTest builds a hidden scene
 * with the controller and its features, where FakeServer stands in for the server and PlainMap and
 * the plain players for the loaded things. A test adds features of its own first, then calls Open
 * to reach the search for a match, or Begin to go on until the game is loaded. From there it
 * raises the server's events, advances the world and compares the lines that FakeServer has noted.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/minigame/flow/GameCountdown.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/flow/MiniGame4Controller.h"
#include "module/app/minigame/map/GameMap.h"
#include "module/app/minigame/map/MiniGame4MapController.h"
#include "module/app/minigame/player/MiniGame4LocalPlayer.h"
#include "module/app/minigame/player/MiniGame4PlayerFastLoader.h"
#include "module/app/minigame/player/MiniGame4RemotePlayer.h"
#include "module/app/minigame/player/PlayerLook.h"
#include "module/app/minigame/player/Players.h"
#include "module/app/room-common/AvatarMotions.h"

namespace MiniGame {

using Lines = std::vector<std::string>;

/// Notes what it is asked; the test speaks for it.
class FakeServer : public GameFeature, public IGameServer {
public:
    // The four places lie in a row along x, two metres apart.
    GameConfig config{.humanSpeedInit = 1,
                      .humanSpeedMax = 3,
                      .zombieSpeedInit = 2,
                      .zombieSpeedMax = 4,
                      .speedTime = 2,
                      .reach = 1,
                      .faceTime = 3,
                      .faceCdTime = 3,
                      .humanInitHp = 100,
                      .gameTime = 120,
                      .initPosition = {{0, 0, 0}, {2, 0, 0}, {4, 0, 0}, {6, 0, 0}}};
    /// False: moves get lost.
    bool takesMoves = true;
    /// The next call that answers fails, with this.
    bool refuses = false;
    engine::Error refusal{"no"};

    /// Since the last time. Moves in hundredths of a metre: "move X Z ANGLE ACTION".
    Lines Asked() { return std::exchange(asked_, {}); }
    bool HasAsked() const { return !asked_.empty(); }

    void MatchPlayer(bool again) override { Note(again ? "match again" : "match"); }
    void CancelMatch() override { Note("cancel"); }
    engine::Answer<GameConfig> GetGameInfo() override {
        Note("rules");
        // The exchange clears the flag, so just one call fails; a test that wants another failure
        // sets it again. The request is noted either way.
        if (std::exchange(refuses, false)) return engine::Result<GameConfig>(refusal);
        return engine::Result<GameConfig>(config);
    }
    void StartNetStreamListen() override { Note("listen"); }
    bool SendMoveData(const MoveInfo& move) override {
        constexpr float hundredth = 100;
        if (takesMoves) {
            // The cast cuts off what is below a hundredth: x = 1.256 is noted as 125. A move that
            // gets lost isn't noted at all, and the caller learns of it from the false returned.
            Note(engine::Format("move {0} {1} {2} {3}", int(move.pos.x * hundredth),
                                int(move.pos.z * hundredth), move.angle, move.action));
        }
        return takesMoves;
    }
    void SendEmoji(int index) override { Note("emoji " + std::to_string(index)); }
    void HeartBeat(const MoveInfo&) override { Note("heartbeat"); }
    engine::Answer<> UseItemEffect(const std::string& uuid) override {
        return Answer("use " + uuid);
    }
    engine::Answer<> Follow(const std::string& user) override { return Answer("follow " + user); }
    void QuitGame() override { Note("quit"); }

private:
    void Note(const std::string& line) { asked_.push_back(line); }
    engine::Answer<> Answer(const std::string& line) {
        // Noted before the refusal is decided, so a test also sees the calls that fail.
        Note(line);
        if (std::exchange(refuses, false)) return engine::Result<>(refusal);
        return engine::Result<>(engine::Nothing());
    }

    Lines asked_;
};

/// A floor of 40 by 40 metres.
class PlainMap : public GameMap {
public:
    engine::Answer<> Load() override {
        auto& floor = engine::SceneObject::Create("Map");
        floor.Add<MiniGame4MapController>();
        floor.SetLayer(engine::Layer::Number("Environment"));
        floor.Add<engine::Collider>([](engine::Collider& box) {
            // Half the box's height below zero, so that its top is the ground at y = 0. It reaches
            // from -20 to 20 along x and z.
            box.center = {0, -0.5F, 0};
            box.size = {40, 1, 40};
        });
        return engine::Result<>(engine::Nothing());
    }
};

/// An avatar that is an empty object and there at once.
class PlainLoader : public MiniGame4PlayerFastLoader {
protected:
    void Load(VezeZurozu::Net::DETAIL /*detail*/, Complete complete) override {
        // Completes within the call itself, so no test has to wait for an avatar.
        OnLoaded(&engine::SceneObject::Create("Avatar"), complete);
    }
};

/// What players are made of, with an avatar of that kind.
template <std::derived_from<MiniGame4PlayerFastLoader> Loader, typename... Own>
engine::Shared<engine::Template> PlainPlayer(engine::TestWorld& world) {
    auto& shelf = world.Create("Shelf");
    // What lies on the shelf is only a pattern to copy; under an inactive parent it doesn't take
    // part in the game itself.
    shelf.SetActive(false);
    auto& player = engine::SceneObject::Create("Player", shelf);
    (player.Add<Own>(), ...);
    // The parts given in Own have already been added at this point, in the order in which they are
    // named.
    player.Add<Loader>();
    player.Add<VezeZurozu::Net::AvatarMotions>();
    player.Add<PlayerData>();
    player.Add<PlayerLook>();
    return engine::Make<engine::Template>(player);
}
template <std::derived_from<MiniGame4PlayerFastLoader> Loader = PlainLoader>
engine::Shared<engine::Template> PlainLocalPlayer(engine::TestWorld& world) {
    auto made = PlainPlayer<Loader, engine::Body, engine::Collider, MiniGame4LocalPlayer>(world);
    engine::SceneObject& player = made->Root();
    // Physics may move the body but not tip it over.
    player.Get<engine::Body>()->frozen = engine::Body::Rotation;
    auto& capsule = *player.Get<engine::Collider>();
    capsule.kind = engine::Collider::Kind::Capsule;
    // Half the height, so the capsule's lowest point is at the object's own origin: 0.625 - 1.25 /
    // 2 = 0. A player at y = 0 thus stands right on PlainMap's floor.
    capsule.center = {0, 0.625F, 0};
    capsule.height = 1.25F;
    capsule.radius = MiniGame4LocalPlayer::colliderRadius;
    capsule.friction = 0;
    // The smaller friction of two touching colliders counts, so with 0 here the player slides on
    // anything, whatever the other one has.
    capsule.frictionRule = engine::Combine::Minimum;
    return made;
}

/// The user "me" in the zombie game.
class ZombieTest : public testing::Test {
protected:
    ZombieTest() {
        // These settings are shared by the whole process, so each test sets them anew before
        // anything in the scene runs.
        QuveloUserInfo::Instance().hashCode = "me";
        QuveloService::hosts().API = "https://api.test";
        // The tables are as new as the server's.
        world.http.Answer("http://127.0.0.1:9978", R"({"zombie_version": []})");
        QuveloRuntimeSettings::Active().APIHost = "https://api.test";
        Feature<PlainMap>();
        Feature<GameRoad>();
        Feature<GameCountdown>();
        players.localPlayer = PlainLocalPlayer(world);
        players.remotePlayer = PlainPlayer<PlainLoader, MiniGame4RemotePlayer>(world);
    }
    // The controller goes while world is still there, since members are destroyed only after this
    // body has run.
    ~ZombieTest() override { scene.Get<MiniGame4Controller>()->Destroy(); }

    /// Before `Open`.
    template <typename T>
    T& Feature() {
        // Each feature gets an object of its own below the scene, and sleeps with it until Open.
        return engine::SceneObject::Create("Feature", scene).Add<T>();
    }
    template <typename T>
    T* Find() const {
        return scene.Get<MiniGame4Controller>()->Get<T>();
    }

    /// The user waits in the hall.
    void Open() {
        // A second call does nothing, so Begin works whether or not the test has opened the scene
        // before.
        if (scene.Active()) return;
        scene.SetActive(true);
        if (!world.RunUntil([this] { return server.HasAsked(); })) {
            // Thrown rather than asserted: an exception ends the test at once, even from within a
            // helper, and gtest reports it as a failure.
            throw std::logic_error("nobody looks for a match");
        }
    }
    /// These have found each other; all is loaded.
    void Begin(const Lines& users) {
        Open();
        std::string list;
        for (const std::string& user : users) {
            // Doubled braces stand for single ones in the result. The users "me" and "bob" give
            // two objects with a comma between them, none before the first.
            list += engine::Format(
                R"({0}{{"hashCode": "{1}", "name": "{1}", "userId": "id of {1}", "character": {{}}}})",
                list.empty() ? "" : ", ", user);
        }
        // The answer has to be in place before the match is raised, as loading begins with that
        // event and asks for the users.
        world.http.Answer("https://api.test", R"({"isSuccess": true, "users": [)" + list + "]}");
        server.onMatch.Raise({.userList = users, .roomId = "room", .mapId = 1});
        auto isReady = [this] { return Find<GameRoad>()->phase() == GameRoad::Phase::Ready; };
        if (!world.RunUntil(isReady)) throw std::logic_error("the game isn't loaded");
        // Throws away what was noted during loading, so that the test's first Asked holds only
        // what came after.
        server.Asked();
    }
    // The player must be there: the pointer is followed without a test.
    MiniGame4PlayerBase& Player(int index) const { return *Find<Players>()->Get(index); }
    /// So many fixed steps.
    void Steps(int count) {
        for (int i = 0; i < count; ++i) world.Step(engine::Time::fixedStep);
    }

    // The order of these members matters, as each is made from those above it: the scene is
    // created in world, and the server and the players are added to the scene.
    engine::TestWorld world;
    /// Hidden until the game begins.
    engine::SceneObject& scene = Hidden();
    FakeServer& server = Feature<FakeServer>();
    Players& players = Feature<Players>();

private:
    engine::SceneObject& Hidden() {
        auto& object = world.Create("Game");
        // Made inactive before the controller is added, so that nothing starts until Open, when
        // all the features are in place.
        object.SetActive(false);
        object.Add<MiniGame4Controller>();
        return object;
    }
};

}  // namespace MiniGame
