/*
 * Turns a time within the run into one cell of a grid and shows only that cell on a model or a
 * picture. The description is read and corrected first, then the end of each frame is added up;
 * playing and seeking both just set the time and look the frame up among those ends.
 */
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/text/JsonHelper.h"

ENGINE_RECORD(UVAnimationRenderer::UVAnimationInfo, tilesX, tilesY, totalFrames, FPS, intervals)
ENGINE_COMPONENT(UVAnimationRenderer, "UVAnimationRenderer", animationInfo)

void UVAnimationRenderer::SetAnimationInfo(std::string_view json) {
    auto info = VezeZurozu::Net::JsonHelper::FromJson<UVAnimationInfo>(json);
    if (!info) engine::Log::Warning("A picture's frames can't be read: " + info.Error().text);
    // An unreadable description falls back to the defaults: a 2 by 2 grid with 4 frames at 8 a
    // second.
    animationInfo = info.ValueOr({});
    MeasureFrames();
    Show();
}

void UVAnimationRenderer::MeasureFrames() {
    constexpr int32_t mostColumns = 64;
    int32_t& columns = animationInfo.tilesX;
    columns = std::clamp(columns, 1, mostColumns);
    int32_t& count = animationInfo.totalFrames;
    count = count < 1 ? columns * columns : std::min(count, columns * columns);

    ends_.clear();
    float end = 0;
    for (int32_t frame = 0; frame < count; ++frame) {
        auto own = animationInfo.intervals.find(std::to_string(frame));
        int32_t speed = own == animationInfo.intervals.end() ? animationInfo.FPS : own->second;
        // At 8 a second, with a speed of 2 for frame "1", the ends are 0.125, 0.625, 0.75 and so
        // on.
        end += 1 / float(std::max(speed, 1));
        ends_.push_back(end);
    }
}

void UVAnimationRenderer::OnEnable() {
    MeasureFrames();
    time_ = 0;
    isPlaying_ = true;
    Show();
}

void UVAnimationRenderer::SeekTo(float seekProgress) {
    time_ = Duration() * (seekProgress - std::floor(seekProgress));
    Show();
}

void UVAnimationRenderer::OnFrame() {
    if (!isPlaying_) return;
    time_ += engine::Time::Delta();
    Show();
}

void UVAnimationRenderer::Show() {
    // Also keeps the search below from running past the last frame.
    if (time_ >= Duration()) time_ = 0;
    auto frame = int32_t(std::ranges::upper_bound(ends_, time_) - ends_.begin());
    int32_t columns = animationInfo.tilesX;
    float size = 1 / float(columns);
    int32_t row = frame / columns;
    // The window counts from the bottom, the frames from the top: in 2 columns, frame 0 lies at
    // (0, 0.5) and frame 3 at (0.5, 0).
    engine::Rect window(size * float(frame % columns), 1 - size - size * float(row), size, size);
    // A sticker may be a model, too.
    if (!model_ && !picture_) {
        model_ = Object().GetBelow<engine::Model>();
        picture_ = Object().GetBelow<engine::Picture>();
    }
    if (model_) {
        model_->Own().SetTextureScale("_MainTex", {size, size});
        model_->Own().SetTextureOffset("_MainTex", {window.x, window.y});
    } else if (picture_) {
        picture_->window = window;
    }
}
