#pragma once

#include "engine/ui/Button.h"
#include "module/app/media-editor/decoration/DecoItem.h"

/// The buttons for the things of one type: add one, or delete and change the chosen one.
class CustomToolbar : public engine::Component {
public:
    DecoModel::DecoType decoType = DecoModel::DecoType::None;
    engine::Ref<engine::Button> addButton;
    engine::Ref<engine::Button> deleteButton;
    /// Optional.
    engine::Ref<engine::Button> changeButton;

    /// One can be added; else, deleted.
    void SetIsOn(bool isOn);
    /// Something is chosen.
    void SetIsDeletable(bool isDeletable);
};
