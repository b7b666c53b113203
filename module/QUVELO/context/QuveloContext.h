#pragma once

#include <functional>
#include <memory>

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Humanoid.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/base/Event.h"
#include "module/QUVELO/body/BoneStore.h"
#include "module/QUVELO/body/QuveloModifierContext.h"
#include "module/QUVELO/description/QuveloLODFlags.h"
#include "module/QUVELO/wardrobe/AssetPrepareRequests.h"
#include "module/QUVELO/wardrobe/QuveloTextureCustomizer.h"
#include "module/QUVELO/wardrobe/QuveloWearable.h"

namespace Quvelo {

/// A living avatar. It follows its description: what has changed is loaded first and then shown all at once, so that
/// nobody sees a half-dressed one. What is slow or can't be had yet has a stand-in and is put on when it comes.
class QuveloContext : public engine::Component {
public:
    using TextureQuality = Quvelo::TextureQuality;
    enum class MaterialType : uint8_t { Body, Eye, Eyelash };

    /// A new one below the parent, hidden until it is dressed.
    static QuveloContext& Create(engine::SceneObject* parent,
                                 QuveloMetadata description = QuveloMetadata::CreateDefault(),
                                 TextureQuality quality = TextureQuality::Normal);

    QuveloMetadata Metadata;
    std::string userId;
    /// Before `OnCreate`.
    TextureQuality textureQuality = TextureQuality::Normal;
    /// Clothes hide the body by a texture, and all such avatars share one mesh. Before `OnCreate`.
    bool useBodyMaskTexture = false;
    /// Somebody tries things on: all that its skin needs stays loaded.
    bool editMode = false;
    /// What its description names here isn't loaded.
    QuveloPropertyFlagMap<bool> disableProperties{};

    // --- Its description

    void ApplyMetadata(const QuveloMetadata& description) { Metadata.Apply(description); }
    /// It has been dressed. Before that nobody sees or photographs it.
    bool WasShown() const { return isReady_; }
    /// It shows what its description says now, without stand-ins. Pictures that are kept or sent wait for this by
    /// `PictureReady`, which has a limit: some things never come.
    bool IsUpToDate() const;
    /// Whether something has yet to be loaded or shown; half a minute at most, whatever is missing then.
    bool IsContentLoading() const;
    /// Whether something is being loaded for the first time.
    bool IsAssetPreparing() const { return requests_ && requests_->Waiting(); }
    /// For routines: `co_await context.WaitContentLoading()`.
    struct ContentLoading {
        engine::Ref<QuveloContext> context;
        bool Waiting() const { return context && context->IsContentLoading(); }
    };
    ContentLoading WaitContentLoading() { return {*this}; }
    ContentLoading WaitApplyMetadata(const QuveloMetadata& description);
    /// What it wears already is made anew, too.
    engine::Routine WaitApplyMetadataWithCleanup(QuveloMetadata description);

    // --- Its parts; null until the body is there

    bool IsInitialized() const { return bool(renderer_); }
    engine::SkinnedModel* Renderer() const { return renderer_.Get(); }
    /// The one that shows all of it, if it is merged, else the body.
    engine::SkinnedModel* CombinedRenderer() const {
        return combinedRenderer_ ? combinedRenderer_.Get() : Renderer();
    }
    void SetCombinedRenderer(engine::SkinnedModel* merged);
    /// Plays graphs of motions.
    engine::MotionPlayer* Animator() const { return animator_.Get(); }
    /// Plays single clips.
    engine::ClipPlayer* ClipPlayer() const { return clips_.Get(); }
    engine::SceneObject* Bone(const std::string& name) const;
    const QuveloWearable::Bones& Bones() const { return bones_; }
    const QuveloBaseModel* BaseModel() const { return model_; }
    engine::Material* GetMaterial(MaterialType type) const;
    void SetMaterialColor(MaterialType type, engine::Color color);
    QuveloModifierContext* ModifierContext() const { return modifiers_.get(); }
    QuveloTextureCustomizer* TextureCustomizer() const { return skin_.get(); }
    /// Null where nothing is worn.
    QuveloWearable* GetWearable(QuveloPropertyFlag flag) const { return wearables_[flag].get(); }
    std::vector<QuveloWearable*> Wearables() const;

