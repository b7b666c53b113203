#pragma once

#include <optional>

#include "module/app/world/script/ActionSystemCommon.h"

namespace QuveloWorld {

/// Something that scripts of maps go by: it tells what is true now, and when to ask again.
class ConditionBase : public BoolVariable {
public:
    const bool& value() override;

protected:
    /// None while it can't be told: the last answer stands.
    virtual std::optional<bool> Ask() = 0;
    /// Listen in that name, and call `Refresh`.
    virtual void Watch(const engine::Tracked& /*watch*/) {}
    void Refresh();
    void Follow(const engine::Tracked& watch) final;

private:
    /// Apart from the value that listeners were told, else a reader would keep them from hearing the next.
    bool now_ = false;
};

}  // namespace QuveloWorld
