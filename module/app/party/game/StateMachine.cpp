/*
 * Moves a game from phase to phase, one switch at a time. A request made while a switch runs is
 * only noted in `next_`; the outermost Switch follows it when the running one is through, and the
 * last request wins.
 */
#include "module/app/party/game/StateMachine.h"

#include <stdexcept>

#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Lock.h"

namespace QuveloParty {

using VezeZurozu::Net::Debug;

namespace {

void Call(const Phase::StateFunc& call) {
    if (call) call();
}

}  // namespace

void Phases::Add(int64_t id, Phase phase) {
    if (phases_.try_emplace(id, std::move(phase)).second) return;
    throw std::logic_error("there is a phase " + names_.Name(id) + " already");
}

void Phases::SwitchTo(int64_t to) {
    if (!phases_.contains(to)) throw std::out_of_range("there is no phase " + names_.Name(to));
    Switch(to);
}

void Phases::Shutdown() { Switch(std::nullopt); }

void Phases::Switch(std::optional<int64_t> to) {
    // The outer optional says whether there is a request; the inner one is empty for a shutdown.
    next_ = to;
    if (isSwitching_) return;
    VezeZurozu::Net::Scope switching([this] { isSwitching_ = true; },
                                     [this] { isSwitching_ = false; });
    while (next_) Follow(*std::exchange(next_, std::nullopt));
}

void Phases::Follow(std::optional<int64_t> next) {
    if (next) {
        std::string former = current_ ? names_.Name(*current_) : "[*]";
        Debug::Log(former + " -> " + names_.Name(*next));
    }
    play_.Stop();
    if (current_) Call(phases_.at(*current_).Leave);
    if (next) Call(phases_.at(*next).Enter);
    // Until here Current() still names the former phase, even within `Enter`.
    current_ = next;
    // If `Enter` asked for another phase, this one's `Play` never begins.
    if (!current_ || next_) return;
    const Phase& phase = phases_.at(*current_);
    if (phase.Play) play_ = game_.Start(phase.Play());
}

void Phases::Update() const {
    if (current_) Call(phases_.at(*current_).Update);
}

}  // namespace QuveloParty
