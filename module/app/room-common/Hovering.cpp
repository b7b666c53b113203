#include "module/app/room-common/Hovering.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "module/app/room-common/IHoverPoint.h"

ENGINE_ENUM(VezeZurozu::Net::HoverKind, Name, State, Object, Record, Loss, Bubble, FunAction)
ENGINE_COMPONENT(VezeZurozu::Net::Hovering, "VezeZurozu.Net.Hovering", over, kind, offset, isShown)

namespace VezeZurozu::Net {

namespace {

/// Metres for a design unit of what hovers so far away: as large as on the screen at five metres, half as large at
/// twenty.
float UnitAt(const engine::Camera& camera, float distance) {
    constexpr float shorterSide = 750;
    constexpr float fullSize = 5;
    distance = std::max(distance, camera.near);
    float seen = glm::distance(camera.FromViewport({0.5F, 0, distance}),
                               camera.FromViewport({0.5F, 1, distance}));
    engine::Rect pixels = camera.Pixels();
    float units = pixels.height / std::min(pixels.width, pixels.height) * shorterSide;
    return seen / units * std::min(std::sqrt(fullSize / distance), 1.2F);
}

using Owners = std::vector<engine::Ref<const engine::Tracked>>;
engine::Global<std::array<Owners, size_t(HoverKind::FunAction) + 1>> hiddenBy;
engine::Global<std::optional<engine::Rect>> freePart;

bool IsHidden(HoverKind kind) {
    return std::ranges::any_of((*hiddenBy)[size_t(kind)],
                               [](const auto& owner) { return bool(owner); });
}

}  // namespace

void Hovering::HideAll(HoverKind kind, const engine::Tracked& owner, bool hides) {
    Owners& owners = (*hiddenBy)[size_t(kind)];
    std::erase_if(owners, [&](const auto& one) { return !one || &*one == &owner; });
    if (hides) owners.emplace_back(owner);
}

void Hovering::SetFreePart(engine::Rect part) { *freePart = part; }

engine::SceneObject* Hovering::Copy(std::string_view name, engine::SceneObject& over,
                                    HoverKind kind, engine::Vector3 offset) {
    auto original = engine::Resources::Load<engine::Template>(std::string(name));
    if (!original || !original->Root().Get<Hovering>()) {
        engine::Log::Error("Nothing can hover that is called " + std::string(name));
        return nullptr;
    }
    auto& copied = engine::Instantiate(*original, nullptr, engine::Keep::Local,
                                       [&](engine::SceneObject& copy) {
                                           auto& hovering = *copy.Get<Hovering>();
                                           hovering.over = over;
                                           hovering.kind = kind;
                                           hovering.offset = offset;
                                       });
    // It may be drawn before it starts, and a unit would be a metre.
    copied.Get<Hovering>()->Place();
    return &copied;
}

void Hovering::Place() {
    if (!over) return Destroy(Object());
    auto* canvas = Object().Get<engine::Canvas>();
    const engine::Camera* camera = engine::Camera::Main();
    bool isSeen = isShown && camera && over->InScene() && !IsHidden(kind);
    if (canvas) canvas->order = std::max(int(kind), int(HoverKind::State));
    if (!isSeen) {
        if (canvas) canvas->SetEnabled(false);
        return;
    }

    auto* point = over->Get<IHoverPoint>();
    engine::Vector3 ahead = over->Forward();
    auto heading = engine::AngleAxis(glm::degrees(std::atan2(ahead.x, ahead.z)), {0, 1, 0});
    engine::Vector3 place = (point ? point->HoverPoint() : over->Position()) + heading * offset;
    Object().SetPosition(place);
    Object().SetRotation(camera->Object().Rotation());
    Object().SetLocalScale(engine::Vector3(UnitAt(*camera, camera->ToViewport(place).z)));
    bool hasPlace = StayInFreePart(*camera);
    if (canvas) canvas->SetEnabled(hasPlace);
}

engine::Rect Hovering::Seen() const {
    const engine::UiRect* rect = engine::UiRect::Find(Object());
    return rect ? rect->Local() : engine::Rect();
}

bool Hovering::StayInFreePart(const engine::Camera& camera) {
    engine::Rect view = camera.Pixels();
    engine::Rect part = freePart->value_or(engine::Screen::SafeArea());
    engine::Vector2 least =
        glm::max(engine::Vector2(view.x, view.y), engine::Vector2(part.x, part.y));
    engine::Vector2 most = glm::min(engine::Vector2(view.x + view.width, view.y + view.height),
                                    engine::Vector2(part.x + part.width, part.y + part.height));
    engine::Rect seen = Seen();
    auto pixel = [&](float x, float y) {
        return camera.ToScreen(Object().PointToWorld({x, y, 0}));
    };
    engine::Vector3 low = pixel(seen.x, seen.y);
    engine::Vector3 high = pixel(seen.x + seen.width, seen.y + seen.height);
    if (low.z <= 0 || high.x <= low.x) return true;
    // As far as what it stands over is seen, so that nothing jumps when that comes or goes. A panel at the right hides
    // things and people, a column of buttons doesn't.
    constexpr float leftByButtons = 0.8F;
    float middle = (low.x + high.x) / 2;
    bool hasPanel = most.x < view.x + view.width * leftByButtons;
    float aside = std::min(middle - view.x, (hasPanel ? most.x : view.x + view.width) - middle);
    if (aside <= 0) return true;
    engine::Vector3 base = camera.ToScreen(over->Position());
    float below = base.z > 0 ? std::max(most.y - base.y, 0.0F) : view.height;
    float right = std::max(least.x - low.x, 0.0F) + std::min(most.x - high.x, 0.0F);
    constexpr float farthest = 0.5F;
    if (kind == HoverKind::Name && std::abs(right) > farthest * (high.x - low.x)) return false;
    bool isText = kind == HoverKind::Name || kind == HoverKind::Bubble;
    if (isText && high.y - below - most.y > (high.y - low.y) / 2) return false;
    engine::Vector3 way(std::clamp(right, -aside, aside), -std::clamp(high.y - most.y, 0.0F, below),
                        0);
    if (way == engine::Vector3()) return true;
    float metres = seen.width * Object().LocalScale().x / (high.x - low.x);
    engine::Vector3 place = Object().Position() + camera.Object().Rotation() * way * metres;
    // Nearer by, and as much smaller: what it stands over would hide it.
    constexpr float nearer = 0.4F;
    engine::Vector3 eye = camera.Object().Position();
    Object().SetPosition(engine::Blend(eye, place, nearer));
    Object().SetLocalScale(Object().LocalScale() * nearer);
    return true;
}

}  // namespace VezeZurozu::Net
