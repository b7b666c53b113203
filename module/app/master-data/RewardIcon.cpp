/*
 * Shows one reward at a time. SetRewardIcon hides all three objects, then chooses by type:
 * currencies switch on an icon at once, while items and events load a picture in a routine held by
 * showing_. The callback gets its kind and text without waiting for the picture, so a picture that
 * fails to load changes nothing in what was told.
 */
#include "module/app/master-data/RewardIcon.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Backgrounds.h"
#include "module/app/master-data/Items.h"

ENGINE_COMPONENT(MasterData::RewardIcon, "MasterData.RewardIcon", iconItem, iconCoin, iconVokk)

namespace MasterData {

using engine::Routine;

namespace {
constexpr const char* itemText = "QW_Quest_System_GetReward_Item";

void LogUnknown(const char* what, const std::string& id) {
    engine::Log::Warning(std::string("SetRewardIcon: Unknown ") + what + " type: " + id);
}
}  // namespace

void RewardIcon::SetRewardIcon(const std::string& type, const std::string& id, int32_t count,
                               Told onComplete) {
    // A picture still loading for the previous reward would otherwise switch iconItem on beside
    // the new one.
    showing_.Stop();
    iconItem->Object().SetActive(false);
    iconCoin->SetActive(false);
    iconVokk->SetActive(false);
    // Calling an empty std::function throws, so one that does nothing spares the branches below a
    // check.
    if (!onComplete) onComplete = [](const std::string&, const std::string&) {};
    std::string kind = engine::Text::Lower(type);
    if (kind == "item") {
        showing_ = engine::Dispatcher::Start(ShowItem(id, count, std::move(onComplete)), *this);
    } else if (kind == "asset") {
        ShowAsset(engine::Text::Lower(id), count, onComplete);
    } else if (kind == "event") {
        ShowEvent(id, count, onComplete);
    } else {
        onComplete("unknown", "");
    }
}

// The arguments are copies because the routine goes on after SetRewardIcon has returned and its
// references are gone. The game's own items come first; the catalogue is asked only for an id they
// don't have.
Routine RewardIcon::ShowItem(std::string id, int32_t count, Told onComplete) {
    if (auto item = Item::Get(id)) {
        onComplete("world", WorldLocalization::Get(itemText, item->GetName(), count));
        co_return co_await ShowPicture("Item/" + item->thumb, false);
    }
    auto content = co_await QuveloContentsExtention::FindContentAsync(id);
    if (!content) LogUnknown("item", id);
    // An id that the catalogue doesn't know either is still told as "quvelo", with an empty title,
    // and no picture follows.
    onComplete("quvelo", WorldLocalization::Get(itemText, content ? content->title : "", count));
    if (content) co_await ShowPicture(content->thumbnail, true);
}

Routine RewardIcon::ShowPicture(std::string path, bool isAddress) {
    iconItem->texture = nullptr;
    engine::Shared<engine::Texture> texture;
    if (isAddress) {
        auto came = co_await QuveloAssetRequest::Create(path);
        if (came) texture = came->Get<engine::Texture>();
    } else {
        auto came = co_await AssetAddressing::LoadAsset<engine::Texture>(path).answer;
        if (came) texture = *came;
    }
    // iconItem stays hidden then, as only the lines below switch it on.
    if (!texture) co_return engine::Log::Warning("a reward without its picture: " + path);
    iconItem->texture = texture;
    iconItem->Object().SetActive(true);
}

void RewardIcon::ShowAsset(const std::string& id, int32_t count, const Told& onComplete) {
    struct Currency {
        const char* id;
        const char* text;
        engine::SceneObject* icon;
    };
    for (const Currency& currency :
         {Currency{"coin", "QW_Quest_System_GetReward_Coin", iconCoin.Get()},
          Currency{"vokk", "QW_Quest_System_GetReward_Vokk", iconVokk.Get()}}) {
        if (id != currency.id) continue;
        currency.icon->SetActive(true);
        return onComplete(id, WorldLocalization::Get(currency.text, count));
    }
    // The id is in lower case by now, so "Gold" is logged as "gold".
    LogUnknown("asset", id);
    onComplete("unknown", "");
}

void RewardIcon::ShowEvent(const std::string& id, int32_t count, const Told& onComplete) {
    auto event = BackgroundEvent::GetByEventId(id);
    if (!event) {
        LogUnknown("event", id);
        return onComplete("unknown", "");
    }
    // Kept in showing_ so that the next SetRewardIcon can stop it.
    showing_ = engine::Dispatcher::Start(ShowPicture("Item/" + event->thumbnail, false), *this);
    onComplete("event", WorldLocalization::Get(event->localize_get, count));
}

}  // namespace MasterData
