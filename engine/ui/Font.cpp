/*
 * Turns styled text into lines of placed glyphs and draws the glyphs' pictures into shared texture
 * pages. A layout not held in the cache goes to a Composer, which shapes a paragraph, finds its
 * line ends from the widths, then shapes each line again for its final glyphs. Glyphs carry a face
 * number from Fonts, and with it PictureOf later finds the face to draw from. Both halves share
 * the FreeType faces: shaping counts on their standard size, so drawing must put it back. Pictures
 * are dropped together with their pages, and are drawn again when next asked for.
 */
#include "engine/ui/Font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <hb-ft.h>
#include <hb.h>
#include <unicode/brkiter.h>
#include <unicode/ubidi.h>
#include <unicode/unistr.h>
#include <unicode/uscript.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>
#include <unordered_map>

#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/graphics/DriverMemory.h"
#include "engine/graphics/Transfer.h"
#include "engine/scene/Layer.h"
#include "engine/ui/GlyphPages.h"
#include FT_FREETYPE_H

namespace engine {

namespace {

/// Shaping happens at one size; all other sizes are its multiples.
constexpr int shapingSize = 64;
// Pixels. Windows in a page are divided by this, and a picture must be smaller than it both ways.
constexpr int atlasSide = 1024;

// --- Faces -----------------------------------------------------------------------------------------

struct Face {
    // A plain handle: copies of a Face share it, and Fonts frees it.
    FT_Face ft = nullptr;
    // Holds a reference of its own to `ft`.
    hb_font_t* shaper = nullptr;
    /// Fixed pictures of one size, as colour emoji have.
    float fixedSize = 0;
    // As a share of the font's size, like `height`, so that multiplying by a style's size gives
    // design units.
    float ascent = 0;
    float height = 0;

    // Index 0 is FreeType's answer for a character that the font lacks.
    bool Has(char32_t c) const { return FT_Get_Char_Index(ft, c) != 0; }
};

// An empty family stands for the project's fonts alone.
struct FamilyKey {
    std::string family;
    bool bold;
    auto operator<=>(const FamilyKey&) const = default;
};

// Opens fonts and numbers them by their place in `faces_`. Faces are never removed, so a number
// stays good, but a reference from At lasts only until another font is opened, since the vector
// may move. Shape therefore has all its runs, and so all their faces, before it calls At.
class Fonts {
public:
    Fonts() {
        if (FT_Init_FreeType(&library_) != 0 || !FcInit()) throw std::runtime_error("no fonts");
    }
    Fonts(const Fonts&) = delete;
    ~Fonts() {
        // The shapers refer to the faces and the faces belong to the library, hence this order.
        for (Face& face : faces_) {
            hb_font_destroy(face.shaper);
            FT_Done_Face(face.ft);
        }
        FT_Done_FreeType(library_);
    }

    const Face& At(uint32_t face) const { return faces_[face]; }

    /// The first font of the style's that has the character.
    uint32_t For(const TextStyle& style, char32_t character) {
        const std::vector<uint32_t>& chain = Chain({style.font, style.bold});
        for (uint32_t face : chain) {
            if (faces_[face].Has(character)) return face;
        }
        // A character that no font has is remembered too, with the chain's first face, whose sign
        // for missing characters then shows. Fontconfig is thus searched once for it.
        auto [found, isNew] = lastResort_.try_emplace(character, chain.front());
        if (isNew) {
            if (int face = OpenFor(character); face >= 0) found->second = uint32_t(face);
        }
        return found->second;
    }
    uint32_t First(const TextStyle& style) { return Chain({style.font, style.bold}).front(); }

private:
    // The faces to try for a style, in order: its own family, then the project's. Families that
    // aren't installed are left out, and two names that lead to the same file count once. The
    // result is never empty: the system's "sans" steps in, or it throws. References stay good
    // because a map doesn't move its entries.
    const std::vector<uint32_t>& Chain(const FamilyKey& key) {
        std::vector<uint32_t>& chain = chains_[key];
        // Empty means not built yet; after a throw the next call tries again.
        if (!chain.empty()) return chain;
        std::vector<std::string> families = Project::Now().fonts;
        if (!key.family.empty()) families.insert(families.begin(), key.family);
        for (const std::string& family : families) {
            int face = OpenFamily(family, key.bold);
            if (face >= 0 && std::ranges::find(chain, uint32_t(face)) == chain.end()) {
                chain.push_back(uint32_t(face));
            }
        }
        if (!chain.empty()) return chain;
        int any = Open(Match("sans", key.bold, 0));
        if (any < 0) throw std::runtime_error("no font is installed");
        chain.push_back(uint32_t(any));
        return chain;
    }

