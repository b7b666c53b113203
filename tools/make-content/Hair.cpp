/*
 * Builds the figure's hair as one mesh and paints the texture it wears. Hair() lays thin sheets
 * over an ellipsoid that stands for the skull, sweeps a tube along each Lock from Locks(), and at
 * the end binds the whole to one bone. Sheets and tubes append to the same Geometry, so both note
 * where their own vertices begin. Mesh and texture share one measure, the way down from the crown
 * in radians: Outside() makes a point of it, WayDownTo() gets it from a height, and texture rows
 * spread it over the longest way.
 */
#include "tools/make-content/Hair.h"

#include <numbers>

#include "tools/make-content/Paint.h"
#include "tools/make-content/Skeleton.h"

using engine::Color;
using engine::Vector2;
using engine::Vector3;
using field::Egg;
using field::Smooth;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
const Vector3 middle(0, 0.957F, -0.008F);
const Vector3 radii(0.1075F, 0.1080F, 0.1130F);
/// The longest way down from the crown, in radians of the skull; it fills the texture's height.
constexpr float longest = 3.0F;

/// A point of the hair's outside: degrees from the front, positive to +x, and the way down from the crown.
Vector3 Outside(float yaw, float down, float off) {
    float turn = yaw * pi / 180;
    // Past a quarter turn the direction stays level and only the height goes on falling, by
    // radii.y per radian, so hair hangs straight down instead of curling under the skull.
    float flat = std::min(down, pi / 2);
    // The crown lies towards the back.
    Vector3 way(std::sin(flat) * std::sin(turn), std::cos(flat),
                std::sin(flat) * std::cos(turn) - 0.42F * std::cos(flat));
    way = glm::normalize(way);
    Vector3 p = middle + way * (radii + off);
    p.y -= std::max(down - pi / 2, 0.0F) * radii.y;
    return p;
}
// Undoes the height that Outside() gives. Below the middle, 0.846 has a share of -1.028 and so
// 1.571 + 1.028 = 2.599 radians. Above it acos ignores the crown's tilt, and a share over 1 would
// give NaN.
float WayDownTo(float height) {
    float share = (height - middle.y) / radii.y;
    return share > 0 ? std::acos(share) : pi / 2 - share;
}

struct Lock {
    /// Degrees at the crown and at the tip.
    float from;
    float to;
    // A height in the figure's space, not an angle; Add() turns it into radians.
    float end;
    float width;
    /// How far it stands off, in the middle and at the tip.
    float off = 0.003F;
    float tipOff = -0.004F;
    float begin = 0.03F;
};

void Add(engine::Geometry& hair, const Lock& lock, float shift) {
    constexpr uint32_t rings = 30;
    constexpr uint32_t sides = 10;
    auto first = uint32_t(hair.positions.size());
    float end = WayDownTo(lock.end);
    auto at = [&](float share) {
        // The power makes the turn come late: halfway down only 0.39 of it is done. Ring 0 looks
        // back to a share of -0.01, whose power would be NaN without the max.
        float yaw = lock.from + (lock.to - lock.from) * std::pow(std::max(share, 0.0F), 1.35F);
        float off = share < 0.6F ? lock.off * Smooth(0, 0.6F, share)
                                 : lock.off + (lock.tipOff - lock.off) * Smooth(0.6F, 1, share);
        return Outside(yaw, lock.begin + (end - lock.begin) * share, off);
    };
    for (uint32_t ring = 0; ring <= rings; ++ring) {
        float share = float(ring) / rings;
        Vector3 p = at(share);
        Vector3 along = glm::normalize(at(share + 0.01F) - at(share - 0.01F));
        // Dividing by the squared radii gives the ellipsoid's normal; below the middle the height
        // is taken out, so it stays level. Removing the part along the path then makes side a unit
        // vector square to both.
        Vector3 out = (p - Vector3(0, std::min(p.y, middle.y), middle.z)) / (radii * radii);
        out = glm::normalize(out - along * glm::dot(out, along));
        Vector3 side = glm::cross(out, along);
        // Full in the middle, pointed at the tip.
        float tip =
            std::pow(std::max(1 - std::pow(share, lock.end < 0.85F ? 7.0F : 3.2F), 0.0F), 0.75F);
        // The small constants here and in the height keep both above 0 at the tip, because the
        // normals divide by them.
        float width = lock.width * (0.30F + 0.70F * Smooth(0, 0.40F, share)) * tip + 0.0003F;
        float height = std::min(0.0085F, lock.width * 0.55F) * (0.5F + 0.5F * tip) * tip *
                           Smooth(-0.02F, 0.20F, share) +
                       0.0002F;
        for (uint32_t i = 0; i < sides; ++i) {
            float turn = float(i) / sides * 2 * pi;
            float across = width * std::cos(turn);
            // The last term bends the flat oval round the head with a radius of 0.12: an edge
            // 0.023 out sinks by 0.0022.
            float above = height * std::sin(turn) - across * across / 0.24F;
            hair.positions.push_back(p + side * across + out * above);
            Vector3 own = side * std::cos(turn) / width + out * std::sin(turn) / height;
            // Rounder than it is, so that locks look like one head of hair.
            hair.normals.push_back(glm::normalize(glm::normalize(own) + out * 0.9F));
            float down = lock.begin + (end - lock.begin) * share;
            hair.uv.emplace_back(0.5F + 0.48F * std::cos(turn),
                                 std::clamp(1 - down / longest + shift, 0.01F, 0.99F));
        }
    }
    for (uint32_t ring = 0; ring < rings; ++ring) {
        for (uint32_t i = 0; i < sides; ++i) {
            uint32_t a = first + ring * sides + i;
            uint32_t b = first + ring * sides + (i + 1) % sides;
            for (uint32_t corner : {a, b, a + sides, b, b + sides, a + sides})
                hair.parts[0].push_back(corner);
        }
    }
}

