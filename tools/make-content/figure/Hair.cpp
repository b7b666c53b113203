#include "tools/make-content/figure/Hair.h"

#include <array>
#include <numbers>

#include "engine/jobs/Jobs.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Paint.h"

using engine::BoneWeights;
using engine::Geometry;
using engine::Vector2;
using engine::Vector3;
using field::Egg;
using field::Smooth;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
const Vector3 middle(0, 0.957F, -0.008F);
const Vector3 radii(0.1065F, 0.1070F, 0.1120F);
/// The texture's height is a lock's way from its root, above, to its tip. So much of it are the ends of strands, which
/// have no alpha between them.
constexpr float tips = 0.16F;

/// Where hair begins over the brow, in radians from the crown.
constexpr float overBrow = 1.04F;

/// A point of the hair's outside: degrees from the front, positive to +x, and the way down from the crown in
/// radians of the skull; below it, hair hangs.
Vector3 Outside(float yaw, float down, float off) {
    float turn = yaw * pi / 180;
    float flat = std::min(down, pi / 2);
    // The crown lies towards the back.
    Vector3 way(std::sin(flat) * std::sin(turn), std::cos(flat),
                std::sin(flat) * std::cos(turn) - 0.42F * std::cos(flat));
    way = glm::normalize(way);
    Vector3 p = middle + way * (radii + off);
    p.y -= std::max(down - pi / 2, 0.0F) * radii.y;
    return p;
}
float WayDownTo(float height) {
    float share = (height - middle.y) / radii.y;
    return share > 0 ? std::acos(share) : pi / 2 - share;
}

/// Behind, what hangs falls in to the neck and lies on the back.
Vector3 InToTheNeck(Vector3 p) {
    const float neck = (p.y - 0.805F) / 0.050F;
    p.z += 0.008F * std::exp(-neck * neck) * Smooth(-0.05F, -0.09F, p.z);
    const float behind = Smooth(-0.03F, -0.07F, p.z) * Smooth(0.92F, 0.74F, p.y);
    p.z = glm::mix(p.z, std::max(p.z, -0.106F), behind * 0.85F);
    return p;
}

/// Lays what hangs before the shoulders on the chest.
Vector3 OnTheChest(Vector3 p, float gap) {
    if (p.y > 0.86F) return p;
    for (int round = 0; round < 8; ++round) {
        float inside = gap - field::Join(TrunkAt(p), ArmAt(p), 0.02F);
        if (inside <= 0) break;
        Vector3 out(p.x * 0.5F, 0, 1);
        p += glm::normalize(out) * inside;
    }
    return p;
}

/// Draws a point in to the head, as far as short hair stands off.
Vector3 OnTheHead(Vector3 p, float gap) {
    Vector3 in = glm::normalize(Vector3(0, std::min(p.y, 0.94F), -0.012F) - p);
    for (int round = 0; round < 4; ++round) {
        float far = field::Join(FaceAt(p), TrunkAt(p), 0.014F) - gap;
        if (far <= 0) break;
        p += in * far;
    }
    return p;
}

/// The widest of what is worn around the shoulders.
float CoatAt(Vector3 p) {
    return field::Join(cloth::TrunkCloth(p, 0.0185F, 0.0200F),
                       cloth::SleeveAt(p, 0.0400F, 0.0350F, 0.0310F), 0.020F);
}

/// What falls straight down comes to lie on the shoulder. So many degrees from the front it parts there, and runs on
/// over the shoulder to the chest or to the back.
Vector3 OverTheShoulder(Vector3 p, float parts, bool isBehind) {
    if (p.y > 0.870F) return p;
    const Vector3 gap = (p - middle) / radii;
    const float yaw = std::atan2(std::abs(gap.x), gap.z) * 180 / pi;
    // Next to the parting, its way is as round as a coat's shoulder; farther away it gives way sooner.
    const float high = std::clamp((p.y - 0.742F) / 0.047F, 0.0F, 1.0F);
    const float aside = std::min(std::abs(yaw - parts) / 38, 1.0F);
    const float gives = glm::mix(std::sqrt(1 - high * high), Smooth(0.870F, 0.755F, p.y), aside);
    // The shoulder fills what is between these two.
    constexpr float ahead = 60;
    constexpr float behind = 116;
    // Beside the face it begins 50 degrees from the front, and comes in to 38 on the chest.
    const float to = isBehind ? 180 - (180 - yaw) * (180 - behind) / (180 - parts)
                              : ahead - (parts - yaw) * (ahead - 38) / (parts - 50);
    const float turn = glm::mix(yaw, to, gives) * pi / 180;
    const float far = glm::length(Vector2(gap.x, gap.z));
    p.x = middle.x + std::copysign(far * std::sin(turn), gap.x) * radii.x;
    p.z = middle.z + far * std::cos(turn) * radii.z;
    return p;
}

using Path = std::function<Vector3(float)>;

/// How a lock looks along its path.
struct Form {
    float width;
    float thick = 0.0085F;
    /// How much of the width is there at the root, and over which share of its way the lock thins out to a fine tip.
    float root = 0.35F;
    float taper = 0.3F;
    uint32_t rings = 22;
    /// How much of the width is left at its end, where only its strands end.
    float end = 0.12F;
};

/// The same for the same number, from -1 to 1.
float Chance(float number) {
    float wild = std::sin(number * 12.9898F) * 43758.547F;
    return (wild - std::floor(wild)) * 2 - 1;
}

/// What is away from the skull's middle, for something that lies on it or hangs from it.
Vector3 OutAt(Vector3 p) {
    return glm::normalize((p - Vector3(0, std::min(p.y, middle.y), middle.z)) / (radii * radii));
}

/// Corners in rows and columns, seen from outside.
void AddGrid(Geometry& hair, size_t first, uint32_t rows, uint32_t columns) {
    const auto at = [&](size_t i) { return hair.positions[first + i]; };
    const size_t mid = size_t(rows / 2) * columns + columns / 2;
    const Vector3 face = glm::cross(at(mid + columns) - at(mid), at(mid + 1) - at(mid));
    const bool turns = glm::dot(face, hair.normals[first + mid]) < 0;
    for (uint32_t row = 0; row + 1 < rows; ++row) {
        for (uint32_t column = 0; column + 1 < columns; ++column) {
            const auto a = uint32_t(first) + row * columns + column;
            uint32_t b = a + 1;
            uint32_t c = a + columns;
            if (turns) std::swap(b, c);
            for (uint32_t corner : {a, c, b, b, c, a + columns + 1})
                hair.parts[0].push_back(corner);
        }
    }
}

/// Only its outside: five corners across.
void AddLock(Geometry& hair, const Path& path, const Form& form,
             const std::function<Vector3(Vector3)>& outAt = OutAt) {
    constexpr uint32_t corners = 5;
    constexpr float turns[corners] = {-1.55F, -0.80F, 0, 0.80F, 1.55F};
    auto first = uint32_t(hair.positions.size());
    float length = 0;
    for (int i = 0; i < 8; ++i) length += glm::distance(path(float(i) / 8), path(float(i + 1) / 8));
    // Strands end within the last centimetres; what is cut ends nearly at once.
    const float loose = std::clamp(0.10F * length, 0.008F, 0.024F) * (1 - 0.95F * form.end);
    const float ends = 1 - std::clamp(loose / length, 0.02F, 0.45F);
    for (uint32_t ring = 0; ring <= form.rings; ++ring) {
        // Rings lie closer where it thins out.
        uint32_t last = std::max(form.rings / 3, 3U);
        float body = 1 - form.taper * 0.8F;
        float share = ring <= form.rings - last
                          ? body * float(ring) / float(form.rings - last)
                          : 1 - (1 - body) * std::pow(float(form.rings - ring) / float(last), 1.8F);
        Vector3 p = path(share);
        Vector3 along = glm::normalize(path(share + 0.01F) - path(share - 0.01F));
        Vector3 out = outAt(p);
        out = glm::normalize(out - along * glm::dot(out, along));
        Vector3 side = glm::cross(out, along);
        float left = std::clamp((1 - share) / form.taper, 0.0F, 1.0F);
        float tip = glm::mix(form.end, 1.0F, std::pow(std::sin(left * pi / 2), 0.9F));
        float width =
            form.width * (form.root + (1 - form.root) * Smooth(0, 0.40F, share)) * tip + 0.0002F;
        float rise = Smooth(-0.05F, 0.20F, share);
        float height =
            std::min(form.thick, form.width * 0.55F) * (0.25F + 0.75F * tip) * rise + 0.0002F;
        for (float turn : turns) {
            float aside = width * std::sin(turn);
            float above = height * std::cos(turn) - aside * aside / 0.22F;
            hair.positions.push_back(p + side * aside + out * above);
            Vector3 own = side * std::sin(turn) / width + out * std::cos(turn) / height;
            // Rounder than it is, so that locks look like one head of hair.
            hair.normals.push_back(
                glm::normalize(glm::normalize(own) * rise + out * (2.8F - rise)));
            hair.uv.emplace_back(0.54F + 0.44F * std::sin(turn) * std::max(tip, 0.3F),
                                 share < ends ? glm::mix(0.98F, tips, share / ends)
                                              : tips * (1 - share) / (1 - ends));
        }
    }
    AddGrid(hair, first, form.rings + 1, corners);
}

