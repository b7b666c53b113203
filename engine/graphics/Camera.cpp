/*
 * Draws what cameras see and converts points between the world, the viewport and pixels.
 * `Draw::Cameras` picks the cameras that are needed, sorts them and calls `DrawNow`, which asks
 * the listeners, chooses a picture to draw into and lets `DrawInto` gather and draw; `PassOn` then
 * leads the result through the listeners. While a `LiveFrame` exists, `ScreenFrame` is asked first
 * whether the screen's picture differs, and drawing is skipped if not. Screen cameras may share
 * one unsmoothed picture, which is smoothed onto the screen after the last of them.
 */
#include "engine/graphics/Camera.h"

#include <algorithm>
#include <glm/ext/matrix_clip_space.hpp>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Backdrop.h"
#include "engine/graphics/Cover.h"
#include "engine/graphics/Digest.h"
#include "engine/graphics/Prepared.h"
#include "engine/graphics/ScreenFrame.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Describe.h"
#include "engine/scene/SceneObject.h"

ENGINE_ENUM(engine::Clearing, Color, Depth, Nothing)
ENGINE_COMPONENT(engine::Camera, "Camera", order, layers, clearing, background, target, viewport,
                 angle, near, far, orthographic, orthographicSize, shift, forcedAspect)

namespace engine {

namespace {

/// Those that are on, the oldest first.
Global<std::vector<Camera*>> cameras;
/// The same in the order of their pictures; kept for its memory.
Global<std::vector<Ref<Camera>>> inOrder;

Global<gpu::Interface (*)(bool hasNews)> findInterface;

// True for the lifetime of a `LiveFrame`. Otherwise cameras without a target draw straight to the
// screen's, and no edges are smoothed afterwards.
bool isLive = false;
/// Where cameras draw what the screen will show, if that has to be smoothed.
Global<Shared<RenderTarget>> unsmoothed;
bool isUnsmoothedDrawn = false;

bool IsSmoothedAfterwards(const RenderTarget& target) {
    return isLive && target.Options().samples > 1;
}

void Smooth(RenderTarget& from, RenderTarget& into) {
    static Global<Shared<Material>> material;
    if (!*material) *material = Make<Material>("Smooth");
    Draw::Blit(from, into, material->Get());
}

// Cameras of a live frame with more than one sample draw into a shared picture, so that those on
// top of each other are smoothed together, once.
RenderTarget& ScreenPicture() {
    RenderTarget& screen = RenderTarget::Screen();
    if (!isLive || Screen::Samples() == 1) return screen;
    if (!*unsmoothed) *unsmoothed = Make<RenderTarget>(screen.Width(), screen.Height());
    (*unsmoothed)->Resize(screen.Width(), screen.Height());
    return **unsmoothed;
}

/// Who passes its picture on needs it also where nobody sees it.
bool IsNeeded(const Camera& camera, bool isCovered) {
    if (!isCovered || camera.target) return true;
    return std::ranges::any_of(camera.Object().GetAll<CameraListener>(),
                               [](CameraListener* listener) { return listener->WantsImage(); });
}

/// Whether its picture goes to the screen as it is.
bool IsPlain(const Camera& camera) {
    return !camera.target && camera.clearing == Clearing::Color &&
           camera.viewport == Rect{0, 0, 1, 1} && camera.Object().GetAll<CameraListener>().empty();
}

/// Of all that a picture depends on but for the things in it; none if that can't be told.
template <typename Commands>
std::optional<uint64_t> LooksOf(const Camera& camera, const View& view, const Commands& commands) {
    gpu::Digest all;
    for (const auto& entry : commands) {
        all.Add(entry.moment);
        for (const auto& command : entry.list->commands) {
            const auto* backdrop = command.template target<Backdrop>();
            // Only a `Backdrop` tells what it shows. Any other command could draw something new
            // each time, so the picture can't be known beforehand.
            if (!backdrop) return std::nullopt;
            all.AddTexture(backdrop->find());
        }
    }
    all.Add(view.toView);
    all.Add(view.toClip);
    all.Add(view.layers);
    all.Add(camera.background);
    gpu::ViewBlock lights{};
    gpu::FillLights(lights);
    all.Add(lights);
    for (int layer = 0; layer < 32; ++layer) all.Add(gpu::LightsOn(layer).lights);
    return all.Value();
}

/// What is new is drawn once all the same, so that textures and programs are there when it is seen.
bool HasNews() {
    static Global<size_t> known;
    size_t shown = Drawable::Shown().size();
    // Stores the new count and compares it with the former: 10 and then 12 is news, 12 and then 9
    // isn't.
    return std::exchange(*known, shown) < shown;
}

}  // namespace

void Camera::OnEnable() { cameras->push_back(this); }

void Camera::OnDisable() { std::erase(*cameras, this); }

void CameraListener::OnImage(RenderTarget& source, RenderTarget& destination) {
    Draw::Blit(source, destination);
}

Camera* Camera::Main() {
    Camera* main = nullptr;
    for (Camera* camera : *cameras) {
        if (camera->Object().tag != "MainCamera") continue;
        // Others draw pictures that are shown elsewhere.
        if (!camera->target) return camera;
        // Kept as second choice: the first tagged camera with a target of its own counts only if
        // none draws the screen.
        if (!main) main = camera;
    }
    return main;
}

RenderTarget& Camera::Target() const { return target ? *target : ScreenPicture(); }

Rect Camera::Pixels() const {
    auto width = float(Target().Width());
    auto height = float(Target().Height());
    return {viewport.x * width, viewport.y * height, viewport.width * width,
            viewport.height * height};
}

// --- The view

float Camera::Aspect() const {
    if (forcedAspect) return *forcedAspect;
    Rect pixels = Pixels();
    // An empty viewport gives 1 in place of a division by zero.
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Matrix4 Camera::Projection() const {
    if (forcedProjection) return *forcedProjection;
    float aspect = Aspect();
    // Half the height: 5 with an aspect of 2 shows 20 by 10 metres.
    float height = orthographicSize;
    Matrix4 projection =
        orthographic
            ? glm::orthoLH_NO(-height * aspect, height * aspect, -height, height, near, far)
            : glm::perspectiveLH_NO(glm::radians(angle), aspect, near, far);
    if (shift == Vector2()) return projection;
    // The frame is 2 wide after the division by w, hence the 2: a shift of 0.1 moves the picture
    // by 0.2 there, a tenth of its width. Applied after the projection, it holds at every
    // distance.
    return glm::translate(Matrix4(1), Vector3(shift * -2.F, 0)) * projection;
}

Matrix4 Camera::ToView() const {
    // The object's own scale is left out, so a scaled object doesn't stretch the view.
    return Inverse(Placement(Object().Position(), Object().Rotation(), Vector3(1)));
}

View Camera::MakeView() const {
    View view(ToView(), Projection(), Object().Position());
    view.layers = layers;
    view.viewport = viewport;
    // Who looks at a picture for long sees one level finer than on the screen.
    view.pixelHeight = Pixels().height * (target ? 1.5F : 1.0F);
    return view;
}

std::array<Plane, 6> Camera::Planes() const { return MakeView().planes; }

Vector3 Camera::ToViewport(Vector3 world) const {
    Vector4 before = ToView() * Vector4(world, 1);
    Vector4 clip = Projection() * before;
    // z is the distance along the camera's axis and not the depth in clip space; `FromViewport`
    // needs it in this form.
    return {(clip.x / clip.w + 1) / 2, (clip.y / clip.w + 1) / 2, before.z};
}

Vector3 Camera::FromViewport(Vector3 point) const {
    Matrix4 projection = Projection();
    // Where something at that distance lies in depth.
    Vector4 clip = projection * Vector4(0, 0, point.z, 1);
    // Undoes the division by w. At 10 metres a perspective has w = 10, so x = 0.75 becomes (1.5 -
    // 1) * 10 = 5 before the inverse matrix is applied.
    Vector4 before = Inverse(projection) * Vector4((point.x * 2 - 1) * clip.w,
                                                   (point.y * 2 - 1) * clip.w, clip.z, clip.w);
    return Vector3(Inverse(ToView()) * Vector4(Vector3(before) / before.w, 1));
}

Vector3 Camera::ToScreen(Vector3 world) const {
    Vector3 point = ToViewport(world);
    Rect pixels = Pixels();
    return {pixels.x + point.x * pixels.width, pixels.y + point.y * pixels.height, point.z};
}

Vector3 Camera::FromScreen(Vector3 screen) const {
    Rect pixels = Pixels();
    return FromViewport(
        {(screen.x - pixels.x) / pixels.width, (screen.y - pixels.y) / pixels.height, screen.z});
}

Ray Camera::ViewportRay(Vector2 point) const {
    // Both ends are taken back to the world, which serves a perspective and parallel rays alike.
    Vector3 begin = FromViewport({point, near});
    Vector3 end = FromViewport({point, far});
    return {begin, glm::normalize(end - begin)};
}

Ray Camera::ScreenRay(Vector2 screen) const {
    Rect pixels = Pixels();
    return ViewportRay(
        {(screen.x - pixels.x) / pixels.width, (screen.y - pixels.y) / pixels.height});
}

// --- The picture

void Camera::DrawNow() {
    std::vector<CameraListener*> listeners = Object().GetAll<CameraListener>();
    std::erase_if(listeners, [](CameraListener* listener) {
        auto* component = dynamic_cast<Component*>(listener);
        return component && !component->Enabled();
    });
    // Runs before target, clearing and viewport are read, so changes made here count for this
    // picture. `WantsImage` is asked afterwards too.
    for (CameraListener* listener : listeners) listener->OnBeforeDraw(*this);

    std::vector<CameraListener*> changing;
    std::ranges::copy_if(listeners, std::back_inserter(changing),
                         [](CameraListener* listener) { return listener->WantsImage(); });
    RenderTarget& last = Target();
    isUnsmoothedDrawn |= &last == unsmoothed->Get();
    // Only a camera that clears colour over its full target may start from an empty picture;
    // others must keep what was drawn there before.
    bool isWhole = clearing == Clearing::Color && viewport == Rect{0, 0, 1, 1};
    if (isWhole && IsSmoothedAfterwards(last)) {
        TargetOptions options = last.Options();
        // Drawn with a single sample; the `Smooth` material then takes the place of multisampling.
        options.samples = 1;
        auto picture = RenderTarget::Borrow(last.Width(), last.Height(), options);
        DrawInto(*picture);
        if (changing.empty()) {
            Smooth(*picture, last);
        } else {
            auto smooth = RenderTarget::Borrow(last.Width(), last.Height(), {0, 1, last.Format()});
            Smooth(*picture, *smooth);
            PassOn(changing, std::move(smooth));
        }
    } else if (changing.empty()) {
        DrawInto(last);
    } else {
        auto picture = RenderTarget::Borrow(last.Width(), last.Height(), last.Options());
        if (!isWhole) {
            // What other cameras have drawn there is part of the picture.
            Draw::Into into(*picture);
            Draw::Clear(Color());
            Draw::Blit(last, *picture);
        }
        DrawInto(*picture);
        PassOn(changing, std::move(picture));
    }
    for (CameraListener* listener : listeners) listener->OnAfterDraw(*this);
}

void Camera::PassOn(std::vector<CameraListener*>& listeners, Shared<RenderTarget> picture) {
    RenderTarget& last = Target();
    for (CameraListener* listener : listeners) {
        // With listeners A and B, A turns `picture` into a borrowed one and B writes that to the
        // target. Callers make sure that there is at least one, or the picture would get lost.
        if (listener == listeners.back()) return listener->OnImage(*picture, last);
        auto next = RenderTarget::Borrow(last.Width(), last.Height(), {0, 1, last.Format()});
        listener->OnImage(*picture, *next);
        picture = std::move(next);
    }
}

void Camera::DrawInto(RenderTarget& into) {
    View view = MakeView();
    gpu::ScreenFrame& screen = gpu::ScreenFrame::Now();
    // A borrowed picture isn't the screen's and is drawn anew each time.
    bool isForScreen = isLive && &into == &ScreenPicture();
    if (isForScreen) screen.Ask(into, LooksOf(*this, view, commands_));
    list_.Gather(view);
    SkinnedModel::MoveGathered();
    // The picture from before still holds. Listeners get their `OnAfterDraw` all the same, as only
    // this method returns.
    if (isForScreen && !screen.Differs(view)) return;

    Draw::Into drawing(into, view);
    if (clearing != Clearing::Nothing) {
        Draw::Clear(clearing == Clearing::Color ? std::optional(background) : std::nullopt);
    }
    Run(CommandMoment::BeforeOpaque);
    // Opaque things come first, so that commands at `AfterOpaque` find them drawn and the
    // transparent ones still to come.
    list_.DrawBelow(Queue::Transparent);
    Run(CommandMoment::AfterOpaque);
    list_.DrawBelow();
    Run(CommandMoment::AfterAll);
    into.WasDrawnByCamera();
}

void Camera::Run(CommandMoment moment) {
    for (size_t i = 0; i < commands_.size(); ++i) {
        if (commands_[i].moment != moment) continue;
        // A copy of the pointer and an index, not references: a command may add or remove lists
        // while it runs, which moves the entries and could free this list.
        auto list = commands_[i].list;
        for (const auto& command : list->commands) command();
    }
}

void Camera::Add(CommandMoment moment, std::shared_ptr<const CommandList> commands) {
    commands_.push_back({moment, std::move(commands)});
}

void Camera::Remove(const std::shared_ptr<const CommandList>& commands) {
    std::erase_if(commands_, [&](const Commands& entry) { return entry.list == commands; });
}

gpu::LiveFrame::LiveFrame() { isLive = true; }

gpu::LiveFrame::~LiveFrame() { isLive = false; }

bool gpu::LiveFrame::IsNow() { return isLive; }

void gpu::AskForInterface(Interface (*find)(bool hasNews)) { *findInterface = find; }

void Draw::Cameras() {
    // Asked once a frame, since the call itself replaces the remembered count.
    bool hasNews = HasNews();
    gpu::Interface over = *findInterface ? (*findInterface)(hasNews) : gpu::Interface();
    bool isCovered = over.isCover && !hasNews;
    // Copied as `Ref`s, since drawing can switch cameras on or off and destroy them; the loop
    // checks each again.
    inOrder->assign(cameras->begin(), cameras->end());
    std::erase_if(*inOrder,
                  [&](const Ref<Camera>& camera) { return !IsNeeded(*camera, isCovered); });
    std::ranges::sort(*inOrder, {}, [](const Ref<Camera>& camera) {
        // The id settles equal orders, as this sort alone promises nothing about them.
        return std::pair(camera->order, camera.Id());
    });
    gpu::ScreenFrame& screen = gpu::ScreenFrame::Now();
    bool isSimple =
        isLive && (inOrder->empty() || (inOrder->size() == 1 && IsPlain(*inOrder->front())));
    // Looks of the interface count only if nothing but one plain camera, or none, lies beneath.
    screen.Begin(isSimple ? over.looks : std::nullopt);
    if (inOrder->empty()) {
        screen.Ask(RenderTarget::Screen(), 0);
        if (!screen.Differs({})) return;
    }
    for (size_t i = 0; i < inOrder->size(); ++i) {
        Camera* camera = (*inOrder)[i].Get();
        if (!camera || !camera->Active()) continue;
        try {
            camera->DrawNow();
        } catch (...) {
            // One camera that throws doesn't keep the next ones from drawing.
            Log::Error(camera->Object().Path() +
                       " drew no picture: " + detail::Describe(std::current_exception()));
            screen.Begin(std::nullopt);
        }
    }
    // The flag is cleared even when `IsShown` then makes the copy needless.
    if (std::exchange(isUnsmoothedDrawn, false) && !screen.IsShown())
        Smooth(**unsmoothed, RenderTarget::Screen());
}

}  // namespace engine
