/*
 * Turns a message's booth into a template, a number of places and a shape, and from these works
 * out which avatars to add, repeat or drop. Load has to succeed before the rest is used: until
 * then there are no places, and Fill would empty its list.
 */
#include "module/QUVELO.Renderer/BoothStage.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO/photo/QuveloBooth.h"

namespace Quvelo {

using engine::Error;
using engine::Json;
using engine::Result;

engine::RoutineOf<Result<>> BoothStage::Load(Json renderData) {
    Json booth = renderData;
    std::string id(booth.IsText() ? booth.Text() : booth["id"].Text());
    if (!booth["content"].IsObject() && !id.empty()) {
        auto request = QuveloBoothContent::GetContent(id);
        co_await request;
        // The answer replaces the message's data as a whole, so the moment to show is carried
        // over.
        booth = request.Json();
        if (booth.IsObject() && renderData["time"].IsNumber())
            booth.Set("time", renderData["time"]);
    } else if (!booth["content"].IsObject()) {
        co_return Error{"The renderData is invalid."};
    }
    if (!booth.IsObject()) co_return Error{"The renderData is invalid."};
    description_ = booth;
    std::string path(booth["content"]["path"].Text());
    if (path.empty()) co_return Error{"invalid photobooth content"};
    auto loaded =
        co_await QuveloAssetRequest::Create(path, QuveloAssetRequest::AssetType::ObjectTemplate);
    if (!loaded) {
        engine::Log::Warning(loaded.Error().text);
        co_return loaded.Error();
    }
    content_ = *loaded;
    template_ = content_.Get<engine::Template>();
    if (!template_) co_return Error{"invalid photobooth content"};

    for (const Json& hash : booth["defaultCharacterHashCodes"]) defaults_.push_back(hash.AsText());
    places_ = QuveloBooth::Figures(template_->Root()).size();
    // With four places and a maxUserCount of 1 all four get filled; with 4 or more, empty ones
    // stay empty. A negative count becomes 0, as the cast would make it huge.
    fillsAll_ = places_ > size_t(std::max<int64_t>(booth["maxUserCount"].AsInt(1), 0));
    float own = QuveloBooth::AspectRatio(template_->Root());
    aspectRatio_ = booth["aspectRatio"].AsFloat();
    // Negated so that NaN is replaced too. The renderer divides by this ratio.
    if (!(aspectRatio_ > 0)) aspectRatio_ = own > 0 ? own : 1;
    co_return engine::Nothing();
}

size_t BoothStage::MissingAvatars(size_t brought) const {
    return fillsAll_ && brought < places_ ? places_ - brought : 0;
}

std::vector<std::string> BoothStage::DefaultAvatars(size_t count) const {
    return {defaults_.begin(), defaults_.begin() + ptrdiff_t(std::min(count, defaults_.size()))};
}

void BoothStage::Fill(std::vector<QuveloMetadata>& avatars) const {
    // Counted before the list grows, so only those brought repeat: A, B in five places become A,
    // B, A, B, A. With none brought there is nothing to repeat, and the modulo is never reached.
    size_t brought = avatars.size();
    for (size_t i = brought; fillsAll_ && brought > 0 && i < places_; ++i)
        avatars.push_back(avatars[i % brought].Clone());
    if (avatars.size() > places_)
        avatars.erase(avatars.begin() + ptrdiff_t(places_), avatars.end());
}

}  // namespace Quvelo
