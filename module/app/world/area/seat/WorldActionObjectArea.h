#pragma once

#include <optional>
#include <string>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/area/seat/ActionPlace.h"

namespace QuveloWorld {

class WorldActionObjectArea;

/// Several places where players do one thing together. Who came first leads.
class WorldActionCombiner : public engine::Component {
public:
    std::vector<engine::Ref<WorldActionObjectArea>> areas;

    /// "" without anybody.
    std::string leadPlayer() const { return players_.empty() ? "" : players_.front(); }
    const std::vector<std::string>& players() const { return players_; }
    void OnAction(const std::string& user, bool entered);

    void OnCreate() override;

private:
    std::vector<std::string> players_;
};

/// A bench, a swing, a bed: who taps it sits there.
class WorldActionObjectArea : public WorldObjectArea, public ActionPlace {
public:
    engine::Ref<WorldActionCombiner> combiner;

    ICON_TYPE Icon() const override { return ICON_TYPE::ACTION; }
    void OnClick() override;

    engine::SceneObject* Place() override { return &Object(); }
    WorldObjectArea* Area() override { return this; }
    bool IsJoinedWith(const ActionPlace& other) const override;
    void OnSetAction(const std::string& user, bool entered) override;
    std::string GetActionState(const std::string& user) override;

    void OnCreate() override;
    void OnDestroy() override;

protected:
    /// From here on players can sit here; without a setting nobody can.
    void Offer();
    const std::string& Path() const { return path_; }

private:
    /// By which the room knows it; "" while nobody can sit here.
    std::string path_;
};

/// One where players must have bought what they do there. It is there once the catalogue has told what that is.
class WorldActionPaidObjectArea : public WorldActionObjectArea {
public:
    /// In the catalogue.
    std::string id;

    ICON_TYPE Icon() const override { return ICON_TYPE::ACTION_PAID; }
    /// For who has it.
    bool IconGlows() const override;
    void OnClick() override;
    void OnCreate() override;

private:
    std::optional<QuveloContent> content_;
};

/// Its object is there while somebody sits at the area, or while nobody does.
class WorldActionObjectActivator : public engine::Component {
public:
    engine::Ref<WorldObjectArea> area;
    bool activateOnSet = true;

    void OnStart() override;
};

/// A zone for those who sit at some places, since these move.
class SeatZone : public engine::Component {
public:
    /// The shapes of the places that it is for.
    std::vector<engine::Ref<engine::Collider>> areaPoints;

    bool HasArea(const engine::Collider* shape) const;
};

/// Who comes here sitting gets up. Its object has the tag "ActionObjectExit".
class WorldActionObjectAreaExit : public SeatZone {
public:
    /// Switched off the places can't be reached.
    void ActivateArea(bool active) const;
};

/// Who comes here sitting does something else. Its object has the tag "ActionObjectChangeAnimation".
class WorldActionObjectChangeAnimation : public SeatZone {
public:
    /// One of them, by chance.
    std::vector<engine::Shared<WorldActionObjectSetting>> settings;

    /// What the avatar does; "" for nothing else.
    std::string Pick() const;
};

}  // namespace QuveloWorld
