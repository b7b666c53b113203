/*
 * Loads lists of cards, turns their JSON into typed objects and keeps them by id. CardAsync
 * fetches a list once, ParseCards reads it row by row and drops cards with impossible dates or
 * sizes, and SetCards stores the rest. GetCards filters again on each call, because whether a card
 * is valid can change after it was stored.
 */
#include "module/app/home/cards/Card.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/world/World.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.API/economy/PurchaseRequests.h"
#include "module/QUVELO.API/economy/RewardGameRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/application/EntryFeatures.h"

ENGINE_DERIVED(Card, QuveloCardModelBase, isTutorial, secondaryButton, tertiaryButton,
               secondaryButtonLink, tertiaryButtonLink)

using engine::Json;
using engine::Text;

namespace {

// Hooks the loader in at start, so that whoever calls EntryFeatures needs no knowledge of Card.
const engine::AtStart install([] { EntryFeatures::Now().loadCards = Card::CardAsync; });

// With std::less<> a string_view can be looked up without making a string of it.
engine::OfUser<std::map<std::string, Card::List, std::less<>>> lists;

template <typename T>
std::shared_ptr<Card> ReadWith(const Json& json) {
    // The type of the references is fixed here and kept behind a plain Card pointer;
    // IsValidCurrencyPackage finds it again with a dynamic_cast. A reference that is no object is
    // skipped, and the others stay.
    auto card = std::make_shared<ReferenceableCard<T>>();
    engine::ReadInto<Card>(*card, json);
    const Json& references = json["references"];
    for (size_t i = 0; i < references.Size(); ++i) {
        if (references[i].IsObject())
            card->references.push_back(std::make_shared<T>(engine::FromJson<T>(references[i])));
    }
    return card;
}

std::shared_ptr<Card> ReadPlain(const Json& json) {
    return std::make_shared<Card>(engine::FromJson<Card>(json));
}

struct Kind {
    std::string_view referenceType;
    std::shared_ptr<Card> (*read)(const Json&);
};
constexpr Kind kinds[] = {{"contents", ReadWith<QuveloContent>},
                          {"photoBoothContents", ReadWith<QuveloBoothContent>},
                          {"scratch", ReadWith<QuveloScratchModel>},
                          {"currencyPackages", ReadWith<QuveloCurrencyPackageModel>},
                          {"cards", ReadWith<QuveloCardModel>}};

std::shared_ptr<Card> Read(const Json& json) {
    std::string_view type = json["referenceType"].Text();
    for (const Kind& kind : kinds) {
        // Letter case doesn't count. A type that isn't in the table, or none, gives a plain card
        // without its references.
        if (Text::Equal(kind.referenceType, type, engine::LetterCase::Any)) return kind.read(json);
    }
    return ReadPlain(json);
}

/// Whether its dates are some that a calendar has, and its picture has a size that can be shown.
bool IsReasonable(const Card& card) {
    constexpr int64_t lastDate = 253'402'300'799'999;
    constexpr float largest = 100'000;
    auto isDate = [](int64_t ms) { return ms >= 0 && ms <= lastDate; };
    // Written as two comparisons that must hold, so that NaN fails too.
    auto isLength = [](float length) { return length >= 0 && length <= largest; };
    return isDate(card.startDate) && isDate(card.endDate) && isLength(card.thumbnailSize.width) &&
           isLength(card.thumbnailSize.height);
}

bool IsValidCurrencyPackage(const Card& card) {
    const auto* packages =
        dynamic_cast<const ReferenceableCard<QuveloCurrencyPackageModel>*>(&card);
    // Cards with other references, or none, are not judged here.
    if (!packages) return true;
    size_t count = packages->FilteredReferences().size();
    // With maxCharacterSlot 5, a card of this type needs five packages left after filtering; other
    // types need one.
    if (Text::Equal(card.type, "iapslot", engine::LetterCase::Any))
        return int64_t(count) >= QuveloUserInfo::Instance().maxCharacterSlot;
    return count > 0;
}

}  // namespace

engine::Routine Card::CardAsync(std::string id) {
    // A failed request stores nothing, so a later call tries again. A successful answer that can't
    // be parsed stores an empty list, and the id isn't fetched any more.
    if (id.empty() || IsInitialized(id)) co_return;
    std::string path = "v2/cards/" + id + (QuveloRuntimeSettings::Active().IsChina() ? "_CN" : "");
    auto answer =
        co_await Quvelo::Services::Fetch(QuveloService::GetServiceURLWithQueryString(path));
    // Whatever somebody has put there meanwhile stays.
    if (answer.isSuccess() && !IsInitialized(id)) SetCards(id, ParseCards(answer.Text()));
}

bool Card::IsInitialized(std::string_view id) { return lists->contains(id); }

void Card::SetCards(const std::string& id, List cards) {
    if (!id.empty()) (*lists)[id] = std::move(cards);
}

// Looks for the list of the region first, under the region's name, "_" and the id, then for the id
// alone. Nothing means that no list was stored; an empty list means that no card in it is valid
// now.
std::optional<Card::List> Card::GetCards(std::string_view id) {
    if (id.empty()) return {};
    std::string region = engine::EnumName(QuveloRuntimeSettings::Active().region);
    auto found = lists->find(region + "_" + std::string(id));
    if (found == lists->end()) found = lists->find(id);
    if (found == lists->end()) return {};
    List valid;
    for (const auto& card : found->second) {
        if (card->IsValid() && IsValidCurrencyPackage(*card)) valid.push_back(card);
    }
    return valid;
}

Card::List Card::ParseCards(std::string_view text) {
    List cards;
    auto json = Json::Parse(text);
    if (!json) return cards;
    // Takes a bare list as well as an object that has it under "cards".
    const Json& rows = json->IsList() ? *json : (*json)["cards"];
    for (size_t i = 0; i < rows.Size(); ++i) {
        if (!rows[i].IsObject()) {
            engine::Log::Error("a card can't be read: " + rows[i].Write());
            // Ends the reading at the first row that is no object; the cards before it are kept.
            break;
        }
        auto card = Read(rows[i]);
        if (IsReasonable(*card)) cards.push_back(std::move(card));
    }
    return cards;
}
