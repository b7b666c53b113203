/*
 * Shows stickers in the popup's list, moving ones as they move, and puts the chosen one onto the
 * picture. The base class builds each cell, and GetCellView then switches its thumbnail between
 * moving and still. Apply gets a chosen sticker, creates and places it, reports it to its observer
 * and closes the popup with the content.
 */
#include "module/app/media-editor/panels/DecoStickerPresenter.h"

#include "engine/base/Record.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/Stickers.h"
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"
#include "module/app/media-editor/panels/CameraRenderedContentCellView.h"

ENGINE_COMPONENT(DecoStickerPresenter, "DecoStickerPresenter", decoType, collectionView,
                 cellTemplate, keyOfProperty, keywordTab)
ENGINE_CALLS(DecoStickerPresenter, Cancel)

/// What moves on the picture does so in the list: then its thumbnail has four pictures.
Quvelo::UI::CollectionViewCell* DecoStickerPresenter::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int cellIndex) {
    auto* cell = DecoPopupTabPresenter::GetCellView(scroller, dataIndex, cellIndex);
    auto* shown = dynamic_cast<CameraRenderedContentCellView*>(cell);
    auto* frames = shown ? shown->thumbnail->Object().Get<UVAnimationRenderer>() : nullptr;
    if (!frames) return cell;
    bool isMoving = !shown->Data()->json.empty();
    frames->SetEnabled(isMoving);
    // A still thumbnail needs the full window from 0 to 1, whatever part of the picture was set
    // there before.
    if (!isMoving) shown->thumbnail->Object().Get<engine::Picture>()->window = {0, 0, 1, 1};
    return cell;
}

void DecoStickerPresenter::Apply(const Content& content, const Asset& asset) {
    // Without an asset nothing is placed and the popup stays open.
    if (!asset) return;
    if (onlyGives) return Close(content);
    engine::SceneObject& sticker = Stickers::Create(*content, asset);
    DecoObjects::Place(sticker);
    const auto* frames = sticker.Get<UVAnimationRenderer>();
    // A sticker without an animation renderer is reported with a duration of 0.
    sticker.Add<DecoItemObserver>().Notify(DecoModel::DecoType::ImageSticker, content->thumbnail,
                                           frames ? frames->Duration() : 0);
    Close(content);
}
