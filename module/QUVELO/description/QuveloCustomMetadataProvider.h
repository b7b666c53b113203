#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

/// A settings asset with an avatar's description, for tools and test scenes.
class QuveloCustomMetadataProvider : public engine::DataAsset {
public:
    struct CustomProperty {
        QuveloPropertyFlag flag = QuveloPropertyFlag::None;
        bool active = false;
        /// A thing of the catalogue, or anything that can be worn in that place.
        engine::Shared<engine::Asset> asset;
        /// Of the catalogue, in place of an asset.
        std::string assetId;
        engine::Color color{1, 1, 1, 1};

        void ApplyTo(QuveloMetadata& description) const;
        /// What a description writes for the asset, which is kept in memory for it; "" without one.
        std::string AssetValue() const;
    };
    std::vector<CustomProperty> allProperties;
    /// Asks the host below in place of the service.
    bool isBeta = false;
    std::string betaHost;
    /// Of a user, whose avatar it takes.
    std::string Hashcode;
    /// JSON texts; the first one is for providers without a hash code.
    std::string DefaultMetadata;
    std::string Deformations;

    /// None when the description can't be had.
    using Loading = engine::RoutineOf<std::optional<QuveloMetadata>>;
    Loading LoadMetadata() const;
    static Loading LoadFromHash(std::string hash, std::string host = {});
    /// Of the service, to a hash code.
    static std::optional<QuveloMetadata> ReadAnswer(const engine::Json& answer);
};

}  // namespace Quvelo
