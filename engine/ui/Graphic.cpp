/*
 * Gathers a graphic's quads into parts by texture and keeps the result for later frames. Mesh has
 * the subclass fill a new one only when its own inputs, the colour, the place or a page of glyphs
 * has changed.
 */
#include "engine/ui/Graphic.h"

#include <algorithm>

#include "engine/ui/GlyphPages.h"

namespace engine {

UiMesh::Part& UiMesh::For(Texture* texture) {
    // Only the last part is tried, which keeps the order of adding: textures A, B, A make three
    // parts. The returned reference holds until the next part is added.
    if (parts.empty() || parts.back().texture != texture) parts.push_back({texture, {}, {}});
    return parts.back();
}

void UiMesh::AddQuad(Texture* texture, const Rect& rect, Color32 color, const Rect& window) {
    Part& part = For(texture);
    auto first = uint32_t(part.vertices.size());
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        part.vertices.push_back(
            {{rect.x + rect.width * corner.x, rect.y + rect.height * corner.y, 0},
             color,
             {window.x + window.width * corner.x, window.y + window.height * corner.y, 0, 0}});
    }
    // Counted from the first new vertex: the second quad of a part uses 4 to 7.
    for (uint32_t index : {0U, 1U, 2U, 0U, 2U, 3U}) part.indices.push_back(first + index);
}

const UiMesh& Graphic::Mesh(float scale) {
    scale_ = scale;
    engine::Rect place = Rect().Local();
    bool changed = HasChanged(scale);  // asked each time: it also remembers
    changed |= std::ranges::any_of(mesh_.parts, detail::IsFormerPage, &UiMesh::Part::texture);
    if (!changed && color == filledColor_ && place == filledPlace_) return mesh_;
    filledColor_ = color;
    filledPlace_ = place;
    mesh_.parts.clear();
    UiMesh filled;  // if that fails, there is none until something changes
    OnFill(filled);
    mesh_ = std::move(filled);
    return mesh_;
}

}  // namespace engine
