#include "module/KIVRA/view/FreePlace.h"

#include <algorithm>
#include <limits>

#include "engine/graphics/SkinnedModel.h"
#include "engine/physics/Collider.h"

namespace KIVRA {

using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

namespace {

Vector2 Seen(Vector3 point) { return Vector2(point) / point.z; }

}  // namespace

FreePlace::FreePlace(const engine::Camera& camera, Vector3 ahead, Vector3 up,
                     const std::vector<engine::Rect>& covered)
    : view_(camera.ToView()) {
    const engine::Matrix4 projection = camera.Projection();
    half_ = {1 / projection[0][0], 1 / projection[1][1]};
    ahead_ = Vector3(view_ * Vector4(ahead, 0));
    right_ = Vector3(view_ * Vector4(glm::cross(up, ahead), 0));
    for (const engine::Rect& share : covered) {
        const Vector2 corner(share.x, share.y);
        const Vector2 size(share.width, share.height);
        covered_.push_back({(corner * 2.F - 1.F) * half_, ((corner + size) * 2.F - 1.F) * half_});
    }
}

FreePlace::Group FreePlace::GroupOf(const SceneObject& object) const {
    auto see = [this](Vector3 point) { return Vector3(view_ * Vector4(point, 1)); };
    Group group;
    for (const auto* body : object.GetAllBelow<engine::Collider>(true)) {
        if (body->kind != engine::Collider::Kind::Capsule) continue;
        const SceneObject& place = body->Object();
        const float size = place.Scale().y;
        const float radius = body->radius * size;
        const Vector3 middle = place.PointToWorld(body->center);
        const Vector3 head = see(middle + place.Up() * (body->height * size / 2 - radius));
        group.people.push_back({see(middle), head, radius});
        for (Vector2 side : {Vector2(-1, 0), Vector2(1, 0), Vector2(0, 1)})
            group.points.push_back(head + Vector3(side * radius, 0));
    }
    for (const auto* figure : object.GetAllBelow<engine::SkinnedModel>(true)) {
        for (const auto& bone : figure->bones) {
            if (bone) group.points.push_back(see(bone->Position()));
        }
    }
    return group;
}

FreePlace::Group FreePlace::Moved(Group group, Vector3 way) {
    for (Person& person : group.people) {
        person.middle += way;
        person.head += way;
    }
    for (Vector3& point : group.points) point += way;
    return group;
}

std::vector<Vector3> FreePlace::WaysOf(const std::vector<SceneObject*>& newcomers) {
    constexpr int steps = 16;
    constexpr float step = 0.1F;
    // Rather some fingers outside than everybody far away.
    constexpr int stepTrouble = 8;
    const std::vector<Group> before = others_;
    int least = std::numeric_limits<int>::max();
    std::vector<Vector3> best(newcomers.size());
    for (int i = 0; i < steps && i * stepTrouble < least; ++i) {
        int trouble = i * stepTrouble;
        std::vector<Vector3> ways;
        others_ = before;
        for (const SceneObject* newcomer : newcomers) {
            const Group group = GroupOf(*newcomer);
            const Place place = Find(group, step * float(i));
            trouble += place.trouble;
            ways.push_back(Vector3(glm::inverse(view_) * Vector4(place.way, 0)));
            others_.push_back(Moved(group, place.way));
        }
        if (trouble >= least) continue;
        least = trouble;
        best = std::move(ways);
    }
    others_ = before;
    return best;
}

/// In the row that is by this share farther away, or a little behind it.
FreePlace::Place FreePlace::Find(const Group& group, float behind) const {
    if (group.people.empty()) return {};
    constexpr int sides = 16;
    const float distance = group.people.front().middle.z;
    Place best{{}, std::numeric_limits<int>::max()};
    for (float more : {0.0F, 0.12F, 0.24F}) {
        const float away = distance * (behind + more);
        const float sideStep = (distance + away) * half_.x / float(sides);
        for (int i = 0; i <= 2 * sides; ++i) {
            const float aside = sideStep * float(i % 2 == 1 ? (i + 1) / 2 : -i / 2);
            const Vector3 way = ahead_ * away + right_ * aside;
            const int trouble = Trouble(Moved(group, way));
            if (trouble < best.trouble) best = {way, trouble};
            if (trouble == 0) return best;
        }
    }
    return best;
}

int FreePlace::Trouble(const Group& group) const {
    int trouble = Outside(group);
    for (const Group& other : others_) {
        trouble += StandsIn(group, other) + StandsIn(other, group);
        trouble += Covers(group, other) + Covers(other, group);
    }
    return trouble;
}

int FreePlace::Outside(const Group& group) const {
    constexpr int hidden = 50;
    auto isCut = [this](Vector3 point, float around) {
        const Vector2 seen = glm::abs(Seen(point)) + around / point.z;
        return point.z <= 0 || seen.x > half_.x || seen.y > half_.y;
    };
    auto trouble =
        int(std::ranges::count_if(group.points, [&](Vector3 point) { return isCut(point, 0); }));
    for (const Person& person : group.people) {
        if (isCut(person.head, person.radius)) trouble += hidden;
        const Vector2 head = Seen(person.head);
        for (const Box& box : covered_) {
            const Vector2 nearest = glm::clamp(head, box.min, box.max);
            if (glm::distance(head, nearest) < person.radius / person.head.z) trouble += hidden;
        }
    }
    return trouble;
}

/// Somebody's hand before a face is enough.
int FreePlace::Covers(const Group& group, const Group& other) {
    constexpr int hidden = 50;
    constexpr int touched = 10;
    int trouble = 0;
    for (const Person& person : other.people) {
        const Vector2 head = Seen(person.head);
        const float size = person.radius / person.head.z;
        for (const Person& one : group.people) {
            const float apart = 0.8F * (size + one.radius / one.head.z);
            const bool isBefore = one.head.z < person.head.z;
            if (isBefore && glm::distance(Seen(one.head), head) < apart) trouble += hidden;
        }
        // They move.
        const float reach = 1.2F * size;
        for (Vector3 point : group.points) {
            const bool isBefore = point.z < person.head.z;
            if (isBefore && glm::distance(Seen(point), head) < reach) trouble += touched;
        }
    }
    return trouble;
}

int FreePlace::StandsIn(const Group& group, const Group& other) const {
    constexpr int inside = 50;
    int trouble = 0;
    for (const Person& person : other.people) {
        for (const Person& one : group.people) {
            if (Apart(one.middle, person.middle) < one.radius + person.radius) trouble += inside;
        }
        trouble += int(std::ranges::count_if(group.points, [&](Vector3 point) {
            return Apart(point, person.middle) < person.radius;
        }));
    }
    return trouble;
}

/// On the ground.
float FreePlace::Apart(Vector3 one, Vector3 other) const {
    const Vector3 way = other - one;
    return glm::length(Vector2(glm::dot(way, right_), glm::dot(way, ahead_)));
}

}  // namespace KIVRA
