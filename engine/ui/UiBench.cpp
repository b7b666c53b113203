#include <benchmark/benchmark.h>

#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Walk.h"
#include "engine/world/World.h"

namespace engine {
namespace {

/// Draws nothing by itself: the GPU would take most of the time here.
WorldOptions Quiet() {
    WorldOptions options;
    options.draws = false;
    return options;
}
/// Makes the meshes that a frame would draw.
void MakeMeshes(SceneObject& canvas) {
    detail::WalkGraphics(canvas, {}, [](Graphic& graphic, const detail::Shown& shown) {
        if (!shown.Hides(graphic.Rect())) graphic.Mesh(1);
    });
}

/// A column of cards with a text each, in a window of the screen's size.
struct List {
    explicit List(int count) {
        canvas.Add<Canvas>();
        SceneObject& window = SceneObject::Create("List", canvas);
        UiRect::Of(window).Fill();
        window.Add<Mask>();
        SceneObject& content = SceneObject::Create("Rows", window);
        rows = UiRect::Of(content);
        rows->SetForm({{0, 1}, {1, 1}, {0.5F, 1}, {0, 0}, {0, 132.0F * 10'000}});
        window.Add<ScrollView>().content = rows;
        for (int i = 0; i < count; ++i) {
            SceneObject& row = SceneObject::Create("Row", content);
            row.Add<Picture>().radius = 24;
            row.Add<LayoutElement>().preferred = {700, 120};
            UiRect::Of(row).SetForm(
                {{0.5F, 1}, {0.5F, 1}, {0.5F, 1}, {0, -132.0F * float(i)}, {700, 120}});
            SceneObject& text = SceneObject::Create("Text", row);
            text.Add<Label>().text = "Row " + std::to_string(i);
            UiRect::Of(text).Fill({30, 10, 30, 10});
            cards.push_back(UiRect::Of(row));
        }
    }
    SceneObject& canvas = SceneObject::Create("Canvas");
    Ref<UiRect> rows;
    std::vector<Ref<UiRect>> cards;
};

/// A list of 10,000 rows that moves in every frame, as lists are made: rows that leave the window come back
/// at its other end. Bound: 0.2 ms.
void ScrollingList(benchmark::State& state) {
    World world(Quiet());
    List list(14);
    for (int i = 0; i < 3; ++i) world.Step();
    float place = 0;
    int first = 0;
    for (auto _ : state) {
        place += 9;
        if (place > 132.0F * 9900) place = 0;
        list.rows->SetPosition({0, place});
        for (int wanted = int(place / 132); first != wanted;) {
            first = first < wanted ? first + 1 : wanted;
            int row = first + 13;
            UiRect& card = *list.cards[size_t(row % 14)];
            card.SetPosition({0, -132.0F * float(row)});
            card.Object().GetBelow<Label>()->text = "Row " + std::to_string(row);
        }
        world.Step();
        MakeMeshes(list.canvas);
    }
}
BENCHMARK(ScrollingList)->Unit(benchmark::kMicrosecond);

/// A thousand rows that all exist, with a layout of their own.
void ThousandRows(benchmark::State& state) {
    World world(Quiet());
    List list(1000);
    auto& layout = list.rows->Object().Add<LineLayout>();
    layout.vertical = true;
    layout.spacing = 12;
    list.rows->Object().Add<Fitter>().height = true;
    for (int i = 0; i < 3; ++i) world.Step();
    float place = 0;
    for (auto _ : state) {
        place += 9;
        list.rows->SetPosition({0, place});
        world.Step();
        MakeMeshes(list.canvas);
    }
}
BENCHMARK(ThousandRows)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
