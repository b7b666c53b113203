#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Model.h"
#include "engine/ui/Picture.h"
#include "module/app/media-editor/decoration/DecoItem.h"

/// Plays the frames that stand in a grid on one picture: from the left to the right, and down.
class UVAnimationRenderer : public engine::Component, public IAnimationContent {
public:
    struct UVAnimationInfo {
        /// Columns, and rows too.
        int32_t tilesX = 2;
        int32_t tilesY = 2;
        /// 0: all of the grid.
        int32_t totalFrames = 4;
        int32_t FPS = 8;
        /// Frames that have a speed of their own, by their number.
        std::map<std::string, int32_t> intervals;
    };

    UVAnimationInfo animationInfo;

    /// Bad numbers in it are mended.
    void SetAnimationInfo(std::string_view json);
    /// Seconds of one run.
    float Duration() const { return ends_.empty() ? 0 : ends_.back(); }

    void SeekTo(float seekProgress) override;
    void Resume() override { isPlaying_ = true; }
    void Pause() override { isPlaying_ = false; }

    void OnEnable() override;
    void OnFrame() override;

private:
    void MeasureFrames();
    void Show();

    engine::Ref<engine::Model> model_;
    engine::Ref<engine::Picture> picture_;
    /// When each frame ends, in seconds.
    std::vector<float> ends_;
    float time_ = 0;
    bool isPlaying_ = true;
};
