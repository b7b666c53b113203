#include "tools/make-content/figure/Lap.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "tools/make-content/common/Motions.h"
#include "tools/make-content/common/Pose.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"

using engine::Matrix4;
using engine::Vector2;
using engine::Vector3;
using field::Smooth;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
/// From here up cloth does what its bones say; from `hips` down it leaves the trunk.
constexpr float waist = 0.610F;
constexpr float hips = 0.556F;

/// Who sits, as the cloth finds them.
class Seated {
public:
    Seated() {
        Pose pose = Sitting(0);
        pose.turns["hips"] = {};
        pose.Both("lowerArm_L", "lowerArm_R", {-50, 0, 0});
        for (int i = 0; i < int(Skeleton().size()); ++i) {
            const Posed posed = Find(pose, i);
            moves_.push_back(engine::Placement(posed.at, posed.turn, Vector3(1)) *
                             engine::Placement(-Skeleton()[size_t(i)].at, {}, Vector3(1)));
        }
        hips_ = moves_[size_t(BoneNumber("pelvis_scale"))];
        hip_ = Moved("upperLeg_L");
        knee_ = Moved("lowerLeg_L");
        along_ = glm::normalize(Vector3(0, knee_.y - hip_.y, knee_.z - hip_.z));
        up_ = glm::cross(along_, Vector3(1, 0, 0));
    }

    /// What bones do to a corner.
    [[nodiscard]] Matrix4 MoveOf(const engine::BoneWeights& weights) const {
        Matrix4 move(0);
        float sum = 0;
        for (size_t i = 0; i < 4; ++i) {
            move += moves_[weights.bones[i]] * weights.weights[i];
            sum += weights.weights[i];
        }
        return move / sum;
    }

    [[nodiscard]] Vector3 Place(Vector3 p, const engine::BoneWeights& weights) const {
        const bool isFigures = std::ranges::all_of(
            weights.bones, [this](size_t bone) { return bone < moves_.size(); });
        return (isFigures ? MoveOf(weights) : moves_[size_t(BoneNumber("head"))]) *
               engine::Vector4(p, 1);
    }

    /// Where it hangs from the trunk, not wider than the thighs: from the front nobody sees its ends.
    [[nodiscard]] Vector3 Hang(Vector3 p) const {
        p.x *= 1 - 0.17F * Smooth(0.570F, 0.500F, p.y);
        return hips_ * engine::Vector4(p, 1);
    }

    /// Where cloth of a standing figure lies that is so far off the skirt's outside.
    /// `end` is 1 at its hem.
    [[nodiscard]] Vector3 Lie(Vector3 p, float off, float end) const {
        if (p.y >= hips) return hips_ * engine::Vector4(p, 1);
        const float turn = std::atan2(p.x, p.z + 0.003F);
        const float down = Joint("upperLeg_L").y - p.y;
        // From the waist it bends on to the thighs: in front at once, behind around the seat.
        const float bent = glm::mix(0.030F, 0.085F, Smooth(0.5F, 2.4F, std::abs(turn)));
        if (down >= bent) return OnThighs(turn, down, off, end);
        const Vector3 from = hips_ * engine::Vector4(p.x, hips, p.z, 1);
        const Vector3 to = OnThighs(turn, bent, off, end);
        const Vector3 corner(glm::mix(from.x, to.x, 0.5F), std::min(to.y, from.y), from.z);
        const float share = (hips - p.y) / (hips - Joint("upperLeg_L").y + bent);
        return glm::mix(glm::mix(from, corner, share), glm::mix(corner, to, share), share);
    }

private:
    [[nodiscard]] Vector3 Moved(const char* bone) const {
        return moves_[size_t(BoneNumber(bone))] * engine::Vector4(Joint(bone), 1);
    }

