/*
 * Turns the sound of a file into cells of bars and shows them on a row from which a part is
 * chosen. AddThumb has Listen decode on a worker while a toast, updated once a frame, shows how
 * far it is; the finished cells go to cells_ and the strip reloads. There CellData hands out a
 * cell's heights, and WaveBars draws them as quads.
 */
#include "module/app/media-editor/timeline/MusicThumbnailPresenter.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "engine/assets/Resources.h"
#include "engine/audio/Decoder.h"
#include "engine/base/Record.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/popup/ProgressToast.h"

ENGINE_COMPONENT(MusicThumbnailPresenter, "MusicThumbnailPresenter")
ENGINE_COMPONENT(MusicThumbCellView, "MusicThumbCellView")
ENGINE_COMPONENT(WaveBars, "WaveBars", color, touchable)

using engine::Decoder;

// --- Bars ------------------------------------------------------------------------------------------

void MusicThumbCellView::RefreshCellView() {
    auto& bars = *Object().Get<WaveBars>();
    bars.heights = Data();
    // Nine bars and the gaps between them take 17 widths of 4, or 68 units; an odd cell's eight
    // begin with a gap, apart from the bar before them.
    bars.left = bars.heights.size() < Bars ? BarWidth : 0;
}

void WaveBars::OnFill(engine::UiMesh& mesh) {
    constexpr float width = MusicThumbCellView::BarWidth;
    engine::Rect place = Rect().Local();
    float x = place.x + left;
    for (float height : heights) {
        float y = place.y + (place.height - height) / 2;
        mesh.AddQuad(nullptr, {x, y, width, height}, engine::Color32(color));
        x += 2 * width;
    }
}

// Remembers the heights it compares, so a second call without new ones says no. The left offset
// follows from their number and needs no comparison.
bool WaveBars::HasChanged(float /*scale*/) { return std::exchange(filled_, heights) != heights; }

// --- The row ---------------------------------------------------------------------------------------

namespace {

using Cells = std::vector<std::vector<float>>;

/// On a worker, cell by cell: a long film needs no more memory than a short one.
engine::Result<Cells> Listen(const std::filesystem::path& file, size_t count,
                             std::atomic<float>& progress) {
    auto opened = Decoder::Open(file.string());
    if (!opened) return opened.Error();
    Decoder& decoder = **opened;
    // For one cell, rounded down: 90 seconds at 44100 a second in 12 cells make 330750. A count of
    // zero must not come here.
    const auto frames = size_t(decoder.Length() * decoder.Rate()) / count;
    Cells cells;
    while (cells.size() < count) {
        const bool isOdd = cells.size() % 2 == 1;
        std::vector<float> samples = decoder.ReadFloats(frames * size_t(decoder.Channels()));
        // Silence is told by the first read alone; a later empty one still adds a cell, so the
        // loop reaches its count.
        if (cells.empty() && samples.empty()) return engine::Error{Decoder::NoSound};
        cells.push_back(Wave::BarsOf(samples, MusicThumbCellView::Bars - int(isOdd), isOdd));
        progress = float(cells.size()) / float(count);
    }
    return cells;
}

/// As long as it lives.
class ListeningToast {
public:
    ListeningToast()
        : toast_(ProgressToast::Show(engine::Resources::Load<engine::Texture>("icons/music"),
                                     {0.36078432F, 0.27450982F, 1, 1},
                                     Localization::Get("CC_EDITOR_AUDIO_EX"))) {}
    ~ListeningToast() {
        if (toast_) toast_->Hide();
    }
    ListeningToast(const ListeningToast&) = delete;

    void Update(float progress) {
        if (toast_) toast_->UpdateProgress(progress);
    }

private:
    engine::Ref<ProgressToast> toast_;
};

}  // namespace

engine::RoutineOf<std::string> MusicThumbnailPresenter::AddThumb(std::filesystem::path file,
                                                                 double seconds) {
    // The row may be gone after a wait, so self is asked before a member is touched.
    engine::Ref<MusicThumbnailPresenter> self(*this);
    double minutes = std::max(seconds / DecoItem::LongestLine, 1.0);
    auto count = size_t(minutes * MaxVisibleThumbnailCount());
    // Shared with the worker, which may outlast this routine.
    auto progress = std::make_shared<std::atomic<float>>(0.0F);
    auto listening = engine::Jobs::Run(
        [file = std::move(file), count, progress] { return Listen(file, count, *progress); });
    ListeningToast toast;
    while (!listening.Ready()) {
        toast.Update(*progress);
        co_await engine::NextFrame();
    }
    auto cells = co_await listening;
    if (!self || !cells) {
        bool isSilent = !cells && cells.Error().text == Decoder::NoSound;
        co_return isSilent ? "CC_EDITOR_ERROR_NOSOUND" : "CC_EDITOR_ERROR_FORMAT";
    }
    cells_ = std::move(*cells);
    thumbView->ReloadData();
    co_return "";
}

float MusicThumbnailPresenter::NarrowestWindow() const {
    constexpr float leastSeconds = 10;
    auto length = float(Line().seconds);
    // On a line of 60 seconds this is a sixth of the row and half a unit; on one under ten, the
    // clamp leaves the whole row.
    float units = length > 0 ? MaxTimelineWidth * leastSeconds / length + 0.5F : 0;
    return std::clamp(units, 2 * BarWidth(), MaxTimelineWidth);
}
