/*
 * Runs the lives of scene objects and their components, from being placed in a scene to the
 * freeing of their memory. A change of what is active goes through Refresh, which works out the
 * state of the whole subtree first and then lets Settle run the hooks. Enable enters a component
 * into the hook lists that the frame's Run methods walk, and Disable makes these entries out of
 * date by raising the component's turn. End runs the last hooks and puts things into the graves,
 * which EndFrame empties. All of it shares one state, and every hook is called through Guard.
 */
#include "engine/scene/Life.h"

#include <algorithm>
#include <deque>
#include <map>
#include <stdexcept>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Describe.h"

namespace engine::detail {

namespace {

/// A component's place in a list of hooks; out of date once it was disabled since.
struct Listed {
    Component* component;
    uint32_t turn;
};

struct HookList {
    std::map<int, std::vector<Listed>> byOrder;
};

struct Due {
    // Not a pointer, since the thing may end in another way before its time comes.
    detail::Place thing;
    double time;
};

struct State {
    // A scene's id is its index plus one, and records stay here after their scene has ended, so an
    // id is never given to another scene.
    std::vector<std::unique_ptr<SceneRecord>> scenes;
    uint32_t lastScene = 0;
    uint32_t active = 0;

    std::map<HookMask, HookList> hooks;
    std::vector<Listed> toStart;
    std::vector<Due> due;
    /// Ended, their memory still in use until the end of the frame.
    std::vector<Tracked*> graves;
    /// Objects and assets that nobody knows any more: their memory is freed a little in each frame.
    std::deque<Tracked*> forgotten;