/// Hair that falls from its roots as one surface. Further down it comes apart into locks, each with a tip of its own.
struct Fall {
    /// The way of its strands: how far across the surface, how far from root to tip, both from 0 to 1, and in the
    /// middle of which lock, which decides where the whole of that goes.
    std::function<Vector3(float, float, float)> at;
    int locks = 12;
    uint32_t rings = 20;
    /// How far the middle of a lock stands out.
    float relief = 0.0028F;
    /// So much of their way locks are one.
    float whole = 0.45F;
    /// Over this share of its way a lock thins out, down to so much of its width; some are shorter by so much.
    float taper = 0.35F;
    float end = 0.12F;
    /// Beside and behind the face it is at least that. There one sees locks from their edge, and a finer point would
    /// be thinner than a pixel.
    float endAside = 0;
    float uneven = 0.08F;
    /// Its strands end sooner towards its sides, by so much of their way, so that it isn't cut off square.
    float round = 0;
    /// So far across, from the face on, locks hang by themselves, and each one thins out to a point.
    float pointed = 0;
    float seed = 0;
    /// Locks are so much wider than their share, so that no gap opens when the mesh gets coarser.
    float overlap = 1.04F;
    /// Where hair is combed up, strands begin at the hairline, over so many metres.
    float begins = 0;
    /// How light roots are, which lie in a parting's shade.
    float rootLight = 0.72F;
    /// Locks are darker than the lightest one by up to that share, their tips lighter than their roots.
    float unevenLight = 0;
    /// Whether any hat hides all of it. Short ends that look out below one would be a row of teeth.
    bool isUnderHats = false;
};

/// Corners across a lock of it.
constexpr uint32_t fallenCorners = 7;
float AcrossAt(uint32_t corner) {
    return std::sin((float(corner) / (fallenCorners - 1) - 0.5F) * pi);
}

/// Where on the texture's height a strand of that length is, so far from its root.
float HeightAt(const Fall& fall, float way, float length) {
    auto part = [way](float from, float to, float a, float b) {
        return glm::mix(a, b, std::clamp((way - from) / std::max(to - from, 0.001F), 0.0F, 1.0F));
    };
    if (fall.begins > 0) {
        return way < fall.begins ? part(0, fall.begins, 0, tips)
                                 : part(fall.begins, length, tips, 0.95F);
    }
    // Darker for a good centimetre from the root on.
    if (way < 0.013F) return part(0, 0.013F, 0.98F, 0.72F);
    // What is cut ends nearly at once.
    const float loose =
        length - std::clamp(0.12F * length, 0.008F, 0.018F) * (1 - 0.75F * fall.end);
    return way < loose ? part(0.013F, loose, 0.72F, tips) : part(loose, length, tips, 0);
}

/// What a lock's corners need besides their places.
void DressFallen(Geometry& hair, const Fall& fall, int number, size_t first,
                 const std::vector<float>& ways) {
    const auto last = uint32_t(ways.size() - 1);
    auto at = [&](uint32_t ring, uint32_t corner) {
        return hair.positions[first + size_t(ring) * fallenCorners + corner];
    };
    for (uint32_t ring = 0; ring <= last; ++ring) {
        // The parting is a fine dark line.
        const float light =
            (fall.begins > 0 ? 1 : glm::mix(fall.rootLight, 1.0F, Smooth(0, 0.010F, ways[ring]))) *
            (1 - fall.unevenLight * (0.5F + 0.5F * Chance(float(number) * 7 + fall.seed)) *
                     glm::mix(1.0F, 0.4F, ways[ring] / ways[last]));
        const auto shade = uint8_t(255 * light);
        const float height = HeightAt(fall, ways[ring], ways[last]);
        for (uint32_t i = 0; i < fallenCorners; ++i) {
            const Vector3 along = at(std::min(ring + 1, last), i) - at(ring > 0 ? ring - 1 : 0, i);
            const Vector3 aside =
                at(ring, std::min(i + 1, fallenCorners - 1)) - at(ring, i > 0 ? i - 1 : 0);
            const Vector3 out = OutAt(at(ring, i));
            Vector3 own = glm::cross(along, aside);
            own = glm::length(own) > 1e-12F ? glm::normalize(own) : out;
            if (glm::dot(own, out) < 0) own = -own;
            hair.normals.push_back(glm::normalize(own + 1.3F * out));
            // There and back, so that strands go on from lock to lock.
            const float side = number % 2 == 0 ? 1.0F : -1.0F;
            hair.uv.emplace_back(0.54F + 0.38F * AcrossAt(i) * side, height);
            hair.colors.push_back({shade, shade, shade, uint8_t(fall.isUnderHats ? 0 : 255)});
        }
    }
}

/// One lock of it, between two places across.
void AddFallen(Geometry& hair, const Fall& fall, int number, float from, float to) {
    const uint32_t corners = fallenCorners;
    const uint32_t rings = fall.rings;
    const float middle = (from + to) / 2;
    const float chance = Chance(float(number) * 5 + fall.seed);
    const float shorter = fall.uneven * (0.5F + 0.5F * chance);
    const bool isPointed = middle < fall.pointed;
    const float aside = std::max(fall.end, fall.endAside);
    const float end = isPointed ? 0.55F : glm::mix(fall.end, aside, Smooth(0.20F, 0.40F, middle));
    const float round = isPointed ? 0.030F : fall.round;
    const size_t first = hair.positions.size();
    hair.colors.resize(first, {255, 255, 255, 255});
    float length = 0;
    std::vector<float> ways;
    for (uint32_t ring = 0; ring <= rings; ++ring) {
        // Rings lie closer at roots and tips.
        const float even = float(ring) / float(rings);
        const float t = glm::mix(even, Smooth(0, 1, even), 0.5F);
        const float apart = Smooth(fall.whole, fall.whole + 0.35F, t);
        const float left = std::clamp((1 - t) / fall.taper, 0.0F, 1.0F);
        const float tip = glm::mix(end, 1.0F, std::pow(std::sin(left * pi / 2), 0.9F));
        const float wide = (to - from) / 2 * tip * (fall.overlap + 0.28F * apart);
        for (uint32_t i = 0; i < corners; ++i) {
            const float x = AcrossAt(i);
            const float sooner = shorter + round * x * x;
            const float share = t * (1 - sooner * Smooth(fall.whole, 1.01F, t));
            Vector3 p = fall.at(middle + wide * x, share, middle);
            const float rise =
                fall.relief * (1 + 0.5F * chance) * Smooth(0.04F, 0.45F, t) * (1 - x * x) * tip;
            // Neighbours lie over and under each other.
            const float layer =
                (number % 2 == 0 ? 0.85F * fall.relief : 0.0F) * apart * (0.4F + 0.6F * tip);
            hair.positions.push_back(p + OutAt(p) * (rise + layer));
        }
        const size_t row = first + size_t(ring) * corners + corners / 2;
        if (ring > 0) length += glm::distance(hair.positions[row], hair.positions[row - corners]);
        ways.push_back(length);
    }
    DressFallen(hair, fall, number, first, ways);
    AddGrid(hair, first, rings + 1, corners);
}

/// Where across a lock begins.
float BorderAt(const Fall& fall, int lock) {
    const bool isEdge = lock == 0 || lock == fall.locks;
    const float aside = isEdge ? 0 : 0.36F * Chance(float(lock) * 3 + fall.seed);
    return (float(lock) + aside) / float(fall.locks);
}

void AddFall(Geometry& hair, const Fall& fall) {
    for (int lock = 0; lock < fall.locks; ++lock)
        AddFallen(hair, fall, lock, BorderAt(fall, lock), BorderAt(fall, lock + 1));
}

/// How far off the skin hair may lie, by how far across it is and where.
using Gap = std::function<float(float, Vector3)>;

/// Free, but for the first strands, which lie on the brow and the temple and fall freely from there.
float BesideTheFace(float across, Vector3 p) {
    // Brows and foreheads can be formed, and some stand out.
    return glm::mix(0.0090F, 0.1200F, Smooth(0, 0.30F, across)) +
           0.012F * Smooth(0.965F, 0.920F, p.y) + 0.060F * Smooth(0.925F, 0.860F, p.y);
}
/// The same below bangs, which lie a little off the brow.
float BesideBangs(float across, Vector3 p) {
    return BesideTheFace(across, p) + 0.0085F + 0.0200F * Smooth(0.950F, 1.005F, p.y);
}

