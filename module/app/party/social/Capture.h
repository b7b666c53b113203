#pragma once

#include "module/app/party/hub/PartyFeature.h"

namespace QuveloParty {

/// Takes a picture of how a game ended, to keep or to post.
class Capture : public PartyFeature {
public:
    void Init() override;

private:
    engine::Routine TakeScreen();
};

}  // namespace QuveloParty
