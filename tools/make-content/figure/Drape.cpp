/*
 * Moves a skirt's cloth with the legs by means of a coarse net around the body. The constructor
 * lays the net on the outside of the solid and ties its points; this rest form stays, while Push
 * and Smoothen change a second copy of the points. Push lets legs press the net outwards and the
 * ties pull it together, and Smoothen evens out what has moved. Lie then carries any point of the
 * cloth from the rest net to the moved one, so it comes after them.
 */
#include "tools/make-content/figure/Drape.h"

#include <numbers>

#include "tools/make-content/figure/Tailor.h"

using engine::Vector3;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr size_t columns = 64;
constexpr size_t rows = 32;
/// These stay as they are.
constexpr size_t held = 3;
/// Around this line it is a net of turns and heights.
constexpr float middle = -0.003F;

// Columns close to a ring: column 64 is column 0 again. Rows don't wrap, so callers have to keep
// them below 32.
size_t Number(size_t row, size_t column) { return row * columns + column % columns; }

}  // namespace

// Points are appended row by row from the top to the hem, which is the order that Number counts
// in. Turn 0 is in front, towards z, the same angle that Lie computes.
Drape::Drape(const Field& solid, float hem, float trousers, float sinks)
    : hem_(hem), trousers_(trousers), sinks_(sinks) {
    for (size_t row = 0; row < rows; ++row) {
        const float y = glm::mix(top, hem, float(row) / (rows - 1));
        for (size_t column = 0; column < columns; ++column) {
            const float turn = 2 * pi * float(column) / columns;
            rest_.push_back(OnOutside(solid, {0, y, middle}, {std::sin(turn), 0, std::cos(turn)}));
        }
    }
    now_ = rest_;
    for (size_t row = 0; row < rows; ++row) {
        for (size_t column = 0; column < columns; ++column) {
            const size_t at = Number(row, column);
            Tie(at, Number(row, column + 1), 0.5F);
            // Farther ones keep it from folding.
            Tie(at, Number(row, column + 4), 0.2F);
            if (row + 1 < rows) {
                Tie(at, Number(row + 1, column), 0.5F);
                Tie(at, Number(row + 1, column + 1), 0.2F);
                // The other diagonal, so that a square resists leaning to either side.
                Tie(Number(row, column + 1), Number(row + 1, column), 0.2F);
            }
            if (row + 4 < rows) Tie(at, Number(row + 4, column), 0.2F);
        }
    }
}

// The length is taken from the rest net, so that a net that hasn't moved pulls nowhere. The upper
// point has to be a, because Push asks only a whether its partner must do the whole way.
void Drape::Tie(size_t a, size_t b, float press) {
    links_.push_back({a, b, glm::distance(rest_[a], rest_[b]), press});
}

void Drape::Push(const Legs& legs, int rounds) {
    // It would like to hang as it did.
    constexpr float back = 0.01F;
    for (int round = 0; round < rounds; ++round) {
        // The first three rows are skipped here as everywhere: they hold the net at the waist.
        for (size_t i = held * columns; i < now_.size(); ++i)
            now_[i] += (rest_[i] - now_[i]) * back;
        for (const Link& link : links_) {
            const Vector3 way = now_[link.b] - now_[link.a];
            const float far = glm::length(way);
            // Stretched ties are corrected fully, pressed ones only by their share. With a length
            // of 0.010, one at 0.012 moves both ends by 0.001; one at 0.008 with a press of 0.5
            // moves them by 0.0005.
            const float share = far > link.length ? 1.0F : link.press;
            const bool isHeld = link.a < held * columns;
            const Vector3 move = way * ((far - link.length) / far * share * (isHeld ? 1.0F : 0.5F));
            if (!isHeld) now_[link.a] += move;
            if (link.b >= held * columns) now_[link.b] -= move;
        }
        // Comes last in a round, so that the legs and not the ties have the final word.
        PushOut(legs);
    }
}

// Evens out how far points have moved, not where they are: folds of the rest form remain.
void Drape::Smoothen(const Legs& legs) {
    for (int round = 0; round < 12; ++round) {
        // Every point reads the round before, so the order of the loop doesn't matter.
        const std::vector<Vector3> before = now_;
        auto moved = [&](size_t at) { return before[at] - rest_[at]; };
        for (size_t row = held; row < rows; ++row) {
            for (size_t column = 0; column < columns; ++column) {
                const size_t at = Number(row, column);
                Vector3 around =
                    moved(Number(row, column + 1)) + moved(Number(row, column + columns - 1));
                // The last row has none below it and counts its two side neighbours twice, which
                // keeps the division by 4 right.
                around += row + 1 < rows ? moved(at + columns) + moved(at - columns) : around;
                // Goes 0.6 of the way to the neighbours' mean: moved by 0.010 among 0.005, it ends
                // at 0.007.
                now_[at] = before[at] + (around / 4.0F - moved(at)) * 0.6F;
            }
        }
        PushOut(legs);
    }
}

