/*
 * Implements colour parsing, rotations, blends and rounding on top of glm. Angles come in and go
 * out in degrees and become radians only around the trigonometry. Shared helpers keep the ranges:
 * Positive wraps angles to 0 up to below 360, Clamp01 bounds the share of a blend, ToByte bounds
 * colour parts. FromAngles and ToAngles rely on the same order of turns and must change together.
 */
#include "engine/base/Math.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace engine {

namespace {

struct NamedColor {
    std::string_view name;
    std::string_view hex;
};
constexpr NamedColor namedColors[] = {
    {"aqua", "#00FFFF"},    {"black", "#000000"},     {"blue", "#0000FF"},
    {"brown", "#A52A2A"},   {"cyan", "#00FFFF"},      {"darkblue", "#0000A0"},
    {"fuchsia", "#FF00FF"}, {"gray", "#808080"},      {"green", "#008000"},
    {"grey", "#808080"},    {"lightblue", "#ADD8E6"}, {"lime", "#00FF00"},
    {"magenta", "#FF00FF"}, {"maroon", "#800000"},    {"navy", "#000080"},
    {"olive", "#808000"},   {"orange", "#FFA500"},    {"purple", "#800080"},
    {"red", "#FF0000"},     {"silver", "#C0C0C0"},    {"teal", "#008080"},
    {"white", "#FFFFFF"},   {"yellow", "#FFFF00"},    {"clear", "#0000"}};

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    char lower = char(c | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

float Positive(float degrees) {
    float turned = std::fmod(degrees, 360.0F);
    if (turned < 0) turned += 360;
    // A tiny negative angle plus 360 rounds to 360 itself in a float, which is outside the range,
    // so it becomes 0.
    return turned >= 360 ? 0 : turned;
}

uint8_t ToByte(float value) { return uint8_t(std::lround(std::clamp(value, 0.0F, 1.0F) * 255)); }

template <typename T>
T BlendParts(const T& a, const T& b, float share) {
    return a + (b - a) * Clamp01(share);
}

}  // namespace

std::optional<Color> Color::Parse(std::string_view text) {
    if (!text.starts_with('#')) {
        auto found = std::ranges::find(namedColors, text, &NamedColor::name);
        // Names are matched exactly, in lower case; the found hex starts with "#", so this calls
        // itself once at most.
        return found == std::end(namedColors) ? std::nullopt : Parse(found->hex);
    }
    text.remove_prefix(1);
    bool isShort = text.size() == 3 || text.size() == 4;
    if (!isShort && text.size() != 6 && text.size() != 8) return std::nullopt;
    std::array<float, 4> parts{1, 1, 1, 1};
    size_t width = isShort ? 1 : 2;
    for (size_t i = 0; i * width < text.size(); ++i) {
        int high = HexDigit(text[i * width]);
        // With width 1 both digits are the same character, so "#f80" reads as FF, 88, 00, and
        // alpha keeps its 1.
        int low = HexDigit(text[i * width + width - 1]);
        if (high < 0 || low < 0) return std::nullopt;
        parts[i] = float(high * 16 + low) / 255;
    }
    return Color{parts[0], parts[1], parts[2], parts[3]};
}

std::string Color::Hex(bool alpha) const {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string hex;
    for (float part : {r, g, b, a}) {
        hex += digits[ToByte(part) >> 4];
        hex += digits[ToByte(part) & 15];
    }
    return alpha ? hex : hex.substr(0, 6);
}

Color32::Color32(Color color)
    : r(ToByte(color.r)), g(ToByte(color.g)), b(ToByte(color.b)), a(ToByte(color.a)) {}

Color32::operator Color() const {
    return {float(r) / 255, float(g) / 255, float(b) / 255, float(a) / 255};
}

// A default Bounds is a box at zero, which stays included; Of(point, point) starts one without it.
void Bounds::Include(Vector3 point) { *this = Of(glm::min(Min(), point), glm::max(Max(), point)); }

Quaternion FromAngles(Vector3 degrees) {
    // The rightmost factor acts first: {90, 90, 0} takes +Y to +Z about x, then to +X about y.
    return AngleAxis(degrees.y, {0, 1, 0}) * AngleAxis(degrees.x, {1, 0, 0}) *
           AngleAxis(degrees.z, {0, 0, 1});
}

Vector3 ToAngles(const Quaternion& rotation) {
    Vector3 right = rotation * Vector3(1, 0, 0);
    Vector3 up = rotation * Vector3(0, 1, 0);
    Vector3 forward = rotation * Vector3(0, 0, 1);
    // Undoes FromAngles: forward.y is -sin x, while right.y and up.y are sin z and cos z, both
    // times cos x. asin gives x from -90 to 90 only, so other angles may come back than went in,
    // for the same rotation.
    float x = std::asin(std::clamp(-forward.y, -1.0F, 1.0F));
    float y = std::atan2(forward.x, forward.z);
    float z = std::atan2(right.y, up.y);
    if (std::abs(forward.y) >
        0.99999F) {  // straight up or down: the turn about z is told as one about y
        // cos x is nearly 0 here, so the y and z above would come from rounding noise. {90, 40,
        // 10} comes back as {90, 30, 0}.
        y = std::atan2(-right.z, right.x);
        z = 0;
    }
    return {Positive(glm::degrees(x)), Positive(glm::degrees(y)), Positive(glm::degrees(z))};
}

Quaternion AngleAxis(float degrees, Vector3 axis) {
    return glm::angleAxis(glm::radians(degrees), glm::normalize(axis));
}

Quaternion LookRotation(Vector3 direction, Vector3 up) {
    if (glm::dot(direction, direction) == 0) return {};
    Vector3 forward = glm::normalize(direction);
    Vector3 right = glm::cross(up, forward);
    // With `up` parallel to the direction there is no right side to build on, so the shortest turn
    // decides.
    if (glm::dot(right, right) < 1e-12F) return FromTo({0, 0, 1}, forward);
    right = glm::normalize(right);
    return glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward));
}

