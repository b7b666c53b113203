/*
 * Sets up a party room in which the test itself plays the server. The constructor puts account,
 * settings and service answers in place; Enter then adds the controller, waits for the
 * dispatcher's stream, opens it and sends the events that bring the user in. Afterwards Push, Come
 * and Leave feed further events through that same stream and step the world, so a test can look at
 * the outcome straight after the call. Push needs the stream that Enter has waited for.
 */
#pragma once

#include <string>

#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "module/QUVELO.Common/content/ContentTest.h"
#include "module/app/party/hub/GameController.h"
#include "module/app/party/hub/PartyFeature.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/party/hub/Players.h"
#include "module/app/party/testing/PlainContainer.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/testing/FakeGameServer.h"

namespace QuveloParty {

/// The user "me" in a party whose server the test plays. Add features to `scene`, then `Enter()`.
class PartyTest : public ContentTest {
protected:
    // Identity, settings and the replaced service calls come before OnEnable, so that the
    // dispatcher finds them whatever it asks for first.
    PartyTest() {
        Account::SetId("me");
        BlockUserRegistry::Set({});
        dispatcher->serverSetting = engine::Make<ServerSetting>();
        dispatcher->serverSetting->Parse("game.test:1,kr");
        ServiceLayer::Now().getServer = [](auto&&...) {
            return engine::Answer<std::string>("game.test:1");
        };
        ServiceLayer::Now().findMyBlockingList = [] {
            return engine::Answer<std::vector<BlockedUser>>(std::vector<BlockedUser>());
        };
        dispatcher->OnEnable();
        ContentTest::Begin();
        // Below something hidden, so that the original gets no hooks.
        auto& shelf = world.Create("Shelf");
        shelf.SetActive(false);
        auto& player = engine::SceneObject::Create("Player", shelf);
        player.Add<PlainContainer>();
        players->localPlayerContainer = engine::Make<engine::Template>(player);
        // Both share one template, so the user's own avatar and those of others load alike.
        players->remotePlayerContainer = players->localPlayerContainer;
    }
    ~PartyTest() override {
        // This body runs before the members are destroyed, so the controller goes while
        // dispatcher, players and server still exist.
        if (auto* room = scene.Get<GameController>()) room->Destroy();
    }

    /// The features begin, and the server lets the user into a room, in which nobody else is. There is no lobby: everybody
    /// has an avatar at once.
    void Enter() {
        scene.Add<Players>([this](Players& added) { added.detailUpdater = players; });
        scene.Add<GameController>(
            [this](GameController& added) { added.streamDispatcher = dispatcher; });
        world.Step();
        // A room among the scene's components is left to ask for entry by itself; without one the
        // test asks here. Either way a stream must follow, or the wait below ends in an exception.
        if (!scene.Get<IPartyRoom>()) {
            dispatcher->EnterRoom("", "party1", {.avatar = "{}"}, [](const engine::RpcStatus&) {});
        }
        if (!world.RunUntil([this] { return !server.streams.empty(); }, 2)) {
            throw std::logic_error("nobody wants to enter");
        }
        server.Stream(QCommon::Enter).Open();
        world.Step();
        qwpb::DivisionEvent info;
        info.set_eventtype(qwpb::ET_RoomInfo);
        info.mutable_room()->set_id("party1");
        Push(info);
        // The map counts as loaded after the room info and before the user's own entry, which
        // takes slot 0.
        scene.Get<GameController>()->Tell(&RoomFeature::OnMapLoaded);
        Come("me", 0);
    }

    // --- What the server tells everybody

    void Push(const qwpb::DivisionEvent& event) {
        server.Stream(QCommon::Enter).Push(event);
        world.Step();
        world.Step();
    }
    void Push(qwpb::EventType kind, const std::string& sender = "") {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender(sender);
        Push(event);
    }
    PlayerInfo& Come(const std::string& user, int slot) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Enter);
        event.set_sender(user);
        event.mutable_newplayer()->set_quvelometa("{}");
        event.mutable_newplayer()->set_partygameslot(slot);
        Push(event);
        PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
        // A missing player throws here, so callers get a valid reference and needn't check it.
        if (!player) throw std::logic_error(user + " did not come");
        return *player;
    }
    void Leave(const std::string& user) { Push(qwpb::ET_Exit, user); }

    FakeGameServer server;
    engine::Shared<Party::StreamDispatcher> dispatcher = engine::Make<Party::StreamDispatcher>();
    engine::Shared<DetailUpdaterBase> players = engine::Make<DetailUpdaterBase>();
    /// The controller's object: add features there.
    engine::SceneObject& scene = world.Create("Party");
};

}  // namespace QuveloParty
