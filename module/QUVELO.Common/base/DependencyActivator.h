#pragma once

#include <set>
#include <vector>

#include "engine/scene/SceneObject.h"

/// Keeps objects active as long as anybody needs them.
class DependencyActivator {
public:
    static void AddDependency(engine::SceneObject& object);
    static void RemoveDependency(engine::SceneObject& object);
    /// However many need it.
    static void Clear(engine::SceneObject& object);
    static void Dump();

    /// Objects that are needed together, once for the group itself and once for each holder.
    class Dependency {
    public:
        explicit Dependency(const std::vector<engine::SceneObject*>& objects);

        void Add();
        void Remove();
        /// Lets go of all that this group holds; what others need stays.
        void Clear();
        /// A holder counts once.
        void Add(engine::Ref<engine::Tracked> key);
        void Remove(engine::Ref<engine::Tracked> key);
        /// Whether anybody looks: a holder, or who made the group, until its first `Remove` or `Clear`.
        bool IsHeld() const { return isNew_ || holders_ > 0 || !keys_.empty(); }

    private:
        void Hold();
        void LetGo();
        void Each(void (*change)(engine::SceneObject&)) const;

        std::vector<engine::Ref<engine::SceneObject>> references_;
        std::set<engine::Ref<engine::Tracked>> keys_;
        /// Those without a key.
        int holders_ = 0;
        /// With the one for the group itself.
        int holds_ = 1;
        bool isNew_ = true;
    };
    static Dependency CreateDependencyGroup(const std::vector<engine::SceneObject*>& objects) {
        return Dependency(objects);
    }
};
