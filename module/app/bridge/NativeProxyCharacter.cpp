/*
 * Lets the shell change the clothes, colours and face of the user's avatar and ask about its
 * properties. The bridge object ties method names to functions, which turn raw numbers into flags
 * and wrap the shell's callback with Answer. A change writes to the avatar's metadata and ends in
 * WaitApplyAndCallback, which answers once the content has loaded. Presets for the face may run on
 * as tweens after their call; the shared map movers records which preset owns a shape, so a later
 * change can take it away.
 */
#include "module/app/bridge/NativeProxyCharacter.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "engine/base/Enum.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"
#include "module/app/application/MainAvatar.h"
#include "module/host-bridge/NativeProxy.h"

// getPropertyGroupName and getPropertyGroup translate between group numbers and these names, so
// the shell depends on the spelling.
ENGINE_ENUM(QuveloPropertyGroupFlag, None, Clothes, Accessory, Makeup, Room)

using engine::Text;
using Quvelo::QuveloContext;
using Quvelo::QuveloMetadata;
using Flag = QuveloPropertyFlag;

namespace {

using Callback = std::shared_ptr<engine::ShellTarget>;

// Throws where there is no avatar, so callers needn't check for null. The reference is meant for
// use at once; what runs later must hold an engine::Ref, as the tween in ApplyBlendShapePreset
// does.
QuveloContext& Avatar() {
    QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar) throw std::logic_error("there is no avatar yet");
    return *avatar;
}

/// Which preset moves a shape of the face, by the shape's place. A later change takes the shape away from it.
engine::OfUser<std::map<size_t, int>> movers;

/// Only the low eight bits of a number count; there may be no such property.
Flag FlagOf(int32_t number) { return Flag(uint8_t(number)); }

// The range is checked after the number is cut to eight bits: 273 becomes 17 and is answered like
// 17, while a number whose low bits lie past the last property throws.
std::string GetDefaultProperty(int32_t number) {
    Flag flag = FlagOf(number);
    if (size_t(flag) >= QuveloPropertyFlagCount) {
        throw std::out_of_range("there is no such property");
    }
    return QuveloMetadata::Default().Get(flag);
}

// The parameters are taken by value because the routine outlives its caller; references would
// dangle after the first wait.
engine::Routine Complete(QuveloContext::ContentLoading loading, bool isSuccess,
                         NativeProxyCharacter::Completed completed) {
    // Asleep it would never change.
    MainAvatar::MainContextHold awake;
    // The wait doesn't alter isSuccess, which the caller settled beforehand. The hold above lasts
    // until after the answer.
    co_await loading;
    if (completed) completed(isSuccess);
}
/// When the avatar shows the change.
void WaitApplyAndCallback(bool isSuccess, const NativeProxyCharacter::Completed& completed) {
    Quvelo::QuveloStickerImage::ClearCache();
    // Refused changes come through here too, so they wait like the others. Without an avatar this
    // throws and the callback isn't told.
    engine::Dispatcher::Start(Complete(Avatar().WaitContentLoading(), isSuccess, completed));
}

// Holds a share of the callback, which keeps it alive until the answer. All kinds of change answer
// under this one method name, with nothing to say which change it was.
NativeProxyCharacter::Completed Answer(const Callback& callback) {
    return [callback](bool isSuccess) {
        engine::Shell::Tell(callback, "onApplyMetadataCompleted", isSuccess);
    };
}

// Answers null for an empty path, a failed request and a result without bytes. An asset of no
// length gives an empty text instead.
void FetchAssetJsonByPath(const std::string& path, const Callback& callback) {
    const std::string method = "onFetchAssetJsonByPath";
    if (path.empty()) return engine::Shell::Tell(callback, method, nullptr);
    using Result = engine::Result<QuveloAssetRequest::RequestResult>;
    // Callback and method name are captured by value, since the request may end after this
    // function has returned.
    QuveloAssetRequest::Create(path, QuveloAssetRequest::AssetType::Bytes)
        .Then(engine::Always(), [callback, method](const Result& result) {
            if (!result || !result->bytes) return engine::Shell::Tell(callback, method, nullptr);
            // Built from both ends of the bytes, so a zero byte within doesn't cut the text short.
            engine::Shell::Tell(callback, method,
                                std::string(result->bytes->begin(), result->bytes->end()));
        });
}

