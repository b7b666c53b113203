/*
 * Fits canvases to the screen or to a camera, converts points between screen and canvas, and draws
 * the graphics below them as joined triangles. There are two ways to the picture: canvases over
 * the screen share one batch, filled by `JoinOverScreen` and drawn by `DrawCanvases`, while the
 * others enter a camera's list in `OnGather` and fill a batch in `OnDraw`. Both use
 * `WalkGraphics`, which carries fading and clipping down the tree, and `Join`, which puts meshes
 * into a `Batch`. A batch is cleared, filled, sent and then drawn, in that order.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Cover.h"
#include "engine/graphics/Digest.h"
#include "engine/graphics/Prepared.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sharpness.h"
#include "engine/ui/Walk.h"

ENGINE_ENUM(engine::Canvas::Mode, Screen, World, Camera)
ENGINE_COMPONENT(engine::Canvas, "engine.Canvas", mode, camera, distance, order, design, match)

namespace engine {

// `Fit` and the conversions of points use the canvas's `UiRect` without asking whether it exists,
// so it has to be there from the start.
void Canvas::OnAttach() { UiRect::Of(Object()); }

Camera* Canvas::Eye() const {
    if (IsOverScreen()) return nullptr;
    // This can still be null where there is no main camera, so callers test it.
    return camera ? &*camera : Camera::Main();
}

Vector2 Canvas::Pixels() const {
    if (IsOverScreen()) return {Screen::Width(), Screen::Height()};
    // `Scale` and `Fit` deal with a world's canvas before they ask for pixels, so `camera` needs
    // to be set only in camera mode.
    Rect seen = camera->Pixels();
    return {seen.width, seen.height};
}

float Canvas::Scale() const {
    if (mode == Mode::World || design.x <= 0 || design.y <= 0) return 1;
    Vector2 pixels = Pixels();
    // A geometric mix of both ratios. For a design of 1000 by 500 on 2000 by 500 pixels they are 2
    // and 1: `match` 0 gives 2, `match` 1 gives 1, and 0.5 gives about 1.41.
    return std::pow(pixels.x / design.x, 1 - match) * std::pow(pixels.y / design.y, match);
}

void Canvas::Fit() {
    UiRect& rect = *UiRect::Find(Object());
    if (mode == Mode::World || IsInside()) return rect.Drive(std::nullopt);
    Vector2 pivot = rect.Form().pivot;
    Vector2 pixels = Pixels();
    // A design of 1000 by 500 with `match` 0 on 2000 by 1500 pixels has scale 2 and thus 1000 by
    // 750 units: the width is as designed, the height takes what is left.
    Vector2 units = pixels / Scale();
    // Without an area there is nothing to fit, and the height is divided by below.
    if (units.x <= 0 || units.y <= 0) return;
    rect.Drive(units);
    float scale = Scale();
    if (IsOverScreen()) {
        // A camera that is gone has left it turned and away from the screen.
        bool isTurned = Object().LocalRotation() != Quaternion();
        if (mode == Mode::Camera && (isTurned || Object().LocalPosition().z != 0)) {
            Object().SetLocalRotation({});
            Object().SetLocalPosition({});
        }
        // The pivot goes where it lies on the screen, so that the bottom left corner falls on the
        // origin and world positions below the canvas are pixels.
        rect.SetPosition(pixels * pivot);
    } else {
        Vector3 bottom = camera->FromViewport({pivot.x, 0, distance});
        Vector3 top = camera->FromViewport({pivot.x, 1, distance});
        // The height of the view at `distance`, shared out among the units: 5 high for 500 units
        // makes 0.01.
        scale = glm::distance(bottom, top) / units.y;
        SceneObject* above = Object().Parent();
        // Only the local scale can be set, so the parent's is divided out; the small bound keeps a
        // parent scaled to 0 from dividing by zero.
        if (above) scale /= std::max(above->Scale().y, 1e-9F);
        Object().SetRotation(camera->Object().Rotation());
        Object().SetPosition(Blend(bottom, top, pivot.y));
    }
    if (Object().LocalScale() != Vector3(scale)) Object().SetLocalScale(Vector3(scale));
}

CanvasPoint Canvas::FromScreen(ScreenPoint point) const {
    if (IsOverScreen()) return {point.at / Scale()};
    Rect box = UiRect::Find(Object())->Local();
    // Canvas points count from the bottom left corner of the box, local ones from the object's
    // origin, hence the subtraction. A point that doesn't meet the canvas is taken as that origin.
    return {PointOn(Object(), point).value_or(Vector2()) - Vector2(box.x, box.y)};
}

ScreenPoint Canvas::ToScreen(CanvasPoint point) const {
    if (IsOverScreen()) return {point.at * Scale()};
    Rect box = UiRect::Find(Object())->Local();
    Vector3 place = Object().PointToWorld({point.at + Vector2(box.x, box.y), 0});
    return {Eye() ? Vector2(Eye()->ToScreen(place)) : Vector2()};
}

// Climbs to the root without stopping, so the outermost canvas decides how the screen is seen.
// Otherwise the ray through the point is cut with the object's plane: if that lies 10 away along
// its normal and the slope is 0.5, the ray goes 20.
std::optional<Vector2> Canvas::PointOn(const SceneObject& object, ScreenPoint point) {
    const Canvas* canvas = nullptr;
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        if (auto* found = above->Get<Canvas>()) canvas = found;
    }
    if (!canvas || canvas->IsOverScreen()) return object.PointToLocal({point.at, 0});
    if (!canvas->Eye()) return std::nullopt;
    Ray ray = canvas->Eye()->ScreenRay(point.at);
    float slope = glm::dot(ray.direction, object.Forward());
    // The ray runs along the plane and would meet it nowhere or at an enormous distance.
    if (std::abs(slope) < 1e-6F) return std::nullopt;
    float way = glm::dot(object.Position() - ray.origin, object.Forward()) / slope;
    // The plane is met behind the eye.
    if (way < 0) return std::nullopt;
    return object.PointToLocal(ray.origin + ray.direction * way);
}

Canvas* Canvas::Above(const SceneObject& object) { return object.GetAbove<Canvas>(); }

Vector2 Canvas::Units(const SceneObject& object, ScreenWay way) {
    const Canvas* canvas = Above(object);
    return canvas ? way.by / canvas->Scale() : way.by;
}

// --- Walking ---------------------------------------------------------------------------------------

namespace detail {

// From back to front: first those that cameras see, then those over the screen, each by layer,
// order and nearness. A canvas 10 away has nearness -10 and comes before one 3 away with -3. The
// sort is stable, so equals stay as the scenes list them.
std::vector<Canvas*> Canvases() {
    struct Entry {
        bool isOverScreen;
        Canvas::Layer layer;
        int order;
        float nearness;
        Canvas* canvas;
    };
    std::vector<Entry> entries;
    for (Canvas* canvas : Scenes::All<Canvas>()) {
        // A canvas inside another is reached by the walk from the outer one; listed here, it would
        // be drawn twice.
        if (!canvas->Enabled() || canvas->IsInside()) continue;
        Camera* eye = canvas->Eye();
        float away = eye ? eye->ToViewport(canvas->Object().Position()).z : 0;
        entries.push_back({canvas->IsOverScreen(), canvas->layer, canvas->order, -away, canvas});
    }
    std::ranges::stable_sort(entries, {}, [](const Entry& entry) {
        return std::tuple(entry.isOverScreen, entry.layer, entry.order, entry.nearness);
    });
    std::vector<Canvas*> canvases;
    for (const Entry& entry : entries) canvases.push_back(entry.canvas);
    return canvases;
}

namespace {

bool IsOutside(const Rect& box, const Rect& clip) {
    return box.x > clip.x + clip.width || box.x + box.width < clip.x ||
           box.y > clip.y + clip.height || box.y + box.height < clip.y;
}

// Where the two don't meet, the size is 0 rather than negative: 0 to 10 and 20 to 30 give x 20 and
// width 0.
Rect Common(const Rect& a, const Rect& b) {
    float x = std::max(a.x, b.x);
    float y = std::max(a.y, b.y);
    float right = std::min(a.x + a.width, b.x + b.width);
    float top = std::min(a.y + a.height, b.y + b.height);
    return {x, y, std::max(right - x, 0.0F), std::max(top - y, 0.0F)};
}

}  // namespace

// The box is brought into the space of the clip before they are compared. Without a clip nothing
// is hidden.
bool Shown::Hides(const UiRect& rect) const { return clip && IsOutside(rect.Box(toClip), *clip); }

void WalkGraphics(SceneObject& object, const Shown& above,
                  const std::function<void(Graphic&, const Shown&)>& visit) {
    if (!object.InScene()) return;
    // A copy for this object and what is below it, so siblings don't see each other's changes.
    Shown shown = above;
    Mask* mask = nullptr;
    // All components are asked before any graphic is visited, since a `Fade` may stand after the
    // graphic it fades. Alphas multiply: 0.5 within 0.5 leaves 0.25.
    for (Component* component : object.Components()) {
        if (!component->Enabled()) continue;
        if (auto* fade = As<Fade>(component)) {
            shown.alpha *= Clamp01(fade->alpha);
            shown.interactable = shown.interactable && fade->interactable;
            shown.touchable = shown.touchable && fade->touchable;
        } else if (auto* found = As<Mask>(component)) {
            mask = found;
        } else if (auto* widget = As<Widget>(component); widget && !widget->interactable) {
            shown.alpha *= Clamp01(widget->offAlpha);
        }
    }
    for (Component* component : object.Components()) {
        auto* graphic = As<Graphic>(component);
        if (graphic && graphic->Enabled()) visit(*graphic, shown);
    }
    // Set only after the object's own graphics were visited, so a mask clips its children but not
    // itself. Nested masks leave what they have in common, and an empty rest ends the walk here.
    if (mask) {
        Rect box = UiRect::Find(object)->Box(shown.toClip);
        shown.clip = shown.clip ? Common(*shown.clip, box) : box;
        if (shown.clip->width <= 0 || shown.clip->height <= 0) return;
    }
    for (size_t i = 0; i < object.ChildCount(); ++i) WalkGraphics(object.Child(i), shown, visit);
}

// --- Drawing ---------------------------------------------------------------------------------------

namespace {

const Property clipRect("_Clip");

/// The meshes of graphics, those joined that follow each other with the same texture, material and mask.
class Batch {
public:
    // `sent_` stays as it is, so that `Send` can tell when the same triangles come back.
    void Clear() {
        pieces_.clear();
        vertices_.clear();
        indices_.clear();
    }

    void Add(const UiMesh::Part& part, Graphic& graphic, const Shown& shown,
             const Matrix4& toCanvas) {
        // An invisible part would only split pieces that could be joined. With a material of its
        // own it stays, as that may show something regardless of the vertices' alpha.
        if (!graphic.material && IsClear(part)) return;
        Piece piece{part.texture, graphic.material.ToRef(), shown.clip, false, indices_.size()};
        if (pieces_.empty() || !pieces_.back().Takes(piece)) pieces_.push_back(piece);
        auto first = uint32_t(vertices_.size());
        for (FlatVertex vertex : part.vertices) {
            vertex.position = Vector3(toCanvas * Vector4(vertex.position, 1));
            vertex.color.a = uint8_t(float(vertex.color.a) * shown.alpha);
            vertices_.push_back(vertex);
        }
        // Indices count within their part and are moved behind the vertices that are already
        // there: with 4 of them, index 2 becomes 6.
        for (uint32_t index : part.indices) indices_.push_back(first + index);
    }

    /// Nothing shines through what was added last, and nothing else is joined to it.
    void Cover() {
        if (!pieces_.empty()) pieces_.back().isCover = true;
    }

    /// Of all that was sent; none if something changes by itself.
    std::optional<uint64_t> Looks() const {
        gpu::Digest all;
        // Stands for the triangles, so `Send` has to come before this.
        all.Add(sent_);
        for (const Piece& piece : pieces_) {
            auto material = piece.material ? gpu::LooksOf(*piece.material) : 0;
            if (!material) return std::nullopt;
            all.Add(*material);
            all.AddTexture(piece.texture.Get());
            // A negative size stands for no clip; it can't be mistaken for one, as the walk stops
            // at clips without an area.
            all.Add(piece.clip.value_or(Rect{0, 0, -1, -1}));
            all.Add(piece.firstIndex);
        }
        return all.Value();
    }

    /// Before it is drawn; nothing is sent again as it was.
    void Send() {
        gpu::Digest triangles;
        triangles.Add(vertices_.data(), vertices_.size() * sizeof(FlatVertex));
        triangles.Add(indices_.data(), indices_.size() * sizeof(uint32_t));
        // Compares digests, not the triangles themselves, and remembers the new one in the same
        // step.
        if (std::exchange(sent_, triangles.Value()) != triangles.Value())
            triangles_.Send(vertices_, indices_);
    }

    /// `canvas`: what corners lie in; null for the screen.
    void Draw(const Matrix4* canvas) {
        for (size_t i = 0; i < pieces_.size(); ++i) {
            const Piece& piece = pieces_[i];
            bool isLast = i + 1 == pieces_.size();
            // A piece stores only where it begins; it ends where the next one does, or with the
            // last index.
            size_t endIndex = isLast ? indices_.size() : pieces_[i + 1].firstIndex;
            // It may have ended since.
            if ((piece.texture.Id() && !piece.texture) || (piece.material.Id() && !piece.material))
                continue;
            Shared<Material>& plain = piece.isCover ? solid_ : plain_;
            if (!plain) plain = Make<Material>(piece.isCover ? "UI/Solid" : "Ui");
            Material& material = piece.material ? *piece.material : *plain;
            // Pieces share materials, so the keyword is set for each: otherwise one without a clip
            // would keep that of the piece before.
            material.SetKeyword("CLIP", piece.clip.has_value());
            if (const auto& clip = piece.clip) {
                // Passed as two corners: x 10 with width 100 becomes 10 and 110.
                material.SetVector(
                    clipRect, {clip->x, clip->y, clip->x + clip->width, clip->y + clip->height});
            }
            material.hiddenByNearer = canvas != nullptr;
            static const Matrix4 onScreen(1);
            triangles_.Run(piece.firstIndex, endIndex - piece.firstIndex,
                           {material, 0, canvas ? *canvas : onScreen, 0, piece.texture.Get()});
        }
    }

private:
    struct Piece {
        Ref<Texture> texture;
        Ref<Material> material;
        std::optional<Rect> clip;
        bool isCover;
        size_t firstIndex;

        // Only the last piece is asked, because joining across others would change what lies on
        // top: textures A, A, B, A make three pieces.
        bool Takes(const Piece& other) const {
            return !isCover && texture == other.texture && material == other.material &&
                   clip == other.clip;
        }
    };
    static bool IsClear(const UiMesh::Part& part) {
        return std::ranges::all_of(part.vertices,
                                   [](const FlatVertex& vertex) { return vertex.color.a == 0; });
    }

    std::vector<Piece> pieces_;
    std::vector<FlatVertex> vertices_;
    std::vector<uint32_t> indices_;
    gpu::FlatTriangles triangles_;
    /// What these are.
    uint64_t sent_ = 0;
    Shared<Material> plain_;
    Shared<Material> solid_;
};

/// Whether nothing below it is seen anywhere on the screen.
bool Covers(Graphic& graphic, const Shown& shown, float scale) {
    auto* picture = As<Picture>(&graphic);
    // A material of its own, a clip or any fading could let something through, so each of them
    // rules the picture out.
    if (!picture || picture->material || shown.clip || shown.alpha < 1) return false;
    const auto& parts = picture->Mesh(scale).parts;
    if (parts.size() != 1 || parts[0].vertices.size() != 4) return false;
    const Texture* texture = parts[0].texture;
    // Only a texture with three bytes a pixel passes, or none at all.
    if (texture && BytesPerPixel(texture->Format()) != 3) return false;

    constexpr float rounding = 0.01F;
    Vector2 screen = Vector2(Screen::Width(), Screen::Height()) - rounding;
    const Matrix4& place = graphic.Object().ToWorld();
    unsigned corners = 0;
    for (const FlatVertex& vertex : parts[0].vertices) {
        Vector2 at(place * Vector4(vertex.position, 1));
        bool isRight = at.x >= screen.x;
        bool isTop = at.y >= screen.y;
        // Each corner has to lie on or beyond a vertical and a horizontal edge. On a screen of
        // 1000 by 500, (1000, 0) sets bit 2, while (500, 0) is inside and fails. With four
        // vertices, all four bits mean one in each corner.
        bool isInside = (!isRight && at.x > rounding) || (!isTop && at.y > rounding);
        if (isInside || vertex.color.a < 255) return false;
        corners |= 1U << (isRight * 2 + isTop);
    }
    return corners == 0b1111;
}

/// Pixels for a unit of a world's canvas; 0 where nobody has asked for more than usual.
float sharpness = 0;

/// By steps, so that few sizes of letters are kept.
float ScaleOf(const Graphic& graphic, const Canvas& canvas) {
    if (sharpness <= 0 || canvas.mode != Canvas::Mode::World) return canvas.Scale();
    constexpr float mostSharp = 8;
    float growth = std::abs(graphic.Object().Scale().x / canvas.Object().Scale().x);
    // Rounded up to a power of two: 3 becomes 4, 5 becomes 8, and 9 would become 16 but is held at
    // 8. An object scaled to 0 ends at 1.
    return std::clamp(std::exp2(std::ceil(std::log2(sharpness * growth))), 1.0F, mostSharp);
}

void Join(const Canvas& canvas, Graphic& graphic, const Shown& shown, const Matrix4* toCanvas,
          Batch& batch) {
    Matrix4 place = graphic.Object().ToWorld();
    // Without `toCanvas` the corners stay in world space, which for canvases over the screen is
    // pixels.
    if (toCanvas) place = *toCanvas * place;
    // A graphic that throws is logged and left, so that the others are still drawn.
    try {
        for (const UiMesh::Part& part : graphic.Mesh(ScaleOf(graphic, canvas)).parts)
            batch.Add(part, graphic, shown, place);
    } catch (...) {
        Log::Error(Describe(&graphic) + " can't be drawn: " + Describe(std::current_exception()));
    }
}

Global<Batch> overScreen;

/// What lies below a graphic that covers the screen is left out, unless something is new.
gpu::Interface JoinOverScreen(bool hasNews) {
    bool isCover = false;
    overScreen->Clear();
    for (Canvas* canvas : Canvases()) {
        if (!canvas->IsOverScreen()) continue;
        WalkGraphics(canvas->Object(), {},
                     [&, scale = canvas->Scale()](auto& graphic, auto& shown) {
                         if (shown.alpha <= 0 || shown.Hides(graphic.Rect())) return;
                         bool covers = Covers(graphic, shown, scale);
                         isCover |= covers;
                         // Canvases and graphics come from back to front, so what is dropped here
                         // lies below the cover.
                         if (covers && !hasNews) overScreen->Clear();
                         Join(*canvas, graphic, shown, nullptr, *overScreen);
                         if (covers && !hasNews) overScreen->Cover();
                     });
    }
    // The driver has nothing to do yet: later it would have to finish the cameras' pictures first.
    overScreen->Send();
    return {isCover, overScreen->Looks()};
}

// Making the one `Global` of this type is what registers both functions, so it happens once for
// all canvases.
struct Drawing {
    Drawing() {
        gpu::AskForInterface(JoinOverScreen);
        Draw::OverCameras().Add(Always(), DrawCanvases);
    }
};
Global<Drawing> drawing;

}  // namespace

// Needs what `JoinOverScreen` has filled and sent before.
void DrawCanvases() { overScreen->Draw(nullptr); }

void FitCanvases() {
    for (Canvas* canvas : Scenes::All<Canvas>()) canvas->Fit();
}

}  // namespace detail

void Canvas::OnEnable() {
    *detail::drawing;  // the first canvas begins to take part in frames
    Show();
    Fit();
}

void Canvas::OnGather(const View& view, DrawList& list) {
    // The shift binds tighter than the `&`, so this tests the single bit of the object's layer.
    if (IsOverScreen() || IsInside() || !(view.layers >> Object().Layer() & 1)) return;
    if (mode == Mode::Camera && view.toView != camera->ToView()) return;  // another one's picture
    // The camera may have moved since the last fit, and the canvas has to stay in front of it.
    Fit();
    // The clamp keeps the order within 1000 places of the queue: -5 counts as 0 and 1500 as 999.
    list.Add(*this, 0, Queue::Transparent + std::clamp(order, 0, 999), Object().Position());
}

void Canvas::OnDraw(uint32_t) {
    // One batch serves all canvases drawn this way, so it is filled, sent and drawn within a
    // single call.
    static Global<detail::Batch> batch;
    // Corners and clips are both kept in the canvas's own space, where a clip stays an upright
    // rectangle even if the canvas is turned in the world; `Draw` then gets the way back.
    Matrix4 toCanvas = Object().ToLocal();
    detail::Shown all;
    all.toClip = &toCanvas;
    batch->Clear();
    detail::WalkGraphics(Object(), all, [&](Graphic& graphic, const detail::Shown& shown) {
        if (shown.alpha > 0 && !shown.Hides(graphic.Rect()))
            detail::Join(*this, graphic, shown, &toCanvas, *batch);
    });
    batch->Send();
    batch->Draw(&Object().ToWorld());
}

Sharpness::Sharpness(float pixels) { detail::sharpness = pixels; }
// Goes back to 0, not to an earlier value, so the end of an inner one also ends what an outer one
// asked for.
Sharpness::~Sharpness() { detail::sharpness = 0; }

}  // namespace engine
