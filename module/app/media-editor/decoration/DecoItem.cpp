/*
 * Keeps a thing's stored numbers in step with its live object. SetTime gives a new thing its place
 * on the line as shares from 0 to 1, Apply reads position, rotation, scale and extra content back
 * from the scene object before storing, and SeekTo and SetPlaying pass the editor's time on to the
 * thing's own motion. Without an object or a motion these calls do nothing.
 */
#include "module/app/media-editor/decoration/DecoItem.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "module/app/media-editor/decoration/ContentTransforms.h"

ENGINE_ENUM(DecoModel::DecoType, None, Music, Character, ImageSticker, TextSticker, Filter,
            Background, Others, Trimming, Border, Volume)
ENGINE_RECORD(DecoModel, Type, ContentId, Thumbnail, OrgBegin, OrgEnd, TrimBegin, TrimEnd, Duration,
              LoopCount, members, position, rotation, scale, textFontColor, textBgColor)

namespace {

engine::Color ToColor(const std::vector<float>& parts) {
    return {parts.at(0), parts.at(1), parts.at(2), parts.at(3)};
}

}  // namespace

engine::Color DecoModel::TextFontColor() const { return ToColor(textFontColor); }

engine::Color DecoModel::TextBgColor() const { return ToColor(textBgColor); }

bool DecoModel::IsValid() const {
    auto isWhole = [](const std::vector<float>& numbers, size_t count) {
        return numbers.size() == count &&
               std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); });
    };
    // The readers of these lists take their parts by index, so a wrong count must be refused here.
    // The five times are checked just for being finite.
    return isWhole({OrgBegin, OrgEnd, TrimBegin, TrimEnd, Duration}, 5) && isWhole(position, 3) &&
           isWhole(rotation, 4) && isWhole(scale, 3) && isWhole(textFontColor, 4) &&
           isWhole(textBgColor, 4);
}

void DecoItem::SetTime(float begin, double itemSeconds, double videoSeconds, bool extendable) {
    OrgBegin = TrimBegin = 0;
    OrgEnd = TrimEnd = 1;
    Duration = float(itemSeconds);
    if (itemSeconds <= 0 || videoSeconds <= 0) return;
    constexpr float latest = 0.91F;
    // A share is measured against the line, at most 60 seconds. 30 s in a 120 s video give 30 / 60
    // = 0.5, so from 0 the thing is there until 0.5 and can be moved up to 0.5 + 1 = 1.5.
    auto share = float(std::min(itemSeconds / std::min(LongestLine, videoSeconds), 1.0));
    TrimEnd = std::min(begin + share, 1.0F);
    TrimBegin = OrgBegin = std::min(begin, latest);
    OrgEnd =
        extendable ? TrimEnd + float(std::max(itemSeconds / videoSeconds, 1.0)) : share + TrimBegin;
}

void DecoItem::Apply() {
    if (!SceneObjectOnCanvas) return;
    const engine::SceneObject& object = *SceneObjectOnCanvas;
    engine::Vector3 place = object.LocalPosition();
    engine::Quaternion turn = object.LocalRotation();
    engine::Vector3 size = object.LocalScale();
    // Fingers enlarge flat things without their frame.
    if (const auto* flat = object.Get<Content2DTransform>()) {
        // Growth has no sign, so the mirroring is taken from the object's own scale.
        size = glm::sign(size) * flat->Growth();
    }
    position = {place.x, place.y, place.z};
    rotation = {turn.x, turn.y, turn.z, turn.w};
    scale = {size.x, size.y, size.z};
    if (const auto* content = object.GetBelow<IStoredContent>(true)) content->Store(*this);
}

IAnimationContent* DecoItem::Motion() const {
    return SceneObjectOnCanvas ? SceneObjectOnCanvas->GetBelow<IAnimationContent>(true) : nullptr;
}

void DecoItem::SeekTo(float share, double videoSeconds) {
    IAnimationContent* motion = Motion();
    if (!motion || Duration <= 0) return;
    // With a 120 s video the line is 60 s: from 0.25 to 0.5 are 15 s. Three runs of 2 s make a
    // Duration of 6, so 15 / 6 * 3 = 7.5, halfway through the eighth run.
    double since = std::min(videoSeconds, LongestLine) * double(share - OrgBegin);
    motion->SeekTo(float(since / double(Duration) * double(LoopCount)));
}

void DecoItem::SetPlaying(bool isPlaying) {
    IAnimationContent* motion = Motion();
    if (!motion) return;
    if (isPlaying) {
        motion->Resume();
    } else {
        motion->Pause();
    }
}