// Reads the text and writes it out again, so the shell gets back what the parser made of it. Empty
// text gives an empty value, unreadable text throws.
engine::ShellValue GetSafeMetadataJson(const std::string& json) {
    if (json.empty()) return {};
    auto description = QuveloMetadata::Parse(json);
    if (!description) throw std::invalid_argument("that is no avatar");
    return description->ToJSON();
}

/// Its name, or the digits of a number without one.
template <typename E>
std::string NameOf(int32_t number) {
    return engine::EnumTableOf<E>().Name(number);
}
// Upper and lower case don't matter: "hair" finds what "Hair" finds. An unknown name gives 0,
// which can't be told from a name whose number is 0.
template <typename E>
int32_t NumberOf(const std::string& name) {
    return int32_t(engine::EnumTableOf<E>().Read(name, engine::LetterCase::Any).value_or(0));
}

// The parameter types of the lambdas are the contract with the shell: its values must fit them in
// number and order. The same object also carries calls to the shell, as in OnCharacterClick.
const Plugins::NativeRenderer::NativeProxy bridge(
    "character.NativeProxyCharacter", [](engine::ShellHandler& handler) {
        using Self = NativeProxyCharacter;
        using std::string;
        handler.On("applyMetadata", [](int32_t property, string value, Callback callback) {
            Self::ApplyMetadata(FlagOf(property), value, Answer(callback));
        });
        handler.On("applyMetadataColor", [](int32_t property, string value, Callback callback) {
            Self::ApplyMetadataColor(FlagOf(property), value, Answer(callback));
        });
        // The flag has no effect, but must stay in the list so that the callback after it lands in
        // its place.
        handler.On("applyMetadataWithJson", [](string json, bool /*isAsync*/, Callback callback) {
            Self::ApplyMetadataWithJson(json, Answer(callback));
        });
        handler.On("applyDeform", [](string json, Callback callback) {
            Self::ApplyDeform(json, Answer(callback));
        });
        handler.On("applyBlendShapePreset", [](int32_t property, string json, float duration,
                                               float delay, int32_t easeType, Callback callback) {
            Self::ApplyBlendShapePreset(FlagOf(property), json, duration, delay, EaseType(easeType),
                                        Answer(callback));
        });
        handler.On("applyBlendShape", [](string name, float value, Callback callback) {
            Self::ApplyBlendShape(name, value, Answer(callback));
        });
        handler.On("isExistBlendShapeKey", [](int32_t property, string key) {
            return Self::IsExistBlendShapeKey(FlagOf(property), key);
        });
        handler.On("fetchAssetJsonByPath", FetchAssetJsonByPath);
        handler.On("cloneBaseModel", [] { return QuveloMetadata::Default().ToJSON(); });
        handler.On("getSafeMetadataJson", GetSafeMetadataJson);
        handler.On("getCurrentMetadataJson", [] { return Avatar().Metadata.ToJSON(); });
        handler.On("getDefaultProperty", GetDefaultProperty);
        // Cut to eight bits like FlagOf, so that a number gets the name of the property the other
        // methods would change. Group numbers below are taken whole.
        handler.On("getPropertyName", [](int32_t number) { return NameOf<Flag>(uint8_t(number)); });
        handler.On("getPropertyGroupName",
                   [](int32_t number) { return NameOf<QuveloPropertyGroupFlag>(number); });
        handler.On("getProperty", NumberOf<Flag>);
        handler.On("getPropertyGroup", NumberOf<QuveloPropertyGroupFlag>);
        handler.On("filterProperties", Self::FilterProperties);
        // Counts the very list that filterProperties returns, so the two can't disagree.
        handler.On("getFilterPropertyCount",
                   [](std::vector<int32_t> properties, std::vector<int32_t> groups) {
                       return int32_t(Self::FilterProperties(properties, groups).size());
                   });
        // Adds the remaining methods, for standing, moving and camera, to this same handler.
        Self::ListenOnStage(handler);
    });

}  // namespace

