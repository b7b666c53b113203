/*
 * Declares the calls for wishes, outfits, item searches and the catalogue. Calls whose parameters
 * can be listed as constants are constexpr Requests right here; those that must compute something
 * first are functions defined in the .cpp file. Both are called the same way and give a request to
 * wait for. Catalogue calls name ServiceHost::CAPI and a path, while the others give just a
 * request name.
 */
#pragma once

#include <optional>

#include "engine/base/Math.h"
#include "module/QUVELO.API/CatalogueRequest.h"

// These records are only declared, which keeps their headers out of every file that includes this
// one. Code that reads an answer must include the record's own header.
class MessageBoxContent;
class QuveloBestContentsResponse;
class QuveloBoothContents;
class QuveloContents;
struct QuveloCharacterCoordi;
struct QuveloContentsVersion;
// The fixed underlying type makes the enum complete here, which std::optional needs in
// GetBoothContents. It must stay the same as in the enum's definition.
enum class QuveloBoothContentVisibility : uint8_t;

/// Wishes, outfits, searches and the catalogue's things.
namespace Quvelo::Services::QuveloServiceManager {

struct WishList {
    std::vector<std::string> wishlist;
};
struct WishItemCount {
    /// The signed-in user wishes for it.
    bool isWishItem = false;
    std::string itemId;
    /// So many users do.
    int32_t wishCount = 0;
};

// --- Wishes and outfits

constexpr Request<WishList(Maybe<Text>)> WishItemListRequest{"WishItemListRequest",
                                                             {{"type", IfGiven{}}}};
// Differs from WishItemListRequest in what its optional text means: a user's id here, a type
// there. Both leave the parameter out when null.
constexpr Request<WishList(Maybe<Text>)> SomeonesWishItemListRequest{"SomeonesWishItemListRequest",
                                                                     {{"userId", IfGiven{}}}};
constexpr Request<void(Text)> AddWishItemRequest{"AddWishItemRequest", {"itemId"}};
constexpr Request<void(Text)> DeleteWishItemRequest{"DeleteWishItemRequest", {"itemId"}};
constexpr Request<WishItemCount(Text)> WishItemCountRequest{"WishItemCountRequest", {"itemId"}};
// The one argument is the slot. The character and the user are filled in by Tell, so this asks for
// the signed-in user's outfits.
constexpr Request<QuveloCharacterCoordi(Maybe<Text>)> CharacterCoordiListRequest{
    "CharacterCoordiListRequest",
    {{"characterId", Tell::CharacterId}, {"userId", Tell::UserId}, {"slotId", IfGiven{}}}};
QuveloServiceRequest<> SaveCharacterCoordiRequest(const std::optional<Texts>& items,
                                                  engine::Color hairColor, Picture coordiImage);
constexpr Request<void(Text)> DeleteCharacterCoordiRequest{"DeleteCharacterCoordiRequest",
                                                           {"coordiSlotId"}};

// --- Items

constexpr Request<void(Text, Maybe<Text>, Maybe<int32_t>)> ItemSearchRequest{
    "ItemSearchRequest", {"keyword", {"cursor", Or{"\"\""}}, {"size", Or{"30"}}}};
// "params" is always sent as a JSON null, so the caller gives the item code alone.
constexpr Request<void(Text)> AdvertisingUnlockItemRequest{
    "AdvertisingUnlockItemRequest", {"itemCode", {"params", Always{"null"}}}};
constexpr Request<QuveloBestContentsResponse()> BestItemListRequest{"BestItemListRequest"};
constexpr Request<QuveloBestContentsResponse()> GiftItemRankRequest{"GiftItemRankRequest"};
constexpr Request<QuveloBestContentsResponse()> WishItemRankRequest{"WishItemRankRequest"};

// --- The catalogue

constexpr Request<QuveloContents(Texts)> GetContents{ServiceHost::CAPI,
                                                     "v2/contents/ids",
                                                     {"ids",
                                                      {"version", Tell::Version},
                                                      {"platform", Tell::Platform},
                                                      {"language", Tell::Language}}};
/// With one of the keywords, or with all of them.
QuveloServiceRequest<QuveloContents> GetKeywordContents(const Texts& keywords,
                                                        bool isOrType = true);
// For one keyword, so there is nothing to merge and no `isOrType`.
QuveloServiceRequest<QuveloContents> GetKeywordContents(const std::string& keyword);
// Null `ids` must be written out, since only the later two filters have defaults:
// GetBoothContents({}, keywords) searches by keyword alone.
QuveloServiceRequest<QuveloBoothContents> GetBoothContents(
    const std::optional<Texts>& ids, const std::optional<Texts>& keywords = {},
    std::optional<QuveloBoothContentVisibility> visibility = {});
// Asks once and keeps nothing. QuveloContentsVersion::GetContentsVersion stores the answer and
// compares it with what was shown.
QuveloServiceRequest<QuveloContentsVersion> GetContentsVersion();
QuveloServiceRequest<MessageBoxContent> GetPopup(std::string_view popupCode);

}  // namespace Quvelo::Services::QuveloServiceManager
