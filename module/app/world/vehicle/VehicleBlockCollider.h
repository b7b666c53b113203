#pragma once

#include <vector>

#include "engine/physics/Collider.h"
#include "module/app/world/vehicle/VehicleSettings.h"

namespace QuveloWorld {

/// A wall of a map that only stops the user when he drives certain kinds of vehicles.
class VehicleBlockCollider : public engine::Component {
public:
    std::vector<CATEGORY> categories;

    static void AllOn(CATEGORY category);
    static void AllOff();

    void OnCreate() override;

private:
    engine::Ref<engine::Collider> collider_;
};

}  // namespace QuveloWorld
