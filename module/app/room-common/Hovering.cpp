/*
 * Keeps labels, icons and speech bubbles over their owners without covering one another. The first
 * Hovering whose late frame runs does the work for all: Place hangs each one where it would be if
 * alone, Box measures that on the screen, LayOut settles the boxes together, and MoveTo carries
 * the answer back into the world. Place has to come first in every frame, since MoveTo shifts and
 * scales what Place has just set. The hidden kinds and the free part of the screen are shared by
 * all; shift, size and time of covering belong to each one and feed the next layout.
 */
#include "module/app/room-common/Hovering.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/IHoverPoint.h"
#include "module/app/room-common/SeenPlayers.h"

ENGINE_ENUM(VezeZurozu::Net::HoverKind, Name, State, Object, Record, Loss, Bubble, FunAction)
ENGINE_COMPONENT(VezeZurozu::Net::Hovering, "VezeZurozu.Net.Hovering", over, kind, offset, isShown)

namespace VezeZurozu::Net {

namespace {

/// Metres for a design unit of what hovers so far away: as large as on the screen at five metres, half as large at
/// twenty.
float UnitAt(const engine::Camera& camera, float distance) {
    constexpr float shorterSide = 750;
    constexpr float fullSize = 5;
    // Keeps the division and the root below valid for a place at or behind the camera.
    distance = std::max(distance, camera.near);
    float seen = glm::distance(camera.FromViewport({0.5F, 0, distance}),
                               camera.FromViewport({0.5F, 1, distance}));
    engine::Rect pixels = camera.Pixels();
    // Design units along the height: 750 on a lying screen, and 1334 on an upright one of 750 by
    // 1334.
    float units = pixels.height / std::min(pixels.width, pixels.height) * shorterSide;
    // The growth ends at 1.2, reached at about 3.5 metres, so what is quite near doesn't fill the
    // screen.
    return seen / units * std::min(std::sqrt(fullSize / distance), 1.2F);
}

using Owners = std::vector<engine::Ref<const engine::Tracked>>;
// One list of owners for a kind, found by the kind's number. The size relies on FunAction being
// the last kind; one added behind it would be read past the end.
engine::Global<std::array<Owners, size_t(HoverKind::FunAction) + 1>> hiddenBy;

struct FreePart {
    engine::Rect part;
    std::vector<engine::Rect> taken;
    // The frame of the last layout; empty before the first one.
    std::optional<uint64_t> laidOutAt;
};
engine::Global<FreePart> freePart;

engine::Rect Shared(const engine::Rect& a, const engine::Rect& b) {
    float left = std::max(a.x, b.x);
    float bottom = std::max(a.y, b.y);
    float right = std::min(a.x + a.width, b.x + b.width);
    float top = std::min(a.y + a.height, b.y + b.height);
    // Without an overlap the width or height is 0 instead of negative: 0 to 100 and 150 to 200
    // give left 150, right 100 and width 0.
    return {left, bottom, std::max(right - left, 0.0F), std::max(top - bottom, 0.0F)};
}

/// What lies behind the camera has its place at the edge where one would turn to.
engine::Vector3 BeforeCamera(const engine::Camera& camera, engine::Vector3 place) {
    constexpr float least = 1;
    const engine::SceneObject& eye = camera.Object();
    float away = glm::dot(place - eye.Position(), eye.Forward());
    // Something 3 metres behind is moved 4 forward, to 1 metre ahead. Its sideways distance stays,
    // and so the side on which it appears. What is at least 1 metre ahead isn't moved.
    return place + eye.Forward() * std::max(least - away, 0.0F);
}

/// The user's.
bool IsOwn(const AvatarContainer& avatar) {
    return avatar.state() == AvatarContainer::STATE::BINDED;
}

/// From the brows to the chin.
engine::Rect FaceOf(const AvatarContainer& avatar, const engine::Camera& camera) {
    constexpr float share = 0.3F;
    constexpr float hair = 0.3F;
    engine::Vector3 top = avatar.HoverPoint();
    // The face is taken as three tenths of the height from the object's position up to the hover
    // point.
    float metres = (top.y - avatar.Object().Position().y) * share;
    engine::Vector3 high = camera.ToScreen(top);
    float size = high.y - camera.ToScreen(top - engine::Vector3(0, metres, 0)).y;
    if (high.z <= camera.near || size <= 0) return {};
    // With a size of 100 pixels the rectangle starts 100 below the hover point and is 70 high; the
    // upper 30 are hair and may be covered.
    return {high.x - size / 2, high.y - size, size, size * (1 - hair)};
}

/// The user's own counts as large.
void AddFaces(const engine::Camera& camera, HoverSpace& space) {
    constexpr float large = 0.12F;
    constexpr float small = 0.04F;
    const float screen = std::min(space.free.width, space.free.height);
    for (const AvatarContainer* avatar : engine::Scenes::All<AvatarContainer>()) {
        engine::Rect face = FaceOf(*avatar, camera);
        const float share = face.height / screen;
        // Shares of the free part's shorter side: with 640 pixels a face is large from about 77
        // and small from about 26. Anything smaller is ignored, or a crowd in the distance would
        // leave no room.
        if (share >= large || IsOwn(*avatar)) {
            space.faces.push_back(face);
        } else if (share >= small) {
            // The rectangle starts at the chin, so it grows upwards: 30 pixels become 90, which
            // takes in the hair and some room over the head.
            face.height *= 3;
            space.smallFaces.push_back(face);
        }
    }
}

bool IsHidden(HoverKind kind) {
    // An owner that has ended no longer counts, so a forgotten release doesn't hide a kind for
    // good.
    return std::ranges::any_of((*hiddenBy)[size_t(kind)],
                               [](const auto& owner) { return bool(owner); });
}

}  // namespace

void Hovering::HideAll(HoverKind kind, const engine::Tracked& owner, bool hides) {
    Owners& owners = (*hiddenBy)[size_t(kind)];
    // Removes the owner before it may be added again, so it is listed once at most and a single
    // release is enough after several calls. Ended owners are cleared on the way.
    std::erase_if(owners, [&](const auto& one) { return !one || &*one == &owner; });
    if (hides) owners.emplace_back(owner);
}

void Hovering::SetFreePart(engine::Rect part, std::vector<engine::Rect> taken) {
    // Both stay until the next call. The taken places count even if the part is empty and the safe
    // area is used instead.
    freePart->part = part;
    freePart->taken = std::move(taken);
}

engine::SceneObject* Hovering::Copy(std::string_view name, engine::SceneObject& over,
                                    HoverKind kind, engine::Vector3 offset) {
    auto original = engine::Resources::Load<engine::Template>(std::string(name));
    // The component is needed on the template's root, as the copy's is used below without another
    // check.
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

// Sets position, rotation and scale afresh from the owner, so the shifts of MoveTo don't add up
// over the frames. False also tells the caller to leave this one alone: it may just have been
// destroyed, or there may be no camera.
bool Hovering::Place() {
    if (!over) {
        Destroy(Object());
        return false;
    }
    auto* canvas = Object().Get<engine::Canvas>();
    const engine::Camera* camera = engine::Camera::Main();
    bool isSeen =
        isShown && camera && over->InScene() && !IsHidden(kind) && !SeenPlayers::Await(*over);
    if (canvas) {
        // Name is raised from 0 to 1, the order of State, so that the distance decides between the
        // two.
        canvas->order = std::max(int(kind), int(HoverKind::State));
        canvas->SetEnabled(isSeen);
    }
    if (!isSeen) return false;

    auto* point = over->Get<IHoverPoint>();
    engine::Vector3 ahead = over->Forward();
    // Only the turn about the vertical axis counts; an owner that leans doesn't tilt the offset.
    // Facing along x gives 90 degrees, which turns an offset of {0, 2, 1} into {1, 2, 0}.
    auto heading = engine::AngleAxis(glm::degrees(std::atan2(ahead.x, ahead.z)), {0, 1, 0});
    engine::Vector3 place = (point ? point->HoverPoint() : over->Position()) + heading * offset;
    // Before the scale is worked out, which needs a distance in front of the camera.
    if (IsAlwaysSeen()) place = BeforeCamera(*camera, place);
    Object().SetPosition(place);
    Object().SetRotation(camera->Object().Rotation());
    Object().SetLocalScale(engine::Vector3(UnitAt(*camera, camera->ToViewport(place).z)));
    return true;
}

engine::Rect Hovering::Seen() const {
    const engine::UiRect* rect = engine::UiRect::Find(Object());
    return rect ? rect->Local() : engine::Rect();
}

HoverBox Hovering::Box(const engine::Camera& camera) const {
    engine::Rect seen = Seen();
    auto pixel = [&](float x, float y) {
        return engine::Vector2(camera.ToScreen(Object().PointToWorld({x, y, 0})));
    };
    engine::Vector2 low = pixel(seen.x, seen.y);
    // Two opposite corners are enough, because Place has turned the canvas parallel to the screen.
    engine::Vector2 size = pixel(seen.x + seen.width, seen.y + seen.height) - low;
    engine::Vector3 foot = camera.ToScreen(over->Position());
    const auto* avatar = over->Get<AvatarContainer>();
    using Claim = HoverBox::Claim;
    // Being touchable goes first: such a thing is Reach whoever it hangs over. The shift handed on
    // is the one last aimed at, not the one reached so far, so the layout doesn't depend on how
    // far the sliding has come.
    return {.claim = IsAlwaysSeen()             ? Claim::Reach
                     : avatar && IsOwn(*avatar) ? Claim::Own
                                                : Claim::Others,
            .distance = glm::distance(over->Position(), camera.Object().Position()),
            .over = over.Id(),
            .kind = int(kind),
            .isEffect = kind == HoverKind::FunAction,
            .home = {low.x, low.y, size.x, size.y},
            .foot = foot.z > 0 ? foot.y : std::numeric_limits<float>::lowest(),
            .face = avatar ? FaceOf(*avatar, camera) : engine::Rect(),
            .leavesTop = avatar && kind >= HoverKind::Record && kind <= HoverKind::Bubble,
            .isButton = IsButton(),
            .before = aside_,
            .size = size_};
}

void Hovering::MoveTo(const HoverBox& box, const engine::Rect& free, const engine::Camera& camera) {
    // Who was covered stays away for a moment, so that nothing flickers while people pass.
    constexpr double pause = 0.5;
    bool isAway = engine::Time::Now() - coveredAt_ < pause;
    // While it stays covered the time is renewed in each frame, so the pause runs from the last
    // covered one: covered from 10.0 to 10.3, it is back at 10.8. What wasn't seen before starts
    // no pause and appears as soon as it has a place.
    if (!box.hasPlace && (wasSeen_ || isAway)) coveredAt_ = engine::Time::Now();
    bool isSeen = box.hasPlace && !isAway;
    if (auto* canvas = Object().Get<engine::Canvas>()) canvas->SetEnabled(isSeen);
    // What has just appeared starts at its place; only what was already seen slides there.
    if (!std::exchange(wasSeen_, isSeen)) moved_ = box.way;
    aside_ = box.way;
    // Hidden, it forgets its smaller size and is tried at full size next time.
    size_ = isSeen ? box.size : 1;
    if (!isSeen) return;
    constexpr float speed = 12;
    // At 60 frames a second a fifth of the remaining way in each. The limit of 1 keeps a long
    // frame from overshooting.
    float share = std::min(speed * float(engine::Time::UnscaledDelta()), 1.0F);
    moved_ += (aside_ - moved_) * share;

    engine::Vector2 least(free.x, free.y);
    engine::Vector2 most(free.x + free.width - box.edge.width,
                         free.y + free.height - box.edge.height);
    engine::Vector2 place(box.edge.x, box.edge.y);
    if (moved_ != engine::Vector2())
        place = glm::clamp(place + moved_, least, glm::max(least, most));
    // What shrinks does so to the middle of its lower edge.
    engine::Vector3 way(place.x + box.edge.width / 2 - box.home.Center().x, place.y - box.home.y,
                        0);
    // Metres for a pixel at this depth: a canvas 3 metres wide that covers 150 pixels gives 0.02.
    // It has to be worked out before the scale is changed below, as home was measured with the old
    // one.
    float metres = Seen().width * Object().LocalScale().x / std::max(box.home.width, 1.0F);
    Object().SetPosition(Object().Position() + camera.Object().Rotation() * way * metres);
    Object().SetLocalScale(Object().LocalScale() * box.size);
    if (way.y >= 0 && !IsAlwaysSeen()) return;
    // Nearer by, and as much smaller: what it stands over would hide it.
    constexpr float nearer = 0.4F;
    // From 5 metres away it comes to 2, and with 0.4 of its scale it covers the same pixels as
    // before.
    Object().SetPosition(engine::Blend(camera.Object().Position(), Object().Position(), nearer));
    Object().SetLocalScale(Object().LocalScale() * nearer);
}

// Has to run before the boxes are made, so that the name takes no room and the list still matches
// them one to one. Only a bubble that is itself shown counts as speaking.
void Hovering::HideOwnNames(std::vector<Hovering*>& shown) {
    auto isOwn = [](const Hovering* each) {
        const auto* avatar = each->over->Get<AvatarContainer>();
        return avatar && IsOwn(*avatar);
    };
    bool speaks = std::ranges::any_of(shown, [&](const Hovering* each) {
        return each->kind == HoverKind::Bubble && isOwn(each);
    });
    if (!speaks) return;
    std::erase_if(shown, [&](Hovering* each) {
        if (each->kind != HoverKind::Name || !isOwn(each)) return false;
        if (auto* canvas = each->Object().Get<engine::Canvas>()) canvas->SetEnabled(false);
        // MoveTo isn't reached for it in this frame. Marked as unseen, the name starts at its
        // place when it returns instead of sliding there from an old one.
        each->wasSeen_ = false;
        return true;
    });
}

void Hovering::PlaceAll() {
    const engine::Camera* camera = engine::Camera::Main();
    std::vector<Hovering*> shown;
    for (Hovering* each : engine::Scenes::All<Hovering>()) {
        // Place fails without a camera, so the camera may be used from here on.
        if (!each->Place() || !each->IsThere()) continue;
        // Behind the camera nothing is seen.
        if (camera->ToViewport(each->Object().Position()).z <= camera->near) continue;
        shown.push_back(each);
    }
    HideOwnNames(shown);
    std::vector<HoverBox> boxes;
    for (const Hovering* each : shown) boxes.push_back(each->Box(*camera));
    if (shown.empty()) return;
    bool isTold = freePart->part.width > 0;
    engine::Rect free =
        Shared(camera->Pixels(), isTold ? freePart->part : engine::Screen::SafeArea());
    // A hundredth of the shorter side, 6.4 pixels at 640.
    constexpr float gap = 0.01F;
    HoverSpace space{
        .free = free, .taken = freePart->taken, .gap = gap * std::min(free.width, free.height)};
    AddFaces(*camera, space);
    LayOut(boxes, space);
    // Box and component belong together by their index, which relies on LayOut keeping the order.
    for (size_t i = 0; i < shown.size(); ++i) shown[i]->MoveTo(boxes[i], free, *camera);
}

void Hovering::OnLateFrame() {
    // The first call in a frame finds another number, or none, and stores the present one; later
    // calls find it and do nothing.
    if (std::exchange(freePart->laidOutAt, engine::Time::Frame()) != engine::Time::Frame())
        PlaceAll();
}

}  // namespace VezeZurozu::Net
