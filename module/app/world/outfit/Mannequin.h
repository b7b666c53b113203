#pragma once

#include <optional>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace QuveloWorld {

/// An avatar of the pool that stands still, with closed eyes and a face like all others'. It goes back as it came.
class Mannequin : public engine::Component {
public:
    /// In those clothes, over its own.
    void Show(Quvelo::QuveloMetadata description, const std::vector<QuveloContent>& clothes,
              const std::optional<engine::HumanPose>& pose);
    void OnDestroy() override;

private:
    engine::Routine Dress(std::optional<engine::HumanPose> pose);

    engine::Ref<Quvelo::QuveloContext> avatar_;
};

}  // namespace QuveloWorld
