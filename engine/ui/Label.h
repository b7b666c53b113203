#pragma once

#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace engine {

/// Text in the rectangle.
class Label : public Graphic, public LayoutSource {
public:
    enum class Align : uint8_t { Left, Center, Right };
    enum class VerticalAlign : uint8_t { Top, Middle, Bottom };

    std::string text;
    std::string font;
    float size = 28;
    bool bold = false;
    /// Leans to the right.
    bool italic = false;
    Align align = Align::Left;
    VerticalAlign verticalAlign = VerticalAlign::Middle;
    /// Goes on in the next line at the rectangle's right edge.
    bool wrap = true;
    /// Shows only the lines that fit, with "…" at the end of the last.
    bool cut = false;
    /// Wishes for no more lines than these; 0: for all.
    int lines = 0;
    /// Smaller, down to this size, until the text fits with whole words; 0: never.
    float smallest = 0;
    float lineSpacing = 1;
    float letterSpacing = 0;
    /// So many text elements at the beginning have a colour of their own: a name before what its owner says.
    int lead = 0;
    Color leadColor{1, 1, 1, 1};

    /// The size that the text takes when it may be so wide; 0 is endless.
    Vector2 PreferredSize(float width = 0) const;
    /// One for each text element, on one line.
    std::vector<float> Advances() const { return Block(0)->advances; }
    /// Those that another text would have here.
    std::vector<float> Advances(std::string_view other) const;
    /// How many text elements fit into so many units, on one line.
    size_t CountThatFits(float width) const;

    /// Of so much height, what shows whole lines only; one at least.
    float WholeLines(float height) const;

    /// Whether a word that is seen goes on in the next line.
    bool BreaksWord() const;

    LayoutSize WidthWish() const override;
    LayoutSize HeightWish() const override;
    void OnFill(UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;
    /// Kept free at the left and right, and above and below.
    virtual Vector2 Inset() const { return {0, 0}; }

private:
    TextStyle Style(float size) const { return {font, size, bold, lineSpacing, letterSpacing}; }
    std::shared_ptr<const TextBlock> Block(float width) const;
    /// With what `smallest` and `cut` make of it.
    std::shared_ptr<const TextBlock> Fitted(float& size) const;

    struct Look {
        std::string text;
        TextStyle style;
        bool italic;
        Align align;
        VerticalAlign verticalAlign;
        bool wrap;
        bool cut;
        float smallest;
        float scale;
        Vector2 inset;
        int lead;
        Color leadColor;
        bool operator==(const Look&) const = default;
    };
    Look look_{};
    /// The measures that layout and mesh ask for in every frame, and what they were made of.
    struct Measured {
        std::shared_ptr<const TextBlock> block;
        std::string text;
        TextStyle style;
        float width = 0;
        bool Fits(const Label& label, float width) const;
    };
    mutable Measured measured_[3];
    mutable int nextMeasured_ = 0;
};

}  // namespace engine
