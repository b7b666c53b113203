#include "module/QUVELO/description/QuveloMetadata.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"

using Quvelo::QuveloMetadata;

ENGINE_RECORD(QuveloMetadata::Property, name, value, color)
ENGINE_RECORD(QuveloMetadata::BlendShapeItem, name, value)
ENGINE_RECORD(QuveloMetadata::DeformationItem, name, positionX, positionY, positionZ, rotationX,
              rotationY, rotationZ, scaleX, scaleY, scaleZ)
ENGINE_RECORD(QuveloMetadata::Override::Change, name, value, color)
ENGINE_RECORD(QuveloMetadata::Override, Name, IsMale, Properties, BlendShapes, Deformations)
ENGINE_RECORD(QuveloMetadata, characterId, Name, IsMale, Properties, BlendShapes, Deformations,
              timestamp, DeformationIsDirty)

namespace Quvelo {

using engine::Json;
using engine::Text;
using Flag = QuveloPropertyFlag;
using enum QuveloPropertyFlag;

namespace {

constexpr const char* white = "FFFFFF";

/// The name in a description of each shape of the face.
const std::vector<std::string>& ShapeNames() {
    static const auto* names = [] {
        auto* made = new std::vector<std::string>();
        for (QuveloBlendShapes shape : QuveloBlendShapeNames::Deformations) {
            made->push_back(Text::Lower(engine::EnumName(shape)));
        }
        return made;
    }();
    return *names;
}

std::optional<size_t> SlotOf(const std::string& name) {
    constexpr auto slots = QuveloBlendShapeNames::Deformations;
    QuveloBlendShapes shape = QuveloBlendShapeNames::Parse(name);
    if (!slots.Contains(shape)) return std::nullopt;
    return size_t(shape) - size_t(slots.first);
}

engine::Global<std::shared_ptr<IQuveloContentProvider>> contentProvider;

}  // namespace

// --- Its parts -------------------------------------------------------------------------------------

bool QuveloMetadata::Property::SetValue(const Property& other) {
    if (value == other.value && color == other.color) return false;
    value = other.value;
    color = other.color;
    return true;
}
void QuveloMetadata::Property::Reset() {
    value.clear();
    color = white;
}

bool QuveloMetadata::DeformationItem::IsIdentity() const {
    return *this == DeformationItem{.name = name};
}

std::vector<QuveloMetadata::BlendShapeItem> QuveloMetadata::BlendShapeItem::ParseItems(
    std::string_view text) {
    std::vector<BlendShapeItem> items;
    auto json = Json::Parse(text);
    if (!json || !json->IsObject()) return items;
    for (const auto& [key, value] : json->Members()) {
        constexpr std::string_view prefix = "quvelo.";
        std::string name = Text::Lower(key);
        auto percent = value.AsFloat();
        if (!name.starts_with(prefix) || percent <= 0) continue;
        items.push_back({name.substr(prefix.size()), percent * 0.01F});
    }
    return items;
}

std::vector<QuveloMetadata::DeformationItem> QuveloMetadata::DeformationItem::Parse(
    std::string_view text) {
    std::vector<DeformationItem> items;
    auto json = Json::Parse(text);
    if (!json || !json->IsList()) return items;
    for (const Json& element : *json) {
        if (element.IsObject()) items.push_back(engine::FromJson<DeformationItem>(element));
    }
    return items;
}

// --- Making and reading ----------------------------------------------------------------------------

QuveloMetadata::QuveloMetadata() {
    for (Flag flag : QuveloPropertyFlags::All()) {
        Properties.push_back({engine::EnumName(flag), "", white});
    }
    for (const std::string& name : ShapeNames()) BlendShapes.push_back({name, 0});
    ResetRoom();
    ResetFace();
}

QuveloMetadata QuveloMetadata::CreateDefault() {
    QuveloMetadata made;
    made.SetAllDirty();
    return made;
}

const QuveloMetadata& QuveloMetadata::Default() {
    static const auto* shared = new QuveloMetadata(CreateDefault());
    return *shared;
}

std::string QuveloMetadata::ToJSON() const { return engine::ToJson(*this).Write(); }

std::optional<QuveloMetadata> QuveloMetadata::Parse(std::string_view text) {
    if (text.empty()) return QuveloMetadata();
    auto json = Json::Parse(text);
    if (!json || !json->IsObject()) return std::nullopt;
    auto made = engine::FromJson<QuveloMetadata>(*json);
    made.characterId.clear();
    return made;
}

QuveloMetadata QuveloMetadata::Clone() const {
    QuveloMetadata copy;
    copy.characterId = characterId;
    copy.Name = Name;
    copy.IsMale = IsMale;
    copy.Properties = Properties;
    copy.BlendShapes = BlendShapes;
    copy.Deformations = Deformations;
    copy.timestamp = timestamp;
    copy.DeformationIsDirty = DeformationIsDirty;
    return copy;
}

// --- Values ----------------------------------------------------------------------------------------

engine::Color QuveloMetadata::GetColor(Flag flag) const {
    const std::string& text = GetProperty(flag).color;
    auto color = text.starts_with('#') ? std::nullopt : engine::Color::Parse("#" + text);
    return color.value_or(engine::Color{1, 1, 1, 1});
}
int QuveloMetadata::GetInt(Flag flag, int defaultValue) const {
    return Text::Read<int32_t>(Get(flag)).value_or(defaultValue);
}
float QuveloMetadata::GetFloat(Flag flag, float defaultValue) const {
    return Text::Read<float>(Get(flag)).value_or(defaultValue);
}

void QuveloMetadata::SetContentProvider(std::shared_ptr<IQuveloContentProvider> provider) {
    *contentProvider = std::move(provider);
}
std::shared_ptr<const IQuveloContent> QuveloMetadata::GetContent(Flag flag) const {
    std::string_view value = Get(flag);
    return value.starts_with('@') ? FindContent(value.substr(1)) : nullptr;
}
std::shared_ptr<const IQuveloContent> QuveloMetadata::FindContent(std::string_view id) {
    return *contentProvider && !id.empty() ? (*contentProvider)->FindContent(id) : nullptr;
}

void QuveloMetadata::Clear(Flag flag) {
    Properties[size_t(flag)].value.clear();
    MarkValue(flag);
}

void QuveloMetadata::Set(Flag flag, std::string_view value) {
    if (flag == None || !IsKnown(flag) || Get(flag) == value) return;
    Properties[size_t(flag)].value = value;
    MarkValue(flag);
    if (flag == ClothesDress) {
        Clear(ClothesTop);
        Clear(ClothesBottom);
    } else if ((flag == ClothesTop || flag == ClothesBottom) && !Get(ClothesDress).empty()) {
        Clear(ClothesDress);
        Clear(flag == ClothesTop ? ClothesBottom : ClothesTop);
    } else if (flag == EyeLens) {
        SetColor(EyeLens, "00000000");
    }
}

void QuveloMetadata::SetColor(Flag flag, std::string_view hex) {
    if (flag == None || !IsKnown(flag)) return;
    Properties[size_t(flag)].color = hex;
    MarkColor(flag);
}
void QuveloMetadata::SetColor(Flag flag, engine::Color color) { SetColor(flag, color.Hex()); }
void QuveloMetadata::SetInt(Flag flag, int value) { Set(flag, std::to_string(value)); }
void QuveloMetadata::SetFloat(Flag flag, float value) {
    Set(flag, engine::Format("{0:F5}", value));
}
void QuveloMetadata::SetContent(const IQuveloContent& content) {
    if (content.Property() != None) SetContent(content.Property(), &content);
}
void QuveloMetadata::SetContent(Flag flag, const IQuveloContent* content) {
    bool hasId = content && !content->Id().empty();
    Set(flag, hasId ? "@" + content->Id() : std::string());
}

// --- Defaults --------------------------------------------------------------------------------------

void QuveloMetadata::Reset() {
    for (Property& property : Properties) property.Reset();
    Deformations.clear();
    ResetRoom();
    ResetFace();
}

void QuveloMetadata::ResetRoom() {
    Set(RoomFloor, "@F_WELCOME_1");
    Set(RoomWallpaper, "@W_WELCOME_1");
}

void QuveloMetadata::ResetFace() {
    for (BlendShapeItem& item : BlendShapes) item.value = 0;
    Set(Eyebrow, "@EYEBROW_00_2");
    Set(Lips, "@LIP_00");
    Set(EyeLiner, "@EYELINE_00");
    for (Flag flag : {Hair, ClothesGlasses, ClothesShoes}) Set(flag, "");
    constexpr std::pair<Flag, const char*> colors[] = {
        {Skin, "F0A186"},         {Hair, "675347FF"},  {FaceHair, "675347FF"},
        {Eyebrow, "675347FF"},    {Lips, "FF6565"},    {Point, "48180B"},
        {Freckles, "48180B"},     {EyeLash, "3A1E1E"}, {EyeLiner, "3A1E1E"},
        {DoubleEyelid, "1F130F"}, {Eye, "4f3a2f"},     {EyeShadow, "B73746"},
        {Blusher, "FF1FCB"}};
    for (const auto& [flag, color] : colors) SetColor(flag, color);
}

void QuveloMetadata::ResetMakeup() {
    for (Flag flag : {Eye, EyeShadow, EyeLiner, Lips, Blusher}) Set(flag, "");
}

// --- Merging ---------------------------------------------------------------------------------------

void QuveloMetadata::ApplyProperty(Flag flag, const Property& from) {
    if (flag == ClothesDress && !Get(ClothesDress).empty()) {
        Set(ClothesTop, "");
        Set(ClothesBottom, "");
    }
    bool hasChanged = Properties[size_t(flag)].SetValue(from);
    bool mayExclude = !from.value.empty() && !GetExcludeProperties(loadedAssets[flag]).empty();
    bool isEmptyCloth = from.value.empty() && (flag == ClothesTop || flag == ClothesBottom);
    if (hasChanged || mayExclude || isEmptyCloth) MarkValue(flag);
}

void QuveloMetadata::Apply(const QuveloMetadata& source, bool overrideOnly) {
    Name = source.Name;
    IsMale = source.IsMale;
    timestamp = source.timestamp;
    ignoreRootTransform_ = source.ignoreRootTransform_;
    QuveloPropertyFlagMap<const Property*> given{};
    for (const Property& property : source.Properties) given[property.Flag()] = &property;
    given[None] = nullptr;
    bool hasDress = given[ClothesDress] && !given[ClothesDress]->value.empty();
    if (hasDress) given[ClothesTop] = given[ClothesBottom] = nullptr;
    for (Flag part : {ClothesTop, ClothesBottom}) {
        if (!given[part]) continue;
        if (given[part]->value.empty() || overrideOnly) {
            Set(ClothesDress, "");
        } else {
            given[ClothesDress] = nullptr;
        }
    }
    for (Flag flag : QuveloPropertyFlags::All()) {
        if (given[flag]) {
            ApplyProperty(flag, *given[flag]);
        } else if (!overrideOnly) {
            Properties[size_t(flag)].Reset();
            MarkValue(flag);
        }
    }
    if (overrideOnly && hasDress) {
        Clear(ClothesTop);
        Clear(ClothesBottom);
    }
    ApplyShapes(source, overrideOnly);
    if (overrideOnly) {
        MergeDeformations(source);
    } else {
        SetDeformations(source.Deformations);
    }
}

void QuveloMetadata::Apply(const Override& changes) {
    QuveloMetadata source;
    source.Name = changes.Name.value_or(Name);
    source.IsMale = changes.IsMale.value_or(IsMale);
    source.timestamp = timestamp;
    source.ignoreRootTransform_ = ignoreRootTransform_;
    source.Properties.clear();
    for (const auto& [name, value, color] : changes.Properties) {
        Flag flag = QuveloPropertyFlags::Parse(name);
        if (value) {
            source.Properties.push_back({name, *value, color.value_or(GetProperty(flag).color)});
        } else if (color) {
            SetColor(flag, *color);
        }
    }
    source.BlendShapes = changes.BlendShapes;
    source.Deformations = changes.Deformations;
    Apply(source, true);
}

void QuveloMetadata::ApplyShapes(const QuveloMetadata& source, bool overrideOnly) {
    if (!overrideOnly) {
        for (BlendShapeItem& item : BlendShapes) item.value = 0;
    }
    for (const BlendShapeItem& item : source.BlendShapes) {
        if (auto slot = SlotOf(item.name)) BlendShapes[*slot].value = item.value;
    }
    oldBlendShape_.clear();
}

void QuveloMetadata::SetDeformations(std::vector<DeformationItem> items) {
    if (items.empty() && Deformations.empty()) return;
    Deformations = std::move(items);
    DeformationIsDirty = true;
}

void QuveloMetadata::MergeDeformations(const QuveloMetadata& source) {
    std::vector<DeformationItem> merged = Deformations;
    for (const DeformationItem& item : source.Deformations) {
        if (Text::Equal(item.name, "CLEAR", engine::LetterCase::Any)) merged.clear();
        auto present = std::ranges::find(merged, item.name, &DeformationItem::name);
        if (present == merged.end()) {
            merged.push_back(item);
        } else {
            *present = item;
        }
    }
    SetDeformations(std::move(merged));
}

std::vector<QuveloMetadata::DeformationItem> QuveloMetadata::ApplyIgnoreRootTransform(
    std::vector<DeformationItem> items) const {
    auto root = std::ranges::find_if(items, &DeformationItem::IsRoot);
    if (!ignoreRootTransform_ || root == items.end()) return items;
    auto hips = std::ranges::find(items, "hips", &DeformationItem::name);
    if (hips == items.end()) {
        root->name = "hips";
        root->positionY = 0;
        return items;
    }
    hips->positionX = hips->positionY = hips->positionZ = 0;
    hips->scaleX *= root->scaleX;
    hips->scaleY *= root->scaleY;
    hips->scaleZ *= root->scaleZ;
    root->positionX = root->positionY = root->positionZ = 0;
    root->scaleX = root->scaleY = root->scaleZ = 1;
    return items;
}

void QuveloMetadata::SaveLastMetadata() {
    lastMetadata_ = std::make_shared<const QuveloMetadata>(Clone());
}
bool QuveloMetadata::RestoreLastMetadata() {
    if (!lastMetadata_) return false;
    Apply(QuveloMetadata(*lastMetadata_));
    return true;
}

// --- Changes ---------------------------------------------------------------------------------------

void QuveloMetadata::MarkValue(Flag flag) {
    loadedAssets[flag] = {};
    assetStates[flag] = AssetPrepareState::NotYet;
    MarkColor(flag);
}
void QuveloMetadata::MarkColor(Flag flag) { dirty_[flag] = hasDirty_ = true; }

std::vector<Flag> QuveloMetadata::GetDirtyFlags() const {
    std::vector<Flag> flags;
    for (Flag flag : QuveloPropertyFlags::All()) {
        if (dirty_[flag]) flags.push_back(flag);
    }
    return flags;
}

bool QuveloMetadata::HasDirtyFlags(std::initializer_list<Flag> flags) const {
    return std::ranges::any_of(flags, [this](Flag flag) { return dirty_[flag]; });
}

void QuveloMetadata::SetBlendShapeIsDirty(bool isDirty) {
    oldBlendShape_.clear();
    for (const BlendShapeItem& item : BlendShapes) {
        oldBlendShape_.push_back(isDirty ? 0 : item.value);
    }
}
bool QuveloMetadata::BlendShapeIsDirty() const {
    return !std::ranges::equal(BlendShapes, oldBlendShape_, {}, &BlendShapeItem::value);
}

void QuveloMetadata::SetDirtyFlags(std::initializer_list<Flag> flags) {
    for (Flag flag : flags) MarkValue(flag);
}
void QuveloMetadata::SetAllDirty() {
    for (Flag flag : QuveloPropertyFlags::All()) {
        if (flag != None) MarkValue(flag);
    }
}

void QuveloMetadata::Update() {
    dirty_ = {};
    hasDirty_ = DeformationIsDirty = false;
    SetBlendShapeIsDirty(false);
}

// --- What can't be worn together -------------------------------------------------------------------

std::vector<Flag> QuveloMetadata::GetExcludeProperties(
    const QuveloAssetRequest::RequestResult& asset) {
    std::vector<Flag> flags;
    auto content = asset.Get<engine::Template>();
    if (!content) return flags;
    constexpr std::string_view prefix = "exclude_";
    for (const auto& child : content->Root().Children()) {
        if (!Text::Lower(child->name).starts_with(prefix)) continue;
        Flag flag = QuveloPropertyFlags::Parse(std::string_view(child->name).substr(prefix.size()));
        if (flag != None) flags.push_back(flag);
    }
    return flags;
}

void QuveloMetadata::UpdateExcludeProperties() {
    std::vector<Flag> excluded;
    std::vector<Flag> excluders;
    for (Flag flag : QuveloPropertyFlags::All()) {
        for (Flag other : GetExcludeProperties(loadedAssets[flag])) {
            if (dirty_[flag]) {
                excluded.push_back(other);
            } else if (dirty_[other] && !Get(other).empty()) {
                excluders.push_back(flag);
            }
        }
    }
    // What is new stays: first what forbids it goes, then what it forbids.
    for (Flag flag : excluders) Set(flag, "");
    for (Flag flag : excluded) Set(flag, "");
}

}  // namespace Quvelo

// --- As a field of a record ------------------------------------------------------------------------

namespace {
class MetadataKind : public engine::detail::RecordKind {
public:
    MetadataKind() : RecordKind(typeid(QuveloMetadata)) {}
    bool Read(void* value, const engine::Json& json, engine::FieldReader& reader) const override {
        QuveloMetadata given;
        if (!RecordKind::Read(&given, json, reader)) return false;
        QuveloMetadata whole;
        whole.Apply(given);
        whole.characterId = given.characterId;
        *static_cast<QuveloMetadata*>(value) = std::move(whole);
        return true;
    }
};
}  // namespace

engine::Kind* engine::detail::KindFor<QuveloMetadata>::New() { return new MetadataKind(); }
