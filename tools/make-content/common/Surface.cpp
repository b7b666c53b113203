/*
 * Makes and reworks triangle meshes: it draws a skin where a scalar field changes sign, cuts a
 * mesh, finds its open borders, splits long edges, merges corners and sweeps tubes. A mesh is a
 * list of points and a flat list of indices, three to a triangle. Add changes its own mesh, while
 * the other steps hand back new results. The order of a triangle's corners sets which way its
 * normal points, so cutting, splitting and merging preserve it. Simplifier asks Edges for the
 * borders it has to hold in place.
 */
#include "tools/make-content/common/Surface.h"

#include <algorithm>
#include <array>
#include <map>
#include <numbers>
#include <queue>
#include <unordered_map>

#include "engine/jobs/Jobs.h"

using engine::Vector3;

void Surface::Add(const Surface& other) {
    // Taken before the points are added: the other mesh's index 0 has to become the first new
    // place.
    auto first = uint32_t(points.size());
    points.insert(points.end(), other.points.begin(), other.points.end());
    for (uint32_t index : other.triangles) triangles.push_back(first + index);
}

// Points that several triangles share get one smooth normal; points that merely lie at the same
// place are not blended.
std::vector<Vector3> Surface::Normals() const {
    std::vector<Vector3> normals(points.size());
    for (size_t i = 0; i < triangles.size(); i += 3) {
        uint32_t a = triangles[i];
        uint32_t b = triangles[i + 1];
        uint32_t c = triangles[i + 2];
        // Left at its own length, which is twice the triangle's area, so large triangles weigh
        // more in the sum.
        Vector3 normal = glm::cross(points[b] - points[a], points[c] - points[a]);
        for (uint32_t corner : {a, b, c}) normals[corner] += normal;
    }
    for (Vector3& normal : normals) {
        float length = glm::length(normal);
        // A point without triangles, or whose sum cancels out, gets straight up instead of a
        // division by zero.
        normal = length > 0 ? normal / length : Vector3(0, 1, 0);
    }
    return normals;
}

// Takes the direction in which the field grows fastest, so normals point from negative values to
// positive ones. Each index writes its own slot, so the calls need no order among themselves.
std::vector<Vector3> NormalsOf(const Field& field, std::span<const Vector3> points) {
    std::vector<Vector3> normals(points.size());
    engine::Jobs::Each(points.size(), [&](size_t i) {
        constexpr float step = 0.0008F;
        Vector3 slope;
        for (int axis = 0; axis < 3; ++axis) {
            Vector3 aside;
            aside[axis] = step;
            // The difference across two steps is not divided by their length, since normalizing
            // below removes any common factor.
            slope[axis] = field(points[i] + aside) - field(points[i] - aside);
        }
        float length = glm::length(slope);
        normals[i] = length > 0 ? slope / length : Vector3(0, 1, 0);
    });
    return normals;
}

// --- From a field ----------------------------------------------------------------------------------