void NativeProxyCharacter::OnCharacterClick() { bridge.Call("onCharacterClick"); }

// --- What it wears ---------------------------------------------------------------------------------

void NativeProxyCharacter::ApplyMetadata(Flag property, const std::string& path,
                                         const Completed& completed) {
    Avatar().Metadata.Set(property, path);
    WaitApplyAndCallback(true, completed);
}

void NativeProxyCharacter::ApplyMetadataColor(Flag property, const std::string& hexColor,
                                              const Completed& completed) {
    // The parser is given the form with "#": "FF0000" becomes "#FF0000", and "#FF0000" stays as it
    // is.
    auto color = engine::Color::Parse(hexColor.starts_with('#') ? hexColor : "#" + hexColor);
    if (color) Avatar().Metadata.SetColor(property, *color);
    WaitApplyAndCallback(true, completed);
}

void NativeProxyCharacter::ApplyMetadataWithJson(const std::string& metadataJson,
                                                 const Completed& completed) {
    // Only empty text is answered with false. Text that can't be parsed leaves the avatar alone
    // and is answered with true.
    if (metadataJson.empty()) return WaitApplyAndCallback(false, completed);
    auto description = QuveloMetadata::Parse(metadataJson);
    if (description) {
        // A running preset finds its shapes gone from the map and stops writing, or it would draw
        // the old face over the new description. Done after parsing, so unreadable text doesn't
        // halt a preset.
        movers->clear();
        Avatar().ApplyMetadata(*description);
    }
    WaitApplyAndCallback(true, completed);
}

void NativeProxyCharacter::ApplyDeform(const std::string& deformJson, const Completed& completed) {
    Avatar().Metadata.SetDeformations(QuveloMetadata::DeformationItem::Parse(deformJson));
    WaitApplyAndCallback(true, completed);
}

// --- The face --------------------------------------------------------------------------------------

namespace {

using Shape = Quvelo::QuveloBlendShapes;
using Shapes = Quvelo::QuveloBlendShapeNames;

/// None for what is no part of the face.
std::optional<Shapes::Range> ShapesOf(Flag property) {
    // Other properties get no range, which ApplyBlendShapePreset treats as an error and
    // IsExistBlendShapeKey as false.
    switch (property) {
        case Flag::Face: return Shapes::FaceDeformations;
        case Flag::Eye: return Shapes::EyeDeformations;
        case Flag::Nose: return Shapes::NoseDeformations;
        case Flag::Mouth: return Shapes::MouthDeformations;
        default: return {};
    }
}

/// Descriptions hold them in their order.
Shape ShapeAt(size_t slot) { return Shape(size_t(Shape::FaceLong) + slot); }

/// What the preset says for each item of that part, by its place.
std::map<size_t, float> TargetsOf(Shapes::Range part, const QuveloMetadata& description,
                                  const std::string& json) {
    std::map<size_t, float> targets;
    // Text that isn't JSON counts as a preset without members, and so sends the whole part to 0.
    auto preset = engine::Json::Parse(json).ValueOr({});
    for (const auto& [key, percent] : preset.Members()) {
        const auto& items = description.BlendShapes;
        auto item =
            std::ranges::find(items, Text::Lower(key), &QuveloMetadata::BlendShapeItem::name);
        // For an unknown key this is the number of items, one past the last slot. The check for
        // the end must therefore come first in the condition below.
        auto slot = size_t(item - items.begin());
        if (item == items.end() || !part.Contains(ShapeAt(slot))) continue;
        // Presets speak in percent, items in fractions: 50 becomes 0.5. Keys that differ just in
        // case, such as "eyeBig" and "eyebig", meet in the same slot, and the second one throws.
        if (!targets.emplace(slot, percent.AsFloat() * 0.01F).second) {
            throw std::invalid_argument("a preset names " + item->name + " twice");
        }
    }
    return targets;
}

}  // namespace

