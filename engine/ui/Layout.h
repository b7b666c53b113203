#pragma once

#include <bit>
#include <cstdint>

#include "engine/ui/UiRect.h"

namespace engine {

/// What something wishes for along one axis.
struct LayoutSize {
    float least = 0;
    float preferred = 0;
    /// Its share of what is left over.
    float flexible = 0;
};

/// A component that has wishes. Heights may depend on the width, which is set first.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    virtual LayoutSize WidthWish() const = 0;
    virtual LayoutSize HeightWish() const = 0;
};

/// Wishes set by hand; below 0 leaves the one of the other components.
class LayoutElement : public Component, public LayoutSource {
public:
    Vector2 least{-1, -1};
    Vector2 preferred{-1, -1};
    Vector2 flexible{-1, -1};
    /// Groups pass it over.
    bool ignored = false;

    LayoutSize WidthWish() const override { return {least.x, preferred.x, flexible.x}; }
    LayoutSize HeightWish() const override { return {least.y, preferred.y, flexible.y}; }

protected:
    void OnAttach() override { UiRect::Of(Object()); }
};

/// Many values as one, to see whether any of them has changed.
class Signature {
public:
    void Add(uint32_t value) { sum_ = std::rotl(sum_ ^ value, 27) * 1099511628211ULL; }
    template <typename... Values>
    void AddAll(Values... values) {
        (Add(std::bit_cast<uint32_t>(float(values))), ...);
    }
    bool operator==(const Signature&) const = default;

private:
    uint64_t sum_ = 14695981039346656037ULL;
};

/// Places its object's children, widths first, then heights; hidden ones take no room. It works once a
/// frame when something that it depends on has changed, or at once with `RebuildNow`.
class LayoutGroup : public Component, public LayoutSource {
public:
    /// Left, bottom, right, top.
    Vector4 padding{0, 0, 0, 0};
    /// Where children stand in what is left over: 0 is left and top, 1 right and bottom.
    Vector2 align{0, 0};

    /// For the object and all below it.
    static void RebuildNow(SceneObject& object);

    virtual void PlaceWidths() = 0;
    virtual void PlaceHeights() = 0;
    /// Adds every setting that it places by.
    virtual void Sign(Signature& signature) const;

protected:
    void OnAttach() override { UiRect::Of(Object()); }
    std::vector<UiRect*> Placed() const;
};

/// Children in a row or a column.
class LineLayout : public LayoutGroup {
public:
    bool vertical = false;
    float spacing = 0;
    /// Sets the children's sizes by their wishes; else they keep their own.
    bool controlsWidth = true;
    bool controlsHeight = true;
    /// Gives what is left over to all children alike, also without a flexible wish.
    bool expandsWidth = false;
    bool expandsHeight = false;

    LayoutSize WidthWish() const override { return Wish(0); }
    LayoutSize HeightWish() const override { return Wish(1); }
    void PlaceWidths() override { Place(0); }
    void PlaceHeights() override { Place(1); }
    void Sign(Signature& signature) const override;

private:
    LayoutSize Wish(int axis) const;
    void Place(int axis);
    bool Controls(int axis) const { return axis == 0 ? controlsWidth : controlsHeight; }
    bool Expands(int axis) const { return axis == 0 ? expandsWidth : expandsHeight; }
};

/// Children in cells of one size.
class GridLayout : public LayoutGroup {
public:
    Vector2 cell{100, 100};
    Vector2 spacing{0, 0};
    /// 0: as many as the width takes.
    int columns = 0;

    LayoutSize WidthWish() const override;
    LayoutSize HeightWish() const override;
    void PlaceWidths() override {}
    void PlaceHeights() override;
    void Sign(Signature& signature) const override;

private:
    int Columns() const;
};

/// Gives its own rectangle the size that is wished for.
class Fitter : public Component {
public:
    bool width = false;
    bool height = false;

    virtual bool Fits(int axis) const { return axis == 0 ? width : height; }
    /// The size for what is wished for.
    virtual float Length(int /*axis*/, float preferred) const { return preferred; }

protected:
    void OnAttach() override { UiRect::Of(Object()); }
};

/// The largest of the wishes of an object's active components.
LayoutSize WishOf(const SceneObject& object, int axis);

namespace detail {
void RunLayout();
}

}  // namespace engine
