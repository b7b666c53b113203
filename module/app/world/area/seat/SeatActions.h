#pragma once

#include <optional>

#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/world/area/seat/ActionPlace.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// Makes the script's object a place to sit, without an area of its own, and lets the user sit there.
class ActionActionObject : public ActionBase, public ActionPlace {
public:
    void Initialize(const ActionRun& run) override;
    void Terminate(engine::SceneObject& owner) override;
    void Do(const ActionRun& run) override;

protected:
    /// By which the room knows the place; "" for none.
    std::string GetPath(const engine::SceneObject& owner) const;
};

/// One where players must have bought what they do there.
class ActionPaidActionObject : public ActionActionObject {
public:
    /// In the catalogue.
    std::string id;

    void Initialize(const ActionRun& run) override;
    void Do(const ActionRun& run) override;
    bool showIconEffect() override;

private:
    engine::Routine Use(std::string place);

    std::optional<QuveloContent> content_;
};

}  // namespace QuveloWorld
