/*
 * Tests of how a room's map comes, fails and goes. A test enters a room without a map, pushes the
 * server's room info and lets the world settle, while a witness in the same scene writes down "map
 * " or "exit " for the test to read. The maps are small content files that the fixture writes into
 * the test world's folder, and a web answer plays the map service where a built map is asked for.
 * The last test is apart from these and looks at the factory of video players.
 */
#include "module/app/world/hub/RoomMap.h"

#include "engine/audio/SoundSource.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/Tremlow.ZevaVodevo.Core/VideoPlayerImpl.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/hub/KondriMapLoader.h"
#include "module/app/world/hub/WorldMapLoader.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/room/WorldSounds.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

/// Says when the map is there, and leaves when it is told to.
class Witness : public WorldFeature, public IWorldRoom {
public:
    void OnMapLoaded() override { story += "map "; }
    const qwcommonpb::RoomInfo* roomInfo() const override { return nullptr; }
    // The callback is dropped uncalled, so a test sees only that leaving was asked for.
    void ExitRoom(std::function<void()>) override { story += "exit "; }
    // Telling empties the story, so each look sees just what came since the one before; "" means
    // that neither call came.
    std::string Told() { return std::exchange(story, ""); }

    std::string story;
};

class RoomMapTest : public WorldTest {
protected:
    RoomMapTest() {
        WorldFlags::Now();  // they are of the real content
        engine::Resources::SetFolder(world.Folder() / "content");
        // Five objects at the top, three of them level areas. The two spawn places are relative to
        // their parent at (0, 1, 0), so in the world they lie at (1, 1, 0) and (2, 1, 0).
        Write("content/maps/playground.scene", R"x({"children": [
            {"name": "Bell", "components": [{"type": "SoundSource"}]},
            {"name": "Level Area (0)"}, {"name": "Level Area (1)"}, {"name": "Level Area (2)"},
            {"name": "Spawn Area (0)", "at": [0, 1, 0], "children": [{"at": [1, 0, 0]}, {"at": [2, 0, 0]}]}]})x");
        Write("content/maps/House.template", R"({"name": "House"})");
        QuveloRuntimeSettings::Active().worldWebHost = "http://web.test";
    }
    // It returns void because ASSERT_TRUE needs that; a failed write ends this helper, not the
    // test that called it.
    void Write(const std::string& path, std::string_view text) {
        ASSERT_TRUE(engine::Files::Write(world.Folder() / path, text));
    }
    /// What the server tells of the room.
    static qwpb::DivisionEvent Room(const std::string& mapCode, const std::string& mapId = {}) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_RoomInfo);
        qwcommonpb::RoomInfo& room = *event.mutable_room();
        room.set_id("room");
        room.set_mapcode(mapCode);
        room.set_mapid(mapId);
        // The id decides the kind: Room("playground") is official, Room("House", "id-1") is
        // custom.
        room.set_maptype(mapId.empty() ? qwcommonpb::MapType_Enum_Official
                                       : qwcommonpb::MapType_Enum_Custom);
        return event;
    }
    void Show(const std::string& mapCode, const std::string& mapId = {}) {
        Push(Room(mapCode, mapId));
        // Loading goes on over several turns, so one Settle isn't relied on. Tests that want the
        // map still on its way use Push alone.
        for (int i = 0; i < 5; ++i) world.Settle();
    }
    /// A room that no map was told for yet.
    void Enter() {
        Begin();
        world.Settle();
        // Throws away what was told while entering, so that the test's own story begins empty.
        witness.Told();
    }
    // Joins the numbers of the level areas that can be found: "1" if just the middle one is left,
    // "012" if none was put away.
    static std::string SeenLevels() {
        std::string levels;
        for (const char* level : {"0", "1", "2"}) {
            if (engine::Scenes::Find("Level Area (" + std::string(level) + ")")) levels += level;
        }
        return levels;
    }

    // Both are added by member initialisers, thus before the constructor's body has written the
    // content. The maps must be read later than that.
    RoomMap& map = scene.Add<RoomMap>();
    Witness& witness = scene.Add<Witness>();
};

