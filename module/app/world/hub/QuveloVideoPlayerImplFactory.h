#pragma once

#include "module/Tremlow.ZevaVodevo.Core/VideoPlayerImpl.h"

/// The application's choice: the engine's own video player. The template "VideoPlayerImplFactory" holds it.
class QuveloVideoPlayerImplFactory : public Tremlow::VideoPlayerImplFactory {
public:
    Tremlow::IVideoPlayerImpl* CreateVideoPlayer() override;
};
