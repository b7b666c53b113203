#pragma once

#include <string>

#include "engine/scene/DataAsset.h"

namespace Quvelo {

/// Which build draws here. Whoever builds a host puts "QuveloRendererVersion" into its content.
class QuveloRendererVersion : public engine::DataAsset {
public:
    int64_t buildDate = 0;
    std::string sdk = "unknown";
    std::string renderer = "unknown";

    /// That of the content, or an unknown one.
    static engine::Shared<QuveloRendererVersion> Instance();
    std::string ToString() const;
};

}  // namespace Quvelo
