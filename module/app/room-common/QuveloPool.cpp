/*
 * Lends avatars made from one base model and dresses them in the metadata asked for. Get adds a
 * context to a new object, or hides and redresses a used one, and then starts one of two waiting
 * routines that decide when the caller hears of it. Park starts the way back: default clothes
 * first, then sleep. These routines go through Run, which keeps one for each avatar, so a new loan
 * stops the undressing and a return stops the dressing.
 */
#include "module/app/room-common/QuveloPool.h"

#include <limits>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO/context/QuveloBakedContext.h"
#include "module/QUVELO/context/QuveloContextLODManager.h"
#include "module/app/world-network/connection/WorldProperties.h"
#include "module/app/world-network/events/Nowhere.h"

ENGINE_COMPONENT(VezeZurozu::Net::QuveloPool, "VezeZurozu.Net.QuveloPool")

namespace VezeZurozu::Net {

using engine::Routine;
using engine::SceneObject;
using Quvelo::QuveloContext;
using Quvelo::QuveloContextLODManager;

namespace {

constexpr const char* baseModel = "quvelo/QuveloBaseModel";

/// Out of sight until it ends; then it is where it was below its parent, which may have moved.
class Hidden {
public:
    explicit Hidden(const engine::Ref<QuveloContext>& avatar)
        : avatar_(avatar), place_(avatar->Object().LocalPosition()) {
        avatar->Object().SetPosition(nowhere);
    }
    // A copy would put the avatar back at its own end, while the first one still means to hide it.
    Hidden(const Hidden&) = delete;
    ~Hidden() {
        if (avatar_) avatar_->Object().SetLocalPosition(place_);
    }

private:
    engine::Ref<QuveloContext> avatar_;
    engine::Vector3 place_;
};

// Ends when the content is there, the avatar is gone or the time is up, and doesn't tell which, so
// callers must ask the avatar again afterwards. The time counts from this call; an infinite one
// leaves only the first two ends.
auto Loading(const engine::Ref<QuveloContext>& avatar, double seconds) {
    return engine::While([avatar, until = engine::Time::Now() + seconds] {
        return avatar && avatar->IsContentLoading() && engine::Time::Now() < until;
    });
}

// Levels need both properties: only with the first does AddContext make baked contexts.
bool UsesLevels() {
    const WorldProperties& properties = WorldProperties::Instance();
    return properties.useQuveloBakedContext && properties.useQuveloLOD;
}

void AddLevels(const engine::Ref<QuveloContext>& avatar) {
    if (avatar && avatar->IsInitialized() && UsesLevels()) QuveloContextLODManager::Add(*avatar);
}

/// Also for what has come late.
void ShareLayer(const engine::Ref<QuveloContext>& avatar) {
    if (avatar) avatar->Object().SetLayers(avatar->Object().Layer());
}

/// A used one still wears something of the former one's, or hardly anything. What is slow to come has a stand-in.
Routine ShowDressed(engine::Ref<QuveloContext> avatar) {
    co_await engine::While([avatar] { return avatar && avatar->Metadata.hasDirty(); });
    if (avatar) avatar->SetVisible(true);
}

// The options reach an avatar only here, when it is made; a used one keeps the settings of its
// first loan. They are held by reference, so setUp has to run before Add returns.
QuveloContext& AddContext(SceneObject& object, const QuveloPool::Options& options) {
    auto setUp = [&options](QuveloContext& made) {
        made.textureQuality = options.textureQuality;
        made.useBodyMaskTexture = options.useBodyMaskTexture;
        for (QuveloPropertyFlag flag : QuveloPropertyFlags::Editable()) {
            auto group = QuveloPropertyFlags::Attribute(flag)->group;
            // Switches off each editable property of the room group and leaves the others on.
            made.disableProperties[flag] = group == QuveloPropertyGroupFlag::Room;
        }
    };
    if (WorldProperties::Instance().useQuveloBakedContext)
        return object.Add<Quvelo::QuveloBakedContext>(setUp);
    return object.Add<QuveloContext>(setUp);
}

}  // namespace

QuveloPool& QuveloPool::instance() { return SingletonObject().GetOrAdd<QuveloPool>(); }

void QuveloPool::OnCreate() {
    ObjectPoolBase::OnCreate();
    // Whoever may be destroyed at a limit is.
    HARD_LIMIT = SOFT_LIMIT = 0;
    REMAIN_RATE_ON_CLEAN = 0;
}

// The key is no more than the name of a bare object. Its context follows in Get, where the options
// are known.
engine::Answer<engine::Ref<SceneObject>> QuveloPool::Make(const std::string& key) {
    return engine::Result<engine::Ref<SceneObject>>(SceneObject::Create(key));
}

void QuveloPool::Get(const Quvelo::QuveloMetadata& metadata, OnAvatar onLoaded,
                     const Options& options) {
    // Holds copies of the metadata, callback and options, since the object may arrive after Get
    // has returned.
    auto dress = [this, metadata, onLoaded = std::move(onLoaded), options](SceneObject* object,
                                                                           bool isNew) {
        if (!object) return onLoaded(nullptr);
        Avatar avatar = isNew ? AddContext(*object, options) : *object->Get<QuveloContext>();
        // Hidden before the new metadata is applied, so that nobody sees the former clothes
        // change; ShowDressed brings it back.
        if (!isNew) avatar->SetVisible(false);
        avatar->ApplyMetadata(metadata);
        if (!isNew) Start(ShowDressed(avatar));
        bool retries = options.mode == Mode::RETRY_TIMEOUT;
        Run(avatar, retries ? RetryTimeout(avatar, onLoaded) : WaitAsync(avatar, onLoaded));
    };
    GetObject(baseModel, dress, options.parent, options.eHard, options.eSoft);
}

void QuveloPool::Run(const Avatar& avatar, Routine task) {
    // Drops the entries of avatars that have ended, which would otherwise pile up in the map.
    std::erase_if(tasks_, [](const auto& each) { return !each.first; });
    // The old task has to stop before the new one starts, since both may move the same avatar or
    // switch it off.
    tasks_[avatar].Stop();
    tasks_[avatar] = Start(std::move(task));
}

// Content that is there after 3 seconds gives one call at 3; after 7, one call at 7, during the
// second wait; after 12, one call at 10 and another at 12. So callers must bear being called
// twice, and with null if the avatar ends while it is awaited.
Routine QuveloPool::RetryTimeout(Avatar avatar, OnAvatar onLoaded) {
    constexpr double patience = 5;
    {
        // The block ends before the callback is called, so the caller finds the avatar back in its
        // place.
        Hidden hidden(avatar);
        co_await Loading(avatar, patience);
        if (avatar && avatar->IsContentLoading()) {
            Debug::LogError("[QuveloPool] Quvelo Loading Timeout - Reload");
            avatar->Metadata.SetAllDirty();
            co_await Loading(avatar, patience);
        }
    }
    if (avatar && avatar->IsContentLoading()) {
        Debug::LogError("[QuveloPool] Quvelo Loading Timeout(2)");
        onLoaded(avatar.Get());
        co_await Loading(avatar, std::numeric_limits<double>::infinity());
    }
    AddLevels(avatar);
    onLoaded(avatar.Get());
}

// Calls back once, after 0.2 seconds at the latest, with null if the avatar has ended by then. The
// rest of the routine goes on looking after the avatar while the caller already uses it.
Routine QuveloPool::WaitAsync(Avatar avatar, OnAvatar onLoaded) {
    constexpr double patience = 0.2;
    {
        Hidden hidden(avatar);
        co_await Loading(avatar, patience);
    }
    onLoaded(avatar.Get());
    constexpr double period = 5;
    while (avatar && avatar->IsContentLoading()) {
        // Shares the layer at least every five seconds while parts are still arriving, and again
        // as soon as loading ends.
        co_await Loading(avatar, period);
        ShareLayer(avatar);
    }
    AddLevels(avatar);
    constexpr double settling = 1.3;
    // One more pass for parts that are attached only after loading has ended.
    co_await engine::Seconds(settling);
    ShareLayer(avatar);
}

// --- Nobody's --------------------------------------------------------------------------------------

void QuveloPool::Park(ObjectData& data) {
    ObjectPoolBase::Park(data);
    Avatar avatar = data.Object().Get<QuveloContext>();
    if (!avatar) return;
    // AddLevels enters it again once the next borrower's content is there.
    if (UsesLevels()) QuveloContextLODManager::Remove(*avatar);
    // This also stops a dressing still under way, whose callback would otherwise reach the former
    // borrower.
    Run(avatar, Reset(avatar));
}

/// It lets go of what it wore. Who takes it meanwhile ends this.
Routine QuveloPool::Reset(Avatar avatar) {
    SceneObject& object = avatar->Object();
    // It is put far away but kept active while the default clothes load, and sleeps only when they
    // are there.
    object.SetPosition(nowhere);
    object.SetActive(true);
    avatar->ApplyMetadata(Quvelo::QuveloMetadata::Default());
    co_await avatar->WaitContentLoading();
    if (avatar) avatar->Object().SetActive(false);
}

}  // namespace VezeZurozu::Net
