/*
 * Compares the clock with two written dates and switches its object on or off accordingly.
 * OnCreate sets the first state and starts a repeated check, which ends itself once the period is
 * over.
 */
#include "module/QUVELO.GUI/widgets/PeriodicShow.h"

#include "engine/base/Date.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"

using engine::Date;

ENGINE_COMPONENT(PeriodicShow, "PeriodicShow", from, to, isLocalTime, checkInterval)

int PeriodicShow::State() const {
    Date now = isLocalTime ? Date::Now() : Date::UtcNow();
    std::optional<Date> begins = Date::Read(from);
    std::optional<Date> ends = Date::Read(to);
    // Both limits belong to the period: from 18:00 to 20:00, 17:59 gives -1, 20:00 sharp still 0,
    // and a moment later 1. A date that can't be read leaves its side open.
    if (begins && now.Ticks() < begins->Ticks()) return -1;
    return ends && now.Ticks() > ends->Ticks() ? 1 : 0;
}

void PeriodicShow::OnCreate() {
    for (const std::string& date : {from, to}) {
        if (!Date::Read(date)) engine::Log::Error(Object().Path() + " has no date in " + date);
    }
    int state = State();
    Object().SetActive(state == 0);
    // Once the end has passed the object stays hidden, so no check is started.
    if (state == 1) return;
    checks_ = engine::Every(*this, double(checkInterval), [this](float) { Check(); }, 1);
}

void PeriodicShow::Check() {
    int state = State();
    if (state == 1) checks_.End();
    // Switches only on a real change, so an object already in the right state isn't set again.
    if (Object().Active() != (state == 0)) Object().SetActive(state == 0);
}
