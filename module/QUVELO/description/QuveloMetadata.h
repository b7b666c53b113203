#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Template.h"
#include "module/QUVELO/body/QuveloBlendShapes.h"
#include "module/QUVELO/description/QuveloPropertyFlag.h"

namespace engine {
class Kind;
namespace detail {
template <typename T>
struct KindFor;
}
}  // namespace engine

namespace Quvelo {

/// A thing of the catalogue that an avatar can wear.
class IQuveloContent {
public:
    virtual ~IQuveloContent() = default;
    virtual QuveloPropertyFlag Property() const = 0;
    virtual std::string Path() const = 0;
    virtual std::string Id() const = 0;
    virtual engine::Rect Bounds() const = 0;
};
class IQuveloContentProvider {
public:
    virtual ~IQuveloContentProvider() = default;
    /// Null for an unknown one.
    virtual std::shared_ptr<const IQuveloContent> FindContent(std::string_view id) = 0;
};

/// What an avatar wears and looks like. It travels as JSON between the shell, the service and other players.
class QuveloMetadata {
public:
    struct Property {
        std::string name;
        /// An asset path, as a rule "@" and a content's id.
        std::string value;
        /// Hex digits.
        std::string color;

        QuveloPropertyFlag Flag() const { return QuveloPropertyFlags::Parse(name); }
        /// False when nothing is different.
        bool SetValue(const Property& other);
        void Reset();
    };
    struct BlendShapeItem {
        std::string name;
        float value = 0;

        /// A content with an expression: "quvelo.jawOpen" and a percentage.
        static std::vector<BlendShapeItem> ParseItems(std::string_view text);
    };
    /// Moves a bone; "@" is the avatar itself.
    struct DeformationItem {
        std::string name;
        float positionX = 0;
        float positionY = 0;
        float positionZ = 0;
        /// Degrees.
        float rotationX = 0;
        float rotationY = 0;
        float rotationZ = 0;
        float scaleX = 1;
        float scaleY = 1;
        float scaleZ = 1;

        bool IsRoot() const { return name == "@"; }
        bool IsIdentity() const;
        void Reset() { *this = {.name = name}; }
        friend bool operator==(const DeformationItem&, const DeformationItem&) = default;
        static std::vector<DeformationItem> Parse(std::string_view text);
    };

    /// What a booth, say, changes about an avatar: what it says and no more.
    struct Override {
        struct Change {
            std::string name;
            std::optional<std::string> value;
            std::optional<std::string> color;
        };
        std::optional<std::string> Name;
        std::optional<bool> IsMale;
        std::vector<Change> Properties;
        std::vector<BlendShapeItem> BlendShapes;
        std::vector<DeformationItem> Deformations;
    };

    /// The default avatar; what differs from a bare one counts as changed.
    QuveloMetadata();
    /// All of it counts as changed.
    static QuveloMetadata CreateDefault();
    static const QuveloMetadata& Default();
    /// None for what can't be read.
    static std::optional<QuveloMetadata> Parse(std::string_view text);
    std::string ToJSON() const;
    /// Without what was loaded or has changed.
    QuveloMetadata Clone() const;

    // --- The description

    std::string characterId;
    std::string Name;
    bool IsMale = true;
    /// One for each flag, in their order.
    std::vector<Property> Properties;
    /// One for each shape of the face, in their order.
    std::vector<BlendShapeItem> BlendShapes;
    std::vector<DeformationItem> Deformations;
    int64_t timestamp = 0;
    bool DeformationIsDirty = false;

    // --- Reading

    /// For a number that no property has, like those of newer contents, that of `None`.
    const Property& GetProperty(QuveloPropertyFlag flag) const {
        return Properties[IsKnown(flag) ? size_t(flag) : 0];
    }
    const std::string& Get(QuveloPropertyFlag flag) const { return GetProperty(flag).value; }
    /// White for what is no colour.
    engine::Color GetColor(QuveloPropertyFlag flag) const;
    int GetInt(QuveloPropertyFlag flag, int defaultValue) const;
    float GetFloat(QuveloPropertyFlag flag, float defaultValue) const;
    /// Null unless it names a known one.
    std::shared_ptr<const IQuveloContent> GetContent(QuveloPropertyFlag flag) const;
    /// Null for an unknown one.
    static std::shared_ptr<const IQuveloContent> FindContent(std::string_view id);
    static void SetContentProvider(std::shared_ptr<IQuveloContentProvider> provider);

