#include "module/app/room-common/PoolSlot.h"

#include <cctype>

#include "engine/world/World.h"
#include "module/QUVELO.Common/content/ObjectPool.h"
#include "module/app/popup/Popup.h"
#include "module/app/room-common/RoomFeature.h"

namespace VezeZurozu::Net {

using engine::SceneObject;

namespace {
/// The folders of what is lent have capitals ("Fishing/Line"), those of screens, players and scenes small letters. Of
/// these only the avatars' plain models are lent.
bool IsThing(std::string_view key, const SceneObject& original) {
    bool isOurs = key.contains('/') && std::isupper(uint8_t(key.front())) == 0;
    if ((isOurs && !key.starts_with("figures/")) || key.contains("..")) return false;
    return !original.GetBelow<RoomFeature>(true) && !original.GetBelow<Popup>(true);
}

const engine::AtStart install([] { CommonObjectPool::isThing() = IsThing; });
}  // namespace

/// Gives the object back in its end, unless somebody else has it by then: a pool may take back all that it lent.
struct PoolSlot::Loan {
    engine::Ref<ObjectPoolBase> pool;
    engine::Ref<ObjectData> object;
    int hitCount = 0;
    bool hasFailed = false;

    explicit Loan(ObjectPoolBase& lender) : pool(lender) {}
    Loan(const Loan&) = delete;
    Loan& operator=(const Loan&) = delete;
    ~Loan() {
        if (IsMine()) Return(pool, object->Object());
    }
    static void Return(const engine::Ref<ObjectPoolBase>& pool, SceneObject& object) {
        pool ? pool->ReturnObject(object) : engine::Destroy(object);
    }
    bool IsMine() const { return object && object->nHitCount == hitCount; }
};

PoolSlot::PoolSlot(ObjectPoolBase& pool) : pool_(pool) {}

void PoolSlot::Show(const std::string& key, SceneObject& parent,
                    std::function<void(SceneObject&)> arrived) {
    engine::Ref<ObjectPoolBase> pool = pool_.Id() ? pool_ : CommonObjectPool::instance();
    loan_ = std::make_shared<Loan>(*pool);
    auto take = [pool, waiting = std::weak_ptr(loan_), arrived = std::move(arrived)](
                    SceneObject* object, bool /*isNew*/) {
        auto loan = waiting.lock();
        if (loan) loan->hasFailed = !object;
        if (!object) return;
        if (!loan) return Loan::Return(pool, *object);
        loan->object = object->Get<ObjectData>();
        loan->hitCount = loan->object->nHitCount;
        if (arrived) arrived(*object);
    };
    pool->GetObject(key, take, &parent);
}

SceneObject* PoolSlot::Get() const {
    return loan_ && loan_->IsMine() ? &loan_->object->Object() : nullptr;
}

bool PoolSlot::IsComing() const { return loan_ && !loan_->object.Id() && !loan_->hasFailed; }

}  // namespace VezeZurozu::Net
