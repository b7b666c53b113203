/*
 * Keeps copies of templates and gives them out again instead of making new ones. Under its key
 * each copy lies either in the free or in the used list, and its ObjectData remembers its node, so
 * it moves between them without a search. GetObject takes a free copy at once or starts Create,
 * which waits for Make and may answer later. Returned copies are parked as free, and only free
 * ones are destroyed by a clean-up. A rising generation_ tells Create that a clean-up came while
 * it was waiting.
 */
#include "module/QUVELO.Common/content/ObjectPool.h"

#include <algorithm>
#include <limits>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"

ENGINE_COMPONENT(ObjectData, "ObjectData")
ENGINE_RECORD(ObjectPoolBase, HARD_LIMIT, SOFT_LIMIT, REMAIN_RATE_ON_CLEAN)
ENGINE_COMPONENT(CommonObjectPool, "CommonObjectPool")

using engine::Ref;
using engine::SceneObject;
using VezeZurozu::Net::Debug;
using enum E_OBJECT_POOL_DESTROY_OPTION;

// Uses per unit of time since the copy was last made or parked: 6 uses and 3 seconds give 2. With
// no time passed the ratio is the largest float, so a copy parked just now is the last that Clean
// would choose.
float ObjectData::fHitRatio() const {
    double unused = engine::Time::Now() - fUsedTime;
    return unused > 0 ? float(nHitCount / unused) : std::numeric_limits<float>::max();
}

namespace {
engine::Global<std::vector<Ref<ObjectPoolBase>>> pools;

template <typename Call>
void EachPool(Call call) {
    // Walks over a copy of the list, because a call runs handlers of objects and these may create
    // another pool. Pools that are gone stay in the list as empty references and are skipped.
    for (const auto& pool : std::vector(*pools)) {
        if (pool) call(*pool);
    }
}
}  // namespace

void ObjectPoolBase::OnCreate() { pools->emplace_back(*this); }

// --- Giving out ------------------------------------------------------------------------------------

void ObjectPoolBase::GetObject(std::string_view key, OnLoaded onLoaded, SceneObject* parent,
                               Option eHard, Option eSoft) {
    if (key.empty()) return onLoaded(nullptr, false);
    auto place = lists_.find(key);
    if (place == lists_.end()) place = lists_.emplace(std::string(key), Lists()).first;
    Lists& lists = place->second;
    // Others may have destroyed some.
    while (!lists.free.empty() && !lists.free.back()) lists.free.pop_back();
    // A free copy is answered before GetObject returns, so callers must be ready for the callback
    // at once. Its second argument is false here and true for a copy that was just made.
    if (!lists.free.empty()) {
        ObjectData& data = *lists.free.back();
        data.eHard = eHard;
        Give(data, parent);
        return onLoaded(&data.Object(), false);
    }
    // Everything ends, and whoever asks only says goodbye.
    if (!Object().InScene()) return onLoaded(nullptr, false);
    // The parent is held as a reference that may become empty. hasParent is kept beside it to tell
    // a parent destroyed meanwhile from none given at all.
    Wish wish{std::string(key),   {}, parent != nullptr, engine::Scenes::Active(), eHard, eSoft,
              std::move(onLoaded)};
    if (parent) wish.parent = *parent;
    Start(Create(std::move(wish)));
}

engine::Answer<Ref<SceneObject>> ObjectPoolBase::Make(const std::string& key) {
    return AssetAddressing::Instantiate(key).answer;
}

engine::Routine ObjectPoolBase::Create(Wish wish) {
    // Counted before the check, so that the copy on its way takes part in the limit: with
    // HARD_LIMIT free copies and this one the count is one too high, and room is made first.
    making_.emplace_back(wish.eHard, wish.eSoft);
    CheckHardOptions();
    int generation = generation_;
    auto made = co_await Make(wish.key);
    // Entries with the same options are interchangeable, so removing any one of them keeps the
    // count right.
    auto counted = std::ranges::find(making_, std::pair(wish.eHard, wish.eSoft));
    if (counted != making_.end()) making_.erase(counted);
    if (!made || !*made) {
        Debug::LogError("[ObjectPool.Get returns null] sKey : " + wish.key);
        wish.onLoaded(nullptr, true);
        co_return;
    }
    // The copy belongs to a time before the clean-up. It is destroyed and the asker isn't called,
    // since what the callback refers to may have gone with the scene.
    if (generation != generation_) {
        // A clean-up came between.
        engine::Destroy(**made);
        co_return;
    }
    Debug::Log("ObjectPool: _CreateObject() sKey : " + wish.key);
    auto& data = (*made)->Add<ObjectData>();
    data.key = (*made)->name = wish.key;
    data.eHard = wish.eHard;
    data.eSoft = wish.eSoft;
    data.fUsedTime = engine::Time::Now();
    Copies& used = lists_[wish.key].used;
    // Nodes of a std::list stay valid when they are spliced into another list, so place_ holds
    // until the node is erased.
    data.place_ = used.insert(used.end(), Ref(data));
    data.isUsed_ = true;
    // With a parent, the copy is wanted as long as that parent lives; without one, as long as the
    // same scene is active. Otherwise it becomes a free copy for the next asker, and this one
    // isn't called.
    bool isWanted = wish.hasParent ? bool(wish.parent) : wish.scene == engine::Scenes::Active();
    if (!isWanted) {
        TakeBack(data);
        co_return;
    }
    Give(data, wish.parent.Get());
    wish.onLoaded(&data.Object(), true);
}

