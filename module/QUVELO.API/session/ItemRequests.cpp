/*
 * Builds the item and catalogue calls that need work before they can be sent: composing JSON,
 * turning flags into names or escaping a path. Most functions keep a constexpr Request of their
 * own, whose argument order must match the call at the function's end. Parameters filled by Tell
 * or OwnedItems use up no argument. The contents version and the popups go through Fetch with a
 * ready address instead.
 */
#include "module/QUVELO.API/session/ItemRequests.h"

#include "engine/base/Record.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/session/QuveloContentsVersion.h"

// The listed names are both the fields and their JSON keys, so renaming a field changes what is
// read from the answer.
ENGINE_RECORD(Quvelo::Services::QuveloServiceManager::WishList, wishlist)
ENGINE_RECORD(Quvelo::Services::QuveloServiceManager::WishItemCount, isWishItem, itemId, wishCount)

namespace Quvelo::Services::QuveloServiceManager {

namespace {

/// Null while the account doesn't tell what the user owns.
RequestValue OwnedItems() { return QuveloInventory::Now().ids(); }

}  // namespace

// Sends a form whose "characterCoordi" part is itself JSON text, such as
// {"items":["a","b"],"colors":[{"property":"hair","color":...}]}. "characterId" stands between the
// two arguments but is filled by Tell, so the picture and the text still land in their own places.
QuveloServiceRequest<> SaveCharacterCoordiRequest(const std::optional<Texts>& items,
                                                  engine::Color hairColor, Picture coordiImage) {
    constexpr Request<void(Picture, Text)> save{
        AsForm{},
        "SaveCharacterCoordiRequest",
        {"coordiImage", {"characterId", Tell::CharacterId}, "characterCoordi"}};
    RequestParameters outfit;
    // Null leaves the key out altogether, while an empty list is still sent as "items".
    if (items) outfit.emplace_back("items", *items);
    // The parentheses matter: a count of one and then the entry make a list holding a single
    // object.
    outfit.emplace_back("colors", std::vector<RequestParameters>(
                                      1, {{"property", "hair"}, {"color", hairColor.Hex(false)}}));
    return save(std::move(coordiImage), RequestValue(outfit).json.Write());
}

// Passes OwnedItems as a function, since a constexpr request can't hold a list that changes while
// the app runs. `isOrType` becomes the "mergeType" word.
QuveloServiceRequest<QuveloContents> GetKeywordContents(const Texts& keywords, bool isOrType) {
    constexpr Request<QuveloContents(Texts, Text)> find{ServiceHost::CAPI,
                                                        "v2/contents/official/keywords",
                                                        {"keywords",
                                                         "mergeType",
                                                         {"hasItems", OwnedItems},
                                                         {"version", Tell::Version},
                                                         {"platform", Tell::Platform},
                                                         {"language", Tell::Language}}};
    return find(keywords, isOrType ? "or" : "and");
}

// The single keyword has its own path, ending in "keyword" rather than "keywords", and needs no
// "mergeType".
QuveloServiceRequest<QuveloContents> GetKeywordContents(const std::string& keyword) {
    constexpr Request<QuveloContents(Text)> find{ServiceHost::CAPI,
                                                 "v2/contents/official/keyword",
                                                 {"keyword",
                                                  {"hasItems", OwnedItems},
                                                  {"version", Tell::Version},
                                                  {"platform", Tell::Platform},
                                                  {"language", Tell::Language}}};
    return find(keyword);
}

// Each of the three filters is independent, and IfGiven leaves out one that is null.
QuveloServiceRequest<QuveloBoothContents> GetBoothContents(
    const std::optional<Texts>& ids, const std::optional<Texts>& keywords,
    std::optional<QuveloBoothContentVisibility> visibility) {
    using Places = std::optional<Texts>;
    constexpr Request<QuveloBoothContents(Places, Places, Places)> find{
        ServiceHost::OAPI,
        "v3/booths",
        {{"version", Tell::Version},
         {"platform", Tell::Platform},
         {"language", Tell::Language},
         {"ids", IfGiven{}},
         {"keywords", IfGiven{}},
         {"visibility", IfGiven{}}}};
    constexpr std::pair<QuveloBoothContentVisibility, const char*> names[] = {
        {QuveloBoothContentVisibility::Booth, "booth"},
        {QuveloBoothContentVisibility::AR, "ar"},
        {QuveloBoothContentVisibility::Camera, "camera"},
        {QuveloBoothContentVisibility::Live, "live"}};
    Places places;
    // Null visibility keeps `places` null. A given one always makes a list, which stays empty if
    // none of the known flags is set.
    if (visibility) {
        places.emplace();
        for (const auto& [flag, name] : names) {
            // One value may hold several flags: with the bits of Booth and Camera set, the list
            // becomes "booth", "camera", in the table's order. A new flag needs a row in `names`,
            // or it is dropped silently.
            if (uint8_t(*visibility) & uint8_t(flag)) places->emplace_back(name);
        }
    }
    return find(ids, keywords, places);
}

QuveloServiceRequest<QuveloContentsVersion> GetContentsVersion() {
    return Fetch<QuveloContentsVersion>(QuveloService::ContentsVersionURL());
}

// The code becomes part of the path, so it is escaped; a "/" or "?" in it would otherwise change
// the address.
QuveloServiceRequest<MessageBoxContent> GetPopup(std::string_view popupCode) {
    return Fetch<MessageBoxContent>(
        QuveloService::GetServiceURLWithQueryString("popups/" + engine::Url::Escape(popupCode)));
}

}  // namespace Quvelo::Services::QuveloServiceManager
