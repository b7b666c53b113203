/*
 * Decides whether a frame has to be drawn again, in whole or in part, or whether what is shown may
 * stay. Begin, Ask, Add and Move collect in `next_` what the frame will hold; Differs compares it
 * with `shown_`, and End makes it the new `shown_` once drawing is done. Any doubt, such as
 * another camera or uncounted things, leads to a full drawing.
 */
#include "engine/graphics/ScreenFrame.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "engine/base/Attention.h"
#include "engine/graphics/Skinning.h"

namespace engine::gpu {

namespace {

/// Takes in where a box is seen; false if a part of it lies behind the camera.
bool Include(Window& window, const Bounds& box, const View& view, Vector2 size) {
    for (int corner = 0; corner < 8; ++corner) {
        Vector4 clip = view.toClip * Vector4(CornerOf(box, corner), 1);
        // Dividing by a w near or below 0 would throw the place far off or mirror it. The window
        // may be half widened by then, so the caller drops it.
        if (clip.w < 0.01F) return false;
        // Beyond the edges it doesn't matter where.
        Vector2 place = glm::clamp(Vector2(clip) / clip.w, Vector2(-1), Vector2(1));
        // From -1..1 to pixels: 0.5 on a side of 200 gives 150, and with the margin 148 to 152.
        place = (place * 0.5F + 0.5F) * size;
        // Smoothing takes in the neighbours.
        constexpr int margin = 2;
        window.left = std::min(window.left, int(place.x) - margin);
        window.bottom = std::min(window.bottom, int(place.y) - margin);
        window.right = std::max(window.right, int(std::ceil(place.x)) + margin);
        window.top = std::max(window.top, int(std::ceil(place.y)) + margin);
    }
    return true;
}

uint32_t ChangesIn(RenderTarget& target) { return ChangesOf(target.Prepare()); }

}  // namespace

ScreenFrame& ScreenFrame::Now() {
    static Global<ScreenFrame> now;
    return *now;
}

void ScreenFrame::Begin(std::optional<uint64_t> interface) {
    next_.interface = interface;
    isShown_ = false;
    asks_ = false;
}

// Comparing is worth it only if interface, camera and target are those shown, and neither picture
// has changed since End() noted its count. Begin() has to come first, as it sets the interface.
void ScreenFrame::Ask(RenderTarget& picture, std::optional<uint64_t> camera) {
    next_.camera = camera;
    next_.target = picture;
    next_.things.clear();
    count_ = known_ = 0;
    // Who moves the camera has no use for the rest.
    asks_ = next_.interface && camera && shown_.interface == next_.interface &&
            shown_.camera == camera && shown_.target.Get() == &picture &&
            shown_.changes == ChangesIn(picture) &&
            shown_.screenChanges == ChangesIn(RenderTarget::Screen());
}

void ScreenFrame::Add(const Looks& looks, size_t count) {
    next_.things.push_back(looks);
    known_ += count;
}

void ScreenFrame::Move(uint32_t id, const Bounds& box, double way) {
    auto found = std::ranges::find(next_.things, id, &Looks::id);
    if (found == next_.things.end()) return;
    found->box = box;
    found->way = way;
}

// Pairs things by index, so Differs() must have found the same ones in the same order. At 200
// pixels a metre, a way of 0.01 is 2 pixels and may wait; 0.02 is 4 and may not. After one wait
// the next is refused.
bool ScreenFrame::MayWait(const View& view) const {
    constexpr double patience = 10;
    // So far goes the fastest part of somebody who only breathes; who gestures or blinks goes farther.
    constexpr double pixels = 3;
    if (hasWaited_ || Attention::Rest() < patience) return false;
    for (size_t i = 0; i < next_.things.size(); ++i) {
        const Looks& before = shown_.things[i];
        const Looks& now = next_.things[i];
        double way = now.way - before.way + FarthestWay(before.place, now.place, now.ownBox);
        if (way * view.PixelsOfMetre(now.box.center) > pixels) return false;
    }
    return true;
}

std::optional<Window> ScreenFrame::Part(const View& view) const {
    Vector2 size(next_.target->Width(), next_.target->Height());
    // Starts inside out, so the first corner sets all four edges.
    Window window{next_.target->Width(), next_.target->Height(), 0, 0};
    for (size_t i = 0; i < next_.things.size(); ++i) {
        const Looks& before = shown_.things[i];
        const Looks& now = next_.things[i];
        if (before.IsSame(now)) continue;
        // The old place counts as well, else the thing would stay visible where it was.
        if (!Include(window, before.box, view, size) || !Include(window, now.box, view, size))
            return std::nullopt;
    }
    return window;
}

bool ScreenFrame::Differs(const View& view) {
    auto isOther = [](const Looks& before, const Looks& now) {
        return before.id != now.id || before.kind != now.kind;
    };
    // Each Ask() is good for one comparison. The counts differ if something was counted without
    // being described.
    next_.areThingsKnown = std::exchange(asks_, false) && count_ == known_;
    if (next_.areThingsKnown && shown_.areThingsKnown &&
        std::ranges::equal(shown_.things, next_.things, std::not_fn(isOther))) {
        isShown_ = std::ranges::equal(shown_.things, next_.things, &Looks::IsSame);
        if (isShown_) return false;
        isShown_ = hasWaited_ = MayWait(view);
        if (isShown_) return false;
        if (auto part = Part(view)) {
            // Both pictures keep their old content outside the part, so both have to be narrowed.
            for (RenderTarget* target : {next_.target.Get(), &RenderTarget::Screen()}) {
                target->Use({0, 0, 1, 1});
                Narrow(*part);
            }
        }
    }
    // Until all is drawn nobody knows what is there.
    Forget();
    return true;
}

// Without an interface the next Ask() can't match, so drawing is whole until Begin() sets one
// again.
void ScreenFrame::Close() {
    Widen();
    next_.interface.reset();
    asks_ = false;
}

void ScreenFrame::End() {
    // The old lists go to `next_`, where Ask() clears them for use again. Changes are counted
    // after drawing, so that later ones are noticed.
    std::swap(shown_, next_);
    if (shown_.target) shown_.changes = ChangesIn(*shown_.target);
    shown_.screenChanges = ChangesIn(RenderTarget::Screen());
}

}  // namespace engine::gpu
