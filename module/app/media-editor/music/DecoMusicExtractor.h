#pragma once

#include <string>

#include "engine/ui/Picture.h"
#include "module/KIVRA/session/Replays.h"
#include "module/app/media-editor/timeline/MusicThumbnailPresenter.h"
#include "module/app/popup/ArPopupBase.h"

/// Makes a track of the user's own of what is heard in a part of a video. Gives "" when there is one, else `CancelKey` or the
/// key of what is wrong with the video.
class DecoMusicExtractor : public ArPopupBase<std::string> {
public:
    static constexpr const char* CancelKey = "Cancel";

    /// Set before it opens.
    std::string VideoPath;

    // Of the template.

    engine::Ref<engine::Picture> preview;
    engine::Ref<MusicThumbnailPresenter> thumbnailPresenter;

    void Save();
    void Cancel();

    /// The key of what keeps a video of so many seconds from it; "" for nothing.
    static std::string CheckLength(double seconds);

protected:
    void OnOpened() override;
    void OnBackKeyDown() override;

private:
    static engine::Routine Begin(engine::Ref<DecoMusicExtractor> self);
    static engine::Routine AskAndCut(engine::Ref<DecoMusicExtractor> self);
    engine::RoutineOf<bool> Cut(std::string name);
    engine::RoutineOf<engine::Image> TakeThumbnail(double second);

    engine::Ref<KIVRA::VideoReplay> replay_;
};
