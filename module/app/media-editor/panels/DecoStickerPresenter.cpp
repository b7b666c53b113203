#include "module/app/media-editor/panels/DecoStickerPresenter.h"

#include "engine/base/Record.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/Stickers.h"
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"

ENGINE_COMPONENT(DecoStickerPresenter, "DecoStickerPresenter", decoType, collectionView,
                 cellTemplate, keyOfProperty, keywordTab)
ENGINE_CALLS(DecoStickerPresenter, Cancel)

void DecoStickerPresenter::Apply(const Content& content, const Asset& asset) {
    if (!asset) return;
    engine::SceneObject& sticker = Stickers::Create(*content, asset);
    DecoObjects::Place(sticker);
    const auto* frames = sticker.Get<UVAnimationRenderer>();
    sticker.Add<DecoItemObserver>().Notify(DecoModel::DecoType::ImageSticker, content->thumbnail,
                                           frames ? frames->Duration() : 0);
    Close(content);
}
