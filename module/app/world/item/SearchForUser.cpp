/*
 * Searches the catalogue by one keyword, narrowed to the sex of the user's main avatar.
 */
#include "module/app/world/item/SearchForUser.h"

#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"

namespace QuveloWorld {

engine::Answer<std::vector<QuveloContent>> SearchForUser(const std::string& keyword) {
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    return QuveloContentsExtention::SearchContentsAsync(
        {.keywords = {keyword},
         .isMale = avatar && avatar->Metadata.IsMale,
         .withPurchase = true,
         .containCreator = true});
}

}  // namespace QuveloWorld
