/*
 * Sets the volume of the medium and of its music while the sliders move, so the user hears each
 * change at once. Opening ties each slider to its source and remembers where it stood. Save
 * therefore has nothing left to write and just tells whether a percent changed, while Cancel puts
 * the remembered volumes back.
 */
#include "module/app/media-editor/panels/DecoVolumePresenter.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"

ENGINE_COMPONENT(DecoVolumePresenter, "DecoVolumePresenter", decoType, soundSlider, soundText,
                 musicSlider, musicText)
ENGINE_CALLS(DecoVolumePresenter, Save, Cancel)

void DecoVolumePresenter::OnOpened() {
    DecoPopupPresenter::OnOpened();
    auto* video = KivraAdapter::Get<IVideoController>();
    auto* controller = KivraAdapter::Get<IMusicController>();
    engine::Ref<engine::SoundSource> music(controller ? controller->MusicSource() : nullptr);
    sound_ = {.slider = soundSlider, .text = soundText, .set = [](float value) {
                  // The controller is asked for at each change instead of being kept, and may be
                  // gone by then.
                  if (auto* now = KivraAdapter::Get<IVideoController>()) now->volume = value;
              }};
    music_ = {.slider = musicSlider, .text = musicText, .set = [music](float value) {
                  if (music) music->volume = value;
              }};
    Connect(sound_, video && video->HasSound(), video ? video->volume : 0);
    Connect(music_, bool(music), music ? music->volume : 0);
}

void DecoVolumePresenter::Connect(Volume& volume, bool exists, float value) {
    // The exact volume is kept, even where the slider shows 0, because Cancel writes this value
    // back.
    volume.before = value;
    volume.slider->SetValue(exists ? value : 0);
    volume.slider->interactable = exists;
    constexpr float faint = 0.3F;
    volume.text->color.a = exists ? 1 : faint;
    Show(volume);
    volume.percentBefore = volume.percent;
    // The handler is added after the first value is set, so opening doesn't write a volume. It
    // holds a reference to the volume, which therefore has to be a member and not a local.
    volume.slider->changed.Add(*this, [&volume](float now) {
        volume.set(now);
        int former = volume.percent;
        Show(volume);
        // A tick at each full ten, once: 39 to 40 gives one, a jump from 38 to 41 gives none.
        if (volume.percent != former && volume.percent % 10 == 0) HapticUtils::Execute(false);
    });
}

void DecoVolumePresenter::Show(Volume& volume) {
    // A little more than nothing, so that 0.47 is 47.
    constexpr float rounding = 0.001F;
    volume.percent = int(volume.slider->value * 100 + rounding);
    volume.text->text = std::to_string(volume.percent);
}

void DecoVolumePresenter::Save() {
    // Whole percents are compared, so a move from 0.473 to 0.476 is 47 both times and gives no
    // result.
    bool isChanged =
        sound_.percent != sound_.percentBefore || music_.percent != music_.percentBefore;
    if (!isChanged) return Close();
    Close(std::make_shared<QuveloContent>(QuveloContent::Default(Object().name, {})));
}

void DecoVolumePresenter::Cancel() {
    // The setters are empty until OnOpened has run; a cancel before that changes no volume.
    if (sound_.set) sound_.set(sound_.before);
    if (music_.set) music_.set(music_.before);
    Close();
}
