/*
 * Turns surfaces into meshes with bone weights, joins and shades them, gives them a texture layout
 * and paints pictures for it. LayFlat cuts a mesh into charts and sets its uv; Painted reads those
 * uv to find which point of the body each pixel shows, so a layout must exist before painting.
 * LayFlat builds its result anew without vertex colours, so AddShade's work lasts only if it comes
 * later. LayFlat and Painted look at the first part alone, which is where Skinned and Merged put
 * all triangles.
 */
#include "tools/make-content/figure/Paint.h"

#include <algorithm>
#include <map>
#include <numbers>

#include "engine/jobs/Jobs.h"
#include "tools/make-content/figure/Body.h"

using engine::Geometry;
using engine::Image;
using engine::Vector2;
using engine::Vector3;

// Weights come from each point's place alone. The uv are mere placeholders, one for each point,
// until LayFlat replaces them.
Geometry Skinned(const Surface& surface) {
    Geometry geometry;
    geometry.positions = surface.points;
    geometry.normals = surface.Normals();
    geometry.uv.resize(surface.points.size());
    for (const Vector3& point : surface.points) geometry.weights.push_back(WeightsAt(point));
    geometry.parts = {surface.triangles};
    return geometry;
}

// Corners are shifted by the number of positions before their piece, and the parts of all pieces
// end up in one.
Geometry Merged(std::span<const Geometry> pieces) {
    Geometry all;
    all.parts.resize(1);
    auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    for (const Geometry& piece : pieces) {
        auto first = uint32_t(all.positions.size());
        append(all.positions, piece.positions);
        append(all.normals, piece.normals);
        append(all.uv, piece.uv);
        append(all.weights, piece.weights);
        if (!piece.colors.empty()) {
            // Colours stay empty until a piece has some; then all earlier points become white.
            // After 100 plain points, a piece with 50 coloured ones gives 100 white and 50 of its
            // own. Later plain pieces are filled up likewise, so that colours keep step with
            // positions.
            all.colors.resize(first, {255, 255, 255, 255});
            append(all.colors, piece.colors);
        } else if (!all.colors.empty()) {
            all.colors.resize(all.positions.size(), {255, 255, 255, 255});
        }
        for (const auto& part : piece.parts) {
            for (uint32_t corner : part) all.parts[0].push_back(first + corner);
        }
    }
    return all;
}

// Darkens points that have something solid close by, looking outwards at four distances, the
// nearest counting most. It multiplies the colours already there, so a second call darkens
// further; alpha stays.
void AddShade(Geometry& geometry, const Field& solids, engine::Color dark) {
    geometry.colors.resize(geometry.positions.size(), {255, 255, 255, 255});
    engine::Jobs::Each(geometry.positions.size(), [&](size_t i) {
        Vector3 p = geometry.positions[i] + geometry.normals[i] * 0.0010F;
        // Tilted upwards, as light comes mostly from there. The tilt is shorter than a unit
        // normal, so the sum can't vanish, even where the normal points straight down.
        Vector3 way = glm::normalize(geometry.normals[i] + Vector3(0, 0.45F, 0));
        float taken = 0;
        float weights = 0;
        float weight = 1;
        for (float far : {0.006F, 0.013F, 0.026F, 0.050F}) {
            // Free space of 0.8 of the way counts as open, none as fully taken: at 0.050 with a
            // solid 0.020 away, it is 1 - 0.020 / 0.040 = 0.5.
            taken += weight * std::clamp(1 - solids(p + way * far) / (far * 0.8F), 0.0F, 1.0F);
            weights += weight;
            weight *= 0.85F;
        }
        float share = field::Smooth(0.12F, 1.05F, taken / weights);
        auto mix = [share](uint8_t& channel, float to) {
            channel = uint8_t(float(channel) * (1 + (to - 1) * share));
        };
        mix(geometry.colors[i].r, dark.r);
        mix(geometry.colors[i].g, dark.g);
        mix(geometry.colors[i].b, dark.b);
    });
}

// --- Charts ----------------------------------------------------------------------------------------

