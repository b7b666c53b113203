/*
 * Orders the saves of the user's look by number: each new LookSave takes the next one, and a kept
 * number outdates those below it. Turn waits up to 20 seconds for another save that is being sent,
 * then says whether this one is still needed. The constructor, Turn, Wear and Keep first call
 * Look, which notices a look that was changed elsewhere.
 */
#include "module/app/avatar/LookSave.h"

#include <algorithm>
#include <string>

#include "engine/base/OfUser.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

using Quvelo::QuveloMetadata;

namespace {

struct Looks {
    int begun = 0;
    int kept = 0;
    std::string known;
    std::weak_ptr<const bool> turn;
    std::weak_ptr<const QuveloMetadata> worn;
};
engine::OfUser<Looks> looks;

/// Without what the service writes beside it.
std::string Described(const QuveloMetadata& look) {
    QuveloMetadata worn = look.Clone();
    worn.characterId = worn.Name = "";
    worn.timestamp = 0;
    worn.DeformationIsDirty = false;
    return worn.ToJSON();
}

/// The shell changes what the user wears, too: that is newer than all that has begun.
void Look() {
    const auto& worn = QuveloUserInfo::Instance().character;
    std::string now = worn ? Described(*worn) : "";
    // If saves 1 to 3 have begun when the look changes, kept becomes 3 and Turn gives false for
    // all three.
    if (std::exchange(looks->known, now) != now) looks->kept = looks->begun;
}

}  // namespace

LookSave::LookSave() {
    Look();
    number_ = ++looks->begun;
}

engine::RoutineOf<bool> LookSave::Turn() {
    // What is silent for longer hardly comes.
    constexpr double patience = 20;
    if (!turn_) {
        co_await engine::While([until = engine::Time::Real() + patience] {
            return !looks->turn.expired() && engine::Time::Real() < until;
        });
        turn_ = std::make_shared<const bool>();
        // Shared weakly, so the turn ends with Pause or with the last copy of the save.
        looks->turn = turn_;
    }
    Look();
    co_return looks->kept < number_;
}

void LookSave::Wear(const QuveloMetadata& look) {
    Look();
    if (number_ < looks->begun || looks->kept >= number_) return;
    worn_ = std::make_shared<const QuveloMetadata>(look.Clone());
    looks->worn = worn_;
}

std::optional<QuveloMetadata> LookSave::Worn() {
    if (auto worn = looks->worn.lock()) return worn->Clone();
    const auto& kept = QuveloUserInfo::Instance().character;
    return kept ? std::optional(kept->Clone()) : std::nullopt;
}

bool LookSave::Keep(QuveloMetadata look) const {
    Look();
    if (looks->kept > number_) return false;
    looks->kept = number_;
    // Noted here, else the next Look would take this change for the shell's.
    looks->known = Described(look);
    QuveloUserInfo::Instance().character = std::move(look);
    return true;
}
