#pragma once

#include <memory>
#include <string>

#include "engine/base/Answer.h"
#include "engine/graphics/RenderTarget.h"
#include "module/QUVELO.Renderer/QuveloRenderMessage.h"
#include "module/QUVELO.Renderer/QuveloRenderingLayer.h"
#include "module/QUVELO/photo/QuveloBooth.h"

namespace Quvelo {

/// What a message became. Whoever holds it keeps its avatars and its booth; the last one gives them back.
class QuveloRendering {
public:
    QuveloRendering() = default;
    ~QuveloRendering();
    QuveloRendering(const QuveloRendering&) = delete;

    /// Of a "videobooth" it goes on with the booth. Null when others film it.
    const engine::Shared<engine::RenderTarget>& Picture() const { return picture_; }
    /// Null for avatars alone.
    QuveloBooth* Booth() const { return booth_.Get(); }
    /// What the booth stands on: who films it puts that where it shall be.
    engine::SceneObject* Stage() const { return stage_.Get(); }
    /// What took how long.
    std::string ToString() const;

private:
    friend class RenderWork;
    struct Line {
        double time;
        uint64_t frame;
        std::string text;
    };
    std::string name_;
    std::vector<Line> log_;
    QuveloRenderingLayer::Lease avatars_;
    engine::Shared<engine::RenderTarget> picture_;
    /// What the booth's template needs.
    QuveloAssetRequest::RequestResult content_;
    engine::Ref<engine::SceneObject> stage_;
    engine::Ref<QuveloBooth> booth_;
};

/// Makes pictures of avatars that nobody sees otherwise.
class QuveloRenderer {
public:
    using FilmedBy = QuveloBooth::FilmedBy;
    static engine::Answer<std::shared_ptr<QuveloRendering>> Render(
        QuveloRenderMessage message, FilmedBy filmedBy = FilmedBy::ItsCamera);
};

}  // namespace Quvelo
