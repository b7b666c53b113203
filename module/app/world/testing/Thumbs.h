#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <vector>

#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/UiRect.h"
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/area/icon/ObjectIcons.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

namespace QuveloWorld {

/// For tests: how well somebody plays.
struct Manner {
    const char* name;
    /// Seconds that a frame takes.
    double frame;
    /// Jumps so many metres too early, and goes so many degrees beside the way.
    float early;
    float beside;
};
inline constexpr Manner good{"Good", 1.0 / 60, 0, 0};
inline constexpr Manner clumsy{"Clumsy", 1.0 / 30, 0.3F, 8};

/// For tests: the user's thumbs on the real screen. One steers, the other jumps and taps.
class Thumbs {
public:
    Manner manner = good;
    /// What turns across the way, so that one jumps over it.
    std::vector<engine::SceneObject*> whirls;

    explicit Thumbs(engine::TestWorld& world) : world_(world) {}
    ~Thumbs() { Rest(); }

    static CharacterMovementController& User() {
        auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
        if (!user) throw std::logic_error("the user isn't here");
        return *user;
    }
    static engine::Vector3 Here() { return User().Object().Position(); }

    /// Pushes the joystick that way, as far as it goes; the next frame obeys.
    void Steer(engine::Vector3 way) {
        const engine::UiRect& ring = *Joystick().base;
        engine::Vector2 middle = MiddleOf(ring.Object());
        if (!std::exchange(steers_, true)) {
            engine::Input::Press(steering, middle);
            world_.Step(manner.frame);
        }
        engine::Quaternion off = engine::AngleAxis(manner.beside, {0, 1, 0});
        engine::Vector3 push =
            glm::inverse(ThirdPersonCamera::instance()->GetCameraDirection()) * (off * way);
        engine::Vector2 flat(push.x, push.z);
        float reach = EdgeOf(ring.Object()) - middle.x;
        if (glm::length(flat) > 0) flat = glm::normalize(flat) * reach;
        engine::Input::Move(steering, middle + flat);
    }
    void Rest() {
        if (std::exchange(steers_, false)) engine::Input::Release(steering);
    }
    /// Where a finger gets its icon; turns for it, as with a second finger. None when it is out of reach.
    std::optional<engine::Vector2> FindIcon(const WorldObjectArea& area) {
        hindrance = "it isn't there";
        for (float aside : {0.0F, 25.0F, -25.0F}) {
            engine::Vector3 way = area.Object().Position() - Here();
            ThirdPersonCamera::instance()->SetCameraRotation(
                glm::degrees(std::atan2(way.x, way.z)) + aside, 15);
            ThirdPersonCamera::instance()->ForceUpdate();
            world_.Run(0.1);
            for (auto* icon : engine::Scenes::All<WorldObjectIconView>()) {
                if (!icon->over || icon->over.Get() != &area.Object()) continue;
                const engine::SceneObject& disc = icon->disc->Object();
                engine::Vector2 at(engine::Camera::Main()->ToScreen(disc.Position()));
                auto hits = engine::Pointer::HitAll({at});
                if (hits.empty()) continue;
                if (&hits.front()->Object() == &disc) return at;
                hindrance = hits.front()->Object().Path();
            }
        }
        return {};
    }
    /// What lay above the icon that no finger gets.
    std::string hindrance;
    /// With the other thumb; the first one stays where it is.
    void Tap(engine::Vector2 at) {
        engine::Input::Press(tapping, at);
        world_.Step(manner.frame);
        engine::Input::Release(tapping);
        world_.Step(manner.frame);
    }

    /// Walks through these places; false when he is stuck on his way.
    bool Walk(const std::vector<engine::Vector3>& places) {
        for (const engine::Vector3& place : places) {
            float near = &place == &places.back() ? 0.15F : 0.35F;
            constexpr double slow = 0.8;
            double patience = 1 + slow * glm::length(place - Here());
            bool isThere = Go(patience, [&]() -> std::optional<engine::Vector3> {
                engine::Vector3 way = place - Here();
                way.y = 0;
                return glm::length(way) < near ? std::nullopt : std::optional(way);
            });
            if (!isThere) return false;
        }
        Rest();
        return true;
    }
    /// The last steps to something that may move.
    bool Catch(const WorldObjectArea& area) {
        bool isNear = Go(5, [&]() -> std::optional<engine::Vector3> {
            if (area.IsNear()) return {};
            return area.Object().Position() - Here();
        });
        Rest();
        return isNear;
    }

    /// That way, jumping again and again, until he is out.
    bool JumpOut(engine::Vector3 way, const std::function<bool()>& isOut) {
        constexpr double patience = 6;
        return Go(patience, [&]() -> std::optional<engine::Vector3> {
            if (std::exchange(jumps_, false)) engine::Input::Release(tapping);
            bool stands = User().JumpState() == JUMP_STATE::NONE;
            if (stands && isOut()) {
                Rest();
                return {};
            }
            if (stands) Jump();
            return way;
        });
    }

