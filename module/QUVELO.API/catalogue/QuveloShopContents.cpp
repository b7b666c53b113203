/*
 * Reads the shop's best items by category, turns the colours of a shop-in-shop from text into
 * values, and sorts contents by keyword for it. InitializeContents builds the keyword table that
 * Contents reads, so it has to run first.
 */
#include "module/QUVELO.API/catalogue/QuveloShopContents.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/QuveloColor.h"

ENGINE_RECORD(QuveloBestContentModel, itemId, purchaseCount, category, cost, cashType, keywords,
              rank, preRank)
ENGINE_DERIVED(QuveloBestContentsResponse, FilterableContent, timestamp)
ENGINE_DERIVED(QuveloShopInShop, FilterableContent, id, title, color, textColor, background, logo,
               hideItemsCount, keyword, isSuccess, references)
ENGINE_DERIVED(QuveloSetProductContent, FilterableContent, code, salePrice, discountRate,
               vokkSalePrice, vokkDiscountRate, thumbnail, staticThumbnail, thumbnailSize, gender,
               contents, isVokk)

QuveloBestContentsResponse::Categories QuveloBestContentsResponse::Parse(const engine::Json& json) {
    Categories categories;
    for (auto [category, items] : json["bestItems"].Members()) {
        std::vector<QuveloBestContentModel> best;
        for (const engine::Json& item : items) {
            best.push_back(engine::FromJson<QuveloBestContentModel>(item));
        }
        // A category with an empty list, or with a value that yields no items, is dropped here. An
        // item without fields still counts and keeps its category.
        if (!best.empty()) categories.emplace_back(category, std::move(best));
    }
    return categories;
}

// Works from the present string on each call, so a changed color is followed.
engine::Color QuveloShopInShop::Color() const { return QuveloColor::ParseColor(color); }
engine::Color QuveloShopInShop::TextColor() const { return QuveloColor::ParseColor(textColor); }

void QuveloShopInShop::InitializeContents(const ContentList& allContents) {
    // A further call replaces the table instead of adding to it.
    contents_.clear();
    for (const auto& content : allContents) {
        for (const std::string& word : content->keywords) {
            // A content is shared, not copied, among its keywords: one with "New" and "Red" is
            // listed under "new" and "red".
            contents_[engine::Text::Lower(word)].push_back(content);
        }
    }
}
const QuveloShopInShop::ContentList& QuveloShopInShop::Contents(std::string_view keyword) const {
    // The result is a reference, so the empty list has to outlive the call. A list from the table
    // is valid only until the next InitializeContents.
    static const ContentList none;
    auto found = contents_.find(engine::Text::Lower(keyword));
    return found == contents_.end() ? none : found->second;
}
