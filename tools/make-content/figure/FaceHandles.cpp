/*
 * Works out where the drag handles of a face sit on a mesh and writes them as JSON, one file for a
 * part of the face and one for the expressions. A handle names up to four forms; the lengths by
 * which they move the corners are added up, and a corner amid those that move most becomes its
 * anchor. Handles too close together in the front view are then pushed apart, and the push is
 * stored as an offset from the anchor. The mesh and the shapes must belong together, since corner
 * numbers from the shapes index the mesh's positions and colours directly.
 */
#include "tools/make-content/figure/FaceHandles.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_map>

#include "engine/base/Text.h"
#include "tools/make-content/common/Content.h"

using engine::Json;
using engine::Vector2;
using engine::Vector3;

namespace {

// Chooses both where an anchor is searched and how the handle is shown. The order matters:
// SaveHandles uses the value as an index into its list of visibility names.
enum class Side : uint8_t { Middle, Both, Profile, Left };

/// The form that grows as the handle is dragged there, on the avatar's left: outwards is to the right on the screen.
struct Handle {
    // Picks the file that SaveFaceHandles puts the handle in; the expressions leave it empty, as
    // they all share one file.
    const char* part;
    // An empty string in one of these four means that dragging that way changes nothing. They must
    // not be null, because Moved reads their first letter.
    const char* up;
    const char* down;
    const char* left;
    const char* right;
    Side side;
};
// Rows keep this order in the written files. A row with a new part name is silently left out until
// SaveFaceHandles lists that name too.
constexpr Handle handles[] = {
    {"Eye", "EyeUp", "EyeDown", "EyeInside", "EyeOutside", Side::Both},
    {"Eye", "EyeMiddleUpperUp", "EyeMiddleUpperDown", "", "", Side::Both},
    {"Eye", "EyeMiddleLowerUp", "EyeMiddleLowerDown", "", "", Side::Both},
    {"Eye", "EyeInnerUp", "EyeInnerDown", "EyeInnerWide", "EyeInnerNarrow", Side::Both},
    {"Eye", "EyeOuterUp", "EyeOuterDown", "EyeOuterNarrow", "EyeOuterWide", Side::Both},
    {"Eyebrow", "EyebrowInnerUp", "EyebrowInnerDown", "", "", Side::Both},
    {"Eyebrow", "EyebrowUp", "EyebrowDown", "EyebrowInside", "EyebrowOutside", Side::Both},
    {"Eyebrow", "EyebrowOuterUp", "EyebrowOuterDown", "", "", Side::Both},
    {"Face", "", "", "CheekboneNarrow", "CheekboneWide", Side::Both},
    {"Face", "", "", "CheekNarrow", "CheekWide", Side::Both},
    {"Face", "JawOuterUp", "JawOuterDown", "JawNarrow", "JawWide", Side::Both},
    {"Face", "JawMiddleUp", "JawMiddleDown", "ChinNarrow", "ChinWide", Side::Both},
    {"Face", "ChinShort", "ChinLong", "", "", Side::Middle},
    {"Face", "", "", "ChinForward", "ChinBackward", Side::Profile},
    {"Face", "", "", "ForeheadFoward", "ForeheadBackward", Side::Profile},
    {"Mouth", "MouthUp", "MouthDown", "", "", Side::Middle},
    {"Mouth", "MouthCornerUp", "MouthCornerDown", "MouthNarrow", "MouthWide", Side::Both},
    {"Mouth", "LipUpperThick", "LipUpperThin", "", "", Side::Middle},
    {"Mouth", "LipLowerThin", "LipLowerThick", "", "", Side::Middle},
    {"Mouth", "", "", "MouthForward", "MouthBackward", Side::Profile},
    {"Nose", "NoseHeightUp", "NoseHeightDown", "", "", Side::Middle},
    {"Nose", "", "", "NoseBridgeNarrow", "NoseBridgeWide", Side::Both},
    {"Nose", "NoseTipAngleUp", "NoseTipAngleDown", "", "", Side::Middle},
    {"Nose", "", "", "NoseNarrow", "NoseWide", Side::Both},
    {"Nose", "", "", "NoseForward", "NoseBackward", Side::Profile},
};

/// What a face does, for the page that shows the widgets.
constexpr Handle expressions[] = {
    {"", "mouthShrugUpper", "mouthFunnel", "mouthRight", "mouthLeft", Side::Middle},
    {"", "mouthSmileLeft", "mouthFrownLeft", "", "mouthStretchLeft", Side::Left},
    {"", "eyeWideLeft", "eyeBlinkLeft", "", "", Side::Left},
    {"", "browInnerUp", "browDownLeft", "", "", Side::Left},
    {"", "", "", "", "cheekPuff", Side::Both},
};

/// How far each corner is moved by the handle's forms together.
std::unordered_map<uint32_t, float> Moved(const Handle& handle,
                                          const std::vector<engine::Shape>& shapes) {
    std::unordered_map<uint32_t, float> moved;
    for (const char* form : {handle.up, handle.down, handle.left, handle.right}) {
        if (!*form) continue;
        auto shape = std::ranges::find_if(shapes, [form](const engine::Shape& each) {
            // Letter case is ignored, so "EyeUp" also finds a shape called "quvelo.eyeUp".
            return engine::Text::Equal(each.name, "quvelo." + std::string(form),
                                       engine::LetterCase::Any);
        });
        // A misspelt form stops the tool here, instead of leaving a handle that does nothing.
        if (shape == shapes.end()) throw std::logic_error(std::string("no form ") + form);
        // Lengths are added, not vectors: a corner that goes 3 mm up in one form and 3 mm down in
        // the other counts as 6 mm, where vectors would cancel to zero.
        for (size_t i = 0; i < shape->indices.size(); ++i)
            moved[shape->indices[i]] += glm::length(shape->positions[i]);
    }
    return moved;
}

bool IsOnSide(Vector3 corner, Side side) {
    // In metres, with the avatar's left at negative x. A corner at x = -0.001 counts as the
    // middle, one at -0.030 as beside it, and one at +0.030 as neither, so two-sided handles are
    // anchored on the left only.
    constexpr float middle = 0.002F;
    bool isBeside = side == Side::Both || side == Side::Left;
    return isBeside ? corner.x < -middle : std::abs(corner.x) < middle;
}

/// In the middle of the corners that move most.
uint32_t CornerOf(const Handle& handle, const engine::Geometry& body,
                  const std::vector<engine::Shape>& shapes) {
    constexpr float nearlyMost = 0.97F;
    auto moved = Moved(handle, shapes);
    // This must come before the maximum is taken: a tooth or a corner of the other side that moves
    // further would otherwise set the mark, and the wanted ones might all fall below it.
    std::erase_if(moved, [&](const auto& each) {
        // Teeth and tongue have no alpha.
        bool isInside = body.colors[each.first].a == 0;
        return isInside || !IsOnSide(body.positions[each.first], handle.side);
    });
    if (moved.empty()) throw std::logic_error(std::string("nothing to hold for ") + handle.part);
    auto bySecond = [](const auto& each) { return each.second; };
    float most = std::ranges::max_element(moved, {}, bySecond)->second;
    // If the furthest goes 10 mm, corners that go at least 9.7 mm stay. The furthest itself always
    // stays, so the mean below has something to work on.
    std::erase_if(moved, [&](const auto& each) { return each.second < most * nearlyMost; });
    Vector3 mean;
    for (const auto& each : moved) mean += body.positions[each.first] / float(moved.size());
    // The mean seldom falls on a corner, so the nearest of those left is taken. The pair compares
    // distance first and corner number second, which keeps a tie from depending on the map's
    // order.
    auto distance = [&](const auto& each) {
        // Of two that are as near, always the same.
        return std::pair(glm::distance(mean, body.positions[each.first]), each.first);
    };
    return std::ranges::min_element(moved, {}, distance)->first;
}

/// A finger must find each of those that are seen from the front.
void MoveApart(std::vector<Vector2>& places, const std::vector<const Handle*>& own) {
    constexpr float least = 0.0165F;
    // Pushing one pair apart can bring another together, hence several rounds. Their number is
    // fixed, so a crowd that cannot be resolved still ends, perhaps with some places closer than
    // the least distance.
    for (int round = 0; round < 30; ++round) {
        for (size_t i = 0; i < places.size(); ++i) {
            for (size_t k = i + 1; k < places.size(); ++k) {
                Vector2 way = places[k] - places[i];
                float length = glm::length(way);
                // Profile handles neither push nor get pushed: they are shown from the side only,
                // where these front-view distances mean nothing.
                bool isSeen = own[i]->side != Side::Profile && own[k]->side != Side::Profile;
                if (!isSeen || length >= least) continue;
                // Two places at the same spot have no direction between them, and dividing by
                // their distance would fail; the later one then goes down and the earlier one up.
                // Otherwise each takes half of what lacks: 6.5 mm apart, both move 5 mm.
                Vector2 along = length > 1e-4F ? way / length : Vector2(0, -1);
                places[i] -= along * (least - length) / 2.0F;
                places[k] += along * (least - length) / 2.0F;
            }
        }
    }
}

void SaveHandles(const std::string& path, const std::vector<const Handle*>& own,
                 const engine::Geometry& body, const std::vector<engine::Shape>& shapes) {
    std::vector<uint32_t> corners;
    std::vector<Vector2> places;
    for (const Handle* handle : own) {
        corners.push_back(CornerOf(*handle, body, shapes));
        // Dropping z gives the place as seen from the front.
        places.emplace_back(body.positions[corners.back()]);
    }
    MoveApart(places, own);
    Json rows = Json::List();
    for (size_t i = 0; i < own.size(); ++i) {
        const Handle& handle = *own[i];
        bool isInMiddle = handle.side == Side::Middle || handle.side == Side::Profile;
        // What MoveApart added to the anchor's own place; zero for a handle that was not pushed.
        Vector2 offset = places[i] - Vector2(body.positions[corners[i]]);
        Json row;
        row.Set("vertexIndex", int32_t(corners[i]));
        row.Set("mirror", handle.side == Side::Both || handle.side == Side::Profile);
        // Handles on the middle line stay there: a sideways push is dropped, an upward or downward
        // one is kept.
        row.Set("offsetX", isInMiddle ? 0 : offset.x).Set("offsetY", offset.y);
        row.Set("up", handle.up).Set("down", handle.down);
        row.Set("left", handle.left).Set("right", handle.right);
        // Indexed by Side, so this must follow the order of its values: Middle, Both, Profile,
        // Left.
        constexpr const char* seen[] = {"Front", "Always", "Side", "Always"};
        row.Set("visibleMask", seen[size_t(handle.side)]);
        rows.Add(std::move(row));
    }
    Json definition;
    definition.Set("type", "BlendShapeControllerDefinition").Set("definitions", std::move(rows));
    Write(path, definition.Write());
}

}  // namespace

void SaveFaceHandles(const engine::Geometry& body, const std::vector<engine::Shape>& shapes) {
    for (const char* part : {"Eye", "Eyebrow", "Face", "Mouth", "Nose"}) {
        std::vector<const Handle*> own;
        for (const Handle& handle : handles) {
            // The string_view makes this compare the text, not the pointers. The collected
            // pointers stay valid because the table is constant and lives as long as the program.
            if (std::string_view(handle.part) == part) own.push_back(&handle);
        }
        SaveHandles(std::string("studio/face/") + part + ".data", own, body, shapes);
    }
}

void SaveExpressionHandles(const engine::Geometry& figure,
                           const std::vector<engine::Shape>& shapes) {
    std::vector<const Handle*> all;
    for (const Handle& handle : expressions) all.push_back(&handle);
    SaveHandles("widgets/Face.data", all, figure, shapes);
}
