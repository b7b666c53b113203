/*
 * Gathers the patterns of all clothes, fits them to the body and has them sewn into garments.
 * Before sewing, a pattern's solid, paint and bone weights may be wrapped in functions that add
 * room over the skin, creases and moving hems. Each pattern is handled in a job of its own;
 * afterwards neighbours of the same name are joined, so the order in which the makers return them
 * matters.
 */
#include "tools/make-content/figure/Clothes.h"

#include <algorithm>
#include <iterator>

#include "engine/jobs/Jobs.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Tailor.h"

using namespace field;
using namespace cloth;

std::vector<Garment> Wardrobe() {
    std::vector<Pattern> patterns;
    for (auto make : {Tops, Jackets, Bottoms, Dresses, Shoes})
        std::ranges::move(make(), std::back_inserter(patterns));
    // One slot for each pattern, made beforehand: a job writes only to its own, and the order of
    // the patterns survives.
    std::vector<Garment> pieces(patterns.size());
    engine::Jobs::Each(pieces.size(), [&](size_t i) {
        Pattern& pattern = patterns[i];
        if (!pattern.openings.empty()) {
            // The old solid is captured as a copy, since a reference would make the new function
            // call itself.
            pattern.solid = [cut = pattern.solid, lowest = pattern.lowest, hangs = pattern.hangs,
                             hasArms = pattern.hasArms](Vector3 p) {
                // Cloth that doesn't follow the legs needs more room.
                float gap = lowest > 0 ? 0.0085F : 0.0045F;
                float skin = std::max(Under(p, gap, hasArms), lowest - p.y);
                // Only values below 0 count, and they let the solid grow by up to 0.0016 between
                // two folds; a fold itself never cuts in.
                float folds = lowest > 0 ? 0 : 0.0016F * std::min(Creases(p), 0.0F);
                float cloth = Join(cut(p) + folds, skin, 0.006F);
                if (hangs <= 0) return cloth;
                // Over the hips it stands off little by little.
                const float off = hangs * Smooth(0.615F, 0.545F, p.y);
                return Join(cloth, std::max(Under(p, off, false), p.y - 0.62F), 0.010F);
            };
        }
        if (pattern.feet == 0 && pattern.lowest < 0) {
            pattern.paint = [paint = pattern.paint](Vector3 p, Vector3 normal) {
                return Dark(paint(p, normal), 0.07F * std::max(Creases(p), 0.0F));
            };
        }
        if (!pattern.weightsAt && pattern.feet == 0) {
            const bool isCoat = pattern.least.y < topLeast.y;
            pattern.weightsAt = [hasArms = pattern.hasArms, hangs = pattern.hangs,
                                 isCoat](Vector3 p) {
                // Hems lie on the lap of who sits, also on a skirt's.
                if (hangs <= 0 || p.y >= 0.532F) return SkinWeights(p, hasArms);
                return isCoat ? SkirtWeights(p) : HemWeights(p);
            };
        }
        pieces[i] = Sew(std::move(pattern));
    });
    std::vector<Garment> garments;
    for (Garment& piece : pieces) {
        // Compares with the last garment only: the same name farther back would start a second
        // garment.
        if (garments.empty() || garments.back().name != piece.name) {
            garments.push_back(std::move(piece));
        } else {
            garments.back() = Together(std::move(garments.back()), std::move(piece));
        }
    }
    return garments;
}
