#include "module/app/avatar/LookSave.h"

#include <algorithm>
#include <string>

#include "engine/base/OfUser.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

namespace {

struct Looks {
    int begun = 0;
    int kept = 0;
    std::string known;
    std::weak_ptr<const bool> turn;
};
engine::OfUser<Looks> looks;

/// The shell changes what the user wears, too: that is newer than all that has begun.
void Look() {
    const auto& worn = QuveloUserInfo::Instance().character;
    std::string now = worn ? worn->ToJSON() : "";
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
        looks->turn = turn_;
    }
    Look();
    co_return looks->kept < number_;
}

void LookSave::Keep(Quvelo::QuveloMetadata look) const {
    Look();
    if (looks->kept > number_) return;
    looks->kept = number_;
    looks->known = look.ToJSON();
    QuveloUserInfo::Instance().character = std::move(look);
}
