#pragma once

#include "module/QUVELO.Common/content/ObjectPool.h"

namespace MiniGame {

/// Lends the game's things and effects, by their path in `MsResourceMgr`: `PoolSlot coin{pool}`. Ends with its scene.
class MiniGameObjectPoolManager : public ObjectPoolBase {
public:
    struct PoolItem {
        std::string Path;
        int32_t Count = 0;
    };
    /// Made ahead.
    std::vector<PoolItem> PoolItems;

    /// The scene's; made when it has none.
    static MiniGameObjectPoolManager& Instance();

    void OnCreate() override;
    void OnStart() override;

protected:
    engine::Answer<engine::Ref<engine::SceneObject>> Make(const std::string& key) override;
};

}  // namespace MiniGame
