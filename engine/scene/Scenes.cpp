/*
 * Holds requests to load and unload scenes until one point of the frame, carries them out there
 * and answers them later; it also finds objects by name. `Load` and `Unload` lead to a Change in
 * `loading->ready`, `SceneChanges::Apply` works that list off through `Begin` and `EndScene` and
 * leaves closures in `loading->answers`, and `SceneChanges::Answer` runs those, so it comes after
 * `Apply`. A Scene is just an id, and what is known of it is looked up in Life's records at each
 * call.
 */
#include "engine/scene/Scenes.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Life.h"
#include "engine/scene/Template.h"

namespace engine {

using detail::Life;

// A record may be there without being loaded, so finding it isn't enough; `Name` answers from such
// a record too.
bool Scene::Loaded() const {
    const detail::SceneRecord* record = Life::FindScene(id_);
    return record && record->loaded;
}

std::string Scene::Name() const {
    const detail::SceneRecord* record = Life::FindScene(id_);
    return record ? record->name : "";
}

std::vector<Ref<SceneObject>> Scene::Roots() const {
    const detail::SceneRecord* record = Life::FindScene(id_);
    if (!record) return {};
    return {record->roots.begin(), record->roots.end()};
}

// --- Loading ---------------------------------------------------------------------------------------

namespace {

// Loads and unloads share one queue and take effect in its order. `content` tells them apart: null
// means unload.
struct Change {
    std::string name;
    Scenes::Mode mode = Scenes::Mode::Single;
    Shared<Template> content;
    Promise<Scene> loaded;
    Scene unload;
    Promise<> unloaded;
};

struct Loading {
    std::vector<Change> ready;
    std::vector<std::function<void()>> answers;
    Event<const std::string&> unloaded;
    Event<Scene, Scene> activeChanged;
};
Global<Loading> loading;

/// The content's path of a scene; empty for an unknown one.
std::string PathOf(std::string_view name) {
    for (const std::string& path : Project::Now().scenes) {
        // Without a slash `rfind` gives npos, and npos + 1 is 0, so the whole path is compared. Of
        // two paths with the same last part the first is taken.
        std::string_view last = std::string_view(path).substr(path.rfind('/') + 1);
        if (Text::Equal(last, name, LetterCase::Any)) return path;
    }
    return {};
}

/// A listener that fails doesn't keep the scenes from changing.
template <typename... Args>
void Tell(const Event<Args...>& event, std::type_identity_t<Args>... values) {
    try {
        event.Raise(values...);
    } catch (...) {
        Log::Error("a listener to scenes failed: " + detail::Describe(std::current_exception()));
    }
}

void EndScene(Scene scene) {
    if (!scene.Loaded()) return;
    // Taken beforehand, so that the listeners' reference doesn't depend on the ended scene.
    std::string name = scene.Name();
    Life::EndScene(scene.Id());
    Tell(loading->unloaded, name);
}

void EndAllScenes() {
    for (Scene scene : Scenes::Loaded()) {
        if (scene.Id() != Life::SurvivorsScene()) EndScene(scene);
    }
}

/// The file's root stands for the scene itself; what is below it becomes the scene's roots.
Scene Begin(const std::string& name, const Template& content, Scenes::Mode mode) {
    Scene previous = Scenes::Active();
    // The old scenes end before the new one exists, and the new one is active before its objects
    // are refreshed, so what their hooks create without a parent lands in it.
    if (mode == Scenes::Mode::Single) EndAllScenes();
    Scene scene(Life::NewScene(name).id);
    if (mode == Scenes::Mode::Single) Life::SetActiveScene(scene.Id());
    {
        Life::Together together;
        SceneObject& copy = Life::Copy(content.Root(), nullptr, scene.Id());
        // `Children` gives a list of its own, which is needed as `SetParent` takes each root out
        // of the copy during the loop. The copy then ends without taking them along.
        for (const Ref<SceneObject>& root : copy.Children()) {
            root->SetParent(nullptr, Keep::Local);
            Life::Refresh(*root);
        }
        Life::End(copy);
    }
    if (mode == Scenes::Mode::Single) Tell(loading->activeChanged, previous, scene);
    return scene;
}

}  // namespace

bool Scenes::Exists(std::string_view name) { return !PathOf(name).empty(); }

Answer<Scene> Scenes::Load(std::string_view name, Mode mode) {
    std::string path = PathOf(name);
    if (path.empty())
        return Result<Scene>(Error{"there is no scene \"" + std::string(name) + "\""});
    Promise<Scene> loaded;
    Resources::LoadLater<Template>(path).Then(
        Always(), [path, mode, loaded](const Result<Shared<Template>>& read) {
            if (!read || !*read) return loaded.Give(Error{"the scene " + path + " can't be read"});
            std::string name = path.substr(path.rfind('/') + 1);
            // Queued when the reading is done: of two loads, the one read first takes effect
            // first, whichever was asked for first.
            loading->ready.push_back({name, mode, *read, loaded, {}, {}});
        });
    return loaded.Answer();
}

// Skips the reading and waits for `Apply` alone. `content` mustn't be null, or the Change would
// count as an unload.
Answer<Scene> Scenes::Load(Shared<Template> content, std::string name, Mode mode) {
    Promise<Scene> loaded;
    loading->ready.push_back({std::move(name), mode, std::move(content), loaded, {}, {}});
    return loaded.Answer();
}

Answer<> Scenes::Unload(Scene scene) {
    Promise<> unloaded;
    loading->ready.push_back({{}, {}, {}, {}, scene, unloaded});
    return unloaded.Answer();
}

Event<const std::string&>& Scenes::Unloaded() { return loading->unloaded; }
Event<Scene, Scene>& Scenes::ActiveChanged() { return loading->activeChanged; }

namespace detail {

// Goes past the queue, so there is no answer to wait for and failure comes as an exception.
void SceneChanges::LoadFirst() {
    if (Project::Now().scenes.empty()) throw std::runtime_error("the project has no scene");
    const std::string& path = Project::Now().scenes.front();
    auto content = Resources::Load<Template>(path);
    if (!content) throw std::runtime_error("there is no scene \"" + path + "\"");
    Begin(path.substr(path.rfind('/') + 1), *content, Scenes::Mode::Single);
}

void SceneChanges::Apply() {
    if (!loading) return;
    // The list is emptied before the work begins. Hooks may ask for more scenes meanwhile; those
    // wait for the next `Apply` instead of changing the list under the loop.
    for (const Change& change : std::exchange(loading->ready, {})) {
        if (change.content) {
            Scene scene = Begin(change.name, *change.content, change.mode);
            loading->answers.push_back([loaded = change.loaded, scene] { loaded.Give(scene); });
        } else {
            EndScene(change.unload);
            loading->answers.push_back([unloaded = change.unloaded] { unloaded.Give(Nothing()); });
        }
    }
}

void SceneChanges::Answer() {
    if (!loading) return;
    for (const auto& answer : std::exchange(loading->answers, {})) answer();
}

}  // namespace detail

Scene Scenes::Active() { return Scene(Life::ActiveScene()); }

std::vector<Scene> Scenes::Loaded() {
    std::vector<Scene> loaded;
    for (uint32_t id : Life::SceneIds()) loaded.push_back(Scene(id));
    return loaded;
}

void Scenes::SetActive(Scene scene) {
    Scene previous = Active();
    if (!scene.Loaded() || scene == previous) return;
    Life::SetActiveScene(scene.Id());
    loading->activeChanged.Raise(previous, scene);
}

namespace {

// Parents come before their children. A hidden object ends the search of its branch, since nothing
// below it is in the scene either.
SceneObject* FindBelow(SceneObject& object, std::string_view name) {
    if (!object.InScene()) return nullptr;
    if (object.name == name) return &object;
    for (size_t i = 0; i < object.ChildCount(); ++i) {
        if (SceneObject* found = FindBelow(object.Child(i), name)) return found;
    }
    return nullptr;
}

// For "A/B/C" the root must be called A, and `Child` looks for "B/C" from there. `Child` also
// finds hidden objects, hence the test at the end.
SceneObject* FindPath(SceneObject& root, std::string_view path) {
    size_t slash = path.find('/');
    if (root.name != path.substr(0, slash)) return nullptr;
    SceneObject* found = slash == path.npos ? &root : root.Child(path.substr(slash + 1));
    return found && found->InScene() ? found : nullptr;
}

}  // namespace

SceneObject* Scenes::Find(std::string_view nameOrPath) {
    bool fromRoots = nameOrPath.starts_with('/');
    for (Scene scene : Loaded()) {
        for (const Ref<SceneObject>& root : scene.Roots()) {
            SceneObject* found =
                fromRoots ? FindPath(*root, nameOrPath.substr(1)) : FindBelow(*root, nameOrPath);
            if (found) return found;
        }
    }
    return nullptr;
}

}  // namespace engine