namespace {

struct Chart {
    // The bounds start inside out, so the first point sets both. They are in metres; `place` and
    // Size() are scaled by `detail`.
    Vector2 least{1e9F, 1e9F};
    Vector2 most{-1e9F, -1e9F};
    float detail = 1;
    Vector2 place{};
    Vector2 Size() const { return (most - least) * detail; }
};

/// Where a point lies on a strip's front or back, in metres.
Vector2 Flat(const Strip& strip, bool back, Vector3 p) {
    Vector3 along = glm::normalize(strip.to - strip.from);
    Vector3 front = glm::normalize(strip.front - along * glm::dot(strip.front, along));
    Vector3 side = glm::cross(along, front);
    Vector3 gap = p - strip.from;
    float height = glm::dot(gap, along);
    float depth = glm::dot(gap, front) * (back ? -1.0F : 1.0F);
    float width = glm::dot(gap, side);
    float angle = std::atan2(width, depth);
    // Unrolled like a cylinder: angle times distance from the axis. A width of 0.03 and a depth of
    // 0.04 give 0.644 * 0.05 = 0.032. For the back, depth is turned round, so that its middle lies
    // at angle 0 and the jump at half a turn is far away.
    return {angle * std::max(std::hypot(width, depth), 0.004F), height};
}

/// Rows of charts, the highest first, in a square of that side; whether they fit.
bool Pack(std::vector<Chart*>& charts, float side, float gap) {
    Vector2 at{gap, gap};
    float row = 0;
    for (Chart* chart : charts) {
        Vector2 size = chart->Size();
        if (at.x + size.x + gap > side) {
            at = {gap, at.y + row + gap};
            row = 0;
        }
        // Checked again after a new row has begun: a chart wider than the square fits in none.
        if (at.x + size.x + gap > side || at.y + size.y + gap > side) return false;
        chart->place = at;
        at.x += size.x + gap;
        row = std::max(row, size.y);
    }
    return true;
}

}  // namespace

// Whole triangles go to the chart in which their middle lies, so none spans two. Points shared by
// several charts are doubled, once for each.
void LayFlat(Geometry& geometry, const std::function<Strip(Vector3)>& stripOf) {
    std::map<int, Chart> charts;
    struct Corner {
        int chart;
        Vector2 flat;
    };
    std::vector<Corner> corners;
    std::map<std::pair<uint32_t, int>, uint32_t> known;
    Geometry cut;
    cut.parts.resize(1);
    const std::vector<uint32_t>& triangles = geometry.parts[0];
    for (size_t i = 0; i < triangles.size(); i += 3) {
        Vector3 middle;
        for (size_t k = 0; k < 3; ++k) middle += geometry.positions[triangles[i + k]] / 3.0F;
        Strip strip = stripOf(middle);
        Vector3 along = glm::normalize(strip.to - strip.from);
        Vector3 front = strip.front - along * glm::dot(strip.front, along);
        bool back = glm::dot(middle - strip.from, front) < 0;
        // Strip 3 has its front in chart 6 and its back in chart 7.
        int number = strip.number * 2 + int(back);
        Chart& chart = charts[number];
        chart.detail = strip.detail;
        for (size_t k = 0; k < 3; ++k) {
            uint32_t old = triangles[i + k];
            auto [found, isNew] = known.try_emplace({old, number}, uint32_t(corners.size()));
            if (isNew) {
                Vector2 flat = Flat(strip, back, geometry.positions[old]);
                corners.push_back({number, flat});
                chart.least = glm::min(chart.least, flat);
                chart.most = glm::max(chart.most, flat);
                cut.positions.push_back(geometry.positions[old]);
                cut.normals.push_back(geometry.normals[old]);
                if (!geometry.weights.empty()) cut.weights.push_back(geometry.weights[old]);
            }
            cut.parts[0].push_back(found->second);
        }
    }
    std::vector<Chart*> order;
    for (auto& [number, chart] : charts) order.push_back(&chart);
    std::ranges::sort(order, std::greater(), [](const Chart* chart) { return chart->Size().y; });
    // Grows by 2% until all fit. The gap grows along, so it is always 1/128 of the picture: 4
    // pixels of 512.
    float side = 0.05F;
    while (!Pack(order, side, side / 128)) side *= 1.02F;
    for (const Corner& corner : corners) {
        const Chart& chart = charts[corner.chart];
        cut.uv.push_back((chart.place + (corner.flat - chart.least) * chart.detail) / side);
    }
    geometry = std::move(cut);
}

// --- Pictures --------------------------------------------------------------------------------------

