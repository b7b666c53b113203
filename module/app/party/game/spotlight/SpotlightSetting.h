#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/animation/MotionGraph.h"
#include "engine/scene/Template.h"

namespace QuveloParty {

/// A way of a light over the floor, cell by cell.
class SpotlightPath {
public:
    struct Cell {
        int32_t x = 0;
        int32_t z = 0;
        friend bool operator==(const Cell&, const Cell&) = default;
    };
    std::vector<Cell> cells;

    std::optional<Cell> GetFirst() const;
    std::optional<Cell> GetLast() const;
};

/// What the spotlights' game is like.
class SpotlightSetting : public engine::DataAsset {
public:
    static constexpr int COLUMN = 5;
    static constexpr int ROW = 8;
    /// Metres across a cell; the floor's middle is the stage's.
    static constexpr float SIZE = 2.3F;

    engine::Shared<engine::MotionGraph> quveloAnim;
    engine::Shared<engine::Template> spotlightTemplate, boxTemplate;
    std::string parachuteTemplate;
    engine::Color ambientColor;
    /// Also the most that one can have.
    int32_t startScore = 30;
    /// A light takes points so often, in seconds.
    float tick = 0.05F;
    int32_t decreaseScore = 1;
    /// The same for time away.
    float penaltyTick = 0.05F;
    int32_t penaltyDecreaseScore = 1;
    /// Seconds between two reports of one's points.
    float syncPeriod = 0.5F;
    /// Seconds in which a light crosses a cell.
    float time = 1;
    int32_t playTime = 30;
    int32_t NumberOfBox = 3;
    /// A light each: seconds after the beginning of play.
    std::vector<float> spotlightAppearTime;
    float generalLightDefault = 0.85F;
    float generalLightIntensity = 0.8F;
    std::vector<SpotlightPath> pathList;

    /// From the rim to a junction, and from one junction to another.
    std::vector<SpotlightPath> GetStartList() const;
    std::vector<SpotlightPath> GetNormalList() const;
    static bool IsValidStartPoint(const SpotlightPath& path);
    static bool IsValidNormalPoint(const SpotlightPath& path);
    /// Whether lights can come in from everywhere and never get stuck. Throws without paths.
    static bool IsValidAllPoint(const std::vector<SpotlightPath>& paths);
};

}  // namespace QuveloParty