    /// Runs from place to place, and jumps at edges and steps. Whoever falls goes on from where he comes to stand.
    /// Returns the seconds that it took; more than `most` when he gives up.
    double Run(const std::vector<engine::SceneObject*>& places, double most) {
        size_t next = 0;
        double taken = 0;
        for (; taken <= most && next < places.size(); taken += manner.frame) {
            if (User().Object().Get<CourseFall>()) {
                Rest();
            } else {
                if (User().JumpState() == JUMP_STATE::NONE) {
                    auto at = std::ranges::find(places, StandsOn());
                    if (at != places.end()) next = size_t(at - places.begin()) + 1;
                    if (next == places.size()) break;
                }
                Leap(*places[next]);
            }
            world_.Step(manner.frame);
            if (std::exchange(jumps_, false)) engine::Input::Release(tapping);
        }
        Rest();
        reached = next;
        return taken;
    }
    /// How many places the last run has led over.
    size_t reached = 0;

    static engine::Vector2 MiddleOf(const engine::SceneObject& object) {
        engine::Rect rect = engine::UiRect::Find(object)->Local();
        return engine::Vector2(
            object.PointToWorld({rect.x + rect.width / 2, rect.y + rect.height / 2, 0}));
    }

private:
    static constexpr int steering = 1;
    static constexpr int tapping = 2;

    /// Until there is no way left; false when that takes too long.
    bool Go(double seconds, const std::function<std::optional<engine::Vector3>()>& findWay) {
        for (double left = seconds; left > 0; left -= manner.frame) {
            auto way = findWay();
            if (!way) return true;
            Steer(*way);
            world_.Step(manner.frame);
        }
        Rest();
        return false;
    }

    static engine::SceneObject* StandsOn() {
        auto ground = User().FindGround();
        constexpr float touching = 0.1F;
        bool stands = ground && Here().y - ground->point.y < touching;
        return stands ? &ground->collider->Object() : nullptr;
    }
    void Leap(const engine::SceneObject& place) {
        engine::Vector3 here = Here();
        engine::Vector3 way = place.Position() - here;
        way.y = 0;
        bool stands = User().JumpState() == JUMP_STATE::NONE;
        // Who is above it lets himself fall.
        constexpr float above = 0.3F;
        if (!stands && glm::length(way) < above) return Rest();
        way = RoundMiddles(here, way);
        Steer(way);
        if (stands && (EndsAhead(here, glm::normalize(way)) || WhirlComes(here))) Jump();
    }
    /// Round the pillars that whirls turn about.
    engine::Vector3 RoundMiddles(engine::Vector3 here, engine::Vector3 way) const {
        engine::Vector3 ahead = glm::normalize(way);
        engine::Vector3 right(ahead.z, 0, -ahead.x);
        for (const engine::SceneObject* whirl : whirls) {
            engine::Vector3 off = whirl->Position() - here;
            float aside = glm::dot(off, right);
            constexpr float wide = 0.8F;
            constexpr float far = 3;
            bool isInTheWay = glm::dot(off, ahead) > 0 && glm::length(off) < far;
            if (isInTheWay && std::abs(aside) < wide) return off - right * wide;
        }
        return way;
    }
    /// An edge or a step.
    bool EndsAhead(engine::Vector3 here, engine::Vector3 way) const {
        constexpr float step = 0.15F;
        constexpr float low = 0.13F;
        auto ground = CharacterMovementBase::GroundBelow(here + way * (step + manner.early));
        if (!ground || here.y - ground->y > low) return true;
        constexpr float high = 1;
        constexpr float runUp = 0.5F;
        auto above = CharacterMovementBase::GroundBelow(here + way * (runUp + manner.early) +
                                                        engine::Vector3(0, high, 0));
        return above && above->y - here.y > low;
    }
    bool WhirlComes(engine::Vector3 here) const {
        return std::ranges::any_of(whirls, [here](const engine::SceneObject* whirl) {
            engine::Vector3 there = glm::abs(whirl->PointToLocal(here));
            return there.x < 2.7F && there.y < 1 && there.z < 0.75F;
        });
    }
    void Jump() {
        auto* button = engine::Scenes::Find("Jump");
        if (!button) throw std::logic_error("there is no button to jump");
        engine::Input::Press(tapping, MiddleOf(*button));
        jumps_ = true;
    }

    static QuveloWorldJoystick& Joystick() {
        auto* joystick = engine::Scenes::First<QuveloWorldJoystick>();
        if (!joystick) throw std::logic_error("there is no joystick");
        return *joystick;
    }
    static float EdgeOf(const engine::SceneObject& object) {
        engine::Rect rect = engine::UiRect::Find(object)->Local();
        return object.PointToWorld({rect.x + rect.width, rect.y + rect.height / 2, 0}).x;
    }

    engine::TestWorld& world_;
    bool steers_ = false;
    bool jumps_ = false;
};

}  // namespace QuveloWorld
