#pragma once

#include "engine/base/Key.h"
#include "module/app/media-editor/timeline/ToggleTimelineCellView.h"
#include "module/app/media-editor/timeline/VideoThumbnailPresenter.h"
#include "module/app/popup/ArPopupBase.h"

/// Shows once what fingers can do with a row of the timeline: page by page, with each tap, while the row moves by itself.
class BaseTutorialPresenter : public ArPopupBase<bool> {
public:
    // Of the template.

    /// One is shown at a time.
    std::vector<engine::Ref<engine::SceneObject>> tutorials;

    int InitialIndex = 0;

    void Next();

    static bool CheckEverSeen(const engine::Key& key);

protected:
    virtual TimelineCellView& Row() const = 0;
    virtual const engine::Key& SeenKey() const = 0;
    virtual void SetCurrentIndex(int index);

    /// The left bar goes to the middle.
    void ShowTrimming();
    /// The right half goes to the beginning.
    void ShowMoving();

    void OnOpened() override;
    void OnClosed() override;

private:
    void ShowWindow(float from, float to, std::function<float(float)> endOf);
    void ShowPage(int index);
    void DestroyPopup();

    int currentIndex_ = -1;
};

/// When the medium is cut for the first time.
class VideoEditTutorialPresenter : public BaseTutorialPresenter {
public:
    static inline const engine::HeldKey Key{"VideoEditTutorialPresenter"};
    static bool CheckEverSeen() { return BaseTutorialPresenter::CheckEverSeen(Key); }

    engine::Ref<VideoThumbnailPresenter> timelineCellView;
    engine::Ref<engine::Label> tutorialMessage;

    /// A booth is as long as it should be: there is only the second page.
    VideoEditTutorialPresenter& UseOnlyFirstTooltip(bool use);
    VideoEditTutorialPresenter& SetThumbnails(MediaTimelineCellView::Pictures pictures);
    /// Whether rows are listed below the medium's.
    VideoEditTutorialPresenter& ExistItem(bool existItem);

    void OnCreate() override;

protected:
    TimelineCellView& Row() const override { return *timelineCellView; }
    const engine::Key& SeenKey() const override { return Key; }
    void SetCurrentIndex(int index) override;
};

/// When the first track is there.
class MusicEditTutorialPresenter : public BaseTutorialPresenter {
public:
    static inline const engine::HeldKey Key{"MusicEditTutorialPresenter"};
    static bool CheckEverSeen() { return BaseTutorialPresenter::CheckEverSeen(Key); }

    engine::Ref<ToggleTimelineCellView> timelineCellView;

    MusicEditTutorialPresenter& SetDecoItem(const DecoItem& item);

protected:
    TimelineCellView& Row() const override { return *timelineCellView; }
    const engine::Key& SeenKey() const override { return Key; }
};
