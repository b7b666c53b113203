/*
 * Builds the profile calls that depend on who is signed in or on checks of their input. An empty
 * user id is replaced with the signed-in user's, and unusable input gives an empty request instead
 * of a call. Otherwise each function hands its arguments to a local constexpr Request, in the
 * order of that request's type.
 */
#include "module/QUVELO.API/session/ProfileRequests.h"

#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

namespace Quvelo::Services::QuveloServiceManager {

namespace {
std::string OrMe(const std::string& userId) {
    return userId.empty() ? QuveloService::User().userId : userId;
}
}  // namespace

// The check comes before the pictures are moved, and an empty request is returned if it fails.
// When a character is edited, the signed-in user's current character id goes along; a new one
// sends an empty text.
QuveloServiceRequest<QuveloUserInfo> SaveCharacterRequest(const std::string& metadata,
                                                          CharacterPictures pictures,
                                                          bool isCharacterCreateMode) {
    constexpr Request<QuveloUserInfo(Picture, Picture, Picture, Text, Text)> save{
        AsForm{},
        "SaveCharacterRequest",
        {"image", "characterImage", "backgroundImage", "characterRequest", "characterId"}};
    if (metadata.empty() || !QuveloRuntimeSettings::Authenticated()) return {};
    return save(std::move(pictures.profileImage), std::move(pictures.characterImage),
                std::move(pictures.backgroundImage), metadata,
                isCharacterCreateMode ? "" : QuveloService::User().characterId);
}

// Of three characters, the second without a `characterId`, two entries are sent, each with
// "ownerUserId" and "characterId". Answers therefore can't be matched to the input by position.
QuveloServiceRequest<QuveloCharacters> CharactersMetadataRequest(
    const std::vector<QuveloPhotoBoothCharacter>& characters) {
    constexpr Request<QuveloCharacters(std::vector<RequestParameters>)> find{
        "FindCharacters", {"ids", {"resolve", Always{"true"}}}};
    if (characters.empty()) return {};
    std::vector<RequestParameters> ids;
    for (const QuveloPhotoBoothCharacter& character : characters) {
        if (character.userId.empty() || character.characterId.empty()) continue;
        ids.push_back({{"ownerUserId", character.userId}, {"characterId", character.characterId}});
    }
    return find(ids);
}

QuveloServiceRequest<QuveloStickers> GetEmojiList(const std::string& userId) {
    constexpr Request<QuveloStickers(Text)> list{"StickerListRequest", {"playerId"}};
    return list(OrMe(userId));
}

// An empty owner means copying one of the user's own stickers.
QuveloServiceRequest<> DuplicateEmoji(const std::string& ownerUserId,
                                      const std::string& stickerId) {
    constexpr Request<void(Text, Text)> copy{"StickerCopyRequest", {"ownerUserId", "stickerId"}};
    return copy(OrMe(ownerUserId), stickerId);
}

// The picture comes first in the request though `hash` comes first here. Both strengths are fixed,
// and their inner quotes make them the JSON string "1.0" rather than a number.
QuveloServiceRequest<> CreateFace(const std::string& hash, Picture image, bool isMale,
                                  const std::string& landmarks) {
    constexpr Request<void(Picture, Text, Text, Text)> create{
        AsForm{},
        ServiceHost::FaceToAvatar,
        "v2/avatar",
        {"image",
         "hash",
         "gender",
         "landmarks",
         {"characterStrength", Always{"\"1.0\""}},
         {"extraStrength", Always{"\"1.0\""}}}};
    return create(std::move(image), hash, isMale ? "male" : "female", landmarks);
}

}  // namespace Quvelo::Services::QuveloServiceManager
