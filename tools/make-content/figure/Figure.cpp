/*
 * Builds the avatar's files from one body surface: a bare base model to be dressed and reshaped at
 * run time, a plain figure that already wears the starter clothes, and the wearables with their
 * bundles. Both bodies go the same way: the surface is skinned, laid flat, painted, shaded, and
 * joined with mouth, eyes, lashes and shadow as parts of one mesh. The order of those parts is
 * shared knowledge, as materials, tissues and the shadow's corner numbers are all found by it.
 * Shapes, handles and the search tree store corner numbers, so they are made only once the
 * numbering is final. Bundles come after the files they list.
 */
#include "tools/make-content/figure/Figure.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>
#include <stdexcept>

#include "engine/base/Binary.h"
#include "engine/base/Json.h"
#include "engine/jobs/Jobs.h"
#include "tools/make-content/common/Boned.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Motions.h"
#include "tools/make-content/common/Pose.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Accessories.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Clothes.h"
#include "tools/make-content/figure/Coarser.h"
#include "tools/make-content/figure/Crowd.h"
#include "tools/make-content/figure/Face.h"
#include "tools/make-content/figure/FaceHandles.h"
#include "tools/make-content/figure/Hair.h"
#include "tools/make-content/figure/MakeUp.h"
#include "tools/make-content/figure/Paint.h"
#include "tools/make-content/figure/ShapeFile.h"
#include "tools/make-content/figure/Shapes.h"
#include "tools/make-content/figure/Wearable.h"

using engine::Geometry;
using engine::Json;
using engine::Shared;
using engine::Vector3;

