#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "module/QUVELO.Assets/QuveloAssetRequest.h"

/// Everything that an avatar can wear or have, by its place in a description. Descriptions hold the names.
enum class QuveloPropertyFlag : uint8_t {
    None,
    Skin,
    SkinTone,
    SkinDetail,
    Face,
    Eye,
    EyeLens,
    Eyebrow,
    Beard,
    Mustache,
    EyeShadow,
    EyeLiner,
    EyeLash,
    Blusher,
    Nose,
    Mouth,
    Lips,
    Hair,
    ClothesGlasses,
    ClothesTop,
    ClothesBottom,
    ClothesShoes,
    ClothesDress,
    Background,
    RoomWallpaper,
    RoomFloor,
    RoomBottom,
    RoomTopLeft,
    RoomTopRight,
    RoomMiddleLeft,
    RoomMiddleRight,
    Point,
    Freckles,
    FaceHair,
    DoubleEyelid,
    NailArt,
    ClothesSocks,
    ClothesGlove,
    AccessoryBracelet,
    AccessoryNecklace,
    AccessoryEarring,
    AccessoryRing,
    AccessoryHeadwear,
    AccessoryPiercing,
    BoothBackground,
    LUT,
    AccessoryMask,
    FacePainting,
    AccessoryBag,
    AccessoryWing,
    ClothesCape,
    ClothesExtra,
    MannequinFace,
    WrinkleForehead,
    WrinkleEye,
    WrinkleMouth,
    DoubleEyelidBottom,
    WrinkleMongo,
    AccessoryTail,
    AccessoryEffect
};
constexpr size_t QuveloPropertyFlagCount = 60;

/// One value for each.
template <typename T>
class QuveloPropertyFlagMap : public std::array<T, QuveloPropertyFlagCount> {
public:
    using Values = std::array<T, QuveloPropertyFlagCount>;
    T& operator[](QuveloPropertyFlag flag) { return Values::operator[](size_t(flag)); }
    const T& operator[](QuveloPropertyFlag flag) const { return Values::operator[](size_t(flag)); }
};

enum class QuveloPropertyGroupFlag : uint8_t { None, Clothes, Accessory, Makeup, Room };
/// What puts it on the avatar.
enum class QuveloCustomizerFlag : uint8_t {
    None,
    Headwear,
    Makeup,
    MakeupWithRect,
    Clothes,
    EyeLens
};

/// How something is edited, and what kind of asset it is.
struct QuveloEditablePropertyAttribute {
    QuveloPropertyGroupFlag group = QuveloPropertyGroupFlag::None;
    QuveloCustomizerFlag customizer = QuveloCustomizerFlag::None;
    QuveloAssetRequest::AssetType AssetType() const;
};

class QuveloPropertyFlags {
public:
    static const std::vector<QuveloPropertyFlag>& All();
    /// In their order.
    static const std::vector<QuveloPropertyFlag>& Editable();
    static std::vector<QuveloPropertyFlag> With(QuveloCustomizerFlag customizer);
    /// Null for what nobody edits.
    static const QuveloEditablePropertyAttribute* Attribute(QuveloPropertyFlag flag);
    /// In any letter case; `None` for other names.
    static QuveloPropertyFlag Parse(std::string_view name);
};