    struct File {
        std::string path;
        int index = 0;
        std::string family;
    };
    /// The installed font that is nearest; with the character, when one is given.
    static File Match(const std::string& family, bool bold, char32_t character) {
        FcPattern* pattern = FcPatternCreate();
        FcPatternAddString(pattern, FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
        FcPatternAddInteger(pattern, FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
        FcCharSet* characters = character ? FcCharSetCreate() : nullptr;
        if (characters) {
            FcCharSetAddChar(characters, character);
            // The pattern keeps its own hold on the set, so ours can go at once.
            FcPatternAddCharSet(pattern, FC_CHARSET, characters);
            FcCharSetDestroy(characters);
        }
        // FcFontMatch needs both substitutions done first: the configuration's rules, then
        // defaults for what is still open.
        FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
        FcDefaultSubstitute(pattern);
        FcResult result{};
        FcPattern* match = FcFontMatch(nullptr, pattern, &result);
        FcPatternDestroy(pattern);
        File file;
        // An empty path can't be opened, so Open answers -1 for it.
        if (!match) return file;
        // Points into `match`, so what it shows is copied before that is destroyed.
        FcChar8* text = nullptr;
        if (FcPatternGetString(match, FC_FILE, 0, &text) == FcResultMatch) {
            file.path = reinterpret_cast<const char*>(text);
        }
        FcPatternGetInteger(match, FC_INDEX, 0, &file.index);
        // A font has several names, one for each language.
        for (int i = 0; FcPatternGetString(match, FC_FAMILY, i, &text) == FcResultMatch; ++i) {
            auto name = reinterpret_cast<const char*>(text);
            // The first name, unless another equals the one asked for. With the names "A" and "B",
            // asking for "b" gives "B", and OpenFamily then sees that it got the right font.
            if (i == 0 || Text::Equal(name, family, LetterCase::Any)) file.family = name;
        }
        FcPatternDestroy(match);
        return file;
    }

    /// -1 when the family isn't installed.
    int OpenFamily(const std::string& family, bool bold) {
        // Fontconfig answers with the nearest font even for an unknown family, so only the name
        // tells whether it is the one.
        File file = Match(family, bold, 0);
        return Text::Equal(file.family, family, LetterCase::Any) ? Open(file) : -1;
    }
    int OpenFor(char32_t character) {
        // The nearest font may still lack the character, so the opened face is asked itself.
        int face = Open(Match("sans", false, character));
        return face >= 0 && faces_[size_t(face)].Has(character) ? face : -1;
    }

    int Open(const File& file) {
        // The entry stays at -1 until all has worked, so a file that fails isn't tried again.
        auto [known, isNew] = byFile_.try_emplace({file.path, file.index}, -1);
        if (!isNew) return known->second;
        Face face;
        // The upper half of the index names an instance of a variable font.
        if (FT_New_Face(library_, file.path.c_str(), file.index, &face.ft) != 0) return -1;
        if (FT_IS_SCALABLE(face.ft)) {
            FT_Set_Pixel_Sizes(face.ft, 0, shapingSize);
        } else if (face.ft->num_fixed_sizes > 0) {
            FT_Select_Size(face.ft, 0);
            face.fixedSize = float(face.ft->size->metrics.y_ppem);
        }
        // FreeType measures in 64ths of a pixel. At size 64 an ascender of 3840 becomes 3840 / (64
        // * 64) = 0.9375 of the font's size.
        float scale = 1 / (64.0F * (face.fixedSize > 0 ? face.fixedSize : shapingSize));
        face.ascent = float(face.ft->size->metrics.ascender) * scale;
        face.height = float(face.ft->size->metrics.height) * scale;
        // Only after the size is set, as the shaper takes its scale from the face's present size.
        face.shaper = hb_ft_font_create_referenced(face.ft);
        // Without hinting, widths grow evenly with the size, so those of one size serve for all
        // others. DrawGlyph loads with the same flags, to match.
        hb_ft_font_set_load_flags(face.shaper, FT_LOAD_NO_HINTING | FT_LOAD_COLOR);
        faces_.push_back(face);
        return known->second = int(faces_.size()) - 1;
    }

    FT_Library library_ = nullptr;
    std::vector<Face> faces_;
    std::map<std::pair<std::string, int>, int> byFile_;
    std::map<FamilyKey, std::vector<uint32_t>> chains_;
    std::unordered_map<char32_t, uint32_t> lastResort_;
};
Global<Fonts> fonts;

// --- Layout ----------------------------------------------------------------------------------------

/// A stretch of one font, one script and one direction, in 16-bit units.
struct Run {
    // Counted from the start of the whole text, not of the paragraph or line.
    int32_t start;
    int32_t end;
    uint32_t face;
    UScriptCode script;
    bool rightToLeft;
};

// In design units already, and in the order of drawing from left to right.
struct ShapedGlyph {
    uint32_t face;
    uint32_t index;
    float advance;
    Vector2 offset;
    /// The 16-bit unit it begins with.
    int32_t unit;
};

// Joiners, variation selectors, skin tones and combining marks must stay in the font of what they
// change, or the shaper can't merge them: a thumb, U+1F44D, and a skin tone after it have to reach
// it in one run.
bool JoinsTheOneBefore(char32_t c) {
    return c == 0x200D || (c >= 0xFE00 && c <= 0xFE0F) || (c >= 0x1F3FB && c <= 0x1F3FF) ||
           u_getCombiningClass(UChar32(c)) != 0 || (u_charType(UChar32(c)) == U_NON_SPACING_MARK);
}

// Good for one Compose, which moves the result out. The style is kept by reference and must
// outlive it. `elements_` is filled first, then `placeAt_` for a paragraph, and only then can
// EndOfLine and AddLine work on that paragraph.
class Composer {
public:
    Composer(std::string_view text, const TextStyle& style)
        : style_(style), text_(icu::UnicodeString::fromUTF8({text.data(), int32_t(text.size())})) {}

    std::shared_ptr<const TextBlock> Compose(float width);

private:
    void FindElements();
    std::vector<Run> RunsOf(int32_t start, int32_t end);
    std::vector<ShapedGlyph> Shape(int32_t start, int32_t end);
    float WidthOf(int32_t start, int32_t end);
    bool IsInKoreanWord(int32_t at) const;
    int32_t EndOfLine(int32_t start, int32_t end, float width);
    void AddLine(int32_t start, int32_t end);

    const TextStyle& style_;
    icu::UnicodeString text_;
    /// The element that each 16-bit unit belongs to.
    std::vector<uint32_t> elements_;
    /// Where each 16-bit unit begins on one endless line.
    std::vector<double> placeAt_;
    /// Of the present paragraph.
    UBiDiLevel direction_ = 0;
    std::unique_ptr<icu::BreakIterator> breaks_;
    TextBlock block_;
};

// Numbers what a reader takes for one character. For "e", a combining accent and "a", the three
// units get the elements 0, 0 and 1, and `advances` gets two entries.
void Composer::FindElements() {
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<icu::BreakIterator> characters(
        icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), error));
    characters->setText(text_);
    elements_.resize(size_t(text_.length()));
    uint32_t element = 0;
    int32_t start = characters->first();
    for (int32_t end = characters->next(); end != icu::BreakIterator::DONE;
         end = characters->next()) {
        std::fill(elements_.begin() + start, elements_.begin() + end, element++);
        start = end;
    }
    block_.advances.assign(element, 0);
}

// Splits a stretch by direction, then by font and script, and gives the runs in the order they are
// seen from left to right.
std::vector<Run> Composer::RunsOf(int32_t start, int32_t end) {
    std::vector<Run> runs;
    UErrorCode error = U_ZERO_ERROR;
    UBiDi* bidi = ubidi_openSized(end - start, 0, &error);
    // The paragraph's direction is handed in, not found anew, since a line from its middle may
    // hold no letter that shows it.
    ubidi_setPara(bidi, text_.getBuffer() + start, end - start, direction_, nullptr, &error);
    int32_t count = ubidi_countRuns(bidi, &error);
    for (int32_t i = 0; i < count; ++i) {
        int32_t from = 0;
        int32_t length = 0;
        bool rightToLeft = ubidi_getVisualRun(bidi, i, &from, &length) == UBIDI_RTL;
        std::vector<Run> parts;
        for (int32_t at = start + from, to = at + length; at < to;) {
            char32_t c = char32_t(text_.char32At(at));
            int32_t next = text_.moveIndex32(at, 1);
            UScriptCode script = uscript_getScript(UChar32(c), &error);
            bool anyScript = script == USCRIPT_COMMON || script == USCRIPT_INHERITED;
            bool joins = !parts.empty() && JoinsTheOneBefore(c);
            uint32_t face = joins ? parts.back().face : fonts->For(style_, c);
            // A blank goes with its neighbours rather than to another font, but those of emoji are wide.
            bool plain = !parts.empty() && fonts->At(parts.back().face).fixedSize == 0;
            if (plain && c == ' ') face = parts.back().face;
            // A run that began with signs of no script takes the first real one that follows: in
            // "1a" the digit opens a common run, and "a" makes it Latin. A later letter of another
            // script opens a new run even in the same font.
            if (!parts.empty() && parts.back().face == face &&
                (joins || anyScript || parts.back().script == script ||
                 parts.back().script == USCRIPT_COMMON)) {
                parts.back().end = next;
                if (parts.back().script == USCRIPT_COMMON && !anyScript)
                    parts.back().script = script;
            } else {
                parts.push_back({at, next, face, anyScript ? USCRIPT_COMMON : script, rightToLeft});
            }
            at = next;
        }
        // The parts were gathered in the order of the text, which here runs the other way on the
        // screen.
        if (rightToLeft) std::ranges::reverse(parts);
        runs.insert(runs.end(), parts.begin(), parts.end());
    }
    ubidi_close(bidi);
    return runs;
}

std::vector<ShapedGlyph> Composer::Shape(int32_t start, int32_t end) {
    std::vector<ShapedGlyph> shaped;
    if (start >= end) return shaped;
    hb_buffer_t* buffer = hb_buffer_create();
    for (const Run& run : RunsOf(start, end)) {
        const Face& face = fonts->At(run.face);
        hb_buffer_reset(buffer);
        // The shaper gets the whole text and the run's place in it, so that letters which join see
        // their neighbours beyond the run. It also makes `cluster` an index into the whole text,
        // as `elements_` and `placeAt_` need.
        hb_buffer_add_utf16(buffer, reinterpret_cast<const uint16_t*>(text_.getBuffer()),
                            text_.length(), uint32_t(run.start), run.end - run.start);
        hb_buffer_set_direction(buffer, run.rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer, hb_script_from_string(uscript_getShortName(run.script), -1));
        // Fills in only what is still unset, here the language.
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(face.shaper, buffer, nullptr, 0);
        uint32_t count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
        // From 64ths of a pixel at the shaping size to design units. For size 32, an advance of
        // 2560 is 2560 * 32 / (64 * 64) = 20.
        float scale = style_.size / (64 * (face.fixedSize > 0 ? face.fixedSize : shapingSize));
        for (uint32_t i = 0; i < count; ++i) {
            float advance = float(positions[i].x_advance) * scale;
            // Marks that stand on another letter have no advance, and must not open a gap after
            // it.
            if (advance > 0) advance += style_.letterSpacing;
            shaped.push_back({run.face, infos[i].codepoint, advance,
                              Vector2(positions[i].x_offset, positions[i].y_offset) * scale,
                              int32_t(infos[i].cluster)});
        }
    }
    hb_buffer_destroy(buffer);
    return shaped;
}

float Composer::WidthOf(int32_t start, int32_t end) {
    // Blanks at a line's end take no room.
    while (end > start && u_isUWhiteSpace(text_.char32At(end - 1))) --end;
    return float(placeAt_[size_t(end)] - placeAt_[size_t(start)]);
}

/// Between two of its syllables.
bool Composer::IsInKoreanWord(int32_t at) const {
    // Past the text's end `char32At` gives no Korean character, so the end counts as an ordinary
    // break.
    UErrorCode error = U_ZERO_ERROR;
    auto isKorean = [&](int32_t i) {
        return uscript_getScript(text_.char32At(i), &error) == USCRIPT_HANGUL;
    };
    return isKorean(at - 1) && isKorean(at);
}

// Gives where the line from `start` ends, always beyond `start` unless the stretch is empty. A
// width of 0 or less means no limit.
int32_t Composer::EndOfLine(int32_t start, int32_t end, float width) {
    if (width <= 0 || WidthOf(start, end) <= width) return end;
    // Korean words part only where a line has no blank.
    int32_t best = start;
    // The last fitting break between syllables, kept apart from `best`. With syllables of 20, a
    // blank of 5 and a width of 50, two words of two syllables part at the blank, at 3. One word
    // of three syllables has no such place and parts after the second.
    int32_t inWord = start;
    for (int32_t at = breaks_->following(start); at != icu::BreakIterator::DONE && at <= end;
         at = breaks_->next()) {
        if (WidthOf(start, at) > width) break;
        (IsInKoreanWord(at) ? inWord : best) = at;
    }
    if (best > start) return best;
    if (inWord > start) {
        block_.breaksWord = true;
        return inWord;
    }
    // No break fits: as many whole elements as do, at least one.
    int32_t at = start;
    while (at < end) {
        int32_t next = at;
        while (next < end && elements_[size_t(next)] == elements_[size_t(at)]) ++next;
        // The first element is taken even when it is too wide; otherwise the line would be empty
        // and Compose would never get on.
        if (at > start && placeAt_[size_t(next)] - placeAt_[size_t(start)] > width) break;
        at = next;
    }
    block_.breaksWord |= at < end;
    return at;
}

// Shapes the line by itself, because the order of its runs depends on where it begins and ends.
// Blanks at its end get no glyphs but still count in `endByte`.
void Composer::AddLine(int32_t start, int32_t end) {
    int32_t visible = end;
    while (visible > start && u_isUWhiteSpace(text_.char32At(visible - 1))) --visible;
    TextBlock::Line line{0, 0, block_.glyphs.size(), 0, 0};
    float top = float(block_.lines.size()) * block_.lineHeight;
    const Face& face = fonts->At(fonts->First(style_));
    // Spacing beyond the font's own height is shared between above and below. With size 20, ascent
    // 0.9, height 1.2 and spacing 1.5, a line is 36 high and the second baseline is at -36 - 18 -
    // (36 - 24) / 2 = -60.
    line.baseline =
        -top - face.ascent * style_.size - (block_.lineHeight - face.height * style_.size) / 2;
    for (const ShapedGlyph& glyph : Shape(start, visible)) {
        block_.glyphs.push_back({glyph.face, glyph.index,
                                 Vector2(line.width, line.baseline) + glyph.offset,
                                 elements_[size_t(glyph.unit)]});
        line.width += glyph.advance;
    }
    line.endGlyph = block_.glyphs.size();
    // The line feed before this line is a byte too.
    std::string bytes;
    bool isFirst = block_.lines.empty();
    bool followsFeed = !isFirst && text_[start - 1] == u'\n';
    // Added up from line to line in UTF-8: "é" and "b" with a feed between them end at 2 and at 2
    // + 1 + 1 = 4.
    line.endByte = (isFirst ? 0 : block_.lines.back().endByte) + (followsFeed ? 1 : 0) +
                   text_.tempSubStringBetween(start, end).toUTF8String(bytes).size();
    block_.size.x = std::max(block_.size.x, line.width);
    block_.lines.push_back(line);
}

std::shared_ptr<const TextBlock> Composer::Compose(float width) {
    FindElements();
    const Face& face = fonts->At(fonts->First(style_));
    block_.lineHeight = face.height * style_.size * style_.lineSpacing;
    // One more than there are units, so that the end of the last one has a place too.
    placeAt_.assign(size_t(text_.length()) + 1, 0);
    UErrorCode error = U_ZERO_ERROR;
    breaks_.reset(icu::BreakIterator::createLineInstance(icu::Locale::getRoot(), error));
    breaks_->setText(text_);
    // Runs at the text's very end as well: an empty text has one line, and "a" with a feed after
    // it has two.
    for (int32_t start = 0; start <= text_.length();) {
        int32_t feed = text_.indexOf(u'\n', start);
        int32_t end = feed < 0 ? text_.length() : feed;
        direction_ = ubidi_getBaseDirection(text_.getBuffer() + start, end - start) == UBIDI_RTL;
        for (const ShapedGlyph& glyph : Shape(start, end)) {
            // Each advance is first put one place behind its unit, and summed up after the loop,
            // since glyphs of right-to-left text come in reverse. Advances of 10, 12 and 5 become
            // the places 0, 10, 22 and 27. The place after a feed is untouched until then, so each
            // paragraph begins at 0.
            placeAt_[size_t(glyph.unit) + 1] += glyph.advance;
            block_.advances[elements_[size_t(glyph.unit)]] += glyph.advance;
        }
        for (int32_t i = start; i < end; ++i) placeAt_[size_t(i) + 1] += placeAt_[size_t(i)];
        int32_t from = start;
        // An empty paragraph must get its line too, so the test comes last.
        do {
            int32_t to = EndOfLine(from, end, width);
            AddLine(from, to);
            from = to;
        } while (from < end);
        start = end + 1;
    }
    block_.size.y = float(block_.lines.size()) * block_.lineHeight;
    return std::make_shared<const TextBlock>(std::move(block_));
}

struct BlockKey {
    std::string text;
    TextStyle style;
    float width;
    bool operator==(const BlockKey&) const = default;
};
// Styles that differ in other ways share a hash, and the key's comparison tells them apart.
struct BlockHash {
    size_t operator()(const BlockKey& key) const {
        size_t hash = std::hash<std::string>()(key.text);
        return hash * 31 + std::hash<float>()(key.style.size) * 7 + std::hash<float>()(key.width);
    }
};
/// Labels, layout and measuring ask for the same blocks again and again.
Global<std::unordered_map<BlockKey, std::weak_ptr<const TextBlock>, BlockHash>> blocks;

// --- Glyph pictures --------------------------------------------------------------------------------

class Atlas {
public:
    /// A place for so many pixels, with a gap around it.
    GlyphPicture Take(int width, int height) {
        // Pictures fill rows from left to right. After one of 30 by 20 and one of 10 by 40, the
        // row is 41 high and the next row begins there. The order of the test matters, as Fits
        // looks at the place on the last page.
        if (pages_.empty() || !Fits(width, height)) {
            // Nothing is written to a full one any more.
            if (!pages_.empty()) LeaveToGpu(*pages_.back());
            pages_.push_back(Make<Texture>(atlasSide, atlasSide));
            x_ = y_ = rowHeight_ = 0;
        }
        GlyphPicture picture;
        picture.texture = pages_.back().Get();
        picture.window = {float(x_), float(y_), float(width), float(height)};
        x_ += width + 1;
        rowHeight_ = std::max(rowHeight_, height + 1);
        return picture;
    }
    size_t Pages() const { return pages_.size(); }
    /// What still shows a page is filled anew. Until then its name stays, so that no other page is taken for it.
    void Clear() {
        for (Shared<Texture>& page : pages_) {
            page->Replace(Image(1, 1));
            LeaveToGpu(*page);
            // Read before the move, which leaves `page` empty.
            const Texture* name = page.Get();
            former_.emplace(name, std::move(page));
        }
        pages_.clear();
    }
    bool IsFormer(const Texture* page) const { return former_.contains(page); }

private:
    // More than a test: when the row has no room it moves on to the next one, and Take then uses
    // that place.
    bool Fits(int width, int height) {
        if (x_ + width > atlasSide) {
            x_ = 0;
            y_ += std::exchange(rowHeight_, 0);
        }
        return y_ + height <= atlasSide;
    }

