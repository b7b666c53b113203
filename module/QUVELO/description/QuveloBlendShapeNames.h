#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "module/QUVELO/body/QuveloBlendShapes.h"

namespace Quvelo {

/// The shapes by what they are for, and by name.
class QuveloBlendShapeNames {
public:
    /// Shapes that follow each other: `for (QuveloBlendShapes shape : range)`.
    struct Range {
        QuveloBlendShapes first;
        QuveloBlendShapes last;

        struct Iterator {
            uint16_t value;
            QuveloBlendShapes operator*() const { return QuveloBlendShapes(value); }
            Iterator& operator++() {
                ++value;
                return *this;
            }
            bool operator==(const Iterator&) const = default;
        };
        Iterator begin() const { return {uint16_t(first)}; }
        Iterator end() const { return {uint16_t(uint16_t(last) + 1)}; }
        constexpr size_t Size() const { return size_t(last) - size_t(first) + 1; }
        constexpr bool Contains(QuveloBlendShapes shape) const {
            return shape >= first && shape <= last;
        }
    };
    using enum QuveloBlendShapes;

    static constexpr Range FacialExpressions{BrowDownLeft, TongueOutMouthPucker};
    static constexpr Range FacialExtraExpressions{FemaleBody, LipLowerDownR};
    /// All that an avatar's face can show.
    static constexpr std::array<Range, 2> AllExpressions{FacialExpressions, FacialExtraExpressions};
    /// What two expressions make together.
    static constexpr Range BlendShapeCombos{EyeBlinkLeftEyeLookDownLeft,
                                            EyeBlinkRightEyeOuterLowerDown};
    /// The form of the face, as descriptions have it, and its parts. The brows belong to none.
    static constexpr Range Deformations{FaceLong, LipLowerOutDown};
    static constexpr Range FaceDeformations{FaceLong, ChinNarrow};
    static constexpr Range EyeDeformations{EyeBig, EyelashLong};
    static constexpr Range NoseDeformations{NoseBig, NoseSneer};
    static constexpr Range MouthDeformations{MouthBig, LipLowerOutDown};

    /// As descriptions write it, in small letters; `Unknown` for any other text.
    static QuveloBlendShapes Parse(std::string_view name);
    /// Of a shape in a mesh: "quvelo.EyeBlinkLeft", in any letter case. None for a shape that isn't an avatar's.
    static std::optional<QuveloBlendShapes> ParseMeshShape(std::string_view name);
    /// "jawOpen" and so on.
    static const std::map<std::string, QuveloBlendShapes, std::less<>>& FacialExpressionsMap();
};

}  // namespace Quvelo