/// What lies under the locks, so that no gap shows skin.
void AddSheet(engine::Geometry& hair, float yawFrom, float yawTo, float from, float to, float off,
              bool inside) {
    constexpr uint32_t columns = 48;
    constexpr uint32_t rows = 16;
    auto first = uint32_t(hair.positions.size());
    for (uint32_t row = 0; row <= rows; ++row) {
        float down = from + (to - from) * float(row) / rows;
        for (uint32_t column = 0; column <= columns; ++column) {
            float yaw = yawFrom + (yawTo - yawFrom) * float(column) / columns;
            // Draws the last half radian inwards by up to 0.012, but only where a sheet reaches
            // past 1.6; the cap ends at 1.2 and keeps its shape.
            float in = -0.012F * Smooth(to - 0.5F, to, down) * Smooth(1.6F, 2, to);
            Vector3 p = Outside(yaw, down, off + in);
            Vector3 out = glm::normalize(p - Vector3(0, std::min(p.y, middle.y), middle.z));
            hair.positions.push_back(p);
            hair.normals.push_back(inside ? -out : out);
            // In the locks' shade.
            hair.uv.emplace_back(0.06F, 0.45F);
        }
    }
    for (uint32_t row = 0; row < rows; ++row) {
        for (uint32_t column = 0; column < columns; ++column) {
            uint32_t a = first + row * (columns + 1) + column;
            uint32_t b = a + 1;
            uint32_t c = a + columns + 1;
            uint32_t d = c + 1;
            if (inside) std::swap(b, c);
            for (uint32_t corner : {a, c, b, b, c, d}) hair.parts[0].push_back(corner);
        }
    }
}

std::vector<Lock> Locks() {
    constexpr float part = 14;
    std::vector<Lock> locks;
    // The back and the sides, turned in at the neck.
    for (int i = 0; i <= 17; ++i) {
        // 18 locks from 66 to 293.8 degrees leave the face open. The cosine of half the yaw nears
        // 0 at the back, so hair hangs lowest there. Odd locks end 0.005 higher and stand off
        // 0.0025 more, so that neighbours overlap instead of sharing one surface.
        float yaw = 66 + float(i) * 13.4F;
        float low = 0.822F + 0.005F * float(i % 2) + 0.010F * std::abs(std::cos(yaw * pi / 360));
        locks.push_back({yaw, yaw + (i % 2 == 0 ? 4.0F : -4.0F), low, 0.0230F,
                         0.0035F + 0.0025F * float(i % 2), -0.010F});
    }
    // Over the ears and along the cheeks.
    for (float side : {-1.0F, 1.0F}) {
        locks.push_back({side * 52, side * 74, 0.836F, 0.0175F, 0.0060F, -0.004F});
        locks.push_back({side * 40, side * 63, 0.846F, 0.0130F, 0.0070F, -0.002F});
        locks.push_back({side * 34, side * 59, 0.862F, 0.0130F, 0.0070F, 0.000F});
    }
    // Bangs fall to both sides of the parting.
    locks.push_back({part - 34, -60, 0.893F, 0.0150F, 0.0085F, 0.005F});
    locks.push_back({part - 25, -48, 0.915F, 0.0175F, 0.0095F, 0.006F});
    locks.push_back({part - 17, -33, 0.932F, 0.0190F, 0.0105F, 0.006F});
    locks.push_back({part - 9, -18, 0.941F, 0.0180F, 0.0115F, 0.006F});
    locks.push_back({part - 2, -4, 0.948F, 0.0145F, 0.0120F, 0.006F});
    locks.push_back({part + 22, 59, 0.895F, 0.0150F, 0.0085F, 0.005F});
    locks.push_back({part + 14, 46, 0.921F, 0.0180F, 0.0100F, 0.006F});
    locks.push_back({part + 6, 30, 0.939F, 0.0185F, 0.0110F, 0.006F});
    locks.push_back({part + 1, 14, 0.951F, 0.0140F, 0.0115F, 0.006F});
    return locks;
}

