#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/scene/Routine.h"

namespace QuveloWorld {

/// Shows the first clip of the player beside it, again and again while somebody is there.
class ResponsiveAreaAnimation : public engine::Component {
public:
    /// Begins anew each time somebody comes. Without: a run that has begun is finished first.
    bool stopAndPlayable = true;

    void PlayAreaAnimation();
    /// The present run is shown to its end.
    void StopAreaAnimation();

    void OnCreate() override;
    void OnDisable() override { isRunning_ = false; }

private:
    engine::Routine RepeatAreaAnimation();

    engine::Ref<engine::ClipPlayer> player_;
    bool isRunning_ = false;
    bool continuePlay_ = false;
};

/// As older maps call it.
class LegacyResponsiveAreaAnimation : public ResponsiveAreaAnimation {};

/// Older maps tell how their mirrors reflect. The engine's do it by themselves.
class MirrorScript : public engine::Component {
public:
    int32_t MaximumPerPixelLights = 2;
    int32_t TextureSize = 768;
    float ClipPlaneOffset = 0.07F;
    float FarClipPlane = 1000;
    int32_t ReflectLayers = -1;
    bool AddFlareLayer = false;
    bool NormalIsForward = true;
    float AspectRatio = 0;
    bool MirrorRecursion = false;
};

}  // namespace QuveloWorld
