#pragma once

#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/screen/WorldButtonBind.h"

namespace QuveloWorld {

/// On a button of the HUD that places can block: there it is pale, and says why instead of what it does.
class BlockableButton : public engine::Component, public IButtonGate {
public:
    UIBlockSetting::UIType button = UIBlockSetting::UIType::None;

    bool LetsPress() override;
    void OnCreate() override;

private:
    void Show();

    /// When it has last said why.
    std::optional<double> toldAt_;
};

}  // namespace QuveloWorld