void NativeProxyCharacter::ApplyBlendShapePreset(Flag property, const std::string& blendShapeJson,
                                                 float duration, float delay, EaseType easeType,
                                                 const Completed& completed) {
    try {
        std::optional<Shapes::Range> part = ShapesOf(property);
        if (!part) throw std::invalid_argument("target not found");
        QuveloContext& avatar = Avatar();
        // Worked out before anything is changed, so a preset that throws leaves the face and the
        // movers as they were.
        std::map<size_t, float> targets = TargetsOf(*part, avatar.Metadata, blendShapeJson);
        int preset = QuveloTween::NextId();
        std::vector<float> from;
        // from.size() is the slot of the item at hand, because its value is pushed last. Pushing
        // earlier would shift every slot by one.
        for (const auto& item : avatar.Metadata.BlendShapes) {
            if (part->Contains(ShapeAt(from.size()))) (*movers)[from.size()] = preset;
            from.push_back(item.value);
        }
        // Holds copies, as a tween calls it after this method has returned. The context turns null
        // when the avatar is gone.
        auto show = [preset, targets, from, context = engine::Ref(avatar)](float progress) {
            if (!context) return;
            for (size_t slot = 0; slot < from.size(); ++slot) {
                auto mover = movers->find(slot);
                // Leaves out shapes that belong to other parts of the face as well as those a
                // later change has taken over.
                if (mover == movers->end() || mover->second != preset) continue;
                auto target = targets.find(slot);
                float to = target == targets.end() ? 0 : target->second;
                // Blends from the value at the start, not the present one, so repeated calls don't
                // add up. From 0.2 to 0.6 at progress 0.5 gives 0.4; an easing that overshoots to
                // 1.2 is held at 1.
                context->Metadata.BlendShapes[slot].value =
                    from[slot] + (to - from[slot]) * std::clamp(progress, 0.0F, 1.0F);
            }
        };
        // Without a duration the delay and the easing are ignored.
        if (duration > 0) {
            QuveloTween::Tween(show, duration, delay, easeType);
        } else {
            show(1);
        }
        // Follows the start of a tween, not its end; what is waited for is the avatar's content.
        WaitApplyAndCallback(true, completed);
    } catch (const std::invalid_argument& error) {
        // Catches an unknown part and a shape named twice. A missing avatar is a plain
        // logic_error, which passes on to the caller.
        engine::Log::Error(error.what());
        WaitApplyAndCallback(false, completed);
    }
}

void NativeProxyCharacter::ApplyBlendShape(const std::string& name, float value,
                                           const Completed& completed) {
    auto& items = Avatar().Metadata.BlendShapes;
    // The name must match exactly, whereas presets are put into lower case first.
    auto item = std::ranges::find(items, name, &QuveloMetadata::BlendShapeItem::name);
    if (item != items.end()) {
        // Takes the shape from a running preset, whose next step would otherwise overwrite the
        // value. The rest of that preset goes on.
        movers->erase(size_t(item - items.begin()));
        // Taken as it is, not as percent: 0.5 here equals 50 in a preset.
        item->value = value;
    }
    WaitApplyAndCallback(true, completed);
}

// Asks whether the key's shape lies in the range of that part; the avatar isn't consulted, so this
// works without one.
bool NativeProxyCharacter::IsExistBlendShapeKey(Flag property, const std::string& key) {
    std::optional<Shapes::Range> part = ShapesOf(property);
    return part && part->Contains(Shapes::Parse(key));
}

// --- Properties ------------------------------------------------------------------------------------

std::vector<int32_t> NativeProxyCharacter::FilterProperties(const std::vector<int32_t>& properties,
                                                            const std::vector<int32_t>& groups) {
    std::vector<int32_t> kept;
    // The result follows this order and not the caller's. Properties that aren't editable are
    // dropped even when asked for by number.
    for (Flag flag : QuveloPropertyFlags::Editable()) {
        auto group = int32_t(QuveloPropertyFlags::Attribute(flag)->group);
        // Being in either list is enough, and two empty lists keep nothing. FlagOf cuts the wanted
        // numbers too, so 273 keeps the same property as 17.
        bool isKept = std::ranges::count(properties, flag, FlagOf) > 0 ||
                      std::ranges::count(groups, group) > 0;
        if (isKept) kept.push_back(int32_t(flag));
    }
    return kept;
}
