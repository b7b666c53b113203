/*
 * Holds what the popups share whatever they list: unlocking, fetching assets, reading properties
 * and tabs from the service, and remembering what has been seen. The templates in the header call
 * it in a fixed course: on a tap, Unlock for locked content, then Fetch, then the derived Apply.
 * OnTryingBegins and OnTryingEnds bracket the time a popup is open, so that a popup closed without
 * a result leaves the picture's dirty flag as it was.
 */
#include "module/app/media-editor/panels/DecoPopupPresenter.h"

#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/net/Http.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.Common/settings/DateTimeUtils.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/media-editor/decoration/Stickers.h"
#include "module/app/media-editor/panels/NotifyNewContents.h"
#include "module/app/popup/ResultOf.h"
#include "module/app/studio/shop/ContentLockPopupController.h"

using engine::RoutineOf;

namespace {

// IsNew and MarkTabSeen have to build the same key, or a tab would stay new after it was chosen.
// The type is part of it because two types may have tabs with the same label.
std::string KeyOf(DecoModel::DecoType type, const std::string& label) {
    return engine::EnumName(type) + label;
}

}  // namespace

RoutineOf<DecoPopup::CatalogueContent> DecoPopup::Unlock(CatalogueContent locked) {
    // The listed entry may be out of date, so the lock is judged by what is found now.
    CatalogueContent content = co_await ContentsUtils::FindContent(locked->id);
    if (!content || content->id.empty()) co_return nullptr;
    if (!content->isLock || content->unlock) {
        ContentsUtils::Replace(content);
        co_return content;
    }
    // Whoever has earned the unlock is not asked again and goes straight on to UnlockByAdvert.
    if (!IsUnlockEarned(content->id)) {
        auto* question = TemplateFactory::Instantiate<ContentLockPopupController>();
        if (!question) co_return nullptr;
        question->content = content;
        question->Open();
        bool wants = co_await ResultOf(question);
        if (!wants) co_return nullptr;
    }
    if (!co_await UnlockByAdvert(content->id)) co_return nullptr;
    // The content is shared and const, so the flags are changed on a copy, which then replaces the
    // old entry.
    auto unlocked = std::make_shared<QuveloContent>(*content);
    unlocked->isLock = false;
    unlocked->unlock = true;
    ContentsUtils::Replace(unlocked);
    co_return unlocked;
}

RoutineOf<std::optional<DecoPopup::Asset>> DecoPopup::Fetch(std::string path,
                                                            QuveloAssetRequest::AssetType type,
                                                            DecoModel::DecoType use) {
    // An empty asset is a success here and leads to Apply; nullopt means failure, and the caller
    // marks the present content again.
    if (path.empty()) co_return Asset();
    const bool isSticker = use == DecoModel::DecoType::ImageSticker;
    auto asset = isSticker ? co_await Stickers::Fetch(path)
                           : co_await QuveloAssetRequest::Create(path, type);
    if (asset && *asset) co_return *asset;
    // It has come, but nobody can read it.
    const char* fault = asset ? "CC_EDITOR_ERROR_FORMAT" : "COMMON_ERROR_NETWORK_OCCURED";
    Toast::Show(Toast::Type::Error, Localization::Get(fault));
    co_return std::nullopt;
}

void DecoPopup::OnTryingBegins() {
    const auto* render = KivraAdapter::Get<IRenderController>();
    wasChanged_ = render && render->HasRenderDirty;
}

void DecoPopup::OnTryingEnds() const {
    auto* render = KivraAdapter::Get<IRenderController>();
    // With the flag false at opening, a filter that was tried and cancelled leaves it false. If it
    // was true from earlier work, it stays true.
    if (render && !hasResult_) render->HasRenderDirty = wasChanged_;
}

void DecoPopup::MarkSeen(DecoModel::DecoType type) { NotifyNewContents::WriteCurrentTime(type); }

RoutineOf<engine::Json> DecoPopup::FetchProperty(std::string name) {
    auto answer = co_await engine::Http::Send(
        {.url = QuveloService::GetServiceURLWithQueryString("properties/" + name)});
    if (!answer || !answer->Success()) {
        engine::Log::Error("NOTIFICATION SCHEDULE LOAD ERROR : " +
                           (answer ? answer->error : answer.Error().text));
        co_return engine::Json();
    }
    // A body that can't be parsed ends like a failed request, with an empty document, but without
    // a log entry.
    co_return engine::Json::Parse(answer->body).ValueOr({});
}

RoutineOf<std::vector<std::pair<std::string, std::string>>> DecoPopup::FetchTabs(
    std::string property, DecoModel::DecoType type) {
    std::vector<std::pair<std::string, std::string>> tabs;
    engine::Json document;
    if (!property.empty()) document = co_await FetchProperty(property);
    for (auto [keyword, label] : document["json"].Members()) {
        tabs.emplace_back(keyword, label.AsText());
    }
    std::string all = NotifyNewContents::KeywordOf(type);
    // Stands in when no property is named, the request fails or the list is empty. The keyword
    // then serves as label too.
    if (tabs.empty() && !all.empty()) tabs.emplace_back(all, all);
    co_return tabs;
}

RoutineOf<std::vector<DecoPopup::CatalogueContent>> DecoPopup::FindCatalogue(std::string keyword) {
    return ContentsUtils::FindContents(std::move(keyword));
}

bool DecoPopup::IsNew(DecoModel::DecoType type, const std::string& label, int64_t startDate) {
    return DateTimeUtils::IsNew(KeyOf(type, label), startDate);
}

void DecoPopup::MarkTabSeen(DecoModel::DecoType type, const std::string& label) {
    DateTimeUtils::RecordDate(KeyOf(type, label));
}
