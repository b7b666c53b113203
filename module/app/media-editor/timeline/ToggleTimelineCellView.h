#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/app/media-editor/timeline/TimelineCellView.h"

/// The row of a thing on the picture: bright with bars when it is chosen, pale when it isn't, a thin strip when all things
/// are listed. Its edges are drawn to the marker and to where the medium's window begins.
class ToggleTimelineCellView : public TimelineCellView {
public:
    struct CellProperty {
        DecoModel::DecoType decoType = DecoModel::DecoType::None;
        engine::Color color;
        /// Optional.
        engine::Shared<engine::Texture> sprite;
    };

    // Of the template.

    engine::Ref<engine::Graphic> originTimelineGraphic;
    engine::Ref<engine::Graphic> timelineGraphic;
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::Picture> icon;
    engine::Ref<engine::Label> script;
    std::vector<CellProperty> cellProperties;
    float deselectedAlpha = 0.3F;

    /// A long press has taken hold of a row.
    static engine::Event<ToggleTimelineCellView&>& OnBeginLongPressed();

    void OnLongPressTimeline() override;
    void RefreshCellView() override;

protected:
    void OnChangedTimelineRect(Change change) override;
    float NarrowestWindow() const override { return BarWidth(); }
    bool MovesByBars() const override { return isTooNarrow_; }
    float MarkerPlace() const override;

private:
    void ShowLook(const CellProperty& look);
    void ShowParts(const CellProperty* look);
    void PlaceParts();
    void CheckThumbnailVisible();
    void LoadThumbnail();
    void Snap(Change change);

    TimelineSnap left_;
    TimelineSnap right_;
    /// Too narrow for its picture, and for a finger.
    bool isTooNarrow_ = false;
    std::string shownPicture_;
    engine::Latest<QuveloAssetRequest::RequestResult> loaded_;
};
