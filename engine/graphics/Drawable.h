#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "engine/graphics/Draw.h"

namespace engine {

class DrawList;

/// What cameras see. A component that is one calls `Show` in its `OnEnable` and `Hide` in its `OnDisable`.
class Drawable {
public:
    Drawable() = default;
    Drawable(const Drawable&) = delete;
    Drawable& operator=(const Drawable&) = delete;
    virtual ~Drawable() { Hide(); }

    /// Adds what this view sees of it.
    virtual void OnGather(const View& view, DrawList& list) = 0;
    /// Draws an item that it has added, with the functions of `Draw`.
    virtual void OnDraw(uint32_t item) = 0;

    /// In no order.
    static const std::vector<Drawable*>& Shown();

protected:
    void Show();
    void Hide();

private:
    /// Draws many models as one, and hides these meanwhile.
    friend class StillThings;
    /// Among those shown, from 1.
    size_t place_ = 0;
};

/// What one picture shows, in the order of drawing.
class DrawList {
public:
    /// Asks all drawables, and puts what they add in order.
    void Gather(const View& view);
    /// Things of one queue are ordered by the distance of their centre, which is in the world, then as
    /// added.
    void Add(Drawable& drawable, uint32_t item, int queue, Vector3 center);
    /// Draws what is left of the queues below.
    void DrawBelow(int queue = std::numeric_limits<int>::max());

private:
    struct Item {
        uint64_t order;
        uint32_t number;
        uint32_t item;
        Drawable* drawable;
    };
    View view_;
    std::vector<Item> items_;
    size_t drawn_ = 0;
};

}  // namespace engine
