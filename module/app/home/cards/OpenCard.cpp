/*
 * Opens the link of a card and reports the click. OpenCard first asks MayOpen about the scheme,
 * then adds the list's hash tag and place to a copy of the link, opens it and sends the event
 * through Report. A party game's link gets no additions, but an event of its own if there is a
 * list.
 */
#include <algorithm>

#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/app/application/Links.h"
#include "module/app/home/cards/CardsController.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"

using engine::Json;
using engine::Text;

namespace {

/// These go where they lead as they are, and count as games.
constexpr const char* partyGame = "PARTY GAME";

/// The link's own text stays as it is.
void Append(std::string& link, std::string_view name, const std::string& value) {
    if (value.empty()) return;
    size_t end = std::min(link.find('#'), link.size());
    std::string added = link.substr(0, end).contains('?') ? "&" : "?";
    link.insert(end, added.append(name).append("=").append(engine::Url::Escape(value)));
}

bool WantsNoReport(const std::string& link) {
    auto url = engine::Url::Parse(link);
    // A link that can't be parsed expresses no wish, so its click is reported.
    if (!url) return false;
    auto query = HttpUtility::GetQueryStrings(*url);
    auto wish = query.find("ignoreCardBaseAnalytics");
    return wish != query.end() && Text::Lower(wish->second) == "true";
}

void Report(const QuveloCardModelBase& card, const CardsController* list,
            std::string_view viewType) {
    Json data = Json::Object();
    data.Set("id", card.id).Set("title", card.title).Set("type", card.type);
    // Without a view type the card stands for itself: the event gets the list's place, or its
    // cardsId if that is empty, and is named by the card's type. A card's eventKey replaces that
    // name in either case.
    if (viewType.empty()) {
        if (list) data.Set("place", list->Place.empty() ? list->cardsId : list->Place);
        viewType = card.type;
    }
    std::string event = card.eventKey;
    if (event.empty()) event = QuveloAnalyticsKey::EVENT_KEY_PREFIX_CARD + std::string(viewType);
    QuveloAnalytics::CustomEvent(event, data);
}

}  // namespace

bool MayOpen(std::string_view link) {
    std::string lower = Text::Lower(QuveloURLSchemeDefinitions::WithoutAlias(std::string(link)));
    constexpr std::string_view schemes[] = {"http://", "https://", "itms-apps://", "quvelo://"};
    return std::ranges::any_of(
        schemes, [&lower](std::string_view scheme) { return lower.starts_with(scheme); });
}

void OpenCard(const QuveloCardModelBase& card, const CardsController* list,
              std::string_view viewType) {
    std::string link = card.primaryButtonLink;
    if (!MayOpen(link)) return;
    if (card.header == partyGame) {
        constexpr const char* event = QuveloAnalyticsKey::EVENT_KEY_PARTY_GAME_START;
        if (list) QuveloAnalytics::CustomEvent(event, Json::Object().Set("place", list->cardsId));
        if (list) QuveloAnalytics::AppendEventCount(event);
    } else if (list) {
        Append(link, "hashTag", list->HashTag);
        Append(link, "place", list->Place);
    }
    Links::OpenWithUrl(link, true);
    // The wish is read from the card's own link, not from the extended copy. A view type overrules
    // it.
    if (!viewType.empty() || !WantsNoReport(card.primaryButtonLink)) Report(card, list, viewType);
}
