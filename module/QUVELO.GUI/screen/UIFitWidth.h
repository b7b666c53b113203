#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Component.h"
#include "engine/ui/Label.h"

class UIFitWidth : public engine::Component {
public:
    engine::Ref<engine::Label> parentText;
    void OnEnable() override;
};

/// Stands beside a text, or is as wide as a part of it; the share grows with the text's length. Done each time
/// that it appears.
class UIAlignRight : public engine::Component {
public:
    engine::Ref<engine::Label> parentText;
    void OnEnable() override;
};