namespace {

constexpr int blockSide = 16;

/// The cells of one block whose corners lie on both sides get a corner each; quads join them across edges.
struct Block {
    engine::Vector3 origin;
    int x, y, z;
    std::vector<float> values;
    std::vector<std::pair<uint64_t, Vector3>> corners;
    std::vector<std::array<uint64_t, 4>> quads;
};

// Packs a cell's grid position into 21 bits per axis, so each number must lie in 0 to 2097151.
// KeyOf(1, 2, 3) is 2^42 + 2 * 2^21 + 3. Blocks use the same key for the same cell, which is how
// their parts find each other.
uint64_t KeyOf(int x, int y, int z) { return uint64_t(x) << 42 | uint64_t(y) << 21 | uint64_t(z); }

// Samples the field over the block, places one corner in each cell that the surface crosses, then
// lists the quads by cell keys. It touches nothing but its own block, so blocks can be filled in
// any order.
void Fill(Block& block, const Field& field, float cell) {
    // Edges start at samples up to 16 and end one further, so samples 0 to 17 are needed: 18 a
    // side.
    constexpr int side = blockSide + 2;
    block.values.resize(size_t(side) * side * side);
    auto at = [&](int x, int y, int z) -> float& {
        return block.values[size_t((x * side + y) * side + z)];
    };
    for (int x = 0; x < side; ++x) {
        for (int y = 0; y < side; ++y) {
            for (int z = 0; z < side; ++z) {
                float value = field(block.origin + Vector3(x, y, z) * cell);
                at(x, y, z) = value;
                // Far from the surface only the side counts.
                float far = std::abs(value) / (cell * 1.5F) - 1.5F;
                // Copies the value along z instead of asking the field again. With cell 0.01 and
                // value 0.06, far is 0.06 / 0.015 - 1.5 = 2.5, so two samples are filled, 0.02
                // away at most. This needs a field that changes hardly faster than distance; a
                // steeper one could lose a crossing.
                for (; far > 1 && z + 1 < side; --far) at(x, y, ++z) = value;
            }
        }
    }
    for (int x = 0; x <= blockSide; ++x) {
        for (int y = 0; y <= blockSide; ++y) {
            for (int z = 0; z <= blockSide; ++z) {
                Vector3 sum;
                int crossings = 0;
                for (int edge = 0; edge < 12; ++edge) {
                    // Four edges for each axis; the two low bits choose the offsets on the other
                    // two axes. Edge 6 runs along y from (1, 0, 0) to (1, 1, 0).
                    int axis = edge / 4;
                    int a[3] = {0, 0, 0};
                    a[(axis + 1) % 3] = edge & 1;
                    a[(axis + 2) % 3] = edge >> 1 & 1;
                    int b[3] = {a[0], a[1], a[2]};
                    b[axis] = 1;
                    float from = at(x + a[0], y + a[1], z + a[2]);
                    float to = at(x + b[0], y + b[1], z + b[2]);
                    // Zero counts as the positive side. Past this test the two values differ in
                    // sign, so the division below can't be by zero.
                    if ((from < 0) == (to < 0)) continue;
                    Vector3 place(x + a[0], y + a[1], z + a[2]);
                    // Where a straight line between the samples reaches zero: from -1 to 3 it is
                    // -1 / -4 = 0.25 of the way.
                    place[axis] += from / (from - to);
                    sum += place;
                    ++crossings;
                }
                if (crossings == 0) continue;
                // A cell at 16 is cell 0 of the next block, which makes that corner itself.
                if (x < blockSide && y < blockSide && z < blockSide) {
                    // The mean of the crossings lies inside the cell, so corners of neighbouring
                    // cells keep their order.
                    block.corners.emplace_back(KeyOf(block.x + x, block.y + y, block.z + z),
                                               block.origin + sum / float(crossings) * cell);
                }
            }
        }
    }
    // An edge along an axis has four cells around it; the block owns those that begin in it.
    for (int x = 1; x <= blockSide; ++x) {
        for (int y = 1; y <= blockSide; ++y) {
            for (int z = 1; z <= blockSide; ++z) {
                for (int axis = 0; axis < 3; ++axis) {
                    int n[3] = {x, y, z};
                    ++n[axis];
                    float from = at(x, y, z);
                    float to = at(n[0], n[1], n[2]);
                    if ((from < 0) == (to < 0)) continue;
                    int u[3] = {0, 0, 0};
                    int v[3] = {0, 0, 0};
                    u[(axis + 1) % 3] = 1;
                    v[(axis + 2) % 3] = 1;
                    // The cell that lies du and dv steps back from the edge on the two axes across
                    // it.
                    auto cellAt = [&](int du, int dv) {
                        return KeyOf(block.x + x - du * u[0] - dv * v[0],
                                     block.y + y - du * u[1] - dv * v[1],
                                     block.z + z - du * u[2] - dv * v[2]);
                    };
                    std::array<uint64_t, 4> quad = {cellAt(0, 0), cellAt(1, 0), cellAt(1, 1),
                                                    cellAt(0, 1)};
                    // The order of the four cells gives a normal along +axis, which is right when
                    // the field grows that way. Otherwise swapping two opposite corners reverses
                    // the quad, so normals always face the positive side.
                    if (from >= 0) std::swap(quad[1], quad[3]);
                    block.quads.push_back(quad);
                }
            }
        }
    }
    block.values.clear();
}

}  // namespace

