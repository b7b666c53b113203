#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "engine/animation/MotionPlayer.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/room-common/IAvatarCreator.h"
#include "module/app/room-common/IHoverPoint.h"

namespace VezeZurozu::Net {

/// Where a player's avatar stands: a component of the player's object. The avatar is only lent, by the pools or, the
/// user's own, by the application. There may be none, a simple model, or one that is still dressing. A former one stays
/// until the next one is dressed.
class AvatarContainer : public engine::Component, public IAvatarCreator, public IHoverPoint {
public:
    enum class STATE : int32_t {
        NONE,
        LOADING,
        LOADED,
        /// The user's own, lent.
        BINDED
    };
    STATE state() const { return state_; }
    bool IsLoaded() const { return state_ == STATE::LOADED || state_ == STATE::BINDED; }

    /// The avatar's object; null without one, as the next three.
    engine::SceneObject* quvelo() const { return quvelo_.Get(); }
    /// Null also for simple models, which most far avatars are.
    Quvelo::QuveloContext* context() const { return context_.Get(); }
    engine::MotionPlayer* Animator() const { return animator_.Get(); }
    engine::SceneObject* GetBoneTransform(engine::HumanBone bone) const;
    const Quvelo::QuveloMetadata& Metadata() const { return metadata_; }

    /// Lends it the user's own. `Unload`, `Delete` and the room's end put that back to where it was.
    void BindQuvelo(Quvelo::QuveloContext& avatar);
    /// Gives the avatar back. Who waits for one that is being built hears that there is none.
    void Unload();

    void Inject(const Quvelo::QuveloMetadata& description) override { metadata_ = description; }
    std::optional<DETAIL> detail() const override;
    void Create(Complete complete, DETAIL newDetail) override;
    void Delete() override;
    engine::Vector3 HoverPoint() const override;

    AvatarContainer();
    ~AvatarContainer() override;

protected:
    /// What differs between worlds and parties.
    struct Kind {
        engine::Shared<engine::MotionGraph> graph;
        /// Keys of simple models in the common pool, by level.
        std::array<std::string, 4> models;
        Quvelo::QuveloContext::TextureQuality quality =
            Quvelo::QuveloContext::TextureQuality::VeryFast;
        bool useBodyMaskTexture = false;
        /// The layer of the player's object and all below it while there is an avatar.
        int layer = 0;
    };
    virtual Kind GetKind() const = 0;
    /// From the pools; ends with `OnLoaded`. Tests override it.
    virtual void Load(DETAIL detail, Complete complete);
    /// Null when there is none to be had.
    void OnLoaded(engine::SceneObject* model, const Complete& complete);

private:
    struct Wish {
        DETAIL detail;
        std::vector<Complete> completes;
    };
    /// What is put back when the avatar goes.
    struct Loan;

    void Build();
    void Answer(engine::SceneObject* model);
    engine::Routine Replace(Complete complete);
    void Lend(engine::SceneObject& model, const Complete& complete);
    void Take(engine::SceneObject& model, const Complete& complete);
    engine::Routine Bind(Complete complete);
    void BindParts();
    void Release();
    static void GiveBack(engine::SceneObject& model);

    Quvelo::QuveloMetadata metadata_;
    STATE state_ = STATE::NONE;
    std::optional<DETAIL> detail_;
    engine::Ref<engine::SceneObject> quvelo_;
    engine::Ref<Quvelo::QuveloContext> context_;
    engine::Ref<engine::MotionPlayer> animator_;
    engine::Ref<engine::SceneObject> head_;
    /// The one that is being built, until it is dressed, and what is wished for after it.
    std::optional<Wish> running_;
    std::optional<Wish> next_;
    /// The pools are at work, maybe for nobody any more.
    bool isLoading_ = false;
    /// It dresses out of sight, and takes the former one's place then.
    engine::Ref<engine::SceneObject> coming_;
    engine::RoutineHandle replacing_;
    engine::RoutineHandle binding_;
    bool isBound_ = false;
    std::unique_ptr<Loan> loan_;
};

/// Something that avatars have only in rooms; a component beside the container.
class AvatarPart {
public:
    virtual ~AvatarPart() = default;
    /// Bones and motions are there. What it wears may still be on its way.
    virtual void OnAvatarBound(AvatarContainer& container) = 0;
    /// Take everything off it.
    virtual void OnAvatarUnbound(AvatarContainer& container) = 0;
};

}  // namespace VezeZurozu::Net
