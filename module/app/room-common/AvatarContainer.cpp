/*
 * Puts a model below a player, tells the parts beside it, and gives the model back when it goes.
 * Create notes a wish and Build starts one at a time: Load asks a pool, OnLoaded lends the model
 * at once or by way of Replace, and Bind tells the parts and then answers the wish. BindQuvelo
 * borrows the user's own avatar instead, without a wish. Both ways end in Release, which runs
 * before anything new is taken.
 */
#include "module/app/room-common/AvatarContainer.h"

#include <optional>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/DependencyActivator.h"
#include "module/QUVELO.Common/content/ObjectPool.h"
#include "module/QUVELO/body/StateStores.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/room-common/GroundShade.h"
#include "module/app/room-common/QuveloPool.h"
#include "module/app/room-common/SeenPlayers.h"
#include "module/app/world-network/events/Nowhere.h"

ENGINE_ENUM(VezeZurozu::Net::AvatarContainer::STATE, NONE, LOADING, LOADED, BINDED)

namespace VezeZurozu::Net {

using engine::Ref;
using engine::SceneObject;
using Quvelo::QuveloContext;

namespace {

/// Real seconds until an avatar counts as built though not all that it wears has come.
constexpr double patience = 5;
/// From the head's bone to the crown.
constexpr float headHeight = 0.22F;
constexpr float usualHeight = 1.2F;

/// One that fails leaves the others alone.
void Tell(AvatarContainer& container, void (AvatarPart::*hook)(AvatarContainer&)) {
    for (AvatarPart* part : container.Object().GetAll<AvatarPart>()) {
        try {
            (part->*hook)(container);
        } catch (...) {
            // A part is known here only by its hooks; the cast finds the component that the log
            // can name.
            engine::Log::Error(engine::detail::Describe(dynamic_cast<engine::Component*>(part)) +
                               " failed: " + engine::detail::Describe(std::current_exception()));
        }
    }
}

/// Where the user's own avatar was before it came into a room; the end puts it back.
class Home {
public:
    explicit Home(QuveloContext& avatar)
        : avatar_(avatar),
          parent_(avatar.Object().Parent()),
          place_(Quvelo::LocalPose::Of(avatar.Object())),
          layer_(avatar.Object().Layer()),
          wasVisible_(avatar.IsVisible()),
          need_(DependencyActivator::CreateDependencyGroup({&avatar.Object()})) {
        // The former visibility has been noted above, before this changes it.
        avatar.SetVisible(true);
    }
    Home(const Home&) = delete;
    Home& operator=(const Home&) = delete;
    ~Home() {
        // The avatar may have ended by itself; then there is nothing to put back.
        if (!avatar_) return;
        SceneObject& object = avatar_->Object();
        object.SetParent(parent_.Get(), engine::Keep::Local);
        // Without a parent it would belong to the present scene and end with it.
        if (!parent_) object.Survive();
        // The noted place is relative to the parent, so the parent has to be set first.
        place_.Put(object);
        object.SetLayers(layer_);
        avatar_->SetVisible(wasVisible_);
        need_.Remove();
    }

private:
    Ref<QuveloContext> avatar_;
    Ref<SceneObject> parent_;
    Quvelo::LocalPose place_;
    int layer_;
    bool wasVisible_;
    DependencyActivator::Dependency need_;
};

}  // namespace

// What is held for as long as a model is here. Members end in the reverse of their order: first
// the listener for scene changes, then the motions, then the home.
struct AvatarContainer::Loan {
    std::optional<Home> home;
    /// Before the home: motions end while the avatar still stands here.
    std::optional<Quvelo::AnimatorStore> motions;
    engine::Scope sceneChange;
};

// Defined here and not in the header, since destroying the Loan needs its full type.
AvatarContainer::AvatarContainer() = default;
AvatarContainer::~AvatarContainer() = default;

// --- Wishes ----------------------------------------------------------------------------------------

std::optional<DETAIL> AvatarContainer::detail() const {
    // The latest wish goes before the one under way, and that before what is here now.
    return next_ ? next_->detail : running_ ? running_->detail : detail_;
}

void AvatarContainer::Create(Complete complete, DETAIL newDetail) {
    // A waiting wish is overwritten but keeps its listeners: during a load, Create(a, NONE) and
    // then Create(b, HIGH) end as one wish for HIGH that answers both a and b.
    if (!next_) next_.emplace();
    next_->detail = newDetail;
    next_->completes.push_back(std::move(complete));
    if (!running_ && !isLoading_) Build();
}

void AvatarContainer::Build() {
    running_ = std::exchange(next_, std::nullopt);
    if (running_->detail == DETAIL::NONE) {
        Release();
        return Answer(nullptr);
    }
    // A model that is still here keeps its state, for it stays until the next one can take its
    // place.
    if (!quvelo_) state_ = STATE::LOADING;
    isLoading_ = true;
    Load(running_->detail, [self = Ref(this)](SceneObject* model) {
        if (self) self->Answer(model);
    });
}

void AvatarContainer::Answer(SceneObject* model) {
    Ref self(this);
    // Emptied before the listeners are called, so one that calls Create can have its wish started
    // right away.
    auto answered = std::exchange(running_, std::nullopt);
    if (answered) {
        for (const Complete& complete : answered->completes) {
            if (complete) complete(model);
        }
    }
    // A listener may have ended this container, so self is asked before any member is touched. It
    // may also have started the next wish already, hence the other checks.
    if (self && next_ && !running_ && !isLoading_) Build();
}

// A load under way can't be called back: isLoading_ stays set, and OnLoaded returns the model
// because no wish is running any more. Replace is stopped first, lest it lend a model that is
// being given back.
void AvatarContainer::Unload() {
    replacing_.Stop();
    if (Ref<SceneObject> next = std::exchange(coming_, nullptr)) GiveBack(*next);
    Release();
    for (auto* wish : {&running_, &next_}) {
        auto dropped = std::exchange(*wish, std::nullopt);
        if (!dropped) continue;
        for (const Complete& complete : dropped->completes) {
            if (complete) complete(nullptr);
        }
    }
}

void AvatarContainer::Delete() {
    Unload();
    DestroyNow(Object());
}

// --- Coming ----------------------------------------------------------------------------------------

void AvatarContainer::Load(DETAIL detail, Complete complete) {
    // It isn't made below the player, with whom it might end.
    auto arrived = [self = Ref(this), complete = std::move(complete)](SceneObject* model) {
        // The pool may answer after this container has ended; the model then goes straight back.
        if (self) return self->OnLoaded(model, complete);
        if (model) GiveBack(*model);
    };
    Kind kind = GetKind();
    if (detail == DETAIL::HIGH) {
        auto dressed = [arrived](QuveloContext* avatar) {
            arrived(avatar ? &avatar->Object() : nullptr);
        };
        return QuveloPool::instance().Get(metadata_, dressed,
                                          {.mode = QuveloPool::Mode::WAIT_ASYNC,
                                           .textureQuality = kind.quality,
                                           .useBodyMaskTexture = kind.useBodyMaskTexture});
    }
    // The number of the detail is the index, so the order of DETAIL and that of the models belong
    // together. Build turns NONE away before this.
    const std::string& key = kind.models[size_t(detail)];
    if (key.empty()) {
        Debug::LogFormat("[QuveloLOD] CreateQuvelo: Level{0} model is null.", int(detail) + 1);
    }
    ObjectPool::Get(key, arrived);
}

void AvatarContainer::OnLoaded(SceneObject* model, const Complete& complete) {
    isLoading_ = false;
    // Unload has dropped the wish meanwhile. The call with null is still needed: it leads to
    // Answer, which starts a wish that has come since.
    if (!running_) {
        if (model) GiveBack(*model);
        return complete(nullptr);
    }
    if (!model) {
        // A load that fails takes the former model away too, so what is seen doesn't contradict
        // the answer.
        Release();
        return complete(nullptr);
    }
    // Only an avatar with a context has to be dressed, and only when another is here is there
    // something to show until then.
    if (!quvelo_ || !model->Get<QuveloContext>()) return Lend(*model, complete);
    coming_ = model;
    model->SetPosition(nowhere);
    // The wish stays in running_ during this, so a new Create only waits in next_.
    replacing_ = engine::Dispatcher::Start(Replace(complete), *this);
}

/// Who is seen goes on to be seen: the former one stays until this one is dressed.
engine::Routine AvatarContainer::Replace(Complete complete) {
    const Ref<QuveloContext> next(coming_->Get<QuveloContext>());
    co_await engine::While([next] { return next && !SeenPlayers::IsDressed(*next); });
    // Taken out before it is lent, so that Unload can't give back the same model a second time.
    const Ref<SceneObject> model = std::exchange(coming_, nullptr);
    if (model) {
        Lend(*model, complete);
    } else {
        Release();
        complete(nullptr);
    }
}

void AvatarContainer::Lend(SceneObject& model, const Complete& complete) {
    // First of all, since it clears the state, the detail and the loan that are set next. The
    // caller makes sure that a wish is running, for its detail is read here.
    Release();
    state_ = STATE::LOADED;
    detail_ = running_->detail;
    loan_ = std::make_unique<Loan>();
    Take(model, complete);
}

void AvatarContainer::BindQuvelo(QuveloContext& avatar) {
    Unload();
    // Another container that has this avatar lets go first. Its Home puts the avatar back, so the
    // Home made below notes the true place and not one in a room.
    if (auto* other = avatar.Object().GetAbove<AvatarContainer>()) other->Unload();
    state_ = STATE::BINDED;
    detail_ = DETAIL::HIGH;
    loan_ = std::make_unique<Loan>();
    loan_->home.emplace(avatar);
    // What stands in a scene ends with it.
    if (auto* application = engine::Scenes::First<QuveloApplication>()) {
        // The listener belongs to the loan and goes with it in Release.
        application->beforeSceneUnloaded.Add(loan_->sceneChange,
                                             [this](const std::string&) { Unload(); });
    }
    Take(avatar.Object(), [](SceneObject*) {});
}

void AvatarContainer::Take(SceneObject& model, const Complete& complete) {
    quvelo_ = model;
    context_ = model.Get<QuveloContext>();
    model.SetParent(&Object(), engine::Keep::Local);
    Quvelo::LocalPose().Put(model);
    // What the player has besides keeps its own.
    Object().SetLayer(GetKind().layer);
    model.SetLayers(Object().Layer());
    // Bind goes on by itself; Release stops it when the model leaves before it is bound.
    binding_ = engine::Dispatcher::Start(Bind(complete), *this);
}

engine::Routine AvatarContainer::Bind(Complete complete) {
    // A plain model has no context, so neither this wait nor the next one holds it up.
    co_await engine::While([avatar = context_] { return avatar && !avatar->IsInitialized(); });
    BindParts();
    // The parts have been told by now, so they may see an avatar whose clothes are still coming.
    // The listener hears of it when these are there or 5 seconds are over.
    co_await engine::While([avatar = context_, until = engine::Time::Real() + patience] {
        return avatar && avatar->IsContentLoading() && engine::Time::Real() < until;
    });
    complete(quvelo());
}

void AvatarContainer::BindParts() {
    // The model may have ended during the wait.
    if (!quvelo_) return;
    animator_ = context_ ? context_->Animator() : quvelo_->GetBelow<engine::MotionPlayer>();
    if (animator_) {
        // Made before the graph is changed below, and ended with the loan.
        loan_->motions.emplace(*animator_, true);
        animator_->graph = GetKind().graph;
        animator_->writesUnseen = state_ == STATE::BINDED;
    }
    head_ = GetBoneTransform(engine::HumanBone::Head);
    // Set before the parts are told, so a Release from within one of them also tells them of the
    // unbinding. The head is known by then, too.
    isBound_ = true;
    Tell(*this, &AvatarPart::OnAvatarBound);
}

// --- Going -----------------------------------------------------------------------------------------

void AvatarContainer::Release() {
    Debug::Log("Unload " + engine::EnumName(state_));
    STATE former = std::exchange(state_, STATE::NONE);
    detail_ = DETAIL::NONE;
    // Stopped before anything is cleared, so it can't bind a model that is leaving.
    binding_.Stop();
    // The parts hear of it while the model, its context and its head are still set, and only if
    // they were told of the binding.
    if (std::exchange(isBound_, false)) Tell(*this, &AvatarPart::OnAvatarUnbound);
    Ref<SceneObject> model = std::exchange(quvelo_, nullptr);
    // It may leave in the middle of a fall.
    if (context_) ShadeGround(*context_, 0);
    context_ = nullptr;
    animator_ = nullptr;
    head_ = nullptr;
    if (former == STATE::LOADED || former == STATE::BINDED) {
        Object().SetLayer(0);
        // Before the loan ends: the Home of a borrowed avatar then gives it back its own layer.
        if (model) model->SetLayers(0);
    }
    loan_.reset();
    // After the loan, whose motions end while the model is still here. A borrowed avatar goes to
    // no pool, since its Home has put it back.
    if (former == STATE::LOADED && model) GiveBack(*model);
}

void AvatarContainer::GiveBack(SceneObject& model) {
    // The context tells which of the two pools in Load the model came from.
    if (model.Get<QuveloContext>()) return QuveloPool::instance().ReturnObject(model);
    ObjectPool::Return(&model);
}

// --- What it tells ---------------------------------------------------------------------------------

SceneObject* AvatarContainer::GetBoneTransform(engine::HumanBone bone) const {
    if (!quvelo_) return nullptr;
    auto* human = context_ ? Quvelo::QuveloCustomAvatarBuilder::Humanoid(*context_)
                           : quvelo_->GetBelow<engine::Humanoid>();
    return human ? human->Bone(bone) : nullptr;
}

// Without a head the usual height stands in: at scale 2 the point lies 2.4 above the object. With
// one it lies 0.44 above the head's bone.
engine::Vector3 AvatarContainer::HoverPoint() const {
    float scale = Object().Scale().y;
    if (head_) return head_->Position() + engine::Vector3(0, headHeight * scale, 0);
    return Object().Position() + engine::Vector3(0, usualHeight * scale, 0);
}

}  // namespace VezeZurozu::Net
