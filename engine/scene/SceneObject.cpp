/*
 * Implements the scene tree: creation, parenting, lookup, components and placement. Whatever
 * changes an object's place in the tree or its activeness goes through Life, which keeps the
 * sibling lists and runs the hooks. Local position, rotation and scale are the source of
 * placement, and the world matrix is a cache: setters mark it out of date through Moved, and
 * ToWorld rebuilds it when asked. Code that runs foreign callbacks over a tree, such as Walk and
 * Call, first collects references, so that the callbacks may change the tree.
 */
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/base/Type.h"
#include "engine/scene/Life.h"
#include "engine/scene/Scenes.h"

namespace engine {

using detail::Life;

// Only fills in the name; the Create functions also give the object its scene and its place.
SceneObject::SceneObject(std::string name) : name(std::move(name)) {}

SceneObject::~SceneObject() = default;

SceneObject& SceneObject::Create(std::string name) {
    auto* object = new SceneObject(std::move(name));
    // Set before Place and Refresh, which are handed nothing but the object.
    object->scene_ = Life::ActiveScene();
    Life::Place(*object);
    Life::Refresh(*object);
    return *object;
}

SceneObject& SceneObject::Create(std::string name, SceneObject& parent) {
    auto* object = new SceneObject(std::move(name));
    object->parent_ = &parent;
    object->scene_ = parent.scene_;
    object->layer_ = parent.layer_;
    Life::Place(*object);
    Life::Refresh(*object);
    return *object;
}

void SceneObject::SetLayers(int layer) {
    Walk([layer](SceneObject& object) { object.SetLayer(layer); });
}

void SceneObject::SetActive(bool active) {
    if (active_ == active) return;
    active_ = active;
    // Under a parent that isn't in the scene only the flag changes, since the object can't become
    // active or inactive by it.
    if (!parent_ || parent_->inScene_) Life::Refresh(*this);
}

// --- The tree --------------------------------------------------------------------------------------

void SceneObject::SetParent(SceneObject* parent, Keep keep) {
    // What is ending ends where it is.
    if (parent == parent_ || destroyed_) return;
    // IsUnder counts the object itself, so this refuses both itself and its descendants as parent;
    // either would close a loop in the tree.
    if (parent && (parent->destroyed_ || parent->IsUnder(*this))) {
        Log::Error(Path() + " can't be put under " + (parent ? parent->Path() : "/"));
        return;
    }
    // World values are read while the old parent still defines them.
    Vector3 position = Position();
    Quaternion rotation = Rotation();
    Vector3 scale = Scale();
    // Unplace comes while `parent_` and `scene_` still name the old place, and Place once both
    // name the new one.
    Life::Unplace(*this);
    parent_ = parent;
    uint32_t scene = parent ? parent->scene_ : scene_;
    Walk([scene](SceneObject& object) { object.scene_ = scene; });
    Life::Place(*this);
    if (placer_) placer_->ParentChanged();
    Moved();
    if (keep == Keep::World) {
        Vector3 above = parent ? parent->Scale() : Vector3(1);
        // World scale 6 under a parent of scale 2 becomes local scale 3. On an axis where the
        // parent's scale is 0 the world value is kept, to avoid dividing by zero.
        for (int i = 0; i < 3; ++i) scale[i] = above[i] == 0 ? scale[i] : scale[i] / above[i];
        SetLocalScale(scale);
        SetRotation(rotation);
        SetPosition(position);
    }
    bool active = active_ && (!parent || parent->inScene_);
    // Moving between two active parents changes nothing here, so no Refresh is asked for.
    if (active != inScene_) Life::Refresh(*this);
}

// Resolves one step and recurses with the rest: "../b" goes to the parent, then to its first child
// named "b". An empty step means the object itself, so "a/" finds the same as "a". A missing
// child, or ".." at a root, gives null.
SceneObject* SceneObject::Child(std::string_view path) const {
    size_t slash = path.find('/');
    std::string_view first = path.substr(0, slash);
    SceneObject* found = nullptr;
    if (first == "..") {
        found = parent_;
    } else if (first == "." || first.empty()) {
        found = const_cast<SceneObject*>(this);
    } else {
        auto at = std::ranges::find(children_, first,
                                    [](SceneObject* c) { return std::string_view(c->name); });
        if (at != children_.end()) found = *at;
    }
    return found && slash != path.npos ? found->Child(path.substr(slash + 1)) : found;
}

std::vector<Ref<SceneObject>> SceneObject::Children() const {
    return {children_.begin(), children_.end()};
}

size_t SceneObject::Place() const {
    const auto& siblings = Life::Siblings(*this);
    return size_t(std::ranges::find(siblings, this) - siblings.begin());
}

void SceneObject::SetPlace(size_t index) {
    auto& siblings = Life::Siblings(*this);
    siblings.erase(std::ranges::find(siblings, this));
    // The object is already taken out, so the index counts among the others: in A B C, moving A to
    // 1 gives B A C. Too large an index puts it last.
    siblings.insert(siblings.begin() + ptrdiff_t(std::min(index, siblings.size())), this);
}

bool SceneObject::IsUnder(const SceneObject& other) const {
    for (const SceneObject* object = this; object; object = object->parent_) {
        if (object == &other) return true;
    }
    return false;
}

SceneObject& SceneObject::Root() { return parent_ ? parent_->Root() : *this; }

std::string SceneObject::Path() const { return (parent_ ? parent_->Path() : "") + "/" + name; }

// Visits parents before children. The list is complete before the first visit, so objects added by
// a visit are not visited, and those it ended are skipped.
void SceneObject::Walk(const std::function<void(SceneObject&)>& visit) {
    std::vector<Ref<SceneObject>> objects;
    auto gather = [&objects](auto& self, SceneObject& object) -> void {
        objects.push_back(object);
        for (SceneObject* child : object.children_) self(self, *child);
    };
    gather(gather, *this);
    for (const Ref<SceneObject>& object : objects) {
        if (object) visit(*object);
    }
}

Scene SceneObject::Scene() const { return engine::Scene(scene_); }

void SceneObject::Survive() {
    if (destroyed_) return;
    // A tree lies in one scene as a whole, so a child can't leave without its parent.
    if (parent_) throw std::logic_error(Path() + " has a parent and can't survive its scene");
    Life::Unplace(*this);
    uint32_t survivors = Life::SurvivorsScene();
    Walk([survivors](SceneObject& object) { object.scene_ = survivors; });
    Life::Place(*this);
}

// --- Components ------------------------------------------------------------------------------------

Component* SceneObject::Add(std::string_view type, const std::function<void(Component&)>& setup) {
    Component* added = Life::AddBare(*this, type);
    if (!added) return nullptr;
    // Setup runs before Begin calls Refresh, so the hooks already see what it has set.
    Begin(*added, [&] {
        if (setup) setup(*added);
    });
    return added;
}

Component& SceneObject::Adopt(detail::ComponentClass& type) { return Life::AddBare(*this, type); }

void SceneObject::Begin(Component& component, const std::function<void()>& setup) {
    try {
        setup();
    } catch (...) {
        // A component whose setup failed is ended rather than left on the object without its
        // hooks.
        Life::End(component);
        throw;
    }
    Life::Refresh(component);
}

// Goes depth first, an object's components before its children, until `visit` returns false.
// Without `hiddenToo` a hidden object is skipped with everything below it, but its siblings go on.
// It walks the live lists, so `visit` must not change the tree.
void SceneObject::Gather(bool hiddenToo, const std::function<bool(Component&)>& visit) const {
    auto gather = [&](auto& self, const SceneObject& object) -> bool {
        if (!hiddenToo && !object.active_) return true;
        for (Component* component : object.components_) {
            if (!visit(*component)) return false;
        }
        return std::ranges::all_of(object.children_,
                                   [&](SceneObject* child) { return self(self, *child); });
    };
    gather(gather, *this);
}

bool SceneObject::Call(std::string_view operation, const std::any& value) {
    std::vector<Ref<Component>> components;
    Gather(true, [&components](Component& component) {
        components.push_back(component);
        return true;
    });
    bool found = false;
    for (const Ref<Component>& component : components) {
        if (!component) continue;
        Component& each = *component;
        // The dynamic type goes together with the address of the whole object, which may differ
        // from that of its Component base. `|=` doesn't short-circuit, so the remaining components
        // are still called after a match.
        found |= CallOperation(typeid(each), dynamic_cast<void*>(&each), operation, value);
    }
    return found;
}

// --- Placement -------------------------------------------------------------------------------------

void SceneObject::Moved() {
    // What is out of date below this one already has told everything below it.
    if (moved_) return;
    // Stays set until ToWorld is asked again. Two moves with no read between them therefore tell
    // the followers once and raise `moves_` by one.
    moved_ = true;
    ++moves_;
    for (Follower* each = followers_; each; each = each->next_) each->OnMoved();
    for (SceneObject* child : children_) child->Moved();
}

void SceneObject::AddFollower(Follower& follower) {
    // The list is linked through the followers themselves and owns none of them; the newest is
    // told first.
    follower.next_ = std::exchange(followers_, &follower);
}

void SceneObject::RemoveFollower(Follower& follower) {
    // Walks the links rather than the followers, so the first one needs no special case. An
    // unknown follower changes nothing.
    Follower** at = &followers_;
    while (*at && *at != &follower) at = &(*at)->next_;
    if (*at) *at = follower.next_;
}

void SceneObject::SetPlacer(engine::Placer* placer) {
    // While a placer is set, `localPosition_` is neither read nor written; with null it counts
    // again, with the value it had before.
    placer_ = placer;
    Moved();
}

Vector3 SceneObject::LocalPosition() const {
    return placer_ ? placer_->LocalPosition() : localPosition_;
}

void SceneObject::SetLocalPosition(Vector3 position) {
    if (placer_) {
        placer_->SetLocalPosition(position);
    } else {
        localPosition_ = position;
    }
    Moved();
}

void SceneObject::SetLocalRotation(Quaternion rotation) {
    localRotation_ = rotation;
    anglesKnown_ = false;
    Moved();
}

void SceneObject::SetLocalScale(Vector3 scale) {
    localScale_ = scale;
    Moved();
}

Vector3 SceneObject::LocalAngles() const {
    if (!anglesKnown_) localAngles_ = ToAngles(localRotation_);
    anglesKnown_ = true;
    return localAngles_;
}

// Keeps the angles as given: 370 reads back as 370, which a conversion from the rotation need not
// return. They are stored after SetLocalRotation because that marks them unknown.
void SceneObject::SetLocalAngles(Vector3 degrees) {
    SetLocalRotation(FromAngles(degrees));
    localAngles_ = degrees;
    anglesKnown_ = true;
}

const Matrix4& SceneObject::ToWorld() const {
    if (!moved_) return toWorld_;
    Matrix4 local = Placement(LocalPosition(), localRotation_, localScale_);
    // Asking the parent first brings all ancestors up to date. So a current matrix never lies
    // below an outdated one, which is what lets Moved stop early.
    toWorld_ = parent_ ? parent_->ToWorld() * local : local;
    moved_ = false;
    return toWorld_;
}

Matrix4 SceneObject::ToLocal() const { return Inverse(ToWorld()); }

Vector3 SceneObject::Position() const { return Vector3(ToWorld()[3]); }

void SceneObject::SetPosition(Vector3 position) {
    // With an unturned, unscaled parent at x = 5, the world position x = 7 becomes the local x =
    // 2.
    SetLocalPosition(parent_ ? parent_->PointToLocal(position) : position);
}

Quaternion SceneObject::Rotation() const {
    return parent_ ? parent_->Rotation() * localRotation_ : localRotation_;
}

void SceneObject::SetRotation(Quaternion rotation) {
    // Takes the parent's rotation out from the left, the reverse of the product in Rotation.
    SetLocalRotation(parent_ ? Inverse(parent_->Rotation()) * rotation : rotation);
}

Vector3 SceneObject::Angles() const { return parent_ ? ToAngles(Rotation()) : LocalAngles(); }

void SceneObject::SetAngles(Vector3 degrees) {
    if (parent_) {
        SetRotation(FromAngles(degrees));
    } else {
        SetLocalAngles(degrees);
    }
}

Vector3 SceneObject::Scale() const {
    if (!parent_) return localScale_;
    // What is left of the matrix along the axes once the rotation is taken out.
    Quaternion back = Inverse(Rotation());
    const Matrix4& world = ToWorld();
    // Reading the diagonal instead of the columns' lengths keeps the sign of a mirrored axis.
    // Unturned scales of 2 and 3 along the chain give 6.
    return {(back * Vector3(world[0])).x, (back * Vector3(world[1])).y,
            (back * Vector3(world[2])).z};
}

// Directions use the rotation alone, so scale doesn't change their length.
Vector3 SceneObject::Forward() const { return Rotation() * Vector3(0, 0, 1); }
Vector3 SceneObject::Up() const { return Rotation() * Vector3(0, 1, 0); }
Vector3 SceneObject::Right() const { return Rotation() * Vector3(1, 0, 0); }

Vector3 SceneObject::PointToWorld(Vector3 point) const {
    // The 1 as fourth component makes the translation apply.
    return Vector3(ToWorld() * Vector4(point, 1));
}
Vector3 SceneObject::PointToLocal(Vector3 point) const {
    return Vector3(ToLocal() * Vector4(point, 1));
}

void SceneObject::LookAt(Vector3 point, Vector3 up) {
    Vector3 direction = point - Position();
    // A point at the object's own position gives no direction, so the rotation stays.
    if (direction != Vector3(0)) SetRotation(LookRotation(direction, up));
}

// --- The end ---------------------------------------------------------------------------------------

void Destroy(SceneObject& object, double seconds) { Life::EndLater(object, seconds); }
void Destroy(Component& component, double seconds) { Life::EndLater(component, seconds); }
void Destroy(Asset& asset, double seconds) { Life::EndLater(asset, seconds); }
// Ends the object within this call, while Destroy leaves it to EndLater.
void DestroyNow(SceneObject& object) { Life::End(object); }
void DestroyNow(Component& component) { Life::End(component); }
void DestroyNow(Asset& asset) { Life::Free(asset); }

}  // namespace engine
