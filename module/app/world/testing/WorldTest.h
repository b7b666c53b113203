#pragma once

#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/testing/FakeGameServer.h"
#include "module/app/world/hub/Players.h"
#include "module/app/world/hub/WorldController.h"
#include "module/app/world/movement/IMoveInput.h"

namespace QuveloWorld {

/// An avatar that is an empty object and there at once.
class PlainContainer : public engine::Component, public IAvatarCreator {
public:
    void Inject(const Quvelo::QuveloMetadata& /*description*/) override {}
    std::optional<DETAIL> detail() const override { return detail_; }
    void Create(Complete complete, DETAIL newDetail) override {
        detail_ = newDetail;
        if (!model) model = engine::SceneObject::Create("Avatar", Object());
        complete(model.Get());
    }
    void Delete() override { DestroyNow(Object()); }

    engine::Ref<engine::SceneObject> model;

private:
    DETAIL detail_ = DETAIL::NONE;
};

/// The joystick of a test.
class FakeMoveInput : public WorldFeature, public IMoveInput {
public:
    engine::Vector2 way;

    engine::Vector2 JoystickDirection() const override { return way; }
    void Block(const engine::Tracked& /*owner*/, bool blocks) override {
        if (blocks) way = {};
    }
};

/// The user "me" in a room whose server the test plays, on a floor of 40 by 40 metres.
class WorldTest : public testing::Test {
protected:
    WorldTest() {
        Account::SetId("me");
        BlockUserRegistry::Set({});
        dispatcher->serverSetting = engine::Make<ServerSetting>();
        dispatcher->serverSetting->Parse("game.test:1,kr");
        ServiceLayer::Now().getServer = [](auto&&...) {
            return engine::Answer<std::string>("game.test:1");
        };
        dispatcher->OnEnable();
        UseContainer<PlainContainer>();
        Plate("Floor", {0, -0.5F, 0}, {40, 1, 40});
    }
    ~WorldTest() override {
        if (auto* room = scene.Get<WorldController>()) room->Destroy();
    }

    /// Before `Begin`: what players' objects are made of, besides what they always have.
    template <typename... Components>
    void UseContainer() {
        // Below something hidden, so that the original gets no hooks.
        auto& shelf = world.Create("Shelf");
        shelf.SetActive(false);
        auto& player = engine::SceneObject::Create("Player", shelf);
        (player.Add<Components>(), ...);
        players->localPlayerContainer = engine::Make<engine::Template>(player);
        players->remotePlayerContainer = players->localPlayerContainer;
    }
    /// After the features were added to `scene`: the room is entered, its map is there.
    void Begin() {
        Open();
        dispatcher->EnterRoom("", "room", qwcommonpb::RoomPlayType_Enum_Player, {.avatar = "{}"},
                              [](const engine::RpcStatus&) {});
        Welcome();
        scene.Get<WorldController>()->Tell(&RoomFeature::OnMapLoaded);
    }
    /// The features begin; one of them may enter a room.
    void Open() {
        scene.Add<Players>([this](Players& added) { added.detailUpdater = players; });
        scene.Add<WorldController>(
            [this](WorldController& added) { added.streamDispatcher = dispatcher; });
        world.Step();
    }
    /// The server lets the user in, and tells of the room.
    void Welcome() {
        auto isNew = [this] { return server.streams.size() > welcomed_; };
        if (!world.RunUntil(isNew, 2)) throw std::logic_error("nobody wants to enter");
        welcomed_ = server.streams.size();
        server.Stream(QCommon::Enter).Open();
        world.Step();
        qwpb::DivisionEvent info;
        info.set_eventtype(qwpb::ET_RoomInfo);
        info.mutable_room()->set_id("room");
        Push(info);
    }

    // --- What the server tells everybody

    void Push(const qwpb::DivisionEvent& event) {
        server.Stream(QCommon::Enter).Push(event);
        world.Step();
        world.Step();
    }
    /// Returns when the avatar is there.
    PlayerInfo& Come(const std::string& user, engine::Vector3 position = {0, 0, 0}) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Enter);
        event.set_sender(user);
        qwpb::NewRoomPlayer& player = *event.mutable_newplayer();
        player.set_quvelometa("{}");
        *player.mutable_spawnpos() = StreamEvent::FromVector3(position);
        Push(event);
        PlayerInfo* info = WorldPlayerRegistry::Get(user);
        if (!info) throw std::logic_error(user + " did not come");
        return *info;
    }
    void Leave(const std::string& user) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Exit);
        event.set_sender(user);
        Push(event);
    }

    // --- The answer to the latest call that has none yet, at any time

    template <typename Response>
    void Reply(const Response& response) {
        Latest().promise.Give(engine::RpcReply{{}, Wire::Encode(response)});
        world.Step();
    }
    /// The connection breaks before the answer.
    void Lose() { Fail({engine::RpcStatus::Unavailable, "", {}}); }
    /// By the server, with a code of its own.
    void Refuse(const std::string& code) { Fail({engine::RpcStatus::Unknown, code, {}}); }

    /// A solid box of the map.
    engine::SceneObject& Plate(const std::string& name, engine::Vector3 middle,
                               engine::Vector3 size, const std::string& layer = "Environment") {
        auto& plate = world.Create(name);
        plate.SetLayer(engine::Layer::Number(layer));
        plate.SetPosition(middle);
        plate.Add<engine::Collider>([&](engine::Collider& box) { box.size = size; });
        return plate;
    }

    engine::TestWorld world;
    FakeGameServer server;
    engine::Shared<World::StreamDispatcher> dispatcher = engine::Make<World::StreamDispatcher>();
    engine::Shared<DetailUpdaterBase> players = engine::Make<DetailUpdaterBase>();
    /// The controller's object: add features there.
    engine::SceneObject& scene = world.Create("World");

private:
    /// So many streams there were when the user was let in last.
    size_t welcomed_ = 0;

    FakeGameServer::Call& Latest() {
        if (server.calls.empty()) throw std::logic_error("nothing was asked");
        return server.calls.back();
    }
    void Fail(const engine::RpcStatus& status) {
        Latest().promise.Give(engine::RpcReply{status, {}});
        world.Step();
    }
};

}  // namespace QuveloWorld
