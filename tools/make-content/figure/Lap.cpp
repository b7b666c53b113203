#include "tools/make-content/figure/Lap.h"

#include <algorithm>
#include <functional>
#include <numbers>

#include "tools/make-content/common/Motions.h"
#include "tools/make-content/common/Pose.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Drape.h"
#include "tools/make-content/figure/Tailor.h"

using engine::Matrix4;
using engine::Vector2;
using engine::Vector3;
using field::Smooth;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
/// From here up cloth does what its bones say; from `hips` down it leaves the trunk.
constexpr float waist = 0.610F;
constexpr float hips = 0.556F;

/// What a pose's bones do to cloth.
class Moves {
public:
    explicit Moves(const Pose& pose) {
        for (int i = 0; i < int(Skeleton().size()); ++i) {
            const Posed posed = Find(pose, i);
            moves_.push_back(engine::Placement(posed.at, posed.turn, Vector3(1)) *
                             engine::Placement(-Skeleton()[size_t(i)].at, {}, Vector3(1)));
        }
    }

    [[nodiscard]] const Matrix4& Of(std::string_view bone) const {
        return moves_[size_t(BoneNumber(bone))];
    }
    [[nodiscard]] Vector3 Joint(const char* bone) const {
        return Of(bone) * engine::Vector4(::Joint(bone), 1);
    }

    [[nodiscard]] Matrix4 Of(const engine::BoneWeights& weights) const {
        // What has no bone of the figure goes with the head.
        if (std::ranges::any_of(weights.bones,
                                [this](size_t bone) { return bone >= moves_.size(); }))
            return Of("head");
        Matrix4 move(0);
        float sum = 0;
        for (size_t i = 0; i < 4; ++i) {
            move += moves_[weights.bones[i]] * weights.weights[i];
            sum += weights.weights[i];
        }
        return move / sum;
    }

private:
    std::vector<Matrix4> moves_;
};

/// Who sits, as the cloth finds them.
class Seated {
public:
    Seated() {
        hips_ = moves.Of("pelvis_scale");
        hip_ = moves.Joint("upperLeg_L");
        knee_ = moves.Joint("lowerLeg_L");
        along_ = glm::normalize(Vector3(0, knee_.y - hip_.y, knee_.z - hip_.z));
        up_ = glm::cross(along_, Vector3(1, 0, 0));
    }

    Moves moves{[] {
        Pose pose = Sitting(0);
        pose.turns["hips"] = {};
        // Drivers' thighs are lower.
        pose.Both("upperLeg_L", "upperReg_R", {6, 0, 0});
        pose.Both("lowerLeg_L", "lowerReg_R", {-6, 0, 0});
        // As far as hands at a wheel or a face need it: sleeves keep their corners there from afar, too.
        pose.Both("lowerArm_L", "lowerArm_R", {-110, 0, 0});
        return pose;
    }()};

    /// Where it hangs from the trunk, not wider than the thighs: from the front nobody sees its ends.
    [[nodiscard]] Vector3 Hang(Vector3 p) const {
        p.x *= 1 - 0.17F * Smooth(0.570F, 0.500F, p.y);
        // Round like what it lies on, and under that a little.
        const float under = std::clamp((0.515F - p.y) / 0.085F, 0.0F, 1.0F);
        p.z *= 1 - 0.30F * under * under;
        return hips_ * engine::Vector4(p, 1);
    }

    /// No closer to the thighs than that.
    [[nodiscard]] Vector3 OffThighs(Vector3 p, float off) const {
        const float side = std::copysign(1.0F, p.x * hip_.x);
        const Vector3 hip = hip_ * Vector3(side, 1, 1);
        const Vector3 thigh = knee_ * Vector3(side, 1, 1) - hip;
        const float share =
            std::clamp(glm::dot(p - hip, thigh) / glm::dot(thigh, thigh), 0.0F, 1.0F);
        const Vector3 away = p - hip - thigh * share;
        const float far = std::max(glm::length(away), 0.0001F);
        const float least = glm::mix(0.0475F, 0.0325F, share) + off;
        // Softly, so that it doesn't show where they press.
        constexpr float soft = 0.020F;
        const float near = std::max(soft - std::abs(least - far), 0.0F) / soft;
        const float out = std::max(least - far, 0.0F) + near * near * soft / 4;
        return p + away * (out / far) * Smooth(1.0F, 0.8F, share);
    }

