#pragma once

#include "engine/ui/Picture.h"
#include "module/KIVRA/session/IReplay.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/media-editor/decoration/EditStage.h"
#include "module/app/media-editor/timeline/TimelineCellView.h"
#include "module/app/media-editor/timeline/VideoStatusBar.h"

/// The row of a medium: what lies outside its window is dimmed, a marker follows its clock, and more than a minute of it
/// scrolls below. While a finger moves anything, the clock stands and shows that moment.
class MediaTimelineCellView : public TimelineCellView,
                              public Quvelo::UI::ICollectionViewDelegate,
                              public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    // Of the template.

    /// As long as the medium, at a minute for the row.
    engine::Ref<Quvelo::UI::CollectionView> thumbView;
    engine::Ref<Quvelo::UI::CollectionViewCell> cellTemplate;
    engine::Ref<TimelineHandle> progressBar;
    engine::Ref<engine::UiRect> leftDimArea;
    engine::Ref<engine::UiRect> rightDimArea;
    /// Both optional.
    engine::Ref<VideoStatusBar> videoStatusBar;
    engine::Ref<engine::Label> trimmedTime;

    /// The trimmed part is seen in its window, and moved there.
    void Bind(KIVRA::IReplay& replay, KIVRA::Trim& trim);
    using Pictures = std::vector<engine::Shared<engine::Texture>>;
    const Pictures& Thumbnails() const { return thumbnails_; }
    void SetThumbnails(Pictures thumbnails);
    /// To the window's beginning.
    void Rewind();
    /// That part again, on the line that began there.
    void Restore(const KIVRA::Trim& trim, double lineBegin);
    /// What lies below the row.
    EditLine Line() const;
    int MaxVisibleThumbnailCount() const;

    /// The second at which the line begins.
    engine::Event<double> OnScrolled;

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

    void OnCreate() override;
    void OnFrame() override;

protected:
    /// What a cell of the strip shows.
    virtual std::any CellData(int index) const { return thumbnails_[size_t(index)]; }
    virtual int CellCount() const { return int(thumbnails_.size()); }
    KIVRA::IReplay* Replay() const { return replay_.Get(); }

    void BeginDrag() override;
    void EndDrag() override;
    void OnChangedTimelineRect(Change change) override;
    float MarkerPlace() const override;

private:
    static engine::Routine Seek(engine::Ref<MediaTimelineCellView> self);
    void ShowAt(double seconds);
    void LetGoOfClock();
    void FollowTrim();
    void StoreTrim();
    void FollowScroll();
    float MarkerWidth() const;
    void PlaceMarker(double time);
    void DragMarker(float touch);

    engine::Ref<KIVRA::IReplay> replay_;
    KIVRA::Trim* trim_ = nullptr;
    /// As the window shows it.
    KIVRA::Trim shown_;
    double shownDuration_ = 0;
    double lineBegin_ = 0;
    Pictures thumbnails_;
    bool isDragging_ = false;
    bool isScrolling_ = false;
    /// Until the moment where it was dragged shows.
    std::optional<KIVRA::IReplay::Hold> hold_;
    bool isSeeking_ = false;
    /// Where the finger is by now.
    std::optional<double> wanted_;
};
