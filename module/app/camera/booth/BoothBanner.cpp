/*
 * Fills the base class's cell with a booth's advertisement or hides it, and prepares in ShowFor
 * the analytics event that Follow sends before the link opens, so ShowFor has to come first.
 */
#include "module/app/camera/booth/BoothBanner.h"

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/app/home/cards/Card.h"

ENGINE_COMPONENT(BoothBanner, "BoothBanner", thumbnailImage, title)
ENGINE_CALLS(BoothBanner, Follow, Hide)

void BoothBanner::ShowFor(const QuveloBoothContent& booth) {
    const auto& shown = booth.banner;
    bool isThere = shown && !shown->image.empty() && shown->IsValid();
    Object().SetActive(isThere);
    if (!isThere) return;
    auto card = std::make_shared<Card>();
    card->thumbnail = shown->image;
    card->primaryButtonLink = shown->link;
    SetData(std::shared_ptr<const QuveloCardModelBase>(std::move(card)));
    event_ = engine::Json::Object()
                 .Set("place", "booths")
                 .Set("boothId", booth.content ? booth.content->id : "")
                 .Set("url", shown->link);
    auto [width, height] = shown->imageSize;
    engine::UiRect& place = engine::UiRect::Of(Object());
    // The width stays and the height follows the picture: 640 by 160 in a place 320 wide gives 80.
    // An unknown size leaves the height alone.
    if (width > 0 && height > 0) place.SetHeight(place.Width() * float(height) / float(width));
}

void BoothBanner::Follow() {
    QuveloAnalytics::CustomEvent("editor_banner", event_);
    OnButtonClick();
}

void BoothBanner::Hide() { Object().SetActive(false); }