Image Painted(const Geometry& geometry, int size, const Paint& paint) {
    Image image(size, size);
    auto pixel = [&image, size](int x, int y) { return &image.pixels[size_t(y * size + x) * 4]; };
    const std::vector<uint32_t>& triangles = geometry.parts[0];
    auto paintTriangle = [&](const uint32_t* corner, float beyond) {
        Vector2 a = geometry.uv[corner[0]] * float(size);
        Vector2 b = geometry.uv[corner[1]] * float(size);
        Vector2 c = geometry.uv[corner[2]] * float(size);
        // Twice the triangle's area, negative where the layout mirrors it. Dividing by it keeps
        // the shares positive inside either way.
        float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        if (std::abs(area) < 1e-6F) return;
        const float around = std::ceil(beyond);
        Vector2 least = glm::max(glm::min(a, glm::min(b, c)) - around, Vector2(0));
        Vector2 most = glm::min(glm::max(a, glm::max(b, c)) + around, Vector2(float(size - 1)));
        for (int y = int(least.y); y <= int(most.y); ++y) {
            for (int x = int(least.x); x <= int(most.x); ++x) {
                Vector2 p(float(x) + 0.5F, float(y) + 0.5F);
                float v = ((p.x - a.x) * (c.y - a.y) - (p.y - a.y) * (c.x - a.x)) / area;
                float w = ((b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x)) / area;
                float u = 1 - v - w;
                // Turns pixels into a margin for the shares, by the triangle's rough size: with an
                // area of 400, 0.7 pixels become 0.7 / 20 = 0.035.
                float slack = beyond / std::sqrt(std::abs(area));
                if (std::min({u, v, w}) < -slack) continue;
                bool inside = std::min({u, v, w}) >= 0;
                // Alpha marks what is painted. A pixel within a triangle may replace another's
                // overhang, but overhang never replaces anything.
                if ((!inside || beyond > 1) && pixel(x, y)[3] != 0) continue;
                const Vector3 share(1 - v - w, v, w);
                // Four looks at each pixel: fine lines that run aslant would have steps.
                const Vector2 toRight(c.y - a.y, a.y - b.y);
                const Vector2 toTop(a.x - c.x, b.x - a.x);
                Vector3 sum;
                for (Vector2 aside : {Vector2(-1, -1), {1, -1}, {-1, 1}, {1, 1}}) {
                    // How the shares change a quarter of a pixel aside. They still sum to 1 but
                    // may fall below 0, so `paint` also gets points slightly beyond the triangle,
                    // and normals that aren't of unit length.
                    const Vector2 more = (toRight * aside.x + toTop * aside.y) / (area * 4);
                    const Vector3 at = share + Vector3(-more.x - more.y, more.x, more.y);
                    auto mix = [&](const std::vector<Vector3>& list) {
                        return list[corner[0]] * at.x + list[corner[1]] * at.y +
                               list[corner[2]] * at.z;
                    };
                    engine::Color color = paint(mix(geometry.positions), mix(geometry.normals));
                    // Clamped before averaging, so that one very bright look can't outweigh the
                    // others. The paint's own alpha is ignored.
                    sum += glm::clamp(Vector3(color.r, color.g, color.b), 0.0F, 1.0F);
                }
                for (int k = 0; k < 3; ++k) pixel(x, y)[k] = uint8_t(sum[k] / 4 * 255 + 0.5F);
                pixel(x, y)[3] = 255;
            }
        }
    };
    // First half a pixel beyond the edges, so that seams stay closed. Then what smaller copies mix with them: patterns
    // go on there.
    for (float beyond : {0.7F, 3.0F}) {
        // The narrow pass must be through all triangles before the wide one starts, or wide
        // overhang would take pixels that belong closer to a neighbour.
        for (size_t i = 0; i < triangles.size(); i += 3) paintTriangle(&triangles[i], beyond);
    }
    // Colours run out over the empty parts: smaller copies then stay clean, and so does what lies edgewise.
    std::vector<std::pair<int, int>> edge;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            if (pixel(x, y)[3] != 0) edge.emplace_back(x, y);
        }
    }
    for (size_t i = 0; i < edge.size(); ++i) {
        // A copy, as emplace_back below may move the list. Each pixel enters it once, since
        // filling it also sets its alpha; in the end the whole picture is opaque, unless nothing
        // was painted.
        const auto [x, y] = edge[i];
        for (auto [dx, dy] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
            const int atX = x + dx;
            const int atY = y + dy;
            if (std::min(atX, atY) < 0 || std::max(atX, atY) >= size || pixel(atX, atY)[3] != 0)
                continue;
            std::copy_n(pixel(x, y), 4, pixel(atX, atY));
            edge.emplace_back(atX, atY);
        }
    }
    return image;
}