// The surface is closed only if it lies within the box: quads that would need a cell outside the
// blocks are left out. Blocks start at least and may reach past most by less than one block.
Surface SkinOf(const Field& field, Vector3 least, Vector3 most, float cell) {
    std::vector<Block> blocks;
    float width = cell * blockSide;
    float reach = width * 0.87F + cell * 2;  // half a block's diagonal
    for (int x = 0; least.x + float(x) * width < most.x; ++x) {
        for (int y = 0; least.y + float(y) * width < most.y; ++y) {
            for (int z = 0; least.z + float(z) * width < most.z; ++z) {
                Vector3 origin = least + Vector3(x, y, z) * width;
                // Soft joints make the field a little smaller than the true distance.
                if (std::abs(field(origin + Vector3(width / 2))) > reach * 1.3F) continue;
                blocks.push_back({origin, x * blockSide, y * blockSide, z * blockSide, {}, {}, {}});
            }
        }
    }
    // The list of blocks is complete by now and each job fills its own entry, so nothing moves
    // under the jobs.
    engine::Jobs::Each(blocks.size(), [&](size_t i) { Fill(blocks[i], field, cell); });

    Surface surface;
    std::unordered_map<uint64_t, uint32_t> numbers;
    // Corners are numbered in block order after the jobs, so the numbering doesn't depend on which
    // job ended first. Every corner must be numbered before the quads, because a quad can use
    // cells of neighbouring blocks.
    for (const Block& block : blocks) {
        for (const auto& [key, point] : block.corners) {
            if (numbers.emplace(key, uint32_t(surface.points.size())).second)
                surface.points.push_back(point);
        }
    }
    for (const Block& block : blocks) {
        for (const auto& quad : block.quads) {
            std::array<uint32_t, 4> corner{};
            bool whole = true;
            for (size_t i = 0; i < 4; ++i) {
                auto found = numbers.find(quad[i]);
                // Stays false after the first missing cell, so a half-filled quad is never used.
                whole = whole && found != numbers.end();
                if (whole) corner[i] = found->second;
            }
            if (!whole) continue;
            for (int i : {0, 1, 2, 0, 2, 3}) surface.triangles.push_back(corner[size_t(i)]);
        }
    }
    return surface;
}

// --- Cutting ---------------------------------------------------------------------------------------

