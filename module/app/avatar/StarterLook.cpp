#include "module/app/avatar/StarterLook.h"

#include <algorithm>
#include <numeric>
#include <span>

namespace {

using enum QuveloPropertyFlag;
using Quvelo::QuveloMetadata;

struct Worn {
    QuveloPropertyFlag flag;
    /// Empty for what everybody has.
    std::string_view content;
    std::string_view color;
};

constexpr Worn woman[] = {{Skin, "", "F5C4A6"},
                          {Hair, "@HAR_00", "7A4E3C"},
                          {Eyebrow, "", "6A4436"},
                          {Eye, "", "6B4632"},
                          {ClothesShoes, "@SHO_00", ""}};
constexpr Worn man[] = {{Skin, "", "E8B590"},
                        {Hair, "@HAR_04", "3A2A26"},
                        {Eyebrow, "@EYEBROW_01", "2E2426"},
                        {Eye, "", "4F3A2F"},
                        {Lips, "@LIP_01", "C4705F"},
                        {ClothesTop, "@TOP_04", ""},
                        {ClothesBottom, "@BTM_00", ""},
                        {ClothesShoes, "@SHO_00", ""}};

/// The face's shapes and the body's bones that make a man of the figure.
constexpr std::pair<std::string_view, float> manlyFace[] = {{"jawwide", 0.5F},
                                                            {"eyesmall", 0.4F},
                                                            {"eyebrowdown", 0.4F},
                                                            {"chinwide", 0.5F},
                                                            {"lipupperthin", 0.4F}};
const QuveloMetadata::DeformationItem manlyBody[] = {
    {.name = "chestUpper_scale", .scaleY = 1.1F, .scaleZ = 1.05F},
    {.name = "chest_scale", .scaleY = 1.08F},
    {.name = "spine_scale", .scaleY = 1.08F},
    {.name = "pelvis_scale", .scaleY = 0.95F},
    {.name = "upperArm_L", .positionX = -0.007F},
    {.name = "upperArm_R", .positionX = 0.007F},
    {.name = "neck_scale", .scaleY = 1.15F, .scaleZ = 1.12F}};

void Dress(QuveloMetadata& look, std::span<const Worn> things) {
    for (const Worn& thing : things) {
        if (!thing.content.empty()) look.Set(thing.flag, thing.content);
        if (!thing.color.empty()) look.SetColor(thing.flag, thing.color);
    }
}

}  // namespace

QuveloMetadata StarterLook(std::string_view account) {
    QuveloMetadata look = QuveloMetadata::CreateDefault();
    int sum = std::accumulate(account.begin(), account.end(), 0);
    look.IsMale = (sum & 2) != 0;
    if (!look.IsMale) {
        Dress(look, woman);
        return look;
    }
    Dress(look, man);
    for (auto& shape : look.BlendShapes) {
        const auto* found =
            std::ranges::find(manlyFace, shape.name, [](const auto& each) { return each.first; });
        if (found != std::end(manlyFace)) shape.value = found->second;
    }
    look.SetDeformations({std::begin(manlyBody), std::end(manlyBody)});
    return look;
}