    /// Around both thighs, so far from the hips.
    [[nodiscard]] Vector3 OnThighs(float turn, float down, float off, float end) const {
        // In front the thighs begin at the belly; the hem lies as far out all around.
        const float belly = 0.045F * Smooth(1.5F, 0.7F, std::abs(turn));
        const float far = down + belly * Smooth(0.170F, 0.020F, down);
        const float share = far / glm::distance(hip_, knee_);
        const Vector3 left = glm::mix(hip_, knee_, share);
        const float middle = std::abs(left.x);
        // Its end lies close: nobody looks into it.
        const float round = glm::mix(0.0475F, 0.0325F, std::min(share, 1.0F)) +
                            off * glm::mix(1.0F, 0.55F, Smooth(0.45F, 0.85F, share));
        // The way around: flat above, around the outer thigh, flat below.
        const float whole = 2 * middle + pi * round;
        float way = std::abs(turn) / pi * whole;
        Vector2 at;
        if (way < middle) {
            at = {way, round};
        } else if (way < middle + pi * round) {
            const float angle = (way - middle) / round;
            // On the seat it is pressed flat.
            const float flat = angle > pi / 2 ? glm::mix(0.65F, 1.0F, end) : 1.0F;
            at = {
                middle + round * std::pow(std::sin(angle), flat),
                round * std::copysign(std::pow(std::abs(std::cos(angle)), flat), std::cos(angle))};
        } else {
            at = {whole - way, -round};
        }
        // Between the thighs it sags, and meets what lies on the seat.
        if (at.x < middle) {
            const float aside = 1 - at.x / middle;
            const float deep = aside * aside * (2 - aside * aside);
            // Above only a little: the hem runs across both.
            const float sag = Smooth(0.25F, 0.9F, share) * deep;
            const float above = round * (1 - 0.22F * sag);
            // At the hem what lies on the seat comes up to it: nobody looks in between the thighs.
            if (at.y > 0) {
                at.y = above;
            } else {
                // Beside, the thighs hide it.
                const float up =
                    glm::mix(0.70F * round, above - 0.0015F, Smooth(0.55F, 0.85F, aside));
                at.y = glm::mix(at.y * (1 - 0.5F * sag), up, end * Smooth(0, 0.5F, aside));
            }
        }
        // Below there is room for what is worn under it.
        at.y -= 0.0040F * Smooth(0, -0.5F * round, at.y);
        return Vector3(std::copysign(at.x, turn), left.y, left.z) + up_ * at.y;
    }

    std::vector<Matrix4> moves_;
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

}  // namespace

std::vector<Vector3> SeatedPositions(const engine::Geometry& worn,
                                     const std::vector<engine::Shape>& shapes) {
    std::vector<Vector3> positions = worn.positions;
    for (const engine::Shape& shape : shapes) {
        if (shape.name != "lap") continue;
        for (size_t i = 0; i < shape.indices.size(); ++i)
            positions[shape.indices[i]] += shape.positions[i];
    }
    for (size_t i = 0; i < positions.size(); ++i)
        positions[i] = WhoSits().Place(positions[i], worn.weights[i]);
    return positions;
}

engine::Shape LapOf(const engine::Geometry& cloth, const Field& solid, float gap, bool isSatOn) {
    const Seated& seated = WhoSits();
    engine::Shape lap{.name = "lap"};
    const float hem = std::ranges::min(cloth.positions, {}, &Vector3::y).y;
    // Shorts below a skirt end here: above, it would meet them.
    const float from = std::min(hem + 0.045F, 0.398F);
    // What reaches farther closes around the thighs, so that nobody sees what is worn below.
    // Coats leave room for trousers.
    const float close = 0.9F * Smooth(0.380F, 0.350F, hem) * Smooth(0.015F, 0.010F, gap);
    auto lie = [&](Vector3 p) {
        const float end = isSatOn ? Smooth(from, hem, p.y) : 0;
        // Tops lie close at the sides: their ends would stand open there like pockets.
        const float aside = isSatOn ? 0 : Smooth(0.9F, 1.4F, std::abs(std::atan2(p.x, p.z)));
        const float off = std::clamp(solid(p), -0.0022F, 0.0016F) + gap * (1 - 0.7F * aside);
        const Vector3 lies = seated.Lie(p, off * (1 - close * end), end);
        const float behind = isSatOn ? 0 : Smooth(1.7F, 2.3F, std::abs(std::atan2(p.x, p.z)));
        return behind > 0 ? glm::mix(lies, seated.Hang(p), behind) : lies;
    };
    for (size_t i = 0; i < cloth.positions.size(); ++i) {
        const Vector3 p = cloth.positions[i];
        const bool isSleeve = p.y > 0.54F && std::abs(p.x) > 0.12F;
        if (p.y >= waist || isSleeve) continue;
        const Matrix4 back = glm::inverse(seated.MoveOf(cloth.weights[i]));
        const Vector3 lies = lie(p);
        const float share = Smooth(waist, waist - 0.025F, p.y);
        lap.indices.push_back(uint32_t(i));
        lap.positions.push_back((Vector3(back * engine::Vector4(lies, 1)) - p) * share);
        // How it turns: by two directions on it.
        const Vector3 normal = cloth.normals[i];
        const Vector3 a = glm::normalize(
            glm::cross(normal, std::abs(normal.y) < 0.9F ? Vector3(0, 1, 0) : Vector3(1, 0, 0)));
        const Vector3 b = glm::cross(normal, a);
        constexpr float step = 0.002F;
        const Vector3 turned = glm::mat3(back) * glm::cross(lie(p + a * step) - lie(p - a * step),
                                                            lie(p + b * step) - lie(p - b * step));
        lap.normals.push_back((glm::normalize(turned) - normal) * share);
    }
    return lap;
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