Surface Clip(const Surface& surface, const std::function<float(Vector3)>& cut) {
    std::vector<float> values;
    for (const Vector3& point : surface.points) {
        float value = cut(point);
        // A point on the cut is moved just to the kept side. No value is then zero, so an edge
        // never crosses exactly at its end and the division in cross has a nonzero divisor.
        values.push_back(std::abs(value) < 1e-7F ? 1e-7F : value);
    }
    Surface kept;
    std::vector<int64_t> numbers(surface.points.size(), -1);
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> between;
    auto keep = [&](uint32_t corner) {
        if (numbers[corner] < 0) {
            numbers[corner] = int64_t(kept.points.size());
            kept.points.push_back(surface.points[corner]);
        }
        return uint32_t(numbers[corner]);
    };
    // The smaller index comes first in the key, so both triangles at an edge get the same new
    // point and no gap opens. With values 0.02 and -0.06 the point lies 0.02 / 0.08 = 0.25 of the
    // way from a.
    auto cross = [&](uint32_t a, uint32_t b) {
        auto [found, isNew] = between.try_emplace(std::minmax(a, b), uint32_t(kept.points.size()));
        if (isNew) {
            float share = values[a] / (values[a] - values[b]);
            kept.points.push_back(surface.points[a] +
                                  (surface.points[b] - surface.points[a]) * share);
        }
        return found->second;
    };
    for (size_t i = 0; i < surface.triangles.size(); i += 3) {
        std::vector<uint32_t> polygon;
        // Walks the triangle in its own order, so what is kept faces the same way. One corner
        // inside gives a triangle, two give four corners and so two triangles, none gives nothing.
        for (size_t k = 0; k < 3; ++k) {
            uint32_t a = surface.triangles[i + k];
            uint32_t b = surface.triangles[i + (k + 1) % 3];
            if (values[a] > 0) polygon.push_back(keep(a));
            if ((values[a] > 0) != (values[b] > 0)) polygon.push_back(cross(a, b));
        }
        for (size_t k = 2; k < polygon.size(); ++k) {
            for (uint32_t index : {polygon[0], polygon[k - 1], polygon[k]})
                kept.triangles.push_back(index);
        }
    }
    return kept;
}

// An edge with one triangle is a border. Loops run in the direction of their triangles and don't
// repeat the first corner: a single triangle 0, 1, 2 gives the loop 0, 1, 2, and a closed mesh
// gives no loops.
std::vector<std::vector<uint32_t>> Edges(const Surface& surface) {
    std::map<std::pair<uint32_t, uint32_t>, int> count;
    for (size_t i = 0; i < surface.triangles.size(); i += 3) {
        for (size_t k = 0; k < 3; ++k) {
            ++count[std::minmax(surface.triangles[i + k], surface.triangles[i + (k + 1) % 3])];
        }
    }
    std::map<uint32_t, uint32_t> next;
    for (size_t i = 0; i < surface.triangles.size(); i += 3) {
        for (size_t k = 0; k < 3; ++k) {
            uint32_t a = surface.triangles[i + k];
            uint32_t b = surface.triangles[i + (k + 1) % 3];
            if (count[std::minmax(a, b)] == 1) next[a] = b;
        }
    }
    std::vector<std::vector<uint32_t>> loops;
    while (!next.empty()) {
        std::vector<uint32_t> loop;
        uint32_t at = next.begin()->first;
        // Each step erases the edge it used, so the walk ends on returning to its start, and the
        // outer loop then begins the next border at the lowest corner left.
        for (auto found = next.find(at); found != next.end(); found = next.find(at)) {
            loop.push_back(at);
            at = found->second;
            next.erase(found);
        }
        loops.push_back(std::move(loop));
    }
    return loops;
}

