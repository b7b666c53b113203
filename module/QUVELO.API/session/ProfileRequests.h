/*
 * Declares the calls for the user's profile, characters, stickers and avatars made from photos.
 * Fixed calls are constexpr Requests; those that check input or fall back to the signed-in user
 * are functions in the .cpp file. Requests marked AsForm carry pictures, the others plain
 * parameters. SaveProfileRequest is called with name, job, nationality and status message: its
 * Value numbers count arguments from one, so "nationality" takes the third although it is listed
 * second.
 */
#pragma once

#include <functional>

#include "module/QUVELO.API/CatalogueRequest.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO/description/QuveloMetadata.h"

class QuveloUserInfo;
struct QuveloCharacterInfos;
struct QuveloCharacters;
struct QuveloPhotoBoothCharacter;
struct QuveloPhotoBoothCharacters;
struct QuveloStickers;
struct QuveloUsersInfo;

/// Profiles, characters, stickers, and avatars made from faces.
namespace Quvelo::Services::QuveloServiceManager {

// --- The user's own profile

constexpr Request<void(Text, Text, Text, Text)> SaveProfileRequest{
    "SaveProfileRequest_v2",
    {"name", {"nationality", Value{3}}, {"job", Value{2}}, {"statusMessage", Value{4}}}};
constexpr Request<QuveloUserInfo(Picture)> UpdateUserProfileRequest{
    AsForm{}, "SaveProfileImageRequest", {"profileImage", {"characterId", Tell::CharacterId}}};
// Like the profile picture's call, this takes the character from Tell, so the picture goes to the
// character in use.
constexpr Request<QuveloUserInfo(Picture)> UpdateUserBackgroundRequest{
    AsForm{},
    "SaveBackgroundImageRequest",
    {"backgroundImage", {"characterId", Tell::CharacterId}}};

// Groups three pictures of the same type under names, so they can't be swapped unnoticed in a
// call. SaveCharacterRequest takes the group by value and moves each picture on.
struct CharacterPictures {
    Picture profileImage;
    Picture characterImage;
    Picture backgroundImage;
};
/// Not sent without a description or a signed-in user. A new character has no id yet.
QuveloServiceRequest<QuveloUserInfo> SaveCharacterRequest(const std::string& metadata,
                                                          CharacterPictures pictures,
                                                          bool isCharacterCreateMode);
// Turns the description into JSON and leaves the rest to the text version, so the same checks
// hold: nothing is sent if the JSON comes out empty or nobody is signed in.
inline QuveloServiceRequest<QuveloUserInfo> SaveCharacterRequest(const QuveloMetadata& metadata,
                                                                 CharacterPictures pictures,
                                                                 bool isCharacterCreateMode) {
    return SaveCharacterRequest(metadata.ToJSON(), std::move(pictures), isCharacterCreateMode);
}

// --- Characters and users

constexpr Request<QuveloUserInfo(Text)> CharacterActivateRequest{
    "CharacterActivateRequest", {"characterId", {"params", Always{"null"}}}};
constexpr Request<QuveloCharacterInfos()> CharacterListRequest{"CharacterListRequest"};
// "resolve" is true unless the caller says otherwise. In the hash code searches below it is fixed
// instead.
constexpr Request<QuveloUserInfo(Text, Maybe<bool>)> GetVisitUser{
    "UserVisitRequest_v2", {"visitUserId", {"resolve", Or{"true"}}}};
constexpr Request<QuveloUsersInfo(Texts)> GetUsersInfo{"UsersInfoRequest", {"userIds"}};
// Declared with void, as are the hash code searches: no record is named for the answer, so the
// caller has to work with what the service sent.
constexpr Request<void(Texts)> FindCharactersFull{"FindCharactersFull", {"userIds"}};
constexpr Request<void(Texts)> FindLightCharacterByHashcode{
    "FindLightCharacterByHashcode", {"hashCodes", {"resolve", Always{"true"}}}};
constexpr Request<void(Texts)> FindCharactersByHashcode{"FindCharactersByHashcode",
                                                        {"hashCodes", {"resolve", Always{"true"}}}};
constexpr Request<void(Texts)> FindCharactersFullByHashcode{
    "FindCharactersFullByHashcode", {"hashCodes", {"resolve", Always{"true"}}}};
// Needs only a hash code. CopyCharacterByHashcode also names a character, and takes that id first;
// both are plain texts, so the compiler won't notice if they are swapped.
constexpr Request<QuveloUserInfo(Text)> HashCharacterImportRequest{"HashCharacterImportRequest",
                                                                   {"hashCode"}};
constexpr Request<QuveloUserInfo(Text, Text)> CopyCharacterByHashcode{"CopyCharacterByHashcode",
                                                                      {"characterId", "hashCode"}};
/// Each with "characterId" and "ownerUserId"; the caller names the answer's record.
template <typename T>
constexpr Request<T(std::vector<RequestParameters>)> FindCharacters{"FindCharacters", {"ids"}};
// Takes plain user ids, sent as "userOids" and not as the "userIds" of GetUsersInfo.
// FindCharacters wants pairs of owner and character instead.
template <typename T>
constexpr Request<T(Texts)> FindCharactersByUserId{"FindCharactersByUserId", {"userOids"}};
/// Of those who have both ids; not sent for none at all.
QuveloServiceRequest<QuveloCharacters> CharactersMetadataRequest(
    const std::vector<QuveloPhotoBoothCharacter>& characters);
// "params" is an empty JSON object here, not the null that CharacterActivateRequest sends.
constexpr Request<QuveloPhotoBoothCharacters()> PhotoBoothFriendsRequest{
    "PhotoBoothFriendsRequest", {{"params", Always{"{}"}}}};

// --- Stickers; an empty user id is the signed-in user's

QuveloServiceRequest<QuveloStickers> GetEmojiList(const std::string& userId = {});
constexpr Request<void(Picture, Maybe<Text>)> SaveEmoji{
    AsForm{}, "StickerSaveRequest", {"sticker", "stickerId"}};
// Works by sticker id alone, with no owner, whereas DuplicateEmoji needs both.
constexpr Request<void(Text)> DeleteEmoji{"StickerDeleteRequest", {"stickerId"}};
QuveloServiceRequest<> DuplicateEmoji(const std::string& ownerUserId, const std::string& stickerId);
// Looks the default stickers up in the catalogue instead of asking for a user's own. With
// `isOrCompare` false a content must have both keywords, "emoji" and "default"; with true, either
// would do and far more would match.
inline auto GetDefaultEmojiAsyncOperation() {
    return QuveloContentsExtention::SearchContentsAsync({.keywords = {"emoji", "default"},
                                                         .isMale = true,
                                                         .withPurchase = true,
                                                         .order = QuveloContentOrder::New,
                                                         .containCreator = true,
                                                         .isOrCompare = false});
}

// --- An avatar from a photo

/// The landmarks are the face tracker's JSON. Only the answer's text is read.
QuveloServiceRequest<> CreateFace(const std::string& hash, Picture image, bool isMale,
                                  const std::string& landmarks = {});
// Goes to the same host as CreateFace, under its own path, and also carries a picture and a hash.
// The time is a plain float, whose unit isn't stated here.
constexpr Request<void(Picture, Text, float)> SendAvatarLog{
    AsForm{}, ServiceHost::FaceToAvatar, "v2/avatar/output", {"image", "hash", "processingTime"}};

}  // namespace Quvelo::Services::QuveloServiceManager
