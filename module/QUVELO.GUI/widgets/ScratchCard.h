#pragma once

#include <bitset>
#include <map>

#include "engine/base/Event.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/ui/Pointer.h"

namespace Quvelo::UI {

/// A cover that the finger rubs off.
class ScratchCard : public engine::Component, public engine::PointerListener {
public:
    /// Units of the cover for a pixel of its mask.
    enum class Quality : int32_t { High = 1, Medium = 2, Low = 4 };
    /// Each side of the cover in cells, by which progress is counted.
    static constexpr int PROGRESS_RESOLUTION = 50;
    static constexpr float PROGRESS_STEP = 0.0004F;

    /// The main one unless set.
    engine::Ref<engine::Camera> mainCamera;
    /// Its size is that of the stamp, in units of the cover.
    engine::Shared<engine::Texture> scratcherBrush;
    engine::Ref<engine::Graphic> scratcher;
    /// The share beyond which it counts as uncovered.
    float completeThreshold = 1;
    Quality MaskTextureQuality = Quality::Medium;
    /// The part of the brush that is stamped.
    engine::Rect textureRect{0, 0, 1, 1};
    engine::Event<> OnScratchStart;
    engine::Event<float> OnScratching;
    engine::Event<> OnScratchComplete;

    float ProgressPercent() const { return progress_; }

    void OnCreate() override;
    int PointerKinds() const override { return Drags; }
    void OnDragBegin(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent& event) override;
    void OnFrame() override;

private:
    bool EnsureMaskTexture();
    void Stamp(engine::Vector2 middle);
    void StampLine(engine::Vector2 from, engine::Vector2 to);
    void Count(const engine::Rect& stamp);

    engine::Shared<engine::RenderTarget> mask_;
    engine::Shared<engine::Material> surface_;
    engine::Shared<engine::Material> eraser_;
    /// What a finger has rubbed last.
    struct Trail {
        engine::Vector2 start;
        engine::Vector2 end;
        bool isScratching = false;
        bool isStartPosition = true;
    };
    std::map<int, Trail> trails_;
    std::bitset<size_t(PROGRESS_RESOLUTION) * PROGRESS_RESOLUTION> cells_;
    float progress_ = 0;
    bool isCompleted_ = false;
};

}  // namespace Quvelo::UI
