/*
 * Counts the needs for each scene object in one shared map, switching the object on with a need
 * and off when the last one goes. A group takes part through Each, which hands its live objects to
 * AddDependency or RemoveDependency. Its holds_ tells how often it is counted in, so that it gives
 * back no more than it took.
 */
#include "module/QUVELO.Common/base/DependencyActivator.h"

#include <algorithm>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Log.h"

using engine::SceneObject;

namespace {
engine::Global<std::map<engine::Ref<SceneObject>, int>> dependencies;
}

void DependencyActivator::AddDependency(SceneObject& object) {
    ++(*dependencies)[object];
    // Done at each need, not just the first, so an object switched off in the meantime comes back
    // on.
    object.SetActive(true);
}

void DependencyActivator::RemoveDependency(SceneObject& object) {
    auto found = dependencies->find(object);
    if (found == dependencies->end()) return;
    if (--found->second <= 0) Clear(object);
}

void DependencyActivator::Clear(SceneObject& object) {
    if (dependencies->erase(object) > 0) object.SetActive(false);
}

void DependencyActivator::Dump() {
    std::string lines;
    for (const auto& [object, count] : *dependencies) {
        lines += engine::Format("{0} : {1}\n", object ? object->name : "null", count);
    }
    engine::Log::Info(lines);
}

DependencyActivator::Dependency::Dependency(const std::vector<SceneObject*>& objects) {
    for (SceneObject* object : objects) {
        if (object) references_.emplace_back(*object);
    }
    Each(AddDependency);
}

void DependencyActivator::Dependency::Each(void (*change)(SceneObject&)) const {
    for (const auto& object : references_) {
        if (object) change(*object);
    }
}

void DependencyActivator::Dependency::Hold() {
    ++holds_;
    Each(AddDependency);
}
void DependencyActivator::Dependency::Add() {
    ++holders_;
    Hold();
}
void DependencyActivator::Dependency::Remove() {
    isNew_ = false;
    // The group's maker is counted in holds_ but not in holders_, hence the stop at 0: a new group
    // goes from holds_ 1 to 0 here while holders_ stays 0.
    holders_ = std::max(holders_ - 1, 0);
    LetGo();
}
void DependencyActivator::Dependency::LetGo() {
    // Without this a surplus Remove would take away needs that others added.
    if (holds_ == 0) return;
    --holds_;
    Each(RemoveDependency);
}
void DependencyActivator::Dependency::Clear() {
    keys_.clear();
    holders_ = 0;
    isNew_ = false;
    while (holds_ > 0) LetGo();
}

void DependencyActivator::Dependency::Add(engine::Ref<engine::Tracked> key) {
    if (keys_.insert(key).second) Hold();
}
void DependencyActivator::Dependency::Remove(engine::Ref<engine::Tracked> key) {
    if (keys_.erase(key) > 0) LetGo();
}