    // --- Changing

    /// A dress takes the place of top and bottom, and the reverse.
    void Set(QuveloPropertyFlag flag, std::string_view value);
    void SetColor(QuveloPropertyFlag flag, std::string_view hex);
    void SetColor(QuveloPropertyFlag flag, engine::Color color);
    void SetInt(QuveloPropertyFlag flag, int value);
    void SetFloat(QuveloPropertyFlag flag, float value);
    void SetContent(const IQuveloContent& content);
    /// Null takes it off.
    void SetContent(QuveloPropertyFlag flag, const IQuveloContent* content);

    void Reset();
    void ResetRoom();
    void ResetFace();
    void ResetMakeup();

    /// Becomes like the source; with `overrideOnly` only where that says something.
    void Apply(const QuveloMetadata& source, bool overrideOnly = false);
    void Apply(const Override& changes);
    void SetDeformations(std::vector<DeformationItem> items);
    void IgnoreDeformations() { SetDeformations({}); }
    void IgnoreDeformationsRootTransform() { ignoreRootTransform_ = true; }
    /// Moves the root's part into the hips, where that was asked for.
    std::vector<DeformationItem> ApplyIgnoreRootTransform(std::vector<DeformationItem> items) const;

    void SaveLastMetadata();
    /// False when nothing was saved.
    bool RestoreLastMetadata();

    // --- What has changed since the avatar last followed

    bool hasDirty() const { return hasDirty_; }
    bool IsDirty(QuveloPropertyFlag flag) const { return dirty_[flag]; }
    std::vector<QuveloPropertyFlag> GetDirtyFlags() const;
    /// Any of them.
    bool HasDirtyFlags(std::initializer_list<QuveloPropertyFlag> flags) const;
    bool BlendShapeIsDirty() const;
    /// As if the avatar had none of the shapes, or all as they are.
    void SetBlendShapeIsDirty(bool isDirty);
    void SetDirtyFlags(std::initializer_list<QuveloPropertyFlag> flags);
    void SetAllDirty();
    /// The avatar has followed.
    void Update();

    // --- What is loaded for it

    enum class AssetPrepareState : uint8_t { NotYet, Progressing, Ready };
    QuveloPropertyFlagMap<AssetPrepareState> assetStates{};
    QuveloPropertyFlagMap<QuveloAssetRequest::RequestResult> loadedAssets;
    /// Takes off what can't be worn with something new.
    void UpdateExcludeProperties();
    static std::vector<QuveloPropertyFlag> GetExcludeProperties(
        const QuveloAssetRequest::RequestResult& asset);

private:
    static bool IsKnown(QuveloPropertyFlag flag) { return size_t(flag) < QuveloPropertyFlagCount; }
    void MarkValue(QuveloPropertyFlag flag);
    void MarkColor(QuveloPropertyFlag flag);
    void Clear(QuveloPropertyFlag flag);
    void ApplyProperty(QuveloPropertyFlag flag, const Property& from);
    void ApplyShapes(const QuveloMetadata& source, bool overrideOnly);
    void MergeDeformations(const QuveloMetadata& source);

    QuveloPropertyFlagMap<bool> dirty_{};
    bool hasDirty_ = false;
    /// As the avatar has them; empty when it must look again.
    std::vector<float> oldBlendShape_;
    bool ignoreRootTransform_ = false;
    std::shared_ptr<const QuveloMetadata> lastMetadata_;
};

}  // namespace Quvelo

/// As a field of a record, too, it has all of its properties and shapes, whatever the JSON gives.
template <>
struct engine::detail::KindFor<Quvelo::QuveloMetadata> {
    static Kind* New();
};
