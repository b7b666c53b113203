#pragma once

#include "module/app/party/hub/PartyFeature.h"

namespace QuveloParty {

/// What the user has set for all parties holds as long as this one lasts. Opens the panel for it.
class Settings : public PartyFeature {
public:
    void Init() override;
    void Term() override;

private:
    engine::Connection changes_;
};

}  // namespace QuveloParty