    struct Cloth {
        /// From the thighs.
        float off;
        /// 1 at its hem.
        float end;
        /// What reaches over the knees hangs so far below the hips when it hangs; 0 for what doesn't.
        float length;
        /// Nobody sits on it: its front covers the thighs down to their sides, its back falls down behind the seat.
        bool isCoat = false;
    };
    /// Where a point of the standing figure's cloth lies.
    [[nodiscard]] Vector3 Lie(Vector3 p, const Cloth& cloth) const {
        if (p.y >= hips) return hips_ * engine::Vector4(p, 1);
        float turn = std::atan2(p.x, p.z + 0.003F);
        if (cloth.isCoat) turn = std::copysign(std::min(std::abs(turn) * 1.3F, 1.65F), turn);
        const float down = Joint("upperLeg_L").y - p.y;
        // From the waist it bends on to the thighs: in front at once, behind around the seat.
        const float bend = BendOf(turn);
        if (down >= bend) return OnThighs(turn, down, cloth);
        const Vector3 from = hips_ * engine::Vector4(p.x, hips, p.z, 1);
        const Vector3 to = OnThighs(turn, bend, cloth);
        const Vector3 corner(glm::mix(from.x, to.x, 0.5F), std::min(to.y, from.y), from.z);
        const float share = (hips - p.y) / (hips - Joint("upperLeg_L").y + bend);
        return glm::mix(glm::mix(from, corner, share), glm::mix(corner, to, share), share);
    }

    /// 1 for what lies on the thighs, 0 for what is below them.
    static float IsBefore(float turn) { return Smooth(2.3F, 0.9F, std::abs(turn)); }

private:
    static constexpr float overKnees = 0.285F;

    static float BendOf(float turn) {
        return glm::mix(0.030F, 0.085F, Smooth(0.5F, 2.4F, std::abs(turn)));
    }

    /// How far from the hips it lies on the thighs.
    static float Ahead(float turn, float down, const Cloth& cloth) {
        const float length = cloth.length;
        // In front the thighs begin at the belly; the hem lies as far out all around.
        const float belly = 0.045F * Smooth(1.5F, 0.7F, std::abs(turn));
        auto lies = [belly](float low) { return low + belly * Smooth(0.170F, 0.020F, low); };
        if (length <= 0) return lies(down);
        // From where it bends it is stretched evenly, so that its front reaches over the knees.
        const float bend = BendOf(turn);
        const float from = lies(bend);
        const float to =
            cloth.isCoat ? overKnees : glm::mix(lies(length), overKnees, IsBefore(turn));
        return from + (to - from) * (down - bend) / (length - bend);
    }

