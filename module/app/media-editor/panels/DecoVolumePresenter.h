#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/panels/DecoPopupPresenter.h"

/// How loud the medium and its music are. What has no sound can't be moved.
class DecoVolumePresenter : public DecoPopupPresenter<QuveloContent> {
public:
    engine::Ref<engine::Slider> soundSlider;
    engine::Ref<engine::Label> soundText;
    engine::Ref<engine::Slider> musicSlider;
    engine::Ref<engine::Label> musicText;

    void Save() override;
    void Cancel() override;

protected:
    void OnOpened() override;
    void Apply(const Content& /*content*/, const Asset& /*asset*/) override {}

private:
    /// One of the two: its slider, its percent, and the volume before.
    struct Volume {
        engine::Ref<engine::Slider> slider;
        engine::Ref<engine::Label> text;
        std::function<void(float)> set;
        float before = 0;
        int percentBefore = 0;
        int percent = 0;
    };
    void Connect(Volume& volume, bool exists, float value);
    static void Show(Volume& volume);

    Volume sound_;
    Volume music_;
};
