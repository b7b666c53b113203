#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Label.h"
#include "engine/ui/TextField.h"

/// The scene "gallery": what the engine can show, in one picture, for whoever works on it.
class Gallery : public engine::Component {
public:
    engine::Ref<engine::TextField> visitor;
    engine::Ref<engine::Label> heading;
    engine::Ref<engine::ClipPlayer> figure;

    /// The figure waves, and the heading greets whoever wrote a name.
    void Greet();
};