    /// Around both thighs, so far from the hips.
    [[nodiscard]] Vector3 OnThighs(float turn, float down, const Cloth& cloth) const {
        const float far = Ahead(turn, down, cloth);
        const float thigh = glm::distance(hip_, knee_);
        const float share = std::min(far / thigh, 1.0F);
        const Vector3 left = glm::mix(hip_, knee_, share);
        const float middle = std::abs(left.x);
        // Its end lies close: nobody looks into it.
        const float trousers = Smooth(0.010F, 0.015F, cloth.off);
        float off = cloth.off * glm::mix(1.0F, 0.55F, Smooth(0.45F, 0.85F, share));
        if (cloth.length > 0) {
            // Unless it reaches over the knees, or over trousers; at the belly there is no room for these.
            const float room = std::max(IsBefore(turn), trousers);
            off = glm::mix(off, cloth.off * glm::mix(1.0F, 1.0F + 0.12F * trousers, share), room);
            off = glm::mix(std::min(off, 0.0105F), off, Smooth(0.075F, 0.105F, far));
        }
        const float round = glm::mix(0.0475F, 0.0325F, share) + off;
        // The way around: flat above, around the outer thigh, flat below.
        const float whole = 2 * middle + pi * round;
        float way = std::abs(turn) / pi * whole;
        Vector2 at;
        if (way < middle) {
            at = {way, round};
        } else if (way < middle + pi * round) {
            const float angle = (way - middle) / round;
            // On the seat it is pressed flat.
            const float flat = angle > pi / 2 ? glm::mix(0.65F, 1.0F, cloth.end) : 1.0F;
            at = {
                middle + round * std::pow(std::sin(angle), flat),
                round * std::copysign(std::pow(std::abs(std::cos(angle)), flat), std::cos(angle))};
        } else {
            at = {whole - way, -round};
        }
        // Between the thighs it sags a little: the hem runs across both.
        if (at.x < middle) {
            const float aside = 1 - at.x / middle;
            const float deep = aside * aside * (2 - aside * aside);
            at.y *= 1 - (at.y > 0 ? 0.15F : 0.5F) * Smooth(0.25F, 0.9F, share) * deep;
        }
        // Below there is room for what is worn under it.
        at.y -= 0.0075F * Smooth(0, -0.5F * round, at.y);
        const Vector3 axis(std::copysign(at.x, turn), left.y, left.z);
        // Over the knees it falls down: from the front nobody looks in between the thighs. Those of trousers are square.
        float over = std::max(far - thigh, 0.0F);
        const float high = std::max(at.y, 0.010F);
        // A coat's hem is as high beside the knees as before them.
        constexpr float hem = 0.020F;
        if (cloth.isCoat)
            over *= (high * pi / 2 + std::max(hem + at.y - high, 0.0F)) / (overKnees - thigh);
        const float bend = std::min(over / high, pi / 2);
        const float square = glm::mix(1.0F, 0.5F, trousers);
        const float room = cloth.isCoat ? 1.12F : 1.0F;
        const float ahead = room * high * std::pow(std::sin(bend), square);
        const float low = high * (1 - std::pow(std::max(std::cos(bend), 0.0F), square));
        return axis + up_ * (at.y - low) + along_ * ahead - Vector3(0, over - high * bend, 0);
    }

    Matrix4 hips_;
    Vector3 hip_;
    Vector3 knee_;
    Vector3 along_;
    Vector3 up_;
};

const Seated& WhoSits() {
    static const Seated seated;
    return seated;
}

/// One thigh far ahead, the other one behind.
Pose Striding(bool isRight, float share) {
    Pose pose;
    const std::string sides[] = {"Leg_L", "Reg_R"};
    pose.turns["upper" + sides[isRight]] = {-50 * share, 0, 0};
    pose.turns["lower" + sides[isRight]] = {45 * share, 0, 0};
    pose.turns["upper" + sides[!isRight]] = {35 * share, 0, 0};
    pose.turns["lower" + sides[!isRight]] = {30 * share, 0, 0};
    return pose;
}

std::vector<Vector3> PositionsIn(const Moves& moves, std::string_view name,
                                 const engine::Geometry& worn,
                                 const std::vector<engine::Shape>& shapes) {
    std::vector<Vector3> positions = worn.positions;
    for (const engine::Shape& shape : shapes) {
        if (shape.name != name) continue;
        for (size_t i = 0; i < shape.indices.size(); ++i)
            positions[shape.indices[i]] += shape.positions[i];
    }
    for (size_t i = 0; i < positions.size(); ++i)
        positions[i] = moves.Of(worn.weights[i]) * engine::Vector4(positions[i], 1);
    return positions;
}

}  // namespace

