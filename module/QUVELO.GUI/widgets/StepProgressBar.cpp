/*
 * Draws a row of equal quads with gaps between them, and reports a change when a field that shapes
 * the row differs from the last look.
 */
#include "module/QUVELO.GUI/widgets/StepProgressBar.h"

#include <algorithm>

#include "engine/base/Record.h"

ENGINE_COMPONENT(StepProgressBar, "StepProgressBar", color, touchable, Step, MaxStep, Value,
                 Spacing, BackgroundColor)

bool StepProgressBar::HasChanged(float) {
    Look now{Step, MaxStep, Value, Spacing, BackgroundColor};
    if (now == look_) return false;
    look_ = now;
    return true;
}

void StepProgressBar::OnFill(engine::UiMesh& mesh) {
    if (Step < 1) return;
    int count = MaxStep >= 1 ? std::min(MaxStep, Step) : Step;
    // With fewer segments than steps the value is scaled: Step 10, MaxStep 5 and Value 4 give 2.0,
    // so segments 0 to 2 are filled.
    double filled = double(count) / Step * Value;
    engine::Rect box = Rect().Local();
    float width = (box.width - Spacing * float(count - 1)) / float(count);
    for (int i = 0; i < count; ++i) {
        engine::Rect segment{box.x + float(i) * (width + Spacing), box.y, width, box.height};
        mesh.AddQuad(nullptr, segment, engine::Color32(i <= filled ? color : BackgroundColor));
    }
}
