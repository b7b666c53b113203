#pragma once

#include <map>
#include <string>

#include "module/app/camera/ar/Controllers.h"
#include "module/app/regional-ugc-facecode/editor/UGC.h"
#include "module/app/regional-ugc-facecode/editor/UGCTimelineItem.h"
#include "module/app/regional-vlog/film/FilmItems.h"

class DecoBackgroundPresenter;

namespace QuveloHesparo {

/// The parts of the background, end to end on a strip that fingers pull below the moment that is seen. What the popup for
/// backgrounds chooses becomes a part.
class UGCBackgroundPanel : public UGCPanel, public IBgController {
public:
    static constexpr float SecondPerLen = 50;

    engine::Ref<UGCHandle> strip;
    engine::Ref<UGCTimelineItem> mBgItemTemplate;
    engine::Ref<engine::Label> mBgInfoText;
    engine::Ref<engine::Button> mDeleteBtn;
    engine::Ref<engine::Button> confirm;

    // --- Its buttons

    void BG_OnOpenPhoto();
    void BG_OnOpenBgPresenter();
    void BG_OnRemove();
    /// Becomes a video.
    void BG_OnConfirm();

    /// Once it is there, it is as wide as the film, or as high as one that lies. False, and it is gone, when it can't be
    /// played.
    static engine::RoutineOf<bool> BringPart(engine::Ref<FilmVideo> video);

    // --- What the popup asks. Its choice is the last part until it closes

    Backdrop Background() const override { return chosen_; }
    void SetBackground(Backdrop background) override;
    void SetEditViewColor(std::optional<engine::Color>) override {}
    Backdrop RoomBackground() override { return {.id = "LOCAL_ROOM"}; }

    void OnCreate() override;
    void OnStart() override;
    void Refresh() override;
    void OnClose() override;

private:
    FilmStage& Film() const { return Editor().Background(); }
    /// False, and the user knows it, when the background is long enough.
    bool HasRoom() const;
    static void TellFull();
    static engine::Routine AddVideo(engine::Ref<UGCBackgroundPanel> self, std::string path);
    static engine::Routine Recording(engine::Ref<UGCBackgroundPanel> self);
    static void Fit(FilmItem& part);
    static int32_t SourceLength(const FilmItem& part);
    /// The parts behind a trimmed one move up.
    void AutoBGItemLayout();
    void Trim(FilmItem& part, const FilmTime& before, FilmTime::Drag drag, int32_t by);
    static void ShowThumbnails(UGCTimelineItem& bar, const engine::Picture& shown);
    UGCTimelineItem& MakeBar(FilmItem& part);
    void Pull(float units);

    std::map<engine::Ref<FilmItem>, engine::Ref<UGCTimelineItem>> bars_;
    engine::Ref<DecoBackgroundPresenter> editPop;
    Backdrop chosen_;
    engine::Ref<FilmItem> chosenPart_;
    /// What was seen when a finger took the strip.
    double taken_ = 0;
    bool isTrimmed_ = false;
};

}  // namespace QuveloHesparo
