/*
 * Supplies pooled objects made from the game's templates and fills the pool ahead. Instance finds
 * the manager in the scenes or creates a "Pool" object for it. OnStart borrows what PoolItems asks
 * for and gives it back, while Make builds new objects for the base class.
 */
#include "module/app/minigame/flow/MiniGameObjectPoolManager.h"

#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "module/app/minigame/flow/MsResourceMgr.h"

ENGINE_RECORD(MiniGame::MiniGameObjectPoolManager::PoolItem, Path, Count)
ENGINE_COMPONENT(MiniGame::MiniGameObjectPoolManager, "MiniGame.MiniGameObjectPoolManager",
                 PoolItems)

namespace MiniGame {

using engine::SceneObject;

MiniGameObjectPoolManager& MiniGameObjectPoolManager::Instance() {
    if (auto* present = engine::Scenes::First<MiniGameObjectPoolManager>()) return *present;
    return SceneObject::Create("Pool").Add<MiniGameObjectPoolManager>();
}

void MiniGameObjectPoolManager::OnCreate() {
    ObjectPoolBase::OnCreate();
    // A round needs the same things again and again.
    HARD_LIMIT = SOFT_LIMIT = 1000;
}

void MiniGameObjectPoolManager::OnStart() {
    std::vector<engine::Ref<SceneObject>> made;
    auto keep = [&made](SceneObject* object, bool) {
        if (object) made.emplace_back(object);
    };
    for (const PoolItem& item : PoolItems) {
        for (int i = 0; i < item.Count; ++i) GetObject(item.Path, keep);
    }
    // Returned only after the last one is taken. Given back at once, the same object could be lent
    // again, and a Count of 3 would leave one in the pool. A missing template adds nothing to the
    // list.
    for (const auto& object : made) ReturnObject(*object);
}

/// At once, so that things are there in the frame that needs them.
engine::Answer<engine::Ref<SceneObject>> MiniGameObjectPoolManager::Make(const std::string& key) {
    auto original = MsResourceMgr::Load<engine::Template>(key);
    if (!original) return engine::Result<engine::Ref<SceneObject>>(engine::Error{"missing"});
    return engine::Result<engine::Ref<SceneObject>>(Instantiate(*original));
}

}  // namespace MiniGame
