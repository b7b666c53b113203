#include "module/app/world/screen/QuveloWorldText.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(QuveloWorldText, "QuveloWorldText")
ENGINE_CALLS(QuveloWorldText, UpdateText)
ENGINE_COMPONENT(QuveloWorldTextSetter, "QuveloWorldTextSetter", key, param)

using MasterData::WorldLocalization;

void QuveloWorldText::OnCreate() {
    QuveloText::OnCreate();
    // Code may have given it another text before.
    if (text.empty()) UpdateText();
}

void QuveloWorldText::UpdateText() {
    if (!localizationKey.empty()) text = WorldLocalization::Get(localizationKey);
}

void QuveloWorldTextSetter::OnCreate() {
    std::vector<engine::FormatValue> values(param.begin(), param.end());
    // Maps of others may name what the table doesn't have. That is no pattern.
    const bool isKnown = WorldLocalization::GetRaw(key) != key;
    if (auto* label = Object().Get<QuveloWorldText>())
        label->text = isKnown ? WorldLocalization::GetWith(key, values) : key;
    Destroy(*this);
}
