#include "tools/make-content/figure/Hair.h"

#include <array>
#include <numbers>

#include "engine/jobs/Jobs.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"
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

/// Lays what hangs on neck, back and shoulders. A lock falls whole before the shoulder or behind it.
Vector3 OffTheBody(Vector3 p, float gap, bool isBehind) {
    if (p.y > 0.86F) return p;
    // Behind, it falls in to the neck and lies on the back.
    float neck = (p.y - 0.815F) / 0.030F;
    p.z += 0.016F * std::exp(-neck * neck) * Smooth(-0.05F, -0.09F, p.z);
    float behind = Smooth(-0.03F, -0.07F, p.z) * Smooth(0.86F, 0.74F, p.y);
    p.z = glm::mix(p.z, std::max(p.z, -0.092F), behind * 0.85F);
    for (int round = 0; round < 8; ++round) {
        float inside = gap - field::Join(TrunkAt(p), ArmAt(p), 0.02F);
        if (inside <= 0) break;
        Vector3 out(p.x * 0.5F, 0, isBehind ? -1.0F : 1.0F);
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

/// Whether what hangs down to there from the skull falls behind the shoulders.
bool IsBehind(float yaw) { return std::abs(std::remainder(yaw, 360.0F)) > 96; }

using Path = std::function<Vector3(float)>;

/// How a lock looks along its path.
struct Form {
    float width;
    float thick = 0.0085F;
    /// How much of the width is there at the root, and over which share of its way the lock thins out to a fine tip.
    float root = 0.35F;
    float taper = 0.3F;
    uint32_t rings = 22;
    /// 1 ends in a fine tip, less is rounder.
    float tip = 0.9F;
    /// How much of the width is left at its end, where only its strands end.
    float end = 0.12F;
    /// How far its texture reaches to the dark edges that part locks from each other.
    float edges = 0.44F;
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
        float tip = glm::mix(form.end, 1.0F, std::pow(std::sin(left * pi / 2), form.tip));
        float width =
            form.width * (form.root + (1 - form.root) * Smooth(0, 0.40F, share)) * tip + 0.0002F;
        float rise = form.root > 0 ? Smooth(-0.05F, 0.20F, share) : Smooth(0, 0.5F, share);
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
            hair.uv.emplace_back(0.54F + form.edges * std::sin(turn) * std::max(tip, 0.3F),
                                 share < ends ? glm::mix(0.98F, tips, share / ends)
                                              : tips * (1 - share) / (1 - ends));
        }
    }
    for (uint32_t ring = 0; ring < form.rings; ++ring) {
        for (uint32_t i = 0; i + 1 < corners; ++i) {
            uint32_t a = first + ring * corners + i;
            uint32_t b = a + 1;
            for (uint32_t corner : {a, a + corners, b, b, a + corners, b + corners})
                hair.parts[0].push_back(corner);
        }
    }
}

/// A lock on the skull: from and to which side it runs, and how far down.
struct Combed {
    float from;
    float to;
    float end;
    float width;
    float off = 0.004F;
    float tipOff = -0.002F;
    float begin = 0.03F;
    /// A high one ends as if cut.
    float blunt = 6;
    float bend = 1.35F;
    /// Cut short: it keeps to the head instead of hanging.
    bool isShort = false;
    /// How much of the width is there where it begins.
    float root = 0.35F;
};

