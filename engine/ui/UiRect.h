#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

class FieldReader;
class Json;

/// Where a rectangle hangs in its parent's. All of it can be set in any form; the others follow.
struct RectForm {
    /// Shares of the parent's rectangle, 0 to 1, between which this one is spanned.
    Vector2 anchorMin{0.5F, 0.5F};
    Vector2 anchorMax{0.5F, 0.5F};
    /// The point of this rectangle that is its object's place.
    Vector2 pivot{0.5F, 0.5F};
    /// From the anchors' own point for the pivot.
    Vector2 position;
    /// Beyond what the anchors span.
    Vector2 size{100, 100};

    /// Distances from the parent's edges to this one's, with the anchors in its corners: left, bottom, right,
    /// top.
    void Fill(Vector4 margins = {0, 0, 0, 0});
    /// What templates write under "rect"; what isn't there stays.
    void Read(const Json& json, FieldReader& reader);

    friend bool operator==(const RectForm&, const RectForm&) = default;
};

/// The rectangle of an interface object. It is right whenever it is read, in `OnCreate` too: what it is
/// comes from its parents on demand.
class UiRect final : public Component, public engine::Placer {
public:
    /// Made when the object has none.
    static UiRect& Of(SceneObject& object) { return object.GetOrAdd<UiRect>(); }
    /// Null when it has none; quick.
    static UiRect* Find(const SceneObject& object) {
        return dynamic_cast<UiRect*>(object.Placer());
    }

    const RectForm& Form() const { return form; }
    void SetForm(const RectForm& form);

    Vector2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    /// Keeps the anchors and the pivot's place.
    void SetSize(Vector2 size);
    void SetWidth(float width) { SetSize({width, Height()}); }
    void SetHeight(float height) { SetSize({Width(), height}); }

    Vector2 Position() const { return form.position; }
    void SetPosition(Vector2 position);
    void SetAnchors(Vector2 min, Vector2 max);
    void SetPivot(Vector2 pivot);

    /// Distances from the parent's edges to this one's: left, bottom, right, top.
    void Fill(Vector4 margins = {0, 0, 0, 0});

    /// In the object's own space: the pivot is at 0.
    Rect Local() const;
    /// In the space of the parent's pivot.
    Rect InParent() const;
    bool Contains(Vector3 world) const;
    /// The upright box around it in the world, where canvases over the screen have pixels, or in another space.
    Rect Box(const Matrix4* toSpace = nullptr) const;

    /// For canvases: the size is given, whatever the form says.
    void Drive(std::optional<Vector2> size);

    Vector3 LocalPosition() override;
    void SetLocalPosition(Vector3 position) override;
    void ParentChanged() override { Changed(); }

    ~UiRect() override;

    /// Listed for templates and copies; code uses `SetForm`.
    RectForm form;

protected:
    void OnAttach() override;

private:
    UiRect* Above() const;
    /// What its anchors take of its parent's size.
    Vector2 Spanned() const;
    void Changed();

    std::optional<Vector2> driven_;
    Ref<SceneObject> placed_;
    float depth_ = 0;
    mutable Vector2 known_;
    mutable bool stale_ = true;
};

}  // namespace engine
