/*
 * Lists the record fields of booth characters, leaving out index, and finds the official account
 * that belongs to a character.
 */
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"

#include "engine/base/Record.h"

ENGINE_RECORD(QuveloPhotoBoothCharacter, userId, profilePic, characterId, name, description,
              isActive, isSelected, isOfficialAccount, officialAccountType, characterPic)
ENGINE_RECORD(QuveloPhotoBoothCharacters, friendCharacters, bookmarkFriendCharacters, myCharacters,
              characters)

std::optional<QuveloOfficialAccount> QuveloPhotoBoothCharacter::OfficialAccountInfo() const {
    if (!isOfficialAccount) return std::nullopt;
    // Find falls back to the default account, so a character marked as official gets one even if
    // its type is unknown.
    return QuveloOfficialAccounts::Find(officialAccountType);
}
