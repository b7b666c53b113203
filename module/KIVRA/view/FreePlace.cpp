/*
 * Looks for places where newcomers fit into the picture without standing in each other, covering
 * heads or hiding faces. All is reckoned in the camera's space, and places in the picture are x
 * and y divided by depth. PlacesOf tries sizes, distances and lowerings; for each, InTheMiddle and
 * BesideEachOther propose places, the latter through Find. Trouble adds up what is wrong with a
 * place, and the least sum wins. The groups in others_ are the obstacles: a search adds those it
 * has just placed, and has to take them out again.
 */
#include "module/KIVRA/view/FreePlace.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <limits>

#include "engine/graphics/SkinnedModel.h"
#include "engine/physics/Collider.h"

namespace KIVRA {

using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

namespace {

/// A face that can't be seen, or somebody inside somebody: rather all stand as far away as they may.
constexpr int bad = 200;
/// Something of somebody before a face.
constexpr int touched = 10;

Vector2 Seen(Vector3 point) { return Vector2(point) / point.z; }

/// 0, 1, -1, 2, -2: in turns to the right and to the left.
float Alternating(int i) { return float(i % 2 == 1 ? (i + 1) / 2 : -i / 2); }

}  // namespace

FreePlace::FreePlace(const engine::Camera& camera, Vector3 ahead, Vector3 up, bool isFloor,
                     const std::vector<engine::Rect>& covered,
                     const std::vector<engine::Rect>& faces)
    : view_(camera.ToView()), isFloor_(isFloor) {
    const engine::Matrix4 projection = camera.Projection();
    // Half the picture's width and height at depth 1, so a point is inside while |x / z| and |y /
    // z| stay below them. A view of 90 degrees gives 1.
    half_ = {1 / projection[0][0], 1 / projection[1][1]};
    // A fourth component of 0 turns a direction without moving it; points get 1.
    ahead_ = Vector3(view_ * Vector4(ahead, 0));
    right_ = Vector3(view_ * Vector4(glm::cross(up, ahead), 0));
    auto see = [this](const engine::Rect& share) {
        const Vector2 corner(share.x, share.y);
        const Vector2 size(share.width, share.height);
        // From shares of 0 to 1 to the same measure as seen points: with a half of 0.5, a share of
        // 0.75 becomes (1.5 - 1) * 0.5 = 0.25.
        return Box{(corner * 2.F - 1.F) * half_, ((corner + size) * 2.F - 1.F) * half_};
    };
    std::ranges::transform(covered, std::back_inserter(covered_), see);
    std::ranges::transform(faces, std::back_inserter(faces_), see);
}

FreePlace::Group FreePlace::GroupOf(const SceneObject& object) const {
    auto see = [this](Vector3 point) { return Vector3(view_ * Vector4(point, 1)); };
    Group group{.feet = see(object.Position())};
    for (const auto* body : object.GetAllBelow<engine::Collider>(true)) {
        // Only capsules count as people. A group without one is never moved by the search.
        if (body->kind != engine::Collider::Kind::Capsule) continue;
        const SceneObject& place = body->Object();
        const float size = place.Scale().y;
        const float radius = body->radius * size;
        const Vector3 middle = place.PointToWorld(body->center);
        // The centre of the capsule's upper cap: for a height of 1.6 and a radius of 0.2 it lies
        // 0.6 above the middle.
        const Vector3 head = see(middle + place.Up() * (body->height * size / 2 - radius));
        group.people.push_back({see(middle), head, radius});
        // Left, right and top of the head.
        for (Vector2 side : {Vector2(-1, 0), Vector2(1, 0), Vector2(0, 1)})
            group.points.push_back(head + Vector3(side * radius, 0));
    }
    for (const auto* figure : object.GetAllBelow<engine::SkinnedModel>(true)) {
        for (const auto& bone : figure->bones) {
            if (bone) group.points.push_back(see(bone->Position()));
        }
    }
    Measure(group);
    return group;
}

/// With room for their movements.
void FreePlace::Measure(Group& group) {
    float room = 0;
    // The largest head decides: a radius of 0.15 at depth 3 leaves 0.06 free on either side.
    for (const Person& person : group.people)
        room = std::max(room, 1.2F * person.radius / person.head.z);
    // A group without points keeps left above right, and so overlaps nobody in Trouble.
    group.left = std::numeric_limits<float>::max();
    group.right = std::numeric_limits<float>::lowest();
    for (Vector3 point : group.points) {
        group.left = std::min(group.left, point.x / point.z - room);
        group.right = std::max(group.right, point.x / point.z + room);
    }
}

FreePlace::Group FreePlace::Moved(Group group, Vector3 way) {
    for (Person& person : group.people) {
        person.middle += way;
        person.head += way;
    }
    for (Vector3& point : group.points) point += way;
    group.feet += way;
    // What is seen of a point depends on its depth, so the borders can't just be shifted along.
    Measure(group);
    return group;
}

FreePlace::Group FreePlace::Smaller(Group group, float size) {
    // Everything shrinks towards the feet, which stay where they are.
    auto move = [&group, size](Vector3& point) { point = glm::mix(group.feet, point, size); };
    for (Person& person : group.people) {
        move(person.middle);
        move(person.head);
        person.radius *= size;
    }
    std::ranges::for_each(group.points, move);
    Measure(group);
    return group;
}

FreePlace::Places FreePlace::PlacesOf(const std::vector<SceneObject*>& newcomers) {
    constexpr int steps = 16;
    constexpr float step = 0.1F;
    // Rather some fingers outside than everybody far away, but not beside a face, where all are small anyway.
    const int stepTrouble = faces_.empty() ? 8 : 3;
    std::vector<Group> groups;
    for (const SceneObject* newcomer : newcomers) groups.push_back(GroupOf(*newcomer));
    // The ways start as zeros, one for each newcomer, and the first row found beats the highest
    // trouble there is.
    Row best{std::vector<Vector3>(newcomers.size()), std::numeric_limits<int>::max()};
    float size = 1;
    // Before those whom the picture shows, below their faces.
    constexpr float stepBefore = 0.3F;
    const int rowsBefore = faces_.empty() ? 0 : 4;
    // Goes through every lowering for one size before the next size. With faces, i = 7 means the
    // second lowering at the first smaller size, which costs (1 + 2) * 3 = 9.
    for (int i = 0; i < steps * (rowsBefore + 1); ++i) {
        const int before = i % (rowsBefore + 1);
        const int smaller = i / (rowsBefore + 1);
        const int more = (smaller + before) * stepTrouble;
        // This can't end the loop: with faces the costs go up and down, from 4 at i = 4 to 1 at i
        // = 5.
        if (more >= best.trouble) continue;
        const float away = step * float(smaller);
        const float behind = isFloor_ ? 0 : away;
        // On a floor they become smaller instead of moving back: the third step gives 1 / 1.3 =
        // 0.77, as if they stood 1.3 times as far away.
        const float share = isFloor_ ? 1 / (1 + away) : 1;
        std::vector<Group> there;
        std::vector<Vector3> lower;
        for (const Group& group : groups) {
            const float down = group.people.empty() ? 0 : stepBefore * float(before) * half_.y;
            // Multiplied by the depth, the same share of the picture becomes a length: with
            // half_.y at 0.5 and feet at depth 2, one step lowers by 0.3.
            lower.emplace_back(0, -down * group.feet.z, 0);
            there.push_back(Moved(Smaller(group, share), lower.back()));
        }
        // The row is tried first and wins a tie, as what follows must be strictly better.
        for (bool isRow : {true, false}) {
            if (isRow && groups.size() < 2) continue;
            const int least = best.trouble - more;
            Row found =
                isRow ? InTheMiddle(there, behind, least) : BesideEachOther(there, behind, least);
            if (found.trouble >= least) continue;
            found.trouble += more;
            // The ways were found from the lowered places, so the lowering is added to get the
            // whole way.
            std::ranges::transform(found.ways, lower, found.ways.begin(), std::plus());
            best = std::move(found);
            size = share;
        }
    }
    for (Vector3& way : best.ways) way = Vector3(glm::inverse(view_) * Vector4(way, 0));
    return {std::move(best.ways), size};
}

/// One after the other, each where there is a place.
FreePlace::Row FreePlace::BesideEachOther(const std::vector<Group>& groups, float behind,
                                          int least) {
    const size_t before = others_.size();
    Row row;
    for (const Group& group : groups) {
        const Place place = Find(group, behind);
        row.trouble += place.trouble;
        row.ways.push_back(place.way);
        // The row is given up with fewer ways than groups. Its trouble has reached the limit by
        // then, and callers drop such a row before they read its ways.
        if (row.trouble >= least) break;
        others_.push_back(Moved(group, place.way));
    }
    // Those placed on trial must not stand in the way of the next trial.
    others_.resize(before);
    return row;
}

/// First the whole row, then where in the picture it fits in best.
FreePlace::Row FreePlace::InTheMiddle(const std::vector<Group>& groups, float behind, int least) {
    // The row is first built as if the picture had no borders and no faces; both count again when
    // it is shifted as a whole.
    endsPicture_ = false;
    const Row row = BesideEachOther(groups, behind, least);
    endsPicture_ = true;
    if (row.trouble >= least) return row;
    float left = std::numeric_limits<float>::max();
    float right = std::numeric_limits<float>::lowest();
    for (size_t i = 0; i < groups.size(); ++i) {
        for (Vector3 point : groups[i].points) {
            left = std::min(left, point.x + row.ways[i].x);
            right = std::max(right, point.x + row.ways[i].x);
        }
    }
    const size_t before = others_.size();
    constexpr int shifts = 16;
    Row best{{}, least};
    for (int i = 0; i <= shifts && best.trouble > 0; ++i) {
        // Starts in the middle, then goes to both sides by up to a quarter of the row's width: 0.5
        // for a row 2 wide.
        const float aside = (right - left) / 2 * Alternating(i) / float(shifts);
        const Vector3 shift = right_ * (aside - (left + right) / 2);
        Row moved;
        for (size_t each = 0; each < groups.size() && moved.trouble < best.trouble; ++each) {
            const bool stays = groups[each].people.empty();
            moved.ways.push_back(stays ? Vector3() : row.ways[each] + shift);
            // It keeps a zero way, so that the ways still match the groups by index.
            if (stays) continue;
            Group group = Moved(groups[each], moved.ways.back());
            moved.trouble += Trouble(group, best.trouble - moved.trouble);
            others_.push_back(std::move(group));
        }
        others_.resize(before);
        // A shift that was broken off has too much trouble to get here. If none is better, the
        // result has no ways and a trouble of least, which PlacesOf turns down.
        if (moved.trouble < best.trouble) best = std::move(moved);
    }
    return best;
}

/// In the row that is by this share farther away, or a little behind it.
FreePlace::Place FreePlace::Find(const Group& group, float behind) const {
    if (group.people.empty()) return {};
    // Beside a face there may be room for them just so.
    const int sides = faces_.empty() ? 16 : 64;
    // As i alternates between the sides, 2 * sides reaches just the border of the picture at this
    // depth, and 8 * sides four times as far.
    const int most = endsPicture_ ? 2 * sides : 8 * sides;
    const float distance = group.people.front().middle.z;
    Place best{{}, std::numeric_limits<int>::max()};
    for (int row = 0; row < 3; ++row) {
        // Where all can be smaller, rather that than somebody far behind the others.
        const int least = isFloor_ ? row * 10 : 0;
        if (least >= best.trouble) break;
        // Somebody 2 away is tried at 0, 0.24 and 0.48 behind the wished distance.
        const float away = distance * (behind + 0.12F * float(row));
        const float sideStep = (distance + away) * half_.x / float(sides);
        for (int i = 0; i <= most; ++i) {
            const float aside = sideStep * Alternating(i);
            const Vector3 way = ahead_ * away + right_ * aside;
            const int trouble = least + Trouble(Moved(group, way), best.trouble - least);
            if (trouble < best.trouble) best = {way, trouble};
            // Nothing in this row or those behind can be better, and as the sides are tried
            // outwards, this is the place nearest to the middle.
            if (trouble == least) return best;
        }
    }
    return best;
}

int FreePlace::Trouble(const Group& group, int most) const {
    int trouble = endsPicture_ ? Outside(group) : 0;
    for (const Group& other : others_) {
        // From here on the sum can only grow, so a result of most or more just says that the place
        // is no better than the best so far.
        if (trouble >= most) break;
        // Groups that don't overlap from side to side in the picture are skipped; the borders
        // include the room for movements.
        if (other.left > group.right || group.left > other.right) continue;
        trouble += StandsIn(group, other) + StandsIn(other, group);
        trouble += Covers(group, other) + Covers(other, group);
    }
    return trouble;
}

int FreePlace::Outside(const Group& group) const {
    auto isCut = [this](Vector3 point, float around) {
        const Vector2 seen = glm::abs(Seen(point)) + around / point.z;
        // What lies behind the camera counts as cut, whatever the division above gave for it.
        return point.z <= 0 || seen.x > half_.x || seen.y > half_.y;
    };
    // Of an arm or a leg.
    const float around = group.people.empty() ? 0 : group.people.front().radius / 4;
    // Each point outside costs only 1, but a head that is cut costs 200.
    auto trouble = int(
        std::ranges::count_if(group.points, [&](Vector3 point) { return isCut(point, around); }));
    for (const Person& person : group.people) {
        if (isCut(person.head, person.radius)) trouble += bad;
        const Vector2 head = Seen(person.head);
        for (const Box& box : covered_) {
            // The box's point nearest to the head's centre; for a head inside the box it is the
            // centre itself, at distance 0.
            const Vector2 nearest = glm::clamp(head, box.min, box.max);
            if (glm::distance(head, nearest) < person.radius / person.head.z) trouble += bad;
        }
    }
    return trouble + HidesFaces(group);
}

int FreePlace::HidesFaces(const Group& group) const {
    int trouble = 0;
    for (const Box& face : faces_) {
        auto isBefore = [&face](Vector2 low, Vector2 high) {
            return low.x < face.max.x && high.x > face.min.x && low.y < face.max.y &&
                   high.y > face.min.y;
        };
        for (const Person& person : group.people) {
            const Vector2 head = Seen(person.head);
            const float size = person.radius / person.head.z;
            // A person counts as a rectangle from the feet to the top of the head, as wide as the
            // head's capsule.
            if (isBefore({head.x - size, Seen(group.feet).y}, head + size)) trouble += bad;
        }
        trouble += touched * int(std::ranges::count_if(group.points, [&](Vector3 point) {
                       return isBefore(Seen(point), Seen(point));
                   }));
    }
    return trouble;
}

/// Somebody's hand before a face is enough.
int FreePlace::Covers(const Group& group, const Group& other) {
    int trouble = 0;
    for (const Person& person : other.people) {
        const Vector2 head = Seen(person.head);
        const float size = person.radius / person.head.z;
        for (const Person& one : group.people) {
            // Heads may overlap a little: with sizes of 0.1 and 0.1 they count from a distance
            // below 0.16.
            const float apart = 0.8F * (size + one.radius / one.head.z);
            // Only the nearer one covers the other. Trouble asks in both directions, so each order
            // is tested.
            const bool isBefore = one.head.z < person.head.z;
            if (isBefore && glm::distance(Seen(one.head), head) < apart) trouble += bad;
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
    int trouble = 0;
    for (const Person& person : other.people) {
        for (const Person& one : group.people) {
            // The test is the same from both sides, and Trouble asks both, so one pair of bodies
            // costs 400.
            if (Apart(one.middle, person.middle) < one.radius + person.radius) trouble += bad;
        }
        // A hand or a foot inside somebody costs just 1.
        trouble += int(std::ranges::count_if(group.points, [&](Vector3 point) {
            return Apart(point, person.middle) < person.radius;
        }));
    }
    return trouble;
}

/// On the ground.
float FreePlace::Apart(Vector3 one, Vector3 other) const {
    const Vector3 way = other - one;
    // Taking only the parts along right_ and ahead_ leaves the height out, so a raised hand above
    // somebody counts as inside them.
    return glm::length(Vector2(glm::dot(way, right_), glm::dot(way, ahead_)));
}

}  // namespace KIVRA
