#pragma once

#include <string>

#include "engine/assets/AssetFormat.h"
#include "engine/assets/Resources.h"
#include "engine/physics/Body.h"
#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/shared/SharedObjectRegistry.h"
#include "module/app/world/testing/PlayerShape.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {

/// A room with objects of maps in it. Its players have bodies, which zones notice.
class MapTest : public WorldTest {
protected:
    MapTest() {
        auto& shelf = world.Create("Walkers");
        shelf.SetActive(false);
        auto& player = engine::SceneObject::Create("Player", shelf);
        player.Add<engine::Body>([](engine::Body& body) { body.kinematic = true; });
        player.Add<engine::Collider>(ShapeAsPlayer);
        player.Add<PlainContainer>();
        players->localPlayerContainer = players->remotePlayerContainer =
            engine::Make<engine::Template>(player);
    }

    void Begin() {
        if (!scene.Get<SharedObjectRegistry>()) scene.Add<SharedObjectRegistry>();
        WorldTest::Begin();
    }
    /// What the room tells of a thing that all share. `until`: by the server's clock.
    void Share(const std::string& id, const std::string& state, const std::string& sender = "ann",
               double until = 0) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_SharedObject);
        event.set_sender(sender);
        event.set_ts(dispatcher->serverTime().Now());
        qwcommonpb::SharedObject& object = *event.mutable_sharedobject();
        object.set_objectid(id);
        object.set_objectstate(state);
        object.set_expiretime(until);
        object.set_type(until > 0 ? qwcommonpb::WO_TimeLimitObject
                                  : qwcommonpb::WO_ChangeableObject);
        Push(event);
    }
    /// A corner of the playground.
    engine::SceneObject* Place(const std::string& name, engine::Vector3 at = {}) {
        auto corner = engine::Resources::Load<engine::Template>("maps/playground/" + name);
        if (!corner) throw std::logic_error("the playground has no " + name);
        auto& placed = Instantiate(*corner);
        placed.SetPosition(at);
        return &placed;
    }
    /// Objects that only this test needs, as maps write them.
    static engine::SceneObject& PlaceText(std::string_view json) {
        struct Content : engine::AssetSource {
            engine::Shared<engine::Asset> Find(std::string_view path,
                                               const std::type_info& type) override {
                return engine::Resources::Load(path, type);
            }
        } content;
        auto read = engine::Template::Read(json, content);
        if (!read) throw std::logic_error(read.Error().text);
        return Instantiate(**read);
    }
    /// There at once; what is noticed of it is noticed.
    void Walk(const std::string& user, engine::Vector3 position) {
        PlayerInfo* player = WorldPlayerRegistry::Get(user);
        if (!player) throw std::logic_error(user + " isn't here");
        player->object->SetPosition(position);
        world.Run(0.1);
    }
    /// Whether an icon hung there that could be tapped.
    bool Tap(engine::SceneObject& object) {
        auto* area = object.GetBelow<WorldObjectArea>();
        if (!area || !area->showIcon || !area->IsNear() || !area->IsIconEnabled()) return false;
        area->OnClick();
        world.Step();
        return true;
    }
};

}  // namespace QuveloWorld
