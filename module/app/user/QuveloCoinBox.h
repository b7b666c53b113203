#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Component.h"
#include "engine/ui/Label.h"

/// Shows the signed-in user's coins with their digits in groups.
class QuveloCoinBox : public engine::Component {
public:
    engine::Ref<engine::Label> coinText;

    void OnStart() override;
};
