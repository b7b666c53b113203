/*
 * Places the children of rows, columns and grids and fits objects to their content. RunLayout
 * starts at objects that lay out while their parent doesn't, and runs LayOut only if the signature
 * of the tree differs from the one kept after its last layout. LayOut settles the widths of the
 * whole tree before the heights, because the height of wrapped text or of a grid depends on its
 * width. In each direction fitters first run from the children up, then fitters and groups from
 * the parent down. Axis 0 is horizontal and axis 1 vertical throughout.
 */
#include "engine/ui/Layout.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Scenes.h"

ENGINE_COMPONENT(engine::LayoutElement, "engine.LayoutElement", least, preferred, flexible, ignored)
ENGINE_COMPONENT(engine::LineLayout, "engine.LineLayout", padding, align, vertical, spacing,
                 controlsWidth, controlsHeight, expandsWidth, expandsHeight)
ENGINE_COMPONENT(engine::GridLayout, "engine.GridLayout", padding, align, cell, spacing, columns)
ENGINE_COMPONENT(engine::Fitter, "engine.Fitter", width, height)

namespace engine {

namespace {

/// The left or bottom padding, and the one opposite.
float Before(const Vector4& padding, int axis) { return padding[axis]; }
// The order is left, bottom, right, top, so the opposite edge stands two places further.
float Both(const Vector4& padding, int axis) { return padding[axis] + padding[axis + 2]; }

/// Puts the child's edges there, measured from the parent's left or top.
void SetAlong(UiRect& child, int axis, float at, float length) {
    RectForm form = child.Form();
    // Across, distances count from the left anchor; in height they count down from the top one,
    // which is why the position below turns negative.
    float fromStart = axis == 0 ? 0 : 1;
    form.anchorMin[axis] = form.anchorMax[axis] = fromStart;
    form.size[axis] = length;
    // The position is that of the pivot: an edge at 10, a length of 100 and a pivot of 0.5 give 60
    // across and -60 in height.
    form.position[axis] =
        axis == 0 ? at + length * form.pivot[0] : -at - length * (1 - form.pivot[1]);
    child.SetForm(form);
}

LayoutSize WishOf(const LayoutSource& source, int axis) {
    return axis == 0 ? source.WidthWish() : source.HeightWish();
}

}  // namespace

// Several sources on one object don't add up: the largest value of each kind counts. An enabled
// LayoutElement then overrides them whatever its place among the components, and a negative value
// in it leaves theirs as it is.
LayoutSize WishOf(const SceneObject& object, int axis) {
    LayoutSize wish;
    const LayoutElement* set = nullptr;
    for (Component* component : object.Components()) {
        auto* source = As<LayoutSource>(component);
        if (!source || !component->Enabled()) continue;
        if (auto* element = As<LayoutElement>(component)) {
            set = element;
            continue;
        }
        LayoutSize one = WishOf(*source, axis);
        wish.least = std::max(wish.least, one.least);
        wish.preferred = std::max(wish.preferred, one.preferred);
        wish.flexible = std::max(wish.flexible, one.flexible);
    }
    if (set) {
        LayoutSize own = WishOf(*set, axis);
        if (own.least >= 0) wish.least = own.least;
        if (own.preferred >= 0) wish.preferred = own.preferred;
        if (own.flexible >= 0) wish.flexible = own.flexible;
    }
    // A least of 100 over a preferred 60 makes both 100. LineLayout::Place relies on this order
    // when it clamps between the two.
    wish.preferred = std::max(wish.preferred, wish.least);
    return wish;
}

void LayoutGroup::Sign(Signature& signature) const {
    signature.AddAll(padding.x, padding.y, padding.z, padding.w, align.x, align.y);
}

// Inactive children, those without a UiRect and the ignored ones are left out, so they take
// neither room nor a gap.
std::vector<UiRect*> LayoutGroup::Placed() const {
    std::vector<UiRect*> placed;
    for (size_t i = 0; i < Object().ChildCount(); ++i) {
        SceneObject& child = Object().Child(i);
        UiRect* rect = child.Active() ? UiRect::Find(child) : nullptr;
        auto* element = rect ? child.Get<LayoutElement>() : nullptr;
        if (rect && !(element && element->ignored)) placed.push_back(rect);
    }
    return placed;
}

// --- Rows and columns ------------------------------------------------------------------------------

void LineLayout::Sign(Signature& signature) const {
    LayoutGroup::Sign(signature);
    signature.AddAll(vertical, spacing, controlsWidth, controlsHeight, expandsWidth, expandsHeight);
}

// Adds the children up along the line and takes the largest across it. Three that prefer 50, with
// a spacing of 10 and a padding of 5 on both sides, make 150 + 20 + 10 = 180 along the line.
LayoutSize LineLayout::Wish(int axis) const {
    LayoutSize all;
    bool along = axis == (vertical ? 1 : 0);
    std::vector<UiRect*> children = Placed();
    for (UiRect* child : children) {
        LayoutSize one = engine::WishOf(child->Object(), axis);
        // Children whose size the layout doesn't control count with their present one, which can't
        // shrink or grow.
        if (!Controls(axis)) one = {child->Size()[axis], child->Size()[axis], 0};
        if (Expands(axis)) one.flexible = std::max(one.flexible, 1.0F);
        if (along) {
            all.least += one.least;
            all.preferred += one.preferred;
            all.flexible += one.flexible;
        } else {
            all.least = std::max(all.least, one.least);
            all.preferred = std::max(all.preferred, one.preferred);
            all.flexible = std::max(all.flexible, one.flexible);
        }
    }
    // Without the test for no children, the unsigned count less one would wrap around to a huge
    // number.
    float gaps = along && !children.empty() ? spacing * float(children.size() - 1) : 0;
    all.least += gaps + Both(padding, axis);
    all.preferred += gaps + Both(padding, axis);
    return all;
}

void LineLayout::Place(int axis) {
    std::vector<UiRect*> children = Placed();
    float room = UiRect::Find(Object())->Size()[axis];
    float inner = room - Both(padding, axis);
    float start = axis == 0 ? Before(padding, 0) : padding.w;
    bool along = axis == (vertical ? 1 : 0);
    // Contains padding and gaps, so it is compared with the whole room and not with the inner one.
    LayoutSize all = Wish(axis);

    // Between least and preferred, all get the same share of the difference; beyond, the flexible ones.
    float reach =
        all.preferred > all.least ? Clamp01((room - all.least) / (all.preferred - all.least)) : 1;
    float left = std::max(room - all.preferred, 0.0F);
    // Alignment moves the line as a whole, and only if no child is flexible; otherwise the
    // flexible ones use up what is left over.
    float at = start + (all.flexible > 0 ? 0 : align[axis] * (along ? left : 0));
    for (UiRect* child : children) {
        LayoutSize one = engine::WishOf(child->Object(), axis);
        if (!Controls(axis)) one = {child->Size()[axis], child->Size()[axis], 0};
        if (Expands(axis)) one.flexible = std::max(one.flexible, 1.0F);
        // With a room of 150 between a least of 100 and a preferred 200, reach is 0.5, and a child
        // between 20 and 60 gets 40. Below the least, reach is 0 and the children run over the
        // edge.
        float length = one.least + (one.preferred - one.least) * reach;
        if (along) {
            // Of 60 left over, children with flexible 1 and 2 get 20 and 40. One whose size isn't
            // controlled keeps its length, and its share becomes empty space behind it.
            float share = all.flexible > 0 ? left * one.flexible / all.flexible : 0;
            if (Controls(axis)) length += share;
            SetAlong(*child, axis, at, length);
            at += length + spacing + (Controls(axis) ? 0 : share);
        } else {
            // Across the line a flexible child fills the inner room. Another stops at its
            // preferred size and is aligned in the rest.
            if (Controls(axis))
                length = one.flexible > 0 ? inner : std::clamp(inner, one.least, one.preferred);
            SetAlong(*child, axis, start + (inner - length) * align[axis], length);
        }
    }
}

// --- Grid ------------------------------------------------------------------------------------------

void GridLayout::Sign(Signature& signature) const {
    LayoutGroup::Sign(signature);
    signature.AddAll(cell.x, cell.y, spacing.x, spacing.y, columns);
}

int GridLayout::Columns() const {
    if (columns > 0) return columns;
    float inner = UiRect::Find(Object())->Width() - Both(padding, 0);
    constexpr float most = 10000;
    // Some number of columns has one gap fewer, so one spacing is added before dividing: an inner
    // width of 320 with cells of 100 and a spacing of 10 gives 330 / 110 = 3. The thousandth keeps
    // rounding from losing a column that just fits.
    float fitting = std::floor((inner + spacing.x + 0.001F) / (cell.x + spacing.x));
    // The cap comes before the conversion, since a float too large for an int has no defined
    // result there.
    return fitting > 1 ? int(std::min(fitting, most)) : 1;
}

LayoutSize GridLayout::WidthWish() const {
    int least = columns > 0 ? columns : 1;
    // Without fixed columns it prefers a grid about as wide as high in cells: seven children ask
    // for 3 columns.
    int preferred = columns > 0 ? columns : int(std::ceil(std::sqrt(double(Placed().size()))));
    auto width = [this](int count) {
        return Both(padding, 0) + float(count) * (cell.x + spacing.x) - spacing.x;
    };
    return {width(least), width(std::max(preferred, 1)), 0};
}

// Columns may depend on the present width, so that has to be settled first. Seven children in 3
// columns make 3 rows; cells of 50 with a spacing of 10 then take 170 besides the padding.
LayoutSize GridLayout::HeightWish() const {
    auto count = float(Placed().size());
    float rows = std::ceil(count / float(Columns()));
    float height = Both(padding, 1) + rows * (cell.y + spacing.y) - (rows > 0 ? spacing.y : 0);
    return {height, height, 0};
}

void GridLayout::PlaceHeights() {
    std::vector<UiRect*> children = Placed();
    int perRow = Columns();
    // The width of the fullest row. With fewer children than columns, only the cells in use are
    // aligned; a shorter last row starts at the same left edge as the others.
    float used = float(std::min(perRow, int(children.size()))) * (cell.x + spacing.x) - spacing.x;
    float inner = UiRect::Find(Object())->Width() - Both(padding, 0);
    float left = padding.x + (inner - used) * align.x;
    for (size_t i = 0; i < children.size(); ++i) {
        int column = int(i) % perRow;
        int row = int(i) / perRow;
        SetAlong(*children[i], 0, left + float(column) * (cell.x + spacing.x), cell.x);
        SetAlong(*children[i], 1, padding.w + float(row) * (cell.y + spacing.y), cell.y);
    }
}

// --- When ------------------------------------------------------------------------------------------

namespace {

bool LaysOut(const SceneObject& object) {
    return std::ranges::any_of(object.Components(), [](Component* component) {
        return component->Enabled() && (As<LayoutGroup>(component) || As<Fitter>(component));
    });
}

/// Everything that the layout of the tree depends on; grows with it, not with the whole screen.
void Sign(const SceneObject& object, Signature& signature) {
    UiRect* rect = UiRect::Find(object);
    // Something is added even for an object that doesn't take part, so switching a child off
    // changes the signature.
    if (!rect || !object.Active()) return signature.Add(0);
    Vector2 size = rect->Size();
    // With the ids in it, children that are swapped or replaced count as a change even if their
    // sizes are equal.
    signature.Add(object.Id());
    signature.AddAll(size.x, size.y);
    for (Component* component : object.Components()) {
        if (!component->Enabled()) continue;
        if (auto* group = As<LayoutGroup>(component)) {
            // A group adds just its own settings; what its children contribute follows in the
            // recursion below.
            group->Sign(signature);
        } else if (auto* source = As<LayoutSource>(component)) {
            for (int axis : {0, 1}) {
                LayoutSize wish = WishOf(*source, axis);
                signature.AddAll(wish.least, wish.preferred, wish.flexible);
            }
            auto* element = As<LayoutElement>(component);
            if (element) signature.Add(element->ignored);
        } else if (auto* fitter = As<Fitter>(component)) {
            for (int axis : {0, 1}) {
                // Both ends of what it lets through.
                signature.AddAll(fitter->Fits(axis), fitter->Length(axis, 0),
                                 fitter->Length(axis, 1e9F));
            }
        }
    }
    for (size_t i = 0; i < object.ChildCount(); ++i) Sign(object.Child(i), signature);
}

template <typename Call>
void EachBelow(SceneObject& object, bool childrenFirst, const Call& call) {
    if (!object.Active()) return;
    if (!childrenFirst) call(object);
    for (size_t i = 0; i < object.ChildCount(); ++i)
        EachBelow(object.Child(i), childrenFirst, call);
    if (childrenFirst) call(object);
}

// Expects a UiRect on an object with an enabled Fitter that fits this axis.
void FitAlong(SceneObject& object, int axis) {
    auto* fitter = object.Get<Fitter>();
    if (!fitter || !fitter->Enabled() || !fitter->Fits(axis)) return;
    UiRect& rect = *UiRect::Find(object);
    Vector2 size = rect.Size();
    size[axis] = fitter->Length(axis, WishOf(object, axis).preferred);
    rect.SetSize(size);
}

void LayOut(SceneObject& top) {
    for (int axis : {0, 1}) {
        // Children go first, because the wish of a parent may depend on sizes that their fitters
        // set.
        EachBelow(top, true, [axis](SceneObject& object) { FitAlong(object, axis); });
        EachBelow(top, false, [axis](SceneObject& object) {
            // Fitted once more before its own children are placed, since the parent's group may
            // just have given the object another size.
            FitAlong(object, axis);
            auto* group = object.Get<LayoutGroup>();
            if (!group || !group->Enabled()) return;
            if (axis == 0) {
                group->PlaceWidths();
            } else {
                group->PlaceHeights();
            }
        });
    }
}

/// What the trees looked like after their last layout, by object.
Global<std::unordered_map<Ref<SceneObject>, Signature>> signatures;

}  // namespace

// Neither compares nor stores a signature, so the next RunLayout decides for itself whether to lay
// out again.
void LayoutGroup::RebuildNow(SceneObject& object) { LayOut(object); }

void detail::RunLayout() {
    auto visit = [](Component* component) {
        SceneObject& object = component->Object();
        SceneObject* parent = object.Parent();
        if (parent && LaysOut(*parent)) return;  // its parent's layout covers it
        try {
            Signature signature;
            Sign(object, signature);
            Signature& last = (*signatures)[object];
            if (signature == last) return;
            LayOut(object);
            last = {};
            // Taken again after the layout, which changes sizes that are part of it; the signature
            // from before would differ next time and cause a layout in every run. If LayOut
            // throws, the old one stays and the next run tries again.
            Sign(object, last);
        } catch (...) {
            Log::Error(object.Path() + " can't be laid out: " + Describe(std::current_exception()));
        }
    };
    for (LayoutGroup* group : Scenes::All<LayoutGroup>()) {
        if (group->Enabled()) visit(group);
    }
    for (Fitter* fitter : Scenes::All<Fitter>()) {
        if (fitter->Enabled() && !fitter->Object().Get<LayoutGroup>()) visit(fitter);
    }
    // Entries whose object is gone stay until there are more than a thousand; below that the map
    // isn't searched for them.
    if (signatures->size() > 1000)
        std::erase_if(*signatures, [](const auto& each) { return !each.first; });
}

}  // namespace engine
