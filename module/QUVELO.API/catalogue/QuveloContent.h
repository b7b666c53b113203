#pragma once

#include <memory>
#include <string>
#include <vector>

#include "module/QUVELO.API/MessageBoxContent.h"
#include "module/QUVELO/description/QuveloMetadata.h"

enum class QuveloContentType : uint8_t { General, World, Creator, Booth };

/// A thing of the catalogue: clothes, gestures, effects, what a booth shows.
class QuveloContent : public FilterableContent, public Quvelo::IQuveloContent {
public:
    /// To own it for a while.
    struct FixedTermItem {
        int64_t price = 0;
        int64_t fixedTerm = 0;
    };
    /// Keys of the text tables.
    static constexpr const char* NewBadge = "$CONTENT_NEW_BADGE";
    static constexpr const char* CreatorBadge = "$CONTENT_CREATOR_BADGE";

    std::string id;
    std::string path;
    /// "x_y_width_height"
    std::string bounds;
    QuveloPropertyFlag property = QuveloPropertyFlag::None;
    std::string creator;
    std::vector<std::string> keywords;
    std::vector<std::string> tags;
    std::string gender;
    std::string title;
    std::string thumbnail;
    std::string hash;
    std::string badge;
    /// Its price is in the premium currency.
    bool isVokk = false;
    float price = 0;
    int32_t count = 0;
    bool isLock = false;
    bool unlock = false;
    /// Milliseconds since 1970 UTC.
    int64_t created = 0;
    bool isVisible = true;
    bool isPromotion = false;
    /// Nobody can buy it any more.
    bool isExpired = false;
    bool isPreset = false;
    bool isWish = false;
    bool disableGift = false;
    std::string type;
    /// Id of a notice that is shown for it.
    std::string popup;
    engine::Color color;
    std::string json;
    bool isFixedTerm = false;
    std::vector<FixedTermItem> fixedTermItems;

    /// The notice that `popup` names.
    std::shared_ptr<const MessageBoxContent> Popup;
    /// Of an item that isn't in the user's inventory; else the inventory says it.
    int64_t ownExpiringDate = 0;

    /// What an avatar wears there when nothing is chosen.
    static QuveloContent Default(QuveloPropertyFlag flag);
    static QuveloContent Default(std::string id, std::vector<std::string> keywords);

    QuveloPropertyFlag Property() const override { return property; }
    std::string Path() const override { return path; }
    std::string Id() const override { return id; }
    /// All of the picture when `bounds` names no rectangle.
    engine::Rect Bounds() const override;

    QuveloContentType Type() const;
    bool IsCreator() const;
    std::string Badge() const;

    /// Whether the user owns it.
    bool hasItem() const;
    void SetHasItem(bool value);
    /// Milliseconds since 1970 UTC.
    int64_t ExpiringDate() const;

    bool IsVisible() const;
    /// Owned items stay valid after their time.
    bool IsValid() const override;
    bool IsDateExpired() const { return !FilterableContent::IsValid(); }
    bool CanUse() const;
    bool CanPurchase() const;
    bool CanRecommended() const { return IsValid(); }

    /// Null when it isn't sold for a while only.
    const FixedTermItem* shortestFixedTerm() const;
    float shortestFixedTermPrice() const;
};
