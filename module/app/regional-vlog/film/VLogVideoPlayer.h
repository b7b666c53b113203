#pragma once

#include <optional>
#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Picture.h"
#include "engine/video/VideoPlayer.h"
#include "module/QUVELO.GUI/screen/Loading.h"

namespace engine {
class Label;
}

namespace QuveloHesparo {

/// A panel that plays a video of the phone once: with a button, a gauge and the seconds.
class VLogVideoPlayer : public engine::Component {
public:
    engine::Ref<engine::VideoPlayer> vp;
    engine::Ref<engine::Picture> videoPlayerImage;
    engine::Ref<engine::SceneObject> playSprite;
    engine::Ref<engine::SceneObject> pauseSprite;
    engine::Ref<engine::Slider> progress;
    engine::Ref<engine::Label> leftTime;
    engine::Ref<engine::Label> rightTime;

    /// Below the loading overlay until it plays.
    void SetVideoURL(const std::string& url);
    void OnPlayBtn() { SetPlaying(!vp->Playing()); }

    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void VideoPrepared(const std::string& error);
    void ModifyContentSize(float aspect);
    void SetPlaying(bool isPlaying);
    void Rewind();
    void ShowTime(double seconds);

    std::optional<Loading::LoadingScope> loading_;
};

}  // namespace QuveloHesparo