void AddOne(Geometry& hair, const Combed& lock) {
    float end = WayDownTo(lock.end);
    auto path = [&lock, end](float share) {
        float yaw = lock.from + (lock.to - lock.from) * std::pow(std::max(share, 0.0F), lock.bend);
        // What hangs sways a little.
        float hangs = lock.begin + (end - lock.begin) * share;
        float loose = Smooth(1.6F, 2.8F, hangs);
        yaw += 3.6F * loose * std::sin(hangs * 3.6F + 2 * Chance(lock.from));
        // Its root lies under the hair around it.
        const float root = lock.root > 0 ? -0.0030F : 0.4F * lock.off;
        float off = share < 0.6F
                        ? glm::mix(root, lock.off, Smooth(0, lock.root > 0 ? 0.25F : 0.6F, share))
                        : lock.off + (lock.tipOff - lock.off) * Smooth(0.6F, 1, share);
        off += 0.0045F * loose * std::cos(hangs * 3.1F + 3 * Chance(lock.from + 7));
        Vector3 p = Outside(yaw, hangs, off);
        return lock.isShort ? OnTheHead(p, 0.006F + off) : OffTheBody(p, 0.012F, IsBehind(lock.to));
    };
    Form form{.width = lock.width,
              .root = lock.root,
              .taper = std::min(1.7F / lock.blunt, 0.7F),
              .tip = glm::mix(0.95F, 0.55F, Smooth(4, 9, lock.blunt)),
              .end = glm::mix(0.10F, 0.70F, Smooth(3, 12, lock.blunt)),
              // Strands on a lock have none of their own.
              .edges = lock.root > 0 ? 0.44F : 0.22F};
    float length = 0;
    for (int i = 0; i < 8; ++i) length += glm::distance(path(float(i) / 8), path(float(i + 1) / 8));
    form.rings = std::clamp(uint32_t(length / (lock.root > 0 ? 0.0140F : 0.0180F)), 6U, 22U);
    AddLock(hair, path, form);
}
/// With finer strands over it that leave it one after the other.
void Add(Geometry& hair, const Combed& lock) {
    AddOne(hair, lock);
    auto seed = float(hair.positions.size());
    for (int i = 0; i < 2; ++i) {
        Combed strand = lock;
        float aside = (i == 0 ? -1.0F : 1.0F) * lock.width * 0.50F / radii.x * 180 / pi;
        float share = 0.42F + 0.22F * Chance(seed + float(i) * 3);
        strand.from = lock.from + (lock.to - lock.from) * std::pow(share, lock.bend) + aside * 0.4F;
        strand.to = lock.to + aside * (0.65F + 0.3F * Chance(seed + float(i)));
        strand.begin = glm::mix(lock.begin, WayDownTo(lock.end), share);
        // A few look out below it.
        strand.end = lock.end + 0.0040F + 0.0050F * Chance(seed * 1.7F + float(i));
        strand.width = lock.width * 0.42F;
        strand.off += 0.0004F;
        strand.blunt = std::max(2.6F, lock.blunt * 0.4F);
        strand.bend = 1;
        strand.root = 0;
        AddOne(hair, strand);
    }
}
void AddBoth(Geometry& hair, Combed lock) {
    Add(hair, lock);
    lock.from = -lock.from;
    lock.to = -lock.to;
    Add(hair, lock);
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
            const float yaw = 360 * float(column) / columns - 180;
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
            // There and back, so that strands go on all around.
            const float around = std::abs(std::remainder(float(column), 10.0F)) / 5;
            hair.uv.emplace_back(0.30F + 0.48F * around,
                                 isEnd ? tips * (1 - share) : glm::mix(0.90F, tips, share));
        }
    }
    for (uint32_t row = 0; row < rows; ++row) {
        for (uint32_t column = 0; column < columns; ++column) {
            uint32_t a = first + row * (columns + 1) + column;
            uint32_t b = a + 1;
            uint32_t c = a + columns + 1;
            for (uint32_t corner : {a, c, b, b, c, c + 1}) hair.parts[0].push_back(corner);
        }
    }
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

