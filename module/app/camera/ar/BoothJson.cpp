/*
 * Reads the extras of a booth from JSON and applies them to the present session. Of picks the text
 * to read; Load then sets the light, the background, the filter and the music one after another,
 * and skips each part that is empty or can't be found.
 */
#include "module/app/camera/ar/BoothJson.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/graphics/Light.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/camera/booth/ContentsUtils.h"

ENGINE_RECORD(FxTrigger::FX, goName, slotNumber)
ENGINE_RECORD(DurationItem, id, begin, end)
ENGINE_RECORD(BoothJson, lightCount, ambientLight, transparent, bg, filter, bgm, characters,
              effects)

namespace {

/// Null when it can't be had.
engine::RoutineOf<engine::Shared<engine::Texture>> FindPicture(std::string id) {
    auto content = co_await ContentsUtils::FindContent(std::move(id));
    if (!content || content->path.empty()) co_return nullptr;
    auto loaded =
        co_await QuveloAssetRequest::Create(content->path, QuveloAssetRequest::AssetType::Texture);
    if (!loaded) co_return nullptr;
    co_return loaded->Get<engine::Texture>();
}

}  // namespace

std::optional<BoothJson> BoothJson::Parse(std::string_view json) {
    if (engine::Text::Trim(json).empty()) return std::nullopt;
    auto read = engine::Json::Parse(json);
    // Valid JSON that isn't an object, such as a list, counts as unreadable too.
    if (!read || !read->IsObject()) return std::nullopt;
    return engine::FromJson<BoothJson>(*read);
}

std::optional<BoothJson> BoothJson::Of(const QuveloBoothContent& booth) {
    auto own = Parse(booth.json);
    // The booth's own text wins as a whole and isn't merged: fields it leaves out are not filled
    // from its content. The content's text is used only if the own one is empty or unreadable.
    return own || !booth.content ? own : Parse(booth.content->json);
}

engine::Routine BoothJson::Load() const {
    // The record may be gone before all is there.
    BoothJson wish = *this;
    if (auto light = ColorId::ParseToColor(wish.ambientLight)) engine::Light::SetAmbient(*light);
    if (wish.bg.starts_with('#')) {
        // ParseToColor wants bare digits, so the "#" is cut off here; ambientLight is stored
        // without one.
        auto color = ColorId::ParseToColor(wish.bg.substr(1));
        auto* background = KivraAdapter::Get<IBgController>();
        if (color && background) background->SetBackground(Backdrop::Of(*color));
    } else if (!wish.bg.empty()) {
        auto picture = co_await FindPicture(wish.bg);
        // Asked for after the wait, because the session and its controllers may have changed while
        // the picture loaded.
        auto* background = KivraAdapter::Get<IBgController>();
        if (picture && background) background->SetBackground({.id = wish.bg, .picture = picture});
    }
    if (!wish.filter.empty()) {
        auto table = co_await FindPicture(wish.filter);
        auto* filter = KivraAdapter::Get<IFilterController>();
        if (table && filter) filter->SetFilter({.id = wish.filter, .table = table});
    }
    if (!wish.bgm || wish.bgm->id.empty()) co_return;
    auto track = co_await ContentsUtils::FindContent(wish.bgm->id);
    auto* popups = *IDecorationPopups::Installed;
    if (track && popups) co_await popups->PlayMusic(track);
}
