/*
 * Loads a catalogue sticker and keeps its frames in step with the film. OnCreate starts Load,
 * which finds the content, fetches its asset and hangs the sticker into the item; OnShow then
 * moves its frames. Until shown_ is set, OnShow does nothing.
 */
#include "module/app/regional-vlog/film/FilmSticker.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/media-editor/decoration/Stickers.h"
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"
#include "module/app/regional-vlog/film/FilmStage.h"

ENGINE_COMPONENT(QuveloHesparo::FilmSticker, "QuveloHesparo.FilmSticker", time, stickerId)

namespace QuveloHesparo {

void FilmSticker::OnCreate() { engine::Dispatcher::Start(Load(*this), *this); }

engine::Routine FilmSticker::Load(engine::Ref<FilmSticker> self) {
    auto content = co_await ContentsUtils::FindContent(self->stickerId);
    if (content && !content->path.empty()) {
        auto asset = co_await Stickers::Fetch(content->path);
        if (asset && *asset) {
            engine::SceneObject& sticker = Stickers::Create(*content, *asset);
            // Measured before the sticker is made to fill the item, which would give it the item's
            // size instead.
            if (self->takesShape) self->TakeShape(engine::UiRect::Of(sticker).Size());
            sticker.SetParent(&self->Object(), engine::Keep::Local);
            sticker.SetLayers(self->Object().Layer());
            engine::UiRect::Of(sticker).Fill();
            self->shown_ = sticker;
        }
    }
    // Reached without a sticker too, so the film doesn't wait for one that can't be found.
    self->isOver_ = true;
}

void FilmSticker::TakeShape(engine::Vector2 picture) {
    engine::UiRect& rect = engine::UiRect::Of(Object());
    // The longer side keeps its length: 200 by 200 with a picture of 300 by 150 becomes 200 by
    // 100.
    rect.SetSize(rect.Size() * picture / std::max(picture.x, picture.y));
}

void FilmSticker::OnShow(double inside, bool isPlaying) {
    auto* frames = shown_ ? shown_->Get<UVAnimationRenderer>() : nullptr;
    if (!frames || frames->Duration() <= 0) return;
    // SeekTo takes a share of the whole, so a duration of 0 has to be turned away above.
    frames->SeekTo(float(inside) / frames->Duration());
    isPlaying ? frames->Resume() : frames->Pause();
}

}  // namespace QuveloHesparo
