#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// What `project.json` in the content folder says: the names of layers, the scenes (the first one
/// starts) and the fonts.
struct Project {
    std::vector<std::string> layers;
    /// Paths in the content; a scene is called by the last part of its path.
    std::vector<std::string> scenes;
    std::vector<std::string> fonts;

    static const Project& Now();
};

/// Names of the 32 layers.
class Layer {
public:
    /// 0 for an unknown one, which is logged.
    static int Number(std::string_view name);
    /// A bit for each; nothing for an unknown one.
    static int Mask(std::initializer_list<std::string_view> names);
};

}  // namespace engine
