/*
 * Shows the user's saved outfits as pictures and hands back the one that is confirmed. Load fills
 * outfits_ and the list, a choice there fetches that outfit's contents, and OnContents turns them
 * into picked_ together with the earliest expiry. OnConfirm then gives picked_ to whoever waits
 * for the popup. The button's interactable state guards all this: it is off until picked_ belongs
 * to the chosen row and nothing in it has run out.
 */
#include "module/app/world/outfit/WorldCoordiCollectionPopup.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/catalogue/SavedOutfit.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/world/outfit/Outfits.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldCoordiCollectionPopup, "QuveloWorld.WorldCoordiCollectionPopup",
                 list, equipButton)
ENGINE_COMPONENT(QuveloWorld::WorldCoordiCollectionCellView,
                 "QuveloWorld.WorldCoordiCollectionCellView", thumbnail, selectedMark)

namespace QuveloWorld {

void WorldCoordiCollectionPopup::OnStart() {
    equipButton->interactable = false;
    list->chosen.Add(*this, [this](int index) { UpdateSelectedIndex(index); });
    Start(Load());
}

void WorldCoordiCollectionPopup::Tell(Arrival arrival) {
    list->empty->Get<WhyEmpty>()->Tell(arrival, "QW_Coordi_Empty", [this] { Start(Load()); });
}

engine::Routine WorldCoordiCollectionPopup::Load() {
    Tell(Arrival::Waits);
    auto request = Quvelo::Services::QuveloServiceManager::CharacterCoordiListRequest({});
    co_await request;
    auto saved = request.isSuccess() ? request.Value() : nullptr;
    if (saved) outfits_ = saved->coordiList;
    Tell(saved ? Arrival::HasCome : Arrival::HasFailed);
    std::vector<std::string> pictures;
    // Pictures keep the order of outfits_, because the list reports a choice by its index alone.
    for (const auto& outfit : outfits_) pictures.push_back(outfit.coordiPic);
    equipButton->Object().SetActive(!pictures.empty());
    list->Show(std::move(pictures));
}

void WorldCoordiCollectionPopup::UpdateSelectedIndex(int index) {
    if (index < 0 || size_t(index) >= outfits_.size()) return;
    // Until the new contents are here picked_ still holds the former outfit, and OnConfirm must
    // not give that one.
    equipButton->interactable = false;
    const QuveloCharacterCoordiDetail& detail = outfits_[size_t(index)].coordi;
    // detail is copied into the callback, as another Load may replace outfits_ before the answer
    // comes.
    contents_.Ask(FindOutfit(detail), [this, detail](const auto& found) {
        if (found) return OnContents(*found, detail);
        WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_NETWORK");
        list->Choose(-1);  // so that another tap tries again
    });
}

void WorldCoordiCollectionPopup::OnContents(const std::vector<QuveloContent>& contents,
                                            const QuveloCharacterCoordiDetail& detail) {
    picked_ = {};
    minExpireTime_.reset();
    for (const QuveloContent& content : contents) {
        std::string worn = content.id;
        std::string color;
        for (const auto& each : detail.colors) {
            bool isIts = engine::Text::Equal(each.property, engine::EnumName(content.property),
                                             engine::LetterCase::Any);
            // Id "a1" with colour "ff0000" becomes "a1#ff0000", which Outfits splits again at the
            // '#'. Without a colour of its own the piece is just "a1".
            if (isIts) color = "#" + each.color;
        }
        picked_.pieces.emplace_back(content.property, worn + color);
        if (!content.isFixedTerm) continue;
        picked_.hasFixedTerms = true;
        // The first fixed-term piece is compared with itself, later ones with the earliest so far:
        // 5000 and then 3000 leaves 3000.
        minExpireTime_ =
            std::min(minExpireTime_.value_or(content.ExpiringDate()), content.ExpiringDate());
    }
    equipButton->interactable = !HasExpired();
}

bool WorldCoordiCollectionPopup::HasExpired() const {
    constexpr int64_t soon = 1000;
    // Less than a second left counts as expired: 900 ms is too late, 1000 ms is still in time.
    // Without a fixed term it can't expire.
    bool hasExpired = minExpireTime_ && *minExpireTime_ - engine::Time::UtcMs() < soon;
    if (hasExpired) WorldToast::Show(TOAST_PRESET::COORDI, "FIXED_TERM_WORLD_EXPIRED");
    return hasExpired;
}

void WorldCoordiCollectionPopup::OnConfirm() {
    if (!equipButton->interactable) return;
    // Time has passed since the outfit was picked, so a piece may have run out while the popup
    // stood open.
    equipButton->interactable = !HasExpired();
    if (!equipButton->interactable) return;
    Outfits::Tell("mycoordi", engine::Json::Object());
    Choose(picked_);
}

void WorldCoordiCollectionCellView::RefreshCellView() {
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnail, Data());
}

}  // namespace QuveloWorld
