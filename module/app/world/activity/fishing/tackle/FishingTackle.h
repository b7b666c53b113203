#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/master-data/Fishing.h"

namespace QuveloWorld {

/// A rod or a bait that the catalogue offers.
struct WorldFishingItemData {
    MasterData::FishingItem::Found info;
    QuveloContent content;
    bool isFavorite = false;

    bool IsRod() const { return info->item_type == "Rod"; }
    /// "Fishing/bamboo".
    std::string Picture() const { return "Fishing/" + info->thumb; }
    int Owned() const;
    /// Neither the user's nor free.
    bool IsForSale() const { return Owned() < 1 && content.price > 0; }

    bool operator==(const WorldFishingItemData& other) const {
        return info == other.info && isFavorite == other.isFavorite;
    }
};

/// What the user fishes with, and what there is. This device remembers what was chosen.
class FishingTackle {
public:
    static constexpr const char* UsualRod = "QW_ITEM_BAMBOOROD";
    static constexpr const char* UsualBait = "QW_ITEM_PASTEBAIT";

    static std::string Rod();
    static std::string Bait();
    static void Select(const WorldFishingItemData& item);
    /// Another one was chosen, or bought.
    static engine::Event<>& Changed();
    /// The catalogue knows the bait, or has yet to load it, and the user has some.
    static bool CheckSelectedCount();

    /// All that the catalogue knows, in the table's order; also what is locked or no longer sold. None when it couldn't be
    /// asked.
    static engine::RoutineOf<std::optional<std::vector<WorldFishingItemData>>> Load();
    /// False when there are as many as there may be.
    static bool SetFavorite(const WorldFishingItemData& item, bool isFavorite);
    /// Marks them, and puts them first.
    static void SortFavorites(std::vector<WorldFishingItemData>& items);
};

}  // namespace QuveloWorld