TEST_F(RoomMapTest, TheMapComesOnceAndLeavesWithTheRoom) {
    scene.Add<WorldSounds>();
    Enter();
    Show("playground");
    EXPECT_EQ(witness.Told(), "map ");
    EXPECT_EQ(map.mapLoader()->mapName(), "playground");
    // The level areas that weren't chosen still count as roots, though SeenLevels doesn't find
    // them.
    EXPECT_EQ(map.mapLoader()->roots().size(), 5U);
    // All devices of the room choose the same of three levels.
    EXPECT_EQ(SeenLevels(), std::to_string(map.GetSelectedLevel()));
    // Worked out again from the room's id and the three areas, so that the test needn't name a
    // level.
    EXPECT_EQ(map.GetSelectedLevel(), MapLoaderCommon::Choose("room", 3));

    // Nobody disturbs a user who isn't there yet.
    auto* bell = engine::Scenes::Find("Bell")->Get<engine::SoundSource>();
    EXPECT_TRUE(bell->muted);
    Come("me");
    EXPECT_FALSE(bell->muted);

    // The same room told again must not announce its map a second time.
    Show("playground");
    EXPECT_EQ(witness.Told(), "");
    scene.Get<WorldController>()->Destroy();
    world.Settle();
    world.Step();
    EXPECT_FALSE(engine::Scenes::Find("Bell"));
}

// Term falls between the push and the settling, so the load has nobody left to serve: no object
// may stay behind, and no feature may hear of a map.
TEST_F(RoomMapTest, AMapThatComesTooLateLeavesAtOnce) {
    Enter();
    Push(Room("playground"));
    map.Term();
    for (int i = 0; i < 5; ++i) world.Settle();
    EXPECT_FALSE(engine::Scenes::Find("Bell"));
    EXPECT_EQ(witness.Told(), "");
}

// The second push comes before the first load has ended. A single "map " shows that the load
// neither broke off nor was announced twice.
TEST_F(RoomMapTest, ARoomThatIsToldOfAgainWhileItsMapComesGoesOn) {
    Enter();
    Push(Room("playground"));
    Show("playground");
    EXPECT_EQ(witness.Told(), "map ");
    EXPECT_TRUE(engine::Scenes::Find("Bell"));
}

// No content file has this name, so the load fails: the reason goes to the log with the map's
// code, and the room is left.
TEST_F(RoomMapTest, WithoutItsMapTheRoomIsLeft) {
    Enter();
    std::string log;
    engine::Log::Listen(map, [&log](const engine::LogLine& line) { log += line.text; });
    Show("Nowhere");
    EXPECT_EQ(witness.Told(), "exit ");
    EXPECT_TRUE(log.contains("Nowhere can't be loaded: ")) << log;
}

TEST_F(RoomMapTest, AMapThatAUserHasBuiltIsDescribedByTheService) {
    Enter();
    std::string infos;
    // The answer is put together at each request from infos, held by reference, so a new value
    // there changes the next answer without another Answer call.
    world.http.Answer("http://web.test/", [&infos](const auto&) {
        return engine::HttpResponse{.status = 200,
                                    .body = R"({"isSuccess": true, "infos": [)" + infos + "]}"};
    });
    // The service packs each description as JSON text inside JSON, hence the escaped quotes.
    std::string house =
        R"({"info": "{\"fields\": {\"code\": \"House\", \"spawnPoints\": [{\"position\": {\"x\": 3, \"y\": 0, \"z\": 4}}], \"mapMeta\": {\"useInventory\": false}, \"createTime\": \"2023-01-02\", \"modifiedTime\": \"2023-01-02\", \"publishedTime\": \"2023-01-02\"}}"})";
    // No description, one that isn't whole JSON, and two where one is wanted: each must end in
    // leaving.
    for (const std::string& broken :
         {std::string(), std::string(R"({"info": "["})"), house + "," + house}) {
        infos = broken;
        world.Expect("no target map : id-1");
        Show("House", "id-1");
        EXPECT_EQ(witness.Told(), "exit ") << broken;
    }
    infos = house;
    // The same code and id as in the failed tries, so a failure must not keep the room from
    // loading later.
    Show("House", "id-1");
    EXPECT_EQ(witness.Told(), "map ");
    EXPECT_EQ(map.mapLoader()->customMapId(), "id-1");
    // Comes from useInventory in the description's mapMeta.
    EXPECT_FALSE(WorldFlags::Is(isInventoryEnabled));
    // The template's object isn't a root itself but hangs below the first one.
    EXPECT_EQ(map.mapLoader()->roots()[0]->Child(0).name, "House");
}

