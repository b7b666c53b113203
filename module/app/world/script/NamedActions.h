#pragma once

#include <string>
#include <vector>

#include "module/app/state/ActionVariable.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Lets maps do what the buttons over the world do: each action runs what its button runs.
class NamedActions : public WorldFeature {
public:
    struct Named {
        engine::Shared<VezeZurozu::Net::ActionVariable> action;
        /// As features know it.
        std::string button;
        /// Does nothing while the screen hasn't got it, or a place blocks it.
        bool needsButton = false;
    };
    std::vector<Named> actions;

    void Init() override;
};

}  // namespace QuveloWorld
