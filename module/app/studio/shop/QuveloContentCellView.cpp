/*
 * Cells that show one piece of catalogue content: its texts, price or ownership mark, badge, lock
 * and picture. RefreshCellView fills in the data and starts LoadThumbnail, which either has the
 * picture drawn, if the virtual Rendered asks for it, or loads it from its address. Both ways end
 * in ShowThumbnail. The lock is followed separately, by a watch set up in OnCreate.
 */
#include "module/app/studio/shop/QuveloContentCellView.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Assets/UntilThere.h"

ENGINE_COMPONENT(QuveloContentCellView, "QuveloContentCellView", text, priceText, thumbnail, badge,
                 noneThumbnail, priceGroup, lockIcon, hasItemIcon)
ENGINE_COMPONENT(QuveloRenderedContentCellView, "QuveloRenderedContentCellView")
ENGINE_COMPONENT(QuveloPoseContentCellView, "QuveloPoseContentCellView")
ENGINE_COMPONENT(QuveloContentCategory, "QuveloContentCategory", rawCategory)
ENGINE_COMPONENT(QuveloContentBehaviour, "QuveloContentBehaviour")

namespace {
void SetShown(const engine::Ref<engine::SceneObject>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}
}  // namespace

void QuveloContentCellView::OnCreate() {
    // ShowLock uses lockIcon unchecked and relies on this exit. A cell without the icon thus
    // ignores isLock and leaves clickable alone.
    if (!lockIcon) return;
    engine::Watch(
        *this, [this] { return Data() && Data()->isLock; },
        [this](bool isLocked) { ShowLock(isLocked); });
}

void QuveloContentCellView::ShowLock(bool isLocked) {
    constexpr float faint = 0.2F;
    lockIcon->SetActive(isLocked);
    clickable = !isLocked;
    // Alpha alone changes, so the picture's tint survives locking and unlocking.
    if (thumbnail) thumbnail->color.a = isLocked ? faint : 1;
}

void QuveloContentCellView::RefreshCellView() {
    if (!Data()) return;
    const QuveloContent& content = *Data();
    Object().name = content.id;
    if (text) text->text = content.id;
    if (priceText) priceText->text = engine::Format("{0:#,0}", content.price);
    bool isOwned = content.hasItem();
    SetShown(priceGroup, content.price > 0 && !isOwned);
    // Price 500 and not owned shows the price; 500 and owned, or price 0, shows this mark instead.
    // With an empty path the mark stays off.
    SetShown(hasItemIcon, !content.path.empty() && (content.price <= 0 || isOwned));
    if (badge) badge->Show(content.Badge());
    if (thumbnail) LoadThumbnail();
}

void QuveloContentCellView::LoadThumbnail() {
    // An earlier picture may still be on its way when the cell is refreshed; both sources are
    // dropped first, or it could land on the new content.
    loading_.Stop();
    loaded_ = {};
    rendered_.Clear();
    thumbnail->Object().SetActive(false);
    if (auto wish = Rendered()) {
        // A failed drawing becomes an empty picture, so noneThumbnail appears.
        return rendered_.Ask(wish->Take(),
                             [this](const auto& picture) { ShowThumbnail(picture.ValueOr({})); });
    }
    const std::string& address = Data()->thumbnail;
    if (address.empty()) return ShowThumbnail({});
    auto show = [this](const QuveloAssetRequest::RequestResult& result) {
        loaded_ = result;
        ShowThumbnail(result.Get<engine::Texture>());
    };
    loading_ = engine::Dispatcher::Start(
        LoadUntilThere(address, QuveloAssetRequest::AssetType::Texture, show), *this);
}

void QuveloContentCellView::ShowThumbnail(const AvatarThumbnail::Texture& picture) {
    TextureDownloaderExtensions::Show(*thumbnail, picture);
    thumbnail->Object().SetActive(bool(picture));
    SetShown(noneThumbnail, !picture);
    // Runs for an empty picture as well, after visibility is settled.
    OnRendered();
}

std::optional<AvatarThumbnail> QuveloRenderedContentCellView::Rendered() const {
    // No wish sends LoadThumbnail on to the address. Data() is unchecked because RefreshCellView
    // has tested it before.
    if (!Data()->thumbnail.empty()) return {};
    return AvatarThumbnail{.asset = Data()->path, .look = AvatarThumbnail::Expression};
}

std::optional<AvatarThumbnail> QuveloPoseContentCellView::Rendered() const {
    // Here the thumbnail field names the asset to draw, and since a wish is returned every time,
    // nothing is loaded from it as an address.
    return AvatarThumbnail{.asset = Data()->thumbnail};
}
