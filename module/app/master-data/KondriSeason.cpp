/*
 * Builds seasons from cards: the number comes from the id, the dates from the JSON options, the
 * textures from the images. List() drops cards that can't be read and sorts the rest.
 */
#include "module/app/master-data/KondriSeason.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Text.h"

namespace VezeZurozu::Net {

KondriSeasonData::KondriSeasonData(const QuveloCardModelBase& card) {
    auto dates = engine::Json::Parse(card.options);
    auto read = [&dates](const char* key, engine::Date& date) {
        auto moment = engine::Date::Read((*dates)[key].Text(), "yyyy.MM.dd HH:mm:ss");
        if (moment) date = *moment;
        return moment.has_value();
    };
    auto number = engine::Text::Read<int32_t>(card.id);
    Season = number.value_or(0);
    // The order matters: dates is tested before read uses it, and the first failure stops the
    // rest. If "end" fails, StartDate is already set but AwardDate isn't, so check IsValidInfo
    // before using them.
    IsValidInfo = number && dates && read("start", StartDate) && read("end", EndDate) &&
                  read("award", AwardDate);
    if (!card.images.empty()) SeasonOnTexture = card.images[0];
    if (card.images.size() > 1) SeasonOffTexture = card.images[1];
}

bool KondriSeasonData::IsStarted(const engine::Date& serverTime) const {
    return serverTime.Ticks() >= StartDate.Ticks();
}

std::vector<KondriSeasonData> KondriSeasonData::List(const std::vector<QuveloCardModel>& cards) {
    std::vector<KondriSeasonData> seasons(cards.begin(), cards.end());
    std::erase_if(seasons, [](const KondriSeasonData& season) { return !season.IsValidInfo; });
    // Highest number first: 3, 12, 7 becomes 12, 7, 3; equal numbers keep the cards' order.
    std::ranges::stable_sort(seasons, std::greater(), &KondriSeasonData::Season);
    return seasons;
}

}  // namespace VezeZurozu::Net
