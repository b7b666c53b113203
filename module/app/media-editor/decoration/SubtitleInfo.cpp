/*
 * Lays out a text and its background from a handful of settings, and hands its colours to the
 * stored model. Each setter changes one value and runs the whole layout again, so fields written
 * directly show only after the next Apply.
 */
#include "module/app/media-editor/decoration/SubtitleInfo.h"

#include <algorithm>
#include <utility>

#include "engine/base/Record.h"

ENGINE_COMPONENT(SubtitleInfo, "SubtitleInfo", targetText, targetImage, BackgroundColor, FontColor,
                 FontSize, TypeFace, Text)

void SubtitleInfo::SetBackgroundColor(engine::Color color) {
    BackgroundColor = color;
    Apply();
}

void SubtitleInfo::SetFontColor(engine::Color color) {
    FontColor = color;
    Apply();
}

void SubtitleInfo::SetFontSize(int32_t size) {
    FontSize = size;
    Apply();
}

void SubtitleInfo::SetTypeFace(std::string typeFace) {
    TypeFace = std::move(typeFace);
    Apply();
}

void SubtitleInfo::SetText(std::string text) {
    Text = std::move(text);
    Apply();
}

void SubtitleInfo::Apply() {
    // Larger letters are enlarged ones.
    constexpr int largest = 300;
    if (targetText) {
        targetText->font = TypeFace;
        // A size of 450 is drawn at 300, and the object is scaled by 1.5 below.
        targetText->size = float(std::min(FontSize, largest));
        targetText->color = FontColor;
        targetText->text = Text;

        engine::Vector2 wish = targetText->PreferredSize();
        const float margin = wish.y / 2;
        const float high = wish.y + margin;
        // The margin, half the height of the unwrapped text, counts towards the limit, so the
        // background never gets wider than widest.
        targetText->wrap = widest > 0 && wish.x + margin > widest;
        if (targetText->wrap)
            wish = {widest - margin, targetText->PreferredSize(widest - margin).y};
        engine::Vector2 size = wish + margin;
        targetText->Rect().SetSize(size);
        // Shift and corners follow the unwrapped height, so wrapping doesn't change them: 80 with
        // its margin is 120, which makes the radius 15.
        targetText->Rect().SetPosition({0, high / 18});
        if (targetImage) {
            targetImage->Rect().SetSize(size);
            targetImage->radius = high / 8;
        }
        float scale = std::max(float(FontSize) / float(largest), 1.0F);
        bool isMirrored = Object().LocalScale().x < 0;
        // Replaces the object's former scale; only the mirroring survives.
        Object().SetLocalScale({isMirrored ? -scale : scale, scale, scale});
    }
    if (targetImage) targetImage->color = BackgroundColor;
}

void SubtitleInfo::Store(DecoModel& model) const {
    auto parts = [](engine::Color color) {
        return std::vector{color.r, color.g, color.b, color.a};
    };
    model.textFontColor = parts(FontColor);
    model.textBgColor = parts(BackgroundColor);
}
