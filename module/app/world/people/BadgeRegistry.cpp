/*
 * Puts the application's own badge textures into the asset cache and paints an account's badge
 * into an image; without the registry asset nothing is cached and each badge is treated as a
 * picture of the web.
 */
#include "module/app/world/people/BadgeRegistry.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloOfficialAccounts.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/room-common/Extensions.h"

ENGINE_RECORD(QuveloWorld::BadgeRegistry::BadgeInfo, key, texture)
ENGINE_COMPONENT(QuveloWorld::BadgeRegistry, "QuveloWorld.BadgeRegistry", badges)

namespace QuveloWorld {

void BadgeRegistry::Load() {
    const BadgeRegistry* registry = instance();
    if (!registry) return;
    for (const BadgeInfo& badge : registry->badges) {
        if (!QuveloAssetCache::Contains(badge.key)) QuveloAssetCache::Set(badge.key, badge.texture);
    }
}

std::string BadgeRegistry::Of(const QuveloFollowUser& user) {
    auto account = user.OfficialAccountInfo();
    return account ? account->Badge() : std::string();
}

void BadgeRegistry::Show(engine::Graphic& image, const std::string& badge) {
    const BadgeRegistry* registry = instance();
    // An account's "$gold" matches the key "gold"; a bare "gold" doesn't, and goes the way of web
    // pictures.
    bool isOwn = registry && std::ranges::any_of(registry->badges, [&](const BadgeInfo& each) {
                     return badge == "$" + each.key;
                 });
    static const engine::Color accent = *engine::Color::Parse("#FF5F7E");
    // Set in both cases: an image that showed an own badge before would otherwise keep the accent
    // tint.
    image.color = isOwn ? accent : engine::Color(1, 1, 1, 1);
    if (!isOwn) return VezeZurozu::Net::Extensions::ShowPictureOf(image, badge);
    image.Object().SetActive(true);
    TextureDownloaderExtensions::SetTextureFromUrl(image, badge);
}

}  // namespace QuveloWorld
