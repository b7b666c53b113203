/*
 * Measures text for the layout and turns it into quads of glyphs. Both sides ask Block for the
 * text laid out at a width, where zero means no limit, and Block keeps its latest results. For
 * drawing, Fitted first shrinks or cuts the text to the rectangle, and OnFill then places, tints
 * and slants its glyphs. The wishes for width and height use the full size and leave shrinking and
 * cutting aside.
 */
#include "engine/ui/Label.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/graphics/Texture.h"

ENGINE_ENUM(engine::Label::Align, Left, Center, Right)
ENGINE_ENUM(engine::Label::VerticalAlign, Top, Middle, Bottom)
ENGINE_COMPONENT(engine::Label, "engine.Label", color, touchable, material, text, font, size, bold,
                 italic, align, verticalAlign, wrap, cut, lines, smallest, lineSpacing,
                 letterSpacing, lead, leadColor)

namespace engine {

// A slot not yet used has no block and so never fits.
bool Label::Measured::Fits(const Label& label, float wanted) const {
    return block && width == wanted && style.size == label.size && style.bold == label.bold &&
           style.lineSpacing == label.lineSpacing && style.letterSpacing == label.letterSpacing &&
           style.font == label.font && text == label.text;
}

std::shared_ptr<const TextBlock> Label::Block(float width) const {
    for (const Measured& each : measured_) {
        if (each.Fits(*this, width)) return each.block;
    }
    // The three slots are overwritten in turn, so a fourth different request drops the oldest.
    // Callers share ownership of their block and keep it even then.
    Measured& next = measured_[nextMeasured_];
    nextMeasured_ = (nextMeasured_ + 1) % 3;
    next = {TextBlock::LayOut(text, Style(size), width), text, Style(size), width};
    return next.block;
}

Vector2 Label::PreferredSize(float width) const {
    Vector2 wish = Block(wrap ? width : 0)->size;
    // Rounded up: the rectangle that is made from it must not break the line.
    return {std::ceil(wish.x), std::ceil(wish.y)};
}

std::vector<float> Label::Advances(std::string_view other) const {
    return TextBlock::LayOut(other, Style(size))->advances;
}

// Stops at the first element that goes over: three advances of 10 in a width of 25 give 2.
size_t Label::CountThatFits(float width) const {
    size_t count = 0;
    float used = 0;
    for (float advance : Advances()) {
        used += advance;
        if (used > width) break;
        ++count;
    }
    return count;
}

LayoutSize Label::WidthWish() const { return {0, PreferredSize().x + 2 * Inset().x, 0}; }
// Reads the rectangle's present width, so with wrapping the width has to be settled before this is
// asked.
LayoutSize Label::HeightWish() const {
    Vector2 inset = Inset() * 2.0F;
    float width = Rect().Width() - inset.x;
    float height = PreferredSize(width).y;
    if (lines > 0)
        height = std::min(height, std::ceil(float(lines) * Block(wrap ? width : 0)->lineHeight));
    // So few are read whole: others give way.
    return {lines > 0 ? height + inset.y : 0, height + inset.y, 0};
}

bool Label::HasChanged(float scale) {
    // Scale belongs here because the glyph pictures are chosen by their size in pixels. Colour and
    // place are missing because Graphic::Mesh compares those itself.
    Look now{text, Style(size), italic, align,   verticalAlign, wrap,
             cut,  smallest,    scale,  Inset(), lead,          leadColor};
    if (now == look_) return false;
    look_ = std::move(now);
    return true;
}

std::shared_ptr<const TextBlock> Label::Fitted(float& fitted) const {
    Vector2 room = Rect().Size() - Inset() * 2.0F;
    float width = wrap ? room.x : 0;
    auto fits = [room](const TextBlock& block) {
        // The width has half a unit to spare: 100.4 still fits into 100. The height has none.
        return !block.breaksWord && block.size.x <= room.x + 0.5F && block.size.y <= room.y;
    };
    auto block = Block(width);
    fitted = size;
    // Goes down one unit at a time and ends at `smallest` even if the text still doesn't fit
    // there. These trials bypass Block, so they don't push the measures of the layout out of its
    // slots.
    while (smallest > 0 && fitted > smallest && !fits(*block)) {
        // By halves from sizes that nobody can mean.
        constexpr float large = 1000;
        fitted = std::max(fitted > large ? fitted / 2 : fitted - 1, smallest);
        block = TextBlock::LayOut(text, Style(fitted), width);
    }
    if (!cut) return block;
    // A room of 100 with lines of 30 holds 3. The small addition keeps a quotient just under a
    // whole number from losing a line, and one line is shown in any case.
    size_t lines = std::max(size_t(room.y / block->lineHeight + 0.01F), size_t(1));
    bool tooWide = !wrap && block->size.x > room.x;
    if (block->lines.size() <= lines && !tooWide) return block;
    // As many whole elements of what can be seen as leave room for the mark.
    std::string_view seen = std::string_view(text).substr(
        0, block->lines[std::min(lines, block->lines.size()) - 1].endByte);
    std::vector<std::string_view> elements = engine::Text::SplitElements(seen);
    auto shorter = TextBlock::LayOut("…", Style(fitted), 0);
    // Halves the range between a count that fits and one taken as too long: of ten elements it
    // tries five, then seven if five fit. The count of all is not tried, so at least one element
    // gives way to the mark; if no trial fits, the mark stands alone.
    for (size_t least = 0, most = elements.size(); least + 1 < most;) {
        size_t count = (least + most) / 2;
        auto length = size_t(elements[count].data() - text.data());
        auto tried = TextBlock::LayOut(text.substr(0, length) + "…", Style(fitted), width);
        bool isShort = tried->lines.size() <= lines && tried->size.x <= room.x;
        (isShort ? least : most) = count;
        if (isShort) shorter = tried;
    }
    return shorter;
}

float Label::WholeLines(float height) const {
    float line = Block(wrap ? Rect().Width() - 2 * Inset().x : 0)->lineHeight;
    // With lines of 30, a height of 100 gives 90 and a height of 20 gives 30.
    return std::max(std::floor(height / line), 1.0F) * line;
}

bool Label::BreaksWord() const {
    float fitted = size;
    return Fitted(fitted)->breaksWord;
}

void Label::OnFill(UiMesh& mesh) {
    if (text.empty()) return;
    float fitted = size;
    auto block = Fitted(fitted);
    engine::Rect rect = Rect().Local();
    Vector2 inset = Inset();
    rect = {rect.x + inset.x, rect.y + inset.y, rect.width - 2 * inset.x,
            rect.height - 2 * inset.y};
    // The spare height, negative if the text is taller than the rectangle; in the middle it then
    // sticks out equally above and below.
    float left = rect.height - block->size.y;
    float top = rect.y + rect.height -
                left * (verticalAlign == VerticalAlign::Top      ? 0
                        : verticalAlign == VerticalAlign::Middle ? 0.5F
                                                                 : 1);
    // Larger letters are enlarged ones.
    constexpr float sharpest = 300;
    // Size 28 at scale 2 asks for 56 pixels, each half a unit. Size 200 at scale 2 stops at 300
    // pixels, and the unit stretches them to the full size. The lower bound of 1 keeps the
    // division below from being by zero.
    int pixels = int(std::lround(std::clamp(fitted * Scale(), 1.0F, std::max(fitted, sharpest))));
    float unit = fitted / float(pixels);
    Color32 plain(color);
    Color32 leading(leadColor);
    for (const TextBlock::Line& line : block->lines) {
        float free = rect.width - line.width;
        float x = rect.x + free * (align == Align::Left ? 0 : align == Align::Center ? 0.5F : 1);
        for (size_t i = line.firstGlyph; i < line.endGlyph; ++i) {
            const TextBlock::Glyph& glyph = block->glyphs[i];
            const GlyphPicture& picture = PictureOf(glyph.face, glyph.index, pixels);
            if (!picture.texture) continue;
            Color32 tint = int(glyph.element) < lead ? leading : plain;
            // Whole pixels keep the strokes sharp.
            float placeX = std::round((x + glyph.place.x) / unit) * unit;
            float placeY = std::round((top + glyph.place.y) / unit) * unit;
            engine::Rect around{placeX + picture.around.x * unit, placeY + picture.around.y * unit,
                                picture.around.width * unit, picture.around.height * unit};
            mesh.AddQuad(picture.texture, around,
                         picture.colored ? Color32(255, 255, 255, tint.a) : tint, picture.window);
            if (!italic || picture.colored) continue;
            auto& vertices = mesh.parts.back().vertices;
            // AddQuad has just put its four corners at the end of the last part. Each moves by a
            // fifth of its height over the glyph's place: 20 above goes 4 to the right, and what
            // lies below goes left.
            for (size_t k = vertices.size() - 4; k < vertices.size(); ++k) {
                vertices[k].position.x += (vertices[k].position.y - placeY) * 0.2F;
            }
        }
    }
}

}  // namespace engine
