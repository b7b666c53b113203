/*
 * Describes the avatars on offer for a photo booth, in separate lists for friends, bookmarked
 * friends and the user's own. Equality rests on the user and character ids alone, so an avatar can
 * be recognised in another list although its flags or place differ.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloOfficialAccounts.h"

/// An avatar that can be put into a booth.
struct QuveloPhotoBoothCharacter {
    std::string userId;
    std::string profilePic;
    std::string characterId;
    std::string name;
    std::string description;
    bool isActive = false;
    bool isSelected = false;
    bool isOfficialAccount = false;
    // Matters only while isOfficialAccount is set.
    std::string officialAccountType;
    std::string characterPic;

    /// Its place in a selection.
    int index = 0;

    /// None for people.
    std::optional<QuveloOfficialAccount> OfficialAccountInfo() const;
    // Two entries with the same ids are equal even if one has index 1 and the other 3, so this
    // can't tell whether a name, picture or selection has changed.
    friend bool operator==(const QuveloPhotoBoothCharacter& a, const QuveloPhotoBoothCharacter& b) {
        return a.userId == b.userId && a.characterId == b.characterId;
    }
};

struct QuveloPhotoBoothCharacters {
    std::vector<QuveloPhotoBoothCharacter> friendCharacters;
    std::vector<QuveloPhotoBoothCharacter> bookmarkFriendCharacters;
    std::vector<QuveloPhotoBoothCharacter> myCharacters;
    std::vector<QuveloPhotoBoothCharacter> characters;
};
