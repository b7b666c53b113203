#pragma once

#include "module/app/camera/ar/Controllers.h"

/// Opens the popups that add and change, on the screen with a camera that is on top. There is none yet for music: that
/// button does nothing, and booths are silent.
class DecorationPopups : public IDecorationPopups {
public:
    Popup* OpenSticker() override;
    Popup* OpenBackground() override;
    Popup* OpenFilter() override;
    Popup* OpenMusic() override { return nullptr; }
    Popup* OpenText() override;
    Popup* OpenCharacter(engine::SceneObject* chosen) override;
    engine::RoutineOf<bool> PlayMusic(std::shared_ptr<const QuveloContent> track) override;
};
