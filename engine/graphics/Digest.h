#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "engine/graphics/Material.h"

namespace engine::gpu {

/// One number for all that something shows: the same again, the same pixels.
class Digest {
public:
    void Add(const void* bytes, size_t size);
    /// For what has no gaps between its members.
    template <typename T>
    void Add(const T& value) {
        Add(&value, sizeof value);
    }
    /// With what is in it now; may be null.
    void AddTexture(Texture* texture);
    uint64_t Value() const { return value_; }

private:
    uint64_t value_ = 0;
};

/// None if it changes by itself.
std::optional<uint64_t> LooksOf(const Material& material);

}  // namespace engine::gpu
