#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/AssetFormat.h"

namespace engine {

/// The built-in content, by path without an ending: "textures/skin". It lies in two folders: `content`, what people have
/// written, and `Made`, what the build makes; a path means the written file if there is one. An asset that somebody still
/// holds is not loaded again. What is missing or of another type is none, without an error; a broken file is logged.
class Resources {
public:
    template <typename T>
    static Shared<T> Load(std::string_view path) {
        return Cast<T>(Load(path, typeid(T)));
    }
    /// Reads on a worker; the answer's value may be none.
    template <typename T>
    static Answer<Shared<T>> LoadLater(std::string_view path) {
        Promise<Shared<T>> promise;
        LoadLater(path, typeid(T),
                  [promise](const Shared<Asset>& asset) { promise.Give(Cast<T>(asset)); });
        return promise.Answer();
    }
    /// Those right inside a folder, by name.
    template <typename T>
    static std::vector<Shared<T>> LoadAll(std::string_view folder) {
        std::vector<Shared<T>> all;
        for (const std::string& path : List(folder, typeid(T))) all.push_back(Load<T>(path));
        return all;
    }

    static Shared<Asset> Load(std::string_view path, const std::type_info& type);
    static void LoadLater(std::string_view path, const std::type_info& type,
                          std::function<void(const Shared<Asset>&)> loaded);
    /// Where a loaded one came from; "" for others.
    static std::string PathOf(const Asset& asset);
    /// Paths without endings.
    static std::vector<std::string> List(std::string_view folder, const std::type_info& type);

    /// The file of a path with its ending, "shaders/Common.glsl"; "" for one that would leave the content.
    static std::filesystem::path File(std::string_view path);
    /// Paths of all files below a folder, with their endings; "" stands for the whole content.
    static std::vector<std::string> AllBelow(std::string_view folder);

    static constexpr const char* Made = "build/content";
    /// From now on only this folder counts.
    static void SetFolder(std::filesystem::path folder);

private:
    template <typename T>
    static Shared<T> Cast(const Shared<Asset>& asset) {
        return Shared<T>(dynamic_cast<T*>(asset.Get()));
    }
};

}  // namespace engine