Color Mix(Color a, Color b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}

}  // namespace

engine::Geometry Hair() {
    engine::Geometry hair;
    hair.parts.resize(1);
    AddSheet(hair, -180, 180, 0.01F, 1.20F, -0.002F, false);
    // The same sheet again for the view from within, a little deeper, with normals and corner
    // order turned round.
    AddSheet(hair, -180, 180, 0.01F, 1.20F, -0.003F, true);
    float neck = WayDownTo(0.846F);
    AddSheet(hair, 62, 298, 1.1F, neck, 0, false);
    AddSheet(hair, 62, 298, 1.1F, neck, -0.004F, true);
    int number = 0;
    // Each lock reads the texture up to 0.01 higher or lower, so the painted ring of light doesn't
    // circle the head as one even line.
    for (const Lock& lock : Locks()) Add(hair, lock, 0.010F * std::sin(float(++number) * 2.4F));
    // Has to follow the last added vertex, since it makes one weight per position.
    hair.weights.assign(hair.positions.size(),
                        {{uint16_t(BoneNumber("hairAll")), 0, 0, 0}, {1, 0, 0, 0}});
    return hair;
}

engine::Image HairTexture() {
    constexpr int size = 512;
    engine::Image image(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            float u = (float(x) + 0.5F) / size;
            // Row 0 holds the far end of the hair, which matches the v that Add() writes.
            float down = (1 - (float(y) + 0.5F) / size) * longest;
            Color color =
                Mix({0.36F, 0.205F, 0.16F, 1}, {0.56F, 0.345F, 0.25F, 1}, Smooth(0.9F, 2.9F, down));
            // Strands, fine and broad.
            float strands = 0.6F * std::sin(u * 37 + 0.5F * std::sin(down * 2)) +
                            0.4F * std::sin(u * 83 + std::sin(down * 3));
            color = Mix(color, {0.25F, 0.13F, 0.10F, 1}, 0.16F * (0.5F + 0.5F * strands));
            // Edges of a lock lie in its neighbours' shade.
            color = Mix(color, {0.22F, 0.11F, 0.09F, 1},
                        0.55F * Smooth(0.36F, 0.50F, std::abs(u - 0.5F)));
            // A soft ring of light with uneven ends.
            float ring = std::abs(down - 0.98F - 0.10F * (u - 0.5F) * (u - 0.5F)) /
                         (0.085F + 0.035F * strands);
            // The ring's half width varies with the strands between 0.05 and 0.12, so it can't
            // reach 0. Light is full up to a quarter of it and gone at 1.
            color = Mix(color, {0.93F, 0.72F, 0.56F, 1},
                        0.50F * Smooth(1, 0.25F, ring) * Smooth(0.46F, 0.30F, std::abs(u - 0.5F)));
            uint8_t* pixel = &image.pixels[size_t(y * size + x) * 4];
            const float channels[] = {color.r, color.g, color.b, 1};
            for (size_t k = 0; k < 4; ++k) pixel[k] = uint8_t(channels[k] * 255 + 0.5F);
        }
    }
    return image;
}

float HairCovers(Vector3 p) {
    // Only the ears would come through.
    return Egg({std::abs(p.x), p.y, p.z}, {0.101F, 0.905F, -0.006F}, {0.024F, 0.042F, 0.048F});
}
