#include "tools/make-content/figure/Shapes.h"

#include <algorithm>
#include <array>
#include <map>

#include "engine/base/Enum.h"
#include "engine/jobs/Jobs.h"
#include "module/QUVELO/body/QuveloBlendShapes.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Face.h"

using engine::Vector3;
using field::Smooth;

namespace {

// Places on the left half of the face.
const Vector3 eye{-0.0375F, 0.9206F, 0.086F};
const Vector3 browInner{-0.022F, 0.962F, 0.094F};
const Vector3 browMiddle{-0.040F, 0.967F, 0.088F};
const Vector3 browOuter{-0.058F, 0.962F, 0.076F};
const Vector3 cheek{-0.048F, 0.884F, 0.078F};
const Vector3 cheekbone{-0.066F, 0.902F, 0.064F};
const Vector3 jawSide{-0.058F, 0.862F, 0.040F};
const Vector3 corner{-0.0165F, 0.8530F, 0.0955F};
const Vector3 noseWing{-0.0095F, 0.8830F, 0.0980F};
const Vector3 lipUpperOut{-0.0090F, 0.8555F, 0.0985F};
const Vector3 lipLowerOut{-0.0085F, 0.8470F, 0.0975F};
// And in its middle.
const Vector3 jaws{0, 0.8580F, 0.0300F};
const Vector3 chin{0, 0.832F, 0.070F};
const Vector3 mouth{0, 0.8513F, 0.0980F};
const Vector3 lipUpper{0, 0.8560F, 0.1000F};
const Vector3 lipLower{0, 0.8465F, 0.0990F};
const Vector3 philtrum{0, 0.8650F, 0.0990F};
const Vector3 nose{0, 0.8850F, 0.1030F};
const Vector3 noseBridge{0, 0.9100F, 0.0960F};
const Vector3 skull{0, 0.9750F, 0.0F};
const Vector3 crown{0, 0.9700F, -0.0350F};
const Vector3 brow{0, 0.985F, 0.085F};

enum class Lip : uint8_t { Both, Upper, Lower };

/// Moves what lies around a place, less and less outwards: all alike, and away from the place by a share.
/// With one lip the mouth opens.
struct Soft {
    Vector3 at;
    Vector3 reach;
    Vector3 shift{};
    Vector3 grow{};
    Lip lip = Lip::Both;
};

/// How the eye's opening changes: the share that the upper lid closes and the lower one, and metres at the
/// inner corner, the middle and the outer corner.
struct Lids {
    float close = 0;
    float rise = 0;
    Vector3 upper{};
    Vector3 lower{};
    /// Both lids meet in an arch, as in a laugh.
    bool isArched = false;
};

struct Row {
    std::vector<Soft> softs = {};
    Lids lids = {};
    /// Degrees by which the jaw opens, and how far the tongue comes out.
    float jaw = 0;
    float tongue = 0;
};

constexpr float mm = 0.001F;
Soft Move(Vector3 at, float reach, Vector3 shift) { return {at, Vector3(reach * mm), shift * mm}; }
Soft Grow(Vector3 at, Vector3 reach, Vector3 grow) { return {at, reach * mm, {}, grow}; }
Soft Raise(float reach, Vector3 at, float up) {
    return {at, Vector3(reach * mm), {0, up * mm, 0}, {}, Lip::Upper};
}
Soft Lower(float reach, Vector3 at, float down) {
    return {at, Vector3(reach * mm), {0, -down * mm, 0}, {}, Lip::Lower};
}

/// A brow leans, and stays a calm line: both moves reach beyond its ends and into each other.
Row Tilt(Vector3 inner, Vector3 outer) {
    const Vector3 reach = Vector3(33, 25, 32) * mm;
    const Vector3 beyond(0.006F, 0, 0);
    return {{{browInner + beyond, reach, inner * mm}, {browOuter - beyond, reach, outer * mm}}};
}

/// Shapes of one side stand without "Left" and "L"; all others change both sides alike.
const std::map<std::string, Row>& Rows() {
    static const std::map<std::string, Row> rows = {
        // Expressions.
        {"browDown", Tilt({2.2F, -6.8F, 0}, {0, 3.4F, 0})},
        {"browInnerUp", Tilt({0.6F, 6.5F, 0}, {0, -3.5F, 0})},
        {"browOuterUp", {{Move(browOuter, 32, {0, 6.5F, 0}), Move(browMiddle, 32, {0, 5.5F, 0})}}},
        {"cheekPuff", {{Move(cheek, 38, {-10, -1, 7}), Move(corner, 14, {1.5F, 0, 0})}}},
        {"cheekSquint",
         {{Move(cheekbone + Vector3(0.014F, 0, 0.012F), 24, {0, 3, 2})}, {.rise = 0.12F}}},
        {"eyeBlink", {.lids = {.close = 0.84F, .rise = 0.16F}}},
        {"eyeLaugh", {.lids = {.isArched = true}}},
        {"eyeLookDown", {.lids = {.close = 0.28F, .rise = -0.08F}}},
        {"eyeLookIn", {.lids = {.upper = {0.6F, 0, -0.3F}}}},
        {"eyeLookOut", {.lids = {.upper = {-0.3F, 0, 0.6F}}}},
        {"eyeLookUp", {.lids = {.close = -0.10F, .rise = 0.06F}}},
        {"eyeSquint", {.lids = {.close = 0.10F, .rise = 0.32F}}},
        {"eyeWide", {.lids = {.close = -0.15F, .rise = -0.08F}}},
        {"jawForward", {{Move(chin, 45, {0, 0, 5}), Move(lipLower, 12, {0, 0, 2})}}},
        {"jawOpen", {.jaw = 14}},
        {"mouthClose",
         {{Move(lipLower, 11, {0, 1.0F, 0.4F}), Move(lipUpper, 11, {0, -0.6F, 0.4F})}}},
        {"mouthDimple", {{Move(corner, 14, {-2.0F, 0.6F, -2.5F})}}},
        {"mouthFrown",
         {{Move(corner, 17, {-0.6F, -5.2F, 0}), Move(mouth, 13, {0, 0.8F, 0.4F}),
           Move(chin, 18, {0, 1.2F, 0.6F})}}},
        {"mouthFunnel",
         {{Grow(mouth, {28, 20, 24}, {-0.34F, 0.15F, 0}), Move(mouth, 17, {0, 0, 4}),
           Raise(16, lipUpper, 4.0F), Lower(16, lipLower, 5.5F)}}},
        {"mouthLowerDown", {{Lower(13, lipLowerOut, 3.8F)}}},
        {"mouthPress",
         {{Move(lipUpperOut, 11, {0, -0.9F, -1}), Move(lipLowerOut, 11, {0, 0.9F, -1})}}},
        {"mouthPucker",
         {{Grow(mouth, {30, 20, 24}, {-0.42F, -0.05F, 0}), Move(mouth, 16, {0, 0, 5})}}},
        {"mouthRollLower", {{Move(lipLower, 12, {0, 1.5F, -3})}}},
        {"mouthRollUpper", {{Move(lipUpper, 12, {0, -1.5F, -3})}}},
        {"mouthShrugLower", {{Move(lipLower, 15, {0, 2.0F, 1.5F}), Move(chin, 20, {0, 2, 0})}}},
        {"mouthShrugUpper", {{Move(lipUpper, 14, {0, 2.0F, 1.0F})}}},
        {"mouthSmile",
         {{Move(corner, 13, {-3.6F, 3.4F, -1.4F}),
           Move(corner + Vector3(-0.007F, 0.002F, -0.002F), 21, {-2.6F, 2.4F, -0.8F}),
           Move(cheek, 26, {-1.5F, 3.5F, 2.0F})},
          {.rise = 0.10F}}},
        {"mouthStretch", {{Move(corner, 17, {-5.0F, -1.2F, -2})}}},
        {"mouthUpperUp", {{Raise(13, lipUpperOut, 3.4F)}}},
        {"noseSneer",
         {{Move(noseWing, 17, {-1.6F, 4.2F, 0}), Raise(13, lipUpperOut, 1.2F),
           Move(browInner, 20, {1.5F, -3.0F, 0}),
           Move(cheekbone + Vector3(0.020F, -0.006F, 0.014F), 20, {0, 2.5F, 2})},
          {.rise = 0.08F}}},
        {"tongueOut",
         {.softs = {Lower(14, lipLower, 4.6F), Raise(13, lipUpper, 0.8F)}, .tongue = 1}},
        {"tongueOutHalf",
         {.softs = {Lower(14, lipLower, 4.0F), Raise(13, lipUpper, 0.6F)}, .tongue = 0.55F}},
        {"tongueOutJawOpen", {.tongue = 0.15F}},
        {"tongueOutMouthClose", {.tongue = -0.25F}},
        {"tongueOutMouthFunnel", {.tongue = 0.10F}},
        {"tongueOutMouthLeft", {.tongue = 0.05F}},
        {"tongueOutMouthRight", {.tongue = 0.05F}},
        {"tongueOutMouthPucker", {.tongue = 0.10F}},
        {"femaleBody",
         {{Grow({0, 0.69F, 0}, {110, 60, 90}, {-0.05F, 0, 0}),
           Grow({0, 0.53F, 0}, {120, 60, 100}, {0.06F, 0, 0.03F}),
           Grow({0, 0.61F, 0}, {90, 45, 80}, {-0.07F, 0, -0.05F}),
           {{-0.030F, 0.694F, 0.052F}, Vector3(0.036F), {0, 0, 0.005F}}}}},
        {"browUpA", {{Move(browMiddle, 26, {0, 4, 0})}}},
        {"browDownA", {{Move(browMiddle, 26, {0, -4, 0})}}},
        {"browUpB", {{Move(browInner, 20, {0, 5, 0}), Move(browOuter, 18, {0, -2, 0})}}},
        {"browDownB", {{Move(browInner, 20, {1, -5, 0}), Move(browOuter, 18, {0, 2, 0})}}},
        {"browUpC", {{Move(browOuter, 22, {0, 5, 0}), Move(browInner, 16, {0, 1, 0})}}},
        {"browDownC", {{Move(browOuter, 22, {0, -5, 0})}}},
        {"eyeHalf", {.lids = {.close = 0.48F, .rise = 0.03F}}},
        {"cheekPuffSide", {{Move(cheek, 36, {-10, -1, 7})}}},
        {"lipLowerUp", {{Move(lipLowerOut, 12, {0, 1.6F, 0.5F})}}},
        {"lipLowerDown", {{Lower(13, lipLowerOut, 3.0F)}}},
        // The face's form.
        {"faceLong", {{Grow({0, 0.93F, 0.03F}, {130, 125, 130}, {0, 0.055F, 0})}}},
        {"faceShort", {{Grow({0, 0.93F, 0.03F}, {130, 125, 130}, {0, -0.055F, 0})}}},
        // A bone widens the hair; the head below it follows.
        {"faceWide",
         {{Grow({0, 0.90F, 0.02F}, {140, 95, 120}, {0.085F, 0, 0}),
           Grow(crown, {450, 150, 125}, {0.14F, 0, 0})}}},
        {"faceNarrow",
         {{Grow({0, 0.90F, 0.02F}, {140, 95, 120}, {-0.085F, 0, 0}),
           Grow(crown, {450, 150, 140}, {-0.12F, 0, 0}),
           // Hair before the ears would sink in.
           Grow({0, 0.925F, 0.030F}, {450, 75, 50}, {-0.055F, 0, 0})}}},
        {"headUp", {{Move(skull + Vector3(0, 0.05F, 0), 85, {0, 6, 0})}}},
        {"headDown", {{Move(skull + Vector3(0, 0.05F, 0), 85, {0, -6, 0})}}},
        {"headWide", {{Grow(skull, {150, 75, 140}, {0.06F, 0, 0})}}},
        {"headNarrow", {{Grow(skull, {150, 75, 140}, {-0.06F, 0, 0})}}},
        {"foreheadFoward", {{Move(brow + Vector3(0, 0.015F, 0), 50, {0, 0, 7.5F})}}},
        {"foreheadBackward", {{Move(brow + Vector3(0, 0.015F, 0), 50, {0, 0, -7.5F})}}},
        {"cheekboneWide", {{Move(cheekbone, 32, {-6.75F, 0, 0})}}},
        // All of the cheek goes in; one place of it alone would be a dent beside the eye.
        {"cheekboneNarrow", {{Grow({0, 0.897F, 0.036F}, {180, 54, 70}, {-0.11F, 0, 0})}}},
        {"cheekWide", {{Move(cheek, 34, {-6.75F, 0, 2.25F})}}},
        {"cheekNarrow", {{Move(cheek, 34, {6, 0, -2.25F})}}},
        {"jawWide", {{Grow(jaws, {125, 44, 95}, {0.20F, 0, 0})}}},
        {"jawNarrow", {{Grow(jaws, {125, 44, 95}, {-0.18F, 0, 0})}}},
        {"jawOuterDown", {{Move(jawSide, 30, {0, -7.5F, 0})}}},
        {"jawOuterUp", {{Move(jawSide, 30, {0, 7.5F, 0})}}},
        {"jawMiddleDown", {{Move(jawSide + Vector3(0.026F, -0.018F, 0.014F), 26, {0, -6.75F, 0})}}},
        {"jawMiddleUp", {{Move(jawSide + Vector3(0.026F, -0.018F, 0.014F), 26, {0, 6.75F, 0})}}},
        {"chinLong", {{Move(chin, 34, {0, -9, 0})}}},
        {"chinShort", {{Move(chin, 34, {0, 7.5F, 0})}}},
        {"chinForward", {{Move(chin, 30, {0, 0, 9})}}},
        {"chinBackward", {{Move(chin, 30, {0, 0, -7.5F})}}},
        {"chinWide", {{Grow(chin, {40, 28, 36}, {0.375F, 0, 0})}}},
        {"chinNarrow", {{Grow(chin, {40, 28, 36}, {-0.375F, 0, 0})}}},
        {"eyebrowUp", {{Move(browMiddle, 30, {0, 7.5F, 0})}}},
        {"eyebrowDown", {{Move(browMiddle, 30, {0, -6, 0})}}},
        {"eyebrowInside", {{Move(browMiddle, 30, {4, 0, 0})}}},
        {"eyebrowOutside", {{Move(browMiddle, 30, {-4, 0, 0})}}},
        {"eyebrowInnerUp", {{Move(browInner, 18, {0, 6, 0})}}},
        {"eyebrowInnerDown", {{Move(browInner, 18, {0, -6, 0})}}},
        {"eyebrowMiddleUp", {{Move(browMiddle, 18, {0, 4, 0})}}},
        {"eyebrowMiddleDown", {{Move(browMiddle, 18, {0, -4, 0})}}},
        {"eyebrowOuterUp", {{Move(browOuter, 18, {0, 6, 0})}}},
        {"eyebrowOuterDown", {{Move(browOuter, 18, {0, -6, 0})}}},
        // Bones move and scale the eyes themselves; the skin around them follows a little.
        {"eyeBig", {{Grow(eye, Vector3(52), {0.03F, 0.03F, 0})}}},
        {"eyeSmall", {{Grow(eye, Vector3(52), {-0.03F, -0.03F, 0})}}},
        {"eyeWideForm", {{Grow(eye, {44, 34, 40}, {0.10F, 0, 0})}}},
        {"eyeNarrow", {{Grow(eye, {44, 34, 40}, {-0.10F, 0, 0})}}},
        {"eyeForward", {{Move(eye, 55, {0, 0, 0.6F})}}},
        {"eyeBackWard", {{Move(eye, 55, {0, 0, -0.6F})}}},
        {"eyeUp", {{Move(eye, 60, {0, 0.8F, 0})}}},
        {"eyeDown", {{Move(eye, 60, {0, -0.8F, 0})}}},
        {"eyeInside", {{Move(eye, 60, {0.8F, 0, 0})}}},
        {"eyeOutside", {{Move(eye, 60, {-0.8F, 0, 0})}}},
        {"eyeInnerUp", {.lids = {.upper = {2, 0, 0}, .lower = {2, 0, 0}}}},
        {"eyeInnerDown", {.lids = {.upper = {-2, 0, 0}, .lower = {-2, 0, 0}}}},
        {"eyeInnerWide", {{Move(eye + Vector3(0.022F, 0, 0), 14, {2, 0, 0})}}},
        {"eyeInnerNarrow", {{Move(eye + Vector3(0.022F, 0, 0), 14, {-2, 0, 0})}}},
        {"eyeFrontUpperUp", {.lids = {.upper = {3, 0, 0}}}},
        {"eyeFrontUpperDown", {.lids = {.upper = {-3, 0, 0}}}},
        {"eyeMiddleUpperUp", {.lids = {.upper = {0, 3, 0}}}},
        {"eyeMiddleUpperDown", {.lids = {.upper = {0, -3, 0}}}},
        {"eyeOuterUpperUp", {.lids = {.upper = {0, 0, 3}}}},
        {"eyeOuterUpperDown", {.lids = {.upper = {0, 0, -3}}}},
        {"eyeFrontLowerUp", {.lids = {.lower = {2.5F, 0, 0}}}},
        {"eyeFrontLowerDown", {.lids = {.lower = {-2.5F, 0, 0}}}},
        {"eyeMiddleLowerUp", {.lids = {.lower = {0, 2.5F, 0}}}},
        {"eyeMiddleLowerDown", {.lids = {.lower = {0, -2.5F, 0}}}},
        {"eyeOuterLowerUp", {.lids = {.lower = {0, 0, 2.5F}}}},
        {"eyeOuterLowerDown", {.lids = {.lower = {0, 0, -2.5F}}}},
        {"eyeOuterUp", {.lids = {.upper = {0, 0, 2}, .lower = {0, 0, 2}}}},
        {"eyeOuterDown", {.lids = {.upper = {0, 0, -2}, .lower = {0, 0, -2}}}},
        {"eyeOuterWide", {{Move(eye + Vector3(-0.022F, 0, 0), 14, {-2, 0, 0})}}},
        {"eyeOuterNarrow", {{Move(eye + Vector3(-0.022F, 0, 0), 14, {2, 0, 0.8F})}}},
        {"eyelashLong", {{Move(eye + Vector3(0, 0.021F, 0.006F), 24, {0, 0.8F, 0.8F})}}},
        {"noseBig", {{Grow(nose, Vector3(26), Vector3(0.05F))}}},
        {"noseSmall", {{Grow(nose, Vector3(26), Vector3(-0.05F))}}},
        {"noseWide", {{Grow(nose, {24, 22, 24}, {0.525F, 0, 0})}}},
        {"noseNarrow", {{Grow(nose, {24, 22, 24}, {-0.30F, 0, 0})}}},
        {"noseForward", {{Move(nose, 24, {0, 0, 6})}}},
        {"noseBackward", {{Move(nose, 24, {0, 0, -4.5F})}}},
        {"noseHeightUp", {{Move(nose, 26, {0, 6, 0})}}},
        {"noseHeightDown", {{Move(nose, 26, {0, -6, 0})}}},
        {"noseBridgeWide", {{Grow(noseBridge, {22, 26, 24}, {0.525F, 0, 0})}}},
        {"noseBridgeNarrow", {{Grow(noseBridge, {22, 26, 24}, {-0.45F, 0, 0})}}},
        {"noseBridgeUp", {{Move(noseBridge, 22, {0, 0, 4.5F})}}},
        {"noseBridgeDown", {{Move(noseBridge, 22, {0, 0, -3.75F})}}},
        {"noseLong", {{Move(nose, 18, {0, -4.5F, 1.5F})}}},
        {"noseShort", {{Move(nose, 18, {0, 4.5F, -0.75F})}}},
        {"noseTipWide", {{Grow(nose, Vector3(14), {0.35F, 0, 0})}}},
        {"noseTipNarrow", {{Grow(nose, Vector3(14), {-0.35F, 0, 0})}}},
        {"noseTipAngleUp", {{Move(nose, 13, {0, 2.5F, 0.8F})}}},
        {"noseTipAngleDown", {{Move(nose, 13, {0, -2.5F, 0.4F})}}},
        {"noseWingWide", {{Move(noseWing, 11, {-2, 0, 0})}}},
        {"noseWingNarrow", {{Move(noseWing, 11, {1.8F, 0, 0})}}},
        {"noseWingDown", {{Move(noseWing, 11, {0, -1.8F, 0})}}},
        {"noseWingUpperUp", {{Move(noseWing + Vector3(0, 0.004F, 0), 11, {0, 1.8F, 0})}}},
        {"noseHoleWide", {{Move(noseWing + Vector3(0.002F, -0.005F, 0), 9, {-1.4F, 0.4F, 0})}}},
        {"noseSneerForm", {{Move(noseWing, 13, {-0.8F, 2.2F, 0})}}},
        {"mouthBig", {{Grow(mouth, {34, 22, 30}, {0.06F, 0.06F, 0})}}},
        {"mouthSmall", {{Grow(mouth, {34, 22, 30}, {-0.06F, -0.06F, 0})}}},
        {"mouthWide", {{Grow(mouth, {34, 22, 30}, {0.08F, 0, 0})}}},
        {"mouthNarrow", {{Grow(mouth, {34, 22, 30}, {-0.08F, 0, 0})}}},
        {"mouthUp", {{Move(mouth, 28, {0, 6, 0})}}},
        {"mouthDown", {{Move(mouth, 28, {0, -6, 0})}}},
        {"mouthForward", {{Move(mouth, 28, {0, 0, 4})}}},
        {"mouthBackward", {{Move(mouth, 28, {0, 0, -3})}}},
        {"mouthCornerUp", {{Move(corner, 13, {0, 2.6F, 0})}}},
        {"mouthCornerDown", {{Move(corner, 13, {0, -2.6F, 0})}}},
        {"lipPhiltrumUp", {{Move(philtrum, 11, {0, 1.4F, 0})}}},
        {"lipPhiltrumDown", {{Move(philtrum, 11, {0, -1.4F, 0})}}},
        {"lipPhiltrumNarrow", {{Grow(philtrum, {12, 12, 14}, {-0.3F, 0, 0})}}},
        {"lipPhiltrumWide", {{Grow(philtrum, {12, 12, 14}, {0.3F, 0, 0})}}},
        {"lipUpperThin", {{Move(lipUpper, 11, {0, -1.1F, -0.8F})}}},
        {"lipUpperThick", {{Move(lipUpper, 11, {0, 1.1F, 0.9F})}}},
        {"lipUpperFrontUp", {{Move(lipUpper, 8, {0, 1.2F, 0})}}},
        {"lipUpperFrontDown", {{Move(lipUpper, 8, {0, -1.2F, 0})}}},
        {"lipUpperOutUp", {{Move(lipUpperOut, 8, {0, 1.2F, 0})}}},
        {"lipUpperOutDown", {{Move(lipUpperOut, 8, {0, -1.2F, 0})}}},
        {"lipInnerFrontUp", {{Move(mouth, 6, {0, 0.8F, 0})}}},
        {"lipInnerFrontDown", {{Move(mouth, 6, {0, -0.8F, 0})}}},
        {"lipInnerOutUp", {{Move(mouth + Vector3(-0.009F, 0, 0), 6, {0, 0.8F, 0})}}},
        {"lipInnerOutDown", {{Move(mouth + Vector3(-0.009F, 0, 0), 6, {0, -0.8F, 0})}}},
        {"lipLowerThin", {{Move(lipLower, 11, {0, 1.1F, -0.8F})}}},
        {"lipLowerThick", {{Move(lipLower, 11, {0, -1.1F, 0.9F})}}},
        {"lipLowerFrontUp", {{Move(lipLower, 8, {0, 1.2F, 0})}}},
        {"lipLowerFrontDown", {{Move(lipLower, 8, {0, -1.2F, 0})}}},
        {"lipLowerOutUp", {{Move(lipLowerOut, 8, {0, 1.2F, 0})}}},
        {"lipLowerOutDown", {{Move(lipLowerOut, 8, {0, -1.2F, 0})}}},
    };
    return rows;
}

/// 0 at the inner corner's side, the middle and the outer corner: how much each counts there.
Vector3 Thirds(float x) {
    auto near = [x](float place) { return Smooth(0.95F, 0.0F, std::abs(x - place)); };
    return {near(-0.75F), near(0), near(0.75F)};
}

/// Lids turn around the eye, so that they never cut into it.
Vector3 MoveLids(Vector3 p, const Lids& lids, bool right, Tissue tissue) {
    Vector3 center = EyeCenter(right);
    Vector3 gap = p - center;
    float distance = glm::length(gap);
    if (gap.z < 0 || distance > eyeRadius + 0.024F) return {};
    auto [x, upper, lower] = OpeningAt(right ? gap.x : -gap.x);
    if (std::abs(x) > 1.5F) return {};
    Vector3 thirds = Thirds(x);
    float drop = -lids.close * (upper - lower) + glm::dot(thirds, lids.upper) * mm;
    float rise = lids.rise * (upper - lower) + glm::dot(thirds, lids.lower) * mm;
    if (lids.isArched) {
        const float meet = 0.0045F - 0.0075F * x * x;
        drop = meet - upper;
        rise = meet - lower;
    }
    if (tissue == Tissue::Lash && x > 0.55F && lids.close > 0) {
        // The wing at the temple comes down with the lid, once that is below it.
        constexpr float tip = 0.55F;
        const Opening at = OpeningAt(0.00265F + tip * 0.0207F);
        float closed = at.upper - lids.close * (at.upper - at.lower) + 0.002F * (x - tip);
        drop = glm::mix(drop, std::min(drop, closed - gap.y), Smooth(0.55F, 0.75F, x));
    }
    float middle = (upper + lower) / 2;
    // All lashes are the upper lid's.
    float shift = gap.y > middle || tissue == Tissue::Lash
                      ? drop * Smooth(0.0200F, 0.0030F, gap.y - upper)
                      : rise * Smooth(0.015F, 0.0015F, lower - gap.y);
    if (tissue != Tissue::Lash) shift *= Smooth(1.5F, 1.0F, std::abs(x));
    Vector3 moved = gap + Vector3(0, shift, 0);
    // What comes before the eye's opening lies close to the eye, and lashes on it.
    // At the temple they lie as close as that: from aside one would see them stand out.
    float close =
        eyeRadius +
        (tissue == Tissue::Lash ? glm::mix(0.0034F, 0.0022F, Smooth(0.80F, 1.05F, x)) : 0.0013F);
    float before = gap.y > middle ? Smooth(upper + 0.005F, upper - 0.001F, moved.y)
                                  : Smooth(lower - 0.003F, lower + 0.001F, moved.y);
    distance += (close - distance) * before * Smooth(0, 0.005F, std::abs(shift));
    float front = distance * distance - moved.x * moved.x - moved.y * moved.y;
    moved.z = std::sqrt(std::max(front, moved.z * moved.z * 0.25F));
    return moved - gap;
}

/// Whether a point goes with the lower lip: 1 below the line where they meet. Beside the mouth the cheeks follow
/// softly.
float LowerShare(Vector3 p) {
    float x = std::abs(p.x) / lipsWide;
    float line = LipLineAt(std::min(std::abs(p.x), lipsWide * 1.18F));
    float soft = 0.00001F + 0.022F * Smooth(0.85F, 2.6F, x);
    return Smooth(line + soft, line - soft, p.y);
}

Vector3 OpenJaw(Vector3 p, float degrees, Inside inside) {
    // The upper teeth look out from under the lip.
    if (inside == Inside::Teeth) return {0, -0.0030F * degrees / 15, 0};
    float x = p.x / lipsWide;
    float share = LowerShare(p);
    // The lips part most in their middle.
    float arch = std::sqrt(std::max(1 - x * x, 0.0F));
    if (inside == Inside::Skin) {
        float down = LipLineAt(std::min(std::abs(p.x), lipsWide * 1.18F)) - p.y;
        float depth =
            std::abs(x) < 1.1F ? Smooth(0.002F, 0.009F, MouthCenter().z - p.z - 0.004F * x * x) : 0;
        arch += (1 - arch) * std::max(Smooth(0.001F, 0.020F, down), depth);
    }
    share *= arch;
    if (inside == Inside::Tongue) share = 0.74F;
    share *= Smooth(-0.010F, 0.045F, p.z) * Smooth(0.104F, 0.060F, std::abs(p.x));
    // The throat follows the chin a little, the rest of the body not at all.
    share *= Smooth(0.795F, 0.838F, p.y);
    if (share <= 0) return {};
    const Vector3 hinge(0, 0.892F, 0.000F);
    Vector3 gap = p - hinge;
    Vector3 turned = engine::AngleAxis(degrees * share, {1, 0, 0}) * gap;
    return turned - gap;
}

/// Out between the lips and down over the lower one.
Vector3 PutTongueOut(Vector3 p, float share) {
    Vector3 gap = p - TongueCenter();
    float front = Smooth(-0.012F, 0.014F, gap.z);
    Vector3 to(p.x * 0.92F, MouthCenter().y - 0.0026F + gap.y * 0.90F, p.z + 0.0215F * front);
    // It lies on the lip and hangs down before it.
    float beyond = std::max(to.z - MouthCenter().z - 0.0005F, 0.0F);
    to.y -= 0.60F * beyond + 45 * beyond * beyond;
    to.z -= 0.25F * beyond;
    return (to - p) * share * Smooth(-0.015F, -0.002F, gap.z);
}

/// One side's part of a row, at a point on either side. With `half`, the other side brings the rest of what
/// lies in the middle.
Vector3 Apply(const Row& row, Vector3 p, Tissue tissue, bool right, bool half) {
    Vector3 q(right ? -p.x : p.x, p.y, p.z);
    Vector3 sum;
    for (const Soft& soft : row.softs) {
        Vector3 gap = (q - soft.at) / soft.reach;
        // One lip parts along all of its edge.
        float arch = 1;
        if (soft.lip != Lip::Both) {
            gap.x *= 0.5F;
            arch = std::sqrt(std::max(1 - q.x * q.x / (lipsWide * lipsWide), 0.0F));
        }
        float far = glm::length(gap);
        if (far >= 1) continue;
        float share = (1 - far * far) * (1 - far * far) * (half && soft.at.x == 0 ? 0.5F : 1);
        if (soft.lip == Lip::Lower) share *= LowerShare(p) * arch;
        if (soft.lip == Lip::Upper) share *= (1 - LowerShare(p)) * arch;
        sum += (soft.shift + soft.grow * (q - soft.at)) * share;
    }
    if (right) sum.x = -sum.x;
    const Lids& lids = row.lids;
    if (lids.close != 0 || lids.rise != 0 || lids.upper != Vector3() || lids.lower != Vector3() ||
        lids.isArched) {
        sum += MoveLids(p, lids, right, tissue);
    }
    return sum;
}

struct Found {
    const Row* row = nullptr;
    /// 'L', 'R', or 'B' for both.
    char side = 'B';
    /// Takes the row back: what two shapes together would do too much.
    float factor = 1;
    /// For moves of the whole mouth or jaw.
    Vector3 whole{};
    /// How the face is, not what it does: teeth go along.
    bool isForm = false;
    /// What this row and a blink look like together, in place of their sum.
    const Row* together = nullptr;
};

bool CutOff(std::string& name, std::string_view ending) {
    if (!name.ends_with(ending)) return false;
    name.resize(name.size() - ending.size());
    return true;
}

Found Find(const std::string& full, Quvelo::QuveloBlendShapes value) {
    const auto& rows = Rows();
    auto row = [&rows](const std::string& name) {
        auto found = rows.find(name);
        return found == rows.end() ? nullptr : &found->second;
    };
    bool isExpression = value < Quvelo::QuveloBlendShapes::FaceLong;
    bool isForm = !isExpression && value < Quvelo::QuveloBlendShapes::FemaleBody;
    if (full == "jawLeft" || full == "mouthLeft") return {row("jawForward"), 'B', 0, {-5, 0, 0}};
    if (full == "jawRight" || full == "mouthRight") return {row("jawForward"), 'B', 0, {5, 0, 0}};
    if (isForm) {
        // Two names that expressions have as well.
        std::string name = full == "eyeWide" || full == "noseSneer" ? full + "Form" : full;
        return {.row = row(name), .isForm = true};
    }
    for (char side : {'L', 'R'}) {
        std::string blink = side == 'L' ? "eyeBlinkLeft" : "eyeBlinkRight";
        if (!full.starts_with(blink) || full == blink) continue;
        std::string other = full.substr(blink.size());
        other[0] = char(std::tolower(other[0]));
        if (!CutOff(other, "Left")) CutOff(other, "Right");
        Found found{row(other == "eyeWide" ? "eyeWideForm" : other), side, -1};
        if (other == "eyeSquint") found.together = row("eyeLaugh");
        return found;
    }
    if (const Row* whole = row(full)) return {whole};
    std::string name = full;
    for (const auto& [ending, side] :
         {std::pair{"Left", 'L'}, {"Right", 'R'}, {"L", 'L'}, {"R", 'R'}}) {
        if (CutOff(name, ending)) return {row(name), side};
    }
    return {};
}

/// What makes a face narrower slides over the eyes, which stay where their bones are.
Vector3 OverTheEye(Vector3 p, Vector3 shift) {
    Vector3 gap = p - EyeCenter(p.x > 0);
    float distance = glm::length(gap);
    float inwards = -glm::dot(gap, shift) / distance;
    if (inwards <= 0) return shift;
    // Towards the temple it gives way slowly, or there would be a dent beside the eye.
    const float outward = p.x > 0 ? gap.x : -gap.x;
    const float reach = glm::mix(0.018F, 0.040F, Smooth(0, 0.020F, outward));
    float near =
        Smooth(eyeRadius + reach, eyeRadius + 0.005F, distance) * Smooth(-0.030F, 0.005F, gap.z);
    return shift + gap / distance * inwards * near;
}

/// How much a shape shows of the tears, on its side: only who frowns with raised brows and narrow eyes cries.
float Cries(const std::string& name, bool right) {
    const std::string side = right ? "Right" : "Left";
    if (name == "browInnerUp") return 0.28F;
    if (name.starts_with("mouthFrown")) return 0.20F;
    return name == "eyeSquint" + side ? 0.50F : 0;
}

/// A lash's tip goes where its root, which is `p`, goes.
Vector3 Displace(const Found& found, const std::string& name, Vector3 p, Tissue tissue,
                 Inside inside, const Vector3* tip = nullptr) {
    if (inside == Inside::Tear) {
        // They go with the skin before them.
        const Vector3 on = p + Vector3(0, 0, tearsHide);
        return Displace(found, name, on, Tissue::Skin, Inside::Skin) +
               Vector3(0, 0, tearsHide * Cries(name, p.x > 0));
    }
    if (found.together) {
        auto of = [&](const Row* row) {
            return Displace({row, found.side}, name, p, tissue, inside, tip);
        };
        return of(found.together) - of(&Rows().at("eyeBlink")) - of(found.row);
    }
    Vector3 sum;
    bool isLoose = inside == Inside::Teeth || inside == Inside::Tongue;
    if (isLoose && found.isForm)
        return Displace(found, name, MouthCenter() - Vector3(0, 0, 0.004F), tissue, Inside::Mouth);
    if (isLoose && found.whole != Vector3()) return {};
    if (found.whole != Vector3()) {
        bool jaw = name.starts_with("jaw");
        float far = glm::length((p - (jaw ? chin : mouth)) / Vector3(jaw ? 0.055F : 0.032F));
        return far < 1 ? found.whole * mm * (1 - far * far) * (1 - far * far) : Vector3();
    }
    // In the middle of the face one side fades into the other.
    bool both = found.side == 'B';
    float share = both ? 1 : Smooth(0.007F, -0.007F, found.side == 'L' ? p.x : -p.x);
    if (isLoose) share = 0;
    if (found.side != 'R') sum += Apply(*found.row, p, tissue, false, both) * share;
    if (found.side != 'L') sum += Apply(*found.row, p, tissue, true, both) * share;
    if (found.row->jaw != 0) sum += OpenJaw(p, found.row->jaw, inside);
    if (found.row->tongue != 0 && inside == Inside::Tongue)
        sum += PutTongueOut(p, found.row->tongue);
    if (found.isForm && !name.starts_with("eye")) sum = OverTheEye(p, sum);
    const Lids& lids = found.row->lids;
    // And stays as far off the skin there.
    if (tip && (lids.close > 0.2F || lids.isArched)) {
        const float outward = std::abs(tip->x) - std::abs(EyeCenter(tip->x > 0).x);
        const Vector3 lies = OnTheLid(*tip + sum, OffTheLid(*tip)) - *tip;
        sum = glm::mix(sum, lies, Smooth(0, 0.012F, outward));
    }
    return sum * found.factor;
}

}  // namespace

