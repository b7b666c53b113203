/*
 * Takes an area out of reach while its content is looked up, then either stores the content and
 * frees the area or switches its whole object off.
 */
#include "module/app/world/area/SoldContent.h"

#include "module/QUVELO.Common/base/Debug.h"

namespace QuveloWorld {

void OfferContent(WorldObjectArea& area, const std::string& id, std::optional<QuveloContent>& sold,
                  std::function<void()> offered) {
    area.SetFree(false);
    QuveloContentsExtention::FindContentAsync(id).Then(
        area, [&area, &sold, id,
               offered = std::move(offered)](const engine::Result<QuveloContent>& content) {
            if (content) {
                // Filled before SetFree, whose Update may call the area's OnActive and refresh its
                // icon right away.
                sold = *content;
                area.SetFree(true);
                if (offered) offered();
            } else {
                VezeZurozu::Net::Debug::LogError("Content is null " + id);
                area.Object().SetActive(false);
            }
        });
}

}  // namespace QuveloWorld
