#pragma once

#include "engine/scene/Component.h"
#include "engine/video/VideoPlayer.h"

namespace Tremlow {

/// Shows a video that stands in a map.
class IVideoPlayerImpl {
public:
    virtual ~IVideoPlayerImpl() = default;
    virtual engine::VideoPlayer& Player() = 0;
};

class EngineVideoPlayerImpl : public engine::VideoPlayer, public IVideoPlayerImpl {
public:
    engine::VideoPlayer& Player() override { return *this; }
};

/// Chooses how the videos of maps are played.
class VideoPlayerImplFactory : public engine::Component {
public:
    /// Made from the template "VideoPlayerImplFactory" at first use. Null, with an error, without one.
    static VideoPlayerImplFactory* Instance();
    /// On an object of its own.
    virtual IVideoPlayerImpl* CreateVideoPlayer() = 0;
};

}  // namespace Tremlow
