/*
 * Answers how each flag is edited and which kind of asset it needs. One table groups the flags by
 * attribute; it is turned into a map by flag on first use, and the list of editable flags is drawn
 * from that map. Lookups by flag or customizer go through these, so a flag becomes editable just
 * by being put in a row. The static tables are allocated once and never freed, so references and
 * pointers into them stay valid until the program ends.
 */
#include "module/QUVELO/description/QuveloPropertyFlag.h"

#include <cctype>
#include <optional>

#include "engine/base/Enum.h"

// Repeats the enumerators of the header, which has to be kept in step. A new flag also needs
// QuveloPropertyFlagCount raised, or it would index past the end of every QuveloPropertyFlagMap.
ENGINE_ENUM(QuveloPropertyFlag, None, Skin, SkinTone, SkinDetail, Face, Eye, EyeLens, Eyebrow,
            Beard, Mustache, EyeShadow, EyeLiner, EyeLash, Blusher, Nose, Mouth, Lips, Hair,
            ClothesGlasses, ClothesTop, ClothesBottom, ClothesShoes, ClothesDress, Background,
            RoomWallpaper, RoomFloor, RoomBottom, RoomTopLeft, RoomTopRight, RoomMiddleLeft,
            RoomMiddleRight, Point, Freckles, FaceHair, DoubleEyelid, NailArt, ClothesSocks,
            ClothesGlove, AccessoryBracelet, AccessoryNecklace, AccessoryEarring, AccessoryRing,
            AccessoryHeadwear, AccessoryPiercing, BoothBackground, LUT, AccessoryMask, FacePainting,
            AccessoryBag, AccessoryWing, ClothesCape, ClothesExtra, MannequinFace, WrinkleForehead,
            WrinkleEye, WrinkleMouth, DoubleEyelidBottom, WrinkleMongo, AccessoryTail,
            AccessoryEffect)

using AssetType = QuveloAssetRequest::AssetType;
using Attribute = QuveloEditablePropertyAttribute;
using Group = QuveloPropertyGroupFlag;
using Customizer = QuveloCustomizerFlag;

// The group decides first, and the customizer only where the group leaves it open.
// AccessoryPiercing is an object template though its customizer is None, while Eye, with neither,
// ends as Bytes. `AssetType::` means the type despite the method's name, as only types and
// namespaces are looked up before `::`.
AssetType Attribute::AssetType() const {
    switch (group) {
        case Group::Clothes:
        case Group::Accessory: return AssetType::ObjectTemplate;
        case Group::Makeup:
        case Group::Room:
            return customizer == Customizer::MakeupWithRect ? AssetType::TextureWithRect
                                                            : AssetType::Texture;
        default: break;
    }
    // Only flags without a group get here: Hair, EyeLens and Eye.
    if (customizer == Customizer::Headwear) return AssetType::ObjectTemplate;
    return customizer == Customizer::EyeLens ? AssetType::Eye : AssetType::Bytes;
}

namespace {

struct Row {
    Attribute attribute;
    std::vector<QuveloPropertyFlag> flags;
};

// A flag belongs in one row at most, since in ByFlag a later row would replace an earlier one. The
// order of rows and of flags within them has no effect on the lists made from it.
const std::vector<Row>& Table() {
    using enum QuveloPropertyFlag;
    static const auto* rows = new std::vector<Row>{
        {{Group::Makeup, Customizer::Makeup}, {Skin, SkinDetail, Eyebrow, EyeLash}},
        {{Group::Makeup, Customizer::MakeupWithRect},
         {EyeShadow, EyeLiner, Blusher, Lips, Point, Freckles, DoubleEyelid, FaceHair, FacePainting,
          WrinkleForehead, WrinkleEye, WrinkleMouth, DoubleEyelidBottom, WrinkleMongo}},
        {{Group::None, Customizer::None}, {Eye}},
        {{Group::None, Customizer::EyeLens}, {EyeLens}},
        {{Group::None, Customizer::Headwear}, {Hair}},
        {{Group::Clothes, Customizer::Clothes},
         {ClothesGlasses, ClothesTop, ClothesBottom, ClothesShoes, ClothesDress, NailArt,
          ClothesSocks, ClothesGlove, ClothesCape, ClothesExtra, MannequinFace}},
        {{Group::Room, Customizer::None},
         {RoomWallpaper, RoomFloor, RoomBottom, RoomTopLeft, RoomTopRight, RoomMiddleLeft,
          RoomMiddleRight}},
        {{Group::Accessory, Customizer::Clothes},
         {AccessoryBracelet, AccessoryNecklace, AccessoryRing, AccessoryMask, AccessoryBag,
          AccessoryWing, AccessoryTail, AccessoryEffect}},
        {{Group::Accessory, Customizer::Headwear}, {AccessoryEarring, AccessoryHeadwear}},
        {{Group::Accessory, Customizer::None}, {AccessoryPiercing}},
    };
    return *rows;
}

// Flags without a row keep an empty optional, which is what makes them not editable.
const QuveloPropertyFlagMap<std::optional<Attribute>>& ByFlag() {
    static const auto* attributes = [] {
        auto* made = new QuveloPropertyFlagMap<std::optional<Attribute>>();
        for (const Row& row : Table()) {
            for (QuveloPropertyFlag flag : row.flags) (*made)[flag] = row.attribute;
        }
        return made;
    }();
    return *attributes;
}

}  // namespace

const std::vector<QuveloPropertyFlag>& QuveloPropertyFlags::All() {
    static const auto* all =
        new std::vector<QuveloPropertyFlag>(engine::EnumValues<QuveloPropertyFlag>());
    return *all;
}

const std::vector<QuveloPropertyFlag>& QuveloPropertyFlags::Editable() {
    static const auto* editable = [] {
        auto* flags = new std::vector<QuveloPropertyFlag>();
        // Walking All rather than the table gives the order of the enum: EyeLash is in the first
        // row, yet comes after EyeShadow.
        for (QuveloPropertyFlag flag : All()) {
            if (ByFlag()[flag]) flags->push_back(flag);
        }
        return flags;
    }();
    return *editable;
}

std::vector<QuveloPropertyFlag> QuveloPropertyFlags::With(QuveloCustomizerFlag customizer) {
    std::vector<QuveloPropertyFlag> flags;
    for (QuveloPropertyFlag flag : Editable()) {
        // The optional can be read unchecked because Editable has only flags with an attribute.
        if (ByFlag()[flag]->customizer == customizer) flags.push_back(flag);
    }
    return flags;
}

// Null where the table has no row. The index isn't checked, so a number read from elsewhere must
// be below QuveloPropertyFlagCount.
const QuveloEditablePropertyAttribute* QuveloPropertyFlags::Attribute(QuveloPropertyFlag flag) {
    const auto& found = ByFlag()[flag];
    return found ? &*found : nullptr;
}

QuveloPropertyFlag QuveloPropertyFlags::Parse(std::string_view name) {
    // A number, also "-1", would be taken for a value that may be none of these.
    if (name.empty() || !std::isalpha(uint8_t(name[0]))) return QuveloPropertyFlag::None;
    return engine::ReadEnum<QuveloPropertyFlag>(name, engine::LetterCase::Any)
        .value_or(QuveloPropertyFlag::None);
}
