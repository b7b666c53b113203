#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"

namespace VezeZurozu::Net {

/// Measures how long the user speaks, to the room and in private, and reports it at its end.
class VoiceDurationCalculator : public engine::Component {
public:
    /// Name of the report.
    std::string area;
    /// Where worlds are entered; none in a party.
    engine::Shared<StreamDispatcherBase> worldDispatcher;
    engine::Shared<BoolVariable> localPlayerSpeaking;
    engine::Shared<BoolVariable> isPrivateChat;

    void SendDuration();

    void OnCreate() override;
    void OnPause(bool paused) override;
    void OnQuit() override { SendDuration(); }
    void OnDestroy() override { SendDuration(); }

private:
    enum Mode : uint8_t { Normal, Private };
    Mode Now() const { return isPrivateChat && isPrivateChat->value() ? Private : Normal; }
    void OnSpeaking(bool speaks);
    /// Adds what was spoken since the last time, and goes on measuring while the user speaks.
    void Book(Mode mode);

    /// That the user came from.
    std::string region_ = "eng";
    std::string mapType_;
    std::string mapCode_;
    /// None while nobody speaks or the application pauses.
    std::optional<double> startTime_;
    /// Seconds.
    double spoken_ = 0;
    double total_[2] = {};
};

}  // namespace VezeZurozu::Net