std::vector<engine::Shape> BodyShapes(const engine::Geometry& body,
                                      const std::vector<Tissue>& tissues, ShapeSet set) {
    std::vector<Quvelo::QuveloBlendShapes> values = engine::EnumValues<Quvelo::QuveloBlendShapes>();
    values.erase(values.begin());  // Unknown
    if (set == ShapeSet::Expressions) {
        std::erase_if(values,
                      [](auto value) { return value >= Quvelo::QuveloBlendShapes::FaceLong; });
    }
    if (set == ShapeSet::Figure) values = {Quvelo::QuveloBlendShapes::FemaleBody};
    std::vector<engine::Shape> shapes(values.size());
    auto firstLash = uint32_t(std::ranges::find(tissues, Tissue::Lash) - tissues.begin());
    engine::Jobs::Each(values.size(), [&](size_t i) {
        std::string name = engine::EnumName(values[i]);
        name[0] = char(std::tolower(name[0]));
        engine::Shape& shape = shapes[i];
        shape.name = "quvelo." + name;
        Found found = Find(name, values[i]);
        if (!found.row) return;
        for (uint32_t corner = 0; corner < body.positions.size(); ++corner) {
            Tissue tissue = tissues[corner];
            if (tissue == Tissue::Fixed) continue;
            // A lash goes where its root goes: they come in pairs.
            bool isTip = tissue == Tissue::Lash && (corner - firstLash) % 2 == 1;
            const Vector3* tip = isTip ? &body.positions[corner] : nullptr;
            Vector3 p = body.positions[isTip ? corner - 1 : corner];
            Inside inside = set == ShapeSet::Figure ? Inside::Skin : MouthPartAt(body.uv[corner]);
            const bool isLipLine = inside == Inside::LipLine;
            if (isLipLine) {
                // It goes where the upper lip's edge goes.
                p.y = LipLineAt(p.x) + 0.00005F;
                inside = Inside::Skin;
            }
            Vector3 shift = Displace(found, name, p, tissue, inside, tip);
            if (glm::length(shift) < 0.00002F) continue;
            shape.indices.push_back(corner);
            shape.positions.push_back(shift);
            // How the surface turns: by two directions on it.
            Vector3 normal = body.normals[corner];
            Vector3 a = glm::normalize(glm::cross(
                normal, std::abs(normal.y) < 0.9F ? Vector3(0, 1, 0) : Vector3(1, 0, 0)));
            Vector3 b = glm::cross(normal, a);
            auto along = [&](Vector3 way) {
                constexpr float step = 0.0018F;
                // One lip's edge knows nothing of the other's.
                bool isEdge = std::abs(p.x) < lipsWide && inside == Inside::Skin &&
                              std::abs(LowerShare(p + way * step) - LowerShare(p)) > 0.4F;
                if (isEdge) way = -way;
                Vector3 moved =
                    way * step + Displace(found, name, p + way * step, tissue, inside, tip) - shift;
                return isEdge ? -moved : moved;
            };
            Vector3 turned = glm::cross(along(a), along(b));
            float length = glm::length(turned);
            Vector3 center = EyeCenter(p.x > 0);
            Vector3 fromEye = p + shift - center;
            const Lids& lids = found.row->lids;
            bool nearEye = p.z > center.z && glm::length(fromEye) < eyeRadius + 0.022F;
            if (nearEye && lids.close <= 0.2F && (lids.close != 0 || lids.rise != 0)) {
                // Lids that move a little keep their light.
                shape.normals.emplace_back();
                continue;
            }
            if (nearEye && lids.close > 0.2F) {
                // Closing lids take the light of where they come to lie.
                const Vector3 lies = NormalsOf(BodyAt, std::array{p + shift}).front();
                const float share = Smooth(0, 0.003F, glm::length(shift));
                shape.normals.push_back(glm::normalize(glm::mix(normal, lies, share)) - normal);
                continue;
            }
            if (inside == Inside::Mouth || isLipLine) {
                shape.normals.emplace_back();
                continue;
            }
            bool isSane = length > 1e-9F && glm::dot(turned, normal) > 0.1F * length;
            // The small hollows beside the mouth's corners would look like spots.
            float far = glm::distance(Vector3(-std::abs(p.x), p.y, p.z), ::corner);
            float share = 0.25F + 0.75F * Smooth(0.003F, 0.016F, far);
            shape.normals.push_back(isSane ? (turned / length - normal) * share : Vector3());
        }
    });
    return shapes;
}
