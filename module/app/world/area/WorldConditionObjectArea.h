#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Answer.h"
#include "engine/scene/Routine.h"
#include "module/app/world-network/connection/UnaryResult.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// Asks for a password, a thing in the hand or an item before it works.
class WorldConditionObjectArea : public WorldObjectArea {
public:
    /// "" for none. This and `attachKey` may be keys of texts.
    std::string password;
    /// The key of what stands in the empty field.
    std::string placeHolder;
    /// What the user must hold; "" for nothing.
    std::string attachKey;
    /// It is gone from the hand once the thing was used.
    bool detachOnUse = false;
    /// Of whose item one is used up; "" for none.
    std::string packageKey;
    /// The keys of what is asked before an item is used, and before some are bought.
    std::string itemUseMessage;
    std::string itemBuyMessage;
    /// The key of a question.
    std::string confirmKey;

    /// One tap at a time.
    void OnClick() override;

protected:
    enum class PASSWORD : int32_t { VALID, INVALID, CANCEL };

    /// All that a tap does; further taps wait for its end.
    virtual engine::Routine Operate() = 0;
    /// Whether the user holds what is needed; else shows the message.
    bool CheckAttach(std::string_view invalidMsg) const;
    /// Valid at once when none is needed.
    engine::RoutineOf<PASSWORD> CheckPassword(std::string invalidMsg);
    /// Uses up one, if the user wants that and it still serves; true once the server has taken it. Who has none can buy
    /// some.
    engine::RoutineOf<bool> UseItem(std::function<bool()> stillServes);
    /// What the item is called; "" without one.
    std::string ItemName() const;

    /// Asks the room to have this object in another state, and the server to give it the next one some seconds later.
    /// True once the server has agreed, which changes nothing here: the room tells everybody.
    static engine::RoutineOf<bool> SetShared(std::string id, std::string state,
                                             std::string next = {}, float seconds = 0,
                                             VezeZurozu::Net::OnCallFailed onError = {});
    /// Takes what the user holds, if the map says so.
    void DetachOnUse();

private:
    engine::Routine BuyItems();

    engine::RoutineHandle operation_;
};

}  // namespace QuveloWorld
