#pragma once

#include <string>

#include "engine/graphics/Image.h"
#include "module/QUVELO/photo/QuveloBoothRenderer.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"

/// Pictures of avatars for profiles. It must have its body and is held still meanwhile.
class AvatarPhotos {
public:
    using Context = Quvelo::QuveloContext;
    using Graph = engine::Shared<engine::MotionGraph>;

    /// The graph at the path; the other one when there is none.
    static Graph GraphAt(const std::string& path,
                         const char* other = "QuveloAnimatorControllerBase");
    /// With a neutral face, as the graph begins.
    static Quvelo::QuveloCaptureScope Hold(Context& avatar, const Graph& graph);

    /// The head, so many pixels wide and high; at ease without a pose.
    static engine::Image Profile(Context& avatar, int size,
                                 const engine::HumanPose* pose = nullptr);
    /// A strip of 750 by 250 pixels, before the user's room.
    static engine::Image Background(Context& avatar, const Graph& graph = GraphAt({}));
    /// None when the booth can't be had.
    static engine::RoutineOf<std::optional<engine::Image>> InBooth(
        std::string booth, Quvelo::QuveloBoothRenderer::RenderOptions options);
};