// Halves edges longer than the length asked for at their middle, round after round, until none is
// too long or eight rounds are done. An edge of length 1 with a limit of 0.3 takes two rounds:
// 0.5, then 0.25.
Surface Refine(const Surface& surface, const std::function<float(Vector3)>& longest) {
    Surface fine = surface;
    for (int round = 0; round < 8; ++round) {
        std::map<std::pair<uint32_t, uint32_t>, uint32_t> halves;
        // Gives the number of the edge's middle point, or -1 if the edge is short enough. The
        // answer doesn't depend on the edge's direction, so both triangles at it split alike and
        // no crack appears. The wider type leaves room for -1 beside every index.
        auto half = [&](uint32_t a, uint32_t b) -> int64_t {
            auto key = std::minmax(a, b);
            if (auto found = halves.find(key); found != halves.end()) return found->second;
            Vector3 middle = (fine.points[a] + fine.points[b]) / 2.0F;
            if (glm::distance(fine.points[a], fine.points[b]) <= longest(middle)) return -1;
            halves[key] = uint32_t(fine.points.size());
            fine.points.push_back(middle);
            return halves[key];
        };
        std::vector<uint32_t> triangles;
        auto add = [&triangles](int64_t a, int64_t b, int64_t c) {
            for (int64_t corner : {a, b, c}) triangles.push_back(uint32_t(corner));
        };
        for (size_t i = 0; i < fine.triangles.size(); i += 3) {
            // m[k] belongs to the edge from c[k] to c[k + 1]. Both arrays are therefore rotated
            // together below; turning the triple around doesn't change the way it faces.
            std::array<int64_t, 3> c = {fine.triangles[i], fine.triangles[i + 1],
                                        fine.triangles[i + 2]};
            std::array<int64_t, 3> m{};
            for (size_t k = 0; k < 3; ++k) m[k] = half(uint32_t(c[k]), uint32_t(c[(k + 1) % 3]));
            auto split = std::ranges::count_if(m, [](int64_t each) { return each >= 0; });
            // Turned so that the first edge is split, and with two the last one isn't.
            while (split > 0 && split < 3 && (m[0] < 0 || m[2] >= 0)) {
                // With splits {7, -1, 8} two rotations give {8, 7, -1}, the form the cases below
                // expect.
                std::ranges::rotate(m, m.begin() + 1);
                std::ranges::rotate(c, c.begin() + 1);
            }
            if (split == 0) {
                add(c[0], c[1], c[2]);
            } else if (split == 1) {
                add(c[0], m[0], c[2]);
                add(m[0], c[1], c[2]);
            } else {
                add(m[0], c[1], m[1]);
                if (split == 2) {
                    add(c[0], m[0], c[2]);
                    add(m[0], m[1], c[2]);
                } else {
                    add(c[0], m[0], m[2]);
                    add(m[2], m[1], c[2]);
                    add(m[0], m[1], m[2]);
                }
            }
        }
        fine.triangles = std::move(triangles);
        if (halves.empty()) break;
    }
    return fine;
}

// --- Fewer corners ---------------------------------------------------------------------------------

namespace {

/// A sum of squared distances to planes.
struct Quadric {
    // The upper half of a symmetric 4 by 4 matrix, row by row. AddPlane, At and Best all rely on
    // this order.
    std::array<double, 10> q{};

