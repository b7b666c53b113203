#pragma once

#include <set>

#include "engine/ui/Button.h"
#include "module/app/regional-vlog/film/FilmStage.h"

namespace QuveloHesparo {

/// Leads through a film, which stands still while fingers hold it and then plays on.
class FilmSlider : public engine::Slider {
public:
    engine::Ref<FilmStage> film;

    bool IsHeld() const { return !fingers_.empty(); }

    void OnCreate() override;
    void OnPress(const engine::PointerEvent& event) override;
    void OnRelease(const engine::PointerEvent& event) override;

private:
    std::set<int> fingers_;
    bool wasPlaying_ = false;
};

}  // namespace QuveloHesparo
