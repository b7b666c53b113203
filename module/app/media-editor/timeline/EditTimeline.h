#pragma once

#include <optional>

#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/camera/screen/BasePopupPresenter.h"
#include "module/app/media-editor/decoration/CustomToolbar.h"
#include "module/app/media-editor/decoration/DecoItemManager.h"
#include "module/app/media-editor/decoration/MarqueeView.h"
#include "module/app/media-editor/timeline/ToggleTimelineCellView.h"
#include "module/app/media-editor/timeline/VideoThumbnailPresenter.h"

/// The lower part of an editor once what it edits has time: the medium's row, and with an open tool those of its things.
/// Stands below the editor's own object.
class EditTimeline : public engine::Component,
                     public Quvelo::UI::ICollectionViewDelegate,
                     public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    // Of the template.

    engine::Ref<engine::SceneObject> panel;
    engine::Ref<VideoStatusBar> videoStatusBar;
    engine::Ref<VideoThumbnailPresenter> videoThumbnailPresenter;
    /// What is heard, while all tools are there.
    engine::Ref<MarqueeView> trackTitle;
    engine::Ref<Quvelo::UI::CollectionView> timelineView;
    /// While all things are listed, and those of one tool.
    engine::Ref<ToggleTimelineCellView> mainCellTemplate;
    engine::Ref<ToggleTimelineCellView> subCellTemplate;
    /// Around `toolbars`.
    engine::Ref<engine::SceneObject> bars;
    std::vector<engine::Ref<CustomToolbar>> toolbars;
    /// Of the editor: all its tools, the row that they stand in, and those that need time.
    engine::Ref<engine::UiRect> tools;
    engine::Ref<engine::UiRect> toolRow;
    std::vector<engine::Ref<engine::SceneObject>> videoEditItems;

    /// The things of that tool, or the way to the first one. False: there is no time yet, so a tool only adds things.
    bool OpenTool(DecoModel::DecoType type);
    /// Back to all tools; false: they are there.
    bool CloseTool();
    bool HasTool() const { return state_ == EditUiState::Sub; }
    /// All tools are there again, after this one.
    engine::Event<DecoModel::DecoType> OnToolClosed;
    engine::Event<> OnCuttingTaught;
    /// So that a change is heard and seen from the beginning.
    void Rewind();
    /// Of what stands at the bottom, all tools or the open one.
    float Height() const;

    // Of the open tool's bar.

    void OnAdd();
    void OnDelete();
    void OnChange();
    void OnDone() { CloseTool(); }
    /// The medium is as long as before the tool was opened.
    void OnCancelCut();

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

    void OnStart() override;

private:
    static engine::Routine Begin(engine::Ref<EditTimeline> self);
    static engine::Routine ShowOtherBooth(engine::Ref<EditTimeline> self);
    void Connect();
    BasePopupPresenter& Screen() const { return *Object().GetAbove<BasePopupPresenter>(); }
    DecoItemManager& Things() const { return *Object().GetAbove<DecoItemManager>(); }
    Popup* OpenPopup(DecoModel::DecoType type);
    void TeachCutting();
    static engine::Routine TeachTracks(engine::Ref<EditTimeline> self,
                                       engine::Ref<engine::SceneObject> track);
    void PlayAfter(Popup& tutorial);
    void Show(EditUiState state, DecoModel::DecoType type);
    void Arrange();
    void FitTools();
    void ListThings(bool scrollTo);
    void ShowTrack();
    void Choose(const DecoItem& item);
    CustomToolbar* Toolbar() const;

    EditUiState state_ = EditUiState::Main;
    bool hasTime_ = false;
    /// Tapped before a film has told its time.
    std::optional<DecoModel::DecoType> wished_;
    /// Before it was cut.
    KIVRA::Trim trimBefore_;
    double lineBefore_ = 0;
};
