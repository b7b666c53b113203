#pragma once

#include "module/app/party/hub/PartyFeature.h"

namespace QuveloParty {

/// Guests can neither write nor speak nor post: they read why, but not twice at once.
class SignUp : public PartyFeature {
public:
    void Init() override;
    void Term() override;

private:
    double silentUntil_ = 0;
};

}  // namespace QuveloParty
