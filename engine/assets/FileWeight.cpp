/*
 * Keeps weighing functions by ending; the first registered one that fits a path decides, and
 * without one the file's own size counts.
 */
#include "engine/assets/FileWeight.h"

#include <utility>
#include <vector>

namespace engine {

namespace {

std::vector<std::pair<std::string_view, FileWeight::Weigh>>& Kinds() {
    // Made at first use, since statics of different files start in no fixed order.
    static auto* kinds = new std::vector<std::pair<std::string_view, FileWeight::Weigh>>();
    return *kinds;
}

}  // namespace

FileWeight::FileWeight(std::string_view ending, Weigh weigh) {
    // Only a view is kept, so the ending's text has to live on, as a literal does.
    Kinds().emplace_back(ending, weigh);
}

uint64_t FileWeight::Of(std::string_view path, std::span<const uint8_t> file) {
    for (const auto& [ending, weigh] : Kinds()) {
        if (path.ends_with(ending)) return weigh(file);
    }
    return file.size();
}

}  // namespace engine