    std::vector<Shared<Texture>> pages_;
    std::unordered_map<const Texture*, Shared<Texture>> former_;
    int x_ = 0;
    int y_ = 0;
    int rowHeight_ = 0;
};

struct GlyphKey {
    uint32_t face;
    uint32_t glyph;
    int pixels;
    auto operator<=>(const GlyphKey&) const = default;
};
// `byGlyph` points to textures of `atlas`, so both are cleared together.
struct Pictures {
    Atlas atlas;
    std::map<GlyphKey, GlyphPicture> byGlyph;
    double nextRenewal = 0;
};
Global<Pictures> pictures;

/// Between frames: most are of what nobody shows any more, and what is seen is drawn again with the next frame.
void RenewPictures() {
    // Ends all references that PictureOf has given out.
    pictures->byGlyph.clear();
    pictures->atlas.Clear();
}

void RenewWhenMany() {
    // Each takes 4 MB. What is seen may need more of them, and then stays for a while.
    constexpr size_t most = 4;
    constexpr double pause = 10;
    if (pictures->atlas.Pages() <= most || Time::Real() < pictures->nextRenewal) return;
    // Set before the task is posted, so that further new glyphs don't post it again.
    pictures->nextRenewal = Time::Real() + pause;
    Post(RenewPictures);
}

void RenewAtRest() {
    if (pictures && pictures->atlas.Pages() > 1) RenewPictures();
}

/// One pixel of the glyph's bitmap, as straight RGBA; colours come premultiplied.
std::array<float, 4> PixelAt(const FT_Bitmap& bitmap, int x, int y) {
    const uint8_t* row = bitmap.buffer + y * bitmap.pitch;
    if (bitmap.pixel_mode == FT_PIXEL_MODE_BGRA) {
        const uint8_t* p = row + x * 4;
        return {float(p[2]), float(p[1]), float(p[0]), float(p[3])};
    }
    if (bitmap.pixel_mode == FT_PIXEL_MODE_MONO) {
        // Eight pixels share a byte, the leftmost in the highest bit: x = 10 is in byte 1, shifted
        // by 5.
        float bit = (row[x / 8] >> (7 - x % 8) & 1) ? 255.0F : 0.0F;
        return {bit, bit, bit, bit};
    }
    // Coverage in all four channels is the same as premultiplied white.
    return {float(row[x]), float(row[x]), float(row[x]), float(row[x])};
}

/// Averages the part of the bitmap that falls onto one pixel.
void Draw(const FT_Bitmap& bitmap, float scale, const GlyphPicture& picture) {
    Texture& texture = *picture.texture;
    auto pixels = texture.Pixels();
    int width = int(picture.window.width);
    int height = int(picture.window.height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            std::array<float, 4> sum{};
            // The source pixels under this one: at scale 0.5, x = 3 covers 6 and 7. The limits
            // keep at least one and none beyond the bitmap, also when it is enlarged.
            int fromX = std::min(int(float(x) / scale), int(bitmap.width) - 1);
            int fromY = std::min(int(float(y) / scale), int(bitmap.rows) - 1);
            int toX =
                std::clamp(int(std::ceil(float(x + 1) / scale)), fromX + 1, int(bitmap.width));
            int toY = std::clamp(int(std::ceil(float(y + 1) / scale)), fromY + 1, int(bitmap.rows));
            for (int sy = fromY; sy < toY; ++sy) {
                for (int sx = fromX; sx < toX; ++sx) {
                    auto pixel = PixelAt(bitmap, sx, sy);
                    for (size_t i = 0; i < 4; ++i) sum[i] += pixel[i];
                }
            }
            float count = float(std::max((toX - fromX) * (toY - fromY), 1));
            float alpha = sum[3] / count;
            // The bitmap begins at its top, the texture at its bottom.
            auto column = size_t(picture.window.x) + size_t(x);
            auto row = size_t(picture.window.y) + size_t(height - 1 - y);
            uint8_t* to = &pixels[(row * size_t(texture.Width()) + column) * 4];
            for (size_t i = 0; i < 3; ++i) {
                // Undoes the premultiplication: an average of 64 with alpha 128 becomes 127. Where
                // nothing is covered it writes white with alpha 0, and avoids a division by zero.
                to[i] = alpha > 0 ? uint8_t(std::min(sum[i] / count * 255 / alpha, 255.0F)) : 255;
            }
            to[3] = uint8_t(alpha);
        }
    }
    UploadRows(texture, int(picture.window.y), height);
}

GlyphPicture DrawGlyph(const Face& face, uint32_t glyph, int pixels) {
    // It would have no place here, but take a lot of time and memory.
    if (pixels > 2 * atlasSide) return {};
    float scale = 1;
    if (face.fixedSize > 0) {
        // Such a font has no other sizes, so its picture is scaled: from 128 to 32 pixels it is
        // 0.25.
        scale = float(pixels) / face.fixedSize;
    } else {
        FT_Set_Pixel_Sizes(face.ft, 0, uint32_t(pixels));
    }
    bool loaded =
        FT_Load_Glyph(face.ft, glyph, FT_LOAD_RENDER | FT_LOAD_COLOR | FT_LOAD_NO_HINTING) == 0;
    GlyphPicture picture;
    const FT_GlyphSlot slot = face.ft->glyph;
    int width = int(std::ceil(float(slot->bitmap.width) * scale));
    int height = int(std::ceil(float(slot->bitmap.rows) * scale));
    // Blanks and glyphs that fail to load keep a picture without a texture.
    if (loaded && width > 0 && height > 0 && width < atlasSide && height < atlasSide) {
        picture = pictures->atlas.Take(width, height);
        picture.colored = slot->bitmap.pixel_mode == FT_PIXEL_MODE_BGRA;
        // FreeType gives the top's height above the baseline, while `around` begins at the bottom:
        // a top at 10 and a height of 13 give -3.
        picture.around = {float(slot->bitmap_left) * scale,
                          float(slot->bitmap_top) * scale - float(height), float(width),
                          float(height)};
        Draw(slot->bitmap, scale, picture);
        // From pixels to shares of the page, 512 to 0.5. Draw needs the pixels, so this comes
        // after it.
        for (float* part : {&picture.window.x, &picture.window.y, &picture.window.width,
                            &picture.window.height}) {
            *part /= atlasSide;
        }
    }
    // The shaper reads the same face and expects this size.
    if (face.fixedSize == 0) FT_Set_Pixel_Sizes(face.ft, 0, shapingSize);
    return picture;
}

}  // namespace

