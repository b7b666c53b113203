/*
 * Answers with what Ask last told, kept in now_ while it has none; Follow takes that in silently
 * before Watch begins to listen.
 */
#include "module/app/world/script/ConditionBase.h"

#include "engine/base/Record.h"

ENGINE_RECORD(QuveloWorld::ConditionBase)

namespace QuveloWorld {

const bool& ConditionBase::value() {
    now_ = Ask().value_or(now_);
    return now_;
}

void ConditionBase::Refresh() { SetValue(value()); }

void ConditionBase::Follow(const engine::Tracked& watch) {
    SetSilently(value());
    Watch(watch);
}

}  // namespace QuveloWorld
