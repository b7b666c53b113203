/*
 * Measures the average frame of a scrolling list and reports an error when it is too slow. Each
 * frame moves the list, steps the world and then builds the meshes of what isn't hidden; the list
 * asks its delegate for a cell when a row comes into the window. A warm-up runs before the clock
 * starts, so first-time work stays out of the figure.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/base/Record.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Walk.h"
#include "engine/world/World.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"

class BenchRow : public Quvelo::UI::CollectionViewCellOf<int> {
public:
    void RefreshCellView() override {
        Object().GetBelow<engine::Label>(true)->text = "Row " + std::to_string(dataIndex);
    }
};
ENGINE_COMPONENT(BenchRow, "BenchRow")

namespace {

using namespace Quvelo::UI;

struct Rows : ICollectionViewDelegate {
    BenchRow* pattern = nullptr;
    int GetNumberOfCells(CollectionViewBase&) override { return 10'000; }
    CollectionViewCell* GetCellView(CollectionViewBase& view, int dataIndex, int) override {
        auto* cell = view.GetCellView(*pattern);
        cell->SetData(dataIndex);
        return cell;
    }
};

/// 10,000 rows with a picture and a text each, which move in every frame: all but the drawing itself, which
/// takes what the GPU takes. Bound: 0.2 ms.
void ScrollingCollection(benchmark::State& state) {
    engine::WorldOptions options;
    options.draws = false;
    engine::World world(options);
    engine::SceneObject& canvas = engine::SceneObject::Create("Canvas");
    canvas.Add<engine::Canvas>();
    // Stands outside the canvas, so the walk over the canvas doesn't meet the pattern itself.
    engine::SceneObject& pattern = engine::SceneObject::Create("Row");
    pattern.Add<engine::Picture>().radius = 24;
    engine::SceneObject& text = engine::SceneObject::Create("Text", pattern);
    text.Add<engine::Label>();
    engine::UiRect::Of(text).Fill({30, 10, 30, 10});
    Rows rows;
    rows.pattern = &pattern.Add<BenchRow>();
    engine::SceneObject& window = engine::SceneObject::Create("List", canvas);
    engine::UiRect::Of(window).Fill();
    window.Add<engine::Mask>();
    auto& list = window.Add<CollectionView>([&](CollectionView& made) {
        // In a column only the 120 and the second 12 matter: a row begins every 132, and its width
        // follows the window.
        made.cellSize = {700, 120};
        made.spacing = {12, 12};
        made.SetDelegate(&rows);
    });
    float place = 0;
    auto frame = [&] {
        // A new row comes about every 15 frames. The list is about 1,320,000 long, so the return
        // to 0 comes before its end.
        place = place > 1'000'000 ? 0 : place + 9;
        list.SetScrollPosition(place);
        world.Step();
        engine::detail::WalkGraphics(canvas, {}, [](engine::Graphic& graphic, const auto& shown) {
            if (!shown.Hides(graphic.Rect())) graphic.Mesh(1);
        });
    };
    for (int i = 0; i < 500; ++i) frame();  // every digit has its picture by then

    auto began = std::chrono::steady_clock::now();
    for (auto _ : state) frame();
    std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - began;
    // The average counts, so one slow frame alone needn't fail the run.
    if (took.count() / double(state.iterations()) > 0.2)
        state.SkipWithError("more than 0.2 ms a frame");
}
BENCHMARK(ScrollingCollection)->Unit(benchmark::kMicrosecond);

}  // namespace
