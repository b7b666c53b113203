/*
 * Works out the size and place of interface rectangles from their forms and their parents'
 * rectangles. Changes go down the tree and values come from above: SetForm marks a rectangle and
 * those below it as stale, and Size computes again when it is next read, asking the parent first.
 * The scene object asks LocalPosition for its place, since the rectangle is its placer. The
 * setters go through SetForm, which is where a change is noticed.
 */
#include "engine/ui/UiRect.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Template.h"

ENGINE_RECORD(engine::RectForm, anchorMin, anchorMax, pivot, position, size)
ENGINE_COMPONENT(engine::UiRect, "engine.UiRect", form)

namespace engine {

void RectForm::Fill(Vector4 margins) {
    anchorMin = {0, 0};
    anchorMax = {1, 1};
    // Margins 50, 100, 100, 24 with the pivot in the middle give the size (-150, -124) and the
    // position (-25, 38): in a parent of 750 x 1624 that is 600 x 1500.
    size = {-margins.x - margins.z, -margins.y - margins.w};
    position = {margins.x * (1 - pivot.x) - margins.z * pivot.x,
                margins.y * (1 - pivot.y) - margins.w * pivot.y};
}

/// Anchors, pivot, at, size in any order, or the margins of "fill".
void RectForm::Read(const Json& json, FieldReader& reader) {
    auto numbers = [&](const char* key, std::initializer_list<float*> targets) {
        const Json& value = json[key];
        if (value.Missing()) return;
        if (!value.IsList() || value.Size() != targets.size()) {
            return reader.Mistake(std::string("\"") + key + "\" takes " +
                                  std::to_string(targets.size()) + " numbers");
        }
        size_t i = 0;
        for (float* target : targets) *target = value[i++].AsFloat();
    };
    numbers("anchors", {&anchorMin.x, &anchorMin.y, &anchorMax.x, &anchorMax.y});
    numbers("pivot", {&pivot.x, &pivot.y});
    numbers("at", {&position.x, &position.y});
    numbers("size", {&size.x, &size.y});
    // After the pivot, which Fill needs for the position. It replaces anchors, position and size,
    // even those read just above.
    if (json.Has("fill")) {
        Vector4 margins;
        numbers("fill", {&margins.x, &margins.y, &margins.z, &margins.w});
        Fill(margins);
    }
    for (auto [key, value] : json.Members()) {
        constexpr std::string_view known[] = {"anchors", "pivot", "at", "size", "fill"};
        if (std::ranges::find(known, key) == std::end(known)) {
            reader.Mistake("a rect has no \"" + std::string(key) + "\"");
        }
    }
}

namespace {

const TemplateKey rectKey("rect", [](SceneObject& object, const Json& json, FieldReader& reader) {
    RectForm form = UiRect::Of(object).Form();
    form.Read(json, reader);
    UiRect::Of(object).SetForm(form);
});

}  // namespace

void UiRect::OnAttach() {
    placed_ = Object();
    Object().SetPlacer(this);
    // Rectangles below were on their own until now.
    stale_ = false;
    Changed();
}

UiRect::~UiRect() {
    // Another placer may have taken over since, and must stay.
    if (placed_ && placed_->Placer() == this) placed_->SetPlacer(nullptr);
}

UiRect* UiRect::Above() const {
    SceneObject* parent = Object().Parent();
    return parent ? Find(*parent) : nullptr;
}

void UiRect::Changed() {
    Object().Moved();
    // Whoever is stale has told those below already: Size reads the parent first, so a rectangle
    // that is up to date has a parent that is too. Driven ones don't depend on their parent's
    // size.
    if (std::exchange(stale_, true)) return;
    for (size_t i = 0; i < Object().ChildCount(); ++i) {
        if (UiRect* child = Find(Object().Child(i))) child->Changed();
    }
}

void UiRect::SetForm(const RectForm& newForm) {
    if (form == newForm) return;
    form = newForm;
    Changed();
}

Vector2 UiRect::Spanned() const {
    UiRect* above = Above();
    // Anchors from 0.25 to 0.75 take 200 of a width of 400, and equal anchors take nothing.
    // Without a rectangle above, the form's size counts alone.
    return above ? above->Size() * (form.anchorMax - form.anchorMin) : Vector2();
}

Vector2 UiRect::Size() const {
    if (driven_) {
        // Cleared here as well, or the next Changed would not reach the children.
        stale_ = false;
        return *driven_;
    }
    if (!stale_) return known_;
    known_ = Spanned() + form.size;
    stale_ = false;
    return known_;
}

void UiRect::SetSize(Vector2 size) {
    RectForm changed = form;
    // In a parent 750 wide that is spanned fully, a width of 300 is kept as -450.
    changed.size = size - Spanned();
    SetForm(changed);
}

void UiRect::SetPosition(Vector2 position) {
    RectForm changed = form;
    changed.position = position;
    SetForm(changed);
}

void UiRect::SetAnchors(Vector2 min, Vector2 max) {
    RectForm changed = form;
    changed.anchorMin = min;
    changed.anchorMax = max;
    SetForm(changed);
}

void UiRect::SetPivot(Vector2 pivot) {
    RectForm changed = form;
    changed.pivot = pivot;
    SetForm(changed);
}

void UiRect::Fill(Vector4 margins) {
    RectForm changed = form;
    changed.Fill(margins);
    SetForm(changed);
}

Rect UiRect::Local() const {
    Vector2 size = Size();
    return {-size.x * form.pivot.x, -size.y * form.pivot.y, size.x, size.y};
}

Rect UiRect::InParent() const {
    Rect local = Local();
    // Only the place is added; a turn or scale of the object doesn't count here.
    Vector3 place = Object().LocalPosition();
    return {local.x + place.x, local.y + place.y, local.width, local.height};
}

bool UiRect::Contains(Vector3 world) const {
    return Local().Contains(Vector2(Object().PointToLocal(world)));
}

Rect UiRect::Box(const Matrix4* toSpace) const {
    Rect local = Local();
    Vector2 least(INFINITY, INFINITY);
    Vector2 most(-INFINITY, -INFINITY);
    // All four corners, since a turned rectangle can have its extremes at any of them.
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        Vector3 point = Object().PointToWorld(
            {local.x + local.width * corner.x, local.y + local.height * corner.y, 0});
        // The fourth coordinate is dropped without a division, so the matrix has to be affine.
        if (toSpace) point = Vector3(*toSpace * Vector4(point, 1));
        least = glm::min(least, Vector2(point));
        most = glm::max(most, Vector2(point));
    }
    return {least.x, least.y, most.x - least.x, most.y - least.y};
}

void UiRect::Drive(std::optional<Vector2> size) {
    if (driven_ == size) return;
    driven_ = size;
    Changed();
}

Vector3 UiRect::LocalPosition() {
    UiRect* above = Above();
    if (!above) return {form.position, depth_};
    Rect parent = above->Local();
    // With spanned anchors the pivot picks the point between them: 0 to 1 with a pivot of 0.5
    // gives the parent's middle.
    Vector2 anchor = form.anchorMin + (form.anchorMax - form.anchorMin) * form.pivot;
    return {
        Vector2(parent.x, parent.y) + Vector2(parent.width, parent.height) * anchor + form.position,
        depth_};
}

void UiRect::SetLocalPosition(Vector3 position) {
    Vector3 now = LocalPosition();
    depth_ = position.z;
    // The form counts from the anchors' point and not from the parent's pivot, so the difference
    // is added rather than the position set.
    SetPosition(form.position + Vector2(position) - Vector2(now));
}

}  // namespace engine
