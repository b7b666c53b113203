#pragma once

#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/media-editor/decoration/DecoItem.h"

/// A text on the picture, with or without a background that fits it. It is drawn anew when something changes.
class SubtitleInfo : public engine::Component, public IStoredContent {
public:
    static constexpr int NewFontSize = 80;

    engine::Ref<engine::Label> targetText;
    engine::Ref<engine::Picture> targetImage;

    engine::Color BackgroundColor;
    engine::Color FontColor{1, 1, 1, 1};
    int32_t FontSize = NewFontSize;
    /// The name of a font; the usual one when empty.
    std::string TypeFace;
    std::string Text;
    /// Longer lines are broken; 0: never.
    float widest = 0;

    void SetBackgroundColor(engine::Color color);
    void SetFontColor(engine::Color color);
    void SetFontSize(int32_t size);
    void SetTypeFace(std::string typeFace);
    void SetText(std::string text);
    void Apply();

    void Store(DecoModel& model) const override;
};