/// Hair that parts over the brow and falls to one side.
struct Parted {
    /// Degrees from the front: the parting, and to where strands fall, the first before the face and the last behind.
    float part = 0;
    float from = 50;
    float to = 180;
    /// How low strands end that fall in that direction.
    std::function<float(float)> low;
    /// Off the skull, and at the tips.
    float off = 0.0105F;
    float tipOff = 0.0060F;
    /// How much of it begins on the parting, and not around the crown.
    float along = 0.45F;
    /// Without a parting: strands come from the crown and go aside over the brow.
    bool sweeps = false;
    /// Where on its way down it has come to its side.
    float aside = 1.95F;
    float wave = 0;
    /// Long hair parts on the shoulders, so many degrees from the front.
    float shoulder = 0;
    Gap gap = BesideTheFace;
};

/// Side is 1 or -1.
std::function<Vector3(float, float, float)> FromParting(const Parted& hair, float side) {
    auto strand = [hair, side](float across, float share, float lock) {
        const float to = side * glm::mix(hair.from, hair.to, across);
        const float along = hair.along > 0 ? std::clamp(across / hair.along, 0.0F, 1.0F) : 1;
        const float root = glm::mix(overBrow + 0.05F, 0.03F, along);
        const float down = glm::mix(root, WayDownTo(hair.low(std::abs(to))), share);
        // Around the crown they begin in the direction in which they fall.
        float begin = to;
        if (hair.along > 0) begin = glm::mix(hair.part, to, Smooth(hair.along * 0.8F, 1, across));
        if (hair.sweeps) begin = glm::mix(hair.part, 0.75F * to, across);
        const float turn = hair.sweeps ? 0.80F : root;
        const float come = std::clamp((down - turn) / (hair.aside - turn), 0.0F, 1.0F);
        float yaw = begin + (to - begin) * (1 - std::pow(1 - come, 1.9F));
        const float rise = std::clamp((down - root) * radii.y / 0.030F, 0.0F, 1.0F);
        const float low = glm::mix(0.0085F, 0.0045F, Smooth(0, 0.15F, across));
        float off = glm::mix(low, hair.off, rise * (2 - rise));
        off = glm::mix(off, hair.tipOff, Smooth(0.60F, 1, share));
        const float wave = hair.wave * Smooth(1.3F, 2.6F, down);
        const float swing = down * 5.2F + 0.4F * std::sin(lock * 11);
        yaw += 3.6F * wave * std::sin(swing);
        off += 0.0060F * wave * std::cos(swing);
        Vector3 p = Outside(yaw, down, off);
        return InToTheNeck(OnTheHead(p, hair.gap(across, p)));
    };
    if (hair.shoulder <= 0) return strand;
    return [hair, strand](float across, float share, float lock) {
        // A lock falls whole before the shoulder or behind it.
        const bool isBehind = glm::mix(hair.from, hair.to, lock) > hair.shoulder;
        return OverTheShoulder(strand(across, share, lock), hair.shoulder, isBehind);
    };
}

void AddParted(Geometry& hair, const Parted& parted, Fall fall) {
    for (float side : {-1.0F, 1.0F}) {
        fall.at = FromParting(parted, side);
        fall.seed += 11;
        AddFall(hair, fall);
    }
}
/// With a shorter layer below, so that nothing shines through between its locks.
void AddLong(Geometry& hair, Parted parted, Fall fall) {
    parted.shoulder = 88;
    AddParted(hair, parted, fall);
    parted.off -= 0.0060F;
    parted.tipOff -= 0.0050F;
    parted.from += 5;
    // The two sides overlap behind.
    parted.to += 12;
    parted.shoulder -= 8;
    parted.gap = [gap = parted.gap](float across, Vector3 p) {
        return std::max(gap(across, p) - 0.0030F, 0.0010F);
    };
    parted.low = [low = parted.low](float yaw) { return low(yaw) + 0.012F; };
    fall.locks = fall.locks / 2 + 1;
    fall.whole = 0.75F;
    fall.overlap = 1.30F;
    fall.taper *= 0.6F;
    fall.end = std::max(0.4F, fall.end);
    fall.seed += 40;
    AddParted(hair, parted, fall);
}

/// How a sheet of hair lies on the head.
struct Sheet {
    /// Off the skull, and off the skin where it ends.
    float off = 0;
    float edge = 0.0025F;
    /// Over so many metres its strands end, at the hairline.
    float fade = 0.006F;
    /// How far above its end it gets thinner, in radians of the skull.
    float thins = 0.35F;
};

/// Where a sheet's column lies on the texture: strands go there and back all around, now farther and now less far. Even
/// ones would be a ribbed cloth.
float StrandAt(uint32_t column, uint32_t columns) {
    auto sideAt = [columns](uint32_t turn) {
        // Where the sheet closes, coarser levels keep all corners: off the texture's dark edge, or they are a line.
        const uint32_t own = turn % (columns / 3);
        const float wild = own == 0 ? 0.0F : 0.13F * Chance(float(own));
        return (turn % 2 == 0 ? 0.34F : 0.74F) + wild;
    };
    return glm::mix(sideAt(column / 3), sideAt(column / 3 + 1), float(column % 3) / 3);
}

/// What lies under the locks, so that no gap shows skin; or all there is, where hair is cut close. Its lower edge may
/// run up and down.
void AddSheet(Geometry& hair, const std::function<float(float)>& to, const Sheet& sheet) {
    constexpr uint32_t columns = 90;
    constexpr uint32_t rows = 14;
    // The last ones are those in which strands end.
    constexpr uint32_t ends = 3;
    constexpr float from = 0.01F;
    auto first = uint32_t(hair.positions.size());
    for (uint32_t row = 0; row <= rows; ++row) {
        for (uint32_t column = 0; column <= columns; ++column) {
            // The last column lies exactly on the first: coarser levels would open any crack between them.
            const float yaw = 360 * float(column % columns) / columns - 180;
            const float end = to(yaw);
            const float fades = end - sheet.fade / radii.y;
            const bool isEnd = row > rows - ends;
            const float share =
                isEnd ? float(row + ends - rows) / ends : float(row) / (rows - ends);
            const float down = isEnd ? glm::mix(fades, end, share) : glm::mix(from, fades, share);
            const float thin = Smooth(end - sheet.thins, end, down);
            const float gap = glm::mix(0.0085F + sheet.off, sheet.edge, thin);
            const Vector3 p =
                OnTheHead(Outside(yaw, down, std::max(sheet.off - 0.006F * thin, -0.004F)), gap);
            hair.positions.push_back(p);
            hair.normals.push_back(OutAt(p));
            const float side = StrandAt(column, columns);
            hair.uv.emplace_back(side, isEnd ? tips * (1 - share) : glm::mix(0.90F, tips, share));
        }
    }
    AddGrid(hair, first, rows + 1, columns + 1);
}

Geometry Empty() {
    Geometry hair;
    hair.parts.resize(1);
    return hair;
}

/// Grows and shrinks a little less than the skull's bone, as the skin does.
BoneWeights OnSkull() {
    return {{uint16_t(BoneNumber("hairAll")), uint16_t(BoneNumber("head")), 0, 0},
            {0.9F, 0.1F, 0, 0}};
}

/// The nape's skin is drawn out between head and chest when the head is bent. This follows it, but for a share that
/// stays with the chest: that much it slides down on the skin.
BoneWeights OnTheNape(Vector3 p, float slides) {
    const BoneWeights skin = WeightsAt(p);
    BoneWeights weights{{uint16_t(BoneNumber("head")), uint16_t(BoneNumber("neck_scale")),
                         uint16_t(BoneNumber("chestUpper_scale")), 0},
                        {0, 0, 0, 0}};
    for (size_t i = 0; i < 4; ++i) {
        for (size_t k : {1U, 2U}) {
            if (skin.bones[i] == weights.bones[k]) weights.weights[k] = skin.weights[i];
        }
    }
    const float left = 1 - weights.weights[1] - weights.weights[2];
    slides = std::min(slides, left);
    weights.weights[0] = left - slides;
    weights.weights[2] += slides;
    return weights;
}

/// Hair that hangs below the ears follows two bones of its own on each chain. Those fall by so many degrees when the
/// head is bent; behind, so many that it comes to lie on the back and not inside.
void Hang(HairStyle& style, const std::vector<Vector3>& chains, float reach, int falls,
          int fallsBehind) {
    auto own = uint16_t(Skeleton().size());
    for (size_t i = 0; i < chains.size(); ++i) {
        const bool isBehind = chains[i].x == 0;
        std::string root = "hair" + std::to_string(i) + "_physics_4_25_12_" +
                           std::to_string(isBehind ? fallsBehind : falls);
        style.loose.push_back({root, "hairAll", chains[i]});
        style.loose.push_back(
            {"hair" + std::to_string(i) + "_end", root, chains[i] - Vector3(0, reach, 0)});
    }
    Geometry& hair = style.geometry;
    hair.weights.assign(hair.positions.size(), OnSkull());
    for (size_t i = 0; i < hair.positions.size(); ++i) {
        Vector3 p = hair.positions[i];
        size_t near = 0;
        size_t next = 0;
        for (size_t k = 1; k < chains.size(); ++k) {
            if (std::abs(chains[k].x - p.x) < std::abs(chains[near].x - p.x)) near = k;
        }
        next = near;
        for (size_t k = 0; k < chains.size(); ++k) {
            bool isBeside = k != near && (next == near || std::abs(chains[k].x - p.x) <
                                                              std::abs(chains[next].x - p.x));
            if (isBeside) next = k;
        }
        float a = std::abs(chains[near].x - p.x);
        float b = std::abs(chains[next].x - p.x);
        float share = next == near ? 1 : 0.5F + 0.5F * Smooth(0, 0.03F, b - a);
        float swing = Smooth(0, 0.045F, chains[near].y - p.y);
        if (swing <= 0) continue;
        float end = Smooth(reach * 0.6F, reach * 1.6F, chains[near].y - p.y);
        BoneWeights& weights = hair.weights[i];
        weights.bones = {weights.bones[0], uint16_t(own + near * 2), uint16_t(own + near * 2 + 1),
                         uint16_t(own + next * 2)};
        weights.weights = {1 - swing, swing * share * (1 - end), swing * share * end,
                           swing * (1 - share)};
    }
}