/// Hair that hangs below the ears follows two bones of its own on each chain. Those fall by so many degrees when the
/// head is bent.
void Hang(HairStyle& style, const std::vector<Vector3>& chains, float reach, int falls = 18) {
    auto own = uint16_t(Skeleton().size());
    for (size_t i = 0; i < chains.size(); ++i) {
        std::string root = "hair" + std::to_string(i) + "_physics_4_25_12_" + std::to_string(falls);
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
        if (share < 1) weights.weights[1] += 0;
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

/// Bangs that part and show the brows: each lock begins on the parting, sweeps aside and frames the face. The first
/// ones are those in front. Out of combed hair they come as fine strands: with less of their width at the root.
void AddCurtain(Geometry& hair, float part, size_t count = 6, float root = 0.5F) {
    struct Row {
        float root;
        float to;
        float end;
        float width;
    };
    constexpr Row rows[] = {{1.04F, 49, 0.916F, 0.0180F}, {0.92F, 55, 0.898F, 0.0200F},
                            {0.74F, 60, 0.880F, 0.0215F}, {0.55F, 64, 0.866F, 0.0225F},
                            {0.36F, 69, 0.856F, 0.0225F}, {0.17F, 75, 0.848F, 0.0225F}};
    for (float side : {-1.0F, 1.0F}) {
        float off = 0.0110F;
        for (const Row& row : std::span(rows).first(count)) {
            AddOne(hair, {.from = part + side * 0.5F,
                          .to = side * row.to,
                          .end = row.end,
                          .width = row.width,
                          .off = off,
                          .tipOff = 0.004F,
                          .begin = row.root,
                          .blunt = 2.4F,
                          .bend = 0.62F,
                          .isShort = true,
                          .root = root});
            off -= 0.0009F;
        }
    }
}
/// Bangs that fall straight, to just above the brows.
void AddFringe(Geometry& hair, float height) {
    for (int i = -8; i <= 8; ++i) {
        float yaw = float(i) * 4.8F;
        float end = height - 0.00014F * float(i * i) + 0.0012F * Chance(float(i) + 2);
        AddOne(hair, {yaw * 0.75F, yaw * 1.12F, end, 0.0150F, 0.0080F + 0.0008F * float(i & 1),
                      0.005F, 0.03F, 12, 1.2F});
    }
    // Some locks lie over it.
    for (float yaw : {-33.0F, -21.0F, -8.0F, 3.0F, 13.0F, 24.0F, 33.0F}) {
        float end = height - 0.0010F * yaw * yaw / 200 + 0.0015F * Chance(yaw);
        AddOne(hair, {yaw * 0.8F, yaw * 1.1F + 1, end - 0.001F, 0.0105F, 0.0098F, 0.0060F, 0.03F, 5,
                      1.2F});
    }
    AddBoth(hair, {38, 60, 0.885F, 0.0170F, 0.0080F, 0.003F, 0.03F, 4, 1.3F});
}

/// Where hair begins over the brow, in radians from the crown: a soft arch.
constexpr float overBrow = 1.04F;
float BrowLineAt(float side) { return overBrow + 0.20F * Smooth(4, 48, side); }

/// A cap whose edge leaves the face free and runs down to the neck behind the ears.
void AddCap(Geometry& hair, float neck) {
    float low = WayDownTo(neck);
    AddSheet(hair,
             [low](float yaw) {
                 float side = std::abs(yaw);
                 return glm::mix(overBrow + 0.05F + 0.15F * Smooth(6, 48, side), low,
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
    return glm::mix(edge, WayDownTo(neck + 0.012F * Smooth(168, 128, side)), Smooth(96, 130, side));
}
void AddHairline(Geometry& hair, float neck, const Sheet& sheet = {}) {
    AddSheet(hair, [neck](float yaw) { return HairlineAt(yaw, neck); }, sheet);
}

/// Cut close behind and at the sides, where it fades out on the skin.
void AddClipped(Geometry& hair, float thick) {
    AddHairline(hair, 0.860F, {.off = thick, .edge = 0.0008F, .fade = 0.013F, .thins = 0.75F});
}

HairStyle Bob() {
    HairStyle style{"HAR_00", Empty(), true};
    Geometry& hair = style.geometry;
    AddCap(hair, 0.850F);
    // The back and the sides, turned in at the neck and a little longer in front.
    for (int i = 0; i <= 20; ++i) {
        float yaw = 50 + float(i) * 13;
        float side = std::abs(std::remainder(yaw, 360.0F));
        float low = glm::mix(0.816F, 0.826F, Smooth(50, 130, side)) + 0.0025F * Chance(float(i));
        AddOne(hair, {yaw, yaw + 22 * Smooth(90, 50, side) * (yaw < 180 ? 1.0F : -1.0F), low,
                      0.0265F + 0.0035F * Chance(yaw), 0.0040F + 0.0025F * float(i % 2), -0.014F,
                      0.03F, 8});
    }
    AddCurtain(hair, 12);
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

HairStyle Long() {
    HairStyle style{"HAR_01", Empty(), true};
    Geometry& hair = style.geometry;
    AddCap(hair, 0.850F);
    for (int i = 0; i <= 15; ++i) {
        float yaw = 84 + float(i) * 12.8F;
        float low =
            0.655F + 0.016F * Chance(float(i)) + 0.024F * std::abs(std::cos(yaw * pi / 360));
        float back = 180 + (yaw - 180) * 0.82F;
        Add(hair, {yaw, back, low, 0.0270F, 0.0040F + 0.0025F * float(i % 2), 0.002F, 0.03F, 9});
    }
    AddBoth(hair, {70, 92, 0.690F, 0.0200F, 0.0062F, 0.002F, 0.03F, 8});
    // Two strands before the shoulders.
    AddBoth(hair, {50, 74, 0.720F, 0.0175F, 0.0070F, 0.002F, 0.03F, 8});
    AddBoth(hair, {58, 84, 0.735F, 0.0190F, 0.0060F, 0.002F, 0.03F, 8});
    AddFringe(hair, 0.972F);
    Hang(style, {{-0.075F, 0.850F, -0.060F}, {0, 0.850F, -0.105F}, {0.075F, 0.850F, -0.060F}},
         0.080F);
    return style;
}

/// A point on the skull, as a share of its radii.
Vector3 OnSkullAt(float yaw, float down) { return (Outside(yaw, down, 0) - middle) / radii; }

/// Hair that is combed to a knot from all along a line around it, as one soft surface with strands and grooves.
void AddCombed(Geometry& hair, Vector3 toKnot, const std::function<Vector3(float)>& rootAt,
               bool coversEars) {
    constexpr uint32_t columns = 112;
    constexpr uint32_t rows = 16;
    auto at = [&](float around, float share) {
        Vector3 way = glm::normalize(glm::mix(rootAt(around), toKnot, share));
        float turn = around * 2 * pi;
        float groove = std::sin(turn * 17 + 2 * std::sin(turn * 3)) + 0.6F * std::sin(turn * 41);
        float off = glm::mix(-0.0075F, 0.0040F + 0.0007F * groove, Smooth(-0.03F, 0.11F, share));
        Vector3 p = middle + way * (radii + off + 0.0060F * std::sin(share * 2.6F));
        if (!coversEars) return p;
        float ear = glm::distance(Vector3(std::abs(p.x), p.y, p.z), {0.100F, 0.908F, -0.008F});
        return p + way * (0.0130F * Smooth(0.040F, 0.010F, ear));
    };
    auto first = uint32_t(hair.positions.size());
    for (uint32_t row = 0; row <= rows; ++row) {
        // Closer at the hairline, which is round.
        float share = std::pow(float(row) / rows, 1.5F);
        for (uint32_t column = 0; column <= columns; ++column) {
            float around = float(column) / columns;
            Vector3 p = at(around, share);
            Vector3 along = at(around, share + 0.01F) - p;
            float beside = std::min(share, 0.95F);
            Vector3 aside = at(around + 0.003F, beside) - at(around - 0.003F, beside);
            Vector3 out = OutAt(p);
            Vector3 normal = glm::normalize(glm::cross(aside, along));
            if (glm::dot(normal, out) < 0) normal = -normal;
            hair.positions.push_back(p);
            // At the hairline it is one with what lies below.
            const float own = Smooth(0.06F, 0.26F, share);
            hair.normals.push_back(glm::normalize(normal * own + 0.8F * out));
            // There and back, so that strands meet where the line does.
            hair.uv.emplace_back(0.54F + 0.36F * std::sin(around * 2 * pi * 4),
                                 share < 0.08F ? glm::mix(0.02F, tips, share / 0.08F)
                                               : glm::mix(tips, 0.95F, (share - 0.08F) / 0.92F));
        }
    }
    for (uint32_t row = 0; row < rows; ++row) {
        for (uint32_t column = 0; column < columns; ++column) {
            uint32_t a = first + row * (columns + 1) + column;
            uint32_t b = a + 1;
            uint32_t c = a + columns + 1;
            const Vector3& p = hair.positions[a];
            Vector3 face = glm::cross(hair.positions[b] - p, hair.positions[c] - p);
            if (glm::dot(face, OutAt(p)) < 0) std::swap(b, c);
            for (uint32_t corner : {a, b, c, b, a + columns + 2, c})
                hair.parts[0].push_back(corner);
        }
    }
}

/// Where hair begins that is combed up: above the ears.
float CombedLineAt(float yaw, float neck) {
    const float side = std::abs(std::remainder(yaw, 360.0F));
    const float ears = glm::mix(BrowLineAt(side), WayDownTo(0.944F), Smooth(36, 86, side));
    return glm::mix(ears, WayDownTo(neck), Smooth(98, 142, side));
}

/// Combed to a knot; below it only a fine edge is seen, at the hairline.
void AddCombedBack(Geometry& hair, float neck, Vector3 toKnot) {
    AddSheet(hair, [neck](float yaw) { return CombedLineAt(yaw, neck) + 0.04F; },
             {.off = -0.0045F, .edge = 0.0008F, .fade = 0.009F});
    AddCombed(
        hair, toKnot,
        [neck](float around) {
            const float yaw = around * 360 - 180;
            return OnSkullAt(yaw, CombedLineAt(yaw, neck) - 0.03F);
        },
        false);
}

HairStyle Ponytail() {
    HairStyle style{"HAR_02", Empty()};
    Geometry& hair = style.geometry;
    const Vector3 toKnot = glm::normalize(Vector3(0, 0.42F, -1));
    const Vector3 knot = middle + toKnot * radii * 1.06F;
    AddCombedBack(hair, 0.866F, toKnot);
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
    // The tail.
    style.tail = hair.positions.size();
    for (int i = 0; i < 9; ++i) {
        float turn = float(i) * 2.4F;
        float spread = i == 0 ? 0 : 0.020F;
        Vector3 aside(std::cos(turn) * spread, 0, std::sin(turn) * spread * 0.7F);
        auto path = [&, aside](float share) {
            float t = std::clamp(share, 0.0F, 1.0F);
            Vector3 p = knot + Vector3(0, 0.018F * std::sin(t * 2.6F) - 0.235F * t * t,
                                       -0.060F * std::sin(std::min(t * 1.9F, 1.57F)));
            return p + aside * std::sin(std::min(t * 3, 1.0F) * pi / 2) * (1 - 0.5F * t) +
                   Vector3(0, (share - t) * 0.2F, 0);
        };
        AddLock(hair, path, {.width = 0.0220F, .thick = 0.0130F, .root = 0.45F, .taper = 0.45F},
                [&, aside](Vector3 p) {
                    Vector3 out = aside + Vector3(0, 0, -0.012F);
                    return glm::normalize(out + (p - knot) * 0.02F);
                });
    }
    style.tailEnd = hair.positions.size();
    AddCurtain(hair, 8, 3, 0.24F);
    Hang(style, {knot + Vector3(0, -0.002F, -0.020F)}, 0.090F, 48);
    // Only the tail swings.
    for (size_t i = 0; i < hair.positions.size(); ++i) {
        if (hair.positions[i].z > knot.z - 0.004F) hair.weights[i] = OnSkull();
    }
    return style;
}

/// A ringlet.
struct Coil {
    Vector3 middle;
    std::array<Vector3, 13> line;
};

/// Where a point of the curls' mass lies on the texture, whose strands follow the nearest ringlet.
Vector2 OnCoil(const std::vector<Coil>& coils, Vector3 p, Vector3 out) {
    float least = 1;
    Vector2 place(0.54F, 0.5F);
    for (const Coil& coil : coils) {
        if (glm::distance(p, coil.middle) > 0.034F) continue;
        for (size_t k = 1; k < coil.line.size(); ++k) {
            const Vector3 way = coil.line[k] - coil.line[k - 1];
            const Vector3 gap = p - coil.line[k - 1];
            const float share = std::clamp(glm::dot(gap, way) / glm::dot(way, way), 0.0F, 1.0F);
            const Vector3 off = gap - way * share;
            if (glm::length(off) >= least) continue;
            least = glm::length(off);
            const Vector3 aside = glm::normalize(glm::cross(out, way));
            const float across = glm::dot(off, aside) / std::max(least, 1e-5F);
            place = {0.54F + 0.34F * across,
                     0.30F + 0.36F * (float(k) - 1 + share) / float(coil.line.size() - 1)};
        }
    }
    return place;
}

/// How far a point lies below the hairline; what `Outside` does, the other way round.
float BelowHairline(Vector3 p, float neck) {
    Vector3 way = (p - middle) / radii;
    float front = way.z + 0.42F * std::max(way.y, 0.0F);
    float down = way.y > 0 ? std::atan2(std::hypot(way.x, front), way.y) : pi / 2 - way.y;
    return (down - HairlineAt(std::atan2(way.x, front) * 180 / pi, neck)) * radii.y;
}

/// As one soft mass, darker between the coils.
void AddCoils(Geometry& hair, const std::vector<Coil>& coils) {
    constexpr float thick = 0.0066F;
    auto solid = [&coils](Vector3 p) {
        constexpr float reach = 0.034F;
        float edge = BelowHairline(p, 0.862F) + 0.010F;
        // Thinner towards the hairline.
        float deep = glm::mix(0.0060F, 0.0185F, Smooth(0, -0.035F, edge));
        float least = field::Cut(FaceAt(p) - deep, -edge, 0.012F);
        for (const Coil& coil : coils) {
            Vector3 gap = p - coil.middle;
            if (float far = glm::length(gap); far > reach) {
                least = std::min(least, far - reach + 0.0015F);
                continue;
            }
            for (size_t k = 1; k < coil.line.size(); ++k) {
                float thin = thick * (k + 1 == coil.line.size() ? 0.5F : 1.0F);
                least = field::Join(
                    least, field::Limb(p, coil.line[k - 1], coil.line[k], thick, thin), 0.0040F);
            }
        }
        return least;
    };
    Surface mass = SkinOf(solid, middle - Vector3(0.160F), middle + Vector3(0.160F), 0.0030F);
    mass = Simplify(mass, 13000, [](Vector3) { return 1.0F; });
    std::vector<Vector3> normals = NormalsOf(solid, mass.points);
    auto first = uint32_t(hair.positions.size());
    hair.colors.resize(first + mass.points.size(), {255, 255, 255, 255});
    for (size_t i = 0; i < mass.points.size(); ++i) {
        const Vector3& p = mass.points[i];
        Vector3 out = OutAt(p);
        hair.positions.push_back(p);
        // Light lies on the whole head of hair more than on each curl.
        hair.normals.push_back(glm::normalize(normals[i] + 0.7F * out));
        float deep = Smooth(0.3F, -0.6F, glm::dot(normals[i], out)) +
                     Smooth(0.004F, 0.0F, solid(p + out * 0.005F));
        hair.uv.push_back(OnCoil(coils, p, out));
        const float light = std::clamp(1 - 0.34F * deep, 0.3F, 1.0F);
        std::fill_n(&hair.colors[first + i].r, 3, uint8_t(255 * light));
    }
    for (uint32_t corner : mass.triangles) hair.parts[0].push_back(first + corner);
}

HairStyle Curls() {
    HairStyle style{"HAR_03", Empty()};
    Geometry& hair = style.geometry;
    std::vector<Coil> coils;
    // Curls begin over its edge, which fades out on the neck.
    AddClipped(hair, -0.0040F);
    // Ringlets all over the head.
    constexpr int count = 180;
    constexpr int before = 15;
    for (int i = 0; i < count + before; ++i) {
        float yaw = std::remainder(float(i) * 137.508F, 360.0F);
        // They leave the ears free.
        float ear = Smooth(34, 10, std::abs(std::abs(yaw) - 96));
        float low = glm::mix(1.08F, 2.02F, Smooth(30, 74, std::abs(yaw))) - 0.34F * ear +
                    0.40F * Smooth(116, 140, std::abs(yaw));
        float down = std::acos(1 - 2 * (float(i) + 0.5F) / count * 0.87F);
        if (i >= count) {
            // A row along the hairline.
            constexpr int half = before / 2;
            yaw = float(i - count - half) * 10.5F + 2 * Chance(float(i));
            down = HairlineAt(yaw, 0.872F) - 0.09F - 0.05F * float(i % 2);
        } else if (down > low) {
            continue;
        }
        const float off = 0.012F + 0.005F * Chance(float(i));
        // Behind they follow the head in to the neck.
        auto at = [yaw, off](float way) { return OnTheHead(Outside(yaw, way, off), off + 0.006F); };
        const Vector3 root = at(down);
        const Vector3 out = OutAt(root);
        const Vector3 fall = glm::normalize(at(down + 0.1F) - root);
        const Vector3 aside = glm::cross(out, fall);
        const float wide = 0.0088F + 0.0026F * Chance(float(i) * 3);
        const float begin = Chance(float(i) * 7) * pi;
        const float hand = i % 2 == 0 ? 1.0F : -1.0F;
        Coil coil{root, {}};
        for (size_t k = 0; k < coil.line.size(); ++k) {
            float share = float(k) / float(coil.line.size() - 1);
            float turn = begin + share * 2 * pi * 1.7F * hand;
            float narrow = wide * (1 - 0.45F * share);
            coil.line[k] = root + fall * ((share - 0.42F) * 0.028F) +
                           (out * std::cos(turn) + aside * std::sin(turn)) * narrow;
        }
        coils.push_back(coil);
    }
    AddCoils(hair, coils);
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

HairStyle Short() {
    HairStyle style{"HAR_04", Empty()};
    Geometry& hair = style.geometry;
    AddClipped(hair, 0.0015F);
    // Longer from the crown down to the temples, in points of different length.
    for (int layer = 0; layer < 2; ++layer) {
        for (int i = 0; i <= 13; ++i) {
            float yaw = 96 + (float(i) + 0.5F * float(layer)) * 12.4F;
            float side = std::abs(std::remainder(yaw, 360.0F));
            float low = glm::mix(0.948F, 0.915F, Smooth(100, 150, side)) + 0.022F * float(layer);
            AddOne(hair, {.from = yaw,
                          .to = yaw + 9,
                          .end = low + 0.007F * Chance(float(i + layer * 20)),
                          .width = 0.0190F + 0.003F * Chance(yaw),
                          .off = 0.0045F + 0.0022F * float(layer),
                          .tipOff = -0.0015F,
                          .blunt = 2.4F,
                          .isShort = true});
        }
    }
    // The top parts at one side and falls over the brow.
    constexpr float part = -26;
    struct Row {
        float root;
        float to;
        float end;
        float width;
    };
    auto add = [&](float side, float off, const Row& row) {
        AddOne(hair, {.from = part + side * 1.5F,
                      .to = row.to,
                      .end = row.end,
                      .width = row.width,
                      .off = off,
                      // It lies on the temples, and falls freely over the brow.
                      .tipOff = glm::mix(0.0040F, -0.0030F, Smooth(34, 60, std::abs(row.to))),
                      .begin = row.root,
                      .blunt = 2.4F,
                      .bend = 0.70F,
                      .isShort = true,
                      .root = 0.5F});
    };
    constexpr Row across[] = {
        {0.20F, 76, 0.930F, 0.0230F}, {0.34F, 66, 0.934F, 0.0235F}, {0.48F, 55, 0.944F, 0.0235F},
        {0.62F, 44, 0.953F, 0.0240F}, {0.74F, 32, 0.962F, 0.0240F}, {0.86F, 19, 0.970F, 0.0235F},
        {0.97F, 5, 0.978F, 0.0215F},  {0.90F, 38, 0.968F, 0.0110F}, {0.70F, 58, 0.950F, 0.0110F}};
    constexpr Row aside[] = {{0.22F, -74, 0.930F, 0.0210F},
                             {0.44F, -64, 0.938F, 0.0210F},
                             {0.66F, -54, 0.952F, 0.0200F},
                             {0.88F, -45, 0.970F, 0.0180F}};
    float off = 0.0080F;
    for (const Row& row : across) add(1, off += 0.0006F, row);
    off = 0.0070F;
    for (const Row& row : aside) add(-1, off += 0.0006F, row);
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

/// A lock over the skull from one point of it to another, which rises on its way.
void AddOver(Geometry& hair, Vector3 from, Vector3 to, float lift, const Form& form) {
    auto onUnit = [](Vector3 p) { return (p - middle) / radii; };
    const Vector3 a = onUnit(from);
    const Vector3 b = onUnit(to);
    // Neighbours never lie in one plane.
    const float layer = 0.0022F + 0.0012F * Chance(float(hair.positions.size()));
    auto path = [=](float share) {
        Vector3 way = glm::normalize(glm::mix(a, b, share));
        float t = std::clamp(share, 0.0F, 1.0F);
        // Highest soon after the root.
        float rise = std::sin(std::pow(t, 0.78F) * pi);
        const Vector3 p =
            middle + way * (radii + glm::mix(-0.0090F, layer, Smooth(0, 0.18F, t)) + lift * rise);
        // Its end lies on the hair below, or on the skin beyond that.
        const float on =
            glm::mix(0.0115F, 0.0020F, Smooth(-0.012F, 0.004F, BelowHairline(p, 0.860F)));
        return OnTheHead(p, glm::mix(0.0150F + 1.28F * lift, on, Smooth(0.20F, 0.85F, t)));
    };
    AddLock(hair, path, form);
}

/// Short sides, the top combed up and back.
HairStyle Quiff() {
    HairStyle style{"HAR_05", Empty()};
    Geometry& hair = style.geometry;
    AddClipped(hair, 0);
    for (int layer = 0; layer < 3; ++layer) {
        const int count = 13 - layer;
        for (int i = -count; i <= count; ++i) {
            const float chance = Chance(float(i + layer * 40));
            const float yaw = (float(i) + 0.15F * chance) * 60 / float(count) + 3 * float(layer);
            const float side = std::abs(yaw) / 60;
            Vector3 root =
                Outside(yaw, HairlineAt(yaw * 0.82F, 0.876F) - 0.02F - 0.17F * float(layer), 0);
            // Over the skull, and a little to one side.
            Vector3 tip = Outside(std::copysign(180, yaw) - 0.80F * yaw + 16,
                                  0.72F + 0.34F * side + 0.14F * chance, 0);
            // Highest in front, and flat where it meets the sides.
            float lift = (0.0235F - 0.0030F * float(layer)) * (1 - 1.18F * Smooth(0.15F, 1, side));
            AddOver(hair, root, tip, lift,
                    {.width = 0.0155F + 0.0025F * chance,
                     .thick = 0.0030F,
                     .root = 0.60F,
                     .taper = 0.75F,
                     .rings = 14,
                     .edges = 0.36F});
        }
    }
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

/// Cropped all over, in short tips that fall towards the brow.
HairStyle Crop() {
    HairStyle style{"HAR_06", Empty()};
    Geometry& hair = style.geometry;
    AddClipped(hair, 0.0042F);
    constexpr int rows = 7;
    for (int row = 0; row < rows; ++row) {
        // From the sides up to the crown; each row lies over the one below.
        float down = 1.19F - 0.165F * float(row);
        int count = std::max(int(26 * std::sin(down)), 6);
        for (int i = 0; i < count; ++i) {
            float yaw = (float(i) + 0.5F * float(row % 2)) * 360 / float(count) - 180;
            float chance = float(row * 50 + i);
            float end = down + 0.09F * Chance(chance);
            if (std::abs(yaw) < 60) end = std::min(end + 0.06F, overBrow + 0.08F);
            Vector3 root = Outside(yaw, std::max(end - 0.52F, 0.02F), 0.0035F);
            Vector3 tip = Outside(yaw + 9 + 8 * Chance(chance + 9), end, 0.0025F);
            // The lowest ones lie flat.
            const float high = float(row) / rows;
            AddOver(hair, root, tip, 0.0020F + 0.0045F * high + 0.0012F * Chance(chance + 2),
                    {.width = 0.0145F + 0.003F * Chance(chance + 4),
                     .thick = 0.0018F + 0.0022F * high,
                     .root = 0.3F,
                     .taper = 0.75F,
                     .rings = 7,
                     .edges = 0.30F});
        }
    }
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

/// Long and wavy, with a parting.
HairStyle Waves() {
    HairStyle style{"HAR_07", Empty(), true};
    Geometry& hair = style.geometry;
    AddCap(hair, 0.850F);
    auto add = [&hair](float from, float to, float low, float width, float off, float begin) {
        float end = WayDownTo(low);
        auto path = [=](float share) {
            float t = std::max(share, 0.0F);
            float down = begin + (end - begin) * share;
            // Waves begin at the ears and grow.
            float wave = Smooth(1.3F, 2.6F, down);
            float turn = down * 5.2F + 0.9F * Chance(from);
            float yaw = from + (to - from) * std::pow(t, 1.35F) + 3.6F * wave * std::sin(turn);
            Vector3 p =
                Outside(yaw, down, off * Smooth(0, 0.5F, t) + 0.0060F * wave * std::cos(turn));
            return OffTheBody(p, 0.014F, IsBehind(to));
        };
        AddLock(hair, path,
                {.width = width, .thick = 0.0085F, .taper = 0.55F, .rings = 28, .end = 0.08F});
    };
    for (int i = 0; i <= 17; ++i) {
        float yaw = 76 + float(i) * 12.2F;
        float back = 180 + (yaw - 180) * 0.84F;
        float low =
            0.690F + 0.010F * Chance(float(i)) + 0.018F * std::abs(std::cos(yaw * pi / 360));
        add(yaw, back, low, 0.0235F, 0.0050F + 0.0030F * float(i % 2), 0.03F);
        add(yaw + 6, back + 5, low - 0.008F + 0.010F * Chance(float(i) * 3), 0.0120F, 0.0095F,
            0.03F);
    }
    for (float side : {-1.0F, 1.0F}) {
        add(side * 52, side * 78, 0.735F, 0.0185F, 0.0080F, 0.03F);
        add(side * 62, side * 88, 0.720F, 0.0200F, 0.0070F, 0.03F);
    }
    AddCurtain(hair, -10);
    Hang(style, {{-0.075F, 0.850F, -0.060F}, {0, 0.850F, -0.105F}, {0.075F, 0.850F, -0.060F}},
         0.070F);
    return style;
}

/// Combed up into a knot, with a few strands left out.
HairStyle Bun() {
    HairStyle style{"HAR_08", Empty()};
    Geometry& hair = style.geometry;
    const Vector3 toKnot = glm::normalize(Vector3(0, 0.86F, -0.52F));
    const Vector3 knot = middle + toKnot * (radii + 0.020F);
    AddCombedBack(hair, 0.866F, toKnot);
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
    // A fine strand before each ear.
    for (float each : {-1.0F, 1.0F}) {
        AddOne(hair, {each * 44, each * 70, 0.862F, 0.0075F, 0.0080F, 0.0020F, 0.60F, 2.4F, 1.4F});
        AddOne(hair, {each * 40, each * 64, 0.880F, 0.0060F, 0.0085F, 0.0030F, 0.60F, 2.4F, 1.4F});
    }
    AddFringe(hair, 0.976F);
    hair.weights.assign(hair.positions.size(), OnSkull());
    return style;
}

/// Two plaits before the shoulders.
HairStyle Plaits() {
    HairStyle style{"HAR_09", Empty()};
    Geometry& hair = style.geometry;
    AddSheet(hair, [](float yaw) { return HairlineAt(yaw, 0.862F) + 0.04F; },
             {.off = -0.0045F, .edge = 0.0008F});
    for (float each : {-1.0F, 1.0F}) {
        const Vector3 toKnot = glm::normalize(Vector3(each * 0.845F, -0.80F, -0.36F));
        // Hair gathers towards it, and the plait begins inside of that.
        const Vector3 knot = middle + toKnot * (radii + 0.004F);
        // Each half of the head is combed to its side: from the hairline before the ear, along the parting, and
        // from the neck.
        AddCombed(
            hair, toKnot,
            [each](float around) {
                auto part = [around](float from, float to, float a, float b) {
                    return glm::mix(a, b, std::clamp((around - from) / (to - from), 0.0F, 1.0F));
                };
                float yaw = around < 0.5F ? part(0, 0.30F, 96, 1) : part(0.78F, 1, 179, 112);
                float edge = HairlineAt(yaw, 0.862F) + 0.01F;
                float down =
                    around < 0.5F ? part(0.30F, 0.5F, edge, 0) : part(0.5F, 0.78F, 0, edge);
                return OnSkullAt(each * yaw, down);
            },
            true);
        for (int i = 0; i < 3; ++i) {
            auto path = [=](float share) {
                float t = std::clamp(share, 0.0F, 1.0F);
                float turn = share * 4.2F * 2 * pi + float(i) * 2 * pi / 3;
                float thin = 1 - 0.35F * t;
                Vector3 p = knot + Vector3(each * 0.010F * std::sin(t * 2), -0.190F * share,
                                           0.055F * Smooth(0, 0.6F, t));
                p = OffTheBody(p, 0.020F, false);
                return p +
                       Vector3(std::cos(turn) * 0.0095F, 0, std::sin(turn * 2) * 0.0045F) * thin;
            };
            AddLock(hair, path,
                    {.width = 0.0125F,
                     .thick = 0.0100F,
                     .root = 0.8F,
                     .taper = 0.08F,
                     .rings = 44,
                     .end = 0.8F},
                    [=](Vector3 p) {
                        return glm::normalize(Vector3((p.x - knot.x) * 0.6F, 0, 0.02F));
                    });
        }
        for (float low : {0.004F, 0.186F}) {
            Vector3 at = OffTheBody(
                knot + Vector3(low > 0.1F ? each * 0.009F : 0.0F, -low, low > 0.1F ? 0.055F : 0.0F),
                0.020F, false);
            AddSolid(
                hair, [at](Vector3 p) { return Egg(p, at, {0.0135F, 0.0050F, 0.0125F}); }, at,
                0.016F, 0.0034F);
        }
        // A tuft ends it.
        const Vector3 end =
            OffTheBody(knot + Vector3(each * 0.009F, -0.188F, 0.055F), 0.020F, false);
        for (float turn : {0.0F, 2.1F, 4.2F}) {
            const Vector3 out(std::cos(turn), 0, std::sin(turn));
            AddLock(
                hair,
                [=](float share) {
                    return end + out * (0.0035F + 0.004F * share) - Vector3(0, 0.036F * share, 0);
                },
                {.width = 0.0105F, .thick = 0.0060F, .root = 0.7F, .taper = 0.7F, .rings = 8},
                [out](Vector3) { return out; });
        }
    }
    AddCurtain(hair, 0, 6, 0.16F);
    Hang(style, {{-0.080F, 0.868F, -0.040F}, {0.080F, 0.868F, -0.040F}}, 0.080F, 50);
    return style;
}

}  // namespace

std::vector<HairStyle> HairStyles() {
    using Maker = HairStyle (*)();
    constexpr Maker makers[] = {Bob, Long, Ponytail, Curls, Short, Quiff, Crop, Waves, Bun, Plaits};
    std::vector<HairStyle> styles(std::size(makers));
    engine::Jobs::Each(styles.size(), [&](size_t i) {
        styles[i] = makers[i]();
        Geometry& hair = styles[i].geometry;
        AddShade(hair, [](Vector3 p) { return std::min(HeadAt(p), TrunkAt(p)); },
                 {0.5F, 0.5F, 0.5F, 1});
        for (size_t k = 0; k < hair.positions.size(); ++k) {
            bool isTail = k >= styles[i].tail && k < styles[i].tailEnd;
            float low = 0.5F - AboveHat(hair.positions[k]) / hatReach;
            hair.colors[k].a = isTail ? 0 : uint8_t(255 * std::clamp(low, 0.0F, 1.0F));
        }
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
            float end = 0.40F * ends(13) + 0.35F * ends(37) + 0.15F * aside * aside;
            float alpha = Smooth(end - 0.06F, end + 0.16F, v / tips);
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

float AboveHat(Vector3 p) {
    Vector3 gap = engine::AngleAxis(9, {1, 0, 0}) * (p - Vector3(0, 1.000F, -0.008F));
    // What stands off farther would come through a brim, which is as long as the head.
    float around = glm::length(Vector2(gap.x, gap.z * 0.955F));
    return gap.y + 0.012F + 1.1F * std::max(around - 0.120F, 0.0F);
}

float HairCovers(Vector3 p) {
    // Only the ears would come through.
    return Egg({std::abs(p.x), p.y, p.z}, {0.101F, 0.905F, -0.006F}, {0.024F, 0.042F, 0.048F});
}