    // The plane is n . p + d = 0 and n must have length 1, or the sums are no longer squared
    // distances. For z = 1 with weight 2, At gives 2 * 2 * 2 = 8 for a point at z = 3.
    void AddPlane(glm::dvec3 n, double d, double weight) {
        const double v[4] = {n.x, n.y, n.z, d};
        int k = 0;
        for (int i = 0; i < 4; ++i) {
            for (int j = i; j < 4; ++j) q[size_t(k++)] += v[i] * v[j] * weight;
        }
    }
    Quadric& operator+=(const Quadric& other) {
        for (size_t i = 0; i < 10; ++i) q[i] += other.q[i];
        return *this;
    }
    double At(glm::dvec3 p) const {
        return q[0] * p.x * p.x + 2 * q[1] * p.x * p.y + 2 * q[2] * p.x * p.z + 2 * q[3] * p.x +
               q[4] * p.y * p.y + 2 * q[5] * p.y * p.z + 2 * q[6] * p.y + q[7] * p.z * p.z +
               2 * q[8] * p.z + q[9];
    }
    /// The best place, if there is one.
    bool Best(glm::dvec3& place) const {
        glm::dmat3 a(q[0], q[1], q[2], q[1], q[4], q[5], q[2], q[5], q[7]);
        // Planes that are parallel or meet along one line have no single best point; place is then
        // left as it was.
        if (std::abs(glm::determinant(a)) < 1e-14) return false;
        place = glm::inverse(a) * glm::dvec3(-q[3], -q[6], -q[8]);
        return true;
    }
};

struct Candidate {
    double cost;
    uint32_t a, b;
    uint32_t stampA, stampB;
    glm::dvec3 place;
    // Turned around on purpose: the queue hands out its largest element, and the cheapest join has
    // to come first.
    bool operator<(const Candidate& other) const { return cost > other.cost; }
};

// Merges pairs of neighbouring corners, cheapest first. Candidates aren't taken out of the queue
// when they go out of date; each carries the stamps of its two corners, and Run drops it if either
// has changed since.
class Simplifier {
public:
    Simplifier(const Surface& surface, const std::function<float(Vector3)>& care) : care_(care) {
        for (const Vector3& point : surface.points) points_.emplace_back(point);
        size_t count = points_.size();
        quadrics_.resize(count);
        stamps_.assign(count, 0);
        around_.resize(count);
        alive_ = count;
        dead_.assign(count, false);
        fixed_.assign(count, false);
        for (size_t i = 0; i < surface.triangles.size(); i += 3) {
            std::array<uint32_t, 3> triangle = {surface.triangles[i], surface.triangles[i + 1],
                                                surface.triangles[i + 2]};
            for (uint32_t corner : triangle) around_[corner].push_back(uint32_t(triangles_.size()));
            triangles_.push_back(triangle);
        }
        // Border corners are fixed, so that a piece still meets what it was cut from.
        for (const auto& loop : Edges(surface)) {
            for (uint32_t corner : loop) fixed_[corner] = true;
        }
        for (const auto& triangle : triangles_) {
            glm::dvec3 normal = glm::cross(points_[triangle[1]] - points_[triangle[0]],
                                           points_[triangle[2]] - points_[triangle[0]]);
            double area = glm::length(normal);
            // A triangle with no real area has no usable normal. The value is twice the area and
            // also serves as the plane's weight.
            if (area < 1e-15) continue;
            normal /= area;
            for (uint32_t corner : triangle) {
                quadrics_[corner].AddPlane(normal, -glm::dot(normal, points_[triangle[0]]), area);
            }
        }
    }

    // May stop above the wanted number, when no join that fits is left. A refused pair comes back
    // only if one of its corners takes part in another join.
    void Run(size_t wanted) {
        for (uint32_t i = 0; i < points_.size(); ++i) Offer(i);
        while (alive_ > wanted && !queue_.empty()) {
            Candidate best = queue_.top();
            queue_.pop();
            bool isOld = dead_[best.a] || dead_[best.b] || stamps_[best.a] != best.stampA ||
                         stamps_[best.b] != best.stampB;
            if (!isOld && Fits(best)) Join(best);
        }
    }

