#pragma once

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Stands before all that needs an account: chat, pictures for the room, private talks. `Connector::NeedRegistration`
/// asks it.
class SignUp : public WorldFeature {
public:
    void Init() override;
    void Term() override;

private:
    /// Offers one, at home.
    engine::Routine Offer();

    bool isOffering_ = false;
};

}  // namespace QuveloWorld
