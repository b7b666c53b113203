#pragma once

#define GLM_FORCE_CTOR_INIT
#define GLM_FORCE_SILENT_WARNINGS
#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Metres, degrees, seconds. Y is up, +Z forward, +X right: a positive turn about Y takes +Z to +X.
// Vectors are zero when made, rotations and matrices change nothing.

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Matrix4 = glm::mat4;
using Quaternion = glm::quat;

struct Rect {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    bool Contains(Vector2 point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

/// As stored, not linear; alpha is straight.
struct Color {
    float r = 0;
    float g = 0;
    float b = 0;
    float a = 0;

    /// "#" with 3, 4, 6 or 8 hex digits, or a name.
    static std::optional<Color> Parse(std::string_view text);
    /// 8 hex digits without "#", or 6 when it is opaque and short is asked for.
    std::string Hex(bool alpha = true) const;
    friend bool operator==(const Color&, const Color&) = default;
};

struct Color32 {
    uint8_t r = 0;
    uint8_t g = 0;
    uint8_t b = 0;
    uint8_t a = 0;

    Color32() = default;
    Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    Color32(Color color);
    operator Color() const;
    friend bool operator==(const Color32&, const Color32&) = default;
};

/// An upright box around something.
struct Bounds {
    Vector3 center;
    Vector3 extents;

    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    static Bounds Of(Vector3 min, Vector3 max) { return {(min + max) * 0.5F, (max - min) * 0.5F}; }
    void Include(Vector3 point);
    friend bool operator==(const Bounds&, const Bounds&) = default;
};

struct Ray {
    Vector3 origin;
    Vector3 direction{0, 0, 1};

    Vector3 At(float distance) const { return origin + direction * distance; }
};

/// Points with normal · point + distance = 0; in front of it the sum is positive.
struct Plane {
    Vector3 normal{0, 1, 0};
    float distance = 0;

    float DistanceTo(Vector3 point) const { return glm::dot(normal, point) + distance; }
};

// --- Rotations. Angles turn about z, then x, then y.

Quaternion FromAngles(Vector3 degrees);
/// Each from 0 to below 360.
Vector3 ToAngles(const Quaternion& rotation);
Quaternion AngleAxis(float degrees, Vector3 axis);
/// +Z along the direction, +Y as near to `up` as it can be.
Quaternion LookRotation(Vector3 direction, Vector3 up = {0, 1, 0});
/// The shortest turn that takes one direction to the other.
Quaternion FromTo(Vector3 from, Vector3 to);
inline Quaternion Inverse(const Quaternion& rotation) { return glm::inverse(rotation); }
/// Degrees from 0 to 180.
float AngleBetween(const Quaternion& a, const Quaternion& b);
float AngleBetween(Vector3 a, Vector3 b);
/// The shortest way from one angle to the other, above -180 to 180.
float DeltaAngle(float from, float to);

Matrix4 Placement(Vector3 position, const Quaternion& rotation, Vector3 scale);
inline Matrix4 Inverse(const Matrix4& matrix) { return glm::inverse(matrix); }

// --- Blends. The share is clamped to 0..1; rotations turn the short way.

float Clamp01(float value);
float Blend(float a, float b, float share);
Vector2 Blend(Vector2 a, Vector2 b, float share);
Vector3 Blend(Vector3 a, Vector3 b, float share);
Vector4 Blend(Vector4 a, Vector4 b, float share);
Color Blend(Color a, Color b, float share);
Quaternion Blend(const Quaternion& a, const Quaternion& b, float share);

// --- About equal: vectors within a squared distance of 1e-10, rotations with a dot product above 0.999999.

bool AboutEqual(float a, float b);
bool AboutEqual(Vector2 a, Vector2 b);
bool AboutEqual(Vector3 a, Vector3 b);
bool AboutEqual(const Quaternion& a, const Quaternion& b);

// --- Rounding to whole numbers: halves to the even neighbour, or away from zero.

double RoundEven(double value, int digits = 0);
double RoundAway(double value, int digits = 0);

}  // namespace engine
