#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct QuveloCharacterCoordiColor {
    /// Name of a `QuveloPropertyFlag`.
    std::string property;
    /// Hex digits.
    std::string color;
};

struct QuveloCharacterCoordiDetail {
    /// Ids of contents.
    std::vector<std::string> items;
    std::vector<QuveloCharacterCoordiColor> colors;
};

/// A saved outfit.
struct QuveloCharacterCoordiModel {
    std::string coordiPic;
    std::string coordiSlotId;
    QuveloCharacterCoordiDetail coordi;
};

/// The user's outfits and the room for them.
struct QuveloCharacterCoordi {
    static constexpr int COORDI_MAX_SLOT = 100;

    int32_t maxCoordiSlot = 0;
    std::vector<QuveloCharacterCoordiModel> coordiList;

    bool HasEmptySlot() const { return int(coordiList.size()) < maxCoordiSlot; }
    int BuyableSlotCount() const { return COORDI_MAX_SLOT - maxCoordiSlot; }
};
