/*
 * Turns a picture's rectangle, texture and colours into vertices and indices. HasChanged compares
 * the present look with the stored one and keeps the new one. OnFill first fits the rectangle or
 * the texture's part, then cuts the right side off by the filled share. What is left becomes one
 * quad if it has neither round corners nor a border, else closed rings of points joined to each
 * other.
 */
#include "engine/ui/Picture.h"

#include <cmath>
#include <numbers>

#include "engine/base/Record.h"
#include "engine/graphics/Texture.h"

ENGINE_ENUM(engine::Picture::Fit, Stretch, Inside, Cover)
ENGINE_COMPONENT(engine::Picture, "engine.Picture", color, touchable, material, texture, fit,
                 window, radius, border, filled, bottomColor)

namespace engine {

namespace {

/// The outline of a rectangle with round corners, counter-clockwise from the right end of the bottom edge.
std::vector<Vector2> Outline(const Rect& rect, float radius, int steps) {
    // There are 4 * (steps + 1) points whatever the radius, so that rings can be joined point by
    // point. A radius below 0, from a ring inset beyond the rounding, becomes 0: the points of a
    // corner then fall together.
    std::vector<Vector2> points;
    radius = std::max(radius, 0.0F);
    const Vector2 centers[] = {{rect.x + rect.width - radius, rect.y + radius},
                               {rect.x + rect.width - radius, rect.y + rect.height - radius},
                               {rect.x + radius, rect.y + rect.height - radius},
                               {rect.x + radius, rect.y + radius}};
    for (int corner = 0; corner < 4; ++corner) {
        for (int step = 0; step <= steps; ++step) {
            // Corner 0 turns from -90 to 0 degrees, corner 1 from 0 to 90, and so on.
            float angle =
                float(std::numbers::pi) / 2 * (float(corner - 1) + float(step) / float(steps));
            points.push_back(centers[corner] + radius * Vector2(std::cos(angle), std::sin(angle)));
        }
    }
    return points;
}

Rect Inset(const Rect& rect, float by) {
    return {rect.x + by, rect.y + by, rect.width - 2 * by, rect.height - 2 * by};
}

}  // namespace

bool Picture::HasChanged(float scale) {
    // The texture's size counts because the fit depends on it, the scale because the soft edge is
    // a pixel wide.
    Look now{texture.Id(),
             texture ? texture->Width() : 0,
             texture ? texture->Height() : 0,
             fit,
             window,
             radius,
             border,
             filled,
             bottomColor,
             scale};
    if (now == look_) return false;
    look_ = now;
    return true;
}

void Picture::OnFill(UiMesh& mesh) {
    engine::Rect rect = Rect().Local();
    engine::Rect shown = window;
    if (texture && fit != Fit::Stretch && rect.width > 0 && rect.height > 0) {
        // With a texture of 200 by 100, the full window and a square rectangle, wide is 2. Inside
        // then keeps the middle half of the rectangle's height, and Cover shows the texture from
        // 0.25 to 0.75 across.
        float aspect =
            float(texture->Width()) * window.width / (float(texture->Height()) * window.height);
        float wide = aspect / (rect.width / rect.height);  // above 1: the picture is the wider one
        Vector2 share = wide > 1 ? Vector2(1, 1 / wide) : Vector2(wide, 1);
        if (fit == Fit::Inside) {
            rect = {rect.x + rect.width * (1 - share.x) / 2,
                    rect.y + rect.height * (1 - share.y) / 2, rect.width * share.x,
                    rect.height * share.y};
        } else {
            share = wide > 1 ? Vector2(1 / wide, 1) : Vector2(1, wide);
            shown = {window.x + window.width * (1 - share.x) / 2,
                     window.y + window.height * (1 - share.y) / 2, window.width * share.x,
                     window.height * share.y};
        }
    }
    // Kept from before the cut, so that a half filled picture shows the left half of the texture
    // and does not squeeze the whole into it.
    engine::Rect whole = rect;
    rect.width *= Clamp01(filled);
    if (rect.width <= 0 || rect.height <= 0) return;

    auto tintAt = [&](Vector2 point) {
        if (bottomColor == Color()) return Color32(color);
        return Color32(Blend(bottomColor, color, (point.y - whole.y) / whole.height));
    };
    UiMesh::Part& part = mesh.For(texture.Get());
    auto add = [&](Vector2 point, float alpha) {
        Vector2 share = (point - Vector2(whole.x, whole.y)) / Vector2(whole.width, whole.height);
        Color32 tint = tintAt(point);
        tint.a = uint8_t(float(tint.a) * alpha);
        part.vertices.push_back(
            {{point, 0},
             tint,
             {shown.x + shown.width * share.x, shown.y + shown.height * share.y, 0, 0}});
        return uint32_t(part.vertices.size() - 1);
    };
    // At most half of the shorter side, or the arcs of two corners would cross.
    float round = std::min({radius, rect.width / 2, rect.height / 2});
    if (round <= 0 && border <= 0) {
        // The part may already hold vertices, so indices count from the first one added here.
        uint32_t first = add({rect.x, rect.y}, 1);
        add({rect.x, rect.y + rect.height}, 1);
        add({rect.x + rect.width, rect.y + rect.height}, 1);
        add({rect.x + rect.width, rect.y}, 1);
        for (uint32_t index : {0U, 1U, 2U, 0U, 2U, 3U}) part.indices.push_back(first + index);
        return;
    }

    // Rings from outside to inside; the outermost pixel fades, so that round edges are smooth.
    struct Ring {
        float inset;
        float alpha;
    };
    float pixel = 1 / std::max(Scale(), 0.01F);
    // The edge lies in the middle of the fade: half a pixel outside nothing is seen, half a pixel
    // inside all of it.
    std::vector<Ring> rings = {{-pixel / 2, 0}, {pixel / 2, 1}};
    if (border > 0) {
        rings.push_back({border - pixel / 2, 1});
        rings.push_back({border + pixel / 2, 0});
    }
    // Steps for each quarter circle grow with the root of its radius in pixels: 16 pixels give 6.
    int steps = std::clamp(int(std::sqrt(round * Scale()) * 1.5F), 2, 24);
    uint32_t outer = 0;
    uint32_t inner = 0;
    uint32_t count = 0;
    for (size_t i = 0; i < rings.size(); ++i) {
        // The radius shrinks as the inset grows, which keeps the arcs around the same centers and
        // the band evenly wide.
        std::vector<Vector2> outline =
            Outline(Inset(rect, rings[i].inset), round - rings[i].inset, steps);
        count = uint32_t(outline.size());
        inner = uint32_t(part.vertices.size());
        for (const Vector2& point : outline) add(point, rings[i].alpha);
        // Two triangles for each pair of neighbours join this ring to the one before; the first
        // ring has none before it, and the last point joins the first.
        for (uint32_t k = 0; i > 0 && k < count; ++k) {
            uint32_t next = (k + 1) % count;
            for (uint32_t index :
                 {outer + k, inner + k, inner + next, outer + k, inner + next, outer + next}) {
                part.indices.push_back(index);
            }
        }
        outer = inner;
    }
    if (border > 0) return;
    // Without a border, a fan from the middle closes the innermost ring.
    uint32_t center = add({rect.x + rect.width / 2, rect.y + rect.height / 2}, 1);
    for (uint32_t k = 0; k < count; ++k) {
        for (uint32_t index : {center, inner + k, inner + (k + 1) % count})
            part.indices.push_back(index);
    }
}

}  // namespace engine
