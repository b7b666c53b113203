/*
 * Keeps at most one routine for each owner, so that one action can serve several scripts at once.
 * Finished routines stay in running_ until the next Start sweeps them out, which is why IsRunning
 * asks each whether it is done.
 */
#include "module/app/world/script/ActionBase.h"

#include <algorithm>

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::ActionBase, "QuveloWorld.ActionBase")

namespace QuveloWorld {

void ActionBase::Reset() {
    ActionVariable::Reset();
    // The map is emptied before the first stop, so whatever a stop sets off can't disturb the
    // loop.
    for (auto& [owner, routine] : std::exchange(running_, {})) routine.Stop();
}

void ActionBase::Start(const ActionRun& run, engine::Routine routine) {
    std::erase_if(running_, [](const auto& each) { return each.second.Done(); });
    Stop(run.owner);
    // It may end this action's script, and be begun anew by what it does.
    running_[run.owner] = engine::Dispatcher::Start(std::move(routine), *this);
}

bool ActionBase::IsRunning() const {
    return std::ranges::any_of(running_, [](const auto& each) { return !each.second.Done(); });
}

void ActionBase::Stop(const engine::Ref<engine::SceneObject>& owner) {
    auto running = running_.find(owner);
    if (running == running_.end()) return;
    auto routine = running->second;
    // Erased before the stop, with the handle copied, so the iterator isn't needed once other code
    // may run.
    running_.erase(running);
    routine.Stop();
}

}  // namespace QuveloWorld
