#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

namespace engine::detail {

struct SceneRecord {
    uint32_t id;
    std::string name;
    std::vector<SceneObject*> roots;
    bool loaded = true;
};

/// The lives of all scene objects and components: which hooks run when, and who is freed when. The
/// frame loop calls the steps; everything else is for this folder.
class Life {
public:
    // --- Steps of the frame

    /// Until none is left.
    static void RunStarts();
    static void RunFixedStep();
    static void RunFrame();
    static void RunLateFrame();
    static void TellPause(bool paused);
    static void TellQuit();
    /// Destroys what is due until nothing is left, then frees memory.
    static void EndFrame();
    /// The World's end: last `OnDisable` and `OnDestroy` everywhere; what is made meanwhile gets no hooks.
    static void EndAll();

    // --- Scenes

    static SceneRecord& NewScene(std::string name);
    static SceneRecord* FindScene(uint32_t id);
    static std::vector<uint32_t> SceneIds();
    /// Made when there is none.
    static uint32_t ActiveScene();
    /// Holds what outlives its scene; never ends before the World.
    static uint32_t SurvivorsScene();
    /// Holds what templates are copied from; nothing in it is ever active.
    static uint32_t ShelfScene();
    static void SetActiveScene(uint32_t id);
    /// The children or roots that the object stands among.
    static std::vector<SceneObject*>& Siblings(const SceneObject& object);
    /// Ends all its objects.
    static void EndScene(uint32_t id);
    /// Holds back the hooks of everything made until the returned guard ends; they then run for the
    /// whole tree at once, every `OnCreate` before the first `OnEnable`.
    class Together {
    public:
        Together();
        ~Together();
        Together(const Together&) = delete;
    };

    // --- Objects

    static SceneObject& MakeOnShelf(std::string name, SceneObject* parent);
    /// Without hooks, until `Refresh`.
    static Component& AddBare(SceneObject& object, ComponentClass& type);
    /// The same by a class's name; null when no component is called so.
    static Component* AddBare(SceneObject& object, std::string_view type);
    static SceneObject& Copy(const SceneObject& original, SceneObject* parent, uint32_t scene);

    static void Place(SceneObject& object);
    static void Unplace(SceneObject& object);
    /// Brings the hooks of the whole tree in line with what is active now.
    static void Refresh(SceneObject& top);
    static void Refresh(Component& component);
    static void End(SceneObject& object);
    static void End(Component& component);
    static void Free(Asset& asset);
    static void EndLater(const Tracked& thing, double seconds);

private:
    static Component& Attach(SceneObject& object, Component& component);
    static SceneObject& CopyObjects(const SceneObject& original, SceneObject* parent,
                                    uint32_t scene, std::unordered_map<uint32_t, Tracked*>& copies);
    static bool MayBeInScene(const SceneObject& object);
    static bool Create(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);
    static void SetInScene(SceneObject& object, bool inScene, std::vector<Ref<Component>>& touched);
    static void ListInClass(Component& component, bool active);
    /// Runs the hooks that the components' states ask for, each kind for all before the next.
    static void Settle(const std::vector<Ref<Component>>& touched);
    static void EndThing(Tracked* thing);
    /// As far as a frame has time for it, which began to end then.
    static void FreeGraves(double begin);
    static void Bury(SceneObject& object);
    static void Bury(Component& component);
    template <typename Call>
    static bool Guard(Component& component, const char* hook, Call call);
    template <typename Call>
    static void RunHook(HookMask hook, const char* name, Call call);
};

}  // namespace engine::detail
