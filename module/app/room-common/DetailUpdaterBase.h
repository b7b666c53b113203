#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "engine/scene/Template.h"
#include "module/app/room-common/IAvatarCreator.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"

namespace VezeZurozu::Net {

/// Who gets how much of an avatar. A settings asset of the scene.
class DetailUpdaterBase : public engine::DataAsset {
public:
    /// What a player's object is made of.
    engine::Shared<engine::Template> localPlayerContainer;
    engine::Shared<engine::Template> remotePlayerContainer;

    struct Player {
        std::string account;
        Quvelo::QuveloMetadata metadata;
        engine::Vector3 position;
        /// Degrees.
        engine::Vector3 rotation;
        /// Only of those who watch; who plays stands on a ground.
        engine::SceneObject* parent = nullptr;
    };
    /// Its listeners are bound; it has no avatar yet. Null without a template.
    engine::SceneObject* CreateContainer(const Player& player, StreamDispatcherBase* dispatcher);
    /// Ends the object too.
    void Unregister(const std::string& account);
    void Clear();

    /// The player's object, after every building.
    engine::Event<engine::SceneObject&> built;
    /// Builds what is missing, the user's own first, then the nearest, one after another.
    void Refresh(std::function<void()> onRefreshed = {});

private:
    struct Entry {
        std::string account;
        engine::Ref<engine::SceneObject> object;
        bool isBuilt = false;
    };
    Entry* Next();
    void BuildNext();

    std::vector<Entry> entries_;
    std::vector<std::function<void()>> onRefreshed_;
    bool isBuilding_ = false;
};

}  // namespace VezeZurozu::Net
