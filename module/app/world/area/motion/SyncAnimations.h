#pragma once

#include <optional>

#include "engine/animation/ClipPlayer.h"

namespace QuveloWorld {

/// Shows the first clip of the player beside it at a moment that every device of the room works out alike, and raises
/// the clip's events as that passes them.
class SyncedAnimation : public engine::Component {
public:
    void OnCreate() override;
    void OnFrame() override;

protected:
    /// None: it stays as it is.
    virtual std::optional<double> SecondsInClip(const engine::Clip& clip) const = 0;

private:
    void RaiseEvents(const engine::Clip& clip, double time);

    engine::Ref<engine::ClipPlayer> player_;
    std::optional<double> shown_;
    double heardUntil_ = 0;
    size_t nextEvent_ = 0;
};

/// Again and again since the room was made.
class NetworkSyncAnimation : public SyncedAnimation {
protected:
    std::optional<double> SecondsInClip(const engine::Clip& clip) const override;
};

/// Since a start that an activity has told, the same for all in the map. Until then it is at its beginning.
class TriggerSyncAnimation : public SyncedAnimation {
public:
    /// By the server's clock; none: there is none any more.
    static void SetTriggerTime(std::optional<double> start);

protected:
    std::optional<double> SecondsInClip(const engine::Clip& clip) const override;
};

}  // namespace QuveloWorld
