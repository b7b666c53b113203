#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/SkinnedModel.h"
#include "module/QUVELO/body/QuveloModifierContext.h"
#include "module/QUVELO/description/QuveloExtraValue.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

class QuveloContext;

/// One thing that an avatar wears. It hangs on the body's own bones, goes along with its form, and hides what it covers.
class QuveloWearable {
public:
    using Bones = std::map<std::string, engine::Ref<engine::SceneObject>>;

    /// Puts a copy of the content on the avatar, whose bones stand at rest. Throws for what can't be worn.
    static std::unique_ptr<QuveloWearable> Create(QuveloContext& context, QuveloPropertyFlag flag,
                                                  QuveloAssetRequest::RequestResult asset);
    virtual ~QuveloWearable();
    QuveloWearable(const QuveloWearable&) = delete;
    QuveloWearable& operator=(const QuveloWearable&) = delete;

    QuveloPropertyFlag PropertyFlag() const { return flag_; }
    /// What it was made from.
    const engine::Asset* Content() const { return asset_.asset.Get(); }
    engine::SceneObject* Owner() const { return owner_.Get(); }
    /// Null for content that shows no figure.
    engine::SkinnedModel* WearableRenderer() const { return renderer_.Get(); }
    /// Moves of the body's bones that stand in place of the description's.
    const std::vector<QuveloMetadata::DeformationItem>& Deformations() const {
        return deformations_;
    }

    void ChangeColor(engine::Color color);
    /// Hats may hold hair, too.
    void ChangeHairColor(engine::Color color);
    /// Shoes, say, may show some skin.
    void ChangeSkinColor(engine::Color color);
    /// For hats, whose template says so: how far above the line where most begin they cover hair.
    std::optional<float> CoversHairFrom() const;
    /// For hair: leaves out what a hat covers, if there is one.
    void SetUnderHat(std::optional<float> from);
    /// For hats: they are as wide as the hair below them.
    void LieOn(const QuveloWearable* hair);

    // --- With each change of the avatar, whose bones stand at rest

    virtual void ApplyModifier(QuveloModifierContext& modifiers);
    /// It holds on to the body's surface and wants to know where that is after all other modifiers.
    virtual bool NeedBakedModifier() const;
    virtual void ApplyBakedModifier(QuveloModifierContext& modifiers);

protected:
    QuveloWearable(QuveloContext& context, QuveloPropertyFlag flag,
                   QuveloAssetRequest::RequestResult asset);
    virtual void InitializeBones();
    QuveloContext& Context() const { return context_; }
    const QuveloExtraValue::SerializedValue& Extra() const { return extra_; }
    /// The renderer's mesh, which nobody else uses.
    engine::Mesh& OwnMesh();

    /// A bone that stays on a corner of the body.
    struct Pin {
        size_t corner;
        engine::Ref<engine::SceneObject> bone;
    };
    std::vector<Pin> pins_;

private:
    /// An object right below the content's root that tells something by its name and height.
    const engine::SceneObject* Mark(const char* name) const;
    struct Expression {
        engine::Ref<engine::SceneObject> bone;
        LocalPose by;
    };
    struct Follower {
        size_t shape;
        int bodyShape;
    };
    struct Joint {
        engine::Ref<engine::SceneObject> bone;
        engine::Ref<engine::SceneObject> target;
    };
    void Initialize();
    void InitializeExtraValues();
    void InitializeMaterials(engine::SkinnedModel& model);
    void InitializeMoves();
    void InitializeJoints();
    void InitializeShapes();
    void RigLikeBody();
    void TakePin(engine::SceneObject& bone);
    void Morph(QuveloModifierContext& modifiers);

    QuveloContext& context_;
    QuveloPropertyFlag flag_;
    /// Keeps what it was loaded from.
    QuveloAssetRequest::RequestResult asset_;
    QuveloExtraValue::SerializedValue extra_;
    engine::Ref<engine::SceneObject> owner_;
    engine::Ref<engine::SkinnedModel> renderer_;
    bool hasOwnMesh_ = false;
    /// Its corners follow those of the body.
    bool isMorphed_ = false;
    /// Bones that the body hasn't; they hang on its bones.
    std::vector<engine::Ref<engine::SceneObject>> extraBones_;
    std::vector<engine::Shared<engine::Material>> changeable_;
    std::vector<engine::Shared<engine::Material>> hair_;
    /// Copies of the body's, without its mask.
    std::vector<engine::Shared<engine::Material>> skin_;
    std::vector<Expression> expressions_;
    std::vector<QuveloMetadata::DeformationItem> deformations_;
    std::vector<Follower> followers_;
    std::vector<size_t> laps_;
    std::vector<Joint> joints_;
};

}  // namespace Quvelo
