/*
 * Finds the address of a detail picture from a key in the master data, and shows that picture in a
 * popup of its own. AddressOf gives "" for whatever it can't find, and Show does nothing with an
 * empty address, so the two can be chained without a check.
 */
#include "module/app/world/outfit/WorldMannequinContentDetail.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/master-data/WorldContents.h"

ENGINE_COMPONENT(QuveloWorld::WorldMannequinContentDetail,
                 "QuveloWorld.WorldMannequinContentDetail", detail)

namespace QuveloWorld {

using engine::Text;
using VezeZurozu::Net::WorldContents;

std::string WorldMannequinContentDetail::AddressOf(const std::string& key) {
    size_t comma = key.find(',');
    auto setting = WorldContents::FindSetting(Text::Trim(key.substr(0, comma)));
    auto told =
        comma == key.npos ? std::nullopt : Text::Read<int32_t>(Text::Trim(key.substr(comma + 1)));
    // A missing, unreadable or non-positive number means index 0. One past the last picture gives
    // "".
    size_t index = told && *told > 0 ? size_t(*told) : 0;
    bool isKnown = setting && index < setting->imageUrls().size();
    return isKnown ? setting->imageUrls()[index] : "";
}

void WorldMannequinContentDetail::Show(const std::string& imageUrl) {
    if (imageUrl.empty() || FindActive<WorldMannequinContentDetail>()) return;
    auto* popup = Create<WorldMannequinContentDetail>();
    if (!popup) return;
    popup->Open();
    // The popup is open before its picture has come. If none comes, the layout keeps its height.
    TextureDownloaderExtensions::SetTextureFromUrl(*popup->detail, imageUrl)
        .Then(*popup, [popup](const auto& texture) {
            if (!texture || !*texture) return;
            // As wide as the list that it stands in.
            float width = engine::UiRect::Of(popup->detail->Object()).Width();
            // Keeps the picture's proportions: at a width of 300, a texture of 600 by 1200 gets a
            // height of 600.
            popup->detail->Object().template Get<engine::LayoutElement>()->preferred.y =
                width * float((*texture)->Height()) / float((*texture)->Width());
        });
}

}  // namespace QuveloWorld
