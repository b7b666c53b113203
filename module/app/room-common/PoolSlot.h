#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/scene/SceneObject.h"

class ObjectPoolBase;

namespace VezeZurozu::Net {

/// Holds one borrowed object: "the effect shown here". Another one, `Clear` and its own end give it back; what arrives
/// too late goes straight back.
class PoolSlot {
public:
    /// Borrows from the pool for all kinds of objects.
    PoolSlot() = default;
    explicit PoolSlot(ObjectPoolBase& pool);

    /// At the parent's place. `arrived` isn't called when the object can't be had.
    void Show(const std::string& key, engine::SceneObject& parent,
              std::function<void(engine::SceneObject&)> arrived = {});
    /// Null while it comes.
    engine::SceneObject* Get() const;
    /// Until it is there, or can't be had.
    bool IsComing() const;
    void Clear() { loan_.reset(); }

private:
    struct Loan;
    engine::Ref<ObjectPoolBase> pool_;
    std::shared_ptr<Loan> loan_;
};

}  // namespace VezeZurozu::Net
