#pragma once

#include <functional>
#include <list>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"

/// When a copy that nobody uses may go: the hard one is asked whenever a copy is made, the soft one when a scene is
/// loaded.
enum class E_OBJECT_POOL_DESTROY_OPTION : int32_t { DESTROY, CHECK_LIMIT, DONT_DESTROY };

/// On every object that a pool made.
class ObjectData : public engine::Component {
public:
    using Option = E_OBJECT_POOL_DESTROY_OPTION;
    std::string key;
    Option eHard = Option::CHECK_LIMIT;
    Option eSoft = Option::DESTROY;
    int nHitCount = 0;
    double fUsedTime = 0;
    /// Lower: less used.
    float fHitRatio() const;

private:
    friend class ObjectPoolBase;
    std::list<engine::Ref<ObjectData>>::iterator place_;
    bool isUsed_ = false;
};

/// Keeps short-lived objects of the content after use and gives them out again by their key. They hear "OnGet" and
/// "OnReturn".
class ObjectPoolBase : public engine::Component {
public:
    using Option = E_OBJECT_POOL_DESTROY_OPTION;
    /// Null after a failure; whether it is new.
    using OnLoaded = std::function<void(engine::SceneObject* object, bool instantiated)>;

    int HARD_LIMIT = 30;
    int SOFT_LIMIT = 10;
    /// What stays of a limit when it was passed.
    float REMAIN_RATE_ON_CLEAN = 0.5F;

    /// Not called when the parent, or without one the scene, is gone by then.
    void GetObject(std::string_view key, OnLoaded onLoaded, engine::SceneObject* parent = nullptr,
                   Option eHard = Option::CHECK_LIMIT, Option eSoft = Option::DESTROY);
    void ReturnObject(engine::SceneObject& object);
    void ReturnAllObjects(const std::vector<std::string>& ignored = {});
    bool HasObject(std::string_view key) const;
    size_t FreeCount() const;

    void CleanupOnLoadScene();
    void CleanupOnLimit();
    void ForceCleanup();

    void OnCreate() override;

protected:
    virtual engine::Answer<engine::Ref<engine::SceneObject>> Make(const std::string& key);
    virtual void DestroyOnCleanup(engine::SceneObject& object);
    /// Keeps it for the next one who asks.
    virtual void Park(ObjectData& data);

private:
    using Copies = std::list<engine::Ref<ObjectData>>;
    using Filter = std::function<bool(Option hard, Option soft)>;
    struct Lists {
        Copies free;
        Copies used;
    };
    struct Wish {
        std::string key;
        engine::Ref<engine::SceneObject> parent;
        bool hasParent = false;
        engine::Scene scene;
        Option eHard;
        Option eSoft;
        OnLoaded onLoaded;
    };
    engine::Routine Create(Wish wish);
    void Give(ObjectData& data, engine::SceneObject* parent);
    void TakeBack(ObjectData& data);
    int Count(const Filter& fits) const;
    /// Of those that fit; down to a share of the limit, if there is one.
    void Clean(const Filter& fits, std::optional<int> limit = std::nullopt);
    void CheckHardOptions();

    std::map<std::string, Lists, std::less<>> lists_;
    /// Options of those that are being made; they count as if they were free.
    std::vector<std::pair<Option, Option>> making_;
    int generation_ = 0;
};

/// The one for all kinds of objects.
class CommonObjectPool : public ObjectPoolBase {
public:
    static CommonObjectPool& instance();
    /// Keys come from maps and from other people: what the application consists of is none of its things. Installed
    /// by who knows that.
    using IsThing = bool (*)(std::string_view key, const engine::SceneObject& original);
    static IsThing& isThing();

protected:
    engine::Answer<engine::Ref<engine::SceneObject>> Make(const std::string& key) override;
};

/// What features call. All but `Get` reach every pool.
class ObjectPool {
public:
    using Option = E_OBJECT_POOL_DESTROY_OPTION;
    static void Get(std::string_view sResID, std::function<void(engine::SceneObject*)> onLoaded,
                    engine::SceneObject* parent = nullptr, Option eHard = Option::CHECK_LIMIT,
                    Option eSoft = Option::DESTROY);
    static bool Exist(std::string_view sKey);
    static void Return(engine::SceneObject* object);
    static void ReturnAll(const std::vector<std::string>& ignored = {});
    static void CleanupOnLoadScene(const std::vector<std::string>& ignored = {});
    static void CleanupOnLimit();
    static void ForceCleanup();
};
