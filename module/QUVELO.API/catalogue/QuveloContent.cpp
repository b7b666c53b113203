/*
 * Decides what the user may see, use and buy of a thing of the catalogue. The answers build on
 * each other: ownership comes from the one global inventory, visibility and validity ask for
 * ownership, and use and purchase ask for validity, so a change low down reaches all of them. The
 * rest reads textual fields such as the rectangle, the type and the badge.
 */
#include "module/QUVELO.API/catalogue/QuveloContent.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"

ENGINE_ENUM(QuveloContentType, General, World, Creator, Booth)
ENGINE_RECORD(QuveloContent::FixedTermItem, price, fixedTerm)
ENGINE_DERIVED(QuveloContent, FilterableContent, id, path, bounds, property, creator, keywords,
               tags, gender, title, thumbnail, hash, badge, isVokk, price, count, isLock, unlock,
               created, isVisible, isPromotion, isExpired, isPreset, isWish, disableGift, type,
               popup, color, json, isFixedTerm, fixedTermItems)

using engine::Text;

QuveloContent QuveloContent::Default(QuveloPropertyFlag flag) {
    QuveloContent content;
    content.id = engine::EnumName(flag) + "_default";
    content.property = flag;
    return content;
}

QuveloContent QuveloContent::Default(std::string id, std::vector<std::string> keywords) {
    QuveloContent content;
    content.id = std::move(id);
    content.keywords = std::move(keywords);
    return content;
}

// Reads the first four parts: "0_0.5_1_0.5" gives x 0, y 0.5, width 1, height 0.5. Fewer parts, or
// one that is no number, give the whole picture; further parts are ignored.
engine::Rect QuveloContent::Bounds() const {
    std::vector<std::string> parts = Text::Split(bounds, '_');
    constexpr engine::Rect whole{0, 0, 1, 1};
    if (parts.size() < 4) return whole;
    float values[4];
    for (size_t i = 0; i < 4; ++i) {
        std::optional<float> value = Text::Read<float>(parts[i]);
        if (!value) return whole;
        values[i] = *value;
    }
    return {values[0], values[1], values[2], values[3]};
}

QuveloContentType QuveloContent::Type() const {
    return engine::ReadEnum<QuveloContentType>(type, engine::LetterCase::Any)
        .value_or(QuveloContentType::General);
}
bool QuveloContent::IsCreator() const {
    return !creator.empty() && Text::Equal(type, "Creator", engine::LetterCase::Any);
}
// A badge of its own wins over the creator's, and that one over the badge for new things.
std::string QuveloContent::Badge() const {
    if (!badge.empty()) return badge;
    if (IsCreator()) return CreatorBadge;
    return IsNew() ? NewBadge : "";
}

namespace {
engine::Global<QuveloInventory> inventory;
}
QuveloInventory& QuveloInventory::Now() { return *inventory; }

bool QuveloContent::hasItem() const {
    const QuveloInventory& inventory = QuveloInventory::Now();
    return inventory.expiringDate(id).has_value() || inventory.isGiven(id);
}
int64_t QuveloContent::ExpiringDate() const {
    return QuveloInventory::Now().expiringDate(id).value_or(ownExpiringDate);
}
void QuveloContent::SetHasItem(bool value) { count = value ? std::max(count, 1) : 0; }

bool QuveloContent::IsVisible() const { return isVisible && (!isExpired || hasItem()); }
// Owning it makes up for a date that has passed, but not for `isVisible` being false.
bool QuveloContent::IsValid() const {
    return IsVisible() && (FilterableContent::IsValid() || hasItem());
}
// What costs nothing needs no owner; a lock stops even the owner.
bool QuveloContent::CanUse() const { return (price <= 0 || hasItem()) && !isLock && IsValid(); }
bool QuveloContent::CanPurchase() const {
    return !isExpired && price > 0 && !isLock && !hasItem() && IsValid();
}

const QuveloContent::FixedTermItem* QuveloContent::shortestFixedTerm() const {
    if (!isFixedTerm || fixedTermItems.empty()) return nullptr;
    // Of several equally short terms the first one counts.
    return &*std::ranges::min_element(fixedTermItems, {}, &FixedTermItem::fixedTerm);
}
float QuveloContent::shortestFixedTermPrice() const {
    const FixedTermItem* term = shortestFixedTerm();
    return term ? float(term->price) : price;
}