/// What lies on the shoulders moves with them, as cloth does.
void LieOnShoulders(Geometry& hair) {
    for (size_t i = 0; i < hair.positions.size(); ++i) {
        const Vector3& p = hair.positions[i];
        if (p.y > 0.805F) continue;
        // Behind, it slides over the back when the head is bent.
        const float share = 0.85F * Smooth(0.805F, 0.770F, p.y) *
                            Smooth(0.035F, 0.010F, CoatAt(p)) * Smooth(-0.060F, -0.025F, p.z);
        // But not with an arm that is raised.
        const Vector3 beside(std::clamp(p.x, -0.078F, 0.078F), p.y, p.z);
        hair.weights[i] = cloth::Mixed(hair.weights[i], cloth::SkinWeights(beside, true), share);
    }
}

/// Something small between the locks, much darker than they are unless `light` says otherwise.
void AddSolid(Geometry& hair, const Field& solid, Vector3 at, float reach, float cell,
              float light = 0.05F) {
    Surface surface = SkinOf(solid, at - reach, at + reach, cell);
    std::vector<Vector3> normals = NormalsOf(solid, surface.points);
    auto first = uint32_t(hair.positions.size());
    for (size_t i = 0; i < surface.points.size(); ++i) {
        hair.positions.push_back(surface.points[i]);
        hair.normals.push_back(normals[i]);
        hair.uv.emplace_back(0.03F, light);
    }
    for (uint32_t corner : surface.triangles) hair.parts[0].push_back(first + corner);
}

// --- The styles ------------------------------------------------------------------------------------

/// Bangs that fall so far to each side, and so low.
void AddFringe(Geometry& hair, float side, const std::function<float(float)>& low, const Gap& gap) {
    Fall fall{.locks = 17,
              .rings = 18,
              .relief = 0.0016F,
              .whole = 0.65F,
              .taper = 0.16F,
              .end = 0.76F,
              .uneven = 0.006F,
              .round = 0.008F,
              .seed = 3,
              .isUnderHats = true};
    fall.at = FromParting(
        {.from = -side, .to = side, .low = low, .off = 0.0095F, .along = 0, .gap = gap}, 1);
    AddFall(hair, fall);
}
/// At their sides they come out of the hair behind.
float OutOfCombed(float across, Vector3 p) {
    const float edge = Smooth(0, 0.16F, std::min(across, 1 - across));
    return glm::mix(0.0030F, 0.0200F - 0.0080F * Smooth(0.975F, 0.930F, p.y), edge);
}

/// Where hair begins: a soft arch over the brow.
float BrowLineAt(float side) { return overBrow + 0.20F * Smooth(4, 48, side); }

/// A cap whose edge leaves the face free and runs down to the neck behind the ears.
void AddCap(Geometry& hair, float neck) {
    float low = WayDownTo(neck);
    AddSheet(hair,
             [low](float yaw) {
                 float side = std::abs(yaw);
                 return glm::mix(overBrow - 0.04F + 0.24F * Smooth(6, 48, side), low,
                                 Smooth(58, 84, side));
             },
             {});
}

/// Where hair begins: over the brow, down before the ear, up around it and down to the neck.
float HairlineAt(float yaw, float neck) {
    float side = std::abs(std::remainder(yaw, 360.0F));
    float edge = glm::mix(BrowLineAt(side), WayDownTo(0.910F), Smooth(46, 74, side));
    edge = glm::mix(edge, WayDownTo(0.938F), Smooth(80, 92, side));
    // Behind the ear it runs down, and in to the neck.
    return glm::mix(edge, WayDownTo(neck + 0.016F * Smooth(176, 118, side)), Smooth(94, 126, side));
}

/// Cut close behind and at the sides, where it fades out on the skin.
void AddClipped(Geometry& hair, float thick, uint8_t light = 255) {
    AddSheet(hair, [](float yaw) { return HairlineAt(yaw, 0.860F); },
             {.off = thick, .edge = 0.0008F, .fade = 0.013F, .thins = 0.75F});
    hair.colors.assign(hair.positions.size(), {light, light, light, 255});
}

HairStyle Bob() {
    HairStyle style{"HAR_00", Empty(), true};
    Geometry& hair = style.geometry;
    AddCap(hair, 0.850F);
    // Turned in at the neck, and a little longer in front.
    AddParted(hair,
              {.part = 12,
               .low =
                   [](float yaw) {
                       // Its corner beside the face is round.
                       return glm::mix(0.815F, 0.821F, Smooth(50, 130, yaw)) +
                              0.010F * std::pow(Smooth(68, 50, yaw), 2.0F);
                   },
               .tipOff = -0.006F},
              {.locks = 13,
               .whole = 0.72F,
               .taper = 0.14F,
               .end = 0.80F,
               .uneven = 0.006F,
               .round = 0.010F,
               .overlap = 1.12F});
    Hang(style, {{-0.075F, 0.876F, 0.015F}, {0, 0.872F, -0.100F}, {0.075F, 0.876F, 0.015F}}, 0.060F,
         18, 24);
    return style;
}

/// Towards the parting on the shoulder, what falls before it is shorter: an arm or a turned head would bend its ends.
float BesideTheArm(float yaw, float from, float to) {
    return 0.036F * Smooth(from, 85, yaw) * Smooth(to, 90, yaw);
}

HairStyle Long() {
    HairStyle style{"HAR_01", Empty(), true};
    Geometry& hair = style.geometry;
    AddCap(hair, 0.850F);
    AddLong(hair,
            {.from = 50,
             .low =
                 [](float yaw) {
                     // Shorter beside the face.
                     return glm::mix(0.708F, 0.646F, Smooth(75, 165, yaw)) +
                            0.012F * Smooth(75, 50, yaw) + BesideTheArm(yaw, 60, 104);
                 },
             .off = 0.0095F,
             .along = 0,
             .wave = 0.4F,
             .gap = BesideBangs},
            {.locks = 15,
             .rings = 28,
             .whole = 0.68F,
             .taper = 0.14F,
             .end = 0.84F,
             .uneven = 0.010F,
             .round = 0.006F,
             .pointed = 0.30F,
             .overlap = 1.10F});
    AddFringe(
        hair, 50, [](float yaw) { return 0.970F + 0.006F * Smooth(36, 50, yaw); },
        [](float, Vector3 p) { return BesideBangs(0, p) - 0.0105F * Smooth(1.005F, 0.968F, p.y); });
    Hang(style, {{-0.075F, 0.850F, -0.060F}, {0, 0.850F, -0.105F}, {0.075F, 0.850F, -0.060F}},
         0.080F, 36, 26);
    LieOnShoulders(hair);
    return style;
}

/// A point on the skull, as a share of its radii.
Vector3 OnSkullAt(float yaw, float down) { return (Outside(yaw, down, 0) - middle) / radii; }

/// Hair that is combed to a knot from all along a line, as one soft surface with strands and grooves.
void AddCombed(Geometry& hair, Vector3 toKnot, const std::function<Vector3(float)>& rootAt,
               Fall fall, bool coversEars) {
    fall.at = [=](float across, float share, float) {
        const Vector3 way = glm::normalize(glm::mix(rootAt(across), toKnot, share));
        // Flat at the hairline and at the knot.
        const float off = 0.0035F + 0.0060F * std::sin(std::min(share, 1.0F) * 2.6F);
        Vector3 p = middle + way * (radii + off);
        if (fall.begins > 0) p = OnTheHead(p, glm::mix(0.0004F, 0.0200F, Smooth(0, 0.30F, share)));
        if (!coversEars) return p;
        // The first strands frame the face.
        p = OnTheHead(p, glm::mix(0.0085F, 0.0240F, Smooth(0, 0.22F, across)));
        float ear = glm::distance(Vector3(std::abs(p.x), p.y, p.z), {0.100F, 0.908F, -0.008F});
        return p + way * (0.0130F * Smooth(0.040F, 0.010F, ear));
    };
    fall.whole = 1;
    fall.end = 1;
    fall.uneven = 0;
    AddFall(hair, fall);
}