    // --- How it is shown

    /// Unseen it still follows its description.
    void SetVisible(bool isVisible);
    bool IsVisible() const { return isVisible_; }
    QuveloLODFlags LODFlags() const { return lodFlags_; }
    void SetLODFlags(QuveloLODFlags flags);
    /// Until the next one, whatever motions do with these shapes. Those that aren't listed go back to rest; none is a
    /// neutral face.
    void ApplyFacialExpressions(const std::vector<QuveloMetadata::BlendShapeItem>& shapes);
    /// The same by the body's shapes and their weights.
    using Expression = std::vector<std::pair<size_t, float>>;
    const Expression& FacialExpression() const { return expression_; }
    void SetFacialExpression(Expression expression);
    void SetPose(const engine::HumanPose& pose);
    /// What swings hangs still again.
    void ResetSwingBones();
    /// Follows its description and puts on top of the animation what belongs there, now.
    void ForceUpdate();
    /// Its owner calls `ApplyExpressions` in place of the frame.
    void SetExpressionManualUpdate(bool isManual);
    void ApplyExpressions();

    // --- Scopes; the body must be there

    /// The bones stand at rest.
    BoneStore StoreBones() const;
    /// They do, and the avatar stands in the world's origin.
    RootBoneStore StoreRootBones() const;

    /// Before anything of it ends.
    engine::Event<QuveloContext&>& OnContextDestroy() { return destroying_; }

    void OnCreate() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override;

protected:
    /// Around each change of what it shows.
    virtual void OnBeginContextUpdate() {}
    virtual void OnEndContextUpdate() {}
    /// Bones and shapes are as they will be seen.
    virtual void OnPosed() {}

private:
    void Build(const QuveloBaseModel& model);
    /// Asks for what is new; whether the avatar can follow.
    bool PrepareAssets();
    void PrepareMakeup();
    void ReleaseMakeup();
    bool IsMakeupLoaded() const { return editMode || isMakeupPrepared_; }
    void UpdateContext();
    void Follow();
    void UpdateCustomize();
    void Change(QuveloPropertyFlag flag);
    void Cover(QuveloPropertyFlag flag, const engine::Shared<engine::Template>& cloth);
    void ChangeWearable(QuveloPropertyFlag flag);
    void ChangeEyeLash();
    void ChangeEyeLens();
    void ApplyShapes();
    void ShowExpression();
    void ApplyModifiers();
    void AttachDeformations();
    void MaskBody();

    const QuveloBaseModel* model_ = nullptr;
    engine::Ref<engine::SkinnedModel> renderer_;
    engine::Ref<engine::SkinnedModel> combinedRenderer_;
    engine::Ref<engine::MotionPlayer> animator_;
    engine::Ref<engine::ClipPlayer> clips_;
    QuveloWearable::Bones bones_;
    std::unique_ptr<QuveloTextureCustomizer> skin_;
    std::unique_ptr<QuveloModifierContext> modifiers_;
    QuveloPropertyFlagMap<std::unique_ptr<QuveloWearable>> wearables_;
    std::unique_ptr<AssetPrepareRequests> requests_;
    engine::Event<QuveloContext&> destroying_;
    /// What the body's mesh leaves out now.
    std::vector<bool> bodyMask_;
    QuveloLODFlags lodFlags_ = QuveloLODFlags::None;
    Expression expression_;
    bool wasEdited_ = false;
    /// All make-up is loaded together, since it is mixed anew.
    bool isMakeupPrepared_ = false;
    bool isExpressionManual_ = false;
    bool isVisible_ = true;
    /// It has been dressed.
    bool isReady_ = false;
};

}  // namespace Quvelo
