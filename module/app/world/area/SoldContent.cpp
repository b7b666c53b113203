#include "module/app/world/area/SoldContent.h"

#include "module/QUVELO.Common/base/Debug.h"

namespace QuveloWorld {

void OfferContent(WorldObjectArea& area, const std::string& id,
                  std::function<void(const QuveloContent&)> found) {
    area.SetFree(false);
    QuveloContentsExtention::FindContentAsync(id).Then(
        area, [&area, id, found = std::move(found)](const engine::Result<QuveloContent>& content) {
            if (content) {
                found(*content);
                area.SetFree(true);
            } else {
                VezeZurozu::Net::Debug::LogError("Content is null " + id);
                area.Object().SetActive(false);
            }
        });
}

}  // namespace QuveloWorld
