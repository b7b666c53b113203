#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// The feature that knows who rides what; the server decides.
class IVehicles {
public:
    struct Vehicle {
        std::string id;
        std::string name;
        bool headlight = false;
        /// By seat, the driver first; "" is free.
        std::vector<std::string> passengers;
        engine::Ref<engine::SceneObject> object;
    };

    virtual ~IVehicles() = default;
    /// Null for one who walks.
    virtual const Vehicle* Of(std::string_view user) const = 0;
    /// The user gets on by an item, where they are rented, or as a passenger, or gets off it.
    virtual void TryVehicle(const std::string& itemKey) = 0;
    virtual void OnClickVehicleObject(const std::string& name) = 0;
    virtual void OnClickVehicleGetOnObject(const std::string& vehicleId, int seat) = 0;
    /// Asks first.
    virtual void OnClickCloseVehicle() = 0;
    /// Without asking.
    virtual void GetOff() = 0;
};

}  // namespace QuveloWorld
