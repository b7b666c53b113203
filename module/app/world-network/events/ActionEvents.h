#pragma once

#include <map>
#include <optional>
#include <string>
#include <utility>

#include "module/app/world-network/events/Channel.h"
#include "module/app/world-protocol/ActionEffect.h"

namespace VezeZurozu::Net::World {

struct ShortAction {
    /// "IDLE", say.
    std::string key;
    /// Seconds that it plays.
    float playTime = 0;
    /// When the server sent it.
    double sentTime = 0;
};
/// An account and what it does. Actions are sent with the movement, and so are effects, which go only to the
/// avatar that they hit.
class ActionEvent : public StreamEventHandler<const std::string&, const ShortAction&> {
public:
    void Close() override;

    /// Hears of the effects on that user's avatar, whoever sent them.
    engine::Event<const ActionEffect&>& EffectsOn(const std::string& target) {
        return effects_[target];
    }

    CHANNEL;

private:
    std::map<std::string, engine::Event<const ActionEffect&>> effects_;
};

/// Whom a player looks at, and how: sender, target, detail.
class LookAtEvent
    : public StreamEventHandler<const std::string&, const std::string&, qwpb::EnumLookDetail> {
public:
    void Open() override { last_.reset(); }
    void Close() override;

    /// "" looks at nobody. The same as the last time isn't sent again unless that failed.
    Sent<qwpb::ResLookAt> Send(const std::string& target, qwpb::EnumLookDetail detail);

    CHANNEL;

private:
    std::optional<std::pair<std::string, qwpb::EnumLookDetail>> last_;
};

}  // namespace VezeZurozu::Net::World