namespace {

/// What skin looks like where no light falls.
constexpr engine::Color skinShade{0.56F, 0.38F, 0.36F, 1};
/// The body, but for its face: a face stays bright, and ears throw no shade on it.
float ShadeAt(Vector3 p) {
    // Two ramps multiplied: only points both far enough forward and high enough count as face, and
    // they get up to 0.060 added, which brightens them.
    float face = field::Smooth(0.045F, 0.070F, p.z) * field::Smooth(0.832F, 0.846F, p.y);
    // The edges run from large to small, so the weight grows towards the ear: beyond 52 mm from
    // its middle BodyAt counts alone, within 36 mm FaceAt does. Folding x to the negative side
    // lets one middle serve both ears.
    float ear = field::Smooth(
        0.052F, 0.036F,
        glm::distance(Vector3(-std::abs(p.x), p.y, p.z), {-0.0985F, 0.9130F, -0.0080F}));
    return glm::mix(BodyAt(p), FaceAt(p), ear) + 0.060F * face;
}

void ShadeSkin(Geometry& skin) { AddShade(skin, ShadeAt, skinShade); }

/// The bone that moves a point most says which strip it belongs to.
Strip BodyStrip(Vector3 p) {
    struct Row {
        // Beginnings of bone names. Places left unfilled are null, which the search below skips.
        std::array<const char*, 5> parts;
        const char* from;
        const char* to;
        float detail;
        Vector3 front = {0, 0, 1};
    };
    // The first row that fits wins. The last one has an empty beginning, which fits any name, so
    // it must stay last to take the rest of the trunk. The first is the head's, which the loop
    // treats specially by its index. Limbs are given for the left and mirrored for the right.
    static const Row rows[] = {
        {{"head", "eye", "mouth", "nose", "jBone"}, "neck", "headUpper", 2.6F},
        {{"thumb"}, "thumbPro_L", "thumbDis_L", 1.2F},
        {{"index"}, "indexPro_L", "indexDis_L", 1.2F},
        {{"middle"}, "middlePro_L", "middleDis_L", 1.2F},
        {{"ring"}, "ringPro_L", "ringDis_L", 1.2F},
        {{"little"}, "littlePro_L", "littleDis_L", 1.2F},
        {{"hand"}, "hand_L", "middlePro_L", 1},
        {{"upperArm", "lowerArm"}, "upperArm_L", "hand_L", 0.7F},
        {{"upperLeg", "lowerLeg", "upperReg", "lowerReg"}, "upperLeg_L", "foot_L", 0.6F},
        {{"foot", "toes"}, "foot_L", "toes_L", 0.8F, {0, 1, 0}},
        {{""}, "hips", "neck", 0.7F},
    };
    // Asked before the bones are, since the lids' edges would otherwise land in the head's strip.
    // The rows give numbers up to 21 at most, so 100, 101 and 110 clash with none of them.
    if (InsideAt(p) == Inside::LidEdge) {
        return {100 + int(p.x > 0), Joint("neck"), Joint("headUpper")};
    }
    // The neck lies apart: flat, it would come under the chin.
    if (p.y > 0.79F && p.y < 0.86F && glm::length(engine::Vector2(p.x, p.z)) < 0.050F) {
        return {.number = 110, .from = Joint("neck"), .to = Joint("head"), .detail = 1.2F};
    }
    engine::BoneWeights weights = WeightsAt(p);
    std::string_view bone = Skeleton()[weights.bones[0]].name;
    // These bones would fit no row but the last and put pieces of the head into the trunk's strip.
    if (bone.starts_with("iScale") || bone.starts_with("foreHead")) bone = "head";
    for (int i = 0; i < int(std::size(rows)); ++i) {
        const Row& row = rows[i];
        for (const char* part : row.parts) {
            if (!part || !bone.starts_with(part)) continue;
            Vector3 from = Joint(row.from);
            Vector3 to = Joint(row.to);
            // Strips that start on the middle line are not split into left and right. The thumb's
            // row, at index 1, gives strip 2 on the left and 3 on the right.
            bool right = p.x > 0 && from.x != 0;
            if (right) from.x = -from.x;
            if (right) to.x = -to.x;
            // The same depth at both ends keeps the head's axis from leaning forward or back.
            if (i == 0) from.z = to.z = -0.006F;
            return {i * 2 + int(right), from, to, row.front, row.detail};
        }
    }
    throw std::logic_error("no strip");
}

/// A soft shadow on the ground, as a part of the figure: it comes and goes with it. Its shader knows the feet by uv,
/// which are metres.
Geometry GroundShadow() {
    // Four rows of two corners make eight, numbered from back to front: 0 and 1 at the back, 6 and
    // 7 at the front. ShadowLap relies on this numbering.
    constexpr float reach = 0.25F;
    Geometry shadow;
    shadow.parts.resize(1);
    // Between the rows in the middle it can be drawn out.
    for (float z : {-reach, -0.055F, -0.045F, reach}) {
        const auto next = uint32_t(shadow.positions.size());
        for (float x : {-reach, reach}) {
            shadow.positions.emplace_back(x, 0.0015F, z);
            shadow.normals.emplace_back(0, 1, 0);
            shadow.uv.emplace_back(x, z);
            // All corners hang on one bone with full weight, so the bones move the shadow as one
            // flat piece.
            shadow.weights.push_back({{uint16_t(BoneNumber("body")), 0, 0, 0}, {1, 0, 0, 0}});
        }
        // The first row has none behind it to join to, and next - 2 would wrap round below zero.
        if (next == 0) continue;
        // Two triangles join this row to the one before, both anticlockwise as seen from above, in
        // keeping with the normals.
        for (uint32_t corner : {next - 2, next, next - 1, next, next + 1, next - 1})
            shadow.parts[0].push_back(corner);
    }
    return shadow;
}

/// Who sits has the feet ahead of the seat: the shadow, whose corners begin there, reaches from one to the other.
engine::Shape ShadowLap(size_t first) {
    const int foot = BoneNumber("foot_L");
    // How much further forward the foot is in the sitting pose than at rest.
    const float ahead = Find(Sitting(0), foot).at.z - Skeleton()[size_t(foot)].at.z;
    engine::Shape lap{.name = "lap"};
    // The two front rows move and the two back rows stay, so the 10 mm strip between -0.055 and
    // -0.045 is what stretches. With first = 9000 these are corners 9004 to 9007. The positions
    // stored are offsets, not places.
    for (uint32_t corner : {4, 5, 6, 7}) {
        lap.indices.push_back(uint32_t(first) + corner);
        lap.positions.emplace_back(0, 0, ahead);
    }
    return lap;
}

/// Leaves out what nobody sees under clothes.
void Cover(Surface& body, std::span<const Garment* const> garments) {
    // Only triangles are removed. The points stay, so corner numbers remain valid and normals
    // computed from the whole body still fit.
    std::vector<bool> hidden(body.points.size());
    for (size_t i = 0; i < hidden.size(); ++i) {
        // A value below zero means covered. Hair always counts, and each garment passed in needs
        // its covers set, as it is called unasked.
        hidden[i] = HairCovers(body.points[i]) < 0;
        for (const Garment* garment : garments)
            hidden[i] = hidden[i] || garment->covers(body.points[i]) < 0;
    }
    std::vector<uint32_t> left;
    for (size_t i = 0; i < body.triangles.size(); i += 3) {
        const uint32_t* corner = &body.triangles[i];
        // One corner in sight is enough to keep a triangle; otherwise gaps would open along hems
        // and necklines.
        if (hidden[corner[0]] && hidden[corner[1]] && hidden[corner[2]]) continue;
        left.insert(left.end(), corner, corner + 3);
    }
    body.triangles = std::move(left);
}

/// One mesh of several, each a part with its own material.
Geometry InParts(std::span<const Geometry> pieces) {
    Geometry all = Merged(pieces);
    // The joined triangle list is rebuilt piece by piece, so that part n belongs to piece n, and
    // so to material n. Only the first part of each piece is read.
    all.parts.clear();
    uint32_t first = 0;
    for (const Geometry& piece : pieces) {
        std::vector<uint32_t> triangles = piece.parts[0];
        // Corners were numbered within their piece: after a first piece of 100 corners, corner 5
        // of the second becomes 105.
        for (uint32_t& corner : triangles) corner += first;
        first += uint32_t(piece.positions.size());
        all.parts.push_back(std::move(triangles));
    }
    Bind(all);
    return all;
}

engine::Image Plain(engine::Color32 color) {
    engine::Image image(4, 4);
    const uint8_t channels[] = {color.r, color.g, color.b, color.a};
    for (size_t i = 0; i < image.pixels.size(); i += 4) std::copy_n(channels, 4, &image.pixels[i]);
    return image;
}
/// As the eye's shader shows it, to be used as a picture.
engine::Image BrownEye() {
    engine::Image eye = EyeTexture();
    constexpr float dark[] = {0.067F, 0.044F, 0.031F};
    constexpr float bright[] = {0.88F, 0.52F, 0.34F};
    for (size_t i = 0; i < eye.pixels.size(); i += 4) {
        // The texture's alpha says how much of a pixel is iris, and its red how bright that iris
        // is. Red is read before the loop below, which overwrites it in its first step.
        float iris = float(eye.pixels[i + 3]) / 255;
        float light = float(eye.pixels[i]) / 255;
        for (size_t k = 0; k < 3; ++k) {
            float color = glm::mix(dark[k], bright[k], light);
            // Outside the iris the pixel keeps its colour. Inside, a red of 128 lies about halfway
            // between dark and bright and gives a new red of 121.
            eye.pixels[i + k] = uint8_t(glm::mix(float(eye.pixels[i + k]), color * 255, iris));
        }
        // Alpha was only a mask until here; as a picture the eye must be opaque.
        eye.pixels[i + 3] = 255;
    }
    return eye;
}

void SkinTissues(std::vector<Tissue>& tissues, size_t skin, size_t eyes, size_t lashes) {
    // Counts on the order skin, eyes, lashes. With 100, 20 and 10 corners, 0 to 99 become skin and
    // 120 to 129 lashes; the eyes and whatever follows keep the tissue they had.
    std::fill_n(tissues.begin(), skin, Tissue::Skin);
    std::fill_n(tissues.begin() + ptrdiff_t(skin + eyes), lashes, Tissue::Lash);
}

/// Corners that features know by their numbers.
struct Landmark {
    uint32_t number;
    Vector3 at;
};

/// Puts each landmark's corner at its number.
void Renumber(Geometry& body) {
    const Vector3 ear(0.107F, 0.905F, -0.006F);
    const Landmark landmarks[] = {
        {923, ear},
        {1616, {0, 0.917F, 0.096F}},
        {1624, {0, 1.055F, -0.006F}},
        {2511, {-ear.x, ear.y, ear.z}},
        {4883, {0.058F, 0.010F, 0.070F}},
        {5538, Joint("hand_R")},
        {7118, Joint("hand_L")},
        {7751, {-0.058F, 0.010F, 0.070F}},
    };
    // order[new number] is the old number. Corners only swap places in it, so none gets lost or
    // doubled. The mesh needs more corners than the highest landmark number, 7751.
    std::vector<uint32_t> order(body.positions.size());
    std::iota(order.begin(), order.end(), 0U);
    std::vector<bool> taken(order.size());
    for (const Landmark& landmark : landmarks) {
        uint32_t best = landmark.number;
        float least = 1e9F;
        for (uint32_t i = 0; i < order.size(); ++i) {
            float distance = glm::distance(body.positions[order[i]], landmark.at);
            // A number already given to a landmark is passed over, so that a later one cannot take
            // its corner away.
            if (distance < least && !taken[i]) {
                least = distance;
                best = i;
            }
        }
        // If corner 40 is nearest to the landmark 923, the two change numbers and all others keep
        // theirs.
        std::swap(order[best], order[landmark.number]);
        taken[landmark.number] = true;
    }
    // The reverse of order: triangles hold old numbers and need the new ones.
    std::vector<uint32_t> numbers(order.size());
    for (uint32_t i = 0; i < order.size(); ++i) numbers[order[i]] = i;
    // Needs one entry per corner in each list it is given, colours included.
    auto sort = [&order](auto& list) {
        auto old = list;
        for (size_t i = 0; i < order.size(); ++i) list[i] = old[order[i]];
    };
    sort(body.positions);
    sort(body.normals);
    sort(body.uv);
    sort(body.weights);
    sort(body.colors);
    for (uint32_t& corner : body.parts[0]) corner = numbers[corner];
}

/// Where make-up goes on the skin's texture: that part of the face, in the target's clip space, with the
/// make-up's own picture laid over it. Both halves of the face share one half of the picture.
Shared<engine::Mesh> MakeUpMesh(const Geometry& skin, Vector3 middle, engine::Vector2 size,
                                bool mirrored) {
    Geometry geometry;
    geometry.parts.resize(1);
    // From a corner of the skin to its number in the new mesh, so that neighbouring triangles go
    // on sharing corners.
    std::map<uint32_t, uint32_t> known;
    const std::vector<uint32_t>& triangles = skin.parts[0];
    // The lips' edges reach a little over each other: no skin shows between them.
    auto overlap = [&skin](uint32_t corner) {
        const Vector3& p = skin.positions[corner];
        // One pixel of a 1024 texture: the upper lip's edge goes down and the lower lip's up. It
        // is doubled where it is used, because clip space is two units wide.
        return IsLipEdge(p) ? (p.y > LipLineAt(p.x) ? -1.0F : 1.0F) / 1024 : 0.0F;
    };
    for (size_t i = 0; i < triangles.size(); i += 3) {
        auto inside = [&](uint32_t corner) {
            Vector3 p = skin.positions[corner];
            float x = mirrored ? -std::abs(p.x) : p.x;
            // The depth keeps out the back of the head, which has the same x and y. Lids' edges
            // are left out as well.
            return p.z > 0.03F && std::abs(x - middle.x) < size.x / 2 &&
                   std::abs(p.y - middle.y) < size.y / 2 && InsideAt(p) == Inside::Skin;
        };
        // A triangle that is only partly within is dropped whole, so the picture's coordinates
        // stay between 0 and 1.
        if (!inside(triangles[i]) || !inside(triangles[i + 1]) || !inside(triangles[i + 2]))
            continue;
        for (size_t k = 0; k < 3; ++k) {
            uint32_t corner = triangles[i + k];
            auto [found, isNew] = known.try_emplace(corner, uint32_t(geometry.positions.size()));
            if (isNew) {
                Vector3 p = skin.positions[corner];
                float x = mirrored ? -std::abs(p.x) : p.x;
                // Texture coordinates from 0 to 1 become clip space from -1 to 1: 0.75 turns into
                // 0.5.
                geometry.positions.emplace_back(skin.uv[corner] * 2.0F - 1.0F, 0);
                geometry.positions.back().y += overlap(corner) * 2;
                // For the brows, with middle -0.040 and width 0.064, x = -0.072 gives 0, the
                // middle 0.5 and x = -0.008 gives 1.
                geometry.uv.emplace_back((x - middle.x) / size.x + 0.5F,
                                         (p.y - middle.y) / size.y + 0.5F);
            }
            geometry.parts[0].push_back(found->second);
        }
    }
    return engine::Make<engine::Mesh>(std::move(geometry));
}

/// The nearest corner of the body for any point, as a tree of 19-byte nodes.
std::vector<uint8_t> VertexTree(const std::vector<Vector3>& points) {
    // Children are node numbers, with -1 for none. As these have 16 bits with a sign, the tree can
    // hold 32,768 points at most.
    struct Node {
        uint32_t point;
        uint8_t axis;
        int16_t left;
        int16_t right;
    };
    std::vector<Node> nodes;
    std::vector<uint32_t> order(points.size());
    std::iota(order.begin(), order.end(), 0U);
    auto build = [&](auto& self, std::span<uint32_t> part) -> int16_t {
        if (part.empty()) return -1;
        Vector3 least(1e9F);
        Vector3 most(-1e9F);
        for (uint32_t point : part) {
            least = glm::min(least, points[point]);
            most = glm::max(most, points[point]);
        }
        Vector3 size = most - least;
        // Splitting along the longest side keeps the boxes compact, so a search can rule out more
        // of them.
        int axis = size.x > size.y ? (size.x > size.z ? 0 : 2) : (size.y > size.z ? 1 : 2);
        size_t middle = part.size() / 2;
        // The median goes to the middle, with nothing greater before it and nothing smaller after
        // it. Seven points give one node with three on either side, which keeps the tree shallow.
        std::ranges::nth_element(part, part.begin() + ptrdiff_t(middle), {},
                                 [&](uint32_t point) { return points[point][axis]; });
        auto number = nodes.size();
        nodes.push_back({part[middle], uint8_t(axis), -1, -1});
        int16_t left = self(self, part.first(middle));
        int16_t right = self(self, part.subspan(middle + 1));
        // The children are set by index after both calls: the list grows meanwhile and may move,
        // so a reference to the node would not last. Parents come before their children, and the
        // root is node 0.
        nodes[number].left = left;
        nodes[number].right = right;
        return int16_t(number);
    };
    build(build, order);
    engine::BinaryWriter write("");
    // Written field by field, not as a whole struct, whose padding would break the size: 12 + 2 +
    // 1 + 2 + 2 = 19 bytes.
    for (const Node& node : nodes) {
        write(points[node.point]);
        write(uint16_t(node.point));
        write(node.axis);
        write(node.left);
        write(node.right);
    }
    return std::move(write.bytes);
}

/// Where expressions bend the face, it counts as bent at rest: its coarser levels keep what brows and lids need.
std::vector<Vector3> LivingForm(const Geometry& body, const std::vector<engine::Shape>& shapes) {
    std::vector<Vector3> form = FormOf(body);
    for (const engine::Shape& shape : shapes) {
        const std::string_view name = shape.name;
        // Only the brows and the two blinks count. A corner that they move by 4 mm and 3 mm comes
        // 7 mm forward in this copy; the mesh that is drawn stays as it is.
        if (!name.starts_with("quvelo.brow") && name != "quvelo.eyeBlinkLeft" &&
            name != "quvelo.eyeBlinkRight")
            continue;
        for (size_t i = 0; i < shape.indices.size(); ++i)
            form[shape.indices[i]].z += glm::length(shape.positions[i]);
    }
    return form;
}

/// The bare avatar that clothes, make-up and shapes are put on at run time.
void MakeBaseModel(const Surface& whole) {
    const std::string home = "quvelo/QuveloBaseModel";
    Geometry skin = Skinned(whole);
    skin.normals = NormalsOf(BodyAt, whole.points);
    // The lids' edges join before the skin is laid flat, as they need a place on the texture. The
    // mouth joins later, since its colours already have theirs.
    skin = Merged(std::array{std::move(skin), LidEdges(whole)});
    LayFlat(skin, BodyStrip);
    // White, so that the skin's colour comes from the description.
    engine::Color tone = SkinAt({0, 0.6F, 0.05F}, false);
    engine::Image shade = Painted(skin, 1024, [tone](Vector3 p, Vector3) {
        engine::Color color = SkinAt(p, false);
        // Dividing by one sample of the skin leaves only the differences: that tone itself becomes
        // white, and a channel half as bright becomes 0.5.
        return engine::Color{color.r / tone.r, color.g / tone.g, color.b / tone.b, 1};
    });
    SavePicture(home + "/skin.png", std::move(shade));
    // What keeps its colour on every skin.
    engine::Image detail(256, 256);
    AddMouthPatches(detail);
    SavePicture(home + "/detail.png", std::move(detail));
    SavePicture(home + "/eye.png", EyeTexture());
    SavePicture(home + "/eyelash.png", Plain({255, 255, 255, 255}));
    MakeMakeUp(skin);
    Save(home + "/eyebrow_uv.mesh",
         *MakeUpMesh(skin, {-0.040F, 0.963F, 0}, {0.064F, 0.032F}, true));
    Save(home + "/eyemakeup_uv.mesh",
         *MakeUpMesh(skin, {-0.0375F, 0.921F, 0}, {0.074F, 0.074F}, true));
    Save(home + "/lips_uv.mesh", *MakeUpMesh(skin, {0, 0.8513F, 0}, {0.050F, 0.032F}, false));

    // Shade is added before the mouth is merged, so it doesn't touch the mouth's own colours.
    ShadeSkin(skin);
    skin = Merged(std::array{std::move(skin), MouthInside(whole)});
    // From here on the numbers are final. Tissues, shapes, handles and the tree below all refer to
    // them.
    Renumber(skin);
    // The skin comes first, so its landmark numbers hold in the joined mesh too. The shadow comes
    // last, so it can be cut off the end below. The template's materials follow the same order.
    std::array<Geometry, 4> parts{std::move(skin), Eyes(), Lashes(whole), GroundShadow()};
    Geometry body = InParts(parts);
    SetBody(parts[0].positions);
    std::vector<Tissue> tissues(body.positions.size(), Tissue::Fixed);
    SkinTissues(tissues, parts[0].positions.size(), parts[1].positions.size(),
                parts[2].positions.size());
    std::vector<engine::Shape> shapes = BodyShapes(body, tissues);
    // A shape without corners would be a control that does nothing; better to stop here.
    for (const engine::Shape& shape : shapes) {
        if (shape.indices.empty())
            throw std::logic_error("the shape " + shape.name + " moves nothing");
    }
    Write("streaming/quvelo_streamingassets/QuveloBlendShape.dat", ShapeFile(shapes));
    SaveFaceHandles(body, shapes);
    // Nothing is worn on the shadow.
    std::vector<Vector3> corners = body.positions;
    // Its size is now also the number of the shadow's first corner, which ShadowLap gets further
    // down.
    corners.resize(corners.size() - parts[3].positions.size());
    Write("quvelo/body_kdtree.bytes", VertexTree(corners));
    auto mesh = engine::Make<engine::Mesh>(std::move(body));
    mesh->name = "body";
    // The only shape stored in the mesh itself; the others went into their own file above.
    mesh->AddShape(ShadowLap(corners.size()));
    SaveBoned(home + "/body.mesh", *mesh, LivingForm(mesh->Read(), shapes));

    auto material = [&home](const char* name, const char* shader,
                            std::initializer_list<std::pair<const char*, const char*>> textures,
                            const char* color = "#FFFFFF") {
        Json json;
        json.Set("shader", shader).Set("_Color", color);
        for (auto [property, picture] : textures) {
            Json texture;
            texture.Set("texture", home + "/" + picture);
            json.Set(property, std::move(texture));
        }
        Write(home + "/" + name + ".material", json.WritePretty());
    };
    material("body", "Quvelo/Body",
             {{"_MainTex", "skin"},
              {"_SkinTex", "skin"},
              {"_DetailTex", "detail"},
              {"_GlowTex", "glow"}});
    material("eye", "Quvelo/Eye", {{"_MainTex", "eye"}}, "#6B4632");
    material("eyelash", "Lit", {{"_MainTex", "eyelash"}}, "#1F1012");
    material("shadow", "Quvelo/Shadow", {}, "#2A2038");
    Json model =
        BonedTemplate("QuveloBaseModel", home + "/body",
                      {home + "/body", home + "/eye", home + "/eyelash", home + "/shadow"});
    Write(home + ".template", model.Write());
}

/// Materials of hair take their colour from outside; the starter's own is brown.
void SaveHairMaterial(const std::string& path, const std::string& color) {
    Json texture;
    texture.Set("texture", "quvelo/hair");
    Json material;
    material.Set("shader", "Quvelo/Hair").Set("_MainTex", std::move(texture)).Set("_Color", color);
    Write(path + ".material", material.WritePretty());
}

}  // namespace