void ObjectPoolBase::Give(ObjectData& data, SceneObject* parent) {
    ++data.nHitCount;
    Lists& lists = lists_[data.key];
    // A copy from Create is already in the used list; only one that was free has to move.
    if (!data.isUsed_) lists.used.splice(lists.used.end(), lists.free, data.place_);
    data.isUsed_ = true;
    SceneObject& object = data.Object();
    object.SetParent(parent);
    object.SetLocalScale({1, 1, 1});
    object.SetPosition(parent ? parent->Position() : engine::Vector3(0));
    object.SetRotation(parent ? parent->Rotation() : engine::Quaternion(1, 0, 0, 0));
    object.SetActive(true);
    // Comes last, so that the handlers find the object active and in its final place.
    object.Call("OnGet");
}

// --- Taking back -----------------------------------------------------------------------------------

void ObjectPoolBase::ReturnObject(SceneObject& object) {
    auto* data = object.Get<ObjectData>();
    // What didn't come from this pool has no list to go to and is destroyed. A copy that is
    // already free falls through both branches and nothing happens.
    if (!data || !lists_.contains(data->key)) {
        Debug::LogWarning("Destroy on return: " + object.name);
        engine::Destroy(object);
    } else if (data->isUsed_) {
        TakeBack(*data);
    }
}

void ObjectPoolBase::TakeBack(ObjectData& data) {
    Ref<ObjectData> living(data);
    SceneObject& object = data.Object();
    object.SetActive(true);
    object.Call("OnReturn");
    // The handlers of OnReturn may have destroyed the object or returned it themselves. The
    // reference is tested before data is read, and a copy that is already free must not be parked
    // a second time.
    if (!living || !data.isUsed_) return;
    object.SetActive(false);
    object.SetParent(&Object());
    data.isUsed_ = false;
    Park(data);
}

void ObjectPoolBase::Park(ObjectData& data) {
    // From now on the time counts as unused, which lowers the hit ratio the longer the copy lies
    // here. It joins the end of the list, where GetObject takes the next one.
    data.fUsedTime = engine::Time::Now();
    Lists& lists = lists_[data.key];
    lists.free.splice(lists.free.end(), lists.used, data.place_);
}

void ObjectPoolBase::ReturnAllObjects(const std::vector<std::string>& ignored) {
    for (auto& [key, lists] : lists_) {
        if (std::ranges::find(ignored, key) != ignored.end()) continue;
        lists.used.remove_if([](const Ref<ObjectData>& data) { return !data; });
        // TakeBack moves nodes out of the used list, so the walk needs a copy of it. One handler
        // may also destroy or return other objects, hence the check of each before its turn.
        for (const auto& data : Copies(lists.used)) {
            if (data && data->isUsed_) TakeBack(*data);
        }
    }
}

bool ObjectPoolBase::HasObject(std::string_view key) const {
    auto found = lists_.find(key);
    return found != lists_.end() &&
           std::ranges::any_of(found->second.free, [](const auto& data) { return bool(data); });
}

size_t ObjectPoolBase::FreeCount() const {
    // Count includes the copies being made, so they are taken off again: 3 free and 1 in the
    // making give 4 less 1.
    return size_t(Count([](Option, Option) { return true; })) - making_.size();
}

// --- Cleaning up -----------------------------------------------------------------------------------

int ObjectPoolBase::Count(const Filter& fits) const {
    auto count = std::ranges::count_if(
        making_, [&](const auto& each) { return fits(each.first, each.second); });
    for (const auto& [key, lists] : lists_) {
        count += std::ranges::count_if(
            lists.free, [&](const auto& data) { return data && fits(data->eHard, data->eSoft); });
    }
    return int(count);
}

