#pragma once

#include <optional>

#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/context/QuveloContextCombiner.h"

namespace Quvelo {

/// An avatar that is shown as a single figure, and in less detail from afar: for places with many of them.
class QuveloBakedContext : public QuveloContext {
public:
    void OnDestroy() override;

protected:
    void OnBeginContextUpdate() override;
    void OnEndContextUpdate() override;
    void OnPosed() override;

private:
    std::optional<QuveloContextCombiner> combiner_;
};

}  // namespace Quvelo