    Surface Result() const {
        Surface surface;
        std::vector<uint32_t> numbers(points_.size());
        for (size_t i = 0; i < points_.size(); ++i) {
            if (dead_[i]) continue;
            numbers[i] = uint32_t(surface.points.size());
            surface.points.emplace_back(points_[i]);
        }
        for (const auto& triangle : triangles_) {
            // Join leaves {0, 0, 0} where a triangle vanished; such entries are passed over here,
            // and the points left are numbered anew without gaps.
            if (triangle[0] == triangle[1]) continue;
            for (uint32_t corner : triangle) surface.triangles.push_back(numbers[corner]);
        }
        return surface;
    }

private:
    std::vector<uint32_t> Neighbours(uint32_t corner) const {
        std::vector<uint32_t> neighbours;
        for (uint32_t triangle : around_[corner]) {
            for (uint32_t other : triangles_[triangle]) {
                if (other != corner && std::ranges::find(neighbours, other) == neighbours.end()) {
                    neighbours.push_back(other);
                }
            }
        }
        return neighbours;
    }
    void Offer(uint32_t a) {
        for (uint32_t b : Neighbours(a)) {
            // In the first pass each pair is offered once, from its lower number. After a join the
            // corner's stamp is above zero, and its pairs must be offered again with either order
            // of numbers.
            if (a < b || stamps_[a] > 0) OfferPair(a, b);
        }
    }
    void OfferPair(uint32_t a, uint32_t b) {
        // Two border corners never merge, and with one of them the join happens at its place, so
        // the border keeps its shape.
        if (fixed_[a] && fixed_[b]) return;
        Quadric sum = quadrics_[a];
        sum += quadrics_[b];
        glm::dvec3 middle = (points_[a] + points_[b]) * 0.5;
        glm::dvec3 place = middle;
        double length = glm::distance(points_[a], points_[b]);
        if (fixed_[a])
            place = points_[a];
        else if (fixed_[b])
            place = points_[b];
        else if (!sum.Best(place) || glm::distance(place, middle) > length)
            place = middle;
        // A little for length keeps flat parts even.
        double cost =
            (std::max(sum.At(place), 0.0) + 1e-7 * length * length * length * length * 40) *
            double(care_(Vector3(middle)));
        // The length to the fourth power grows with size just as area times squared distance does.
        // This linear term takes over for edges shorter than about 0.003. Where care is larger,
        // joins cost more and so come later.
        cost += 1e-13 * length * double(care_(Vector3(middle)));
        queue_.push({cost, a, b, stamps_[a], stamps_[b], place});
    }
    /// Refuses what would fold a triangle or pinch the surface.
    bool Fits(const Candidate& join) const {
        std::vector<uint32_t> aroundA = Neighbours(join.a);
        std::vector<uint32_t> aroundB = Neighbours(join.b);
        int common = 0;
        // An inner edge has two triangles, so its ends should share exactly two neighbours. More
        // of them would leave triangles lying on each other after the join.
        for (uint32_t each : aroundA) common += std::ranges::find(aroundB, each) != aroundB.end();
        if (common != 2) return false;
        for (uint32_t corner : {join.a, join.b}) {
            for (uint32_t number : around_[corner]) {
                const auto& triangle = triangles_[number];
                // Triangles with both corners disappear in the join, so their turning doesn't
                // matter.
                if (std::ranges::find(triangle, join.a) != triangle.end() &&
                    std::ranges::find(triangle, join.b) != triangle.end()) {
                    continue;
                }
                std::array<glm::dvec3, 3> p{};
                std::array<glm::dvec3, 3> moved{};
                for (size_t i = 0; i < 3; ++i) {
                    p[i] = points_[triangle[i]];
                    moved[i] = triangle[i] == corner ? join.place : p[i];
                }
                glm::dvec3 before = glm::cross(p[1] - p[0], p[2] - p[0]);
                glm::dvec3 after = glm::cross(moved[1] - moved[0], moved[2] - moved[0]);
                double lengths = glm::length(before) * glm::length(after);
                // Compares the normals before and after: a cosine under 0.3, a turn of more than
                // about 72 degrees, refuses the join.
                if (glm::dot(before, after) < 0.3 * lengths) return false;
            }
        }
        return true;
    }
    // Corner a survives at the new place and takes over b's planes, fixedness and triangles; b is
    // only marked dead, so the other indices stay valid until Result.
    void Join(const Candidate& join) {
        points_[join.a] = join.place;
        fixed_[join.a] = fixed_[join.a] || fixed_[join.b];
        quadrics_[join.a] += quadrics_[join.b];
        dead_[join.b] = true;
        --alive_;
        for (uint32_t number : around_[join.b]) {
            auto& triangle = triangles_[number];
            bool vanishes = std::ranges::find(triangle, join.a) != triangle.end();
            if (vanishes) {
                for (uint32_t corner : triangle) {
                    // The list of b is being walked right now, so it is left alone here and
                    // cleared after the loop.
                    if (corner != join.b) std::erase(around_[corner], number);
                }
                triangle = {0, 0, 0};
            } else {
                std::ranges::replace(triangle, join.b, join.a);
                around_[join.a].push_back(number);
            }
        }
        around_[join.b].clear();
        // Must come before Offer: it makes the old candidates of this corner stale and goes into
        // the new ones.
        ++stamps_[join.a];
        Offer(join.a);
    }

