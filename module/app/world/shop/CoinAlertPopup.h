#pragma once

#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// There is too little money: agreeing leads to where one gets more.
class CoinAlertPopup : public WorldBasePopup {
public:
    engine::Ref<engine::SceneObject> coinIcon;
    engine::Ref<engine::SceneObject> vokkIcon;
    engine::Ref<engine::Label> title;

    static End Ask(bool vokk);
};

}  // namespace QuveloWorld
