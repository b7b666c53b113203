#pragma once

#include <set>
#include <string>
#include <string_view>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

namespace QuveloWorld {

/// A zone that notices who comes and goes. The shape on its object becomes a trigger.
class WorldTriggerArea : public engine::Component, public engine::OverlapListener {
public:
    /// `ALL` lets in things too.
    enum class TARGET : int32_t { CHARACTERS_ONLY, ALL };
    TARGET acceptableTarget = TARGET::CHARACTERS_ONLY;

    /// The accounts of those who are in it; everybody at most once.
    const std::set<std::string, std::less<>>& Users() const { return users_; }
    static engine::Event<WorldTriggerArea&>& OnUsersChange();
    /// By its object's name; null when there is none.
    static WorldTriggerArea* Find(std::string_view name);

    void OnCreate() override;
    void OnDisable() override;
    void OnOverlapBegin(engine::Collider& other) override;
    void OnOverlapEnd(engine::Collider& other) override;

protected:
    /// Somebody who plays; null for a thing.
    virtual void OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* /*player*/) {}
    virtual void OnTriggerAreaExit(engine::Collider& /*other*/, PlayerInfo* /*player*/) {}
    /// Somebody has left the room, or the zone was switched off: no exit is told for those who were in it.
    virtual void OnUsersForgotten() {}
    engine::Collider* Shape() const { return Object().Get<engine::Collider>(); }

private:
    void Forget(const std::string& user);

    std::set<std::string, std::less<>> users_;
};

}  // namespace QuveloWorld
