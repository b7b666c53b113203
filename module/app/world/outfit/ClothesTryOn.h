#pragma once

#include <set>
#include <string>

#include "engine/scene/SceneObject.h"
#include "module/QUVELO/description/QuveloPropertyFlag.h"

namespace QuveloWorld {

/// Clothes on the user's avatar that nobody else sees. In the end it wears again what it did before.
class ClothesTryOn : public engine::Component {
public:
    /// "": what it had on there before.
    void Show(QuveloPropertyFlag category, const std::string& content);
    void OnDestroy() override;

private:
    std::set<QuveloPropertyFlag> changed_;
};

}  // namespace QuveloWorld
