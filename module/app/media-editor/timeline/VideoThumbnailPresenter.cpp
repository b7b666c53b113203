/*
 * Fills a row with pictures of the edited medium and lays it out for the tool in use. For a film,
 * AddThumb shows thumbnails as they arrive; for anything else, Draw moves a held clock over the
 * duration and renders the stage. Either may outlive what it works on while it waits, so stage and
 * presenter are checked again afterwards. OnChangedUiSate picks a fixed layout, which SetUi
 * applies.
 */
#include "module/app/media-editor/timeline/VideoThumbnailPresenter.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/graphics/Resize.h"
#include "module/app/camera/save/QuveloNativeFeed.h"
#include "module/app/media-editor/decoration/HeldClock.h"

ENGINE_COMPONENT(VideoThumbnailPresenter, "VideoThumbnailPresenter", strip, controllers, topMask,
                 bottomMask)

using DecoType = DecoModel::DecoType;

// --- Its pictures ----------------------------------------------------------------------------------

namespace {

/// Of a booth that moves, moment after moment; a photo is always the same.
engine::RoutineOf<std::vector<engine::Image>> Draw(engine::Ref<EditStage> stage, int count,
                                                   engine::Vector2 size) {
    HeldClock held(stage);
    co_await held;
    if (!stage) co_return std::vector<engine::Image>();
    // Hidden only while pictures are taken: leaving the loop early still leads to the line that
    // shows the items again, if the stage exists.
    stage->SetActiveAllItems(false);
    std::vector<engine::Image> pictures;
    const double length = KivraAdapter::Get<IVideoController>()->Duration();
    // The moments include both ends: five pictures of 8 seconds are taken at 0, 2, 4, 6 and 8. A
    // single one is taken at 0.
    for (int i = 0; i < count && stage; ++i) {
        // Copying needs a first picture, so that one is drawn in either case.
        if (i > 0 && !stage->HasBooth()) {
            pictures.push_back(pictures.front());
            continue;
        }
        (void)co_await held.ShowAt(length * i / std::max(count - 1, 1));
        if (!stage) break;
        pictures.push_back(
            engine::ResizeAndCut(EditStage::Draw().Read(), int(size.x), int(size.y)));
    }
    if (stage) stage->SetActiveAllItems(true);
    co_return pictures;
}

}  // namespace

engine::RoutineOf<bool> VideoThumbnailPresenter::AddThumb(engine::Ref<EditStage> stage) {
    engine::Ref<VideoThumbnailPresenter> self(*this);
    int count = MaxVisibleThumbnailCount();
    if (const auto* film = std::get_if<std::filesystem::path>(&stage->medium)) {
        // What hasn't come yet looks like the last one.
        auto show = [self, place = size_t(0)](engine::Image thumb, size_t all) mutable {
            if (!self) return;
            Pictures row = self->Thumbnails();
            row.resize(all);
            // The place goes up by one with each call. Of five, the third picture fills 2 to 4,
            // then the fourth overwrites 3 and 4. More calls than there are places would run past
            // the end.
            std::fill(row.begin() + ptrdiff_t(place++), row.end(),
                      engine::Make<engine::Texture>(std::move(thumb)));
            self->SetThumbnails(std::move(row));
        };
        co_return co_await QuveloNativeFeed::GetVideoThumbs(*film, count, CellSize(), show);
    }
    auto pictures = co_await Draw(stage, count, CellSize());
    if (!self) co_return false;
    std::vector<engine::Shared<engine::Texture>> textures;
    for (engine::Image& picture : pictures) {
        textures.push_back(engine::Make<engine::Texture>(std::move(picture)));
    }
    SetThumbnails(std::move(textures));
    // Moving the images out leaves the vector's size, so this still tells whether there were any.
    // There are none if count is 0 or the stage went away before the first.
    co_return !pictures.empty();
}

// --- Its place among the rows ----------------------------------------------------------------------

/// In units; what is listed for `None` counts for all other tools.
struct VideoThumbnailPresenter::Layout {
    DecoType type;
    bool existItem;
    bool showTrimmingBar;
    float padding;
    float posY;
    float height;
    float progressHeight;
    float progressPosY;
    float controllerHeight;
    bool mask;
};

void VideoThumbnailPresenter::OnChangedUiSate(EditUiState state, DecoType decoType,
                                              bool existItem) {
    static constexpr Layout main{DecoType::None, false, false, 47, -60, 118, 44, -37, 24, false};
    // The first match counts. Height less twice the padding is 108 in each of these, the height
    // that CellSize asks of the pictures: 124 - 16, 202 - 94 and 118 - 10.
    static constexpr Layout tools[] = {
        {DecoType::Trimming, true, true, 8, -80, 124, 202, 0, 108, false},
        {DecoType::Trimming, false, true, 47, -80, 202, 132, -36, 108, false},
        {DecoType::Others, true, false, 5, -60, 118, 96, -12, 72, true},
        {DecoType::Others, false, false, 5, -60, 118, 96, -12, 72, true},
        {DecoType::None, false, false, 5, -60, 118, 368, -12, 72, true},
    };
    if (state == EditUiState::Main) return SetUi(main);
    Rewind();
    // The entry for None matches whatever is left, so there is a result to dereference; it has to
    // stay last.
    SetUi(*std::ranges::find_if(tools, [&](const Layout& one) {
        return one.type == DecoType::None || (one.type == decoType && one.existItem == existItem);
    }));
}

void VideoThumbnailPresenter::SetUi(const Layout& layout) {
    SetShowTrimmingBar(layout.showTrimmingBar);
    timeline->Object().SetActive(layout.showTrimmingBar);
    // Leaves x alone, as layouts differ only in y and height.
    auto place = [](engine::SceneObject& part, float y, float height) {
        auto& rect = engine::UiRect::Of(part);
        rect.SetPosition({rect.Position().x, y});
        rect.SetHeight(height);
    };
    place(Object(), layout.posY, layout.height);
    place(progressBar->Object(), layout.progressPosY, layout.progressHeight);
    engine::UiRect::Of(*strip).Fill({0, layout.padding, 0, layout.padding});
    for (const auto& part : controllers) {
        engine::UiRect::Of(*part).SetHeight(layout.controllerHeight);
    }
    topMask->SetActive(layout.mask);
    bottomMask->SetActive(layout.mask);
}
