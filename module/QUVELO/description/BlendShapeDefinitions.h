#pragma once

#include <span>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Key.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/Routine.h"

namespace Quvelo {

/// All shapes of the avatar's body. They come packed with the application; its first start keeps them unpacked,
/// which later ones read faster. A copy of another version or a damaged one is made anew.
class BlendShapeDefinitions {
public:
    using Shapes = std::vector<engine::Shape>;

    /// For a mesh of so many corners.
    static engine::RoutineOf<engine::Result<Shapes>> Load(size_t cornerCount);

    static constexpr const char* CacheKey = "QuveloBlendShapes";
    /// The preference with the version of the application that the copy belongs to.
    static inline const engine::HeldKey VersionKey{"QuveloBlendShapes.VERSION"};

private:
    struct Loaded;
    static Loaded LoadNow(const std::string& cached, const std::string& shipped,
                          size_t cornerCount);
    static engine::Result<Shapes> ReadCache(std::span<const uint8_t> file);
    static engine::Result<Shapes> ReadShipped(std::span<const uint8_t> file);
    static std::vector<uint8_t> WriteCache(std::span<const uint8_t> prefix, const Shapes& shapes);
};

}  // namespace Quvelo