namespace {

/// Worn, it leaves only the head. A dress of one spot, deep inside.
Garment Nothing(const Garment& any) {
    Garment nothing = any;
    nothing.name = "TRANSPARENT_1";
    engine::Geometry& spot = nothing.geometry;
    // Empties all that was copied from the garment's mesh. Three corners at one point then make a
    // triangle without area, which is valid but draws nothing.
    spot = {};
    spot.positions.assign(3, {0, 0.55F, 0});
    spot.normals.assign(3, {0, 1, 0});
    spot.uv.assign(3, {});
    // Borrowed from the garment, which must therefore have at least one corner.
    spot.weights.assign(3, any.geometry.weights.front());
    spot.parts = {{0, 1, 2}};
    constexpr float skin = 0.001F;
    // Below zero, and so hidden, wherever a point is more than 1 mm off the head: 0.2 away gives
    // -0.199. On the head's own skin it is +0.001, which stays in sight.
    nothing.covers = [](Vector3 p) { return skin - HeadAt(p); };
    // These described the garment's own mesh, which is gone.
    nothing.loose.clear();
    nothing.marks.clear();
    nothing.shapes.clear();
    return nothing;
}

}  // namespace

void MakeFigure() {
    Surface whole = MakeBodySurface();
    MakeBaseModel(whole);
    std::vector<Garment> wardrobe = Wardrobe();
    std::vector<HairStyle> styles = HairStyles();
    // Points into the wardrobe, so it may be used only until the wardrobe grows, which happens
    // once the figure's parts are collected.
    std::vector<const Garment*> worn;
    for (const Garment& garment : wardrobe) {
        if (garment.name == "TOP_00" || garment.name == "BTM_00" || garment.name == "SHO_00")
            worn.push_back(&garment);
    }
    // A copy, because normals, lids, lashes and mouth still need the uncovered body.
    Surface seen = whole;
    Cover(seen, worn);

    std::vector<Geometry> parts;
    std::vector<std::string> materials;
    // Keeps both lists in step: material n belongs to part n. Skin, eyes and lashes must be added
    // first and in this order, as SkinTissues counts on it.
    auto add = [&](Geometry geometry, const std::string& material) {
        parts.push_back(std::move(geometry));
        materials.push_back(material);
    };
    Geometry skin = Skinned(seen);
    // Normals as if nothing was left out.
    skin.normals = NormalsOf(BodyAt, whole.points);
    Geometry body = Merged(std::array{std::move(skin), LidEdges(whole)});
    LayFlat(body, BodyStrip);
    // Make-up is painted right into this picture, unlike the base model's, where it is laid on
    // later.
    engine::Image skinImage =
        Painted(body, 1024, [](Vector3 p, Vector3) { return SkinAt(p, true); });
    AddMouthPatches(skinImage);
    ShadeSkin(body);
    SavePicture("figures/skin.png", std::move(skinImage));
    SaveMaterial("figures/skin", "Lit", 0.6F, 0.12F, "#FF9C84");
    add(Merged(std::array{std::move(body), MouthInside(whole)}), "figures/skin");
    add(Eyes(), "quvelo/QuveloBaseModel/eye");
    SavePicture("figures/eyes.png", BrownEye());
    add(Lashes(whole), "quvelo/QuveloBaseModel/eyelash");
    SaveHairMaterial("figures/hair", "#7A4E3C");
    // Its hair doesn't swing.
    Geometry bob = styles[0].geometry;
    for (engine::BoneWeights& weights : bob.weights) {
        for (uint16_t& bone : weights.bones) {
            // Numbers past the skeleton's end are the hair's own bones, which this figure lacks.
            // Their weights go to the bone that carries all hair.
            if (bone >= Skeleton().size()) bone = uint16_t(BoneNumber("hairAll"));
        }
    }
    add(std::move(bob), "figures/hair");
    for (const Garment* garment : worn) add(garment->geometry, "quvelo/" + garment->name);
    add(GroundShadow(), "quvelo/QuveloBaseModel/shadow");

    SavePicture("quvelo/hair.png", HairTexture());
    SaveHairMaterial("quvelo/hair", "#FFFFFF");
    // Each thing is there for itself, and as a bundle.
    struct Pack {
        std::string name;
        // Path of the material and picture: shared by all hair, but a garment's own.
        std::string look;
        bool hasExtra;
    };
    std::vector<Pack> packs;
    for (HairStyle& style : styles) {
        packs.push_back({style.name, "quvelo/hair", style.hidesEars});
        SaveWearable({.name = style.name,
                      .geometry = std::move(style.geometry),
                      .covers = style.hidesEars ? Field(HairCovers) : Field(),
                      .loose = style.loose,
                      .marks = {{"LIES_close", {0, style.isClose, 0}}}},
                     "quvelo/hair");
    }
    // Must come before the loop below, which moves the garments' contents away. Growing the
    // wardrobe here also ends the use of the pointers in worn.
    wardrobe.push_back(Nothing(wardrobe.front()));
    for (Garment& garment : Accessories()) wardrobe.push_back(std::move(garment));
    for (Garment& garment : wardrobe) {
        std::string path = "quvelo/" + garment.name;
        SavePicture(path + ".png", std::move(garment.texture));
        SaveMaterial(path, "Quvelo/Cloth", 0.5F, 0.15F);
        // Name and covers are read before the garment is moved into SaveWearable.
        packs.push_back({garment.name, path, bool(garment.covers)});
        SaveWearable(std::move(garment), path);
    }
    engine::Jobs::Each(packs.size(), [&packs](size_t i) {
        const auto& [name, look, hasExtra] = packs[i];
        std::string path = "quvelo/" + name;
        std::vector<std::string> files{path + ".template", path + ".mesh", look + ".material",
                                       look + ".png"};
        // Listed only for wearables that cover something: styles that hide the ears and garments
        // with covers set.
        if (hasExtra) files.push_back(path + "_extra.png");
        SaveBundle("streaming/wardrobe/" + name, files);
    });

    Geometry all = InParts(parts);
    // The far figures, the shapes and the handles all read this mesh, so they come before it is
    // moved away below.
    SaveFarFigures(all, materials);
    std::vector<Tissue> tissues(all.positions.size(), Tissue::Fixed);
    SkinTissues(tissues, parts[0].positions.size(), parts[1].positions.size(),
                parts[2].positions.size());
    std::vector<engine::Shape> shapes = BodyShapes(all, tissues, ShapeSet::Expressions);
    SaveExpressionHandles(all, shapes);
    auto mesh = engine::Make<engine::Mesh>(std::move(all));
    mesh->name = "figure";
    // Here the expressions are stored in the mesh itself, not in a file of their own. They are
    // moved out, so the handles had to be saved first.
    for (engine::Shape& shape : shapes) mesh->AddShape(std::move(shape));
    SaveBoned("figures/figure.mesh", *mesh, FormOf(mesh->Read()));

    Json clips = Json::List();
    for (const auto& clip : Motions()) {
        Save("figures/" + clip->name + ".clip", *clip);
        clips.Add("figures/" + clip->name);
    }
    Json player;
    player.Set("type", "ClipPlayer").Set("clips", std::move(clips));
    Json figure = BonedTemplate("figure", "figures/figure", materials);
    figure.Set("components", std::move(Json::List().Add(std::move(player))));
    Write("figures/figure.template", figure.Write());
}
