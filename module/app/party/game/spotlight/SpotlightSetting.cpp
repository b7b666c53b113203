/*
 * Sorts the lights' paths by where they begin and end, and judges whether a whole set of them is
 * enough for a game. Two fixed lists of cells, the rim and the junctions, decide that, and the
 * cells between a path's ends aren't looked at. The lists handed out and the check of the whole
 * set use the same two tests, so both judge a path alike.
 */
#include "module/app/party/game/spotlight/SpotlightSetting.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <stdexcept>

#include "engine/base/Record.h"

ENGINE_RECORD(QuveloParty::SpotlightPath::Cell, x, z)
ENGINE_RECORD(QuveloParty::SpotlightPath, cells)
ENGINE_COMPONENT(QuveloParty::SpotlightSetting, "QuveloParty.SpotlightSetting", quveloAnim,
                 spotlightTemplate, boxTemplate, parachuteTemplate, ambientColor, startScore, tick,
                 decreaseScore, penaltyTick, penaltyDecreaseScore, syncPeriod, time, playTime,
                 NumberOfBox, spotlightAppearTime, generalLightDefault, generalLightIntensity,
                 pathList)

namespace QuveloParty {

using Cell = SpotlightPath::Cell;
using Paths = std::vector<SpotlightPath>;

namespace {

/// On the rim.
constexpr Cell START_POINT[] = {{0, 0}, {2, 0}, {4, 0}, {0, 2}, {4, 2}, {0, 4},
                                {4, 4}, {0, 6}, {4, 6}, {1, 7}, {3, 7}};
/// Where paths meet.
constexpr Cell NORMAL_POINT[] = {{1, 1}, {3, 1}, {1, 3}, {3, 3}, {1, 5}, {3, 5}, {2, 6}};

// An empty path has no first or last cell, so it is found in neither list and fits neither kind.
bool Has(std::span<const Cell> points, const std::optional<Cell>& cell) {
    return cell && std::ranges::find(points, *cell) != points.end();
}
bool HaveAll(const Paths& paths, std::span<const Cell> points) {
    return std::ranges::all_of(points, [&paths](Cell point) {
        return std::ranges::find(paths, point, &SpotlightPath::GetFirst) != paths.end();
    });
}

Paths Those(const Paths& paths, bool (*fits)(const SpotlightPath&)) {
    Paths found;
    std::ranges::copy_if(paths, std::back_inserter(found), fits);
    return found;
}

}  // namespace

std::optional<Cell> SpotlightPath::GetFirst() const {
    return cells.empty() ? std::nullopt : std::optional(cells.front());
}
std::optional<Cell> SpotlightPath::GetLast() const {
    return cells.empty() ? std::nullopt : std::optional(cells.back());
}

Paths SpotlightSetting::GetStartList() const { return Those(pathList, IsValidStartPoint); }
Paths SpotlightSetting::GetNormalList() const { return Those(pathList, IsValidNormalPoint); }

bool SpotlightSetting::IsValidStartPoint(const SpotlightPath& path) {
    return Has(START_POINT, path.GetFirst()) && Has(NORMAL_POINT, path.GetLast());
}
// A path of a single junction passes, as its first and last cell are the same.
bool SpotlightSetting::IsValidNormalPoint(const SpotlightPath& path) {
    return Has(NORMAL_POINT, path.GetFirst()) && Has(NORMAL_POINT, path.GetLast());
}

bool SpotlightSetting::IsValidAllPoint(const Paths& paths) {
    if (paths.empty()) throw std::invalid_argument("No Files");
    auto isValid = [](const SpotlightPath& path) {
        return IsValidStartPoint(path) || IsValidNormalPoint(path);
    };
    // Each of the 11 rim cells and 7 junctions must begin some path, so a valid set has at least
    // 18. As valid paths end at a junction, another one always leads on from there.
    return std::ranges::all_of(paths, isValid) && HaveAll(paths, START_POINT) &&
           HaveAll(paths, NORMAL_POINT);
}

}  // namespace QuveloParty
