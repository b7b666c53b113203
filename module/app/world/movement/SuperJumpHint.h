#pragma once

#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// On the jump button: glows while another tap makes a super jump of the first, and shows that it was one.
class SuperJumpHint : public engine::Component {
public:
    void OnCreate() override;

private:
    void Show(bool canSuperJump);

    VezeZurozu::Net::PoolSlot ready_;
    VezeZurozu::Net::PoolSlot shot_;
};

}  // namespace QuveloWorld
