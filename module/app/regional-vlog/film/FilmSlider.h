#pragma once

#include "engine/ui/Button.h"
#include "module/app/regional-vlog/film/FilmStage.h"

namespace QuveloHesparo {

/// Leads through a film, which stands still while a finger holds it and then plays on.
class FilmSlider : public engine::Slider {
public:
    engine::Ref<FilmStage> film;

    bool IsHeld() const { return isHeld_; }

    void OnCreate() override;
    void OnPress(const engine::PointerEvent& event) override;
    void OnRelease(const engine::PointerEvent& event) override;

private:
    bool isHeld_ = false;
    bool wasPlaying_ = false;
};

}  // namespace QuveloHesparo
