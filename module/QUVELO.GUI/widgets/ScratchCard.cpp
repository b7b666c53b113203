/*
 * Rubs a cover away by drawing brush stamps into a mask texture that the cover's material reads. A
 * drag is turned into a point on the cover, joined to that finger's trail, and drawn as one stamp
 * or a row of them. Each stamp also marks cells of a coarse grid, from which progress and the
 * three events come. The mask can be made only once the cover has a size, so both OnFrame and
 * OnDrag ask for it.
 */
#include "module/QUVELO.GUI/widgets/ScratchCard.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/ui/Canvas.h"

ENGINE_ENUM(Quvelo::UI::ScratchCard::Quality, High, Medium, Low)
ENGINE_COMPONENT(Quvelo::UI::ScratchCard, "Quvelo.UI.ScratchCard", mainCamera, scratcherBrush,
                 scratcher, completeThreshold, MaskTextureQuality, textureRect, OnScratchStart,
                 OnScratching, OnScratchComplete)

namespace Quvelo::UI {

using engine::Vector2;

namespace {

/// Where the finger is on the cover, from its bottom left.
std::optional<Vector2> OnCover(const engine::Graphic& cover, engine::Camera* camera,
                               Vector2 finger) {
    const engine::SceneObject& object = cover.Object();
    const engine::Canvas* canvas = engine::Canvas::Above(object);
    engine::Vector3 point(finger, 0);
    // On a canvas that lies over the screen the finger's position is used as it is; otherwise a
    // ray from the camera is cut with the cover's plane.
    if (!canvas || !canvas->IsOverScreen()) {
        // The camera that was set comes first, then the canvas's own; the main one serves only a
        // cover without a canvas.
        if (!camera) camera = canvas ? canvas->Eye() : engine::Camera::Main();
        if (!camera) return std::nullopt;
        engine::Ray ray = camera->ScreenRay(finger);
        float slope = glm::dot(ray.direction, object.Forward());
        // A ray almost parallel to the cover has no usable crossing, and the division below would
        // blow up.
        if (std::abs(slope) < 1e-6F) return std::nullopt;
        float way = glm::dot(object.Position() - ray.origin, object.Forward()) / slope;
        // The plane lies behind the ray's origin.
        if (way < 0) return std::nullopt;
        point = ray.origin + ray.direction * way;
    }
    engine::Rect box = cover.Rect().Local();
    // Moves the origin to the corner: with a box starting at x -100, a local x of 30 becomes 130.
    return Vector2(object.PointToLocal(point)) - Vector2(box.x, box.y);
}

}  // namespace

void ScratchCard::OnCreate() {
    // Without a cover no material is made, so EnsureMaskTexture keeps returning false and drags
    // have no effect.
    if (!scratcher) {
        engine::Log::Error("a scratch card has no cover");
        return;
    }
    surface_ = engine::Make<engine::Material>("ScratchCard/Mask");
    eraser_ = engine::Make<engine::Material>("ScratchCard/Brush");
    eraser_->SetTexture("_MainTex", scratcherBrush);
    scratcher->material = surface_;
}

void ScratchCard::OnFrame() {
    if (!mask_) EnsureMaskTexture();
}

bool ScratchCard::EnsureMaskTexture() {
    if (mask_) return true;
    if (!scratcher || !surface_) return false;
    Vector2 size = scratcher->Rect().Size() / float(MaskTextureQuality);
    // A cover that has no size yet gives no mask; the next frame tries again. At Medium, 300 by
    // 200 units make a mask of 150 by 100 pixels.
    if (size.x < 1 || size.y < 1) return false;
    mask_ = engine::Make<engine::RenderTarget>(int(size.x), int(size.y),
                                               engine::TargetOptions{.depth = 0});
    surface_->SetTexture("_MaskTex", mask_);
    return true;
}

// A fresh trail keeps a new drag from being joined to the place where this finger last rubbed.
void ScratchCard::OnDragBegin(const engine::PointerEvent& event) { trails_[event.finger] = {}; }
void ScratchCard::OnDragEnd(const engine::PointerEvent& event) { trails_.erase(event.finger); }

void ScratchCard::OnDrag(const engine::PointerEvent& event) {
    if (!EnsureMaskTexture()) return;
    std::optional<Vector2> point = OnCover(*scratcher, mainCamera.Get(), event.position.at);
    if (!point) return;
    // Every second piece reaches back by two points, so that quick curves are wide.
    Trail& trail = trails_[event.finger];
    // Points A, B, C, D give a stamp at A, then the lines A to B, C to A and C to D.
    trail.end = trail.isStartPosition ? std::exchange(trail.start, *point) : *point;
    trail.isStartPosition = !trail.isStartPosition;
    // At the first point the old start is no real position, so the end is laid on the start and a
    // single stamp results.
    if (!std::exchange(trail.isScratching, true)) trail.end = trail.start;

    engine::Draw::Into into(*mask_);
    Vector2 way = trail.end - trail.start;
    if (glm::dot(way, way) < 1e-10F) {
        Stamp(*point);
    } else {
        StampLine(trail.start, trail.end);
    }
}

void ScratchCard::StampLine(Vector2 from, Vector2 to) {
    // Spaces the stamps about one mask pixel apart: 9.7 units at Medium give 9 / 2 = 4 stamps, at
    // 0, 1/4, 1/2 and 3/4 of the way. The end itself is left out.
    int count = int(glm::length(to - from)) / int(MaskTextureQuality);
    for (int i = 0; i < count; ++i) Stamp(from + (to - from) * (float(i) / float(count)));
}

void ScratchCard::Stamp(Vector2 middle) {
    if (!scratcherBrush) return;
    Vector2 cover = scratcher->Rect().Size();
    Vector2 size = Vector2(float(scratcherBrush->Width()), float(scratcherBrush->Height())) / cover;
    // Works in shares of the cover: a brush of 20 by 20 centred on a cover of 200 by 100 starts at
    // (0.45, 0.4) and measures 0.1 by 0.2. In the mask's range that is x from -0.1 to 0.1.
    Vector2 least = middle / cover - size / 2.0F;
    engine::UiMesh quad;
    // All of the mask is from -1 to 1.
    quad.AddQuad(nullptr, {least.x * 2 - 1, least.y * 2 - 1, size.x * 2, size.y * 2},
                 engine::Color32(255, 255, 255), textureRect);
    engine::Draw::Triangles(quad.parts[0].vertices, quad.parts[0].indices, *eraser_);
    Count({least.x, least.y, size.x, size.y});
}

void ScratchCard::Count(const engine::Rect& stamp) {
    auto cell = [](float share) {
        // Rounds to the nearest of 50 cells, and what lies beyond the edge goes to the edge cell.
        // A stamp from 0.4 to 0.5 covers columns 20 to 25, both included.
        return std::clamp(int(std::nearbyint(share / 0.02F)), 0, PROGRESS_RESOLUTION - 1);
    };
    for (int y = cell(stamp.y); y <= cell(stamp.y + stamp.height); ++y) {
        for (int x = cell(stamp.x); x <= cell(stamp.x + stamp.width); ++x) {
            if (isCompleted_) return;
            auto place = size_t(y) * PROGRESS_RESOLUTION + size_t(x);
            // A cell counts once, so rubbing the same place again adds no progress.
            if (cells_[place]) continue;
            // Must come before the cell is set, as an empty grid is what marks the first scratch.
            if (cells_.none()) OnScratchStart.Raise();
            cells_.set(place);
            progress_ += PROGRESS_STEP;
            OnScratching.Raise(progress_);
            if (progress_ <= completeThreshold) continue;
            // Progress jumps to 1 without another OnScratching; listeners learn of the end through
            // OnScratchComplete.
            progress_ = 1;
            isCompleted_ = true;
            OnScratchComplete.Raise();
        }
    }
}

}  // namespace Quvelo::UI