TEST_F(RoomMapTest, MobileDataIsNotUsedWithoutAsking) {
    Enter();
    engine::Device::Now().network = engine::Network::Mobile;
    // Without a dialog nobody agrees. The second one comes with the application.
    for (const auto& [code, told] : {std::pair("Cabin", "exit "), std::pair("House", "map ")}) {
        // Quotes are escaped because this text becomes a string within the answer: for "Cabin",
        // the info reads {"fields": {"code": "Cabin"}} once unpacked.
        const std::string info = R"({\"fields\": {\"code\": \")" + std::string(code) + R"(\"}})";
        world.http.Answer("http://web.test/",
                          R"({"isSuccess": true, "infos": [{"info": ")" + info + R"("}]})");
        // told is a char pointer; the std::string makes this compare the words and not the
        // addresses.
        if (told == std::string("exit ")) world.Expect("meta error");
        Show(code, "id-1");
        EXPECT_EQ(witness.Told(), told) << code;
    }
}

// In single mode the map is named by a file with its description. Without that file the playground
// comes.
TEST_F(RoomMapTest, WhoIsAloneTriesOutAMapOrComesToThePlayground) {
    Enter();
    auto connector = engine::Make<World::Connector>();
    connector->isSingleMode = true;
    World::Connector::SetInstance(connector);
    Show("", "local");
    EXPECT_EQ(witness.Told(), "map ");
    EXPECT_TRUE(engine::Scenes::Find("Bell"));
    EXPECT_FALSE(WorldFlags::Is(isInventoryEnabled));
    // The same room info follows once more, so the first map is ended by hand to let another load
    // begin.
    map.Term();

    ASSERT_TRUE(
        engine::Files::Write(Kondri::PathUtils::GetTempMapMetaPath(), R"({"code": "House"})"));
    Show("", "local");
    EXPECT_EQ(witness.Told(), "map ");
    EXPECT_TRUE(engine::Scenes::Find("House"));
}

// Three ways to a place: the server's answer, a refusal, and silence. The last two fall back to
// the map's first place, (0, 1, 0) + (1, 0, 0) = (1, 1, 0).
TEST_F(RoomMapTest, TheServerTellsWhereOneBegins) {
    Enter();
    Show("playground");
    auto place = map.mapLoader()->FindSpawnPoint();
    qwpb::ResGetSpawnPoint point;
    *point.mutable_spawnpos() = StreamEvent::FromVector3({1, 2, 3});
    *point.mutable_spawnangle() = StreamEvent::FromVector3({0, 90, 0});
    Reply(point);
    ASSERT_TRUE(place.Ready());
    EXPECT_EQ(place.Get()->position, engine::Vector3(1, 2, 3));
    EXPECT_EQ(place.Get()->angles, engine::Vector3(0, 90, 0));
    place = map.mapLoader()->FindSpawnPoint();
    Refuse("10000");
    EXPECT_EQ(place.Get()->position, engine::Vector3(1, 1, 0));
    // Nobody falls until an answer comes that got lost.
    place = map.mapLoader()->FindSpawnPoint();
    world.Run(3);
    ASSERT_TRUE(place.Ready());
    EXPECT_EQ(place.Get()->position, engine::Vector3(1, 1, 0));

    // The map has places of its own; where somebody stands is none.
    Come("ann", {1, 1, 0});
    // Without an RpcManager the place is there at once. Ann stands on the first one, so the second
    // is given: (0, 1, 0) + (2, 0, 0) = (2, 1, 0).
    Static<World::RpcManager>::Create(nullptr);
    EXPECT_EQ(map.mapLoader()->FindSpawnPoint().Get()->position, engine::Vector3(2, 1, 0));
}

TEST(VideoPlayerImplFactory, MakesAPlayerForEachVideoOfAMap) {
    engine::TestWorld world;
    auto* factory = Tremlow::VideoPlayerImplFactory::Instance();
    ASSERT_TRUE(factory);
    EXPECT_EQ(Tremlow::VideoPlayerImplFactory::Instance(), factory);
    EXPECT_EQ(factory->CreateVideoPlayer()->Player().Object().name, "VideoPlayerImpl");
}

}  // namespace
}  // namespace QuveloWorld
