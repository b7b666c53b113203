#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace engine {

/// Thrown when a reference is used whose object is gone.
class MissingObject : public std::logic_error {
public:
    /// Says which type was asked for.
    MissingObject(uint32_t id, const std::type_info& type);
};

class Tracked;

namespace detail {
struct Slot {
    Tracked* object;
    uint32_t id;
};
extern Slot* slots;

/// Where a tracked object stands in the table that references look through.
struct Place {
    uint32_t slot = 0;
    uint32_t id = 0;

    Tracked* Find() const { return slots[slot].id == id ? slots[slot].object : nullptr; }
};
[[noreturn]] void ThrowMissing(uint32_t id, const std::type_info& type);
void Hold(Tracked& asset);
void LetGo(Tracked& asset);
}  // namespace detail

/// Whatever a Ref can follow: scene objects, components, assets, scopes. Main thread only.
class Tracked {
public:
    Tracked();
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;
    virtual ~Tracked();

    /// Counts up, is never used twice in a run and never 0.
    uint32_t Id() const { return place_.id; }

    detail::Place Place() const { return place_; }

    /// For its owner: from here on every reference to it is false, while its memory lives on.
    void EndRefs();

protected:
    /// The same, and the object begins anew under a new id.
    void Renew();

private:
    detail::Place place_;
};

/// Remembers an object that somebody else owns. False once that object is destroyed, and still
/// usable as a map key then. T may be a plain interface that tracked classes implement.
template <typename T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : place_(PlaceOf(object)) {}
    Ref(T& object) : place_(PlaceOf(&object)) {}
    template <typename U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : place_(other.Place()) {}

    /// Null once the object is destroyed.
    T* Get() const {
        Tracked* object = place_.Find();
        if constexpr (std::derived_from<T, Tracked>) {
            return static_cast<T*>(object);
        } else {
            return dynamic_cast<T*>(object);
        }
    }
    explicit operator bool() const { return place_.Find() != nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* object = Get();
        if (!object) detail::ThrowMissing(place_.id, typeid(T));
        return *object;
    }

    /// The id of the object it was set to, also after that object's end; 0: never set.
    uint32_t Id() const { return place_.id; }
    detail::Place Place() const { return place_; }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Id() == b.Id(); }
    friend std::strong_ordering operator<=>(const Ref& a, const Ref& b) {
        return a.Id() <=> b.Id();
    }

private:
    static detail::Place PlaceOf(T* object) {
        if (!object) return {};
        if constexpr (std::derived_from<T, Tracked>) {
            return object->Tracked::Place();
        } else {
            const auto* tracked = dynamic_cast<const Tracked*>(object);
            return tracked ? tracked->Place() : detail::Place();
        }
    }

    detail::Place place_;
};

template <typename T>
Ref(T&) -> Ref<T>;
template <typename T>
Ref(T*) -> Ref<T>;

/// Gives a plain class an owner's identity: what names it as owner ends with it.
class Scope final : public Tracked {
public:
    /// Ends everything that names this scope as its owner; it can be named anew at once.
    void Restart() { Renew(); }
};

/// The owner of what lives as long as the World.
const Tracked& Always();

/// Something loaded or made that `Shared` keeps alive: freed when the last one lets go, or when
/// somebody destroys it outright.
class Asset : public Tracked {
public:
    std::string name;

    /// Right before its end, while it still is what it is.
    virtual void OnEnd() {}

private:
    friend void detail::Hold(Tracked&);
    friend void detail::LetGo(Tracked&);
    int holds_ = 0;
};

/// Keeps an asset alive by count. False once somebody destroyed the asset outright. T may be
/// incomplete where a Shared is only declared, copied or dropped.
template <typename T>
class Shared {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    explicit Shared(T* asset) : ref_(asset) { Hold(); }
    explicit Shared(T& asset) : Shared(&asset) {}
    Shared(const Shared& other) : ref_(other.ref_) { Hold(); }
    Shared(Shared&& other) noexcept : ref_(std::exchange(other.ref_, {})) {}
    template <typename U>
        requires std::convertible_to<U*, T*>
    Shared(const Shared<U>& other) : ref_(other.ToRef()) {
        Hold();
    }
    ~Shared() { LetGo(); }
    Shared& operator=(Shared other) noexcept {
        std::swap(ref_, other.ref_);
        return *this;
    }

    T* Get() const { return ref_.Get(); }
    T* operator->() const { return ref_.operator->(); }
    T& operator*() const { return *ref_; }
    explicit operator bool() const { return bool(ref_); }
    uint32_t Id() const { return ref_.Id(); }
    const Ref<T>& ToRef() const { return ref_; }

    friend bool operator==(const Shared& a, const Shared& b) { return a.Id() == b.Id(); }
    friend auto operator<=>(const Shared& a, const Shared& b) { return a.Id() <=> b.Id(); }

private:
    void Hold() {
        if (Tracked* asset = ref_.Place().Find()) detail::Hold(*asset);
    }
    void LetGo() {
        if (Tracked* asset = ref_.Place().Find()) detail::LetGo(*asset);
    }

    Ref<T> ref_;
};

/// A new asset with its first holder.
template <std::derived_from<Asset> T, typename... Args>
Shared<T> Make(Args&&... args) {
    return Shared<T>(new T(std::forward<Args>(args)...));
}

namespace detail {
class GlobalBase {
protected:
    constexpr GlobalBase() = default;
    /// Begins to take part in `EndGlobals`.
    void Begin();
    virtual void End() = 0;
    friend void EndGlobals();
};
/// Ends everything that stands in a Global, the youngest first. The World's last step.
void EndGlobals();
}  // namespace detail

namespace detail {
/// Made at first use, ended when `Base` says so. Stands as a static variable.
template <typename T, typename Base>
class Lasting final : Base {
public:
    constexpr Lasting() = default;

    T& operator*() {
        if (!value_) {
            value_ = new T();
            Base::Begin();
        }
        return *value_;
    }
    T* operator->() { return &**this; }
    /// Whether it has been made; asking makes nothing.
    explicit operator bool() const { return value_ != nullptr; }

private:
    void End() override { delete std::exchange(value_, nullptr); }

    T* value_ = nullptr;
};
}  // namespace detail

/// State that lives as long as the World: made at first use, ended with it in reverse order. Stands
/// as a static variable. Main thread only.
template <typename T>
using Global = detail::Lasting<T, detail::GlobalBase>;

}  // namespace engine

template <typename T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const { return ref.Id(); }
};
template <typename T>
struct std::hash<engine::Shared<T>> {
    size_t operator()(const engine::Shared<T>& shared) const { return shared.Id(); }
};
