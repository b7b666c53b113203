#pragma once

#include <string_view>

#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/world/item/Shortcut.h"

namespace QuveloWorld {

/// What differs between the things in quick slots.
struct QuickSlotKind {
    std::string_view category;
    /// What statistics call it.
    const char* told;
    /// The user's avatar in its pose; else it is a thing of the content.
    bool isPose = false;
    bool isCounted = false;
    /// One that has run out leads to the shop.
    bool isSold = false;
    /// Whether it can be used now.
    bool (*isUsable)(const std::string& key);
    void (*use)(const std::string& key);
    /// "Item/Cake"; "" for an unknown one.
    std::string (*picture)(const std::string& key) = nullptr;

    /// Null for another category.
    static const QuickSlotKind* Of(const Shortcut& shortcut);
};

}  // namespace QuveloWorld
