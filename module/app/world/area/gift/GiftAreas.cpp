/*
 * Turns taps on things of the map into something to hold, an item used on the user, or clothes.
 * Each area takes the list that counts for the region and has one setting picked from it. Then
 * HeldObjects, Items or a request to the room does the rest, and an area changes nothing of the
 * avatar by itself. WelcomeClothes comes in without a tap: it chooses among the clothes areas
 * marked for entering and clicks one for the user.
 */
#include "module/app/world/area/gift/GiftAreas.h"

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/area/SoldContent.h"
#include "module/app/world/area/gift/PickSetting.h"
#include "module/app/world/item/Items.h"

using namespace QuveloWorld;

ENGINE_COMPONENT(WorldItemObjectSetting, "QuveloWorld.WorldItemObjectSetting", rate, key)
ENGINE_COMPONENT(WorldDecorationObjectSetting, "QuveloWorld.WorldDecorationObjectSetting", rate,
                 contentId)
ENGINE_COMPONENT(LegacyWorldDecorationObjectSetting,
                 "QuveloWorld.LegacyWorldDecorationObjectSetting")
ENGINE_COMPONENT(WorldAttachObjectArea, "QuveloWorld.WorldAttachObjectArea", attachObjectSettings,
                 attachObjectSettingsChina)
ENGINE_COMPONENT(WorldAttachPaidObjectArea, "QuveloWorld.WorldAttachPaidObjectArea", id)
ENGINE_COMPONENT(WorldItemObjectArea, "QuveloWorld.WorldItemObjectArea", itemObjectSettings,
                 itemObjectSettingsChina, triggerOnEnter, animationKey, animationLength)
ENGINE_COMPONENT(WorldDecorationObjectArea, "QuveloWorld.WorldDecorationObjectArea",
                 decorationObjectSettings, decorationObjectSettingsChina, category, triggerOnEnter)
ENGINE_COMPONENT(WelcomeClothes, "QuveloWorld.WelcomeClothes")

namespace QuveloWorld {

namespace {

template <typename Settings>
const Settings& OfRegion(const Settings& usual, const Settings& china) {
    // An empty list for China counts as none, so a map that fills in just the usual list works
    // there too.
    bool isChina = QuveloRuntimeSettings::Active().IsChina() && !china.empty();
    return isChina ? china : usual;
}

}  // namespace

// --- To hold ---------------------------------------------------------------------------------------

const WorldAttachObjectArea::Settings& WorldAttachObjectArea::ActiveSettings() const {
    return OfRegion(attachObjectSettings, attachObjectSettingsChina);
}

void WorldAttachObjectArea::OnCreate() {
    WorldObjectArea::OnCreate();
    // Offered under their names before anybody taps, because the room later sends just the name
    // and the setting has to be found by it.
    for (const auto& setting : ActiveSettings()) HeldObjects::Offer(setting);
}

void WorldAttachObjectArea::OnClick() {
    auto* held = VezeZurozu::Net::RoomController::Find<HeldObjects>();
    if (held) held->TakeOne(ActiveSettings());
}

void WorldAttachPaidObjectArea::OnCreate() {
    WorldAttachObjectArea::OnCreate();
    // The content may be found later than this. Until then content_ is empty and a click does
    // nothing.
    OfferContent(*this, id, content_);
}

void WorldAttachPaidObjectArea::OnClick() {
    auto* held = VezeZurozu::Net::RoomController::Find<HeldObjects>();
    if (held && content_) held->Sell(*content_, ActiveSettings());
}

// --- To use, to wear -------------------------------------------------------------------------------

void WorldItemObjectArea::OnClick() {
    auto setting = PickSetting(OfRegion(itemObjectSettings, itemObjectSettingsChina));
    auto* items = VezeZurozu::Net::RoomController::Find<Items>();
    // The setting is tested first because its key is read in the same expression. Whatever fails
    // here, nothing is sent to the statistics.
    bool isUsed =
        setting && items && items->TryActivateItem(setting->key, animationKey, animationLength);
    if (!isUsed) return;
    engine::Json data = engine::Json::Object();
    data.Set("roomtype", PublicOrPrivate()).Set("objtype", "item");
    data.Set("objid", Object().Path()).Set("value", setting->key);
    SendMapStatistics("quveloworld.interactionobj", std::move(data));
}

void WorldDecorationObjectArea::OnClick() {
    auto setting = PickSetting(OfRegion(decorationObjectSettings, decorationObjectSettingsChina));
    if (!setting) return;
    VezeZurozu::Net::World::DecorationObjectEvent::SendDecorate(engine::EnumName(category),
                                                                setting->contentId, true)
        .Then(*this, {}, VezeZurozu::Net::OnRpcException());
}

float WorldDecorationObjectArea::TotalRate() const {
    float total = 0;
    for (const auto& setting : OfRegion(decorationObjectSettings, decorationObjectSettingsChina)) {
        // Empty entries of the list add nothing. Rates of 1 and 2 with an empty entry between them
        // give 3.
        if (setting) total += setting->rate;
    }
    return total;
}

void WelcomeClothes::OnAvatar(PlayerInfo& player) {
    // The exchange stands last, so that other players, or the user while not playing, don't use up
    // the one time. It is used up even if the map then has no area to choose.
    if (!player.IsLocal() || !player.Plays() || std::exchange(isDressed_, true)) return;
    auto areas = engine::Scenes::All<WorldDecorationObjectArea>();
    std::erase_if(areas, [](const auto* area) { return !area->triggerOnEnter; });
    // An area weighs as much as its settings together: one with rates 1 and 2 counts 3 against
    // another with a single rate of 1. The click then picks within the chosen area, so the choice
    // is made in two steps.
    auto* chosen = PickByRate(areas, [](const auto* area) { return area->TotalRate(); });
    if (chosen) (*chosen)->OnClick();
}

}  // namespace QuveloWorld
