#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Math.h"

/// An effect on an object that was hit. It travels as the key of an `Action`, in order with its sender's
/// movement, but is no gesture. Any thread.
struct ActionEffect {
    /// The name of the object, under which it registers its listener.
    std::string target;
    std::string effect;
    std::string group;
    /// So many effects of the group may play at once on the target.
    int most = 0;
    /// The humanoid bone it hangs on, and its place from there.
    int bone = 0;
    engine::Vector3 offset;

    /// True also when the rest can't be read: the key is dropped then, never played.
    static bool Is(std::string_view key) { return key.starts_with(prefix); }
    static std::optional<ActionEffect> Parse(std::string_view key);
    std::string Key() const;

private:
    static constexpr std::string_view prefix = "@ACTEFF:";
};