    // How many Together blocks are open, one inside the other. While it is above 0, Refresh only
    // notes objects in heldBack.
    int together = 0;
    std::vector<Ref<SceneObject>> heldBack;
    // From here on nothing is created or enabled any more; hooks for disabling and destroying
    // still run.
    bool ending = false;
};
Global<State> state;

/// Never freed: classes outlive the World.
std::vector<ComponentClass*>& Classes() {
    static auto* classes = new std::vector<ComponentClass*>();
    return *classes;
}

// HasStart is missing because OnStart is called from toStart and not from a hook list.
constexpr HookMask perFrame[] = {HasFixedStep, HasFrame, HasLateFrame, HasPause, HasQuit};

template <typename T>
void Erase(std::vector<T*>& list, const T* entry) {
    // The entry must be in the list: erasing the end of a vector is undefined.
    list.erase(std::ranges::find(list, entry));
}

}  // namespace

ComponentClass::ComponentClass(const std::type_info& type, uint16_t hooks, int order,
                               Component* (*make)())
    : type(type), hooks(hooks), order(order), make(make) {
    Classes().push_back(this);
}

Component* ComponentClass::New() {
    Component* component = make();
    component->class_ = this;
    return component;
}

// --- Hooks -----------------------------------------------------------------------------------------

template <typename Call>
bool Life::Guard(Component& component, const char* hook, Call call) {
    // An exception ends only this one call, so the other components still get theirs. The result
    // tells Create whether to go on.
    try {
        (component.*call)();
        return true;
    } catch (...) {
        Log::Error(Describe(&component) + " failed in " + hook + ": " +
                   Describe(std::current_exception()));
        return false;
    }
}

template <typename Call>
void Life::RunHook(HookMask hook, const char* name, Call call) {
    if (!state) return;
    for (auto& [order, list] : state->hooks[hook].byOrder) {
        // What is added to this list during the walk waits for the next call.
        size_t count = list.size();  // the list may grow meanwhile
        for (size_t i = 0; i < count; ++i) {
            // Taken by value, because a hook that enables a component may make the list grow and
            // move its entries.
            Listed listed = list[i];
            Component& component = *listed.component;
            // The component can be read even if it has ended meanwhile, as its memory stays until
            // FreeGraves has removed such entries. One whose OnStart is still due is passed over.
            if (component.turn_ == listed.turn && component.started_) Guard(component, name, call);
        }
        // Old entries are removed after the walk, so that the indices above stay right while hooks
        // run.
        std::erase_if(list,
                      [](const Listed& listed) { return listed.component->turn_ != listed.turn; });
    }
}

void Life::RunStarts() {
    // An OnStart may enable further components; they are started in the next round of this loop,
    // still within the same call.
    while (state && !state->toStart.empty()) {
        std::multimap<int, Listed> batch;  // equal orders keep their turn
        for (Listed listed : std::exchange(state->toStart, {})) {
            batch.emplace(listed.component->class_->order, listed);
        }
        for (auto& [order, listed] : batch) {
            Component& component = *listed.component;
            // Disabled before its start: the entry is dropped. Enable lists the component again
            // when it comes back, as started_ is still false.
            if (component.turn_ != listed.turn || component.started_) continue;
            // Set for classes without an OnStart too, since RunHook asks for it, and before the
            // call, so a start that fails isn't tried again.
            component.started_ = true;
            if (component.class_->hooks & HasStart)
                Guard(component, "OnStart", &Component::OnStart);
        }
    }
}

void Life::RunFixedStep() { RunHook(HasFixedStep, "OnFixedStep", &Component::OnFixedStep); }
void Life::RunFrame() { RunHook(HasFrame, "OnFrame", &Component::OnFrame); }
void Life::RunLateFrame() { RunHook(HasLateFrame, "OnLateFrame", &Component::OnLateFrame); }
void Life::TellPause(bool paused) {
    RunHook(HasPause, "OnPause", paused ? &Component::Paused : &Component::Resumed);
}
void Life::TellQuit() { RunHook(HasQuit, "OnQuit", &Component::OnQuit); }

bool Life::Create(Component& component) {
    // Set before the hook, so that a Settle which OnCreate causes doesn't create the component a
    // second time.
    component.created_ = true;
    // A failed OnCreate switches the component off, so OnEnable isn't called next. OnDestroy still
    // will be, because created_ stays true.
    if (!Guard(component, "OnCreate", &Component::OnCreate)) component.enabled_ = false;
    return component.enabled_;
}

void Life::Enable(Component& component) {
    component.live_ = true;
    // The first enabling makes the turn 1, disabling 2, enabling again 3. An entry with turn 1
    // then stays out of date, although the same component stands in the same list again with 3,
    // and so it isn't called twice.
    ++component.turn_;
    Listed listed{&component, component.turn_};
    for (HookMask hook : perFrame) {
        if (component.class_->hooks & hook) {
            state->hooks[hook].byOrder[component.class_->order].push_back(listed);
        }
    }
    if (!component.started_) state->toStart.push_back(listed);
    // Comes last: if the hook disables its own component, live_ and the new entries are already in
    // place for Disable to undo.
    Guard(component, "OnEnable", &Component::OnEnable);
}

void Life::Disable(Component& component) {
    // Both are changed before the hook, so that OnDisable already finds the component out of the
    // hook lists and can't be called again from within itself.
    component.live_ = false;
    ++component.turn_;
    Guard(component, "OnDisable", &Component::OnDisable);
}

// --- What is active --------------------------------------------------------------------------------

void Life::SetInScene(SceneObject& object, bool inScene, std::vector<Ref<Component>>& touched) {
    // One inactive or destroyed object takes everything below it out of the scene, whatever the
    // children's own switches say. No hook runs during this walk; the components are only
    // collected, so the tree can't change under it.
    inScene = inScene && object.active_ && !object.destroyed_;
    object.inScene_ = inScene;
    for (Component* component : object.components_) {
        touched.push_back(component);
        ListInClass(*component, inScene);
    }
    for (SceneObject* child : object.children_) SetInScene(*child, inScene, touched);
}

void Life::ListInClass(Component& component, bool active) {
    if (component.inClass_ == active) return;
    component.inClass_ = active;
    auto& list = component.class_->active;
    // The list is sorted by id: with 3, 7 and 9 in it, 5 goes before 7. For removal the search
    // ends at the component itself, because inClass_ says that it is there.
    auto at = std::ranges::lower_bound(list, component.Id(), {}, &Component::Id);
    if (active) {
        list.insert(at, &component);
    } else {
        list.erase(at);
    }
}

bool Life::MayBeInScene(const SceneObject& object) {
    // What stands on the shelf is never active, nor are its children, which is why templates run
    // no hooks. Other objects follow their parent, whose own state must be up to date.
    if (state->ending || object.scene_ == ShelfScene()) return false;
    return !object.parent_ || object.parent_->inScene_;
}

void Life::Refresh(SceneObject& top) {
    if (state->together > 0) {
        // Only noted; the end of the outermost Together does the work.
        state->heldBack.push_back(top);
        return;
    }
    std::vector<Ref<Component>> touched;
    SetInScene(top, MayBeInScene(top), touched);
    Settle(touched);
}

void Life::Refresh(Component& component) {
    std::vector<Ref<Component>> touched{component};
    if (state->together > 0) return Refresh(component.Object());
    // Asks only for the object: a disabled component on an active object is in its class's list as
    // well.
    ListInClass(component, component.Object().inScene_);
    Settle(touched);
}

void Life::Settle(const std::vector<Ref<Component>>& touched) {
    // Each pass reads the state anew, because any hook before it may have ended, hidden or
    // disabled a component that is still to come.
    auto each = [&touched](auto visit) {
        for (const Ref<Component>& component : touched) {
            if (component && !component->destroyed_)
                visit(*component, component->object_->inScene_);
        }
    };
    each([](Component& component, bool inScene) {
        if (component.live_ && !(inScene && component.enabled_)) Disable(component);
    });
    // Asks only whether the object is in the scene, so routines go on when just their component
    // was disabled.
    each([](Component& component, bool inScene) {
        if (!inScene) component.StopRoutines();
    });
    if (state->ending) return;
    // A pass of its own before enabling: every OnCreate of the group has run before the first
    // OnEnable, which may therefore rely on what the others have set up.
    each([](Component& component, bool inScene) {
        if (inScene && !component.created_) Create(component);
    });
    each([](Component& component, bool inScene) {
        if (inScene && component.enabled_ && !component.live_) Enable(component);
    });
}

Life::Together::Together() { ++state->together; }

Life::Together::~Together() {
    // With two blocks open, the end of the inner one only brings the count from 2 to 1. At 0, a
    // Refresh from the hooks below works at once again.
    if (--state->together > 0) return;
    std::vector<Ref<Component>> touched;
    for (const Ref<SceneObject>& object : std::exchange(state->heldBack, {})) {
        if (!object) continue;
        SetInScene(*object, MayBeInScene(*object), touched);
    }
    // One call for all objects that were held back, so they are created together before any is
    // enabled. An object noted twice does no harm: the second visit finds created_ and live_
    // already set.
    Settle(touched);
}

// --- Copies and templates -----

SceneObject& Life::MakeOnShelf(std::string name, SceneObject* parent) {
    auto* object = new SceneObject(std::move(name));
    object->parent_ = parent;
    object->scene_ = ShelfScene();
    Place(*object);
    return *object;
}

Component& Life::AddBare(SceneObject& object, ComponentClass& type) {
    return Attach(object, *type.New());
}

Component* Life::AddBare(SceneObject& object, std::string_view type) {
    const Type* known = Type::Find(type);
    auto made = std::unique_ptr<Tracked>(known ? known->MakeNew() : nullptr);
    auto* component = dynamic_cast<Component*>(made.get());
    // Null for an unknown name and for a type that is no component; what was made in the latter
    // case is freed by the pointer above.
    if (!component) return nullptr;
    made.release();
    return &Attach(object, *component);
}

Component& Life::Attach(SceneObject& object, Component& component) {
    component.object_ = &object;
    object.components_.push_back(&component);
    // Called when the component is already in the list, as it may add others to the object; they
    // then stand behind it.
    component.OnAttach();
    return component;
}

// Makes the objects and components of the whole subtree and notes for each original's id what its
// copy is. The listed fields are left to Copy, since a link can only be turned to a copy that
// exists. The top object isn't placed here, only its children are.
SceneObject& Life::CopyObjects(const SceneObject& original, SceneObject* parent, uint32_t scene,
                               std::unordered_map<uint32_t, Tracked*>& copies) {
    auto* copy = new SceneObject(original.name);
    copies.emplace(original.Id(), copy);
    copy->parent_ = parent;
    copy->scene_ = scene;
    copy->tag = original.tag;
    copy->layer_ = original.layer_;
    copy->active_ = original.active_;
    copy->localPosition_ = original.localPosition_;
    copy->localRotation_ = original.localRotation_;
    copy->localScale_ = original.localScale_;
    copy->localAngles_ = original.localAngles_;
    copy->anglesKnown_ = original.anglesKnown_;
    std::vector<Component*> taken;
    for (Component* component : original.components_) {
        // An earlier one may have brought it along.
        auto found = std::ranges::find_if(copy->components_, [&](Component* present) {
            // Of two components of the same class, the second must not get the copy that the first
            // has taken: it takes the next free one, or a new one is added.
            return present->class_ == component->class_ &&
                   std::ranges::find(taken, present) == taken.end();
        });
        Component& added =
            found != copy->components_.end() ? **found : AddBare(*copy, *component->class_);
        taken.push_back(&added);
        added.enabled_ = component->enabled_;
        copies.emplace(component->Id(), &added);
    }
    for (SceneObject* child : original.children_) Place(CopyObjects(*child, copy, scene, copies));
    return *copy;
}

SceneObject& Life::Copy(const SceneObject& original, SceneObject* parent, uint32_t scene) {
    struct Copies : LinkMap {
        std::unordered_map<uint32_t, Tracked*> byId;
        Tracked* Map(Tracked* object) const override {
            auto found = byId.find(object->Id());
            // A link to something outside the copied subtree keeps pointing to the original thing.
            return found == byId.end() ? object : found->second;
        }
    } copies;
    SceneObject& copy = CopyObjects(original, parent, scene, copies.byId);
    const_cast<SceneObject&>(original).Walk([&copies](SceneObject& object) {
        for (Component* component : object.components_) {
            auto* added = static_cast<Component*>(copies.byId.at(component->Id()));
            // The cast to void* gives the beginning of the whole object, which fits its typeid;
            // the Component part may lie further in.
            CopyFields(typeid(*component), dynamic_cast<void*>(added),
                       dynamic_cast<void*>(component), &copies);
        }
    });
    Place(copy);  // only now: it may stand in what it is a copy of
    return copy;
}

// --- The end ---------------------------------------------------------------------------------------

void Life::EndLater(const Tracked& thing, double seconds) {
    // With 0 seconds it is due at the next EndFrame.
    state->due.push_back({thing.Place(), Time::Now() + seconds});
}

void Life::End(SceneObject& object) {
    if (object.destroyed_) return;
    // The whole subtree is marked before any hook runs, so a hook that ends one of these objects
    // or components again returns at once.
    object.Walk([](SceneObject& each) { each.destroyed_ = true; });
    std::vector<Ref<Component>> touched;
    SetInScene(object, false, touched);
    Settle(touched);
    for (const Ref<Component>& component : touched) {
        // All hooks for disabling have run by now. A component that was never active in a scene
        // gets no OnDestroy.
        if (component && component->created_ && !component->destroyed_) {
            Guard(*component, "OnDestroy", &Component::OnDestroy);
        }
    }
    // Only after the hooks, which still find the object in its place.
    Unplace(object);
    Bury(object);
}

void Life::End(Component& component) {
    // If the object is ending, its End takes care of this component as well.
    if (component.destroyed_ || component.object_->destroyed_) return;
    ListInClass(component, false);
    if (component.live_) Disable(component);
    component.StopRoutines();
    component.destroyed_ = true;
    if (component.created_) Guard(component, "OnDestroy", &Component::OnDestroy);
    Erase(component.object_->components_, &component);
    Bury(component);
}

void Life::Bury(SceneObject& object) {
    // Children come before their parent, so they also reach the graves first.
    for (SceneObject* child : object.children_) Bury(*child);
    for (Component* component : object.components_) Bury(*component);
    object.EndRefs();
    state->graves.push_back(&object);
}

void Life::Bury(Component& component) {
    component.destroyed_ = true;
    component.EndRefs();
    state->graves.push_back(&component);
}

void Life::Free(Asset& asset) {
    if (!asset.Place().Find()) return;
    asset.OnEnd();
    asset.EndRefs();
    state->graves.push_back(&asset);
}

void Life::EndFrame() {
    if (!state) return;
    double begin = Time::Real();
    // Last hooks may end more things or make them due, so it goes round until a pass finds
    // nothing. With one thing due, the first pass ends and frees it and the second finds nothing
    // and stops.
    for (bool again = true; again || !state->graves.empty();) {
        // Taken out first, because ending a thing may add to the list; what isn't due yet is put
        // back.
        std::vector<Due> due = std::exchange(state->due, {});
        again = !state->graves.empty();
        for (const Due& each : due) {
            if (each.time > Time::Now()) {
                state->due.push_back(each);
            } else {
                EndThing(each.thing.Find());
                again = true;
            }
        }
        FreeGraves(begin);
    }
}

// Null, for a thing that is already gone, fits none of the three and does nothing.
void Life::EndThing(Tracked* thing) {
    if (auto* object = dynamic_cast<SceneObject*>(thing)) return End(*object);
    if (auto* component = dynamic_cast<Component*>(thing)) return End(*component);
    if (auto* asset = dynamic_cast<Asset*>(thing)) Free(*asset);
}

void Life::FreeGraves(double begin) {
    if (!state->graves.empty()) {
        DropOrphanedRoutines();
        // Must come before the deleting, as it reads each component's turn. A buried component was
        // disabled before, so its entries are out of date and all go here; one left behind would
        // point to freed memory.
        auto old = [](const Listed& listed) { return listed.component->turn_ != listed.turn; };
        for (auto& [hook, list] : state->hooks) {
            for (auto& [order, listed] : list.byOrder) std::erase_if(listed, old);
        }
        std::erase_if(state->toStart, old);
        for (Tracked* thing : std::exchange(state->graves, {})) {
            // Components end at once: they may hold what others wait for.
            if (dynamic_cast<Component*>(thing)) {
                delete thing;
            } else {
                state->forgotten.push_back(thing);
            }
        }
    }
    // A whole place would hold up the next one's first frames.
    constexpr double longest = 0.004;
    // The time counts from the start of EndFrame, so when the last hooks have used it up, nothing
    // is freed until a later frame. At the very end there is no limit.
    while (!state->forgotten.empty() && (state->ending || Time::Real() - begin <= longest)) {
        Tracked* thing = state->forgotten.front();
        state->forgotten.pop_front();
        delete thing;
    }
}

void Life::EndAll() {
    if (!state) return;
    state->ending = true;
    // The survivors' scene has the lowest id and is among these, but it stays loaded, so it can be
    // emptied a second time below.
    for (uint32_t id : SceneIds()) EndScene(id);
    // What the others' last hooks have saved from their own end.
    EndScene(SurvivorsScene());
    // Frees what lived in the scenes before the templates on the shelf are ended.
    EndFrame();
    while (!FindScene(ShelfScene())->roots.empty()) End(*FindScene(ShelfScene())->roots.front());
    EndFrame();
}

// --- Scenes ----------------------------------------------------------------------------------------

SceneRecord& Life::NewScene(std::string name) {
    // Held by pointer, so that a SceneRecord* stays valid when the list grows.
    auto record = std::make_unique<SceneRecord>(++state->lastScene, std::move(name));
    return *state->scenes.emplace_back(std::move(record));
}

SceneRecord* Life::FindScene(uint32_t id) {
    // Id 0 stands for no scene; it is also what the active scene starts with.
    if (!state || id == 0 || id > state->scenes.size()) return nullptr;
    return state->scenes[id - 1].get();
}

std::vector<uint32_t> Life::SceneIds() {
    std::vector<uint32_t> ids;
    for (const auto& scene : state->scenes) {
        if (scene->loaded) ids.push_back(scene->id);
    }
    return ids;
}

uint32_t Life::SurvivorsScene() {
    // The first two records are always these: 1 for the survivors and 2 for the shelf, which
    // counts as not loaded and so is missing from SceneIds.
    if (state->scenes.empty()) {
        NewScene("");
        NewScene("").loaded = false;  // the shelf
    }
    return 1;
}

uint32_t Life::ShelfScene() { return SurvivorsScene() + 1; }

uint32_t Life::ActiveScene() {
    // Makes sure that ids 1 and 2 are given out; otherwise a scene made below could become number
    // 1 and be taken for the survivors'.
    SurvivorsScene();
    SceneRecord* active = FindScene(state->active);
    if (!active || !active->loaded) state->active = NewScene("").id;
    return state->active;
}

void Life::SetActiveScene(uint32_t id) { state->active = id; }

void Life::EndScene(uint32_t id) {
    SceneRecord* scene = FindScene(id);
    if (!scene || !scene->loaded) return;
    // A last hook may still make objects in it.
    while (!scene->roots.empty()) End(*scene->roots.front());
    // An ended scene keeps its record but is closed; only the survivors' scene goes on.
    scene->loaded = id == SurvivorsScene();
}

std::vector<SceneObject*>& Life::Siblings(const SceneObject& object) {
    // The list that an object stands in depends on its parent and scene, so these must be the same
    // for Unplace as they were for Place.
    if (object.parent_) return object.parent_->children_;
    SceneRecord* scene = FindScene(object.scene_);
    if (!scene) throw std::logic_error(object.name + " is in no scene");
    return scene->roots;
}

void Life::Place(SceneObject& object) { Siblings(object).push_back(&object); }

void Life::Unplace(SceneObject& object) { Erase(Siblings(object), &object); }

// --- Lists by class --------------------------------------------------------------------------------

const std::vector<ComponentClass*>& ActiveQuery::Fitting() {
    // Classes are only ever added at the end, so each is tested once: after 40 seen ones, a list
    // of 42 needs two more tests.
    for (; seen_ < Classes().size(); ++seen_) {
        if (IsA(Classes()[seen_]->type, wanted_)) fitting_.push_back(Classes()[seen_]);
    }
    return fitting_;
}

Component* ActiveQuery::First() {
    Component* first = nullptr;
    for (ComponentClass* type : Fitting()) {
        if (type->active.empty()) continue;
        // Each list is sorted by id, so comparing the front ones is enough.
        Component* oldest = type->active.front();
        if (!first || oldest->Id() < first->Id()) first = oldest;
    }
    return first;
}

std::vector<Component*> ActiveQuery::All() {
    std::vector<Component*> all;
    for (ComponentClass* type : Fitting()) {
        all.insert(all.end(), type->active.begin(), type->active.end());
    }
    // The lists were joined class by class: 3 and 9 from one and 5 from another become 3, 5, 9.
    std::ranges::sort(all, {}, &Component::Id);
    return all;
}

}  // namespace engine::detail
