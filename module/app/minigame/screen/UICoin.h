#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Label.h"

namespace MiniGame {

/// How many coins lie there. Beside a `Hovering`.
class UICoin : public engine::Component {
public:
    engine::Ref<engine::Label> numberText;

    void SetNumber(int number);
};

}  // namespace MiniGame
