#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "engine/scene/SceneObject.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace VezeZurozu::Net {

/// How much of an avatar is built.
enum class DETAIL : int32_t { HIGH, INTERMEDIATE, LOW, NONE };

/// Somebody whose avatar can be built: a component of the player's object, which is named with the account.
class IAvatarCreator {
public:
    /// The avatar's object; null for none.
    using Complete = std::function<void(engine::SceneObject* model)>;

    virtual ~IAvatarCreator() = default;
    virtual void Inject(const Quvelo::QuveloMetadata& description) = 0;
    /// As it is, or will be once all wishes are carried out. None before the first one.
    virtual std::optional<DETAIL> detail() const = 0;
    /// Answers once. A newer wish is carried out after the running one.
    virtual void Create(Complete complete, DETAIL newDetail) = 0;
    /// Ends the player's object, without what was only lent to it.
    virtual void Delete() = 0;
};

}  // namespace VezeZurozu::Net
