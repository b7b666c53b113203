/*
 * Keeps one list of everything shown and turns it into an ordered list of draws for a view.
 * `Gather` asks each shown drawable, which answers through `Add`, and then sorts by a key of queue
 * and distance. `DrawBelow` goes on from where it last stopped, so a picture can be drawn in
 * stretches of queues with other work between.
 */
#include "engine/graphics/Drawable.h"

#include <algorithm>
#include <bit>

#include "engine/base/Log.h"
#include "engine/graphics/ScreenFrame.h"
#include "engine/scene/Describe.h"

namespace engine {

namespace {

/// Never freed: components may end after the World's globals.
std::vector<Drawable*>& AllShown() {
    static auto* shown = new std::vector<Drawable*>();
    return *shown;
}

/// One thing that fails doesn't take the picture from the others.
void Guard(Drawable* drawable, auto draw) {
    try {
        draw();
    } catch (...) {
        Log::Error(detail::Describe(dynamic_cast<Tracked*>(drawable)) +
                   " can't be drawn: " + detail::Describe(std::current_exception()));
    }
}

}  // namespace

const std::vector<Drawable*>& Drawable::Shown() { return AllShown(); }

void Drawable::Show() {
    if (place_) return;
    AllShown().push_back(this);
    place_ = AllShown().size();
}

void Drawable::Hide() {
    if (!place_) return;
    // The last one moves into the gap, so nothing else shifts. It may be this one itself, so
    // `place_` is cleared only at the end.
    Drawable* last = AllShown().back();
    AllShown()[place_ - 1] = last;
    last->place_ = place_;
    AllShown().pop_back();
    place_ = 0;
}

void DrawList::Gather(const View& view) {
    view_ = view;
    items_.clear();
    drawn_ = 0;
    for (Drawable* drawable : Drawable::Shown())
        Guard(drawable, [&] { drawable->OnGather(view, *this); });
    std::ranges::sort(items_, {},
                      [](const Item& item) { return std::pair(item.order, item.number); });
}

void DrawList::Add(Drawable& drawable, uint32_t item, int queue, Vector3 center) {
    gpu::ScreenFrame::Now().Count();
    float distance = std::max((view_.toView * Vector4(center, 1)).z, 0.0F);
    // The bits of positive floats are in the order of their values.
    auto near = std::bit_cast<uint32_t>(distance);
    // Transparent things go from far to near. Distances 1 and 2 have the bits 3F800000 and
    // 40000000; inverted, C07FFFFF and BFFFFFFF, so 2 comes first.
    if (queue >= Queue::Transparent) near = ~near;
    uint64_t order = uint64_t(std::max(queue, 0)) << 32 | near;
    items_.push_back({order, uint32_t(items_.size()), item, &drawable});
}

void DrawList::DrawBelow(int queue) {
    for (; drawn_ < items_.size() && int(items_[drawn_].order >> 32) < queue; ++drawn_) {
        Drawable* drawable = items_[drawn_].drawable;
        Guard(drawable, [&] { drawable->OnDraw(items_[drawn_].item); });
    }
}

}  // namespace engine
