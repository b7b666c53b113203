/*
 * Reads project.json and answers questions about it: Project::Now gives the parsed content, and
 * Layer turns names into places in its list of layers, as a number or as a bit mask.
 */
#include "engine/scene/Layer.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"

ENGINE_RECORD(engine::Project, layers, scenes, fonts)

namespace engine {

namespace {

struct ReadProject {
    Project project;
    ReadProject() {
        auto text = Files::ReadText(Resources::File("project.json"));
        // Without the file the project stays empty and nothing is logged; only text that can't be
        // parsed is an error.
        if (!text) return;
        if (auto json = Json::Parse(*text)) {
            project = FromJson<Project>(*json);
        } else {
            Log::Error("project.json: " + json.Error().text);
        }
    }
};
Global<ReadProject> readProject;

int Find(std::string_view name) {
    const auto& layers = Project::Now().layers;
    auto found = std::ranges::find(layers, name);
    return found == layers.end() ? -1 : int(found - layers.begin());
}

}  // namespace

const Project& Project::Now() { return readProject->project; }

int Layer::Number(std::string_view name) {
    int number = Find(name);
    if (number < 0) Log::Warning("there is no layer " + std::string(name));
    // An unknown name gives -1 from Find, which becomes layer 0.
    return std::max(number, 0);
}

int Layer::Mask(std::initializer_list<std::string_view> names) {
    int mask = 0;
    for (std::string_view name : names) {
        // With the layers "A", "B" and "C", the names "B" and "C" give 2 | 4 = 6. An unknown name
        // is left out quietly, as -1 can't be shifted by.
        if (int number = Find(name); number >= 0) mask |= 1 << number;
    }
    return mask;
}

}  // namespace engine
