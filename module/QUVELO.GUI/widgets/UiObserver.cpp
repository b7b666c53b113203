/*
 * Passes a dark or light notice through one shared event; for a ground the flag is turned round,
 * but the colour stays.
 */
#include "module/QUVELO.GUI/widgets/UiObserver.h"

#include <utility>

#include "engine/base/Event.h"
#include "engine/base/Record.h"

ENGINE_RECORD(UiObserver, isBackground)

namespace {
engine::Global<engine::Event<bool>> notified;
}

void UiObserver::OnCreate() {
    notified->Add(
        *this, [this](bool isDark) { OnChangedUi(isDark != isBackground, isDark ? white : dark); });
}

void UiObserver::Notify(bool isDark) { notified->Raise(isDark); }
