/*
 * Ties a slider to a film: its share of the whole length becomes the moment sought. The first
 * finger down notes whether the film was playing and pauses it, the last one up lets it play on.
 */
#include "module/app/regional-vlog/film/FilmSlider.h"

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
    if (!IsHeld()) wasPlaying_ = film && film->IsPlaying();
    fingers_.insert(event.finger);
    // Paused before the base class handles the press, so a change it raises seeks a film that
    // already stands.
    if (film) film->Pause();
    Slider::OnPress(event);
}

void FilmSlider::OnRelease(const engine::PointerEvent& event) {
    Slider::OnRelease(event);
    fingers_.erase(event.finger);
    if (!IsHeld() && wasPlaying_ && film) film->Play();
}

}  // namespace QuveloHesparo
