#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "module/app/state/SharedVariable.h"

namespace QuveloWorld {

/// Tells maps what the user holds and which gesture he makes. What he only tries on isn't told.
class QuveloSharedVariablesUpdater : public engine::Component {
public:
    using Variable = engine::Shared<VezeZurozu::Net::StringVariable>;
    // Ids of objects and of the gesture's content; "" for none.
    Variable myAttachObjectKey;
    Variable myAttachItemKey;
    Variable myAnimationKey;

    void OnCreate() override;
};

}  // namespace QuveloWorld
