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

        void Add() const { Each(AddDependency); }
        void Remove() const { Each(RemoveDependency); }
        void Clear() const { Each(DependencyActivator::Clear); }
        /// A holder counts once.
        void Add(const engine::Tracked& key);
        void Remove(const engine::Tracked& key);

    private:
        void Each(void (*change)(engine::SceneObject&)) const;

        std::vector<engine::Ref<engine::SceneObject>> references_;
        std::set<engine::Ref<engine::Tracked>> keys_;
    };
    static Dependency CreateDependencyGroup(const std::vector<engine::SceneObject*>& objects) {
        return Dependency(objects);
    }
};
