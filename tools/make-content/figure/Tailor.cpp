#include "tools/make-content/figure/Tailor.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <set>

#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Drape.h"
#include "tools/make-content/figure/Lap.h"

using engine::Geometry;
using engine::Vector3;

namespace {

/// The lowest strip of the texture, where each trim has a patch.
constexpr float band = 0.05F;
constexpr int patches = 8;

/// Cloth is cut into its trunk, arms and legs.
Strip StripAt(Vector3 p) {
    float side = p.x > 0 ? 1 : -1;
    bool right = p.x > 0;
    // Hats.
    if (p.y > 0.90F) return {6, {0, 0.9F, 0}, {0, 1.2F, 0}};
    const Vector3 from = Joint("upperArm_L");
    const Vector3 to = Joint("hand_L");
    // Where it leaves the trunk, a sleeve still lies around that.
    float down = glm::dot(cloth::Left(p) - from, glm::normalize(to - from));
    bool isSleeve = cloth::NearerToTrunk(p, 0.0340F) < 0 && down > 0.030F;
    if (p.y > 0.53F && isSleeve) {
        return {2 + int(right), {-from.x * side, from.y, from.z}, {-to.x * side, to.y, to.z}};
    }
    // The shoulders' top lies flat: around the trunk it would have no room.
    if (p.y > 0.748F && std::abs(p.x) > 0.056F)
        return {10 + int(right),
                {side * 0.03F, 0.740F, -0.008F},
                {side * 0.10F, 0.740F, -0.008F},
                {0, 1, 0}};
    if (p.y > 0.50F) return {0, {0, 0.5F, 0}, {0, 0.8F, 0}};
    // Soles.
    if (p.y < -0.0015F)
        return {8 + int(right), {side * 0.056F, 0, -0.05F}, {side * 0.056F, 0, 0.10F}, {0, -1, 0}};
    return {4 + int(right), {side * 0.056F, 0.0F, 0}, {side * 0.056F, 0.5F, 0}};
}

/// How far a point lies from where the inside ends, which only cloth near an edge has.
Field LinedNear(const Surface& outside, const Pattern& pattern) {
    struct End {
        Vector3 at;
        float deep;
    };
    std::vector<End> ends;
    const bool isTop = pattern.hangs > 0;
    for (const auto& edge : Edges(outside)) {
        for (uint32_t corner : edge) {
            const Vector3& at = outside.points[corner];
            float deep = pattern.lining;
            const bool isHem = at.y < 0.55F;
            // Who sits shows the inside of what hangs over the hips.
            if (isHem && isTop && pattern.hasArms) deep = std::max(deep, 0.075F);
            if (!isHem && isTop) deep = std::min(deep, 0.080F);
            // And a bent hand shows that of its cuff.
            if (!isHem && std::abs(at.x) > 0.18F) deep = std::max(deep, 0.085F);
            if (deep > 0) ends.push_back({at, deep});
        }
    }
    return [ends = std::move(ends), isShort = isTop && pattern.lowest < 0,
            below = pattern.linedBelow](Vector3 p) {
        float inside = -1;
        for (const End& end : ends) inside = std::max(inside, end.deep - glm::distance(p, end.at));
        inside = std::min(inside, below - p.y);
        // In front, where the belly of who sits folds it, it would come through.
        const float beside = std::max(0.020F - p.z, std::abs(p.x) - 0.072F);
        return isShort && p.y < 0.60F ? std::min(inside, beside) : inside;
    };
}

/// How far the cloth's nearest edge is.
Field AwayFromEdges(const Surface& outside) {
    std::vector<Vector3> ends;
    for (const auto& edge : Edges(outside)) {
        for (uint32_t corner : edge) ends.push_back(outside.points[corner]);
    }
    return [ends = std::move(ends)](Vector3 p) {
        float least = 1;
        for (const Vector3& end : ends) least = std::min(least, glm::distance(p, end));
        return least;
    };
}

/// The inside, as seen from within the cloth. It begins in the hem, so that nobody looks through between both.
Surface LiningOf(const Surface& outside, const Field& solid, const Field& isLined, float hem) {
    constexpr float thickness = 0.0022F;
    // Deep inside it lies farther in, as it would come through where the cloth bends.
    constexpr float more = 0.0030F;
    Surface lining = Clip(outside, isLined);
    const std::vector<Vector3> normals = NormalsOf(solid, lining.points);
    const Field awayFromEdges = AwayFromEdges(outside);
    for (size_t i = 0; i < normals.size(); ++i) {
        const float end = field::Smooth(0.015F, 0.0F, isLined(lining.points[i]));
        const float off = field::Smooth(0, 0.006F, awayFromEdges(lining.points[i]));
        lining.points[i] -= normals[i] * (glm::mix(0.4F * hem, thickness, off) + more * end);
    }
    for (size_t i = 0; i < lining.triangles.size(); i += 3)
        std::swap(lining.triangles[i + 1], lining.triangles[i + 2]);
    return lining;
}

/// Where the lining of a sleeve or trouser leg stops, it closes around the limb: nobody looks through the tube.
Surface ClosedLimbs(const Surface& lining, const Field& isLined) {
    Surface ends;
    for (const std::vector<uint32_t>& edge : Edges(lining)) {
        const Vector3 first = lining.points[edge.front()];
        const int strip = StripAt(first).number;
        const bool isLimb = strip >= 2 && strip <= 5;
        if (!isLimb || isLined(first) > 0.005F) continue;
        Surface end;
        Vector3 sum{};
        const auto count = uint32_t(edge.size());
        for (uint32_t i = 0; i < count; ++i) {
            end.points.push_back(lining.points[edge[i]]);
            sum += end.points.back();
            end.triangles.insert(end.triangles.end(), {(i + 1) % count, i, count});
        }
        end.points.push_back(sum / float(count));
        ends.Add(end);
    }
    return ends;
}

Geometry Lined(const Surface& outside, const Surface& lining, const Field& solid) {
    Surface both = outside;
    both.Add(lining);
    // The inside first: where both share the texture, the outside is painted over it.
    std::ranges::rotate(both.triangles,
                        both.triangles.begin() + ptrdiff_t(outside.triangles.size()));
    Geometry cloth;
    cloth.positions = both.points;
    cloth.normals = NormalsOf(solid, both.points);
    for (size_t i = outside.points.size(); i < both.points.size(); ++i)
        cloth.normals[i] = -cloth.normals[i];
    cloth.uv.resize(both.points.size());
    cloth.parts = {both.triangles};
    return cloth;
}

/// Where thigh, hip and waist meet, neighbours may follow different bones, which would tear the cloth when the legs
/// move: there each corner takes after those around it, from that height on.
void EvenOutHips(Geometry& geometry, float from) {
    using Shares = std::map<uint16_t, float>;
    struct Place {
        Shares shares;
        std::set<size_t> around;
        /// How much it takes of them each round.
        float evening = 0;
    };
    // Corners at one place are one.
    std::map<std::array<int, 3>, size_t> numbers;
    std::vector<size_t> placeOf;
    for (const Vector3& p : geometry.positions) {
        constexpr float fine = 20'000;
        std::array<int, 3> key{int(std::lround(p.x * fine)), int(std::lround(p.y * fine)),
                               int(std::lround(p.z * fine))};
        placeOf.push_back(numbers.emplace(key, numbers.size()).first->second);
    }
    std::vector<Place> places(numbers.size());
    for (size_t i = 0; i < placeOf.size(); ++i) {
        Place& place = places[placeOf[i]];
        const Vector3& p = geometry.positions[i];
        bool isArm = std::abs(p.x) > 0.17F;
        place.evening = isArm ? 0
                              : 0.6F * field::Smooth(from, from + 0.030F, p.y) *
                                    field::Smooth(0.640F, 0.600F, p.y);
        place.shares.clear();
        for (size_t k = 0; k < 4; ++k)
            place.shares[geometry.weights[i].bones[k]] += geometry.weights[i].weights[k];
    }
    std::map<std::pair<size_t, size_t>, int> sides;
    for (const auto& part : geometry.parts) {
        for (size_t i = 0; i < part.size(); ++i) {
            size_t next = i % 3 == 2 ? i - 2 : i + 1;
            ++sides[std::minmax(placeOf[part[i]], placeOf[part[next]])];
        }
    }
    // What lies on the cloth's end takes after the end alone: so it stays a line.
    std::set<size_t> ends;
    for (const auto& [side, count] : sides) {
        if (count == 1) ends.insert({side.first, side.second});
    }
    for (const auto& [side, count] : sides) {
        const auto [a, b] = side;
        if (count == 1 || !ends.contains(a)) places[a].around.insert(b);
        if (count == 1 || !ends.contains(b)) places[b].around.insert(a);
    }
    for (int round = 0; round < 8; ++round) {
        std::vector<Place> before = places;
        for (Place& place : places) {
            if (place.evening <= 0 || place.around.empty()) continue;
            for (auto& [bone, share] : place.shares) share *= 1 - place.evening;
            for (size_t other : place.around) {
                for (auto [bone, share] : before[other].shares)
                    place.shares[bone] += share * place.evening / float(place.around.size());
            }
        }
    }
    for (size_t i = 0; i < placeOf.size(); ++i) {
        const Place& place = places[placeOf[i]];
        if (place.evening <= 0) continue;
        std::vector<std::pair<uint16_t, float>> most(place.shares.begin(), place.shares.end());
        std::ranges::stable_sort(most, std::greater(), &std::pair<uint16_t, float>::second);
        geometry.weights[i] = {{}, {0, 0, 0, 0}};
        for (size_t k = 0; k < std::min<size_t>(most.size(), 4); ++k) {
            geometry.weights[i].bones[k] = most[k].first;
            geometry.weights[i].weights[k] = most[k].second;
        }
    }
}

/// Takes that share of its shade away.
void Lighten(engine::Color32& color, float share) {
    for (uint8_t* channel : {&color.r, &color.g, &color.b})
        *channel = uint8_t(glm::mix(float(*channel), 255.0F, share));
}

/// Thighs that stand side by side shade each other; who walks shows their inner sides, which are as light as the rest.
void LightenBetweenLegs(Geometry& cloth) {
    for (size_t i = 0; i < cloth.positions.size(); ++i) {
        const Vector3& p = cloth.positions[i];
        const float share =
            field::Smooth(0.045F, 0.015F, std::abs(p.x)) * field::Smooth(0.520F, 0.490F, p.y);
        Lighten(cloth.colors[i], share);
    }
}

/// So do an arm that hangs and the trunk; who raises it shows both.
void LightenArmpits(Geometry& cloth) {
    for (size_t i = 0; i < cloth.positions.size(); ++i) {
        const Vector3& p = cloth.positions[i];
        const float share = field::Smooth(0.060F, 0.078F, std::abs(p.x)) *
                            field::Smooth(0.560F, 0.620F, p.y) * field::Smooth(0.745F, 0.715F, p.y);
        Lighten(cloth.colors[i], 0.75F * share);
    }
}

/// Corners of the cloth that aren't its inside's.
std::vector<size_t> OutsideOf(const Geometry& cloth, const Field& solid) {
    const std::vector<Vector3> normals = NormalsOf(solid, cloth.positions);
    std::vector<size_t> corners;
    for (size_t i = 0; i < normals.size(); ++i) {
        if (glm::dot(normals[i], cloth.normals[i]) > 0) corners.push_back(i);
    }
    return corners;
}

/// Collars and cuffs lie close to the skin. With all that shade, their inside would look dirty where they stand off it.
void LightenInside(Geometry& cloth, const std::vector<size_t>& outside) {
    std::vector<float> shares(cloth.positions.size(), 0.70F);
    for (size_t corner : outside) shares[corner] = 0;
    for (size_t i = 0; i < shares.size(); ++i) {
        // Below hems it is dark.
        const float above = field::Smooth(0.510F, 0.540F, cloth.positions[i].y);
        Lighten(cloth.colors[i], shares[i] * above);
    }
}

/// Trims stay on the nearest of those corners, however the cloth moves, and in its shade.
void FollowCloth(Geometry& trim, const Geometry& cloth, const std::vector<size_t>& corners) {
    trim.colors.resize(trim.positions.size());
    for (size_t i = 0; i < trim.positions.size(); ++i) {
        const Vector3 point = trim.positions[i];
        const size_t corner = *std::ranges::min_element(corners, {}, [&](size_t each) {
            const Vector3 gap = cloth.positions[each] - point;
            return glm::dot(gap, gap);
        });
        trim.weights[i] = cloth.weights[corner];
        trim.colors[i] = cloth.colors[corner];
    }
}

}  // namespace

