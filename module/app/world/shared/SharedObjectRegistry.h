#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// How something is that the whole room shares.
struct SharedState {
    std::string state;
    /// Who made it so.
    std::string sender;
    /// By the server's clock, in seconds: then it takes its next state. 0: it stays.
    double until = 0;
    /// It was so before the handler listened: no news, no announcement, no animation.
    bool isOld = false;
    /// The room knows nothing of it any more: it is as it was placed.
    bool isForgotten = false;
};

/// What the whole room shares: switches, doors, values. Ask the room with `SetSharedObjectEvent::Send`, and change only
/// when it tells everybody.
class SharedObjectRegistry : public WorldFeature {
public:
    using Handler = std::function<void(const SharedState&)>;

    /// "WorldSwitchObjectArea:/Map/Lamp/Switch".
    static std::string CreateId(std::string_view type, std::string_view id);
    /// Until it takes its next state; 0 for one that stays.
    static float SecondsLeft(const SharedState& state);
    /// Hears the present state in this call if there is one, then each change. One for each object; ends with its owner.
    void SetHandler(const engine::Tracked& owner, const std::string& objectId, Handler handler);

    void Init() override;

private:
    struct Entry {
        SharedState now;
        bool isKnown = false;
        engine::Ref<const engine::Tracked> owner;
        Handler handler;
    };
    void Take(const qwcommonpb::SharedObject& object, const std::string& sender, bool isOld);
    /// The room has told of itself, also after a broken connection: whoever has been there longer knows nothing that
    /// newcomers aren't told.
    void TakeAll(const qwcommonpb::RoomInfo& room);
    void Forget(Entry& entry);

    std::map<std::string, Entry, std::less<>> objects_;
};

}  // namespace QuveloWorld
