#include "module/QUVELO/description/QuveloCustomMetadataProvider.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO/wardrobe/Foreign.h"

using Quvelo::QuveloCustomMetadataProvider;

ENGINE_RECORD(QuveloCustomMetadataProvider::CustomProperty, flag, active, asset, assetId, color)
ENGINE_COMPONENT(QuveloCustomMetadataProvider, "Quvelo.QuveloCustomMetadataProvider", allProperties,
                 isBeta, betaHost, Hashcode, DefaultMetadata, Deformations)

namespace Quvelo {

std::string QuveloCustomMetadataProvider::CustomProperty::AssetValue() const {
    if (!asset) return "";
    if (auto* content = dynamic_cast<IQuveloContent*>(asset.Get())) return content->Path();
    std::string key = engine::EnumName(flag) + asset->name;
    QuveloAssetCache::Set(key, asset);
    return "$" + key;
}

void QuveloCustomMetadataProvider::CustomProperty::ApplyTo(QuveloMetadata& description) const {
    if (!active) return;
    if (asset) {
        description.Set(flag, AssetValue());
    } else if (auto content = QuveloMetadata::FindContent(assetId)) {
        description.SetContent(*content);
    }
}

QuveloCustomMetadataProvider::Loading QuveloCustomMetadataProvider::LoadFromHash(std::string hash,
                                                                                 std::string host) {
    auto request = host.empty() ? QuveloService::GetMetadataFromHash(hash)
                                : QuveloService::GetMetadataFromHash(host, hash, true);
    co_await request;
    co_return ReadAnswer(request.Json());
}

std::optional<QuveloMetadata> QuveloCustomMetadataProvider::ReadAnswer(const engine::Json& answer) {
    const engine::Json& character = answer["character"];
    if (character.IsObject()) return Foreign::Avatar(character.Write());
    // The answer itself may hold what is nobody's business.
    engine::Log::Warning("the service has no character for a hash code");
    return std::nullopt;
}

QuveloCustomMetadataProvider::Loading QuveloCustomMetadataProvider::LoadMetadata() const {
    engine::Shared<const QuveloCustomMetadataProvider> self(this);
    std::optional<QuveloMetadata> description;
    if (Hashcode.empty()) {
        description = QuveloMetadata::Parse(DefaultMetadata);
    } else {
        description = co_await LoadFromHash(Hashcode, isBeta ? betaHost : "");
    }
    if (!description) co_return std::nullopt;
    if (!self->Deformations.empty()) {
        description->SetDeformations(QuveloMetadata::DeformationItem::Parse(self->Deformations));
    }
    for (const CustomProperty& property : self->allProperties) property.ApplyTo(*description);
    co_return description;
}

}  // namespace Quvelo
