#pragma once

#include <memory>
#include <optional>

#include "engine/animation/ClipPlayer.h"
#include "module/QUVELO/QuveloModifierContext.h"
#include "module/QUVELO/QuveloTextureCustomizer.h"
#include "module/QUVELO/QuveloWearable.h"

namespace Quvelo {

/// A living avatar. It follows its description: what has changed is loaded first and then shown all at once, so that
/// nobody sees a half-dressed one.
class QuveloContext : public engine::Component {
public:
    enum class TextureQuality : int32_t { Best = 1, Normal = 2, Fast = 4, VeryFast = 8 };

    /// A new one below the parent, hidden until it is dressed.
    static QuveloContext& Create(engine::SceneObject* parent,
                                 QuveloMetadata description = QuveloMetadata::CreateDefault(),
                                 TextureQuality quality = TextureQuality::Normal);

    QuveloMetadata Metadata;
    std::string userId;

    void ApplyMetadata(const QuveloMetadata& description) { Metadata.Apply(description); }
    /// Whether something has yet to be loaded or shown.
    bool IsContentLoading() const;
    /// For routines: `co_await context.WaitContentLoading()`.
    struct ContentLoading {
        engine::Ref<QuveloContext> context;
        bool Waiting() const { return context && context->IsContentLoading(); }
    };
    ContentLoading WaitContentLoading() { return {*this}; }

    /// Unseen it still follows its description.
    void SetVisible(bool isVisible);
    bool IsVisible() const { return isVisible_; }

    /// Null until the body is there.
    engine::SkinnedModel* Renderer() const { return renderer_.Get(); }
    /// Moves the bones; null until the body is there.
    engine::ClipPlayer* Animator() const { return animator_.Get(); }
    engine::SceneObject* Bone(const std::string& name) const;
    /// Those that aren't listed go back to rest; none is a neutral face.
    void ApplyFacialExpressions(const std::vector<QuveloMetadata::BlendShapeItem>& shapes);

    void OnCreate() override;
    void OnFrame() override;
    void OnLateFrame() override;

private:
    using Result = engine::Result<QuveloAssetRequest::RequestResult>;
    void Build(const QuveloBaseModel& model);
    /// Asks for what is new; whether all of it is there.
    bool PrepareAssets();
    void Request(QuveloPropertyFlag flag, const std::string& path);
    void Receive(QuveloPropertyFlag flag, const std::string& path, const Result& result);
    void UseDefaultCloth(QuveloPropertyFlag flag);
    void Dress();
    void ChangeWearable(QuveloPropertyFlag flag);
    void ApplyShapes();
    void ApplyDeformations();

    const QuveloBaseModel* model_ = nullptr;
    TextureQuality quality_ = TextureQuality::Normal;
    engine::Ref<engine::SkinnedModel> renderer_;
    engine::Ref<engine::ClipPlayer> animator_;
    QuveloWearable::Bones bones_;
    std::unique_ptr<QuveloTextureCustomizer> skin_;
    QuveloModifierContext modifiers_;
    QuveloPropertyFlagMap<std::unique_ptr<QuveloWearable>> wearables_;
    int loading_ = 0;
    bool isVisible_ = true;
    /// It has been dressed.
    bool isReady_ = false;
};

}  // namespace Quvelo