std::vector<Vector3> SeatedPositions(const engine::Geometry& worn,
                                     const std::vector<engine::Shape>& shapes) {
    return PositionsIn(WhoSits().moves, "lap", worn, shapes);
}

std::vector<Vector3> StridingPositions(const engine::Geometry& worn,
                                       const std::vector<engine::Shape>& shapes, bool isRight) {
    return PositionsIn(Moves(Striding(isRight, 1)), isRight ? "strideRight" : "strideLeft", worn,
                       shapes);
}

namespace {

/// What brings cloth to where it lies in a pose, besides its bones; `shareAt` is 0 where these do it alone.
/// `lie` tells it for the solid's outside: the cloth stays as thick as it is.
engine::Shape Laid(const char* name, const engine::Geometry& cloth, const Field& solid,
                   const Moves& moves, const std::function<Vector3(Vector3)>& lie,
                   const std::function<float(Vector3)>& shareAt) {
    engine::Shape laid{.name = name};
    for (size_t i = 0; i < cloth.positions.size(); ++i) {
        const Vector3 p = cloth.positions[i];
        const bool isSleeve = p.y > 0.54F && std::abs(p.x) > 0.12F;
        const float share = shareAt(p);
        if (share <= 0 || isSleeve) continue;
        const Vector3 out = NormalsOf(solid, {&p, 1}).front();
        const float off = std::clamp(solid(p), -0.0060F, 0.0018F);
        const Vector3 outside = p - out * off;
        // How it turns: by two directions on it.
        const Vector3 a = glm::normalize(
            glm::cross(out, std::abs(out.y) < 0.9F ? Vector3(0, 1, 0) : Vector3(1, 0, 0)));
        const Vector3 b = glm::cross(out, a);
        auto moved = [&](Vector3 way) {
            constexpr float step = 0.002F;
            return lie(outside + way * step) - lie(outside - way * step);
        };
        const Vector3 newA = glm::normalize(moved(a));
        const Vector3 newOut = glm::normalize(glm::cross(newA, moved(b)));
        const glm::mat3 turn = glm::mat3(newA, glm::cross(newOut, newA), newOut) *
                               glm::transpose(glm::mat3(a, b, out));
        const Matrix4 back = glm::inverse(moves.Of(cloth.weights[i]));
        // Where it bends much, its inside stays inside.
        const float inside = off < -0.0018F ? 1.5F : 1.0F;
        const Vector3 lies = lie(outside) + newOut * (off * inside);
        const Vector3 normal = glm::mat3(back) * turn * cloth.normals[i];
        laid.indices.push_back(uint32_t(i));
        laid.positions.push_back((Vector3(back * engine::Vector4(lies, 1)) - p) * share);
        laid.normals.push_back((glm::normalize(normal) - cloth.normals[i]) * share);
    }
    return laid;
}

}  // namespace