/// Where hair begins that is combed up: above the ears.
float CombedLineAt(float yaw, float neck) {
    const float side = std::abs(std::remainder(yaw, 360.0F));
    const float ears = glm::mix(BrowLineAt(side), WayDownTo(0.944F), Smooth(36, 86, side));
    return glm::mix(ears, WayDownTo(neck + 0.016F * Smooth(176, 118, side)), Smooth(94, 126, side));
}

/// In so many locks it is combed up all around the head.
constexpr int combedLocks = 26;

/// Combed to a knot from all around the head.
void AddCombedBack(Geometry& hair, float neck, Vector3 toKnot) {
    // Below it lies more, which is seen when the tail lifts.
    AddSheet(hair,
             [neck](float yaw) {
                 const float behind = Smooth(94, 130, std::abs(yaw));
                 return CombedLineAt(yaw, neck) - 0.10F - 0.12F * behind;
             },
             {.off = -0.0045F, .edge = 0.0008F});
    AddCombed(
        hair, toKnot,
        [neck](float around) {
            const float yaw = around * 360 - 180;
            const Vector3 root = OnSkullAt(yaw, CombedLineAt(yaw, neck));
            // Behind, hair begins where the skull already goes in to the neck.
            const float in = root.y < 0 ? std::sqrt(std::max(1 - root.y * root.y, 0.05F)) : 1.0F;
            return root * Vector3(in, 1, in);
        },
        {.locks = combedLocks, .rings = 16, .relief = 0.0018F, .overlap = 1.10F, .begins = 0.0065F},
        false);
}

HairStyle Ponytail() {
    HairStyle style{.name = "HAR_02", .geometry = Empty(), .isCombedUp = true};
    Geometry& hair = style.geometry;
    const Vector3 toKnot = glm::normalize(Vector3(0, 0.42F, -1));
    const Vector3 knot = middle + toKnot * radii * 1.06F;
    AddCombedBack(hair, 0.862F, toKnot);
    // A band holds the tail.
    Vector3 hole = knot + toKnot * 0.006F;
    AddSolid(
        hair,
        [=](Vector3 p) {
            Vector3 gap = p - hole;
            float along = glm::dot(gap, toKnot);
            float around = glm::length(gap - toKnot * along);
            return std::max(around - 0.0185F, std::abs(along) - 0.0050F) - 0.0020F;
        },
        hole, 0.026F, 0.0048F);
    AddSolid(
        hair, [=](Vector3 p) { return field::Ball(p, hole, 0.0175F); }, hole, 0.022F, 0.0045F,
        0.55F);
    // The tail. Its locks stay broad and come together, so that it ends as one brush.
    style.tail = hair.positions.size();
    for (int i = 0; i < 9; ++i) {
        float turn = float(i) * 2.4F;
        float spread = i == 0 ? 0 : 0.020F;
        Vector3 aside(std::cos(turn) * spread, 0, std::sin(turn) * spread * 0.7F);
        const float length = 1 - 0.025F * float(i % 3);
        auto path = [&, aside, length](float share) {
            float t = length * std::clamp(share, 0.0F, 1.0F);
            Vector3 p = knot + Vector3(0, 0.018F * std::sin(t * 2.6F) - 0.235F * t * t,
                                       -0.060F * std::sin(std::min(t * 1.9F, 1.57F)));
            return p + aside * std::sin(std::min(t * 3, 1.0F) * pi / 2) * (1 - 0.7F * t * t) +
                   Vector3(0, (length * share - t) * 0.2F, 0);
        };
        const Form form{
            .width = 0.0220F, .thick = 0.0130F, .root = 0.45F, .taper = 0.45F, .end = 0.42F};
        AddLock(hair, path, form, [&, aside](Vector3 p) {
            Vector3 out = aside + Vector3(0, 0, -0.012F);
            return glm::normalize(out + (p - knot) * 0.02F);
        });
    }
    style.tailEnd = hair.positions.size();
    // Bangs that show the brows and frame the face.
    AddParted(hair,
              {.from = 47,
               .to = 66,
               .low = [](float yaw) { return glm::mix(0.912F, 0.868F, Smooth(47, 64, yaw)); },
               .off = 0.0095F,
               .along = 0,
               .sweeps = true,
               .gap =
                   [](float across, Vector3 p) {
                       const float brow = glm::mix(0.0200F, 0.0040F, Smooth(1.036F, 1.010F, p.y));
                       const float gap = glm::mix(brow, 0.0200F, Smooth(0, 0.25F, across));
                       return glm::mix(gap, 0.0045F, Smooth(0.70F, 1, across));
                   }},
              {.locks = 6,
               .rings = 18,
               .relief = 0.0018F,
               .whole = 0.70F,
               .taper = 0.30F,
               .end = 0.3F,
               .uneven = 0.10F,
               .isUnderHats = false});
    Hang(style, {knot + Vector3(0, -0.002F, -0.020F)}, 0.090F, 100, 40);
    // Only the tail swings.
    for (size_t i = 0; i < hair.positions.size(); ++i) {
        if (hair.positions[i].z > knot.z - 0.004F) hair.weights[i] = OnSkull();
    }
    return style;
}

/// A curl: round, and a little longer the way it hangs.
struct Curl {
    Vector3 middle;
    Vector3 out;
    Vector3 fall;
    float radius;
    /// How far a point is from its middle, as a share of its size.
    float Reach(Vector3 p) const {
        const Vector3 gap = (p - middle) / radius;
        const float along = glm::dot(gap, fall);
        return std::sqrt(std::max(glm::dot(gap, gap) - 0.36F * along * along, 0.0F));
    }
};

/// Where a point of the curls' mass lies on the texture, whose strands bend along the nearest curl.
Vector2 OnCurl(const std::vector<Curl>& curls, Vector3 p) {
    const Curl* nearest = &curls[0];
    for (const Curl& curl : curls) {
        if (curl.Reach(p) < nearest->Reach(p)) nearest = &curl;
    }
    const Vector3 gap = (p - nearest->middle) / nearest->radius;
    const Vector3 aside = glm::cross(nearest->out, nearest->fall);
    const float down = glm::dot(gap, nearest->fall);
    // Each is a lock that bends to its side.
    const float across = glm::dot(gap, aside) + 0.55F * down * down - 0.20F;
    return {std::clamp(0.54F + 0.34F * across, 0.10F, 0.98F), 0.45F + 0.10F * down};
}

/// How far a point lies below the hairline; what `Outside` does, the other way round.
float BelowHairline(Vector3 p, float neck) {
    Vector3 way = (p - middle) / radii;
    float front = way.z + 0.42F * std::max(way.y, 0.0F);
    float down = way.y > 0 ? std::atan2(std::hypot(way.x, front), way.y) : pi / 2 - way.y;
    return (down - HairlineAt(std::atan2(way.x, front) * 180 / pi, neck)) * radii.y;
}

/// As one soft mass, darker between the curls.
void AddCurls(Geometry& hair, const std::vector<Curl>& curls) {
    auto solid = [&curls](Vector3 p) {
        // Along the face it ends behind the first curls. Higher up, a bowed head would show skin between both.
        const float edge = BelowHairline(p, 0.862F) + 0.0070F;
        // Thinner towards the hairline.
        const float deep = glm::mix(0.0060F, 0.0185F, Smooth(0, -0.022F, edge));
        float least = field::Cut(FaceAt(p) - deep, -edge, 0.012F);
        for (const Curl& curl : curls) {
            const float far = glm::distance(p, curl.middle) - 1.3F * curl.radius;
            // Too far away to count.
            if (far > 0.020F) {
                least = std::min(least, far);
                continue;
            }
            least = field::Join(least, (curl.Reach(p) - 1) * curl.radius, 0.0025F);
        }
        return least;
    };
    // Even triangles: larger ones, where the form allows them, would give curls corners against what is behind.
    const Surface mass = SkinOf(solid, middle - Vector3(0.160F), middle + Vector3(0.160F), 0.0044F);
    std::vector<Vector3> normals = NormalsOf(solid, mass.points);
    auto first = uint32_t(hair.positions.size());
    hair.colors.resize(first + mass.points.size(), {255, 255, 255, 255});
    for (size_t i = 0; i < mass.points.size(); ++i) {
        const Vector3& p = mass.points[i];
        Vector3 out = OutAt(p);
        hair.positions.push_back(p);
        // Light lies on the whole head of hair more than on each curl.
        hair.normals.push_back(glm::normalize(normals[i] + 1.3F * out));
        float deep = Smooth(0.3F, -0.6F, glm::dot(normals[i], out)) +
                     Smooth(0.004F, 0.0F, solid(p + out * 0.005F));
        hair.uv.push_back(OnCurl(curls, p));
        const float light = std::clamp(1 - 0.25F * deep, 0.3F, 1.0F);
        std::fill_n(&hair.colors[first + i].r, 3, uint8_t(255 * light));
    }
    for (size_t i = 0; i < mass.triangles.size(); i += 3) {
        const uint32_t* corners = &mass.triangles[i];
        // Its underside lies inside the head.
        if (FaceAt(mass.points[corners[0]]) < -0.0050F) continue;
        for (int k = 0; k < 3; ++k) hair.parts[0].push_back(first + corners[k]);
    }
}