Quaternion FromTo(Vector3 from, Vector3 to) {
    from = glm::normalize(from);
    to = glm::normalize(to);
    float along = glm::dot(from, to);
    if (along < -0.999999F) {  // half a turn, about any axis across
        // The general formula below would normalize nearly zero here. The axis picked is far
        // enough from `from` for a usable cross product.
        Vector3 across = std::abs(from.x) < 0.9F ? Vector3(1, 0, 0) : Vector3(0, 1, 0);
        return AngleAxis(180, glm::cross(from, across));
    }
    Vector3 axis = glm::cross(from, to);
    // 1 + cos and an axis of length sin are the half angle's cos and sin times one common factor,
    // which normalize removes: 90 degrees give w = 1, then 0.707.
    return glm::normalize(Quaternion(1 + along, axis.x, axis.y, axis.z));
}

float AngleBetween(const Quaternion& a, const Quaternion& b) {
    // q and -q are the same rotation, hence abs; min keeps a dot product rounded above 1 from
    // making acos give NaN.
    return glm::degrees(2 * std::acos(std::min(std::abs(glm::dot(a, b)), 1.0F)));
}

float AngleBetween(Vector3 a, Vector3 b) {
    float lengths = std::sqrt(glm::dot(a, a) * glm::dot(b, b));
    if (lengths < 1e-15F) return 0;
    return glm::degrees(std::acos(std::clamp(glm::dot(a, b) / lengths, -1.0F, 1.0F)));
}

float DeltaAngle(float from, float to) {
    float delta = Positive(to - from);
    return delta > 180 ? delta - 360 : delta;
}

Matrix4 Placement(Vector3 position, const Quaternion& rotation, Vector3 scale) {
    Matrix4 matrix = glm::mat4_cast(rotation);
    // Scaling the columns scales along the object's own axes, before the rotation.
    matrix[0] *= scale.x;
    matrix[1] *= scale.y;
    matrix[2] *= scale.z;
    matrix[3] = Vector4(position, 1);
    return matrix;
}

float Clamp01(float value) { return std::clamp(value, 0.0F, 1.0F); }
float Blend(float a, float b, float share) { return BlendParts(a, b, share); }
Vector2 Blend(Vector2 a, Vector2 b, float share) { return BlendParts(a, b, share); }
Vector3 Blend(Vector3 a, Vector3 b, float share) { return BlendParts(a, b, share); }
Vector4 Blend(Vector4 a, Vector4 b, float share) { return BlendParts(a, b, share); }
Color Blend(Color a, Color b, float share) {
    Vector4 mixed = BlendParts(Vector4(a.r, a.g, a.b, a.a), Vector4(b.r, b.g, b.b, b.a), share);
    return {mixed.x, mixed.y, mixed.z, mixed.w};
}
Quaternion Blend(const Quaternion& a, const Quaternion& b, float share) {
    return glm::slerp(a, b, Clamp01(share));
}

bool AboutEqual(float a, float b) {
    // The floor of about 8e-44 matters only next to zero: 0 and 1e-20 are not equal, as a
    // millionth of 1e-20 is far less than their distance.
    return std::abs(b - a) < std::max(1e-6F * std::max(std::abs(a), std::abs(b)), 1e-44F * 8);
}
bool AboutEqual(Vector2 a, Vector2 b) { return glm::dot(a - b, a - b) < 1e-10F; }
bool AboutEqual(Vector3 a, Vector3 b) { return glm::dot(a - b, a - b) < 1e-10F; }
bool AboutEqual(const Quaternion& a, const Quaternion& b) { return glm::dot(a, b) > 0.999999F; }

double RoundEven(double value, int digits) {
    double factor = std::pow(10, digits);
    return std::nearbyint(value * factor) / factor;  // the default mode rounds halves to even
}

double RoundAway(double value, int digits) {
    double factor = std::pow(10, digits);
    return std::round(value * factor) / factor;
}

}  // namespace engine
