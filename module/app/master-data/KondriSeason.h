#pragma once

#include <string>
#include <vector>

#include "engine/base/Date.h"
#include "module/QUVELO.API/catalogue/QuveloCardModel.h"

namespace VezeZurozu::Net {

/// A season in which building worlds is rewarded, as a card of the home screen tells of it.
struct KondriSeasonData {
    /// The cards' id in the home's lists.
    static constexpr const char* cards = "kondrirewards";

    int32_t Season = 0;
    engine::Date StartDate;
    engine::Date EndDate;
    engine::Date AwardDate;
    /// Addresses of pictures.
    std::string SeasonOnTexture;
    std::string SeasonOffTexture;
    /// False when the card lacks its number or a date.
    bool IsValidInfo = false;

    explicit KondriSeasonData(const QuveloCardModelBase& card);
    bool IsStarted(const engine::Date& serverTime) const;
    /// The valid ones, the latest first.
    static std::vector<KondriSeasonData> List(const std::vector<QuveloCardModel>& cards);
};

}  // namespace VezeZurozu::Net
