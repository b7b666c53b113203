#pragma once

#include <string>

#include "module/app/media-editor/timeline/MediaTimelineCellView.h"
#include "module/app/media-editor/timeline/Wave.h"

/// The bars of one cell of a sound.
class MusicThumbCellView : public Quvelo::UI::CollectionViewCellOf<std::vector<float>> {
public:
    /// So many fit into an even cell; the last one is missing in odd ones, which begin a bar's width later.
    static constexpr int Bars = 9;
    static constexpr float BarWidth = 4;

    void RefreshCellView() override;
};

/// Upright bars, in the graphic's colour.
class WaveBars : public engine::Graphic {
public:
    std::vector<float> heights;
    float left = 0;

    void OnFill(engine::UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;

private:
    std::vector<float> filled_;
};

/// The row of a video's sound, of which a part is chosen: ten seconds at least.
class MusicThumbnailPresenter : public MediaTimelineCellView {
public:
    /// "" when there are bars, else the key of what is wrong.
    engine::RoutineOf<std::string> AddThumb(std::filesystem::path file, double seconds);

protected:
    std::any CellData(int index) const override { return cells_[size_t(index)]; }
    int CellCount() const override { return int(cells_.size()); }
    float NarrowestWindow() const override;

private:
    std::vector<std::vector<float>> cells_;
};
