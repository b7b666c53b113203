#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScrollView.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"

namespace engine {
class Label;
}

namespace QuveloHesparo {

/// Where the motion of a slot's avatars begins: a strip, as long as the motion, goes through a window that is as long as
/// the slot. True when it was saved; else it begins where it began.
class VlogUIBoothEdit : public PopupBase<bool> {
public:
    /// Set before it opens.
    engine::Ref<VlogDataInfo> info;

    // Of the template.

    engine::Ref<engine::Picture> rawImage;
    engine::Ref<engine::Label> timeText;
    engine::Ref<engine::SceneObject> playIcon;
    engine::Ref<engine::SceneObject> pauseIcon;
    engine::Ref<engine::ScrollView> boothSlider;
    /// One of the strip's pictures.
    engine::Ref<engine::SceneObject> icon;
    /// Goes through the window as the slot plays.
    engine::Ref<engine::UiRect> point;

    void OnPlay();
    void OnSave() { Close(true); }

    using PopupBase::Close;
    void Close() override;
    void OnStart() override;
    void OnFrame() override;

private:
    void ShowStrip();
    engine::Shared<engine::Texture> Thumbnail(double seconds);
    void OnSliderChange();
    void Show(double seconds);

    /// Seconds since the slot began.
    double curTime_ = 0;
    /// How long it is, and its whole motion.
    double playTime_ = 0;
    double sumTime_ = 0;
    int32_t preStartTime_ = 0;
    bool isPause_ = false;
    /// The strip lies where the motion begins.
    bool isReady_ = false;
};

}  // namespace QuveloHesparo
