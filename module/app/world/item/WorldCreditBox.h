#pragma once

#include "engine/ui/Label.h"

namespace QuveloWorld {

/// What the user has of both currencies. Either text may be missing.
class WorldCreditBox : public engine::Component {
public:
    engine::Ref<engine::Label> coinText;
    engine::Ref<engine::Label> vokkText;

    void OnStart() override;
};

}  // namespace QuveloWorld