// Without a limit all free copies that fit are destroyed. With one, a share of the limit remains
// and those with the lowest hit ratio go: for a limit of 10 and a rate of 0.5, 12 found copies
// leave 5 and lose 7. With only 3 found the excess is -2, which is raised to 0, and none goes.
void ObjectPoolBase::Clean(const Filter& fits, std::optional<int> limit) {
    std::vector<ObjectData*> found;
    for (auto& [key, lists] : lists_) {
        lists.free.remove_if([](const Ref<ObjectData>& data) { return !data; });
        for (const auto& data : lists.free) {
            if (fits(data->eHard, data->eSoft)) found.push_back(data.Get());
        }
    }
    if (limit) {
        int excess = int(found.size()) - int(REMAIN_RATE_ON_CLEAN * float(*limit));
        std::ranges::stable_sort(found, {}, &ObjectData::fHitRatio);
        found.resize(size_t(std::max(excess, 0)));
    }
    for (ObjectData* data : found) {
        // The node is erased first, while the data that holds its place still lives.
        lists_[data->key].free.erase(data->place_);
        DestroyOnCleanup(data->Object());
    }
}

void ObjectPoolBase::DestroyOnCleanup(SceneObject& object) { engine::Destroy(object); }

void ObjectPoolBase::CheckHardOptions() {
    Clean([](Option hard, Option) { return hard == DESTROY; });
    auto limited = [](Option hard, Option) { return hard == CHECK_LIMIT; };
    // Count includes copies in the making, but Clean finds only free ones. With a limit of 10, 10
    // free and 1 in the making are over it, and at a rate of 0.5 the free ones shrink to 5.
    if (Count(limited) > HARD_LIMIT) Clean(limited, HARD_LIMIT);
}
void ObjectPoolBase::CleanupOnLimit() { CheckHardOptions(); }

void ObjectPoolBase::CleanupOnLoadScene() {
    // Makes Create drop the copies that are still being made, whatever their options are.
    ++generation_;
    Clean([](Option, Option soft) { return soft == DESTROY; });
    auto limited = [](Option, Option soft) { return soft == CHECK_LIMIT; };
    if (Count(limited) > SOFT_LIMIT) Clean(limited, SOFT_LIMIT);
}

void ObjectPoolBase::ForceCleanup() {
    ++generation_;
    // Copies in use stay untouched; to remove them too, return them first.
    Clean([](Option, Option) { return true; });
}

// --- For features ----------------------------------------------------------------------------------

CommonObjectPool& CommonObjectPool::instance() {
    return VezeZurozu::Net::SingletonObject().GetOrAdd<CommonObjectPool>();
}

// Given out by reference so that a check can be installed by assigning to it.
CommonObjectPool::IsThing& CommonObjectPool::isThing() {
    static engine::Global<IsThing> installed;
    return *installed;
}

engine::Answer<Ref<SceneObject>> CommonObjectPool::Make(const std::string& key) {
    engine::Promise<Ref<SceneObject>> made;
    AssetAddressing::LoadAsset<engine::Template>(key).answer.Then(
        *this, [made, key](const auto& loaded) {
            if (!loaded) return made.Give(loaded.Error());
            // Without an installed check every template is accepted. A refused one is never
            // instantiated and fails with the text that an unknown key gives.
            if (isThing() && !isThing()(key, (*loaded)->Root()))
                return made.Give(engine::Error{"Asset not found."});
            made.Give(Ref(engine::Instantiate(**loaded)));
        });
    return made.Answer();
}

void ObjectPool::Get(std::string_view sResID, std::function<void(SceneObject*)> onLoaded,
                     SceneObject* parent, Option eHard, Option eSoft) {
    auto loaded = [onLoaded = std::move(onLoaded)](SceneObject* object, bool) { onLoaded(object); };
    CommonObjectPool::instance().GetObject(sResID, loaded, parent, eHard, eSoft);
}
// True only if a living copy lies free; those in use or being made don't count.
bool ObjectPool::Exist(std::string_view sKey) {
    return CommonObjectPool::instance().HasObject(sKey);
}
void ObjectPool::Return(SceneObject* object) {
    if (object) CommonObjectPool::instance().ReturnObject(*object);
}
void ObjectPool::ReturnAll(const std::vector<std::string>& ignored) {
    EachPool([&ignored](ObjectPoolBase& pool) { pool.ReturnAllObjects(ignored); });
}
void ObjectPool::CleanupOnLoadScene(const std::vector<std::string>& ignored) {
    EachPool([&ignored](ObjectPoolBase& pool) {
        // Returning comes first, because the clean-up looks only at free copies. Those with an
        // ignored key stay in use and so survive it.
        pool.ReturnAllObjects(ignored);
        pool.CleanupOnLoadScene();
    });
}
void ObjectPool::CleanupOnLimit() {
    EachPool([](ObjectPoolBase& pool) { pool.CleanupOnLimit(); });
}
void ObjectPool::ForceCleanup() {
    EachPool([](ObjectPoolBase& pool) { pool.ForceCleanup(); });
}