HairStyle Curls() {
    HairStyle style{"HAR_03", Empty()};
    Geometry& hair = style.geometry;
    std::vector<Curl> curls;
    // What lies below ends under the curls, in their shade, and fades out on the neck.
    AddSheet(hair,
             [](float yaw) {
                 const float ahead = Smooth(110, 60, std::abs(yaw));
                 return HairlineAt(yaw, 0.860F) - 0.07F * ahead;
             },
             {.off = -0.0040F, .edge = 0.0008F, .fade = 0.013F, .thins = 0.75F});
    hair.colors.assign(hair.positions.size(), {185, 185, 185, 255});
    // How low they lie: they leave the ears free.
    auto lowest = [](float yaw) {
        return HairlineAt(yaw, 0.872F) - 0.035F -
               0.10F * Smooth(30, 12, std::abs(std::abs(yaw) - 92));
    };
    auto add = [&](float yaw, float down, float chance) {
        const float inside = Smooth(0, 0.55F, lowest(yaw) - down);
        const float radius = glm::mix(0.0088F, 0.0145F, inside) *
                             (1 + 0.25F * Chance(chance * 3) * std::max(inside, 0.5F));
        // Behind they lie closer, so that they stay below a cap's edge.
        const float behind = Smooth(100, 140, std::abs(yaw)) * Smooth(1.1F, 1.5F, down);
        const float off =
            glm::mix(0.0070F, 0.0120F, inside) + 0.004F * Chance(chance) * inside - 0.004F * behind;
        // Behind they follow the head in to the neck.
        auto at = [yaw, off](float way) { return OnTheHead(Outside(yaw, way, off), off + 0.006F); };
        const Vector3 root = at(down);
        const bool isFree = std::ranges::all_of(curls, [root, radius](const Curl& other) {
            return glm::distance(other.middle, root) > 0.64F * (other.radius + radius);
        });
        if (!isFree) return;
        const Vector3 out = OutAt(root);
        // No two hang alike.
        const Vector3 straight = glm::normalize(at(down + 0.1F) - root);
        const Vector3 fall = engine::AngleAxis(48 * Chance(chance * 11), out) * straight;
        curls.push_back({root, out, fall, radius});
    };
    // First small ones all along the face, close but in no row.
    Vector3 last(0);
    for (int i = 0; i <= 400; ++i) {
        const float yaw = float(i) * 0.5F - 100;
        const float chance = 0.5F + 0.5F * Chance(float(curls.size()) * 7);
        const float down = lowest(yaw) - 0.010F - 0.060F * chance;
        const Vector3 here = Outside(yaw, lowest(yaw), 0);
        if (glm::distance(here, last) < 0.0130F + 0.0050F * chance) continue;
        add(yaw, down, float(curls.size()));
        last = here;
    }
    // Then large ones on the crown, smaller ones towards the hairline, in no order.
    constexpr int count = 1400;
    for (int i = 0; i < count; ++i) {
        const float yaw = std::remainder(float(i) * 137.508F, 360.0F);
        const float down = std::acos(1 - 2 * std::fmod(float(i) * 0.754877F, 1.0F) * 0.87F);
        if (down <= lowest(yaw)) add(yaw, down, float(i));
    }
    AddCurls(hair, curls);
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

HairStyle Short() {
    HairStyle style{"HAR_04", Empty()};
    Geometry& hair = style.geometry;
    AddClipped(hair, 0.0015F);
    // The top parts at one side and falls over the brow.
    auto sides = [](float yaw) { return glm::mix(0.945F, 0.882F, Smooth(92, 135, yaw)); };
    Parted top{.part = -26, .off = 0.0100F, .tipOff = 0.0035F, .aside = 1.5F};
    top.gap = [](float, Vector3 p) {
        // It falls freely over the brow, and lies flat everywhere else.
        const float aside =
            std::max(Smooth(0.075F, 0.035F, p.z), Smooth(0.050F, 0.078F, std::abs(p.x)));
        const float lies = Smooth(0.985F, 0.930F, p.y) * aside;
        // Behind, above what is cut short there.
        return glm::mix(0.0175F, 0.0050F + 0.0050F * Smooth(-0.01F, -0.05F, p.z), lies);
    };
    Fall fall{.locks = 16,
              .rings = 16,
              .relief = 0.0022F,
              .whole = 0.5F,
              .taper = 0.60F,
              .end = 0.05F,
              .endAside = 0.26F,
              .uneven = 0.20F,
              .isUnderHats = true};
    top.from = 2;
    top.low = [sides](float yaw) {
        return glm::mix(glm::mix(0.978F, 0.930F, Smooth(0, 76, yaw)), sides(yaw),
                        Smooth(76, 96, yaw));
    };
    fall.at = FromParting(top, 1);
    AddFall(hair, fall);
    top.from = 46;
    top.low = [sides](float yaw) {
        return glm::mix(glm::mix(0.972F, 0.930F, Smooth(42, 76, yaw)), sides(yaw),
                        Smooth(76, 96, yaw));
    };
    fall.at = FromParting(top, -1);
    fall.locks = 11;
    fall.seed = 20;
    AddFall(hair, fall);
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

/// Short sides, the top combed up and back.
HairStyle Quiff() {
    HairStyle style{"HAR_05", Empty()};
    Geometry& hair = style.geometry;
    // In light colours it would be a bathing cap if all of it was as light.
    AddClipped(hair, 0, 175);
    auto at = [](float across, float share, float) {
        const float yaw = (across * 2 - 1) * 60;
        const float side = std::abs(yaw) / 60;
        const Vector3 root = OnSkullAt(yaw, HairlineAt(yaw * 0.82F, 0.876F) - 0.03F);
        // Over the skull, and to one side.
        const Vector3 tip =
            OnSkullAt(std::copysign(180, yaw) - 0.80F * yaw + 24, 0.85F + 0.30F * side);
        const float t = std::clamp(share, 0.0F, 1.0F);
        // It rises softly and unevenly from the brow, and lies flat where it meets the sides.
        const float rise =
            std::pow(std::sin(std::pow(t, 0.66F) * pi), 1.3F) * Smooth(0.82F, 0.40F, t);
        const float lift =
            (0.0190F + 0.0030F * std::sin(across * 23)) * (1 - Smooth(0.15F, 1, side)) * rise;
        const Vector3 p =
            middle + glm::normalize(glm::mix(root, tip, share)) * (radii + 0.0040F + lift);
        // As thick as what is cut short beside it.
        const float beside = glm::mix(0.0035F, 0.0095F, Smooth(0, 0.5F, t));
        const float flat = glm::mix(0.0120F, beside, Smooth(0.60F, 1, std::max(side, t)));
        return OnTheHead(p, glm::mix(0.0010F, flat, Smooth(0, 0.16F, t)) + 1.25F * lift);
    };
    AddFall(hair, {.at = at,
                   .locks = 19,
                   .rings = 22,
                   .relief = 0.0034F,
                   .whole = 0.76F,
                   .taper = 0.24F,
                   .end = 0.3F,
                   .uneven = 0.12F,
                   .seed = 5,
                   .overlap = 1.15F,
                   .unevenLight = 0.30F});
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

/// Cropped all over, in short tips that fall towards the brow.
HairStyle Crop() {
    HairStyle style{"HAR_06", Empty()};
    Geometry& hair = style.geometry;
    AddClipped(hair, 0.0042F, 175);
    constexpr int layers = 4;
    for (int layer = 0; layer < layers; ++layer) {
        // Each layer ends above the one below.
        const float high = float(layer) / (layers - 1);
        auto at = [high](float across, float share, float) {
            // They lie around the crown like a shell's lines.
            const float yaw = across * 360 - 180 + 34 * share;
            const float side = std::abs(std::remainder(across * 360 - 146, 360.0F));
            const float end = glm::mix(glm::mix(overBrow + 0.01F, 1.20F, Smooth(36, 70, side)),
                                       1.95F, Smooth(90, 130, side)) -
                              glm::mix(0.62F, 1.10F, Smooth(80, 130, side)) * high;
            const float down = glm::mix(0.02F, end, share);
            const Vector3 p = Outside(yaw, down, 0.0110F);
            // Thin where hair begins. Tips dive into the layer below.
            const float near = Smooth(-0.045F, 0, BelowHairline(p, 0.860F));
            const float layer = 0.0015F + 0.0024F * high - 0.0045F * Smooth(0.50F, 1, share);
            // Tufts, which are all that a small black head shows against what is behind.
            const float turn = yaw * pi / 180;
            const float tuft = std::sin(7 * turn + 5.0F * down + 2 * std::sin(3 * turn)) *
                               std::sin(6.5F * down - 2 * turn + 1.3F * std::sin(4 * turn));
            const float stands = 0.0045F * tuft * Smooth(0.10F, 0.40F, down) * (1 - near) *
                                 Smooth(0.95F, 0.65F, share);
            return OnTheHead(p, glm::mix(0.0128F, 0.0024F, near) + layer + stands);
        };
        AddFall(hair, {.at = at,
                       .locks = 28 - 4 * layer,
                       .rings = 12,
                       .relief = 0.0026F,
                       .whole = 0.30F,
                       .taper = 0.40F,
                       .uneven = 0.20F,
                       .seed = float(layer) * 9,
                       .overlap = 1.25F,
                       .rootLight = 0.80F,
                       .unevenLight = 0.24F,
                       .isUnderHats = true});
    }
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

/// Long and wavy, with a parting.
HairStyle Waves() {
    HairStyle style{"HAR_07", Empty(), true};
    Geometry& hair = style.geometry;
    AddCap(hair, 0.850F);
    AddLong(hair,
            {.part = -10,
             .low =
                 [](float yaw) {
                     return glm::mix(0.714F, 0.676F, Smooth(75, 165, yaw)) +
                            BesideTheArm(yaw, 66, 104);
                 },
             .wave = 1},
            {.locks = 13,
             .rings = 38,
             .whole = 0.66F,
             .taper = 0.14F,
             .end = 0.82F,
             .uneven = 0.010F,
             .round = 0.006F,
             .pointed = 0.48F,
             .overlap = 1.15F});
    Hang(style, {{-0.075F, 0.850F, -0.060F}, {0, 0.850F, -0.105F}, {0.075F, 0.850F, -0.060F}},
         0.070F, 40, 28);
    LieOnShoulders(hair);
    return style;
}

/// Combed up into a knot, with a few strands left out.
HairStyle Bun() {
    HairStyle style{.name = "HAR_08", .geometry = Empty(), .isCombedUp = true};
    Geometry& hair = style.geometry;
    const Vector3 toKnot = glm::normalize(Vector3(0, 0.86F, -0.52F));
    const Vector3 knot = middle + toKnot * (radii + 0.020F);
    AddCombedBack(hair, 0.862F, toKnot);
    // The knot is wound of locks.
    const Vector3 side(1, 0, 0);
    const Vector3 ahead = glm::cross(side, toKnot);
    AddSolid(
        hair, [=](Vector3 p) { return field::Ball(p, knot, 0.0290F); }, knot, 0.034F, 0.0060F,
        0.60F);
    for (int i = 0; i < 9; ++i) {
        float begin = float(i) * 2.4F;
        float high = 0.0240F * (float(i) / 4 - 1);
        auto path = [=](float share) {
            float turn = begin + share * 4.2F;
            float up = high + 0.010F * std::sin(share * pi * 2 + begin);
            float around = std::sqrt(std::max(0.0330F * 0.0330F - up * up * 0.9F, 1e-5F));
            return knot + (side * std::cos(turn) + ahead * std::sin(turn)) * around + toKnot * up;
        };
        AddLock(hair, path,
                {.width = 0.0120F, .thick = 0.0060F, .root = 0.3F, .taper = 0.3F, .rings = 16},
                [=](Vector3 p) { return glm::normalize(p - knot); });
    }
    AddFringe(
        hair, 58, [](float yaw) { return glm::mix(0.974F, 0.936F, Smooth(24, 60, std::abs(yaw))); },
        OutOfCombed);
    // Before each ear it goes on and narrows down to a tip there.
    Parted temples{.from = 52,
                   .to = 83,
                   .low = [](float yaw) { return glm::mix(0.948F, 0.893F, Smooth(46, 84, yaw)); },
                   .off = 0.0050F,
                   .along = 0,
                   .gap =
                       [](float across, Vector3) {
                           const float edge = Smooth(0, 0.30F, std::min(across, 1 - across));
                           return glm::mix(0.0015F, 0.0060F, edge);
                       }};
    Fall fall{.locks = 4,
              .rings = 18,
              .relief = 0.0010F,
              .whole = 0.90F,
              .taper = 0.12F,
              .end = 1,
              .uneven = 0,
              .isUnderHats = true};
    AddParted(hair, temples, fall);
    // Below a hat only a narrow one is seen, which lies under it.
    temples.from = 66;
    temples.low = [](float yaw) { return glm::mix(0.960F, 0.893F, Smooth(60, 84, yaw)); };
    temples.gap = [](float across, Vector3) {
        return glm::mix(0.0015F, 0.0035F, Smooth(0, 0.30F, std::min(across, 1 - across)));
    };
    fall.isUnderHats = false;
    AddParted(hair, temples, fall);
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

/// A strand that is seen from all sides. It thins out a little.
void AddRope(Geometry& hair, const Path& path, float radius) {
    constexpr uint32_t rings = 72;
    constexpr uint32_t corners = 9;
    const size_t first = hair.positions.size();
    for (uint32_t ring = 0; ring <= rings; ++ring) {
        const float share = float(ring) / rings;
        const Vector3 p = path(share);
        const Vector3 along = glm::normalize(path(share + 0.005F) - path(share - 0.005F));
        const Vector3 side = glm::normalize(glm::cross(along, Vector3(0, 0, 1)));
        const Vector3 out = glm::cross(side, along);
        const float thick = radius * (1 - 0.30F * share);
        for (uint32_t i = 0; i < corners; ++i) {
            // It closes exactly, so that coarser levels don't open it.
            const float turn = float(i % (corners - 1)) / (corners - 1) * 2 * pi;
            const Vector3 own = side * std::sin(turn) + out * std::cos(turn);
            hair.positions.push_back(p + own * thick);
            hair.normals.push_back(own);
            hair.uv.emplace_back(0.54F + 0.40F * std::cos(turn), glm::mix(0.70F, 0.20F, share));
        }
    }
    AddGrid(hair, first, rings + 1, corners);
}

/// The way of a plait from where it is knotted: down beside the face, and over the collarbone in to the chest. There it
/// lies between the arms, wherever these go.
Vector3 PlaitAt(Vector3 knot, float share) {
    const float t = std::clamp(share, 0.0F, 1.0F);
    const float side = std::copysign(1.0F, knot.x);
    Vector3 p = knot + Vector3(side * 0.010F * std::sin(t * 2), -0.160F * share,
                               0.055F * Smooth(0, 0.6F, t));
    p.x = glm::mix(p.x, side * 0.044F, Smooth(0.830F, 0.735F, p.y));
    return OnTheChest(p, 0.020F);
}

/// Two plaits before the shoulders.
HairStyle Plaits() {
    HairStyle style{"HAR_09", Empty()};
    Geometry& hair = style.geometry;
    AddSheet(hair, [](float yaw) { return HairlineAt(yaw, 0.862F) - 0.04F; },
             {.off = -0.0045F, .edge = 0.0008F});
    for (float each : {-1.0F, 1.0F}) {
        const Vector3 toKnot = glm::normalize(Vector3(each * 0.845F, -0.80F, -0.36F));
        // Hair gathers towards it, and the plait begins inside of that.
        const Vector3 knot = middle + toKnot * (radii + 0.004F);
        // Each half of the head is combed to its side, from the parting and, below, from the neck.
        AddCombed(
            hair, toKnot,
            [each](float across) {
                auto part = [across](float from, float to, float a, float b) {
                    return glm::mix(a, b, std::clamp((across - from) / (to - from), 0.0F, 1.0F));
                };
                const float edge = HairlineAt(180, 0.862F);
                if (across < 0.40F) return OnSkullAt(0, part(0, 0.40F, overBrow + 0.05F, 0.02F));
                if (across < 0.80F)
                    return OnSkullAt(each * 179.9F, part(0.40F, 0.80F, 0.02F, edge));
                return OnSkullAt(each * part(0.80F, 1, 179.9F, 126), edge);
            },
            {.locks = 15, .rings = 26, .relief = 0.0022F}, true);
        for (int i = 0; i < 3; ++i) {
            auto path = [=](float share) {
                float t = std::clamp(share, 0.0F, 1.0F);
                float turn = share * 4.2F * 2 * pi + float(i) * 2 * pi / 3;
                float thin = 1 - 0.35F * t;
                return PlaitAt(knot, share) +
                       Vector3(std::cos(turn) * 0.0095F, 0, std::sin(turn * 2) * 0.0045F) * thin;
            };
            AddRope(hair, path, 0.0088F);
        }
        for (float share : {0.02F, 0.98F}) {
            const Vector3 at = PlaitAt(knot, share);
            AddSolid(
                hair, [at](Vector3 p) { return Egg(p, at, {0.0135F, 0.0050F, 0.0125F}); }, at,
                0.016F, 0.0034F);
        }
        // A tuft ends it.
        const Vector3 end = PlaitAt(knot, 0.99F);
        for (float turn : {0.0F, 2.1F, 4.2F}) {
            const Vector3 out(std::cos(turn), 0, std::sin(turn));
            AddLock(
                hair,
                [=](float share) {
                    return OnTheChest(
                        end + out * (0.0035F + 0.004F * share) - Vector3(0, 0.036F * share, 0),
                        0.0215F);
                },
                {.width = 0.0105F, .thick = 0.0060F, .root = 0.7F, .taper = 0.7F, .rings = 8},
                [out](Vector3) { return out; });
        }
    }
    Hang(style, {{-0.080F, 0.868F, -0.040F}, {0.080F, 0.868F, -0.040F}}, 0.080F, 50, 50);
    // They lie on the chest, and stay there when the head bows.
    const auto chest = uint16_t(BoneNumber("chestUpper_scale"));
    for (size_t i = 0; i < hair.positions.size(); ++i) {
        const float share = 0.85F * Smooth(0.840F, 0.720F, hair.positions[i].y);
        if (share <= 0) continue;
        for (float& weight : hair.weights[i].weights) weight *= 1 - share;
        hair.weights[i].bones[3] = chest;
        hair.weights[i].weights[3] = share;
    }
    return style;
}

/// Hair below the hairline, down to the neck. Who stands upright has it just inside the skin; when the head is bent
/// forward, it slides out and covers the nape, which one sees only then.
struct Nape {
    Vector3 at;
    BoneWeights weights;
};
/// So many degrees from the middle, and so far down.
constexpr float napeSide = 80;
Nape NapeAt(float aside, float share) {
    // Where other hair lies over it, it needn't hide.
    const float deep = glm::mix(0.0008F, 0.0036F, Smooth(0.40F, 0.70F, share)) +
                       0.0016F * Smooth(0.80F, 1, share) + 0.0040F * Smooth(0.25F, 0, share);
    const float far = std::min(std::abs(aside), napeSide);
    // It begins under the hair above, and ends behind the ears.
    const float from = HairlineAt(180 + aside, 0.860F) - 0.036F / radii.y;
    const float to =
        glm::mix(WayDownTo(0.849F), from + 0.032F / radii.y, Smooth(60, napeSide, far));
    Vector3 p = Outside(180 + aside, glm::mix(from, to, share), 0);
    for (int round = 0; round < 4; ++round) p = OnTheHead(p, -deep);
    // Less beside the ears, where it would come out of who leans the head to a side.
    // Its upper edge stays under the hair above when the head is bent.
    const float slides =
        0.16F * Smooth(0, 0.25F, share) + 0.20F * Smooth(0.2F, 0.68F, share) * Smooth(70, 44, far);
    return {p, OnTheNape(p, slides)};
}

void AddNape(Geometry& hair) {
    constexpr uint32_t columns = 36;
    constexpr uint32_t rows = 10;
    // The last ones are those in which strands end.
    constexpr uint32_t ends = 2;
    const size_t first = hair.positions.size();
    for (uint32_t row = 0; row <= rows; ++row) {
        for (uint32_t column = 0; column <= columns; ++column) {
            const Nape nape =
                NapeAt(napeSide * (float(column) / columns * 2 - 1), float(row) / rows);
            hair.positions.push_back(nape.at);
            hair.weights.push_back(nape.weights);
            // A bent head turns this less than the hair above. It is only seen then, and light shall go on over both.
            const float left = 1 - nape.weights.weights[0];
            hair.normals.push_back(glm::normalize(OutAt(nape.at) + Vector3(0, 0.5F * left, 0)));
            const float end = float(rows - row) / ends;
            hair.uv.emplace_back(
                StrandAt(column, columns),
                end < 1 ? tips * end : glm::mix(tips, 0.5F, (end - 1) * ends / (rows - ends)));
            // Where it comes out, it is as light as the hair above.
            const auto light = uint8_t(255 - 15 * Smooth(0.4F, 0.8F, float(row) / rows));
            hair.colors.push_back({light, light, light, 255});
        }
    }
    AddGrid(hair, first, rows + 1, columns + 1);
}

/// The same below what is combed up: in the same locks, which go on from there with their shine.
void AddCombedNape(Geometry& hair) {
    const size_t first = hair.positions.size();
    Fall fall{.locks = combedLocks,
              .rings = 10,
              .relief = 0,
              .whole = 1,
              .end = 1,
              .uneven = 0,
              .begins = 0.0065F};
    fall.at = [&hair](float around, float share, float) {
        const Nape nape = NapeAt(std::remainder(around * 360, 360.0F), 1 - share);
        hair.weights.push_back(nape.weights);
        return nape.at;
    };
    for (int lock = 0; lock < fall.locks; ++lock) {
        const float from = BorderAt(fall, lock);
        const float to = BorderAt(fall, lock + 1);
        const float aside = std::remainder((from + to) * 180, 360.0F);
        if (std::abs(aside) < napeSide) AddFallen(hair, fall, lock, from, to);
    }
    // They are still near their roots.
    for (size_t i = first; i < hair.uv.size(); ++i)
        hair.uv[i].y = std::min(hair.uv[i].y, glm::mix(tips, hair.uv[i].y, 0.15F));
}

}  // namespace

std::vector<HairStyle> HairStyles() {
    using Maker = HairStyle (*)();
    constexpr Maker makers[] = {Bob, Long, Ponytail, Curls, Short, Quiff, Crop, Waves, Bun, Plaits};
    constexpr float close[std::size(makers)] = {0, 0, 0.3F, 0, 1, 1, 1, 0, 0.3F, 0.2F};
    std::vector<HairStyle> styles(std::size(makers));
    engine::Jobs::Each(styles.size(), [&](size_t i) {
        styles[i] = makers[i]();
        styles[i].isClose = close[i];
        Geometry& hair = styles[i].geometry;
        AddShade(hair, [](Vector3 p) { return std::min(HeadAt(p), TrunkAt(p)); },
                 {0.5F, 0.5F, 0.5F, 1});
        for (size_t k = 0; k < hair.positions.size(); ++k) {
            const bool isTail = k >= styles[i].tail && k < styles[i].tailEnd;
            const bool isHidden = isTail || hair.colors[k].a == 0;
            float low = 0.5F - AboveHat(hair.positions[k]) / hatReach;
            hair.colors[k].a = isHidden ? 0 : uint8_t(255 * std::clamp(low, 0.0F, 1.0F));
        }
        styles[i].isCombedUp ? AddCombedNape(hair) : AddNape(hair);
    });
    return styles;
}

engine::Image HairTexture() {
    constexpr int size = 512;
    engine::Image image(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            float u = (float(x) + 0.5F) / size;
            float v = (float(y) + 0.5F) / size;
            // Strands, fine and broad; a lock's edges lie in its neighbours' shade, and so do its roots.
            float wave = 0.25F * std::sin(v * 9);
            float strands = 0.40F * std::sin(u * 41 + wave * 2) + 0.35F * std::sin(u * 97 - wave) +
                            0.25F * std::sin(u * 211 + wave * 3);
            float light = 0.94F - 0.060F * strands;
            light *= 1 - 0.20F * Smooth(0.28F, 0.46F, std::abs(u - 0.54F));
            light *= 1 - 0.20F * Smooth(0.72F, 1.0F, v);
            // Each strand ends in a soft point of its own, the outer ones first.
            auto ends = [u](float count) {
                float strand = u * count;
                float length = 0.5F + 0.5F * Chance(std::floor(strand) + 3);
                float point = std::abs(2 * (strand - std::floor(strand)) - 1);
                return 0.6F * length + 0.4F * point * point;
            };
            float aside = std::abs(u - 0.54F) / 0.44F;
            float end = 0.25F * ends(17) + 0.40F * ends(53) + 0.20F * aside * aside;
            float alpha = Smooth(end - 0.03F, end + 0.09F, v / tips);
            // A strip without strands, from dark to light.
            if (u < 0.08F) {
                light = 0.45F + 0.55F * v;
                alpha = 1;
            }
            uint8_t* pixel = &image.pixels[size_t(y * size + x) * 4];
            std::fill_n(pixel, 3, uint8_t(std::clamp(light, 0.0F, 1.0F) * 255 + 0.5F));
            pixel[3] = uint8_t(std::clamp(alpha, 0.0F, 1.0F) * 255 + 0.5F);
        }
    }
    return image;
}

float BehindAt(float ahead) { return Smooth(0.050F, -0.110F, ahead); }

float AboveHat(Vector3 p) {
    Vector3 gap = engine::AngleAxis(9, {1, 0, 0}) * (p - Vector3(0, 1.000F, -0.008F));
    // What stands off farther would come through a brim, which is as long as the head.
    float around = glm::length(Vector2(gap.x, gap.z * 0.955F));
    const float behind = BehindAt(gap.z);
    // What lies on the head goes on below the hat, so that nobody sees bare skin in between from below.
    const float deep = 0.032F * Smooth(0.05F, 0, gap.z) * Smooth(0.0150F, 0.0095F, FaceAt(p));
    return gap.y + 0.012F + hatDip * behind - deep +
           1.1F * std::max(around - 0.120F - 0.014F * behind, 0.0F);
}

float HairCovers(Vector3 p) {
    // Only the ears would come through.
    return Egg({std::abs(p.x), p.y, p.z}, {0.101F, 0.905F, -0.006F}, {0.024F, 0.042F, 0.048F});
}
