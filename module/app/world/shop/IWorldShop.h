#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"

namespace QuveloWorld {

/// Everything that is bought in a world.
class IWorldShop {
public:
    /// "" when it is bought, else the code of the error that was shown; silent when the user gives up.
    using Bought = std::function<void(const std::string& error)>;
    /// What the user is asked before.
    enum class Question : uint8_t { None, Gesture, ActionObject };

    virtual ~IWorldShop() = default;
    virtual void StartPurchase(const QuveloContent& content, int count, Question question,
                               Bought bought) = 0;
    /// One of several things for the hand, after a look at their pictures. Whoever wants it is asked once more by
    /// `mayPay`. Like a vehicle it is owed until `Orders::Arrived`: the next tap brings it, and nothing is paid.
    virtual void PurchaseAttachObject(const std::vector<std::string>& icons,
                                      const QuveloContent& content,
                                      std::function<engine::RoutineOf<bool>()> mayPay,
                                      Bought bought) = 0;
    virtual void PurchaseVehicle(const QuveloContent& content, Bought bought) = 0;
    virtual void StartPurchaseList(const std::vector<QuveloContent>& contents, Bought bought) = 0;
    /// Paid through the room's server, not the service.
    virtual void StartPurchasePackage(const std::string& packageKey, Bought bought) = 0;
    /// With that content chosen; "" for none.
    virtual void EnterShopPopup(const std::string& contentId = {}) = 0;
    virtual void OpenInAppPurchasePopup(bool vokk) = 0;
};

}  // namespace QuveloWorld