engine::Shape LapOf(const engine::Geometry& cloth, const Field& solid, float gap, bool isSatOn) {
    const Seated& seated = WhoSits();
    const float hem = std::ranges::min(cloth.positions, {}, &Vector3::y).y;
    // Shorts below a skirt end here: above, it would meet them.
    const float from = std::min(hem + 0.045F, 0.398F);
    // What reaches farther closes around the thighs, so that nobody sees what is worn below.
    // Coats leave room for trousers.
    const float close = 0.9F * Smooth(0.380F, 0.350F, hem) * Smooth(0.015F, 0.010F, gap);
    const float length = isSatOn ? Joint("upperLeg_L").y - hem : 0;
    const bool isCoat = isSatOn && gap > 0.015F;
    auto lie = [&](Vector3 p) {
        if (isCoat) {
            const Vector3 before = seated.Lie(p, {gap, 0, length, true});
            // Its sides run from the knees back to where it hangs. There it ends with the thighs, as a shorter one
            // would: farther down is the seat.
            const float behind = Smooth(1.1F, 2.5F, std::abs(std::atan2(p.x, p.z)));
            if (p.y < hips) {
                const Vector3 way = glm::normalize(Vector3(p.x, 0, p.z));
                p = OnOutside(solid, {0, glm::mix(hips, p.y, 0.50F), 0}, way);
            }
            const Vector3 lies = glm::mix(before, seated.Hang(p), behind);
            return glm::mix(lies, seated.OffThighs(lies, gap), Smooth(0, 0.25F, behind));
        }
        const float end = isSatOn ? Smooth(from, hem, p.y) : 0;
        // Tops lie close at the sides: their ends would stand open there like pockets.
        const float aside = isSatOn ? 0 : Smooth(0.9F, 1.4F, std::abs(std::atan2(p.x, p.z)));
        const float off = gap * (1 - 0.7F * aside);
        const float tight = close * end * (1 - Seated::IsBefore(std::atan2(p.x, p.z)));
        const Vector3 lies = seated.Lie(p, {off * (1 - tight), end, length});
        const float behind = isSatOn ? 0 : Smooth(1.7F, 2.3F, std::abs(std::atan2(p.x, p.z)));
        return behind > 0 ? glm::mix(lies, seated.Hang(p), behind) : lies;
    };
    return Laid("lap", cloth, solid, seated.moves, lie,
                [](Vector3 p) { return Smooth(waist, waist - 0.025F, p.y); });
}

engine::Shape StrideOf(const engine::Geometry& cloth, const Field& solid, Layer layer,
                       bool isRight) {
    // A skirt that lay on the raised thigh as far up as that would come through a top's hem.
    Drape drape(solid, std::ranges::min(cloth.positions, {}, &Vector3::y).y,
                layer == Layer::Top ? 0.020F : 0, layer == Layer::Below ? 0.025F : 0);
    auto legsAt = [isRight](float share) {
        const Moves moves(Striding(isRight, share));
        auto leg = [&moves](const char* hip, const char* knee, const char* ankle) {
            return LegLine{moves.Joint(hip), moves.Joint(knee), moves.Joint(ankle)};
        };
        return Legs{leg("upperLeg_L", "lowerLeg_L", "foot_L"),
                    leg("upperReg_R", "lowerReg_R", "foot_R")};
    };
    constexpr int steps = 40;
    for (int step = 1; step < steps; ++step) drape.Push(legsAt(float(step) / steps), 12);
    drape.Push(legsAt(1), 100);
    drape.Smoothen(legsAt(1));
    return Laid(
        isRight ? "strideRight" : "strideLeft", cloth, solid, Moves(Striding(isRight, 1)),
        [&drape](Vector3 p) { return drape.Lie(p); },
        [](Vector3 p) { return Smooth(Drape::top, Drape::top - 0.030F, p.y); });
}

engine::Shape ShortLapOf(const engine::Geometry& cloth) {
    engine::Shape lap{.name = "lap"};
    const Vector3 hip = Joint("upperLeg_L");
    const Vector3 knee = Joint("lowerLeg_L");
    for (size_t i = 0; i < cloth.positions.size(); ++i) {
        const Vector3 p = cloth.positions[i];
        // Below the knees they hang as they did.
        const float share = Smooth(0.470F, 0.385F, p.y) * Smooth(0.160F, 0.250F, p.y);
        if (share <= 0) continue;
        const Vector3 middle = glm::mix(hip, knee, (hip.y - p.y) / (hip.y - knee.y));
        const Vector3 out(p.x - std::copysign(middle.x, p.x), 0, p.z - middle.z);
        // Its inside stays inside.
        const float gap =
            glm::dot(cloth.normals[i], glm::normalize(out)) > 0.3F ? 0.0065F : 0.0005F;
        const float far = std::max(LegAt(p) - gap, 0.0F);
        lap.indices.push_back(uint32_t(i));
        lap.positions.push_back(-glm::normalize(out) * far * share);
        lap.normals.emplace_back();
    }
    return lap;
}
