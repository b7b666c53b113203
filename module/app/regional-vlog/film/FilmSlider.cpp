#include "module/app/regional-vlog/film/FilmSlider.h"

#include <utility>

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloHesparo::FilmSlider, "QuveloHesparo.FilmSlider", value, fill, handle)

namespace QuveloHesparo {

void FilmSlider::OnCreate() {
    Slider::OnCreate();
    changed.Add(*this, [this](float share) {
        if (film) film->Seek(double(share) * film->Duration());
    });
}

void FilmSlider::OnPress(const engine::PointerEvent& event) {
    // A second finger finds it standing.
    if (!std::exchange(isHeld_, true)) wasPlaying_ = film && film->IsPlaying();
    if (film) film->Pause();
    Slider::OnPress(event);
}

void FilmSlider::OnRelease(const engine::PointerEvent& event) {
    Slider::OnRelease(event);
    isHeld_ = false;
    if (wasPlaying_ && film) film->Play();
}

}  // namespace QuveloHesparo
