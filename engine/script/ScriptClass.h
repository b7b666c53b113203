/*
 * Describes a C++ type to scripts as a list of named members, each with type-erased calls. Value
 * and Function take plain lambdas; std::function deduces their signature, TakesSelf reads from it
 * whether the member belongs to an object, and Wrap turns them into a Call that checks the object,
 * converts the arguments and converts the answer back. Failures come out as exceptions, which the
 * caller has to turn into script errors.
 */
#pragma once

#include <functional>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/script/ScriptValue.h"

namespace engine {

/// A type of ours as scripts see it: these members and no others. It stands in a static variable and
/// outlives all environments.
///
/// What a member calls takes the object first: `[](SceneObject& self, Vector3 to) { … }`. Without one it
/// belongs to the type itself: `[](double angle) { … }`. One that takes a `Ref<Tracked>` first is called also when
/// the object has ended.
class ScriptClass {
public:
    using Call =
        std::function<ScriptValue(Ref<Tracked> self, std::span<const ScriptValue> arguments)>;
    struct Member {
        std::string name;
        // True for members that are reached through the type itself and get no object.
        bool ofType = false;
        Call call, get, set;
    };

    /// `fill` lists the members; it runs when a script first uses the type.
    ScriptClass(std::string name, std::function<void(ScriptClass&)> fill)
        : name_(std::move(name)), fill_(std::move(fill)) {}

    ScriptClass& Value(std::string member, auto get) {
        return Add(
            {std::move(member), !TakesSelf(std::function(get)), {}, Wrap(std::function(get)), {}});
    }
    // Whether it belongs to the type is read from the getter alone, so the setter must begin with
    // the same kind of parameter: both with the object, or both without.
    ScriptClass& Value(std::string member, auto get, auto set) {
        return Add({std::move(member),
                    !TakesSelf(std::function(get)),
                    {},
                    Wrap(std::function(get)),
                    Wrap(std::function(set))});
    }
    ScriptClass& Function(std::string member, auto call) {
        return Add({std::move(member),
                    !TakesSelf(std::function(call)),
                    Wrap(std::function(call)),
                    {},
                    {}});
    }

    const std::string& Name() const { return name_; }
    const std::vector<Member>& Members() const;

private:
    // Tells the object from a first argument: `SceneObject&` is the object, while `const
    // SceneObject&` and `Vector3` are read from the script's arguments.
    template <typename T>
    static constexpr bool isSelf =
        std::same_as<T, Ref<Tracked>> ||
        (std::is_lvalue_reference_v<T> && !std::is_const_v<std::remove_reference_t<T>>);

    template <typename R>
    static constexpr bool TakesSelf(const std::function<R()>&) {
        return false;
    }
    // The parameter has no name because only its type matters, for deducing First.
    template <typename R, typename First, typename... Rest>
    static constexpr bool TakesSelf(const std::function<R(First, Rest...)>&) {
        return isSelf<First>;
    }

    template <typename R>
    static Call Wrap(std::function<R()> call) {
        return [call = std::move(call)](Ref<Tracked>, std::span<const ScriptValue>) {
            return Answer(call);
        };
    }
    template <typename R, typename First, typename... Rest>
    static Call Wrap(std::function<R(First, Rest...)> call) {
        return [call = std::move(call)](Ref<Tracked> self, std::span<const ScriptValue> given) {
            if constexpr (std::same_as<First, Ref<Tracked>>) {
                return WithArguments<Rest...>(
                    [&](Rest... rest) -> R { return call(self, std::move(rest)...); }, given,
                    std::index_sequence_for<Rest...>());
            } else if constexpr (isSelf<First>) {
                // A null pointer stays null through the cast, so an ended object and one of
                // another type both end in the exception below.
                auto* object = dynamic_cast<std::remove_reference_t<First>*>(self.Get());
                if (!object)
                    throw std::invalid_argument("the object has ended, or is of another type");
                return WithArguments<Rest...>(
                    [&](Rest... rest) -> R { return call(*object, std::move(rest)...); }, given,
                    std::index_sequence_for<Rest...>());
            } else {
                return WithArguments<First, Rest...>(call, given,
                                                     std::index_sequence_for<First, Rest...>());
            }
        };
    }
    template <typename... Args, size_t... I>
    static ScriptValue WithArguments(const auto& call, std::span<const ScriptValue> given,
                                     std::index_sequence<I...>) {
        return Answer([&]() -> decltype(auto) {
            // Each parameter takes the argument at its own position. For two parameters and one
            // argument the second is read from an empty ScriptValue; a third argument would be
            // ignored.
            return call((I < given.size() ? given[I] : ScriptValue())
                            .template As<std::remove_cvref_t<Args>>()...);
        });
    }
    static ScriptValue Answer(const auto& call) {
        // A void call has no value to convert, so it answers with an empty ScriptValue.
        if constexpr (std::is_void_v<decltype(call())>) {
            call();
            return {};
        } else {
            return ScriptValue(call());
        }
    }

    ScriptClass& Add(Member member) {
        members_.push_back(std::move(member));
        return *this;
    }

    std::string name_;
    std::function<void(ScriptClass&)> fill_;
    // ScriptEnvironment hands V8 the addresses of these members, so the list must not change once
    // a script has used the type.
    mutable std::vector<Member> members_;
    mutable bool filled_ = false;
};

}  // namespace engine