void Drape::PushOut(const Legs& legs) {
    // Cloth spans from thigh to thigh: there are more of them between both.
    constexpr int between = 6;
    constexpr float gap = 0.0075F;
    std::array<LegLine, between + 1> all;
    for (int i = 0; i <= between; ++i) {
        const float share = float(i) / between;
        // The first and the last are the legs themselves, the five others lie evenly between them.
        all[size_t(i)] = {glm::mix(legs[0].hip, legs[1].hip, share),
                          glm::mix(legs[0].knee, legs[1].knee, share),
                          glm::mix(legs[0].ankle, legs[1].ankle, share)};
    }
    auto out = [this](Vector3& p, Vector3 a, Vector3 b, float radiusA, float radiusB, float bulge) {
        const Vector3 along = b - a;
        // The nearest place on the line, held between its ends; both ends must differ.
        const float share = std::clamp(glm::dot(p - a, along) / glm::dot(along, along), 0.0F, 1.0F);
        const Vector3 away = p - a - along * share;
        const float far = glm::length(away);
        // In front, where the thigh leaves the trunk, skin bulges.
        const float ahead = std::max(away.z, 0.0F) / std::max(far, 0.0001F);
        // Without trousers and sinking, at the hip this is 0.0475 + 0.0075 = 0.055 behind the
        // thigh and 0.009 more straight ahead.
        const float least = glm::mix(radiusA, radiusB, share) + gap +
                            trousers_ * glm::mix(0.3F, 1.0F, share) +
                            bulge * std::sqrt(ahead) * (1 - field::Smooth(0.2F, 0.8F, share)) -
                            sinks_ * ahead * (1 - field::Smooth(0.16F, 0.41F, share));
        if (far < least) p += away * ((least - far) / std::max(far, 0.0001F));
    };
    for (size_t i = held * columns; i < now_.size(); ++i) {
        for (int k = 0; k <= between; ++k) {
            const LegLine& leg = all[size_t(k)];
            // Those between are slimmer: there it sags a little.
            const float slim = k == 0 || k == between ? 0 : 0.006F;
            out(now_[i], leg.hip, leg.knee, 0.0475F - slim, 0.0325F - slim, 0.009F);
            // Shins push only for the real legs, so nothing holds the cloth off between them.
            if (slim == 0) out(now_[i], leg.knee, leg.ankle, 0.0325F, 0.0210F, 0);
        }
    }
}

Vector3 Drape::At(const std::vector<Vector3>& net, float turn, float down) const {
    const float column = (turn < 0 ? turn + 2 * pi : turn) / (2 * pi) * columns;
    // Stays just below the last row, so that the row after it exists.
    const float row = std::clamp(down, 0.0F, float(rows) - 1.001F);
    const auto left = size_t(column);
    const auto above = size_t(row);
    const float aside = column - float(left);
    auto across = [&](size_t at) {
        return glm::mix(net[Number(at, left)], net[Number(at, left + 1)], aside);
    };
    // Below the last row it goes on as it came.
    return glm::mix(across(above), across(above + 1), down - float(above));
}

Vector3 Drape::Lie(Vector3 p) const {
    const float turn = std::atan2(p.x, p.z - middle);
    const float down = std::max((top - p.y) / (top - hem_) * (rows - 1), 0.0F);
    // What lies off the net turns with it.
    auto frame = [&](const std::vector<Vector3>& net) {
        // Both turns are brought back to between -pi and pi, as At adds a full turn only once.
        const Vector3 around = glm::normalize(
            At(net, turn + 0.08F > pi ? turn + 0.08F - 2 * pi : turn + 0.08F, down) -
            At(net, turn - 0.08F < -pi ? turn - 0.08F + 2 * pi : turn - 0.08F, down));
        const Vector3 along =
            At(net, turn, down + 0.7F) - At(net, turn, std::max(down - 0.7F, 0.0F));
        const Vector3 off = glm::normalize(glm::cross(around, along));
        // Three unit vectors at right angles, which is why transposing the matrix below inverts
        // it.
        return glm::mat3(around, off, glm::cross(around, off));
    };
    const Vector3 gap = p - At(rest_, turn, down);
    // The gap is read in the rest net's directions and laid out in the moved net's. Where the net
    // hasn't moved, p comes back as it was, but for rounding.
    return At(now_, turn, down) + frame(now_) * (glm::transpose(frame(rest_)) * gap);
}
