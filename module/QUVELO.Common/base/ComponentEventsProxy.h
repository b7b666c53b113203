#pragma once

#include "engine/base/Event.h"
#include "module/QUVELO.Common/base/Singleton.h"

namespace VezeZurozu::Net {

/// Relays the frame and the application's pause and quit to plain code.
class ComponentEventsProxy : public SingletonComponent<ComponentEventsProxy> {
public:
    engine::Event<bool> onApplicationPause;
    engine::Event<> onApplicationQuit;
    engine::Event<> onUpdate;

    void Quit() { onApplicationQuit.Raise(); }

    void OnFrame() override { onUpdate.Raise(); }
    void OnPause(bool paused) override { onApplicationPause.Raise(paused); }
    void OnQuit() override { Quit(); }
};

}  // namespace VezeZurozu::Net
