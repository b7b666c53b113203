/*
 * Starts the whole module in a test world and brings the user as far as an open stream to a fake
 * server. From there the test plays the server: `TellOfRoom` and `Appear` push the events that
 * lead into the room, and `ThrowOut` and `BreakLine` end the stay. These events go through the
 * latest `Enter` stream, so the constructor first waits until the client has asked for one.
 * Waiting goes through `Until`, which runs the world until a condition holds.
 */
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <thread>

#include "engine/device/Screen.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/shell/Module.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldTutorialController.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {

/// The whole module, with the user in a world whose server the test plays.
class Visit {
public:
    Visit() {
        // What the playground sells.
        ShowCatalogue(world, R"({"contents":[{"id":"toy_blaster"},{"id":"ANI_FLAP"}]})");
        // Made before the application is awaited, so that the server is there when the module
        // first connects.
        server = std::make_unique<FakeGameServer>();
        EXPECT_TRUE(Until([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        }));
        avatar = MainAvatar::MainContext();
        // Kept from before the room is entered, so that a test can tell whether the avatar has
        // come back.
        home = avatar->Object().Parent();
        Account::SetId("me");
        BlockUserRegistry::Set({});
        VezeZurozu::Net::KnownServers::Learn("game.test:1");
        // The address is the one just learned, and all of this is set before the scene "world"
        // loads.
        World::Connector::SetSelectedMapInfo(VezeZurozu::Net::WorldMapInfo{
            .address = "game.test:1", .division = "park", .playType = 1});
        SceneChange::EnterArea("worldload", "worldunload");
        engine::Scenes::Load("world");
        // Opening the stream lets the user in, but no room has been told of yet; that is left to
        // the test.
        EXPECT_TRUE(Until([this] { return !server->streams.empty(); }));
        server->Stream(QCommon::Enter).Open();
    }
    /// What hears the streams ends with the world.
    ~Visit() { server->streams.clear(); }
    bool Until(const std::function<bool()>& test) {
        return world.RunUntil(
            [&test] {
                // The world's seconds pass faster than real ones, so each check gives work on
                // other threads a moment to get on.
                std::this_thread::sleep_for(std::chrono::microseconds(100));
                return test();
            },
            30);
    }
    void Push(const qwpb::DivisionEvent& event) {
        server->Stream(QCommon::Enter).Push(event);
        // One step, so that the event can be handled before the test looks at the result.
        world.Step();
    }
    void TellOfRoom(const std::string& map) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_RoomInfo);
        event.mutable_room()->set_id("park");
        event.mutable_room()->set_mapcode(map);
        event.mutable_room()->set_maptype(qwcommonpb::MapType_Enum_Official);
        Push(event);
    }
    // With the default name it is the user who enters; with another, somebody else joins the room.
    void Appear(const std::string& user = "me") {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Enter);
        event.set_sender(user);
        event.mutable_newplayer()->set_quvelometa("{}");
        *event.mutable_newplayer()->mutable_spawnpos() = StreamEvent::FromVector3({1, 0, 1});
        Push(event);
    }
    void ThrowOut() {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Exit);
        event.set_sender("me");
        event.set_banishreason(qwcommonpb::BanishReason(World::ExitEvent::KICK));
        Push(event);
    }
    void BreakLine() {
        // Unlike `Push`, this takes no step: the caller runs the world before anything shows.
        server->Stream(QCommon::Enter).End({engine::RpcStatus::Unavailable, "", {}});
    }
    /// As the user would turn the phone. What would be explained then is known already.
    void Turn(bool isUpright) {
        QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                               : engine::Orientation::LandscapeLeft);
        // Between the two calls, so that width and height are read after the turn.
        world.Step();
        QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
        // Cameras take the new size as they draw.
        world.Picture();
        world.Run(0.5);
        for (auto* tutorial : engine::Scenes::All<WorldTutorialController>())
            DestroyNow(tutorial->Object());
    }
    bool IsInRoom() const { return avatar && avatar->Object().GetAbove<AvatarContainer>(); }
    /// Presses a button of the question that comes.
    void Answer(bool agrees) {
        // Without a question in 30 seconds this fails and leaves just this method; the calling
        // test goes on.
        ASSERT_TRUE(Until([] { return WorldBasePopup::FindActive<WorldSystemPopup>(); }));
        auto* question = WorldBasePopup::FindActive<WorldSystemPopup>();
        agrees ? question->OnConfirm() : question->OnCancel();
    }

    /// Outlives the connections.
    std::unique_ptr<FakeGameServer> server;
    // Declared after `server`, thus destroyed before it.
    engine::TestWorld world{ModuleOptions()};
    engine::Ref<Quvelo::QuveloContext> avatar;
    engine::Ref<engine::SceneObject> home;
};

}  // namespace QuveloWorld
