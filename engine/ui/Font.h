#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

namespace engine {

class Texture;

/// The families that the device has, by their exact names.
const std::set<std::string, std::less<>>& InstalledFonts();

struct TextStyle {
    /// A family's name; the project's first font when it is empty or unknown. What it lacks comes from the
    /// next fonts.
    std::string font;
    /// In design units.
    float size = 28;
    bool bold = false;
    /// Share of the font's own line height.
    float lineSpacing = 1;
    float letterSpacing = 0;

    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

/// A text in lines, ready to be drawn. Distances are in design units, y is up; the first line's top is 0.
struct TextBlock {
    struct Glyph {
        uint32_t face;
        uint32_t index;
        /// The left end of the baseline.
        Vector2 place;
        /// The text element that it belongs to.
        uint32_t element;
    };
    struct Line {
        float width;
        float baseline;
        size_t firstGlyph;
        size_t endGlyph;
        /// Where the next line's text begins, in bytes.
        size_t endByte;
    };
    std::vector<Glyph> glyphs;
    std::vector<Line> lines;
    /// One for each text element, in the order of the text.
    std::vector<float> advances;
    Vector2 size;
    float lineHeight = 0;
    /// A word is wider than the lines, and goes on in the next one.
    bool breaksWord = false;

    /// Breaks lines at the width, where the text's languages allow it; 0 is one line for each line feed.
    static std::shared_ptr<const TextBlock> LayOut(std::string_view text, const TextStyle& style,
                                                   float width = 0);
};

/// Where a glyph's picture lies in its texture, and around its place, in pixels.
struct GlyphPicture {
    Texture* texture = nullptr;
    Rect window;
    Rect around;
    /// Emoji have colours of their own.
    bool colored = false;
};
/// Drawn at first use for each pixel size; without a texture for blanks.
const GlyphPicture& PictureOf(uint32_t face, uint32_t glyph, int pixels);

}  // namespace engine