const std::set<std::string, std::less<>>& InstalledFonts() {
    // Gathered once, at the first call; fonts installed later don't appear.
    static const auto names = [] {
        std::set<std::string, std::less<>> found;
        FcPattern* all = FcInit() ? FcPatternCreate() : nullptr;
        FcObjectSet* wanted = FcObjectSetBuild(FC_FAMILY, nullptr);
        FcFontSet* fonts = all ? FcFontList(nullptr, all, wanted) : nullptr;
        for (int i = 0; fonts && i < fonts->nfont; ++i) {
            FcChar8* name = nullptr;
            // A family is listed under each of its names, whatever the language.
            for (int k = 0;
                 FcPatternGetString(fonts->fonts[i], FC_FAMILY, k, &name) == FcResultMatch; ++k) {
                found.emplace(reinterpret_cast<const char*>(name));
            }
        }
        if (fonts) FcFontSetDestroy(fonts);
        FcObjectSetDestroy(wanted);
        if (all) FcPatternDestroy(all);
        return found;
    }();
    return names;
}

std::shared_ptr<const TextBlock> TextBlock::LayOut(std::string_view text, const TextStyle& style,
                                                   float width) {
    // The cache doesn't keep a block alive; its users do. The reference survives new entries, as
    // the map doesn't move them.
    std::weak_ptr<const TextBlock>& known = (*blocks)[{std::string(text), style, width}];
    auto block = known.lock();
    if (block) return block;
    block = Composer(text, style).Compose(width);
    known = block;
    // Sweeps out the blocks that nobody holds. This one is still held here, so its entry stays.
    if (blocks->size() > 5000)
        std::erase_if(*blocks, [](const auto& each) { return each.second.expired(); });
    return block;
}

const GlyphPicture& PictureOf(uint32_t face, uint32_t glyph, int pixels) {
    // An empty picture goes in first and stays if drawing fails, so a glyph is tried once until
    // the pictures are renewed.
    auto [found, isNew] = pictures->byGlyph.try_emplace({face, glyph, pixels});
    if (!isNew) return found->second;
    static bool isTold = false;
    if (!std::exchange(isTold, true)) gpu::BeforeGivingBack(RenewAtRest);
    // Only posts the renewal, so `found` is still good below.
    RenewWhenMany();
    return found->second = DrawGlyph(fonts->At(face), glyph, pixels);
}

bool detail::IsFormerPage(const Texture* texture) {
    return pictures && pictures->atlas.IsFormer(texture);
}

}  // namespace engine