Vector3 OnOutside(const Field& solid, Vector3 from, Vector3 way) {
    Vector3 p = from;
    for (int i = 0; i < 40; ++i) {
        float in = -solid(p);
        if (in < 0.0001F) break;
        p += way * in * 0.9F;
    }
    return p;
}

Garment Sew(Pattern pattern) {
    Surface surface = SkinOf(pattern.solid, pattern.least, pattern.most, pattern.cell);
    for (const Field& opening : pattern.openings) {
        surface = Refine(surface,
                         [&](Vector3 p) { return std::abs(opening(p)) < 0.005F ? 0.0040F : 1.0F; });
        surface = Clip(surface, opening);
    }
    size_t corners = pattern.corners;
    for (const auto& edge : Edges(surface)) corners += edge.size();
    surface = Simplify(surface, corners, [](Vector3) { return 1.0F; });
    // Straight down on who stands, it bends over the knees of who sits: they would come through a long triangle.
    if (pattern.lowest > 0) {
        surface = Refine(surface, [](Vector3 p) { return p.z > 0 && p.y < 0.48F ? 0.016F : 1.0F; });
    }

    Garment garment{.name = pattern.name, .marks = pattern.marks};
    const Field isLined = LinedNear(surface, pattern);
    const Surface lining = LiningOf(surface, pattern.solid, isLined, pattern.hem);
    if (pattern.openings.empty()) {
        garment.geometry = Skinned(surface);
        garment.geometry.normals = NormalsOf(pattern.solid, surface.points);
    } else {
        garment.geometry = Lined(surface, lining, pattern.solid);
    }
    garment.geometry.weights.clear();
    LayFlat(garment.geometry, StripAt);
    for (auto& uv : garment.geometry.uv) uv = uv * (1 - band) + band;
    garment.texture = Painted(garment.geometry, 512, pattern.paint);

    Trim hems{{}, pattern.hemColor};
    for (const std::vector<uint32_t>& edge : Edges(surface)) {
        std::vector<Vector3> line;
        for (uint32_t corner : edge) line.push_back(surface.points[corner]);
        if (line.size() > 12) hems.surface.Add(Tube(Evenly(line, 76), pattern.hem, true, 6));
    }
    Trim limbs{ClosedLimbs(lining, isLined), {0, 0, 0, 1}};
    // In the cloth's shade.
    for (const Vector3& p : limbs.surface.points) {
        const engine::Color color = pattern.paint(p, {0, 0, 1});
        const float share = 0.85F / float(limbs.surface.points.size());
        limbs.color.r += color.r * share;
        limbs.color.g += color.g * share;
        limbs.color.b += color.b * share;
    }
    pattern.trims.insert(pattern.trims.begin(), {std::move(hems), std::move(limbs)});
    Geometry& cloth = garment.geometry;
    for (const Vector3& p : cloth.positions)
        cloth.weights.push_back(pattern.weightsAt ? pattern.weightsAt(p) : WeightsAt(p));
    // Skirts lie on the thighs of who sits: below the hips they know themselves whom to follow.
    if (pattern.feet == 0) EvenOutHips(cloth, pattern.lowest > 0 ? 0.490F : 0.430F);
    AddShade(cloth, [&solid = pattern.solid](Vector3 p) { return std::min(solid(p), BodyAt(p)); },
             {0.68F, 0.57F, 0.55F, 1});
    if (pattern.lowest < 0 && pattern.feet == 0) LightenBetweenLegs(cloth);
    if (pattern.hasArms && pattern.feet == 0) LightenArmpits(cloth);
    std::vector<size_t> all(cloth.positions.size());
    std::iota(all.begin(), all.end(), size_t{});
    const std::vector<size_t> outside = OutsideOf(cloth, pattern.solid);
    LightenInside(cloth, outside);
    std::vector<Geometry> pieces{std::move(cloth)};
    int size = garment.texture.width;
    for (int i = 0; i < int(pattern.trims.size()); ++i) {
        const Trim& trim = pattern.trims[size_t(i)];
        if (trim.surface.points.empty()) continue;
        Geometry piece = Skinned(trim.surface);
        // A hem lies at the inside, too, which is darker.
        FollowCloth(piece, pieces.front(), i == 0 ? outside : all);
        piece.uv.assign(piece.positions.size(), {(float(i) + 0.5F) / patches, band / 2});
        pieces.push_back(std::move(piece));
        const float channels[] = {trim.color.r, trim.color.g, trim.color.b, 1};
        for (int y = 0; y < int(float(size) * band); ++y) {
            for (int x = size * i / patches; x < size * (i + 1) / patches; ++x) {
                for (size_t k = 0; k < 4; ++k) {
                    garment.texture.pixels[size_t(y * size + x) * 4 + k] =
                        uint8_t(channels[k] * 255 + 0.5F);
                }
            }
        }
    }
    garment.geometry = Merged(pieces);
    // Inside and outside lie close together: from afar, where both have fewer corners, the inside would come through.
    // Its shader draws it a little farther away.
    for (size_t i = 0; i < garment.geometry.positions.size(); ++i) {
        const Vector3& p = garment.geometry.positions[i];
        const bool isNearNeck = p.y > 0.56F && std::abs(p.x) < 0.13F;
        if (!isNearNeck && pattern.solid(p) < -0.0012F) garment.geometry.colors[i].a = 0;
    }
    if (pattern.isUnder || pattern.isSlip) {
        // Who runs would show it through them: its shader draws it farther away where alpha is low. The body's skin
        // is still drawn a little further down.
        for (size_t i = 0; i < garment.geometry.positions.size(); ++i) {
            const Vector3& p = garment.geometry.positions[i];
            float from = pattern.hasShortLegs || pattern.hangs > 0 ? 0.510F : 0.495F;
            // What is worn below a skirt lies lower; the skin behind isn't covered as far down as in front.
            if (pattern.isSlip) from = glm::mix(0.454F, 0.432F, field::Smooth(0, 0.020F, p.z));
            const float under =
                field::Smooth(from, from + 0.017F, p.y) * field::Smooth(0.640F, 0.600F, p.y);
            garment.geometry.colors[i].a = uint8_t(255 * (1 - under));
        }
    }
    // What hangs free of the legs lies on them when they are raised.
    // Tops lie over skirts.
    if (pattern.lowest > 0 || pattern.hangs > 0) {
        float gap = 0.0090F + (pattern.hangs > 0 ? 0.0045F + 0.35F * pattern.hangs : 0);
        garment.shapes.push_back(LapOf(garment.geometry, pattern.solid, gap, pattern.lowest > 0));
        // No leg moves what ends above the hips, as the shirt below a suit does.
        const auto& places = garment.geometry.positions;
        const bool reachesHips = std::ranges::min(places, {}, &Vector3::y).y < Drape::top;
        const Layer layer = pattern.hangs > 0 ? Layer::Top
                            : pattern.isUnder ? Layer::Below
                                              : Layer::Alone;
        for (bool isRight : {false, true}) {
            if (!reachesHips) break;
            garment.shapes.push_back(StrideOf(garment.geometry, pattern.solid, layer, isRight));
        }
    }
    if (pattern.hasShortLegs) garment.shapes.push_back(ShortLapOf(garment.geometry));
    if (pattern.feet > 0) {
        garment.covers = [height = pattern.feet](Vector3 p) { return p.y - height; };
        return garment;
    }
    garment.covers = [solid = pattern.solid, openings = pattern.openings, lowest = pattern.lowest,
                      shows = pattern.shows, isUnder = pattern.isUnder](Vector3 p) {
        // Who sits in a skirt shows the thighs, but not where they fold up to the belly.
        float fold = field::Smooth(0.0F, 0.030F, p.z);
        float inside = std::max(solid(p) + 0.003F, lowest + 0.017F - 0.040F * fold - p.y);
        // A hand that bends opens its cuff: one looks in at the arm, but no farther than that. From afar more of it would
        // come through the sleeve.
        const bool isForearm = p.y > 0.53F && std::abs(p.x) > 0.16F;
        const bool isHip = isUnder && p.y > 0.46F && p.y < 0.62F;
        const float shown = isForearm ? 0.040F : isHip ? std::min(shows, 0.006F) : shows;
        for (const Field& opening : openings) inside = std::max(inside, shown - opening(p));
        return inside;
    };
    return garment;
}

Garment Together(Garment first, Garment second) {
    engine::Image both(first.texture.width + second.texture.width, first.texture.height);
    auto take = [&both](Garment& garment, int left) {
        int width = garment.texture.width;
        for (auto& uv : garment.geometry.uv)
            uv.x = (uv.x * float(width) + float(left)) / float(both.width);
        for (int y = 0; y < both.height; ++y) {
            std::copy_n(&garment.texture.pixels[size_t(y * width) * 4], width * 4,
                        &both.pixels[size_t(y * both.width + left) * 4]);
        }
    };
    take(first, 0);
    take(second, first.texture.width);
    first.texture = std::move(both);
    for (engine::Shape& shape : second.shapes) {
        for (uint32_t& corner : shape.indices) corner += uint32_t(first.geometry.positions.size());
        first.shapes.push_back(std::move(shape));
    }
    first.geometry = Merged(std::array{std::move(first.geometry), std::move(second.geometry)});
    first.covers = [a = first.covers, b = second.covers](Vector3 p) {
        return std::min(a(p), b(p));
    };
    return first;
}
