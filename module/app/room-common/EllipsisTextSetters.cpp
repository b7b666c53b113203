/*
 * Puts a localized text into the label of the same object, shortened with an ellipsis to the width
 * there is. One setter does it once with a fixed width, the other follows the width of the label.
 */
#include "module/app/room-common/EllipsisTextSetters.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(VezeZurozu::Net::FixedWidthEllipsisLocalizedTextSetter,
                 "VezeZurozu.Net.FixedWidthEllipsisLocalizedTextSetter", localizedKey, ellipsisText,
                 width)
ENGINE_COMPONENT(VezeZurozu::Net::VariableWidthEllipsisLocalizedTextSetter,
                 "VezeZurozu.Net.VariableWidthEllipsisLocalizedTextSetter", localizedKey,
                 ellipsisText, space)

namespace VezeZurozu::Net {

namespace {
void Fit(engine::Label& label, const std::string& key, float width, const std::string& ellipsis) {
    // Starts from the full text each time, so a label that has grown wider gets back what was cut.
    std::string text = MasterData::WorldLocalization::Get(key);
    label.text = Strings::EllipsisString(label, width, text, ellipsis).text;
}
}  // namespace

void FixedWidthEllipsisLocalizedTextSetter::OnStart() {
    if (auto* label = Object().Get<engine::Label>()) {
        Fit(*label, localizedKey, float(width), ellipsisText);
    }
}

void VariableWidthEllipsisLocalizedTextSetter::OnStart() {
    auto* label = Object().Get<engine::Label>();
    if (!label) return;
    // `space` is kept free: a label 200 wide with a space of 30 gets a text fitted to 170.
    engine::Watch(
        *label, [label] { return label->Rect().Width(); },
        [this, label](float now) { Fit(*label, localizedKey, now - float(space), ellipsisText); });
}

}  // namespace VezeZurozu::Net
