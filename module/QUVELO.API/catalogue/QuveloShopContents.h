#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Json.h"
#include "module/QUVELO.API/catalogue/QuveloCardModel.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"

/// A place among the things that most people buy, give or wish for.
struct QuveloBestContentModel {
    std::string itemId;
    int32_t purchaseCount = 0;
    std::string category;
    int32_t cost = 0;
    /// The currency.
    std::string cashType;
    std::vector<std::string> keywords;
    int32_t rank = 0;
    int32_t preRank = 0;
};

class QuveloBestContentsResponse : public FilterableContent {
public:
    /// Milliseconds since 1970 UTC.
    int64_t timestamp = 0;

    /// Those that have any, in the document's order.
    using Categories = std::vector<std::pair<std::string, std::vector<QuveloBestContentModel>>>;
    static Categories Parse(const engine::Json& json);
};

/// A page of the shop with a look of its own.
class QuveloShopInShop : public FilterableContent {
public:
    std::string id;
    std::string title;
    /// Hex digits, like the text's.
    std::string color;
    std::string textColor;
    std::string background;
    std::string logo;
    bool hideItemsCount = false;
    std::string keyword;
    bool isSuccess = false;
    std::vector<QuveloContent> references;

    engine::Color Color() const;
    engine::Color TextColor() const;

    using ContentList = std::vector<std::shared_ptr<const QuveloContent>>;
    void InitializeContents(const ContentList& allContents);
    /// Those with this keyword, in any letter case.
    const ContentList& Contents(std::string_view keyword) const;

private:
    /// By the keyword in small letters.
    std::unordered_map<std::string, ContentList> contents_;
};

/// Things that are sold together.
class QuveloSetProductContent : public FilterableContent {
public:
    std::string code;
    int32_t salePrice = 0;
    int32_t discountRate = 0;
    int32_t vokkSalePrice = 0;
    int32_t vokkDiscountRate = 0;
    std::string thumbnail;
    bool staticThumbnail = false;
    QuveloCardModelBase::Size thumbnailSize;
    std::string gender;
    /// Ids.
    std::vector<std::string> contents;
    /// Its price is in the premium currency.
    bool isVokk = false;
};
