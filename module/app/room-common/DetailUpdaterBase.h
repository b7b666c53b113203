#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/Template.h"
#include "module/app/room-common/IAvatarCreator.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"

namespace VezeZurozu::Net {

/// Who of a room gets how much of an avatar: the nearer to the user, the more. It makes the players' objects and ends
/// them. A settings asset of the scene.
class DetailUpdaterBase : public engine::DataAsset {
public:
    engine::Shared<engine::Template> localPlayerContainer;
    engine::Shared<engine::Template> remotePlayerContainer;
    /// How many there are of each level, the user's own included.
    int32_t highCount = 8;
    int32_t intermediateCount = 8;
    int32_t lowCount = 8;
    /// Seconds between two looks at who is near.
    float checkPeriod = 3;

    struct Player {
        std::string account;
        Quvelo::QuveloMetadata metadata;
        engine::Vector3 position;
        engine::Vector3 rotation;
        /// Only of those who watch; who plays stands on a ground.
        engine::SceneObject* parent = nullptr;
        /// In place of the usual one. Without an `IAvatarCreator` it only has a place.
        engine::Shared<engine::Template> container = nullptr;
    };
    /// Named with the account; its listeners are bound, there is no avatar yet. Null without a template. A former one
    /// ends.
    engine::SceneObject* CreateContainer(const Player& player, StreamDispatcherBase* dispatcher);
    /// Deletes the object too.
    void Unregister(const std::string& account);
    /// All, the user last.
    void Clear();

    /// The player's object, after every building of its avatar.
    engine::Event<engine::SceneObject&> built;
    /// Ranks everybody around the user and builds what changed, one avatar a frame, nearest first; by itself from then
    /// on. Calls back once, when all of it stands.
    void Refresh(std::function<void()> onRefreshed = {});
    /// `NONE` for an unknown one.
    DETAIL DetailOf(std::string_view account) const;

    std::optional<engine::Vector3> TryGetMyPosition() const;
    std::optional<engine::Vector3> TryGetTargetPosition(std::string_view account) const;
    /// Whether no player is nearer than that, who watches not counted.
    bool IsEmptyPosition(engine::Vector3 position, float distance,
                         std::string_view besides = {}) const;

private:
    struct Member {
        std::string account;
        engine::Ref<engine::SceneObject> object;
        /// Of the object; null for who has none.
        IAvatarCreator* creator = nullptr;
    };
    struct Round;

    const Member* Find(std::string_view account) const;
    engine::Routine Run();
    std::vector<std::pair<std::string, DETAIL>> Changed() const;
    void Build(const std::string& account, DETAIL level, const std::shared_ptr<Round>& round);
    static void Delete(const Member& member);

    /// In the order in which they came.
    std::vector<Member> members_;
    /// Who waits for the next round.
    std::vector<std::function<void()>> waiting_;
    bool isAsked_ = false;
    bool isRunning_ = false;
    /// Of what runs.
    engine::Scope scope_;
};

}  // namespace VezeZurozu::Net
