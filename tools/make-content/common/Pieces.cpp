/*
 * Turns each solid into a simplified skin, shades its corners by how much room they have, and
 * joins all skins into one mesh with a single part.
 */
#include "tools/make-content/common/Pieces.h"

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Surface.h"

namespace pieces {

void SavePieces(const std::string& path, const std::vector<Piece>& pieces, Vector3 least,
                Vector3 most, float cell) {
    auto nearest = [&pieces](Vector3 p) {
        float distance = 1;
        for (const Piece& piece : pieces) distance = std::min(distance, piece.solid(p));
        return distance;
    };
    engine::Geometry whole;
    whole.parts.resize(1);
    for (const Piece& piece : pieces) {
        // Fine pieces get cells 2.5 times smaller, 0.0088 instead of 0.022 by default, and are
        // then thinned harder.
        Surface skin = SkinOf(piece.solid, least, most, piece.isFine ? cell / 2.5F : cell);
        skin = Simplify(skin, skin.points.size() / (piece.isFine ? 6 : 4),
                        [](Vector3) { return 1.0F; });
        // Taken before this piece's points are appended: its triangles count from 0 and must be
        // shifted past the earlier pieces.
        auto first = uint32_t(whole.positions.size());
        std::vector<Vector3> normals = NormalsOf(piece.solid, skin.points);
        for (size_t i = 0; i < skin.points.size(); ++i) {
            constexpr float reach = 0.12F;
            // Looks 0.12 out along the normal. With another piece 0.03 from there, open is 0.25
            // and light 0.79; with 0.12 or more free, light is 1.
            float open =
                std::clamp(nearest(skin.points[i] + normals[i] * reach) / reach, 0.0F, 1.0F);
            float light = 0.72F + 0.28F * open;
            auto byte = [light](float share) { return uint8_t(share * light * 255 + 0.5F); };
            whole.colors.push_back(
                {byte(piece.tone.r), byte(piece.tone.g), byte(piece.tone.b), 255});
        }
        whole.positions.insert(whole.positions.end(), skin.points.begin(), skin.points.end());
        whole.normals.insert(whole.normals.end(), normals.begin(), normals.end());
        for (uint32_t corner : skin.triangles) whole.parts[0].push_back(first + corner);
    }
    Save(path + ".mesh", engine::Mesh(std::move(whole)));
}

}  // namespace pieces
