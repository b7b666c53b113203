#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Ref.h"

namespace engine {

/// Finds what an asset names in its file: other assets, by path without an ending.
class AssetSource {
public:
    AssetSource() = default;
    /// What the asset is called, unless its file says otherwise.
    explicit AssetSource(std::string name) : name(std::move(name)) {}
    virtual ~AssetSource() = default;
    /// None when it is missing or of another type.
    virtual Shared<Asset> Find(std::string_view path, const std::type_info& type) = 0;

    const std::string name;
};

/// How one kind of file becomes an asset and back. The folder that owns the kind registers it; content,
/// bundles and tools all go this way.
struct AssetFormat {
    /// Makes the asset, on the main thread.
    using Finish = std::function<Result<Shared<Asset>>(AssetSource& source)>;

    /// With the point: ".png".
    std::string_view ending;
    const std::type_info& type;
    /// Does the work that takes time. Any thread.
    Result<Finish> (*read)(std::span<const uint8_t> file);
    std::vector<uint8_t> (*write)(const Asset& asset);
    /// Brings it to where it is used, as textures to the GPU, which may take milliseconds. Null for most.
    void (*send)(Asset& asset) = nullptr;

    /// Before `main`, as a static variable of the kind's .cpp.
    struct Register {
        explicit Register(const AssetFormat& format);
    };
    /// Whether a file of this kind may hold the type.
    bool Fits(const std::type_info& wanted) const;
    /// By a path's ending; null for an unknown one.
    static const AssetFormat* Find(std::string_view path);
    /// Those that can be read as the type, in the order of their endings.
    static std::vector<const AssetFormat*> For(const std::type_info& type);
    /// Makes what was read. The id tells its file from all others: one that names itself, also through
    /// others, is refused.
    static Result<Shared<Asset>> Make(const Result<Finish>& read, AssetSource& source,
                                      const std::string& id);
};

}  // namespace engine
