#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Walk.h"

ENGINE_ENUM(engine::Canvas::Mode, Screen, World)
ENGINE_COMPONENT(engine::Canvas, "engine.Canvas", mode, order, design, match)

namespace engine {

void Canvas::OnAttach() { UiRect::Of(Object()); }

float Canvas::Scale() const {
    if (mode == Mode::World || design.x <= 0 || design.y <= 0) return 1;
    return std::pow(float(Screen::Width()) / design.x, 1 - match) *
           std::pow(float(Screen::Height()) / design.y, match);
}

void Canvas::Fit() {
    if (mode == Mode::World) return;
    UiRect& rect = *UiRect::Find(Object());
    Vector2 pixels(Screen::Width(), Screen::Height());
    float scale = Scale();
    rect.Drive(pixels / scale);
    rect.SetPosition(pixels * rect.Form().pivot);
    if (Object().LocalScale() != Vector3(scale)) Object().SetLocalScale(Vector3(scale));
}

CanvasPoint Canvas::FromScreen(ScreenPoint point) const { return {point.at / Scale()}; }
ScreenPoint Canvas::ToScreen(CanvasPoint point) const { return {point.at * Scale()}; }

Canvas* Canvas::Above(const SceneObject& object) { return object.GetAbove<Canvas>(); }

// --- Walking ---------------------------------------------------------------------------------------

namespace detail {

std::vector<Canvas*> ScreenCanvases() {
    std::vector<Canvas*> canvases = Scenes::All<Canvas>();
    std::erase_if(canvases, [](Canvas* canvas) {
        return canvas->mode != Canvas::Mode::Screen || !canvas->Enabled();
    });
    std::ranges::stable_sort(canvases, {}, [](Canvas* canvas) { return canvas->order; });
    return canvases;
}

Rect WorldBox(const UiRect& rect) {
    Rect local = rect.Local();
    Vector2 least(INFINITY, INFINITY);
    Vector2 most(-INFINITY, -INFINITY);
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        Vector3 point = rect.Object().PointToWorld(
            {local.x + local.width * corner.x, local.y + local.height * corner.y, 0});
        least = glm::min(least, Vector2(point));
        most = glm::max(most, Vector2(point));
    }
    return {least.x, least.y, most.x - least.x, most.y - least.y};
}

bool IsOutside(const Rect& box, const Rect& clip) {
    return box.x > clip.x + clip.width || box.x + box.width < clip.x ||
           box.y > clip.y + clip.height || box.y + box.height < clip.y;
}

namespace {

Rect Common(const Rect& a, const Rect& b) {
    float x = std::max(a.x, b.x);
    float y = std::max(a.y, b.y);
    float right = std::min(a.x + a.width, b.x + b.width);
    float top = std::min(a.y + a.height, b.y + b.height);
    return {x, y, std::max(right - x, 0.0F), std::max(top - y, 0.0F)};
}

}  // namespace

void WalkGraphics(SceneObject& object, const Shown& above,
                  const std::function<void(Graphic&, const Shown&)>& visit) {
    if (!object.InScene()) return;
    Shown shown = above;
    Mask* mask = nullptr;
    for (Component* component : object.Components()) {
        if (!component->Enabled()) continue;
        if (auto* fade = As<Fade>(component)) {
            shown.alpha *= Clamp01(fade->alpha);
            shown.interactable = shown.interactable && fade->interactable;
            shown.touchable = shown.touchable && fade->touchable;
        } else if (auto* found = As<Mask>(component)) {
            mask = found;
        }
    }
    for (Component* component : object.Components()) {
        auto* graphic = As<Graphic>(component);
        if (graphic && graphic->Enabled()) visit(*graphic, shown);
    }
    if (mask) {
        Rect box = WorldBox(*UiRect::Find(object));
        shown.clip = shown.clip ? Common(*shown.clip, box) : box;
        if (shown.clip->width <= 0 || shown.clip->height <= 0) return;
    }
    for (size_t i = 0; i < object.ChildCount(); ++i) WalkGraphics(object.Child(i), shown, visit);
}

// --- Drawing ---------------------------------------------------------------------------------------

namespace {

const Property mainTexture("_MainTex");
const Property clipRect("_Clip");

/// Joins the meshes of graphics that follow each other with the same texture, material and mask.
class Batch {
public:
    void Add(const UiMesh::Part& part, Graphic& graphic, const Shown& shown,
             const Matrix4& toWorld) {
        Material* material = graphic.material.Get();
        if (part.texture != texture_ || material != material_ || shown.clip != clip_) {
            Flush();
            texture_ = part.texture;
            material_ = material;
            clip_ = shown.clip;
        }
        auto first = uint32_t(corners_.size());
        for (FlatCorner corner : part.corners) {
            corner.position = Vector3(toWorld * Vector4(corner.position, 1));
            corner.color.a = uint8_t(float(corner.color.a) * shown.alpha);
            corners_.push_back(corner);
        }
        for (uint32_t index : part.indices) indices_.push_back(first + index);
    }

    void Flush() {
        if (indices_.empty()) return;
        if (!plain_) plain_ = Make<Material>("Ui");
        Material& material = material_ ? *material_ : *plain_;
        if (texture_ || !material_) material.SetTexture(mainTexture, Shared<Texture>(texture_));
        material.SetKeyword("CLIP", clip_.has_value());
        if (clip_) {
            material.SetVector(
                clipRect, {clip_->x, clip_->y, clip_->x + clip_->width, clip_->y + clip_->height});
        }
        Draw::Triangles(corners_, indices_, material);
        corners_.clear();
        indices_.clear();
    }

private:
    Texture* texture_ = nullptr;
    Material* material_ = nullptr;
    std::optional<Rect> clip_;
    Shared<Material> plain_;
    std::vector<FlatCorner> corners_;
    std::vector<uint32_t> indices_;
};
Global<Batch> batch;

void DrawCanvas(Canvas& canvas) {
    float scale = canvas.Scale();
    WalkGraphics(canvas.Object(), {}, [scale](Graphic& graphic, const Shown& shown) {
        if (shown.alpha <= 0) return;
        if (shown.clip && IsOutside(WorldBox(graphic.Rect()), *shown.clip)) return;
        const Matrix4& toWorld = graphic.Object().ToWorld();
        for (const UiMesh::Part& part : graphic.Mesh(scale).parts)
            batch->Add(part, graphic, shown, toWorld);
    });
}

struct Drawing {
    Drawing() { Draw::OverCameras().Add(Always(), DrawCanvases); }
};
Global<Drawing> drawing;

}  // namespace

void FitCanvases() {
    for (Canvas* canvas : Scenes::All<Canvas>()) canvas->Fit();
}

void DrawCanvases() {
    for (Canvas* canvas : ScreenCanvases()) DrawCanvas(*canvas);
    batch->Flush();
}

}  // namespace detail

void Canvas::OnEnable() {
    *detail::drawing;  // the first canvas begins to take part in frames
    Fit();
}

}  // namespace engine
