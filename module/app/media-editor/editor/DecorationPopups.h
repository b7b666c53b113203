#pragma once

#include "module/app/camera/ar/Controllers.h"

/// Opens the popups that add and change, on the screen with a camera that is on top.
class DecorationPopups : public IDecorationPopups {
public:
    Popup* OpenSticker() override;
    Popup* OpenBackground() override;
    Popup* OpenFilter() override;
    Popup* OpenMusic() override;
    Popup* OpenText() override;
    Popup* OpenCharacter(engine::SceneObject* chosen) override;
    engine::RoutineOf<bool> PlayMusic(std::shared_ptr<const QuveloContent> track) override;
};