    // A reference, so the function passed in has to outlive the Simplifier.
    const std::function<float(Vector3)>& care_;
    std::vector<glm::dvec3> points_;
    std::vector<Quadric> quadrics_;
    std::vector<uint32_t> stamps_;
    std::vector<std::vector<uint32_t>> around_;
    std::vector<std::array<uint32_t, 3>> triangles_;
    std::vector<bool> dead_;
    std::vector<bool> fixed_;
    size_t alive_;
    std::priority_queue<Candidate> queue_;
};

}  // namespace

Surface Simplify(const Surface& surface, size_t corners,
                 const std::function<float(Vector3)>& care) {
    Simplifier simplifier(surface, care);
    simplifier.Run(corners);
    return simplifier.Result();
}

// Sets a ring of points around each path point and joins neighbouring rings. Fewer than two points
// give an empty mesh. An open tube narrows to 0.3 of its radius at both ends, which stay open.
Surface Tube(std::span<const Vector3> path, float radius, bool closed, uint32_t sides) {
    Surface tube;
    const size_t count = path.size();
    if (count < 2) return tube;
    // An arbitrary start; it must not lie along the path's first direction, or nothing would be
    // left of it after the step below.
    Vector3 side(0.13F, 0.31F, 0.94F);
    for (size_t i = 0; i < count; ++i) {
        const Vector3& before = path[i > 0 ? i - 1 : (closed ? count - 1 : 0)];
        const Vector3& after = path[i + 1 < count ? i + 1 : (closed ? 0 : i)];
        Vector3 along = glm::normalize(after - before);
        // Takes the last ring's side and removes the part along the path. Carrying it on keeps the
        // rings from twisting against each other.
        side = glm::normalize(side - along * glm::dot(side, along));
        Vector3 up = glm::cross(along, side);
        bool isEnd = !closed && (i == 0 || i + 1 == count);
        for (uint32_t k = 0; k < sides; ++k) {
            float turn = float(k) / float(sides) * 2 * std::numbers::pi_v<float>;
            tube.points.push_back(path[i] + (side * std::cos(turn) + up * std::sin(turn)) *
                                                (isEnd ? radius * 0.3F : radius));
        }
    }
    for (uint32_t i = 0; i < (closed ? count : count - 1); ++i) {
        uint32_t next = (i + 1) % uint32_t(count);
        for (uint32_t k = 0; k < sides; ++k) {
            uint32_t a = i * sides + k;
            uint32_t b = i * sides + (k + 1) % sides;
            uint32_t c = next * sides + k;
            uint32_t d = next * sides + (k + 1) % sides;
            // The two triangles of a face are ordered so that their normals point away from the
            // path.
            for (uint32_t corner : {a, b, c, b, d, c}) tube.triangles.push_back(corner);
        }
    }
    return tube;
}

// Spreads count points at equal distances along a closed loop, starting at its first point. The
// loop needs at least one point. A unit square with count 8 gives a spacing of 0.5, and point 3,
// at 1.5, lies midway between corners 1 and 2.
std::vector<Vector3> Evenly(std::span<const Vector3> loop, size_t count) {
    std::vector<float> way{0};
    for (size_t i = 0; i < loop.size(); ++i)
        way.push_back(way.back() + glm::distance(loop[i], loop[(i + 1) % loop.size()]));
    std::vector<Vector3> points;
    size_t at = 0;
    for (size_t i = 0; i < count; ++i) {
        // Always short of the whole length, since i stays below count. It only grows, so at never
        // has to go back.
        float wanted = way.back() * float(i) / float(count);
        while (way[at + 1] < wanted) ++at;
        // The lower limit guards against points that coincide, where the stretch has no length.
        float share = (wanted - way[at]) / std::max(way[at + 1] - way[at], 1e-9F);
        points.push_back(glm::mix(loop[at], loop[(at + 1) % loop.size()], share));
    }
    return points;
}
