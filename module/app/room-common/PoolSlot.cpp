#include "module/app/room-common/PoolSlot.h"

#include "module/QUVELO.Common/content/ObjectPool.h"

namespace VezeZurozu::Net {

using engine::SceneObject;

/// Gives the object back in its end, unless somebody else has it by then: a pool may take back all that it lent.
struct PoolSlot::Loan {
    engine::Ref<ObjectData> object;
    int hitCount = 0;
    bool hasFailed = false;

    Loan() = default;
    Loan(const Loan&) = delete;
    Loan& operator=(const Loan&) = delete;
    ~Loan() {
        if (IsMine()) ObjectPool::Return(&object->Object());
    }
    bool IsMine() const { return object && object->nHitCount == hitCount; }
};

void PoolSlot::Show(const std::string& key, SceneObject& parent,
                    std::function<void(SceneObject&)> arrived) {
    loan_ = std::make_shared<Loan>();
    auto take = [waiting = std::weak_ptr(loan_),
                 arrived = std::move(arrived)](SceneObject* object) {
        auto loan = waiting.lock();
        if (!loan) return ObjectPool::Return(object);
        loan->hasFailed = !object;
        if (!object) return;
        loan->object = object->Get<ObjectData>();
        loan->hitCount = loan->object->nHitCount;
        if (arrived) arrived(*object);
    };
    ObjectPool::Get(key, take, &parent);
}

SceneObject* PoolSlot::Get() const {
    return loan_ && loan_->IsMine() ? &loan_->object->Object() : nullptr;
}

bool PoolSlot::IsComing() const { return loan_ && !loan_->object.Id() && !loan_->hasFailed; }

}  // namespace VezeZurozu::Net
