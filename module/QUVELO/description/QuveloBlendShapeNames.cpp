/*
 * Turns text into blend shapes through tables built from the names of the enum. Parse looks up
 * names in small letters, ParseMeshShape lowers a mesh's name and strips its prefix before it
 * calls Parse, and FacialExpressionsMap gives the expressions by name. Each table is built at the
 * first call that needs it and kept until the program ends.
 */
#include "module/QUVELO/description/QuveloBlendShapeNames.h"

#include <unordered_map>

#include "engine/base/Enum.h"
#include "engine/base/Text.h"

namespace Quvelo {

QuveloBlendShapes QuveloBlendShapeNames::Parse(std::string_view name) {
    static const auto* shapes = [] {
        auto* made = new std::unordered_map<std::string, QuveloBlendShapes>();
        for (QuveloBlendShapes shape : engine::EnumValues<QuveloBlendShapes>()) {
            made->emplace(engine::Text::Lower(engine::EnumName(shape)), shape);
        }
        return made;
    }();
    auto found = shapes->find(std::string(name));
    return found == shapes->end() ? Unknown : found->second;
}

std::optional<QuveloBlendShapes> QuveloBlendShapeNames::ParseMeshShape(std::string_view name) {
    constexpr std::string_view prefix = "quvelo.";
    std::string lower = engine::Text::Lower(name);
    // Without the prefix there is no result at all, while an unknown name behind it gives Unknown.
    if (!lower.starts_with(prefix)) return std::nullopt;
    return Parse(std::string_view(lower).substr(prefix.size()));
}

const std::map<std::string, QuveloBlendShapes, std::less<>>&
QuveloBlendShapeNames::FacialExpressionsMap() {
    static const auto* expressions = [] {
        auto* made = new std::map<std::string, QuveloBlendShapes, std::less<>>();
        for (QuveloBlendShapes shape : FacialExpressions) {
            // Only the first letter is lowered: BrowDownLeft becomes browDownLeft.
            std::string name(engine::EnumName(shape));
            (*made)[engine::Text::Lower(name.substr(0, 1)) + name.substr(1)] = shape;
        }
        return made;
    }();
    return *expressions;
}

}  // namespace Quvelo
