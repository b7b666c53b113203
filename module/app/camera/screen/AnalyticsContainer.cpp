/*
 * Collects what is reported about a picture or video and turns it into JSON. Describe reads the
 * screen's present state from its controllers into a container, and GetAllAnalytics adds kind,
 * mode and place. MergeAndGetAllAnalytics also takes in the JSON of an earlier screen: both sides
 * become containers again, Merge joins them, and ToDictionary writes the result. Place and ratio
 * are no fields of the container, so they are set on the JSON after that step.
 */
#include "module/app/camera/screen/AnalyticsContainer.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/KIVRA/ACConfig.h"

// The words given here are what goes into the JSON, and what an earlier screen's JSON is read back
// by.
ENGINE_ENUM(BasePopupPresenter::CameraMode, none, action, room, normal, ar)
ENGINE_ENUM(AnalyticsContainer::BGType, ar, image, room, color)
ENGINE_ENUM(AnalyticsContainer::MediaType, photo, video)
ENGINE_ENUM(AnalyticsContainer::MemberState, original, change)
ENGINE_ENUM(AnalyticsContainer::MusicSource, quvelo, user)
ENGINE_RECORD(AnalyticsContainer, boothId, boothDate, bg, bgDetail, useText, trim, musicId,
              filterId, stickerId, useARmoji, mediaType, member, mode, cameraType, musicSource)

namespace {

void Append(std::string& list, const std::string& more) {
    // "1" and then "2" give "1,2"; an empty text adds no comma.
    if (!more.empty()) list += (list.empty() ? "" : ",") + more;
}

}  // namespace

void AnalyticsContainer::AddBooth(const QuveloBoothContent& booth) {
    // Comes before the check for content, so a changed booth counts even when it has none.
    if (booth.IsChanged) member = MemberState::change;
    if (!booth.content) return;
    Append(boothId, booth.content->id);
    Append(boothDate, booth.content->StartDate().Text("yyyy-MM-dd"));
}

void AnalyticsContainer::SetMusic(const std::string& id) {
    musicId = id;
    // An id that begins with "BGM_" is the product's own music, every other one the user's. An
    // empty id clears the music but leaves the source as it was.
    if (!id.empty()) musicSource = id.starts_with("BGM_") ? MusicSource::quvelo : MusicSource::user;
}

void AnalyticsContainer::Merge(const AnalyticsContainer& data) {
    // Ids and dates of both are strung together, the former ones first. Trim, music and media type
    // are those of `data`, even when empty; a filter gives way only to another filter. What isn't
    // named here, such as the background, stays that of the former.
    Append(boothId, data.boothId);
    Append(boothDate, data.boothDate);
    Append(stickerId, data.stickerId);
    useText = useText || data.useText;
    if (!data.filterId.empty()) filterId = data.filterId;
    trim = data.trim;
    musicId = data.musicId;
    mediaType = data.mediaType;
}

engine::Json AnalyticsContainer::ToDictionary() const {
    engine::Json dictionary = engine::Json::Object();
    engine::Json all = engine::ToJson(*this, engine::JsonStyle::Names);
    for (auto [name, value] : all.Members()) {
        // Only empty texts are left out. A false or a number still goes in.
        if (!value.IsText() || !value.Text().empty()) dictionary.Set(name, value);
    }
    return dictionary;
}

// --- Of a screen -----------------------------------------------------------------------------------

void BasePopupPresenter::Describe(AnalyticsContainer& analytics) const {
    // A screen may lack some of these controllers; what they would tell then keeps its default.
    if (auto* placement = KivraAdapter::Get<IPlacementController>()) {
        for (const auto& content : placement->ArObjectsOnPlane()) {
            analytics.AddBooth(content->BoothContent);
        }
    }
    using BGType = AnalyticsContainer::BGType;
    auto* bg = KivraAdapter::Get<IBgController>();
    Backdrop shown = bg ? bg->Background() : Backdrop();
    constexpr size_t prefix = std::string_view("COLOR_").size();
    if (shown.IsColor()) {
        analytics.bg = BGType::color;
        // "COLOR_" has six letters, so "COLOR_RED" is told as "RED". The id must have at least
        // that many, as substr throws beyond the end.
        analytics.bgDetail = ColorId::ConvertToBgId(shown.color).substr(prefix);
    } else if (shown.picture) {
        analytics.bg = shown.id == "LOCAL_ROOM" ? BGType::room : BGType::image;
        analytics.bgDetail = shown.id;
    }
    auto* filter = KivraAdapter::Get<IFilterController>();
    if (filter) analytics.filterId = filter->Filter().id;
    analytics.useARmoji = KIVRA::ACConfig::Now().IsArMojiEnabled;
}

void BasePopupPresenter::AddRatio(engine::Json& analytics) const {
    if (AnalyticsRatio.empty()) return;
    std::string ratio = AnalyticsRatio;
    if (ratio == "Original") {
        // Rounded to two places: 0.5625 becomes 56.25, then 56, then 0.56.
        ratio += "_" + engine::Text::Of(std::nearbyint(AspectRatio * 100) * 0.01);
    } else {
        // "Ratio9To16" becomes "9:16".
        ratio = engine::Text::Replace(engine::Text::Replace(ratio, "Ratio", ""), "To", ":");
    }
    analytics.Set("ratio", ratio).Set("ratioChanged", AnalyticsRatioChanged);
}

engine::Json BasePopupPresenter::GetAllAnalytics(const std::string& place, bool isVideo,
                                                 CameraMode mode) const {
    AnalyticsContainer analytics;
    using MediaType = AnalyticsContainer::MediaType;
    analytics.mediaType = isVideo ? MediaType::video : MediaType::photo;
    analytics.mode = mode;
    analytics.trim = UseTrim;
    Describe(analytics);
    return analytics.ToDictionary().Set("place", place);
}

engine::Json BasePopupPresenter::MergeAndGetAllAnalytics(const std::string& place, bool isVideo,
                                                         const std::string& former) const {
    engine::Json now = GetAllAnalytics(place, isVideo, CameraMode::none);
    // Nothing came before, so the ratio is added directly, and so are the details of the booth the
    // screen was opened with, if there is one.
    if (former.empty()) {
        AddRatio(now);
        const auto& booth = PreConditionFromScheme.BoothContent;
        if (!booth) return now;
        std::vector<std::string> keywords;
        if (booth->content) keywords = booth->content->keywords;
        return now.Set("boothMember", booth->maxUserCount)
            .Set("boothKeyword", engine::Text::Join(keywords, ","))
            .Set("boothShot", engine::Text::Join(booth->cameraType, ","));
    }
    // Text that can't be parsed is replaced by an empty Json, so a broken report doesn't stop this
    // one.
    auto merged =
        engine::FromJson<AnalyticsContainer>(engine::Json::Parse(former).ValueOr(engine::Json()));
    merged.Merge(engine::FromJson<AnalyticsContainer>(now));
    // The place is set anew, as neither container has kept it; it is the present one, not the
    // former.
    engine::Json all = merged.ToDictionary().Set("place", place);
    AddRatio(all);
    return all;
}
